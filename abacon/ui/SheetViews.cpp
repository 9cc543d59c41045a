// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetViews.h"

#include <Sheet.h>

#include <utility>

namespace Orvanta::Abacon
{
SheetViews::SheetViews(const Make &make)
    : m_make(make)
{
}

SheetViews::~SheetViews()
{
    clear();
}

SheetView *SheetViews::of(const Sheet *sheet)
{
    SheetView *&view = m_views[sheet];
    if (view)
        return view;
    view = m_make(sheet);
    connect(sheet, &Sheet::visibleSizeChanged, view, [view = view] { view->updateAccessedCellRange(); });
    connect(view, &QObject::destroyed, this, [this, sheet] { m_views.remove(sheet); });
    return view;
}

void SheetViews::clear()
{
    const QHash<const Sheet *, SheetView *> views = std::exchange(m_views, {});
    for (SheetView *view : views) {
        disconnect(view, nullptr, this, nullptr);
        delete view;
    }
}
}
