// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QAbstractButton>
#include <QBrush>
#include <QPen>

namespace Orvanta::Abacon
{
/// A sample of a line or of a fill, to be chosen among others.
class PatternSelect : public QAbstractButton
{
    Q_OBJECT
public:
    explicit PatternSelect(QWidget *parent = nullptr);

    const QPen &pen() const { return m_pen; }
    void setPen(const QPen &pen);
    const QBrush &brush() const { return m_brush; }
    void setBrush(const QBrush &brush);
    void setColor(const QColor &color); ///< the pattern stays

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    QPen m_pen = Qt::NoPen;
    QBrush m_brush;
};
}
