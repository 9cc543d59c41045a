// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <KDialog>

namespace Orvanta::Abacon
{
class Selection;

/// A dialog whose Ok button only emits okClicked(): the handler decides whether it closes.
class ABACONCOMMON_EXPORT Dialog : public KDialog
{
    Q_OBJECT
public:
    explicit Dialog(QWidget *parent);

    // KDialog takes them only once events are handled.
    void setMainWidget(QWidget *page);
    void setDetailsWidget(QWidget *details);
    void setVisible(bool on) override;
    /// Names the program as well, as the titles of all other windows do.
    void setCaption(const QString &caption) override;

protected:
    void slotButtonClicked(int button) override;
};
}
