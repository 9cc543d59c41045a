// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QLocale>

/// What the words and numbers of OOXML and XLS files mean.
namespace REVAZIV::Utils
{
/// The locale of a Windows language id (0x407 is de_DE); the C locale for ids that nobody uses.
QLocale localeForLangId(quint32 lcid);

/// The colour a workbook without a palette of its own has at `index`, from 8 on.
QColor defaultIndexedColor(int index);
}
