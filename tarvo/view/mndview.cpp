// SPDX-License-Identifier: LGPL-2.0-or-later
#include "mndview.h"

#include "Factory.h"
#include "HtmlView.h"
#include "PlainText.h"
#include "PrintingDialog.h"
#include "Project.h"
#include "ReportDesignDialog.h"
#include "ScheduleManager.h"
#include "ViewListDocker.h"
#include "mndpart.h"
#include "mndviewlist.h"

#include <Desktop.h>
#include <KActionCollection>
#include <KConfigDialog>
#include <KHTMLPart>
#include <KLocalizedString>
#include <KStandardAction>
#include <KToggleAction>
#include <QActionGroup>
#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QSpinBox>
#include <QSplitter>
#include <QStackedWidget>
#include <QTimer>
#include <QVBoxLayout>
#include <VyComponentData.h>
#include <VyMainWindow.h>
#include <VyPluginLoader.h>

namespace Mondrel
{
namespace
{
// Milliseconds between construction and initiateViews. hideToolDocker is queued with a delay of 0,
// so it has its turn first.
constexpr int viewsDelay = 100; // ms

/// Needs as much room as the view that is seen, not as the largest of all.
class ViewStack : public QStackedWidget
{
public:
    // The minimum changes with the page, so the layout around the stack has to ask for it again at
    // each switch; otherwise it would keep the figure of the page before.
    ViewStack() { connect(this, &QStackedWidget::currentChanged, this, &QWidget::updateGeometry); }
    // With pages that need 300x200 and 900x700, the stack asks for 300x200 while the first is
    // shown. An empty stack returns an invalid size, which Qt takes as no minimum.
    QSize minimumSizeHint() const override { return currentWidget() ? currentWidget()->minimumSizeHint() : QSize(); }
};
}

// Builds the frame only: the selector, the scroll area with the stack, and the welcome page. The
// order matters: createSelector puts the list into m_splitter before the scroll area is added, so
// it stands at the left, and createWelcomeView needs the stack. The other views follow from the
// timer.
View::View(VyPart *part, Mondrel::Part *document, QWidget *parent)
    : VyView(part, document, parent)
    , m_splitter(new QSplitter(this))
    , m_tab(new ViewStack)
    , m_scheduleLabel(plainLabel())
    , m_scheduleActionGroup(new QActionGroup(this))
{
    document->registerView(this);
    const KAboutData &about = Factory::aboutData();
    setComponentName(about.componentName(), about.displayName());
    // The choice is made once, from the state of the part at construction; updateReadWrite doesn't
    // load the other description.
    setXMLFile(part->isReadWrite() ? QStringLiteral(":/kxmlgui5/tarvo/tarvo.rc") : QStringLiteral(":/kxmlgui5/tarvo/tarvo_readonly.rc"));

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_splitter);
    createActions();
    createSelector();
    auto *const room = new QScrollArea; // where a view needs more than a small screen has
    room->setFrameShape(QFrame::NoFrame);
    room->setFocusPolicy(Qt::NoFocus); // it follows the keyboard, which belongs to the views
    // The stack fills the area as long as there is room, and scrolls only when the area gets
    // smaller than the minimum that ViewStack reports for the current page.
    room->setWidgetResizable(true);
    room->setWidget(m_tab);
    m_splitter->addWidget(room);
    // The index is looked up because it depends on the selector: 1 if the list stands in the
    // splitter, 0 if a dock widget has taken it. Extra width goes to the views.
    m_splitter->setStretchFactor(m_splitter->indexOf(room), 1);
    createWelcomeView();
    createScriptMenu();
    addStatusBarItem(m_scheduleLabel, 0, true);

    m_scheduleActionGroup->setExclusive(true);
    // An action that isn't in the map yields a null manager, which slotViewSchedule then receives.
    connect(m_scheduleActionGroup, &QActionGroup::triggered, this, [this](QAction *action) { slotViewSchedule(m_scheduleActions.value(action)); });
    connectProject();
    updateScheduleActions();

    // Both timers have this view as their context, so neither fires if it is destroyed before they
    // are due.
    QTimer::singleShot(0, this, &View::hideToolDocker);
    QTimer::singleShot(viewsDelay, this, &View::initiateViews);
}

