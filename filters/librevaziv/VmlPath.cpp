// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VmlValues.h"

#include <QRegularExpression>

namespace REVAZIV::Vml
{
namespace
{
// Translates a VML path into an ODF enhanced path. The table pairs the commands of both; Converter
// walks through the path, splits what follows a command with parameters() and writes it in groups
// of the size the table gives. m_x and m_y hold the point that relative commands count from. What
// ODF can't express in place, such as a sum with a reference, becomes an extra equation in the
// caller's string, and the path refers to it by name.
struct Command {
    const char *vml;
    char odf;
    int parameters;
    bool isRelative;
};
// clang-format off
constexpr Command commands[] = {
    {"m", 'M', 2, false},  {"t", 'M', 2, true},   {"l", 'L', 2, false},  {"r", 'L', 2, true},  {"c", 'C', 6, false}, {"v", 'C', 6, true},
    {"qx", 'X', 2, false}, {"qy", 'Y', 2, false}, {"ar", 'B', 8, false}, {"at", 'A', 8, false}, {"wr", 'V', 8, false},
    {"wa", 'W', 8, false}, {"ae", 'T', 6, false}, {"al", 'U', 6, false}, {"x", 'Z', 0, false}, {"e", 'N', 0, false},
    {"nf", 'F', 0, false}, {"ns", 'S', 0, false},
};
// clang-format on

/// Commas and blanks separate, so does the start of a reference or of a negative number. What is left out is 0.
QStringList parameters(QString text)
{
    static const QRegularExpression blanks(QStringLiteral("\\s*,\\s*|\\s+")), joined(QStringLiteral("([0-9])([@#-])"));
    static const QRegularExpression number(QRegularExpression::anchoredPattern(QStringLiteral("-?[0-9]*\\.?[0-9]+|[@#][0-9]+")));
    // Blanks become commas first, then commas are put between joined values: "#0@11@9-5" turns
    // into "#0,@11,@9,-5".
    text = text.trimmed().replace(blanks, ",").replace(joined, "\\1,\\2");
    QStringList values = text.split(',');
    for (QString &value : values) {
        // An empty value stays empty so that add() can recognise a trailing comma. Other
        // unreadable text becomes 0 and never reaches the output.
        if (!number.match(value).hasMatch())
            value = value.isEmpty() ? QString() : QStringLiteral("0");
        else if (value.startsWith('@'))
            value = "?f" + value.mid(1);
        else if (value.startsWith('#'))
            value = '$' + value.mid(1);
    }
    return values;
}

class Converter
{
public:
    explicit Converter(QString &equations)
        : m_equations(equations)
    {
    }

    QString convert(const QString &path)
    {
        // The optional first letter makes "ar" or "nf" one command, while "xe" still splits into
        // two.
        static const QRegularExpression part(QStringLiteral("([aqwn]?[a-z])([^a-z]*)"));
        QRegularExpressionMatchIterator parts = part.globalMatch(path);
        while (parts.hasNext()) {
            const QRegularExpressionMatch match = parts.next();
            for (const Command &command : commands) {
                // A command without an entry is dropped together with its parameters: "m0,0 q"
                // gives " M 0 0".
                if (match.captured(1) == QLatin1String(command.vml))
                    add(command, parameters(match.captured(2)));
            }
        }
        return m_path;
    }

private:
    void add(const Command &command, QStringList values)
    {
        m_path += QStringLiteral(" ") + command.odf;
        if (command.parameters == 0)
            return;
        // A comma behind the last complete group starts no new one.
        if (values.size() > command.parameters && values.size() % command.parameters == 1 && values.last().isEmpty())
            values.removeLast();
        // A bare "m" arrives as one empty value and is filled up to two, which become "0 0".
        while (values.size() % command.parameters != 0)
            values << QString();
        for (int first = 0; first < values.size(); first += command.parameters)
            addGroup(command, values.mid(first, command.parameters));
    }

    void addGroup(const Command &command, QStringList values)
    {
        for (int i = 0; i < values.size(); ++i) {
            if (values[i].isEmpty())
                values[i] = QStringLiteral("0");
            // The pairs of one group all count from the same point, as m_x and m_y change only
            // after the loop.
            if (command.isRelative)
                values[i] = sum(i % 2 == 0 ? m_x : m_y, values[i]);
        }
        const bool hasAngles = command.odf == 'T' || command.odf == 'U';
        if (hasAngles) { // in 65536ths of a degree
            // A full turn has 360 * 65536 units, so 5898240 becomes 90 degrees.
            values[4] = created(values[4] + " / 65536");
            values[5] = created(values[5] + " / 65536");
        }
        m_path += ' ' + values.join(' ');
        m_x = hasAngles ? values[0] : values[values.size() - 2];
        m_y = hasAngles ? values[1] : values.last();
    }

    QString sum(const QString &a, const QString &b)
    {
        bool aIsNumber = false, bIsNumber = false;
        const double result = a.toDouble(&aIsNumber) + b.toDouble(&bIsNumber);
        // Two numbers are added at once, 5 and 5 to 10. With a reference the sum is known only
        // when drawing: "?f1" and 10 become the equation "?f1+10".
        return aIsNumber && bIsNumber ? QString::number(result, 'g', 12) : created(a + '+' + b);
    }

    QString created(const QString &formula)
    {
        // The counter makes the names unique within one conversion only, so callers clear the
        // equations first.
        const QString name = QStringLiteral("extraFormula%1").arg(++m_created);
        m_equations += equation(name, formula);
        return '?' + name;
    }

    QString &m_equations;
    QString m_path, m_x = QStringLiteral("0"), m_y = QStringLiteral("0");
    int m_created = 0;
};
}

QString enhancedPath(const QString &path, QString &equations)
{
    return Converter(equations).convert(path);
}
}
