// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

namespace Orvanta::Abacon
{
/// Changes texts, not formulas, to small or capital letters.
class ABACONCOMMON_EXPORT CaseManipulator : public AbstractRegionCommand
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
    bool mainProcessing() override;

private:
    void changeAtOnce(const QVector<QRect> &parts);
    void changeEach(const QRect &cells);
    QString changed(const QString &text) const;

    CaseMode m_mode = ToUpper;
};
}
