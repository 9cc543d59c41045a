// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyXml.h"

#include "VyXmlNS.h"
#include "VyXmlTree.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QDomDocument>

#include <map>

/// An element with everything below it, as a range of nodes of its tree.
class VyXmlTreeRange
{
public:
    // The element must not be null, as its tree is dereferenced here; callers check that first.
    explicit VyXmlTreeRange(const VyXmlNode &element)
        : tree(*element.m_tree)
        , first(element.m_index)
        , end(tree.endOf(first))
    {
    }

    // Members are initialised in the order of their declaration, and `end` is computed from the
    // two before it, so this order has to stay. The tree is only referred to and must outlive the
    // range.
    const VyXmlTree &tree;
    const quint32 first;
    const quint32 end;
};

namespace
{
const char xmlUri[] = "http://www.w3.org/XML/1998/namespace";

/// One prefix for each namespace of a text: the suite's own, else that of the file as far as it is free.
class Prefixes
{
public:
    void add(const QString &uri, const QByteArray &wanted)
    {
        // Names without a namespace need no prefix, and "xml" is built into XML. For a namespace
        // seen before, the first prefix stays.
        if (uri.isEmpty() || uri == xmlUri || m_prefixes.count(uri))
            return;
        QByteArray prefix = VyXmlNS::prefix(uri);
        // A namespace that the suite does not know keeps the file's prefix. If that is missing or
        // taken, ns1, ns2 and so on are tried until one is free.
        if (prefix.isEmpty()) {
            prefix = wanted;
            for (int number = 1; prefix.isEmpty() || isTaken(prefix); ++number)
                prefix = "ns" + QByteArray::number(number);
        }
        m_prefixes.emplace(uri, prefix);
    }

    QByteArray qualified(const QString &uri, const QByteArray &localName) const
    {
        // at() throws for a namespace that was never added, so add() has to see every name before
        // the first one is written.
        return (uri == xmlUri ? QByteArray("xml") : m_prefixes.at(uri)) + ':' + localName;
    }

    // Call it right after the root element is started, while attributes can still be added to it.
    void declare(VyXmlWriter &writer) const
    {
        for (const auto &[uri, prefix] : m_prefixes)
            writer.addAttribute("xmlns:" + prefix, uri);
    }

private:
    bool isTaken(const QByteArray &prefix) const
    {
        // XML reserves prefixes that begin with these letters.
        if (prefix.startsWith("xml"))
            return true;
        for (const auto &entry : m_prefixes) {
            if (entry.second == prefix)
                return true;
        }
        // The suite's own prefixes count as taken even if their namespace has not turned up yet,
        // because it may still be added later.
        return VyXmlNS::uri(prefix.constData());
    }

    std::map<QString, QByteArray> m_prefixes;
};

QDomElement makeElement(QDomDocument &document, const VyXmlTree::Name &name)
{
    return name.uri.isEmpty() ? document.createElement(name.qualified) : document.createElementNS(name.uri, name.qualified);
}

QByteArray written(const VyXmlTree::Name &name, const Prefixes &prefixes)
{
    if (name.uri.isEmpty())
        return QByteArray::fromStdString(name.qualifiedUtf8);
    const std::string_view local = name.localUtf8();
    return prefixes.qualified(name.uri, QByteArray(local.data(), int(local.size())));
}

QByteArray prefixOf(const VyXmlTree::Name &name)
{
    // localStart is where the local name begins, one past the colon, and 0 without a prefix. For
    // "office:body" it is 7, so the first 6 bytes are the prefix.
    return name.localStart ? QByteArray(name.qualifiedUtf8.data(), int(name.localStart - 1)) : QByteArray();
}

// Walks the whole element before anything is written, since the root has to declare the namespaces
// of everything below it.
void collect(const QDomElement &element, Prefixes &prefixes)
{
    prefixes.add(element.namespaceURI(), element.prefix().toUtf8());
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i)
        prefixes.add(attributes.item(i).namespaceURI(), attributes.item(i).prefix().toUtf8());
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        collect(child, prefixes);
}

QByteArray written(const QDomNode &node, const Prefixes &prefixes)
{
    // Qt gives no localName() to nodes made without a namespace, so those use their full name.
    return node.namespaceURI().isEmpty() ? node.nodeName().toUtf8() : prefixes.qualified(node.namespaceURI(), node.localName().toUtf8());
}

void write(const QDomElement &element, const Prefixes &prefixes, VyXmlWriter &writer, bool isRoot)
{
    writer.startElement(written(element, prefixes));
    if (isRoot)
        prefixes.declare(writer);
    // The map orders the attributes by the name as written, which makes equal elements give equal
    // markup.
    std::map<QByteArray, QString> sorted;
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i)
        sorted.emplace(written(attributes.item(i), prefixes), attributes.item(i).nodeValue());
    for (const auto &[name, value] : sorted)
        writer.addAttribute(name, value);

    // Comments and processing instructions are neither elements nor text and are dropped.
    for (QDomNode child = element.firstChild(); !child.isNull(); child = child.nextSibling()) {
        if (child.isElement())
            write(child.toElement(), prefixes, writer, false);
        else if (child.isText()) // also CDATA
            writer.addTextNode(child.nodeValue());
    }
    writer.endElement();
}
}

