// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vypageapp_export.h"

#include <QObject>

class PageCanvas;
class VyPADocument;
class VyShape;

/// How a canvas follows its document: it shows the shapes of its page as they come and go.
class VYPAGEAPP_EXPORT VyPAViewMode : public QObject
{
    Q_OBJECT
public:
    VyPAViewMode(PageCanvas *canvas, VyPADocument *document, QObject *parent);

public Q_SLOTS:
    void addShape(VyShape *shape);
    void removeShape(VyShape *shape);

private:
    PageCanvas *m_canvas;
    bool m_isUpdatePending = false;
};
