// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "KeptParts.h"

/// What the styles of a drawing say: the one it names, then that one's parents.
class MarkupStyle
{
public:
    explicit MarkupStyle(const KeptParts &parts);

    /// The first of the styles that has the property decides; "fo:color" of "style:text-properties" for instance.
    QString value(const QVector<StyleReference> &styles, const QString &group, const QString &property) const;
    QString graphic(const QDomElement &drawing, const QString &property) const;
    /// Without the defaults of the document, to which pictures don't listen.
    QString ownGraphic(const QDomElement &drawing, const QString &property) const;
    /// Frames on slides have a family of their own, and only its defaults.
    static StyleReference styleOf(const QDomElement &drawing);
    QString fontFamily(const QString &face) const;
    QDomElement element(const StyleReference &style) const; ///< Null if there is none.

private:
    const KeptParts &m_parts;
};
