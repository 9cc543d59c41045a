// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QStringList>
#include <QVector>
#include <QWidget>

class QToolButton;

namespace Orvanta::Abacon
{
/**
 * The tabs below the cells, one for each sheet that is shown.
 *
 * It knows names only: whoever owns it keeps it in step with the workbook and does what its signals ask for.
 */
class ABACONCOMMON_EXPORT TabBar : public QWidget
{
    Q_OBJECT
    Q_PROPERTY(QString activeTab READ activeTab WRITE setActiveTab)
    Q_PROPERTY(bool readOnly READ isReadOnly WRITE setReadOnly)
    Q_PROPERTY(QStringList tabs READ tabs WRITE setTabs)
    Q_PROPERTY(uint count READ count)

public:
    explicit TabBar(QWidget *parent = nullptr);

    QStringList tabs() const { return m_tabs; }
    uint count() const { return uint(m_tabs.count()); }
    QString activeTab() const { return m_tabs.value(m_active); } ///< empty if there is none
    bool isReadOnly() const { return m_readOnly; }

    bool canScrollBack() const;
    bool canScrollForward() const;
    void ensureVisible(const QString &tab);

    QSize sizeHint() const override;

public Q_SLOTS:
    void setTabs(const QStringList &tabs); ///< the active one stays if it is still there
    void setReadOnly(bool readOnly);
    void addTab(const QString &tab);
    void removeTab(const QString &tab);
    void renameTab(const QString &oldName, const QString &newName);
    /// Counted from 0; it goes before the target, or to the end.
    void moveTab(int tab, int target);
    void setActiveTab(const QString &tab);
    void clear();
    void scrollBack();
    void scrollForward();
    void scrollFirst();
    void scrollLast();

Q_SIGNALS:
    void tabChanged(const QString &tab);
    void tabMoved(unsigned tab, unsigned target);
    void contextMenu(const QPoint &globalPosition);
    void doubleClicked();

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    void activate(int tab);
    void scrollTo(int firstTab);
    void autoScroll(int step);
    void layOut();
    int tabAt(const QPoint &position) const;
    int targetAt(const QPoint &position) const;
    QFont tabFont(bool isActive) const;
    void paintTab(QPainter &painter, int tab) const;
    void paintMarker(QPainter &painter) const;

    // Tabs are counted from 0; -1 means none.
    QStringList m_tabs;
    QVector<QRect> m_rects; // null before the first one shown
    int m_first = 0;
    int m_active = -1;
    int m_target = -1; // before which the dragged tab would go
    int m_wheelDelta = 0;
    int m_autoScrollStep = 0;
    bool m_readOnly = false;

    struct Button {
        QToolButton *button;
        bool isForward;
    };
    QVector<Button> m_buttons; // from the start edge: first, back, forward, last
};
}
