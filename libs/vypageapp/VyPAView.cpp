// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPAView.h"

#include "PagePrintJob.h"
#include "VyPACanvas.h"
#include "VyPADocument.h"
#include "VyPAPage.h"
#include "VyPAViewMode.h"

#include <InsertMenu.h>
#include <KActionCollection>
#include <KLocalizedString>
#include <KStandardAction>
#include <QClipboard>
#include <QDialog>
#include <QDialogButtonBox>
#include <QGuiApplication>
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
#include <VyToolBase.h>
#include <VyToolManager.h>
#include <VyToolProxy.h>
#include <VyToolSelection.h>
#include <VyUndoStack.h>
#include <VyZoomAction.h>
#include <VyZoomController.h>
#include <VyZoomHandler.h>

namespace
{
// Shows one page of a document on a canvas and provides the actions for it. Changes of page end in
// setActivePage(), which brings the canvas, zoom, page label and page actions into line;
// showPage() ends any editing first. Changes of selection, tool contents or clipboard lead to
// selectionChanged(), which enables the edit actions. Next to the undo stack, followStep() keeps
// the page on which each step was taken, so that undo and redo can return to it.
constexpr const char *shapeTool = "InteractionTool";
}

struct VyPAView::Private {
    VyPADocument *document = nullptr;
    VyZoomHandler zoomHandler;
    // Declared after zoomHandler, whose address it is given, so it is destroyed first.
    std::unique_ptr<VyPACanvas> canvas;
    VyCanvasController *controller = nullptr;
    VyZoomController *zoomController = nullptr;
    VyPAViewMode *viewMode = nullptr;
    QLabel *pageLabel = nullptr;
    bool isReadWrite = true;

    // Entry 0 belongs to the step that moves the undo index from 0 to 1.
    QVector<VyPAPage *> pagesOfSteps; ///< On which each was taken; null if that was in another window.
    // The undo index after the last move that followStep() saw.
    int lastStep = 0;
};

VyPAView::VyPAView(VyPart *part, VyPADocument *document, QWidget *parent)
    : VyView(part, document, parent)
    , d(new Private)
{
    d->document = document;
    setComponentName(part->component().aboutData().componentName(), part->component().aboutData().displayName());
    // Has to come before createActions(), which uses the canvas and its tool proxy.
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
    connect(document, &VyPADocument::replaceActivePage, this, &VyPAView::replaceActivePage);
    // The stack may already have steps when a further window opens, so counting starts at its
    // present index.
    d->lastStep = document->undoStack()->index();
    connect(document->undoStack(), &VyUndoStack::indexChanged, this, &VyPAView::followStep);
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &VyPAView::selectionChanged);
    // Comes last because it needs the canvas, the page label and the actions.
    setActivePage(document->pages().value(0));
}

VyPAView::~VyPAView()
{
    // The controller is a child widget and is deleted after this body, so the tool manager lets go
    // of it while it still exists.
    VyToolManager::instance()->removeCanvasController(d->controller);
}

