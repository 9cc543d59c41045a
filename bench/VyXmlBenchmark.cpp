// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyGenStyles.h"
#include "VyStore.h"
#include "VyXml.h"
#include "VyXmlDocument.h"
#include "VyXmlWriter.h"

#include <benchmark/benchmark.h>
#include <QFile>
#include <QTemporaryDir>

#include <memory>
#include <unistd.h>

namespace
{
constexpr int rowCount = 50000;
constexpr int columnCount = 20;

/// A sheet of a million cells, most of them numbers.
void writeSheet(VyXmlWriter &writer)
{
    writer.startDocument("office:document-content");
    writer.startElement("office:document-content");
    writer.addAttribute("xmlns:office", "urn:oasis:names:tc:opendocument:xmlns:office:1.0");
    writer.addAttribute("xmlns:table", "urn:oasis:names:tc:opendocument:xmlns:table:1.0");
    writer.addAttribute("xmlns:text", "urn:oasis:names:tc:opendocument:xmlns:text:1.0");
    for (int row = 0; row < rowCount; ++row) {
        writer.startElement("table:table-row");
        for (int column = 0; column < columnCount; ++column) {
            // Row 2, column 3 gives 5.5 as the value and "5.50" as the text, so each cell carries
            // its number twice, as in a real sheet.
            const double value = row * 1.25 + column;
            const QString text = QString::number(value, 'f', 2);
            writer.startElement("table:table-cell");
            writer.addAttribute("table:style-name", column % 2 ? "ce1" : "ce2");
            writer.addAttribute("office:value-type", "float");
            writer.addAttribute("office:value", value);
            writer.startElement("text:p");
            writer.addTextNode(text);
            writer.endElement();
            writer.endElement();
        }
        writer.endElement();
    }
    writer.endDocument();
}

// Writes the sheet once to a temporary folder and keeps it as long as the object lives. Benchmarks
// that read it hold one outside their loop.
class SheetFile
{
public:
    SheetFile()
        : path(m_folder.filePath("content.xml"))
    {
        QFile file(path);
        // Destroyed before the file, as it is declared after it; the file then closes itself,
        // before the constructor's caller reads it.
        VyXmlWriter writer(&file);
        writeSheet(writer);
    }

private:
    // Must stay declared before path: members are initialised in this order, and path is made from
    // the folder.
    QTemporaryDir m_folder;

public:
    const QString path;
};

double megabytesInUse()
{
    QFile status("/proc/self/statm"); // in pages: all, resident
    status.open(QIODevice::ReadOnly);
    // The second field is the resident part: 51,200 pages of 4,096 bytes are 200 MB.
    return status.readAll().split(' ').value(1).toDouble() * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

void parseTree(benchmark::State &state)
{
    const SheetFile sheet;
    for (auto _ : state) {
        const double before = megabytesInUse();
        QFile file(sheet.path);
        VyXmlDocument document;
        if (!document.setContent(&file))
            state.SkipWithError("not parsed");
        // Taken while the document still exists, so it tells what the finished tree holds. The
        // counter keeps the value of the last pass.
        state.counters["MB"] = megabytesInUse() - before;
    }
    state.SetBytesProcessed(int64_t(state.iterations()) * QFile(sheet.path).size());
}

void treeToMarkup(benchmark::State &state)
{
    const SheetFile sheet;
    QFile file(sheet.path);
    VyXmlDocument document;
    // Parsed once before the loop; only turning the tree into text is timed.
    document.setContent(&file);
    for (auto _ : state)
        benchmark::DoNotOptimize(VyXml::toXml(document.documentElement()));
    state.SetBytesProcessed(int64_t(state.iterations()) * QFile(sheet.path).size());
}

void writeToFile(benchmark::State &state)
{
    QTemporaryDir folder;
    QFile file(folder.filePath("content.xml"));
    for (auto _ : state) {
        // The file is handed over unopened and closed after each pass, so each writer gets it in
        // the same state.
        VyXmlWriter writer(&file);
        writeSheet(writer);
        file.close();
    }
    state.SetBytesProcessed(int64_t(state.iterations()) * file.size());
}

/// The difference to writeToFile is the compression.
void writeToPackage(benchmark::State &state)
{
    QTemporaryDir folder;
    for (auto _ : state) {
        const std::unique_ptr<VyStore> store(VyStore::createStore(folder.filePath("a.ods"), VyStore::Write, "application/x-benchmark"));
        store->open("content.xml");
        {
            // The block ends the writer's life before the store closes the entry, because the
            // writer works on that entry's device until then.
            VyXmlWriter writer(store->device());
            writeSheet(writer);
        }
        // Only finalize() completes the package, so it belongs to the time as much as the writing
        // does.
        if (!store->close() || !store->finalize())
            state.SkipWithError("not written");
    }
}

void insertStyles(benchmark::State &state)
{
    constexpr int inserts = 1000000;
    for (auto _ : state) {
        VyGenStyles styles;
        // The last digit of i decides everything: 13 gives red and a padding of 3 pt. So there are
        // just ten different styles, and nearly all of the million inserts bring one that is
        // already there. Mainly building and looking up a style is measured.
        for (int i = 0; i < inserts; ++i) {
            VyGenStyle style(VyGenStyle::TableCellAutoStyle, "table-cell");
            style.addProperty("fo:background-color", i % 2 ? "#ff0000" : "#00ff00");
            style.addPropertyPt("fo:padding", i % 10);
            style.addProperty("fo:font-weight", "bold", VyGenStyle::TextType);
            benchmark::DoNotOptimize(styles.insert(style, "ce"));
        }
    }
    state.SetItemsProcessed(int64_t(state.iterations()) * inserts);
}
}

BENCHMARK(parseTree)->Unit(benchmark::kMillisecond);
BENCHMARK(treeToMarkup)->Unit(benchmark::kMillisecond);
BENCHMARK(writeToFile)->Unit(benchmark::kMillisecond);
BENCHMARK(writeToPackage)->Unit(benchmark::kMillisecond);
BENCHMARK(insertStyles)->Unit(benchmark::kMillisecond);
