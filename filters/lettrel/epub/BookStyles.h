// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QMap>
#include <QSet>

class VyXmlDocument;
class VyXmlElement;

/// A style of the document as CSS has it.
struct StyleInfo
{
    QString family;
    QString parentName; ///< The class name of the parent style.
    bool isDefaultStyle = false;
    int defaultOutlineLevel = -1;
    QMap<QString, QString> properties;
};

/// The document's styles by their CSS class names, with everything they inherit.
class BookStyles
{
public:
    /// Each of the two may be null.
    void collectStyles(const VyXmlDocument &contentXml, const VyXmlDocument &stylesXml);

    /// Null for a style that the document does not have.
    const StyleInfo *find(const QString &styleName) const;
    /// One rule for each style that has a name.
    QByteArray buildCss() const;

    /// What CSS calls the numbers of a list at this level, from 1; empty where it has bullets.
    QString listNumbers(const QString &listStyleName, int level) const;

    static QString cssClassName(const QString &styleName);

private:
    void collectFonts(const VyXmlElement &declarations);
    void collectStyleSet(const VyXmlElement &styles);
    void collectStyle(const VyXmlElement &element);
    void collectListStyle(const VyXmlElement &element);
    void collectProperties(const VyXmlElement &element, QMap<QString, QString> &properties) const;
    QString fontFamily(const VyXmlElement &element) const;
    void flattenStyles();
    void flatten(const QString &className, QSet<QString> &flattened);

    QMap<QString, StyleInfo> m_styles;
    QHash<QString, QString> m_fonts; // name of the font face to family
    QHash<QString, QMap<int, QString>> m_numberedLevels;
};
