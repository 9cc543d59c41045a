// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageFlow.h"

#include "ORODocument.h"
#include "OROPage.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "ScreenConverter.h"
#include "VyReportASyncItemBase.h"
#include "VyReportASyncItemManager.h"
#include "VyReportData.h"
#include "VyReportItemText.h"
#include "VyReportReportData.h"
#include "ZpScriptHandler.h"

// Lays out sections from top to bottom, with m_y as the cursor that rendering moves down and
// beginPage() sets back. The constructor opens no page, so beginPage() has to come before the
// first section, finishPage() after the last one and fillInTotals() when no more pages follow. A
// section is put out twice, as primitives on the page and as a section of the document. Heights
// are measured with the record that is current, so the position of the data matters to the layout
// as well.
PageFlow::PageFlow(VyReportReportData &report, VyReportData &data, ZpScriptHandler &script, ORODocument &document,
                   VyReportASyncItemManager &asyncItems)
    : m_report(report)
    , m_data(data)
    , m_script(script)
    , m_document(document)
    , m_asyncItems(asyncItems)
{
    const ReportPageOptions options = report.pageOptions();
    setMargins(options.getMarginLeft(), options.getMarginTop(), options.getMarginRight(), options.getMarginBottom());
}

void PageFlow::setMargins(qreal left, qreal top, qreal right, qreal bottom)
{
    m_left = left;
    m_top = top;
    m_right = right;
    m_bottom = bottom;
}

// Moves the left margin along with the cursor, so a later beginPage() resets y but keeps this x.
void PageFlow::setPosition(const QPointF &position)
{
    m_left = position.x();
    m_y = position.y();
}

// ---- Pages

void PageFlow::beginPage(bool forCurrentRecord)
{
    if (m_pageNumber > 0) {
        // Record 0 has none before it. Otherwise the step back must be undone right after the
        // footer, or the new page's header and the caller's section would show the wrong record.
        const bool stepsBack = forCurrentRecord && m_data.recordIndex() > 0;
        if (stepsBack)
            m_data.movePrevious();
        finishPage(false);
        if (stepsBack)
            m_data.moveNext();
    }

    m_page = new OROPage(&m_document);
    m_document.addPage(m_page);
    m_y = m_top;
    // Must precede the header, which is chosen by this number and may print it. The first page is
    // 1.
    m_script.setPageNumber(++m_pageNumber);
    m_script.slotEnteredSection(nullptr, m_page, position());
    m_script.newPage();
    if (ZpSectionData *const section = header())
        render(*section);
}

void PageFlow::finishPage(bool isLast)
{
    ZpSectionData *const section = footer(isLast);
    if (!section)
        return;
    // The footer stands at the bottom, wherever the last section ended: on a page 1000 high with a
    // margin of 50, a footer of 30 begins at 920.
    m_y = m_document.pageOptions().heightPx() - m_bottom - measure(*section);
    render(*section);
}

// The most specific header wins, and null means none. Page 1 without a header for the first page
// takes the odd one.
ZpSectionData *PageFlow::header() const
{
    ZpSectionData *const first = m_pageNumber == 1 ? m_report.section(ZpSectionData::PageHeaderFirst) : nullptr;
    ZpSectionData *const side = m_report.section(m_pageNumber % 2 ? ZpSectionData::PageHeaderOdd : ZpSectionData::PageHeaderEven);
    return first ? first : (side ? side : m_report.section(ZpSectionData::PageHeaderAny));
}

// The footer for the last page comes before the one for the first, which decides for a report of a
// single page.
ZpSectionData *PageFlow::footer(bool isLastPage) const
{
    ZpSectionData *const last = isLastPage ? m_report.section(ZpSectionData::PageFooterLast) : nullptr;
    ZpSectionData *const first = m_pageNumber == 1 ? m_report.section(ZpSectionData::PageFooterFirst) : nullptr;
    ZpSectionData *const side = m_report.section(m_pageNumber % 2 ? ZpSectionData::PageFooterOdd : ZpSectionData::PageFooterEven);
    return last ? last : (first ? first : (side ? side : m_report.section(ZpSectionData::PageFooterAny)));
}

// ---- Sections

qreal PageFlow::heightOf(const ZpSectionData &section) const
{
    return screenConverter().documentToViewY(section.height());
}

/// With all that its items grow for the current record.
qreal PageFlow::measure(const ZpSectionData &section) const
{
    qreal height = heightOf(section);
    // A trial run: without page and section the items put out nothing and return their lower edge.
    // Asynchronous items are passed over; in renderItem() they add nothing to the height, either.
    for (VyReportItemBase *item : section.objects()) {
        if (!qobject_cast<VyReportASyncItemBase *>(item))
            height = qMax<qreal>(height, item->render(nullptr, nullptr, QPointF(), m_data.value(item->itemDataSource()), &m_script));
    }
    return height;
}

qreal PageFlow::endOfPage(bool isLastPage) const
{
    const ZpSectionData *const pageFooter = footer(isLastPage);
    return m_document.pageOptions().heightPx() - m_bottom - (pageFooter ? measure(*pageFooter) : 0);
}

