// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrintingDialog.h"

#include "Project.h"
#include "ViewBase.h"

#include <KLocalizedString>
#include <QPainter>
#include <QPrinter>

namespace Mondrel
{
// Prints a view on one page with a footer line below it. The constructor takes the paper from the
// view's page layout; paper() then leaves a strip free at the bottom, preparePrintPage writes the
// footer there, and printPage scales the widget into the rest.
PrintingDialog::PrintingDialog(ViewBase *view)
    : VyPrintingDialog(view)
    , m_view(view)
{
    const VyPageLayout layout = view->pageLayout();
    const bool wide = layout.width > layout.height;
    // QPageSize wants the upright size and the orientation turns it: a layout of 842 by 595 is
    // passed as 595 by 842 with Landscape.
    const QSizeF upright = wide ? QSizeF(layout.height, layout.width) : QSizeF(layout.width, layout.height);
    printer().setPageLayout(QPageLayout(QPageSize(upright, QPageSize::Point), wide ? QPageLayout::Landscape : QPageLayout::Portrait,
                                        QMarginsF(layout.leftMargin, layout.topMargin, layout.rightMargin, layout.bottomMargin), QPageLayout::Point));
}

QRectF PrintingDialog::paper() const
{
    auto *self = const_cast<PrintingDialog *>(this);
    // Starts at 0,0 because the painter's origin is already inside the margins.
    return QRectF(QPointF(), self->printer().pageLayout().paintRectPixels(self->printer().resolution()).size()).adjusted(0, 0, 0, -lineHeight());
}

double PrintingDialog::lineHeight() const
{
    // A quarter of an inch: 150 pixels at 600 dpi, which gives the footer a font of 75 pixels.
    return const_cast<PrintingDialog *>(this)->printer().resolution() / 4.0;
}

QRectF PrintingDialog::preparePrintPage(int page)
{
    const QRectF paper = this->paper();
    const QRectF line(paper.left(), paper.bottom(), paper.width(), lineHeight());
    QStringList names{m_viewName};
    if (m_view->project())
        names.prepend(m_view->project()->name());
    // Without this an unnamed project or view would leave a stray dash.
    names.removeAll(QString());
    QFont font = m_view->font();
    font.setPixelSize(int(lineHeight() / 2));
    painter().save();
    painter().setFont(font);
    painter().drawText(line, Qt::AlignLeft | Qt::AlignBottom, names.join(QStringLiteral(" – ")));
    painter().drawText(line, Qt::AlignRight | Qt::AlignBottom, i18n("Page %1 of %2", page, lastPage()));
    painter().restore();
    return paper;
}

void PrintingDialog::printPage(int, QPainter &painter)
{
    const QSizeF size = m_view->size();
    // The smaller ratio keeps the proportions and fits both sides: 800 by 400 on 4000 by 3000
    // gives 5, not 7.5.
    const qreal scale = qMin(paper().width() / size.width(), paper().height() / size.height());
    painter.scale(scale, scale);
    m_view->render(&painter);
}
}
