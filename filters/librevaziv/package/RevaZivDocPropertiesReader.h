// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RevaZivReader.h"

namespace REVAZIV
{
/// Title, author, dates and the like, or what people have noted beside them, into the document's meta data.
class RevaZivDocPropertiesReader : public RevaZivReader
{
public:
    explicit RevaZivDocPropertiesReader(VyOdfWriters *writers);
    VyFilter::ConversionStatus read(RevaZivReaderContext *context = nullptr) override;

private:
    void readUserProperty();
};
}
