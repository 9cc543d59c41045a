// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QDateTime>
#include <QHash>
#include <QVector>

/// Everything of a MOBI file that is neither text nor picture.
class MobiHeaderGenerator
{
public:
    struct Contents {
        int textSize = 0; ///< Before packing.
        int textRecords = 0;
        int pictures = 0;
    };
    MobiHeaderGenerator(const QHash<QString, QString> &metadata, const Contents &contents, const QDateTime &created);

    /// What the file starts with: its name and where each record stands.
    QByteArray palmDatabaseHeader(const QVector<QByteArray> &records) const;
    /// Record 0: how to read the book, who wrote it, its full title.
    QByteArray firstRecord() const;
    QByteArray flisRecord() const;
    QByteArray fcisRecord() const;
    QByteArray endOfFileRecord() const;

private:
    QByteArray mobiHeader(int extendedHeaderSize) const;
    QByteArray extendedHeader() const;
    int recordCount() const;

    QByteArray m_title;
    QByteArray m_author;
    const quint32 m_language;
    Contents m_contents;
    QDateTime m_created;
};
