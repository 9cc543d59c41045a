// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Desktop.h"

#include <KEMailClientLauncherJob>
#include <KIO/JobUiDelegateFactory>
#include <KIO/OpenUrlJob>

namespace Mondrel
{
namespace
{
// Passes mails and URLs to the desktop's programs, or to a handler kept in one static object that
// setHandler overwrites. Its two functions are checked separately, so a handler with only mail set
// still lets open() start the real program.
Desktop::Handler &handler()
{
    static Desktop::Handler handler;
    return handler;
}
}

void Desktop::setHandler(const Handler &newHandler)
{
    handler() = newHandler;
}

void Desktop::mail(const Mail &mail)
{
    if (handler().mail) {
        handler().mail(mail);
        return;
    }
    // KDE jobs delete themselves when they finish, so nothing here frees it.
    auto *job = new KEMailClientLauncherJob;
    job->setTo({mail.recipient});
    job->setSubject(mail.subject);
    job->setBody(mail.text);
    QList<QUrl> attachments;
    for (const QString &file : mail.attachments)
        attachments << QUrl::fromLocalFile(file);
    job->setAttachments(attachments);
    job->start();
}

void Desktop::open(const QUrl &url, QWidget *parent)
{
    if (handler().open) {
        handler().open(url);
        return;
    }
    auto *job = new KIO::OpenUrlJob(url);
    job->setRunExecutables(false);
    // Lets the job report errors by itself, in dialogs over the parent.
    job->setUiDelegate(KIO::createDefaultJobUiDelegate(KJobUiDelegate::AutoHandlingEnabled, parent));
    job->start();
}
}
