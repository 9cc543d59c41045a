// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportPreRenderer.h"

#include "LabelSizeInfo.h"
#include "ORODocument.h"
#include "PageFlow.h"
#include "RecordFlow.h"
#include "ScreenConverter.h"
#include "VyAsk.h"
#include "VyReportASyncItemManager.h"
#include "VyReportReportData.h"
#include "ZpScriptHandler.h"

#include <QDomElement>

// Turns a report definition and records into a document of pages. `generate` opens the data, sets
// up the script, and lets either `renderRecords` or `renderLabels` fill a PageFlow; at the end it
// starts the items that draw later. Source, script objects and the permission for scripts must be
// set before, as `generate` is where they are used. Data and script outlive that call until the
// last waiting item is done.
VyReportPreRenderer::VyReportPreRenderer(const QDomElement &definition)
    : m_report(new VyReportReportData(definition, nullptr))
    , m_asyncItems(new VyReportASyncItemManager)
{
    // Nobody else needs records and script after the last item.
    connect(m_asyncItems.get(), &VyReportASyncItemManager::finished, this, [this] {
        // Runs from the event loop, not within the signal: with no items waiting, `finished` is
        // emitted while `generate` is still running. The script goes first, as it was made with a
        // plain pointer to the data.
        m_script.reset();
        m_data.reset(); }, Qt::QueuedConnection);
}

VyReportPreRenderer::~VyReportPreRenderer() = default;

bool VyReportPreRenderer::isValid() const
{
    return m_report->isValid();
}

void VyReportPreRenderer::setSourceData(VyReportData *data)
{
    // Null leaves an earlier source in place; any other source replaces and deletes it.
    if (data)
        m_data.reset(data);
}

void VyReportPreRenderer::setName(const QString &name)
{
    m_report->setName(name);
}

void VyReportPreRenderer::registerScriptObject(QObject *object, const QString &name)
{
    m_scriptObjects.insert(name, object);
}

ORODocument *VyReportPreRenderer::generate()
{
    const ReportPageOptions options = m_report->pageOptions();
    const LabelSizeInfo label = LabelSizeInfo::find(options.getLabelType());
    const bool isLabels = options.getPageSize() == "Labels";
    // An existing script means that an earlier run still has items to finish. Labels also need a
    // known size, since the grid is computed from it.
    if (!isValid() || !m_data || m_script || (isLabels && label.isNull()))
        return nullptr;

    auto document = std::make_unique<ORODocument>(m_report->title());
    document->setPageOptions(options);
    // Waiting tasks point to pages of this document, so they must not run once the caller has
    // deleted it.
    connect(document.get(), &QObject::destroyed, m_asyncItems.get(), &VyReportASyncItemManager::clear);

    m_data->setSorting(m_report->detail() ? m_report->detail()->sortedFields() : QList<VyReportData::SortedField>());
    m_data->open();
    m_script = std::make_unique<ZpScriptHandler>(m_data.get(), m_report.get());
    for (auto object = m_scriptObjects.begin(); object != m_scriptObjects.end(); ++object) {
        m_script->registerScriptObject(object.value(), object.key());
        // Connected by name, because the object is known only as a QObject and its slot is looked
        // up at run time.
        if (object.key() == "field")
            connect(m_script.get(), SIGNAL(groupChanged(QString)), object.value(), SLOT(setWhere(QString)));
    }
    // Objects and permission have to be in place before the script is triggered.
    if (m_areScriptsAllowed)
        m_script->allowScripts();
    m_script->trigger();

    PageFlow pages(*m_report, *m_data, *m_script, *document, *m_asyncItems);
    if (isLabels)
        renderLabels(pages, label);
    else
        renderRecords(pages);
    pages.finishPage(true);
    pages.fillInTotals();

    m_data->close();
    m_hasLeftOutScripts = m_script->hasLeftOutScripts();
    const QString error = m_script->errorMessage();
    m_asyncItems->startRendering();
    if (!error.isEmpty())
        VyAsk::tell(VyAsk::Error, error); // runs the event loop: records and script may be gone afterwards
    return document.release();
}

void VyReportPreRenderer::renderRecords(PageFlow &pages)
{
    pages.beginPage();
    if (ZpSectionData *const header = m_report->section(ZpSectionData::ReportHeader))
        pages.render(*header);
    if (m_report->detail())
        RecordFlow(*m_report->detail(), *m_data, *m_script, pages).render();
    if (ZpSectionData *const footer = m_report->section(ZpSectionData::ReportFooter)) {
        pages.makeRoomFor(*footer, true);
        pages.render(*footer);
    }
}

void VyReportPreRenderer::renderLabels(PageFlow &pages, const LabelSizeInfo &label)
{
    const bool isPortrait = m_report->pageOptions().isPortrait();
    // Landscape swaps the axes for offsets, steps and grid alike: 3 columns and 8 rows become a
    // grid of 8 by 3.
    const auto turned = [isPortrait](int x, int y) { return isPortrait ? QPointF(x, y) : QPointF(y, x); };
    const auto toPixels = [](const QPointF &hundredthsOfInch) {
        // An inch has 72 points, so a label width of 250 hundredths becomes 180 points before the
        // conversion to pixels.
        constexpr qreal points = 72 / 100.0;
        return screenConverter().documentToView(hundredthsOfInch * points);
    };
    const QPointF start = toPixels(turned(label.startX(), label.startY()));
    const QPointF step = toPixels(turned(label.width() + label.xGap(), label.height() + label.yGap()));
    const QPoint grid = turned(label.columns(), label.rows()).toPoint();

    pages.setMargins(start.x(), start.y(), 0, 0);
    pages.beginPage();
    ZpSectionData *const body = m_report->detail() ? m_report->detail()->detailSection() : nullptr;
    // The page begun above stays, so the document has an empty page rather than none.
    if (!body || m_data->recordCount() == 0)
        return;
    int place = 0;
    for (bool hasRecord = m_data->moveFirst(); hasRecord; hasRecord = m_data->moveNext()) {
        // Checked before a record is drawn, not after: with 24 places, record 25 starts the second
        // page, while exactly 24 records leave no empty page behind.
        if (place == grid.x() * grid.y()) {
            pages.setPosition(start);
            pages.beginPage(true);
            place = 0;
        }
        // Fills the grid row by row. With 3 columns, place 7 is in column 7 % 3 = 1 and row 7 / 3
        // = 2, both counted from 0; the integer division has to come before the multiplication.
        pages.setPosition(start + QPointF(place % grid.x() * step.x(), place / grid.x() * step.y()));
        pages.render(*body);
        ++place;
    }
}
