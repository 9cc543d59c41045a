// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QAbstractListModel>
#include <QWidget>

#include <functional>

class QAbstractItemDelegate;
class QAction;
class VyUndoCommand;

namespace Mondrel
{
class DateTimeField;
class MacroCommand;

/// Properties of one object as its item model knows them; entered values stay here.
class PropertyValues : public QAbstractListModel
{
    Q_OBJECT
public:
    typedef std::function<QVariant(int property, int role)> Read;

    PropertyValues(const Read &read, const QList<int> &properties);

    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role) override;
    const QHash<int, QVariant> &entered() const { return m_entered; } ///< By row.

private:
    Read m_read;
    QList<int> m_properties;
    QHash<int, QVariant> m_entered;
};

/// A form with the same editors as the cells of an item model.
class PropertyForm : public QWidget
{
    Q_OBJECT
public:
    struct Source {
        PropertyValues::Read read;
        std::function<QString(int property)> label;
        std::function<QAbstractItemDelegate *(int property, QWidget *parent)> delegate;
        std::function<VyUndoCommand *(int property, const QVariant &value)> write; ///< Null where nothing changes.
    };

    PropertyForm(const Source &source, const QList<int> &properties, QWidget *parent = nullptr);

    void addCommands(MacroCommand &macro) const; ///< One for each changed property, in their order.
    QVariant value(int property) const;

Q_SIGNALS:
    void changed();

private:
    QWidget *createEditor(int row, int property);
    QWidget *withSwitch(DateTimeField *time, const QModelIndex &index, QAction *take); ///< Without the tick there is no time.

    Source m_source;
    QList<int> m_properties;
    PropertyValues m_values;
};
}
