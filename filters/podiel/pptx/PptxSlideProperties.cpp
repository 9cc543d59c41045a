// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxSlideProperties.h"

namespace
{
/// There is one of each, and its index means something else on masters than on slides.
bool isKnownByType(const QString &type)
{
    static const QStringList types{"title", "dt", "ftr", "hdr", "sldNum", "sldImg"};
    return types.contains(type);
}
}

// One map holds both kinds of key. Under an index the last placeholder added replaces earlier
// ones, while under a type the first one stays.
void PptxSlideProperties::addPlaceholder(const QString &type, const QString &index, const PptxPlaceholder &placeholder)
{
    if (!index.isEmpty() && !isKnownByType(type))
        m_placeholders.insert(index, placeholder);
    if (!type.isEmpty() && !m_placeholders.contains(type))
        m_placeholders.insert(type, placeholder);
}

// The index goes first and the type is the fallback, except for types known by type, where the
// index is ignored. The result points into the map, so this object must outlive it.
const PptxPlaceholder *PptxSlideProperties::placeholder(const QString &type, const QString &index) const
{
    auto found = isKnownByType(type) ? m_placeholders.constEnd() : m_placeholders.constFind(index);
    if (found == m_placeholders.constEnd())
        found = m_placeholders.constFind(type);
    return found == m_placeholders.constEnd() ? nullptr : &*found;
}
