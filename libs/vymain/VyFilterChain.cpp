// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFilterChain.h"

VyFilterChain::VyFilterChain(const QString &inputFile, const QString &outputFile, VyDocument *outputDocument)
    : m_inputFile(inputFile)
    , m_outputFile(outputFile)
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

VyDocument *VyFilterChain::outputDocument() const
{
    return m_outputDocument;
}
