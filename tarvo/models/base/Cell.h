// SPDX-License-Identifier: LGPL-2.0-or-later
// What kinds of values cells hold, and how each is shown and read
#pragma once

#include "DateTime.h"
#include "SetValueCmd.h"
#include "mondrelmodels_export.h"

#include <KLocalizedString>
#include <QStringList>
#include <QVariant>
#include <QVector>

class QAbstractItemDelegate;
class QWidget;

namespace Mondrel
{
class Project;

enum class CellKind {
    Text,
    Html, ///< Shown as its first line.
    Number,
    Ratio, ///< With two decimals.
    Money,
    Time,
    Amount, ///< A list of number and unit: 2 days stay 2 days.
    Flag,
    Choice, ///< The number of one of its choices.
    TextChoice, ///< The text of one of its choices; the first one, which means none, is "".
};

/// What a cell answers for a role, from its value.
MONDRELMODELS_EXPORT QVariant cellData(CellKind kind, const QVariant &value, const QStringList &choices, const Project *project, int role);

/// An entered value as the cell holds it; invalid if it can't be read. Choices are also known by their texts.
MONDRELMODELS_EXPORT QVariant cellValue(CellKind kind, const QVariant &entered, const QStringList &choices);

MONDRELMODELS_EXPORT QAbstractItemDelegate *createCellDelegate(CellKind kind, QWidget *parent);

MONDRELMODELS_EXPORT QVariant amount(double number, int unit);
MONDRELMODELS_EXPORT QStringList withNone(const QStringList &choices); ///< "None" stands before the others.
MONDRELMODELS_EXPORT QStringList calendarChoices(const Project *project); ///< In their order, after "None". A second "Week" is "Week (2)".

MONDRELMODELS_EXPORT QString undoTextFor(const KLocalizedString &header); ///< "Modify …"

/// A column of objects of type `T`: a table of these is most of a model.
template<class T>
struct ColumnOf {
    KLocalizedString header;
    CellKind kind;
    QVariant (*value)(const T &object, long schedule);
    /// Null for read-only columns. It gets only values that differ; one with limits looks again whether its own does.
    VyUndoCommand *(*edit)(T &object, const QVariant &value, const QString &undoText, long schedule) = nullptr;
    QStringList (*choices)(const T &object) = nullptr;

    QStringList choicesOf(const T &object) const { return choices ? choices(object) : QStringList(); }

    QVariant data(const T &object, const Project *project, long schedule, int role) const
    {
        return cellData(kind, value(object, schedule), choicesOf(object), project, role);
    }

    /// The command that enters a value, or null if there is nothing to change.
    VyUndoCommand *setData(T &object, const QVariant &entered, long schedule) const
    {
        const QVariant there = cellValue(kind, entered, choicesOf(object));
        if (!edit || !there.isValid() || there == value(object, schedule))
            return nullptr;
        return edit(object, there, undoTextFor(header), schedule);
    }
};

template<class T>
QVariant columnHeader(const QVector<ColumnOf<T>> &columns, int column, int role)
{
    const bool isText = role == Qt::DisplayRole || role == Qt::ToolTipRole;
    return isText && column >= 0 && column < columns.count() ? columns.at(column).header.toString() : QVariant();
}

// Columns of plain values: {…, get<&Node::name>, set<&Node::name, &Node::setName>}

template<class Object, class Value>
struct GetterTypes {
    typedef Object ObjectType;
    typedef Value ValueType;
};
template<class O, class V>
GetterTypes<O, V> getterTypes(V (O::*)() const);

template<auto getter, class T>
QVariant get(const T &object, long)
{
    using Types = decltype(getterTypes(getter));
    const auto value = (static_cast<const typename Types::ObjectType &>(object).*getter)();
    if constexpr (std::is_same_v<typename Types::ValueType, DateTime>)
        return QDateTime(value);
    else
        return value;
}

template<auto getter, auto setter, class T>
VyUndoCommand *set(T &object, const QVariant &value, const QString &undoText, long)
{
    using Types = decltype(getterTypes(getter));
    using Value = typename Types::ValueType;
    auto *target = static_cast<typename Types::ObjectType *>(&object);
    if constexpr (std::is_same_v<Value, DateTime>)
        return new SetValueCmd(target, getter, setter, DateTime(value.toDateTime()), undoText);
    else
        return new SetValueCmd(target, getter, setter, value.value<Value>(), undoText);
}
}
