// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupLabel.h"

#include "Dom.h"
#include "MarkupText.h"
#include "UprightLetters.h"

#include <cmath>
#include <Numeral.h>
#include <QAbstractTextDocumentLayout>
#include <QPainter>
#include <QPainterPath>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <SymbolFonts.h>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>

namespace
{
// Lays out the text of a drawing in a QTextDocument and paints it, turns it into outlines or
// measures it. The public functions each build a short-lived Label, whose constructor fills the
// document paragraph by paragraph; the width is set only when painting or measuring. Looks are
// lists of style references, nearest first, and the first that has an answer decides. Inside the
// document all lengths are points times the fineness, outside they are plain points, so each
// crossing multiplies or divides. List signs are not part of the document: they are collected
// while it is filled and painted after it.
constexpr qreal defaultHeight = 12;
constexpr qreal tabDistance = 35.4; // 1.25 cm, where no stop is set
/// Fonts come in whole pixels, and here a pixel is a point: texts are laid out larger, then painted smaller.
constexpr qreal fineness = 16;

constexpr const char *textProperties = "style:text-properties";
constexpr const char *paragraphProperties = "style:paragraph-properties";

struct Alignment {
    const char *word;
    Qt::Alignment alignment;
};
// Words that are not listed here leave the alignment of the paragraph unset.
constexpr Alignment horizontal[] = {
    {"start", Qt::AlignLeft},
    {"left", Qt::AlignLeft},
    {"center", Qt::AlignHCenter},
    {"end", Qt::AlignRight},
    {"right", Qt::AlignRight},
    {"justify", Qt::AlignJustify},
};

/// How much of the free room lies in front of the text.
struct Share {
    const char *word;
    qreal share;
};
constexpr Share shares[] = {
    {"top", 0},
    {"left", 0},
    {"center", 0.5},
    {"middle", 0.5},
    {"bottom", 1},
    {"right", 1},
};

// The paragraph style of the drawing comes before its graphic style, and so wins where both say
// something.
QVector<StyleReference> looksOf(const QDomElement &drawing)
{
    return {{"paragraph", Dom::attribute(drawing, "draw:text-style-name")}, MarkupStyle::styleOf(drawing)};
}

// Text on lines is left out, whatever its writing mode: svg:x1 marks a drawing that is given by
// its ends.
bool runsDown(const QDomElement &drawing, const MarkupStyle &styles)
{
    const QString mode = styles.value(looksOf(drawing), paragraphProperties, "style:writing-mode");
    return mode.startsWith("tb") && !Dom::hasAttribute(drawing, "svg:x1");
}

/// The text of a drawing, laid out with all its looks.
class Label
{
public:
    Label(const QDomElement &drawing, const MarkupStyle &styles, const MarkupLabel::Ground &ground, int pageNumber);

    void paint(QPainter &painter, const QRectF &rect);
    QPainterPath letters(const QRectF &rect) const;
    QSizeF missing(const QRectF &rect); ///< By how much the text is larger than the box, or smaller.

private:
    using Looks = QVector<StyleReference>; // the first that says something decides

    /// The sign in front of a list item. It hangs beside the text.
    struct Sign {
        // The number of its block in the document, by which paintSigns() finds the first line
        // again.
        int block;
        // The room for the sign in front of the text, in the enlarged units of the document.
        qreal width;
        QString text;
        QDomElement look; // the text properties of its own
    };

    /// How the items of one level have been counted up to here.
    struct Counter {
        // The name of the list style, not of a single list: this is how the count goes on across
        // lists.
        QString list;
        int number;
    };

    void addParagraph(const QDomElement &paragraph, QTextCursor &cursor);
    QString familyIn(const QDomElement &textProperties) const;
    QDomElement levelOf(const QString &list, int level) const;
    QString nextNumber(const QString &list, int level, const QDomElement &item);
    void addSign(const QDomElement &paragraph, const QTextCursor &cursor, QTextBlockFormat &format);
    void layOut(qreal width);
    void paintSigns(QPainter &painter) const;

