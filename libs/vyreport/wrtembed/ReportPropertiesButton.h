// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QCheckBox>

/// The corner between the rulers: shows whether the report itself is what is being edited, and selects it.
class ReportPropertiesButton : public QCheckBox
{
    Q_OBJECT
public:
    explicit ReportPropertiesButton(QWidget *parent);

protected:
    void paintEvent(QPaintEvent *event) override;
};
