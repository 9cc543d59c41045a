// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QFont>
#include <QPen>
#include <QString>

class QDomDocument;
class QDomElement;
class VyXmlElement;

namespace Orvanta::Abacon
{
/// Labels of cells, and the small codecs of the native XML format.
namespace Util
{
/// Whether the text, from `start` on, is the label of a cell such as "$C$12".
ABACONODF_EXPORT bool isCellReference(const QString &text, int start = 0);
/// Whether a link leads into the workbook.
ABACONODF_EXPORT bool localReferenceAnchor(const QString &target);

ABACONODF_EXPORT QDomElement fontToXml(const QString &tag, const QFont &font, QDomDocument &doc);
ABACONODF_EXPORT QDomElement penToXml(const QString &tag, const QPen &pen, QDomDocument &doc);
ABACONODF_EXPORT QFont fontFromXml(const VyXmlElement &element);
ABACONODF_EXPORT QPen penFromXml(const VyXmlElement &element);
}

/// The texts of ODF.
namespace Odf
{
/// Borders: "2pt solid #ff0000".
ABACONODF_EXPORT QString encodePen(const QPen &pen);
ABACONODF_EXPORT QPen decodePen(const QString &text);
}
}
