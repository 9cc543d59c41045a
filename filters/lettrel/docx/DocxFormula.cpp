// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxFormula.h"

#include <QScopedValueRollback>
#include <QXmlStreamReader>

// Flattens a formula into a row of runs by walking its elements recursively. read() hands each
// child to readPart(), which reads a run, follows a tracked change or lets readStructure() put
// signs between the operands; each operand goes back through read(). m_position and m_change hold
// what applies at the current depth and are restored on the way out, while m_runs and m_length
// only grow. Each step must leave the parser at the end of its element, or the loops around it
// stop too early.
DocxFormula::DocxFormula(QXmlStreamReader &reader, const std::function<VyGenStyle()> &readProperties, DocxChange change)
    : m_reader(reader)
    , m_readRunProperties(readProperties)
    , m_change(change)
{
}

void DocxFormula::read()
{
    while (m_reader.readNextStartElement())
        readPart();
}

/// A run, a structure with operands such as a fraction, or a change of some of them.
void DocxFormula::readPart()
{
    const QStringRef kind = m_reader.name();
    const bool isInsertion = kind == "ins" || kind == "moveTo";
    // Tested before the prefix, because these elements are not of the formula's own namespace and
    // would be skipped below.
    if (isInsertion || kind == "del" || kind == "moveFrom") {
        const QScopedValueRollback<DocxChange> change(m_change, isInsertion ? DocxChange::Inserted : DocxChange::Deleted);
        read();
    } else if (kind == "r") {
        readRun();
    } else if (m_reader.prefix() != "m" || kind.endsWith(QLatin1String("Pr"))) {
        m_reader.skipCurrentElement();
    } else {
        readStructure();
    }
}

void DocxFormula::readStructure()
{
    struct Sign {
        const char *name, *begin, *separator, *end;
    };
    // clang-format off
    static constexpr Sign signs[] = {
        {"d", "(", "|", ")"}, {"eqArr", "", "; ", ""},     {"f", "", "/", ""},         {"func", "", " ", ""},
        {"mr", "[", " ", "]"}, {"nary", "\u222B", "", ""}, {"rad", "\u221A", "", ""},
    };
    // clang-format on
    static const QStringList operands{"e", "num", "den", "sup", "sub", "deg", "lim", "fName"};
    // A copy, since the name that the reader gives out changes with the next element and this one
    // is needed to the end.
    const QString kind = m_reader.name().toString();
    Structure structure;
    // A structure that isn't listed gets no signs, and its operands simply follow each other.
    for (const Sign &sign : signs) {
        if (kind == sign.name)
            structure = {QString::fromUtf8(sign.begin), sign.separator, sign.end};
    }
    // Valid only until m_runs grows, so it is not used after addSign().
    const Run *const before = m_runs.isEmpty() ? nullptr : &m_runs.last();
    const bool isOnLine = before && (!before->style || before->style->property("style:text-position", VyGenStyle::TextType).isEmpty());
    if (kind == "f" && isOnLine && !before->text.isEmpty() && before->text.back().isDigit())
        addSign(" "); // else 2 1/4 is read as 21/4
    bool hasBegun = false;
    while (m_reader.readNextStartElement()) {
        const QString part = m_reader.name().toString();
        if (part == kind + "Pr") {
            readProperties(structure, kind == "nary");
        } else if (!operands.contains(part)) {
            readPart();
        } else {
            // The opening sign waits for the first operand, because the properties before it may
            // replace the sign. With two operands in "d", the first writes "(", the second "|",
            // and the end adds ")".
            if (part != "deg") // that of a root stands before its sign
                addSign(std::exchange(hasBegun, true) ? structure.separator : structure.begin);
            readOperand(kind == "f" || kind == "rad");
        }
    }
    addSign(structure.end);
}

void DocxFormula::readProperties(Structure &structure, bool isSum)
{
    while (m_reader.readNextStartElement()) {
        const QStringRef name = m_reader.name();
        // A sign given without a value becomes empty and so disappears, instead of staying the
        // usual one.
        const QString character = m_reader.attributes().value("m:val").toString();
        if (name == "begChr" || (name == "chr" && isSum))
            structure.begin = character;
        else if (name == "sepChr")
            structure.separator = character;
        else if (name == "endChr")
            structure.end = character;
        m_reader.skipCurrentElement();
    }
}

/// `isWrapped`: more than one character needs brackets, to stay together in the line.
void DocxFormula::readOperand(bool isWrapped)
{
    const QStringRef kind = m_reader.name();
    // Worked out before read(), which moves the parser on and with it the name that `kind` refers
    // to.
    const char *position = kind == "sup" || kind == "deg" ? "super 58%" : (kind == "sub" || kind == "lim" ? "sub 58%" : nullptr);
    // The outermost script wins: an index within an exponent stays raised.
    const QScopedValueRollback<const char *> script(m_position, m_position ? m_position : position);
    const int lengthBefore = m_length, firstRun = m_runs.size();
    read();
    // "a+b" adds three to the length and gets brackets, "2" adds one and gets none. An exponent or
    // index is set apart by its position already.
    if (!isWrapped || position || m_length - lengthBefore <= 1)
        return;
    // Goes in front of the operand's first run, whose place was noted before reading.
    m_runs.insert(firstRun, {"(", std::nullopt, m_change});
    addSign(")");
}

void DocxFormula::readRun()
{
    Run run{QString(), VyGenStyle(VyGenStyle::TextAutoStyle, "text"), m_change};
    while (m_reader.readNextStartElement()) {
        if (m_reader.qualifiedName() == "w:rPr")
            run.style = m_readRunProperties();
        else if (m_reader.name() == "t")
            run.text += m_reader.readElementText(QXmlStreamReader::SkipChildElements);
        else
            m_reader.skipCurrentElement();
    }
    // Comes after the loop, since reading w:rPr replaces the whole style.
    if (m_position)
        run.style->addProperty("style:text-position", m_position, VyGenStyle::TextType);
    m_runs.append(run);
    m_length += run.text.size();
}

void DocxFormula::addSign(const QString &text)
{
    if (!text.isEmpty())
        m_runs.append({text, std::nullopt, m_change});
    m_length += text.size();
}
