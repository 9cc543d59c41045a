// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SheetView.h"

#include <QHash>

#include <functional>
#include <memory>

namespace Orvanta::Abacon
{
/// The views that one canvas has of the sheets of its workbook. They are made when they are asked for and go with their sheets.
class ABACONCOMMON_EXPORT SheetViews : public QObject
{
public:
    using Make = std::function<SheetView *(const Sheet *sheet)>;

    explicit SheetViews(const Make &make);
    ~SheetViews() override;

    SheetView *of(const Sheet *sheet);
    void clear();

private:
    const Make m_make;
    QHash<const Sheet *, SheetView *> m_views; // each is a child of its sheet
};
}
