// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyOdfExporter.h>
#include <Word97.h>

// A filter from one type to one other: createDocument() does the work with the help of readFile(),
// and the two functions for settings add what the document says of layout and view.
struct WordStreams;

/// Turns binary Word documents into OpenDocument texts.
class DocBinImport : public VyOdfExporter
{
    Q_OBJECT
public:
    explicit DocBinImport(QObject *parent = nullptr, const QVariantList &arguments = QVariantList());

protected:
    bool acceptsSourceMimeType(const QByteArray &type) const override;
    bool acceptsDestinationMimeType(const QByteArray &type) const override;
    ConversionStatus createDocument(VyStore *output, VyOdfWriters *writers) override;
    void writeConfigurationSettings(VyXmlWriter *settings) const override;
    void writeViewSettings(VyXmlWriter *settings) const override;

private:
    ConversionStatus readFile(WordStreams &streams);
    ConversionStatus failed(const QString &message); ///< The document is to blame.

    // Set by createDocument(), read by the functions for settings.
    WordBin::Word97::DOP m_properties;
};
