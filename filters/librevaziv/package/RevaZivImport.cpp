// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivImport.h"

#include "ComplexShapeHandler.h"
#include "Constants.h"
#include "PackageDecryption.h"
#include "PartCheck.h"
#include "RevaZivDocPropertiesReader.h"
#include "RevaZivReader.h"
#include "RevaZivRelationships.h"

#include <KLocalizedString>
#include <QFile>
#include <QImageReader>
#include <QUrl>
#include <SvgPicture.h>
#include <VyFilterChain.h>
#include <VyStore.h>

namespace REVAZIV
{
namespace
{
// Opens a package, decrypting it if need be, sorts its parts by content type and gives them to
// readers, while pictures and other files are copied into the output store. openInput() has to
// succeed first, since it sets m_package and the table of types; createDocument() then sets
// m_output, which the copying methods write to, and calls parseParts() of the subclass. Readers
// get this object as the loader in their context and so can load further parts. The readings share
// one budget in m_room, and m_names and m_written keep the names in the output apart.
constexpr int largestPart = 512 << 20;
// In pixels, for width and height alike. A picture of 20000 by 20000 with four bytes per pixel
// already takes 1.6 GB.
constexpr int largestSide = 20000;

/// The same documents with macros have types of their own.
const QHash<QByteArray, QByteArray> &macroTypes()
{
    static const QHash<QByteArray, QByteArray> types{
        {ContentTypes::wordDocument, "application/vnd.ms-word.document.macroEnabled.main+xml"},
        {ContentTypes::wordTemplate, "application/vnd.ms-word.template.macroEnabledTemplate.main+xml"},
        {ContentTypes::presentationDocument, "application/vnd.ms-powerpoint.presentation.macroEnabled.main+xml"},
        {ContentTypes::presentationTemplate, "application/vnd.ms-powerpoint.template.macroEnabled.main+xml"},
        {ContentTypes::presentationSlideShow, "application/vnd.ms-powerpoint.slideshow.macroEnabled.main+xml"}};
    return types;
}

bool isReserved(const QString &name)
{
    // The output keeps its own streams under these names. freeName() steers around them: a copied
    // part that wants to be "content.xml" becomes "content_2.xml".
    static const QStringList reserved{"content.xml", "styles.xml", "meta.xml", "settings.xml", "mimetype"};
    return reserved.contains(name) || name.startsWith("META-INF/");
}

/// Whoever unpacks the result must not write outside of it; "a..png" is a name like others.
bool staysInside(const QString &name)
{
    return !name.isEmpty() && !name.split('/').contains("..");
}
}

RevaZivImport::RevaZivImport(const QString &bodyContentElement, QObject *parent)
    : VyOdfExporter(bodyContentElement, parent)
{
}

RevaZivImport::~RevaZivImport() = default;

RevaZivImport::Status RevaZivImport::createDocument(VyStore *output, VyOdfWriters *writers)
{
    // Must be set before parseParts(), during which readers already copy files into the output.
    m_output = output;
    RevaZivRelationships relationships(this);
    QString error;
    const Status status = parseParts(writers, &relationships, error);
    if (status != StatusOk && status != StatusWriteFailed) // the parts aren't to blame for a full disk
        setErrorMessage(error);
    return status;
}

RevaZivImport::Status RevaZivImport::openInput()
{
    const QString path = m_chain->inputFile();
    const QString noDocument = i18n("The file is damaged, or no document of this format.");
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return StatusFileNotFound;
    // A package that needs a password stands inside a compound file.
    const bool isEncrypted = file.read(8) == QByteArray("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8);
    file.close();
    if (isEncrypted) {
        const ClosedPackage package(path);
        if (!package.canBeOpened()) {
            setErrorMessage(noDocument);
            return StatusWrongElement;
        }
        const auto opens = [&](const QString &password) {
            // Each try replaces the data of the one before, and an empty result means that the
            // password didn't fit. setData() does nothing on an open buffer, so the buffer is
            // opened only after unlock() is done.
            m_decrypted.setData(package.opened(password));
            return m_decrypted.size() > 0;
        };
        if (!unlock(opens))
            return StatusPasswordProtected;
        m_decrypted.open(QIODevice::ReadOnly);
    }
    // The store gets a pointer to m_decrypted. That member is declared before m_package and so
    // outlives it on destruction; keep them in this order.
    m_package.reset(isEncrypted ? VyStore::createStore(&m_decrypted, VyStore::Read) : VyStore::createStore(path, VyStore::Read));
    QByteArray types;
    if (m_package->bad() || !m_package->extractFile("[Content_Types].xml", types)) {
        setErrorMessage(noDocument);
        return StatusWrongElement;
    }
    readContentTypes(types);
    return StatusOk;
}

// Fills m_partsByType from the two kinds of entries: "Override" gives the type of one part,
// "Default" that of an extension. The defaults are only collected in the loop and applied after
// it, because an Override may still follow and takes precedence.
void RevaZivImport::readContentTypes(const QByteArray &data)
{
    QHash<QString, QByteArray> byExtension;
    QSet<QString> named;
    QXmlStreamReader reader(data);
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement)
            continue;
        const QXmlStreamAttributes attributes = reader.attributes();
        const QByteArray type = attributes.value("ContentType").toUtf8();
        if (reader.name() == "Override") {
            QString part = attributes.value("PartName").toString();
            // The bool counts as 0 or 1, so exactly one leading slash goes: "/word/document.xml"
            // becomes "word/document.xml".
            part.remove(0, part.startsWith('/'));
            named << part.toLower();
            part = storedName(part);
            if (m_package->hasFile(part)) // many programs list parts that they leave out
                m_partsByType[type] << part.toUtf8();
        } else if (reader.name() == "Default") {
            byExtension.insert(attributes.value("Extension").toString().toLower(), type);
        }
    }
    named << "[content_types].xml"; // which is no part itself
    // If "xml" has a default type and word/document.xml an Override, the latter is listed under
    // its own type alone. Names are compared in lower case but listed as the package spells them.
    // Parts without any type are left out.
    for (const QString &part : m_package->fileNames()) {
        const QByteArray type = byExtension.value(part.section('.', -1).toLower());
        if (!type.isEmpty() && !named.contains(part.toLower()))
            m_partsByType[type] << part.toUtf8();
    }
}

