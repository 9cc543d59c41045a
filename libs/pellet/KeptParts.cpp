// SPDX-License-Identifier: LGPL-2.0-or-later
#include "KeptParts.h"

#include "Dom.h"
#include "VySharedLoadingData.h"
#include "VyShapeLoadingContext.h"
#include "VyShapeSavingContext.h"

#include <QCryptographicHash>
#include <QSet>
#include <QUrl>
#include <VyGenStyles.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyStore.h>
#include <VyXml.h>

namespace
{
// Copies the styles and package files that drawing markup names, and later writes them into a
// document under names that fit there. While loading, keep() walks the markup and the styles it
// adds, and fills tables keyed by style reference and by path. While saving, save() writes the
// named styles, those they depend on first, and then rename() turns names and links in the markup
// into the written ones. The flag for common styles steers both halves: either they are left to
// the document, or they are made independent of it and written too.
constexpr const char *sharedDataId = "VyKeptParts";

// Hangs the parts on the loading context, so that all who load with this context find the same
// ones. The shared pointer lets shapes hold on to the parts on their own account.
class SharedParts : public VySharedLoadingData
{
public:
    explicit SharedParts(bool commonStylesStay)
        : parts(std::make_shared<KeptParts>(commonStylesStay))
    {
    }
    const std::shared_ptr<KeptParts> parts;
};

bool isLink(const QDomAttr &attribute)
{
    const QString name = Dom::name(attribute);
    return name == QLatin1String("xlink:href") || name == QLatin1String("form:image-data");
}

/// The path inside the package, or nothing for links that lead elsewhere.
QString packagePath(const QString &link)
{
    // "./Object 1/" and "Object 1" have to give the same key, so the leading "./" and all slashes
    // at the end go.
    QString path = link.startsWith("./") ? link.mid(2) : link;
    while (path.endsWith('/'))
        path.chop(1);
    // A scheme as in "http:" also marks a link that leaves the package, as do fragments, absolute
    // paths and paths that climb out.
    const bool elsewhere = path.startsWith('#') || path.startsWith('/') || path.startsWith("..") || path == "."
        || !QUrl(path).scheme().isEmpty();
    return elsewhere ? QString() : path;
}

/// Links are encoded, though not by all programs: "My%20picture.png" may be called either way.
QString nameInPackage(const QString &path, const VyStore &store)
{
    // The name as written is tried first, as a file and then as a folder; only if the store knows
    // neither is it decoded, so "My%20picture.png" becomes "My picture.png".
    const bool isPlain = store.hasFile(path) || !store.fileNames(path).isEmpty();
    return isPlain ? path : QUrl::fromPercentEncoding(path.toUtf8());
}

// Reads the place from the element around the style, so it needs the original: a copy in a
// document of its own has no such parent.
int placeOf(const VyXmlElement &style)
{
    const QString group = style.parentElement().localName();
    if (group == "automatic-styles")
        return VyGenStyles::ContentAutomaticStyles;
    return group == "font-face-decls" ? VyGenStyles::FontFaceDecls : VyGenStyles::DocumentStyles;
}

/// The order that the document format wants.
int rankInStyle(const QDomElement &child)
{
    // What is not listed gets -1 and so comes before all of these; graphic properties are one such
    // case.
    static const QStringList last{"style:paragraph-properties", "style:text-properties", "style:map"};
    return last.indexOf(Dom::name(child));
}

// Looks at direct children only and gives a null element if none has the name.
QDomElement childCalled(const QDomElement &parent, const QString &name)
{
    QDomElement child = parent.firstChildElement();
    while (!child.isNull() && Dom::name(child) != name)
        child = child.nextSiblingElement();
    return child;
}

// Puts a copy in front of the first child of a higher rank. Text properties (1) thus go behind
// paragraph properties (0) but before a map (2), and children of equal rank keep their order.
void insertByRank(QDomElement style, const QDomElement &properties)
{
    QDomElement next = style.firstChildElement();
    while (!next.isNull() && rankInStyle(next) <= rankInStyle(properties))
        next = next.nextSiblingElement();
    // A node belongs to its document, so one from another document has to be imported before it
    // can be inserted.
    const QDomNode copy = style.ownerDocument().importNode(properties, true);
    if (next.isNull())
        style.appendChild(copy);
    else
        style.insertBefore(copy, next);
}

/// Letters have a colour, or one that can be read on their ground: where a style sets the one, it has not the other.
QString otherWordFor(const QString &property)
{
    constexpr const char *colour = "fo:color", *automaticColour = "style:use-window-font-color";
    return property == QLatin1String(colour) ? automaticColour : (property == QLatin1String(automaticColour) ? colour : QString());
}

/// Gives the style what it does not set itself, since another document has other defaults.
void addDefaults(QDomElement style, const QDomElement &defaults)
{
    for (QDomElement source = defaults.firstChildElement(); !source.isNull(); source = source.nextSiblingElement()) {
        QDomElement target = childCalled(style, Dom::name(source));
        if (target.isNull()) {
            insertByRank(style, source);
            continue;
        }
        // The attributes as they were before anything is added. If the defaults have both words
        // for the colour, the first one copied must not keep out the second.
        const QDomElement own = target.cloneNode(false).toElement();
        const QDomNamedNodeMap attributes = source.attributes();
        for (int i = 0; i < attributes.count(); ++i) {
            const QDomAttr attribute = attributes.item(i).toAttr();
            const QString name = Dom::name(attribute);
            if (!Dom::hasAttribute(own, name) && !Dom::hasAttribute(own, otherWordFor(name)))
                target.setAttributeNS(attribute.namespaceURI(), attribute.nodeName(), attribute.value());
        }
        // Nested elements are not merged: one that the style has already, by name, stays whole as
        // it is.
        for (QDomElement child = source.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (childCalled(target, Dom::name(child)).isNull())
                target.appendChild(style.ownerDocument().importNode(child, true));
        }
    }
}

// Tells a frame with an object in it from one that holds, say, only a picture or text.
bool isEmbeddedDocument(const QDomElement &element)
{
    return Dom::name(element) == "draw:frame" && !childCalled(element, "draw:object").isNull();
}

/// Programs of today draw a box around charts whose style is silent about it; those of its time did not.
void leaveOutBox(const QDomElement &style)
{
    const QDomElement properties = childCalled(style, "style:graphic-properties");
    // With a parent, the silence of the style itself proves nothing, since the parent may set fill
    // and stroke.
    if (properties.isNull() || Dom::hasAttribute(style, "style:parent-style-name"))
        return;
    for (const char *part : {"draw:fill", "draw:stroke"}) {
        if (!Dom::hasAttribute(properties, part))
            Dom::setAttribute(properties, VyXmlNS::draw, part, "none");
    }
}

/// Adds what is not yet set.
void addProperties(const QDomElement &style, KeptParts::Properties &all)
{
    // Callers go from the style to its ancestors and the defaults last, as what is there already
    // is not replaced.
    for (QDomElement group = style.firstChildElement(); !group.isNull(); group = group.nextSiblingElement()) {
        QHash<QString, QString> &properties = all[Dom::name(group)];
        // A copy from before this group, so that a style with both words for the colour hands on
        // both, while a nearer style with either of them blocks both.
        const QHash<QString, QString> nearer = properties;
        const QDomNamedNodeMap attributes = group.attributes();
        for (int i = 0; i < attributes.count(); ++i) {
            const QString name = Dom::name(attributes.item(i));
            if (!nearer.contains(name) && !nearer.contains(otherWordFor(name)))
                properties.insert(name, attributes.item(i).nodeValue());
        }
    }
}

/// What the style has from its parents.
KeptParts::Properties inheritedProperties(const QDomElement &style, StyleReference reference, const VyOdfStylesReader &reader)
{
    KeptParts::Properties all;
    // The style itself counts as visited and its own properties are left out: only what comes from
    // above is wanted.
    QSet<StyleReference> visited{reference}; // a damaged file may name a style as its own ancestor
    reference.name = Dom::attribute(style, "style:parent-style-name");
    while (!reference.isNull() && !visited.contains(reference)) {
        visited.insert(reference);
        const VyXmlElement *parent = reference.find(reader);
        if (!parent)
            break;
        const QDomDocument document = VyXml::toDom(*parent);
        addProperties(document.documentElement(), all);
        reference.name = Dom::attribute(document.documentElement(), "style:parent-style-name");
    }
    return all;
}

/**
 * Prepares a style for a document that has other styles, with other defaults.
 *
 * These go into the automatic styles, not only into their common parents: where a program has a common style
 * of the same name, it keeps its own.
 */
void makeIndependent(const QDomElement &style, const StyleReference &reference, const VyXmlElement *defaults, const VyOdfStylesReader &reader)
{
    // Both only matter to somebody who types or breaks pages, which a drawing does not.
    Dom::removeAttribute(style, "style:next-style-name");
    // Removed before the return below, so styles without defaults lose these names too.
    Dom::removeAttribute(style, "style:master-page-name");
    if (!defaults)
        return;
    // A copy of the defaults, from which everything is struck that a parent already says. If a
    // parent sets 18pt and the default is 12pt, the default must not get into the style, where it
    // would override the parent.
    const QDomDocument missing = VyXml::toDom(*defaults);
    const KeptParts::Properties inherited = inheritedProperties(style, reference, reader);
    for (QDomElement group = missing.documentElement().firstChildElement(); !group.isNull(); group = group.nextSiblingElement()) {
        for (const QString &name : inherited.value(Dom::name(group)).keys()) {
            Dom::removeAttribute(group, name);
            Dom::removeAttribute(group, otherWordFor(name));
        }
    }
    // Last, because only now do the defaults hold nothing but what neither the parents say; what
    // the style says itself is respected by addDefaults().
    addDefaults(style, missing.documentElement());
}

/// Draw styles are named in another namespace than all others.
QString nameAttribute(const QDomElement &style)
{
    return Dom::hasAttribute(style, "draw:name") ? "draw:name" : "style:name";
}
}

