// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EncryptedPackage.h"

#include "MarkupBuffer.h"
#include "Cipher.h"
#include "VyXmlNS.h"
#include "VyXmlWriter.h"

#include <KCompressionDevice>
#include <KLocalizedString>

#include <QBuffer>
#include <QCryptographicHash>
#include <QThread>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using Hash = QCryptographicHash;

/// What the manifest says of an entry.
struct EntryEncryption {
    Cipher::Kind cipher = Cipher::Aes;
    Hash::Algorithm passwordHash = Hash::Sha1, checksumHash = Hash::Sha1;
    QByteArray checksum, initialVector, salt;
    int rounds = 0, keySize = 16;
    qint64 size = 0; ///< Of what was packed.
    bool hasOtherWays = false;

    bool isKnown() const
    {
        constexpr int mostRounds = 5000000; // seconds; a file may ask for hours
        constexpr int longestKey = 32;
        return !hasOtherWays && rounds > 0 && rounds <= mostRounds && keySize > 0 && keySize <= longestKey;
    }
};

namespace
{
const QString manifestName = QStringLiteral("META-INF/manifest.xml");
constexpr int checkedSize = 1024; // packed bytes, of which there is a checksum
constexpr int blockSize = 16;
constexpr int keySize = 32;
constexpr int saltSize = 16;
constexpr int roundsWritten = 100000;

constexpr const char *sha256 = "http://www.w3.org/2000/09/xmldsig#sha256";
constexpr const char *aes256 = "http://www.w3.org/2001/04/xmlenc#aes256-cbc";
constexpr const char *checksumOfStart = "urn:oasis:names:tc:opendocument:xmlns:manifest:1.0#sha256-1k";

QByteArray checksumOf(const QByteArray &packed, Hash::Algorithm algorithm)
{
    return Hash::hash(packed.left(checkedSize), algorithm);
}

/// Older files have short names, newer ones addresses that end alike.
Hash::Algorithm hashNamed(const QString &name)
{
    return name.contains("sha256", Qt::CaseInsensitive) ? Hash::Sha256 : Hash::Sha1;
}

void readElement(const QXmlStreamReader &reader, EntryEncryption &encryption)
{
    const auto value = [attributes = reader.attributes()](const char *name) { return attributes.value(VyXmlNS::manifest, QLatin1String(name)).toString(); };
    const auto bytes = [&](const char *name) { return QByteArray::fromBase64(value(name).toLatin1()); };
    if (reader.name() == "encryption-data") {
        encryption.checksumHash = hashNamed(value("checksum-type"));
        encryption.checksum = bytes("checksum");
    } else if (reader.name() == "algorithm") {
        const QString name = value("algorithm-name");
        encryption.cipher = name.contains("blowfish", Qt::CaseInsensitive) ? Cipher::Blowfish : Cipher::Aes;
        encryption.hasOtherWays |= encryption.cipher == Cipher::Aes && !name.endsWith("-cbc");
        encryption.initialVector = bytes("initialisation-vector");
    } else if (reader.name() == "start-key-generation") {
        encryption.passwordHash = hashNamed(value("start-key-generation-name"));
    } else if (reader.name() == "key-derivation") {
        encryption.hasOtherWays |= !value("key-derivation-name").endsWith("pbkdf2", Qt::CaseInsensitive);
        encryption.rounds = value("iteration-count").toInt();
        encryption.salt = bytes("salt");
        if (!value("key-size").isEmpty())
            encryption.keySize = value("key-size").toInt();
    }
}

QByteArray withoutEncryption(const QByteArray &manifest)
{
    QByteArray plain;
    QXmlStreamReader reader(manifest);
    QXmlStreamWriter writer(&plain);
    while (!reader.atEnd()) {
        reader.readNext();
        if (reader.isStartElement() && reader.name() == "encryption-data")
            reader.skipCurrentElement();
        else if (!reader.hasError())
            writer.writeCurrentToken(reader);
    }
    return plain;
}
}

// ---- Reading

EncryptedPackageReader::EncryptedPackageReader(std::unique_ptr<PackageReader> package)
    : m_package(std::move(package))
{
    m_error = m_package->errorString();
    m_entries = m_package->entries();
    if (m_error.isEmpty())
        readManifest();
}

EncryptedPackageReader::~EncryptedPackageReader() = default;

void EncryptedPackageReader::readManifest()
{
    const std::unique_ptr<QIODevice> device = m_package->open(manifestName);
    const QByteArray manifest = device ? device->readAll() : QByteArray();
    const bool isWhole = device && m_package->close(*device);
    if (!manifest.contains("encryption-data"))
        return; // and there is no need for it
    if (!isWhole || !readEncryptions(manifest)) {
        m_error = i18n("The directory of the package is damaged.");
        return;
    }

    // The macros of a document may have a password of their own: then they stay as they are.
    const auto isDocument = [this](const Entry &entry) { return !entry.name.contains('/') && m_encryptions.contains(entry.name); };
    m_isLocked = std::any_of(m_entries.cbegin(), m_entries.cend(), isDocument);
    if (!m_isLocked) {
        m_encryptions.clear();
        return;
    }
    m_plainManifest = withoutEncryption(manifest);
    for (Entry &entry : m_entries) {
        if (isDocument(entry) && !m_encryptions[entry.name].isKnown())
            m_error = i18n("The document is protected by a password in a way that is not known here.");
        if (m_encryptions.contains(entry.name))
            entry.size = m_encryptions[entry.name].size;
        else if (entry.name == manifestName)
            entry.size = m_plainManifest.size();
    }
}

