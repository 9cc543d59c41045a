// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVariantList>
#include <RevaZivImport.h>

/// Turns PPTX presentations, templates and slide shows into OpenDocument presentations.
class PptxReader : public REVAZIV::RevaZivImport
{
    Q_OBJECT
public:
    explicit PptxReader(QObject *parent, const QVariantList & = {});

protected:
    bool acceptsSourceMimeType(const QByteArray &type) const override;
    bool acceptsDestinationMimeType(const QByteArray &type) const override;
    void writeConfigurationSettings(VyXmlWriter *settings) const override;
    Status parseParts(VyOdfWriters *writers, REVAZIV::RevaZivRelationships *relationships, QString &error) override;

private:
    mutable QByteArray m_mainContentType; ///< Follows from the source's type.
};
