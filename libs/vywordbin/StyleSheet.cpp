// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleSheet.h"

namespace WordBin
{
// Puts together the finished styles and finds them by their place in the sheet or by their `sti`;
// the pointers handed out stay owned by the shared pointers inside.
ParagraphProperties::ParagraphProperties(const Word97::PAP &pap, const SharedPtr<const ListInfo> &listInfo)
    : m_pap(pap)
    , m_listInfo(listInfo)
{
}

Style::Style(const UString &name, quint16 sti, int type, quint16 base, quint16 next, const Word97::CHP &chp,
             const ParagraphProperties &paragraphProperties)
    : m_name(name)
    , m_sti(sti)
    , m_type(type)
    , m_base(base)
    , m_next(next)
    , m_chp(chp)
    , m_paragraphProperties(paragraphProperties)
{
}

StyleSheet::StyleSheet(const QVector<SharedPtr<const Style>> &styles)
    : m_styles(styles)
{
}

const Style *StyleSheet::styleByIndex(int istd) const
{
    // `value` gives a null pointer for a negative index as well as beyond the end.
    return m_styles.value(istd).data();
}

const Style *StyleSheet::styleByID(int sti) const
{
    // Gaps are skipped, and the first of several matches wins.
    for (const SharedPtr<const Style> &style : m_styles) {
        if (style && style->sti() == sti)
            return style.data();
    }
    return nullptr;
}
}