/// False if the manifest is no XML.
bool EncryptedPackageReader::readEncryptions(const QByteArray &manifest)
{
    QString name;
    qint64 size = 0;
    QXmlStreamReader reader(manifest);
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (reader.name() == "file-entry") {
            name = reader.attributes().value(VyXmlNS::manifest, QLatin1String("full-path")).toString();
            size = reader.attributes().value(VyXmlNS::manifest, QLatin1String("size")).toLongLong();
        } else if (reader.name() != "manifest") {
            m_encryptions[name].size = size;
            readElement(reader, m_encryptions[name]);
        }
    }
    return !reader.hasError();
}

/// Damage is no fault of the password: as long as nothing contradicts it, it is the right one.
bool EncryptedPackageReader::unlock(const QString &password)
{
    m_password = password.toUtf8();
    m_keys.clear();
    bool isContradicted = false;
    for (const Entry &entry : m_entries) {
        if (entry.name.contains('/') || !m_encryptions.contains(entry.name))
            continue;
        QByteArray packed;
        const Outcome outcome = decrypt(entry.name, packed);
        m_isLocked = m_isLocked && outcome != Opened;
        if (!m_isLocked)
            return true;
        isContradicted |= outcome == WrongPassword;
    }
    m_isLocked = isContradicted;
    return !m_isLocked;
}

QByteArray EncryptedPackageReader::keyFor(const EntryEncryption &encryption)
{
    QByteArray &key = m_keys[encryption.salt];
    if (key.isEmpty())
        key = Cipher::derivedKey(Hash::hash(m_password, encryption.passwordHash), encryption.salt, encryption.rounds, encryption.keySize);
    return key;
}

EncryptedPackageReader::Outcome EncryptedPackageReader::decrypt(const QString &name, QByteArray &packed)
{
    const EntryEncryption &encryption = m_encryptions[name];
    const std::unique_ptr<QIODevice> entry = m_package->open(name);
    const QByteArray data = entry ? entry->readAll() : QByteArray();
    if (!entry || !m_package->close(*entry) || !encryption.isKnown())
        return Damaged;
    packed = Cipher::decrypted(encryption.cipher, data, keyFor(encryption), encryption.initialVector);
    if (encryption.cipher == Cipher::Aes) // the last byte counts those that fill up its block
        packed.chop(packed.isEmpty() ? 0 : quint8(packed.back()));
    return checksumOf(packed, encryption.checksumHash) == encryption.checksum ? Opened : WrongPassword;
}

std::unique_ptr<QIODevice> EncryptedPackageReader::open(const QString &name)
{
    m_isOwnEntry = isEncrypted() && (name == manifestName || m_encryptions.contains(name));
    if (!m_isOwnEntry)
        return m_package->open(name);
    auto content = std::make_unique<QBuffer>();
    if (name == manifestName) {
        content->setData(m_plainManifest);
        content->open(QIODevice::ReadOnly);
        return content;
    }
    if (m_isLocked || decrypt(name, content->buffer()) != Opened)
        return nullptr;
    auto unpacked = std::make_unique<KCompressionDevice>(content.release(), true, KCompressionDevice::GZip);
    unpacked->setSkipHeaders();
    if (!unpacked->open(QIODevice::ReadOnly))
        return nullptr;
    return unpacked;
}

bool EncryptedPackageReader::close(QIODevice &entry)
{
    if (!m_isOwnEntry)
        return m_package->close(entry);
    char more = 0;
    return entry.read(&more, 1) == 0; // the manifest may say less than there is
}

// ---- Writing

EncryptedPackageWriter::EncryptedPackageWriter(std::unique_ptr<PackageWriter> package, const QString &password, const QByteArray &type)
    : m_package(std::move(package))
    , m_type(type)
    , m_salt(Cipher::random(saltSize))
    , m_key(Cipher::derivedKey(Hash::hash(password.toUtf8(), Hash::Sha256), m_salt, roundsWritten, keySize))
{
    m_error = m_package->errorString();
}

EncryptedPackageWriter::~EncryptedPackageWriter() = default;

std::unique_ptr<QIODevice> EncryptedPackageWriter::open(const QString &name, bool)
{
    m_name = name;
    m_packed.clear();
    m_size = 0;
    const bool isPlain = name.startsWith("META-INF/"); // what stands there says how to read the rest
    return std::make_unique<ZipEntryWriter>(!isPlain, [this](VyAhead<PackedBlock> packed, bool) {
        m_ahead.push_back(std::move(packed));
        takePacked(std::size_t(QThread::idealThreadCount()));
        return true;
    });
}

