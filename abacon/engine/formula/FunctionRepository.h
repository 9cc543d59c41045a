// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QSharedPointer>
#include <QStringList>

#include <memory>

namespace Orvanta::Abacon
{
class Function;
class FunctionDescription;

/// All spreadsheet functions of the process with their help. The first use loads the function modules.
class ABACONODF_EXPORT FunctionRepository
{
public:
    static FunctionRepository *self();

    void add(const QSharedPointer<Function> &function);
    void remove(const QSharedPointer<Function> &function);
    /// By name or ODF name, in any case, also with the prefixes that other programs put before new functions; null when unknown.
    QSharedPointer<Function> function(const QString &name) const;

    /// Takes over `description` if its function is known.
    void add(FunctionDescription *description);
    FunctionDescription *functionInfo(const QString &name) const;
    void loadFunctionDescriptions(const QString &fileName);

    void addGroup(const QString &name);
    const QStringList &groups() const;
    /// The described functions of a group, of all with a null text.
    QStringList functionNames(const QString &group = QString()) const;

    ~FunctionRepository();

private:
    FunctionRepository();
    Q_DISABLE_COPY(FunctionRepository)
    class Private;
    const std::unique_ptr<Private> d;
};
}
