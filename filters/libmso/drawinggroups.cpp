// SPDX-License-Identifier: LGPL-2.0-or-later
// Says of .doc and .xls files which drawings in them can be read: drawinggroups FILE...
#include "LittleEndian.h"
#include "LittleEndianInputStream.h"
#include "Ole2.h"
#include "ParseErrors.h"
#include "records/OfficeArt.h"

#include <QCoreApplication>
#include <QMap>
#include <QTextStream>

namespace
{
// As a static object it is destroyed after main() and then writes out what it still holds.
QTextStream out(stdout);

// What became of one kind of data: how often it was read, and how often each error message refused
// it.
struct Tally {
    int read = 0;
    QMap<QString, int> refused;
};
// By kind, created at first use. Some kinds only count files and never refuse anything.
QMap<QString, Tally> tallies;

// Counts a success only once `read` has come back. An IOException is counted under its message and
// goes no further, so one broken drawing does not end the run.
template<class Parse> bool parse(const QString &kind, const QByteArray &data, Parse read)
{
    LittleEndianInputStream in(data);
    try {
        read(in);
        ++tallies[kind].read;
        return true;
    } catch (const IOException &e) {
        ++tallies[kind].refused[e.msg];
        return false;
    }
}

// A drawing that parses but has no group shape counts as refused too.
void readDrawing(LittleEndianInputStream &in)
{
    MSO::OfficeArtDgContainer drawing;
    parseOfficeArtDgContainer(in, drawing);
    if (!drawing.groupShape)
        throw IOException(QStringLiteral("no group"));
}

void readGroup(LittleEndianInputStream &in)
{
    MSO::OfficeArtDggContainer group;
    parseOfficeArtDggContainer(in, group);
}

// Walks through records of a two-byte number, a two-byte length and data. Sheet drawings are tried
// at once, but the drawing group may be spread over several records, so its pieces are joined and
// parsed after the last one.
void readWorkbook(const QByteArray &stream)
{
    enum {
        Continue = 0x3C,
        FilePass = 0x2F,
        DrawingGroup = 0xEB,
        Drawing = 0xEC,
    };
    QByteArray group;
    int last = 0;
    for (int at = 0; at + 4 <= stream.size();) {
        const int id = Brantel::readU16(stream.constData() + at);
        const int length = Brantel::readU16(stream.constData() + at + 2);
        const QByteArray data = stream.mid(at + 4, length);
        at += 4 + length;
        // What follows is encrypted. Returning here also drops the pieces of a drawing group
        // gathered so far.
        if (id == FilePass) {
            ++tallies[QStringLiteral("encrypted workbook")].read;
            return;
        }
        // Bytes 2 and 3 of a drawing's data hold the type of its first inner record. 0xF002 begins
        // a whole drawing, 0xF00D is passed over, and anything else is tried as a further part of
        // a drawing begun earlier.
        if (id == DrawingGroup || (id == Continue && last == DrawingGroup))
            group += data;
        else if (id == Drawing && data.size() > 3 && Brantel::readU16(data.constData() + 2) == 0xF002)
            parse(QStringLiteral("sheet drawing"), data, readDrawing);
        else if (id == Drawing && data.size() > 3 && Brantel::readU16(data.constData() + 2) != 0xF00D)
            parse(QStringLiteral("continued sheet drawing"), data, [](LittleEndianInputStream &in) {
                MSO::OfficeArtSpgrContainerFileBlock block;
                parseOfficeArtSpgrContainerFileBlock(in, block);
            });
        // Continue records leave `last` alone, so a second or third one in a row still counts
        // towards the drawing group.
        if (id != Continue)
            last = id;
    }
    if (!group.isEmpty())
        parse(QStringLiteral("workbook drawing group"), group, readGroup);
}

// The position and length of the drawing data stand in the eight bytes from 0x022A; a shorter
// header has none to offer.
void readDocument(const QByteArray &fib, Ole2::Storage &storage)
{
    constexpr int dggInfo = 0x022A;
    if (fib.size() < dggInfo + 8)
        return;
    // One bit tells of encryption, another which of the two table streams belongs to this
    // document.
    const int flags = Brantel::readU16(fib.constData() + 10);
    if (flags & 0x100) {
        ++tallies[QStringLiteral("encrypted document")].read;
        return;
    }
    const QByteArray table = Ole2::Stream(&storage, flags & 0x200 ? "/1Table" : "/0Table").readAll();
    const QByteArray data = table.mid(int(Brantel::readU32(fib.constData() + dggInfo)),
                                      int(Brantel::readU32(fib.constData() + dggInfo + 4)));
    if (data.isEmpty() || !Brantel::readU32(fib.constData() + dggInfo + 4))
        return;
    // Group and drawings are one attempt: if the second drawing fails, the first stays counted,
    // the group is counted as refused and later drawings are not tried. One byte stands before
    // each drawing and must be skipped.
    parse(QStringLiteral("document drawing group"), data, [](LittleEndianInputStream &in) {
        readGroup(in);
        while (in.bytesLeft() > 0) {
            in.readUInt8(); // body or headers
            readDrawing(in);
            ++tallies[QStringLiteral("document drawing")].read;
        }
    });
}
}

int main(int argc, char **argv)
{
    const QCoreApplication app(argc, argv);
    for (const QString &name : app.arguments().mid(1)) {
        Ole2::Storage storage(name);
        if (!storage.open()) {
            // A file that cannot be opened is only counted, and the next one is tried.
            ++tallies[QStringLiteral("not a compound file")].read;
            continue;
        }
        ++tallies[QStringLiteral("compound file")].read;
        for (const std::string &path : storage.streams()) {
            if (path == "/Workbook" || path == "/Book")
                readWorkbook(Ole2::Stream(&storage, path).readAll());
            else if (path == "/WordDocument")
                readDocument(Ole2::Stream(&storage, path).readAll(), storage);
        }
    }
    // A QMap is sorted by key, so the kinds come out in alphabetical order. A kind that was always
    // refused shows 0, followed by its messages.
    for (auto tally = tallies.cbegin(); tally != tallies.cend(); ++tally) {
        out << tally.key() << ": " << tally->read << '\n';
        for (auto error = tally->refused.cbegin(); error != tally->refused.cend(); ++error)
            out << "    refused: " << *error << " x " << error.key() << '\n';
    }
}
