// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "DrawingMLTheme.h"
#include "RevaZivImport.h"
#include "RevaZivRelationships.h"

namespace REVAZIV
{
DrawingMLReader::DrawingMLReader(VyOdfWriters *writers)
    : RevaZivCommonReader(writers)
    , m_shapeTextStyle(VyGenStyle::TextAutoStyle, "text")
{
}

DrawingMLReader::~DrawingMLReader() = default;
}
