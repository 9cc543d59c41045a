// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemField.h"

#include "OROPrimitives.h"
#include "ZpScriptHandler.h"

#include <KLocalizedString>

#include <QDomElement>
#include <QFontMetricsF>

namespace
{
/// Where a smaller extent stands inside a larger one.
qreal shift(qreal room, qreal extent, bool isCentered, bool isAtEnd)
{
    // In a room of 100, an extent of 40 starts at 30 if centred, at 60 if at the end, else at 0.
    // One of 120 starts at 0 too, so that it never begins before the item.
    return extent >= room ? 0 : (isCentered ? (room - extent) / 2 : (isAtEnd ? room - extent : 0));
}
}

VyReportItemField::VyReportItemField()
    : VyReportItemTextBase("Field")
    , m_source(addStored({}, "item-data-source", QStringList(), QStringList(), QString(), i18n("Data Source")))
{
    m_source->setOption("extraValueAllowed", "true");
    addLookProperties();
    m_wordWrap = addStored({}, "word-wrap", false, i18n("Word Wrap"));
    m_canGrow = addStored({}, "can-grow", false, i18n("Can Grow"));
}

VyReportItemField::VyReportItemField(const QDomNode &element)
    : VyReportItemField()
{
    read(element.toElement());
}

QString VyReportItemField::itemDataSource() const
{
    return m_source->value().toString();
}

void VyReportItemField::setItemDataSource(const QString &source)
{
    m_source->setValue(source);
}

bool VyReportItemField::canGrow() const
{
    return m_canGrow->value().toBool();
}

bool VyReportItemField::wordWrap() const
{
    return m_wordWrap->value().toBool();
}

int VyReportItemField::textFlags() const
{
    return VyReportItemTextBase::textFlags() | (wordWrap() ? Qt::TextWordWrap : 0);
}

// A field of fixed size gives the same box to section and page and returns its lower edge. A
// growing one must be filled and measured first, even when only the height is wanted, because its
// text decides the height.
int VyReportItemField::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *script)
{
    const QRectF place(position().toScene(), size().toScene());
    if (!canGrow() && !page && !section)
        return int(place.bottom()); // an expression must not count its records twice

    auto box = createBox(offset, QString());
    box->setCanGrow(canGrow());
    box->setWordWrap(wordWrap());
    setText(*box, value, script);
    if (!canGrow()) {
        addToSection(section, *box);
        addToPage(page, std::move(box));
        return int(place.bottom());
    }

    // Measured before the box is resized, since `sizeOfText` takes its limits from the box's
    // current size.
    const QSizeF needed = sizeOfText(*box);
    // The larger of each dimension counts: an item of 100 x 20 with a text of 60 x 45 gives the
    // section 100 x 45, while the page's box below becomes 60 x 45.
    box->setSize(place.size().expandedTo(needed)); // tables want the whole column
    addToSection(section, *box);

    // A smaller box keeps its alignment inside the item.
    const int flags = textFlags();
    const QPointF aligned(shift(place.width(), needed.width(), flags & Qt::AlignHCenter, flags & Qt::AlignRight),
                          shift(place.height(), needed.height(), flags & Qt::AlignVCenter, flags & Qt::AlignBottom));
    box->setPosition(box->position() + aligned);
    box->setSize(needed);
    addToPage(page, std::move(box));
    // Relative to the section, hence without `offset`. An item at 10 with height 20 whose text
    // needs 12 and stands at the bottom is shifted by 8 and returns 10 + 8 + 12 = 30; a text that
    // needs 45 isn't shifted and returns 55.
    return int(place.top() + aligned.y() + needed.height());
}

// An expression with "PageTotal()" isn't evaluated here: the box carries it without its "=" and is
// marked for post-processing. Other expressions are evaluated at once. Without a script handler,
// an expression falls through to the given value. "$Sum" prints "Sum".
void VyReportItemField::setText(OROTextBox &box, const QVariant &value, ZpScriptHandler *script) const
{
    const QString source = itemDataSource();
    if (source.startsWith('=') && script) {
        const bool waitsForTotal = source.contains("PageTotal()");
        box.setRequiresPostProcessing(waitsForTotal);
        box.setText(waitsForTotal ? source.mid(1) : script->evaluate(source.mid(1)).toString());
    } else {
        box.setText(source.startsWith('$') ? source.mid(1) : value.toString());
    }
}

QSizeF VyReportItemField::sizeOfText(const OROTextBox &box) const
{
    constexpr qreal endless = 5000;
    constexpr qreal border = 4;
    // One direction is held and the other left open: with word wrap the box's width is kept and
    // the text grows downwards, without it the text may run on to the right.
    const QSizeF room = wordWrap() ? QSizeF(box.size().width(), endless) : QSizeF(endless, box.size().height());
    const QSizeF text = QFontMetricsF(font()).boundingRect(QRectF(QPointF(), room), box.flags(), box.text()).size();
    return text + QSizeF(border, border);
}
