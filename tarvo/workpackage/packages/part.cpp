// SPDX-License-Identifier: LGPL-2.0-or-later
#include "part.h"

#include "Document.h"
#include "MacroCommand.h"
#include "PackageCommands.h"
#include "PlannerFile.h"
#include "Project.h"
#include "WorkFactory.h"
#include "view.h"
#include "workpackage.h"

#include <Desktop.h>
#include <KAboutData>
#include <KActionCollection>
#include <KLocalizedString>
#include <QDateTime>
#include <QDirIterator>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyStore.h>
#include <VyUndoStack.h>
#include <VyXmlDocument.h>

using Mondrel::Node;
namespace PlannerFile = Mondrel::PlannerFile;

namespace MondrelWork
{
Part::Part(QWidget *parentWidget, QObject *parent)
    : KParts::ReadWritePart(parent)
    , m_undoStack(new VyUndoStack(this))
{
    const KAboutData &about = Factory::global().aboutData();
    setComponentName(about.componentName(), about.displayName());
    setXMLFile(isReadWrite() ? QStringLiteral("tarvowork.rc") : QStringLiteral("tarvowork_readonly.rc"));
    setWidget(new View(this, parentWidget, actionCollection()));
    loadWorkPackages();
    // This drives the automatic saving: a pushed command makes the stack unclean,
    // setDocumentClean(false) writes the modified packages, and the stack is set clean again.
    connect(m_undoStack, &VyUndoStack::cleanChanged, this, &Part::setDocumentClean);
}

Part::~Part()
{
    // Clearing the stack may change its clean state, which would otherwise start saving in the
    // middle of the destruction.
    m_undoStack->disconnect(this);
    m_undoStack->clear(); // its commands speak of the packages
    // The loop works on a copy of the list, because removeWorkPackage changes the map.
    const QList<WorkPackage *> packages = m_packages.values();
    for (WorkPackage *package : packages) {
        removeWorkPackage(package);
        delete package;
    }
}

// ---- Packages

WorkPackage *Part::workPackage(int index) const
{
    return m_packages.values().value(index);
}

int Part::indexOf(const WorkPackage *package) const
{
    return m_packages.values().indexOf(const_cast<WorkPackage *>(package));
}

WorkPackage *Part::findWorkPackage(const Node *node) const
{
    // The key is built just as in WorkPackage::id(): project "P1" and task "T7" give "P1T7". Both
    // places have to change together.
    return node && node->projectNode() ? m_packages.value(node->projectNode()->id() + node->id()) : nullptr;
}

WorkPackage *Part::findWorkPackage(const Mondrel::Document *document) const
{
    const auto package = std::find_if(m_packages.begin(), m_packages.end(), [=](const WorkPackage *each) { return each->contains(document); });
    return package == m_packages.end() ? nullptr : *package;
}

bool Part::isPathOfOther(const QString &path, const WorkPackage *package) const
{
    return std::any_of(m_packages.begin(), m_packages.end(), [&](const WorkPackage *each) { return each != package && each->filePath() == path; });
}

void Part::addWorkPackage(WorkPackage *package)
{
    m_removedPackages.remove(package->id());
    m_packages.insert(package->id(), package);
    Q_EMIT workPackageAdded(package, indexOf(package));
}

void Part::removeWorkPackage(WorkPackage *package)
{
    // The index is read before the removal, since listeners of workPackageRemoved get the place
    // that the package had.
    const int index = indexOf(package);
    if (index < 0)
        return;
    // The key is looked up by the pointer, so the entry is found even if the id of the package has
    // changed since it was inserted.
    m_packages.remove(m_packages.key(package));
    m_removedPackages.insert(package->id());
    Q_EMIT workPackageRemoved(package, index);
}

void Part::removeWorkPackage(Node *node, Mondrel::MacroCommand *macro)
{
    WorkPackage *package = findWorkPackage(node);
    if (!package) {
        VyAsk::tell(VyAsk::Error, i18n("Remove failed. Cannot find work package"));
        return;
    }
    auto *command = new PackageRemoveCmd(*this, package, i18nc("(qtundo-format)", "Remove work package"));
    // With a macro the removal becomes part of the caller's single step; without one it is an undo
    // step of its own.
    macro ? macro->addCommand(command) : addCommand(command);
}

void Part::removeWorkPackages(const QList<Node *> &nodes)
{
    auto macro = std::make_unique<Mondrel::MacroCommand>(i18ncp("(qtundo-format)", "Remove work package", "Remove work packages", nodes.count()));
    for (Node *node : nodes)
        removeWorkPackage(node, macro.get());
    // If no package was found for any of the nodes, the macro is dropped here, and no empty step
    // gets onto the undo stack.
    if (!macro->isEmpty())
        addCommand(macro.release());
}

// ---- Reading

namespace
{
/// What a program was writing when it was killed. Another one may be saving right now.
void removeUnfinishedFiles()
{
    const QDateTime anHourAgo = QDateTime::currentDateTime().addSecs(-3600);
    // The pattern wants exactly six characters after the extension, as in "a.tarvowork.x1Y2z3", so
    // finished packages don't match.
    QDirIterator files(VyComponentData::saveLocation("projects"), {QStringLiteral("*.tarvowork.??????")}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        files.next();
        // At 12:00 a file last written at 10:50 goes, and one written at 11:30 stays.
        if (files.fileInfo().lastModified() < anHourAgo)
            QFile::remove(files.filePath());
    }
}
}

bool Part::loadWorkPackages()
{
    removeUnfinishedFiles();
    // While this is set, setWorkPackage doesn't write back the file that was just read, but picks
    // up documents that were being edited.
    m_loadingFromProjectsStore = true;
    const QStringList files = VyComponentData::findAllResources("projects", QStringLiteral("*.tarvowork"), true);
    for (const QString &file : files) {
        // One unreadable file is reported and the others are still loaded.
        if (!loadNativeFormatFromStore(file))
            VyAsk::tellHtml(VyAsk::Information, i18n("Failed to load file:<br>%1", file.toHtmlEscaped()));
    }
    m_loadingFromProjectsStore = false;
    return true;
}

bool Part::openFile()
{
    return loadNativeFormatFromStore(localFilePath());
}

bool Part::loadNativeFormatFromStore(const QString &path)
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Read));
    if (store->bad()) {
        VyAsk::tellHtml(VyAsk::Error, i18n("Not a valid work package file:<br>%1", path.toHtmlEscaped()));
        return false;
    }
    VyXmlDocument document;
    QString error;
    if (!PlannerFile::readEntry(*store, QStringLiteral("root"), document, &error)) {
        VyAsk::tellHtml(VyAsk::Error, error);
        return false;
    }
    const VyXmlElement root = document.documentElement();
    const PlannerFile::Format format = PlannerFile::formatOf(root, PlannerFile::SentPackage, &error);
    if (format == PlannerFile::Unknown) {
        // This text stands for a user who cancelled, and who needs no message about it.
        if (error != QLatin1String("USER_CANCELED"))
            VyAsk::tell(VyAsk::Error, error);
        return false;
    }
    auto package = std::make_unique<WorkPackage>(path);
    if (!package->load(root, format))
        return false;
    // The store stays open during this call, because an update may have to extract documents from
    // it. The result is true even if the user declines the update.
    setWorkPackage(std::move(package), store.get());
    return true;
}

