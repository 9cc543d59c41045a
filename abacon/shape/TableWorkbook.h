// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Map.h>
#include <SheetAccessModel.h>
#include <VySharedContent.h>

class VyShape;

namespace Orvanta::Abacon
{
/// The workbook that all tables of a drawing share: its named styles, areas and database ranges stand beside the pages.
class TableWorkbook : public VySharedContent
{
    Q_OBJECT
public:
    /// Unless the document has one.
    static void addTo(VyDocumentResourceManager *documentResources);
    static Map *mapOf(const VyDocumentResourceManager *documentResources); ///< May be null.

    bool isInUse() const override;
    QString elementNamespace() const override;
    void loadOdf(const VyXmlElement &body) override;
    void saveOdfBeforePages(VyShapeSavingContext &context) const override;
    void saveOdfBehindPages(VyShapeSavingContext &context) const override;

private:
    explicit TableWorkbook(VyDocumentResourceManager *documentResources);
    void showCells(VyShape *shape);

    Map m_map;
    SheetAccessModel m_sheets{&m_map}; ///< for charts in the tables; those on the drawing's own pages know nothing of it
};
}
