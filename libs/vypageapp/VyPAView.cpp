// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPAView.h"

#include "InsertMenu.h"
#include "PagePrintJob.h"
#include "ShapeClipboard.h"
#include "VyPACanvas.h"
#include "VyPADocument.h"
#include "VyPAPage.h"
#include "VyPAViewMode.h"

#include <KActionCollection>
#include <KLocalizedString>
#include <KStandardAction>
#include <QApplication>
#include <QClipboard>
#include <QDialog>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPointer>
#include <QStatusBar>
#include <QVBoxLayout>
#include <VyCanvasControllerWidget.h>
#include <VyComponentData.h>
#include <VyConfigAuthorPage.h>
#include <VyDockerManager.h>
#include <VyMainWindow.h>
#include <VyModeBoxFactory.h>
#include <VyPart.h>
#include <VySelection.h>
#include <VyShapeManager.h>
#include <VyShapePresenceCommand.h>
#include <VyToolBase.h>
#include <VyToolManager.h>
#include <VyToolProxy.h>
#include <VyZoomAction.h>
#include <VyZoomController.h>
#include <VyZoomHandler.h>

namespace
{
constexpr qreal stepOfNewShapes = 15; // four boxes in one place look like one
constexpr int stepsOfNewShapes = 8;
constexpr const char *shapeTool = "InteractionTool";
}

struct VyPAView::Private {
    VyPADocument *document = nullptr;
    VyZoomHandler zoomHandler;
    std::unique_ptr<VyPACanvas> canvas;
    VyCanvasController *controller = nullptr;
    VyZoomController *zoomController = nullptr;
    VyPAViewMode *viewMode = nullptr;
    QLabel *pageLabel = nullptr;
    int insertedShapes = 0;
    bool isReadWrite = true;
    bool hasShapeTool = true;
};

VyPAView::VyPAView(VyPart *part, VyPADocument *document, QWidget *parent)
    : VyView(part, document, parent)
    , d(new Private)
{
    d->document = document;
    setComponentName(part->component().aboutData().componentName(), part->component().aboutData().displayName());
    createCanvas();
    createActions();
    VyToolManager::instance()->addController(d->controller);
    VyToolManager::instance()->registerTools(actionCollection(), d->controller);
    VyToolManager::instance()->switchToolRequested(shapeTool, d->controller);
    if (mainWindow()) {
        VyModeBoxFactory modeBox(d->controller, part->component().aboutData().componentName(), i18n("Tools"));
        mainWindow()->createDockWidget(&modeBox);
        mainWindow()->dockerManager()->removeToolOptionsDocker(); // the box shows them, too
    }
    setFocusProxy(d->canvas.get());
    setActivePage(document->pages().value(0));
}

VyPAView::~VyPAView()
{
    VyToolManager::instance()->removeCanvasController(d->controller);
}

void VyPAView::createCanvas()
{
    d->canvas = std::make_unique<VyPACanvas>(d->document, &d->zoomHandler);
    d->controller = new VyCanvasControllerWidget(actionCollection(), this);
    d->zoomController = new VyZoomController(d->controller, &d->zoomHandler, actionCollection(), 0, this);
    d->viewMode = new VyPAViewMode(d->canvas.get(), this);

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(d->controller);
    d->controller->setCanvas(d->canvas.get());
    connect(d->zoomController, &VyZoomController::zoomChanged, d->canvas.get(), [this] { d->canvas->update(); });
    connect(d->controller, &VyCanvasController::moveDocumentOffset, d->canvas.get(), [this] { d->canvas->update(); });
    connect(d->canvas->shapeManager(), &VyShapeManager::selectionChanged, this, &VyPAView::selectionChanged);

    d->pageLabel = new QLabel;
    addStatusBarItem(d->pageLabel);
    addStatusBarItem(d->zoomController->zoomAction()->createWidget(statusBar()), 0, true);
}

