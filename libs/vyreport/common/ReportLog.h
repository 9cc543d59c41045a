// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QLoggingCategory>

/// What is strange in a definition, "orvanta.report".
Q_DECLARE_LOGGING_CATEGORY(reportLog)