void EncryptedPackageWriter::takePacked(std::size_t mostLeft)
{
    while (m_ahead.size() > mostLeft) {
        const PackedBlock block = m_ahead.front().take();
        m_ahead.pop_front();
        m_packed += block.data;
        m_size += block.size;
    }
}

bool EncryptedPackageWriter::close(QIODevice &entry)
{
    static_cast<ZipEntryWriter &>(entry).finish();
    takePacked(0);
    if (m_name == manifestName) {
        m_plainManifest = m_packed;
        return true;
    }
    if (m_name.startsWith("META-INF/"))
        return write(m_packed, true);

    m_written.push_back({m_name, m_size, checksumOf(m_packed, Hash::Sha256), Cipher::random(blockSize)});
    const int missing = blockSize - m_packed.size() % blockSize;
    m_packed.append(missing, char(missing));
    const QByteArray encrypted = Cipher::encrypted(Cipher::Aes, m_packed, m_key, m_written.back().initialVector);
    if (encrypted.size() == m_packed.size())
        return write(encrypted, false);
    m_error = i18n("The document could not be encrypted.");
    return false;
}

bool EncryptedPackageWriter::write(const QByteArray &data, bool isCompressed)
{
    const std::unique_ptr<QIODevice> entry = m_package->open(m_name, isCompressed);
    const bool isWritten = entry && entry->write(data) == data.size();
    const bool isClosed = entry && m_package->close(*entry);
    m_error = m_package->errorString();
    return isWritten && isClosed;
}

bool EncryptedPackageWriter::finalize(const std::function<void()> &replaces)
{
    m_name = manifestName;
    const bool isWritten = write(manifest(), true) && m_package->finalize(replaces);
    m_error = m_package->errorString();
    return isWritten;
}

void EncryptedPackageWriter::addEncryption(VyXmlWriter &writer, const Written &entry) const
{
    writer.addAttribute("manifest:size", entry.size);
    writer.startElement("manifest:encryption-data");
    writer.addAttribute("manifest:checksum-type", checksumOfStart);
    writer.addAttribute("manifest:checksum", entry.checksum.toBase64());
    writer.startElement("manifest:algorithm");
    writer.addAttribute("manifest:algorithm-name", aes256);
    writer.addAttribute("manifest:initialisation-vector", entry.initialVector.toBase64());
    writer.endElement();
    writer.startElement("manifest:start-key-generation");
    writer.addAttribute("manifest:start-key-generation-name", sha256);
    writer.addAttribute("manifest:key-size", keySize);
    writer.endElement();
    writer.startElement("manifest:key-derivation");
    writer.addAttribute("manifest:key-derivation-name", "PBKDF2");
    writer.addAttribute("manifest:key-size", keySize);
    writer.addAttribute("manifest:iteration-count", roundsWritten);
    writer.addAttribute("manifest:salt", m_salt.toBase64());
    writer.endElement();
    writer.endElement();
}

/// That of the document, with all that was written and how.
QByteArray EncryptedPackageWriter::manifest() const
{
    MarkupBuffer buffer;
    VyXmlWriter &writer = *buffer.writer();
    writer.startDocument("manifest:manifest");
    writer.startElement("manifest:manifest");
    writer.addAttribute("xmlns:manifest", VyXmlNS::manifest);
    writer.addAttribute("manifest:version", "1.2");
    QHash<QString, Written> left;
    for (const Written &entry : m_written)
        left.insert(entry.name, entry);
    QXmlStreamReader reader(m_plainManifest);
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement || reader.name() != "file-entry")
            continue;
        writer.startElement("manifest:file-entry");
        const QXmlStreamAttributes attributes = reader.attributes();
        for (const QXmlStreamAttribute &attribute : attributes) {
            if (attribute.name() != "size")
                writer.addAttribute(("manifest:" + attribute.name().toUtf8()).constData(), attribute.value().toString());
        }
        const auto written = left.find(attributes.value(VyXmlNS::manifest, QLatin1String("full-path")).toString());
        if (written != left.end()) {
            addEncryption(writer, *written);
            left.erase(written);
        }
        writer.endElement();
    }
    const auto addEntry = [&](const QString &name, const QByteArray &type) {
        writer.startElement("manifest:file-entry");
        writer.addAttribute("manifest:full-path", name);
        writer.addAttribute("manifest:media-type", type);
    };
    if (m_plainManifest.isEmpty()) {
        addEntry("/", m_type);
        writer.endElement();
    }
    for (const Written &entry : m_written) {
        if (!left.contains(entry.name))
            continue;
        addEntry(entry.name, QByteArray());
        addEncryption(writer, entry);
        writer.endElement();
    }
    writer.endElement();
    writer.endDocument();
    return buffer.bytes();
}
