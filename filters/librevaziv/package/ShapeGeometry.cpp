// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeGeometry.h"

#include "Units.h"

#include <cmath>
#include <QRegularExpression>

namespace REVAZIV
{
namespace
{
// Translates the guide formulas and paths of shapes into equations and path text of ODF. Each
// `Term` carries the text of a formula together with its value in a square of fixed size; that
// value decides what the text can't tell, such as the direction of an arc. Guides have to be added
// in the order of their definition and before the paths and text areas that use them, because an
// unknown name counts as 0. Converting those can create more equations, so `createdEquations()`
// has to be asked last.
constexpr double side = 1000000; // of the square in which formulas are tried out
// Angles have 10800000 units to the half turn, as "cd2" below shows, so 60000 make a degree.
constexpr double angleUnit = M_PI / halfTurn; // in radians
constexpr double quarter = halfTurn / 2;

/// The measures of every shape; "wd" and the like take a divisor.
struct Measure {
    const char *name;
    // Goes into equations as it is. If it reads as a number, `operand()` treats the measure as a
    // constant.
    const char *formula;
    // What the formula gives in the square of `side`; the two have to agree.
    double value;
};
// clang-format off
constexpr Measure measures[] = {
    {"w", "width", side}, {"r", "width", side}, {"h", "height", side}, {"b", "height", side}, {"l", "0", 0}, {"t", "0", 0},
    {"hc", "width/2", side / 2}, {"vc", "height/2", side / 2}, {"ss", "min(width,height)", side}, {"ls", "max(width,height)", side},
    {"cd2", "10800000", 2 * quarter}, {"cd4", "5400000", quarter}, {"cd8", "2700000", quarter / 2}, {"3cd4", "16200000", 3 * quarter},
    {"3cd8", "8100000", 1.5 * quarter}, {"5cd8", "13500000", 2.5 * quarter}, {"7cd8", "18900000", 3.5 * quarter},
};
// clang-format on

/// Names come from files and go into markup and formulas.
QString safeName(const QString &name)
{
    // Every character but ASCII letters and digits becomes "x" and its hexadecimal code: "a-b"
    // gives "ax2db".
    QString safe;
    for (const QChar c : name)
        safe += c.unicode() < 128 && c.isLetterOrNumber() ? QString(c) : 'x' + QString::number(c.unicode(), 16);
    return safe;
}

QString equationMarkup(const QString &name, const QString &formula)
{
    // Nothing is escaped here, so the name and the formula must not contain characters that mean
    // something in markup.
    return QStringLiteral("<draw:equation draw:name=\"") + name + QStringLiteral("\" draw:formula=\"") + formula
        + QStringLiteral("\"/>");
}
}

ShapeGeometry::Term ShapeGeometry::number(double value)
{
    // Infinity and NaN have no spelling that an equation could take.
    if (!std::isfinite(value))
        value = 0;
    // Fixed notation avoids exponents. 0.5 becomes "0.500000" and then "0.5"; only the text is
    // rounded, the value keeps its full precision.
    QString text = QString::number(value, 'f', 6);
    text.remove(QRegularExpression(QStringLiteral("\\.?0+$")));
    if (text.isEmpty() || text == '-')
        text = QStringLiteral("0");
    return {std::floor(value) == value ? QString::number(value, 'f', 0) : text, value, true};
}

// Joins two terms and simplifies where constants allow it. This keeps the equations short, and it
// lets later steps notice that a result is constant.
ShapeGeometry::Term ShapeGeometry::combined(const Term &a, char sign, const Term &b)
{
    // A division by zero counts as 0 in the trial value; if a term is not constant, the text keeps
    // the division.
    const double value = sign == '+' ? a.value + b.value
        : sign == '-'                ? a.value - b.value
        : sign == '*'                ? a.value * b.value
        : b.value != 0               ? a.value / b.value
                                     : 0;
    if (a.constant && b.constant)
        return number(value);
    if (b.constant && b.value == 0 && (sign == '+' || sign == '-'))
        return a;
    // Only for a sum: with a minus, the second term would lose its sign.
    if (a.constant && a.value == 0 && sign == '+')
        return b;
    // A product with a constant zero is constant even if the other factor depends on the shape.
    if (sign == '*' && ((a.constant && a.value == 0) || (b.constant && b.value == 0)))
        return number(0);
    if (b.constant && b.value == 1 && (sign == '*' || sign == '/'))
        return a;
    // The brackets are always written, so no caller has to think about precedence.
    return {'(' + a.text + sign + b.text + ')', value, false};
}

// The caller works out `value`, since this function knows only the name. If all arguments are
// constant, the call disappears and the value is written instead.
ShapeGeometry::Term ShapeGeometry::function(const char *name, const QVector<Term> &arguments, double value)
{
    QStringList texts;
    bool constant = true;
    for (const Term &argument : arguments) {
        texts << argument.text;
        constant = constant && argument.constant;
    }
    return constant ? number(value) : Term{QLatin1String(name) + '(' + texts.join(',') + ')', value, false};
}

ShapeGeometry::Term ShapeGeometry::radians(const Term &angle)
{
    // "pi" is marked as not constant so that its name stays in the formula instead of a rounded
    // number.
    return angle.constant ? number(angle.value * angleUnit) : combined(combined(angle, '*', {"pi", M_PI, false}), '/', number(halfTurn));
}

// Looks for a number first, then for a guide, a measure and last a measure with a divisor. A guide
// thus hides a measure of the same name.
ShapeGeometry::Term ShapeGeometry::operand(const QString &word)
{
    bool isNumber = false;
    const double literal = word.toDouble(&isNumber);
    if (isNumber)
        return number(literal);
    const auto guide = m_guides.constFind(safeName(word));
    if (guide != m_guides.constEnd())
        return *guide;

    for (const Measure &measure : measures) {
        if (word != QLatin1String(measure.name))
            continue;
        // Stays false for "width" and turns true for "10800000", so only real numbers are folded
        // into formulas.
        bool constant = false;
        QString(QLatin1String(measure.formula)).toDouble(&constant);
        return constant ? number(measure.value) : Term{QLatin1String(measure.formula), measure.value, false};
    }
    static const QRegularExpression part(QRegularExpression::anchoredPattern(QStringLiteral("(wd|hd|ssd)([0-9]{1,3})")));
    const QRegularExpressionMatch match = part.match(word);
    // "wd2" becomes "(width/2)", which is 500000 in the trial square. A divisor of zero is not
    // accepted and falls through to 0.
    if (match.hasMatch() && match.captured(2).toInt() > 0) {
        const QString kind = match.captured(1);
        return combined(operand(kind == "wd" ? "w" : (kind == "hd" ? "h" : "ss")), '/', number(match.captured(2).toInt()));
    }
    return number(0); // a guide that nobody defined
}

ShapeGeometry::Term ShapeGeometry::formula(const QString &text)
{
    const QStringList words = text.split(' ', Qt::SkipEmptyParts);
    const QString op = words.value(0);
    // Operands that are missing are empty words, and these count as 0.
    const Term a = operand(words.value(1)), b = operand(words.value(2)), c = operand(words.value(3));

    if (op == "val")
        return a;
    if (op == "*/")
        return combined(combined(a, '*', b), '/', c);
    if (op == "+-")
        return combined(combined(a, '+', b), '-', c);
    if (op == "+/")
        return combined(combined(a, '+', b), '/', c);
    // The trial value follows the rule of the equation's "if": the second argument counts when the
    // first is above zero.
    if (op == "?:")
        return function("if", {a, b, c}, a.value > 0 ? b.value : c.value);
    if (op == "abs")
        return function("abs", {a}, std::abs(a.value));
    // The limit at zero only keeps the trial value from becoming NaN; the text has none.
    if (op == "sqrt")
        return function("sqrt", {a}, std::sqrt(std::max(0.0, a.value)));
    if (op == "min")
        return function("min", {a, b}, std::min(a.value, b.value));
    if (op == "max")
        return function("max", {a, b}, std::max(a.value, b.value));
    // The value is the second operand, between its limits: "pin 0 x 50000" with x at 70000 gives
    // 70000 from "max" and then 50000 from "min". If the limits are crossed, the upper one wins.
    if (op == "pin")
        return function("min", {function("max", {b, a}, std::max(b.value, a.value)), c}, std::min(std::max(b.value, a.value), c.value));
    if (op == "mod") {
        // The length of a vector with three parts: 3, 4 and 0 give a sum of 25 and a result of 5.
        const Term sum = combined(combined(combined(a, '*', a), '+', combined(b, '*', b)), '+', combined(c, '*', c));
        return function("sqrt", {sum}, std::sqrt(sum.value));
    }
    if (op == "at2") {
        // The formula names x before y, but "atan2" wants y first. The result is in radians and is
        // turned back into angle units below: 1 and 1 give 2700000, an eighth of a turn.
        const Term angle = function("atan2", {b, a}, std::atan2(b.value, a.value));
        return combined(combined(angle, '*', number(halfTurn)), '/', {"pi", M_PI, false});
    }
    // The angle is the second operand, the factor the first. With "sin w cd4" the sine is the
    // constant 1, and just "width" is left.
    if (op == "sin")
        return combined(a, '*', function("sin", {radians(b)}, std::sin(b.value * angleUnit)));
    if (op == "cos")
        return combined(a, '*', function("cos", {radians(b)}, std::cos(b.value * angleUnit)));
    if (op == "tan")
        return combined(a, '*', function("tan", {radians(b)}, std::tan(b.value * angleUnit)));
    if (op == "cat2" || op == "sat2") {
        // The cosine or sine of the ray to the point (b, c), times a: 10, 3 and 4 give about 6 for
        // "cat2" and 8 for "sat2".
        const double angle = std::atan2(c.value, b.value);
        const Term ray = function("atan2", {c, b}, angle);
        return combined(a, '*', op == "cat2" ? function("cos", {ray}, std::cos(angle)) : function("sin", {ray}, std::sin(angle)));
    }
    return operand(op); // a bare number
}

QString ShapeGeometry::addGuide(const QString &name, const QString &text)
{
    // Has to come before the new entry is stored: a guide that is defined anew from itself must
    // still find its former value.
    const Term result = formula(text);
    const QString safe = safeName(name);
    // A guide may be defined anew from its own value, and "dO" is not "DO". Equations know neither.
    QString unique = safe;
    // Names are compared without case. After "dO", a guide "DO" becomes "DOx2", and a second "x1"
    // becomes "x1x2".
    for (int i = 2; m_takenNames.contains(unique.toLower()); ++i)
        unique = safe + 'x' + QString::number(i); // of letters and digits, or readers stop there
    m_takenNames.insert(unique.toLower());
    // Stored under the plain name, so that later formulas find the latest definition, but
    // referring to the unique one. It never counts as constant, even if its formula does: formulas
    // have to keep the reference instead of the number.
    m_guides.insert(safe, {'?' + unique, result.value, false});
    m_formulas.insert(unique, result.text);
    return equation(unique);
}

// Wants the unique name, not the one in the file; for an unknown name the formula is empty.
QString ShapeGeometry::equation(const QString &name) const
{
    return equationMarkup(name, m_formulas.value(name));
}

// Follows references from formula to formula until nothing new turns up. The names come in the
// order of discovery, not of definition. Equations made by `value()` are not known here, so what
// they use is found only if `createdEquations()` is part of the text.
QStringList ShapeGeometry::guidesUsedBy(const QString &text) const
{
    static const QRegularExpression reference(QStringLiteral("\\?([A-Za-z0-9_]+)"));
    QStringList used;
    QStringList open{text};
    while (!open.isEmpty()) {
        auto matches = reference.globalMatch(open.takeLast());
        while (matches.hasNext()) {
            const QString name = matches.next().captured(1);
            // Each name is followed once, which also ends the search if formulas share guides.
            if (m_formulas.contains(name) && !used.contains(name)) {
                used << name;
                open << m_formulas.value(name);
            }
        }
    }
    return used;
}

/// Paths take numbers and equations only, so every formula gets a name.
QString ShapeGeometry::value(const Term &term)
{
    static const QRegularExpression reference(QRegularExpression::anchoredPattern(QStringLiteral("\\?[A-Za-z0-9_]+")));
    // A number or a single reference can stand in a path as it is; a bare "width" can't and gets
    // an equation.
    if (term.constant || reference.match(term.text).hasMatch())
        return term.text;
    // The look-up adds the entry at once, so the size already counts it and the first name is
    // "path1". The same formula appearing again gets the same name and no second equation.
    QString &name = m_createdNames[term.text];
    if (name.isEmpty()) {
        name = QStringLiteral("path%1").arg(m_createdNames.size());
        m_created << equationMarkup(name, term.text);
    }
    return '?' + name;
}

QString ShapeGeometry::createdEquations() const
{
    return m_created.join(QString());
}

QString ShapeGeometry::point(const ShapePath &path, const Point &point)
{
    // A path may have its own coordinate system. In one that is 21600 wide, x = 10800 becomes
    // "((10800*width)/21600)", half the shape. Without a size of its own, the coordinates are
    // those of the shape.
    const auto scaled = [](const Term &term, double own, const char *length) {
        return own > 0 ? combined(combined(term, '*', {QLatin1String(length), side, false}), '/', number(own)) : term;
    };
    return value(scaled(point.x, path.width, "width")) + ' ' + value(scaled(point.y, path.height, "height"));
}

/// Where the ray of an angle meets an ellipse, from its middle. Most angles are quarters: these need no formula.
ShapeGeometry::Term ShapeGeometry::onEllipse(const Term &radius, const Term &otherRadius, const Term &angle, bool horizontal)
{
    // Guides are never constant, so angles that come from one take the long way below.
    if (angle.constant && std::fmod(angle.value, quarter) == 0) {
        // Brings negative angles and those beyond a turn into 0 to 3: minus a quarter gives -1,
        // then 3, with the cosine 0 and the sine -1.
        const int quarters = int(std::fmod(angle.value / quarter, 4) + 4) % 4;
        constexpr int cosines[] = {1, 0, -1, 0}, sines[] = {0, 1, 0, -1};
        return combined(radius, '*', number((horizontal ? cosines : sines)[quarters]));
    }
    const Term turn = radians(angle);
    // Callers put the radius of the wanted axis first, so the two have to be sorted out again
    // here.
    const Term wide = horizontal ? radius : otherRadius, high = horizontal ? otherRadius : radius;
    const Term y = combined(wide, '*', function("sin", {turn}, std::sin(turn.value)));
    const Term x = combined(high, '*', function("cos", {turn}, std::cos(turn.value)));
    const double bent = std::atan2(y.value, x.value);
    // On an ellipse, the angle of the ray is not the parameter of the curve. With radii 200 and
    // 100 and a ray at 45 degrees, the parameter is about 63.4 degrees, which gives 89.4 both
    // across and down: a point on the ray.
    const Term parameter = function("atan2", {y, x}, bent);
    return combined(radius, '*', horizontal ? function("cos", {parameter}, std::cos(bent)) : function("sin", {parameter}, std::sin(bent)));
}

// Finds the middle of the ellipse by going back from the current position, then the end from the
// middle. From (100, 50) with both radii 50, start 0 and a swing of a quarter, the middle is (50,
// 50) and the end (50, 100). `position` moves on to that end for the command that follows.
QString ShapeGeometry::arc(const ShapePath &path, Point &position, const QStringList &values)
{
    const Term wide = operand(values.value(0)), high = operand(values.value(1));
    Term start = operand(values.value(2)), swing = operand(values.value(3));
    // The trial value decides, so the number of parts stays fixed even if the swing depends on a
    // guide.
    const int parts = std::abs(swing.value) >= fullTurn ? 2 : 1; // a full turn would end where it begins
    swing = combined(swing, '/', number(parts));

    QString text;
    for (int i = 0; i < parts; ++i) {
        const Term end = combined(start, '+', swing);
        const Point centre{combined(position.x, '-', onEllipse(wide, high, start, true)),
                           combined(position.y, '-', onEllipse(high, wide, start, false))};
        const Point topLeft{combined(centre.x, '-', wide), combined(centre.y, '-', high)};
        const Point bottomRight{combined(centre.x, '+', wide), combined(centre.y, '+', high)};
        const Point target{combined(centre.x, '+', onEllipse(wide, high, end, true)),
                           combined(centre.y, '+', onEllipse(high, wide, end, false))};
        // "W" runs clockwise and "A" against it. Both take the corners of the ellipse's box, then
        // the start and the end.
        text += (swing.value >= 0 ? "W " : "A ") + point(path, topLeft) + ' ' + point(path, bottomRight) + ' '
            + point(path, position) + ' ' + point(path, target) + ' ';
        position = target;
        start = end;
    }
    return text;
}

QString ShapeGeometry::path(const QVector<ShapePath> &paths)
{
    QString text;
    for (const ShapePath &path : paths) {
        // Positions are kept in the path's own units and scaled only when `point()` writes them,
        // as the radii of arcs use these units too.
        Point position{number(0), number(0)}, first = position;
        char previous = 0;
        for (const ShapePath::Command &command : path.commands) {
            // The line of a callout starts with an empty figure, which readers of ODF take for its end.
            const bool closesNothing = command.letter == 'Z' && previous == 'M';
            // Set before anything is skipped, so the next command sees this one even if it was not
            // written.
            previous = command.letter;
            if (closesNothing)
                continue;
            if (command.letter == 'A') {
                text += arc(path, position, command.values);
                continue;
            }
            text += command.letter;
            text += ' ';
            // Coordinates come in pairs, and one left over is ignored. After a curve, the position
            // is its last pair, not a control point.
            for (int i = 0; i + 1 < command.values.size(); i += 2) {
                position = {operand(command.values[i]), operand(command.values[i + 1])};
                text += point(path, position) + ' ';
            }
            if (command.letter == 'M')
                first = position;
            else if (command.letter == 'Z')
                position = first;
        }
        if (path.shade) {
            text += path.shade;
            text += ' ';
        }
        // "F" turns off the filling and "S" the line. "N" ends the set, so neither reaches the
        // next path.
        if (!path.filled)
            text += "F ";
        if (!path.stroked)
            text += "S ";
        text += "N ";
    }
    return text.trimmed();
}

// Keeps the order of the sides and, unlike `point()`, scales nothing. In a geometry without guides
// or created equations, "l", "t", "r" and "b" give "0 0 ?path1 ?path2", with equations for the
// width and the height.
QString ShapeGeometry::textArea(const QStringList &sides)
{
    QStringList values;
    for (const QString &word : sides)
        values << value(operand(word));
    return values.join(' ');
}
}
