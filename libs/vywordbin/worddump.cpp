// SPDX-License-Identifier: LGPL-2.0-or-later
#include <cstdio>
#include <cstring>
#include "Transcript.h"

/// Shows what a Word file holds: everything the parser tells of it, or with --text the words that a reader sees.
int main(int argc, char **argv)
{
    const bool textOnly = argc == 3 && std::strcmp(argv[1], "--text") == 0;
    if (argc != 2 && !textOnly) {
        std::fputs("usage: worddump [--text] FILE\n", stderr);
        return 2;
    }
    const auto parser = WordBin::ParserFactory::createParser(argv[argc - 1]);
    if (!parser) {
        std::fputs("Not a Word document that can be read.\n", stderr);
        return 1;
    }
    WordBin::Transcript transcript(textOnly ? WordBin::Transcript::VisibleText : WordBin::Transcript::Everything);
    if (!transcript.read(*parser))
        return 1;
    const QByteArray text = (textOnly ? transcript.text() : transcript.lines().join(QLatin1Char('\n')) + QLatin1Char('\n')).toUtf8();
    std::fwrite(text.constData(), 1, size_t(text.size()), stdout);
    return 0;
}
