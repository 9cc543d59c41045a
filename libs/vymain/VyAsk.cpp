// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyAsk.h"

#include <KLocalizedString>

#include <QScopedValueRollback>

namespace
{
std::function<VyAsk::Answer(const VyAsk::Question &)> &handler()
{
    // Made at the first call, so a handler can be set even while other static objects are being
    // constructed.
    static std::function<VyAsk::Answer(const VyAsk::Question &)> current;
    return current;
}
}

VyAsk::Answer VyAsk::ask(const Question &question)
{
    if (handler())
        return handler()(question);

    qWarning("%s", qUtf8Printable(question.text));
    // These kinds leave nothing to decide, so their `unattended` is ignored. A `YesNo` that sets
    // none is answered with `Cancel`.
    const bool notice = question.kind == Error || question.kind == Sorry || question.kind == Information
        || question.kind == Notice;
    return {notice ? Ok : question.unattended, QString()};
}

void VyAsk::tell(Kind kind, const QString &text, QWidget *parent)
{
    Question message{kind, text};
    message.parent = parent;
    ask(message);
}

void VyAsk::tellHtml(Kind kind, const QString &text, QWidget *parent)
{
    Question message{kind, text};
    message.parent = parent;
    message.richText = true;
    ask(message);
}

bool VyAsk::password(const QString &name, QString &password, const Opens &opens)
{
    // An empty password counts as none given and is not tried.
    if (!password.isEmpty() && opens(password))
        return true;
    Question question{Password};
    question.caption = i18n("Password");
    question.text = i18n("%1 is protected by a password.", name);
    // Ends even if nobody is there: `ask` then answers `Cancel`, as the question leaves
    // `unattended` at its default.
    for (;;) {
        const Answer answer = ask(question);
        if (answer.button != Ok)
            return false;
        if (opens(answer.text)) {
            // Written only once it has opened something, so a caller whose user gives up keeps the
            // former value.
            password = answer.text;
            return true;
        }
        question.text = i18n("This is not the password of %1. Please try again.", name);
    }
}

void VyAsk::setHandler(const std::function<Answer(const Question &)> &newHandler)
{
    handler() = newHandler;
}

void VyAsk::unattended(const std::function<void()> &work)
{
    // The former handler comes back when the scope ends, also after an exception, and calls may be
    // nested.
    const QScopedValueRollback<std::function<Answer(const Question &)>> nobody(handler(), nullptr);
    work();
}
