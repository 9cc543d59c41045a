// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FittingDialogs.h"

#include <QDialog>
#include <QDialogButtonBox>
#include <QEvent>
#include <QFileDialog>
#include <QLayout>
#include <QMessageBox>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QVariant>
#include <QVBoxLayout>

constexpr QSize frame(10, 40); // what window managers put around a dialog
constexpr char wantedSize[] = "wantedSize";

bool FittingDialogs::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::Polish) { // once, before it is shown
        auto *const dialog = qobject_cast<QDialog *>(object);
        if (dialog && dialog->layout() && !qobject_cast<QMessageBox *>(dialog) && !qobject_cast<QFileDialog *>(dialog))
            fit(dialog);
    } else if (event->type() == QEvent::Show && object->property(wantedSize).isValid()) {
        // Qt has chosen another size since then, at most two thirds of the screen.
        static_cast<QWidget *>(object)->resize(object->property(wantedSize).toSize());
        object->setProperty(wantedSize, QVariant());
    }
    return false;
}

void FittingDialogs::fit(QDialog *dialog)
{
    const QSize room = dialog->screen()->availableSize() - frame;
    const QSize wanted = dialog->sizeHint().expandedTo(dialog->size()); // some lay themselves out only when they are asked
    const QSize needed = dialog->minimumSizeHint().expandedTo(dialog->minimumSize());
    if (needed.width() <= room.width() && needed.height() <= room.height())
        return;

    QLayout *const content = dialog->layout();
    auto *const buttons = dialog->findChild<QDialogButtonBox *>(); // which may lie within another widget
    auto *const page = new QWidget;
    page->setLayout(content); // takes all its widgets along
    auto *const area = new QScrollArea(dialog);
    area->setFrameShape(QFrame::NoFrame);
    area->setWidgetResizable(true);
    area->setWidget(page);
    auto *const layout = new QVBoxLayout(dialog);
    layout->setContentsMargins(content->contentsMargins());
    content->setContentsMargins({});
    layout->addWidget(area);
    if (buttons)
        layout->addWidget(buttons);
    dialog->setMinimumSize(0, 0);
    dialog->setMaximumSize(room);
    dialog->setProperty(wantedSize, (wanted.expandedTo(needed) + QSize(area->verticalScrollBar()->sizeHint().width(), 0)).boundedTo(room));
}
