// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariantMap>
#include <RevaZivReader.h>

class DocxXmlSettingsReaderContext : public REVAZIV::RevaZivReaderContext
{
public:
    DocxXmlSettingsReaderContext(QVariantMap &settings, QMap<QString, QString> &themeColors)
        : settings(settings)
        , themeColors(themeColors)
    {
    }
    QVariantMap &settings;
    QMap<QString, QString> &themeColors;
};

/// Reads those settings of a document that change how its other parts are read.
class DocxXmlSettingsReader : public REVAZIV::RevaZivCommonReader
{
public:
    using RevaZivCommonReader::RevaZivCommonReader;
    VyFilter::ConversionStatus read(REVAZIV::RevaZivReaderContext *context = nullptr) override;
};
