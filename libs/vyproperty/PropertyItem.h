// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyUnit.h"

#include <QTreeWidgetItem>

#include <memory>

namespace VyProperty
{
class Property;

/**
 * A row of the editor: a property or, below a point or a size, one of its two numbers.
 *
 * It keeps nothing of the property but asks anew each time, so that it can't show what no longer holds.
 */
class PropertyItem : public QTreeWidgetItem
{
public:
    enum Column {
        NameColumn,
        ValueColumn,
    };
    enum class Kind {
        Text,
        Integer,
        Number,
        YesNo,
        Choice,
        Color,
        Font,
        Picture,
        Pair,
    };

    explicit PropertyItem(Property &property);

    Property &property() const { return m_property; }
    Kind kind() const;

    /// In the type of the property, whatever a file has put into it.
    QVariant value() const;
    void setValue(const QVariant &value);

    /// What can be chosen, and how the user sees it.
    QStringList keys() const;
    QStringList names() const;
    /// For lengths, which are kept in points; null for all other numbers.
    std::unique_ptr<VyUnit> lengthUnit() const;
    /// What is shown behind other numbers.
    QString suffix() const;

    QVariant data(int column, int role) const override;
    /// What the user does in the view goes straight into the property.
    void setData(int column, int role, const QVariant &value) override;
    void showAgain() { emitDataChanged(); }

private:
    enum Part {
        Whole,
        First,
        Second,
    };
    PropertyItem(PropertyItem *whole, Part part);

    QVariant wholeValue() const;
    QString name() const;
    QString text() const;
    QVariant decoration() const;

    Property &m_property;
    const Part m_part;
};
}
