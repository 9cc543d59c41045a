// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFilter.h"

#include "VyFilterChain.h"

VyFilter::VyFilter(QObject *parent)
    : QObject(parent)
{
}

VyFilter::~VyFilter() = default;

void VyFilter::setChain(VyFilterChain *chain)
{
    m_chain = chain;
}

QString VyFilter::errorMessage() const
{
    return m_errorMessage;
}

void VyFilter::setErrorMessage(const QString &message)
{
    m_errorMessage = message;
}

bool VyFilter::unlock(const VyAsk::Opens &opens)
{
    if (m_chain->unlock(opens))
        return true;
    if (m_chain->isAttended())
        setErrorMessage("USER_CANCELED");
    return false;
}