void Part::setWorkPackage(std::unique_ptr<WorkPackage> package, VyStore *store)
{
    // The same id means the same task of the same project, so the new data can only go into the
    // held package; two of them can't be in the map.
    if (WorkPackage *held = m_packages.value(package->id())) {
        VyAsk::Question question{VyAsk::YesNo};
        question.richText = true;
        question.dangerous = true;
        question.text = i18n("<p>The work package already exists in the projects store.</p><p>Project: %1<br>Task: %2</p>"
                             "<p>Do you want to update the existing package with data from the new?</p>",
                             package->project()->name().toHtmlEscaped(), package->node()->name().toHtmlEscaped());
        question.unattended = VyAsk::No;
        // Declining destroys the new package and leaves the held one untouched. The same happens
        // if nobody is there to answer.
        if (VyAsk::ask(question).button != VyAsk::Yes)
            return;
        held->merge(*this, *package, store);
        Q_EMIT changed();
        return;
    }

    WorkPackage *added = package.release();
    // This has to be asked before addWorkPackage, which takes the id out of m_removedPackages.
    const bool wasRemoved = m_removedPackages.contains(added->id());
    connect(added->project(), &Mondrel::Project::projectChanged, added, &WorkPackage::projectChanged);
    connect(added, &WorkPackage::modified, this, &Part::setModified);
    connect(added, &WorkPackage::saveWorkPackage, this, [this](WorkPackage *each) { each->saveToProjects(*this); });
    addWorkPackage(added);
    // Clearing destroys the PackageRemoveCmd that owns the former package, and the package with
    // it. Its file is kept if the new package, by now in the map, uses the same path.
    if (wasRemoved) // what was done to the former one can't be undone beside this one
        m_undoStack->clear();
    // A package from the projects folder is already where it belongs. One opened from elsewhere is
    // saved now, which puts it into that folder and makes it work with that file from then on.
    if (m_loadingFromProjectsStore)
        added->resumeEditing();
    else
        added->saveToProjects(*this);
    Q_EMIT changed();
}

