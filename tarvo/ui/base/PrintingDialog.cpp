// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrintingDialog.h"

#include "ViewBase.h"

#include <QPainter>
#include <QPrinter>

namespace Mondrel
{
PrintingDialog::PrintingDialog(ViewBase *view)
    : VyPrintingDialog(view)
    , m_view(view)
{
    const VyPageLayout layout = view->pageLayout();
    const bool wide = layout.width > layout.height;
    const QSizeF upright = wide ? QSizeF(layout.height, layout.width) : QSizeF(layout.width, layout.height);
    printer().setPageLayout(QPageLayout(QPageSize(upright, QPageSize::Point), wide ? QPageLayout::Landscape : QPageLayout::Portrait,
                                        QMarginsF(layout.leftMargin, layout.topMargin, layout.rightMargin, layout.bottomMargin), QPageLayout::Point));
}

QRectF PrintingDialog::paper() const
{
    auto *self = const_cast<PrintingDialog *>(this);
    return QRectF(QPointF(), self->printer().pageLayout().paintRectPixels(self->printer().resolution()).size());
}

QRectF PrintingDialog::preparePrintPage(int)
{
    return paper();
}

void PrintingDialog::printPage(int, QPainter &painter)
{
    const QSizeF size = m_view->size();
    const qreal scale = qMin(paper().width() / size.width(), paper().height() / size.height());
    painter.scale(scale, scale);
    m_view->render(&painter);
}
}
