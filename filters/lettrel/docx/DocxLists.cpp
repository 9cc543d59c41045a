// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxLists.h"

#include "DocxReader.h"
#include "DocxXmlDocumentReaderContext.h"

#include <VyGenStyles.h>
#include <VyXmlWriter.h>

using Bullet = DocxListLevel;

namespace
{
/// The mark of a paragraph may look like its text in these respects; its label does not.
constexpr const char *fontProperties[] = {"style:font-name", "style:font-name-complex", "fo:font-style", "fo:font-weight"};
constexpr const char *underlineProperties[] = {"style:text-underline-color", "style:text-underline-mode", "style:text-underline-style",
                                               "style:text-underline-type", "style:text-underline-width"};
}

int DocxLists::start(const DocxListItem &item, const QString &style, const DocxDocumentData &data, DocxReader &filter, VyXmlWriter &writer)
{
    const int level = item.level;
    const Bullet bullet = data.listLevels.value(item.numId).value(level);

    writer.startElement("text:list");
    writer.addAttribute("text:style-name", style);
    std::optional<int> startValue;
    if (bullet.m_type == Bullet::NumberType) {
        // All numbering ids with one definition count on together. One that starts anew says so once, for all of them.
        QString &last = m_ends.lastIds[data.abstractNumIds.value(item.numId)];
        const bool isRestart = bullet.startOverride() && !m_startedLevels.contains({item.numId, level});
        m_startedLevels.insert({item.numId, level});
        startValue = count(item, isRestart, data);
        const QString id = "lst" + QString::number(filter.nextNumber());
        writer.addAttribute("xml:id", id);
        if (!last.isEmpty())
            writer.addAttribute("text:continue-list", last);
        last = id;
    }
    for (int i = 0; i < level; ++i) {
        writer.startElement("text:list-item");
        writer.startElement("text:list");
    }
    writer.startElement("text:list-item");
    if (startValue)
        writer.addAttribute("text:start-value", *startValue);
    return 2 * (level + 1);
}

/// Gives the number if the item has to say it itself.
std::optional<int> DocxLists::count(const DocxListItem &item, bool isRestart, const DocxDocumentData &data)
{
    const QList<Bullet> levels = data.listLevels.value(item.numId);
    QMap<int, DocxListEnds::Number> &numbers = m_ends.numbers[data.abstractNumIds.value(item.numId)];
    const int start = levels.value(item.level).startValue().toInt();
    const bool goesOn = numbers.contains(item.level) && !isRestart;
    const DocxListEnds::Number before = numbers.value(item.level);
    numbers[item.level] = {goesOn ? before.last + 1 : start, false};
    for (auto deeper = numbers.upperBound(item.level); deeper != numbers.end();) {
        const int restartsAfter = levels.value(deeper.key()).restartsAfter;
        const bool isRestarted = restartsAfter < 0 || item.level < restartsAfter;
        deeper->isInterrupted = true;
        deeper = isRestarted ? numbers.erase(deeper) : std::next(deeper);
    }
    return isRestart || (goesOn && before.isInterrupted) ? std::optional<int>(numbers.value(item.level).last) : std::nullopt;
}

/// ODF writes each number of a label as its own level does. Where a law has figures instead, the label of each article
/// brings those of the levels above as text. Empty where that isn't needed.
QString DocxLists::writtenNumbers(const DocxListItem &item, const DocxDocumentData &data) const
{
    const QList<Bullet> levels = data.listLevels.value(item.numId);
    const Bullet own = levels.value(item.level);
    const QString ownNumber = '%' + QString::number(item.level + 1);
    const QMap<int, DocxListEnds::Number> numbers = m_ends.numbers.value(data.abstractNumIds.value(item.numId));
    QString text = own.text.left(own.text.indexOf(ownNumber));
    bool hasOther = false;
    for (int level = 0; own.isLegal && own.text.contains(ownNumber) && level < item.level; ++level) {
        const QString place = '%' + QString::number(level + 1);
        hasOther = hasOther || (text.contains(place) && !levels.value(level).isInFigures);
        text.replace(place, numbers.contains(level) ? QString::number(numbers.value(level).last) : levels.value(level).startValue());
    }
    return hasOther ? text : QString();
}

/// The list's style, with the label of this paragraph looking like its mark.
QString DocxLists::style(const DocxListItem &item, const DocxDocumentData &data, VyGenStyles &styles)
{
    const int level = item.level;
    QList<Bullet> levels = data.listLevels.value(item.numId);
    VyGenStyle label(VyGenStyle::TextStyle, "text");
    VyGenStyle::copyPropertiesFromStyle(item.markStyle, label, VyGenStyle::TextType);
    QString key = item.numId;
    if (level < levels.size()) {
        Bullet &bullet = levels[level];
        if (const QString above = writtenNumbers(item, data); !above.isEmpty()) {
            const QString ownNumber = '%' + QString::number(level + 1), behind = bullet.text.section(ownNumber, 1);
            bullet.setPrefix(above);
            bullet.setSuffix(behind);
            bullet.setDisplayLevels(1);
            bullet.setListFormat(above + ownNumber + '%' + behind);
            key += '/' + above;
        }
        if (bullet.m_type != Bullet::NumberType) {
            for (const char *property : fontProperties)
                label.removeProperty(property, VyGenStyle::TextType);
        }
        for (const char *property : underlineProperties)
            label.removeProperty(property, VyGenStyle::TextType);
        const QString markSize = label.property("fo:font-size", VyGenStyle::TextType);
        if (bullet.m_type == Bullet::PictureType && bullet.bulletSizePt() == Bullet::unused()) {
            bool hasSize = false;
            const QString size = markSize.isEmpty() ? data.defaultFontSize : markSize;
            const qreal points = size.endsWith("pt") ? size.chopped(2).toDouble(&hasSize) : 0;
            const int percent = bullet.bulletRelativeSize().toInt();
            bullet.setBulletSizePt((hasSize ? points : 10) * (percent > 0 ? percent : 100) / 100);
            key += '/' + bullet.bulletSizePt();
        }
        if (!label.isEmpty()) {
            VyGenStyle::copyPropertiesFromStyle(bullet.textStyle(), label, VyGenStyle::TextType);
            bullet.setTextStyle(label);
            key += '/' + QString::number(level) + styles.insert(label, "ListLabel");
        }
    }
    QString &name = m_styleNames[key];
    if (name.isEmpty()) {
        VyGenStyle style(VyGenStyle::ListAutoStyle);
        style.setAutoStyleInStylesDotXml(item.isInStylesXml);
        for (const Bullet &bullet : qAsConst(levels))
            style.addChildElement(QString::number(bullet.m_level), bullet.convertToListProperties(styles));
        name = styles.insert(style);
    }
    return name;
}
