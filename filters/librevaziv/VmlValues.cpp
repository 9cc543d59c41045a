// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VmlValues.h"

#include "Units.h"

#include <QStringList>

namespace REVAZIV::Vml
{
QString withLeadingZero(const QString &number)
{
    return number.startsWith('.') ? '0' + number : number;
}

QString lineWidth(const QString &width)
{
    bool isNumber = false;
    const double emu = width.toDouble(&isNumber);
    return isNumber ? QString::number(emu / emuPerPoint) + "pt" : withLeadingZero(width);
}

QString inPoints(double value)
{
    return QString::number(value, 'g', 6) + "pt";
}

double points(const QString &length)
{
    struct Unit {
        const char *name;
        double points;
    };
    // Every name here has two letters, which is why two characters are cut off below. "2.54cm"
    // gives 2.54 * 72 / 2.54 = 72, and a text without a unit counts as points.
    constexpr Unit units[] = {{"pt", 1}, {"in", 72}, {"cm", 72 / 2.54}, {"mm", 7.2 / 2.54}, {"px", 1}, {"pc", 12}};
    const QString text = length.trimmed();
    for (const Unit &unit : units) {
        if (text.endsWith(QLatin1String(unit.name)))
            return text.leftRef(text.size() - 2).toDouble() * unit.points;
    }
    return text.toDouble();
}

bool isLength(const QString &length)
{
    return !length.isEmpty() && length != "auto" && !length.endsWith('%');
}

double percentOf(const QString &fraction)
{
    return fraction.endsWith('f') ? fraction.leftRef(fraction.size() - 1).toDouble() * 100 / 65536 : fraction.toDouble() * 100;
}

double degrees(const QString &angle)
{
    return angle.endsWith("fd") ? angle.leftRef(angle.size() - 2).toDouble() / 65536 : angle.toDouble();
}

LineDash dash(const QString &style)
{
    struct Name {
        const char *vml, *drawingMl;
    };
    // clang-format off
    constexpr Name names[] = {
        {"shortdash", "sysDash"},       {"shortdot", "sysDot"}, {"shortdashdot", "sysDashDot"}, {"shortdashdotdot", "sysDashDotDot"},
        {"longdash", "lgDash"},         {"dot", "dot"},         {"dash", "dash"},               {"dashdot", "dashDot"},
        {"longdashdot", "lgDashDot"},   {"longdashdotdot", "lgDashDotDot"},
    };
    // clang-format on
    for (const Name &name : names) {
        if (style.toLower() == QLatin1String(name.vml))
            return LineDash::named(QLatin1String(name.drawingMl));
    }
    // The list may be shorter than what is read from it: value() then gives an empty text, which
    // counts as 0. "4 2 1 2" becomes a dash of 4 and one of 1 with gaps of 2; "1 1" has no second
    // dash. A first length of 0, as from an unknown name, gives the default LineDash.
    const QStringList lengths = style.split(' ', Qt::SkipEmptyParts); // dash, gap, dash, gap
    const double first = lengths.value(0).toDouble(), second = lengths.value(2).toDouble(), gap = lengths.value(1).toDouble();
    return first > 0 ? LineDash{1, first, second > 0, second, gap} : LineDash();
}

// Both texts are escaped because they stand in attributes: a formula or name with a quote or an
// ampersand would otherwise break the markup.
QString equation(const QString &name, const QString &formula)
{
    return "<draw:equation draw:name=\"" + name.toHtmlEscaped() + "\" draw:formula=\"" + formula.toHtmlEscaped() + "\"/>";
}

QString operand(const QString &word)
{
    struct Name {
        const char *vml, *odf;
    };
    // clang-format off
    constexpr Name names[] = {
        {"pixelWidth", "width"},     {"pixelHeight", "height"},   {"emuWidth", "width"},      {"emuHeight", "height"},
        {"emuWidth2", "(width/2)"},  {"emuHeight2", "(height/2)"}, {"lineDrawn", "hasstroke"}, {"pixelLineWidth", "1"},
        {"xcenter", "(width/2)"},    {"ycenter", "(height/2)"},
    };
    // clang-format on
    for (const Name &name : names) {
        if (word == QLatin1String(name.vml))
            return QLatin1String(name.odf);
    }
    if (word.isEmpty())
        return QStringLiteral("0");
    // "#1" becomes "$1" and "@1" becomes "?f1", so whoever names the equations has to call them
    // f0, f1 and so on. Numbers pass through unchanged.
    return word.startsWith('#') ? '$' + word.mid(1) : (word.startsWith('@') ? "?f" + word.mid(1) : word);
}

QString formula(const QString &equation)
{
    struct Operator {
        const char *name, *format;
    };
    // In a pattern, a percent sign must be followed by a digit from 1 to 3, the place of the
    // operand after the operator's name. "sum @0 0 10800" becomes "?f0+0-10800".
    constexpr Operator operators[] = {
        {"val", "%1"},
        {"sum", "%1+%2-%3"},
        {"prod", "%1*%2/%3"},
        {"abs", "abs(%1)"},
        {"min", "min(%1,%2)"},
        {"max", "max(%1,%2)"},
        {"if", "if(%1,%2,%3)"},
        {"sqrt", "sqrt(%1)"},
        {"mid", "(%1+%2)/2"},
        {"mod", "sqrt(%1*%1+%2*%2+%3*%3)"},
        {"ellipse", "%3-sqrt(1-(%1/%2)*(%1/%2))"},
        // Angles are in 65536ths of a degree.
        {"atan2", "3754936*atan2(%2,%1)"},
        {"cosatan2", "%1*cos(atan2(%3,%2))"},
        {"sinatan2", "%1*sin(atan2(%3,%2))"},
        {"sumangle", "%1+%2*65536-%3*65536"},
        {"sin", "%1*sin(%2 * 0.000000266)"},
        {"cos", "%1*cos(%2 * 0.000000266)"},
        {"tan", "%1*tan(%2 * 0.000000266)"},
    };
    const QStringList words = equation.simplified().split(' ');
    for (const Operator &op : operators) {
        if (words[0] != QLatin1String(op.name))
            continue;
        // Operands that were left out count as 0, but as 1 where the pattern divides by them:
        // "prod #0 2" becomes "$0*2/1".
        const char *missing[] = {"0", words[0] == "ellipse" ? "1" : "0", words[0] == "prod" ? "1" : "0"};
        QString result;
        for (const char *c = op.format; *c; ++c) {
            if (*c != '%') {
                result += QLatin1Char(*c);
                continue;
            }
            const int number = *++c - '0';
            result += number < words.size() ? operand(words[number]) : QString::fromLatin1(missing[number - 1]);
        }
        return result;
    }
    return QString();
}
}
