// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TrackedChanges.h"

#include <QDateTime>

using WordBin::Word97::Revision;

namespace
{
/// Empty for a time that was never noted.
QString timeText(quint32 stored)
{
    const auto bits = [stored](int first, int count) { return int(stored >> first & ((1u << count) - 1)); };
    const QDateTime time(QDate(1900 + bits(20, 9), bits(16, 4), bits(11, 5)), QTime(bits(6, 5), bits(0, 6)));
    return time.isValid() ? time.toString(Qt::ISODate) : QString();
}
}

QString TrackedChanges::add(const char *kind, const Revision &revision, const QString &deletedText)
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
    writeText("dc:date", timeText(revision.time));
    writer.endElement();
    if (!deletedText.isEmpty())
        writeText("text:p", deletedText);
    writer.endElement();
    writer.endElement();
    return id;
}

QString TrackedChanges::addDeletion(const QString &text, const Revision &revision)
{
    return QStringLiteral("<text:change text:change-id=\"%1\"/>").arg(add("text:deletion", revision, text));
}

QPair<QString, QString> TrackedChanges::addInsertion(const Revision &revision)
{
    const QString id = add("text:insertion", revision, QString());
    return {QStringLiteral("<text:change-start text:change-id=\"%1\"/>").arg(id), QStringLiteral("<text:change-end text:change-id=\"%1\"/>").arg(id)};
}

QByteArray TrackedChanges::markup() const
{
    return "<text:tracked-changes>" + m_regions.bytes() + "</text:tracked-changes>";
}
