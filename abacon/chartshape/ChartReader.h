// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Chart.h"

#include <VyXmlDocument.h>

#include <functional>

/// Reads a chart from the two parts of its document, without its data.
class ChartReader
{
public:
    /// The last argument answers with other files of the document, which styles name: pictures.
    ChartReader(const VyXmlDocument &content, const VyXmlDocument &styles, const std::function<QByteArray(const QString &)> &file);

    Chart read();

private:
    void readStyles(const VyXmlElement &styles);
    void readPlotArea(const VyXmlElement &plotArea);
    void readAxis(const VyXmlElement &element);
    void readSeries(const VyXmlElement &element);
    ChartText text(const VyXmlElement &element) const;
    ChartStyle style(const VyXmlElement &element, const ChartStyle *series = nullptr) const;

    VyXmlElement m_chartElement;
    QHash<QString, VyXmlElement> m_styles, m_gradients, m_dashes, m_hatches, m_numberFormats;
    QHash<QString, QImage> m_pictures;
    const std::function<QByteArray(const QString &)> m_file;
    Chart m_chart;
};
