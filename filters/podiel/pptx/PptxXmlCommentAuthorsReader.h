// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <RevaZivReader.h>

class PptxXmlCommentAuthorsReaderContext : public REVAZIV::RevaZivReaderContext
{
public:
    QMap<int, QString> authors; ///< By their id.
};

/// Who has written comments in a presentation.
class PptxXmlCommentAuthorsReader : public REVAZIV::RevaZivCommonReader
{
public:
    using RevaZivCommonReader::RevaZivCommonReader;
    VyFilter::ConversionStatus read(REVAZIV::RevaZivReaderContext *context = nullptr) override;
};
