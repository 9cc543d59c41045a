// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QWidget>

class QDomElement;
class VyToolBase;

namespace Orvanta::Abacon
{
/// A panel with some of a tool's actions, in groups that stay together.
class ABACONCOMMON_EXPORT ActionOptionWidget : public QWidget
{
    Q_OBJECT

public:
    ActionOptionWidget(const VyToolBase *tool, const QDomElement &description, QWidget *parent = nullptr);

    /// The panels that a file of the application describes; none, and a warning, if it can't be read.
    static QList<QWidget *> panels(const VyToolBase *tool, const QString &fileName);
};
}
