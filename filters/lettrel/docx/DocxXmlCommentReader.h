// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxXmlDocumentReader.h"

/// Reads all comments: who wrote them, when, and what.
class DocxXmlCommentReader : public DocxXmlDocumentReader
{
public:
    explicit DocxXmlCommentReader(VyOdfWriters *writers);
    Status read(REVAZIV::RevaZivReaderContext *context = nullptr) override;

private:
    Status read_comment();
};
