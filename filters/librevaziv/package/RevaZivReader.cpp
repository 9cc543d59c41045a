// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivReader.h"

#include "RevaZivImport.h"

#include <KLocalizedString>
#include <QMimeDatabase>
#include <VyOdf.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
// Gives the XML readers what they share: errors that carry a conversion status, checks for
// expected elements and namespaces, copying of files along with their manifest entries, and a
// stack of graphic styles for shapes. A failed check raises an error and returns false. Since the
// stream yields no more elements after an error, loops in the callers run out by themselves, and
// failure() then tells the status.
const char RevaZivReader::constAuto[] = "auto";

RevaZivReader::RevaZivReader(VyOdfWriters *writers)
    : VyOdfWriters(writers)
{
}

RevaZivReader::~RevaZivReader() = default;

void RevaZivReader::raiseError(const QString &message, VyFilter::ConversionStatus status)
{
    // The first error wins. Later ones are mostly its consequences and would replace the message
    // and status that name the cause.
    if (hasError())
        return;
    m_failure = status;
    QXmlStreamReader::raiseError(message);
}

VyFilter::ConversionStatus RevaZivReader::failure() const
{
    return hasError() ? m_failure : VyFilter::StatusOk;
}

void RevaZivReader::clear()
{
    // The status for errors that the XML parser finds by itself, as these don't pass through
    // raiseError() above.
    m_failure = VyFilter::StatusWrongElement;
    QXmlStreamReader::clear();
}

bool RevaZivReader::expectEl(const char *qualifiedName)
{
    if (isStartElement() && this->qualifiedName() == QLatin1String(qualifiedName))
        return true;
    // Outside of elements there is no name to show, so the message gives the kind of token
    // instead.
    raiseError(i18n("Start element \"%1\" expected, found \"%2\"", QString::fromLatin1(qualifiedName),
                    isStartElement() ? this->qualifiedName().toString() : tokenString()));
    return false;
}

bool RevaZivReader::expectElEnd(const char *qualifiedName)
{
    if (isEndElement() && this->qualifiedName() == QLatin1String(qualifiedName))
        return true;
    raiseError(i18n("End element \"%1\" expected, found \"%2\"", QString::fromLatin1(qualifiedName),
                    isEndElement() || isStartElement() ? this->qualifiedName().toString() : tokenString()));
    return false;
}

bool RevaZivReader::expectNS(const char *uri)
{
    if (namespaceUri() == QLatin1String(uri))
        return true;
    raiseNSNotFoundError(uri);
    return false;
}

void RevaZivReader::raiseNSNotFoundError(const char *uri)
{
    raiseError(i18n("Namespace \"%1\" not found", QString::fromLatin1(uri)));
}

bool RevaZivReader::startPart(const char *qualifiedName, const char *uri)
{
    // Needs a reader that hasn't read anything yet: StartDocument is only ever the first token.
    if (readNext() != StartDocument)
        return false;
    do {
        readNext(); // comments may stand before the root
    } while (!atEnd() && !isStartElement());
    // The namespace is checked only if the name fits.
    return expectEl(qualifiedName) && expectNS(uri);
}

bool RevaZivReader::readBooleanAttr(const char *name, bool defaultValue) const
{
    const QXmlStreamAttributes all = attributes();
    if (!all.hasAttribute(QLatin1String(name)))
        return defaultValue;
    const QStringRef value = all.value(QLatin1String(name));
    // Every value but these three counts as true, so "1", "true" and "on" need no mention.
    return value != "0" && value != "false" && value != "off";
}

bool RevaZivReader::requireAttribute(const QXmlStreamAttributes &attributes, const char *name)
{
    if (attributes.hasAttribute(QLatin1String(name)))
        return true;
    raiseError(i18n("\"%1\" needs the attribute \"%2\"", qualifiedName().toString(), QString::fromLatin1(name)));
    return false;
}

void RevaZivReader::addManifestEntryForFile(const QString &path)
{
    // Goes by the extension alone, because the path is one in the output and not a file on disk
    // that could be looked into.
    manifestWriter->addManifestEntry(path, QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name());
}

QString RevaZivReader::copyFile(RevaZivImport &import, const QString &source, const QString &folder)
{
    if (!import.hasPart(source))
        return QString();
    // The source is the key, so a picture used twice is stored once. "word/media/image1.png"
    // becomes "Pictures/image1.png", and an image1.png from another folder
    // "Pictures/image1_2.png".
    const QString name = import.freeName(source, folder + source.section('/', -1));
    const VyFilter::ConversionStatus status = import.copyFile(source, name);
    // Only a failed write stops the reader. A source that is missing or can't be read gives an
    // empty name, and reading goes on without it.
    if (status == VyFilter::StatusWriteFailed)
        raiseError(QString(), status); // which says it all
    return status == VyFilter::StatusOk ? name : QString();
}

QString RevaZivReader::copyPicture(RevaZivImport &import, const QString &source)
{
    const QString name = copyFile(import, source, "Pictures/");
    if (!name.isEmpty()) {
        manifestWriter->addManifestEntry("Pictures/", QString());
        addManifestEntryForFile(name);
    }
    return name;
}

QString RevaZivReader::copyObject(RevaZivImport &import, const QString &source)
{
    const QString name = copyFile(import, source, QString());
    if (!name.isEmpty())
        manifestWriter->addManifestEntry(name, QString::fromLatin1(VyOdf::objectMimeType));
    return name;
}

RevaZivCommonReader::RevaZivCommonReader(VyOdfWriters *writers)
    : RevaZivReader(writers)
    , m_bodyWriter(bodyWriter)
    , m_mainStyles(mainStyles)
{
    // This style stays at the bottom of the stack, so m_currentDrawStyle points to something even
    // outside of shapes.
    m_drawStyles.push_back(std::make_unique<VyGenStyle>(VyGenStyle::GraphicAutoStyle, "graphic"));
    m_currentDrawStyle = m_drawStyles.back().get();
}

RevaZivCommonReader::~RevaZivCommonReader() = default;

// Takes ownership: the style must come from new, and popCurrentDrawStyle() deletes it.
void RevaZivCommonReader::pushCurrentDrawStyle(VyGenStyle *owned)
{
    m_drawStyles.emplace_back(owned);
    m_currentDrawStyle = owned;
}

void RevaZivCommonReader::startShapeStyle()
{
    // Read before the push, which makes the new, empty style the current one. The layer is the
    // only property that is carried over.
    const QString layer = m_currentDrawStyle->property("style:run-through");
    pushCurrentDrawStyle(new VyGenStyle(VyGenStyle::GraphicAutoStyle, "graphic"));
    m_currentDrawStyle->setAutoStyleInStylesDotXml(m_moveToStylesXml);
    if (!layer.isEmpty())
        m_currentDrawStyle->addProperty("style:run-through", layer);
}

void RevaZivCommonReader::popCurrentDrawStyle()
{
    // One pop too many leaves the bottom style in place. Popping destroys the style, so the
    // current pointer has to be set anew, and pointers kept elsewhere become invalid.
    if (m_drawStyles.size() > 1)
        m_drawStyles.pop_back();
    m_currentDrawStyle = m_drawStyles.back().get();
}
}
