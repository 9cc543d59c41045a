// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlStylesReader.h"

#include "DocxReader.h"
#include "DocxWords.h"

#include <QScopedValueRollback>
#include <Units.h>
#include <VyFontFace.h>
#include <VyGenStyles.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;
using P = TableStyleProperties;

namespace
{
/// What `own` doesn't say is taken from `base`.
void inherit(P &own, const P &base)
{
    // These are the bits that `base` has and `own` lacks. With a top border in both and a left
    // margin in `base` alone, the margin is taken and `own` keeps its border.
    const int missing = base.setProperties & ~own.setProperties;
    const auto take = [&](P::Property property, auto P::*member) {
        if (missing & property)
            own.*member = base.*member;
    };
    // A flag left out of this list would still be marked as set below, though its value was never
    // copied.
    take(P::TopBorder, &P::top);
    take(P::BottomBorder, &P::bottom);
    take(P::LeftBorder, &P::left);
    take(P::RightBorder, &P::right);
    take(P::InsideHBorder, &P::insideH);
    take(P::InsideVBorder, &P::insideV);
    take(P::Tl2brBorder, &P::tl2br);
    take(P::Tr2blBorder, &P::tr2bl);
    take(P::BackgroundColor, &P::backgroundColor);
    take(P::BackgroundOpacity, &P::backgroundOpacity);
    take(P::TopMargin, &P::topMargin);
    take(P::BottomMargin, &P::bottomMargin);
    take(P::LeftMargin, &P::leftMargin);
    take(P::RightMargin, &P::rightMargin);
    take(P::VerticalAlign, &P::verticalAlign);
    take(P::GlyphOrientation, &P::glyphOrientation);
    take(P::WritingMode, &P::writingMode);
    // Marks the inherited values as the style's own, so that a style based on this one finds them
    // in its turn.
    own.setProperties |= missing;

    // `parent` is a copy because it is written to: the style's own properties go over it, then the
    // union goes back. Bold in `style` and italic in `parent` end as both in `style`; where both
    // set a property, the style's value stays.
    const auto takeStyle = [](VyGenStyle &style, VyGenStyle parent, VyGenStyle::PropertyType type) {
        VyGenStyle::copyPropertiesFromStyle(style, parent, type);
        VyGenStyle::copyPropertiesFromStyle(parent, style, type);
    };
    takeStyle(own.paragraphStyle, base.paragraphStyle, VyGenStyle::ParagraphType);
    takeStyle(own.textStyle, base.textStyle, VyGenStyle::TextType);
}

/// Calls `inheritFrom(name, parent)` for every style, parents first. A style that descends from itself has no parent.
template<class Inherit>
void visitParentsFirst(QMap<QString, QString> parents, Inherit inheritFrom)
{
    // The map came by value, since visited names are taken out of it. Each round removes at least
    // the first key, so the loop ends.
    while (!parents.isEmpty()) {
        QStringList line(parents.firstKey());
        // Climbs while the parent still waits in the map. A parent that was visited before, or is
        // unknown, ends the line; so does one that stands in it already, else two styles based on
        // each other would be climbed for ever.
        while (parents.contains(parents.value(line.last())) && !line.contains(parents.value(line.last())))
            line << parents.value(line.last());
        while (!line.isEmpty()) {
            // The end of the line is the farthest ancestor. With a based on b and b on c, the line
            // is a, b, c and the visits go c, b, a.
            const QString name = line.takeLast();
            inheritFrom(name, parents.take(name));
        }
    }
}
}

DocxXmlStylesReader::DocxXmlStylesReader(VyOdfWriters *writers)
    : DocxXmlDocumentReader(writers)
{
}

Status DocxXmlStylesReader::read(RevaZivReaderContext *context)
{
    const Status status = readRoot(context, "w:styles", [this] {
        if (isElement("w:docDefaults"))
            return read_docDefaults();
        return isElement("w:style") ? read_style() : VyFilter::StatusOk;
    });
    if (status != VyFilter::StatusOk)
        return status;
    // A style may be based on one further down in the part, so nothing is inherited before the
    // last one is read. After an error this is not reached.
    inheritParagraphStyles();
    inheritTableStyles();
    VyGenStyle table(VyGenStyle::TableStyle, "table");
    table.setDefaultStyle(true);
    m_mainStyles->insert(table);
    return status;
}

