// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTextLoader.h"

#include "ListMarks.h"
#include "Ruby.h"
#include "TextField.h"
#include "VyParagraphStyle.h"
#include "VyStyleManager.h"
#include "VyTextDocument.h"
#include "VyTextSharedLoadingData.h"

#include <algorithm>
#include <map>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextList>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
#include <VyXml.h>

namespace
{
/// One element may ask for any number of blanks; nobody types more than this in a row.
constexpr int maximumBlanks = 10000;

// Turns OpenDocument text into blocks, lists and formatted runs at a cursor. loadBody resets the
// state and hands paragraphs to loadParagraph and lists to loadList, which uses loadParagraph for
// its items. From there loadRuns and loadElement call each other down the nested inline elements,
// each level adding to a copy of the format around it. Two flags outlive the single calls:
// isFirstParagraph decides whether the cursor's block is reused, afterBlank whether a normalized
// text loses its leading blank.
bool isWhiteSpace(QChar character)
{
    return character == ' ' || character == '\t' || character == '\r' || character == '\n';
}
}

struct VyTextLoader::Private {
    VyShapeLoadingContext &context;
    VyTextSharedLoadingData *sharedStyles;
    std::map<QString, std::unique_ptr<VyCharacterStyle>> ownStyles; // by family and name, when nothing is shared

    QTextCharFormat defaultFormat;
    bool isFirstParagraph = true;
    bool afterBlank = true;

    const VyCharacterStyle *characterStyle(const QString &name)
    {
        return sharedStyles ? sharedStyles->characterStyle(name, false) : ownStyle<VyCharacterStyle>("text", name);
    }

    const VyParagraphStyle *paragraphStyle(const QString &name)
    {
        return sharedStyles ? sharedStyles->paragraphStyle(name, false) : ownStyle<VyParagraphStyle>("paragraph", name);
    }

    template<class Style> const Style *ownStyle(const QString &family, const QString &name)
    {
        VyOdfStylesReader &reader = context.odfLoadingContext().stylesReader();
        // An element without a style name ends here with null, and the callers then leave the
        // format as it is.
        const VyXmlElement *element = name.isEmpty() ? nullptr : reader.findStyle(name, family);
        if (!element)
            return nullptr;
        // The first request creates an empty entry, which is filled below and reused later. The
        // family must be part of the key: a text style and a paragraph style may share a name, and
        // the cast below relies on finding the type that was made for that family.
        std::unique_ptr<VyCharacterStyle> &style = ownStyles[family + ' ' + name];
        if (!style) {
            style = std::make_unique<Style>();
            style->loadOdf(*element, reader);
        }
        return static_cast<const Style *>(style.get());
    }

    void loadList(const VyXmlElement &element, QTextCursor &cursor, const QString &outerStyle, int level);
    void loadParagraph(const VyXmlElement &element, QTextCursor &cursor);
    void loadRuns(const VyXmlElement &parent, QTextCursor &cursor, const QTextCharFormat &format);
    void loadElement(const VyXmlElement &element, QTextCursor &cursor, QTextCharFormat format);
};

// If the shared data is absent or of another type, the cast gives null and styles are read through
// ownStyle. The context is kept by reference, so it must outlive the loader.
VyTextLoader::VyTextLoader(VyShapeLoadingContext &context, VyShape *)
    : d(new Private{context, dynamic_cast<VyTextSharedLoadingData *>(context.sharedData("VyTextSharedLoadingId")), {}, {}})
{
}

VyTextLoader::~VyTextLoader() = default;

// Turns each run of white space into one blank, and drops it at the start if leadingSpace says
// that a blank came before. "a \n b" becomes "a b"; "\n a" becomes " a", or "a" with leadingSpace.
// A blank at the end stays.
QString VyTextLoader::normalizeWhitespace(const QString &text, bool leadingSpace)
{
    // Most texts are in order: every white space is one blank between words.
    const auto isDouble = [](QChar a, QChar b) { return isWhiteSpace(b) && (b != ' ' || isWhiteSpace(a)); };
    // isDouble judges only the second character of a pair, so the first one of the text is checked
    // by itself.
    const bool isNormal = text.isEmpty()
        || ((text.at(0) == ' ' ? !leadingSpace : !isWhiteSpace(text.at(0)))
            && std::adjacent_find(text.begin(), text.end(), isDouble) == text.end());
    if (isNormal)
        return text;

    QString result;
    result.reserve(text.size());
    bool afterBlank = leadingSpace;
    for (const QChar character : text) {
        const bool isBlank = isWhiteSpace(character);
        if (!isBlank)
            result += character;
        else if (!afterBlank)
            result += ' ';
        afterBlank = isBlank;
    }
    return result;
}

// Only a tab or line break sets off the normalizing. "a\n  b" becomes "a b", while "a  b" with
// plain blanks is kept as it is.
QString VyTextLoader::cellText(const QString &text, bool leadingSpace)
{
    const bool isIndented = std::any_of(text.begin(), text.end(), [](QChar c) { return c != ' ' && isWhiteSpace(c); });
    return isIndented ? normalizeWhitespace(text, leadingSpace) : text;
}

void VyTextLoader::loadBody(const VyXmlElement &parent, QTextCursor &cursor)
{
    d->isFirstParagraph = true;
    d->defaultFormat = QTextCharFormat();
    if (const VyStyleManager *manager = VyTextDocument(cursor.document()).styleManager())
        manager->defaultParagraphStyle()->applyStyle(d->defaultFormat);

    // Groups all insertions into a single undo step.
    cursor.beginEditBlock();
    for (VyXmlElement child = parent.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::text, "p") || child.is(VyXmlNS::text, "h"))
            d->loadParagraph(child, cursor);
        else if (child.is(VyXmlNS::text, "list"))
            d->loadList(child, cursor, QString(), 1);
    }
    cursor.endEditBlock();
}

