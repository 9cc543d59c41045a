// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfExporter.h"

#include "VyFilterChain.h"

#include <MarkupBuffer.h>
#include <VyGenStyles.h>
#include <VyOdfWriters.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyStoreDevice.h>
#include <VyXmlWriter.h>

namespace
{
/// Puts a part with one child of its root into the package; `write` fills that child.
template<class Write>
bool addPart(VyStore *store, VyXmlWriter *manifest, const char *entry, const char *root, const char *child, Write write)
{
    // If the entry can't be opened, nothing has reached the manifest yet, so the two stay in step.
    if (!store->open(entry))
        return false;
    VyStoreDevice device(store);
    std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&device, root));
    writer->startElement(child);
    write(*writer);
    writer->endElement();
    writer->endElement();
    writer->endDocument();
    // The writer works on the device, and so on the open entry. It has to be gone before close()
    // ends that entry; left to the end of the scope it would outlive the entry.
    writer.reset();
    manifest->addManifestEntry(entry, "text/xml");
    return store->close();
}
}

// "text" becomes "office:text", the tag that writePackage() opens inside office:body.
VyOdfExporter::VyOdfExporter(const QString &bodyElement, QObject *parent)
    : VyFilter(parent)
    , m_bodyElement("office:" + bodyElement.toUtf8())
{
}

// The order matters: types are checked first, then the input is opened, and only then is a package
// created. A refused type or an unreadable input therefore ends the conversion before there is any
// output.
VyFilter::ConversionStatus VyOdfExporter::convert(const QByteArray &from, const QByteArray &to)
{
    if (!acceptsSourceMimeType(from) || !acceptsDestinationMimeType(to))
        return StatusNotHandled;
    // This relies on StatusOk being zero: any other status counts as true and is passed on.
    if (const ConversionStatus status = openInput())
        return status;
    const std::unique_ptr<VyStore> output = m_chain->createPackage(to);
    if (output->bad())
        return StatusFileNotFound;
    return writePackage(output.get(), to);
}

// Each early return leaves before finalize(), which is the last call and is reached only when all
// steps before it succeeded.
VyFilter::ConversionStatus VyOdfExporter::writePackage(VyStore *output, const QByteArray &to)
{
    VyOdfWriteStore odfStore(output);
    VyXmlWriter *manifest = odfStore.manifestWriter(to);
    VyXmlWriter *content = odfStore.contentWriter();
    VyXmlWriter *body = odfStore.bodyWriter();
    if (!manifest || !content || !body)
        return StatusWriteFailed;

    // Styles and metadata gather in memory while createDocument() fills the body. They are written
    // afterwards, when the last style is known.
    VyGenStyles styles;
    MarkupBuffer meta;
    VyOdfWriters writers;
    writers.bodyWriter = body;
    writers.mainStyles = &styles;
    writers.manifestWriter = manifest;
    writers.metaWriter = meta.writer();

    // Both elements stay open during createDocument(), so it can still add attributes to the inner
    // one before its first child.
    body->startElement("office:body");
    body->startElement(m_bodyElement);
    const ConversionStatus status = createDocument(output, &writers);
    if (status != StatusOk)
        return status;
    body->endElement();
    body->endElement();

    // OpenDocument wants fonts and automatic styles ahead of the body, yet they are known only
    // once the body is done. Hence the separate body writer, and hence these calls before the
    // content is closed.
    styles.saveOdfStyles(VyGenStyles::FontFaceDecls, content);
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, content);
    if (!odfStore.closeContentWriter())
        return StatusWriteFailed;
    manifest->addManifestEntry("content.xml", "text/xml");

    const auto writeMeta = [&](VyXmlWriter &writer) { writer.addCompleteElement(meta.bytes()); };
    const QByteArray settings = settingsSets();
    const auto writeSettings = [&](VyXmlWriter &writer) { writer.addCompleteElement(settings); };
    // The chain stops at the first failure. The manifest is closed only after the parts have
    // entered themselves in it, and without any settings there is no settings.xml.
    const bool written = styles.saveOdfStylesDotXml(output, manifest)
        && addPart(output, manifest, "meta.xml", "office:document-meta", "office:meta", writeMeta)
        && (settings.isEmpty() || addPart(output, manifest, "settings.xml", "office:document-settings", "office:settings", writeSettings))
        && odfStore.closeManifestWriter() && output->finalize();
    return written ? StatusOk : StatusWriteFailed;
}

/// A set without items is none.
QByteArray VyOdfExporter::settingsSets() const
{
    // A call through a pointer to a virtual method still reaches the override of the derived
    // filter.
    const struct {
        const char *name;
        void (VyOdfExporter::*write)(VyXmlWriter *) const;
    } sets[] = {{"ooo:view-settings", &VyOdfExporter::writeViewSettings}, {"ooo:configuration-settings", &VyOdfExporter::writeConfigurationSettings}};
    MarkupBuffer markup;
    for (const auto &set : sets) {
        // The items go into a buffer of their own, so that it is known whether there are any
        // before the element around them is started.
        MarkupBuffer items;
        (this->*set.write)(items.writer());
        if (items.bytes().isEmpty())
            continue;
        markup.writer()->startElement("config:config-item-set");
        markup.writer()->addAttribute("config:name", set.name);
        markup.writer()->addCompleteElement(items.bytes());
        markup.writer()->endElement();
    }
    return markup.bytes();
}

VyFilter::ConversionStatus VyOdfExporter::openInput()
{
    return StatusOk;
}

// Writes nothing, so settingsSets() leaves this set out.
void VyOdfExporter::writeConfigurationSettings(VyXmlWriter *) const
{
}

void VyOdfExporter::writeViewSettings(VyXmlWriter *) const
{
}
