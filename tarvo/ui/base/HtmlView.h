// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewBase.h"

#include <QUrl>

class KHTMLPart;

namespace Mondrel
{
/// A page of text with links, which others follow.
class MONDRELUI_EXPORT HtmlView : public ViewBase
{
    Q_OBJECT
public:
    HtmlView(VyPart *part, VyDocument *document, QWidget *parent);

    KHTMLPart *htmlPart() const { return m_html; }

Q_SIGNALS:
    void openUrlRequest(HtmlView *view, const QUrl &url);

private:
    KHTMLPart *m_html;
};
}
