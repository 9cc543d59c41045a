// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Canvas.h"
#include "HeaderWidget.h"
#include "InputHelp.h"
#include "ListButton.h"
#include "MapViewModel.h"
#include "Selection.h"
#include "SelectAllButton.h"
#include "SheetViews.h"
#include "TabBar.h"
#include "View.h"

#include <Sheet.h>

#include <VyCanvasControllerWidget.h>
#include <VyZoomController.h>
#include <VyZoomHandler.h>

#include <QHash>
#include <QLabel>
#include <QPointer>
#include <QScrollBar>
#include <QTimer>

namespace Orvanta::Abacon
{
/// Widgets belong to the view as a widget; what is no widget goes when its destructor says so.
struct View::Private {
    /// Where the user is on a sheet.
    struct Place {
        QPoint anchor = QPoint(1, 1);
        QPoint marker = QPoint(1, 1);
        QPointF offset; // in points
    };

    explicit Private(Doc *doc)
        : doc(doc) { }

    Doc *const doc;
    Sheet *activeSheet = nullptr;
    QPointer<Sheet> formerSheet; ///< that was shown before it
    bool isLoading = true;
    bool isPositioned = false;
    std::unique_ptr<SheetViews> sheetViews;
    QHash<const Sheet *, Place> places;

    VyZoomHandler zoomHandler;
    std::unique_ptr<Selection> selection;
    Canvas *canvas = nullptr;
    InputHelp *inputHelp = nullptr;
    ListButton *listButton = nullptr;
    VyCanvasController *canvasController = nullptr;
    VyZoomController *zoomController = nullptr;
    MapViewModel *sheets = nullptr;

    ColumnHeaderWidget *columnHeader = nullptr;
    RowHeaderWidget *rowHeader = nullptr;
    SelectAllButton *selectAllButton = nullptr;
    QScrollBar *horzScrollBar = nullptr;
    QScrollBar *vertScrollBar = nullptr;
    TabBar *tabBar = nullptr;

    QList<QAction *> actions; // those that the view itself has made
    QPointer<QLabel> calcLabel; // null without a status bar
    QTimer statusBarTimer;
    QTimer idleTimer;
};
}
