// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdtFramesReportDocument.h"

#include "ORODocument.h"
#include "OROPage.h"
#include "OROPrimitives.h"
#include "PrimitivePicture.h"
#include "ScreenConverter.h"
#include "TextLook.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "VyOdfGraphicStyles.h"
#include "VyOdfWriteStore.h"
#include "VyStore.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QTransform>

#include <memory>

namespace
{
// Turns the pages of a laid-out report into a zipped OpenDocument text. Saving first registers the
// page layout and the named styles, then writes a paragraph for each page and hands each item on
// it to the writer for its kind. These writers add their automatic styles to the shared collection
// while the body is being written, so the collection is saved only after the last page. A running
// number gives the shapes their names and their stacking order, and pictures go into the package
// as they are met.
constexpr char mimeType[] = "application/vnd.oasis.opendocument.text";

// An inch has 72 points, so 36 points give "0.5in".
QString inches(qreal points)
{
    return QString::number(points / 72) + "in";
}

// Takes pixels of the view, which are converted to points and then written as inches. Belongs
// right after startShape, while the shape's start tag still takes attributes.
void addGeometry(VyXmlWriter &body, const QRectF &pixels)
{
    const QRectF points = screenConverter().viewToDocument(pixels);
    body.addAttribute("svg:x", inches(points.x()));
    body.addAttribute("svg:y", inches(points.y()));
    body.addAttribute("svg:width", inches(points.width()));
    body.addAttribute("svg:height", inches(points.height()));
}

/// Of anything that stands at its place on the page and lets nothing flow around it.
VyGenStyle shapeStyle(const QString &parent = QString())
{
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic", parent);
    style.addProperty("style:horizontal-pos", "from-left", VyGenStyle::GraphicType);
    style.addProperty("style:horizontal-rel", "page", VyGenStyle::GraphicType);
    style.addProperty("style:vertical-pos", "from-top", VyGenStyle::GraphicType);
    style.addProperty("style:vertical-rel", "page", VyGenStyle::GraphicType);
    style.addProperty("style:wrap", "run-through", VyGenStyle::GraphicType);
    // Unsaid, readers lay pictures and lines below all texts, whatever their z-index.
    style.addProperty("style:run-through", "foreground", VyGenStyle::GraphicType);
    return style;
}

// Gives width, style and colour in one value, such as "1.5pt dashed #ff0000".
QString border(const ZpLineStyleData &line)
{
    if (!line.isVisible())
        return "none";
    // Borders know no mix of dashes and dots, so such pens become dashed as well.
    const char *const style = line.style == Qt::SolidLine ? "solid" : (line.style == Qt::DotLine ? "dotted" : "dashed");
    return QString("%1pt %2 %3").arg(screenConverter().viewToDocumentX(line.weight)).arg(style, line.lineColor.name());
}

// Builds on the style "Frame", which createStyles registers under exactly this name.
VyGenStyle boxStyle(const OROTextBox &box)
{
    VyGenStyle style = shapeStyle("Frame");
    const ZpTextStyleData text = box.textStyle();
    const auto add = [&style](const char *name, const QString &value) { style.addProperty(name, value, VyGenStyle::GraphicType); };
    add("fo:border", border(box.lineStyle()));
    add("fo:padding", "0pt");
    add("fo:background-color", text.backgroundColor.name());
    // The report keeps opacity, the file wants transparency: an opacity of 70 becomes "30%".
    add("style:background-transparency", QString::number(100 - text.backgroundOpacity) + '%');
    // Centre is tested before bottom, and a box with neither flag is aligned to the top.
    add("draw:textarea-vertical-align", box.flags() & Qt::AlignVCenter ? "middle" : (box.flags() & Qt::AlignBottom ? "bottom" : "top"));
    return style;
}
}

VyOdtFramesReportDocument::VyOdtFramesReportDocument(const ORODocument &report)
    : m_report(report)
{
}

