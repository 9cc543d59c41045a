// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SymbolFonts.h"

#include <algorithm>
#include <iterator>

namespace
{
// The places from 20 and from A0 on; a blank where nothing else looks like it.
constexpr char16_t symbolLower[] = u" !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼ ";
// Ninety-six places, A0 to FF, so inSymbol() can index it by a place from A0 up without an upper
// check.
constexpr char16_t symbolUpper[] = u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪ 〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭ ";

// The two literals join into one string whose first character stands for place 20, so place 22
// gives ●. A blank added or dropped in it shifts each character behind it to a wrong place.
constexpr char16_t starbats[] = u" ☺●❍■□ ❑❒   ❖  ➢ ➔✓☒☑➲☛✍✎ ✔   ❏❐    ✢✣✤✥✳✴✵✶✷✸✹✗✘✙✚✛✜✫✬✭✮✯✰  ➊➋➌➍➎➏➐➑➒➓ ➀➁➂➃➄➅➆➇➈➉  ☎        ☞  € ‚ƒ„…†‡ ‰Š‹Œ Ž "
                                u" ‘’“”•–— ™š›œ žŸ ⇧⇨⇩⇦  §   « ☹     ⇥⇤→↓←↑  »        ▾▴▿▵   ✂✈✡✿❄◗❙  ❢♣♥♠↔↕➘➚➸ ¶ ¢¤¥ ₡₢₣₤₩₫₨ ";

// One place of a font and its look-alike. find() compares places one by one, so the tables need no
// order and may have gaps.
struct LookAlike {
    quint8 place;
    char16_t character;
};
// clang-format off
constexpr LookAlike wingdings[] = {
    {0x22, u'✂'}, {0x28, u'☎'}, {0x2A, u'✉'}, {0x3F, u'✍'}, {0x41, u'✌'}, {0x46, u'☞'}, {0x4A, u'☺'}, {0x4C, u'☹'},
    {0x6C, u'●'}, {0x6E, u'■'}, {0x6F, u'□'}, {0x71, u'❑'}, {0x72, u'❒'}, {0x73, u'⬧'}, {0x74, u'⧫'}, {0x75, u'◆'},
    {0x76, u'❖'}, {0x77, u'⬥'}, {0x9E, u'·'}, {0x9F, u'•'}, {0xA0, u'▪'}, {0xA1, u'○'}, {0xA7, u'▪'}, {0xA8, u'◻'},
    {0xAB, u'★'}, {0xD8, u'➢'}, {0xDC, u'➲'}, {0xDF, u'←'}, {0xE0, u'→'}, {0xE1, u'↑'}, {0xE2, u'↓'}, {0xE8, u'➔'},
    {0xEF, u'⇦'}, {0xF0, u'⇨'}, {0xFB, u'✗'}, {0xFC, u'✓'}, {0xFD, u'☒'}, {0xFE, u'☑'},
};

constexpr LookAlike wingdings2[] = {
    {0x4F, u'✗'}, {0x50, u'✓'}, {0x51, u'☒'}, {0x52, u'☑'}, {0x53, u'☒'}, {0x54, u'☒'}, {0x96, u'•'}, {0x97, u'●'}, {0x98, u'●'}, {0xA2, u'■'}, {0xA3, u'□'},
};

/// Unicode has a block laid out after the font of the dingbats; what it knew before stands elsewhere.
constexpr LookAlike dingbatsElsewhere[] = {
    {0x25, u'☎'}, {0x2A, u'☛'}, {0x2B, u'☞'}, {0x48, u'★'}, {0x6C, u'●'}, {0x6E, u'■'}, {0x73, u'▲'}, {0x74, u'▼'}, {0x75, u'◆'},
    {0x77, u'◗'}, {0xA8, u'♣'}, {0xA9, u'♦'}, {0xAA, u'♥'}, {0xAB, u'♠'}, {0xD5, u'→'}, {0xD6, u'↔'}, {0xD7, u'↕'},
};
// clang-format on

template<std::size_t size> QChar find(const LookAlike (&table)[size], int place)
{
    for (const LookAlike &known : table) {
        if (known.place == place)
            return QChar(known.character);
    }
    return {};
}

/// Older documents have their bullets from it, written with or without capitals.
bool isStarbats(const QString &fontName)
{
    return fontName.compare(QLatin1String("starbats"), Qt::CaseInsensitive) == 0;
}

QChar inSymbol(int place)
{
    // Place 61 is entry 65 of the lower table, α. Places below 20 and from 80 to 9F lie in neither
    // table and count as blank.
    const char16_t found = place >= 0xA0 ? symbolUpper[place - 0xA0] : place >= 0x20 && place < 0x80 ? symbolLower[place - 0x20]
                                                                                                     : u' ';
    // A blank turns into the null character, by which callers see that there is no look-alike. The
    // space at place 20 ends up so, too.
    return found == u' ' ? QChar() : QChar(found);
}

QChar inStarbats(int place)
{
    // The size includes the terminator; without the - 1 that would pass for one more place.
    const char16_t found = place >= 0x20 && place < 0x20 + int(std::size(starbats)) - 1 ? starbats[place - 0x20] : u' ';
    return found == u' ' ? QChar() : QChar(found);
}

QChar inDingbats(int place)
{
    // The table has to be asked first: place 48 is ★ there, while the sum below would make it
    // 2728.
    const QChar elsewhere = find(dingbatsElsewhere, place);
    if (!elsewhere.isNull())
        return elsewhere;
    // Place 21 gives 2701, and so on in step with the block.
    if (place > 0x20 && place < 0x7F)
        return QChar(0x2700 + place - 0x20);
    // These ten are the circled digits ① to ⑩, which Unicode keeps outside the block at 2700.
    if (place >= 0xAC && place <= 0xB5)
        return QChar(u'①' + place - 0xAC);
    // The upper half goes on in step: B6 gives 2776, which is ❶.
    return place > 0xA0 && place < 0xFF && place != 0xF0 ? QChar(0x2760 + place - 0xA0) : QChar();
}
}