/// They are asleep while another tool works, which may have the same keys for its own.
void VyPAView::createEditActions()
{
    KActionCollection *actions = actionCollection();
    const auto copy = [this] { ShapeClipboard::copy(*d->document, selectedShapes()); };
    const auto cut = [this, copy] {
        copy();
        d->canvas->toolProxy()->deleteSelection();
    };
    actions->addAction("edit_cut", KStandardAction::cut(this, cut, nullptr));
    actions->addAction("edit_copy", KStandardAction::copy(this, copy, nullptr));
    actions->addAction("edit_paste", KStandardAction::paste(this, [this] { pasteShapes(); }, nullptr));
    connect(d->canvas->toolProxy(), &VyToolProxy::toolChanged, this, [this](const QString &id) {
        d->hasShapeTool = id == shapeTool;
        selectionChanged();
    });
    connect(QApplication::clipboard(), &QClipboard::dataChanged, this, &VyPAView::selectionChanged);

    QAction *remove = actions->addAction("edit_delete", this, [this] { d->canvas->toolProxy()->deleteSelection(); });
    remove->setText(i18n("&Delete"));
    remove->setIcon(QIcon::fromTheme("edit-delete"));
    actions->setDefaultShortcut(remove, Qt::Key_Delete);
}

void VyPAView::createActions()
{
    createEditActions();
    KActionCollection *actions = actionCollection();
    const auto addStep = [&](const char *name, const QString &text, const char *icon, Qt::Key key, int pages) {
        QAction *action = actions->addAction(name, this, [this, pages] { turnPages(pages); });
        action->setText(text);
        action->setIcon(QIcon::fromTheme(icon));
        actions->setDefaultShortcut(action, key);
    };
    addStep("go_previous", i18n("&Previous Page"), "go-previous", Qt::Key_PageUp, -1);
    addStep("go_next", i18n("&Next Page"), "go-next", Qt::Key_PageDown, 1);

    auto *insert = new InsertMenu(d->document->resourceManager(), this);
    actions->addAction("insert", insert);
    connect(insert, &InsertMenu::shapeMade, this, &VyPAView::insertShape);

    actions->addAction("configure", KStandardAction::preferences(this, [this] { configure(); }, nullptr));
}

// ---- Pages

VyPAViewMode *VyPAView::viewMode() const
{
    return d->viewMode;
}

VyPAPage *VyPAView::activePage() const
{
    return d->canvas->page();
}

void VyPAView::setActivePage(VyPAPage *page)
{
    d->canvas->setPage(page);
    if (page)
        d->zoomController->setDocumentSize(page->size());
    d->canvas->update();
    d->insertedShapes = 0;

    const QList<VyPAPage *> pages = d->document->pages();
    const int number = pages.indexOf(page) + 1;
    d->pageLabel->setText(i18n("Page %1 of %2", number, pages.size()));
    actionCollection()->action("go_previous")->setEnabled(number > 1);
    actionCollection()->action("go_next")->setEnabled(number < pages.size());
    selectionChanged();
}

void VyPAView::replaceActivePage(VyPAPage *page, VyPAPage *newPage)
{
    if (page == activePage())
        setActivePage(newPage);
}

void VyPAView::turnPages(int count)
{
    finishEditing();
    const QList<VyPAPage *> pages = d->document->pages();
    if (VyPAPage *page = pages.value(pages.indexOf(activePage()) + count))
        setActivePage(page);
}

// ---- Shapes

void VyPAView::insertShape(VyShape *shape, const QString &name)
{
    if (!activePage()) {
        delete shape;
        return;
    }
    shape->setPosition(placeForNewShape(shape->size()));
    addShapes({shape}, i18nc("(qtundo-format)", "Insert %1", name));
}