void VyPAView::createCanvas()
{
    d->canvas = std::make_unique<VyPACanvas>(d->document, &d->zoomHandler);
    d->controller = new VyCanvasControllerWidget(actionCollection(), this);
    d->zoomController = new VyZoomController(d->controller, &d->zoomHandler, actionCollection(), 0, this);
    d->viewMode = new VyPAViewMode(d->canvas.get(), d->document, this);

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

/// For whatever is selected, shapes or cells of a table.
void VyPAView::createEditActions()
{
    KActionCollection *actions = actionCollection();
    VyToolProxy *proxy = d->canvas->toolProxy();
    actions->addAction("edit_cut", KStandardAction::cut(proxy, &VyToolProxy::cut, nullptr));
    actions->addAction("edit_copy", KStandardAction::copy(proxy, &VyToolProxy::copy, nullptr));
    actions->addAction("edit_paste", KStandardAction::paste(proxy, &VyToolProxy::paste, nullptr));
    connect(proxy, &VyToolProxy::selectionChanged, this, &VyPAView::selectionChanged);

    QAction *remove = actions->addAction("edit_delete", this, [this] { d->canvas->toolProxy()->deleteSelection(); });
    remove->setText(i18n("&Delete"));
    remove->setIcon(QIcon::fromTheme("edit-delete"));
    actions->setDefaultShortcut(remove, Qt::Key_Delete);

    const auto selectAll = [this] {
        const VyToolBase *tool = d->canvas->toolProxy()->activeTool();
        if (QAction *own = tool ? tool->action("selectAll") : nullptr)
            return own->trigger(); // the cells of a table
        // The edit actions ask the active tool what is selected, so the tool for shapes must be
        // active before shapes are selected.
        VyToolManager::instance()->switchToolRequested(shapeTool, d->controller);
        const QList<VyShape *> shapes = d->canvas->shapeManager()->shapes();
        for (VyShape *shape : shapes) {
            // Locked shapes stay out, so deleting after selecting all leaves them alone.
            if (!d->document->isLocked(shape))
                d->canvas->shapeManager()->selection()->select(shape);
        }
    };
    actions->addAction("edit_select_all", KStandardAction::selectAll(this, selectAll, nullptr));
}

void VyPAView::createActions()
{
    createEditActions();
    KActionCollection *actions = actionCollection();
    const auto addStep = [&](const char *name, const QString &text, const char *icon, Qt::Key key, int pages) {
        // The number is captured by value, so each action keeps its own: -1 or 1.
        QAction *action = actions->addAction(name, this, [this, pages] { turnPages(pages); });
        action->setText(text);
        action->setIcon(QIcon::fromTheme(icon));
        actions->setDefaultShortcut(action, key);
    };
    addStep("go_previous", i18n("&Previous Page"), "go-previous", Qt::Key_PageUp, -1);
    addStep("go_next", i18n("&Next Page"), "go-next", Qt::Key_PageDown, 1);

    actions->addAction("insert", new InsertMenu(d->canvas.get(), this));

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
    // Without a page the zoom keeps the former size.
    if (page)
        d->zoomController->setDocumentSize(page->size());
    d->canvas->update();

    const QList<VyPAPage *> pages = d->document->pages();
    // A page that isn't in the list, or null, has index -1 and so number 0. An empty document
    // shows 0 of 0, with both page actions off.
    const int number = pages.indexOf(page) + 1;
    d->pageLabel->setText(i18n("Page %1 of %2", number, pages.size()));
    actionCollection()->action("go_previous")->setEnabled(number > 1);
    actionCollection()->action("go_next")->setEnabled(number < pages.size());
    selectionChanged();
}

void VyPAView::replaceActivePage(VyPAPage *page, VyPAPage *newPage)
{
    // The document sends this for each of its former pages, and just the view that shows the page
    // in question reacts.
    if (page == activePage())
        setActivePage(newPage);
}

void VyPAView::turnPages(int count)
{
    const QList<VyPAPage *> pages = d->document->pages();
    // Outside the list value() gives null and nothing happens: from the last of three pages, 2 + 1
    // is past the end.
    if (VyPAPage *page = pages.value(pages.indexOf(activePage()) + count))
        showPage(page);
}

void VyPAView::showPage(VyPAPage *page)
{
    // Ends editing while the former page is still shown, so that the input stays there.
    finishEditing();
    d->canvas->toolProxy()->leaveShapes(); // or what is typed next goes to the former page
    setActivePage(page);
}

/// Whoever takes back a step is to see what changes.
void VyPAView::followStep(int index)
{
    // The step concerned lies below the higher of the old and new index. Undoing from 3 to 2 and
    // redoing from 2 to 3 both give entry 2, the third step.
    const int step = std::max(index, std::exchange(d->lastStep, index)) - 1;
    // With several windows, the active one alone records its page or turns to another.
    const bool isInUse = d->document->documentPart()->views().size() == 1 || window()->isActiveWindow();
    if (!d->document->undoStack()->isMoving()) {
        // A new step replaces those that were undone. After going back from 5 to 3, a new one
        // makes the index 4: the fifth entry is dropped and the fourth overwritten below.
        d->pagesOfSteps.resize(index);
        if (index > 0)
            d->pagesOfSteps.last() = isInUse ? activePage() : nullptr;
        return;
    }
    // Null for steps from before this window opened or from another window. The search in pages()
    // below also rules out null and pages that are gone since the step was taken.
    VyPAPage *const page = d->pagesOfSteps.value(step);
    if (isInUse && page != activePage() && d->document->pages().contains(page))
        showPage(page);
}

// ---- Shapes

void VyPAView::selectionChanged()
{
    VyToolBase *tool = d->canvas->toolProxy()->activeTool();
    VyToolSelection *selection = tool ? tool->selection() : nullptr;
    // Without an active tool nothing counts as selected, so copying, cutting and deleting are off.
    const bool hasSelection = selection && selection->hasSelection();
    actionCollection()->action("edit_copy")->setEnabled(hasSelection);
    for (const char *name : {"edit_cut", "edit_delete"})
        actionCollection()->action(name)->setEnabled(d->isReadWrite && hasSelection);
    // Depends on the clipboard and the tool, not on a selection.
    actionCollection()->action("edit_paste")->setEnabled(d->isReadWrite && d->canvas->toolProxy()->canPaste());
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
    finishEditing(); // what is still being typed belongs on the paper
    // Callers get null if there is no page to print.
    return activePage() ? new PagePrintJob(d->document, d->canvas->shapeManager(), this) : nullptr;
}

void VyPAView::updateReadWrite(bool readWrite)
{
    // Stored first, because selectionChanged() reads it to set the edit actions. Inserting depends
    // on nothing else and is set here.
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
    // exec() runs an event loop in which the view, and with it the dialog, may be deleted. The
    // pointer is then null, and the delete at the end does nothing.
    const QPointer<QDialog> dialog = new QDialog(this);
    dialog->setWindowTitle(i18nc("@title:window", "Settings"));
    auto *author = new VyConfigAuthorPage;
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    auto *layout = new QVBoxLayout(dialog);
    layout->addWidget(author);
    layout->addWidget(buttons);
    // Connected before accept() and so called before it: the settings are applied while the dialog
    // is still open. Cancelling applies nothing.
    connect(buttons, &QDialogButtonBox::accepted, author, &VyConfigAuthorPage::apply);
    connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    dialog->exec();
    delete dialog;
}
