// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyMainWindow.h"

#include "LoadingProgress.h"
#include "PartPlugin.h"
#include "SettingsFile.h"
#include "StartUpWidget.h"
#include "ViewPrinting.h"
#include "VyDockerManager.h"
#include "VyPart.h"
#include "VyView.h"
#include "WindowDocks.h"

#include <KActionCollection>
#include <KConfigGroup>
#include <KLocalizedString>
#include <KParts/GUIActivateEvent>
#include <KRecentFilesAction>
#include <KStandardAction>
#include <KToolBar>
#include <KXMLGUIFactory>
#include <QApplication>
#include <QChildEvent>
#include <QFileInfo>
#include <QPainter>
#include <QPointer>
#include <QRegularExpression>
#include <QTimer>
#include <QScreen>
#include <QStackedWidget>
#include <QStandardPaths>
#include <QStatusBar>
#include <QToolButton>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyDocument.h>

namespace
{
constexpr const char *recentFilesGroup = "RecentFiles";
constexpr const char *settingsGroup = "MainWindow";

// The cast leaves out main windows of other classes.
QList<VyMainWindow *> allWindows()
{
    QList<VyMainWindow *> windows;
    const auto members = KMainWindow::memberList();
    for (KMainWindow *member : members) {
        if (auto *window = qobject_cast<VyMainWindow *>(member))
            windows.append(window);
    }
    return windows;
}

/// The part that already has this file, however its path is written.
VyPart *partShowing(const QUrl &url)
{
    // Empty for a file that doesn't exist and for a URL that isn't local. Without the isEmpty()
    // test below, such a URL would match a document that has no file yet, whose path is empty as
    // well.
    const QString file = QFileInfo(url.toLocalFile()).canonicalFilePath();
    const auto windows = allWindows();
    for (const VyMainWindow *window : windows) {
        VyPart *part = window->activeView() ? window->activeView()->part() : nullptr;
        if (part && !file.isEmpty() && QFileInfo(part->url().toLocalFile()).canonicalFilePath() == file)
            return part;
    }
    return nullptr;
}

// Nothing but Yes leads to loading again; with another answer the open version stays. Unsaved
// changes mark the question as dangerous and add a warning to it.
bool isReloadWanted(const VyPart &part, QWidget *parent)
{
    VyAsk::Question question{VyAsk::YesNo};
    question.text = i18n("%1 has been changed by somebody else since you opened it. Do you want to load it again?", part.documentName());
    question.dangerous = part.document()->isModified();
    if (question.dangerous)
        question.text += ' ' + i18n("What you have changed yourself is lost then.");
    question.okText = i18n("Load Again");
    question.noText = i18n("Keep This Version");
    question.parent = parent;
    return VyAsk::ask(question).button == VyAsk::Yes;
}
}

// setPart() sets `view` and `part` together, and removeView() clears them together. Both are
// guarded pointers, which turn null when their object is deleted.
struct VyMainWindow::Private {
    explicit Private(const VyComponentData &component)
        : component(component)
        , settings(component.config()->name())
    {
    }

    VyComponentData component;
    SettingsFile settings; ///< In which the window keeps its layout, whenever that changes.
    QPointer<VyView> view;
    QPointer<VyPart> part;
    // Shows what setContent() was given last, such as a start page or the view.
    QStackedWidget *center = nullptr;
    WindowDocks *docks = nullptr;
    VyDockerManager *dockerManager = nullptr;
    KRecentFilesAction *recentFiles = nullptr;
    QAction *undo = nullptr;
    QAction *redo = nullptr;
    QList<QAction *> documentActions; // of no use without a document
    QList<QAction *> savingActions; // nor with one that can't be changed
};

