// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QRegion>
#include <QVector>

namespace Orvanta::Abacon
{
/**
 * Collects rectangles that come as a table is read: from top to bottom in bands
 * of equal height, and within a band from left to right.
 *
 * Uniting them one by one into a QRegion would copy it each time.
 */
class ABACONODF_EXPORT RegionBuilder
{
public:
    void add(const QRect &rect);
    QRegion region();

private:
    void joinLastBands();

    QVector<QRect> m_rects;
    int m_previousBand = 0; // index of its first rectangle
    int m_lastBand = 0;
};
}
