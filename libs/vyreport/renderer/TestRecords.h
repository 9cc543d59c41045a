// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportData.h"

#include <QVector>

/// Records in memory, for tests. Takes the name of a script for its code.
class TestRecords : public VyReportData
{
public:
    TestRecords(const QStringList &fields, const QVector<QStringList> &records)
        : m_fields(fields)
        , m_records(records)
    {
    }

    // False for an empty set of records, as there is no first one to move to.
    bool open() override { return moveFirst(); }
    bool close() override { return true; }
    bool moveFirst() override { return moveTo(0); }
    bool moveLast() override { return moveTo(m_records.size() - 1); }
    // Stops one past the last record: with 3 records, index 2 goes to 3 and returns false, and
    // further calls stay at 3.
    bool moveNext() override { return moveTo(qMin(m_current + 1, m_records.size())); }
    // On the first record it fails without moving.
    bool movePrevious() override { return m_current > 0 && moveTo(m_current - 1); }
    qint64 recordIndex() const override { return m_current; }
    qint64 recordCount() const override { return m_records.size(); }
    unsigned fieldNumber(const QString &field) const override
    {
        const int number = m_fields.indexOf(field);
        // UINT_MAX is beyond the range of fields, so `value` returns an invalid variant for an
        // unknown name.
        return number < 0 ? UINT_MAX : unsigned(number);
    }
    QStringList fieldNames() const override { return m_fields; }
    QVariant value(const QString &field) const override { return value(fieldNumber(field)); }
    QVariant value(unsigned field) const override
    {
        const bool isKnown = m_current < m_records.size() && field < unsigned(m_fields.size());
        // A record shorter than the field list gives a null string for the fields it lacks, not an
        // invalid variant.
        return isKnown ? QVariant(m_records.at(m_current).value(int(field))) : QVariant();
    }
    QString scriptCode(const QString &script, const QString &) const override { return script; }

private:
    bool moveTo(int record)
    {
        // The position changes even if the move fails; `moveNext` needs this to leave the last
        // record.
        m_current = record;
        return record >= 0 && record < m_records.size();
    }

    QStringList m_fields;
    QVector<QStringList> m_records;
    int m_current = 0;
};
