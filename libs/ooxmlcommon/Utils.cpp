// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Utils.h"

#include "Units.h"

#include <algorithm>
#include <cmath>
#include <QHash>
#include <VyCharacterStyle.h>
#include <VyGenStyles.h>

namespace REVAZIV::Utils
{
namespace
{
// Translates the words and numbers of OOXML attributes into values for ODF: lengths, percentages,
// placeholder classes, languages, line markers and underlines. The length converters all end in
// `length`, which divides by the number of source units per target unit, and they return an empty
// string for text that is no finite number. The word converters look through small tables and have
// a fixed answer for words they don't find. Functions with an `ok` argument return 0 when they
// clear it.
QString length(const QString &text, double perUnit, const char *unit)
{
    bool ok = false;
    const double value = text.toDouble(&ok);
    if (!ok || !std::isfinite(value))
        return QString();
    // The fixed format always writes a decimal point, so cutting zeros can't eat into whole
    // numbers: "100.0000" shrinks to "100." and then to "100".
    QString number = QString::number(value / perUnit, 'f', 4);
    while (number.endsWith('0'))
        number.chop(1);
    if (number.endsWith('.'))
        number.chop(1);
    // A tiny negative length rounds to "-0.0000" and would otherwise come out as "-0".
    return (number == "-0" ? QStringLiteral("0") : number) + QLatin1String(unit);
}
}

void splitPathAndFile(const QString &whole, QString *path, QString *file)
{
    // Without a slash the index is -1, so `left` gets 0 and `mid` starts at 0: the whole text is
    // the file name.
    const int slash = whole.lastIndexOf('/');
    *path = whole.left(qMax(0, slash));
    *file = whole.mid(slash + 1);
}

bool convertBooleanAttr(const QString &value, bool defaultValue)
{
    if (value.isEmpty())
        return defaultValue;
    // The default stands in for an empty value only; an unknown word is false even when the
    // default is true.
    return value == "1" || value == "true" || value == "on" || value == "t";
}

QString EMU_to_ODF(const QString &emu)
{
    return length(emu, emuPerCm, "cm");
}

QString TWIP_to_ODF(const QString &twips)
{
    // A twip is a twentieth of a point, so "240" becomes "12pt".
    return length(twips, 20, "pt");
}

QString ST_TwipsMeasure_to_cm(const QString &twips)
{
    // An inch has 1440 twips and 2.54 cm, so "720" becomes "1.27cm".
    return length(twips, 1440 / 2.54, "cm");
}

QString ST_EighthPointMeasure_to_ODF(const QString &eighths)
{
    return length(eighths, 8, "pt");
}

qreal ST_Percentage_to_double(const QString &value, bool &ok)
{
    const qreal thousandths = value.toDouble(&ok);
    // Infinity and NaN parse as numbers but are reported as failures.
    ok = ok && std::isfinite(thousandths);
    return ok ? thousandths / 100000 : 0;
}

qreal ST_Percentage_withOoxmlcommonFix_to_double(const QString &value, bool &ok)
{
    // The percent sign decides the scale: "75%" is divided by 100 and "75000" by 100000, and both
    // give 0.75.
    if (!value.endsWith('%'))
        return ST_Percentage_to_double(value, ok);
    const qreal percent = value.leftRef(value.size() - 1).toDouble(&ok);
    return ok ? percent / 100 : 0;
}

QString ST_PlaceholderType_to_ODF(const QString &type)
{
    // An empty type stays empty, while a type missing from this table becomes "object".
    static const QHash<QString, QString> classes{
        // clang-format off
        {"title", "title"},     {"ctrTitle", "title"}, {"subTitle", "subtitle"},  {"body", "outline"}, {"dt", "date-time"},
        {"ftr", "footer"},      {"hdr", "header"},     {"sldNum", "page-number"}, {"sldImg", "page"},  {"pic", "graphic"},
        {"clipArt", "graphic"}, {"chart", "chart"},    {"tbl", "table"}};
    // clang-format on
    return type.isEmpty() ? QString() : classes.value(type, QStringLiteral("object"));
}

// Accepts a Windows language id of four hex digits, such as "0407", or a tag such as "de-DE". On
// failure it returns false and leaves both outputs untouched.
bool ST_Lang_to_languageAndCountry(const QString &value, QString &language, QString &country)
{
    bool isId = false;
    const quint32 id = value.toUInt(&isId, 16);
    // The length test matters because "de" is also a valid hex number. `split` returns at least
    // one part, so `parts[0]` exists even for empty text.
    const QStringList parts = isId && value.size() == 4 ? localeForLangId(id).name().split('_') : value.split('-');
    const auto isLetter = [](QChar c) { return c.isLetter() && c.unicode() < 0x80; };
    constexpr int longestCode = 8;
    // "C" is the name of the locale for unknown ids and so counts as no language.
    if (parts[0].isEmpty() || parts[0] == "C" || parts[0].size() > longestCode || !std::all_of(parts[0].begin(), parts[0].end(), isLetter))
        return false;
    language = parts[0];
    // "sr-Latn-RS": what stands between is the script.
    country = parts.size() > 1 ? parts.last().section('_', 0, 0) : QString(); // "ES_tradnl" is a way to sort
    return true;
}

void rotateString(qreal rot, qreal width, qreal height, qreal &angle, qreal &xDiff, qreal &yDiff)
{
    // The shape turns about its corner, and the differences bring its middle back. With 90
    // degrees, width 4 and height 2, the middle (2, 1) lands on (-1, 2), and the differences 3 and
    // -1 return it to (2, 1).
    const qreal turn = rot / degree * M_PI / 180;
    angle = -turn;
    xDiff = (width - width * std::cos(turn) + height * std::sin(turn)) / 2;
    yDiff = (height - width * std::sin(turn) - height * std::cos(turn)) / 2;
}

QString defineMarkerStyle(VyGenStyles &styles, const QString &type)
{
    struct Marker {
        const char *type, *viewBox, *path;
    };
    constexpr Marker markers[] = {
        {"triangle", "0 0 20 30", "m10 0-10 30h20z"},
        {"stealth", "0 0 1131 1580", "m1013 1491 118 89-567-1580-564 1580 114-85 136-68 148-46 161-17 161 13 153 46z"},
        {"diamond", "0 0 1131 1131", "m0 564 564 567 567-567-567-564z"},
        {"oval", "0 0 1131 1131",
         "m462 1118-102-29-102-51-93-72-72-93-51-102-29-102-13-105 13-102 29-106 51-102 72-89 93-72 102-50 102-34 106-9 101 9 106 34 98 50 93 72 72 89 51 102 29 106 13 102-13 105-29 102-51 102-72 93-93 72-98 51-106 29-101 13z"},
        // Readers end the line behind the head, so it brings a piece of the line along.
        {"arrow", "0 0 300 300", "m150 0 150 270-60 30-40-71v71h-100v-71l-40 71-60-30z"},
    };
    // The style is created only for a word in the table; any other word returns an empty name and
    // adds nothing to `styles`.
    for (const Marker &marker : markers) {
        if (type != QLatin1String(marker.type))
            continue;
        VyGenStyle style(VyGenStyle::MarkerStyle);
        style.addAttribute("svg:viewBox", marker.viewBox);
        style.addAttribute("svg:d", marker.path);
        return styles.insert(style, QLatin1String("msArrow_") + type, VyGenStyles::KeepName);
    }
    return QString();
}

qreal defineMarkerWidth(const QString &word, qreal lineWidth)
{
    // Lines thinner than 2 count as 2, so that the head stays visible: a width of 0.5 with a
    // medium head gives 6.
    return qMax(lineWidth, 2.0) * (word == "sm" ? 2 : (word == "lg" ? 5 : 3));
}

void setupUnderLineStyle(const QString &word, VyCharacterStyle *style)
{
    using Style = VyCharacterStyle;
    struct Underline {
        const char *word;
        Style::LineStyle line;
        bool heavy = false, doubled = false, wordsOnly = false;
    };
    // Line pattern and doubling are separate settings, so "wavyDbl" is a wave with the double
    // type. Several words are spellings of the same underline.
    static constexpr Underline underlines[] = {
        {"sng", Style::SolidLine},
        {"single", Style::SolidLine},
        {"words", Style::SolidLine, false, false, true},
        {"dbl", Style::SolidLine, false, true},
        {"double", Style::SolidLine, false, true},
        {"heavy", Style::SolidLine, true},
        {"thick", Style::SolidLine, true},
        {"dotted", Style::DottedLine},
        {"dottedHeavy", Style::DottedLine, true},
        {"dash", Style::DashLine},
        {"dashHeavy", Style::DashLine, true},
        {"dashedHeavy", Style::DashLine, true},
        {"dashLong", Style::LongDashLine},
        {"dashLongHeavy", Style::LongDashLine, true},
        {"dotDash", Style::DotDashLine},
        {"dotDashHeavy", Style::DotDashLine, true},
        {"dashDotHeavy", Style::DotDashLine, true},
        {"dotDotDash", Style::DotDotDashLine},
        {"dotDotDashHeavy", Style::DotDotDashLine, true},
        {"dashDotDotHeavy", Style::DotDotDashLine, true},
        {"wavy", Style::WaveLine},
        {"wave", Style::WaveLine},
        {"wavyHeavy", Style::WaveLine, true},
        {"wavyDbl", Style::WaveLine, false, true},
        {"wavyDouble", Style::WaveLine, false, true},
    };
    for (const Underline &underline : underlines) {
        if (word != QLatin1String(underline.word))
            continue;
        style->setUnderlineType(underline.doubled ? Style::DoubleLine : Style::SingleLine);
        style->setUnderlineStyle(underline.line);
        if (underline.heavy)
            style->setUnderlineWidth(Style::BoldWeight);
        if (underline.wordsOnly)
            style->setUnderlineMode(Style::SkipWhiteSpaceLine);
        return;
    }
    // Unknown and empty words end here too, and switch off any underline the style had before.
    style->setUnderlineType(Style::NoLineType);
    style->setUnderlineStyle(Style::NoLineStyle);
}
}
