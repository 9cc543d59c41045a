// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxXmlDocumentReader.h"

#include "PptxXmlCommentAuthorsReader.h"
#include "PptxXmlSlideReader.h"

#include <Constants.h>
#include <KLocalizedString>
#include <RevaZivImport.h>
#include <RevaZivRelationships.h>
#include <RevaZivThemesReader.h>
#include <Units.h>
#include <Utils.h>
#include <VyGenStyles.h>

using namespace REVAZIV;

// Makes a style name from the path of a master: "ppt/slideMasters/slideMaster1.xml" becomes
// "slideMaster1". The last "slideMaster" counts, since the folder has the word in its name too. A
// path without it is used whole, with each character that is no letter or digit, such as a slash,
// turned into an underscore.
QString pptxMasterPageName(const QString &masterPath)
{
    QString name = masterPath.left(masterPath.lastIndexOf('.'));
    name = name.mid(qMax(0, name.lastIndexOf("slideMaster")));
    for (QChar &c : name) {
        if (!c.isLetterOrNumber())
            c = '_';
    }
    return name;
}

PptxXmlDocumentReader::PptxXmlDocumentReader(VyOdfWriters *writers)
    : DrawingMLReader(writers)
{
}

PptxXmlDocumentReader::~PptxXmlDocumentReader() = default;

// Both passes enter here, and firstReadingPass in the context tells them apart. The context is
// cast without a check, so it must be a PptxXmlDocumentReaderContext.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::read(RevaZivReaderContext *context)
{
    m_document = static_cast<PptxXmlDocumentReaderContext *>(context);
    m_context = m_document;
    readNextStartElement();
    if (!expectEl("p:presentation") || !expectNS(Schemas::presentationml))
        return failure();
    return read_presentation();
}

/// The first pass finds what all slides need, the second reads them.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_presentation()
{
    // This pass reads no master, layout or slide. It fills m_presentation, which the second pass
    // hands to the context of each of them, so the content must last until then.
    if (m_document->firstReadingPass) {
        readCommentAuthors();
        m_presentation.tableStylesFilePath = partForType(m_document->loadedPart, "tableStyles");
        const auto readChild = [this] {
            if (isElement("p:defaultTextStyle"))
                read_defaultTextStyle();
            else if (isElement("p:sldIdLst"))
                readElement("p:sldIdLst", [this] { m_presentation.slides << partOfItem(); });
            else if (isElement("p:sldSz"))
                m_presentation.slideSize = {attributeValueString(attributes(), "cx").toInt(), attributeValueString(attributes(), "cy").toInt()};
        };
        const Status status = readElement("p:presentation", readChild);
        // Belongs to the first pass alone, so that the default styles are inserted once.
        saveDefaultStyles();
        m_document->itemsLeft = 0;
        for (const char *word : {"slides", "notesMasters", "slideMasters"})
            m_document->itemsLeft += m_document->relationships->targetCountWithWord(QLatin1String(word));
        return status;
    }

    // Slides look up their master and notes master in maps that the two master lists fill, so
    // those lists have to come before p:sldIdLst in the part.
    static constexpr ElementReader<PptxXmlDocumentReader> readers[] = {
        {"p:sldMasterIdLst", &PptxXmlDocumentReader::read_sldMasterIdLst},
        {"p:notesMasterIdLst", &PptxXmlDocumentReader::read_notesMasterIdLst},
        {"p:sldIdLst", &PptxXmlDocumentReader::read_sldIdLst},
        {"p:sldSz", &PptxXmlDocumentReader::read_sldSz},
    };
    const Status status = readElement("p:presentation", [this] { return readBy(readers); });
    // Waits for the end of the element because the page layout comes from p:sldSz, which may
    // follow the lists of masters and slides.
    if (status == VyFilter::StatusOk)
        saveMasterPages();
    return status;
}

// The outcome of the parsing is not checked: without readable authors the map stays empty and the
// conversion goes on.
void PptxXmlDocumentReader::readCommentAuthors()
{
    PptxXmlCommentAuthorsReaderContext context;
    PptxXmlCommentAuthorsReader reader(this);
    m_document->import->loadAndParseDocument(&reader, partForType(m_document->loadedPart, "commentAuthors"), &context);
    m_presentation.commentAuthors = context.authors;
}