View::~View()
{
    getPart()->viewCloses(*this);
    // The stack is a child and is destroyed only in the base class destructor, where losing its
    // pages can still emit currentChanged. By then the members of this class are gone, so its
    // slots must not be reached.
    m_tab->disconnect(this);
    // The pointer is a QPointer: if the window has already destroyed the list together with its
    // dock widget, it is null and the delete does nothing.
    delete m_viewlist; // it may stand in the window
}

void View::createActions()
{
    const struct
    {
        // The key under which the XML description of the menus refers to the action; renaming it
        // here alone would drop the entry from them.
        const char *name;
        QString text;
        const char *icon;
        // This type selects the overload without parameters where a slot has several, as
        // slotDeleteTask, slotOpenNode and slotModifyRelation do.
        void (View::*run)();
    } actions[] = {
        {"file_createtemplate", i18n("&Create Template From Document..."), "", &View::slotCreateTemplate},
        {"project_edit", i18n("Edit Main Project..."), "view-time-schedule-edit", &View::slotProjectEdit},
        {"project_worktime", i18n("Define Estimate Conversions..."), "configure", &View::slotProjectWorktime},
        {"tools_define_wbs", i18n("Define WBS Pattern..."), "configure", &View::slotDefineWBS},
        {"insert_file", i18n("Insert Project File..."), "document-import", &View::slotInsertFile},
        {"configure", i18n("Configure Tarvo..."), "configure", &View::slotConfigure},
        {"config_currency", i18n("Define Currency..."), "configure", &View::slotCurrencyConfig},
        {"reportdesigner_open_file", i18n("Open Report Definition File..."), "document-open", &View::slotOpenReportFile},
        {"tarvo_introduction", i18n("Introduction to Tarvo"), "dialog-information", &View::slotIntroduction},
        {"node_properties", i18n("Edit..."), "document-edit", &View::slotOpenNode},
        {"task_progress", i18n("Progress..."), "document-edit", &View::slotTaskProgress},
        {"delete_task", i18n("Delete Task"), "edit-delete", &View::slotDeleteTask},
        {"task_description", i18n("Description..."), "document-edit", &View::slotTaskDescription},
        {"indent_task", i18n("Indent Task"), "format-indent-more", &View::slotIndentTask},
        {"unindent_task", i18n("Unindent Task"), "format-indent-less", &View::slotUnindentTask},
        {"move_task_up", i18n("Move Task Up"), "arrow-up", &View::slotMoveTaskUp},
        {"move_task_down", i18n("Move Task Down"), "arrow-down", &View::slotMoveTaskDown},
        {"edit_resource", i18n("Edit Resource..."), "document-edit", &View::slotEditResource},
        {"edit_dependency", i18n("Edit Dependency..."), "document-edit", &View::slotModifyRelation},
        {"delete_dependency", i18n("Delete Dependency"), "edit-delete", &View::slotDeleteRelation},
    };
    KActionCollection *collection = actionCollection();
    for (const auto &entry : actions) {
        auto *action = new QAction(QIcon::fromTheme(QLatin1String(entry.icon)), entry.text, this);
        collection->addAction(QLatin1String(entry.name), action);
        connect(action, &QAction::triggered, this, entry.run);
    }
    // These four are connected by the text of their signature, so the slots must stay declared
    // under Q_SLOTS. A renamed one would fail at run time, not when compiling.
    collection->addAction(KStandardAction::Cut, QStringLiteral("edit_cut"), this, SLOT(slotEditCut()));
    collection->addAction(KStandardAction::Copy, QStringLiteral("edit_copy"), this, SLOT(slotEditCopy()));
    collection->addAction(KStandardAction::Paste, QStringLiteral("edit_paste"), this, SLOT(slotEditPaste()));
    collection->addAction(KStandardAction::Redisplay, QStringLiteral("view_refresh"), this, SLOT(slotRefreshView()));
}

