// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColorGrid.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPainter>
#include <QToolButton>

namespace
{
constexpr int hues[] = {0, 30, 60, 90, 120, 180, 210, 240, 270, 300};
constexpr int columns = sizeof hues / sizeof *hues;
constexpr qreal lightnesses[] = {0.85, 0.7, 0.5, 0.35, 0.2}; // the middle one is the pure colour

QIcon swatch(const QColor &color, const QColor &frame, int size)
{
    QPixmap pixmap(size, size);
    pixmap.fill(color);
    QPainter painter(&pixmap);
    painter.setPen(frame);
    painter.drawRect(0, 0, size - 1, size - 1);
    return pixmap;
}
}

ColorGrid::ColorGrid(QWidget *parent)
    : QWidget(parent)
{
    const auto grid = new QGridLayout(this);
    grid->setSpacing(0);
    new QButtonGroup(this); // lets the arrow keys go from button to button
    for (int column = 0; column < columns; ++column) {
        const int grey = 255 - 255 * column / (columns - 1);
        addButton(QColor(grey, grey, grey), 0, column);
        int row = 0;
        for (const qreal lightness : lightnesses)
            addButton(QColor::fromHslF(hues[column] / 360.0, 1, lightness).toRgb(), ++row, column);
    }
    findChild<QButtonGroup *>()->setExclusive(false);
    setFocusPolicy(Qt::StrongFocus);
    setFocusProxy(findChild<QToolButton *>());
}

void ColorGrid::addButton(const QColor &color, int row, int column)
{
    const int size = fontMetrics().height();
    const auto button = new QToolButton(this);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::StrongFocus);
    button->setIconSize({size, size});
    button->setIcon(swatch(color, palette().color(QPalette::Mid), size));
    button->setToolTip(color.name());
    button->setAccessibleName(color.name());
    findChild<QButtonGroup *>()->addButton(button);
    static_cast<QGridLayout *>(layout())->addWidget(button, row, column);
    connect(button, &QToolButton::clicked, this, [this, color] { emit chosen(color); });
}

void ColorGrid::keyPressEvent(QKeyEvent *event)
{
    const auto button = qobject_cast<QToolButton *>(focusWidget());
    if (button && (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter))
        button->click();
    else
        QWidget::keyPressEvent(event);
}
