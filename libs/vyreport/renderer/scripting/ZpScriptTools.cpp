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
    VyAsk::ask({VyAsk::Information, text, title});
}
