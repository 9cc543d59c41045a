// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymain_export.h"
#include "VyAsk.h"

#include <memory>
#include <QString>

class VyDocument;
class VyStore;

/// Where a filter reads from and where it puts what it makes. Nothing is owned.
class VYMAIN_EXPORT VyFilterChain
{
public:
    VyFilterChain(const QString &inputFile, const QString &outputFile, VyDocument *outputDocument = nullptr);

    QString inputFile() const;
    QString outputFile() const;
    /// Where that file will stand once it is whole, beside whatever is there already.
    QString destination() const;
    void setDestination(const QString &path);
    /// For filters that fill a document instead of writing a file; null for all others.
    VyDocument *outputDocument() const;

    /// Whether somebody is there who may know the password of the input.
    bool isAttended() const;
    void setAttended(bool attended);
    bool unlock(const VyAsk::Opens &opens);
    /// That somebody gave for the input.
    QString password() const;
    /// The output file, which has the same password as the input.
    std::unique_ptr<VyStore> createPackage(const QByteArray &type) const;

private:
    QString m_inputFile;
    QString m_outputFile;
    QString m_destination;
    VyDocument *m_outputDocument;
    bool m_isAttended = false;
    QString m_password;
};
