// SPDX-License-Identifier: LGPL-2.0-or-later
// Sends tasks to the people who do them
#include "CompletionCommands.h"
#include "Document.h"
#include "MacroCommand.h"
#include "Project.h"
#include "Resource.h"
#include "Task.h"
#include "mndpart.h"
#include "mndview.h"
#include "tarvoDbg.h"

#include <Desktop.h>
#include <KLocalizedString>
#include <QDir>
#include <QTemporaryFile>
#include <VyAsk.h>
#include <kdebug.h>

namespace Mondrel
{
namespace
{
// Writes one file for each task, notes in the plan that it was sent and hands the files to the
// mail program. Both slots keep the same order: end open edits, ask about the files that go along,
// write, note, tell what stays behind, mail. A refusal or a failed file stops them before
// noteSent, so the plan doesn't record a sending that was given up. writeWorkPackage reports its
// errors to the user itself, and its callers just stop on an empty name.
QString address(const Resource &resource)
{
    return resource.email().isEmpty() ? resource.name() : resource.name() + QLatin1String(" <") + resource.email() + QLatin1Char('>');
}

/// A plan that came from elsewhere may name any file of the user's.
bool mayGoAlong(const QList<Node *> &nodes, QWidget *parent)
{
    QStringList names;
    for (const Node *node : nodes) {
        const QList<Document *> documents = node->documents().documents();
        for (const Document *document : documents) {
            if (document->isPackaged())
                names << document->url().toLocalFile();
        }
    }
    VyAsk::Question question{VyAsk::ContinueCancel};
    question.text = i18n("These files are sent along:\n%1", names.join(QLatin1Char('\n')));
    question.okText = i18n("Send");
    question.parent = parent;
    // The empty list is tested first, so there is no question when nothing goes along.
    return names.isEmpty() || VyAsk::ask(question).button == VyAsk::Continue;
}

/// Of files that aren't sent as copies, whoever gets the task sees only where they lie.
void tellWhatStays(const QList<Node *> &nodes, QWidget *parent)
{
    QStringList names;
    for (const Node *node : nodes) {
        const QList<Document *> documents = node->documents().documents();
        for (const Document *document : documents) {
            // isPackaged() decides here as in mayGoAlong, so a document is named in one of the two
            // messages but not in both.
            if (document->url().isLocalFile() && !document->isPackaged())
                names << document->url().toLocalFile();
        }
    }
    if (!names.isEmpty())
        VyAsk::tell(VyAsk::Information, i18n("These documents are not sent along, since they are not marked as copies:\n%1", names.join(QLatin1Char('\n'))), parent);
}
}

QString View::writeWorkPackage(Node *node, Resource *resource)
{
    // A slash would be taken for a folder, and a long name could exceed what file systems allow.
    // "Walls/Roof" gives "Walls-Roof-", six characters in place of the X's, and then the ending.
    const QString name = node->name().left(60).replace(QLatin1Char('/'), QLatin1Char('-'));
    QTemporaryFile file(QDir::tempPath() + QLatin1Char('/') + name + QLatin1String("-XXXXXX.tarvowork"));
    file.setAutoRemove(false); // the mail program reads it later
    if (!file.open()) {
        VyAsk::tell(VyAsk::Error, i18n("Failed to open temporary file"), this);
        return QString();
    }
    // The final name is known only after open(), which replaces the X's.
    const QUrl url = QUrl::fromLocalFile(file.fileName());
    // Cleared so that an older message isn't shown below as the reason for this failure.
    getPart()->setErrorMessage(QString());
    if (getPart()->saveWorkPackageUrl(url, node, activeScheduleId(), resource))
        return file.fileName();
    // With automatic removal off, the file of a failed attempt has to be deleted here.
    file.remove();
    QString error = xi18nc("@info", "Failed to save to temporary file:<br/> <filename>%1</filename>", url.toDisplayString());
    // The part's message is put into HTML, so characters such as < in it must be escaped.
    if (!getPart()->errorMessage().isEmpty())
        error += QLatin1String("<br/>") + getPart()->errorMessage().toHtmlEscaped();
    VyAsk::tellHtml(VyAsk::Error, error, this);
    return QString();
}

/// The plan says who has which task, and since when.
void View::noteSent(const QList<Node *> &nodes, const Resource *resource)
{
    // One macro for all the tasks, so that the sending is undone in one step.
    auto *macro = new MacroCommand(i18nc("(qtundo-format)", "Send package"));
    for (Node *node : nodes) {
        // The cast isn't checked: callers must pass nodes that are tasks.
        auto *task = static_cast<Task *>(node);
        auto *sent = new WorkPackage;
        sent->setParentTask(task);
        // Without a resource the task's leader is the owner, of whom there is just a name, so the
        // id stays empty.
        sent->setOwnerId(resource ? resource->id() : QString());
        sent->setOwnerName(resource ? resource->name() : task->leader());
        sent->setTransmissionTime(DateTime(QDateTime::currentDateTime()));
        sent->setTransmissionStatus(WorkPackage::Status_Sent);
        macro->addCommand(new WorkPackageAddCmd(&getProject(), task, sent));
    }
    getPart()->addCommand(macro);
}

void View::slotMailWorkpackage(Node *node, Resource *resource)
{
    // Comes before anything is read from the plan, so that an edit still open gets into the file
    // too.
    getPart()->finishEditing();
    if (!mayGoAlong({node}, this))
        return;
    const QString file = writeWorkPackage(node, resource);
    if (file.isEmpty())
        return;
    noteSent({node}, resource);
    tellWhatStays({node}, this);
    // clang-format off
    Desktop::mail({resource ? address(*resource) : getProject().mailAddress(node->leader()), i18n("Work Package: %1", node->name()),
                   i18nc("1=project name, 2=task name", "%1\n%2", getProject().name(), node->name()), {file}});
    // clang-format on
}

void View::slotMailWorkpackages(QList<Node *> &nodes, Resource *resource)
{
    if (!resource) {
        kWarning(tarvoDbg()) << "No resource, we don't handle node->leader() yet";
        return;
    }
    getPart()->finishEditing();
    if (!mayGoAlong(nodes, this))
        return;
    Desktop::Mail mail{address(*resource), i18n("Work Package for project: %1", getProject().name()), QString(), {}};
    for (Node *node : qAsConst(nodes)) {
        const QString file = writeWorkPackage(node, resource);
        // One failed file ends the sending for all the tasks: nothing is noted or mailed, even for
        // those whose files are already written.
        if (file.isEmpty())
            return;
        mail.attachments.append(file);
        mail.text += node->name() + QLatin1Char('\n');
    }
    noteSent(nodes, resource);
    tellWhatStays(nodes, this);
    Desktop::mail(mail);
}
}
