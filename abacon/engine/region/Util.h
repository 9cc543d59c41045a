// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QFont>
#include <QPen>
#include <QString>

class QDomDocument;
class QDomElement;
class VyXmlElement;

namespace Orvanta::Abacon
{
/// Labels of cells, and the small codecs of the native XML format.
namespace Util
{
/// The column of the letters at the start of `label`; 0 when there are none.
ABACONODF_EXPORT int decodeColumnLabelText(const QString &label);
/// The row of a whole cell label such as "$C$12"; 0 for anything else.
ABACONODF_EXPORT int decodeRowLabelText(const QString &label);
ABACONODF_EXPORT QString encodeColumnLabelText(int column);
ABACONODF_EXPORT bool isCellReference(const QString &text, int start = 0);

/// `formula` as it reads after moving from the origin cell to the new one.
ABACONODF_EXPORT QString adjustFormulaReference(const QString &formula, int originRow, int originColumn, int newRow, int newColumn);
/// Whether a link leads into the workbook.
ABACONODF_EXPORT bool localReferenceAnchor(const QString &target);

ABACONODF_EXPORT QDomElement fontToXml(const QString &tag, const QFont &font, QDomDocument &doc);
ABACONODF_EXPORT QDomElement penToXml(const QString &tag, const QPen &pen, QDomDocument &doc);
ABACONODF_EXPORT QFont fontFromXml(const VyXmlElement &element);
ABACONODF_EXPORT QPen penFromXml(const VyXmlElement &element);
}

/// The texts of ODF.
namespace Odf
{
/// Borders: "2pt solid #ff0000".
ABACONODF_EXPORT QString encodePen(const QPen &pen);
ABACONODF_EXPORT QPen decodePen(const QString &text);
}
}
