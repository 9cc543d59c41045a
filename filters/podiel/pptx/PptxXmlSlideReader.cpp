// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxXmlSlideReader.h"

#include "PptxSlideTable.h"
#include "PptxXmlCommentsReader.h"

#include <Constants.h>
#include <KLocalizedString>
#include <QRegularExpression>
#include <RevaZivImport.h>
#include <RevaZivRelationships.h>
#include <Utils.h>
#include <VmlDrawingReader.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;

namespace
{
// Turns one slide, layout, master or notes page into page markup and styles, parsing the part
// twice with the same reader. The first pass gathers colour maps and text styles; the second
// writes the shapes into a buffer while the page style is completed. Layouts leave frames and
// placeholders in their properties, and slide masters leave frames and a style name in the
// context. A slide builds on the properties of its layout and master, so those must be read before
// it. It then writes its page and reads its notes through a nested reader.
constexpr const char *rootElements[] = {"p:sld", "p:sldLayout", "p:sldMaster", "p:notesMaster", "p:notes"};

/// Ids of lists must not be repeated with the shapes of a layout.
QString withoutListIds(QString markup)
{
    // The blank before the attribute is part of the match, so a tag with xml:id="lvl3_1" loses the
    // whole attribute and stays well formed.
    static const QRegularExpression ids(" (xml:id|text:continue-list)=\"lvl[0-9_]+\"");
    return markup.remove(ids);
}
}

PptxXmlSlideReaderContext::PptxXmlSlideReaderContext(Type type, const QString &part, const DrawingReaderContext &presentationPart,
                                                     const PptxPresentation &presentation)
    : DrawingReaderContext(presentationPart.import, QString(), QString(), presentationPart.relationships)
    , type(type)
    , presentation(presentation)
{
    // The base class is given empty strings, so path and file hold nothing until here.
    // Relationships are looked up with them, and part() joins them again.
    Utils::splitPathAndFile(part, &path, &file);
}

PptxXmlSlideReader::PptxXmlSlideReader(VyOdfWriters *writers)
    : DrawingMLReader(writers)
{
}

PptxXmlSlideReader::~PptxXmlSlideReader()
{
    // The map owns its styles; the style pointer of a table is borrowed from it.
    qDeleteAll(m_tableStyles);
}

