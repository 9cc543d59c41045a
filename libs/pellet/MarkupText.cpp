// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupText.h"

#include "Dom.h"

#include <QRegularExpression>
#include <QVector>

#include <vector>

namespace
{
/// The shapes that hold paragraphs themselves.
const QStringList shapesWithText{"draw:caption", "draw:circle", "draw:connector", "draw:custom-shape", "draw:ellipse", "draw:line",
                                 "draw:measure", "draw:path", "draw:polygon", "draw:polyline", "draw:rect", "draw:regular-polygon",
                                 "office:annotation"};

QDomElement childCalled(const QDomElement &parent, const QString &name)
{
    QDomElement child = parent.firstChildElement();
    while (!child.isNull() && Dom::name(child) != name)
        child = child.nextSiblingElement();
    return child;
}

// A listed shape is its own holder; anything else needs a draw:text-box as a direct child. The
// result is null if there is neither, and callers must check for that.
QDomElement holder(const QDomElement &drawing)
{
    return shapesWithText.contains(Dom::name(drawing)) ? drawing : childCalled(drawing, "draw:text-box");
}

// ---- One paragraph

QString line(const QDomElement &paragraph)
{
    // Positions of letters in this file are indexes into this string, so it and pieces() have to
    // agree on what counts as a letter.
    QString text;
    MarkupText::forEachPiece(paragraph, [&](const QString &piece, const QDomElement &) { text += piece; });
    return text;
}

/// A piece of a paragraph's text. Fields, tabs and blanks stay whole or go.
struct Piece {
    QDomNode node;
    // Counted in the text of the paragraph: "ab", a tab and "c" start at 0, 2 and 3.
    int start;
    QString text;

