// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ExcelReader.h"

#include "ChartHandler.h"
#include "GlobalsHandler.h"
#include "PageRecords.h"
#include "RecordStream.h"
#include "Workbook.h"
#include "WorksheetHandler.h"
#include "records/RecordTable.h"

#include <Ole2.h>

#include <algorithm>
#include <memory>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

namespace Brantel
{
namespace
{
/// Where the globals begin to name the sheets, each with its place; the size if they never do.
quint32 sheetNames(const QByteArray &stream)
{
    const QByteArray type("\x85\0", 2);
    const int last = stream.size() - 8;
    for (int at = stream.indexOf(type); at >= 0 && at <= last; at = stream.indexOf(type, at + 1)) {
        if (beginsSubstream(stream, readU32(stream.constData() + at + 4)))
            return quint32(at);
    }
    return quint32(stream.size());
}

/// Hands each record to the substream that it stands in. They nest: charts lie within sheets.
class Reader
{
public:
    Reader(Workbook &workbook, const WorkbookStream &stream)
        : m_workbook(workbook)
        , m_stream(stream)
        , m_globals(workbook, stream.bytes, stream.version)
    {
    }

    void read(const std::function<void(int)> &progress)
    {
        RecordStream records(m_stream.bytes, m_stream.version);
        const quint32 names = sheetNames(m_stream.bytes);
        int percent = -1;
        while (records.next(records.position() < names ? names : m_globals.sheetBehind(records.position()))) {
            const int done = records.position() * 100.0 / m_stream.bytes.size();
            if (progress && done != percent)
                progress(percent = done);
            Record &record = records.record();
            record.codec = m_globals.codec();
            if (record.type == BOFRecord::id)
                open(record);
            else if (record.type == EOFRecord::id)
                close();
            else if (!m_open.empty() && m_open.back())
                m_open.back()->handleRecord(record);
        }
        m_workbook.isComplete = !m_stream.isCut && !records.isCut() && m_open.empty() && !m_globals.hasLostSheets();
        closeAll();
    }

    /// False when there are none, or the globals have lost them.
    bool foundSheets() const { return m_foundSheet || (m_workbook.sheets.empty() && m_globals.hasSheets()); }

private:
    void open(const Record &record)
    {
        enum Kind {
            Globals = 0x05,
            Worksheet = 0x10,
            Chart = 0x20,
        };
        const auto bof = Brantel::read<BOFRecord>(record);
        Sheet *sheet = m_globals.sheetAt(record.position);
        if (!sheet && (bof.type == Worksheet || (bof.type == Chart && m_open.empty()))) // damage has changed a place, but not the order
            sheet = m_globals.takeLostSheet();
        if (sheet) {
            m_foundSheet = true;
            closeAll(); // what stands before a sheet may have lost its end
        }
        std::unique_ptr<SubstreamHandler> handler;
        if (bof.type == Globals) {
            m_workbook.generation = bof.rawVersion == 0x0500 ? 0 : (bof.rawVersion == 0x0600 ? int(std::min(bof.verLastXLSaved, 5u)) + 1 : -1);
            handler = std::make_unique<GlobalsSubstream>(m_globals);
        } else if (bof.type == Worksheet) {
            if (sheet)
                handler = std::make_unique<WorksheetHandler>(m_workbook, m_globals, *sheet);
        } else if (bof.type == Chart && m_open.empty()) {
            if (sheet)
                handler = std::make_unique<ChartSheetSubstream>(m_workbook, m_globals, *sheet);
        } else if (bof.type == Chart) {
            auto *worksheet = dynamic_cast<WorksheetHandler *>(m_open.back().get());
            if (Sheet *chartSheet = worksheet ? worksheet->startChart() : nullptr)
                handler = std::make_unique<ChartSheetSubstream>(m_workbook, m_globals, *chartSheet);
        }
        m_open.push_back(std::move(handler)); // what nobody reads has its end, too
    }

    void close()
    {
        if (!m_open.empty())
            m_open.pop_back();
    }

    void closeAll()
    {
        while (!m_open.empty()) // inner ones first: they lean on the outer ones
            close();
    }

    /// The globals are asked for until the last sheet is read.
    struct GlobalsSubstream : SubstreamHandler {
        explicit GlobalsSubstream(GlobalsHandler &globals)
            : globals(globals)
        {
        }
        ~GlobalsSubstream() override { globals.finish(); }
        void handleRecord(const Record &record) override { globals.handleRecord(record); }
        GlobalsHandler &globals;
    };

