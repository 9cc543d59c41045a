// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Vector3D.h"

#include <QLocale>
#include <QStringList>

Vector3D Vector3D::fromText(const QString &text)
{
    const QStringList parts = text.mid(1, text.size() - 2).split(' ', Qt::SkipEmptyParts);
    if (parts.size() != 3)
        return {0, 0, 1};
    return {parts[0].toDouble(), parts[1].toDouble(), parts[2].toDouble()};
}

QString Vector3D::toText() const
{
    const auto number = [](double value) { return QString::number(value, 'g', QLocale::FloatingPointShortest); };
    return '(' + number(x) + ' ' + number(y) + ' ' + number(z) + ')';
}
