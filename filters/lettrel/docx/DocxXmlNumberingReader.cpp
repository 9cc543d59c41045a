// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlNumberingReader.h"

#include <ListLabel.h>
#include <NumberFormat.h>
#include <QRegularExpression>
#include <Units.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

namespace
{
// Collects abstract list definitions and picture bullets by id, then resolves each w:num against
// them, so that the shared data holds a full set of levels for each numbering id. Lookups happen
// during the reading, so a definition has to stand before what refers to it. read_lvl() serves
// both the definitions and the overrides, which change only the copy that belongs to one w:num.
// Levels count from 1 here, but from 0 in w:ilvl.
constexpr int deepestLevel = 9;

/// What stands before and after the numbers of a label such as "(%1.%2)".
void setLabel(Utils::ParagraphBulletProperties &level, const QString &text)
{
    // One digit is enough for nine levels; "%10" is the number of level 1 followed by a "0".
    static const QRegularExpression number("%[1-9]");
    int count = 0;
    QRegularExpressionMatch first, last;
    for (auto match = number.globalMatch(text); match.hasNext(); ++count) {
        last = match.next();
        first = count == 0 ? last : first;
    }
    if (count == 0) { // a label without a number is the same for every paragraph
        level.setBulletChar(text);
        return;
    }
    // For "(%1.%2)" the prefix is "(", the suffix ")" and two levels are displayed. The point
    // between the numbers is in neither, only in the text that listFormat() gets.
    level.setPrefix(text.left(first.capturedStart()));
    level.setSuffix(text.mid(last.capturedEnd()));
    level.setDisplayLevels(count);
    // Needs m_level, which read_lvl() therefore sets before anything else.
    if (const QString format = listFormat(text, level.m_level); !format.isEmpty())
        level.setListFormat(format);
}
}

DocxXmlNumberingReader::DocxXmlNumberingReader(VyOdfWriters *writers)
    : DocxXmlDocumentReader(writers)
{
    m_outputFrames = false; // of a picture bullet only the picture counts
}

Status DocxXmlNumberingReader::read(RevaZivReaderContext *context)
{
    using This = DocxXmlNumberingReader;
    static constexpr REVAZIV::ElementReader<This> readers[] = {
        {"w:abstractNum", &This::read_abstractNum},
        {"w:num", &This::read_num},
        {"w:numPicBullet", &This::read_numPicBullet},
    };
    return readRoot(context, "w:numbering", [this] { return readBy(readers); });
}

Status DocxXmlNumberingReader::read_numPicBullet()
{
    const QString id = attribute("w:numPicBulletId");
    // Without this, a bullet that has no picture would get the path of the one before. It is
    // stored with an empty path instead, and read_lvl() then falls back to the label's text.
    m_vmlImagePath.clear();
    const Status status = readElement("w:numPicBullet", [this] { return isElement("w:pict") ? read_pict() : VyFilter::StatusOk; });
    m_pictureBullets[id] = m_vmlImagePath;
    return status;
}

Status DocxXmlNumberingReader::read_abstractNum()
{
    const QString id = attribute("w:abstractNumId");
    Definition &definition = m_definitions[id];
    return readElement("w:abstractNum", [&] {
        // w:styleLink says that this definition belongs to a numbering style, w:numStyleLink that
        // it borrows the levels of one. read_num() follows the link, since the style's definition
        // may come later than this one.
        if (isElement("w:styleLink"))
            m_styles[value()] = id;
        else if (isElement("w:numStyleLink"))
            definition.styleLink = value();
        if (!isElement("w:lvl"))
            return;
        definition.levels.append(Level());
        read_lvl(definition.levels.last());
    });
}

