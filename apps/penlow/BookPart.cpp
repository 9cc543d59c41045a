// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookPart.h"

#include "BookDocument.h"
#include "BookView.h"

#include <QTimer>
#include <VyComponentData.h>
#include <VyMainWindow.h>

BookPart::BookPart(QWidget *, QObject *parent, const QVariantList &)
    : VyPart(parent)
{
    setComponent(VyComponentData());
    setTemplateType("penlow_template");
    setDocument(new BookDocument(this));
    setReadWrite(false);
}

void BookPart::showStartUpWidget(VyMainWindow *window, bool)
{
    QTimer::singleShot(0, window, &VyMainWindow::askForDocument); // once the window is there
    deleteLater(); // the window makes a part for each file
}

VyView *BookPart::createViewInstance(QWidget *parent)
{
    return new BookView(this, static_cast<BookDocument *>(document()), parent);
}
