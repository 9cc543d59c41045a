// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelreports_export.h"

#include <QDomDocument>

namespace Report
{
/// What the planner keeps of a report: where its records come from, and how it looks.
struct MONDRELREPORTS_EXPORT ReportDefinition {
    QString source = QStringLiteral("tasks"); ///< The name of a `ReportData`.
    QDomElement content; ///< `report:content`; null for a new report.

    ReportDefinition() = default;
    /// From a `tarvoreportdefinition`; anything else is a new report.
    explicit ReportDefinition(const QDomElement &definition);
    QDomDocument toXml() const;
};
}
