// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QLocale>

class VyCharacterStyle;
class VyGenStyles;

/// What the words and numbers of OOXML and XLS files mean.
namespace REVAZIV::Utils
{
/// At the last "/"; without one the path is empty.
void splitPathAndFile(const QString &whole, QString *path, QString *file);
bool convertBooleanAttr(const QString &value, bool defaultValue = false);

// Lengths with their unit, empty when the text is no number.
QString EMU_to_ODF(const QString &emu);
QString TWIP_to_ODF(const QString &twips);
QString ST_TwipsMeasure_to_cm(const QString &twips);
QString ST_EighthPointMeasure_to_ODF(const QString &eighths);

qreal ST_Percentage_to_double(const QString &value, bool &ok); ///< 75000 is 0.75.
qreal ST_Percentage_withOoxmlcommonFix_to_double(const QString &value, bool &ok); ///< Also "75%".
QString ST_PlaceholderType_to_ODF(const QString &type);
bool ST_Lang_to_languageAndCountry(const QString &value, QString &language, QString &country);

/// How far a shape has to be moved after `rot` (60000ths of a degree) so that it turns about its middle.
void rotateString(qreal rot, qreal width, qreal height, qreal &angle, qreal &xDiff, qreal &yDiff);

/// The locale of a Windows language id (0x407 is de_DE); the C locale for ids that nobody uses.
QLocale localeForLangId(quint32 lcid);

// Colours; one that is invalid stays so.
struct DoubleModifier {
    double value = 0;
    bool valid = false;
};
QColor ST_HighlightColor_to_QColor(const QString &name);
/// The colour a workbook without a palette of its own has at `index`, from 8 on.
QColor defaultIndexedColor(int index);
QColor colorForLuminance(const QColor &color, const DoubleModifier &mod, const DoubleModifier &off);
void modifyColor(QColor &color, qreal tint, qreal shade, qreal satMod); ///< Shares of one; 0 changes nothing.

// Lines
QString defineMarkerStyle(VyGenStyles &styles, const QString &type);
qreal defineMarkerWidth(const QString &word, qreal lineWidth);
/// Takes the words of drawings and of text documents.
void setupUnderLineStyle(const QString &word, VyCharacterStyle *style);
}
