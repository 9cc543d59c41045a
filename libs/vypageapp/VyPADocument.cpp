// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPADocument.h"

#include "SharedStyles.h"
#include "VyPAPage.h"
#include "VyPAView.h"

#include <KLocalizedString>
#include <PageShapeFactories.h>
#include <QBuffer>
#include <QFile>
#include <QPainter>
#include <VyDocumentResourceManager.h>
#include <VyEmbeddedDocumentSaver.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfScripts.h>
#include <VyOdfStylesReader.h>
#include <VyOdfWriteStore.h>
#include <VyPart.h>
#include <VyShapeFactoryBase.h>
#include <VyShapeLoadingContext.h>
#include <VyShapePaintingContext.h>
#include <VyShapeRegistry.h>
#include <VyShapeSavingContext.h>
#include <VySharedContent.h>
#include <VyStore.h>
#include <VyViewConverter.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>
#include <saveDrawing.h>

namespace
{
// Keeps a document as one ordered list of body parts, pages among other markup, and moves it
// between that list and an ODF package. Files and the built-in empty drawing both go through
// load(), which reads the shared styles first, then the body, and then lets shared contents take
// their own markup out of it. Saving goes through the member saveDrawing(), which writes styles
// and the body element around a callback; that callback writes either the whole body or chosen
// shapes of one page. Settings and scripts travel beside the drawing.
constexpr const char *settingsEntry = "settings.xml";
}

struct VyPADocument::Private {
    // The pages go first, then what their shapes use.
    VyDocumentResourceManager resources;
    // Declared before body and so destroyed after it, because pages keep plain pointers to the
    // masters that this object hands out.
    std::unique_ptr<SharedStyles> styles = std::make_unique<SharedStyles>();
    std::vector<std::unique_ptr<VyShape>> body; // pages, and what stands before and after them
    // The bytes of the entry as they were read. Empty means that saveOdf() writes no such entry.
    QByteArray settings;
    VyOdfScripts scripts;
    bool isReadWrite = true;
};

VyPADocument::VyPADocument(VyPart *part)
    : VyDocument(part)
    , d(new Private)
{
    addPageShapeFactories();
    d->resources.setUndoStack(undoStack());
    const auto factories = VyShapeRegistry::instance()->values();
    // Happens once, at construction. sharedContents() later looks among the direct children of
    // this same manager.
    for (const VyShapeFactoryBase *factory : factories)
        factory->newDocumentResourceManager(&d->resources);
}

// This body runs before d is destroyed, so the commands go while the pages and resources still
// exist.
VyPADocument::~VyPADocument()
{
    undoStack()->clear(); // commands own the shapes that are out
}

// ---- Pages and shapes

QList<VyPAPage *> VyPADocument::pages() const
{
    // Built anew on each call, in document order. The index of a page here is its number less one,
    // as load() counts them.
    QList<VyPAPage *> pages;
    for (const auto &part : d->body) {
        if (auto *page = dynamic_cast<VyPAPage *>(part.get()))
            pages.append(page);
    }
    return pages;
}

// Climbs to the outermost container, so a shape inside a group on a page gives the page. A shape
// without a parent gives null, and so does an outermost container of another type.
VyPAPage *VyPADocument::pageOf(const VyShape *shape) const
{
    VyShapeContainer *container = shape->parentContainer();
    while (container && container->parentContainer())
        container = container->parentContainer();
    return dynamic_cast<VyPAPage *>(container);
}

// The styles decide by the layer of the shape; onPaper matters because a layer may be shown on the
// screen alone or in print alone.
QList<VyShape *> VyPADocument::visibleShapes(const VyPAPage *page, bool onPaper) const
{
    QList<VyShape *> visible;
    const auto shapes = page->shapes();
    std::copy_if(shapes.begin(), shapes.end(), std::back_inserter(visible), [&](const VyShape *shape) { return !d->styles->isHidden(shape, onPaper); });
    return visible;
}

// A shape that already has a container stays there. The signal is sent in either case.
void VyPADocument::addShape(VyShape *shape)
{
    if (!shape->parentContainer() && !pages().isEmpty())
        pages().first()->addShape(shape);
    Q_EMIT shapeAdded(shape);
}

// The shape is taken out but not deleted, so whoever holds it afterwards owns it. The signal comes
// after the removal.
void VyPADocument::removeShape(VyShape *shape)
{
    if (VyShapeContainer *container = shape->parentContainer())
        container->removeShape(shape);
    Q_EMIT shapeRemoved(shape);
}

bool VyPADocument::canChangeShapes() const
{
    return d->isReadWrite;
}

bool VyPADocument::isLocked(const VyShape *shape) const
{
    return d->styles->isLocked(shape);
}

VyDocumentResourceManager *VyPADocument::resourceManager() const
{
    return &d->resources;
}

void VyPADocument::setReadWrite(bool readWrite)
{
    // Stored before the base class is called, so that whatever reacts to that call already gets
    // the new answer from canChangeShapes().
    d->isReadWrite = readWrite;
    VyDocument::setReadWrite(readWrite);
}

