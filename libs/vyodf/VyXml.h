// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyXmlElement.h"

class QDomDocument;
class QDomElement;

namespace VyXml
{
/// The first direct child with this name.
VYODF_EXPORT VyXmlElement namedItemNS(const VyXmlNode &parent, const QString &ns, const char *localName);
VYODF_EXPORT VyXmlElement namedItemNS(const VyXmlNode &parent, const QString &ns, const QString &localName);

// Trees are always whole: callers that announce what they are about to read need not wait for anything.
inline void load(const VyXmlNode &, int = 1) { }
inline void unload(const VyXmlNode &) { }

/// A copy that can be changed. For small parts: it takes many times the memory.
VYODF_EXPORT QDomDocument toDom(const VyXmlElement &element);

/// Markup that stands on its own, with the suite's own prefixes whatever the file used.
VYODF_EXPORT QByteArray toXml(const VyXmlElement &element);
/// The same; the attributes are sorted, since Qt keeps them in random order.
VYODF_EXPORT QByteArray toXml(const QDomElement &element);
}
