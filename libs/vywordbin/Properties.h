// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Modifiers.h"
#include "Word97.h"

/// Properties while lists of modifiers are laid over them, with what only the parser itself needs.
namespace WordBin
{
struct CharacterState : Word97::CHP {
    bool hasPicture = false;
    quint32 pictureOffset = 0; ///< In the data stream.
    bool fData = false;
    bool fOle2 = false;
    quint16 symbolFont = 0;
    quint16 symbol = 0; ///< 0 = none.
    quint16 pictureBullet = 0;
    bool hasPictureBullet = false;
};

struct ParagraphState : Word97::PAP {
    int depth = -1; ///< Of tables around the paragraph; -1 = not said.
    bool fRowEnd = false;
    bool fInnerCellEnd = false;
    bool fInnerRowEnd = false;
    bool physicalAlignment = false;
    bool fContextualSpacing = false; ///< No space between it and neighbours of its own style.
    bool keepsOwnIndents = false; ///< The list's indents don't count.

    int tableDepth() const { return depth >= 0 ? depth : fInTable; }
};

struct SectionState : Word97::SEP {
    quint8 fpc = 1;
    quint8 rncFtn = 0;
    quint16 nFtn = 1;
    quint16 nfcFtnRef = 0;
    quint16 nEdn = 1;
    quint16 nfcEdnRef = 2;
};

class ListTable;

/// How the switches of a list are meant.
enum class Switches {
    AsTheyAre, ///< On or off, or relative to the style.
    Toggling, ///< "On" turns the paragraph style's switch over: bold in bold stands out as plain.
};

/// `style` is what the text looks like without them.
void applyCharacterModifiers(CharacterState &state, const Bytes &list, const CharacterState &style,
                             Switches switches = Switches::AsTheyAre);
/// `data` is the data stream, where very long lists stand.
void applyParagraphModifiers(ParagraphState &state, const Bytes &list, const Bytes &data, const ListTable &lists);
/// What can only be said when all modifiers are known.
void finishParagraph(ParagraphState &state, bool doSpacesAddUp);
void applySectionModifiers(SectionState &state, const Bytes &list);

struct RowPlace {
    bool first = false; ///< In its table.
    bool last = false;
    int cellCount = 0; ///< In the text.
    int textWidth = 0;
};
/// The row whose properties stand in the list of its end mark.
Word97::TAP rowProperties(const Bytes &list, const Bytes &data, const RowPlace &place);
}
