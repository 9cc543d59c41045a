// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <functional>
#include <KActionMenu>

class VyCanvasBase;
class VyDocumentResourceManager;
class VyShape;

/// All that can be put on a canvas: what the factories make, and the shapes of the collections that people have.
class PELLETUI_EXPORT InsertMenu : public KActionMenu
{
    Q_OBJECT
public:
    /// `without` names factories whose shapes make no sense there.
    InsertMenu(VyCanvasBase *canvas, QObject *parent, const QStringList &without = {});

private:
    using Make = std::function<VyShape *(VyDocumentResourceManager *)>;
    void addFactories(const QStringList &without);
    void addCollection(const QString &file);
    QAction *addShape(const QIcon &icon, const QString &name, const Make &make);

    VyCanvasBase *m_canvas;
};