// The actions have to be in the collection before createGUI() looks them up for menus and tool
// bars. updateCaption() comes at the end, as it disables those that need a document: a new window
// has neither part nor view until setPart() is called.
VyMainWindow::VyMainWindow(const VyComponentData &component)
    : d(new Private(component))
{
    setAttribute(Qt::WA_DeleteOnClose);
    setObjectName("MainWindow#"); // KDE numbers them
    setComponentName(component.aboutData().componentName(), component.aboutData().displayName());
    setWindowIcon(QApplication::windowIcon());

    // There from the start: dock widgets that meet no centre take its room, and never give it back.
    d->center = new QStackedWidget(this);
    setCentralWidget(d->center);
    d->docks = new WindowDocks(this);
    d->dockerManager = new VyDockerManager(this, d->docks);
    createActions();
    createEditActions();
    setStandardToolBarMenuEnabled(true);
    createStandardStatusBarAction();

    // All applications share one file; what a user changes in it is kept for each of them.
    setLocalXMLFile(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/kxmlgui5/" + componentName()
                    + "/vymain.rc");
    // After setLocalXMLFile(), because the user's changes are merged in while this file is read.
    setXMLFile(":/kxmlgui5/vymainui/vymain.rc");
    createGUI(nullptr);
    // Only after createGUI(), which puts the help actions into the collection.
    delete actionCollection()->action("help_contents"); // there is no handbook to open
    // Each side is limited by itself: with 1024 x 768 available, the window gets 922 x 691.
    resize(QSize(1100, 800).boundedTo(screen()->availableSize() * 0.9)); // until the user's own size is known
    // Only reads the layout. Saving it begins in setPart(), with the first view.
    applyMainWindowSettings(component.config()->group(settingsGroup));
    updateCaption();
}

VyMainWindow::~VyMainWindow()
{
    // Has to happen while `d` and the GUI factory still exist. The base classes would delete the
    // view as a child, but not a part that has lost its last view.
    removeView();
}

// ---- Actions

void VyMainWindow::createActions()
{
    KActionCollection *actions = actionCollection();
    KStandardAction::openNew(this, &VyMainWindow::newDocument, actions);
    KStandardAction::open(this, &VyMainWindow::askForDocument, actions);
    // Later: whoever closes the window while a file opens takes the menu along, which isn't done with the choice yet.
    const auto open = [this](const QUrl &url) { QTimer::singleShot(0, this, [this, url] { openDocument(url); }); };
    d->recentFiles = KStandardAction::openRecent(this, open, actions);
    loadRecentFiles();
    // The empty URL adds nothing; the call writes the emptied list and has the other windows read
    // it.
    connect(d->recentFiles, &KRecentFilesAction::recentListCleared, this, [this] { rememberFile(QUrl()); });
    KStandardAction::close(this, &VyMainWindow::close, actions);
    // Asks the windows one after the other, so that queryClose() can still stop it.
    KStandardAction::quit(qApp, &QApplication::closeAllWindows, actions);
    KStandardAction::keyBindings(guiFactory(), &KXMLGUIFactory::showConfigureShortcutsDialog, actions);
    KStandardAction::configureToolbars(this, &VyMainWindow::configureToolbars, actions);

    auto *newWindow = new QAction(QIcon::fromTheme("window-new"), i18n("New &Window"), this);
    actions->addAction("window_new", newWindow);
    connect(newWindow, &QAction::triggered, this, [this] {
        auto *window = new VyMainWindow(d->component);
        // The part gets one more view: both windows show the same document and share its undo
        // stack.
        window->setPart(d->part);
        window->show();
    });

    // These four use the part or the view without a check. They rely on updateCaption() to disable
    // their actions while there is no view.
    const auto save = [this] { d->part->saveDocument(); };
    const auto saveAs = [this] { d->part->saveDocumentAs(); };
    const auto print = [this] { printView(d->view); };
    const auto preview = [this] { previewView(d->view); };
    d->documentActions = {
        newWindow,
        KStandardAction::print(this, print, actions),
        KStandardAction::printPreview(this, preview, actions),
    };
    d->savingActions = {
        KStandardAction::save(this, save, actions),
        KStandardAction::saveAs(this, saveAs, actions),
    };
}

void VyMainWindow::createEditActions()
{
    // Takes undo or redo as a member pointer, so that both finish the editing under way before the
    // stack moves. There is a part whenever this runs, as updateUndoActions() enables the two
    // actions only for a stack that has such a step.
    const auto run = [this](void (VyUndoStack::*step)()) {
        d->part->document()->finishEditingHere();
        (d->part->document()->undoStack()->*step)();
    };
    d->undo = KStandardAction::undo(this, [run] { run(&VyUndoStack::undo); }, actionCollection());
    d->redo = KStandardAction::redo(this, [run] { run(&VyUndoStack::redo); }, actionCollection());
}

