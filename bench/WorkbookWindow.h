// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Doc.h"
#include "Factory.h"
#include "Part.h"
#include "View.h"

#include <VyMainWindow.h>

#include <QCoreApplication>

#include <functional>

/// Shows a workbook in a window of 1,920 × 1,080, once `fill` has given it its contents. It stays until the program ends.
inline Orvanta::Abacon::View *showWorkbook(const std::function<void(Orvanta::Abacon::Doc *)> &fill)
{
    using namespace Orvanta::Abacon;
    auto *const part = new Part;
    auto *const doc = new Doc(part);
    part->setDocument(doc);
    fill(doc);
    auto *const window = new VyMainWindow(Factory::global());
    window->setPart(part);
    window->resize(1920, 1080);
    window->show();
    auto *const view = static_cast<View *>(window->activeView());
    while (view->isLoading())
        QCoreApplication::processEvents();
    return view;
}
