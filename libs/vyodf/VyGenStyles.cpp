// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyGenStyles.h"

#include "VyFontFace.h"
#include "VyGenStyleData.h"
#include "VyOdfWriteStore.h"
#include "VyStore.h"
#include "VyXmlWriter.h"

#include <QHash>
#include <QSet>

namespace
{
/// A name that may stand in XML; "Heading 1" becomes "Heading_20_1".
QString validName(const QString &name)
{
    // Valid names pass unchanged, so a name that was handed out can go through here again. A digit
    // is escaped only at the start: "1a" becomes "_31_a", while "a1" stays. An empty name stays
    // empty.
    QString valid;
    valid.reserve(name.size());
    for (const QChar c : name) {
        const bool canStart = c.isLetter() || c == '_' || c.isSurrogate();
        if (canStart || (!valid.isEmpty() && (c.isDigit() || c.isMark() || c == '-' || c == '.')))
            valid += c;
        else
            valid += '_' + QString::number(c.unicode(), 16) + '_';
    }
    return valid;
}

/// Styles with the same name must differ in this.
QByteArray realmOf(const VyGenStyle &style)
{
    // Data styles of all types share one realm, since a reference to one gives only its name. A
    // `style:style` is told apart by its family, anything else by its element.
    const StyleKind &kind = StyleKind::of(style.type());
    if (kind.isDataStyle())
        return "number";
    return kind.isStyleElement() ? style.family() : QByteArray(kind.element);
}

/// The order in which the document format wants the properties of a style.
constexpr struct {
    VyGenStyle::PropertyType set;
    const char *element;
} propertyElements[] = {
    {VyGenStyle::PageLayoutType, "style:page-layout-properties"},
    {VyGenStyle::SectionType, "style:section-properties"},
    {VyGenStyle::TableType, "style:table-properties"},
    {VyGenStyle::TableColumnType, "style:table-column-properties"},
    {VyGenStyle::TableRowType, "style:table-row-properties"},
    {VyGenStyle::TableCellType, "style:table-cell-properties"},
    {VyGenStyle::ChartType, "style:chart-properties"},
    {VyGenStyle::DrawingPageType, "style:drawing-page-properties"},
    {VyGenStyle::GraphicType, "style:graphic-properties"},
    {VyGenStyle::ParagraphType, "style:paragraph-properties"},
    {VyGenStyle::TextType, "style:text-properties"},
};

// Indexed by place, so the order must follow the values of the place constants. The automatic
// styles appear twice because styles.xml and content.xml each have their own.
constexpr const char *placeElements[] = {"office:styles", "office:master-styles", "office:automatic-styles", "office:automatic-styles", "office:font-face-decls"};
constexpr int placeCount = sizeof placeElements / sizeof *placeElements;

void writeChildren(const VyGenStyleData::Children &children, VyXmlWriter &writer)
{
    for (const VyGenStyleData::Child &child : children)
        writer.addCompleteElement(child.markup);
}

void writeFontFace(const VyFontFace &face, VyXmlWriter &writer)
{
    writer.startElement("style:font-face");
    writer.addAttribute("style:name", face.name());
    writer.addAttribute("svg:font-family", face.family());
    if (!face.familyGeneric().isEmpty())
        writer.addAttribute("style:font-family-generic", face.familyGeneric());
    if (face.pitch() != VyFontFace::NoPitch)
        writer.addAttribute("style:font-pitch", face.pitch() == VyFontFace::FixedPitch ? "fixed" : "variable");
    if (face.isSymbol())
        writer.addAttribute("style:font-charset", "x-symbol");
    writer.endElement();
}
}

class VyGenStyles::Private
{
public:
    struct Entry {
        VyGenStyle style;
        QString name;
        int uses = 1; // how often the name was handed out
        bool isMarkedLate = false;
    };
    struct Relation {
        QString target;
        QByteArray attribute;
    };