void VyPAView::pasteShapes()
{
    if (!activePage())
        return;
    QList<VyShape *> shapes;
    for (auto &shape : ShapeClipboard::shapes(d->document->resourceManager()))
        shapes.append(shape.release());
    if (shapes.isEmpty())
        return;
    // Where they were, or beside those that are still there.
    const QList<VyShape *> present = activePage()->shapes();
    const auto isCovered = [&](const VyShape *shape) { return QLineF(shape->position(), shapes.first()->position()).length() < 1; };
    while (std::any_of(present.begin(), present.end(), isCovered)) {
        for (VyShape *shape : qAsConst(shapes))
            shape->setPosition(shape->position() + QPointF(stepOfNewShapes, stepOfNewShapes));
    }
    addShapes(shapes, i18nc("(qtundo-format)", "Paste Shapes"));
}

/// In one step; they are selected then.
void VyPAView::addShapes(const QList<VyShape *> &shapes, const QString &text)
{
    auto *command = new VyUndoCommand(text);
    for (VyShape *shape : shapes)
        new VyShapePresenceCommand(d->document, shape, true, command, activePage());
    d->document->addCommand(command);

    VyToolManager::instance()->switchToolRequested(shapeTool, d->controller);
    VySelection *selection = d->canvas->shapeManager()->selection();
    selection->deselectAll();
    for (VyShape *shape : shapes)
        selection->select(shape);
    d->canvas->setFocus();
}

QList<VyShape *> VyPAView::selectedShapes() const
{
    const VySelection *selection = d->canvas->shapeManager()->selection();
    QList<VyShape *> shapes = activePage() ? activePage()->shapes() : QList<VyShape *>();
    shapes.erase(std::remove_if(shapes.begin(), shapes.end(), [&](const VyShape *shape) { return !selection->isSelected(shape); }), shapes.end());
    return shapes;
}

/// In the middle of what people see, each a little further on.
QPointF VyPAView::placeForNewShape(const QSizeF &size)
{
    const QRectF page(QPointF(), activePage()->size());
    const QRectF seen = QRectF(d->canvas->viewToDocument(QPointF()),
                               d->canvas->viewToDocument(QPointF(d->canvas->width(), d->canvas->height())))
                            .intersected(page);
    const QPointF middle = seen.isEmpty() ? page.center() : seen.center();
    const qreal step = stepOfNewShapes * (d->insertedShapes++ % stepsOfNewShapes);
    return middle - QPointF(size.width() / 2, size.height() / 2) + QPointF(step, step);
}

void VyPAView::selectionChanged()
{
    const bool hasSelection = !d->canvas->shapeManager()->selection()->selectedShapes().isEmpty();
    actionCollection()->action("edit_delete")->setEnabled(d->isReadWrite && hasSelection);
    actionCollection()->action("edit_cut")->setEnabled(d->isReadWrite && hasSelection && d->hasShapeTool);
    actionCollection()->action("edit_copy")->setEnabled(hasSelection && d->hasShapeTool);
    actionCollection()->action("edit_paste")->setEnabled(d->isReadWrite && d->hasShapeTool && ShapeClipboard::hasShapes());
}

void VyPAView::finishEditing()
{
    if (VyToolBase *tool = d->canvas->toolProxy()->activeTool())
        tool->finishEditing();
}

// ---- What windows ask for

QWidget *VyPAView::canvas() const
{
    return d->canvas.get();
}

VyPrintJob *VyPAView::createPrintJob()
{
    return activePage() ? new PagePrintJob(d->document, d->canvas->shapeManager(), this) : nullptr;
}

void VyPAView::updateReadWrite(bool readWrite)
{
    d->isReadWrite = readWrite;
    actionCollection()->action("insert")->setEnabled(readWrite);
    selectionChanged();
}

VyZoomController *VyPAView::zoomController() const
{
    return d->zoomController;
}

void VyPAView::configure()
{
    const QPointer<QDialog> dialog = new QDialog(this);
    dialog->setWindowTitle(i18nc("@title:window", "Settings"));
    auto *author = new VyConfigAuthorPage;
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    auto *layout = new QVBoxLayout(dialog);
    layout->addWidget(author);
    layout->addWidget(buttons);
    connect(buttons, &QDialogButtonBox::accepted, author, &VyConfigAuthorPage::apply);
    connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    dialog->exec();
    delete dialog;
}
