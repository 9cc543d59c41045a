// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QStringList>
#include <QVector>

namespace Orvanta::Abacon
{
/// A SELECT statement as somebody puts it together from lists.
struct ABACONCOMMON_EXPORT SqlQuery {
    /// In the order of the list that offers them.
    enum Operator {
        Equals,
        NotEqual,
        In,
        NotIn,
        Like,
        Greater,
        Lesser,
        GreaterOrEqual,
        LessOrEqual,
    };
    struct Condition {
        QString column;
        Operator comparison;
        QString value; ///< as typed; without one there is no condition
    };
    struct SortKey {
        QString column;
        bool isDescending;
    };

    QStringList tables; ///< Names of tables and columns are ready for SQL.
    QStringList columns;
    QVector<Condition> conditions;
    bool matchAll = true;
    QVector<SortKey> sortKeys;
    bool isDistinct = false;

    QString statement() const;

    /// Whether it is a single statement that only reads. What stands in quotes and comments does not count.
    static bool onlyReads(const QString &statement);
};
}
