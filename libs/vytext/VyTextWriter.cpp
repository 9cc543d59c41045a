// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTextWriter.h"

#include "ListMarks.h"
#include "Ruby.h"
#include "TextField.h"
#include "VyParagraphStyle.h"
#include "VyStyleManager.h"
#include "VyTextDocument.h"

#include <QTextBlock>
#include <QTextDocument>
#include <QTextList>
#include <utility>
#include <VyFontFace.h>
#include <VyGenStyles.h>
#include <VyShapeSavingContext.h>
#include <VyXmlWriter.h>

namespace
{
// Without a style manager the format stays empty, and then everything set on a run counts as
// different. The cast is there because VyTextDocument takes a pointer that is not const; the
// document is only read.
QTextCharFormat defaultFormat(const QTextDocument *document)
{
    QTextCharFormat format;
    if (const VyStyleManager *manager = VyTextDocument(const_cast<QTextDocument *>(document)).styleManager())
        manager->defaultParagraphStyle()->applyStyle(format);
    return format;
}

/// What distinguishes a run from the text around it.
QTextCharFormat difference(const QTextCharFormat &format, const QTextCharFormat &from)
{
    QTextCharFormat result;
    const QMap<int, QVariant> properties = format.properties();
    for (auto property = properties.cbegin(); property != properties.cend(); ++property) {
        // A property missing in `from` yields an invalid QVariant, which differs from what is set
        // here. Properties found only in `from` are not reported: with a bold default, a run that
        // says nothing about weight gives no difference, while one set to normal does.
        if (from.property(property.key()) != property.value())
            result.setProperty(property.key(), property.value());
    }
    return result;
}

/// Opens and closes lists as the blocks go in and out of them.
class ListWriter
{
public:
    ListWriter(VyXmlWriter &writer, VyGenStyles &styles)
        : m_writer(writer)
        , m_styles(styles)
    {
    }

    // Called before each block is written; leaves the writer inside a list item, or outside all
    // lists if the block is in none. For depths 1, 2, 1, 0 it opens a list, opens another inside
    // the first item, closes that and begins a second item, and finally closes the outer list.
    void startBlock(const QTextBlock &block)
    {
        const QTextList *list = block.textList();
        // A list whose indent is 0 or less still counts as the first level.
        const int depth = list ? qMax(1, list->format().indent()) : 0;
        // Only on the first level does a different list end the open one. Further down the depth
        // alone decides.
        const bool isAnotherList = depth == 1 && m_depth > 0 && list != m_outermost;
        closeTo(isAnotherList ? 0 : depth);
        // A list of this depth is still open after closeTo(), so its current item ends and the
        // next begins.
        if (depth > 0 && m_depth == depth) {
            m_writer.endElement();
            m_writer.startElement("text:list-item");
        }
        // A sub-list goes into the item that is still open. If the depth jumps from 0 to 3, three
        // lists are opened, all with the style of this block's list.
        while (m_depth < depth) {
            m_writer.startElement("text:list");
            m_writer.addAttribute("text:style-name", styleName(list->format()));
            m_writer.startElement("text:list-item");
            ++m_depth;
        }
        // Not touched on deeper levels, so that a return to depth 1 is recognised as the same list
        // going on.
        if (depth == 1)
            m_outermost = list;
    }

    void closeTo(int depth)
    {
        // Each level has two open elements, the item and the list around it.
        for (; m_depth > depth; --m_depth) {
            m_writer.endElement();
            m_writer.endElement();
        }
    }

private:
    QString styleName(const QTextListFormat &format)
    {
        // A null string means that the style is no numbering, so a bullet is written instead.
        const QString number = wordFor(numberFormats, format.style());
        const QString mark = number.isNull()
            ? QString("<text:list-level-style-bullet text:level=\"%1\" text:bullet-char=\"•\"/>")
            : QString("<text:list-level-style-number text:level=\"%1\" style:num-format=\"%2\" style:num-suffix=\".\"/>");
        VyGenStyle style(VyGenStyle::ListAutoStyle);
        const QString level = QString::number(format.indent());
        style.addChildElement(level, number.isNull() ? mark.arg(level) : mark.arg(level, number));
        return m_styles.insert(style, "L");
    }

    VyXmlWriter &m_writer;
    VyGenStyles &m_styles;
    int m_depth = 0;
    const QTextList *m_outermost = nullptr;
};

class BlockWriter
{
public:
    BlockWriter(VyXmlWriter &writer, VyGenStyles &styles, const QTextCharFormat &defaults)
        : m_writer(writer)
        , m_styles(styles)
        , m_defaults(defaults)
    {
    }