void VyTextLoader::Private::loadList(const VyXmlElement &element, QTextCursor &cursor, const QString &outerStyle, int level)
{
    // A nested list that names no style goes on with that of the list around it.
    const QString styleName = element.attributeNS(VyXmlNS::text, "style-name", outerStyle);
    QTextListFormat format;
    format.setIndent(level);
    format.setStyle(QTextListFormat::ListDisc);
    if (const VyXmlElement *style = context.odfLoadingContext().stylesReader().findStyle(styleName)) {
        for (VyXmlElement mark = style->firstChildElement(); !mark.isNull(); mark = mark.nextSiblingElement()) {
            const OdfWord *number = findWord(numberFormats, mark.attributeNS(VyXmlNS::style, "num-format"));
            // A list style has marks for several levels. In a list at level 2, only a mark for
            // level 2 counts; without a known number format there, the disc remains.
            if (number && mark.attributeNS(VyXmlNS::text, "level").toInt() == level)
                format.setStyle(QTextListFormat::Style(number->value));
        }
    }

    // Created at the first paragraph, since createList needs a block to start from. Later
    // paragraphs join the same list even after a nested one, so the numbering goes on.
    QTextList *list = nullptr;
    for (VyXmlElement item = element.firstChildElement(); !item.isNull(); item = item.nextSiblingElement()) {
        for (VyXmlElement child = item.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (child.is(VyXmlNS::text, "list")) {
                loadList(child, cursor, styleName, level + 1);
            } else if (child.is(VyXmlNS::text, "p") || child.is(VyXmlNS::text, "h")) {
                loadParagraph(child, cursor);
                if (list)
                    list->add(cursor.block());
                else
                    list = cursor.createList(format);
            }
        }
    }
}

void VyTextLoader::Private::loadParagraph(const VyXmlElement &element, QTextCursor &cursor)
{
    QTextBlockFormat blockFormat;
    // Formats are layered: the document's default first, then the paragraph style, later the
    // styles of the runs.
    QTextCharFormat format = defaultFormat;
    if (const VyParagraphStyle *style = paragraphStyle(element.attributeNS(VyXmlNS::text, "style-name"))) {
        style->applyBlockStyle(blockFormat);
        style->applyStyle(format);
    }
    // A missing or unreadable level converts to 0 and becomes 1; a level of 9 becomes 6.
    if (element.localName() == "h")
        blockFormat.setHeadingLevel(qBound(1, element.attributeNS(VyXmlNS::text, "outline-level").toInt(), 6));

    // The cursor already stands in a block. Filling it avoids an empty paragraph before the text.
    if (isFirstParagraph) {
        cursor.setBlockFormat(blockFormat);
        cursor.setBlockCharFormat(format);
    } else {
        cursor.insertBlock(blockFormat, format);
        if (QTextList *list = cursor.currentList())
            list->remove(cursor.block()); // a new block continues the list of the one before
    }
    isFirstParagraph = false;
    // The start of a paragraph counts as after a blank, so a line break and indentation before the
    // first word vanish.
    afterBlank = true;
    loadRuns(element, cursor, format);
}

void VyTextLoader::Private::loadRuns(const VyXmlElement &parent, QTextCursor &cursor, const QTextCharFormat &format)
{
    for (VyXmlNode child = parent.firstChild(); !child.isNull(); child = child.nextSibling()) {
        if (child.isElement()) {
            loadElement(child.toElement(), cursor, format);
            continue;
        }
        // The flag carries over from run to run: after "a " in a span, a following "\n b" becomes
        // "b", leaving one blank between the words.
        const QString text = cellText(child.text(), afterBlank);
        // An empty text has no last character to look at, and leaves the flag as it was.
        if (!text.isEmpty()) {
            afterBlank = text.back() == ' ';
            cursor.insertText(text, format);
        }
    }
}

void VyTextLoader::Private::loadElement(const VyXmlElement &element, QTextCursor &cursor, QTextCharFormat format)
{
    static const QStringList apart{"note", "ruby-text"}; // texts that do not stand in the line
    const QString &name = element.localName();
    // Skips the element with everything inside it.
    if (element.namespaceURI() != VyXmlNS::text || apart.contains(name))
        return;

    if (name == "s") {
        // Without a count it is one blank; zero, negative or unreadable counts also give one.
        const int count = element.attributeNS(VyXmlNS::text, "c", "1").toInt();
        cursor.insertText(QString(qBound(1, count, maximumBlanks), ' '), format);
        // These blanks are explicit, so one that follows in the text is not swallowed.
        afterBlank = false;
    } else if (name == "tab") {
        cursor.insertText("\t", format);
        afterBlank = false;
    } else if (name == "line-break") {
        // A line separator breaks the line within the same block, so the paragraph stays one.
        cursor.insertText(QString(QChar::LineSeparator), format);
        afterBlank = false;
    } else {
        // Every other text element lands here, so the content of unknown ones is still loaded.
        if (const VyCharacterStyle *style = characterStyle(element.attributeNS(VyXmlNS::text, "style-name")))
            style->applyStyle(format);
        if (name == "a") {
            format.setAnchor(true);
            format.setAnchorHref(element.attributeNS(VyXmlNS::xlink, "href"));
        } else if (name == "ruby") {
            // The reading is stored with the run, as ruby-text itself is skipped when loadRuns
            // reaches it.
            format.setProperty(rubyTextProperty, VyXml::namedItemNS(element, VyXmlNS::text, "ruby-text").text());
        } else if (isTextField(name)) {
            format.setProperty(textFieldProperty, name);
        }
        loadRuns(element, cursor, format);
    }
}
