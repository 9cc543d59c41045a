// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TableOfContents.h"

#include "Conversion.h"

#include <QRegularExpression>

namespace
{
constexpr int mostLevels = 10;
}

// The order counts. The entry styles must be known before the fallback below asks for their
// highest level, and `\o` must set m_levels before readSourceStyles(), which may raise it but not
// lower it.
TableOfContents::TableOfContents(int number, const FieldInstruction &instruction, const QStringList &styles)
    : m_number(number)
    , m_hasLinks(instruction.has('h'))
    , m_hasPageNumbers(!instruction.has('n'))
    , m_separator(instruction.valueOf('p'))
{
    readStyles(styles);
    // Takes what is behind the last hyphen: "1-3" gives 3, and so does "3". Without the switch the
    // text is empty and the result 0, which leads to the fallback.
    m_levels = instruction.valueOf('o').section(QLatin1Char('-'), -1).toInt();
    readSourceStyles(instruction.valueOf('t'));
    if (m_levels <= 0)
        m_levels = m_entryStyles.isEmpty() ? 1 : m_entryStyles.lastKey();
    m_levels = qBound(1, m_levels, mostLevels);
}

// Style names come in escaped form, with _20_ for a space: "TOC_20_3" becomes the entry style of
// level 3. For other names the capture is empty and toInt() gives 0, so they are tried as the
// title's style. Of several that fit, the last one counts.
void TableOfContents::readStyles(const QStringList &styles)
{
    static const QRegularExpression ofLevel(QStringLiteral("^TOC_20_(\\d+)$"));
    for (const QString &style : styles) {
        if (const int level = ofLevel.match(style).captured(1).toInt())
            m_entryStyles[level] = style;
        else if (style.endsWith(QLatin1String("Heading")))
            m_titleStyle = style;
    }
}

// Reads pairs of style and level, such as "Title;1;Subtitle;2".
void TableOfContents::readSourceStyles(const QString &value)
{
    QStringList parts = value.split(QLatin1Char(';'));
    // An odd number of parts can't be pairs, so the list is split at commas instead: "Title,1" is
    // one part at first and two afterwards. An empty value stays a single part, for which the loop
    // doesn't run.
    if (parts.size() % 2 != 0)
        parts = value.split(QLatin1Char(','));
    for (int i = 0; i + 1 < parts.size(); i += 2) {
        const int level = parts[i + 1].trimmed().toInt();
        if (level < 1 || level > mostLevels)
            continue;
        // Several styles may share a level, so they are added to its list.
        m_sourceStyles[level] += Conversion::escapeStyleName(parts[i].trimmed());
        m_levels = qMax(m_levels, level);
    }
}

void TableOfContents::write(VyXmlWriter &writer) const
{
    const bool usesStyles = !m_sourceStyles.isEmpty();
    writer.startElement("text:table-of-content");
    writer.addAttribute("text:name", QStringLiteral("_TOC%1").arg(m_number));
    writer.startElement("text:table-of-content-source");
    writer.addAttribute("text:index-scope", "document");
    writer.addAttribute("text:outline-level", m_levels);
    writer.addAttribute("text:relative-tab-stop-position", "false");
    writer.addAttribute("text:use-index-marks", "false");
    writer.addAttribute("text:use-index-source-styles", usesStyles ? "true" : "false");
    writer.addAttribute("text:use-outline-level", usesStyles ? "false" : "true");
    if (!m_titleStyle.isEmpty()) {
        writer.startElement("text:index-title-template");
        writer.addAttribute("text:style-name", m_titleStyle);
        writer.endElement();
    }
    // ODF's schema fixes the order within the source: the title's template, then those of the
    // entries, then the source styles.
    for (int level = 1; level <= m_levels; ++level)
        writeEntryTemplate(writer, level);
    for (auto it = m_sourceStyles.cbegin(); it != m_sourceStyles.cend(); ++it) {
        writer.startElement("text:index-source-styles");
        writer.addAttribute("text:outline-level", it.key());
        for (const QString &style : it.value()) {
            writer.startElement("text:index-source-style");
            writer.addAttribute("text:style-name", style);
            writer.endElement();
        }
        writer.endElement();
    }
    writer.endElement();
    writer.startElement("text:index-body");
    // The entries are finished markup and go in as they are. Whoever wrote through entries() must
    // have closed all elements by now.
    writer.addCompleteElement(m_entries.bytes());
    writer.endElement();
    writer.endElement();
}

// The parts stand in the order in which an entry shows them. The link's start and end enclose all
// others, so the page number is part of the link too.
void TableOfContents::writeEntryTemplate(VyXmlWriter &writer, int level) const
{
    const auto part = [&writer](const char *name) {
        writer.startElement(name);
        writer.endElement();
    };
    writer.startElement("text:table-of-content-entry-template");
    writer.addAttribute("text:outline-level", level);
    writer.addAttribute("text:style-name", m_entryStyles.value(level, QStringLiteral("Normal")));
    if (m_hasLinks)
        part("text:index-entry-link-start");
    part("text:index-entry-chapter");
    part("text:index-entry-text");
    if (m_hasPageNumbers) {
        if (m_separator.isEmpty()) {
            writer.startElement("text:index-entry-tab-stop");
            writer.addAttribute("style:type", "right");
            writer.addAttribute("style:leader-char", m_tabLeader);
        } else {
            writer.startElement("text:index-entry-span");
            writer.addTextNode(m_separator);
        }
        // Closes the tab stop or the span, whichever of the two was opened above.
        writer.endElement();
        part("text:index-entry-page-number");
    }
    if (m_hasLinks)
        part("text:index-entry-link-end");
    writer.endElement();
}