    QList<QTextOption::Tab> tabs(const Looks &looks) const;
    QTextBlockFormat blockFormat(const Looks &looks) const;
    QTextCharFormat charFormat(const Looks &looks) const;
    QColor colour(const Looks &looks) const;
    qreal fontHeight(const Looks &looks) const;
    qreal share(const char *property, qreal otherwise) const;
    qreal padding(const char *side) const;
    QRectF withoutPadding(const QRectF &rect) const;

    const QDomElement m_drawing;
    // Only a reference, so the styles have to outlive the label.
    const MarkupStyle &m_styles;
    // A copy, unlike the styles, so callers may pass a temporary ground.
    const MarkupLabel::Ground m_ground;
    const bool m_isOnLine;
    const bool m_runsDown; // and the lines stand from the right to the left
    const int m_pageNumber; // 0: the one in the text
    const Looks m_looks; // of the whole drawing
    QTextDocument m_document;
    QVector<Sign> m_signs;
    // The first entry belongs to level 1, so the level is always one more than the index.
    QVector<Counter> m_counters; // by level
};

Label::Label(const QDomElement &drawing, const MarkupStyle &styles, const MarkupLabel::Ground &ground, int pageNumber)
    : m_drawing(drawing)
    , m_styles(styles)
    , m_ground(ground)
    , m_isOnLine(Dom::hasAttribute(drawing, "svg:x1"))
    , m_runsDown(runsDown(drawing, styles))
    , m_pageNumber(pageNumber)
    , m_looks(looksOf(drawing))
{
    if (m_runsDown)
        new UprightLetters(&m_document);
    m_document.setUndoRedoEnabled(false);
    // Otherwise Qt would leave a margin around the text, and measured sizes would be too large.
    m_document.setDocumentMargin(0);
    QTextOption option = m_document.defaultTextOption();
    option.setTabStopDistance(tabDistance * fineness);
    m_document.setDefaultTextOption(option);
    QTextCursor cursor(&m_document);
    const auto paragraphs = MarkupText::paragraphs(drawing);
    for (const QDomElement &paragraph : paragraphs) {
        // A new document already has one empty block, which the first paragraph takes.
        if (paragraph != paragraphs.first())
            cursor.insertBlock();
        addParagraph(paragraph, cursor);
    }
}

void Label::addParagraph(const QDomElement &paragraph, QTextCursor &cursor)
{
    // The paragraph's own style goes in front of those of the drawing, so that it decides first.
    const Looks looks = Looks{{"paragraph", Dom::attribute(paragraph, "text:style-name")}} + m_looks;
    QTextBlockFormat format = blockFormat(looks);
    // The height of an empty line is that of the words that could stand there.
    const Looks emptySpan{{"text", Dom::attribute(paragraph.lastChildElement(), "text:style-name")}};
    cursor.setBlockCharFormat(charFormat(emptySpan + looks));
    MarkupText::forEachPiece(paragraph, [&](const QString &text, const QDomElement &owner) {
        Looks own;
        // Climbs from the innermost span to the paragraph. Appended in this order, the inner spans
        // win over the outer ones, and all of them over the paragraph.
        for (QDomElement span = owner; span != paragraph; span = span.parentNode().toElement())
            own.append({"text", Dom::attribute(span, "text:style-name")});
        // Without a page number, the words that the markup has in this place are shown.
        const bool isPageNumber = m_pageNumber > 0 && Dom::name(owner) == "text:page-number";
        const QTextCharFormat format = charFormat(own + looks);
        QString shown = isPageNumber ? QString::number(m_pageNumber) : text;
        replaceSigns(shown, format.fontFamily()); // few people have such fonts
        m_runsDown ? UprightLetters::insertText(cursor, shown, format) : cursor.insertText(shown, format);
    });
    // Behind the text, because an empty block gets no sign, but before the format is set, because
    // the sign widens its margin.
    addSign(paragraph, cursor, format);
    cursor.setBlockFormat(format);
}

/// Only the first paragraph of an item has one, but all stand as far to the right.
void Label::addSign(const QDomElement &paragraph, const QTextCursor &cursor, QTextBlockFormat &format)
{
    int level = 0;
    QString name;
    // The level is the number of lists around the paragraph. The innermost list that names a style
    // gives the name for all of them.
    for (QDomElement parent = paragraph.parentNode().toElement(); parent != m_drawing && !parent.isNull(); parent = parent.parentNode().toElement()) {
        if (Dom::name(parent) != "text:list")
            continue;
        ++level;
        if (name.isEmpty())
            name = Dom::attribute(parent, "text:style-name");
    }
    const QDomElement look = levelOf(name, level);
    if (level == 0 || look.isNull()) {
        m_counters.clear(); // lists begin anew behind other text
        return;
    }

    const QDomElement distances = look.firstChildElement();
    // The level's first child holds the distances and its last one the look of the sign.
    const qreal width = VyUnit::parseValue(Dom::attribute(distances, "text:min-label-width")) * fineness;
    const bool isRightToLeft = format.layoutDirection() == Qt::RightToLeft;
    // With 10 points before the sign, 15 for it and no margin of its own, the text starts at (10 +
    // 15) * 16 = 400 units.
    const qreal margin = (isRightToLeft ? format.rightMargin() : format.leftMargin()) + VyUnit::parseValue(Dom::attribute(distances, "text:space-before")) * fineness + width;
    isRightToLeft ? format.setRightMargin(margin) : format.setLeftMargin(margin);
    // The first line must leave at least the width of the sign free at its start. With a margin of
    // 400 and a width of 240, the indent may not fall below -160, which puts that line at 240.
    format.setTextIndent(qMax(format.textIndent(), width - margin)); // where it would hang out of the shape
    // Further paragraphs of the item keep the margin set above, but get no sign and do not count.
    const bool isFirst = Dom::name(paragraph.parentNode()) == "text:list-item" && paragraph.previousSiblingElement().isNull();
    // A block without text still has a length of 1, for its end. It gets no sign and does not use
    // up a number either.
    if (!isFirst || cursor.block().length() <= 1)
        return;
    QString sign = Dom::attribute(look, "text:bullet-char");
    replaceSigns(sign, familyIn(look.lastChildElement()));
    // Numbers are only for levels without a bullet, and asking for one moves the counter, so this
    // must happen just once for each item.
    if (sign.isEmpty() && !Dom::attribute(look, "style:num-format").isEmpty())
        sign = nextNumber(name, level, paragraph.parentNode().toElement());
    m_signs.append({cursor.block().blockNumber(), width, sign, look.lastChildElement()});
}

// The declared font face goes before a family written out directly. Quotation marks around the
// family are not part of the name that Qt wants.
QString Label::familyIn(const QDomElement &textProperties) const
{
    const QString face = Dom::attribute(textProperties, "style:font-name");
    return (face.isEmpty() ? Dom::attribute(textProperties, "fo:font-family") : m_styles.fontFamily(face)).remove('\'');
}

// Gives a null element if the list style is unknown or says nothing about this level; addSign()
// then treats the paragraph as if it were in no list.
QDomElement Label::levelOf(const QString &list, int level) const
{
    QDomElement look = m_styles.element({"list-style", list}).firstChildElement();
    while (!look.isNull() && Dom::attribute(look, "text:level").toInt() != level)
        look = look.nextSiblingElement();
    return look;
}

/// Items count on, also from one list to the next, until one of a higher level comes between.
QString Label::nextNumber(const QString &list, int level, const QDomElement &item)
{
    // Forgets the deeper levels, so that a sublist under the next item begins anew.
    while (m_counters.size() > level)
        m_counters.removeLast();
    // Fills levels that were skipped. Their count of 0 is shown as 1 below.
    while (m_counters.size() < level)
        m_counters.append({QString(), 0});
    Counter &counter = m_counters.last();
    const QDomElement look = levelOf(list, level);
    const int start = Dom::hasAttribute(look, "text:start-value") ? Dom::attribute(look, "text:start-value").toInt() : 1;
    // The old counter is read before it is replaced: the same list style goes on from it, another
    // one starts at its first number.
    counter = {list, counter.list == list ? counter.number + 1 : start};
    // A number set at the item wins, and the next items count on from there.
    if (Dom::hasAttribute(item, "text:start-value"))
        counter.number = Dom::attribute(item, "text:start-value").toInt();

    QStringList numbers;
    // Without this attribute the value is 0, which is raised to 1: only the item's own number is
    // shown. More levels than there are cannot be shown.
    const int shown = qBound(1, Dom::attribute(look, "text:display-levels").toInt(), level);
    // At level 2 with two levels shown, i runs over 0 and 1. If the counters there are 3 and 1,
    // the result is "3.1". Levels without a number format are passed over.
    for (int i = level - shown; i < level; ++i) {
        const QString format = Dom::attribute(levelOf(list, i + 1), "style:num-format");
        if (!format.isEmpty())
            numbers.append(numeral(qMax(1, m_counters[i].number), format));
    }
    return Dom::attribute(look, "style:num-prefix") + numbers.join('.') + Dom::attribute(look, "style:num-suffix");
}

/// Those of the first style that has any, counted from the paragraph's own margin.
QList<QTextOption::Tab> Label::tabs(const Looks &looks) const
{
    // Ends the climb in a damaged file where styles are each other's parents.
    constexpr int mostParents = 20;
    QList<QTextOption::Tab> tabs;
    for (StyleReference look : looks) {
        // Each look is followed up to its ancestors before the next one is asked. As soon as one
        // style has stops, nothing is added from others.
        for (int i = 0; i < mostParents && tabs.isEmpty() && !look.name.isEmpty(); ++i) {
            const QDomElement style = m_styles.element(look);
            Dom::forEachElement(style, [&](const QDomElement &stop) {
                static const QHash<QString, QTextOption::TabType> types{{"right", QTextOption::RightTab}, {"center", QTextOption::CenterTab}, {"char", QTextOption::DelimiterTab}};
                if (Dom::name(stop) == "style:tab-stop")
                    tabs.append({VyUnit::parseValue(Dom::attribute(stop, "style:position")) * fineness, types.value(Dom::attribute(stop, "style:type"), QTextOption::LeftTab), Dom::attribute(stop, "style:char").leftRef(1).isEmpty() ? QChar() : Dom::attribute(stop, "style:char").at(0)});
            });
            look.name = Dom::attribute(style, "style:parent-style-name");
        }
    }
    return tabs;
}

QTextBlockFormat Label::blockFormat(const Looks &looks) const
{
    const auto property = [&](const char *name) { return m_styles.value(looks, paragraphProperties, name); };
    const auto length = [&](const char *name) { return VyUnit::parseValue(property(name)) * fineness; };
    QTextBlockFormat format;
    const QString alignment = property("fo:text-align");
    for (const Alignment &candidate : horizontal) {
        // Without AlignAbsolute, Qt would swap left and right in paragraphs that run from right to
        // left.
        if (alignment == QLatin1String(candidate.word))
            format.setAlignment(candidate.alignment == Qt::AlignJustify ? candidate.alignment : candidate.alignment | Qt::AlignAbsolute); // programs write "start" for the left, whatever the direction
    }
    if (property("style:writing-mode").startsWith("rl"))
        format.setLayoutDirection(Qt::RightToLeft);
    format.setLeftMargin(length("fo:margin-left"));
    format.setRightMargin(length("fo:margin-right"));
    format.setTopMargin(length("fo:margin-top"));
    format.setBottomMargin(length("fo:margin-bottom"));
    format.setTextIndent(length("fo:text-indent"));
    format.setTabPositions(tabs(looks));
    const QString height = property("fo:line-height");
    // Only heights in percent are taken over; with others the lines keep their natural distance.
    if (height.endsWith('%'))
        format.setLineHeight(height.chopped(1).toDouble(), QTextBlockFormat::ProportionalHeight);
    return format;
}

// Asks for every property on its own, so a span that only sets the weight still has its font and
// size from the paragraph or the drawing.
QTextCharFormat Label::charFormat(const Looks &looks) const
{
    const auto property = [&](const char *name) { return m_styles.value(looks, textProperties, name); };
    const auto isDrawn = [&](const char *line) {
        const QString style = property(line);
        return !style.isEmpty() && style != "none";
    };
    QFont font;
    const QString face = property("style:font-name");
    const QString family = face.isEmpty() ? property("fo:font-family") : m_styles.fontFamily(face);
    if (!family.isEmpty())
        font.setFamily(QString(family).remove('\''));
    const QString weight = property("fo:font-weight");
    // The weight is a word or a number. A word gives 0 as a number, so "bold" is asked for by
    // itself, and "700" passes the limit of 600.
    font.setBold(weight == "bold" || weight.toInt() >= 600);
    font.setItalic(property("fo:font-style") == "italic");
    font.setUnderline(isDrawn("style:text-underline-style"));
    font.setStrikeOut(isDrawn("style:text-line-through-style"));
    font.setOverline(isDrawn("style:text-overline-style"));
    if (property("fo:font-variant") == "small-caps")
        font.setCapitalization(QFont::SmallCaps);
    // A font has only one kind of capitals, so a transformation set here replaces the small
    // capitals from above.
    const QString letters = property("fo:text-transform");
    for (const auto &[word, capitals] : {std::pair("uppercase", QFont::AllUppercase), std::pair("lowercase", QFont::AllLowercase), std::pair("capitalize", QFont::Capitalize)}) {
        if (letters == QLatin1String(word))
            font.setCapitalization(capitals);
    }
    font.setLetterSpacing(QFont::AbsoluteSpacing, VyUnit::parseValue(property("fo:letter-spacing")) * fineness);
    // 10.5 points become 168 pixels, where without the enlargement they would have to be rounded.
    // Qt does not accept a size of 0, hence the lower limit.
    font.setPixelSize(qMax(1, qRound(fontHeight(looks) * fineness)));

    QTextCharFormat format;
    format.setFont(font);
    format.setForeground(colour(looks));
    // "transparent" is a valid colour without any opacity, and must not become a background.
    if (const QColor marked(property("fo:background-color")); marked.isValid() && marked.alpha() > 0)
        format.setBackground(marked);
    const QString position = property("style:text-position");
    if (position.startsWith("super") || position.toInt() > 0)
        format.setVerticalAlignment(QTextCharFormat::AlignSuperScript);
    else if (position.startsWith("sub") || position.startsWith('-'))
        format.setVerticalAlignment(QTextCharFormat::AlignSubScript);
    return format;
}

// Goes through the looks one by one, since a nearer one may ask for the automatic colour where a
// farther one has a fixed one. The first to say either decides; if none does, the colour is chosen
// to be readable on the ground.
QColor Label::colour(const Looks &looks) const
{
    for (const StyleReference &look : looks) {
        if (m_styles.value({look}, textProperties, "style:use-window-font-color") == "true")
            break;
        const QColor colour(m_styles.value({look}, textProperties, "fo:color"));
        if (colour.isValid())
            return m_ground.isPaper ? VyOdfGraphicStyles::visibleColor(colour, m_ground.colour) : colour;
    }
    return VyOdfGraphicStyles::readableColor(m_ground.colour);
}

// Percentages multiply until a look gives a length: 50% in a span on 20 points in the paragraph
// make 10 points. If no length is found, they apply to the default height.
qreal Label::fontHeight(const Looks &looks) const
{
    qreal scale = 1;
    for (const StyleReference &look : looks) {
        const QString height = m_styles.value({look}, textProperties, "fo:font-size");
        if (height.endsWith('%'))
            scale *= height.chopped(1).toDouble() / 100; // of what the others say
        else if (!height.isEmpty())
            return scale * VyUnit::parseValue(height, defaultHeight);
    }
    return scale * defaultHeight;
}

// Turns the word for an alignment into a share of the free room. A missing word, or one not in the
// table such as "justify", gives what the caller wants otherwise.
qreal Label::share(const char *property, qreal otherwise) const
{
    const QString word = m_styles.graphic(m_drawing, property);
    for (const Share &candidate : shares) {
        if (word == QLatin1String(candidate.word))
            return candidate.share;
    }
    return otherwise;
}

// A padding for this side goes before the common one for all sides.
qreal Label::padding(const char *side) const
{
    const QString own = m_styles.graphic(m_drawing, side);
    return VyUnit::parseValue(own.isEmpty() ? m_styles.graphic(m_drawing, "fo:padding") : own);
}

QRectF Label::withoutPadding(const QRectF &rect) const
{
    if (Dom::name(m_drawing) == "draw:measure")
        return rect;
    // The area is turned clockwise by a quarter, so its left side lies at the top of the shape and
    // its top at the right. Each side takes the padding of where it ends up.
    if (m_runsDown)
        return rect.adjusted(padding("fo:padding-top"), padding("fo:padding-right"), -padding("fo:padding-bottom"), -padding("fo:padding-left"));
    return rect.adjusted(padding("fo:padding-left"), padding("fo:padding-top"), -padding("fo:padding-right"), -padding("fo:padding-bottom"));
}

// Takes the width in units of the document. Sizes read from the document are only right for this
// box after this call.
void Label::layOut(qreal width)
{
    // Programs write "no-wrap" into the defaults of all drawings, and mean only these.
    const bool isOneLine = Dom::name(m_drawing) == "draw:custom-shape" && m_styles.graphic(m_drawing, "fo:wrap-option") == "no-wrap";
    const bool growsWide = isOneLine || m_styles.graphic(m_drawing, "draw:auto-grow-width") == "true";
    // Text on a line is as wide as it needs. Growing text is at least as wide as the box, so that
    // its alignment still refers to the whole box.
    m_document.setTextWidth(m_isOnLine ? m_document.idealWidth() : (growsWide ? qMax(m_document.idealWidth(), width) : width));
}

void Label::paint(QPainter &painter, const QRectF &rect)
{
    const QRectF inner = withoutPadding(rect);
    layOut(inner.width() * fineness);
    qreal scale = 1 / fineness;
    if (m_styles.graphic(m_drawing, "draw:fit-to-size") == "shrink-to-fit" || m_styles.graphic(m_drawing, "style:shrink-to-fit") == "true") {
        // Each step makes the text 5% smaller, at most 20 times, which ends at about 36% of its
        // size.
        for (int step = 0; step < 20 && m_document.size().height() * scale > inner.height(); ++step) {
            scale *= 0.95;
            // The smaller the scale, the more units fit into the same width. So the lines are
            // broken anew, and the text may need fewer of them.
            layOut(inner.width() / scale);
        }
    }
    // Below zero if the text is too large. It then hangs over by the same shares: 20 points too
    // much, in the middle, stand out by 10 at either end.
    const QSizeF free = inner.size() - m_document.size() * scale;
    painter.save();
    painter.translate(inner.topLeft());
    // The first paragraph speaks for the whole text where the drawing does not say where it
    // stands.
    const Qt::Alignment alignment = m_document.firstBlock().blockFormat().alignment();
    const qreal front = m_isOnLine || alignment & Qt::AlignHCenter ? 0.5 : (alignment & Qt::AlignRight ? 1 : 0);
    // In turned text the two directions change places. Lines follow each other from right to left,
    // so the horizontal share is counted from the other end, and by default they start at the
    // right.
    if (m_runsDown)
        painter.translate(free.width() * share("draw:textarea-vertical-align", front), free.height() * (1 - share("draw:textarea-horizontal-align", 1)));
    else
        painter.translate(free.width() * share("draw:textarea-horizontal-align", front), free.height() * share("draw:textarea-vertical-align", m_isOnLine ? 0.5 : 0));
    // After the shifts, which are in points; from here on everything is in units of the document.
    painter.scale(scale, scale);
    m_document.drawContents(&painter);
    // Needs the finished layout and the same coordinates as the text, so it comes before the
    // painter is restored.
    paintSigns(painter);
    painter.restore();
}

// Stretches each paragraph to the full width and to an equal part of the height. With two
// paragraphs in 200 x 100, outlines of 400 x 80 are scaled by 0.5 and 0.625 into a row of 50. This
// needs no layout, and the font is that of the paragraph's first piece.
QPainterPath Label::letters(const QRectF &rect) const
{
    QPainterPath all;
    const qreal height = rect.height() / m_document.blockCount();
    for (QTextBlock block = m_document.begin(); block != m_document.end(); block = block.next()) {
        QPainterPath line;
        line.addText(0, 0, block.begin().fragment().charFormat().font(), block.text());
        const QRectF natural = line.boundingRect();
        // An empty paragraph has nothing to scale and would lead to a division by zero. Its row
        // stays free, as rows go by block number.
        if (natural.isEmpty())
            continue;
        QTransform place = QTransform::fromTranslate(rect.left(), rect.top() + block.blockNumber() * height);
        // Such transformations reach the points in reverse order: the outline is first moved to
        // the origin, then scaled, and then brought to its row.
        place.scale(rect.width() / natural.width(), height / natural.height());
        all.addPath(place.translate(-natural.left(), -natural.top()).map(line));
    }
    return all;
}

// Positive where the text is larger than the box without its padding. It lays the text out anew,
// so the width set before is lost.
QSizeF Label::missing(const QRectF &rect)
{
    const QRectF inner = withoutPadding(rect);
    layOut(inner.width() * fineness);
    return m_document.size() / fineness - inner.size();
}

void Label::paintSigns(QPainter &painter) const
{
    for (const Sign &sign : m_signs) {
        const QTextBlock block = m_document.findBlockByNumber(sign.block);
        // There is a first line, since only paragraphs with text get a sign and the text has been
        // laid out before.
        const QTextLine line = block.layout()->lineAt(0);
        // The sign looks like the beginning of the text, except for what its own properties
        // change.
        const QTextCharFormat textLook = block.begin().fragment().charFormat();
        QFont font = textLook.font();
        if (const QString family = familyIn(sign.look); !family.isEmpty())
            font.setFamily(family);
        const QString height = Dom::attribute(sign.look, "fo:font-size");
        // A percentage refers to the size of the text beside it, which is already in enlarged
        // pixels.
        if (height.endsWith('%'))
            font.setPixelSize(qMax(1, qRound(font.pixelSize() * height.chopped(1).toDouble() / 100)));
        const QColor colour(Dom::attribute(sign.look, "fo:color"));
        painter.setFont(font);
        painter.setPen(colour.isValid() ? colour : textLook.foreground().color());
        const QPointF corner = m_document.documentLayout()->blockBoundingRect(block).topLeft() + line.position();
        // From left to right, the sign starts its own width before the line. From right to left,
        // it has to end that far behind the line, so its real length is taken off.
        const qreal x = block.blockFormat().layoutDirection() == Qt::RightToLeft
            ? line.width() + sign.width - painter.fontMetrics().horizontalAdvance(sign.text)
            : -sign.width;
        // The ascent of the line puts the sign on the same baseline as the text, even if its font
        // is of another size.
        painter.drawText(corner + QPointF(x, line.ascent()), sign.text);
    }
}
}

