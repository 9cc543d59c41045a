// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemText.h"

#include "OROPrimitives.h"

#include <KLocalizedString>

#include <QDomElement>
#include <QFontMetricsF>

namespace
{
/// Lines break as a printer would break them, whatever the screen: it has the finer metrics.
class Printer : public QImage
{
public:
    // Resolution of the image that serves as measuring device. wrapped() scales the item's width
    // by the same number, so that text and width are compared in the same dots.
    static constexpr int dpi = 1200;

    Printer()
        : QImage(1, 1, QImage::Format_RGB32)
    {
        constexpr double metersPerInch = 0.0254;
        // Qt wants dots per metre: 1200 / 0.0254 is 47244.09, rounded to 47244.
        setDotsPerMeterX(qRound(dpi / metersPerInch));
        setDotsPerMeterY(qRound(dpi / metersPerInch));
    }
};
}

VyReportItemText::VyReportItemText()
    : VyReportItemTextBase("Text")
    , m_source(addStored({}, "item-data-source", QStringList(), QStringList(), QString(), i18n("Data Source")))
{
    m_source->setOption("extraValueAllowed", "true");
    addLookProperties();
}

VyReportItemText::VyReportItemText(const QDomNode &element)
    : VyReportItemText()
{
    read(element.toElement());
}

void VyReportItemText::read(const QDomElement &element)
{
    VyReportItemTextBase::read(element);
    // A missing or unreadable number becomes 0, which means no padding.
    m_bottomPadding = element.attribute("report:bottom-padding").toDouble();
}

void VyReportItemText::write(QDomElement &element) const
{
    VyReportItemTextBase::write(element);
    element.setAttribute("report:bottom-padding", m_bottomPadding);
}

QString VyReportItemText::itemDataSource() const
{
    return m_source->value().toString();
}

void VyReportItemText::setItemDataSource(const QString &source)
{
    m_source->setValue(source);
}

// Emits one box for each paragraph to the section and one for each line to the page. With neither
// target it only computes the result, which is how PageFlow measures. The result is the lower edge
// of the text within the section, so the offset is no part of it.
int VyReportItemText::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *)
{
    const QRectF place(position().toScene(), size().toScene());
    // A source that begins with $ is the text itself, and the record's value is ignored: "$gypsy"
    // prints gypsy.
    QString text = itemDataSource().startsWith('$') ? itemDataSource().mid(1) : value.toString();
    if (text.isEmpty())
        return int(place.top());
    if (text.endsWith('\n'))
        text.chop(1); // ends the last paragraph and begins no other

    QVector<QStringList> paragraphs;
    int lineCount = 0;
    // Empty parts are kept and wrapped() returns at least one line, so a blank line between
    // paragraphs takes up its height.
    for (const QString &paragraph : text.split('\n')) {
        paragraphs << wrapped(paragraph);
        lineCount += paragraphs.last().size();
    }

    // An item for one line has lines as high as itself; a higher one is an area, filled from one side or the middle.
    const qreal spacing = QFontMetricsF(font()).lineSpacing();
    // With a spacing of 15, an item 30 high is an area with lines of 15. One that is 29 high is
    // not, and each of its lines gets 29.
    const bool isArea = place.height() >= 2 * spacing;
    const qreal lineHeight = isArea ? spacing : place.height();
    // Not below 0: lines that need more than the item's height start at its top and run out below.
    const qreal room = isArea ? qMax(0.0, place.height() - lineCount * lineHeight) : 0;
    const int flags = textFlags();
    const qreal top = flags & Qt::AlignVCenter ? room / 2 : (flags & Qt::AlignBottom ? room : 0);

    int line = 0;
    for (const QStringList &lines : qAsConst(paragraphs)) {
        if (section) {
            const auto box = createBox(offset, lines.join(' '));
            box->setSize({place.width(), lines.size() * lineHeight});
            addToSection(section, *box);
        }
        for (const QString &lineText : lines) {
            if (page) {
                auto box = createBox(offset + QPointF(0, top + line * lineHeight), lineText);
                box->setSize({place.width(), lineHeight});
                if (isArea)
                    box->setFlags(flags | Qt::TextDontClip); // it is just as high as its letters
                addToPage(page, std::move(box));
            }
            ++line;
        }
    }
    // For an item at 10 with three lines of 15, no room above and a padding of 250 this is 10 + 45
    // + 2.5, cut to 57.
    return int(place.top() + top + lineCount * lineHeight + m_bottomPadding / 100);
}

/// Breaks only at blanks: a longer word has a line of its own.
QStringList VyReportItemText::wrapped(const QString &paragraph) const
{
    static Printer printer;
    const QFontMetricsF metrics(font(), &printer);
    const int width = int(size().toPoint().width() / 72 * Printer::dpi);

    QStringList lines;
    int begin = 0;
    int lastBreak = -1;
    // Goes one past the end, so that the last word is measured like the others.
    for (int i = 0; i <= paragraph.size(); ++i) {
        if (i < paragraph.size() && !paragraph.at(i).isSpace())
            continue;
        // In "aa bb cc" where only "aa bb" fits, the excess shows at i = 8. The last break was 5,
        // so "aa bb" is put out and the next line begins at 6. Without an earlier break the long
        // word just stays whole.
        if (lastBreak >= 0 && metrics.horizontalAdvance(paragraph.mid(begin, i - begin)) >= width) {
            lines << paragraph.mid(begin, lastBreak - begin);
            begin = lastBreak + 1;
        }
        lastBreak = i;
    }
    lines << paragraph.mid(begin);
    return lines;
}