    int end() const { return start + text.size(); }
};

QVector<Piece> pieces(const QDomElement &paragraph)
{
    static const QStringList ofLetters{"text:span", "text:a"};
    QVector<Piece> all;
    int end = 0;
    const std::function<void(const QDomElement &)> collect = [&](const QDomElement &parent) {
        for (QDomNode node = parent.firstChild(); !node.isNull(); node = node.nextSibling()) {
            // Spans and links are entered, so that their text nodes become pieces. Any other
            // element, such as a field, is one piece.
            if (ofLetters.contains(Dom::name(node))) {
                collect(node.toElement());
                continue;
            }
            const Piece piece{node, end, MarkupText::textOf(node)};
            // This changes the document: with its white space collapsed, an index into the piece
            // is also one into the node, which splitText() in replace() depends on.
            if (node.isText())
                node.setNodeValue(piece.text); // as it counts
            // Nodes without text aren't listed, so replace() doesn't take them for letters to be
            // removed.
            if (!piece.text.isEmpty())
                all.append(piece);
            end = piece.end();
        }
    };
    collect(paragraph);
    return all;
}

/// `last` and `next` are the letters around it: of several blanks only the first counts as one.
QDomDocumentFragment markupFor(const QString &text, QChar last, QChar next, QDomDocument document)
{
    QDomDocumentFragment markup = document.createDocumentFragment();
    QString words;
    const auto flush = [&] {
        if (!words.isEmpty())
            markup.appendChild(document.createTextNode(words));
        words.clear();
    };
    const auto element = [&](const char *name) {
        // The words so far have to go in before the element, or the order would be lost.
        flush();
        markup.appendChild(document.createElementNS(VyXmlNS::text, name));
    };
    for (int i = 0; i < text.size(); ++i) {
        const QChar letter = text[i];
        if (letter == '\t')
            element("text:tab");
        else if (letter == QChar::LineSeparator)
            element("text:line-break");
        else if (letter == ' ' && (last == ' ' || (i == text.size() - 1 && next == ' ')))
            element("text:s");
        else
            words += letter;
        last = letter;
    }
    flush();
    return markup;
}

/// Takes it out, with spans and links that hold nothing else.
void removeWithParents(QDomNode node, const QDomElement &paragraph)
{
    QDomNode parent = node.parentNode();
    parent.removeChild(node);
    // The paragraph itself stays, even when nothing is left in it.
    while (parent != paragraph && !parent.hasChildNodes()) {
        node = parent;
        parent = node.parentNode();
        parent.removeChild(node);
    }
}

/// New letters look like the first of those whose place they take, or else like the one before them. All others keep their elements.
void replace(const QDomElement &paragraph, int begin, int end, QString text)
{
    const QString before = line(paragraph);
    // Taking "b" out of "a b c" leaves two blanks side by side. The range then grows to the blank
    // before it, and a new blank is written, which markupFor() turns into a text:s because another
    // one follows.
    if (text.isEmpty() && begin < end && begin > 0 && before[begin - 1] == ' ' && before.midRef(end, 1) == QLatin1String(" ")) {
        --begin; // two blanks that come together would count as one
        text = ' ';
    }
    QVector<Piece> all = pieces(paragraph);
    for (const Piece &piece : qAsConst(all)) { // what can't be divided goes as a whole
        const bool isTouched = piece.start < end && begin < piece.end();
        if (piece.node.isText() || !isTouched || (begin <= piece.start && piece.end() <= end))
            continue;
        // What lies outside the range is kept as plain letters. If "x" replaces the second of four
        // blanks in one text:s, the text becomes one blank, "x" and two blanks, and the range
        // covers the whole element. An insertion at its edge doesn't touch it.
        text = piece.text.left(qMax(0, begin - piece.start)) + text + piece.text.mid(piece.text.size() - qMax(0, piece.end() - end));
        begin = qMin(begin, piece.start);
        end = qMax(end, piece.end());
    }
    // After this a text node lies wholly inside or outside the range. The pieces are collected
    // again after either place, since splitting makes new nodes.
    for (const int place : {begin, end}) {
        for (const Piece &piece : qAsConst(all)) {
            if (piece.node.isText() && piece.start < place && place < piece.end())
                piece.node.toText().splitText(place - piece.start);
        }
        all = pieces(paragraph);
    }

    QVector<QDomNode> replaced;
    QDomNode previous, next;
    for (const Piece &piece : qAsConst(all)) {
        if (piece.end() <= begin)
            previous = piece.node;
        else if (piece.start < end)
            replaced.append(piece.node);
        else if (next.isNull())
            next = piece.node;
    }
    // Before the start a blank is assumed, so that a blank at the beginning of the paragraph is
    // written as an element, since a plain one would not count there.
    const auto letterAt = [&](int place) { return place >= 0 && place < before.size() ? before[place] : QChar(' '); };
    const QDomDocumentFragment markup = markupFor(text, letterAt(begin - 1), end < before.size() ? before[end] : QChar(), paragraph.ownerDocument());
    // The neighbour decides which span the new letters end up in, and so their looks: the first
    // replaced piece, else the one before, else the one after.
    const QDomNode beside = !replaced.isEmpty() ? replaced.first() : (previous.isNull() ? next : previous);
    QDomNode parent = beside.isNull() ? QDomNode(paragraph) : beside.parentNode();
    if (beside.isNull()) {
        while (Dom::name(parent.lastChildElement()) == "text:span") // left for the words that will stand there
            parent = parent.lastChildElement();
        parent.appendChild(markup);
    } else if (replaced.isEmpty() && !previous.isNull()) {
        parent.insertAfter(markup, beside);
    } else {
        parent.insertBefore(markup, beside);
    }
    // When the paragraph loses all its text, the first node is removed without its span, so that
    // text put in later can find the span and its looks again.
    const bool isEmptied = text.isEmpty() && previous.isNull() && next.isNull();
    // Removal comes after insertion: the span that took the new markup isn't empty now and so
    // survives removeWithParents().
    for (const QDomNode &node : qAsConst(replaced)) {
        if (isEmptied && node == replaced.first())
            parent.removeChild(node);
        else
            removeWithParents(node, paragraph);
    }
    all = pieces(paragraph);
    // Removing "a" from "a b" leaves " b". The code below turns that into a text:s and "b".
    if (begin > 0 || all.isEmpty() || !all.first().node.isText() || !all.first().text.startsWith(' '))
        return;
    QDomNode blank = all.first().node; // at the start it would not count
    blank.setNodeValue(all.first().text.mid(1));
    blank.parentNode().insertBefore(paragraph.ownerDocument().createElementNS(VyXmlNS::text, "text:s"), blank);
}

void replaceAll(const QDomElement &paragraph, const QString &text)
{
    replace(paragraph, 0, line(paragraph).size(), text);
}

// ---- Several

/// It has the style for the shape's text, since other programs don't look there.
QDomElement newParagraph(QDomElement parent)
{
    QDomElement paragraph = parent.ownerDocument().createElementNS(VyXmlNS::text, "text:p");
    // For a text box the style is named by the frame around it.
    const QDomElement shape = Dom::name(parent) == "draw:text-box" ? parent.parentNode().toElement() : parent;
    const QString style = Dom::attribute(shape, "draw:text-style-name");
    if (!style.isEmpty())
        paragraph.setAttributeNS(VyXmlNS::text, "text:style-name", style);
    const QDomElement geometry = childCalled(parent, "draw:enhanced-geometry");
    // In a custom shape the paragraphs stand before the geometry, so a new one can't simply be
    // appended.
    return (geometry.isNull() ? parent.appendChild(paragraph) : parent.insertBefore(paragraph, geometry)).toElement();
}

/// In a list item of its own if the paragraph has one.
QDomElement copyBeside(const QDomElement &paragraph, bool isBefore)
{
    // The list item is copied only if the paragraph is its sole element; otherwise the other
    // paragraphs of the item would be doubled. The copy still has the old text, which the callers
    // replace.
    const bool isAlone = paragraph.previousSiblingElement().isNull() && paragraph.nextSiblingElement().isNull();
    const bool isItem = isAlone && Dom::name(paragraph.parentNode()) == "text:list-item";
    const QDomNode original = isItem ? paragraph.parentNode() : QDomNode(paragraph);
    const QDomNode copy = original.cloneNode(true);
    QDomNode parent = original.parentNode();
    if (isBefore)
        parent.insertBefore(copy, original);
    else
        parent.insertAfter(copy, original);
    return isItem ? copy.firstChildElement() : copy.toElement();
}

void remove(const QDomElement &paragraph, const QDomElement &holder)
{
    QDomNode node = paragraph;
    QDomNode parent = node.parentNode();
    parent.removeChild(node);
    // A list item or list that has no elements left goes too, up to the holder, which stays. The
    // paragraph has to be inside `holder`, or the climb would miss its end.
    while (parent != holder && parent.firstChildElement().isNull()) {
        node = parent;
        parent = node.parentNode();
        parent.removeChild(node);
    }
}
}

