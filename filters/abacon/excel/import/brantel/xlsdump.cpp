// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ExcelReader.h"
#include "RecordStream.h"
#include "records/RecordKinds.h"

#include <Ole2.h>

#include <cstdio>
#include <cstring>
#include <limits>
#include <QMap>

using namespace Brantel;

namespace
{
void print(const QString &text)
{
    std::fputs(text.toUtf8().constData(), stdout);
}

// A record of a known kind is described by that kind; for others only the type in hexadecimal and
// the size are shown.
void list(const Record &record)
{
    const RecordKind *const kind = recordKind(record.type);
    print(QString("%1: ").arg(record.position, 8, 16, QChar('0')));
    print(kind ? kind->listed(record) : QString("0x%1, %2 bytes\n").arg(record.type, 4, 16, QChar('0')).arg(record.size));
}

/// How many records of one kind there are, and where the first stands that would be written differently.
struct Tally {
    int records = 0, different = 0;
    quint32 firstDifferent = 0;

    void add(const Record &record, const RecordKind &kind)
    {
        ++records;
        // The right side of the && runs only for a record that differs, so different counts just
        // those, and the position is kept only while the count was still 0.
        if (!kind.isRewritten(record) && different++ == 0)
            firstDifferent = record.position;
    }
};
}

/// Lists the records of a workbook, or with --check those that would not be written again as they are.
int main(int argc, char **argv)
{
    // With three arguments the first must be --check; all else but a lone file name ends with the
    // usage and 2.
    const bool checks = argc == 3 && std::strcmp(argv[1], "--check") == 0;
    if (argc != 2 && !checks) {
        std::fputs("usage: xlsdump [--check] FILE\n", stderr);
        return 2;
    }
    Ole2::Storage storage(QString::fromLocal8Bit(argv[argc - 1]));
    const auto nobodyKnows = [](const auto &) { return false; };
    WorkbookStream stream;
    // When the storage does not open, readStream is not called and the result is the same as for a
    // file of another kind.
    const LoadResult result = storage.open() ? readStream(storage, nobodyKnows, stream) : LoadResult::Unreadable;
    if (result != LoadResult::Ok) {
        std::fputs(result == LoadResult::PasswordNeeded ? "The workbook has a password.\n" : "Not a workbook that can be read.\n", stderr);
        return 1;
    }

    // A QMap is sorted by its keys, so the kinds are reported in the order of their names.
    QMap<QString, Tally> tallies;
    int known = 0, unknown = 0;
    RecordStream records(stream.bytes, stream.version);
    while (records.next(std::numeric_limits<quint32>::max())) {
        const Record &record = records.record();
        const RecordKind *const kind = recordKind(record.type);
        if (!checks)
            list(record);
        else if (kind)
            tallies[kind->name].add(record, *kind);
        // Counted in both modes, though only a check prints the sums.
        ++(kind ? known : unknown);
    }
    if (!checks)
        return 0;
    bool areSame = true;
    for (auto tally = tallies.cbegin(); tally != tallies.cend(); ++tally) {
        if (tally->different == 0)
            continue;
        areSame = false;
        print(QString("%1: %2 of %3 differ, the first at %4\n").arg(tally.key()).arg(tally->different).arg(tally->records).arg(tally->firstDifferent, 0, 16));
    }
    print(QString("%1 records checked, %2 of unknown kinds\n").arg(known).arg(unknown));
    // Unknown kinds do not make a check fail: 1 means that at least one known record differs.
    return areSame ? 0 : 1;
}
