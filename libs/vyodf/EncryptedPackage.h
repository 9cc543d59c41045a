// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Package.h"
#include "VyAhead.h"
#include "ZipEntryWriter.h"

#include <QHash>

#include <deque>

struct EntryEncryption;
class VyXmlWriter;

/**
 * The entries of any package. Where its manifest says that the document has a password, they open only after `unlock()`.
 *
 * Each entry was packed first and then encrypted. What is needed to open it besides the password stands in the manifest.
 */
class EncryptedPackageReader : public PackageReader
{
public:
    explicit EncryptedPackageReader(std::unique_ptr<PackageReader> package);
    ~EncryptedPackageReader() override;

    bool isEncrypted() const { return !m_encryptions.isEmpty(); }
    bool isLocked() const { return m_isLocked; }
    bool unlock(const QString &password);

    std::unique_ptr<QIODevice> open(const QString &name) override;
    bool close(QIODevice &entry) override;

private:
    enum Outcome { Opened,
                   WrongPassword,
                   Damaged };

    void readManifest();
    bool readEncryptions(const QByteArray &manifest);
    Outcome decrypt(const QString &name, QByteArray &packed);
    QByteArray keyFor(const EntryEncryption &encryption);

    const std::unique_ptr<PackageReader> m_package;
    QHash<QString, EntryEncryption> m_encryptions; ///< By name.
    QByteArray m_plainManifest; ///< Whoever copies all entries elsewhere gets them decrypted.
    bool m_isLocked = false;
    bool m_isOwnEntry = false; ///< The one that is open is not of the package below.
    QByteArray m_password;
    QHash<QByteArray, QByteArray> m_keys; ///< By salt: to make one takes a while.
};

/// Encrypts all entries on their way into another package, whose manifest then says how.
class EncryptedPackageWriter : public PackageWriter
{
public:
    /// The type is that of the document, which may write no manifest itself.
    EncryptedPackageWriter(std::unique_ptr<PackageWriter> package, const QString &password, const QByteArray &type);
    ~EncryptedPackageWriter() override;

    std::unique_ptr<QIODevice> open(const QString &name, bool compressed) override;
    bool close(QIODevice &entry) override;
    bool finalize(const std::function<void()> &replaces) override;

private:
    struct Written {
        QString name;
        qint64 size;
        QByteArray checksum, initialVector;
    };

    void takePacked(std::size_t mostLeft);
    bool write(const QByteArray &data, bool isCompressed);
    void addEncryption(VyXmlWriter &writer, const Written &entry) const;
    QByteArray manifest() const;

    const std::unique_ptr<PackageWriter> m_package;
    const QByteArray m_type, m_salt, m_key;
    QByteArray m_plainManifest;
    std::vector<Written> m_written;

    // Of the open entry:
    QString m_name;
    std::deque<VyAhead<PackedBlock>> m_ahead; ///< Which other threads may still be packing.
    QByteArray m_packed;
    qint64 m_size = 0;
};
