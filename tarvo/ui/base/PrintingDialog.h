// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <VyPrintingDialog.h>

namespace Mondrel
{
class ViewBase;

/// Prints a view, with a line below each page that says of what it is. This one fits its widget to a page.
class MONDRELUI_EXPORT PrintingDialog : public VyPrintingDialog
{
    Q_OBJECT
public:
    explicit PrintingDialog(ViewBase *view);

    void setViewName(const QString &name) { m_viewName = name; }
    int firstPage() const override { return 1; }
    int lastPage() const override { return 1; }

Q_SIGNALS:
    void changed(); ///< There are more or fewer pages.

protected:
    QRectF preparePrintPage(int page) override;
    void printPage(int page, QPainter &painter) override;

    ViewBase *view() const { return m_view; }
    QRectF paper() const; ///< Within the margins, in the printer's pixels.

private:
    double lineHeight() const;

    ViewBase *m_view;
    QString m_viewName;
};
}
