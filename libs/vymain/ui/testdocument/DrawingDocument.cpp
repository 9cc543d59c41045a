// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingDocument.h"

#include <VyGenStyles.h>
#include <VyOdf.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfStylesReader.h>
#include <VyOdfWriteStore.h>
#include <VyShapeContainer.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeRegistry.h>
#include <VyShapeSavingContext.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace
{
// Keeps a drawing as one page of shapes and moves it between memory and OpenDocument XML. The
// document passes on to its Page whatever concerns shapes; the Page creates them through the shape
// registry when loading and lets them write themselves when saving. addShape() and removeShape()
// change the page before they emit their signals, so receivers that ask for shapes() get the new
// state. Loading fills the page without these signals.
class Page : public VyShapeContainer
{
public:
    // The page has no look of its own here; the canvas paints the white sheet.
    void paintComponent(QPainter &, const VyViewConverter &, VyShapePaintingContext &) override { }

    bool loadOdf(const VyXmlElement &page, VyShapeLoadingContext &context) override
    {
        for (VyXmlElement child = page.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            // An element that gives no shape is skipped, and loading still succeeds.
            if (VyShape *shape = VyShapeRegistry::instance()->createShapeFromOdf(child, context))
                addShape(shape);
        }
        return true;
    }

    void saveOdf(VyShapeSavingContext &context) const override
    {
        context.xmlWriter().startElement("draw:page");
        const QList<VyShape *> children = shapes();
        // Written in the order of the list, which loading follows again child by child.
        for (const VyShape *shape : children)
            shape->saveOdf(context);
        context.xmlWriter().endElement();
    }
};

/// What a new drawing begins with, so that there is something to work on.
constexpr const char *firstShapes = R"(<draw:page
    xmlns:draw="urn:oasis:names:tc:opendocument:xmlns:drawing:1.0"
    xmlns:svg="urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0"
    xmlns:text="urn:oasis:names:tc:opendocument:xmlns:text:1.0">
  <draw:rect svg:x="2cm" svg:y="2cm" svg:width="5cm" svg:height="3cm"><text:p>First</text:p></draw:rect>
  <draw:ellipse svg:x="9cm" svg:y="2cm" svg:width="5cm" svg:height="3cm"><text:p>Second</text:p></draw:ellipse>
  <draw:rect svg:x="5cm" svg:y="7cm" svg:width="4cm" svg:height="4cm"><text:p>Third</text:p></draw:rect>
</draw:page>)";
}

DrawingDocument::DrawingDocument(VyPart *part)
    : VyDocument(part)
    , m_resources(new VyDocumentResourceManager)
    , m_page(new Page)
{
    setNativeMimeType(VyOdf::mimeType(VyOdf::Graphics));
    // Resources get the undo stack of the document rather than one of their own.
    m_resources->setUndoStack(undoStack());
}

DrawingDocument::~DrawingDocument()
{
    // Happens here and not later, as m_page and m_resources still exist until the body of the
    // destructor is done.
    undoStack()->clear(); // commands own the shapes that are out
}

QSizeF DrawingDocument::pageSize()
{
    // At 72 points per inch 595 is about 21 cm and 842 about 29.7 cm, so the first shapes, which
    // reach to 14 cm at the right, fit on the page.
    return {595, 842};
}

QList<VyShape *> DrawingDocument::shapes() const
{
    return m_page->shapes();
}

void DrawingDocument::addShape(VyShape *shape)
{
    m_page->addShape(shape);
    Q_EMIT shapeAdded(shape);
}

// Takes the shape out without deleting it, so that a command can keep it and put it back.
void DrawingDocument::removeShape(VyShape *shape)
{
    m_page->removeShape(shape);
    Q_EMIT shapeRemoved(shape);
}

VyDocumentResourceManager *DrawingDocument::resourceManager() const
{
    return m_resources.get();
}

void DrawingDocument::initEmpty()
{
    VyXmlDocument page;
    page.setContent(firstShapes);
    VyOdfStylesReader noStyles;
    // There is no file behind the first shapes, hence no styles and a null store: firstShapes must
    // not refer to either.
    VyOdfLoadingContext odfContext(noStyles, nullptr);
    VyShapeLoadingContext context(odfContext, m_resources.get());
    m_page->loadOdf(page.documentElement(), context);
    VyDocument::initEmpty();
}

bool DrawingDocument::loadOdf(VyOdfReadStore &odfStore)
{
    const VyXmlElement body = VyXml::namedItemNS(odfStore.contentDoc().documentElement(), VyXmlNS::office, "body");
    const VyXmlElement drawing = VyXml::namedItemNS(body, VyXmlNS::office, "drawing");
    // A file of another kind, such as a text, has no office:drawing in its body and is refused
    // with a message.
    if (drawing.isNull()) {
        setErrorMessage("This is no drawing.");
        return false;
    }
    VyOdfLoadingContext odfContext(odfStore.styles(), odfStore.store());
    VyShapeLoadingContext context(odfContext, m_resources.get());
    // Looks up a single draw:page, as the document has just one to fill.
    return m_page->loadOdf(VyXml::namedItemNS(drawing, VyXmlNS::draw, "page"), context);
}

bool DrawingDocument::saveOdf(SavingContext &context)
{
    VyOdfWriteStore &odfStore = context.odfStore;
    VyGenStyles styles;
    // Connects the shapes with the body and with `styles`, where they collect the automatic styles
    // they need while they write themselves.
    VyShapeSavingContext shapeContext(*odfStore.bodyWriter(), styles, context.embeddedSaver);
    odfStore.bodyWriter()->startElement("office:body");
    odfStore.bodyWriter()->startElement("office:drawing");
    m_page->saveOdf(shapeContext);
    odfStore.bodyWriter()->endElement();
    odfStore.bodyWriter()->endElement();
    // Has to come after the body: before it, `styles` wouldn't know yet what the shapes use.
    styles.saveOdfStyles(VyGenStyles::FontFaceDecls, odfStore.contentWriter());
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, odfStore.contentWriter());
    odfStore.manifestWriter()->addManifestEntry("content.xml", "text/xml");
    // Stops at the first step that fails, and the whole saving then counts as failed.
    return odfStore.closeContentWriter() && styles.saveOdfStylesDotXml(odfStore.store(), odfStore.manifestWriter())
        && shapeContext.saveDataCenter(odfStore.store(), odfStore.manifestWriter());
}