    /// A chart that fills a sheet or its frame on one, the notes that lie on it, and the page that it is printed on.
    struct ChartSheetSubstream : SubstreamHandler {
        ChartSheetSubstream(Workbook &workbook, const GlobalsHandler &globals, Sheet &sheet)
            : page(sheet.page)
            , drawing(workbook, globals, sheet)
            , chart(workbook, globals, *(sheet.chart = std::make_unique<Charting::Chart>()))
        {
            sheet.chart->sheetName = sheet.name;
            sheet.showsGrid = false;
            page.fitsToPages = true;
            page.isPortrait = false;
        }
        void handleRecord(const Record &record) override
        {
            if (record.type == MsoDrawingRecord::id || record.type == ObjRecord::id || record.type == TxORecord::id)
                return drawing.handleRecord(record);
            readPageRecord(record, page);
            chart.handleRecord(record);
        }
        PageSetup &page;
        WorksheetHandler drawing;
        ChartHandler chart;
    };

    Workbook &m_workbook;
    const WorkbookStream &m_stream;
    GlobalsHandler m_globals;
    std::vector<std::unique_ptr<SubstreamHandler>> m_open;
    bool m_foundSheet = false;
};
}

/// Documents of other programs lie in folders beside the workbook, as compound files that it knows by number.
static void readFiles(const Ole2::Storage &storage, Workbook &workbook)
{
    static const QRegularExpression folder("^/MBD([0-9A-F]{8})/");
    quint64 room = storage.size(); // all of them lie in it
    for (const std::string &path : storage.streams()) {
        const QRegularExpressionMatch match = folder.match(QString::fromStdString(path));
        const quint32 number = match.captured(1).toUInt(nullptr, 16);
        if (match.hasMatch() && !workbook.files.contains(number))
            workbook.files[number] = storage.folder(match.captured().chopped(1).toStdString(), room);
    }
}

/// Programs call the stream as they like; what it begins with knows better.
static Version versionOf(const QByteArray &stream, Version byName)
{
    constexpr int behindHeader = 4;
    const quint16 stored = stream.size() >= behindHeader + 2 ? readU16(stream.constData() + behindHeader) : 0;
    return stored == 0x0600 ? Biff8 : (stored == 0x0500 ? Biff5 : byName);
}

/// Until 1993 the records were the whole file.
static bool isTooOld(const QString &path)
{
    QFile file(path);
    const QByteArray start = file.open(QIODevice::ReadOnly) ? file.read(4) : QByteArray();
    const quint16 type = start.size() == 4 ? readU16(start.constData()) : 0;
    const quint16 size = start.size() == 4 ? readU16(start.constData() + 2) : 0;
    return (type == 0x0009 || type == 0x0209 || type == 0x0409) && size >= 4 && size <= 8;
}

LoadResult readStream(Ole2::Storage &storage, const Unlock &unlock, WorkbookStream &stream)
{
    for (const auto &[wanted, usualVersion] : {std::pair("/workbook", Biff8), std::pair("/book", Biff5)}) {
        // Programs write the name in any case.
        const std::vector<std::string> names = storage.streams();
        const auto isWanted = [name = wanted](const std::string &candidate) { return qstricmp(candidate.c_str(), name) == 0; };
        const auto name = std::find_if(names.begin(), names.end(), isWanted);
        if (name == names.end())
            continue;
        Ole2::Stream file(&storage, *name);
        if (file.fail())
            continue;
        stream.bytes = file.readAll();
        stream.isCut = quint64(stream.bytes.size()) < file.size();
        if (decryptWorkbook(stream.bytes, unlock) == Decryption::PasswordNeeded)
            return LoadResult::PasswordNeeded;
        stream.version = versionOf(stream.bytes, usualVersion);
        return LoadResult::Ok;
    }
    return LoadResult::Unreadable;
}

LoadResult loadWorkbook(const QString &path, Workbook &workbook, const Unlock &unlock, const std::function<void(int)> &progress)
{
    Ole2::Storage storage(path);
    if (!storage.open())
        return isTooOld(path) ? LoadResult::TooOld : LoadResult::Unreadable;
    WorkbookStream stream;
    const LoadResult result = readStream(storage, unlock, stream);
    if (result != LoadResult::Ok)
        return result;

    workbook.summary = Ole2::Stream(&storage, "/SummaryInformation").readAll();
    workbook.moreSummary = Ole2::Stream(&storage, "/DocumentSummaryInformation").readAll();
    readFiles(storage, workbook);
    workbook.folder = QFileInfo(path).absolutePath();
    Reader reader(workbook, stream);
    reader.read(progress);
    if (workbook.drawingGroup.isEmpty() && workbook.oldPictureCount > 0)
        workbook.drawingGroup = OldDrawing::pictureContainer(workbook.oldPictures);
    return reader.foundSheets() ? LoadResult::Ok : LoadResult::Unreadable;
}
}
