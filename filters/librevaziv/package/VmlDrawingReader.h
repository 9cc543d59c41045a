// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RevaZivReader.h"

namespace REVAZIV
{
class VmlDrawingReaderContext : public RevaZivReaderContext
{
public:
    VmlDrawingReaderContext(RevaZivImport &import, const QString &path, const QString &file, RevaZivRelationships &relationships);

    QMap<QString, QString> frames() const { return m_frames; } ///< By shape id: the opening tag of its frame.
    QMap<QString, QString> content() const { return m_content; } ///< By shape id: its picture in the output.

private:
    friend class VmlDrawingReader;
    RevaZivImport &m_import;
    QString m_path, m_file;
    QMap<QString, QString> m_frames, m_content;
};

/// The pictures that stand for embedded objects, in a drawing part of their own.
class VmlDrawingReader : public RevaZivReader
{
public:
    explicit VmlDrawingReader(VyOdfWriters *writers);
    VyFilter::ConversionStatus read(RevaZivReaderContext *context = nullptr) override;

private:
    void readShape(VmlDrawingReaderContext &context);
};
}