void VyPADocument::finishEditing()
{
    // Without a part there are no views, and the loop has nothing to do.
    const QList<VyView *> views = documentPart() ? documentPart()->views() : QList<VyView *>();
    for (VyView *view : views) {
        if (auto *pageView = qobject_cast<VyPAView *>(view))
            pageView->finishEditing();
    }
}

void VyPADocument::paintContent(QPainter &painter, const QRect &rect)
{
    // Without pages this is null and the size below is invalid, which counts as empty. So the
    // method returns before it uses the page or divides by its width.
    VyPAPage *page = pages().value(0);
    const QSizeF size = page ? page->size() : QSizeF();
    if (size.isEmpty())
        return;
    // A page of 200 by 100 in a square of 100 is shown as 100 by 50 at a scale of 0.5, and the
    // translation below moves it down by 25 to centre it.
    const QSizeF shown = size.scaled(rect.size(), Qt::KeepAspectRatio);
    const qreal scale = shown.width() / size.width();
    const VyViewConverter converter(scale, scale);
    VyShapePaintingContext context{true};
    painter.save();
    painter.translate(rect.x() + (rect.width() - shown.width()) / 2, rect.y() + (rect.height() - shown.height()) / 2);
    painter.setClipRect(QRectF(QPointF(), shown));
    painter.fillRect(QRectF(QPointF(), shown), Qt::white);
    // Paints the paper and what the master adds, but not the page's own shapes; these follow on
    // top.
    page->paintComponent(painter, converter, context);
    const QList<VyShape *> shapes = visibleShapes(page);
    for (VyShape *shape : shapes) {
        painter.save();
        // The second argument combines this with the current transformation. Without it the shape
        // would lose the offset that centres the page.
        painter.setTransform(shape->absoluteTransformation(&converter), true);
        shape->paint(painter, converter, context);
        painter.restore();
    }
    painter.restore();
}

/// Those that have shapes here.
QList<VySharedContent *> VyPADocument::sharedContents() const
{
    auto contents = d->resources.findChildren<VySharedContent *>(QString(), Qt::FindDirectChildrenOnly);
    contents.erase(std::remove_if(contents.begin(), contents.end(), [](const VySharedContent *content) { return !content->isInUse(); }), contents.end());
    return contents;
}

// ---- Loading

void VyPADocument::initEmpty()
{
    // One flat file holds both content and styles, so the same tree is passed for both, and there
    // is no store.
    QFile file(":/vypageapp/empty.fodg");
    file.open(QIODevice::ReadOnly);
    VyXmlDocument empty;
    empty.setContent(&file);
    VyOdfStylesReader reader;
    reader.createStyleMap(empty, true);
    load(empty, empty, reader, nullptr);
    VyDocument::initEmpty();
}

bool VyPADocument::loadOdf(VyOdfReadStore &odfStore)
{
    VyStore *store = odfStore.store();
    VyXmlDocument styles;
    QString message;
    // A package without this entry loads with an empty styles document. One whose entry can't be
    // parsed is refused here, before load() replaces the former pages.
    if (store->hasFile("styles.xml") && !VyOdfReadStore::loadAndParse(store, "styles.xml", styles, message)) {
        setErrorMessage(message); // without them the next save would lose all masters
        return false;
    }
    if (!load(odfStore.contentDoc(), styles, odfStore.styles(), store))
        return false;
    d->scripts.load(odfStore.contentDoc().documentElement(), *store);
    // Cleared first, or a file without settings would be saved with those of the file loaded
    // before it.
    d->settings.clear();
    if (store->hasFile(settingsEntry))
        store->extractFile(settingsEntry, d->settings);
    return true;
}