Status DocxXmlNumberingReader::read_lvl(Level &level)
{
    // "0" becomes 1 and "8" becomes 9; a larger number is held at 9, and a missing or unreadable
    // one counts as level 1.
    level.m_level = qBound(0, attribute("w:ilvl").toInt(), deepestLevel - 1) + 1;
    level.setStartValue("0"); // unless it says another one
    // Starts afresh for each level, so that no character formatting of the level before gets into
    // this label.
    m_currentTextStyle = VyGenStyle(VyGenStyle::TextStyle, "text");
    bool isBullet = false, isPicture = false;
    QString text;
    const std::function<void()> readChild = [&] {
        // Taken first, because the nested reads below move the reader on.
        const QString word = value();
        if (isElement("mc:AlternateContent") || isElement("mc:Fallback")) { // formats that older programs don't know
            // The function calls itself here, which is why it is a std::function. An mc:Choice is
            // not entered, so the format in the fallback is the one that counts.
            readElement(qualifiedName().toUtf8(), readChild);
        } else if (name() == QLatin1String("rPr")) {
            read_rPr();
        } else if (name() == QLatin1String("pPr")) {
            readLevelIndent(level);
        } else if (name() == QLatin1String("lvlPicBulletId") && !m_pictureBullets.value(word).isEmpty()) {
            isPicture = true;
            level.setPicture(m_pictureBullets.value(word));
        }
        // Stands before the check for an empty value, because the element without w:val means
        // true.
        if (isElement("w:isLgl"))
            level.isLegal = readBooleanAttr("w:val", true);
        if (word.isEmpty())
            return;
        if (isElement("w:start"))
            level.setStartValue(word);
        else if (isElement("w:lvlText"))
            text = word;
        else if (isElement("w:lvlJc"))
            level.setAlign(word);
        else if (isElement("w:lvlRestart"))
            level.restartsAfter = word.toInt();
        else if (isElement("w:suff"))
            level.setFollowingChar(word);
        if (isElement("w:numFmt")) {
            isBullet = word == "bullet";
            level.isInFigures = word == "decimal";
            if (!isBullet)
                level.setNumFormat(odfNumberFormat(word));
        }
    };
    // The label is put together only after all children are read, since it depends on format,
    // text, picture and font together, in whatever order they come.
    const Status status = readElement("w:lvl", readChild);
    level.text = text;
    // Comes after the children so that it overrides the format from w:numFmt.
    if (level.isLegal && !isBullet)
        level.setNumFormat(QStringLiteral("1"));
    if (isBullet && !isPicture) {
        level.setBulletFont(m_currentTextStyle.property("style:font-name"));
        level.setBulletChar(text);
    } else if (!isPicture) {
        setLabel(level, text);
    }
    level.setTextStyle(m_currentTextStyle);
    return status;
}

Status DocxXmlNumberingReader::readLevelIndent(Level &level)
{
    return readElement(qualifiedName().toUtf8(), [&] {
        if (!isElement("w:ind"))
            return;
        // w:left goes before w:start when both are there.
        const QString left = attribute("w:left").isEmpty() ? attribute("w:start") : attribute("w:left");
        const QString hanging = attribute("w:hanging"), firstLine = attribute("w:firstLine");
        level.setMargin(left.toDouble() * pointsPerTwip);
        // A hanging indent goes before a first-line one and counts as negative: w:left 720 with
        // w:hanging 360 gives a margin of 36 points and an indent of -18.
        level.setIndent((hanging.isEmpty() ? firstLine.toDouble() : -hanging.toDouble()) * pointsPerTwip);
    });
}

Status DocxXmlNumberingReader::read_num()
{
    const QString id = attribute("w:numId");
    // A copy of the definition's levels, so that overrides don't reach other lists that share the
    // definition.
    QList<Level> levels;
    const Status status = readElement("w:num", [&] {
        if (isElement("w:lvlOverride"))
            read_lvlOverride(levels);
        if (!isElement("w:abstractNumId"))
            return;
        const QString abstractId = value();
        context().data.abstractNumIds[id] = abstractId;
        const Definition definition = m_definitions.value(abstractId);
        // Levels of its own go first; otherwise the link leads through the style to the definition
        // that has them. Only one link is followed, and an unknown id gives an empty list. As this
        // assignment replaces the whole list, w:abstractNumId has to precede the overrides.
        levels = definition.levels.isEmpty() ? m_definitions.value(m_styles.value(definition.styleLink)).levels : definition.levels;
    });
    context().data.listLevels[id] = levels;
    return status;
}

Status DocxXmlNumberingReader::read_lvlOverride(QList<Level> &levels)
{
    const int index = attribute("w:ilvl").toInt();
    // Searches by number and not by position, since a definition may leave out levels.
    const auto levelWith = [&](int number) {
        return std::find_if(levels.begin(), levels.end(), [number](const Level &level) { return level.m_level == number; });
    };
    return readElement("w:lvlOverride", [&] {
        if (isElement("w:startOverride")) {
            const auto level = levelWith(index + 1);
            if (level != levels.end()) {
                level->setStartOverride(true);
                if (!value().isEmpty())
                    level->setStartValue(value());
            }
        }
        if (!isElement("w:lvl"))
            return;
        Level replacement;
        read_lvl(replacement);
        // The replacement goes by the w:ilvl of its own w:lvl, not by that of the override, and is
        // dropped when the list has no such level.
        const auto level = levelWith(replacement.m_level);
        if (level != levels.end())
            *level = replacement;
    });
}
