// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyRawCellChild.h"

#include "VyXmlWriter.h"

VyRawCellChild::VyRawCellChild(const QByteArray &markup)
    : m_markup(markup)
{
}

void VyRawCellChild::saveOdf(VyXmlWriter &writer, VyGenStyles &) const
{
    writer.addCompleteElement(m_markup);
}