Status DocxXmlStylesReader::read_docDefaults()
{
    // Reading w:pPr leaves its tab stops here and not in the style. The rollback puts the former
    // pointer back before this local goes away.
    DocxParagraph paragraph;
    const QScopedValueRollback<DocxParagraph *> current(m_text.paragraph, &paragraph);
    VyGenStyle textStyle(VyGenStyle::TextStyle, "text");
    m_currentParagraphStyle = VyGenStyle(VyGenStyle::ParagraphStyle, "paragraph");
    const Status status = readElement("w:docDefaults", [&] {
        if (isElement("w:pPrDefault")) {
            readElement("w:pPrDefault", [this] { return isElement("w:pPr") ? read_pPr() : VyFilter::StatusOk; });
        } else if (isElement("w:rPrDefault")) {
            m_currentTextStyle = textStyle;
            readElement("w:rPrDefault", [this] { return isElement("w:rPr") ? read_rPr() : VyFilter::StatusOk; });
            textStyle = m_currentTextStyle;
        }
    });
    // Defaults have no parent, hence the empty list of inherited stops.
    addTabStops(m_currentParagraphStyle, paragraph.tabStops, DocxTabStops());
    if (status == VyFilter::StatusOk)
        insertDefaults(m_currentParagraphStyle, textStyle);
    return status;
}

void DocxXmlStylesReader::addMissingDefaults(DocxXmlDocumentReaderContext &context)
{
    m_context = &context;
    // insertDefaults leaves a font size in any case, so an empty one means that it has not run
    // yet.
    if (context.data.defaultFontSize.isEmpty())
        insertDefaults(VyGenStyle(VyGenStyle::ParagraphStyle, "paragraph"), VyGenStyle(VyGenStyle::TextStyle, "text"));
}

void DocxXmlStylesReader::insertDefaults(VyGenStyle paragraphStyle, VyGenStyle textStyle)
{
    if (textStyle.property("fo:color").isEmpty())
        textStyle.addProperty("style:use-window-font-color", true);
    if (textStyle.property("fo:font-size").isEmpty())
        textStyle.addPropertyPt("fo:font-size", 10);
    if (textStyle.property("style:font-name").isEmpty()) {
        // style:font-name refers to a declared font face, so the face is inserted along with the
        // name.
        m_mainStyles->insertFontFace(VyFontFace("Times New Roman"));
        textStyle.addProperty("style:font-name", "Times New Roman");
    }
    // Taken after the fallback for the size, so it is not empty, which addMissingDefaults relies
    // on.
    context().data.defaultFontSize = textStyle.property("fo:font-size");
    VyGenStyle::copyPropertiesFromStyle(textStyle, paragraphStyle, VyGenStyle::TextType);
    if (paragraphStyle.property("fo:widows").isEmpty())
        addWidowControl(paragraphStyle, true);
    // Line height is told by one of two properties, and 100% is added only where neither is there.
    if (paragraphStyle.property("fo:line-height").isEmpty() && paragraphStyle.property("style:line-height-at-least").isEmpty())
        paragraphStyle.addProperty("fo:line-height", "100%");
    if (paragraphStyle.property("style:writing-mode").isEmpty()) // else text takes the direction of a table around it
        paragraphStyle.addProperty("style:writing-mode", "lr-tb");
    constexpr qreal usualTabStop = 36;
    // The setting counts in twips, twentieths of a point: 720 of them give 36 points, the same as
    // the fallback.
    const QVariant tabStop = context().filter->documentSettingMap().value("defaultTabStop");
    paragraphStyle.addPropertyPt("style:tab-stop-distance", tabStop.isNull() ? usualTabStop : tabStop.toDouble() * pointsPerTwip);
    for (VyGenStyle *style : {&paragraphStyle, &textStyle}) {
        style->setDefaultStyle(true);
        m_mainStyles->insert(*style);
    }
}