KeptParts::KeptParts(bool commonStylesStay)
    : m_commonStylesStay(commonStylesStay)
{
}

// The first call for a context creates the parts and fixes whether common styles stay; later calls
// get the same object.
std::shared_ptr<KeptParts> KeptParts::of(VyShapeLoadingContext &context)
{
    auto *shared = dynamic_cast<SharedParts *>(context.sharedData(sharedDataId));
    if (!shared) {
        shared = new SharedParts(context.commonStylesStay());
        context.addSharedData(sharedDataId, shared);
    }
    return shared->parts;
}

// Needs three things: the document keeps its common styles, the style has been kept here, and it
// is not an automatic one. An unknown style therefore does not stay.
bool KeptParts::stays(const StyleReference &reference) const
{
    const auto style = m_styles.constFind(reference);
    return m_commonStylesStay && style != m_styles.cend() && style->place != VyGenStyles::ContentAutomaticStyles;
}

// The element shares its data with the kept document, so a change to it changes the kept style.
// Whoever wants to alter it takes a clone first.
QDomElement KeptParts::style(const StyleReference &reference) const
{
    return m_styles.value(reference).document.documentElement();
}

// Collects from the style upwards, nearest first, and remembers the result. The reference must not
// be held while more is kept, since keepStyle() empties this cache.
const KeptParts::Properties &KeptParts::properties(const StyleReference &reference) const
{
    const auto known = m_properties.constFind(reference);
    if (known != m_properties.cend())
        return *known;
    Properties all;
    QSet<StyleReference> visited; // a damaged file may name a style as its own ancestor
    for (StyleReference next = reference; !next.isNull() && !visited.contains(next);) {
        visited.insert(next);
        const QDomElement style = this->style(next);
        addProperties(style, all);
        next.name = Dom::attribute(style, "style:parent-style-name");
    }
    // Defaults come last and so only fill gaps. The table has them only where common styles stay;
    // otherwise makeIndependent() has written them into the styles.
    addProperties(m_defaults.value(reference.kind).documentElement(), all);
    return *m_properties.insert(reference, all);
}