QList<QByteArray> RevaZivImport::partNames(const QByteArray &contentType) const
{
    // Plain parts come before those with macros, which matters to callers that take the first one.
    return m_partsByType.value(contentType) + m_partsByType.value(macroTypes().value(contentType));
}

QString RevaZivImport::mainPart(const QList<QByteArray> &contentTypes, const char *rootElement, const char *schema, RevaZivRelationships &relationships,
                                QString &error) const
{
    QList<QByteArray> parts;
    for (const QByteArray &type : contentTypes)
        parts += partNames(type);
    // The target of the package's own relationship wins if it has one of the wanted types.
    // Otherwise the first part found is taken, in the order of contentTypes, or an empty name if
    // there is none.
    const QByteArray named = relationships.targetForType(QString(), QString(), "officeDocument").toUtf8();
    const QString part = QString::fromUtf8(parts.contains(named) ? named : parts.value(0));
    QXmlStreamReader start(partData(part));
    // For "w:document" the local name is "document". Only a root with this local name but another
    // prefix or namespace is refused here, as in the strict form. A quite different root, or a
    // part that can't be parsed, passes and is left to the reader to report.
    const bool isOther = start.readNextStartElement() && start.name() == QString::fromLatin1(rootElement).section(':', 1)
        && (start.qualifiedName() != QLatin1String(rootElement) || start.namespaceUri() != QLatin1String(schema));
    if (!part.isEmpty() && !isOther)
        return part;
    error = i18n("The file holds no document in the usual, transitional form of Office Open XML, and other forms such as the strict one are not read.");
    return QString();
}