Status DocxXmlStylesReader::read_style()
{
    static constexpr DocxWord families[] = {{"paragraph", "paragraph"}, {"character", "text"}, {"table", "table"}, {"", "paragraph"}};
    const QString id = attribute("w:styleId");
    const QByteArray family = meaningOf(attribute("w:type"), families);
    if (family.isEmpty()) // those of lists are not needed: paragraphs name the list itself
        return VyFilter::StatusOk;
    const bool isDefault = readBooleanAttr("w:default");

    DocxParagraph paragraph;
    const QScopedValueRollback<DocxParagraph *> current(m_text.paragraph, &paragraph);
    // These members outlast a style. Without clearing, one that has no w:basedOn would get the
    // parent of the style before it.
    m_name.clear();
    m_basedOn.clear();
    m_next.clear();
    // From here on a null pointer tells the other styles from table styles, below and in
    // readStyleChild.
    m_tableStyle.reset(family == "table" ? new DrawingTableStyle : nullptr);
    m_currentTextStyle = VyGenStyle(VyGenStyle::TextStyle, "text");
    m_currentParagraphStyle = VyGenStyle(VyGenStyle::ParagraphStyle, "paragraph");
    VyGenStyle textStyle = m_currentTextStyle;
    const Status status = readElement("w:style", [&] {
        // The text properties of paragraph and character styles are read here, where the local
        // `textStyle` is at hand. Those of a table style belong to one of its parts.
        if (name() != QLatin1String("rPr") || m_tableStyle)
            return readStyleChild();
        m_currentTextStyle = textStyle;
        const Status result = read_rPr();
        textStyle = m_currentTextStyle;
        return result;
    });
    if (status != VyFilter::StatusOk)
        return status;

    // The id comes first because paragraphs and other styles refer to it. Without one, a style
    // called "My Style" becomes My_Style, and without either the family has to serve.
    QString styleName = !id.isEmpty() ? id : (!m_name.isEmpty() ? m_name.replace(' ', '_') : QString::fromLatin1(family));
    const int flags = id.isEmpty() && m_name.isEmpty() ? VyGenStyles::AllowDuplicates : VyGenStyles::AllowDuplicates | VyGenStyles::KeepName;
    // Table styles don't go among the main styles. They wait in the context, with their parents
    // noted for inheritTableStyles.
    if (m_tableStyle) {
        context().data.tableStyles[styleName] = m_tableStyle;
        m_tableParents[styleName] = m_basedOn;
    } else if (family == "text") {
        textStyle.setParentName(m_basedOn);
        styleName = insertStyle(textStyle, styleName, flags);
        if (m_name == "Hyperlink") // whatever its id
            context().data.linkStyle = styleName;
        for (const char *noteClass : {"footnote", "endnote"}) {
            if (m_name.compare(noteClass + QStringLiteral(" reference"), Qt::CaseInsensitive) == 0)
                context().data.noteMarkStyles[noteClass] = styleName;
        }
    } else {
        // An ODF paragraph style carries its text properties itself, so both halves are joined
        // before it is inserted.
        VyGenStyle::copyPropertiesFromStyle(textStyle, m_currentParagraphStyle, VyGenStyle::TextType);
        m_currentParagraphStyle.setParentName(m_basedOn);
        styleName = insertStyle(m_currentParagraphStyle, styleName, flags);
        addParagraphStyle(id.isEmpty() ? styleName : id); // ODF may need another name, paragraphs go on to use the id
    }
    if (!m_next.isEmpty())
        m_mainStyles->insertStyleRelation(styleName, m_next, "style:next-style-name");
    if (isDefault)
        context().data.defaultStyles[family] = id.isEmpty() ? styleName : id;
    return status;
}

QString DocxXmlStylesReader::insertStyle(VyGenStyle &style, const QString &name, int flags)
{
    style.addAttribute("style:class", "text");
    // ODF readers show the style's name where no display name is given, so one is needed only
    // where they differ, as with "Heading1" and "heading 1".
    if (!m_name.isEmpty() && m_name != name)
        style.addAttribute("style:display-name", m_name);
    return m_mainStyles->insert(style, name, flags);
}

