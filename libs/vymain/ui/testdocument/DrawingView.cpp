// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingView.h"

#include "DrawingCanvas.h"
#include "DrawingDocument.h"

#include <KActionCollection>
#include <KLocalizedString>
#include <QAction>
#include <QPrinter>
#include <QStatusBar>
#include <QVBoxLayout>
#include <VyCanvasControllerWidget.h>
#include <VyComponentData.h>
#include <VyMainWindow.h>
#include <VyModeBoxFactory.h>
#include <VyPart.h>
#include <VyPrintingDialog.h>
#include <VyShapeManager.h>
#include <VyToolManager.h>
#include <VyToolProxy.h>
#include <VyZoomAction.h>
#include <VyZoomController.h>

namespace
{
// Shows a drawing in a canvas that can be scrolled and zoomed, and connects it with actions, tools
// and printing. The zoom handler is shared: the zoom controller gets it to work on, the canvas
// converts with it, and zoomChanged leads to a repaint. The canvas controller is added to the tool
// manager when the view is built and removed in its destructor. A print job uses the shape manager
// of the canvas and takes the shapes from the document.
class DrawingPrintJob : public VyPrintingDialog
{
public:
    DrawingPrintJob(DrawingDocument *document, VyShapeManager *shapes, QWidget *parent)
        : VyPrintingDialog(parent)
        , m_document(document)
    {
        setShapeManager(shapes);
        // Makes the page rectangle cover the whole paper instead of the part within the margins.
        printer().setFullPage(true);
    }
    // First and last page are the same number, so one page is printed and the page arguments below
    // can be ignored.
    int firstPage() const override { return 1; }
    int lastPage() const override { return 1; }

protected:
    QRectF preparePrintPage(int) override { return printer().pageRect(); }
    QList<VyShape *> pageShapes(int) override { return m_document->shapes(); }

private:
    DrawingDocument *m_document;
};
}

DrawingView::DrawingView(VyPart *part, DrawingDocument *document, QWidget *parent)
    : VyView(part, document, parent)
    , m_document(document)
    , m_canvas(new DrawingCanvas(document, &m_zoomHandler))
    , m_controller(new VyCanvasControllerWidget(actionCollection(), this))
    , m_zoomController(new VyZoomController(m_controller, &m_zoomHandler, actionCollection(), 0, this))
{
    setComponentName(part->component().aboutData().componentName(), part->component().aboutData().displayName());
    // The path begins with a colon, so the file comes from the resources built into the program.
    setXMLFile(":/kxmlgui5/testdocument/drawing.rc");

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_controller);
    m_controller->setCanvas(m_canvas.get());
    m_zoomController->setDocumentSize(DrawingDocument::pageSize());
    // The canvas is the context of the connection, which therefore ends with it, and the function
    // never meets a deleted canvas.
    connect(m_zoomController, &VyZoomController::zoomChanged, m_canvas.get(), [this] { m_canvas->update(); });
    // Scrolling changes where the page begins, so everything has to be painted anew.
    connect(m_controller, &VyCanvasController::moveDocumentOffset, m_canvas.get(), [this] { m_canvas->update(); });
    addStatusBarItem(m_zoomController->zoomAction()->createWidget(statusBar()), 0, true);

    QAction *remove = actionCollection()->addAction("edit_delete", this, [this] { m_canvas->toolProxy()->deleteSelection(); });
    remove->setText(i18n("&Delete"));
    remove->setIcon(QIcon::fromTheme("edit-delete"));
    // Set as a default, so that people can choose another shortcut and still return to this one.
    actionCollection()->setDefaultShortcut(remove, Qt::Key_Delete);

    // The controller is added first, since the next two calls refer to it. The last one makes the
    // interaction tool the active one.
    VyToolManager::instance()->addController(m_controller);
    VyToolManager::instance()->registerTools(actionCollection(), m_controller);
    VyToolManager::instance()->switchToolRequested("InteractionTool", m_controller);
    // A view can be without a main window, and then there is no place to dock the tools.
    if (mainWindow()) {
        VyModeBoxFactory modeBox(m_controller, part->component().aboutData().componentName(), i18n("Tools"));
        mainWindow()->createDockWidget(&modeBox);
    }
    // Keys are handled by the canvas, so the focus given to the view goes on to it.
    setFocusProxy(m_canvas.get());
}

DrawingView::~DrawingView()
{
    // The controller is a child of the view and still exists here; children are deleted later, by
    // the destructor of QWidget.
    VyToolManager::instance()->removeCanvasController(m_controller);
}

QWidget *DrawingView::canvas() const
{
    return m_canvas.get();
}

VyPrintJob *DrawingView::createPrintJob()
{
    return new DrawingPrintJob(m_document, m_canvas->shapeManager(), this);
}

void DrawingView::updateReadWrite(bool readWrite)
{
    // Finds the action by the name the constructor gave it, so both names have to agree.
    actionCollection()->action("edit_delete")->setEnabled(readWrite);
}

VyZoomController *DrawingView::zoomController() const
{
    return m_zoomController;
}
