// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OlderModifiers.h"

namespace WordBin
{
namespace
{
enum OldCode : quint8 {
    ChangedTabs = 23,
    PictureOrObject = 68,
    IsObject = 75,
    SizeAndPosition = 95,
    CellDefinitions = 190,
};
// Must differ from 0, which is a real size: modifier 83 has no operand at all.
constexpr qint8 variable = -1;

// One row of the table that leads from old codes to new ones. Rows without a newer code are needed
// as well, because their size lets the reader step over them to the next modifier.
struct OldModifier {
    quint8 code;
    qint8 size;
    quint16 newer; ///< 0 = none.
};
// clang-format off
constexpr OldModifier modifiers[] = {
    // Of paragraphs.
    {2, 2, 0x4600}, {3, variable, 0}, {4, 1, 0}, {5, 1, 0x2403}, {6, 1, 0}, {7, 1, 0x2405}, {8, 1, 0x2406}, {9, 1, 0x2407}, {10, 1, 0}, {11, 1, 0},
    {12, variable, 0}, {13, 1, 0}, {14, 1, 0}, {15, variable, 0xC60D}, {16, 2, 0x840E}, {17, 2, 0x840F}, {18, 2, 0x4610}, {19, 2, 0x8411},
    {20, 4, 0x6412}, {21, 2, 0xA413}, {22, 2, 0xA414}, {ChangedTabs, variable, 0xC615}, {24, 1, 0x2416}, {25, 1, 0x2417}, {26, 2, 0x8418},
    {27, 2, 0x8419}, {28, 2, 0x841A}, {29, 1, 0x261B}, {30, 2, 0}, {31, 2, 0}, {32, 2, 0}, {33, 2, 0}, {34, 2, 0}, {35, 2, 0}, {36, 2, 0}, {37, 1, 0},
    {38, 2, 0x6424}, {39, 2, 0x6425}, {40, 2, 0x6426}, {41, 2, 0x6427}, {42, 2, 0}, {43, 2, 0}, {44, 1, 0}, {45, 2, 0x442B}, {46, 2, 0x442C},
    {47, 2, 0x442D}, {48, 2, 0}, {49, 2, 0x842F}, {50, 1, 0}, {51, 1, 0}, {64, variable, 0},
    // Of characters.
    {65, 1, 0x0800}, {66, 1, 0x0801}, {67, 1, 0}, {PictureOrObject, variable, 0x6A03}, {69, 2, 0x4804}, {70, 4, 0x6805}, {71, 1, 0x0806}, {72, 2, 0},
    {73, 3, 0}, {74, variable, 0x6A09}, {IsObject, 1, 0x080A}, {77, variable, 0}, {79, variable, 0}, {80, 2, 0x4A30}, {81, variable, 0}, {82, variable, 0},
    {83, 0, 0x2A33}, {85, 1, 0x0835}, {86, 1, 0x0836}, {87, 1, 0x0837}, {88, 1, 0x0838}, {89, 1, 0x0839}, {90, 1, 0x083A}, {91, 1, 0x083B},
    {92, 1, 0x083C}, {93, 2, 0x4A4F}, {94, 1, 0x2A3E}, {SizeAndPosition, 3, 0x4A43}, {96, 2, 0x8840}, {97, 2, 0x486D}, {98, 1, 0x2A42}, {99, 2, 0x4A43},
    {100, 1, 0}, {101, 2, 0x4845}, {102, 1, 0}, {103, variable, 0}, {104, 1, 0x2A48}, {105, variable, 0}, {106, variable, 0}, {107, 2, 0},
    {108, variable, 0}, {109, 2, 0}, {110, 2, 0}, {111, 2, 0}, {112, 2, 0}, {113, variable, 0}, {115, variable, 0}, {116, variable, 0}, {117, 1, 0x0855},
    {118, 1, 0}, {119, 1, 0}, {120, variable, 0}, {121, 2, 0}, {122, 2, 0}, {123, 2, 0}, {124, 2, 0},
    // Of sections.
    {131, 1, 0}, {132, 1, 0}, {133, variable, 0}, {136, 3, 0xF203}, {137, 3, 0xF204}, {138, 1, 0x3005}, {139, 1, 0}, {140, 2, 0}, {141, 2, 0},
    {142, 1, 0x3009}, {143, 1, 0x300A}, {144, 2, 0x500B}, {145, 2, 0x900C}, {146, 1, 0}, {147, 1, 0x300E}, {148, 2, 0}, {149, 2, 0}, {150, 1, 0x3011},
    {151, 1, 0}, {152, 1, 0}, {153, 1, 0}, {154, 2, 0x5015}, {155, 2, 0}, {156, 2, 0xB017}, {157, 2, 0xB018}, {158, 1, 0x3019}, {159, 1, 0}, {160, 2, 0},
    {161, 2, 0x501C}, {162, 1, 0x301D}, {164, 2, 0xB01F}, {165, 2, 0xB020}, {166, 2, 0xB021}, {167, 2, 0xB022}, {168, 2, 0x9023}, {169, 2, 0x9024},
    {170, 2, 0}, {171, 2, 0},
    // Of table rows.
    {182, 2, 0x5400}, {183, 2, 0x9601}, {184, 2, 0x9602}, {185, 1, 0x3403}, {186, 1, 0x3404}, {187, 12, 0xD605}, {188, variable, 0}, {189, 2, 0x9407},
    {CellDefinitions, variable, 0xD608}, {191, variable, 0xD609}, {192, 4, 0}, {193, 5, 0xD620}, {194, 4, 0x7621}, {195, 2, 0x5622}, {196, 4, 0x7623},
    {197, 2, 0x5624}, {198, 2, 0x5625}, {199, 5, 0}, {200, 4, 0},
};
// clang-format on

/// Takes the old lists apart. What follows an unknown modifier can't be told from its operand.
class OlderModifierReader
{
public:
    explicit OlderModifierReader(const Bytes &list)
        : m_list(list)
    {
    }

