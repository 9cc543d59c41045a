// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomElement>
#include <QHash>

class VyOdfStylesReader;
class VyXmlElement;

/// A style as an attribute somewhere names it.
struct StyleReference {
    QString kind; ///< The family, or what the element of a style without family is called: "hatch".
    QString name;

    /// Null if the attribute names no style.
    static StyleReference of(const QDomElement &owner, const QDomAttr &attribute);

    bool isNull() const { return kind.isEmpty() || name.isEmpty(); }
    const VyXmlElement *find(const VyOdfStylesReader &styles) const;
};

inline bool operator==(const StyleReference &a, const StyleReference &b)
{
    return a.kind == b.kind && a.name == b.name;
}

inline uint qHash(const StyleReference &reference, uint seed = 0)
{
    return qHash(qMakePair(reference.kind, reference.name), seed);
}
