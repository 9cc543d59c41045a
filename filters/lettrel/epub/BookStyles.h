// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QMap>
#include <QSet>

class VyXmlDocument;
class VyXmlElement;

/// A style of the document as CSS has it.
struct StyleInfo {
    QString family;
    QString parentName; ///< The class name of the parent style.
    bool isDefaultStyle = false;
    int defaultOutlineLevel = -1;
    bool isInNoList = false; ///< Not even headings get a number then.
    QString language; ///< Such as "de-CH"; empty where it is that of the text around.
    QString textBackground; ///< Of a paragraph's letters, while its properties have that of the whole paragraph.
    QMap<QString, QString> properties;
};

/// How a list counts at one of its levels.
struct ListLevel {
    QString numbers; ///< As CSS calls them; empty where there are bullets.
    uint start = 1;
    QString label; ///< "Chapter %2%" with the number of level 2; newer documents alone have it.
    QString prefix;
    QString suffix;
    int shownLevels = 1; ///< 2 for "3.1".
};

/// The document's styles by their CSS class names, with everything they inherit.
class BookStyles
{
public:
    /// Each of the two may be null.
    void collectStyles(const VyXmlDocument &contentXml, const VyXmlDocument &stylesXml);

    /// Null for a style that the document does not have.
    const StyleInfo *find(const QString &styleName) const;
    /// Of text that doesn't say otherwise.
    const QString &language() const { return m_language; }
    /// One rule for each style that has a name, behind those for elements without one.
    QByteArray buildCss() const;

    /// Levels count from 1. Headings in no list have a style without a name.
    ListLevel listLevel(const QString &listStyleName, int level) const;

    static QString cssClassName(const QString &styleName);

private:
    static bool startsRightToLeft(const VyXmlElement &content, const VyXmlElement &styles);
    void collectFonts(const VyXmlElement &declarations);
    void collectStyleSet(const VyXmlElement &styles);
    void collectStyle(const VyXmlElement &element);
    void collectListStyle(const VyXmlElement &element);
    void collectProperties(const VyXmlElement &element, QMap<QString, QString> &properties) const;
    static QString languageCode(const VyXmlElement &element);
    static void collectTextPosition(const QString &position, QMap<QString, QString> &properties);
    QString fontFamily(const VyXmlElement &element) const;
    void flattenStyles();
    void flatten(const QString &className, QSet<QString> &flattened);
    void chooseScript(QMap<QString, QString> &properties) const;
    static void joinTextLines(QMap<QString, QString> &properties);

    QMap<QString, StyleInfo> m_styles;
    bool m_isRightToLeft = false;
    QString m_language;
    QHash<QString, QString> m_fonts; // name of the font face to family
    QHash<QString, QMap<int, ListLevel>> m_numberedLevels;
};
