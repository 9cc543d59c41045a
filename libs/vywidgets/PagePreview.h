// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyPageLayout.h"

#include <QWidget>

/// A page in small, with its margins.
class PagePreview : public QWidget
{
public:
    PagePreview();

    void setPageLayout(const VyPageLayout &layout);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    VyPageLayout m_layout;
};
