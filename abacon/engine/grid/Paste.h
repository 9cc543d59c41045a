// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Orvanta::Abacon::Paste
{
/// What is taken over from the pasted cells.
enum Mode : int {
    Normal = 0,
    Text = 1,
    Format = 2,
    NoBorder = 3,
    Comment = 4,
    Result = 5,
    Filling = 6, ///< what a cell hands on to its neighbours
    Everything = Normal,
};

/// How a pasted value combines with the one the cell holds.
enum Operation : int {
    Overwrite = 0,
    Addition = 1,
    Multiplication = 2,
    Subtraction = 3,
    Division = 4,
};
}
