// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <vector>
#include "WordFile.h"

namespace WordBin
{
class Plc;

/**
 * The text of all parts, put together from the pieces in which the file keeps it.
 *
 * Properties belong to places in the file, so every character can be traced back to its own.
 */
class PieceTable
{
public:
    explicit PieceTable(const WordFile &file);

    const QString &text() const { return m_text; }

    struct Place {
        quint32 offset; ///< In the text stream.
        quint32 pieceEnd; ///< The first character that lies in another piece.
        quint8 characterSize;
        Bytes modifiers; ///< Laid over all other properties of the piece's text.
    };
    Place place(quint32 cp) const;

private:
    struct Piece {
        quint32 cp, offset;
        quint16 modifier;
        bool narrow;
    };
    void readPieces(const WordFile &file, const Plc &pieces);
    void readWhole(const WordFile &file);
    void append(const Bytes &stream, const Piece &piece, quint32 length);
    Bytes modifiersOf(const Piece &piece) const;

    QString m_text;
    std::vector<Piece> m_pieces;
    std::vector<Bytes> m_modifierLists;
    QByteArray m_shortModifiers; ///< Each piece's short modifier as a list of its own.
};
}
