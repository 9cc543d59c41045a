// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ComplexShapeHandler.h"

#include "PresetShapeTable.h"

#include <QXmlStreamReader>

namespace REVAZIV
{
namespace
{
// Brings the outlines of shapes into one form, whether they come as XML of a custom geometry or as
// compact text from the preset table. Both ways fill ShapePath values and hand them, with the
// named guides, to a ShapeGeometry, which returns the path, the text area and the equations. The
// handler keeps one ShapeGeometry for all its operations, whereas the presets get a fresh one per
// shape. Equations that arise along the way are fetched separately through createdEquations, in
// the preset code after path and text area are made.
ShapePath::Command readCommand(QXmlStreamReader *reader)
{
    // clang-format off
    static const QHash<QString, char> letters{{"moveTo", 'M'}, {"lnTo", 'L'}, {"cubicBezTo", 'C'},
                                              {"quadBezTo", 'Q'}, {"arcTo", 'A'}, {"close", 'Z'}};
    // clang-format on
    ShapePath::Command command{letters.value(reader->name().toString()), {}};
    // An arc has its values in attributes, stored in the order wR, hR, stAng, swAng; the other
    // commands take theirs from child points.
    if (command.letter == 'A') {
        for (const char *name : {"wR", "hR", "stAng", "swAng"})
            command.values << reader->attributes().value(QLatin1String(name)).toString();
    }
    // This also runs for elements that have no letter, so that the reader stands at their end when
    // the caller drops them. A lnTo with the point x "0", y "h" becomes L with the values 0 and h.
    while (reader->readNextStartElement()) {
        if (reader->name() == "pt")
            command.values << reader->attributes().value("x").toString() << reader->attributes().value("y").toString();
        reader->skipCurrentElement();
    }
    return command;
}

ShapePath readPath(QXmlStreamReader *reader)
{
    ShapePath path;
    // Taken before the loop, because the reader's attributes change as it moves on to the
    // children.
    const QXmlStreamAttributes attributes = reader->attributes();
    path.width = attributes.value("w").toDouble();
    path.height = attributes.value("h").toDouble();
    static const QHash<QString, char> shades{{"darken", 'H'}, {"darkenLess", 'I'}, {"lighten", 'J'}, {"lightenLess", 'K'}};
    // A path without these attributes is filled and stroked and has no shade; an unknown fill
    // gives the shade 0.
    path.filled = attributes.value("fill") != "none";
    path.shade = shades.value(attributes.value("fill").toString());
    path.stroked = attributes.value("stroke") != "0" && attributes.value("stroke") != "false";
    while (reader->readNextStartElement()) {
        const ShapePath::Command command = readCommand(reader);
        if (command.letter)
            path.commands << command;
    }
    return path;
}

// Reads a path of the preset table. "w100 h50 F M 0 0 L w h Z" gives width 100, height 50, no
// fill, then M with 0 and 0, L with w and h, and Z without values. Sizes must stand before the
// first command, since later words that aren't single capitals become values of the last command.
// The words are to be parted by single spaces, as the split keeps empty ones.
ShapePath pathFromWords(const QString &text)
{
    ShapePath path;
    for (const QString &word : text.split(' ')) {
        const bool isLetter = word.size() == 1 && word[0].isUpper();
        if (word == "F")
            path.filled = false;
        else if (word == "S")
            path.stroked = false;
        else if (isLetter && word[0] >= 'H' && word[0] <= 'K')
            path.shade = word[0].toLatin1();
        else if (isLetter)
            path.commands.append(ShapePath::Command{word[0].toLatin1(), {}});
        else if (!path.commands.isEmpty())
            path.commands.last().values << word;
        else if (word[0] == 'w')
            path.width = word.midRef(1).toDouble();
        else
            path.height = word.midRef(1).toDouble();
    }
    return path;
}
}

QString ComplexShapeHandler::defaultEquations()
{
    return QString(); // measures that a shape uses come with its path
}

// Passes the guides on in document order, as a formula may name earlier guides, and joins the
// markup that comes back. Those without a name are left out.
QString ComplexShapeHandler::readGuides(QXmlStreamReader *reader)
{
    QString equations;
    while (reader->readNextStartElement()) {
        const QXmlStreamAttributes attributes = reader->attributes();
        if (reader->name() == "gd" && !attributes.value("name").isEmpty())
            equations += m_geometry.addGuide(attributes.value("name").toString(), attributes.value("fmla").toString());
        reader->skipCurrentElement();
    }
    return equations;
}

QString ComplexShapeHandler::handle_avLst(QXmlStreamReader *reader)
{
    return readGuides(reader);
}

QString ComplexShapeHandler::handle_gdLst(QXmlStreamReader *reader)
{
    return readGuides(reader);
}

QString ComplexShapeHandler::handle_pathLst(QXmlStreamReader *reader)
{
    QVector<ShapePath> paths;
    while (reader->readNextStartElement()) {
        // readPath stops at the end of its element, so an additional skip here would swallow what
        // follows.
        if (reader->name() == "path")
            paths << readPath(reader);
        else
            reader->skipCurrentElement();
    }
    return m_geometry.path(paths);
}

QString ComplexShapeHandler::handle_rect(QXmlStreamReader *reader)
{
    QStringList sides;
    // textArea takes the sides in a fixed order; the attributes must be read before the element is
    // skipped.
    for (const char *side : {"l", "t", "r", "b"})
        sides << reader->attributes().value(QLatin1String(side)).toString();
    reader->skipCurrentElement();
    return m_geometry.textArea(sides);
}

QString ComplexShapeHandler::pathEquationsCreated()
{
    return m_geometry.createdEquations();
}

const PresetShapes &PresetShapes::all()
{
    // Built at the first call and kept until the program ends, so the returned reference stays
    // valid. The initialisation of a local static also holds when several threads call at once.
    static const PresetShapes shapes = [] {
        PresetShapes all;
        for (const PresetShape &shape : presetShapeTable()) {
            ShapeGeometry geometry;
            // Splits texts such as "a=val 5;b=val 7" at the first equals sign of each guide and
            // returns the names in order. The markup from addGuide is ignored here, as the
            // equations are picked by name below.
            const auto addGuides = [&](const char *guides) {
                QStringList names;
                for (const QString &guide : QString::fromLatin1(guides).split(';', Qt::SkipEmptyParts)) {
                    const int equals = guide.indexOf('=');
                    names << guide.left(equals);
                    geometry.addGuide(names.last(), guide.mid(equals + 1));
                }
                return names;
            };
            // Those that a shape may change come first and are always there.
            const QStringList adjustable = addGuides(shape.adjustments);
            addGuides(shape.guides);
            QVector<ShapePath> paths;
            for (const QString &path : QString::fromLatin1(shape.paths).split(';', Qt::SkipEmptyParts))
                paths << pathFromWords(path);
            const QString path = geometry.path(paths);
            const QString area = *shape.textRectangle ? geometry.textArea(QString::fromLatin1(shape.textRectangle).split(' ')) : QString();

            QString equations;
            for (const QString &name : adjustable)
                equations += geometry.equation(name);
            // Must come after path and textArea, and before the search for used guides, because
            // the created equations can name guides as well.
            const QString created = geometry.createdEquations();
            // Guides that nothing here refers to are left out; adjustable ones were already
            // written above and would otherwise appear twice.
            for (const QString &name : geometry.guidesUsedBy(path + ' ' + area + ' ' + created)) {
                if (!adjustable.contains(name))
                    equations += geometry.equation(name);
            }
            all.equations.insert(shape.name, equations + created);
            all.paths.insert(shape.name, path);
            all.textAreas.insert(shape.name, area);
        }
        return all;
    }();
    return shapes;
}
}
