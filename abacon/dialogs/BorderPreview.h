// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "LayoutDialog.h"

#include <QFrame>

#include <array>

namespace Orvanta::Abacon
{
/// A picture of the selected cells with their borders. Clicks near a line choose it.
class BorderPreview : public QFrame
{
    Q_OBJECT
public:
    using Border = CellFormatDialog::Border;

    BorderPreview(bool isOneColumn, bool isOneRow);

    void setPen(Border border, const QPen &pen);
    QSize sizeHint() const override;

    /// The lines of a border in cells of this size, which are one or two in each direction.
    static QVector<QLine> lines(Border border, const QSize &size, bool isOneColumn, bool isOneRow);

Q_SIGNALS:
    void pressed(int border);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;

private:
    void paintGuides(QPainter &painter) const;

    const bool m_isOneColumn;
    const bool m_isOneRow;
    std::array<QPen, CellFormatDialog::BorderCount> m_pens;
};
}