// ---- Saving

void Part::addCommand(VyUndoCommand *command)
{
    if (command)
        m_undoStack->push(command);
}

void Part::setModified(bool modified)
{
    ReadWritePart::setModified(modified);
    Q_EMIT captionChanged(QString(), modified);
}

void Part::setDocumentClean(bool clean)
{
    setModified(!clean);
    // Saving at once is what puts a change into the file without the user asking for it.
    if (!clean)
        saveModifiedWorkPackages();
}

void Part::saveModifiedWorkPackages()
{
    bool saved = true;
    // The flag stands last in the expression, so a package is still saved after another one has
    // failed.
    for (WorkPackage *package : qAsConst(m_packages))
        saved = (!package->isModified() || package->saveToProjects(*this)) && saved;
    m_undoStack->setClean(); // so that the next step is noticed, too
    // This comes after setClean(), whose signal can reach setDocumentClean(true) and reset the
    // modified state even though a package could not be saved.
    setModified(!saved);
}

bool Part::saveWorkPackages()
{
    bool saved = true;
    // Unlike saveModifiedWorkPackages(), this also writes packages without changes.
    for (WorkPackage *package : qAsConst(m_packages))
        saved = package->saveToProjects(*this) && saved;
    m_undoStack->setClean();
    setModified(!saved);
    return saved;
}

bool Part::queryClose()
{
    QList<WorkPackage *> discarded;
    for (WorkPackage *package : qAsConst(m_packages)) {
        // Yes means saved or unchanged, No means discard; anything else stops the closing.
        const VyAsk::Button answer = package->queryClose(*this);
        if (answer == VyAsk::No)
            discarded.append(package);
        else if (answer != VyAsk::Yes)
            return false;
    }
    // Changes are given up only after the last answer. If the first package is discarded and the
    // second one cancelled, the first is still marked as modified.
    for (WorkPackage *package : qAsConst(discarded))
        package->setModified(false);
    setModified(false);
    return true;
}

// ---- Attached documents

bool Part::editWorkpackageDocument(const Mondrel::Document *document)
{
    WorkPackage *package = findWorkPackage(document);
    if (!package) {
        VyAsk::tell(VyAsk::Error, i18n("Edit failed. Cannot find a work package."));
        return false;
    }
    return package->editDocument(document);
}

bool Part::removeDocument(Mondrel::Document *document)
{
    WorkPackage *package = findWorkPackage(document);
    return package && package->removeDocument(*this, document);
}

void Part::viewWorkpackageDocument(const Mondrel::Document *document)
{
    WorkPackage *package = findWorkPackage(document);
    if (!package)
        return;
    // If extracting fails, the package has already told the user, and the empty URL falls through
    // both branches below.
    const QUrl url = document->isPackaged() ? package->extractFile(document) : document->url();
    if (url.isLocalFile() && !QFile::exists(url.toLocalFile()))
        VyAsk::tell(VyAsk::Error, i18n("The file %1 does not exist.", url.toLocalFile()), widget());
    else if (url.isValid() && !url.isEmpty())
        Desktop::open(url, widget());
}
}
