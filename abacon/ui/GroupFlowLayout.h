// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QLayout>
#include <QVector>

namespace Orvanta::Abacon
{
/// Lines of groups, as many in each as there is room for.
class ABACONCOMMON_EXPORT GroupFlowLayout : public QLayout
{
public:
    explicit GroupFlowLayout(QWidget *parent);
    ~GroupFlowLayout() override;

    void addItem(QLayoutItem *item) override;
    int count() const override { return m_items.size(); }
    QLayoutItem *itemAt(int index) const override { return m_items.value(index); }
    QLayoutItem *takeAt(int index) override;
    Qt::Orientations expandingDirections() const override { return {}; }
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;
    void setGeometry(const QRect &rect) override;
    QSize sizeHint() const override { return minimumSize(); }
    QSize minimumSize() const override;

private:
    int place(const QRect &rect, bool isTest) const;
    int space(Qt::Orientation orientation) const;

    QVector<QLayoutItem *> m_items;
};
}
