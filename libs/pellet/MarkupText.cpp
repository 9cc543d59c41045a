// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupText.h"

#include "Dom.h"

#include <QRegularExpression>
#include <QVector>

namespace
{
/// The shapes that hold paragraphs themselves.
const QStringList shapesWithText{"draw:caption", "draw:circle", "draw:connector", "draw:custom-shape", "draw:ellipse", "draw:line",
                                 "draw:measure", "draw:path", "draw:polygon", "draw:polyline", "draw:rect", "draw:regular-polygon"};

QDomElement childCalled(const QDomElement &parent, const QString &name)
{
    QDomElement child = parent.firstChildElement();
    while (!child.isNull() && Dom::name(child) != name)
        child = child.nextSiblingElement();
    return child;
}

QDomElement holder(const QDomElement &drawing)
{
    return shapesWithText.contains(Dom::name(drawing)) ? drawing : childCalled(drawing, "draw:text-box");
}

// ---- One paragraph

QString line(const QDomElement &paragraph)
{
    QString text;
    MarkupText::forEachPiece(paragraph, [&](const QString &piece, const QDomElement &) { text += piece; });
    return text;
}

void append(QDomElement parent, const QString &text)
{
    QDomDocument document = parent.ownerDocument();
    QString words;
    const auto flush = [&] {
        if (!words.isEmpty())
            parent.appendChild(document.createTextNode(words));
        words.clear();
    };
    const auto element = [&](const char *name) {
        flush();
        parent.appendChild(document.createElementNS(VyXmlNS::text, name));
    };
    QChar last = ' '; // a space at the start would not count either
    for (const QChar letter : text) {
        if (letter == '\t')
            element("text:tab");
        else if (letter == QChar::LineSeparator)
            element("text:line-break");
        else if (letter == ' ' && last == ' ')
            element("text:s");
        else
            words += letter;
        last = letter;
    }
    flush();
}

void rewrite(QDomElement paragraph, const QString &text)
{
    const QDomElement first = paragraph.firstChildElement();
    const bool hasLook = Dom::name(first) == "text:span" && line(first) != QString();
    QDomElement words = hasLook ? first.cloneNode(false).toElement() : QDomElement();
    while (paragraph.hasChildNodes())
        paragraph.removeChild(paragraph.firstChild());
    if (hasLook)
        paragraph.appendChild(words);
    append(hasLook ? words : paragraph, text);
}

// ---- Several

QDomElement newParagraph(QDomElement parent)
{
    const QDomNode paragraph = parent.ownerDocument().createElementNS(VyXmlNS::text, "text:p");
    const QDomElement geometry = childCalled(parent, "draw:enhanced-geometry");
    return (geometry.isNull() ? parent.appendChild(paragraph) : parent.insertBefore(paragraph, geometry)).toElement();
}

/// In a list item of its own if the paragraph has one.
QDomElement copyBeside(const QDomElement &paragraph, bool isBefore)
{
    const bool isAlone = paragraph.previousSiblingElement().isNull() && paragraph.nextSiblingElement().isNull();
    const bool isItem = isAlone && Dom::name(paragraph.parentNode()) == "text:list-item";
    const QDomNode original = isItem ? paragraph.parentNode() : QDomNode(paragraph);
    const QDomNode copy = original.cloneNode(true);
    QDomNode parent = original.parentNode();
    if (isBefore)
        parent.insertBefore(copy, original);
    else
        parent.insertAfter(copy, original);
    return isItem ? copy.firstChildElement() : copy.toElement();
}

void remove(const QDomElement &paragraph, const QDomElement &holder)
{
    QDomNode node = paragraph;
    QDomNode parent = node.parentNode();
    parent.removeChild(node);
    while (parent != holder && parent.firstChildElement().isNull()) {
        node = parent;
        parent = node.parentNode();
        parent.removeChild(node);
    }
}
}

bool MarkupText::isPossible(const QDomElement &drawing)
{
    return !holder(drawing).isNull();
}

QVector<QDomElement> MarkupText::paragraphs(const QDomElement &drawing)
{
    QVector<QDomElement> paragraphs;
    const QDomElement parent = holder(drawing);
    if (parent.isNull())
        return paragraphs;
    Dom::forEachElement(parent, [&](const QDomElement &element) {
        if (Dom::name(element) == "text:p" || Dom::name(element) == "text:h")
            paragraphs.append(element);
    });
    return paragraphs;
}

void MarkupText::forEachPiece(const QDomElement &paragraph, const std::function<void(const QString &text, const QDomElement &owner)> &take)
{
    static const QRegularExpression space("[ \\t\\r\\n]+");
    for (QDomNode node = paragraph.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const QString name = Dom::name(node);
        if (node.isText())
            take(node.nodeValue().replace(space, " "), paragraph);
        else if (name == "text:s")
            take(QString(qBound(1, Dom::attribute(node.toElement(), "text:c").toInt(), 1000), ' '), paragraph);
        else if (name == "text:tab")
            take("\t", paragraph);
        else if (name == "text:line-break")
            take(QChar(QChar::LineSeparator), paragraph);
        else
            forEachPiece(node.toElement(), take);
    }
}

QString MarkupText::text(const QDomElement &drawing)
{
    QStringList lines;
    const auto all = paragraphs(drawing);
    for (const QDomElement &paragraph : all)
        lines.append(line(paragraph));
    return lines.join('\n');
}

void MarkupText::setText(const QDomElement &drawing, const QString &text)
{
    const QDomElement parent = holder(drawing);
    if (parent.isNull())
        return;
    QVector<QDomElement> old = paragraphs(drawing);
    const QStringList lines = text.isEmpty() ? QStringList() : text.split('\n');

    int begin = 0; // of what has changed
    while (begin < old.size() && begin < lines.size() && line(old[begin]) == lines[begin])
        ++begin;
    int same = 0; // after that
    while (same < old.size() - begin && same < lines.size() - begin && line(old[old.size() - 1 - same]) == lines[lines.size() - 1 - same])
        ++same;

    const int oldEnd = old.size() - same;
    QDomElement last = begin > 0 ? old[begin - 1] : QDomElement();
    for (int i = begin; i < lines.size() - same; ++i) {
        if (i < oldEnd)
            last = old[i];
        else if (!last.isNull())
            last = copyBeside(last, false);
        else
            last = old.isEmpty() ? newParagraph(parent) : copyBeside(old.first(), true);
        rewrite(last, lines[i]);
    }
    for (int i = qMax(begin, lines.size() - same); i < oldEnd; ++i)
        remove(old[i], parent);
}
