// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vypageapp_export.h"

#include <QObject>

class VyPACanvas;
class VyShape;

/// How a view follows its document: the canvas shows the shapes of its page as they come and go.
class VYPAGEAPP_EXPORT VyPAViewMode : public QObject
{
    Q_OBJECT
public:
    VyPAViewMode(VyPACanvas *canvas, QObject *parent);

public Q_SLOTS:
    void addShape(VyShape *shape);
    void removeShape(VyShape *shape);

private:
    VyPACanvas *m_canvas;
    bool m_isUpdatePending = false;
};
