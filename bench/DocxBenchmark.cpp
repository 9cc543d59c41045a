// SPDX-License-Identifier: LGPL-2.0-or-later
#include <benchmark/benchmark.h>
#include <TestDocument.h>

/// A package of many parts whose list names as many that it doesn't hold: the time for each must not depend on how many there are.
static void namesOfMissingParts(benchmark::State &state)
{
    TestDocument::Document document;
    document.body = TestDocument::paragraph("Words");
    for (int i = 0; i < state.range(0); ++i) {
        document.parts[QString("part%1.xml").arg(i)] = "<x/>";
        document.mainType += "\"/><Override PartName=\"/word/gone" + QByteArray::number(i) + ".xml\" ContentType=\"application/xml";
    }
    const QTemporaryDir folder;
    const QString path = folder.filePath("in.docx");
    TestDocument::write(document, path);
    for (auto _ : state) {
        if (!TestDocument::convertFile(path, document.sourceType).hasOutput)
            state.SkipWithError("not converted");
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(namesOfMissingParts)->RangeMultiplier(4)->Range(256, 16384)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oN);