void PptxXmlDocumentReader::saveDefaultStyles()
{
    VyGenStyle paragraph(VyGenStyle::ParagraphStyle, "paragraph");
    paragraph.setDefaultStyle(true);
    // The size is a text property, which a paragraph style has to be told explicitly.
    paragraph.addPropertyPt("fo:font-size", 18, VyGenStyle::TextType);
    paragraph.addPropertyPt("fo:margin-left", 347663 / emuPerPoint);
    paragraph.addPropertyPt("fo:margin-top", 0);
    paragraph.addPropertyPt("fo:margin-right", 0);
    paragraph.addPropertyPt("fo:margin-bottom", 0);
    // Takes the first line back by about the left margin above: 347663 EMU are some 27 points, at
    // 12700 EMU to the point.
    paragraph.addPropertyPt("fo:text-indent", -27);
    m_mainStyles->insert(paragraph);

    VyGenStyle text(VyGenStyle::TextStyle, "text");
    text.setDefaultStyle(true);
    text.addPropertyPt("fo:font-size", 18);
    m_mainStyles->insert(text);
}

// Each level is put together from two sources. While read_lvlpPr() runs, read_schemeClr() and
// read_latin() below put colour names and the font into m_defaultLevel; afterwards the paragraph,
// text and list styles are fetched from the maps by level.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_defaultTextStyle()
{
    const auto readLevel = [this] {
        // Starts empty, or a level without a colour or font of its own would get that of the level
        // before.
        m_defaultLevel = PptxDefaultLevel();
        read_lvlpPr();
        // The reader still stands on a start element when read_lvlpPr() did not take it. Going on
        // could overwrite the entry of an earlier level with one that has lost its colours and
        // font.
        if (isStartElement()) // something else than a level
            return;
        const int level = m_currentListLevel;
        m_defaultLevel.paragraphStyle = m_levelParagraphStyles.value(level);
        m_defaultLevel.textStyle = m_levelTextStyles.value(level);
        m_defaultLevel.listStyle = m_levelBulletProperties.value(level);
        m_presentation.defaultLevels.insert(level, m_defaultLevel);
    };
    return readElement("p:defaultTextStyle", readLevel);
}

// The flag tells read_schemeClr(), called while the base class reads the bullet colour, where the
// name belongs. It is cleared on failure too, or later text colours would end up as bullet
// colours.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_buClr()
{
    m_insideBuClr = true;
    const Status status = DrawingMLReader::read_buClr();
    m_insideBuClr = false;
    return status;
}

// Keeps the bare name, since what it stands for depends on a theme and colour map, and themes are
// read in the second pass.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_schemeClr()
{
    QString &name = m_insideBuClr ? m_defaultLevel.bulletColor : m_defaultLevel.textColor;
    name = attributeValueString(attributes(), "val");
    return VyFilter::StatusOk;
}

// The typeface is kept as written. It can be a reference to a theme font, such as "+mn-lt", which
// cannot be resolved before a theme is read.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_latin()
{
    m_defaultLevel.latinFont = attributeValueString(attributes(), "typeface");
    return VyFilter::StatusOk;
}

// Calls readItem for each child called item. That name goes without a prefix, as name() gives the
// local name, whereas list needs its "p:". The status of an item is not looked at here: items
// report failure by raiseError() on this reader.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::readList(const char *list, const char *item, Status (PptxXmlDocumentReader::*readItem)())
{
    const auto readChild = [&] {
        if (name() != QLatin1String(item))
            return;
        (this->*readItem)();
        // With four items left the calls report 25, 33, 50 and 100. The check avoids a division by
        // zero when the lists hold more items than the first pass counted.
        if (m_document->itemsLeft > 0)
            m_document->import->reportProgress(100 / m_document->itemsLeft--);
    };
    return readElement(list, readChild);
}

PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_sldMasterIdLst()
{
    return readList("p:sldMasterIdLst", "sldMasterId", &PptxXmlDocumentReader::read_sldMasterId);
}

PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_notesMasterIdLst()
{
    return readList("p:notesMasterIdLst", "notesMasterId", &PptxXmlDocumentReader::read_notesMasterId);
}

PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_sldIdLst()
{
    return readList("p:sldIdLst", "sldId", &PptxXmlDocumentReader::read_sldId);
}

// Uses the attributes of the current element, so it must be called before anything further is
// read.
QString PptxXmlDocumentReader::partOfItem() const
{
    return relationshipTarget(attributeValueString(attributes(), "r:id"));
}

QString PptxXmlDocumentReader::partForType(const QString &part, const char *type) const
{
    QString path, file;
    Utils::splitPathAndFile(part, &path, &file);
    return m_document->relationships->targetForType(path, file, type);
}

/// A master without a readable theme has an empty one.
void PptxXmlDocumentReader::readTheme(const QString &master, DrawingMLTheme &theme)
{
    const QString part = partForType(master, "theme");
    QString path, file;
    Utils::splitPathAndFile(part, &path, &file);
    // Path and file are those of the theme part here, not of the master.
    RevaZivThemesReaderContext context(theme, m_document->relationships, m_document->import, path, file);
    RevaZivThemesReader reader(this);
    m_document->import->loadAndParseDocument(&reader, part, &context);
}

// Raises the error of another part on this reader too, so that it counts as an error of the
// presentation. The message stays in m_partError, where read_sldId() looks for that of a layout.
bool PptxXmlDocumentReader::readPart(PptxXmlSlideReaderContext &context)
{
    const Status status = PptxXmlSlideReader::readPart(context, this, m_partError);
    if (status != VyFilter::StatusOk)
        raiseError(m_partError, status);
    return status == VyFilter::StatusOk;
}

PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_sldMasterId()
{
    const QString part = partOfItem();
    // The context below points at this entry of the map, so the slide reader fills it in place.
    // The theme has to be read before the part that uses it.
    PptxSlideProperties &master = m_masters[part];
    master = PptxSlideProperties();
    readTheme(part, master.theme);

    PptxXmlSlideReaderContext context(PptxXmlSlideReaderContext::SlideMaster, part, *m_document, m_presentation);
    context.theme = &master.theme;
    context.slideMasterProperties = &master;
    // Only a master that was read gets a page; saveMasterPages() writes them all at the end.
    if (readPart(context))
        m_masterPages.append({part, context.pageDrawStyleName, context.pageFrames});
    return failure();
}

PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_notesMasterId()
{
    const QString part = partOfItem();
    PptxSlideProperties &master = m_notesMasters[part];
    master = PptxSlideProperties();
    readTheme(part, master.theme);

    PptxXmlSlideReaderContext context(PptxXmlSlideReaderContext::NotesMaster, part, *m_document, m_presentation);
    context.theme = &master.theme;
    context.notesMasterProperties = &master;
    // The result can be ignored, as readPart() has raised any error itself. Slides find the
    // properties in m_notesMasters, and no master page is kept.
    readPart(context);
    return failure();
}

PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_sldId()
{
    const QString part = partOfItem();
    PptxSlideProperties *layout = slideLayoutProperties(part);
    if (!layout) {
        // A layout that failed to be read may have left its own message, which says more than this
        // general one.
        if (m_partError.isEmpty())
            m_partError = i18n("Slide layout \"%1\" not found", part);
        raiseError(m_partError);
        return failure();
    }
    PptxSlideProperties &master = m_masters[layout->masterPath];

    PptxXmlSlideReaderContext context(PptxXmlSlideReaderContext::Slide, part, *m_document, m_presentation);
    context.slideNumber = m_slideCount;
    context.theme = &master.theme;
    // A layout that overrides the map replaces the one of the master as a whole; the two are not
    // merged.
    context.colorMap = layout->mapOverridden ? layout->schemeColorMap : master.schemeColorMap;
    context.slideLayoutProperties = layout;
    context.slideMasterProperties = &master;
    // The notes master is looked up from the presentation, not from the slide. Using find() keeps
    // a missing one from being added as an empty entry.
    const auto notesMaster = m_notesMasters.find(partForType(m_document->loadedPart, "notesMaster"));
    if (notesMaster != m_notesMasters.end())
        context.notesMasterProperties = &*notesMaster;
    // A slide that fails does not use up a number.
    if (readPart(context))
        ++m_slideCount;
    return failure();
}