bool MarkupText::isPossible(const QDomElement &drawing)
{
    return !holder(drawing).isNull();
}

QVector<QDomElement> MarkupText::paragraphs(const QDomElement &drawing)
{
    QVector<QDomElement> paragraphs;
    const QDomElement parent = holder(drawing);
    if (parent.isNull())
        return paragraphs;
    Dom::forEachElement(parent, [&](const QDomElement &element) {
        if (Dom::name(element) == "text:p" || Dom::name(element) == "text:h")
            paragraphs.append(element);
    });
    return paragraphs;
}

QString MarkupText::textOf(const QDomNode &node)
{
    static const QRegularExpression space("[ \\t\\r\\n]+");
    const QString name = Dom::name(node);
    if (node.isText())
        return node.nodeValue().replace(space, " ");
    // Without a count it is one blank, as toInt() gives 0 then. The upper bound keeps a damaged
    // count from asking for a giant string.
    if (name == "text:s")
        return QString(qBound(1, Dom::attribute(node.toElement(), "text:c").toInt(), 1000), ' ');
    if (name == "text:tab")
        return "\t";
    if (name == "text:line-break")
        return QChar(QChar::LineSeparator);
    // Fields count with the text inside them. This and forEachPiece() call each other, one level
    // deeper in the document at a time. A node that isn't an element, such as a comment, gives no
    // text.
    return line(node.toElement());
}

void MarkupText::forEachPiece(const QDomElement &paragraph, const std::function<void(const QString &text, const QDomElement &owner)> &take)
{
    static const QStringList single{"text:s", "text:tab", "text:line-break"};
    for (QDomNode node = paragraph.firstChild(); !node.isNull(); node = node.nextSibling()) {
        // `owner` is the element directly around the piece, for instance the innermost span, not
        // the paragraph given at first.
        if (node.isText() || single.contains(Dom::name(node)))
            take(textOf(node), paragraph);
        else
            forEachPiece(node.toElement(), take);
    }
}

QString MarkupText::text(const QDomElement &drawing)
{
    QStringList lines;
    const auto all = paragraphs(drawing);
    for (const QDomElement &paragraph : all)
        lines.append(line(paragraph));
    // Paragraphs are parted by '\n', while a break inside one is a QChar::LineSeparator, so the
    // two can still be told apart here.
    return lines.join('\n');
}

namespace
{
struct Place {
    int paragraph;
    int letter;
};

/// In a text with one letter between paragraphs.
Place placeOf(int letter, const QVector<QDomElement> &paragraphs)
{
    // With "ab" and "cde", 2 is the end of the first paragraph, 3 the start of the second, and 4
    // gives paragraph 1, letter 1. There must be at least one paragraph.
    int paragraph = 0;
    for (int length = line(paragraphs[0]).size(); letter > length && paragraph < paragraphs.size() - 1; length = line(paragraphs[paragraph]).size()) {
        letter -= length + 1;
        ++paragraph;
    }
    return {paragraph, letter};
}
}

