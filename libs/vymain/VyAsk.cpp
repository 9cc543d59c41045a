// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyAsk.h"

namespace
{
std::function<VyAsk::Answer(const VyAsk::Question &)> &handler()
{
    static std::function<VyAsk::Answer(const VyAsk::Question &)> current;
    return current;
}
}

VyAsk::Answer VyAsk::ask(const Question &question)
{
    if (handler())
        return handler()(question);

    qWarning("%s", qUtf8Printable(question.text));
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

void VyAsk::setHandler(const std::function<Answer(const Question &)> &newHandler)
{
    handler() = newHandler;
}
