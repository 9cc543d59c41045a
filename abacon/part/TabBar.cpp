// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TabBar.h"

#include <KLocalizedString>

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QStyle>
#include <QTimer>
#include <QToolButton>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
constexpr int margin = 12; // on both sides of a name
constexpr int slant = 5; // by which a tab reaches over the next one
constexpr int autoScrollInterval = 400;
}

TabBar::TabBar(QWidget *parent)
    : QWidget(parent)
{
    const struct {
        const char *icon;
        const char *mirroredIcon;
        QString tip;
        void (TabBar::*slot)();
        bool isForward;
    } buttons[] = {
        {"go-first", "go-last", i18n("First sheet"), &TabBar::scrollFirst, false},
        {"go-previous", "go-next", i18n("Previous sheet"), &TabBar::scrollBack, false},
        {"go-next", "go-previous", i18n("Next sheet"), &TabBar::scrollForward, true},
        {"go-last", "go-first", i18n("Last sheet"), &TabBar::scrollLast, true},
    };
    for (const auto &entry : buttons) {
        auto *const button = new QToolButton(this);
        button->setIcon(QIcon::fromTheme(layoutDirection() == Qt::RightToLeft ? entry.mirroredIcon : entry.icon));
        button->setToolTip(entry.tip);
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::NoFocus);
        connect(button, &QToolButton::clicked, this, entry.slot);
        m_buttons.append({button, entry.isForward});
    }
    layOut();
}

QFont TabBar::tabFont(bool isActive) const
{
    QFont font = QApplication::font("QMenu");
    font.setBold(isActive);
    return font;
}

QSize TabBar::sizeHint() const
{
    return QSize(40, std::max(style()->pixelMetric(QStyle::PM_ScrollBarExtent), QFontMetrics(tabFont(true)).height() + 4));
}

/// Every tab is wide enough for its bold name, so that nothing moves when another one is chosen.
void TabBar::layOut()
{
    const bool isMirrored = layoutDirection() == Qt::RightToLeft;
    const int extent = height();
    int x = 0;
    for (const Button &button : qAsConst(m_buttons)) {
        button.button->setGeometry(isMirrored ? width() - x - extent : x, 0, extent, extent);
        x += extent;
    }
    const QFontMetrics metrics(tabFont(true));
    m_rects.clear();
    for (int tab = 0; tab < m_tabs.count(); ++tab) {
        if (tab < m_first) {
            m_rects.append(QRect());
            continue;
        }
        const int size = metrics.horizontalAdvance(m_tabs.at(tab)) + 2 * margin;
        m_rects.append(QRect(isMirrored ? width() - x - size : x, 0, size, extent));
        x += size;
    }
    for (const Button &button : qAsConst(m_buttons))
        button.button->setEnabled(button.isForward ? canScrollForward() : canScrollBack());
}

bool TabBar::canScrollBack() const
{
    return !m_tabs.isEmpty() && m_first > 0;
}

bool TabBar::canScrollForward() const
{
    return m_first + 1 < m_tabs.count() && m_rects.count() == m_tabs.count() && !rect().contains(m_rects.last());
}

void TabBar::scrollTo(int firstTab)
{
    m_first = std::clamp(firstTab, 0, std::max(0, m_tabs.count() - 1));
    layOut();
    update();
}

void TabBar::scrollBack()
{
    if (canScrollBack())
        scrollTo(m_first - 1);
}

void TabBar::scrollForward()
{
    if (canScrollForward())
        scrollTo(m_first + 1);
}

void TabBar::scrollFirst()
{
    scrollTo(0);
}

void TabBar::scrollLast()
{
    while (canScrollForward())
        scrollTo(m_first + 1);
}

void TabBar::ensureVisible(const QString &tab)
{
    const int index = m_tabs.indexOf(tab);
    if (index < 0)
        return;
    layOut();
    if (index < m_first)
        scrollTo(index);
    while (index > m_first && !rect().contains(m_rects.at(index)))
        scrollTo(m_first + 1);
}

void TabBar::setTabs(const QStringList &tabs)
{
    const QString first = m_tabs.value(m_first);
    const QString active = activeTab();
    m_tabs = tabs;
    m_active = active.isEmpty() ? -1 : m_tabs.indexOf(active);
    scrollTo(m_first ? m_tabs.indexOf(first) : 0); // at its beginning the bar also shows what comes before
}

void TabBar::setReadOnly(bool readOnly)
{
    m_readOnly = readOnly;
}

void TabBar::addTab(const QString &tab)
{
    m_tabs.append(tab);
    scrollTo(m_first);
}

void TabBar::removeTab(const QString &tab)
{
    QStringList tabs = m_tabs;
    if (tabs.removeAll(tab))
        setTabs(tabs);
}

void TabBar::renameTab(const QString &oldName, const QString &newName)
{
    const int tab = m_tabs.indexOf(oldName);
    if (tab < 0)
        return;
    m_tabs[tab] = newName;
    scrollTo(m_first);
}

void TabBar::moveTab(int tab, int target)
{
    if (tab < 0 || tab >= m_tabs.count())
        return;
    const QString active = activeTab();
    const QString name = m_tabs.takeAt(tab);
    m_tabs.insert(std::clamp(tab < target ? target - 1 : target, 0, m_tabs.count()), name);
    m_active = m_tabs.indexOf(active);
    scrollTo(m_first);
}

void TabBar::clear()
{
    setTabs(QStringList());
}

