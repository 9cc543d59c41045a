// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QList>
#include <QObject>
#include <QSharedPointer>

namespace Orvanta::Abacon
{
class Function;

/**
 * The functions of one plug-in.
 *
 * A module adds all its functions in its constructor. The plug-in's service type is "OrvantaAbacon/Plugin", its metadata
 * has the category "FunctionModule", "X-OrvantaAbacon-InterfaceVersion" 0 and "X-Vy-PluginVersion" 131328 or more.
 */
class ABACONODF_EXPORT FunctionModule : public QObject
{
    Q_OBJECT
public:
    explicit FunctionModule(QObject *parent = nullptr);
    ~FunctionModule() override;

    /// The file with the help, looked up among the resources "functions".
    virtual QString descriptionFileName() const = 0;
    virtual QString id() const;

    QList<QSharedPointer<Function>> functions() const;

protected:
    /// Takes over `function`.
    void add(Function *function);

private:
    QList<QSharedPointer<Function>> m_functions;
};
}
