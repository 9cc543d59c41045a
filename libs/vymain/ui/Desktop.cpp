// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Desktop.h"

#include <KEMailClientLauncherJob>
#include <KIO/JobUiDelegateFactory>
#include <KIO/OpenUrlJob>
#include <KLocalizedString>
#include <VyAsk.h>

namespace
{
// Hands mails and URLs to the programs of the desktop, unless a handler takes them. setHandler()
// replaces the one Handler that all calls share; mail() and open() each test their own member of
// it, so one can be replaced without the other. Otherwise they start a job and return without
// waiting for it.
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
    auto *job = new KEMailClientLauncherJob;
    job->setTo({mail.recipient});
    job->setSubject(mail.subject);
    job->setBody(mail.text);
    QList<QUrl> attachments;
    for (const QString &file : mail.attachments)
        attachments << QUrl::fromLocalFile(file);
    job->setAttachments(attachments);
    // The lambda holds a copy of the mail, because the result arrives after mail() has returned.
    // Success is passed over in silence.
    QObject::connect(job, &KJob::result, [mail](const KJob *ended) {
        const QString files = mail.attachments.join(QLatin1Char('\n')); // those for several people may be called alike
        if (ended->error() && mail.recipient.isEmpty())
            VyAsk::tell(VyAsk::Sorry, i18n("No mail program could be started. These files are ready to be sent:\n%1", files));
        else if (ended->error())
            VyAsk::tell(VyAsk::Sorry, i18n("No mail program could be started. These files are ready to be sent to %1:\n%2", mail.recipient, files));
    });
    job->start();
}

void Desktop::open(const QUrl &url, QWidget *parent)
{
    if (handler().open) {
        handler().open(url);
        return;
    }
    auto *job = new KIO::OpenUrlJob(url);
    // If the URL leads to a program, it isn't run.
    job->setRunExecutables(false);
    job->setUiDelegate(KIO::createDefaultJobUiDelegate(KJobUiDelegate::AutoHandlingEnabled, parent));
    job->start();
}
