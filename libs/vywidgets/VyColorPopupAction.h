// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyColor.h"
#include "vywidgets_export.h"

#include <QColor>
#include <QWidgetAction>

/// A button that keeps a colour and gives it anew with each click, and a popup to choose others.
class VYWIDGETS_EXPORT VyColorPopupAction : public QWidgetAction
{
    Q_OBJECT
public:
    explicit VyColorPopupAction(QObject *parent = nullptr);

    /// Invalid until somebody has chosen one.
    QColor currentColor() const { return m_color; }
    void setCurrentColor(const QColor &color);

Q_SIGNALS:
    /// With each choice of the user, also of the present colour.
    void colorChanged(const VyColor &color);

private:
    QColor m_color;
};
