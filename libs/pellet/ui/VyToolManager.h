// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <memory>
#include <QObject>

class KActionCollection;
class VyCanvasBase;
class VyCanvasController;
class VyShapeBasedDocumentBase;
class VyToolBase;

/// Gives every canvas its tools, and knows which canvas people work on.
class PELLETUI_EXPORT VyToolManager : public QObject
{
    Q_OBJECT
public:
    static VyToolManager *instance();
    ~VyToolManager() override;

    // All of them accept null for the controller.
    void addController(VyCanvasController *controller);
    void removeCanvasController(VyCanvasController *controller);
    /// Adds the actions of all tools of that canvas to the collection, for good.
    void registerTools(KActionCollection *actions, VyCanvasController *controller);
    void updateShapeControllerBase(VyShapeBasedDocumentBase *base, VyCanvasController *controller);

    VyToolBase *toolById(VyCanvasBase *canvas, const QString &id) const; ///< The tool of that canvas, or null.

public Q_SLOTS:
    /// Without a controller on the canvas that last had the focus.
    void switchToolRequested(const QString &id, VyCanvasController *controller = nullptr);

Q_SIGNALS:
    /// People work on this canvas of its window now. Null: the last canvas of some window is about to go.
    void changedCanvas(VyCanvasBase *canvas);

private:
    friend class VyToolRegistry;
    VyToolManager();
    void addMissingTools();
    void followFocus(const QWidget *widget);
    void introduce(VyCanvasController *controller);

    struct Private;
    std::unique_ptr<Private> d;
};
