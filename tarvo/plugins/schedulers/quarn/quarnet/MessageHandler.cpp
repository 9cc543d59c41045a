// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MessageHandler.h"

#include <QDebug>

namespace Quarn
{
// Keeps all recorded texts in one list, notes their positions by type, and passes them on.
// Warnings and errors with an object go through the variant with a file, which records and prints
// them once, and then also raise message(); info and debug texts skip the printing. Fatal texts
// are only printed, so errorCount() doesn't rise. Printing means the warning stream in console
// mode and a print signal otherwise.
QuarnMessageHandler::QuarnMessageHandler(bool consoleMode)
    : m_consoleMode(consoleMode)
{
}

void QuarnMessageHandler::record(MessageType type, const QString &text)
{
    // The size before appending is the index of the new text: with two stored, the third gets 2.
    m_positions[type].append(m_messages.size());
    m_messages.append(text);
}

bool QuarnMessageHandler::printed(const QString &text, const QString &file, int line) const
{
    if (!m_consoleMode)
        return false;
    if (file.isEmpty())
        qWarning().noquote() << text;
    else
        qWarning().noquote().nospace() << file << ':' << line << ':' << text;
    return true;
}

void QuarnMessageHandler::reportWarning(const QString &text, const QString &file, int line)
{
    record(Warning, text);
    if (!printed(text, file, line))
        Q_EMIT printWarning(text, file, line);
}

void QuarnMessageHandler::reportError(const QString &text, const QString &file, int line)
{
    record(Error, text);
    if (!printed(text, file, line))
        Q_EMIT printError(text, file, line);
}

void QuarnMessageHandler::reportFatal(const QString &text, const QString &file, int line)
{
    if (!printed(text, file, line))
        Q_EMIT printFatal(text, file, line);
}

void QuarnMessageHandler::reportWarning(const QString &text, CoreAttributes *object)
{
    reportWarning(text, QString(), -1);
    Q_EMIT message(Warning, text, object);
}

void QuarnMessageHandler::reportError(const QString &text, CoreAttributes *object)
{
    reportError(text, QString(), -1);
    Q_EMIT message(Error, text, object);
}

void QuarnMessageHandler::reportInfo(const QString &text, CoreAttributes *object)
{
    record(Info, text);
    Q_EMIT message(Info, text, object);
}

void QuarnMessageHandler::reportDebug(const QString &text, CoreAttributes *object)
{
    record(Debug, text);
    Q_EMIT message(Debug, text, object);
}

void QuarnMessageHandler::reset()
{
    // Both must be emptied together, since the positions point into the texts; errorCount() then
    // starts from 0 again.
    m_messages.clear();
    for (QList<int> &positions : m_positions)
        positions.clear();
}
}