    // The first style added under the name, whatever its realm. A list in byName is never empty,
    // because only add() creates one and it appends at once.
    Entry *find(const QString &name) const
    {
        const auto found = byName.constFind(name);
        return found == byName.constEnd() ? nullptr : found->first();
    }
    Entry *find(const QString &name, const QByteArray &realm) const
    {
        for (Entry *entry : byName.value(name)) {
            if (realmOf(entry->style) == realm)
                return entry;
        }
        return nullptr;
    }
    // Checks neither for a taken name nor for an equal style, and leaves `shared` alone; both are
    // up to the caller.
    Entry *add(const VyGenStyle &style, const QString &name)
    {
        entries.push_back(std::make_unique<Entry>(Entry{style, name}));
        byName[name].append(entries.back().get());
        return entries.back().get();
    }
    // Counts separately for each base name, starting at 1, and skips names taken in any realm. The
    // check is needed even without kept names: base "P" reaches "P11" at its eleventh style, and
    // base "P1" at its first.
    QString unusedName(const QString &baseName)
    {
        QString name;
        do {
            name = baseName + QString::number(++numbers[baseName]);
        } while (byName.contains(name));
        return name;
    }
    // Must run before the style changes, because the entry is looked up by the value of its style.
    // The slot may belong to another entry with an equal style, for instance when this one was
    // added with KeepName; then it stays.
    void stopSharing(const Entry &entry)
    {
        const auto found = shared.find(entry.style);
        if (found != shared.end() && *found == &entry)
            shared.erase(found);
    }

    // The styles to write at a place, worked out anew at each call, so marks and changes made
    // after insert() still count.
    QSet<const Entry *> entriesOf(int place) const;
    void addDataStylesOf(QSet<const Entry *> &users) const;
    bool isRelated(const Entry &entry, const QString &target) const;
    void write(const Entry &entry, const QSet<const Entry *> &common, VyXmlWriter &writer) const;

    // In order of insertion, which is also the order of writing. Each entry has its own
    // allocation, so the pointers in byName and `shared` and those given to callers survive growth
    // of the vector.
    std::vector<std::unique_ptr<Entry>> entries;
    // One name may stand for several styles of different realms, such as a paragraph style and a
    // text style both called "Title".
    QHash<QString, QVector<Entry *>> byName;
    // Entries that insert() may hand out again for an equal style. Styles added with KeepName or
    // AllowDuplicates, and default styles, are not entered by insert().
    QHash<VyGenStyle, Entry *> shared;
    QHash<QString, int> numbers;
    QHash<QString, QVector<Relation>> relations; // by source
    std::vector<VyFontFace> fontFaces;
    QList<QByteArray> raw[placeCount];
};

QSet<const VyGenStyles::Private::Entry *> VyGenStyles::Private::entriesOf(int place) const
{
    QSet<const Entry *> found;
    for (const auto &entry : entries) {
        const VyGenStyle &style = entry->style;
        const VyGenStyle::Type type = style.type();
        const bool isMarked = style.autoStyleInStylesDotXml();
        bool belongs = false;
        // Data styles, page layouts and master pages have to be sorted out before the numeric test
        // below: MasterPageStyle is 47, above 26, and would otherwise land among the document
        // styles.
        if (StyleKind::of(type).isDataStyle())
            belongs = place == ContentAutomaticStyles || (place == StylesAutomaticStyles && isMarked);
        else if (type == VyGenStyle::PageLayoutStyle)
            belongs = place == StylesAutomaticStyles;
        else if (type == VyGenStyle::MasterPageStyle)
            belongs = place == MasterStyles;
        else if (type > VyGenStyle::ListAutoStyle || type % 2 == 1 || style.isDefaultStyle())
            belongs = place == DocumentStyles;
        else if (place == ContentAutomaticStyles)
            belongs = !isMarked || (entry->isMarkedLate && entry->uses > 1);
        else
            belongs = place == StylesAutomaticStyles && isMarked;
        if (belongs)
            found.insert(entry.get());
    }
    // Document styles and marked automatic styles need their data styles in the same file, even
    // where those are not marked themselves.
    if (place == DocumentStyles || place == StylesAutomaticStyles)
        addDataStylesOf(found);
    // A data style used from both places would otherwise be written twice in styles.xml. The
    // nested call does not recurse further, as it asks for another place.
    if (place == StylesAutomaticStyles) // of the same file
        found.subtract(entriesOf(DocumentStyles));
    return found;
}

