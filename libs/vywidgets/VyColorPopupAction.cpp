// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyColorPopupAction.h"

#include "ColorGrid.h"

#include <KLocalizedString>

#include <QApplication>
#include <QColorDialog>
#include <QMenu>
#include <QPainter>
#include <QPointer>
#include <QStyleOptionToolButton>
#include <QToolButton>

namespace
{
/// Shows the colour that a click gives as a stripe below the icon.
class ColorButton : public QToolButton
{
public:
    ColorButton(QWidget *parent, VyColorPopupAction *action)
        : QToolButton(parent)
        , m_action(action)
    {
        setDefaultAction(action);
        setFocusPolicy(Qt::NoFocus);
        setPopupMode(MenuButtonPopup);
    }

private:
    void paintEvent(QPaintEvent *event) override
    {
        QToolButton::paintEvent(event);
        if (!m_action->currentColor().isValid())
            return;
        QStyleOptionToolButton option;
        initStyleOption(&option);
        QRect stripe = style()->subControlRect(QStyle::CC_ToolButton, &option, QStyle::SC_ToolButton, this);
        stripe.adjust(4, stripe.height() - 6, -4, -3);
        QPainter(this).fillRect(stripe, m_action->currentColor());
    }

    VyColorPopupAction *m_action;
};
}

VyColorPopupAction::VyColorPopupAction(QObject *parent)
    : QWidgetAction(parent)
    , m_menu(new QMenu)
{
    const auto grid = new ColorGrid;
    const auto gridAction = new QWidgetAction(m_menu.get());
    gridAction->setDefaultWidget(grid);
    m_menu->addAction(gridAction);
    m_menu->addAction(i18n("&More Colors..."), this, &VyColorPopupAction::chooseOther);
    setMenu(m_menu.get());

    connect(grid, &ColorGrid::chosen, this, [this](const QColor &color) {
        // In a menu bar, the menus around this one go, too.
        while (QWidget *const popup = QApplication::activePopupWidget())
            popup->close();
        choose(color);
    });
    connect(this, &QAction::triggered, this, [this] { m_color.isValid() ? choose(m_color) : chooseOther(); });
}

VyColorPopupAction::~VyColorPopupAction() = default;

void VyColorPopupAction::setCurrentColor(const QColor &color)
{
    m_color = color;
    emit changed(); // repaints the buttons
}

QWidget *VyColorPopupAction::createWidget(QWidget *parent)
{
    return qobject_cast<QMenu *>(parent) ? nullptr : new ColorButton(parent, this);
}

void VyColorPopupAction::choose(const QColor &color)
{
    setCurrentColor(color);
    emit colorChanged(color);
}

void VyColorPopupAction::chooseOther()
{
    // The window above which it opens may be on its way out, and takes it along then.
    const QPointer<QColorDialog> dialog = new QColorDialog(m_color, QApplication::activeWindow());
    dialog->setWindowTitle(text().remove('&'));
    if (dialog->exec() == QDialog::Accepted && dialog)
        choose(dialog->selectedColor());
    delete dialog;
}