Status DocxXmlStylesReader::readStyleChild()
{
    for (const auto &[element, target] : {std::pair("w:name", &m_name), std::pair("w:basedOn", &m_basedOn), std::pair("w:next", &m_next)}) {
        if (isElement(element))
            *target = value();
    }
    if (!m_tableStyle)
        return name() == QLatin1String("pPr") ? read_pPr() : VyFilter::StatusOk;
    // The part is fetched before the call, so each child other than w:tblStylePr, even w:name,
    // makes sure that the part for the whole table exists.
    return isElement("w:tblStylePr") ? read_tblStylePr() : readTableStyleChild(*tableStylePart(DrawingTableStyle::WholeTbl));
}

TableStyleProperties *DocxXmlStylesReader::tableStylePart(DrawingTableStyle::Type type)
{
    // Works on m_tableStyle, which must be set: read_style does it for a table style,
    // inheritTableStyles for each name in turn.
    if (!m_tableStyle->properties(type))
        m_tableStyle->addProperties(type, new TableStyleProperties);
    return m_tableStyle->properties(type);
}

/// Properties directly in the style are those of the whole table.
Status DocxXmlStylesReader::readTableStyleChild(TableStyleProperties &part)
{
    QScopedValueRollback<TableStyleProperties *> properties(m_tableProperties, &part);
    if (name() == QLatin1String("rPr")) {
        // The part may hold properties already, so they are loaded, added to and stored back.
        m_currentTextStyle = part.textStyle;
        const Status status = read_rPr();
        part.textStyle = m_currentTextStyle;
        return status;
    }
    if (name() == QLatin1String("pPr")) {
        m_currentParagraphStyle = part.paragraphStyle;
        const Status status = read_pPr();
        part.paragraphStyle = m_currentParagraphStyle;
        return status;
    }
    if (name() == QLatin1String("tblPr")) {
        // A style has one table format, whichever part the w:tblPr stands in.
        QScopedValueRollback<QSharedPointer<VyTblStyle>> format(m_tableFormat, m_tableStyle->tableFormat);
        return read_tblPr();
    }
    return name() == QLatin1String("tcPr") ? read_tcPr() : VyFilter::StatusOk;
}

Status DocxXmlStylesReader::read_tblStylePr()
{
    struct Part {
        const char *word;
        DrawingTableStyle::Type type;
        P::Target target;
    };
    // An element whose w:type is not listed here is passed over.
    static constexpr Part parts[] = {
        {"firstRow", DrawingTableStyle::FirstRow, P::Row},
        {"firstCol", DrawingTableStyle::FirstCol, P::Column},
        {"lastCol", DrawingTableStyle::LastCol, P::Column},
        {"lastRow", DrawingTableStyle::LastRow, P::Row},
        {"neCell", DrawingTableStyle::NeCell, P::Table},
        {"nwCell", DrawingTableStyle::NwCell, P::Table},
        {"seCell", DrawingTableStyle::SeCell, P::Table},
        {"swCell", DrawingTableStyle::SwCell, P::Table},
        {"band1Horz", DrawingTableStyle::Band1Horizontal, P::Table},
        {"band2Horz", DrawingTableStyle::Band2Horizontal, P::Table},
        {"band1Vert", DrawingTableStyle::Band1Vertical, P::Table},
        {"band2Vert", DrawingTableStyle::Band2Vertical, P::Table},
    };
    for (const Part &part : parts) {
        if (attribute("w:type") != part.word)
            continue;
        TableStyleProperties &properties = *tableStylePart(part.type);
        properties.target = part.target;
        return readElement("w:tblStylePr", [&] { return readTableStyleChild(properties); });
    }
    return VyFilter::StatusOk;
}