// Gives empty data for links that leave the package and for files that were not kept.
QByteArray KeptParts::file(const QString &link) const
{
    return m_files.value(packagePath(link)).data;
}

QByteArray KeptParts::fileIn(const QString &link, const QString &name) const
{
    // The folder is looked up by its link, but its files are stored under their names in the
    // package, which may be the decoded form of that link.
    return m_files.value(m_folders.value(packagePath(link)).name + '/' + name).data;
}

// Replaces the data and leaves the media type; a file that was not kept is not added. It has to
// happen before the folder is saved, because savedLink() writes a folder only once into each
// context.
void KeptParts::setFileIn(const QString &link, const QString &name, const QByteArray &data)
{
    const auto file = m_files.find(m_folders.value(packagePath(link)).name + '/' + name);
    if (file != m_files.end())
        file->data = data;
}

// The link becomes the key just as it is, while lookups go through packagePath(). So it must come
// without "./" in front or a slash at the end. A file under the same key is replaced.
void KeptParts::addFile(const QString &link, const QByteArray &data, const QByteArray &mediaType)
{
    m_files.insert(link, {data, mediaType});
}

// ---- Keeping

void KeptParts::keep(const QDomElement &markup, VyOdfLoadingContext &context)
{
    // Before the walk, so that the names given here are already known when it meets them.
    if (!m_commonStylesStay)
        nameDefaults(markup, context);
    // A list of work instead of recursion: keepStyle() appends each style it adds, and the loop
    // then reads that style for its parents, fonts and files. It ends because no style is added
    // twice.
    QVector<QDomElement> unread{markup};
    while (!unread.isEmpty()) {
        Dom::forEachAttribute(unread.takeLast(), [&](const QDomElement &owner, const QDomAttr &attribute) {
            if (isLink(attribute)) {
                keepFiles(attribute.value(), context);
                return;
            }
            const StyleReference reference = StyleReference::of(owner, attribute);
            keepStyle(reference, Dom::name(owner) != "draw:control", context, unread); // controls have the fonts of the desktop
            // After keepStyle(), because the defaults that it fills in count as said by the style.
            if (!m_commonStylesStay && reference.kind == "graphic" && isEmbeddedDocument(owner))
                leaveOutBox(style(reference));
        });
    }
}

