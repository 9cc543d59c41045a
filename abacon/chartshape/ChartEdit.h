// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomDocument>
#include <QHash>

namespace Orvanta::Abacon
{
class Region;
}

/// Changes which cells a chart document names, and leaves all else as it was written.
class ChartEdit
{
public:
    explicit ChartEdit(const QByteArray &content);

    void moveRanges(const QHash<QString, QString> &moved); ///< From the address that is written to another.
    /// False, and nothing changed, if there are no cells for data.
    bool setDataArea(const Orvanta::Abacon::Region &area, bool firstRowIsLabel, bool firstColumnIsLabel, Qt::Orientation direction);
    QByteArray content() const;

private:
    QDomElement m_chart;
    QDomDocument m_document;
};
