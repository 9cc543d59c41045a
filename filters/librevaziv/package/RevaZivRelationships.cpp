// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivRelationships.h"

#include "RevaZivImport.h"

#include <QXmlStreamReader>

namespace REVAZIV
{
namespace
{
// Finds what the parts of a package refer to by reading their relationship lists. Look-ups by id
// and by type both go through `relationships()`, which parses a part's list at the first request
// and keeps it in `m_parts`. The count by word looks at that store alone, so its result depends on
// which lists were asked for before.
QString resolved(const QString &folder, const QString &target)
{
    QStringList parts;
    // A leading slash counts from the root of the package, anything else from the folder:
    // "ppt/slides" and "../media/a.png" give "ppt/media/a.png".
    const QString whole = target.startsWith('/') ? target : folder + '/' + target;
    for (const QString &part : whole.split('/', Qt::SkipEmptyParts)) {
        // A ".." with nothing left to remove is dropped by both branches, so no path climbs above
        // the root.
        if (part == ".." && !parts.isEmpty())
            parts.removeLast();
        else if (part != "." && part != "..")
            parts << part;
    }
    return parts.join('/');
}
}

RevaZivRelationships::RevaZivRelationships(RevaZivImport *import)
    : m_import(import)
{
}

const QVector<RevaZivRelationships::Relationship> &RevaZivRelationships::relationships(const QString &path, const QString &file)
{
    const QString folder = path.isEmpty() ? QString() : path + '/';
    const auto known = m_parts.constFind(folder + file);
    if (known != m_parts.constEnd())
        return *known;

    QVector<Relationship> all;
    QXmlStreamReader reader(m_import->partData(folder + "_rels/" + file + ".rels"));
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement || reader.name() != "Relationship")
            continue;
        const QXmlStreamAttributes attributes = reader.attributes();
        const QString target = attributes.value("Target").toString();
        // An outside target must not be resolved, or its double slashes and dots would be lost.
        const bool outside = attributes.value("TargetMode") == "External";
        // The strict form of the format has other addresses of types that end alike.
        all.append({attributes.value("Id").toString(), attributes.value("Type").toString().section('/', -1),
                    outside ? path + '/' + target : m_import->storedName(resolved(path, target))});
    }
    // An empty list is stored too, so a part without relationships is not read again. The
    // reference points into `m_parts`: be done with it before asking for another part.
    return *m_parts.insert(folder + file, all);
}

QString RevaZivRelationships::target(const QString &path, const QString &file, const QString &id)
{
    for (const Relationship &relationship : relationships(path, file)) {
        if (relationship.id == id)
            return relationship.target;
    }
    return path + "/NULL";
}

QString RevaZivRelationships::targetForType(const QString &path, const QString &file, const QString &type)
{
    // Only the last word was stored, so a full type and its bare last word find the same entry.
    const QString word = type.section('/', -1);
    for (const Relationship &relationship : relationships(path, file)) {
        if (relationship.type == word)
            return relationship.target;
    }
    return QString();
}

int RevaZivRelationships::targetCountWithWord(const QString &word) const
{
    int count = 0;
    for (const QVector<Relationship> &part : m_parts) {
        count += int(std::count_if(part.begin(), part.end(),
                                   [&](const Relationship &relationship) { return relationship.target.contains(word); }));
    }
    return count;
}
}
