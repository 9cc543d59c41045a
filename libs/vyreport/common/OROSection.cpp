// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OROSection.h"

#include "ORODocument.h"
#include "OROPrimitive.h"

#include <algorithm>

// Owns the primitives it is given but sets no page on them, so none may still belong to a page,
// which would delete it too.
OROSection::OROSection(ORODocument *document)
    : m_document(document)
{
}

OROSection::~OROSection()
{
    if (m_document)
        m_document->m_sections.removeOne(this);
    // The list can be walked as it is, since a primitive on no page removes itself from no list.
    qDeleteAll(m_primitives);
}

void OROSection::addPrimitive(OROPrimitive *primitive)
{
    if (primitive)
        m_primitives.append(primitive);
}

void OROSection::sortPrimatives(Sort sort)
{
    if (sort != SortX)
        return;
    std::stable_sort(m_primitives.begin(), m_primitives.end(),
                     [](const OROPrimitive *a, const OROPrimitive *b) { return a->position().x() < b->position().x(); });
}