    // `from` and `to` are positions in the document, not in the block. A block without text in the
    // range still gives an empty paragraph.
    void write(const QTextBlock &block, int from, int to)
    {
        const int headingLevel = block.blockFormat().headingLevel();
        m_writer.startElement(headingLevel > 0 ? "text:h" : "text:p");
        const QString styleName = paragraphStyle(block.blockFormat());
        if (!styleName.isEmpty())
            m_writer.addAttribute("text:style-name", styleName);
        if (headingLevel > 0)
            m_writer.addAttribute("text:outline-level", headingLevel);

        for (auto run = block.begin(); !run.atEnd(); ++run) {
            const QTextFragment fragment = run.fragment();
            // Cuts the run to the range: with a range of 2 to 9, a run at 0 of length 5 gives
            // start 2 and end 5, thus mid(2, 3). For a run outside, start is not below end, and
            // nothing is written.
            const int start = qMax(from, fragment.position());
            const int end = qMin(to, fragment.position() + fragment.length());
            if (start < end)
                writeRun(fragment.text().mid(start - fragment.position(), end - start), fragment.charFormat());
        }
        m_writer.endElement();
    }

private:
    /// Spreadsheet programs leave out formatted text in a link, but not a link in formatted text.
    void writeRun(const QString &text, const QTextCharFormat &format)
    {
        // The elements nest as span, link, field and ruby, each only if needed, and are closed in
        // reverse under the same conditions.
        const QString styleName = textStyle(format);
        if (!styleName.isEmpty()) {
            m_writer.startElement("text:span");
            m_writer.addAttribute("text:style-name", styleName);
        }
        const QString target = format.isAnchor() ? format.anchorHref() : QString();
        if (!target.isEmpty()) {
            m_writer.startElement("text:a");
            m_writer.addAttribute("xlink:href", target);
            m_writer.addAttribute("xlink:type", "simple");
        }
        const QString field = format.stringProperty(textFieldProperty);
        if (!field.isEmpty())
            m_writer.startElement("text:" + field.toLatin1());
        writeText(text, format.stringProperty(rubyTextProperty));
        if (!field.isEmpty())
            m_writer.endElement();
        if (!target.isEmpty())
            m_writer.endElement();
        if (!styleName.isEmpty())
            m_writer.endElement();
    }

    void writeText(const QString &text, const QString &ruby)
    {
        if (ruby.isEmpty())
            return m_writer.addTextSpan(text);
        m_writer.startElement("text:ruby");
        m_writer.startElement("text:ruby-base");
        m_writer.addTextSpan(text);
        m_writer.endElement();
        m_writer.startElement("text:ruby-text");
        m_writer.addTextNode(ruby);
        m_writer.endElement();
        m_writer.endElement();
    }

    QString paragraphStyle(const QTextBlockFormat &format)
    {
        VyParagraphStyle paragraph;
        paragraph.copyBlockProperties(format);
        VyGenStyle style(VyGenStyle::ParagraphAutoStyle, "paragraph");
        paragraph.saveOdfParagraph(style);
        // An empty name means that nothing was set; the caller then leaves out the attribute.
        return style.isEmpty() ? QString() : m_styles.insert(style, "P");
    }

    QString textStyle(const QTextCharFormat &format)
    {
        VyCharacterStyle characters;
        QTextCharFormat changes = difference(format, m_defaults);
        // difference() drops a colour equal to the default, so it is put back for links.
        if (format.isAnchor() && format.hasProperty(QTextFormat::ForegroundBrush))
            changes.setForeground(format.foreground()); // else programs give links a colour of their own
        characters.copyProperties(changes);
        VyGenStyle style(VyGenStyle::TextAutoStyle, "text");
        characters.saveOdf(style);
        // Needs the families that saveOdf() has just set, and must add the names before the style
        // is inserted.
        declareFonts(style);
        return style.isEmpty() ? QString() : m_styles.insert(style, "T");
    }

    /// In cells, programs know only fonts that are declared.
    void declareFonts(VyGenStyle &style)
    {
        constexpr std::pair<const char *, const char *> names[] = {
            {"fo:font-family", "style:font-name"},
            {"style:font-family-asian", "style:font-name-asian"},
            {"style:font-family-complex", "style:font-name-complex"},
        };
        for (const auto &[property, name] : names) {
            const QString family = style.property(property, VyGenStyle::TextType);
            if (family.isEmpty())
                continue;
            m_styles.insertFontFace(VyFontFace(family));
            // The family serves as the name of the font too, so Serif appears in both attributes.
            style.addProperty(name, family, VyGenStyle::TextType);
        }
    }

    VyXmlWriter &m_writer;
    VyGenStyles &m_styles;
    // A copy, as the format passed in write() is a temporary.
    const QTextCharFormat m_defaults;
};
}

VyTextWriter::VyTextWriter(VyShapeSavingContext &context)
    : m_context(context)
{
}

void VyTextWriter::write(const QTextDocument *document, int from, int to)
{
    const int end = to < 0 ? document->characterCount() : to;
    ListWriter lists(m_context.xmlWriter(), m_context.mainStyles());
    BlockWriter blocks(m_context.xmlWriter(), m_context.mainStyles(), defaultFormat(document));
    // Starts with the block that contains `from`, so the first one may be cut. If there is none,
    // nothing is written.
    for (QTextBlock block = document->findBlock(from); block.isValid() && block.position() < end; block = block.next()) {
        lists.startBlock(block);
        blocks.write(block, from, end);
    }
    // Closes the lists still open if the last block was in one.
    lists.closeTo(0);
}
