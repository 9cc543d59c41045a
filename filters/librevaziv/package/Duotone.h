// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QVector>

class QImage;

namespace REVAZIV
{
/// Two colours in which a picture is painted: dark pixels take the first, light ones the other.
class Duotone
{
public:
    /// Of more than two the last counts; black and white stand for those that are missing.
    explicit Duotone(const QVector<QColor> &colors);

    QImage painted(const QImage &image) const;
    QString suffix() const; ///< For the name of the painted picture.

private:
    QColor m_dark = Qt::black, m_light = Qt::white;
};
}
