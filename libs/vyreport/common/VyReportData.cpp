// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportData.h"

// Gives data sources working defaults for all that goes beyond the cursor itself. The keys equal
// the shown names, sorting and expressions are ignored, and scripts and further sources come back
// empty or null.
VyReportData::~VyReportData() = default;

QStringList VyReportData::fieldKeys() const
{
    return fieldNames();
}

QString VyReportData::sourceName() const
{
    return {};
}

void VyReportData::setSorting(const QList<SortedField> &)
{
}

void VyReportData::addExpression(const QString &, const QVariant &, int)
{
}

QStringList VyReportData::scriptList(const QString &) const
{
    return {};
}

QString VyReportData::scriptCode(const QString &, const QString &) const
{
    return {};
}

QStringList VyReportData::dataSources() const
{
    return {};
}

QStringList VyReportData::dataSourceNames() const
{
    // Through the virtual call, a source that overrides only `dataSources` shows its keys as
    // names.
    return dataSources();
}

VyReportData *VyReportData::data(const QString &)
{
    return nullptr;
}