// OpenError means that the package couldn't be opened; a failure in any later step gives
// WriteError.
QFile::FileError VyOdtFramesReportDocument::saveDocument(const QString &path)
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, mimeType, VyStore::Zip));
    if (store->bad())
        return QFile::OpenError;
    VyOdfWriteStore writeStore(store.get());
    // savePicture needs the package and the manifest while the content is written. Both pointers
    // refer to objects of this call and must not be used after it.
    m_store = store.get();
    m_manifest = writeStore.manifestWriter(mimeType);
    VyGenStyles styles;
    createStyles(styles);
    // The order matters: the content adds entries to the manifest and styles to the collection,
    // the styles file follows, and only then may the manifest be closed and the package finalized.
    // The first failure skips the rest.
    const bool isDone = m_manifest && createContent(writeStore, styles) && styles.saveOdfStylesDotXml(m_store, m_manifest)
        && writeStore.closeManifestWriter() && m_store->finalize();
    return isDone ? QFile::NoError : QFile::WriteError;
}

// Sizes and margins come in pixels and are converted by their own direction, widths by X and
// heights by Y.
void VyOdtFramesReportDocument::createStyles(VyGenStyles &styles) const
{
    const ReportPageOptions options = m_report.pageOptions();
    const VyViewConverter screen = screenConverter();
    const auto horizontal = [&](double pixels) { return inches(screen.viewToDocumentX(pixels)); };
    const auto vertical = [&](double pixels) { return inches(screen.viewToDocumentY(pixels)); };

    VyGenStyle layout(VyGenStyle::PageLayoutStyle, "page-layout");
    layout.addProperty("style:num-format", "1");
    layout.addProperty("style:print-orientation", options.isPortrait() ? "portrait" : "landscape");
    layout.addProperty("style:writing-mode", "lr-tb");
    layout.addProperty("style:footnote-max-height", "0cm");
    layout.addProperty("fo:page-width", horizontal(options.widthPx()));
    layout.addProperty("fo:page-height", vertical(options.heightPx()));
    layout.addProperty("fo:margin-top", vertical(options.getMarginTop()));
    layout.addProperty("fo:margin-bottom", vertical(options.getMarginBottom()));
    layout.addProperty("fo:margin-left", horizontal(options.getMarginLeft()));
    layout.addProperty("fo:margin-right", horizontal(options.getMarginRight()));
    layout.setAutoStyleInStylesDotXml(true);
    // The name is settled on insertion, so the layout has to be inserted before the master page
    // can refer to it.
    const QString layoutName = styles.insert(layout, "pm");

    VyGenStyle master(VyGenStyle::MasterPageStyle, "master-page");
    master.addAttribute("style:page-layout-name", layoutName);
    // Must keep its name, because the page paragraphs in createContent refer to "Standard"
    // literally.
    styles.insert(master, "Standard", VyGenStyles::KeepName);

    VyGenStyle frame(VyGenStyle::GraphicStyle, "graphic");
    frame.addProperty("style:vertical-pos", "from-top", VyGenStyle::GraphicType);
    frame.addProperty("style:vertical-rel", "page", VyGenStyle::GraphicType);
    frame.addProperty("style:horizontal-pos", "from-left", VyGenStyle::GraphicType);
    frame.addProperty("style:horizontal-rel", "page", VyGenStyle::GraphicType);
    // Must keep its name too, as boxStyle names it as its parent.
    styles.insert(frame, "Frame", VyGenStyles::KeepName);
}

