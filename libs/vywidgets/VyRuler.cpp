// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyRuler.h"

#include "VyViewConverter.h"

VyRuler::VyRuler(QWidget *parent, Qt::Orientation orientation, const VyViewConverter *converter)
    : KRuler(orientation, parent)
    , m_converter(converter)
{
    spaceMarks();
}

void VyRuler::setUnit(const VyUnit &unit)
{
    m_unit = unit;
    spaceMarks();
}

void VyRuler::setRulerLength(qreal pixels)
{
    setLength(qRound(pixels));
    spaceMarks();
}

void VyRuler::spaceMarks()
{
}