/// Shapes without a style of their own look as the document has it, and would change in another one.
void KeptParts::nameDefaults(const QDomElement &markup, VyOdfLoadingContext &context)
{
    static const QStringList shapes{"draw:circle", "draw:connector", "draw:custom-shape", "draw:ellipse", "draw:line", "draw:measure", "draw:path",
                                    "draw:polygon", "draw:polyline", "draw:rect", "draw:regular-polygon"};
    const StyleReference reference{"graphic", "(default)"}; // no style of a file can be called so
    const VyXmlElement *const defaults = context.stylesReader().defaultStyle(reference.kind);
    Dom::forEachElement(markup, [&](const QDomElement &element) {
        if (!defaults || !shapes.contains(Dom::name(element)) || Dom::hasAttribute(element, "draw:style-name"))
            return;
        // This changes the markup of the caller: each such shape gets the name, though the style
        // behind it is stored only once.
        Dom::setAttribute(element, VyXmlNS::draw, "draw:style-name", reference.name);
        if (m_styles.contains(reference))
            return;
        const Style style{VyXml::toDom(*defaults), VyGenStyles::ContentAutomaticStyles};
        // A QDomElement is a handle, so these changes reach the document inside the constant
        // style.
        QDomElement named = style.document.documentElement();
        named.setTagName("style"); // with its namespace
        Dom::setAttribute(named, VyXmlNS::style, "style:name", reference.name);
        m_styles.insert(reference, style);
    });
}

