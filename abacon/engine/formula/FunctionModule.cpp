// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FunctionModule.h"

#include "Function.h"

namespace Orvanta::Abacon
{
FunctionModule::FunctionModule(QObject *parent)
    : QObject(parent)
{
}

FunctionModule::~FunctionModule() = default;

QString FunctionModule::id() const
{
    return descriptionFileName();
}

QList<QSharedPointer<Function>> FunctionModule::functions() const
{
    return m_functions;
}

void FunctionModule::add(Function *function)
{
    if (function)
        m_functions.append(QSharedPointer<Function>(function));
}
}
