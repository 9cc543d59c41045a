// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"

#include <QString>

class VyDocument;

/// Where a filter reads from and where it puts what it makes. Nothing is owned.
class VYMAIN_EXPORT VyFilterChain
{
public:
    VyFilterChain(const QString &inputFile, const QString &outputFile, VyDocument *outputDocument = nullptr);

    QString inputFile() const;
    QString outputFile() const;
    /// For filters that fill a document instead of writing a file; null for all others.
    VyDocument *outputDocument() const;

private:
    QString m_inputFile;
    QString m_outputFile;
    VyDocument *m_outputDocument;
};