/// The first slide that uses a layout has it read. Null when that fails.
PptxSlideProperties *PptxXmlDocumentReader::slideLayoutProperties(const QString &slide)
{
    const QString part = partForType(slide, "slideLayout");
    if (part.isEmpty())
        return nullptr;
    // Slides sharing a layout share one entry, so its part is parsed once.
    const auto known = m_layouts.find(part);
    if (known != m_layouts.end())
        return &*known;

    // Filled outside the map and inserted after success, so that a failed layout is never taken
    // for a known one.
    PptxSlideProperties layout;
    layout.masterPath = partForType(part, "slideMaster");
    PptxSlideProperties &master = m_masters[layout.masterPath];
    PptxXmlSlideReaderContext context(PptxXmlSlideReaderContext::SlideLayout, part, *m_document, m_presentation);
    context.theme = &master.theme;
    context.colorMap = master.schemeColorMap;
    context.slideLayoutProperties = &layout;
    context.slideMasterProperties = &master;
    // The pointer is to the copy in the map, not to the local object, and stays valid when more
    // layouts are inserted.
    return readPart(context) ? &*m_layouts.insert(part, layout) : nullptr;
}

// Makes the page layout in points, whereas the first pass kept the size in EMU for the slides. For
// example, 12192000 by 6858000 EMU give 960 by 540 points and landscape; a square page counts as
// portrait.
PptxXmlDocumentReader::Status PptxXmlDocumentReader::read_sldSz()
{
    const QXmlStreamAttributes attributes = this->attributes();
    int width = 0, height = 0;
    requireAttribute(attributes, "cx");
    requireAttribute(attributes, "cy");
    toInt(attributeValueString(attributes, "cx"), width, "sldSz@cx");
    toInt(attributeValueString(attributes, "cy"), height, "sldSz@cy");
    m_slidePageLayout = std::make_unique<VyPageLayout>();
    m_slidePageLayout->width = width / emuPerPoint;
    m_slidePageLayout->height = height / emuPerPoint;
    m_slidePageLayout->leftMargin = m_slidePageLayout->rightMargin = 0;
    m_slidePageLayout->topMargin = m_slidePageLayout->bottomMargin = 0;
    m_slidePageLayout->orientation = height < width ? VyPageFormat::Landscape : VyPageFormat::Portrait;
    return failure();
}

void PptxXmlDocumentReader::saveMasterPages()
{
    QString pageLayoutName;
    // Without a slide size there is no page layout, and the master pages are written without
    // naming one.
    if (m_slidePageLayout) {
        VyGenStyle pageLayout = m_slidePageLayout->saveOdf();
        // Master pages are kept in styles.xml, so the automatic style they refer to has to be
        // there as well.
        pageLayout.setAutoStyleInStylesDotXml(true);
        // The name returned is the one to refer to, as "PM" is just the base it is made from.
        pageLayoutName = m_mainStyles->insert(pageLayout, "PM");
    }
    for (int i = 0; i < m_masterPages.size(); ++i) {
        const MasterPage &page = m_masterPages[i];
        VyGenStyle style(VyGenStyle::MasterPageStyle);
        if (!pageLayoutName.isEmpty())
            style.addAttribute("style:page-layout-name", pageLayoutName);
        if (!page.drawStyleName.isEmpty())
            style.addAttribute("draw:style-name", page.drawStyleName);
        style.addChildElement(QStringLiteral("frame-2-%1").arg(i), page.frames);
        // Slides name it by its part, so it must neither be renamed nor be shared with an equal one.
        m_mainStyles->insert(style, pptxMasterPageName(page.path), VyGenStyles::KeepName | VyGenStyles::AllowDuplicates);
    }
}