bool VyPADocument::load(const VyXmlDocument &content, const VyXmlDocument &styles, VyOdfStylesReader &reader, VyStore *store)
{
    const VyXmlElement root = content.documentElement();
    const VyXmlElement officeBody = VyXml::namedItemNS(root, VyXmlNS::office, "body");
    const VyXmlElement drawing = VyXml::namedItemNS(officeBody, VyXmlNS::office, bodyElementName(false));
    // Checked before d is touched, so a document of another kind leaves the present pages alone.
    if (drawing.isNull()) {
        setErrorMessage(i18n("The file is no drawing, but %1.", tagNameToDocumentType(officeBody.firstChildElement().localName())));
        return false;
    }

    const QList<VyPAPage *> oldPages = pages();
    // Held until the method returns, since the signals at the end still pass pointers to these
    // pages.
    const auto oldBody = std::exchange(d->body, {});
    d->styles = std::make_unique<SharedStyles>();
    // Must come before the pages, which look up their masters by name.
    d->styles->load(styles, store, &d->resources);
    d->styles->addFonts(root);
    VyOdfLoadingContext odfContext(reader, store);
    VyShapeLoadingContext context(odfContext, &d->resources);
    context.setCommonStylesStay(true);
    for (VyXmlElement child = drawing.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // Variable declarations, for example, become a part of their own and so keep their place
        // among the pages.
        if (!child.is(VyXmlNS::draw, "page")) {
            d->body.push_back(std::make_unique<VyMarkupShape>());
            d->body.back()->loadOdf(child, context);
            continue;
        }
        auto page = std::make_unique<VyPAPage>();
        page->loadOdf(child, context);
        // A page whose master isn't found keeps the size it has and gets nothing painted beneath
        // its own paper.
        if (VyPAPage *master = d->styles->master(child.attributeNS(VyXmlNS::draw, "master-page-name")))
            page->setMaster(master);
        // The page joins the body in the next line and isn't counted yet: the first one finds 0
        // and gets 1.
        page->setNumber(pages().size() + 1);
        d->body.push_back(std::move(page));
    }
    // Asked for after the shapes are loaded, because a content counts here if it is in use.
    const auto contents = sharedContents();
    for (VySharedContent *content : contents) {
        content->loadOdf(drawing);
        const auto isOwn = [content](const auto &part) {
            const auto *markup = dynamic_cast<const VyMarkupShape *>(part.get());
            return markup && markup->markup().documentElement().namespaceURI() == content->elementNamespace();
        };
        // The content writes its elements itself when saveBody() asks it to; left in the body,
        // they would be there a second time.
        d->body.erase(std::remove_if(d->body.begin(), d->body.end(), isOwn), d->body.end());
    }
    // Sent when the new body is complete. The new page is null if the file has none.
    for (VyPAPage *page : oldPages)
        Q_EMIT replaceActivePage(page, pages().value(0));
    return true;
}

// ---- Saving

void VyPADocument::saveBody(VyShapeSavingContext &context) const
{
    const auto contents = sharedContents();
    // Splits the body so that shared contents can write right before the first page. Declarations,
    // two pages and a trailer come out as declarations, contents, both pages, trailer, contents.
    // Without pages this is the end, and all parts go into the first loop.
    const auto firstPage = std::find_if(d->body.cbegin(), d->body.cend(), [](const auto &part) { return dynamic_cast<const VyPAPage *>(part.get()); });
    for (auto part = d->body.cbegin(); part != firstPage; ++part)
        (*part)->saveOdf(context);
    for (const VySharedContent *content : contents)
        content->saveOdfBeforePages(context);
    for (auto part = firstPage; part != d->body.cend(); ++part)
        (*part)->saveOdf(context);
    for (const VySharedContent *content : contents)
        content->saveOdfBehindPages(context);
}

bool VyPADocument::saveOdf(SavingContext &context)
{
    VyXmlWriter *content = context.odfStore.contentWriter();
    VyXmlWriter *manifest = context.odfStore.manifestWriter();
    if (!content || !manifest)
        return false;
    // Goes into the content ahead of all that saveDrawing() writes there.
    if (!d->scripts.bindings.isEmpty())
        content->addCompleteElement(d->scripts.bindings);
    if (!saveDrawing(context, [this](VyShapeSavingContext &shapeContext) { saveBody(shapeContext); }))
        return false;
    if (!d->settings.isEmpty()) {
        if (!context.odfStore.store()->addDataToFile(d->settings, settingsEntry))
            return false;
        manifest->addManifestEntry(settingsEntry, "text/xml");
    }
    return d->scripts.saveFiles(*context.odfStore.store(), *manifest);
}

// Makes a whole package in memory, with the styles and the page of the first shape, reduced to the
// given shapes. No shapes, or a first shape that stands on no page, give an empty array.
QByteArray VyPADocument::packageOf(const QList<VyShape *> &shapes, bool isForElsewhere) const
{
    const VyPAPage *page = shapes.isEmpty() ? nullptr : pageOf(shapes.first());
    if (!page)
        return QByteArray();
    QBuffer buffer;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Write, nativeMimeType()));
    VyOdfWriteStore odfStore(store.get());
    VyEmbeddedDocumentSaver embeddedSaver;
    SavingContext context{odfStore, embeddedSaver};
    const auto savePage = [&](VyShapeSavingContext &shapeContext) {
        shapeContext.setForElsewhere(isForElsewhere);
        page->saveOdf(shapeContext, shapes);
    };
    // The order counts: the manifest is closed after the drawing is written, and the store is
    // finalized last. If a step fails, the rest is skipped and the partial buffer is dropped.
    const bool isSaved = saveDrawing(context, savePage)
        && odfStore.closeManifestWriter() && store->finalize();
    return isSaved ? buffer.data() : QByteArray();
}

bool VyPADocument::saveDrawing(SavingContext &context, const std::function<void(VyShapeSavingContext &)> &savePages) const
{
    // The leading colons call the free function; without them this method would be meant.
    return ::saveDrawing(context.odfStore, context.embeddedSaver, [&](VyShapeSavingContext &shapeContext) {
        VyXmlWriter &body = shapeContext.xmlWriter();
        d->styles->save(shapeContext);
        body.startElement("office:body");
        body.startElement(bodyElementName(true).toLatin1());
        savePages(shapeContext);
        body.endElement();
        body.endElement();
    });
}
