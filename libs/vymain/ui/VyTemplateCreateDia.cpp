// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTemplateCreateDia.h"

#include <KLocalizedString>
#include <QDir>
#include <QMimeDatabase>
#include <QWidget>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyDocument.h>

// Keeps a copy of the document as a template in the save location of the resource type. An empty
// name, or "no" to replacing a template that is there, ends it before the document is touched.
// Saving borrows the document's output type and modified flag, and both are set again whether it
// worked or not.
void VyTemplateCreateDia::createTemplate(const QString &resourceType, const QString &extension, const VyComponentData &,
                                         VyDocument *document, QWidget *parent)
{
    VyAsk::Question question{VyAsk::Text};
    question.caption = i18n("Create Template");
    question.text = i18n("Name of the template:");
    question.parent = parent;
    QString name = VyAsk::ask(question).text.trimmed();
    if (name.isEmpty())
        return;

    // A slash would lead into another folder: "Letter/blue" becomes "Letter-blue". This changes
    // `name` itself, so the question below shows it with the dash.
    const QString path = VyComponentData::saveLocation(resourceType.toLatin1()) + name.replace('/', '-') + extension;
    if (QFile::exists(path)) {
        VyAsk::Question overwrite{VyAsk::ContinueCancel};
        overwrite.text = i18n("There is already a template named %1. Do you want to replace it?", name);
        overwrite.okText = i18n("Replace");
        overwrite.parent = parent;
        overwrite.dangerous = true;
        if (VyAsk::ask(overwrite).button != VyAsk::Continue)
            return;
    }

    // Before the flag is read, so that what is still being edited counts for the flag and gets
    // into the file.
    document->finishEditing();
    const bool wasModified = document->isModified();
    // Judged by the extension alone, since the file need not exist yet.
    const QMimeType type = QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension);
    if (type.name().startsWith("application/vnd.oasis.opendocument.")) // the package says that it is a template, too
        document->setOutputMimeType(type.name().toLatin1());
    const bool saved = document->saveNativeFormat(path);
    document->setOutputMimeType(QByteArray());
    document->setModified(wasModified); // the template is a copy, the document itself isn't saved
    if (!saved && document->errorMessage() != "USER_CANCELED")
        VyAsk::tell(VyAsk::Error, document->errorMessage(), parent);
}
