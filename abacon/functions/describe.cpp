// SPDX-License-Identifier: LGPL-2.0-or-later
#include <QFile>
#include <QHash>
#include <QRegularExpression>
#include <QTextStream>
#include <QXmlStreamWriter>

#include <cstdio>

/// Makes the description file of the functions out of the table of their meanings.

struct Parameter {
    // One word, perhaps followed by " range".
    QString type;
    QString comment;
};

static void writeParameter(QXmlStreamWriter &xml, const Parameter &parameter, bool isOptional)
{
    // Attributes have to follow their start element at once, before any text or child is written.
    xml.writeStartElement("Parameter");
    if (isOptional)
        xml.writeAttribute("optional", "true");
    xml.writeTextElement("Comment", parameter.comment);
    xml.writeStartElement("Type");
    // "Float range" becomes the text "Float" with the attribute range set.
    if (parameter.type.endsWith(" range"))
        xml.writeAttribute("range", "true");
    xml.writeCharacters(parameter.type.section(' ', 0, 0));
    xml.writeEndElement();
    xml.writeEndElement();
}

/// "Date EDATE(date; months) The same day …"; without a type the result is a number.
static bool writeFunction(QXmlStreamWriter &xml, const QString &line, const QHash<QString, Parameter> &parameters)
{
    // Captures the type, the syntax, the name, the arguments and the help text, in this order.
    static const QRegularExpression form("^(?:([A-Z][a-z]+) )?(([A-Z0-9.]+)\\((.*?)\\)) (.+)$");
    const QRegularExpressionMatch match = form.match(line);
    if (!match.hasMatch())
        return false;
    xml.writeStartElement("Function");
    xml.writeTextElement("Name", match.captured(3));
    xml.writeTextElement("Type", match.captured(1).isEmpty() ? "Float" : match.captured(1));
    QStringList names = match.captured(4).split("; ", Qt::SkipEmptyParts);
    // A final "…" marks repetition and is no parameter itself. If the last two names equal the two
    // before them, as in "a; b; a; b; …", one pair is dropped and the repeated count is 2;
    // otherwise it is 1.
    if (!names.isEmpty() && names.last() == QString::fromUtf8("…")) {
        names.removeLast();
        const bool isPair = names.size() >= 4 && names.mid(names.size() - 2) == names.mid(names.size() - 4, 2);
        if (isPair)
            names.erase(names.end() - 2, names.end());
        xml.writeTextElement("Repeated", isPair ? "2" : "1");
    }
    for (QString name : names) {
        // Brackets mark an optional argument and must go before the lookup, as the table holds
        // bare names.
        const bool isOptional = name.startsWith('[');
        name.remove('[').remove(']');
        if (!parameters.contains(name))
            return false;
        writeParameter(xml, parameters.value(name), isOptional);
    }
    xml.writeStartElement("Help");
    xml.writeTextElement("Text", match.captured(5));
    xml.writeTextElement("Syntax", match.captured(2));
    xml.writeEndElement();
    xml.writeEndElement();
    return true;
}

int main(int argc, char **argv)
{
    QFile input(argc > 2 ? argv[1] : "");
    QFile output(argc > 2 ? argv[2] : "");
    // The input is opened first, so a missing one leaves an existing output file untouched.
    if (!input.open(QIODevice::ReadOnly) || !output.open(QIODevice::WriteOnly)) {
        std::fputs("usage: describe descriptions.txt functions.xml\n", stderr);
        return 1;
    }

    QTextStream lines(&input);
    // Needed for the "…" in argument lists to be recognised whatever the locale.
    lines.setCodec("UTF-8");
    QXmlStreamWriter xml(&output);
    xml.setAutoFormatting(true);
    xml.writeStartDocument();
    xml.writeStartElement("Functions");

    QHash<QString, Parameter> parameters;
    bool isHeading = true;
    bool isParameters = false;
    // A blank line is empty but not null; null comes only at the end.
    for (QString line = lines.readLine(); !line.isNull(); line = lines.readLine()) {
        if (line.startsWith('#'))
            continue;
        if (line.isEmpty()) {
            isHeading = true;
        } else if (isHeading) {
            // Closes the previous group. This relies on a filled "Parameters" block standing
            // before the first group, where nothing is open yet.
            if (!parameters.isEmpty() && !isParameters)
                xml.writeEndElement();
            isHeading = false;
            isParameters = line == "Parameters";
            if (!isParameters) {
                xml.writeStartElement("Group");
                xml.writeTextElement("GroupName", line);
            }
        } else if (isParameters) {
            // "date: Date; The start" gives the name "date", the type "Date" and the comment "The
            // start". Later separators stay in the comment, and a repeated name replaces the
            // earlier entry.
            const QString meaning = line.section(": ", 1);
            parameters.insert(line.section(": ", 0, 0), {meaning.section("; ", 0, 0), meaning.section("; ", 1)});
        } else if (!writeFunction(xml, line, parameters)) {
            std::fprintf(stderr, "Not understood: %s\n", qPrintable(line));
            return 1;
        }
    }
    // Also closes the last group and the root element.
    xml.writeEndDocument();
    return 0;
}
