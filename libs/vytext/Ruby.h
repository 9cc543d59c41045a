// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QTextFormat>

/// How the characters of a run are pronounced, as Japanese texts have it in small letters above them.
constexpr int rubyTextProperty = QTextFormat::UserProperty + 0x300;
