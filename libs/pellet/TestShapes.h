// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyShape.h"
#include "VyShapeLoadingContext.h"
#include "VyShapeRegistry.h"
#include "VyShapeSavingContext.h"

#include <QBuffer>
#include <VyEmbeddedDocumentSaver.h>
#include <VyGenStyles.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfStylesReader.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

/// Small packages with drawings, and the shapes that are made of them.
namespace TestShapes
{
using Files = QMap<QString, QByteArray>;

// The markup is kept without its wrapping elements, which zipped() adds and saved() takes off, so
// what was saved can be packed and loaded again.
struct Package {
    QByteArray commonStyles;
    QByteArray automaticStyles;
    QByteArray fonts;
    QByteArray drawings;
    // Contents by path within the package.
    Files files;
};

// Builds the whole package in memory. Content, styles and other files are written one after
// another, and the manifest is closed last because each file adds an entry to it.
inline QByteArray zipped(const Package &package)
{
    QBuffer buffer;
    const std::unique_ptr<VyStore> store(
        VyStore::createStore(&buffer, VyStore::Write, "application/vnd.oasis.opendocument.spreadsheet"));
    VyOdfWriteStore odfStore(store.get());
    VyXmlWriter *manifest = odfStore.manifestWriter();
    odfStore.contentWriter()->addCompleteElement("<office:font-face-decls>" + package.fonts
                                                 + "</office:font-face-decls><office:automatic-styles>"
                                                 + package.automaticStyles + "</office:automatic-styles>");
    // Drawings stand directly in the body, without a sheet around them, which is where Shapes
    // looks for them.
    odfStore.bodyWriter()->addCompleteElement("<office:body>" + package.drawings + "</office:body>");
    odfStore.closeContentWriter();
    QBuffer styles;
    std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(&styles, "office:document-styles"));
    writer->addCompleteElement("<office:styles>" + package.commonStyles + "</office:styles>");
    // Closes the root element, whose name was given when the writer was created.
    writer->endElement();
    writer->endDocument();
    writer.reset();
    store->addDataToFile(styles.data(), "styles.xml");
    for (auto file = package.files.cbegin(); file != package.files.cend(); ++file) {
        store->addDataToFile(file.value(), file.key());
        // A made-up type from the last three letters of the ending: "a.png" gets
        // "application/x-png", "a.jpeg" gets "application/x-peg".
        manifest->addManifestEntry(file.key(), "application/x-" + file.key().section('.', -1).right(3));
    }
    // Listed in every package, whether or not the files include such an object.
    manifest->addManifestEntry("Object 1/", "application/vnd.oasis.opendocument.chart");
    odfStore.closeManifestWriter();
    store->finalize();
    return buffer.data();
}

/// The shapes of a package, which is gone when this is made.
class Shapes
{
public:
    // Packs the package and loads it again through the store and the registry. Store, reader and
    // contexts all end with the constructor, so the shapes can't rely on them afterwards.
    explicit Shapes(const Package &package)
    {
        // The buffer works on these bytes without a copy, so they have to outlive it.
        QByteArray data = zipped(package);
        QBuffer buffer(&data);
        const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Read));
        VyOdfReadStore odfStore(store.get());
        QString message;
        if (!odfStore.loadAndParse(message))
            qFatal("%s", qUtf8Printable(message));
        VyOdfLoadingContext odfContext(odfStore.styles(), store.get());
        VyShapeLoadingContext context(odfContext, nullptr);
        // Has to be known before the first shape is loaded below.
        VyShapeLoadingContext::addAdditionalAttributeData({VyXmlNS::table, "end-x", "table:end-x"});
        const VyXmlElement body = VyXml::namedItemNS(odfStore.contentDoc().documentElement(), VyXmlNS::office, "body");
        // Shapes are kept in the order of their elements.
        for (VyXmlElement child = body.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
            shapes.emplace_back(VyShapeRegistry::instance()->createShapeFromOdf(child, context));
    }

    // Saves the shapes first, as that is what fills the styles and the context, then collects the
    // styles, and last the files. The offset applies to every shape.
    Package saved(const QTransform &offset = QTransform()) const
    {
        QBuffer body;
        VyXmlWriter writer(&body);
        VyGenStyles styles;
        VyEmbeddedDocumentSaver saver;
        VyShapeSavingContext context(writer, styles, saver);
        for (const auto &shape : shapes) {
            // Set for the time of saving only, so that the context holds no offset for a shape
            // that is done.
            context.addShapeOffset(shape.get(), offset);
            shape->saveOdf(context);
            context.removeShapeOffset(shape.get());
        }

        Package package;
        package.drawings = (writer.device(), body.data());
        package.commonStyles = place(styles, VyGenStyles::DocumentStyles, "office:styles");
        package.automaticStyles = place(styles, VyGenStyles::ContentAutomaticStyles, "office:automatic-styles");
        package.fonts = place(styles, VyGenStyles::FontFaceDecls, "office:font-face-decls");

        QBuffer zip;
        QBuffer manifestBuffer;
        VyXmlWriter manifest(&manifestBuffer);
        std::unique_ptr<VyStore> store(VyStore::createStore(&zip, VyStore::Write));
        // The store is finalized only if the data went in. The manifest is needed for the call,
        // but its text isn't returned.
        if (!context.saveDataCenter(store.get(), &manifest) || !store->finalize())
            qFatal("files cannot be saved");
        // The same bytes are opened again for reading, to list what has really been stored.
        zip.close();
        store.reset(VyStore::createStore(&zip, VyStore::Read));
        const QStringList names = store->fileNames();
        // Indexing creates an empty entry, which extractFile() is given to fill.
        for (const QString &name : names)
            store->extractFile(name, package.files[name]);
        return package;
    }

    std::vector<std::unique_ptr<VyShape>> shapes;

private:
    // Returns the styles of one place without the wrapper, ready for a field of Package.
    static QByteArray place(const VyGenStyles &styles, VyGenStyles::Place place, const QByteArray &wrapper)
    {
        QBuffer buffer;
        VyXmlWriter writer(&buffer);
        styles.saveOdfStyles(place, &writer);
        // The comma calls device() first and drops its result; the value is the bytes of the
        // buffer.
        QByteArray markup = (writer.device(), buffer.data());
        // Matches the opening tag only when it has no attributes.
        markup.replace('<' + wrapper + '>', "").replace("</" + wrapper + '>', "");
        return markup;
    }
};
}
