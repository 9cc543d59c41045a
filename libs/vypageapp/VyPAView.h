// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vypageapp_export.h"

#include <memory>
#include <VyView.h>

class VyPACanvas;
class VyPADocument;
class VyPAPage;
class VyPAViewMode;

/**
 * Shows one page of a document at a time.
 *
 * Its actions, for the GUI file of the view that is made of it: "edit_cut", "edit_copy",
 * "edit_paste", "edit_delete", "go_previous", "go_next", "insert" (a menu) and "configure".
 */
class VYPAGEAPP_EXPORT VyPAView : public VyView
{
    Q_OBJECT
public:
    VyPAView(VyPart *part, VyPADocument *document, QWidget *parent);
    ~VyPAView() override;

    VyPAViewMode *viewMode() const;
    VyPAPage *activePage() const; ///< Null as long as there is none.
    void setActivePage(VyPAPage *page);
    void finishEditing();

    QWidget *canvas() const override;
    VyPrintJob *createPrintJob() override;
    void updateReadWrite(bool readWrite) override;
    VyZoomController *zoomController() const override;

public Q_SLOTS:
    void replaceActivePage(VyPAPage *page, VyPAPage *newPage);

protected:
    virtual void selectionChanged();

private:
    void createCanvas();
    void createActions();
    void createEditActions();
    void turnPages(int count);
    void showPage(VyPAPage *page);
    void followStep(int index);
    void configure();

    struct Private;
    std::unique_ptr<Private> d;
};
