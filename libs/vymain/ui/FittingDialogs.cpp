// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FittingDialogs.h"

#include <QApplication>
#include <QDialog>
#include <QDialogButtonBox>
#include <QEvent>
#include <QFileDialog>
#include <QLayout>
#include <QMessageBox>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QTimer>
#include <QVariant>
#include <QVBoxLayout>

#include <algorithm>

constexpr QSize frame(10, 40); // what window managers put around a dialog
constexpr char wantedSize[] = "wantedSize";
constexpr char neededHeight[] = "neededHeight";

bool FittingDialogs::eventFilter(QObject *object, QEvent *event)
{
    const QEvent::Type type = event->type();
    if ((type != QEvent::Polish && type != QEvent::Show && type != QEvent::LayoutRequest) || event->spontaneous()) // as when it was minimized
        return false;
    auto *const dialog = qobject_cast<QDialog *>(object);
    if (!dialog || qobject_cast<QMessageBox *>(dialog))
        return false;
    if (qobject_cast<QFileDialog *>(dialog)) { // Qt looks for its parts where it has put them
        if (type == QEvent::Show)
            takeWantedSize(dialog);
        return false;
    }
    if (type == QEvent::Polish)
        dialog->sizeHint(); // some lay themselves out only when they are asked
    if (!dialog->layout())
        return false;
    if (type == QEvent::Polish) // once, before it is shown
        fit(dialog);
    else if (type == QEvent::Show)
        takeWantedSize(dialog); // Qt has chosen another one since then, at most two thirds of the screen
    else if (dialog->isVisible())
        QTimer::singleShot(0, dialog, [dialog] { followGrowth(dialog); }); // when it has laid itself out
    return false;
}

/// Many remember their size, which may come from a larger screen.
void FittingDialogs::takeWantedSize(QDialog *dialog)
{
    const QVariant wanted = dialog->property(wantedSize);
    const QSize size = wanted.isValid() ? wanted.toSize() : dialog->size();
    if (!dialog->isMaximized())
        dialog->resize(size.boundedTo(dialog->screen()->availableSize() - frame));
    dialog->setProperty(wantedSize, QVariant());
    dialog->setProperty(neededHeight, dialog->minimumSizeHint().height());
}

/// Some show more when they are asked to, which would push their buttons off the screen.
void FittingDialogs::followGrowth(QDialog *dialog)
{
    if (dialog->minimumSizeHint().height() <= dialog->property(neededHeight).toInt())
        return;
    fit(dialog);
    takeWantedSize(dialog);
    const QRect room = dialog->screen()->availableGeometry();
    const QRect present = dialog->frameGeometry();
    const QPoint corner(std::max(room.left(), std::min(present.left(), room.right() - present.width())),
                        std::max(room.top(), std::min(present.top(), room.bottom() - present.height())));
    if (corner != present.topLeft())
        dialog->move(corner);
}

void FittingDialogs::fit(QDialog *dialog)
{
    const QSize room = dialog->screen()->availableSize() - frame;
    const QSize wanted = dialog->sizeHint().expandedTo(dialog->size());
    const QSize needed = dialog->minimumSizeHint().expandedTo(dialog->minimumSize());
    if (needed.width() <= room.width() && needed.height() <= room.height())
        return;

    QWidget *const focused = dialog->focusWidget(); // loses it on its way to the page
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
    connect(qApp, &QApplication::focusChanged, area, [area](const QWidget *, QWidget *field) {
        const bool isClicked = QApplication::mouseButtons() != Qt::NoButton; // nothing moves away from below the mouse
        if (field && !isClicked && area->widget()->isAncestorOf(field))
            area->ensureWidgetVisible(field);
    });
    if (focused)
        focused->setFocus();
    dialog->setMinimumSize(0, 0);
    dialog->setMaximumSize(room);
    dialog->setProperty(wantedSize, (wanted.expandedTo(needed) + QSize(area->verticalScrollBar()->sizeHint().width(), 0)).boundedTo(room));
}