/// By how much the text is larger than the box that is meant for it, or smaller.
static QSizeF missingRoom(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles)
{
    Label label(drawing, styles, {}, 0);
    // Text that runs down is measured in a box with its sides swapped, and the result is swapped
    // back. Width and height thus always mean those of the shape.
    return runsDown(drawing, styles) ? label.missing({rect.topLeft(), rect.size().transposed()}).transposed() : label.missing(rect);
}

void MarkupLabel::paint(QPainter &painter, const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles, const Ground &ground,
                        int pageNumber)
{
    if (MarkupText::text(drawing).trimmed().isEmpty())
        return;
    // Counted against the clock; it keeps text level in shapes that are turned.
    const QDomElement geometry = drawing.lastChildElement();
    // Turned text is laid out level and then turned clockwise by a quarter, which is -90 in this
    // count.
    const qreal turn = (Dom::name(geometry) == "draw:enhanced-geometry" ? Dom::attribute(geometry, "draw:text-rotate-angle").toDouble() : 0)
        - (runsDown(drawing, styles) ? 90 : 0);
    // True if the text is closer to upright than to level: 60 degrees give |60 - 90| = 30 and
    // count, 30 degrees give 60 and do not.
    const bool liesAcross = qAbs(std::fmod(qAbs(turn), 180) - 90) < 45;
    QRectF area = liesAcross ? QRectF(QPointF(), rect.size().transposed()) : rect;
    // The swapped box has to keep the middle of the shape, since the painter turns around that
    // point.
    area.moveCenter(rect.center());
    painter.save();
    painter.translate(rect.center());
    // The painter turns clockwise for positive angles, hence the sign.
    painter.rotate(-turn);
    painter.translate(-rect.center());
    Label(drawing, styles, ground, pageNumber).paint(painter, area);
    painter.restore();
}