// Needs m_manifest to be set, which saveDocument checks before the call.
bool VyOdtFramesReportDocument::createContent(VyOdfWriteStore &store, VyGenStyles &styles)
{
    VyXmlWriter *const body = store.bodyWriter();
    VyXmlWriter *const content = store.contentWriter();
    if (!body || !content)
        return false;
    m_manifest->addManifestEntry("content.xml", "text/xml");

    VyGenStyle newPage(VyGenStyle::ParagraphAutoStyle, "paragraph");
    // Ties the paragraph, and with it the page that it starts, to the layout registered in
    // createStyles.
    newPage.addAttribute("style:master-page-name", "Standard");
    newPage.addProperty("fo:break-before", "page", VyGenStyle::ParagraphType);
    newPage.addProperty("fo:font-family", "Arial", VyGenStyle::TextType);
    const QString newPageName = styles.insert(newPage, "NewPage", VyGenStyles::KeepName);

    body->startElement("office:body");
    body->startElement("office:text");
    body->startElement("text:sequence-decls");
    for (const char *name : {"Illustration", "Table", "Text", "Drawing"}) {
        body->startElement("text:sequence-decl");
        body->addAttribute("text:display-outline-level", "0");
        body->addAttribute("text:name", name);
        body->endElement();
    }
    body->endElement();
    // A page without items still gets its paragraph. Otherwise the later pages would move up and
    // no longer match the page numbers that their shapes are anchored to.
    for (int i = 0; i < m_report.pages(); ++i) {
        const OROPage &page = *m_report.page(i);
        body->startElement("text:p");
        body->addAttribute("text:style-name", newPageName);
        for (int j = 0; j < page.primitives(); ++j)
            writePrimitive(*page.primitive(j), *body, styles);
        body->endElement();
    }
    body->endElement();
    body->endElement();

    // Only now are the styles of all items known. They go to the content writer, while the items
    // themselves went to the body writer.
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, content);
    return store.closeContentWriter();
}

// ---- What lies on a page

void VyOdtFramesReportDocument::writePrimitive(const OROPrimitive &primitive, VyXmlWriter &body, VyGenStyles &styles)
{
    // The casts rely on type() telling the true class of the item. Kinds without a case of their
    // own are drawn as pictures.
    switch (primitive.type()) {
    case OROTextBox::TextBox:
        writeTextBox(static_cast<const OROTextBox &>(primitive), body, styles);
        break;
    case OROLine::Line:
        writeLine(static_cast<const OROLine &>(primitive), body, styles);
        break;
    case ORORect::Rect:
        writeBackground(static_cast<const ORORect &>(primitive), body, styles);
        break;
    default:
        writePicture(primitive, body, styles);
    }
}

// The caller adds the geometry and the content, and must end the element itself.
void VyOdtFramesReportDocument::startShape(const char *element, const OROPrimitive &primitive, const QString &styleName, VyXmlWriter &body)
{
    // Counted up before use, so the first shape is "Item_1". The same number serves as z-index
    // below, which puts later items above earlier ones.
    const QString name = QString("Item_%1").arg(++m_lastId);
    body.startElement(element);
    body.addAttribute("draw:id", name);
    body.addAttribute("xml:id", name);
    body.addAttribute("draw:name", name);
    body.addAttribute("text:anchor-type", "page");
    // Pages of the report count from 0, anchors from 1. The item must belong to a page.
    body.addAttribute("text:anchor-page-number", primitive.page()->page() + 1);
    body.addAttribute("draw:style-name", styleName);
    body.addAttribute("draw:z-index", m_lastId);
}

// Three styles work together here: one for the frame, one for the paragraph and one for the
// letters.
void VyOdtFramesReportDocument::writeTextBox(const OROTextBox &box, VyXmlWriter &body, VyGenStyles &styles)
{
    VyGenStyle paragraph(VyGenStyle::ParagraphAutoStyle, "paragraph");
    TextLook::addToParagraph(paragraph, box);
    VyGenStyle look(VyGenStyle::TextAutoStyle, "text");
    TextLook::addToLetters(look, box.textStyle());

    startShape("draw:frame", box, styles.insert(boxStyle(box), "F"), body);
    addGeometry(body, {box.position(), box.size()});
    body.startElement("draw:text-box");
    body.startElement("text:p");
    body.addAttribute("text:style-name", styles.insert(paragraph, "P"));
    body.startElement("text:span");
    body.addAttribute("text:style-name", styles.insert(look, "T"));
    body.addTextSpan(box.text());
    // Closes the span, the paragraph, the text box and the frame that startShape has opened.
    for (int open = 0; open < 4; ++open)
        body.endElement();
}