/// Also those that the maps of the data styles name.
void VyGenStyles::Private::addDataStylesOf(QSet<const Entry *> &users) const
{
    // A work list: each data style found is searched in turn for those its maps name. Only styles
    // new to `users` are added to it, so maps that name each other do not loop forever.
    QList<const Entry *> unseen = users.values();
    while (!unseen.isEmpty()) {
        const Entry *user = unseen.takeLast();
        QStringList names(user->style.attribute("style:data-style-name"));
        if (StyleKind::of(user->style.type()).isDataStyle()) {
            for (const QMap<QString, QString> &map : user->style.d->maps)
                names << map.value("style:apply-style-name");
        }
        for (const QString &name : qAsConst(names)) {
            const Entry *dataStyle = name.isEmpty() ? nullptr : find(name, "number");
            if (dataStyle && !users.contains(dataStyle)) {
                users.insert(dataStyle);
                unseen << dataStyle;
            }
        }
    }
}

/// False for a target that never came, or that is meant for another style of the same name.
bool VyGenStyles::Private::isRelated(const Entry &entry, const QString &target) const
{
    // A target of the same realm always fits. One of another realm fits only if the source name is
    // unambiguous: with a paragraph and a text style both called "Title", a relation to a
    // paragraph style is written for the paragraph style only.
    return find(target, realmOf(entry.style)) || (find(target) && byName.value(entry.name).size() == 1);
}

/// Data styles that are `common` have other names than in content.xml: some programs take parts of one for the other, and 5 becomes -5.
void VyGenStyles::Private::write(const Entry &entry, const QSet<const Entry *> &common, VyXmlWriter &writer) const
{
    const VyGenStyleData &style = *entry.style.d;
    const StyleKind &kind = StyleKind::of(style.type);
    // A copy, because name, family, parent and relations are added for this output only and the
    // entry must stay as it is.
    VyGenStyleData::Values attributes = style.attributes;
    // With "N1" in `common`, both its definition and the references to it become "N1-common". For
    // content.xml the set is empty and names stay as they are. An unknown name is also left alone,
    // since the set holds no null.
    const auto dataStyle = [&](const QString &name) { return common.contains(find(name, "number")) ? name + "-common" : name; };
    const auto set = [&](const char *name, const QString &value) {
        VyGenStyleData::replace(attributes, VyGenStyle::DefaultType, name, value);
    };
    if (!style.isDefault)
        set(kind.nameAttribute(), kind.isDataStyle() ? dataStyle(entry.name) : entry.name);
    for (VyGenStyleData::Value &attribute : attributes) {
        if (attribute.name == "style:data-style-name")
            attribute.text = dataStyle(attribute.text);
    }
    if (kind.isStyleElement())
        set("style:family", entry.style.family());
    // The parent name is stored as it was given, so it is converted here to match the name under
    // which the parent was inserted.
    if (!style.parentName.isEmpty() && !style.isDefault)
        set("style:parent-style-name", validName(style.parentName));
    // Relations are kept by name alone, so those of a namesake turn up here too and have to be
    // filtered out.
    for (const Relation &relation : relations.value(entry.name)) {
        if (isRelated(entry, relation.target))
            set(relation.attribute, relation.target);
    }

    writer.startElement(style.isDefault && kind.isStyleElement() ? "style:default-style" : kind.element);
    for (const VyGenStyleData::Value &attribute : attributes)
        writer.addAttribute(attribute.name.constData(), attribute.text);

    const VyGenStyle::PropertyType own = style.resolve(VyGenStyle::DefaultType);
    // Other kinds have no properties element to hold the children, so theirs go directly into the
    // style element further down.
    const bool keepsChildrenInside = kind.isStyleElement() || style.type == VyGenStyle::PageLayoutStyle;
    for (const auto &element : propertyElements) {
        const bool withChildren = keepsChildrenInside && element.set == own && !style.children.empty();
        // Relies on the properties being sorted by set: those of one set form a single run, which
        // starts at the first match.
        auto value = style.properties.cbegin();
        while (value != style.properties.cend() && value->set != element.set)
            ++value;
        // Children alone are reason enough to open the element; without it they would be lost.
        if (value == style.properties.cend() && !withChildren)
            continue;
        writer.startElement(element.element);
        for (; value != style.properties.cend() && value->set == element.set; ++value)
            writer.addAttribute(value->name.constData(), value->text);
        if (withChildren)
            writeChildren(style.children, writer);
        writer.endElement();
    }
    if (!keepsChildrenInside)
        writeChildren(style.children, writer);
    writeChildren(style.styleChildren, writer);
    for (const QMap<QString, QString> &map : style.maps) {
        writer.startElement("style:map");
        for (auto attribute = map.cbegin(); attribute != map.cend(); ++attribute) {
            // In a data style the map names another data style, which may have been renamed. In
            // other styles it names an ordinary style, whose name does not change.
            const bool isPart = kind.isDataStyle() && attribute.key() == "style:apply-style-name";
            writer.addAttribute(attribute.key().toUtf8().constData(), isPart ? dataStyle(attribute.value()) : attribute.value());
        }
        writer.endElement();
    }
    writer.endElement();
}

