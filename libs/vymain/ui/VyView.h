// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <KParts/PartBase>
#include <memory>
#include <QWidget>
#include <VyPageLayout.h>

class QDialog;
class QDomElement;
class QStatusBar;
class VyDocument;
class VyMainWindow;
class VyPart;
class VyPrintJob;
class VyZoomController;

namespace KParts
{
class GUIActivateEvent;
}

/**
 * One way to see and change a document, with menus and tool bars of its own.
 *
 * It stands in a window or in another view; window and status bar may be missing.
 */
class VYMAINUI_EXPORT VyView : public QWidget, public KParts::PartBase
{
    Q_OBJECT
public:
    VyView(VyPart *part, VyDocument *document, QWidget *parent = nullptr);
    ~VyView() override;

    /// Room around the canvas, in pixels, in which the pointer does not scroll.
    virtual int leftBorder() const;
    virtual int rightBorder() const;
    virtual int topBorder() const;
    virtual int bottomBorder() const;

    virtual QWidget *canvas() const; ///< May be null.
    virtual VyPrintJob *createPrintJob(); ///< Null: nothing can be printed.
    virtual VyPageLayout pageLayout() const;
    /// A print dialog whose spin boxes for the pages are named "from" and "to".
    virtual QDialog *createPrintDialog(VyPrintJob *job, QWidget *parent);
    virtual void updateReadWrite(bool readWrite) = 0;
    virtual VyZoomController *zoomController() const; ///< May be null.
    virtual void guiActivateEvent(KParts::GUIActivateEvent *event);
    virtual bool loadContext();
    virtual void saveContext(QDomElement &context) const;

    VyDocument *document() const;
    VyPart *part() const;
    VyMainWindow *mainWindow() const; ///< May be null.
    QStatusBar *statusBar() const; ///< May be null.

    /// Shown as long as the view is active; the view owns it.
    void addStatusBarItem(QWidget *widget, int stretch = 0, bool permanent = false);

    /// From now on `autoScroll` says how far to scroll while the pointer is outside the canvas.
    void enableAutoScroll();
    void disableAutoScroll();

Q_SIGNALS:
    void autoScroll(const QPoint &distance);
    void invalidated(); ///< The view is dying.

protected:
    void customEvent(QEvent *event) override;

private:
    void showStatusBarItem(QWidget *widget, int stretch, bool permanent, bool shown);
    void scrollTowardsPointer();

    struct Private;
    std::unique_ptr<Private> d;
};
