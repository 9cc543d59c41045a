// SPDX-License-Identifier: LGPL-2.0-or-later
#include <benchmark/benchmark.h>
#include <ORODocument.h>
#include <QDomDocument>
#include <QTemporaryDir>
#include <TestRecords.h>
#include <VyReportPreRenderer.h>
#include <VyReportRendererFactory.h>

/// A list of tasks in groups of seven: four fields each, one of them a text of one to four lines.
static std::unique_ptr<ORODocument> layOut(int recordCount)
{
    // Column n starts at 1 + 4n cm and is 4 cm wide, so the columns 0 to 3 begin at 1, 5, 9 and 13
    // cm and never overlap. The two texts fill %1 and %2 in one call; the number then takes the
    // lowest mark left, %3.
    const auto item = [](const char *kind, const char *source, int column) {
        return QString("<report:%1 report:item-data-source='%2' svg:x='%3cm' svg:y='0.1cm' svg:width='4cm' svg:height='0.5cm'/>")
            .arg(kind, source)
            .arg(1 + 4 * column);
    };
    QDomDocument definition;
    // The last argument turns namespace processing off: the prefixes are declared nowhere in this
    // text, and names such as "report:section" stay whole.
    definition.setContent("<report:content><report:body><report:detail><report:group report:group-column='parent'>"
                          "<report:section report:section-type='group-header' svg:height='1cm'>"
                              + item("field", "parent", 0) + "</report:section></report:group>"
                              + "<report:section report:section-type='detail' svg:height='0.7cm'>" + item("field", "name", 0)
                              + item("field", "number", 1) + item("check", "done", 2) + item("text", "note", 3)
                              + "</report:section></report:detail></report:body></report:content>",
                          false);
    QVector<QStringList> records;
    // Record 6 still has parent 0 and record 7 has parent 1. The note holds the words once for i =
    // 0 and eight times for i = 7, so row heights vary. The strings must keep the order of the
    // names given to TestRecords below.
    for (int i = 0; i < recordCount; ++i)
        records << QStringList{QString::number(i / 7), "Task", QString::number(i), "true", QString("some words ").repeated(1 + i % 8)};
    VyReportPreRenderer renderer(definition.documentElement());
    renderer.setSourceData(new TestRecords({"parent", "name", "number", "done", "note"}, records));
    return std::unique_ptr<ORODocument>(renderer.generate());
}

// Each pass builds the definition and the records, lays them out and frees the document, so the
// time covers all of that.
static void layout(benchmark::State &state)
{
    for (auto _ : state)
        state.counters["pages"] = layOut(int(state.range(0)))->pages();
    // The fit asked for by Complexity needs the number of records as N; without it there is
    // nothing to set the times against.
    state.SetComplexityN(state.range(0));
}
BENCHMARK(layout)->RangeMultiplier(10)->Range(100, 10000)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oN);

static void write(benchmark::State &state, const char *key)
{
    const QTemporaryDir folder;
    // Laid out once, before the loop, so that only the rendering is timed.
    const auto report = layOut(int(state.range(0)));
    const std::unique_ptr<VyReportRendererBase> renderer(VyReportRendererFactory().createInstance(key));
    VyReportRendererContext context;
    // The name is the same for every key: the key alone chooses the renderer, and each pass writes
    // to the same path.
    context.destinationUrl = QUrl::fromLocalFile(folder.filePath("report.odt"));
    for (auto _ : state) {
        if (!renderer->render(context, report.get()))
            state.SkipWithError("not written");
    }
}
BENCHMARK_CAPTURE(write, ods, "ods")->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(write, htmlcss, "htmlcss")->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(write, odttable, "odttable")->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(write, odtframes, "odtframes")->Arg(10000)->Unit(benchmark::kMillisecond);
