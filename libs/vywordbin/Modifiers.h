// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Bytes.h"

namespace WordBin
{
/// One change of a property: which, and to what.
struct Modifier {
    quint16 code = 0;
    Bytes operand;
};

/// Takes a property list apart; a cut last modifier is left out.
class ModifierReader
{
public:
    explicit ModifierReader(const Bytes &list)
        : m_list(list)
    {
    }
    bool next(Modifier &modifier);

private:
    Bytes m_list;
    int m_at = 0;
};

/// The operand of the last modifier with this code, empty without one.
Bytes findModifier(const Bytes &list, quint16 code);

/// The part of a property list that is too long for its place: a modifier with this code says where in the data stream it stands.
Bytes listElsewhere(const Bytes &list, quint16 code, const Bytes &data);

/// What a modifier does to the properties in `State`.
template<class State>
struct Effect {
    quint16 code;
    void (*apply)(State &, const Bytes &operand);
};

/// Applies the modifier as the table of effects says; false when it isn't in there.
template<class State, std::size_t size>
bool applyEffect(const Effect<State> (&effects)[size], State &state, const Modifier &modifier)
{
    for (const Effect<State> &effect : effects) {
        if (effect.code == modifier.code) {
            effect.apply(state, modifier.operand);
            return true;
        }
    }
    return false;
}
}