// Stores one style and hands its element back for further reading. Names that are null, known
// already or not found in the file are passed over.
void KeptParts::keepStyle(const StyleReference &reference, bool hasDefaults, VyOdfLoadingContext &context, QVector<QDomElement> &added)
{
    if (reference.isNull() || m_styles.contains(reference))
        return;
    const VyXmlElement *original = reference.find(context.stylesReader());
    if (!original)
        return;

    // The place is taken from the original, since the copy has lost the elements around it.
    const Style style{VyXml::toDom(*original), placeOf(*original)};
    const QDomElement element = style.document.documentElement();
    // Only real styles have defaults of their family; list styles, fonts, gradients and the like
    // do not.
    const VyXmlElement *defaults = hasDefaults && Dom::name(element) == "style:style" ? context.stylesReader().defaultStyle(reference.kind) : nullptr;
    if (m_commonStylesStay) {
        // The style is left as it was read, so the defaults are set aside for properties().
        if (defaults && !m_defaults.contains(reference.kind))
            m_defaults.insert(reference.kind, VyXml::toDom(*defaults));
    } else {
        makeIndependent(element, reference, defaults, context.stylesReader());
    }
    m_styles.insert(reference, style);
    // A result computed earlier may have lacked this style, as itself or as an ancestor.
    m_properties.clear();
    added.append(element);
}

// Tries the link as a file first and then as a folder, such as that of an embedded object. If
// nothing can be read, nothing is recorded, and savedLink() will leave the link as it is.
void KeptParts::keepFiles(const QString &link, VyOdfLoadingContext &context)
{
    const QString path = packagePath(link);
    if (path.isEmpty() || m_files.contains(path) || m_folders.contains(path) || !context.store())
        return;
    const QString name = nameInPackage(path, *context.store());
    if (keepFile(path, name, context))
        return;

    const QStringList files = context.store()->fileNames(name);
    // Folders stand in the manifest with a slash at the end, so their type is asked for in that
    // form.
    Folder folder{name, context.mimeTypeForPath(name + '/').toUtf8(), {}};
    for (const QString &file : files) {
        // Every file gets an entry of its own in the common table; the folder only lists the
        // names.
        if (keepFile(file, file, context))
            folder.files.append(file);
    }
    if (!folder.files.isEmpty())
        m_folders.insert(path, folder);
}

// Stores under the path that the markup uses, but reads by the name in the package. Without
// success no entry is made, so the caller can try something else.
bool KeptParts::keepFile(const QString &path, const QString &name, VyOdfLoadingContext &context)
{
    File file;
    if (!context.store()->hasFile(name) || !context.store()->extractFile(name, file.data))
        return false;
    file.mediaType = context.mimeTypeForPath(name).toUtf8();
    m_files.insert(path, file);
    return true;
}

// ---- Saving

void KeptParts::save(const QDomElement &markup, VyShapeSavingContext &context)
{
    // One document is saved through many calls, which share what has been written. Another context
    // has none of it, so the memory starts empty there.
    if (m_savedInto != context.number()) {
        m_savedInto = context.number();
        m_savedStyles.clear();
        m_savedPaths.clear();
    }

    // A style is named after its content, so those that it names come first. Where styles name each
    // other in a circle, the one that closes it loses that attribute.
    QVector<StyleReference> pending = unsavedStyles(markup);
    // Marks the styles whose needs have been looked at. They stay in the list until they come up
    // again, and only then are written.
    QSet<StyleReference> begun;
    while (!pending.isEmpty()) {
        const StyleReference reference = pending.last();
        if (!begun.contains(reference)) {
            begun.insert(reference);
            // If a shape names A and A has the parent B, the list grows from A to A, B. B is
            // written and taken off, and then A, which can now name B by its new name.
            const auto needed = unsavedStyles(style(reference));
            for (const StyleReference &other : needed) {
                if (!begun.contains(other))
                    pending.append(other);
            }
            continue;
        }
        pending.removeLast();
        // A style can be in the list twice, for instance once for a shape and once as a parent of
        // another style.
        if (!m_savedStyles.contains(reference))
            saveStyle(reference, context);
    }
    // Changes the markup in place. Afterwards it bears the names of this one saving, so a caller
    // who will save again should pass a copy.
    rename(markup, context);
}

// Lists what the element and those inside it name, as far as it is kept and not yet written into
// this context. The same reference may occur more than once.
QVector<StyleReference> KeptParts::unsavedStyles(const QDomElement &markup) const
{
    QVector<StyleReference> references;
    Dom::forEachAttribute(markup, [&](const QDomElement &owner, const QDomAttr &attribute) {
        const StyleReference reference = StyleReference::of(owner, attribute);
        if (!reference.isNull() && m_styles.contains(reference) && !m_savedStyles.contains(reference))
            references.append(reference);
    });
    return references;
}

