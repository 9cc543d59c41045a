// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Localization.h>

#include <KPageDialog>

#include <array>

class QLabel;

namespace Orvanta::Abacon
{
class Selection;

/// Shows how the workbook writes numbers, dates and amounts of money, and can make it write them as the system does.
class ABACONCOMMON_EXPORT DocumentSettingsDialog : public KPageDialog
{
    Q_OBJECT
public:
    DocumentSettingsDialog(Selection *selection, QWidget *parent);

public Q_SLOTS:
    void slotApply();
    void updateDefaultSystemConfig();
    void accept() override;

private:
    void showSamples();

    Selection *const m_selection;
    Localization m_locale; // of the workbook once it is accepted
    bool m_isChanged = false;
    std::array<QLabel *, 6> m_samples;
};
}