// No ground or page number is passed, because outlines have no colour and page numbers stay as the
// markup has them.
QPainterPath MarkupLabel::letters(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles)
{
    return Label(drawing, styles, {}, 0).letters(rect);
}

// The larger of the two excesses, and 0 if the text fits or there is none.
qreal MarkupLabel::overhang(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles)
{
    if (MarkupText::text(drawing).trimmed().isEmpty())
        return 0;
    const QSizeF missing = missingRoom(drawing, rect, styles);
    return qMax(qreal(0), qMax(missing.width(), missing.height()));
}

qreal MarkupLabel::height(const QDomElement &drawing, const MarkupStyle &styles)
{
    // An empty rectangle without its padding has a height below zero, so the padding is added to
    // that of the text: 30 points with 3 above and 3 below give 36.
    return Label(drawing, styles, {}, 0).missing(QRectF()).height();
}

// Grows only in the directions that the style allows and never shrinks: a box that is larger than
// its text keeps its size.
QSizeF MarkupLabel::grownSize(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles)
{
    const auto grows = [&](const char *property) { return styles.graphic(drawing, property) == "true"; };
    const QSizeF missing = missingRoom(drawing, rect, styles);
    return rect.size() + QSizeF(grows("draw:auto-grow-width") ? qMax(qreal(0), missing.width()) : 0, grows("draw:auto-grow-height") ? qMax(qreal(0), missing.height()) : 0);
}

void MarkupLabel::paint(QPainter &painter, const QString &text, const QRectF &rect)
{
    QFont font;
    // 12 points are 192 pixels here, and the painter's scale takes the enlargement back.
    font.setPixelSize(qRound(defaultHeight * fineness));
    painter.save();
    painter.translate(rect.topLeft());
    painter.scale(1 / fineness, 1 / fineness);
    painter.setFont(font);
    painter.setPen(Qt::black);
    // The rectangle is enlarged along with the font. Text that does not fit is broken between
    // words and may stand out of it.
    painter.drawText(QRectF(QPointF(), rect.size() * fineness), Qt::AlignCenter | Qt::TextWordWrap | Qt::TextDontClip, text);
    painter.restore();
}
