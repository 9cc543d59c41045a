// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VmlDrawingReader.h"

#include "RevaZivImport.h"
#include "RevaZivRelationships.h"

#include <QIODevice>
#include <QRegularExpression>
#include <VyUnit.h>

namespace REVAZIV
{
namespace
{
QMap<QString, QString> styleOf(const QString &attribute)
{
    QMap<QString, QString> style;
    for (const QString &entry : attribute.split(';', Qt::SkipEmptyParts))
        style.insert(entry.section(':', 0, 0).trimmed(), entry.section(':', 1).trimmed());
    return style;
}

QString frameTag(const QString &styleAttribute)
{
    const QMap<QString, QString> style = styleOf(styleAttribute);
    const auto points = [&](const char *name) { return VyUnit::parseValue(style.value(QLatin1String(name))); };
    const struct {
        const char *name;
        qreal value;
    } lengths[] = {{"svg:x", points("left") + points("margin-left")},
                   {"svg:y", points("top") + points("margin-top")},
                   {"svg:width", points("width")},
                   {"svg:height", points("height")}};
    QString tag = QStringLiteral("<draw:frame");
    for (const auto &length : lengths)
        tag += QStringLiteral(" %1=\"%2pt\"").arg(QLatin1String(length.name)).arg(length.value);
    return tag + '>';
}
}

VmlDrawingReaderContext::VmlDrawingReaderContext(RevaZivImport &import, const QString &path, const QString &file,
                                                 RevaZivRelationships &relationships)
    : RevaZivReaderContext(&relationships)
    , m_import(import)
    , m_path(path)
    , m_file(file)
{
}

VmlDrawingReader::VmlDrawingReader(VyOdfWriters *writers)
    : RevaZivReader(writers)
{
}

VyFilter::ConversionStatus VmlDrawingReader::read(RevaZivReaderContext *context)
{
    // "<![if gte mso 9]>" tells other programs what to skip, but is no XML.
    static const QRegularExpression condition("<!\\[(if [^\\]]*|endif)\\]>");
    const QString text = QString::fromUtf8(device()->readAll()).remove(condition);
    clear();
    addData(text);
    while (!atEnd()) {
        if (readNext() == StartElement && name() == "shape")
            readShape(*static_cast<VmlDrawingReaderContext *>(context));
    }
    return failure();
}

void VmlDrawingReader::readShape(VmlDrawingReaderContext &context)
{
    // A shape that has a name of its own as id has its number beside it.
    const QString id = attributes().value(attributes().hasAttribute("o:spid") ? "o:spid" : "id").toString();
    context.m_frames.insert(id, frameTag(attributes().value("style").toString()));
    while (readNextStartElement()) {
        QString relation = attributes().value("o:relid").toString();
        if (relation.isEmpty())
            relation = attributes().value("r:id").toString();
        if (name() == "imagedata" && !relation.isEmpty()) {
            const QString source = context.relationships->target(context.m_path, context.m_file, relation);
            const QString picture = copyPicture(context.m_import, source);
            if (!picture.isEmpty())
                context.m_content.insert(id, picture);
        }
        skipCurrentElement();
    }
}
}
