// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MobiFile.h"

#include "MobiHeaderGenerator.h"
#include "MobiTextCompressor.h"

#include <limits>
#include <QSaveFile>

// Packs the text, puts the record of headers before it and the pictures and closing records behind
// it, and writes them in that order. The headers are made from sizes and counts alone, so they
// exist before the list is complete. The database header comes first in the file but is made last,
// since its offsets need the size of each finished record.
VyFilter::ConversionStatus MobiFile::writeMobiFile(const QString &fileName, const QHash<QString, QString> &metadata) const
{
    const QVector<QByteArray> text = MobiTextCompressor::compress(m_text);
    const MobiHeaderGenerator headers(metadata, {m_text.size(), text.size(), int(files().size())},
                                      QDateTime::currentDateTimeUtc());

    QVector<QByteArray> records{headers.firstRecord()};
    for (const QByteArray &record : text)
        records.append(record + '\0');
    // MobiHeaderGenerator counts this record too, so both must change together.
    if (!files().empty())
        records.append(QByteArray(1, '\0'));
    for (const CollectedFile &picture : files())
        records.append(picture.contents);
    records << headers.flisRecord() << headers.fcisRecord() << headers.endOfFileRecord();
    if (records.size() > std::numeric_limits<quint16>::max())
        return VyFilter::StatusFailed; // the format can't count further

    QSaveFile file(fileName);
    if (!file.open(QIODevice::WriteOnly))
        return VyFilter::StatusWriteFailed;
    file.write(headers.palmDatabaseHeader(records));
    for (const QByteArray &record : qAsConst(records))
        file.write(record);
    // Committing alone would not notice that the last bytes found no room.
    return file.flush() && file.commit() ? VyFilter::StatusOk : VyFilter::StatusWriteFailed;
}
