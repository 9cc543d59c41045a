// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

class QStringList;

/// A unit of length that the user may choose. The suite itself computes in points.
class VYODF_EXPORT VyUnit
{
public:
    /// The numbers are stored in documents and settings.
    enum Type {
        Millimeter = 0,
        Point = 1,
        Inch = 2,
        Centimeter = 3,
        Decimeter = 4,
        Pica = 5,
        Cicero = 6,
        Pixel = 7,
    };
    enum ListOption {
        ListAll = 0,
        HidePixel = 1,
    };

    /// `factor` is the number of pixels in a point and only matters for Pixel.
    explicit VyUnit(Type type = Point, qreal factor = 1.0);

    Type type() const { return m_type; }
    QString symbol() const;

    qreal toUserValue(qreal points) const;
    qreal fromUserValue(qreal value) const;

    bool operator==(const VyUnit &other) const;
    bool operator!=(const VyUnit &other) const { return !(*this == other); }

    static VyUnit fromSymbol(const QString &symbol, bool *ok = nullptr);

    /// A length as documents have it ("2.5cm"), in points.
    static qreal parseValue(const QString &text, qreal defaultValue = 0.0);

    /// Pixel is the last one, so that positions agree with and without it.
    static QStringList listOfUnitNameForUi(int options = ListAll);
    static VyUnit fromListForUi(int index, int options = ListAll, qreal factor = 1.0);
    int indexInListForUi(int options = ListAll) const;

private:
    qreal pointsPerUnit() const;

    Type m_type;
    qreal m_pixelsPerPoint;
};
