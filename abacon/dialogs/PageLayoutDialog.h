// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyPageLayoutDialog.h>

#include <memory>

namespace Orvanta::Abacon
{
class PrintSettings;
class Sheet;

/// Paper, margins and everything else about how a sheet is printed. What nobody touches stays as it is.
class ABACONCOMMON_EXPORT PageLayoutDialog : public VyPageLayoutDialog
{
    Q_OBJECT

public:
    PageLayoutDialog(QWidget *parent, Sheet *sheet);
    ~PageLayoutDialog() override;

public Q_SLOTS:
    void accept() override;

private:
    QWidget *createSheetPage();
    QWidget *createHeadingPage();
    void show(const PrintSettings &settings);
    /// The choices over what another sheet has of its own.
    PrintSettings chosenSettings(const Sheet *sheet) const;

    struct Private;
    const std::unique_ptr<Private> d;
};
}
