// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPoint>
#include <RevaZivReader.h>

class PptxXmlCommentsReaderContext : public REVAZIV::RevaZivReaderContext
{
public:
    explicit PptxXmlCommentsReaderContext(const QMap<int, QString> &authors)
        : authors(authors)
    {
    }

    const QMap<int, QString> authors; ///< By their id.
};

/// Writes the comments of a slide as annotations. A damaged part gives none, and the slide is still converted.
class PptxXmlCommentsReader : public REVAZIV::RevaZivCommonReader
{
public:
    using RevaZivCommonReader::RevaZivCommonReader;
    VyFilter::ConversionStatus read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

private:
    struct Comment {
        QString author, date, text;
        QPoint position; ///< In units of 1500 EMU.
    };

    VyFilter::ConversionStatus read_cmLst();
    VyFilter::ConversionStatus read_cm();
    void writeAnnotations();

    PptxXmlCommentsReaderContext *m_context = nullptr;
    QVector<Comment> m_comments;
};
