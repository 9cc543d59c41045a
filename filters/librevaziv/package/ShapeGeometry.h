// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QSet>
#include <QString>
#include <QStringList>
#include <QVector>

namespace REVAZIV
{
/// A path as DrawingML gives it: its commands with their numbers and guides as written.
struct ShapePath {
    struct Command {
        char letter; ///< M L C Q Z as in ODF; A is an arc: radii, start and swing
        QStringList values;
    };
    double width = 0, height = 0; ///< Of the path's own coordinates; 0: those of the shape.
    bool filled = true, stroked = true;
    char shade = 0; ///< The letter that ODF's extension has for a lighter or darker face; 0: none.
    QVector<Command> commands;
};

/**
 * Turns the geometry of DrawingML into ODF equations and an enhanced path.
 *
 * A guide becomes an equation, of the same name where it can. The measures that every shape knows, such as "hc",
 * become equations only where something uses them. Lengths are EMU in a view box of the shape's size.
 */
class ShapeGeometry
{
public:
    /// The equation for a guide.
    QString addGuide(const QString &name, const QString &formula);
    QString path(const QVector<ShapePath> &paths);
    QString textArea(const QStringList &sides);

    /// What the guides, the path and the text area needed beyond the guides themselves.
    QString createdEquations() const;
    /// Names of all guides that this text refers to, in turn.
    QStringList guidesUsedBy(const QString &text) const;
    QString equation(const QString &name) const;

private:
    /// A number where it is known, a formula where it isn't. `value` is always what it gives for a square shape.
    struct Term {
        QString text;
        double value = 0;
        bool constant = false;
    };
    struct Point {
        Term x, y;
    };

    static Term number(double value);
    static Term combined(const Term &a, char sign, const Term &b);
    static Term function(const char *name, const QVector<Term> &arguments, double value);
    static Term radians(const Term &angle);
    Term operand(const QString &word);
    Term formula(const QString &text);
    Term onEllipse(const Term &radius, const Term &otherRadius, const Term &angle, bool horizontal);
    QString value(const Term &term);
    QString point(const ShapePath &path, const Point &point);
    QString arc(const ShapePath &path, Point &position, const QStringList &values);

    QHash<QString, Term> m_guides; // what refers to them, by their name in the file
    QHash<QString, QString> m_formulas; // by the name of the equation
    QSet<QString> m_takenNames; // in lower case
    QHash<QString, QString> m_createdNames; // by formula
    QStringList m_created;
};
}
