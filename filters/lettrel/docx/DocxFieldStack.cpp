// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxFieldStack.h"

#include <algorithm>

// Keeps the fields around the text being read, outermost first, and decides where that text goes.
// Until separate() has parsed a field's instruction its kind stays Plain; afterwards it may become
// a link or a computed element. takeText() walks from the outside in, so an outer computed field
// gets the text before those inside it. Words are counted by blanks: "REF a \h" has three and
// stays plain, "REF a \r \h" has four.
void DocxField::separate()
{
    constexpr int leastReference = 4; // words
    hasResult = true;
    instruction = FieldInstruction(instructionText);
    const bool isPlainReference = instruction.kind() == "REF" // it is as good as its text
        && (!instruction.has('h') || instructionText.simplified().count(' ') + 1 < leastReference);
    const bool isFixedDate = isLocked && instruction.showsNow(); // it is as good as its text, too
    if (instruction.kind() == "HYPERLINK")
        kind = Link;
    else if (instruction.hasElement() && !isPlainReference && !isFixedDate)
        kind = Computed;
}

void DocxFieldStack::push(const DocxField &field)
{
    constexpr int deepest = 100;
    // The outermost goes first, so the size stays at a hundred however many begin marks lack an
    // end.
    if (m_fields.size() == deepest)
        m_fields.removeFirst();
    m_fields.append(field);
}

bool DocxFieldStack::isShown() const
{
    return std::all_of(m_fields.begin(), m_fields.end(), [](const DocxField &field) { return field.hasResult; });
}

/// Text inside a computed field belongs to its element; that in the instruction of another one is never shown.
bool DocxFieldStack::takeText(const QString &text)
{
    for (int i = 0; i < m_fields.size(); ++i) {
        DocxField &field = m_fields[i];
        field.isFilled = field.isFilled || (field.hasResult && !text.isEmpty());
        if (field.hasResult && field.kind == DocxField::Computed) {
            field.text += text;
            return true;
        }
        // The innermost field is left out, as read_instrText() fills its instruction; an outer one
        // gets here what a field nested in its instruction shows.
        if (!field.hasResult && i + 1 < m_fields.size()) {
            field.instructionText += text;
            return true;
        }
    }
    return false;
}

bool DocxFieldStack::finishRun()
{
    for (DocxField &field : m_fields)
        field.isSeparatedInRun = false;
    return !m_fields.isEmpty() && m_fields.last().kind == DocxField::Computed && !m_fields.last().text.isEmpty() && m_fields.last().textStyle.isEmpty();
}

QString DocxFieldStack::link() const
{
    // From the inside out, so the nearest link wins.
    for (auto field = m_fields.crbegin(); field != m_fields.crend(); ++field) {
        if (field->kind == DocxField::Link)
            return field->instruction.link();
    }
    return QString();
}

bool DocxFieldStack::isInContents() const
{
    return std::any_of(m_fields.begin(), m_fields.end(), [](const DocxField &field) { return field.hasResult && field.instruction.kind() == "TOC"; });
}
