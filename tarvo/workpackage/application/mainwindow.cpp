// SPDX-License-Identifier: LGPL-2.0-or-later
#include "mainwindow.h"

#include "WorkFactory.h"
#include "part.h"
#include "tarvoworkDbg.h"
#include "view.h"

#include <KAboutData>
#include <KActionCollection>
#include <KConfigGroup>
#include <KIO/StatJob>
#include <KLocalizedString>
#include <KStandardAction>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyUndoStack.h>
#include <kdebug.h>
#include <QScreen>

namespace
{
// Runs the main window around one Part, to which opening, saving, undo and closing are passed on.
// Files from outside and from the dialog both go through openDocument(), which checks that they
// exist. Saving, closing, undo and redo call finishEditing() first, so a half-typed cell is not
// left out. The Part reports its state back through captionChanged and the signals of its undo
// stack.
bool exists(const QUrl &url)
{
    // For remote URLs exec() waits in a nested event loop, and a failed job counts as false, so an
    // unreachable server looks like a missing file.
    return url.isLocalFile() ? QFile::exists(url.toLocalFile())
                             : KIO::statDetails(url, KIO::StatJob::SourceSide, KIO::StatNoDetails, KIO::HideProgressInfo)->exec();
}
}

MondrelWork_MainWindow::MondrelWork_MainWindow()
    : m_settings(MondrelWork::Factory::global().config()->name())
    , m_part(new MondrelWork::Part(this, this))
{
    kDebug(tarvoworkDbg()) << this;
    const KAboutData &about = MondrelWork::Factory::global().aboutData();
    setComponentName(about.componentName(), about.displayName());
    setXMLFile(QStringLiteral("tarvowork_mainwindow.rc"));
    // Needs m_part for its undo stack, and must precede createGUI(), which fills the menus from
    // the action collection.
    setupActions();
    setCentralWidget(m_part->widget());
    // At most 90% of the free screen: 1024x600 gives 922x540, while 1920x1080 leaves 1000x600. The
    // Create flag is left out because createGUI() below builds the menus together with those of
    // the part.
    setupGUI(QSize(1000, 600).boundedTo(screen()->availableSize() * 0.9), ToolBar | Keys | StatusBar);
    setAutoSaveSettings(m_settings.group("MainWindow"));
    createGUI(m_part);
    delete actionCollection()->action(QStringLiteral("help_contents")); // there is no handbook to open
    connect(m_part, &MondrelWork::Part::captionChanged, this, qOverload<const QString &, bool>(&MondrelWork_MainWindow::setCaption));
    setCaption(QString());
}

MondrelWork_MainWindow::~MondrelWork_MainWindow()
{
    kDebug(tarvoworkDbg()) << this;
}

void MondrelWork_MainWindow::setupActions()
{
    KStandardAction::quit(this, &QWidget::close, actionCollection()); // which asks about open documents
    KStandardAction::open(this, &MondrelWork_MainWindow::slotFileOpen, actionCollection());
    VyUndoStack *stack = m_part->undoStack();
    // A cell that is still being edited is a step of its own; left open, it would become one while its row goes.
    const auto after = [this, stack](void (VyUndoStack::*step)()) {
        // Captures by value, since the action calls this long after setupActions() has returned.
        return [this, stack, step] {
            finishEditing();
            (stack->*step)();
        };
    };
    QAction *undo = KStandardAction::undo(this, after(&VyUndoStack::undo), actionCollection());
    QAction *redo = KStandardAction::redo(this, after(&VyUndoStack::redo), actionCollection());
    // The signals below report changes only, so the initial state is set by hand.
    undo->setEnabled(false);
    redo->setEnabled(false);
    connect(stack, &VyUndoStack::canUndoChanged, undo, &QAction::setEnabled);
    connect(stack, &VyUndoStack::canRedoChanged, redo, &QAction::setEnabled);
}

bool MondrelWork_MainWindow::openDocument(const QUrl &url)
{
    if (exists(url))
        return m_part->openUrl(url);
    VyAsk::tell(VyAsk::Error, i18n("The file %1 does not exist.", url.toDisplayString(QUrl::PreferLocalFile)));
    return false;
}

bool MondrelWork_MainWindow::saveDocument()
{
    // Must come before the save, or text still in an open editor would be missing from the
    // packages.
    finishEditing();
    return m_part->saveWorkPackages();
}

void MondrelWork_MainWindow::slotFileOpen()
{
    VyAsk::Question question{VyAsk::OpenFile};
    question.mimeTypes = QStringList{QStringLiteral("application/x-vnd.kde.tarvo.work")};
    question.parent = this;
    const VyAsk::Answer answer = VyAsk::ask(question);
    if (answer.button == VyAsk::Ok && !answer.text.isEmpty())
        openDocument(QUrl::fromUserInput(answer.text, QString(), QUrl::AssumeLocalFile));
}

void MondrelWork_MainWindow::finishEditing()
{
    // The cast is unchecked, so the part's widget has to be a MondrelWork::View.
    static_cast<MondrelWork::View *>(m_part->widget())->finishEditing();
}

bool MondrelWork_MainWindow::queryClose()
{
    // Done before the part is asked, so that an unfinished edit counts as a change. Returning
    // false keeps the window open.
    finishEditing();
    return m_part->queryClose();
}

void MondrelWork_MainWindow::setCaption(const QString &)
{
    // An empty title would hide the window from programs that look for it by name.
    setPlainCaption(QStringLiteral("[*]") + MondrelWork::Factory::aboutData().displayName());
}

void MondrelWork_MainWindow::setCaption(const QString &caption, bool modified)
{
    // The title has to be set first: Qt shows the modified mark at its "[*]" placeholder.
    setCaption(caption);
    setWindowModified(modified);
}
