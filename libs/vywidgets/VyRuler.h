// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyUnit.h"
#include "vywidgets_export.h"

#include <KRuler>

class VyViewConverter;

/// A ruler along an edge of a page, in the user's unit and at the view's zoom.
class VYWIDGETS_EXPORT VyRuler : public KRuler
{
    Q_OBJECT
public:
    VyRuler(QWidget *parent, Qt::Orientation orientation, const VyViewConverter *converter);

    void setUnit(const VyUnit &unit);
    void setRulerLength(qreal pixels);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const VyViewConverter *m_converter;
    VyUnit m_unit;
};
