// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFilterChain.h"

#include <QFileInfo>
#include <VyStore.h>

VyFilterChain::VyFilterChain(const QString &inputFile, const QString &outputFile, VyDocument *outputDocument)
    : m_inputFile(inputFile)
    , m_outputFile(outputFile)
    , m_destination(outputFile)
    , m_outputDocument(outputDocument)
{
}

QString VyFilterChain::inputFile() const
{
    return m_inputFile;
}

QString VyFilterChain::outputFile() const
{
    return m_outputFile;
}

QString VyFilterChain::destination() const
{
    return m_destination;
}

void VyFilterChain::setDestination(const QString &path)
{
    m_destination = path;
}

VyDocument *VyFilterChain::outputDocument() const
{
    return m_outputDocument;
}

bool VyFilterChain::isAttended() const
{
    return m_isAttended;
}

void VyFilterChain::setAttended(bool attended)
{
    m_isAttended = attended;
}

bool VyFilterChain::unlock(const VyAsk::Opens &opens)
{
    // Files that were only protected against changes are encrypted with one of these.
    for (const char *known : {"VelvetSweatshop", "Quibbleformatic"}) {
        if (opens(known))
            return true;
    }
    return m_isAttended && VyAsk::password(QFileInfo(m_inputFile).fileName(), m_password, opens);
}

QString VyFilterChain::password() const
{
    return m_password;
}

std::unique_ptr<VyStore> VyFilterChain::createPackage(const QByteArray &type) const
{
    std::unique_ptr<VyStore> package(VyStore::createStore(m_outputFile, VyStore::Write, type));
    if (!m_password.isEmpty())
        package->encrypt(m_password);
    return package;
}
