// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Document.h"
#include "Types.h"

/// What a document says about itself, in the form in which everybody may ask for it.
namespace WordBin
{
StyleSheet styleSheetOf(const Document &document);
Word97::DOP documentProperties(const Document &document);
Word97::FIB fileInformation(const WordFile &file);
AssociatedStrings associatedStringsOf(const WordFile &file);
FspaTable shapePlaces(const WordFile &file, Table table);
}