void VyMainWindow::updateUndoActions()
{
    // Null without a part, which disables both actions and leaves them their plain names.
    const VyUndoStack *stack = d->part ? d->part->document()->undoStack() : nullptr;
    const auto update = [](QAction *action, bool enabled, const QString &name, const QString &step) {
        action->setEnabled(enabled);
        action->setIconText(KLocalizedString::removeAcceleratorMarker(name)); // tool bars keep their width
        // An ampersand in the step would become an accelerator, so it is doubled: "Cut & Paste"
        // gives "&Undo: Cut && Paste".
        action->setText(enabled && !step.isEmpty() ? name + ": " + QString(step).replace('&', "&&") : name);
    };
    update(d->undo, stack && stack->canUndo(), i18n("&Undo"), stack ? stack->undoText() : QString());
    update(d->redo, stack && stack->canRedo(), i18n("Re&do"), stack ? stack->redoText() : QString());
}

// ---- Documents

void VyMainWindow::newDocument()
{
    // A start page is there to begin a document already, so it is used instead of opening another
    // one.
    if (auto *startPage = qobject_cast<StartUpWidget *>(d->center->currentWidget())) {
        startPage->beginEmpty();
        return;
    }
    std::unique_ptr<VyPart> part = createPart(d->component);
    if (!part)
        return;
    // Asked for only once there is a part, so that a failure leaves no empty window behind.
    VyMainWindow *window = freeWindow();
    part.release()->showStartUpWidget(window, true);
    window->show();
}

void VyMainWindow::askForDocument()
{
    VyAsk::Question question{VyAsk::OpenFile};
    question.caption = i18n("Open Document");
    question.parent = this;
    // Starts in the folder of the current document, if that has been saved somewhere.
    if (d->part && !d->part->url().isEmpty())
        question.preset = QFileInfo(d->part->url().toLocalFile()).path();
    const QString path = VyAsk::ask(question).text;
    if (!path.isEmpty())
        openDocument(QUrl::fromLocalFile(path));
}

/// This window, unless it shows something.
VyMainWindow *VyMainWindow::freeWindow()
{
    // The view decides: a window with just a start page counts as free.
    return d->view ? new VyMainWindow(d->component) : this;
}

bool VyMainWindow::openDocument(const QUrl &url)
{
    VyPart *part = partShowing(url);
    // Asks only if the document is open and its file has changed since.
    const bool isOutdated = part && part->isFileChanged() && isReloadWanted(*part, this);
    if (part && !isOutdated) {
        VyMainWindow *window = freeWindow();
        window->setPart(part);
        window->show();
        return true;
    }
    // Here `part` is either null or the outdated document, which the new one is to replace in its
    // windows.
    return open(url.isLocalFile() ? url.fileName() : url.toDisplayString(), [&](VyPart *opened) { return opened->openUrl(url); }, part);
}

bool VyMainWindow::openTemplate(const QUrl &file)
{
    return open(file.fileName(), [&](VyPart *part) { return part->openAsTemplate(file); });
}

bool VyMainWindow::openLostDocument(const QString &autosaved)
{
    return open(i18n("The unsaved document"), [&](VyPart *part) { return part->openLostDocument(autosaved); });
}

/// A part that fails to load holds half a document: each file gets a new one.
bool VyMainWindow::open(const QString &name, const std::function<bool(VyPart *)> &load, VyPart *former)
{
    const QPointer<VyPart> replaced = former; // its last window may be closed meanwhile
    // Owned here until it has loaded, so each early return below deletes it.
    std::unique_ptr<VyPart> part = createPart(d->component);
    if (!part)
        return false;
    QString reason;
    // The lambda refers to a local variable. A part that outlives this function must be
    // disconnected before the end, as happens below.
    connect(part.get(), &VyPart::canceled, this, [&reason](const QString &message) { reason = message; });
    bool loaded = false;
    {
        // Lives only in this block, so the progress is gone before an error message appears. A
        // load that was stopped counts as failed, whatever load() returned.
        LoadingProgress progress(this, part->document(), name);
        loaded = load(part.get());
        if (progress.isStopped())
            return false;
    }
    if (!loaded) {
        if (!reason.isEmpty()) // else the user has cancelled it
            VyAsk::tell(VyAsk::Error, i18n("%1 cannot be opened. %2", name, reason), this);
        return false;
    }
    part->disconnect(this);
    const QUrl url = part->url();
    // From now on the windows look after it: removeView() deletes a part that has no views left.
    VyPart *const opened = part.release();
    const auto windows = allWindows();
    for (VyMainWindow *window : windows) {
        // Windows without a document have a null part, which would equal a null `replaced`; hence
        // the first test. The pointer turns null in this loop when the last window lets go of the
        // former part.
        if (replaced && window->d->part == replaced)
            window->setPart(opened);
    }
    // The loop may have given the document to this window already; setPart() then returns at once.
    VyMainWindow *window = d->part == opened ? this : freeWindow();
    window->setPart(opened);
    if (!url.isEmpty()) // as after a template
        window->rememberFile(url); // its view has told how many there may be
    window->show();
    return true;
}

