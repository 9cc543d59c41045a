// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vypageapp_export.h"

#include <VyMarkupShape.h>
#include <VyShapeContainer.h>

/**
 * A page, or the master of pages, whose shapes lie behind those of the pages.
 *
 * What is no shape (notes, forms, animations) stays as it was read, in its place.
 */
class VYPAGEAPP_EXPORT VyPAPage : public VyShapeContainer
{
public:
    VyPAPage();

    QString name() const;
    /// The page takes its size and whatever it does not set itself from its master, which must outlive it.
    void setMaster(VyPAPage *master);
    void setNumber(int number);
    int pageNumber() const override; ///< A master has that of the page that it was painted for.

    void paintComponent(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;
    void saveOdf(VyShapeSavingContext &context, const QList<VyShape *> &shapes) const; ///< With these alone.

private:
    void setPaperSize(const QSizeF &size);

    VyMarkupShape m_paper; // everything but the shapes
    QString m_name;
    bool m_isMaster = false;
    VyPAPage *m_master = nullptr;
    bool m_showsMasterShapes = true;
    int m_number = 0;
};