RevaZivImport::Status RevaZivImport::loadAndParseDocument(RevaZivReader *reader, const QString &part, QString &error, Context *context)
{
    if (part.isEmpty() || !m_package->hasFile(part))
        return StatusFileNotFound;
    QByteArray data;
    // The size is asked before extractFile() unpacks the part into memory, so that one above the
    // limit fails without being unpacked.
    if (!m_package->open(part) || m_package->size() > largestPart || !m_package->close() || !m_package->extractFile(part, data)) {
        error = i18n("The part \"%1\" of the document is damaged.", part);
        return StatusUnreadable;
    }
    constexpr qint64 mostRepetitions = 100;
    // The first reading of a part adds a hundred times its size to the budget, and each reading,
    // the first included, takes a tenth of its size. A part of 1000 bytes brings 100000 and costs
    // 100 per reading, which alone makes 1000 readings. The budget is common to all parts and to
    // other callers of takeRoom(), so one part can use up what another has brought.
    if (!m_readParts.contains(part)) {
        m_readParts.insert(part);
        m_room += mostRepetitions * data.size();
    }
    constexpr int readingsForOneWriting = 10; // hundreds of slides may stand on one large layout
    if (!takeRoom(data.size() / readingsForOneWriting)) {
        error = i18n("The document uses the part \"%1\" too often.", part);
        return StatusUnreadable;
    }
    const QString refused = reasonToRefusePart(data);
    if (!refused.isEmpty()) {
        error = i18n("%1: %2", part, refused);
        return StatusWrongElement;
    }
    QBuffer device(&data);
    device.open(QIODevice::ReadOnly);
    reader->clear(); // readers are used more than once
    reader->setDevice(&device);
    if (context) {
        context->loader = this;
        context->loadedPart = part;
    }
    const Status status = reader->read(context);
    // Position and message have to be fetched before setDevice() below, which resets the reader.
    // An error that is already set is more precise and stays.
    if (status != StatusOk && error.isEmpty())
        error = i18n("%1, line %2, column %3: %4", part, reader->lineNumber(), reader->columnNumber(), reader->errorString());
    // The buffer is local, so the reader must not keep a pointer to it.
    reader->setDevice(nullptr);
    return status;
}

RevaZivImport::Status RevaZivImport::loadAndParseDocument(RevaZivReader *reader, const QString &part, Context *context)
{
    QString error;
    const Status status = loadAndParseDocument(reader, part, error, context);
    // The reader has lost its error with its device, so it is raised again here, and the caller
    // finds message and status in the reader. A part that isn't there leaves the text empty and
    // shows in the returned status alone.
    if (!error.isEmpty())
        reader->raiseError(error, status);
    return status;
}

RevaZivImport::Status RevaZivImport::loadAndParseDocument(const QByteArray &contentType, RevaZivReader *reader, VyOdfWriters *writers,
                                                          QString &error, Context *context)
{
    Q_UNUSED(writers)
    const QList<QByteArray> parts = partNames(contentType);
    if (parts.isEmpty()) {
        error = i18n("The document has no part of the type %1.", QString::fromLatin1(contentType));
        return StatusFileNotFound;
    }
    return loadAndParseDocument(reader, QString::fromUtf8(parts.first()), error, context);
}

RevaZivImport::Status RevaZivImport::loadAndParseDocumentIfExists(const QByteArray &contentType, RevaZivReader *reader,
                                                                  VyOdfWriters *writers, QString &error, Context *context)
{
    return partNames(contentType).isEmpty() ? StatusOk : loadAndParseDocument(contentType, reader, writers, error, context);
}

RevaZivImport::Status RevaZivImport::loadAndParseDocumentFromFileIfExists(const QString &part, RevaZivReader *reader,
                                                                          VyOdfWriters *writers, QString &error, Context *context)
{
    Q_UNUSED(writers)
    return hasPart(part) ? loadAndParseDocument(reader, part, error, context) : StatusOk;
}

RevaZivImport::Status RevaZivImport::readProperties(VyOdfWriters *writers, QString &error)
{
    RevaZivDocPropertiesReader reader(writers);
    const Status status = loadAndParseDocumentIfExists(ContentTypes::coreProps, &reader, writers, error);
    QString unimportant;
    // Only the status of the core properties is returned; trouble with the custom ones doesn't
    // stop the import. The same reader can serve twice because loadAndParseDocument() clears it.
    loadAndParseDocumentIfExists(ContentTypes::customProps, &reader, writers, unimportant);
    return status;
}

bool RevaZivImport::takeRoom(qint64 bytes)
{
    // A refused request takes nothing, so a smaller one may still succeed afterwards.
    if (bytes > m_room)
        return false;
    m_room -= bytes;
    return true;
}

bool RevaZivImport::hasPart(const QString &part) const
{
    return !part.isEmpty() && m_package->hasFile(part);
}

QString RevaZivImport::storedName(const QString &part) const
{
    // The name as given is preferred. "media/my%20image.png" becomes "media/my image.png" only if
    // the package lacks the first and has the second. If it has neither, the name comes back
    // unchanged, so callers still have to check that the part exists.
    const QString decoded = QUrl::fromPercentEncoding(part.toUtf8());
    return !m_package->hasFile(part) && m_package->hasFile(decoded) ? decoded : part;
}

QByteArray RevaZivImport::partData(const QString &part) const
{
    QByteArray data;
    return hasPart(part) && m_package->extractFile(part, data) ? data : QByteArray();
}

