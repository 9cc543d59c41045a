// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QString>

class VyShapeLoadingContext;
class VyShapeSavingContext;
class VyStyleStack;
class VyXmlElement;
class VyXmlNode;
class VyXmlWriter;

/**
 * How a sheet is hidden, laid out on paper and backed by a picture, as ODF has it:
 * the table's style names a master page with header and footer, that one a page layout.
 */
namespace Orvanta::Abacon
{
class Sheet;

namespace SheetPageStyle
{
void load(Sheet *sheet, const VyXmlElement &tableStyle, VyShapeLoadingContext &context);
/// The name of the table's style.
/// `withPage`: also what the sheet is printed on, which a table in a drawing has not.
QString save(const Sheet *sheet, VyShapeSavingContext &context, bool withPage = true);

/// The text of the paragraphs in a header, footer or message, with "<page>" and the like for fields.
QString getPart(const VyXmlNode &part);
/// Writes such a text into a paragraph.
ABACONODF_EXPORT void convertPart(const Sheet *sheet, const QString &part, VyXmlWriter &writer);
}
}
