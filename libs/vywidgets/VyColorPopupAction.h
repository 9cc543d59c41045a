// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyColor.h"
#include "vywidgets_export.h"

#include <QColor>
#include <QWidgetAction>

#include <memory>

class QMenu;

/// A button that keeps a colour and gives it anew with each click, and a popup to choose others.
class VYWIDGETS_EXPORT VyColorPopupAction : public QWidgetAction
{
    Q_OBJECT
public:
    explicit VyColorPopupAction(QObject *parent = nullptr);
    ~VyColorPopupAction() override;

    /// Invalid until somebody has chosen one.
    QColor currentColor() const { return m_color; }
    void setCurrentColor(const QColor &color);

Q_SIGNALS:
    /// With each choice of the user, also of the present colour.
    void colorChanged(const VyColor &color);

protected:
    QWidget *createWidget(QWidget *parent) override;

private:
    void choose(const QColor &color);
    void chooseOther();

    QColor m_color;
    const std::unique_ptr<QMenu> m_menu;
};