void KeptParts::saveStyle(const StyleReference &reference, VyShapeSavingContext &context)
{
    const Style &original = m_styles[reference];
    // Recorded under its own name without writing anything, so that rename() keeps the name.
    if (stays(reference)) {
        m_savedStyles.insert(reference, reference.name);
        return;
    }
    // The kept style must go on naming its parents as they were read, or the next saving could not
    // find them.
    const QDomElement copy = original.document.documentElement().cloneNode().toElement();
    // Before the hash is taken, so that the new name also depends on the content of the styles
    // that this one names.
    rename(copy, context);

    const QString nameOfStyle = nameAttribute(copy);
    const QString displayName = nameOfStyle == "draw:name" ? "draw:display-name" : "style:display-name";
    const QString ns = nameOfStyle == "draw:name" ? VyXmlNS::draw : VyXmlNS::style;
    if (original.place == VyGenStyles::DocumentStyles && !Dom::hasAttribute(copy, displayName))
        Dom::setAttribute(copy, ns, displayName, reference.name); // people know it by this name
    // The old name must not count: automatic styles called P1 and P5 that say the same get one
    // name.
    Dom::removeAttribute(copy, nameOfStyle);
    const QByteArray hash = QCryptographicHash::hash(VyXml::toXml(copy), QCryptographicHash::Sha1).toHex();
    // The letter in front is needed because the digest may begin with a digit, which a style name
    // may not.
    const QString name = 'K' + QString::fromLatin1(hash.left(12));
    Dom::setAttribute(copy, ns, nameOfStyle, name);

    // Only automatic styles move with the context; common styles and fonts go to the place they
    // were read from.
    const int place = original.place == VyGenStyles::ContentAutomaticStyles ? context.automaticStylesPlace() : original.place;
    context.mainStyles().insertRawOdfStyles(place, VyXml::toXml(copy));
    m_savedStyles.insert(reference, name);
}

/// Names that lead nowhere are dropped: in another document they might mean something.
void KeptParts::rename(const QDomElement &markup, VyShapeSavingContext &context)
{
    Dom::forEachAttribute(markup, [&](QDomElement owner, QDomAttr attribute) {
        if (isLink(attribute)) {
            attribute.setValue(savedLink(attribute.value(), context));
            return;
        }
        const StyleReference reference = StyleReference::of(owner, attribute);
        if (reference.isNull())
            return;
        // Empty if the style was not written. Where common styles stay, such a name is left alone,
        // as the document may still have what it means.
        const QString name = m_savedStyles.value(reference);
        if (!name.isEmpty())
            attribute.setValue(name);
        else if (!m_commonStylesStay)
            owner.removeAttributeNode(attribute);
    });
}

QString KeptParts::savedLink(const QString &link, VyShapeSavingContext &context)
{
    const QString path = packagePath(link);
    const bool isFolder = m_folders.contains(path);
    // Links to the web and to files that were not kept stay as they are.
    if (!isFolder && !m_files.contains(path))
        return link;

    // Several drawings may show one picture; it is added at the first link, and the others get the
    // same path.
    if (!m_savedPaths.contains(path)) {
        const auto add = [&](const QString &wantedPath, const File &file) {
            return context.addFile(wantedPath, file.data, file.mediaType);
        };
        // "My%20picture.png" becomes "My_20picture.png", which reads the same whether or not it is
        // decoded as a link.
        const QString wanted = QString(path).replace('%', '_'); // a name that is the same in links
        if (isFolder) {
            const Folder &folder = m_folders[path];
            const QString name = context.addFolder(wanted, folder.mediaType);
            // The part behind the old folder name is put behind the new one: from "Object
            // 1/content.xml" remains "/content.xml".
            for (const QString &file : folder.files)
                add(name + file.mid(folder.name.size()), m_files[file]);
            m_savedPaths.insert(path, name);
        } else {
            m_savedPaths.insert(path, add(wanted, m_files[path]));
        }
    }
    // The path was looked up without "./", so a link that had it gets it back.
    return (link.startsWith("./") ? "./" : "") + m_savedPaths.value(path);
}