/// In a dock widget, or without a window at the left of the views.
void View::createSelector()
{
    // A widget created with a splitter as its parent is inserted into it at once, so the list has
    // a place even if no dock widget is made below.
    m_viewlist = new ViewListWidget(getPart(), m_splitter);
    connect(m_viewlist, &ViewListWidget::selectionChanged, this, &View::slotSelectionChanged);
    connect(m_viewlist, &ViewListWidget::updateViewInfo, this, &View::slotUpdateViewInfo);
    connect(m_viewlist, &ViewListWidget::createView, this, &View::slotCreateView);

    auto *show = new KToggleAction(i18n("Show Selector"), this);
    actionCollection()->addAction(QStringLiteral("view_show_selector"), show);
    show->setChecked(true);
    QWidget *selector = m_viewlist;
    if (mainWindow()) {
        ViewListDockerFactory factory;
        // If the cast fails, the list remains in the splitter and the action shows and hides the
        // list itself instead of a dock widget.
        if (auto *docker = qobject_cast<ViewListDocker *>(mainWindow()->createDockWidget(&factory))) {
            docker->setView(this);
            selector = docker;
            show->setChecked(!docker->isHidden());
            // Keeps the check mark right when the dock widget is closed by its own button.
            // setChecked doesn't emit triggered, so this can't run in a circle with the connection
            // below.
            connect(docker->toggleViewAction(), &QAction::toggled, show, &QAction::setChecked);
        }
        // Lets eventFilter see the window's close event before the window does.
        mainWindow()->installEventFilter(this);
    }
    connect(show, &QAction::triggered, selector, &QWidget::setVisible); // not toggled: a minimized window hides its dock widgets, too
}

/// The planner runs without it, too.
void View::createScriptMenu()
{
    const KPluginMetaData plugin(QStringLiteral("krossmoduletarvo"));
    // The cast goes from QObject across to a class that isn't derived from it, which qobject_cast
    // can't do. Where no plugin was created, the result is null and nothing is inserted.
    if (auto *scripts = dynamic_cast<KXMLGUIClient *>(VyPluginLoader::instance()->create<QObject>(plugin, this)))
        insertChildClient(scripts);
}

Mondrel::Part *View::getPart() const
{
    // The cast needs no check because the constructor accepts no other kind of document.
    return static_cast<Mondrel::Part *>(document());
}

Project &View::getProject() const
{
    return getPart()->getProject();
}

ViewListWidget *View::viewList() const
{
    return m_viewlist;
}

void View::setProject(Project *project)
{
    // Pages are direct children of the stack. A view nested inside another isn't reached from
    // here.
    const QList<ViewBase *> views = m_tab->findChildren<ViewBase *>(QString(), Qt::FindDirectChildrenOnly);
    for (ViewBase *view : views)
        view->setProject(project);
    connectProject();
    updateScheduleActions();
}

QWidget *View::canvas() const
{
    return m_tab->currentWidget();
}

void View::updateReadWrite(bool readWrite)
{
    m_readWrite = readWrite;
    m_viewlist->setReadWrite(readWrite);
}

namespace
{
// Judges by the buttons: an enabled OK, or Apply in a settings dialog, counts as something to
// lose. Dialogs of other kinds never hold up the closing.
bool holdsChanges(const QDialog *dialog)
{
    if (const auto *design = qobject_cast<const ReportDesignDialog *>(dialog))
        return design->isModified(); // it can always be accepted
    if (const auto *own = qobject_cast<const KDialog *>(dialog))
        return own->isButtonEnabled(KDialog::Ok);
    const auto *settings = qobject_cast<const KConfigDialog *>(dialog);
    return settings && settings->button(QDialogButtonBox::Apply)->isEnabled();
}
}

/// Dialogs stand beside the window: closing it would lose what is typed in them.
bool View::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::Close && object == mainWindow()) {
        // The search goes through all levels below the window. The first dialog with changes is
        // brought to the front and ends the loop; a further one is found at the next attempt to
        // close.
        const QList<QDialog *> dialogs = mainWindow()->findChildren<QDialog *>();
        for (QDialog *dialog : dialogs) {
            if (dialog->isVisible() && holdsChanges(dialog)) {
                dialog->raise();
                dialog->activateWindow();
                // Returning true only keeps the event from the window. A close event starts out
                // accepted, so without ignore() Qt would close the window all the same.
                event->ignore();
                return true;
            }
        }
    }
    return VyView::eventFilter(object, event);
}

// ---- The view that is shown

ViewBase *View::currentView() const
{
    // Null while the stack is empty or its page isn't a ViewBase, hence the test in each caller.
    return qobject_cast<ViewBase *>(m_tab->currentWidget());
}

