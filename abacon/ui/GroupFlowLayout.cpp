// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GroupFlowLayout.h"

#include <QStyle>
#include <QWidget>

using namespace Orvanta::Abacon;

GroupFlowLayout::GroupFlowLayout(QWidget *parent)
    : QLayout(parent)
{
}

GroupFlowLayout::~GroupFlowLayout()
{
    qDeleteAll(m_items);
}

void GroupFlowLayout::addItem(QLayoutItem *item)
{
    m_items.append(item);
}

QLayoutItem *GroupFlowLayout::takeAt(int index)
{
    return index >= 0 && index < m_items.size() ? m_items.takeAt(index) : nullptr;
}

int GroupFlowLayout::heightForWidth(int width) const
{
    return place(QRect(0, 0, width, 0), true);
}

void GroupFlowLayout::setGeometry(const QRect &rect)
{
    QLayout::setGeometry(rect);
    place(rect, false);
}

QSize GroupFlowLayout::minimumSize() const
{
    QSize size;
    for (const QLayoutItem *item : m_items)
        size = size.expandedTo(item->minimumSize());
    const QMargins margins = contentsMargins();
    return size + QSize(margins.left() + margins.right(), margins.top() + margins.bottom());
}

/// Not every style has an opinion.
int GroupFlowLayout::space(Qt::Orientation orientation) const
{
    const QStyle *const style = parentWidget()->style();
    int space = style->pixelMetric(orientation == Qt::Horizontal ? QStyle::PM_LayoutHorizontalSpacing : QStyle::PM_LayoutVerticalSpacing, nullptr, parentWidget());
    if (space < 0)
        space = style->layoutSpacing(QSizePolicy::PushButton, QSizePolicy::PushButton, orientation);
    return space < 0 ? 5 : space;
}

/// Returns the height that it takes.
int GroupFlowLayout::place(const QRect &rect, bool isTest) const
{
    const QMargins margins = contentsMargins();
    const QRect room = rect.marginsRemoved(margins);
    QPoint corner = room.topLeft();
    int lineHeight = 0;
    for (QLayoutItem *item : m_items) {
        QSize size = item->sizeHint();
        if (corner.x() + size.width() > room.right() + 1 && lineHeight > 0) {
            corner = QPoint(room.left(), corner.y() + lineHeight + space(Qt::Vertical));
            lineHeight = 0;
        }
        lineHeight = std::max(lineHeight, size.height());
        if (!isTest) {
            if (corner.x() + size.width() > room.right() + 1)
                size.setWidth(std::max(room.right() + 1 - corner.x(), item->minimumSize().width()));
            item->setGeometry(QRect(corner, size));
        }
        corner.rx() += item->sizeHint().width() + space(Qt::Horizontal);
    }
    return corner.y() + lineHeight - rect.y() + margins.bottom();
}
