// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportPage.h"

#include "ORODocument.h"
#include "VyReportRendererFactory.h"

#include <QPainter>
#include <QWidget>

// Keeps the shown page as a pixmap, so that repainting the scene doesn't render the report again.
// `renderPage` fills the pixmap through the "screen" renderer, and `pageUpdated` has it filled
// anew, after a delay, when the document reports a change of that page.
VyReportPage::VyReportPage(QWidget *parent, ORODocument *document)
    : QObject(parent)
    , m_document(document)
    , m_renderer(VyReportRendererFactory().createInstance("screen"))
{
    constexpr int delay = 100;
    m_renderTimer.setSingleShot(true);
    m_renderTimer.setInterval(delay);
    connect(&m_renderTimer, &QTimer::timeout, this, [this] { renderPage(m_page + 1); });
    if (document) {
        const ReportPageOptions options = document->pageOptions();
        setRect(0, 0, int(options.widthPx()), int(options.heightPx()));
        connect(document, &ORODocument::updated, this, &VyReportPage::pageUpdated);
    }
    // Takes its size from the rectangle, which therefore has to be set before.
    m_pixmap = QPixmap(rect().size().toSize());
    renderPage(1);
}

VyReportPage::~VyReportPage() = default;

void VyReportPage::renderPage(int page)
{
    m_page = page - 1;
    m_pixmap.fill(Qt::white);
    // The pointer turns null when the document is deleted; the page is then plain white.
    if (m_document) {
        QPainter painter(&m_pixmap);
        VyReportRendererContext context;
        context.painter = &painter;
        m_renderer->render(context, m_document, m_page);
    }
    update();
}

void VyReportPage::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    painter->drawPixmap(0, 0, m_pixmap);
}

void VyReportPage::pageUpdated(int pageNo)
{
    // Starting a running timer begins its 100 ms again: changes at 0, 50 and 90 ms lead to one
    // rendering at about 190 ms.
    if (pageNo == m_page)
        m_renderTimer.start();
}
