// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HtmlView.h"

#include <KActionCollection>
#include <KHTMLPart>
#include <KHTMLView>
#include <QVBoxLayout>

namespace Mondrel
{
HtmlView::HtmlView(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
    , m_html(new KHTMLPart(this, this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_html->view());
    setFocusProxy(m_html->view());
    // Its place would stay in a page that is gone, and the next one would look for it there.
    m_html->actionCollection()->takeAction(m_html->action("caretMode"));
    connect(m_html->browserExtension(), &KParts::BrowserExtension::openUrlRequestDelayed, this, [this](const QUrl &url) { Q_EMIT openUrlRequest(this, url); });
}
}
