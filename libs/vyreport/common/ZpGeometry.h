// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Property.h"
#include "ScreenConverter.h"
#include "VyUnit.h"

/// Whether a new value also shows in the property from which it may have come.
enum UpdatePropertyFlag {
    UpdateProperty = 0,
    DontUpdateProperty = 1,
};

/**
 * A place or a size, kept in points, with the property that shows it in the user's unit.
 *
 * The property is the geometry's own, also while it stands in a set.
 */
template<class Value> class ZpGeometry
{
public:
    Value toPoint() const { return m_points; }
    Value toScene() const { return screenConverter().documentToView(m_points); }
    Value toUnit() const { return units().documentToView(m_points); }

    VyUnit unit() const { return m_unit; }
    void setUnit(const VyUnit &unit)
    {
        m_unit = unit;
        m_property.setValue(toUnit());
    }

    VyProperty::Property *property() { return &m_property; }
    /// The property's name and caption.
    void setName(const QString &name)
    {
        m_property.setName(name.toLatin1());
        m_property.setCaption(name);
    }

protected:
    ZpGeometry(const VyUnit &unit, const QByteArray &name, const QString &caption, const Value &points)
        : m_points(points)
        , m_unit(unit)
        , m_property(name, toUnit(), caption)
    {
    }

    void setPoints(const Value &points, UpdatePropertyFlag flag)
    {
        m_points = points;
        if (flag == UpdateProperty)
            m_property.setValue(toUnit());
    }
    // What comes back as it was given out changes nothing, not even the last digit.
    void setPixels(const Value &pixels, UpdatePropertyFlag flag)
    {
        setPoints(pixels == toScene() ? m_points : screenConverter().viewToDocument(pixels), flag);
    }
    void setUnits(const Value &value, UpdatePropertyFlag flag)
    {
        setPoints(value == toUnit() ? m_points : units().viewToDocument(value), flag);
    }

private:
    VyViewConverter units() const { return VyViewConverter(m_unit.toUserValue(1), m_unit.toUserValue(1)); }

    Value m_points;
    VyUnit m_unit;
    VyProperty::Property m_property;
};
