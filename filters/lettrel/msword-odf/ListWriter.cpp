// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ListWriter.h"

#include "Conversion.h"
#include "Paragraph.h"

#include <ListLabel.h>
#include <MarkupBuffer.h>
#include <NumberFormat.h>
#include <VyGenStyles.h>

using namespace WordBin;

namespace
{
// Levels count from zero here, so a list has nine of them, and text:level is written as 1 to 9.
// The same bound tells placeholders from letters in a number's text: a character with a code of 0
// to 8 stands for the number of that level.
constexpr int deepestLevel = 8;
constexpr int inFigures = 0, noNumber = 255;

// Every use of a level as a key or a count goes through this cap, so open() and close() agree on
// how deep an item is nested.
int levelOf(const ParagraphProperties &properties)
{
    return qMin<int>(properties.pap().ilvl, deepestLevel);
}

// The indents come from the paragraph and not from the list, so items of one list that are
// indented differently need different list styles.
void writeLevelProperties(VyXmlWriter &writer, const Word97::PAP &pap, const ListInfo &info, const QString &fontSize)
{
    constexpr const char *alignments[] = {"start", "center", "end", "justify"};
    constexpr const char *followers[] = {"listtab", "space", "nothing"};

    writer.startElement("style:list-level-properties");
    if (info.jc < std::size(alignments))
        writer.addAttribute("fo:text-align", alignments[info.jc]);
    if (info.type == ListInfo::Picture && !fontSize.isEmpty()) {
        writer.addAttribute("fo:width", fontSize);
        writer.addAttribute("fo:height", fontSize);
    }
    writer.addAttribute("text:list-level-position-and-space-mode", "label-alignment");
    writer.startElement("style:list-level-label-alignment");
    // An unknown follower is written as "nothing", whereas an unknown alignment above is left out.
    writer.addAttribute("text:label-followed-by", info.follow < std::size(followers) ? followers[info.follow] : "nothing");
    writer.addAttributePt("fo:margin-left", Conversion::twipsToPoints(pap.dxaLeft));
    writer.addAttributePt("fo:text-indent", Conversion::twipsToPoints(pap.dxaLeft1));
    writer.endElement();
    writer.endElement();
}

/// With %1 for the number of the first level.
QString labelText(const QString &stored)
{
    QString text;
    // At the second level, the characters 0, '.', 1 and ')' become "%1.%2)".
    for (const QChar c : stored)
        text += c.unicode() <= deepestLevel ? '%' + QString::number(c.unicode() + 1) : QString(c);
    return text;
}

/// A number's text, taken apart: "Section 2.1:" at the second level shows two levels before a colon.
struct NumberText {
    QString prefix, suffix;
    int shownLevels = 1;
    bool hasOwnLevel = false;
};

// At level 1, "Section ", 0, '.', 1, ':' gives the prefix "Section ", two shown levels and the
// suffix ":". The dot between the numbers goes into neither, as the prefix ends at the first
// number and the suffix begins only behind the level's own.
NumberText parseNumberText(const QString &text, int level)
{
    NumberText result;
    bool hasNumber = false;
    for (const QChar c : text) {
        if (c.unicode() > deepestLevel + 1) {
            if (result.hasOwnLevel)
                result.suffix += c;
            else if (!hasNumber)
                result.prefix += c;
            continue;
        }
        hasNumber = true;
        if (c.unicode() == level) {
            result.hasOwnLevel = true;
            // If the level's own number occurs twice, only what follows the last one is the
            // suffix.
            result.suffix.clear();
        } else if (c.unicode() < level) {
            ++result.shownLevels;
        }
    }
    return result;
}
}

ListWriter::ListWriter(const Parser &parser, VyGenStyles &styles)
    : m_parser(parser)
    , m_styles(styles)
{
}