VyGenStyles::VyGenStyles()
    : d(new Private)
{
}

VyGenStyles::~VyGenStyles() = default;

QString VyGenStyles::insert(const VyGenStyle &style, const QString &baseName, int flags)
{
    const QString name = validName(baseName.isEmpty() ? QString(StyleKind::of(style.type()).baseName) : baseName);
    // There is one default style per realm, so a later one replaces the earlier in place. The
    // flags have no say here.
    if (style.isDefaultStyle()) {
        for (const auto &entry : d->entries) {
            if (entry->style.isDefaultStyle() && realmOf(entry->style) == realmOf(style)) {
                entry->style = style;
                return entry->name;
            }
        }
        return d->add(style, name)->name;
    }
    // Under a kept name the first style of the realm wins: a later one only adds a use, and its
    // content is dropped even if it differs.
    if (flags & KeepName) {
        Private::Entry *entry = d->find(name, realmOf(style));
        if (entry)
            ++entry->uses;
        else
            d->add(style, name);
        return name;
    }
    // With base name "P", two equal styles both get "P1", which then has two uses. AllowDuplicates
    // neither looks for an equal style nor offers the new one to later calls.
    if (!(flags & AllowDuplicates)) {
        const auto found = d->shared.constFind(style);
        if (found != d->shared.constEnd()) {
            ++(*found)->uses;
            return (*found)->name;
        }
    }
    // Readers take the master page of this name for pages that name none.
    const bool isMainPage = style.type() == VyGenStyle::MasterPageStyle && name == "Standard" && !d->byName.contains(name);
    Private::Entry *entry = d->add(style, isMainPage ? name : d->unusedName(name));
    if (!(flags & AllowDuplicates))
        d->shared.insert(style, entry);
    return entry->name;
}

const VyGenStyle *VyGenStyles::style(const QString &name) const
{
    // Where several realms have the name, this gives the style that was inserted first.
    const Private::Entry *entry = d->find(validName(name));
    return entry ? &entry->style : nullptr;
}

VyGenStyle *VyGenStyles::styleForModification(const QString &name)
{
    Private::Entry *entry = d->find(validName(name));
    if (!entry)
        return nullptr;
    // Otherwise a later style equal to the old state would be given this name and come out with
    // the changes. All who already hold the name do get the changes.
    d->stopSharing(*entry);
    return &entry->style;
}

