// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextColumns.h"

#include "BookStyles.h"
#include "OdtTextWalker.h"

#include <algorithm>
#include <cmath>
#include <VyUnit.h>
#include <VyXmlNS.h>

namespace
{
constexpr double usualFontSize = 12;
constexpr double usualTabDistance = 35.4; // half an inch, as most programs have it
constexpr double blankWidth = 0.25; // by the size of the letters
constexpr double widerLetters = 0.2; // than those of most fonts, by the width of a text

/// Of the fonts that most texts are in.
double letterWidth(QChar letter)
{
    static const QString narrow(" .,:;'!|()[]/-ijlftrI"), wide("mwMW@%");
    if (narrow.contains(letter))
        return 0.3;
    if (wide.contains(letter))
        return 0.85;
    if (letter.unicode() >= 0x2E80)
        return 1;
    return letter.isUpper() ? 0.68 : 0.5;
}

/// Few paragraphs have any, and only these need to be measured.
bool hasTabs(const VyXmlElement &element)
{
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::text, "tab") || hasTabs(child))
            return true;
    }
    return false;
}

struct Piece {
    double width = 0;
    enum { Text,
           Tab,
           LineBreak } end
        = Text;
};

class Pieces
{
public:
    explicit Pieces(const BookStyles &styles)
        : m_styles(styles)
    {
    }

    void addInside(const VyXmlElement &element, double fontSize)
    {
        if (const StyleInfo *style = m_styles.find(element.attributeNS(VyXmlNS::text, "style-name"))) {
            const QString size = style->properties.value("font-size");
            fontSize = size.endsWith('%') ? fontSize * size.chopped(1).toDouble() / 100 : VyUnit::parseValue(size, fontSize);
        }
        for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
            const VyXmlElement child = node.toElement();
            if (child.isNull())
                addText(node.text(), fontSize);
            else if (child.is(VyXmlNS::text, "tab"))
                end(Piece::Tab);
            else if (child.is(VyXmlNS::text, "line-break"))
                end(Piece::LineBreak);
            else if (child.is(VyXmlNS::text, "s"))
                m_pieces.last().width += OdtTextWalker::blanks(child).size() * blankWidth * fontSize;
            else if (child.namespaceURI() != VyXmlNS::draw && !child.is(VyXmlNS::text, "note") && !OdtTextWalker::isHidden(child))
                addInside(child, fontSize);
        }
    }

    const QVector<Piece> &all() const { return m_pieces; }

private:
    void addText(const QString &text, double fontSize)
    {
        for (const QChar letter : text) {
            const bool isBlank = letter == ' ' || letter == '\t' || letter == '\n' || letter == '\r';
            if (!isBlank || !m_isBehindBlank) // of several in a row one counts, and none at the start
                m_pieces.last().width += letterWidth(isBlank ? QChar(' ') : letter) * fontSize;
            m_isBehindBlank = isBlank;
        }
    }
    void end(decltype(Piece::end) end)
    {
        m_pieces.last().end = end;
        m_pieces.append(Piece());
    }

    const BookStyles &m_styles;
    QVector<Piece> m_pieces{Piece()};
    bool m_isBehindBlank = true;
};

/// On both sides of a paragraph, as far as they take room from its lines.
double marginsOf(const StyleInfo *style)
{
    const auto length = [style](const char *side) { return style ? qMax(0.0, VyUnit::parseValue(style->properties.value(side))) : 0; };
    return length("margin-left") + length("margin-right");
}

/// How much of a text stands before its tab stop.
double shareBefore(TabStop::Kind kind)
{
    return kind == TabStop::TextBehind ? 0 : (kind == TabStop::TextAround ? 0.5 : 1);
}

class Ruler
{
public:
    explicit Ruler(const StyleInfo *style)
        : m_stops(style ? style->tabStops : QVector<TabStop>())
        , m_distance(style && style->tabDistance > 0 ? style->tabDistance : usualTabDistance)
        , m_origin(style ? style->tabOrigin : 0)
    {
        for (TabStop &stop : m_stops)
            stop.position += m_origin;
    }