// Each paragraph gets a list of its own, and numbered ones are chained by text:continue-list. The
// state in m_lists lives on between calls, so paragraphs have to come in the order of the text.
// The caller writes the paragraph after this and then calls close() with the same level.
QString ListWriter::open(VyXmlWriter &writer, const ParagraphProperties &properties, bool inStylesDotXml, bool isDeleted)
{
    const ListInfo &info = *properties.listInfo();
    const int level = levelOf(properties);
    List &list = m_lists[info.lsid];

    VyGenStyle style(VyGenStyle::ListAutoStyle);
    style.setAutoStyleInStylesDotXml(inStylesDotXml);
    addLevelsAbove(list, properties.pap(), info);
    // The own level is made afresh for each item, since its indents or the numbers shown in its
    // label may have changed. This has to happen before count(), while the list still holds the
    // numbers up to the previous item.
    list.levels[level] = levelMarkup(list, properties);
    for (auto it = list.levels.cbegin(); it != list.levels.cend() && it.key() <= level; ++it)
        style.addStyleChildElement(QStringLiteral("level%1").arg(it.key()), it.value());

    // A deleted item neither counts nor takes an id, so the numbers of those that remain are not
    // shifted.
    const bool isNumbered = info.type == ListInfo::Number && !isDeleted;
    const bool continues = !list.id.isEmpty();
    const QString name = m_styles.insert(style, QStringLiteral("L"));
    writer.startElement("text:list");
    writer.addAttribute("text:style-name", name);
    if (isNumbered) {
        const QString id = QStringLiteral("lst%1").arg(++m_lastId);
        writer.addAttribute("xml:id", id);
        if (continues)
            writer.addAttribute("text:continue-list", list.id);
        list.id = id;
    }
    writer.startElement("text:list-item");
    for (int i = 0; i < level; ++i) {
        writer.startElement("text:list");
        writer.startElement("text:list-item");
    }
    // The attribute belongs to the innermost item, so it has to be written before anything is put
    // into that item.
    if (const std::optional<int> number = isNumbered ? count(list, properties) : std::nullopt)
        writer.addAttribute("text:start-value", *number);
    return name;
}

/// Gives the number if the item has to say it itself.
std::optional<int> ListWriter::count(List &list, const ParagraphProperties &properties)
{
    const ListInfo &info = *properties.listInfo();
    const int level = levelOf(properties);
    const QPair<int, int> place(properties.pap().ilfo, level);
    // A restart holds once for each pair of ilfo and level; later items of the same pair count on.
    const bool startsAnew = info.startsAnew && !list.startedAnew.contains(place);
    if (startsAnew)
        list.startedAnew.insert(place);

    const bool goesOn = list.numbers.contains(level) && !startsAnew;
    const int number = goesOn ? list.numbers[level].last + 1 : qMax(info.startAt, 0);
    list.numbers[level] = {number, info.restartsAfter};
    for (auto deeper = list.numbers.upperBound(level); deeper != list.numbers.end();) {
        // A negative restartsAfter means that any higher level restarts the number. With 1 at
        // level 2, an item at level 0 erases the count, but one at level 1 keeps it; with 0 it is
        // never erased.
        const bool isRestarted = deeper->restartsAfter < 0 || level < deeper->restartsAfter;
        deeper = isRestarted ? list.numbers.erase(deeper) : std::next(deeper);
    }
    const int levelBefore = std::exchange(list.lastLevel, level);
    // On going deeper the number is always said, as it may go on from before: after 1 and 2 at
    // level 1 and an item at level 0, a level that doesn't restart needs a 3 here.
    return startsAnew || level > levelBefore ? std::optional<int>(number) : std::nullopt;
}

void ListWriter::close(VyXmlWriter &writer, const ParagraphProperties &properties)
{
    // Level 2 closes three items and three lists, just what open() began.
    for (int i = 0; i <= levelOf(properties); ++i) {
        writer.endElement(); // the item
        writer.endElement(); // the list
    }
}

/// A number may show levels that no paragraph was on.
void ListWriter::addLevelsAbove(List &list, Word97::PAP paragraph, const ListInfo &info)
{
    if (!info.above)
        return;
    // The paragraph is a copy, so the caller's level stays as it is.
    --paragraph.ilvl;
    // The highest level comes first, because writeNumber() compares a prefix with the suffix of
    // the level above.
    addLevelsAbove(list, paragraph, *info.above);
    // Levels that are there already are kept. One filled in here borrows the indents of the deeper
    // paragraph, until an item of its own level replaces it in open().
    if (!list.levels.contains(paragraph.ilvl))
        list.levels[paragraph.ilvl] = levelMarkup(list, ParagraphProperties(paragraph, info.above));
}

