// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

namespace REVAZIV
{
/// A package that needs a password, inside a compound file.
class ClosedPackage
{
public:
    explicit ClosedPackage(const QString &path);

    /// False if no password can help: the file is damaged, or encrypted in a way that nobody here knows.
    bool canBeOpened() const;
    QByteArray opened(const QString &password) const; ///< Empty if it is another one.

private:
    QByteArray m_info, m_package;
};
}
