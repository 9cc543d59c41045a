// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QString>
#include <QVector>

namespace REVAZIV
{
class RevaZivImport;

/// What the parts of a package refer to. Each part's list is read when it is first asked for.
class RevaZivRelationships
{
public:
    explicit RevaZivRelationships(RevaZivImport *import);

    /**
     * The target of `id` in the part `path`/`file`.
     *
     * A part has one name whatever way leads to it. What lies outside comes behind the folder, as written;
     * an unknown id gives the folder's "NULL".
     */
    QString target(const QString &path, const QString &file, const QString &id);
    /// The first one, else empty. Of the type only the last word counts ("theme").
    QString targetForType(const QString &path, const QString &file, const QString &type);
    /// Among the targets known so far.
    int targetCountWithWord(const QString &word) const;

private:
    struct Relationship {
        QString id, type, target; ///< Of the type, the last word.
    };
    const QVector<Relationship> &relationships(const QString &path, const QString &file);

    RevaZivImport *m_import;
    QHash<QString, QVector<Relationship>> m_parts;
};
}