void VyMainWindow::setPart(VyPart *part)
{
    // Going on would remove the view and, if it was the last one, delete the very part that is to
    // be shown.
    if (part == d->part)
        return;
    // Without a parent the part isn't deleted along with another object, but by removeView() after
    // its last view.
    part->setParent(nullptr);
    // Before the assignments below, since it works on the old view and part.
    removeView();
    d->part = part;
    d->view = part->createView(this);
    d->docks->createRegistered();
    setContent(d->view);
    if (!autoSaveSettings())
        setAutoSaveSettings(d->settings.group(settingsGroup)); // not before: a start page would forget the rows of a view's tool bars
    // Merges the menus and tool bars of the view into those of the window; removeView() takes them
    // out again.
    guiFactory()->addClient(d->view);
    // Tells the view that it is active now. The counterpart with false is sent in removeView().
    KParts::GUIActivateEvent activation(true);
    QApplication::sendEvent(d->view, &activation);
    followDocument();
    d->view->setFocus();
}

void VyMainWindow::setContent(QWidget *widget)
{
    // Looked up before the new widget is added, as the first one in an empty stack becomes current
    // at once. deleteLater() lets the old widget finish if the call comes from one of its own
    // handlers.
    if (d->center->currentWidget())
        d->center->currentWidget()->deleteLater();
    d->center->setCurrentIndex(d->center->addWidget(widget));
}

/// The last view takes the part along, and goes before it.
void VyMainWindow::removeView()
{
    // The view hears of the deactivation, and the docks and the GUI factory let go of it, while it
    // still exists. The delete turns `d->view` null, so the window counts as free.
    if (d->view) {
        KParts::GUIActivateEvent deactivation(false);
        QApplication::sendEvent(d->view, &deactivation);
        d->docks->forgetCanvas();
        guiFactory()->removeClient(d->view);
        delete d->view;
    }
    if (d->part) {
        // The part may live on in another window. Its signals must not reach this one any more,
        // nor arrive twice if it is shown here again.
        d->part->disconnect(this);
        d->part->document()->disconnect(this);
        d->part->document()->undoStack()->disconnect(this);
        if (d->part->views().isEmpty())
            delete d->part;
    }
    // Needed when the part lives on, as the guarded pointer turns null by itself only if it was
    // deleted.
    d->part.clear();
}

VyView *VyMainWindow::activeView() const
{
    return d->view;
}

// Needs `d->part` to be set. removeView() cuts all these connections, so each setPart() makes them
// once.
void VyMainWindow::followDocument()
{
    VyDocument *document = d->part->document();
    connect(document, &VyDocument::modified, this, &VyMainWindow::updateCaption);
    connect(document, &VyDocument::statusMessage, this,
            [this](const QString &message, int timeout) { statusBar()->showMessage(message, timeout); });
    connect(document->undoStack(), &VyUndoStack::indexChanged, this, &VyMainWindow::updateUndoActions);
    connect(d->part, &VyPart::urlChanged, this, &VyMainWindow::updateCaption);
    connect(d->part, &VyPart::urlChanged, this, &VyMainWindow::rememberFile);
    // The signals tell only of changes, so the present state is shown by hand.
    updateCaption();
    updateUndoActions();
}