QChar lookAlike(QChar character, const QString &fontName)
{
    constexpr ushort firstPlace = 0xF000, placeCount = 0x100;
    // Symbol characters come either as plain bytes or moved to F000 to F0FF, so FC and F0FC both
    // mean place FC, a ✓ in Wingdings. What lies between 100 and EFFF turns negative here and is
    // refused below, as is F100 and beyond.
    const int place = character.unicode() < placeCount ? character.unicode() : character.unicode() - firstPlace;
    if (place < 0 || place >= placeCount)
        return {};
    if (fontName == QLatin1String("Symbol"))
        return inSymbol(place);
    if (fontName == QLatin1String("Wingdings"))
        return find(wingdings, place);
    if (fontName == QLatin1String("Wingdings 2"))
        return find(wingdings2, place);
    if (fontName == QLatin1String("Monotype Sorts") || fontName == QLatin1String("ZapfDingbats"))
        return inDingbats(place);
    if (isStarbats(fontName))
        return inStarbats(place);
    return {};
}

bool replaceSigns(QString &text, const QString &fontName)
{
    // These have to be the names that lookAlike() knows. A font added there but not here would
    // leave its text untouched.
    constexpr const char *fonts[] = {"Symbol", "Wingdings", "Wingdings 2", "Monotype Sorts", "ZapfDingbats"};
    if (!isStarbats(fontName) && std::none_of(std::begin(fonts), std::end(fonts), [&](const char *font) { return fontName == QLatin1String(font); }))
        return false;
    bool isAnyReplaced = false, isAnyLeft = false;
    for (QChar &character : text) {
        const QChar known = lookAlike(character, fontName);
        isAnyReplaced |= !known.isNull();
        // Plain spaces and control characters look the same in other fonts, so they don't keep the
        // text bound to this one.
        isAnyLeft |= known.isNull() && character > QLatin1Char(' ');
        if (!known.isNull())
            character = known;
    }
    // False doesn't mean that the text is unchanged: where some characters are known and others
    // aren't, the known ones have been replaced already.
    return isAnyReplaced && !isAnyLeft;
}
