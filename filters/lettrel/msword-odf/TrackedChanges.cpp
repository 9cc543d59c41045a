// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TrackedChanges.h"

#include "Conversion.h"

using WordBin::Word97::Revision;

QString TrackedChanges::add(const char *kind, const Revision &revision, const QStringList &deleted)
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
    writer.addAttribute("text:id", id);
    writer.startElement(kind);
    writer.startElement("office:change-info");
    writeText("dc:creator", m_parser.revisionAuthor(revision.author));
    writeText("dc:date", Conversion::timeText(revision.time));
    writer.endElement();
    for (const QString &paragraph : deleted)
        writeText("text:p", paragraph);
    writer.endElement();
    writer.endElement();
    return id;
}

QString TrackedChanges::addDeletion(const QStringList &paragraphs, const Revision &revision)
{
    return QStringLiteral("<text:change text:change-id=\"%1\"/>").arg(add("text:deletion", revision, paragraphs));
}

QPair<QString, QString> TrackedChanges::addInsertion(const Revision &revision)
{
    const QString id = add("text:insertion", revision);
    return {QStringLiteral("<text:change-start text:change-id=\"%1\"/>").arg(id), QStringLiteral("<text:change-end text:change-id=\"%1\"/>").arg(id)};
}

QByteArray TrackedChanges::markup() const
{
    return "<text:tracked-changes>" + m_regions.bytes() + "</text:tracked-changes>";
}
