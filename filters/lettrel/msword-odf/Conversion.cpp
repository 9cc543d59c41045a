// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Conversion.h"

#include <algorithm>
#include <cmath>
#include <NumberFormat.h>
#include <Numeral.h>
#include <QColor>
#include <QDateTime>

using namespace WordBin::Word97;

namespace
{
// Translates the numbers of binary Word files into the strings that ODF attributes take. Tables
// hold what differs from number to number, and the functions look them up and fall back to a
// default where an entry is lacking. Shadings take the most work: shadingColor() blends fore and
// back colour by the share of the pattern, automaticFontColor() weighs the lightness of such a
// blend to choose black or white letters, and both ask contrastingColor() when a colour is
// automatic. Nothing is kept between calls, so their order doesn't matter.
constexpr int readableOnBlack = 60; // from this lightness on, text on a colour is black

// clang-format off
constexpr const char *wordColors[] = {
    "#000000", "#000000", "#0000FF", "#00FFFF", "#008000", "#FF00FF", "#FF0000", "#FFFF00", "#FFFFFF",
    "#00008B", "#008B8B", "#006400", "#8B008B", "#8B0000", "#808000", "#A9A9A9", "#D3D3D3",
};

/// How much of the fore colour each shading pattern shows, in thousandths.
struct PatternShare { int pattern, share; };
// Numbers 0 and 1 aren't listed, as they mean back colour only and fore colour only and are dealt
// with by the callers; the listed shares run from 25 to 975.
constexpr PatternShare patternShares[] = {
    {2, 50},   {3, 100},  {4, 200},  {5, 250},  {6, 300},  {7, 400},  {8, 500},  {9, 600},  {10, 700}, {11, 750},
    {12, 800}, {13, 900}, {35, 25},  {36, 75},  {37, 125}, {38, 150}, {39, 175}, {40, 225}, {41, 275}, {42, 325},
    {43, 350}, {44, 375}, {45, 425}, {46, 450}, {47, 475}, {48, 525}, {49, 550}, {50, 575}, {51, 625}, {52, 650},
    {53, 675}, {54, 725}, {55, 775}, {56, 825}, {57, 850}, {58, 875}, {59, 925}, {60, 950}, {61, 975},
};
// clang-format on
constexpr int hatchingShare = 300; // lines and grids count as so much of the fore colour

/// -1 for a number that stands for no pattern.
int patternShare(int pattern)
{
    for (const PatternShare &entry : patternShares) {
        if (entry.pattern == pattern)
            return entry.share;
    }
    return pattern >= 14 && pattern <= 25 ? hatchingShare : -1;
}

int luminance(const QColor &color)
{
    // The weights add up to 0x01010101, so white gives 255 * 0x01010101 = 0xFFFFFFFF, the largest
    // 32-bit number, and the shift leaves 255. With signed numbers this would overflow. Pure blue
    // gives 29, pure red 76.
    return (quint32(color.green()) * 9886846u + quint32(color.red()) * 5036060u + quint32(color.blue()) * 1920103u) >> 24;
}

int mix(int fore, int back, double share)
{
    // A share of 1 gives fore, 0 gives back; the fraction is cut off: mix(0, 255, 0.5) is 127, not
    // 128.
    return int((fore - back) * share + back);
}

/// Letters and digits, but for those that XML doesn't allow in names.
bool isNameCharacter(QChar c)
{
    constexpr ushort firstLetter = 0xC0, firstCompatibilityForm = 0xF900;
    // Signs such as ª and µ are letters to Qt, but lie between 0x80 and 0xC0 and are left out.
    const bool isAllowed = c.unicode() < 0x80 || (c.unicode() >= firstLetter && c.unicode() < firstCompatibilityForm);
    return c == QLatin1Char('_') || (isAllowed && (c.isLetter() || c.isDigit()));
}

/// A line by its number: how it looks in ODF, and its width as a multiple of the stored one.
struct Line {
    int type;
    const char *style;
    double factor;
};
// clang-format off
constexpr Line lines[] = {
    {0, "none", 1},       {3, "double", 3},    {6, "dotted", 1},     {7, "dashed", 1},     {8, "dashed", 1},
    {9, "dashed", 1},     {10, "double", 5},   {11, "double", 1.5},  {12, "double", 1.5},  {14, "double", 2},
    {15, "double", 2},    {17, "double", 1.75}, {18, "double", 1.75}, {20, "solid", 4},     {21, "double", 6.25},
    {22, "dashed", 1},    {25, "inset", 1},     {26, "outset", 1},    {27, "inset", 1},
};

/// The parts of a double line as multiples of the stored width: inner line, distance, outer line.
struct DoubleLine { int type; double inner, distance, outer; };
// Where a type stands in both tables, its parts add up to its factor above: type 10 has 1 + 3 + 1
// = 5.
constexpr DoubleLine doubleLines[] = {
    {3, 1, 1, 1},      {10, 1, 3, 1},    {11, .25, .25, 1}, {12, 1, .25, .25}, {13, 1, 1, 1},       {14, .5, .5, 1},
    {15, 1, .5, .5},   {16, 1, 1, 1},    {17, .25, 1, .5},  {18, .5, 1, .25},  {19, 1, 1, 1},       {21, 2.5, 1.25, 2.5},
};
// clang-format on

template<class Entry, size_t size> const Entry *find(const Entry (&table)[size], int type)
{
    const Entry *entry = std::find_if(table, table + size, [type](const Entry &e) { return e.type == type; });
    return entry == table + size ? nullptr : entry;
}
}