void PageFlow::makeRoomFor(const ZpSectionData &section, bool isLastPage, bool forCurrentRecord)
{
    // A section that would end just where the footer begins moves on, too. There is one new page
    // at most, so a section too high for an empty page is rendered there all the same.
    if (m_y + measure(section) >= endOfPage(isLastPage))
        beginPage(forCurrentRecord);
}

void PageFlow::render(ZpSectionData &section)
{
    m_script.slotEnteredSection(&section, m_page, position());

    const auto rendered = new OROSection(&m_document);
    rendered->setBackgroundColor(section.backgroundColor());
    rendered->setType(section.type());
    m_document.addSection(rendered);

    qreal height = heightOf(section);
    const auto background = new ORORect;
    background->setPen(Qt::NoPen);
    background->setBrush(section.backgroundColor());
    background->setRect({position(), QSizeF(m_document.pageOptions().widthPx() - m_right - m_left, height)});
    m_page->addPrimitive(background, true);

    // Counted after the background, so that only what the items add is searched for waiting boxes.
    const int firstOnPage = m_page->primitives();
    for (VyReportItemBase *item : section.objects())
        height = qMax<qreal>(height, renderItem(*item, rendered));
    keepWaitingBoxes(firstOnPage, *rendered);
    rendered->setHeight(int(screenConverter().viewToDocumentY(height)));
    m_y += height;
}

// Renders the whole section first, even across the footer. Then the text boxes that reach too far
// move to the next page, again and again until they fit or none can be moved.
void PageFlow::renderRecord(ZpSectionData &section, bool isLastPage)
{
    qreal top = m_y;
    int first = m_page->primitives();
    render(section);
    for (;;) {
        const qreal end = endOfPage(isLastPage);
        if (m_y <= end)
            return;
        QList<OROTextBox *> rest;
        qreal cut = m_y;
        for (int i = first; i < m_page->primitives(); ++i) {
            const auto box = dynamic_cast<OROTextBox *>(m_page->primitive(i));
            // Other primitives stay, and so do boxes that end above the footer or begin at the
            // top. The uppermost box that moves lands at the new top and stays there in the next
            // round, so the rest shrinks and the loop ends.
            if (!box || box->position().y() <= top || box->position().y() + box->size().height() <= end)
                continue;
            rest << box;
            cut = qMin(cut, box->position().y());
        }
        if (rest.isEmpty())
            return;

        // Has to be taken before beginPage() resets m_y. If the section ends at 1300 and the
        // uppermost moved box is at 980, then 320 go on to the next page.
        const qreal height = m_y - cut;
        beginPage();
        top = m_y;
        // Counted after the header, so that its boxes aren't taken for the record's.
        first = m_page->primitives();
        for (OROTextBox *box : qAsConst(rest)) {
            box->setPosition(box->position() + QPointF(0, top - cut));
            m_page->addPrimitive(box);
        }
        m_y += height;
    }
}

int PageFlow::renderItem(VyReportItemBase &item, OROSection *section)
{
    // Such an item gets the data itself instead of one value.
    if (item.supportsSubQuery())
        return item.render(m_page, section, position(), &m_data, &m_script);
    const QVariant value = m_data.value(item.itemDataSource());
    if (const auto asyncItem = qobject_cast<VyReportASyncItemBase *>(&item)) {
        m_asyncItems.addItem(asyncItem, m_page, section, position(), value, &m_script);
        // What it will show isn't there yet, so it doesn't make the section grow.
        return 0;
    }
    const int primitivesBefore = section->primitives();
    const int height = item.render(m_page, section, position(), value, &m_script);
    if (section->primitives() == primitivesBefore && qobject_cast<VyReportItemText *>(&item)) {
        const auto empty = new OROTextBox; // keeps the column of a text that this record lacks
        empty->setPosition(item.position().toPoint());
        empty->setSize(item.size().toScene());
        section->addPrimitive(empty);
    }
    return height;
}

// ---- Page totals

void PageFlow::keepWaitingBoxes(int firstOnPage, const OROSection &section)
{
    // Page and section have boxes of their own for the same text, and both must get the total.
    for (int i = firstOnPage; i < m_page->primitives(); ++i)
        keepIfWaiting(m_page->primitive(i));
    for (int i = 0; i < section.primitives(); ++i)
        keepIfWaiting(section.primitive(i));
}

void PageFlow::keepIfWaiting(OROPrimitive *primitive)
{
    const auto box = dynamic_cast<OROTextBox *>(primitive);
    // The page is noted because the script has moved on to the last one when the totals are filled
    // in.
    if (box && box->requiresPostProcessing())
        m_waitingBoxes.append({box, m_pageNumber});
}

// To be called after the last page, or the total is too low. Until then a waiting box has its
// expression as text, which is evaluated here with the number of its page. The boxes belong to
// others and must still exist.
void PageFlow::fillInTotals()
{
    m_script.setPageTotal(m_document.pages());
    for (const WaitingBox &waiting : qAsConst(m_waitingBoxes)) {
        m_script.setPageNumber(waiting.page);
        waiting.box->setText(m_script.evaluate(waiting.box->text()).toString());
    }
    m_waitingBoxes.clear();
}