PptxXmlSlideReader::Status PptxXmlSlideReader::readPart(PptxXmlSlideReaderContext &context, VyOdfWriters *writers, QString &error)
{
    PptxXmlSlideReader reader(writers);
    context.firstReadingPass = true;
    Status status = context.import->loadAndParseDocument(&reader, context.part(), error, &context);
    if (status == VyFilter::StatusOk) {
        // This has to stand between the passes: it needs the colours that the first one found, and
        // the second one needs the default levels it prepares.
        context.initialize();
        context.firstReadingPass = false;
        status = context.import->loadAndParseDocument(&reader, context.part(), error, &context);
    }
    // Callers show this text, so a failure that brought no message of its own gets one here.
    if (status != VyFilter::StatusOk && error.isEmpty())
        error = i18n("The part \"%1\" is missing.", context.part());
    return status;
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read(RevaZivReaderContext *context)
{
    // The context must be a PptxXmlSlideReaderContext and not null. It is set before anything
    // else, because isMaster() already looks into it.
    m_slide = static_cast<PptxXmlSlideReaderContext *>(context);
    m_context = m_slide;
    m_moveToStylesXml = isMaster();
    // The type is the index into the table, so both must keep the same order: Slide is 0 and gives
    // p:sld, Notes is 4 and gives p:notes.
    const QByteArray root = rootElements[m_slide->type];
    readNextStartElement();
    if (!expectEl(root.constData()) || !expectNS(Schemas::presentationml))
        return failure();
    return m_slide->firstReadingPass ? readInheritance(root) : readContent(root);
}

PptxSlideProperties *PptxXmlSlideReader::ownProperties() const
{
    // A slide has its layout and master set too, so the type decides here, not which pointer is
    // filled.
    switch (m_slide->type) {
    case Type::SlideLayout:
        return m_slide->slideLayoutProperties;
    case Type::SlideMaster:
        return m_slide->slideMasterProperties;
    case Type::NotesMaster:
        return m_slide->notesMasterProperties;
    default:
        return nullptr;
    }
}

PptxXmlSlideReader::Status PptxXmlSlideReader::readInheritance(const QByteArray &root)
{
    // Shapes are passed over in this pass. In a master the colour map and text styles stand behind
    // p:cSld, too late for shapes read in the same go.
    const auto readChild = [this] {
        if (isElement("p:clrMap"))
            read_clrMap();
        else if (isElement("p:clrMapOvr"))
            read_clrMapOvr();
        else if (isElement("p:txStyles"))
            read_txStyles();
        else if (isElement("p:notesStyle"))
            readTextStyle("p:notesStyle", "body");
    };
    return readElement(root, readChild);
}

PptxXmlSlideReader::Status PptxXmlSlideReader::readContent(const QByteArray &root)
{
    pushCurrentDrawStyle(new VyGenStyle(VyGenStyle::DrawingPageAutoStyle, "drawing-page"));
    // Reads the attributes of the root element, so it must run before readElement() moves on to
    // the children.
    startPageStyle();
    Utils::XmlWriteBuffer content;
    Status status;
    {
        // The shapes go to a buffer because draw:page must name its style before its children, and
        // the background inside p:cSld still adds to that style.
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        status = readElement(root, [this] { return isElement("p:cSld") ? read_cSld() : VyFilter::StatusOk; });
    }
    if (status != VyFilter::StatusOk)
        return status;

    // Slides copy this style in startPageStyle(), which is why it is saved after the content has
    // been read.
    if (PptxSlideProperties *properties = ownProperties())
        VyGenStyle::copyPropertiesFromStyle(*m_currentDrawStyle, properties->pageStyle, VyGenStyle::DrawingPageType);
    if (m_slide->type == Type::Slide) {
        status = writeSlide(content);
    } else if (m_slide->type == Type::SlideMaster) {
        m_currentDrawStyle->setAutoStyleInStylesDotXml(true);
        m_slide->pageDrawStyleName = m_mainStyles->insert(*m_currentDrawStyle, "dp");
        // No branch applies to layouts: read_spTree() has already put their frames into
        // layoutFrames.
        content.releaseWriter(m_slide->pageFrames);
    } else if (m_slide->type == Type::Notes) {
        content.releaseWriter();
    }
    popCurrentDrawStyle();
    return status;
}

/// What the page shows besides its own shapes.
void PptxXmlSlideReader::startPageStyle()
{
    VyGenStyle &style = *m_currentDrawStyle;
    const QXmlStreamAttributes attributes = this->attributes();
    const bool showsMaster = readBooleanAttr("showMasterSp", true);
    if (m_slide->type == Type::SlideLayout || m_slide->type == Type::SlideMaster) {
        style.addProperty("presentation:visibility", "visible");
        // Written only if the attribute is there. A layout with showMasterSp="0" thus hands false
        // to its slides, while one without it leaves the choice to the slide.
        if (attributes.hasAttribute("showMasterSp"))
            style.addProperty("presentation:background-objects-visible", showsMaster);
    }
    if (m_slide->type != Type::Slide)
        return;

    // From the general to the particular: the master, the layout, then the slide's own values
    // below. Both pointers must be set for a slide.
    for (const PptxSlideProperties *base : {m_slide->slideMasterProperties, m_slide->slideLayoutProperties})
        VyGenStyle::copyPropertiesFromStyle(base->pageStyle, style, VyGenStyle::DrawingPageType);
    inheritBackground();
    // Kept for read_spTree(), which puts the layout's frames on the slide.
    m_showMasterShapes = showsMaster;
    // A slide that shows its layout still can't show what the layout hides.
    if (!showsMaster || style.property("presentation:background-objects-visible").isEmpty())
        style.addProperty("presentation:background-objects-visible", showsMaster);
    style.addProperty("presentation:visibility", readBooleanAttr("show", true) ? "visible" : "hidden");
    // Slides have date, footer and number as shapes of their own.
    for (const char *property : {"presentation:display-date-time", "presentation:display-footer", "presentation:display-page-number"})
        style.addProperty(property, false);
}

PptxXmlSlideReader::Status PptxXmlSlideReader::writeSlide(Utils::XmlWriteBuffer &content)
{
    // Ids count from 0 and names from 1, so the first slide is "pid0" and "Slide 1".
    const QString id = QStringLiteral("pid%1").arg(m_slide->slideNumber);
    m_bodyWriter->startElement("draw:page");
    m_bodyWriter->addAttribute("draw:master-page-name", pptxMasterPageName(m_slide->slideLayoutProperties->masterPath));
    m_bodyWriter->addAttribute("draw:name", QStringLiteral("Slide %1").arg(m_slide->slideNumber + 1));
    m_bodyWriter->addAttribute("draw:id", id);
    m_bodyWriter->addAttribute("xml:id", id);
    m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "dp"));
    const QString layout = m_slide->slideLayoutProperties->styleName;
    if (!layout.isEmpty())
        m_bodyWriter->addAttribute("presentation:presentation-page-layout-name", layout);
    // With connections the markup is taken out as a string, so that withConnections() can work on
    // it once all shapes of the slide have been read.
    if (m_connections.isEmpty()) {
        content.releaseWriter();
    } else {
        QString shapes;
        content.releaseWriter(shapes);
        m_bodyWriter->addCompleteElement(withConnections(shapes));
    }
    // Notes and comments belong inside draw:page, so both come before endElement(). The status is
    // returned only after the element is closed.
    const Status status = writeNotes();
    writeComments();
    m_bodyWriter->endElement();
    return status;
}