void VyOdtFramesReportDocument::writeLine(const OROLine &line, VyXmlWriter &body, VyGenStyles &styles)
{
    const VyViewConverter screen = screenConverter();
    const QLineF points(screen.viewToDocument(line.startPoint()), screen.viewToDocument(line.endPoint()));
    const ZpLineStyleData look = line.lineStyle();
    VyGenStyle style = shapeStyle();
    // A weight of 0 is drawn one pixel wide.
    VyOdfGraphicStyles::saveOdfStrokeStyle(style, styles, QPen(look.lineColor, screen.viewToDocumentX(qMax(1, look.weight)), look.style));

    // A rectangle without height, turned as needed.
    startShape("draw:rect", line, styles.insert(style, "F"), body);
    const qreal length = points.length();
    body.addAttributePt("svg:width", length);
    body.addAttributePt("svg:height", 0);
    // A line that runs level to the right needs no turning. One without any length ends up here as
    // well, which keeps the divisions below from dividing by zero.
    if (points.dy() == 0 && points.dx() >= 0) {
        body.addAttributePt("svg:x", points.x1());
        body.addAttributePt("svg:y", points.y1());
    } else {
        const qreal cosine = points.dx() / length;
        const qreal sine = points.dy() / length;
        // Turns the level shape about its origin and moves it to the start point. From (10, 20) to
        // (10, 50) the length is 30, cosine 0 and sine 1, so the shape's end at (30, 0) lands on
        // (10, 50). A line that runs level to the left has cosine -1 and is turned halfway round.
        const QTransform turned(cosine, sine, -sine, cosine, points.x1(), points.y1());
        body.addAttribute("draw:transform", VyOdfGraphicStyles::saveTransformation(turned));
    }
    body.endElement();
}

/// White ones are left out: so is the paper.
void VyOdtFramesReportDocument::writeBackground(const ORORect &rect, VyXmlWriter &body, VyGenStyles &styles)
{
    // Only a rectangle without an outline may be dropped; a white one with a visible pen still
    // shows its edge.
    if (rect.pen().style() == Qt::NoPen && rect.brush().color() == Qt::white)
        return;
    VyGenStyle style = shapeStyle();
    // Asks for the layer below the text, in place of the foreground that shapeStyle names, since a
    // filled rectangle would otherwise cover it.
    style.addProperty("style:run-through", "background", VyGenStyle::GraphicType);
    VyOdfGraphicStyles::saveOdfFillStyle(style, styles, rect.brush());
    VyOdfGraphicStyles::saveOdfStrokeStyle(style, styles, rect.pen());
    startShape("draw:rect", rect, styles.insert(style, "F"), body);
    addGeometry(body, rect.rect());
    body.endElement();
}

void VyOdtFramesReportDocument::writePicture(const OROPrimitive &primitive, VyXmlWriter &body, VyGenStyles &styles)
{
    // Comes before startShape, so that an item without a picture leaves neither an open frame nor
    // a gap in the numbers.
    const QString path = savePicture(pictureOf(primitive));
    if (path.isEmpty())
        return;
    VyGenStyle style = shapeStyle();
    style.addProperty("draw:fill", "none", VyGenStyle::GraphicType);
    startShape("draw:frame", primitive, styles.insert(style, "F"), body);
    // The place comes from the same helpers as the picture, not from the position and size of the
    // item.
    addGeometry(body, placeOf(primitive));
    body.startElement("draw:image");
    body.addAttribute("xlink:href", path);
    body.addAttribute("xlink:type", "simple");
    body.addAttribute("xlink:show", "embed");
    body.addAttribute("xlink:actuate", "onLoad");
    body.endElement();
    body.endElement();
}

QString VyOdtFramesReportDocument::savePicture(const QImage &picture)
{
    QBuffer png; // complete, before anything of it gets into the package
    if (picture.isNull())
        return {};
    // Copies of one QImage share this key; images that were made separately have different ones,
    // even with the same pixels. The lookup adds an empty entry for a new key, and the reference
    // stays valid because nothing else is inserted before the return.
    QString &path = m_pictures[picture.cacheKey()];
    // A path that is already there means that the picture has been stored before. If encoding
    // fails, the path stays empty and the caller leaves the item out.
    if (path.isEmpty() && picture.save(&png, "PNG")) {
        // The new entry is already counted, so the first picture becomes "Pictures/Picture_1.png".
        path = QString("Pictures/Picture_%1.png").arg(m_pictures.size());
        if (m_store->addDataToFile(png.data(), path))
            m_manifest->addManifestEntry(path, "image/png");
    }
    return path;
}
