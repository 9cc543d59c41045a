// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyToolBase.h"

class VyInteractionStrategy;

/// A tool whose drags are strategies: made by the press, turned into one command by the release.
class PELLETUI_EXPORT VyInteractionTool : public VyToolBase
{
    Q_OBJECT
public:
    explicit VyInteractionTool(VyCanvasBase *canvas);
    ~VyInteractionTool() override;

    void paint(QPainter &painter, const VyViewConverter &converter) override;
    void mousePressEvent(VyPointerEvent *event) override;
    void mouseMoveEvent(VyPointerEvent *event) override;
    void mouseReleaseEvent(VyPointerEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

public Q_SLOTS:
    void activate(ToolActivation activation, const QSet<VyShape *> &shapes) override;
    void deactivate() override;

protected:
    virtual VyInteractionStrategy *createStrategy(VyPointerEvent *event) = 0; ///< Null if nothing begins here.
    VyInteractionStrategy *currentStrategy() const;
    void cancelCurrentStrategy();

private:
    std::shared_ptr<VyInteractionStrategy> m_strategy; // also kept by whoever is in the middle of it
};
