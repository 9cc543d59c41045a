// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleManager.h"

#include "CalculationSettings.h"
#include "Condition.h"
#include "FormatSections.h"
#include "KeptLook.h"
#include "Map.h"

#include <VyGenStyle.h>
#include <VyGenStyles.h>
#include <VyOdfStylesReader.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

#include <QBrush>
#include <QColor>
#include <QDomDocument>
#include <QFont>
#include <QLoggingCategory>
#include <QPen>
#include <QSet>

namespace Orvanta::Abacon
{
// Keeps a workbook's cell styles in a map sorted by name, with the default style held apart.
// Styles point to their parents by name, so a full look is composed by walking those names
// upwards. Renaming or removing a style leaves an entry in m_formerNames, and lookups follow it to
// the present name or to the heir. Loading a document runs loadOdfStyleTemplate(), then
// loadOdfAutoStyles(), then releaseUnusedAutoStyles(); in between, m_loadedNames translates the
// document's names. saveOdf() fills the opposite table, m_savedNames.
Q_LOGGING_CATEGORY(styles, "orvanta.abacon.styles", QtWarningMsg)

StyleManager::StyleManager()
    : m_defaultStyle(new CustomStyle)
{
}

// Defined here because the header only declares FormatSections, and destroying the map of them
// needs the complete type.
StyleManager::~StyleManager() = default;

CustomStyle *StyleManager::defaultStyle() const
{
    return m_defaultStyle.get();
}

// Destroys the old object, so pointers that defaultStyle() gave out before must not be used
// afterwards.
void StyleManager::resetDefaultStyle()
{
    m_defaultStyle.reset(new CustomStyle);
}

void StyleManager::createBuiltinStyles()
{
    // Starts from the font of a fresh style and adds two points to it: 10 would become 12.
    auto header = std::make_unique<CustomStyle>("Header", defaultStyle());
    QFont font = header->font();
    font.setItalic(true);
    font.setPointSize(font.pointSize() + 2);
    font.setBold(true);
    header->setFont(font);
    header->setType(Style::BuiltIn);

    auto header1 = std::make_unique<CustomStyle>("Header1", header.get());
    header1->setBackgroundColor(QColor("#F0F0FF"));
    header1->setBottomBorderPen(QPen(Qt::black, 1.0, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin));
    header1->setType(Style::BuiltIn);

    // Moving the owner leaves the style at its address. Unlike insertStyle(), this assignment
    // replaces a style that already has the name instead of renaming the new one.
    m_styles["Header"] = std::move(header);
    m_styles["Header1"] = std::move(header1);
}

int StyleManager::count() const
{
    return int(m_styles.size());
}

QStringList StyleManager::styleNames() const
{
    // The default style is not in the map, so the list is one longer than count().
    QStringList names("Default");
    for (const auto &[name, style] : m_styles)
        names.append(name);
    return names;
}

QString StyleManager::presentName(const QString &name) const
{
    // Follows renames until a name is in the map. After A became B and B became C, "A" takes two
    // steps to "C". Unknown names come back unchanged, and the number of entries limits the steps.
    QString present = name;
    // The parents in a file may form a ring.
    for (int step = 0; step < m_formerNames.size() && m_styles.find(present) == m_styles.end(); ++step)
        present = m_formerNames.value(present, present);
    return present;
}

// Takes names as the workbook uses them, past ones included, and does not consult m_loadedNames;
// style() does that first.
CustomStyle *StyleManager::find(const QString &givenName) const
{
    const QString name = presentName(givenName);
    const auto style = m_styles.find(name);
    if (style != m_styles.end())
        return style->second.get();
    return name == "Default" || name == m_defaultStyle->name() ? defaultStyle() : nullptr;
}

CustomStyle *StyleManager::style(const QString &name) const
{
    if (name.isEmpty())
        return nullptr;
    // While a document is loaded, its own name for a style wins over an equal name in the
    // workbook.
    const auto loaded = m_loadedNames.constFind(name);
    return find(loaded == m_loadedNames.constEnd() ? name : *loaded);
}

Style StyleManager::composedStyle(const QString &name) const
{
    Style result;
    const CustomStyle *style = name.isEmpty() ? nullptr : find(name);
    // The parents in a file may form a ring, or a chain of all its styles.
    constexpr int mostGenerations = 100;
    // Goes from the style up to its oldest ancestor. What was gathered so far is merged over each
    // ancestor, so the nearer one wins: if the parent sets bold and size 10 and the child size 12,
    // the result is bold with 12.
    for (int generation = 0; style && style != defaultStyle() && generation < mostGenerations; ++generation) {
        Style composed = *style;
        composed.merge(result);
        result = composed;
        style = style->parentName().isEmpty() ? nullptr : find(style->parentName());
    }
    // The ancestors are already worked in, so the result must neither name a parent nor carry the
    // mark that makes a style forget what lies below.
    result.clearAttribute(Style::DefaultStyleKey);
    result.clearAttribute(Style::NamedStyleKey);
    return result;
}

Style StyleManager::inheritedStyle(const QString &parentName) const
{
    Style result = *defaultStyle();
    result.clearAttribute(Style::NamedStyleKey);
    const Style composed = composedStyle(parentName);
    // For the default style or an unknown name nothing was composed, and the default's attributes
    // stay as they are, its DefaultStyleKey included.
    if (!composed.isEmpty()) {
        result.merge(composed);
        result.clearAttribute(Style::DefaultStyleKey);
    }
    return result;
}

const FormatSections &StyleManager::formatSections(const QString &markup) const
{
    // The returned reference stays valid when more markup is added, since a std::map does not move
    // its elements.
    const auto known = m_formatSections.find(markup);
    return known != m_formatSections.end() ? known->second : m_formatSections.emplace(markup, FormatSections(markup)).first->second;
}

// Copies each style object, so later edits in one workbook don't show in the other. `other` must
// be a different manager, because the map here is emptied before the other one is read.
void StyleManager::copyAll(const StyleManager &other)
{
    m_defaultStyle.reset(new CustomStyle(*other.m_defaultStyle));
    m_styles.clear();
    for (const auto &[name, style] : other.m_styles)
        m_styles.emplace(name, std::make_unique<CustomStyle>(*style));
    // These two belong together: m_freeNames marks entries of m_formerNames whose names may be
    // given out again.
    m_formerNames = other.m_formerNames;
    m_freeNames = other.m_freeNames;
}

void StyleManager::addMissing(const QString &name, const StyleManager &other)
{
    const bool isThere = m_styles.find(name) != m_styles.end() || isReserved(name);
    const CustomStyle *const style = isThere ? nullptr : other.find(name);
    if (!style || style == other.defaultStyle())
        return;
    auto *const copy = new CustomStyle(*style);
    copy->setName(name); // cells may know it by a former one
    // Inserted before its parent is looked up, so that a ring of parents ends here: the second
    // visit finds the name present.
    insertStyle(copy);
    addMissing(style->parentName(), other);
}

// The pointer may be dead after the call: a built-in "Default" other than the present default
// style is deleted, not inserted. Otherwise read the name from the style afterwards, as it may
// have changed.
void StyleManager::insertStyle(CustomStyle *style)
{
    const QString givenName = style->name();
    if (givenName == "Default" && style->type() == Style::BuiltIn) {
        if (style != defaultStyle())
            delete style;
        return;
    }

    QString name = givenName;
    // A style's own entry does not count as taken, so inserting it again keeps its name.
    const auto isTaken = [&] {
        const auto other = m_styles.find(name);
        return name == "Default" || isReserved(name) || (other != m_styles.end() && other->second.get() != style);
    };
    // The number is always added to the given name: if "Total" and "Total1" are taken, it becomes
    // "Total2", not "Total12".
    for (int number = 1; isTaken(); ++number)
        name = givenName + QString::number(number);
    if (name != givenName)
        style->setName(name);

    // The name of a removed style now belongs to the new one. Both entries must go: without its
    // mark in m_freeNames, one left in m_formerNames would count as reserved.
    if (m_freeNames.remove(name))
        m_formerNames.remove(name);
    std::unique_ptr<CustomStyle> &place = m_styles[name];
    // Resetting a unique_ptr to the pointer it already holds would delete the style.
    if (place.get() != style)
        place.reset(style);
}

// Children move up to the parent of the removed style: if C has parent B and B has parent A,
// taking B leaves C with parent A.
void StyleManager::takeStyle(CustomStyle *style)
{
    const QString name = style->name();
    const QString parentName = style->parentName();
    for (const auto &[otherName, other] : m_styles) {
        if (other->parentName() == name)
            other->setParentName(parentName);
    }

    const auto entry = m_styles.find(name);
    if (entry == m_styles.end())
        return;
    // Ownership must be given up before the entry is erased, or erasing would delete the caller's
    // style.
    entry->second.release();
    m_styles.erase(entry);
    const QString heir = parentName.isEmpty() ? QString("Default") : parentName;
    for (QString &present : m_formerNames) { // or those who know it by a former name would get the next style of this one
        if (present == name)
            present = heir;
    }
    // Cells that still name the removed style now get its heir, until insertStyle() gives the name
    // to a new one.
    m_formerNames[name] = heir;
    m_freeNames.insert(name);
}

// The new name must be free, since a style that has it would be destroyed by the assignment below;
// validateStyleName() can tell beforehand. The style's own name() is not changed here, only its
// key and the parent names of its children.
void StyleManager::changeName(const QString &oldName, const QString &newName)
{
    for (const auto &[name, style] : m_styles) {
        if (style->parentName() == oldName)
            style->setParentName(newName);
    }
    const auto entry = m_styles.find(oldName);
    if (entry == m_styles.end() || oldName == newName)
        return;
    std::unique_ptr<CustomStyle> style = std::move(entry->second);
    m_styles.erase(entry);
    m_styles[newName] = std::move(style);
    // Renaming A to B and back to A would otherwise leave A leading to B and B to A.
    m_formerNames.remove(newName);
    m_formerNames[oldName] = newName;
}

/// Cells may still know a renamed style by this name.
bool StyleManager::isReserved(const QString &name) const
{
    // Names of removed styles are not reserved, though they still lead to an heir.
    return m_formerNames.contains(name) && !m_freeNames.contains(name);
}

bool StyleManager::checkCircle(const QString &name, const QString &parent) const
{
    // Climbs from the proposed parent. If "Header1" has the parent "Header", then giving "Header"
    // the parent "Header1" meets "Header" at the first step and is refused. The limit ends the
    // climb in a ring that does not contain `name`.
    const CustomStyle *ancestor = style(parent);
    for (int generation = 0; ancestor && generation <= count(); ++generation) {
        const QString next = ancestor->parentName();
        if (next.isNull())
            return true;
        if (next == name)
            return false;
        ancestor = style(next);
    }
    return true;
}

bool StyleManager::validateStyleName(const QString &name, const CustomStyle *style) const
{
    if (name == m_defaultStyle->name() || name == "Default")
        return false;
    const bool isTaken = m_styles.find(name) != m_styles.end() || isReserved(name);
    // A reserved name leads to the style that once had it, so that style may take it back while
    // others may not.
    return !isTaken || find(name) == style;
}

QString StyleManager::openDocumentName(const QString &name) const
{
    // The direction depends on m_loadedNames being empty, so it must be cleared once loading is
    // over. Unknown names give an empty string.
    return (m_loadedNames.isEmpty() ? m_savedNames : m_loadedNames).value(presentName(name));
}

void StyleManager::loadOdfStyleTemplate(const VyOdfStylesReader &stylesReader, Map *map, bool addOnly, const QString &shapeId)
{
    const auto isOwn = [&](const VyXmlElement &style) { return style.attributeNS(VyXmlNS::orvanta, "shape", "") == shapeId; };
    m_loadedNames.clear();
    if (!addOnly) {
        m_savedNames.clear();
        resetDefaultStyle();
    }

    // Conditions of named styles are read but dropped; those of automatic styles are handed out by
    // loadOdfAutoStyles().
    Conditions ignored;
    const VyXmlElement *const element = addOnly ? nullptr : stylesReader.defaultStyle("table-cell");
    if (element && isOwn(*element)) {
        m_defaultStyle->loadOdf(stylesReader, *element, "Default", ignored, this, map->parser());
        m_defaultStyle->setType(Style::BuiltIn);
        for (VyXmlElement child = element->firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            bool isNumber = false;
            const int precision = child.is(VyXmlNS::style, "table-cell-properties") ? child.attributeNS(VyXmlNS::style, "decimal-places").toInt(&isNumber) : -1;
            if (isNumber && precision >= 0)
                map->calculationSettings()->setDefaultDecimalPrecision(precision);
        }
    }

    // Holds pointers, not names, as insertStyle() may rename what it gets.
    QSet<const CustomStyle *> added;
    const QList<VyXmlElement> elements = stylesReader.customStyles("table-cell");
    for (const VyXmlElement &element : elements) {
        const QString odfName = element.attributeNS(VyXmlNS::style, "name", "");
        const QString name = element.attributeNS(VyXmlNS::style, "display-name", odfName);
        if (name.isEmpty() || !isOwn(element))
            continue;

        auto style = std::make_unique<CustomStyle>(name);
        style->loadOdf(stylesReader, element, name, ignored, this, map->parser());
        if (odfName == "Default") {
            // What other programs give to all cells that have no style of their own.
            style->clearAttribute(Style::NamedStyleKey);
            if (!addOnly)
                m_defaultStyle->merge(*style);
            // Registered even when `addOnly` drops its contents, so that children of it in the
            // document find their parent.
            m_loadedNames[odfName] = odfName;
            continue;
        }
        CustomStyle *inserted = style.release();
        insertStyle(inserted);
        // Read after the insertion. If the document calls a style "ce1" and displays it as
        // "Total", which the workbook already has, "ce1" leads to "Total1".
        m_loadedNames[odfName] = inserted->name();
        added.insert(inserted);
    }

    if (!addOnly) {
        constexpr int usualFontSize = 10; // of the programs that write none
        if (!m_defaultStyle->hasAttribute(Style::FontSize))
            m_defaultStyle->setFontSize(usualFontSize);
        // Else its letters would stay in other scripts when cells get another font.
        const QString kept = KeptLook::withoutFont(m_defaultStyle->keptLook(), m_defaultStyle->fontFamily());
        kept.isEmpty() ? m_defaultStyle->clearAttribute(Style::KeptLook) : m_defaultStyle->setKeptLook(kept);
    }

    // Until now parents have the names that the document gives them.
    for (const auto &[name, style] : m_styles) {
        // Styles that were there before already have workbook names as parents; translating those
        // could attach them to an unrelated style of the document.
        if (addOnly && !added.contains(style.get()))
            continue;
        // This waits until all styles are inserted, because a parent may come later in the
        // document or be renamed. No parent means the default style; an unknown one is logged and
        // left as written.
        const QString parent = style->parentName();
        if (parent.isNull())
            style->setParentName("Default");
        else if (m_loadedNames.contains(parent))
            style->setParentName(m_loadedNames.value(parent));
        else
            qCWarning(styles).noquote() << parent << "not found.";
    }
}

QHash<QString, Style> StyleManager::loadOdfAutoStyles(const VyOdfStylesReader &stylesReader, QHash<QString, Conditions> &conditionalStyles,
                                                      const ValueParser *parser)
{
    // The styles are returned under the document's names and not kept here. loadOdfStyleTemplate()
    // must have run before, as it fills the table that translates the parents.
    QHash<QString, Style> result;
    const QList<VyXmlElement> elements = stylesReader.autoStyles("table-cell");
    for (const VyXmlElement &element : elements) {
        const QString name = element.attributeNS(VyXmlNS::style, "name");
        if (name.isNull())
            continue;

        Style style;
        Conditions conditions;
        style.loadOdfStyle(stylesReader, element, conditions, this, parser);
        if (!conditions.isEmpty())
            conditionalStyles[name] = conditions;

        const QString parent = element.attributeNS(VyXmlNS::style, "parent-style-name");
        if (m_loadedNames.contains(parent))
            style.setParentName(m_loadedNames.value(parent));
        else if (!parent.isEmpty())
            qCWarning(styles).noquote() << parent << "not found.";
        result[name] = style;
    }
    return result;
}

void StyleManager::releaseUnusedAutoStyles()
{
    // From here on style() takes names as the workbook has them, and openDocumentName() answers
    // from m_savedNames.
    m_loadedNames.clear();
}

void StyleManager::saveOdf(VyGenStyles &mainStyles, int defaultDecimals, const QString &shapeId)
{
    m_loadedNames.clear();
    m_savedNames.clear();
    // Set before the first style is written, because names are remembered for this document alone;
    // those of an earlier one are forgotten.
    m_savedStyles = {&mainStyles, {}};

    VyGenStyle emptyStyle(VyGenStyle::TableCellStyle, "table-cell");
    if (!shapeId.isEmpty())
        emptyStyle.addAttribute("orvanta:shape", shapeId);
    // A copy, so that the decimals are written to the default style and not to each named one.
    VyGenStyle defaultCell = emptyStyle;
    if (defaultDecimals >= 0)
        defaultCell.addProperty("style:decimal-places", defaultDecimals);
    m_defaultStyle->saveOdf(defaultCell, mainStyles, this);

    // A style names its parent, which therefore comes first.
    for (const auto &[name, youngest] : m_styles) {
        std::vector<const CustomStyle *> family;
        // Collects the style and its ancestors up to the default style or one already written. If
        // "Body" has the parent "Total", this gathers both, and when the outer loop reaches
        // "Total" nothing is left to do.
        for (const CustomStyle *style = youngest.get(); style && style != defaultStyle() && !m_savedNames.contains(style->name());
             style = find(style->parentName())) {
            m_savedNames[style->name()] = QString(); // met again in a ring of parents it has no name yet
            family.push_back(style);
        }
        // Backwards, from the oldest ancestor down, so that each parent has its document name
        // before a child is written.
        for (auto style = family.rbegin(); style != family.rend(); ++style) {
            VyGenStyle cell = emptyStyle;
            m_savedNames[(*style)->name()] = (*style)->saveOdf(cell, mainStyles, this);
        }
    }
}

QString StyleManager::savedName(const Style &style, const VyGenStyles &mainStyles) const
{
    // Documents are told apart by address; for any but the one last given to saveOdf() the answer
    // is empty.
    return m_savedStyles.document == &mainStyles ? m_savedStyles.names.value(style) : QString();
}

void StyleManager::rememberSavedName(const Style &style, const VyGenStyles &mainStyles, const QString &name) const
{
    if (m_savedStyles.document == &mainStyles)
        m_savedStyles.names.insert(style, name);
}

// Stops with false at the first element whose type is no number or whose style fails to load.
// Styles read until then stay.
bool StyleManager::loadXML(const VyXmlElement &styles)
{
    for (VyXmlElement element = styles.firstChildElement(); !element.isNull(); element = element.nextSiblingElement()) {
        const QString name = element.attribute("name");
        bool isNumber = false;
        const int type = element.attribute("type").toInt(&isNumber);
        if (!isNumber)
            return false;

        if (name == "Default" && type == Style::BuiltIn) {
            if (!m_defaultStyle->loadXML(element, name))
                return false;
            m_defaultStyle->setType(Style::BuiltIn);
        } else if (!name.isNull()) {
            const bool hasDefaultParent = element.attribute("parent") == "Default";
            auto style = std::make_unique<CustomStyle>(name, hasDefaultParent ? defaultStyle() : nullptr);
            if (!style->loadXML(element, name))
                return false;
            // A style with a name of its own is listed for users, so it does not stay automatic.
            if (style->type() == Style::Auto)
                style->setType(Style::Custom);
            insertStyle(style.release());
        }
    }
    return true;
}

QDomElement StyleManager::save(QDomDocument &doc) const
{
    QDomElement styles = doc.createElement("styles");
    // The default style comes first, the others in the order of their names, so here a child may
    // precede its parent, unlike in saveOdf().
    m_defaultStyle->save(doc, styles, this);
    for (const auto &[name, style] : m_styles)
        style->save(doc, styles, this);
    return styles;
}
}
