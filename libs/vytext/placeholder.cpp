// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCharacterStyle.h"
#include "VyParagraphStyle.h"
#include "VyStyleManager.h"
#include "VyTextDocument.h"
#include "VyTextLoader.h"
#include "VyTextRangeManager.h"
#include "VyTextSharedLoadingData.h"
#include "VyTextWriter.h"