void DocxXmlStylesReader::addParagraphStyle(const QString &name)
{
    DocxParagraphStyle style;
    style.outlineLevel = m_text.paragraph->outlineLevel;
    style.tabStops = m_text.paragraph->tabStops;
    style.automaticSpaces = m_text.paragraph->automaticSpaces;
    style.frame = m_text.paragraph->frame;
    style.hasNumbering = m_text.paragraph->hasNumbering;
    style.numId = m_text.paragraph->numId;
    style.listLevel = m_text.paragraph->listLevel;
    // Empty when the style says nothing, which inheritParagraphStyles takes as the sign to ask the
    // parent.
    style.marginLeft = m_currentParagraphStyle.property("fo:margin-left");
    style.textIndent = m_currentParagraphStyle.property("fo:text-indent");
    context().data.paragraphStyles[name] = style;
    // The key must be the one used in paragraphStyles, since both are looked up by it later.
    m_parents[name] = m_basedOn;
}

void DocxXmlStylesReader::inheritParagraphStyles()
{
    auto &styles = context().data.paragraphStyles;
    visitParentsFirst(m_parents, [&](const QString &name, const QString &parentName) {
        DocxParagraphStyle &style = styles[name];
        // An unknown or empty parent gives a default-made style, so that styles without a parent
        // need no case of their own.
        const DocxParagraphStyle parent = styles.value(parentName);
        if (VyGenStyle *odfStyle = m_mainStyles->styleForModification(name)) {
            style.isRightToLeft = alignWithDirection(*odfStyle, parent.isRightToLeft);
            // The joined list is kept, because styles based on this one join theirs with it.
            style.tabStops = addTabStops(*odfStyle, style.tabStops, parent.tabStops);
            repeatRelatedDistances(*odfStyle);
        }
        for (const auto space : {&DocxAutomaticSpaces::above, &DocxAutomaticSpaces::below}) {
            if (!(style.automaticSpaces.*space))
                style.automaticSpaces.*space = parent.automaticSpaces.*space;
        }
        if (style.frame.key.isEmpty())
            style.frame = parent.frame;
        // Levels count from 0, and a negative one means unset. Body text, 9, is a value like the
        // others and so is not replaced by the parent's.
        if (style.outlineLevel < 0)
            style.outlineLevel = parent.outlineLevel;
        constexpr int bodyText = 9;
        VyGenStyle *const odfHeading = style.outlineLevel >= 0 ? m_mainStyles->styleForModification(name) : nullptr;
        // Level 0 becomes "1" and 8 becomes "9", while 9 leaves the attribute empty.
        if (odfHeading) // without it some readers take the indents from headings; empty, it isn't inherited
            odfHeading->addAttribute("style:default-outline-level", style.outlineLevel < bodyText ? QString::number(style.outlineLevel + 1) : QString());
        // A style with a list of its own keeps it, and keeps its indents as they are, even where
        // they are empty.
        if (style.hasNumbering && !style.numId.isEmpty())
            return;
        // A style may set its level alone, and leave the list to its parent.
        const bool hasOwnLevel = style.hasNumbering && style.listLevel > 0;
        if (style.hasNumbering && !hasOwnLevel)
            return;
        style.hasNumbering = parent.hasNumbering;
        style.numId = parent.numId;
        // If the parent is in list 5 at level 0 and this style sets level 1 alone, it ends in list
        // 5 at level 1.
        style.listLevel = hasOwnLevel ? style.listLevel : parent.listLevel;
        if (style.marginLeft.isEmpty())
            style.marginLeft = parent.marginLeft;
        if (style.textIndent.isEmpty())
            style.textIndent = parent.textIndent;
    });
}

void DocxXmlStylesReader::inheritTableStyles()
{
    const auto &styles = context().data.tableStyles;
    visitParentsFirst(m_tableParents, [&](const QString &name, const QString &parentName) {
        m_tableStyle = styles.value(name);
        const QSharedPointer<DrawingTableStyle> parent = styles.value(parentName);
        // Goes through the enumeration from FirstRow to WholeTbl, so the parts must stay between
        // these two. A missing parent, or a style that names itself, gives nothing to take.
        for (int type = DrawingTableStyle::FirstRow; parent && parent != m_tableStyle && type <= DrawingTableStyle::WholeTbl; ++type) {
            // A part that the parent alone has is made empty here and then filled by `inherit`.
            if (const TableStyleProperties *base = parent->properties(DrawingTableStyle::Type(type)))
                inherit(*tableStylePart(DrawingTableStyle::Type(type)), *base);
        }
    });
    m_tableStyle.reset();
}