void VyGenStyles::markStyleForStylesXml(const QString &name)
{
    Private::Entry *entry = d->find(validName(name));
    if (!entry || entry->style.autoStyleInStylesDotXml())
        return;
    // Has to come before the mark is set, while the style still has the value under which it is
    // shared.
    d->stopSharing(*entry);
    entry->style.setAutoStyleInStylesDotXml(true);
    entry->isMarkedLate = true; // the content may have used the name before
    // Offers the marked style to later inserts of an equal one, unless another entry already has
    // that role.
    if (!d->shared.contains(entry->style))
        d->shared.insert(entry->style, entry);
}

void VyGenStyles::insertStyleRelation(const QString &source, const QString &target, const char *attribute)
{
    // Neither style has to exist yet; the names are looked up only when the styles are written.
    d->relations[validName(source)].append({validName(target), attribute});
}

void VyGenStyles::insertFontFace(const VyFontFace &face)
{
    if (face.isNull())
        return;
    // Faces are merged by name: a later one fills in what is still open, but does not overrule
    // what is known. A face called a symbol font once remains one.
    for (VyFontFace &known : d->fontFaces) {
        if (known.name() != face.name())
            continue;
        // A font is often named before its table says more of it.
        if (known.family() == known.name())
            known.setFamily(face.family());
        if (known.familyGeneric().isEmpty())
            known.setFamilyGeneric(face.familyGeneric());
        if (known.pitch() == VyFontFace::NoPitch)
            known.setPitch(face.pitch());
        known.setSymbol(known.isSymbol() || face.isSymbol());
        return;
    }
    d->fontFaces.push_back(face);
}

void VyGenStyles::insertRawOdfStyles(int place, const QByteArray &markup)
{
    // An unknown place is ignored, and the same markup is written only once per place.
    if (place >= 0 && place < placeCount && !d->raw[place].contains(markup))
        d->raw[place] << markup;
}

void VyGenStyles::saveOdfStyles(int place, VyXmlWriter *writer) const
{
    if (place < 0 || place >= placeCount)
        return;
    const QSet<const Private::Entry *> entries = d->entriesOf(place);
    const bool hasFonts = place == FontFaceDecls && !d->fontFaces.empty();
    // Nothing to write means no element at all, rather than an empty one.
    if (entries.isEmpty() && !hasFonts && d->raw[place].isEmpty())
        return;
    writer->startElement(placeElements[place]);
    if (hasFonts) {
        for (const VyFontFace &face : d->fontFaces)
            writeFontFace(face, *writer);
    }
    const QSet<const Private::Entry *> common = place == ContentAutomaticStyles ? QSet<const Private::Entry *>() : d->entriesOf(DocumentStyles);
    // Goes through the entries rather than the set, because a QSet has no defined order and the
    // output would vary.
    for (const auto &entry : d->entries) {
        if (entries.contains(entry.get()))
            d->write(*entry, common, *writer);
    }
    for (const QByteArray &markup : d->raw[place])
        writer->addCompleteElement(markup);
    writer->endElement();
}

bool VyGenStyles::saveOdfStylesDotXml(VyStore *store, VyXmlWriter *manifestWriter) const
{
    if (!store->open("styles.xml"))
        return false;
    const std::unique_ptr<VyXmlWriter> writer(VyOdfWriteStore::createOasisXmlWriter(store->device(), "office:document-styles"));
    // The automatic styles of content.xml are not part of this file; saveOdfStyles() has to be
    // called separately for them.
    for (const int place : {FontFaceDecls, DocumentStyles, StylesAutomaticStyles, MasterStyles})
        saveOdfStyles(place, writer.get());
    writer->endElement();
    writer->endDocument();
    const bool isWritten = !writer->hasError();
    // close() stands first so that the file in the store is closed even when writing failed. The
    // manifest lists the file only after both succeeded.
    if (!store->close() || !isWritten)
        return false;
    if (manifestWriter)
        manifestWriter->addManifestEntry(store->currentPath() + "styles.xml", "text/xml");
    return true;
}
