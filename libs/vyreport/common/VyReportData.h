// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QStringList>
#include <QVariant>

/**
 * Where a report gets its records from: a cursor over them.
 *
 * `open` makes the first record the current one. `moveNext` on the last record
 * goes behind it and gives false, and `movePrevious` then comes back to it.
 * Where there is no record, and for unknown fields, `value` is invalid.
 */
class VYREPORT_EXPORT VyReportData
{
public:
    struct SortedField {
        QString field;
        Qt::SortOrder order = Qt::AscendingOrder;
    };

    virtual ~VyReportData();

    virtual bool open() = 0;
    virtual bool close() = 0;
    virtual bool moveNext() = 0;
    virtual bool movePrevious() = 0;
    virtual bool moveFirst() = 0;
    virtual bool moveLast() = 0;
    /// From 0.
    virtual qint64 recordIndex() const = 0;
    virtual qint64 recordCount() const = 0;

    /// `UINT_MAX` for an unknown one.
    virtual unsigned fieldNumber(const QString &field) const = 0;
    /// As the user sees them, in the order of the keys, by which all other functions know them.
    virtual QStringList fieldNames() const = 0;
    virtual QStringList fieldKeys() const;
    virtual QVariant value(const QString &field) const = 0;
    virtual QVariant value(unsigned field) const = 0;

    virtual QString sourceName() const;
    /// Called before `open`, as is the next one.
    virtual void setSorting(const QList<SortedField> &fields);
    virtual void addExpression(const QString &field, const QVariant &value, int relation = '=');

    virtual QStringList scriptList(const QString &language) const;
    virtual QString scriptCode(const QString &script, const QString &language) const;

    /// Other sources that this one can open.
    virtual QStringList dataSources() const;
    virtual QStringList dataSourceNames() const;
    /// A new source, which is the caller's.
    virtual VyReportData *data(const QString &source);
};
