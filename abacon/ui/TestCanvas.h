// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Selection.h"

#include <DocBase.h>
#include <Map.h>
#include <Sheet.h>
#include <WorkbookSteps.h>

#include <VyCanvasBase.h>
#include <VyShapeManager.h>
#include <VyToolProxy.h>
#include <VyUndoCommand.h>
#include <VyUnit.h>
#include <VyViewConverter.h>

#include <QWidget>

#include <memory>

namespace Orvanta::Abacon
{
/// A canvas over a workbook that paints nothing: for tests of whatever works on a selection.
class TestCanvas : public QWidget, public VyCanvasBase
{
public:
    explicit TestCanvas(Map *map)
        : VyCanvasBase(map->sheet(0))
        , stack(map->doc() ? *map->doc()->undoStack() : m_stack)
        , selection(this)
        , m_shapes(new VyShapeManager(this))
        , m_proxy(new VyToolProxy(this))
    {
        m_stack.setMap(map);
        setFocusPolicy(Qt::StrongFocus);
        selection.setActiveSheet(map->sheet(0));
        if (!map->doc())
            connect(map, &Map::commandAdded, this, &TestCanvas::addCommand);
    }
    ~TestCanvas() override { stack.clear(); }

    void gridSize(qreal *horizontal, qreal *vertical) const override { *horizontal = *vertical = 10; }
    bool snapToGrid() const override { return false; }
    void setCursor(const QCursor &cursor) override { QWidget::setCursor(cursor); }
    void addCommand(VyUndoCommand *command) override { stack.push(command); }
    VyShapeManager *shapeManager() const override { return m_shapes.get(); }
    void updateCanvas(const QRectF &) override { }
    VyToolProxy *toolProxy() const override { return m_proxy.get(); }
    const VyViewConverter *viewConverter() const override { return &m_converter; }
    const QWidget *canvasWidget() const override { return this; }
    QWidget *canvasWidget() override { return this; }
    VyUnit unit() const override { return VyUnit(); }
    void updateInputMethodInfo() override { }

private:
    WorkbookSteps m_stack;

public:
    VyUndoStack &stack; ///< the document's, if there is one
    Selection selection;

private:
    VyViewConverter m_converter;
    std::unique_ptr<VyShapeManager> m_shapes;
    std::unique_ptr<VyToolProxy> m_proxy;
};
}