RevaZivImport::Status RevaZivImport::copyFile(const QString &source, const QString &destination, bool)
{
    if (!hasPart(source) || !staysInside(destination))
        return StatusFileNotFound;
    // The same source may be copied again at no cost, as it is already there. A different source
    // under a name in use fails rather than writing a second entry of that name.
    if (m_written.contains(destination))
        return m_written.value(destination) == source ? StatusOk : StatusWriteFailed;
    QByteArray data;
    if (!m_package->extractFile(source, data))
        return StatusUnreadable;
    if (!m_output->addDataToFile(data, destination))
        return StatusWriteFailed;
    // Noted only after the data is written, so that a failed copy isn't taken for a finished one
    // next time.
    m_written.insert(destination, source);
    return StatusOk;
}

RevaZivImport::Status RevaZivImport::createImage(const QImage &image, const QString &destination)
{
    // The pictures aren't compared: a name in use counts as this very picture. Callers therefore
    // need a name that stands for the content, such as one from nameOfDerivedPicture().
    if (m_written.contains(destination))
        return StatusOk;
    QBuffer buffer;
    if (image.isNull() || !staysInside(destination) || !image.save(&buffer, "PNG"))
        return StatusFailed;
    if (!m_output->addDataToFile(buffer.data(), destination))
        return StatusWriteFailed;
    // The empty source marks a picture that was made here. It equals no part, so copyFile()
    // refuses to put one under this name.
    m_written.insert(destination, QString());
    return StatusOk;
}

RevaZivImport::Status RevaZivImport::imageSize(const QString &source, QSize &size)
{
    QByteArray data = selfContained(partData(source));
    if (data.isEmpty())
        return StatusFileNotFound;
    QBuffer buffer(&data);
    // The reader is only asked for the size; the picture isn't decoded. A format that doesn't tell
    // its size ends as StatusUnreadable.
    size = QImageReader(&buffer).size();
    return size.isValid() ? StatusOk : StatusUnreadable;
}

RevaZivImport::Status RevaZivImport::imageFromFile(const QString &source, QImage &image)
{
    QByteArray data = selfContained(partData(source));
    if (data.isEmpty())
        return StatusFileNotFound;
    QBuffer buffer(&data);
    QImageReader reader(&buffer);
    // Asked before read(), which would allocate memory for all the pixels.
    const QSize size = reader.size();
    if (size.width() > largestSide || size.height() > largestSide)
        return StatusUnreadable;
    return reader.read(&image) ? StatusOk : StatusUnreadable;
}

QString RevaZivImport::freeName(const QString &key, const QString &wanted)
{
    QString &name = m_names[key];
    if (!name.isEmpty())
        return name;
    const auto isTaken = [&](const QString &candidate) {
        // Names that were given out count as taken even if nothing has been written under them
        // yet.
        return isReserved(candidate) || m_written.contains(candidate)
            || std::any_of(m_names.begin(), m_names.end(), [&](const QString &other) { return other == candidate; });
    };
    // The extension starts at the first dot after the last slash, so dots in folders don't matter:
    // "Pictures/a.tar.gz" becomes "Pictures/a_2.tar.gz". Without a dot, left(-1) returns the whole
    // name, and "object" becomes "object_2".
    const int dot = wanted.indexOf('.', wanted.lastIndexOf('/') + 1);
    const QString stem = wanted.left(dot), extension = dot < 0 ? QString() : wanted.mid(dot);
    QString candidate = wanted;
    for (int i = 2; isTaken(candidate); ++i)
        candidate = stem + '_' + QString::number(i) + extension;
    m_names[key] = candidate;
    return candidate;
}

QString RevaZivImport::nameOfDerivedPicture(const QString &source, const QString &key, const QString &suffix)
{
    const QString file = source.section('/', -1);
    // From "ppt/media/image1.emf" and the suffix "-gray" comes "Pictures/image1-gray.png". The key
    // is joined to the source so that several pictures made from one source get names of their
    // own.
    return freeName(source + key, "Pictures/" + file.left(file.lastIndexOf('.')) + suffix + ".png");
}

void RevaZivImport::reportProgress(int percent)
{
    Q_EMIT sigProgress(percent);
}

const QHash<QString, QString> &RevaZivImport::presetShapeEquations() const
{
    return PresetShapes::all().equations;
}

const QHash<QString, QString> &RevaZivImport::presetShapePaths() const
{
    return PresetShapes::all().paths;
}

const QHash<QString, QString> &RevaZivImport::presetShapeTextAreas() const
{
    return PresetShapes::all().textAreas;
}
}