QString ListWriter::levelMarkup(List &list, const ParagraphProperties &properties)
{
    const ListInfo &info = *properties.listInfo();
    const int level = levelOf(properties);

    VyGenStyle label(VyGenStyle::TextStyle, "text");
    if (info.chp) {
        // A sign gets its font further down, so that of the list is left out.
        if (!info.isSign)
            Paragraph::applyFonts(*info.chp, label, nullptr, m_styles, m_parser);
        Paragraph::applyCharacterProperties(*info.chp, label, nullptr, QString());
    }

    MarkupBuffer markup;
    VyXmlWriter &writer = *markup.writer();
    constexpr const char *elements[] = {"text:list-level-style-bullet", "text:list-level-style-number", "text:list-level-style-image"};
    writer.startElement(elements[info.type == ListInfo::Bullet ? 0 : (info.type == ListInfo::Picture ? 2 : 1)]);
    writer.addAttribute("text:level", level + 1);
    if (info.type == ListInfo::Picture) {
        writer.addAttribute("xlink:href", "Pictures/" + info.bulletPicture);
        writer.addAttribute("xlink:type", "simple");
        writer.addAttribute("xlink:show", "embed");
        writer.addAttribute("xlink:actuate", "onLoad");
    } else {
        writer.addAttribute("text:style-name", m_styles.insert(label, QStringLiteral("Label")));
        if (info.type == ListInfo::Bullet)
            writeBullet(writer, info);
        else
            writeNumber(writer, list, info, level);
    }
    // The label's font size also serves as width and height of a picture bullet.
    writeLevelProperties(writer, properties.pap(), info, label.property("fo:font-size"));
    if (info.type == ListInfo::Bullet && info.isSign) { // in the text's font it would be half as large
        writer.startElement("style:text-properties");
        writer.addAttribute("fo:font-family", "OpenSymbol");
        writer.endElement();
    }
    writer.endElement();
    return markup.text();
}

void ListWriter::writeBullet(VyXmlWriter &writer, const ListInfo &info)
{
    // Only the first character is used, and an empty text still yields a bullet that takes up
    // room.
    constexpr QChar noBreakSpace(0xA0);
    writer.addAttribute("text:bullet-char", QString(info.text.isEmpty() ? noBreakSpace : info.text.at(0)));
}

/// ODF writes each number of a label as its own level does. Where a law has figures instead, the label of each article
/// brings those of the levels above as text.
QString ListWriter::storedText(const List &list, const ListInfo &info, int level)
{
    QString text = info.text;
    bool hasOther = false;
    const ListInfo *above = info.above.data();
    for (int i = level - 1; i >= 0 && above; --i, above = above->above.data()) {
        // This has to be asked before the placeholder is replaced, and a level that the label
        // doesn't show has no say.
        hasOther = hasOther || (text.contains(QChar(i)) && above->nfc != inFigures);
        // A level without a count so far shows its start value. With 2 at level 0, the characters
        // 0, '.', 1 become "2." and 1, which parseNumberText() then takes as a prefix with one
        // shown level.
        text.replace(QChar(i), QString::number(list.numbers.contains(i) ? list.numbers[i].last : above->startAt));
    }
    return info.isLegal && hasOther ? text : info.text;
}

void ListWriter::writeNumber(VyXmlWriter &writer, List &list, const ListInfo &info, int level)
{
    const QString text = storedText(list, info, level);
    NumberText number = parseNumberText(text, level);
    // Without a number of its own the label is plain text, all of it written as the suffix.
    if (!number.hasOwnLevel || info.nfc == noNumber) {
        writer.addAttribute("style:num-format", "");
        if (const QString suffix = number.prefix + number.suffix; !suffix.isEmpty())
            writer.addAttribute("style:num-suffix", suffix);
        return;
    }
    // A separator that the level above shows already would stand there twice.
    if (number.shownLevels > 1 && number.prefix == list.suffixes.value(level - 1))
        number.prefix.clear();
    writer.addAttribute("style:num-format", odfNumberFormat(info.nfc));
    if (info.startAt > 1)
        writer.addAttribute("text:start-value", info.startAt);
    if (!number.prefix.isEmpty())
        writer.addAttribute("style:num-prefix", number.prefix);
    if (!number.suffix.isEmpty())
        writer.addAttribute("style:num-suffix", number.suffix);
    // A placeholder that is repeated counts twice, so the sum is held to the levels that exist
    // down to this one.
    if (number.shownLevels > 1)
        writer.addAttribute("text:display-levels", qMin(number.shownLevels, level + 1));
    // The whole label goes in here, with the text between the numbers that prefix and suffix can't
    // hold.
    if (const QString format = listFormat(labelText(text), level + 1); !format.isEmpty())
        writer.addAttribute("loext:num-list-format", format);
    list.suffixes[level] = number.suffix;
}
