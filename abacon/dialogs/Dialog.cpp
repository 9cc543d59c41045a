// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Dialog.h"

#include <QGuiApplication>
#include <QPushButton>

#include <algorithm>

using namespace Orvanta::Abacon;

// Gives dialogs a modal window with Ok and Cancel, Ok as the default button and a width that fits
// the title. A click on Ok goes to whoever listens to okClicked() and closes nothing by itself,
// while other buttons go on to KDialog. Width and default button are settled just before the
// window appears.
Dialog::Dialog(QWidget *parent)
    : KDialog(parent)
{
    setModal(true);
    setButtons(Ok | Cancel);
}

void Dialog::setMainWidget(QWidget *page)
{
    page->setParent(this);
    KDialog::setMainWidget(page);
}

void Dialog::setDetailsWidget(QWidget *details)
{
    details->setParent(this);
    KDialog::setDetailsWidget(details);
}

void Dialog::setCaption(const QString &caption)
{
    setWindowTitle(caption);
}

/// Window managers cut titles that are longer than their window.
static int widthOfTitle(const QWidget &window)
{
    QFont bold = window.font();
    bold.setBold(true);
    const QFontMetrics metrics(bold);
    // Room beside the text that grows with the font: a height of 20 pixels adds 120.
    const int icons = 6 * metrics.height();
    return metrics.horizontalAdvance(window.windowTitle() + " — " + QGuiApplication::applicationDisplayName()) + icons;
}

void Dialog::setVisible(bool on)
{
    if (on)
        setMinimumWidth(std::max(minimumSizeHint().width(), widthOfTitle(*this)));
    // While Ok is disabled, Qt would make Cancel the default for good.
    if (QPushButton *const ok = button(Ok)) {
        // Covers the buttons below the parent of Ok, itself included; buttons elsewhere keep their
        // setting.
        const QList<QPushButton *> buttons = ok->parentWidget()->findChildren<QPushButton *>();
        for (QPushButton *other : buttons)
            other->setAutoDefault(false);
        ok->setDefault(true);
    }
    KDialog::setVisible(on);
}

void Dialog::slotButtonClicked(int button)
{
    if (button == Ok)
        Q_EMIT okClicked();
    else
        KDialog::slotButtonClicked(button);
}
