// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <KGanttDateTimeGrid>

namespace Mondrel
{
/// The time scale of charts: two lines, from years over months to days over hours, as there is room.
class MONDRELUI_EXPORT DateTimeGrid : public KGantt::DateTimeGrid
{
    Q_OBJECT
public:
    DateTimeGrid();

    void zoom(double factor);

    static constexpr double narrowest = 0.5, widest = 4000; ///< Pixels a day.

protected:
    void paintUserDefinedHeader(QPainter *painter, const QRectF &headerRect, const QRectF &exposedRect, qreal offset,
                                const KGantt::DateTimeScaleFormatter *formatter, QWidget *widget) override;

private:
    void chooseScales();

    const QString m_hourFormat;
    int m_scales = -1; ///< The pair in use.
};
}
