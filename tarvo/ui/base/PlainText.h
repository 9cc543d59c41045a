// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <QString>

class QAbstractItemView;
class QEvent;
class QLabel;

namespace Mondrel
{
// What a plan says is shown as it stands. As markup it could have us read any file.

MONDRELUI_EXPORT QLabel *plainLabel(const QString &text = QString());
MONDRELUI_EXPORT QString plainToolTip(const QString &text);

/// Shows the tool tip of a cell that way, if the event asks for one and its text is one of the plan's.
MONDRELUI_EXPORT bool showPlainToolTip(QAbstractItemView &view, const QEvent &event);
}