void VyMainWindow::updateCaption()
{
    for (QAction *action : qAsConst(d->documentActions))
        action->setEnabled(d->view);
    // The view is tested first: without one there may be no part to ask.
    for (QAction *action : qAsConst(d->savingActions))
        action->setEnabled(d->view && d->part->isReadWrite());
    if (!d->view) {
        setPlainCaption(d->component.aboutData().displayName());
        updateUndoActions();
        return;
    }
    setCaption(d->part->documentName(), d->part->document()->isModified());
}

bool VyMainWindow::queryClose()
{
    // Without a document, or with another view on it, nothing can be lost and the window just
    // closes. Only the last view has the part ask.
    return !d->part || d->part->views().size() > 1 || d->part->queryClose();
}

/// Styles have one black arrow for what a tool bar has no room for. It takes the colour of texts, or nobody would find it in a dark window.
static void showArrow(QToolBar *bar)
{
    // Qt's own object name for the button that shows what didn't fit.
    auto *const more = bar->findChild<QToolButton *>("qt_toolbar_ext_button");
    if (!more)
        return;
    QPixmap arrow = more->icon().pixmap(more->iconSize());
    if (arrow.isNull())
        return;
    QPainter painter(&arrow);
    // Keeps the shape of the arrow, its alpha channel, and replaces the colour alone.
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(arrow.rect(), bar->palette().buttonText());
    painter.end();
    more->setIcon(arrow);
}

void VyMainWindow::childEvent(QChildEvent *event)
{
    KParts::MainWindow::childEvent(event);
    // When a child is added it may not be fully constructed, and the cast to QToolBar could fail.
    // By the time it is polished, its type is known.
    auto *const bar = event->polished() ? qobject_cast<QToolBar *>(event->child()) : nullptr;
    if (!bar)
        return;
    showArrow(bar);
    connect(bar, &QToolBar::orientationChanged, this, [bar] { showArrow(bar); }); // it has got another arrow
}

// ---- Recent files

QList<QUrl> VyMainWindow::recentFiles() const
{
    return d->recentFiles->urls();
}

void VyMainWindow::setMaxRecentItems(int count)
{
    // A copy, taken before the list in the action is emptied.
    const QList<QUrl> files = recentFiles(); // the latest one first
    if (files.size() <= count)
        return d->recentFiles->setMaxItems(count);
    // The action can't drop some by itself: it crashes.
    d->recentFiles->loadEntries(d->component.config()->group("NoFiles"));
    d->recentFiles->setMaxItems(count);
    // addUrl() puts a file on top, so the oldest goes in first: from A, B, C with a count of 2, B
    // is added and then A, which gives A, B.
    for (int i = count - 1; i >= 0; --i)
        d->recentFiles->addUrl(files.at(i));
}

/// All of them: how many people want to see is only known when there is a document, and what isn't read here is gone when the list
/// is written.
void VyMainWindow::loadRecentFiles()
{
    const KConfigGroup group = d->component.config()->group(recentFilesGroup);
    // Has to come before loadEntries(), which reads no more than the maximum. The pattern counts
    // the File keys alone: with a maximum of 10, 14 stored files raise it to 14, while 3 leave it
    // at 10.
    d->recentFiles->setMaxItems(std::max(d->recentFiles->maxItems(), group.keyList().filter(QRegularExpression("^File\\d+$")).size()));
    d->recentFiles->loadEntries(group);
}

void VyMainWindow::rememberFile(const QUrl &url)
{
    // An empty URL means that the list is only to be stored, as after clearing it.
    if (!url.isEmpty())
        d->recentFiles->addUrl(url);
    KConfigGroup group = d->component.config()->group(recentFilesGroup);
    d->recentFiles->saveEntries(group);
    if (SettingsFile::hasRoom())
        group.sync();
    // The other windows have lists of their own and read the stored one again; this window is up
    // to date.
    const auto windows = allWindows();
    for (VyMainWindow *window : windows) {
        if (window != this)
            window->loadRecentFiles();
    }
}

// ---- Dock widgets

QDockWidget *VyMainWindow::createDockWidget(VyDockFactoryBase *factory)
{
    // WindowDocks makes the dock widgets and lists them; the window passes the calls on.
    return d->docks->create(factory);
}

QList<QDockWidget *> VyMainWindow::dockWidgets() const
{
    return d->docks->docks();
}

VyDockerManager *VyMainWindow::dockerManager() const
{
    // Belongs to this window, its QObject parent, and is deleted with it.
    return d->dockerManager;
}
