// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HeadingText.h"

#include <algorithm>
#include <utility>

using Brantel::FontFormat;

namespace
{
// Splits a stored heading, written as one string with '&' codes, into left, center and right
// parts, each a list of runs that share one font. The constructor scans the string once,
// collecting text in a current run and closing that run whenever a code changes the font or the
// part. The tables tell it which letters insert a placeholder and which flip a font flag. The text
// and height queries then work from the finished runs alone.
struct Field {
    char code;
    const char *variable;
};
constexpr Field fields[] = {{'A', "<sheet>"}, {'D', "<date>"}, {'F', "<filename>"}, {'N', "<pages>"}, {'P', "<page>"}, {'T', "<time>"}};

/// Each of these codes begins a look, and ends it when it comes again.
struct Switch {
    char code;
    bool FontFormat::*look;
};
// clang-format off
constexpr Switch switches[] = {
    {'B', &FontFormat::bold},      {'I', &FontFormat::italic},      {'U', &FontFormat::underline}, {'E', &FontFormat::underline},
    {'S', &FontFormat::strikeout}, {'X', &FontFormat::superscript}, {'Y', &FontFormat::subscript},
};
// clang-format on

template<class Entry, size_t count> const Entry *find(const Entry (&entries)[count], QChar code)
{
    // The match is case-sensitive, so "&b" finds no entry and both characters are dropped.
    const auto found = std::find_if(std::begin(entries), std::end(entries), [&](const Entry &entry) { return code == entry.code; });
    return found == std::end(entries) ? nullptr : found;
}

/// "Arial,Bold Italic"; a dash stands for the font as it is.
void setFont(FontFormat &font, const QString &description)
{
    const QString family = description.section(',', 0, 0), look = description.section(',', 1);
    if (!family.isEmpty() && family != "-")
        font.family = family;
    // Both flags are overwritten, so a description without a style, such as "Arial", also ends an
    // earlier bold or italic.
    font.bold = look.contains("Bold", Qt::CaseInsensitive);
    font.italic = look.contains("Italic", Qt::CaseInsensitive) || look.contains("Oblique", Qt::CaseInsensitive);
}
}

HeadingText::HeadingText(const QString &stored, const FontFormat &usualFont)
{
    constexpr int colorLength = 6;
    Part *part = &center; // also for a text that names none
    Run run{QString(), usualFont};
    const auto finishRun = [&] {
        // Empty runs are not stored; isEmpty() relies on this.
        if (!run.text.isEmpty())
            part->runs.append(run);
        run.text.clear();
    };
    const auto begin = [&](Part &next) {
        finishRun();
        part = &next;
        // Formatting does not carry over from one part to the next.
        run.font = usualFont;
    };
    for (int i = 0; i < stored.size(); ++i) {
        if (stored.at(i) == '\r') // some programs end lines with "\r\n"
            continue;
        // A lone '&' at the very end is kept as text, so the read of the code below stays in
        // range.
        if (stored.at(i) != '&' || i + 1 == stored.size()) {
            run.text += stored.at(i);
            continue;
        }
        const QChar code = stored.at(++i);
        if (code == 'L') {
            begin(left);
        } else if (code == 'C') {
            begin(center);
        } else if (code == 'R') {
            begin(right);
        } else if (code == '&') {
            run.text += code;
        } else if (const Field *field = find(fields, code)) {
            run.text += field->variable;
        } else if (const Switch *change = find(switches, code)) {
            finishRun();
            run.font.*change->look = !(run.font.*change->look);
        } else if (code == '"') {
            finishRun();
            // Without a closing quote the rest of the string is taken as the description, and the
            // scan ends.
            const int end = stored.indexOf('"', i + 1) < 0 ? stored.size() : stored.indexOf('"', i + 1);
            setFont(run.font, stored.mid(i + 1, end - i - 1));
            i = end;
        } else if (code == 'K') {
            finishRun();
            const QColor color('#' + stored.mid(i + 1, colorLength)); // else one of a theme
            if (color.isValid())
                run.font.color = color;
            i += colorLength;
        } else if (code.isDigit()) {
            finishRun();
            int size = 0;
            // Capping at every digit keeps a long number from overflowing: "99999" gives 9, 99,
            // 999, 1000, 1000.
            for (; i < stored.size() && stored.at(i).isDigit(); ++i)
                size = std::min(10 * size + stored.at(i).digitValue(), 1000);
            // Step back to the last digit, as the outer loop advances once more.
            --i;
            if (size > 0)
                run.font.size = size;
        }
    }
    finishRun();
}

QString HeadingText::Part::text() const
{
    QString text;
    for (const Run &run : runs)
        text += run.text;
    return text.replace("<filename>", "<name>"); // the engine's word, which other programs take for the title
}

double HeadingText::Part::height() const
{
    constexpr double lineSpacing = 1.2;
    double above = 0, line = 0;
    for (const Run &run : runs) {
        line = std::max(line, run.font.size);
        // Each break adds the finished line's largest size and starts the next line at this run's
        // size. "A\nB" at 10 followed by "C" at 20 gives 10 + 20, so a height of 36.
        for (int breaks = run.text.count('\n'); breaks > 0; --breaks)
            above += std::exchange(line, run.font.size);
    }
    return lineSpacing * (above + line);
}

bool HeadingText::isEmpty() const
{
    return left.runs.isEmpty() && center.runs.isEmpty() && right.runs.isEmpty();
}

double HeadingText::height() const
{
    return std::max({left.height(), center.height(), right.height()});
}
