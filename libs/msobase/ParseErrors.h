// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <exception>
#include <QString>

/// A binary record could not be read; `msg` says why.
class IOException : public std::exception
{
public:
    explicit IOException(const QString &message)
        : msg(message)
    {
    }

    QString msg;
};

/// The data ended before the record did.
class EOFException : public IOException
{
public:
    using IOException::IOException;
};

/// A field has a value that the format forbids; the message is the condition it broke.
class IncorrectValueException : public IOException
{
public:
    IncorrectValueException(qint64 /*position*/, const char *condition)
        : IOException(QString::fromLatin1(condition))
    {
    }
};
