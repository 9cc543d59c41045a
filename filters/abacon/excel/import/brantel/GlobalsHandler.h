// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormulaDecoder.h"
#include "SubstreamHandler.h"
#include "Workbook.h"
#include "records/RecordTable.h"

#include <QHash>
#include <QMap>

class QTextCodec;

namespace Brantel
{
/// Reads what all sheets share, and keeps what only their records refer to.
class GlobalsHandler : public SubstreamHandler
{
public:
    GlobalsHandler(Workbook &workbook, const QByteArray &stream, Version version);

    void handleRecord(const Record &record) override;
    void finish(); ///< The globals have ended: resolves what points forward.

    Sheet *sheetAt(quint32 position) const; ///< Whose substream begins there.
    quint32 sheetBehind(quint32 position) const; ///< Where the next substream of a sheet begins.
    Sheet *takeLostSheet(); ///< The next one that isn't where the globals say; null when there is none.
    bool hasLostSheets() const { return !m_lostSheets.isEmpty(); }
    bool hasSheets() const { return !m_sheetsByNumber.isEmpty(); } ///< Of any kind.
    Version version() const { return m_version; }
    const QTextCodec *codec() const { return m_codec; }
    const References &references() const { return m_references; }
    QString numberFormat(int index) const;

private:
    void handleBoundSheet(const Record &record);
    void handleFont(const Record &record);
    void handleNumberFormat(const Record &record);
    void handlePalette(const Record &record);
    void handleSharedStrings(const Record &record);
    void handleExternBook(const Record &record);
    void handleCopiedSheet(const Record &record);
    void handleCopiedCells(const Record &record);
    void handleName(const Record &record);

    Format convertXF(const XFRecord &xf) const;

    void findActiveSheet();
    void resolveNames();
    void applyBuiltInName(const References::DefinedName &name, const FormulaDecoder &decoder);
    QString freeName(const QString &name);

    Workbook &m_workbook;
    const QByteArray m_stream;
    const Version m_version;
    const QTextCodec *m_codec;
    References m_references;
    QHash<QString, int> m_takenNames; ///< In small letters, with the last number that was added to them.
    std::vector<std::unique_ptr<Sheet>> m_copiedSheets; ///< Of other workbooks.
    int m_activeSheet = 0; ///< As the file counts them.
    QVector<Sheet *> m_sheetsByNumber; ///< As the file counts them; null for macros.
    QMap<quint32, Sheet *> m_sheetsByPosition;
    QVector<Sheet *> m_lostSheets;
    QHash<int, QString> m_numberFormats;
    QVector<int> m_fontColors;
    std::vector<XFRecord> m_xfs; ///< The palette comes later.
};

/// Whether a sheet, a chart or the globals begin there.
bool beginsSubstream(const QByteArray &stream, quint32 position);

/// Up to 90 texts rise, up to 180 they fall, 255 stands for letters below each other. The old version had a number for each.
quint32 oldRotation(quint32 stored);
FontRuns fontRuns(const QByteArray &stored, int recordSize);

// Other books and their names. In the version of 1995 the cells of each sheet have a list of their own.
void readExternSheet(const Record &record, References &references);
void readExternName(const Record &record, References &references);
}