namespace
{
/// People type breaks of lines and of paragraphs in one way.
QString typed(const QString &text)
{
    // One letter takes the place of one, so positions in the result also fit the paragraphs in the
    // document.
    return QString(text).replace(QChar::LineSeparator, '\n');
}

/// Letters from `begin` on, as many as `length`, become `text`.
struct Change {
    int begin, length;
    QString text;
};

QStringList pieces(const QString &text, const QRegularExpression &piece)
{
    QStringList pieces;
    for (auto matches = piece.globalMatch(text); matches.hasNext();)
        pieces.append(matches.next().captured());
    return pieces;
}

/// Calls `take` for each range of pieces that has become another one: from, to; new from, new to.
template<typename Take> void compare(const QStringList &before, const QStringList &after, const Take &take)
{
    constexpr qint64 quick = 4000000; // longer texts that differ so much count as one change
    const int rows = before.size(), columns = after.size();
    if (qint64(rows + 1) * (columns + 1) > quick)
        return take(0, rows, 0, columns);
    // The extra row and column stay zero, so looking one further at the end of either list is
    // still inside the table. It is filled from the end, as entries need those after them.
    std::vector<int> common((rows + 1) * (columns + 1)); // how many pieces the ends from there on share
    const auto at = [&](int i, int j) -> int & { return common[i * (columns + 1) + j]; };
    for (int i = rows - 1; i >= 0; --i) {
        for (int j = columns - 1; j >= 0; --j)
            at(i, j) = before[i] == after[j] ? at(i + 1, j + 1) + 1 : qMax(at(i + 1, j), at(i, j + 1));
    }
    int i = 0, j = 0;
    while (i < rows || j < columns) {
        const int from = i, newFrom = j;
        while ((i < rows || j < columns) && !(i < rows && j < columns && before[i] == after[j])) {
            // Steps over the piece whose loss leaves more in common, and over the old one if both
            // are equal. For a, b, c against a, x, c it passes b, then x, meets c and reports the
            // range 1 to 2 in both.
            if (j == columns || (i < rows && at(i + 1, j) >= at(i, j + 1)))
                ++i;
            else
                ++j;
        }
        if (i > from || j > newFrom)
            take(from, i, newFrom, j);
        while (i < rows && j < columns && before[i] == after[j]) {
            ++i;
            ++j;
        }
    }
}

/// Line by line, and within changed lines word by word: what stands between two changes keeps its looks, links and fields.
QVector<Change> changes(const QString &before, const QString &after)
{
    // A last line without '\n' would match nothing and be dropped, which is why setText() adds one
    // to both texts. Words are runs of word characters, and any other character stands alone: "a,
    // b" has four pieces.
    static const QRegularExpression line("[^\n]*\n"), word("\\w+|\\W", QRegularExpression::UseUnicodePropertiesOption);
    const auto joined = [](const QStringList &pieces, int from, int to) { return QStringList(pieces.mid(from, to - from)).join(QString()); };
    QVector<Change> changes;
    const QStringList lines = pieces(before, line), newLines = pieces(after, line);
    compare(lines, newLines, [&](int from, int to, int newFrom, int newTo) {
        const int begin = joined(lines, 0, from).size();
        const QStringList words = pieces(joined(lines, from, to), word), newWords = pieces(joined(newLines, newFrom, newTo), word);
        // These ranges count words and hide the outer ones, which count lines. `begin` turns them
        // into positions in the whole old text.
        compare(words, newWords, [&](int from, int to, int newFrom, int newTo) {
            changes.append({begin + joined(words, 0, from).size(), joined(words, from, to).size(), joined(newWords, newFrom, newTo)});
        });
    });
    return changes;
}
}