PptxXmlSlideReader::Status PptxXmlSlideReader::writeNotes()
{
    const QString part = m_slide->relationships->targetForType(m_slide->path, m_slide->file, "notesSlide");
    if (!m_slide->import->hasPart(part))
        return VyFilter::StatusOk;

    // The context points into this object, so it has to live until readPart() returns.
    PptxSlideProperties noMaster; // notes without a master look like the slide
    noMaster.theme = theme();
    noMaster.schemeColorMap = m_slide->colorMap;
    PptxSlideProperties *master = m_slide->notesMasterProperties ? m_slide->notesMasterProperties : &noMaster;
    PptxXmlSlideReaderContext context(Type::Notes, part, *m_slide, m_slide->presentation);
    context.slideNumber = m_slide->slideNumber;
    context.theme = &master->theme;
    context.colorMap = master->schemeColorMap;
    context.notesMasterProperties = master;

    m_bodyWriter->startElement("presentation:notes");
    QString error;
    // The nested reader shares the writers, so its output lands inside presentation:notes, while
    // the slide's own shape state stays untouched.
    const Status status = readPart(context, this, error);
    if (status != VyFilter::StatusOk)
        raiseError(error, status);
    m_bodyWriter->endElement();
    return status;
}

void PptxXmlSlideReader::writeComments()
{
    const QString part = m_slide->relationships->targetForType(m_slide->path, m_slide->file, "comments");
    PptxXmlCommentsReaderContext context(m_slide->presentation.commentAuthors);
    PptxXmlCommentsReader reader(this);
    // The status is not used: a slide without comments is a normal case.
    m_slide->import->loadAndParseDocument(&reader, part, &context);
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_cSld()
{
    static constexpr ElementReader<PptxXmlSlideReader> readers[] = {
        {"p:bg", &PptxXmlSlideReader::read_bg},
        {"p:spTree", &PptxXmlSlideReader::read_spTree},
        {"p:controls", &PptxXmlSlideReader::read_controls},
    };
    return readElement("p:cSld", [this] { return readBy(readers); });
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_spTree()
{
    if (m_slide->type != Type::SlideLayout) {
        // The layout's frames are written first and so lie below the slide's own shapes.
        if (m_slide->type == Type::Slide && m_showMasterShapes) {
            for (const QString &frame : qAsConst(m_slide->slideLayoutProperties->layoutFrames))
                m_bodyWriter->addCompleteElement(frame);
        }
        return readElement("p:spTree", [this] { return readShapeTreeChild(); });
    }

    PptxSlideProperties &layout = *m_slide->slideLayoutProperties;
    Utils::XmlWriteBuffer placeholders;
    m_placeholderWriter = placeholders.setWriter(nullptr);
    const auto readChild = [&] {
        // Cleared for each child, because a value left from the one before would drop an ordinary
        // shape.
        m_isPlaceholder = false;
        Utils::XmlWriteBuffer frame;
        {
            Utils::BodyWriterScope scope(frame, m_bodyWriter);
            readShapeTreeChild();
        }
        // Frames of placeholders are left out. From a layout with a title placeholder and a
        // picture, only the picture goes to the slides.
        if (!m_isPlaceholder && !frame.isEmpty()) {
            QString markup;
            frame.releaseWriter(markup);
            layout.layoutFrames << withoutListIds(markup);
        }
    };
    const Status status = readElement("p:spTree", readChild);
    // The writer belongs to the local buffer and must not be used beyond this point.
    m_placeholderWriter = nullptr;
    if (!placeholders.isEmpty()) {
        QString markup;
        placeholders.releaseWriter(markup);
        VyGenStyle pageLayout(VyGenStyle::PresentationPageLayoutStyle);
        pageLayout.addStyleChildElement("placeholders", markup);
        // Without placeholders the name stays empty, and writeSlide() then names no page layout.
        layout.styleName = m_mainStyles->insert(pageLayout);
    }
    return status;
}

PptxXmlSlideReader::Status PptxXmlSlideReader::readShapeTreeChild()
{
    using This = PptxXmlSlideReader;
    static constexpr ElementReader<This> readers[] = {
        {"p:sp", &This::read_sp},
        {"p:grpSp", &This::read_grpSp},
        {"p:pic", &This::read_pic},
        {"p:graphicFrame", &This::read_graphicFrame},
        {"p:cxnSp", &This::read_cxnSp},
        {"mc:AlternateContent", &This::read_AlternateContent},
    };
    return readBy(readers);
}
