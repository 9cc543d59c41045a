// SPDX-License-Identifier: LGPL-2.0-or-later
#include <benchmark/benchmark.h>
#include <EpubWriter.h>
#include <OdtFixture.h>

/// A chapter of 50 paragraphs, again and again: the time for each must not depend on how many there are.
static void epub(benchmark::State &state)
{
    OdtFixture odt;
    QByteArray chapter = "<text:h text:outline-level=\"1\"><text:bookmark text:name=\"x\"/>Chapter</text:h>";
    for (int i = 0; i < 50; ++i)
        chapter += "<text:p>The path follows <text:span text:style-name=\"B\">the water</text:span> for "
                   "<text:a xlink:href=\"#x\">seven</text:a> kilometres.<text:note text:note-class=\"footnote\">"
                   "<text:note-citation>1</text:note-citation><text:note-body><text:p>Or eight.</text:p></text:note-body></text:note></text:p>";
    odt.body = chapter.repeated(int(state.range(0)));
    for (auto _ : state) {
        if (odt.convert<EpubWriter>("application/epub+zip", "book.epub") != VyFilter::StatusOk)
            state.SkipWithError("not converted");
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(epub)->RangeMultiplier(4)->Range(16, 1024)->Unit(benchmark::kMillisecond)->Complexity(benchmark::oN);