    // Returns the row of the next modifier and keeps its operand for `operand`, or null at the end
    // of the list, at an unknown code or at an operand that is cut short. Each success moves on by
    // at least the code, so loops over it end.
    const OldModifier *next()
    {
        const quint8 code = m_list.u8(m_at);
        const auto known = std::find_if(std::begin(modifiers), std::end(modifiers), [=](const OldModifier &modifier) { return modifier.code == code; });
        if (m_at >= m_list.size() || known == std::end(modifiers))
            return nullptr;
        ++m_at;
        int size = known->size;
        // This length takes two bytes and is one more than the operand: 364 stands for 363 bytes.
        // A stored 0 would give -1 and is raised to 0.
        if (code == CellDefinitions) {
            size = std::max(m_list.u16(m_at) - 1, 0);
            m_at += 2;
        } else if (size == variable) {
            size = m_list.u8(m_at++);
            // 255 says that the length did not fit in its byte, so it is worked out from the two
            // counts inside: 40 entries of four bytes and 35 of three make 2 + 160 + 105 = 267.
            // The second count stands behind the entries of the first.
            if (code == ChangedTabs && size == 255)
                size = 2 + 4 * m_list.u8(m_at) + 3 * m_list.u8(m_at + 1 + 4 * m_list.u8(m_at));
        }
        if (m_at + size > m_list.size())
            return nullptr;
        m_operand = m_list.mid(m_at, size);
        m_at += size;
        return known;
    }
    const Bytes &operand() const { return m_operand; }

private:
    Bytes m_list, m_operand;
    int m_at = 0;
};

/// Width, kind, colour and distance are packed in 16 bits there.
QByteArray newerBorder(quint16 border)
{
    constexpr int dottedWidth = 6, hairWidth = 7, eighthsPerStep = 6;
    constexpr char dotted = 6, hairline = 5;
    // Widths up to 5 are steps of six eighths of a point, while 6 and 7 stand for a dotted line
    // and a hairline and override the stored kind. The value 0x219A has width 2, kind 3, colour 6
    // and distance 4, which gives the bytes 0C 03 06 04.
    const int width = border & 7;
    QByteArray newer(4, 0);
    newer[0] = char(eighthsPerStep * (width >= dottedWidth ? 1 : width));
    newer[1] = width == dottedWidth ? dotted : width == hairWidth ? hairline
                                                                  : char(border >> 3 & 3);
    newer[2] = char(border >> 6 & 0x1F);
    newer[3] = char(border >> 11);
    return newer;
}

QByteArray newerCells(const Bytes &operand)
{
    constexpr int cellSize = 10;
    // A row of n cells has n + 1 edges of two bytes behind the count. They are copied unchanged;
    // for 30 cells they end at 1 + 2 * 31 = 63.
    const int edgesEnd = 1 + 2 * (operand.u8(0) + 1);
    QByteArray newer = QByteArray(operand.mid(0, edgesEnd).bytes());
    // Each cell grows from 10 bytes to 20: the flags from two to four, of which the two lowest
    // bits are kept, and four borders from two to four each. An incomplete cell at the end is
    // dropped.
    for (int at = edgesEnd; at + cellSize <= operand.size(); at += cellSize)
        newer += storedNumber(operand.u16(at) & 3, 4) + newerBorders(operand.mid(at + 2, cellSize - 2));
    return newer;
}

void addModifier(QByteArray &list, quint16 code, const QByteArray &operand)
{
    constexpr quint16 cellDefinitions = 0xD608;
    constexpr int variableSize = 0, sizes[] = {1, 1, 2, 4, 2, 2, variableSize, 3};
    list += storedNumber(code, 2);
    // The three highest bits of a newer code tell the size of its operand: 0x4A43 >> 13 = 2 stands
    // for two bytes, 0xC615 >> 13 = 6 for a variable size. Fixed operands are filled up or cut to
    // fit, so modifier 83, which had none, gets one zero byte.
    if (const int size = sizes[code >> 13])
        list += operand.leftJustified(size, '\0', true);
    else if (code == cellDefinitions)
        list += storedNumber(quint32(operand.size() + 1), 2) + operand;
    else
        list += char(operand.size()) + operand;
}
}

QByteArray newerBorders(const Bytes &borders)
{
    QByteArray newer;
    // Turns every two bytes into four, so a single border gives 4 bytes and the six of a table row
    // give 24. An odd byte at the end is left out.
    for (int at = 0; at + 2 <= borders.size(); at += 2)
        newer += newerBorder(borders.u16(at));
    return newer;
}

QByteArray storedNumber(quint32 value, int size)
{
    QByteArray bytes(size, 0);
    // The low byte comes first, and a value too large for `size` loses its high bytes. The loop
    // stops at four because shifting 32 bits by 32 or more is undefined; further bytes stay 0.
    for (int i = 0; i < std::min(size, 4); ++i)
        bytes[i] = char(value >> 8 * i);
    return bytes;
}

QByteArray storedText(const QString &text)
{
    // The length goes in front, counted in UTF-16 units, so a character 0, which stands for a
    // number in the patterns of lists, does not end the text.
    QByteArray stored = storedNumber(quint32(text.size()), 2);
    for (const QChar character : text)
        stored += storedNumber(character.unicode(), 2);
    return stored;
}

Bytes findOlderModifier(const Bytes &list, quint8 code)
{
    Bytes found;
    OlderModifierReader reader(list);
    // Reads to the end instead of stopping at the first match, because a later modifier overrules
    // an earlier one. Without a match the result is empty.
    while (const OldModifier *modifier = reader.next()) {
        if (modifier->code == code)
            found = reader.operand();
    }
    return found;
}

QByteArray newerModifiers(const Bytes &list, const std::function<quint32(quint32)> &newPlace)
{
    constexpr quint8 unchangedPosition = 128;
    constexpr quint16 size = 0x4A43, position = 0x4845, symbolPlaces = 0xF000;
    // Looked up in the whole list beforehand, since this modifier may also stand behind the one
    // whose operand it explains.
    const bool isObject = findOlderModifier(list, IsObject).u8(0);

    QByteArray newer;
    OlderModifierReader reader(list);
    while (const OldModifier *modifier = reader.next()) {
        const Bytes &operand = reader.operand();
        switch (modifier->newer) {
        // Without a counterpart the modifier is left out. That includes the numbering in 12 and
        // 13, which `findOlderModifier` can still fetch from the old list.
        case 0:
            break;
        case size:
            // Two old codes lead to this newer one. Code 99 holds just a size, while 95 packs size
            // and position and may become two modifiers, one or none.
            if (modifier->code != SizeAndPosition) {
                addModifier(newer, size, operand.bytes());
                break;
            }
            // Size 0 and position 128 mean no change and write nothing. The position is a signed
            // byte and has to be extended: FC is -4 and becomes FC FF.
            if (operand.u8(0) > 0)
                addModifier(newer, size, storedNumber(operand.u8(0), 2));
            if (operand.u8(2) != unchangedPosition)
                addModifier(newer, position, storedNumber(quint32(qint8(operand.u8(2))), 2));
            break;
        case 0x6424:
        case 0x6425:
        case 0x6426:
        case 0x6427:
        case 0xD605:
            addModifier(newer, modifier->newer, newerBorders(operand));
            break;
        case 0x6A03: // objects are known by a number
            // A picture's operand is a place in the file, which `newPlace` translates; the number
            // of an object is kept. With 0 the modifier is dropped.
            if (operand.u32(0) > 0)
                addModifier(newer, modifier->newer, storedNumber(isObject ? operand.u32(0) : newPlace(operand.u32(0)), 4));
            break;
        case 0x6A09:
            // The sign had one byte and moves to the private range from F000 on: font 1 with sign
            // 61 becomes the bytes 01 00 61 F0.
            addModifier(newer, modifier->newer, storedNumber(operand.u16(0), 2) + storedNumber(operand.u8(2) | symbolPlaces, 2));
            break;
        case 0xD608:
            addModifier(newer, modifier->newer, newerCells(operand));
            break;
        case 0xD620:
            // The first three bytes stay as they are and only the border behind them is widened,
            // which makes 7 bytes out of 5.
            addModifier(newer, modifier->newer, operand.mid(0, 3).bytes() + newerBorder(operand.u16(3)));
            break;
        default:
            addModifier(newer, modifier->newer, operand.bytes());
        }
    }
    return newer;
}
}