VyXmlElement VyXml::namedItemNS(const VyXmlNode &parent, const QString &ns, const char *localName)
{
    VyXmlElement child = parent.firstChildElement();
    while (!child.isNull() && !child.is(ns, localName))
        child = child.nextSiblingElement();
    // Null if the loop ran out of children without a match.
    return child;
}

VyXmlElement VyXml::namedItemNS(const VyXmlNode &parent, const QString &ns, const QString &localName)
{
    return namedItemNS(parent, ns, localName.toUtf8().constData());
}

QDomDocument VyXml::toDom(const VyXmlElement &element)
{
    QDomDocument document;
    if (element.isNull())
        return document;
    const VyXmlTreeRange range(element);
    const VyXmlTree &tree = range.tree;
    QDomNode parent;
    // Indices of the elements from the root down to the current one; `parent` is the copy of the
    // last of them.
    std::vector<quint32> open;
    for (quint32 index = range.first; index < range.end; ++index) {
        const VyXmlTree::Node &node = tree.nodes[index];
        // Nodes are stored in document order, so climbing until the top of the stack is this
        // node's parent finds the place to append. With a at 0, b at 1 below it and c at 3 also
        // below a, reaching c pops b and moves `parent` back to a.
        for (; !open.empty() && open.back() != node.parent; open.pop_back())
            parent = parent.parentNode();
        if (tree.isText(index)) {
            parent.appendChild(document.createTextNode(QString::fromUtf8(tree.texts[node.data])));
            continue;
        }
        QDomElement copy = makeElement(document, tree.name(index));
        tree.findAttribute(index, [&](const VyXmlTree::Attribute &attribute) {
            const VyXmlTree::Name &name = tree.names[attribute.name];
            const QString value = QString::fromUtf8(tree.texts[attribute.value]);
            if (name.uri.isEmpty())
                copy.setAttribute(name.qualified, value);
            else
                copy.setAttributeNS(name.uri, name.qualified, value);
            // False makes findAttribute() go on, so it serves as a loop over all attributes here.
            return false;
        });
        // Only the first element finds no parent and becomes the root of the document.
        parent = parent.isNull() ? document.appendChild(copy) : parent.appendChild(copy);
        open.push_back(index);
    }
    return document;
}

QByteArray VyXml::toXml(const VyXmlElement &element)
{
    QBuffer buffer;
    if (element.isNull())
        return QByteArray();
    const VyXmlTreeRange range(element);
    const VyXmlTree &tree = range.tree;

    // How each name is written, found out once: there are few names and many nodes.
    std::vector<bool> isUsed(tree.names.size());
    // Marks the names that occur in this range. The tree's list may hold others, whose namespaces
    // would otherwise be declared for nothing.
    for (quint32 index = range.first; index < range.end; ++index) {
        if (tree.isText(index))
            continue;
        isUsed[tree.nodes[index].name] = true;
        tree.findAttribute(index, [&](const VyXmlTree::Attribute &attribute) {
            isUsed[attribute.name] = true;
            return false;
        });
    }
    // Prefixes are handed out in the order of the tree's names, so of two unknown namespaces that
    // want the same prefix, the earlier one keeps it.
    Prefixes prefixes;
    for (std::size_t i = 0; i < isUsed.size(); ++i) {
        if (isUsed[i])
            prefixes.add(tree.names[i].uri, prefixOf(tree.names[i]));
    }
    std::vector<QByteArray> names(isUsed.size());
    for (std::size_t i = 0; i < isUsed.size(); ++i) {
        if (isUsed[i])
            names[i] = written(tree.names[i], prefixes);
    }

    VyXmlWriter writer(&buffer);
    std::vector<quint32> open;
    for (quint32 index = range.first; index < range.end; ++index) {
        const VyXmlTree::Node &node = tree.nodes[index];
        for (; !open.empty() && open.back() != node.parent; open.pop_back())
            writer.endElement();
        if (tree.isText(index)) {
            writer.addTextNode(tree.texts[node.data]);
            continue;
        }
        writer.startElement(names[node.name]);
        // The stack is empty only at the root, and that is where the declarations go.
        if (open.empty())
            prefixes.declare(writer);
        tree.findAttribute(index, [&](const VyXmlTree::Attribute &attribute) {
            writer.addAttribute(names[attribute.name], tree.texts[attribute.value]);
            return false;
        });
        open.push_back(index);
    }
    // The loop ends an element only when a later node lies outside it, so the root and perhaps
    // others are still open and are left to this call.
    writer.endDocument();
    return buffer.data();
}

QByteArray VyXml::toXml(const QDomElement &element)
{
    if (element.isNull())
        return QByteArray();
    Prefixes prefixes;
    // Has to come before write(), which looks up a prefix for each name that has a namespace.
    collect(element, prefixes);
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    write(element, prefixes, writer, true);
    return buffer.data();
}
