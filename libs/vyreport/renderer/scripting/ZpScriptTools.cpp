// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpScriptTools.h"

#include "VyAsk.h"

#include <QDebug>

void ZpScriptDebug::print(const QString &text)
{
    qDebug().noquote() << text;
}

void ZpScriptDebug::message(const QString &title, const QString &text)
{
    constexpr int mostMessages = 20; // none may go on for ever
    if (++m_messages <= mostMessages)
        VyAsk::ask({VyAsk::Information, text, title});
}
