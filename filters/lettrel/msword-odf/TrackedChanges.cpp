// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TrackedChanges.h"

#include "Conversion.h"

using WordBin::Word97::Revision;

namespace
{
// A deletion leaves nothing in the text that could be enclosed, so a single point marks it, unlike
// the pair for an insertion. The id goes in unescaped, which suits those made by add().
QString placeOf(const QString &deletion)
{
    return QStringLiteral("<text:change text:change-id=\"%1\"/>").arg(deletion);
}
}

// Writes one region into the list and returns the id that ties it to its place in the text.
// Counting up first makes "ct1" the first id and lets isEmpty() tell that there is a change.
QString TrackedChanges::add(const char *kind, const Revision &revision, const QString &deleted)
{
    const QString id = "ct" + QString::number(++m_count);
    VyXmlWriter &writer = *m_regions.writer();
    const auto writeText = [&writer](const char *element, const QString &text) {
        writer.startElement(element);
        writer.addTextSpan(text);
        writer.endElement();
    };
    writer.startElement("text:changed-region");
    writer.addAttribute("xml:id", id);
    // The older name of the same id, for readers that don't know xml:id. Both must agree.
    writer.addAttribute("text:id", id);
    writer.startElement(kind);
    writer.startElement("office:change-info");
    writeText("dc:creator", m_parser.revisionAuthor(revision.author));
    const QString time = Conversion::timeText(revision.time);
    writeText("dc:date", time.isEmpty() ? QStringLiteral("1970-01-01T00:00:00") : time); // without one, readers begin with an empty page
    writer.endElement();
    // Finished markup, so it must be well-formed. It belongs inside the element of the change,
    // behind the information about it.
    if (!deleted.isEmpty())
        writer.addCompleteElement(deleted);
    writer.endElement();
    writer.endElement();
    return id;
}

QString TrackedChanges::addDeletion(const QString &paragraphs, const Revision &revision)
{
    return placeOf(add("text:deletion", revision, paragraphs));
}

// A paragraph mark is kept as two empty paragraphs. When it comes back, the first joins the text
// before the place and the second the text behind it, which leaves just the break between them.
// `style` must be an escaped name already, as it goes into the attribute unchanged.
QString TrackedChanges::addDeletedMark(const QString &style, const Revision &revision)
{
    const QString paragraph = style.isEmpty() ? QStringLiteral("<text:p/>") : QStringLiteral("<text:p text:style-name=\"%1\"/>").arg(style);
    return placeOf(add("text:deletion", revision, paragraph + paragraph));
}

QPair<QString, QString> TrackedChanges::addInsertion(const Revision &revision)
{
    const QString id = add("text:insertion", revision);
    return {QStringLiteral("<text:change-start text:change-id=\"%1\"/>").arg(id), QStringLiteral("<text:change-end text:change-id=\"%1\"/>").arg(id)};
}

// Gives the enclosing element even when there are no changes; isEmpty() tells whether there are
// some.
QByteArray TrackedChanges::markup() const
{
    const char *goesOn = m_parser.dop().fRevMarking ? "true" : "false";
    return QByteArray("<text:tracked-changes text:track-changes=\"") + goesOn + "\">" + m_regions.bytes() + "</text:tracked-changes>";
}