namespace Conversion
{
QString escapeStyleName(QString name)
{
    QString escaped;
    for (const QChar c : qAsConst(name)) {
        if (c == QLatin1Char(' '))
            escaped += QLatin1String("_20_");
        else if (isNameCharacter(c))
            escaped += c;
    }
    // XML names can't begin with a digit; a name of which nothing is left becomes "s". One that
    // begins with a blank starts with an underscore, which is allowed.
    if (escaped.isEmpty() || escaped.at(0).isDigit())
        escaped.prepend(QLatin1Char('s'));
    return escaped;
}

QString colorText(quint32 color)
{
    // The high byte set to FF makes the number eight digits long, so zeros in front survive: 0x80
    // becomes ff000080, then 000080.
    return QLatin1Char('#') + QString::number(color | 0xFF000000, 16).right(6).toUpper();
}

QString color(int number, int defaultColor, bool defaultWhite)
{
    if (number == 0 && defaultWhite)
        return QStringLiteral("#FFFFFF");
    if (number >= 0 && number < int(std::size(wordColors)))
        return QString::fromLatin1(wordColors[number]);
    // The second call has no default of its own, so it ends there even if defaultColor is out of
    // range too.
    return defaultColor == -1 ? QStringLiteral("#000000") : color(defaultColor);
}

QString contrastingColor(const QString &background)
{
    const bool isLight = background.isEmpty() || luminance(QColor(background)) > readableOnBlack;
    return isLight ? QStringLiteral("#000000") : QStringLiteral("#ffffff");
}

QString automaticFontColor(const SHD &shading, const QString &background, const QString &fontColor)
{
    if (shading.isShdAuto() || shading.isShdNil())
        return contrastingColor(background);
    const QString fore = shading.cvFore != automaticColor ? colorText(shading.cvFore)
        : !fontColor.isEmpty()                            ? fontColor
                                                          : contrastingColor(background);
    const QString back = shading.cvBack != automaticColor ? colorText(shading.cvBack)
        : !background.isEmpty()                           ? background
                                                          : QStringLiteral("#ffffff");
    // Patterns 14 to 33 and unknown ones have no share, and a negative one means black text. For
    // black on white the turn comes between pattern 11, where 75 % leaves 63, and 12, where 80 %
    // leaves 51.
    const int share = shading.ipat == 0 ? 0 : (shading.ipat == 1 ? 1000 : (shading.ipat >= 14 && shading.ipat <= 33 ? -1 : patternShare(shading.ipat)));
    const bool isLight = share < 0 || mix(luminance(QColor(fore)), luminance(QColor(back)), share / 1000.0) > readableOnBlack;
    return isLight ? QStringLiteral("#000000") : QStringLiteral("#ffffff");
}

QString shadingColor(const SHD &shading, const QString &background, const QString &fontColor)
{
    if (shading.isShdAuto() || shading.isShdNil())
        return QString();
    if (shading.ipat == 0)
        return colorText(shading.cvBack);
    if (shading.ipat == 1)
        return shading.cvFore == automaticColor ? contrastingColor(background) : colorText(shading.cvFore);
    const int share = patternShare(shading.ipat);
    if (share < 0)
        return automaticFontColor(shading, background, fontColor);
    // What is left of white, rounded: a share of 500 gives 255 - 128 = 127.
    const int gray = 255 - int(std::floor(255 * share / 1000.0 + 0.5));
    if (shading.cvFore == automaticColor && shading.cvBack == automaticColor)
        return colorText(qRgb(gray, gray, gray));
    const QColor fore(shading.cvFore == automaticColor ? contrastingColor(background) : colorText(shading.cvFore));
    const QColor back(shading.cvBack == automaticColor ? contrastingColor(fore.name()) : colorText(shading.cvBack));
    // The part of the back colour, which is why back comes first in mix(). Names from QColor have
    // small letters, those from colorText() capitals.
    const double x = gray / 255.0;
    return QColor(mix(back.red(), fore.red(), x), mix(back.green(), fore.green(), x), mix(back.blue(), fore.blue(), x)).name();
}

QString setBorderAttributes(const BRC &border)
{
    constexpr int hairline = 5, outset = 26, inset = 27, firstArtBorder = 64;
    // Widths are in eighths of a point, but in whole points for art borders: 4 is 0.5pt for type
    // 1.
    double width = border.brcType < firstArtBorder ? border.dptLineWidth / 8.0 : border.dptLineWidth;
    const Line *line = find(lines, border.brcType);
    if (border.brcType == hairline)
        width = 0.05; // thinner ones are none to many readers
    else if (line)
        width *= line->factor;
    const bool isEdge = border.brcType == outset || border.brcType == inset;
    const QString color = colorText(border.cv), edgeColor = QStringLiteral("#C0C0C0"); // as that of buttons; some programs write black for automatic
    return QStringLiteral("%1pt %2 %3").arg(QString::number(width, 'f', 6), QLatin1String(line ? line->style : "solid"), isEdge && color == "#000000" ? edgeColor : color);
}

QString borderLineWidths(const BRC &border)
{
    const DoubleLine *line = find(doubleLines, border.brcType);
    if (!line)
        return QString();
    const double width = border.dptLineWidth / 8.0;
    return QStringLiteral("%1pt %2pt %3pt").arg(width * line->inner).arg(width * line->distance).arg(width * line->outer);
}

QString borderOrvantaAttributes(const BRC &border)
{
    switch (border.brcType) {
    case 7: return QStringLiteral("dash-largegap");
    case 8: return QStringLiteral("dot-dash");
    case 9: return QStringLiteral("dot-dot-dash");
    case 10: return QStringLiteral("triple");
    case 20: return QStringLiteral("wave");
    case 21: return QStringLiteral("double-wave");
    case 23: return QStringLiteral("slash");
    }
    return QString();
}

QString timeText(quint32 stored)
{
    // From the lowest bit: minute, hour, day, month and year since 1900; the top three bits aren't
    // used. A stored 0 has month 0 and day 0, which is no date, and so gives an empty text.
    const auto bits = [stored](int first, int count) { return int(stored >> first & ((1u << count) - 1)); };
    const QDateTime time(QDate(1900 + bits(20, 9), bits(16, 4), bits(11, 5)), QTime(bits(6, 5), bits(0, 6)));
    return time.isValid() ? time.toString(Qt::ISODate) : QString();
}

const char *tabLeader(int tlc)
{
    constexpr const char *leaders[] = {"", ".", "-", "_", "_", ".", "", ""};
    // The mask keeps any number within the eight entries, negative ones too: -1 becomes 7.
    return leaders[tlc & 7];
}

QString noteNumber(int number, int nfc)
{
    constexpr int signsInTurn = 9;
    constexpr char16_t signs[] = {'*', 0x2020, 0x2021, 0xA7};
    // Each round of four signs adds one more: 5 gives (5 - 1) / 4 + 1 = 2 times the sign at index
    // 0. Zero and less go to numeral(), as the index would be negative.
    if (nfc == signsInTurn && number > 0)
        return QString((number - 1) / 4 + 1, QChar(signs[(number - 1) % 4]));
    return numeral(number, odfNumberFormat(nfc), LettersBehindZ::Repeat);
}

const char *footnotePosition(int fpc)
{
    return fpc == 0 ? "section" : (fpc == 2 ? "text" : "page");
}

const char *noteRestartScope(int rnc)
{
    return rnc == 0 ? "document" : (rnc == 1 ? "chapter" : "page");
}

const char *horizontalPosition(int dxaAbs)
{
    switch (dxaAbs) {
    case -4: return "center";
    case -8: return "right";
    case -12: return "inside";
    case -16: return "outside";
    }
    return "from-left";
}

const char *horizontalRelation(int pcHorz)
{
    constexpr const char *relations[] = {"paragraph", "page-content", "page"};
    return pcHorz >= 0 && pcHorz < int(std::size(relations)) ? relations[pcHorz] : "";
}

const char *verticalPosition(int dyaAbs)
{
    switch (dyaAbs) {
    case -4:
    case -16: // in line with the text
    case -20: return "top";
    case -8: return "middle";
    case -12: return "bottom";
    }
    return "from-top";
}

const char *verticalRelation(int pcVert)
{
    // Not in the order of horizontalRelation(): 0 is the page's text area here and the paragraph
    // there.
    constexpr const char *relations[] = {"page-content", "page", "paragraph"};
    return pcVert >= 0 && pcVert < int(std::size(relations)) ? relations[pcVert] : "";
}
}
