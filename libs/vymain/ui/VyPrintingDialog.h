// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyPrintJob.h"

#include <functional>
#include <memory>

class QPainter;
class VyShape;
class VyShapeManager;

/**
 * Prints page by page, shapes on top, and shows how far it is.
 *
 * Called by a preview it paints on the preview's printer.
 */
class VYMAINUI_EXPORT VyPrintingDialog : public VyPrintJob
{
    Q_OBJECT
public:
    explicit VyPrintingDialog(QWidget *parent = nullptr);
    ~VyPrintingDialog() override;

    QPrinter &printer() override;

public Q_SLOTS:
    void startPrinting(RemovePolicy removePolicy = DoNotDelete) override;

protected:
    /// Sets size and orientation of the paper, before the printer begins the page.
    virtual void preparePaper(int page);
    /// Moves the painter to where the document's page begins; gives the part of the document on it.
    virtual QRectF preparePrintPage(int page) = 0;
    virtual void printPage(int page, QPainter &painter);
    virtual QList<VyShape *> pageShapes(int page);
    virtual void paintShapes(int page, QPainter &painter); ///< Each where it stands in the document.
    void paintShape(VyShape *shape, QPainter &painter); ///< In pixels of the printer.
    void paintPage(int page);

    QPainter &painter() const; ///< Valid while it prints.
    VyShapeManager *shapeManager() const;
    void setShapeManager(VyShapeManager *manager);

private:
    /// In the order in which they come out of the printer. There may be millions.
    struct Pages {
        int first, count, step;
        int at(int index) const { return first + index * step; }
    };
    Pages chosenPages() const;
    void paintPreview(Pages pages);
    void printWithProgress(const Pages &pages);
    void tellFailure(const QString &file); ///< Empty: on paper.
    bool printPages(const Pages &pages, const std::function<bool(int)> &goesOn);

    struct Private;
    std::unique_ptr<Private> d;
};