void TabBar::setActiveTab(const QString &tab)
{
    activate(m_tabs.indexOf(tab));
}

void TabBar::activate(int tab)
{
    if (tab < 0 || tab == m_active)
        return;
    m_active = tab;
    ensureVisible(m_tabs.at(tab));
    update();
    emit tabChanged(m_tabs.at(tab));
}

int TabBar::tabAt(const QPoint &position) const
{
    for (int tab = 0; tab < m_rects.count(); ++tab) {
        if (m_rects.at(tab).contains(position))
            return tab;
    }
    return -1;
}

void TabBar::resizeEvent(QResizeEvent *)
{
    layOut();
}

void TabBar::mousePressEvent(QMouseEvent *event)
{
    activate(tabAt(event->pos()));
    if (event->button() == Qt::RightButton && !m_readOnly)
        emit contextMenu(event->globalPos());
}

/// Before which tab the active one would be dropped: nowhere if that changes nothing.
int TabBar::targetAt(const QPoint &position) const
{
    const int tab = tabAt(position);
    if (tab >= 0)
        return tab == m_active || tab == m_active + 1 ? -1 : tab;
    const bool isBehind = !m_rects.isEmpty() && rect().contains(position)
        && (layoutDirection() == Qt::RightToLeft ? position.x() < m_rects.last().left() : position.x() > m_rects.last().right());
    return isBehind && m_active != m_tabs.count() - 1 ? m_tabs.count() : -1;
}

void TabBar::mouseMoveEvent(QMouseEvent *event)
{
    if (m_readOnly || m_active < 0 || !(event->buttons() & Qt::LeftButton))
        return;
    const bool isMirrored = layoutDirection() == Qt::RightToLeft;
    const int step = event->x() < 0 ? -1 : (event->x() > width() ? 1 : 0);
    const int former = std::exchange(m_autoScrollStep, isMirrored ? -step : step);
    if (m_autoScrollStep && m_autoScrollStep != former)
        autoScroll(m_autoScrollStep);
    const int target = targetAt(event->pos());
    if (target != std::exchange(m_target, target))
        update();
}

/// Goes on as long as the pointer is held beyond that end.
void TabBar::autoScroll(int step)
{
    if (step != m_autoScrollStep)
        return;
    if (step < 0 ? !canScrollBack() : !canScrollForward())
        return;
    scrollTo(m_first + step);
    QTimer::singleShot(autoScrollInterval, this, [this, step] { autoScroll(step); });
}

void TabBar::mouseReleaseEvent(QMouseEvent *event)
{
    m_autoScrollStep = 0;
    const int target = std::exchange(m_target, -1);
    update();
    if (m_readOnly || event->button() != Qt::LeftButton || target < 0 || m_active < 0)
        return;
    emit tabMoved(unsigned(m_active), unsigned(target));
    ensureVisible(activeTab());
}

void TabBar::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (!m_readOnly && tabAt(event->pos()) >= 0)
        emit doubleClicked();
}

void TabBar::wheelEvent(QWheelEvent *event)
{
    m_wheelDelta += event->angleDelta().y();
    const int steps = -m_wheelDelta / 120;
    m_wheelDelta %= 120;
    if (steps && !m_tabs.isEmpty())
        activate(std::clamp(m_active + steps, 0, m_tabs.count() - 1));
}

void TabBar::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    for (int tab = m_rects.count() - 1; tab >= 0; --tab) {
        if (tab != m_active && !m_rects.at(tab).isNull())
            paintTab(painter, tab);
    }
    if (m_active >= 0 && !m_rects.value(m_active).isNull())
        paintTab(painter, m_active); // lies over its neighbours
    if (m_target >= 0)
        paintMarker(painter);
}

/// Hangs from the sheet above; the far side is slanted.
void TabBar::paintTab(QPainter &painter, int tab) const
{
    const bool isActive = tab == m_active;
    const QRect rect = m_rects.at(tab);
    const bool isMirrored = layoutDirection() == Qt::RightToLeft;
    const auto at = [&](int x, int y) { return QPoint(isMirrored ? rect.right() - x : rect.left() + x, y); };
    const int bottom = rect.bottom();
    const QPolygon outline({at(0, 0), at(0, bottom - 3), at(2, bottom), at(rect.width() - 5, bottom), at(rect.width() - 3, bottom - 2), at(rect.width() + slant, 0)});

    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(palette().brush(isActive ? QPalette::Base : QPalette::Window));
    painter.drawPolygon(outline);
    painter.setPen(palette().color(QPalette::Dark));
    if (!isActive) // an active tab is open towards its sheet
        painter.drawLine(outline.first(), outline.last());
    painter.drawPolyline(outline);
    painter.setPen(palette().color(QPalette::ButtonText));
    painter.setFont(tabFont(isActive));
    painter.drawText(rect, Qt::AlignCenter, m_tabs.at(tab));
    painter.restore();
}

void TabBar::paintMarker(QPainter &painter) const
{
    const bool isMirrored = layoutDirection() == Qt::RightToLeft;
    const bool isLast = m_target >= m_tabs.count();
    const QRect rect = m_rects.value(std::min(m_target, m_tabs.count() - 1));
    if (rect.isNull())
        return;
    const int x = isMirrored != isLast ? rect.right() : rect.left();
    painter.setPen(Qt::NoPen);
    painter.setBrush(palette().color(QPalette::ButtonText));
    painter.drawPolygon(QPolygon({QPoint(x - 4, 0), QPoint(x + 4, 0), QPoint(x, 6)}));
}
}
