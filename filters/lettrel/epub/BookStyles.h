// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <PictureLook.h>
#include <QHash>
#include <QMap>
#include <QSet>
#include <QVector>
#include <VyXmlElement.h>

class VyXmlDocument;

/// Documents keep a language for each of these kinds of letters.
enum Script { WesternLetters,
              AsianLetters,
              ComplexLetters };

/// Where text goes on behind a tab, in points from the edge of its paragraph.
struct TabStop {
    enum Kind { TextBehind,
                TextAround,
                TextBefore };
    double position = 0;
    Kind kind = TextBehind;
    QString leader; ///< The line that leads there, as CSS calls it; empty for none.
};

/// A style of the document as CSS has it.
struct StyleInfo {
    QString family;
    QString parentName; ///< The class name of the parent style.
    QString commonName; ///< The class name of the style that people chose, before they changed anything by hand.
    bool isDefaultStyle = false;
    int defaultOutlineLevel = -1;
    bool isInNoList = false; ///< Not even headings get a number then.
    bool isClose = false; ///< No space between it and paragraphs of the same common style.
    QString languages[3]; ///< By script, such as "de-CH"; empty where no style but the default says it.
    QString textBackground; ///< Of a paragraph's letters, while its properties have that of the whole paragraph.
    QVector<TabStop> tabStops; ///< In their order.
    double tabDistance = 0; ///< Between the stops behind these.
    double tabOrigin = 0; ///< Where they count from, seen from the paragraph's own edge.
    int dropCap = 0; ///< Over how many lines the first letter reaches.
    QString outline; ///< Of a shape, its filling too, as CSS has them in an element.
    QString side; ///< Of a picture: "left", "right", "center", or "from-left" where the picture itself knows.
    bool isOnPage = false; ///< Counted from the edge of the paper.
    QString wrap; ///< Where text may stand beside it: "none", "left", "right" and others.
    VyXmlElement backgroundImage; ///< Of a section; null if it has none.
    PictureLook look; ///< Of a picture: which part of it is shown, and how.
    QMap<QString, QString> properties;
};

/// How a list counts at one of its levels.
struct ListLevel {
    QString numbers; ///< As CSS calls them; empty where there are bullets.
    QString bullet; ///< As CSS calls it; empty where the document doesn't say which.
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

    /// Texts that came from elsewhere may count tab stops from the page's margin, whatever the indent.
    void countTabsFromPage() { m_countsTabsFromPage = true; }
    /// Null for a style that the document does not have.
    const StyleInfo *find(const QString &styleName) const;
    /// What the document says of all text that has no style with a language.
    const QString &defaultLanguage(Script script) const { return m_defaultLanguages[script]; }
    /// Between the margins of the first page, in points.
    double textWidth() const { return m_textWidth; }
    double leftMargin() const { return m_leftMargin; }
    /// Also where no style says it.
    bool isRightToLeft(const StyleInfo *style) const;
    /// One rule for each style that has a name, behind those for elements without one.
    QByteArray buildCss() const;

    /// Levels count from 1. Headings in no list have a style without a name.
    ListLevel listLevel(const QString &listStyleName, int level) const;

    static QString cssClassName(const QString &styleName);

private:
    void readFirstPage(const VyXmlElement &content, const VyXmlElement &styles);
    void collectFonts(const VyXmlElement &declarations);
    void collectStyleSet(const VyXmlElement &styles);
    void collectStyle(const VyXmlElement &element, bool isCommon);
    void collectListStyle(const VyXmlElement &element);
    void collectProperties(const VyXmlElement &element, QMap<QString, QString> &properties) const;
    static void collectTabStops(const VyXmlElement &element, QMap<QString, QString> &properties);
    static QVector<TabStop> readTabStops(const QString &stops);
    static void collectTextPosition(const QString &position, QMap<QString, QString> &properties);
    QString fontFamily(const VyXmlElement &element) const;
    void flattenStyles();
    void flatten(const QString &className, QSet<QString> &flattened);
    void chooseScript(StyleInfo &style) const;
    void turnMargins(StyleInfo &style) const;
    static void takeOutline(StyleInfo &style);
    static void joinTextLines(QMap<QString, QString> &properties);
    static void setReadableColor(StyleInfo &style);

    QMap<QString, StyleInfo> m_styles;
    bool m_isRightToLeft = false;
    bool m_countsTabsFromPage = false;
    double m_textWidth = 482; // A4 with margins of two centimetres
    double m_leftMargin = 0;
    QString m_defaultLanguages[3];
    QHash<QString, QString> m_fonts; // name of the font face to family
    QHash<QString, QMap<int, ListLevel>> m_listLevels;
};