    TabStop nextBehind(double position) const
    {
        constexpr double touching = 1;
        const auto next = std::find_if(m_stops.begin(), m_stops.end(),
                                       [&](const TabStop &stop) { return stop.position > position + touching; });
        if (position + touching < 0 && (next == m_stops.end() || next->position > 0))
            return TabStop(); // where the other lines of a paragraph with a hanging first one begin
        if (next != m_stops.end())
            return *next;
        return {(std::floor((position - m_origin + touching) / m_distance) + 1) * m_distance + m_origin, TabStop::TextBehind, QString()};
    }

    /// Of those that the paragraph has itself; 0 without any.
    double lastStop() const { return m_stops.isEmpty() ? 0 : m_stops.last().position; }

private:
    QVector<TabStop> m_stops;
    const double m_distance;
    const double m_origin;
};
}

QVector<TextColumn> textColumns(const VyXmlElement &paragraph, const BookStyles &styles)
{
    if (!hasTabs(paragraph))
        return {};
    Pieces pieces(styles);
    pieces.addInside(paragraph, usualFontSize);
    const QVector<Piece> &all = pieces.all();
    if (std::none_of(all.begin(), all.end(), [](const Piece &piece) { return piece.end == Piece::Tab; })) // those were hidden
        return {};

    const StyleInfo *style = styles.find(paragraph.attributeNS(VyXmlNS::text, "style-name"));
    const Ruler ruler(style);
    const double room = qMax(styles.textWidth() - marginsOf(style), ruler.lastStop()); // of other pages, which may be wider
    constexpr double nearEdge = 0.9;
    QVector<TextColumn> columns(all.size());
    const bool isListItem = paragraph.parentElement().is(VyXmlNS::text, "list-item"); // whose indent the list has
    double start = style && !isListItem ? VyUnit::parseValue(style->properties.value("text-indent")) : 0;
    double textEnd = start + all.first().width;
    for (int i = 0; i + 1 < all.size(); ++i) {
        const double nextWidth = all[i + 1].width;
        if (all[i].end == Piece::LineBreak) {
            start = 0;
            textEnd = nextWidth;
            continue;
        }
        TextColumn &column = columns[i];
        TextColumn &next = columns[i + 1];
        bool breaksLines = textEnd > room && !column.isAtEdge;
        if (breaksLines) { // as no column could
            column = TextColumn();
            start = 0;
            textEnd = std::fmod(textEnd, room);
        }
        TabStop stop = ruler.nextBehind(textEnd);
        if (stop.kind == TabStop::TextBehind && stop.position > room) { // the tab itself goes to the next line
            breaksLines = true;
            stop.position = start = textEnd = 0;
        }
        const double nextText = stop.position - nextWidth * shareBefore(stop.kind);
        double end = stop.position;
        if (stop.kind == TabStop::TextBefore && stop.position > nearEdge * styles.textWidth()) {
            next.isAtEdge = true;
            next.isRightToLeft = styles.isRightToLeft(style);
            end = start + column.width;
        } else if (stop.kind != TabStop::TextBehind) {
            end = qMax(textEnd, stop.leader.isEmpty() ? (textEnd + nextText) / 2 : nextText - widerLetters * nextWidth); // room for both, whatever the letters
            next.width = (stop.position - end) / shareBefore(stop.kind);
            next.align = stop.kind == TabStop::TextAround ? "center" : "right";
        }
        constexpr int blanksToEdge = 3; // which is anywhere
        column.blanks = next.isAtEdge ? blanksToEdge : qMax(1, qRound((nextText - textEnd) / (blankWidth * usualFontSize)));
        if (!stop.leader.isEmpty() && (!next.isAtEdge || nextWidth == 0)) { // those of page numbers would break lines
            column.leader = stop.leader;
            const bool endsEarly = !next.isAtEdge && stop.kind != TabStop::TextBehind; // or it would push the text behind it aside
            column.leaderWidth = qMax(0.0, endsEarly ? end - textEnd - widerLetters * (textEnd - start) : nextText - textEnd);
        }
        if (breaksLines)
            column.width = 0;
        else if (column.align)
            column.gap = qMax(0.0, end - start - column.width);
        else
            column.width = end - start;
        start = end;
        textEnd = qMax(textEnd, nextText) + nextWidth;
    }
    return columns;
}
