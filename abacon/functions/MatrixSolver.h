// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Call.h"

namespace Orvanta::Abacon::Functions
{
/**
 * Turns a square matrix into the unit matrix and `right` into the solution of the equations
 * that both stand for. Returns the determinant; when it is 0 there is no solution.
 */
Number eliminate(Matrix &matrix, Matrix &right);
}
