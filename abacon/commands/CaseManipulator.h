// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractDataManipulator.h"

namespace Orvanta::Abacon
{
/// Changes texts, not formulas, to small or capital letters.
class ABACONCOMMON_EXPORT CaseManipulator : public AbstractDataManipulator
{
public:
    enum CaseMode {
        ToUpper = 0,
        ToLower = 1,
        FirstLetterUpper = 2,
    };

    CaseManipulator();

    void setCaseMode(CaseMode mode) { m_mode = mode; }

protected:
    QRect affectedCells(const QRect &range) const override;
    Value newValue(Element *element, int column, int row, bool *parse, Format::Type *formatType) override;
    bool wantChange(Element *element, int column, int row) override;

private:
    CaseMode m_mode = ToUpper;
};
}