void View::slotEditCut()
{
    if (ViewBase *view = currentView())
        view->slotEditCut();
}

void View::slotEditCopy()
{
    if (ViewBase *view = currentView())
        view->slotEditCopy();
}

void View::slotEditPaste()
{
    if (ViewBase *view = currentView())
        view->slotEditPaste();
}

void View::slotRefreshView()
{
    if (ViewBase *view = currentView())
        view->slotRefreshView();
}

VyPageLayout View::pageLayout() const
{
    const ViewBase *view = currentView();
    return view ? view->pageLayout() : VyPageLayout();
}

VyPrintJob *View::createPrintJob()
{
    ViewBase *view = currentView();
    VyPrintJob *const job = view ? view->createPrintJob() : nullptr;
    const ViewListItem *item = view ? m_viewlist->findItem(view) : nullptr;
    // A null job passes through the cast as null, so a missing view, a job of another kind or a
    // view without an entry in the list just leaves the name unset.
    if (auto *pages = qobject_cast<PrintingDialog *>(job); pages && item)
        pages->setViewName(item->text(0));
    return job;
}

QDialog *View::createPrintDialog(VyPrintJob *job, QWidget *parent)
{
    if (!qobject_cast<VyPrintingDialog *>(job))
        return nullptr;
    QDialog *dialog = VyView::createPrintDialog(job, parent);
    if (auto *pages = qobject_cast<PrintingDialog *>(job)) {
        auto *count = new QLabel;
        // Both ends count: pages 2 to 4 give 4 - 2 + 1 = 3 sheets. Pointers are captured by value
        // since the function has returned when the signal comes.
        const auto tellCount = [pages, count] { count->setText(i18np("This prints one sheet.", "This prints %1 sheets.", pages->lastPage() - pages->firstPage() + 1)); };
        tellCount();
        // With two items in the layout the label goes in at index 1, before the last one.
        if (auto *layout = qobject_cast<QVBoxLayout *>(dialog->layout()))
            layout->insertWidget(layout->count() - 1, count); // above the buttons
        connect(pages, &PrintingDialog::changed, count, tellCount);
        // The dialog is the context, so the connection ends with it even if the job lives on.
        connect(pages, &PrintingDialog::changed, dialog, [pages, dialog] {
            auto *from = dialog->findChild<QSpinBox *>(QStringLiteral("from"));
            auto *to = dialog->findChild<QSpinBox *>(QStringLiteral("to"));
            if (!from || !to)
                return;
            // The range has to come first because setValue clamps to it. Each change selects all
            // pages again: if 1 to 5 becomes 1 to 3, the boxes show 1 and 3, whatever was entered
            // before.
            from->setRange(pages->firstPage(), pages->lastPage());
            from->setValue(from->minimum());
            to->setRange(pages->firstPage(), pages->lastPage());
            to->setValue(to->maximum());
        });
    }
    return dialog;
}

// ---- Welcome

void View::createWelcomeView()
{
    m_welcome = new HtmlView(part(), getPart(), m_tab);
    KHTMLPart *html = m_welcome->htmlPart();
    html->setJScriptEnabled(false);
    html->setJavaEnabled(false);
    html->setMetaRefreshEnabled(false);
    html->setPluginsEnabled(false);
    connect(m_welcome, &HtmlView::openUrlRequest, this, &View::slotOpenUrlRequest);
    // The first page added to an empty stack becomes the current one, so this is what the window
    // shows until another is chosen.
    m_tab->addWidget(m_welcome);
    // The start page takes the same path as a link that is followed.
    slotOpenUrlRequest(m_welcome, QUrl(QStringLiteral("about:tarvo/main")));
}

void View::slotOpenUrlRequest(HtmlView *view, const QUrl &url)
{
    // Pages of the program itself are drawn in the view that asked, which need not be m_welcome;
    // any other address is handed to the desktop.
    if (url.toString().startsWith(QLatin1String("about:tarvo")))
        getPart()->aboutPage().showPage(*view->htmlPart(), url);
    else
        Desktop::open(url, window());
}

void View::slotIntroduction()
{
    m_tab->setCurrentWidget(m_welcome);
    m_welcome->setFocus(); // to read on and follow its links by keyboard
}
}