/// What differs is one piece of the text.
static void changeOnce(const QDomElement &drawing, const QString &after)
{
    const QDomElement parent = holder(drawing);
    if (parent.isNull())
        return;
    // `after` has to be in this form too, with '\n' for breaks of both kinds, or unchanged breaks
    // would count as differences.
    const QString before = typed(MarkupText::text(drawing));
    const int shorter = qMin(before.size(), after.size());
    int begin = 0; // of what has changed
    while (begin < shorter && before[begin] == after[begin])
        ++begin;
    int same = 0; // after that
    // The limit keeps the equal start and the equal end from overlapping: for "aa" and "aaa" the
    // start takes both letters and nothing is left for the end.
    while (same < shorter - begin && before[before.size() - 1 - same] == after[after.size() - 1 - same])
        ++same;

    // A line that comes or goes belongs to the one above it.
    const bool isWhole = begin > 0 && before[begin - 1] == '\n' && (begin + same == before.size() || begin + same == after.size());
    // From "a\nb\nc" to "a\nc" the difference is first found as "b\n", from 2 to 4. Moved back by
    // one it is "\nb", so the range starts at the end of the paragraph "a", not at the start of
    // "b".
    if (isWhole && (before.size() > after.size() ? before : after)[qMax(before.size(), after.size()) - same - 1] == '\n') {
        --begin;
        ++same;
    }

    QVector<QDomElement> all = MarkupText::paragraphs(drawing);
    if (after.isEmpty()) {
        for (const QDomElement &paragraph : qAsConst(all))
            remove(paragraph, parent);
        return;
    }
    // The old text is empty then, so both places below are the start of this new paragraph.
    if (all.isEmpty())
        all.append(newParagraph(parent));
    const Place first = placeOf(begin, all), last = placeOf(before.size() - same, all);
    const QStringList lines = after.mid(begin, after.size() - same - begin).split('\n');
    const QDomElement opening = all[first.paragraph];
    // The common case: no paragraph comes or goes, and replace() keeps the elements around the
    // range.
    if (lines.size() == 1 && first.paragraph == last.paragraph)
        return replace(opening, first.letter, last.letter, lines.first());

    for (int i = first.paragraph + 1; i < last.paragraph; ++i)
        remove(all[i], parent);
    // A paragraph that is divided gets a copy of itself for its end, so both parts look the same.
    // The copy has to be made while `opening` still has all its text.
    const QDomElement closing = first.paragraph == last.paragraph ? copyBeside(opening, false) : all[last.paragraph];
    // From the start of one paragraph to the start of a later one, the first goes as a whole.
    // Joining them instead would give the later text the place and style of the removed paragraph.
    if (first.letter == 0 && last.letter == 0 && lines.first().isEmpty() && lines.size() == 1)
        return remove(opening, parent);
    // To turn "abcd" into "ab\ncd", the copy loses its first two letters here and the opening its
    // last two below.
    replace(closing, 0, last.letter, lines.size() > 1 ? lines.last() : QString());
    replace(opening, first.letter, line(opening).size(), lines.first());
    QDomElement previous = opening;
    // Lines between the first and the last become copies of the paragraph above them, in order.
    for (int i = 1; i < lines.size() - 1; ++i) {
        previous = copyBeside(previous, false);
        replaceAll(previous, lines[i]);
    }
    if (lines.size() > 1)
        return;
    // Without a new line break the two paragraphs become one: what is left of the closing one
    // moves over with its elements, until no text remains there.
    while (closing.hasChildNodes() && !line(closing).isEmpty())
        QDomElement(opening).appendChild(closing.firstChild());
    remove(closing, parent);
}

void MarkupText::setText(const QDomElement &drawing, const QString &text)
{
    QString present = typed(MarkupText::text(drawing)) + '\n'; // every line ends, also the last one
    const QVector<Change> all = changes(present, typed(text) + '\n');
    // Positions refer to the old text, so the changes are made from the last to the first: those
    // still to come lie before what has moved. The document is brought up to date after each, so
    // that changeOnce() finds one difference at a time.
    for (auto change = all.crbegin(); change != all.crend(); ++change) {
        present.replace(change->begin, change->length, change->text);
        // A skipped step isn't lost: changeOnce() compares with the text in the document, so the
        // next call makes both changes together.
        const bool isEmptyMeanwhile = present.size() == 1 && !text.isEmpty(); // all paragraphs would go, and their looks with them
        if (!isEmptyMeanwhile)
            changeOnce(drawing, present.chopped(1));
    }
}

void MarkupText::setPageNumber(const QDomElement &drawing, int number)
{
    const auto all = paragraphs(drawing);
    for (const QDomElement &paragraph : all) {
        Dom::forEachElement(paragraph, [&](QDomElement element) {
            // Only a number already written in the field is replaced. An empty field, or a number
            // of 0 or less, changes nothing.
            if (number > 0 && Dom::name(element) == "text:page-number" && element.firstChild().isText())
                element.firstChild().setNodeValue(QString::number(number));
        });
    }
}
