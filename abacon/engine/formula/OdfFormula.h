// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QString>

class QRect;

namespace Orvanta::Abacon
{
class Localization;
}

namespace Orvanta::Abacon::Odf
{
/// Formulas of the engine ("=SUM(A1:B2)*1,5") as ODF writes them ("=SUM([.A1:.B2])*1.5"). What cannot be read stays as it is.
ABACONODF_EXPORT QString encodeFormula(const QString &expression, const Localization *locale = nullptr);
/// And back. `namespacePrefix` is what stood before the formula: takePrefix().
ABACONODF_EXPORT QString decodeFormula(const QString &expression, const Localization *locale = nullptr, const QString &namespacePrefix = QString());
/// A formula of the engine as it is written in another locale; what it means stays.
ABACONODF_EXPORT QString translatedFormula(const QString &expression, const Localization &from, const Localization &to);
/// A formula of a file once a sheet is called otherwise.
ABACONODF_EXPORT QString renamedSheet(const QString &formula, const QString &oldName, const QString &newName);
/// Takes what stands before a formula ("of:", "oooc:", "msoxl:") off it and returns it.
ABACONODF_EXPORT QString takePrefix(QString &formula);
/// False where the text of a file already shows that a formula reads nothing but cells, without being decoded.
bool mayBeVolatile(const QString &formula);

/// "$Sheet1.$B$3"
ABACONODF_EXPORT QString convertRefToBase(const QString &sheetName, const QRect &rect);
/// "$Sheet1.$A$1:.$C$4"
ABACONODF_EXPORT QString convertRefToRange(const QString &sheetName, const QRect &rect);
/// "Sheet1.A1:Sheet1.C4"
ABACONODF_EXPORT QString convertRangeToRef(const QString &sheetName, const QRect &rect);
}

namespace REVAZIV
{
/// A formula of an OOXML workbook in the syntax that Odf::decodeFormula reads.
ABACONODF_EXPORT QString convertFormula(const QString &expression);
}
