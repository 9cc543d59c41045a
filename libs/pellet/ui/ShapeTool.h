// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SelectionFrame.h"
#include "VyInteractionTool.h"

#include <functional>
#include <optional>
#include <vector>

class ShapeSelection;
class VyMarkupShape;

/// The built-in tool of every canvas: it selects, moves, resizes and deletes shapes.
class ShapeTool : public VyInteractionTool
{
    Q_OBJECT
public:
    explicit ShapeTool(VyCanvasBase *canvas);
    ~ShapeTool() override;

    VyShape *shapeAt(const QPointF &point) const; ///< The topmost one, or null.
    /// Whether a press there does something to a shape: it lies on one, or on a handle.
    bool takes(const QPointF &point) const;
    bool canChangeShapes() const;

    void paint(QPainter &painter, const VyViewConverter &converter) override;
    void repaintDecorations() override; ///< Only the frame, where it was and where it is now.
    void mouseMoveEvent(VyPointerEvent *event) override;
    void mouseDoubleClickEvent(VyPointerEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    VyToolSelection *selection() override;
    void copy() const override;
    void cut() override;
    bool paste() override;
    bool canPaste() const override;
    void deleteSelection() override;
    bool takesDrop(const QMimeData &data, const QPointF &point) const override;
    bool drop(const QMimeData &data, const QPointF &point) override;
    void insertShapes(std::vector<std::unique_ptr<VyShape>> shapes, const QString &text, std::optional<QPointF> place);

public Q_SLOTS:
    void activate(ToolActivation activation, const QSet<VyShape *> &shapes) override;
    void deactivate() override;

protected:
    VyInteractionStrategy *createStrategy(VyPointerEvent *event) override;

private:
    void selectedShapesChanged();
    SelectionFrame frame() const;
    bool isMirrored() const; ///< The canvas shows its document from right to left.
    Qt::Edges handleAt(const QPointF &point) const;
    VyMarkupShape *shapeWithText() const; ///< The selected one, if it is alone and can have some.
    void editText();
    void askForText(VyMarkupShape *shape);
    bool hidesOther(const std::vector<std::unique_ptr<VyShape>> &shapes, const QPointF &way) const;
    void createMenu();
    void updateMenu();

    std::unique_ptr<ShapeSelection> m_selection;
    QAction *m_editText;
    struct MenuEntry {
        QAction *action;
        std::function<bool()> isPossible;
    };
    std::vector<MenuEntry> m_menu;
    QRectF m_framed; // what the frame covers on the screen
};
