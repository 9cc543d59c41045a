// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <array>
#include <functional>
#include <QHash>
#include <vector>
#include "Bytes.h"

namespace WordBin
{
/**
 * Gathers the paragraphs of an older file to lists.
 *
 * There each of them only says how its own number or bullet looks.
 */
class OlderLists
{
public:
    using Decoder = std::function<QString(const QByteArray &text, int font)>;
    explicit OlderLists(const Decoder &decoded)
        : m_decoded(decoded)
    {
    }

    /// What puts the next paragraph of the text into its list: modifiers of Word 97. Kind 0 is a paragraph without a number.
    QByteArray next(quint8 kind, const Bytes &description);

    QByteArray table() const;
    /// They stand behind the table, outside its length.
    QByteArray levels() const;
    QByteArray overrides() const;

private:
    static constexpr int levelCount = 9;
    using List = std::array<QByteArray, levelCount>;

    int numberOf(quint8 kind, const Bytes &description);
    QByteArray level(const Bytes &description, quint8 kind) const;

    Decoder m_decoded;
    std::vector<List> m_lists;
    QHash<QByteArray, int> m_bullets; ///< Lists by the description of their bullet.
    int m_headings = 0; ///< The list of numbered headings.
    int m_numbers = 0; ///< The list that the last paragraph belongs to, 0 = none.
};
}
