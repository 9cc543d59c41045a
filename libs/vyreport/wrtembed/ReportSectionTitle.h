// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QLabel>

/// The bar above a section; the active one stands out.
class ReportSectionTitle : public QLabel
{
    Q_OBJECT
public:
    explicit ReportSectionTitle(QWidget *parent);

    void setActive(bool active);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    bool m_isActive = false;
};
