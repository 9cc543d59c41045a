// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyPAPage.h"

#include <memory>
#include <VyCanvasBase.h>

class QPainter;
class VyPADocument;

/// What all canvases have in common that show one page.
class VYPAGEAPP_EXPORT PageCanvas : public VyCanvasBase
{
public:
    ~PageCanvas() override;

    VyPAPage *page() const override; ///< May be null.
    void setPage(VyPAPage *page);
    void updateShapes(); ///< After shapes have come or gone.

    void gridSize(qreal *horizontal, qreal *vertical) const override;
    bool snapToGrid() const override;
    void addCommand(VyUndoCommand *command) override;
    VyShapeManager *shapeManager() const override;
    VyToolProxy *toolProxy() const override;
    const VyViewConverter *viewConverter() const override;
    VyUnit unit() const override;
    void updateInputMethodInfo() override;

protected:
    PageCanvas(VyPADocument *document, const VyViewConverter *converter);
    /// Where the painter stands.
    void paintPage(QPainter &painter);

private:
    VyPADocument *m_document;
    const VyViewConverter *m_converter;
    VyPAPage *m_page = nullptr;
    std::unique_ptr<VyShapeManager> m_shapeManager;
    std::unique_ptr<VyToolProxy> m_toolProxy;
};
