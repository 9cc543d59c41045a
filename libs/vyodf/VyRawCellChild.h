// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyCellChild.h"

#include <QByteArray>

/// Finished markup inside a table cell.
class VYODF_EXPORT VyRawCellChild : public VyCellChild
{
public:
    explicit VyRawCellChild(const QByteArray &markup);
    void saveOdf(VyXmlWriter &writer, VyGenStyles &styles) const override;

private:
    QByteArray m_markup;
};
