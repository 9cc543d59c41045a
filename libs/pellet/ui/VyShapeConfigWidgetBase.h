// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <QWidget>

class VyCanvasResourceManager;
class VyShape;
class VyUndoCommand;
class VyUnit;

/// A page that sets up shapes of one kind.
class PELLETUI_EXPORT VyShapeConfigWidgetBase : public QWidget
{
    Q_OBJECT
public:
    explicit VyShapeConfigWidgetBase(QWidget *parent = nullptr);

    virtual void loadFromShape(VyShape *shape) = 0;
    virtual void applyToShape() = 0;
    virtual void setUnit(const VyUnit &unit);
    virtual bool shownOnShapeCreation(); ///< False here.
    virtual bool showOnShapeSelect(); ///< False here.
    virtual VyUndoCommand *createCommand(); ///< Null here.

    /// Set before the page is first shown.
    VyCanvasResourceManager *canvasResourceManager() const;
    void setCanvasResourceManager(VyCanvasResourceManager *manager);

private:
    VyCanvasResourceManager *m_canvasResourceManager = nullptr;
};
