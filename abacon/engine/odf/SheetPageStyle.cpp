// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetPageStyle.h"

#include "DocBase.h"
#include "HeaderFooter.h"
#include "Map.h"
#include "PrintSettings.h"
#include "Sheet.h"
#include "SheetOdfExtras.h"

#include <SvgPicture.h>
#include <VyDocumentInfo.h>
#include <VyGenStyles.h>
#include <VyMarkupShape.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeSavingContext.h>
#include <VySharedLoadingData.h>
#include <VyStore.h>
#include <VyStyleStack.h>
#include <VyTextLoader.h>
#include <VyUnit.h>
#include <VyXml.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <QBuffer>
#include <QDomDocument>
#include <QLocale>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QTime>

#include <iterator>

namespace Orvanta::Abacon::SheetPageStyle
{
namespace
{
/// What a header or footer may hold besides text.
struct Field {
    const char *placeholder;
    // Has to begin with "text:", because placeholderOf() skips those five characters to get the
    // local name, while convertPart() writes the name whole.
    const char *element;
    const char *shown; ///< by programs that don't fill it in
    const char *display = nullptr; ///< which part of a file's name
    const char *author = nullptr; ///< whose data is shown, by its key
};
// Searched by placeholder when written and by element when read, and the first match wins. The
// entry for the full file name has to stay ahead of the one for name and extension: both have the
// same element, and a full name is meant to be read as the former.
constexpr Field fields[] = {
    {"<page>", "text:page-number", "1"},
    {"<pages>", "text:page-count", "99"},
    {"<sheet>", "text:sheet-name", "???"},
    {"<name>", "text:title", "???"},
    {"<file>", "text:file-name", "???", "full"},
    {"<filename>", "text:file-name", "???", "name-and-extension"}, // is "<name>" when read
    {"<time>", "text:time", nullptr},
    {"<date>", "text:date", nullptr},
    {"<author>", "text:author-name", nullptr, nullptr, "creator"},
    {"<email>", "text:sender-email", nullptr, nullptr, "email"},
    {"<org>", "text:sender-company", nullptr, nullptr, "company"},
};

/// Properties of the page layout that nobody here edits
constexpr const char *keptPageProperties[] = {
    "style:first-page-number",
    "style:num-format",
    "style:paper-tray-name",
    "style:shadow",
    "style:writing-mode",
    "fo:background-color",
    "fo:border",
    "fo:border-left",
    "fo:border-right",
    "fo:border-top",
    "fo:border-bottom",
    "fo:padding",
    "fo:padding-left",
    "fo:padding-right",
    "fo:padding-top",
    "fo:padding-bottom",
    "style:border-line-width",
    "style:border-line-width-left",
    "style:border-line-width-right",
    "style:border-line-width-top",
    "style:border-line-width-bottom",
};

// The words of the background image, by the numbers of BackgroundImageProperties
constexpr const char *repeatWords[] = {"no-repeat", "repeat", "stretch"};
constexpr const char *horizontalWords[] = {"left", "center", "right"};
constexpr const char *verticalWords[] = {"top", "center", "bottom"};

// Turns a word into the number of its place in the list. An unknown or missing word leaves the
// value alone, so the caller's default stands.
template<typename Value, size_t count>
void readWord(const QString &word, const char *const (&words)[count], Value &value)
{
    const auto found = std::find(std::begin(words), std::end(words), word);
    if (found != std::end(words))
        value = Value(found - std::begin(words));
}

/// Null for an element that is no field.
const char *placeholderOf(const VyXmlElement &element)
{
    // The search below goes by element alone and can't tell the displays apart, so names that
    // aren't full are sorted out first. A missing attribute counts as full.
    if (element.is(VyXmlNS::text, "file-name") && element.attributeNS(VyXmlNS::text, "display", "full") != "full")
        return "<name>";
    const auto isMeant = [&](const Field &field) { return element.is(VyXmlNS::text, field.element + strlen("text:")); };
    const auto field = std::find_if(std::begin(fields), std::end(fields), isMeant);
    return field == std::end(fields) ? nullptr : field->placeholder;
}

// Adds the text below a node to what the paragraph has so far, going down into spans, links and
// other elements it doesn't know. It is the reading counterpart of convertPart(), which turns
// placeholders back into elements.
void appendContent(QString &text, const VyXmlNode &parent)
{
    for (VyXmlNode node = parent.firstChild(); !node.isNull(); node = node.nextSibling()) {
        if (node.isText()) {
            // Whether the paragraph is still empty is passed on, since white space at its start is
            // treated differently from white space between words.
            text += VyTextLoader::normalizeWhitespace(node.text(), text.isEmpty());
            continue;
        }
        // A field is replaced by its placeholder without going into it, so the value that another
        // program left inside is dropped. For runs of spaces, a missing count parses as 0 and
        // becomes 1, and a count of 5000 is cut to 100, which bounds what a file can make us
        // allocate.
        const VyXmlElement element = node.toElement();
        if (const char *placeholder = placeholderOf(element))
            text += placeholder;
        else if (element.is(VyXmlNS::text, "s"))
            text += QString(std::clamp(element.attributeNS(VyXmlNS::text, "c").toInt(), 1, 100), ' ');
        else if (element.is(VyXmlNS::text, "tab"))
            text += '\t';
        else if (element.is(VyXmlNS::text, "line-break"))
            text += '\n';
        else
            appendContent(text, element);
    }
}

struct ThreeTexts {
    QString left, middle, right;
};

// Gives the texts of a header or footer by region. A missing element or region ends up as an empty
// text, since getPart() then finds no paragraphs.
ThreeTexts readTexts(const VyXmlElement &masterPage, const char *name)
{
    const VyXmlElement element = VyXml::namedItemNS(masterPage, VyXmlNS::style, name);
    const auto region = [&](const char *name) { return getPart(VyXml::namedItemNS(element, VyXmlNS::style, name)); };
    // Paragraphs outside the regions are centred.
    return {region("region-left"), region("region-center") + getPart(element), region("region-right")};
}

// Left, middle, right: saveHeading() pairs this order with its regions, and the comparison with
// the loaded texts relies on it too.
QStringList headerTexts(const Sheet *sheet)
{
    const HeaderFooter *texts = sheet->headerFooter();
    return {texts->headLeft(), texts->headMid(), texts->headRight()};
}

QStringList footerTexts(const Sheet *sheet)
{
    const HeaderFooter *texts = sheet->headerFooter();
    return {texts->footLeft(), texts->footMid(), texts->footRight()};
}

// Keeps the markup together with the texts that the sheet had right after loading. saveHeading()
// compares those with the current texts to decide whether the markup can be written back
// unchanged.
SheetOdfExtras::Page::Heading loadHeading(const VyXmlElement &masterPage, const QString &name, const QStringList &texts, VyShapeLoadingContext &context)
{
    const auto markup = [&](const QString &name) {
        auto shape = std::make_shared<VyMarkupShape>();
        // Null when the element can't be loaded; callers test for that before they use the shape.
        return shape->loadOdf(VyXml::namedItemNS(masterPage, VyXmlNS::style, name), context) ? shape : nullptr;
    };
    SheetOdfExtras::Page::Heading heading{texts, markup(name), {}};
    for (const QString &variant : {name + "-left", name + "-first"}) {
        // A variant that is switched off is not kept, and so is not written again. Without the
        // attribute it counts as used.
        const bool isUsed = VyXml::namedItemNS(masterPage, VyXmlNS::style, variant).attributeNS(VyXmlNS::style, "display") != "false";
        if (const auto shape = isUsed ? markup(variant) : nullptr)
            heading.variants.push_back(shape);
    }
    return heading;
}

// Takes the name, the headers and the footers from the master page. It has to run before
// loadOdfMasterLayoutPage(), which looks at isHeaderShown and isFooterShown to decide about the
// heights.
void loadSheetStyleFormat(Sheet *sheet, const VyXmlElement &masterPage, VyShapeLoadingContext &context)
{
    SheetOdfExtras::Page &page = sheet->odfExtras().page;
    const QString name = masterPage.attributeNS(VyXmlNS::style, "name");
    // Names such as "Default" or "Standard2" are those of programs, not of people. The page name
    // is then left alone, and an empty one makes insertPage() fall back on "Standard".
    static const QRegularExpression unchosen("^(Default|Standard)\\d*$");
    if (!name.contains(unchosen))
        page.name = masterPage.attributeNS(VyXmlNS::style, "display-name", name);
    // Three answers: nothing if the page has no such element, otherwise whether it is shown.
    // saveHeading() needs to tell a missing element from a hidden one.
    const auto isShown = [&](const char *name) -> std::optional<bool> {
        const VyXmlElement element = VyXml::namedItemNS(masterPage, VyXmlNS::style, name);
        if (element.isNull())
            return {};
        return element.attributeNS(VyXmlNS::style, "display") != "false";
    };
    page.isHeaderShown = isShown("header");
    page.isFooterShown = isShown("footer");
    // The settings are changed in a copy and set as a whole; changing the copy alone would have no
    // effect on the sheet.
    PrintSettings settings = *sheet->printSettings();
    settings.setPrintHeaders(!page.isSwitchedOff());
    sheet->setPrintSettings(settings);

    // If headers and footers are switched off altogether, the texts are read all the same, so that
    // they are there when someone switches them on. If just one of them is hidden, its text stays
    // empty in the sheet, and its markup is still kept by loadHeading().
    const auto texts = [&](const char *name, std::optional<bool> shown) {
        return page.isSwitchedOff() || shown.value_or(false) ? readTexts(masterPage, name) : ThreeTexts();
    };
    const ThreeTexts header = texts("header", page.isHeaderShown);
    const ThreeTexts footer = texts("footer", page.isFooterShown);
    sheet->headerFooter()->setHeadFootLine(header.left, header.middle, header.right, footer.left, footer.middle, footer.right);
    // Only after the texts are set: headerTexts() and footerTexts() ask the sheet, and what it
    // holds now is what later changes are measured against.
    page.header = loadHeading(masterPage, "header", headerTexts(sheet), context);
    page.footer = loadHeading(masterPage, "footer", footerTexts(sheet), context);
}

/// The room between the margin and the cells; 0 if the page keeps none.
double headingHeight(const VyXmlElement &pageLayout, const char *name)
{
    const VyXmlElement style = VyXml::namedItemNS(pageLayout, VyXmlNS::style, name);
    const VyXmlElement properties = VyXml::namedItemNS(style, VyXmlNS::style, "header-footer-properties");
    // A fixed height goes before a minimum height.
    const QString height = properties.attributeNS(VyXmlNS::svg, "height", properties.attributeNS(VyXmlNS::fo, "min-height"));
    // Negative heights become 0.
    return std::max(VyUnit::parseValue(height), 0.0);
}

/// Sheets mostly have the same logo.
struct PagePictures : VySharedLoadingData {
    QHash<QString, QByteArray> byPath;
};

// Gives the content of a file in the package, read once and then shared through the loading
// context. The result is empty if there is no store, no path or nothing to extract.
QByteArray pictureFile(const QString &path, VyShapeLoadingContext &context)
{
    const QString id = "PagePictures";
    auto *pictures = dynamic_cast<PagePictures *>(context.sharedData(id));
    if (!pictures)
        context.addSharedData(id, pictures = new PagePictures);
    VyStore *const store = context.odfLoadingContext().store();
    // Adds an empty entry if the path is new, and extractFile() fills it in place. An entry that
    // stayed empty is tried again the next time.
    QByteArray &picture = pictures->byPath[path];
    if (picture.isEmpty() && store && !path.isEmpty())
        store->extractFile(path, picture);
    return picture;
}

/// The picture behind a page, its header or its footer; empty if there is none
QString loadPicture(SheetOdfExtras::Page &page, const VyXmlElement &style, const char *properties, VyShapeLoadingContext &context)
{
    const VyXmlElement element = VyXml::namedItemNS(VyXml::namedItemNS(style, VyXmlNS::style, properties), VyXmlNS::style, "background-image");
    const QString path = element.attributeNS(VyXmlNS::xlink, "href");
    const QByteArray picture = pictureFile(path, context);
    if (picture.isEmpty())
        return QString();
    // Kept under the path by which the markup refers to it, since savePictures() looks for that
    // path.
    page.pictures.insert(path, picture);
    return QString::fromUtf8(VyXml::toXml(element));
}

// Stores the pictures that the markup mentions and puts their new paths in place of the old ones.
// Pictures it doesn't mention are not added, so each piece of markup brings along just what it
// needs.
QString savePictures(const SheetOdfExtras::Page &page, QString markup, VyShapeSavingContext &context)
{
    for (auto picture = page.pictures.cbegin(); picture != page.pictures.cend(); ++picture) {
        // The path is escaped as it is in the markup, "a&b.png" being "a&amp;b.png" there. The
        // quotes make sure that a whole attribute value matches and not the start of a longer
        // path.
        const QString path = '"' + picture.key().toHtmlEscaped() + '"';
        if (markup.contains(path)) {
            // The type is found from the data, not from the name, which may have no extension or a
            // wrong one.
            const QString type = QMimeDatabase().mimeTypeForData(*picture).name();
            markup.replace(path, '"' + context.addFile(picture.key(), *picture, type.toLatin1()).toHtmlEscaped() + '"');
        }
    }
    return markup;
}

// Takes paper, printing options, scaling and heading heights from the page layout, and keeps what
// savePageLayout() has to write back although it can't be edited.
void loadOdfMasterLayoutPage(Sheet *sheet, const VyXmlElement &pageLayout, VyShapeLoadingContext &context)
{
    VyStyleStack stack;
    stack.push(pageLayout);
    stack.setTypeProperties("page-layout");
    const auto property = [&](const char *name) { return stack.property(VyXmlNS::style, name); };

    // Without one of these two directions the sheet's name decides. load() may still overrule the
    // result with the direction of the table.
    const QString writingMode = property("writing-mode");
    if (writingMode == "lr-tb")
        sheet->setLayoutDirection(Qt::LeftToRight);
    else if (writingMode == "rl-tb")
        sheet->setLayoutDirection(Qt::RightToLeft);
    else
        sheet->checkContentDirection(sheet->sheetName());

    PrintSettings settings = *sheet->printSettings();
    VyPageLayout layout;
    layout.loadOdf(pageLayout);
    settings.setPageLayout(layout);
    // A layout without any size means the usual paper. It is remembered so that savePageLayout()
    // can leave the size out again as long as nobody picks another.
    if (!stack.hasProperty(VyXmlNS::fo, "page-width") && !stack.hasProperty(VyXmlNS::fo, "page-height"))
        sheet->odfExtras().page.usualPaper = layout;

    // Without the attribute the current settings stay. With it, an option that isn't in the list
    // is switched off: "grid charts" prints both of these but no objects, drawings or zero values.
    if (stack.hasProperty(VyXmlNS::style, "print")) {
        const QStringList printed = property("print").split(' ', Qt::SkipEmptyParts);
        settings.setPrintGrid(printed.contains("grid"));
        settings.setPrintObjects(printed.contains("objects"));
        settings.setPrintCharts(printed.contains("charts"));
        // Formulas are a setting of the sheet's view, which is only ever switched on here, never
        // off.
        if (printed.contains("formulas"))
            sheet->setShowFormula(true);
        settings.setPrintGraphics(printed.contains("drawings"));
        settings.setPrintZeroValues(printed.contains("zero-values"));
        // These are the column letters and row numbers, which have nothing to do with
        // setPrintHeaders(), the switch for headers and footers of the page.
        sheet->odfExtras().page.hasHeadings = printed.contains("headers");
        sheet->odfExtras().page.hasComments = printed.contains("annotations");
    }
    settings.setPageOrder(property("print-page-order") == "ltr" ? PrintSettings::LeftToRight : PrintSettings::TopToBottom);
    const QString centering = property("table-centering");
    settings.setCenterHorizontally(centering == "both" || centering == "horizontal");
    settings.setCenterVertically(centering == "both" || centering == "vertical");

    // "80%" gives a zoom of 0.8. A missing or unreadable value parses as 0 and leaves the zoom
    // alone.
    const double percent = property("scale-to").remove('%').toDouble();
    if (percent > 0)
        settings.setZoom(percent / 100);
    // Limits by width and height go before a total number of pages, which is read only if both are
    // 0. A total of 1 is the same as one page each way, so it becomes a limit of 1 by 1; a total
    // of 3 has no such form and goes to setMostPages().
    const QSize limits(property("scale-to-X").toInt(), property("scale-to-Y").toInt());
    const int pages = limits.isNull() ? property("scale-to-pages").toInt() : 0;
    if (!limits.isNull() || pages == 1)
        settings.setPageLimits(pages == 1 ? QSize(1, 1) : limits);
    else if (pages > 1)
        settings.setMostPages(pages);
    const SheetOdfExtras::Page &page = sheet->odfExtras().page;
    // Heights are taken for headings that are shown, and also when all are switched off, so that
    // the room is right once they are switched on. Otherwise the height in the settings stays.
    if (page.isHeaderShown.value_or(false) || page.isSwitchedOff())
        settings.setHeaderHeight(headingHeight(pageLayout, "header-style"));
    if (page.isFooterShown.value_or(false) || page.isSwitchedOff())
        settings.setFooterHeight(headingHeight(pageLayout, "footer-style"));
    sheet->setPrintSettings(settings);

    sheet->odfExtras().page.usage = pageLayout.attributeNS(VyXmlNS::style, "page-usage");
    // Kept under the full name, such as "fo:border", because savePageLayout() adds them back by
    // that name. Reading needs the namespace and the local name, here "border", apart.
    for (const char *name : keptPageProperties) {
        const QString &ns = qstrncmp(name, "fo:", 3) == 0 ? VyXmlNS::fo : VyXmlNS::style;
        // Each name in the list has to contain a colon, or strchr() would return null.
        const char *const localName = strchr(name, ':') + 1;
        if (stack.hasProperty(ns, localName))
            sheet->odfExtras().page.properties.insert(name, stack.property(ns, localName));
    }
    SheetOdfExtras::Page &kept = sheet->odfExtras().page;
    kept.background = loadPicture(kept, pageLayout, "page-layout-properties", context);
    for (const char *name : {"header-style", "footer-style"}) {
        const VyXmlElement style = VyXml::namedItemNS(pageLayout, VyXmlNS::style, name);
        if (style.isNull())
            continue;
        // Called for the picture it adds to the page. The returned markup isn't needed, as the
        // whole style is kept next, with the image element in it.
        loadPicture(kept, style, "header-footer-properties", context);
        kept.headerAndFooterStyles.insert(name, QString::fromUtf8(VyXml::toXml(style)));
    }
}

/// As it was read. Headings written here stand within the margin and need no room, but other programs pass over those without a style.
QString headingStyle(const Sheet *sheet, const QString &name, const QStringList &texts, const QString &gap)
{
    // Empty if the page layout had no such style. Without texts that is returned as it is, and
    // savePageLayout() then adds no element.
    const QString loaded = sheet->odfExtras().page.headerAndFooterStyles.value(name);
    if (texts.join(QString()).isEmpty() || loaded.contains("header-footer-properties"))
        return loaded;
    return QString("<style:%1><style:header-footer-properties fo:min-height=\"0pt\" fo:margin-left=\"0pt\" fo:margin-right=\"0pt\" %2=\"7pt\"/></style:%1>").arg(name, gap);
}

// Builds the page layout from the print settings, adds what was kept when loading, and returns the
// name under which the master page refers to it.
QString savePageLayout(const Sheet *sheet, VyShapeSavingContext &context)
{
    const SheetOdfExtras::Page &page = sheet->odfExtras().page;
    // The headers that ODF means are the letters of columns and the numbers of rows, not those of pages.
    PrintSettings settings = *sheet->printSettings();
    settings.setPrintHeaders(page.hasHeadings);
    VyGenStyle layout = settings.odfPageLayout(sheet->getShowFormula());
    // Added to the words already in the list; trimming takes off the leading space if there were
    // none.
    if (page.hasComments)
        layout.addProperty("style:print", (layout.property("style:print") + " annotations").trimmed());
    // Once someone has chosen another paper, the layouts differ and the size is written.
    if (page.usualPaper && *page.usualPaper == settings.pageLayout()) {
        layout.removeProperty("fo:page-width");
        layout.removeProperty("fo:page-height");
    }
    if (!page.usage.isEmpty())
        layout.addAttribute("style:page-usage", page.usage);
    // Added after the settings have made their own properties and before the layout is inserted,
    // because what is added to this local style afterwards would not reach the stored one.
    for (auto property = page.properties.begin(); property != page.properties.end(); ++property)
        layout.addProperty(property.key(), *property);
    if (!page.background.isEmpty())
        layout.addChildElement("picture", savePictures(page, page.background, context));
    // "1" and "2" put the header first
    for (const auto &[key, style] : {std::pair("1", headingStyle(sheet, "header-style", headerTexts(sheet), "fo:margin-bottom")),
                                     std::pair("2", headingStyle(sheet, "footer-style", footerTexts(sheet), "fo:margin-top"))}) {
        if (!style.isEmpty())
            layout.addStyleChildElement(key, savePictures(page, style, context));
    }
    return context.mainStyles().insert(layout, "pm");
}

// Sets the image behind the cells with its opacity, position and repetition. If the file is
// missing or can't be decoded, the sheet is left as it was.
void loadBackgroundImage(Sheet *sheet, const VyXmlElement &element, VyStore *store)
{
    QByteArray data;
    QImage image;
    if (!store->extractFile(element.attributeNS(VyXmlNS::xlink, "href"), data) || !image.loadFromData(selfContained(data)))
        return;
    Sheet::BackgroundImageProperties properties;
    bool isNumber = false;
    // "50%" and "0.5" both give 0.5. Without a number the default opacity stays.
    const float opacity = element.attributeNS(VyXmlNS::draw, "opacity").remove('%').toFloat(&isNumber);
    if (isNumber)
        properties.opacity = opacity > 1 ? opacity / 100 : opacity; // older files have 1 for 100%
    for (const QString &word : element.attributeNS(VyXmlNS::style, "position").split(' ', Qt::SkipEmptyParts)) {
        // Both lists contain "center", so in "right center" the second word would move the
        // horizontal position back to the middle. The other words are each in one list, which lets
        // them come in either order.
        if (word != "center") { // which is where both begin
            readWord(word, horizontalWords, properties.horizontalPosition);
            readWord(word, verticalWords, properties.verticalPosition);
        }
    }
    readWord(element.attributeNS(VyXmlNS::style, "repeat"), repeatWords, properties.repeat);
    sheet->setBackgroundImage(image);
    sheet->setBackgroundImageProperties(properties);
}

// Makes the element that loadBackgroundImage() reads. The image is always encoded as PNG, whatever
// its format was when it was loaded.
QString backgroundImageMarkup(const Sheet *sheet, VyShapeSavingContext &context)
{
    QByteArray picture;
    QBuffer pictureBuffer(&picture);
    sheet->backgroundImage().save(&pictureBuffer, "PNG");
    const Sheet::BackgroundImageProperties properties = sheet->backgroundImageProperties();

    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    writer.startElement("style:background-image");
    writer.addAttribute("xlink:href", context.addFile("Pictures/background.png", picture, "image/png"));
    writer.addAttribute("xlink:type", "simple");
    writer.addAttribute("xlink:show", "embed");
    writer.addAttribute("xlink:actuate", "onLoad");
    writer.addAttribute("draw:opacity", QString("%1%").arg(properties.opacity * 100));
    // Positions and repetition are used as indexes without a check, so the lists need a word for
    // every value that the properties can have.
    writer.addAttribute("style:position",
                        QString("%1 %2").arg(horizontalWords[properties.horizontalPosition], verticalWords[properties.verticalPosition]));
    writer.addAttribute("style:repeat", repeatWords[properties.repeat]);
    writer.endElement();
    return QString::fromUtf8(buffer.data());
}

/// As it was read, but for whether it is shown.
void saveLoaded(VyMarkupShape &heading, bool isShown, VyShapeSavingContext &context)
{
    const QDomDocument loaded = heading.markup();
    // Copies of a QDomDocument share their nodes, so without the clone the change below would
    // alter the loaded markup as well.
    const QDomDocument changed = loaded.cloneNode().toDocument();
    QDomElement element = changed.documentElement();
    // Shown is the default and is written by leaving the attribute out.
    element.removeAttributeNS(VyXmlNS::style, "display");
    if (!isShown)
        element.setAttributeNS(VyXmlNS::style, "style:display", "false");
    // The changed markup is put in just for the writing. Putting the loaded one back means that
    // the next save starts from the file's own state again.
    heading.setMarkup(changed);
    heading.saveOdf(context);
    heading.setMarkup(loaded);
}

// Writes one header or footer. Unchanged texts go out as the loaded markup, with its formatting;
// changed ones are built anew from their regions, lines and placeholders.
void saveHeading(const Sheet *sheet, const char *element, const QStringList &texts, const SheetOdfExtras::Page::Heading &loaded,
                 std::optional<bool> wasShown, VyShapeSavingContext &context)
{
    const bool isOn = sheet->printSettings()->printHeaders();
    const bool isEmpty = texts.join(QString()).isEmpty();
    const bool hasNewTexts = loaded.texts != texts && !isEmpty;
    // A heading that was hidden alone stays hidden until it gets new texts. If the file had all of
    // them switched off and they are on now, both are shown. One that the file didn't have counts
    // as shown.
    const bool isShown = isOn && (hasNewTexts || sheet->odfExtras().page.isSwitchedOff() || wasShown.value_or(true));
    if (loaded.markup && loaded.texts == texts)
        return saveLoaded(*loaded.markup, isShown, context);
    // Nothing to say and nothing to preserve. With headings switched off, an empty hidden element
    // is written even so, because loading learns of the switch from that.
    if (isEmpty && isOn && !wasShown.has_value())
        return;
    VyXmlWriter &writer = context.xmlWriter();
    writer.startElement(element);
    if (!isShown)
        writer.addAttribute("style:display", false);
    if (isEmpty)
        return writer.endElement();
    // In the order of headerTexts() and footerTexts(), which give three texts each.
    const char *const regions[] = {"style:region-left", "style:region-center", "style:region-right"};
    for (int i = 0; i < texts.size(); ++i) {
        writer.startElement(regions[i]);
        // One paragraph for each line, which getPart() joins with line breaks again. An empty text
        // still gives one empty paragraph.
        for (const QString &line : texts[i].split('\n')) {
            writer.startElement("text:p");
            convertPart(sheet, line, writer);
            writer.endElement();
        }
        writer.endElement();
    }
    writer.endElement();
}

// Collects header and footer in a buffer of their own, because the master page takes them as one
// string. Each is followed by its variants, which are written as they were loaded.
QString headerFooterMarkup(const Sheet *sheet, VyShapeSavingContext &context)
{
    const SheetOdfExtras::Page &page = sheet->odfExtras().page;
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    VyShapeSavingContext stylesContext(writer, context);
    saveHeading(sheet, "style:header", headerTexts(sheet), page.header, page.isHeaderShown, stylesContext);
    for (const auto &variant : page.header.variants)
        variant->saveOdf(stylesContext);
    saveHeading(sheet, "style:footer", footerTexts(sheet), page.footer, page.isFooterShown, stylesContext);
    for (const auto &variant : page.footer.variants)
        variant->saveOdf(stylesContext);
    return QString::fromUtf8(buffer.data());
}

/// Under the name that people gave it. Sheets that shared a page get one each once they differ.
QString insertPage(VyGenStyle page, const QString &name, VyGenStyles &styles)
{
    if (name.isEmpty())
        return styles.insert(page, "Standard");
    // If "Report" is taken by a page that differs, "Report 2" is tried, then "Report 3". The loop
    // ends at the first name that is free or has an equal page, which is then shared.
    for (int number = 1;; ++number) {
        const QString shown = number == 1 ? name : QString("%1 %2").arg(name).arg(number);
        // Has to come before the comparison, since the name shown is part of the style that was
        // stored.
        page.addAttribute("style:display-name", shown);
        const QString key = "Page " + shown; // a style of cells may be called the same
        const VyGenStyle *const known = styles.style(key);
        if (!known || *known == page)
            return styles.insert(page, key, VyGenStyles::KeepName);
    }
}

// The text inside a field element, for programs that show it without working it out themselves.
QString shownText(const Sheet *sheet, const Field &field)
{
    if (field.shown)
        return field.shown;
    if (field.author)
        return sheet->doc() ? sheet->doc()->documentInfo()->authorInfo(field.author) : QString();
    // The time and date entries are the ones without shown and author. Another entry without them
    // would be written with today's date.
    return qstrcmp(field.placeholder, "<time>") == 0 ? QTime::currentTime().toString(Qt::TextDate) : QLocale().toString(QDate::currentDate(), QLocale::ShortFormat);
}
}

// Applies a table style to the sheet: first its own properties, then the master page and page
// layout it refers to, and at the end the direction, which depends on both.
void load(Sheet *sheet, const VyXmlElement &tableStyle, VyShapeLoadingContext &context)
{
    const VyOdfStylesReader &styles = context.odfLoadingContext().stylesReader();
    const VyXmlElement properties = VyXml::namedItemNS(tableStyle, VyXmlNS::style, "table-properties");
    if (properties.hasAttributeNS(VyXmlNS::table, "display"))
        sheet->setHidden(properties.attributeNS(VyXmlNS::table, "display") != "true");
    // Looked up in any namespace, since the attribute isn't part of one fixed vocabulary. Without
    // it the colour is invalid, and save() writes none.
    sheet->setTabColor(QColor(properties.attributeAnyNS("tab-color")));
    const VyXmlElement image = VyXml::namedItemNS(properties, VyXmlNS::style, "background-image");
    if (!image.isNull())
        loadBackgroundImage(sheet, image, context.odfLoadingContext().store());

    const QString page = tableStyle.attributeNS(VyXmlNS::style, "master-page-name");
    if (const VyXmlElement *masterPage = styles.masterPages().value(page.isEmpty() ? "Default" : page)) { // which other programs fall back on
        loadSheetStyleFormat(sheet, *masterPage, context);
        if (const VyXmlElement *pageLayout = styles.findStyle(masterPage->attributeNS(VyXmlNS::style, "page-layout-name")))
            loadOdfMasterLayoutPage(sheet, *pageLayout, context);
    }
    // Most programs say of the table, not of the page, which way it runs.
    const QString writingMode = properties.attributeNS(VyXmlNS::style, "writing-mode");
    // Comes after the page layout so that the table has the last word. Values that begin with "rl"
    // run from right to left, all others from left to right.
    if (!writingMode.isEmpty())
        sheet->setLayoutDirection(writingMode.startsWith("rl") ? Qt::RightToLeft : Qt::LeftToRight);
}

// Returns the name of the table's style. The page layout and the master page are inserted before
// it, as each is referred to by the name that inserting the other gave. Without withPage, no page
// is written or referred to.
QString save(const Sheet *sheet, VyShapeSavingContext &context, bool withPage)
{
    VyGenStyles &mainStyles = context.mainStyles();
    VyGenStyle table(VyGenStyle::TableAutoStyle, "table");
    if (withPage) {
        VyGenStyle masterPage(VyGenStyle::MasterPageStyle);
        masterPage.addAttribute("style:page-layout-name", savePageLayout(sheet, context));
        masterPage.addChildElement("headerfooter", headerFooterMarkup(sheet, context));
        table.addAttribute("style:master-page-name", insertPage(masterPage, sheet->odfExtras().page.name, mainStyles));
    }
    table.addProperty("table:display", !sheet->isHidden());
    const bool isRightToLeft = sheet->layoutDirection() == Qt::RightToLeft;
    // Left to right needs to be said only if the kept page properties say "rl-tb"; otherwise a
    // sheet that was turned round would load from right to left again.
    if (isRightToLeft || sheet->odfExtras().page.properties.value("style:writing-mode") == "rl-tb") // else the page speaks for the sheet
        table.addProperty("style:writing-mode", isRightToLeft ? "rl-tb" : "lr-tb");
    if (sheet->display().tabColor.isValid())
        table.addProperty("tableooo:tab-color", sheet->display().tabColor.name());
    if (!sheet->backgroundImage().isNull())
        table.addChildElement("backgroundImage", backgroundImageMarkup(sheet, context));
    return mainStyles.insert(table, "ta");
}

// Joins the paragraphs directly below the node with line breaks: two paragraphs "A" and "B" give
// "A\nB". Other children, such as regions, are passed over, and a null node gives an empty text.
QString getPart(const VyXmlNode &part)
{
    QString text;
    for (VyXmlElement child = part.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (!child.is(VyXmlNS::text, "p"))
            continue;
        QString paragraph;
        appendContent(paragraph, child);
        text += text.isEmpty() ? paragraph : '\n' + paragraph;
    }
    return text;
}

// Writes a line of text with its placeholders as field elements. For "Page <page> of 9" that is
// the span "Page ", a page number holding "1", and the span " of 9".
void convertPart(const Sheet *sheet, const QString &part, VyXmlWriter &writer)
{
    // Leaves out brackets within brackets, so a lone "<" earlier in the line doesn't swallow a
    // placeholder after it.
    static const QRegularExpression placeholder("<[^<>]*>");
    QString pending;
    int position = 0;
    for (auto matches = placeholder.globalMatch(part); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        pending += part.mid(position, match.capturedStart() - position);
        // Moved on before the placeholder is looked up, so that an unknown one, which skips the
        // rest of the loop, isn't copied twice.
        position = match.capturedEnd();

        const auto isMeant = [&](const Field &field) { return match.captured() == field.placeholder; };
        const auto field = std::find_if(std::begin(fields), std::end(fields), isMeant);
        // Not a field but something that a person typed, so it stays as text and goes out in one
        // span with what surrounds it.
        if (field == std::end(fields)) {
            pending += match.captured();
            continue;
        }
        // The text before a field has to be written first, and cleared, to keep the order of the
        // line.
        writer.addTextSpan(pending);
        pending.clear();
        writer.startElement(field->element);
        if (field->display)
            writer.addAttribute("text:display", field->display);
        writer.addTextNode(shownText(sheet, *field));
        writer.endElement();
    }
    // What follows the last field, or the whole line if there was none.
    writer.addTextSpan(pending + part.mid(position));
}
}
