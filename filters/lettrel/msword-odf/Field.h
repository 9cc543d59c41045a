// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <FieldInstruction.h>
#include <Parser.h>

/// A field of Word that has begun and not yet ended: first come its instructions, then the result it last had.
class Field
{
public:
    /// What becomes of the result.
    enum Result {
        Plain, ///< Ordinary text.
        Link, ///< Ordinary text within a link.
        Element, ///< The text of an ODF field, which can hold nothing else.
        Contents ///< The paragraphs of a table of contents.
    };

    /// The type as the file numbers it; 0 when it doesn't.
    explicit Field(int type)
        : m_type(type)
    {
    }

    void addInstructions(const QString &text) { m_text += text; }
    const FieldInstruction &instruction() const { return m_instruction; } ///< Known when it is complete.

    /// Decides by type and instructions what the result will be.
    void startResult();
    bool isInResult() const { return m_isInResult; }
    Result result() const { return m_result; }
    void makePlain() { m_result = Plain; }

    const QString &target() const { return m_target; } ///< Of a link, as a URL.
    QString linkStart() const;

    void addText(const QString &text, const WordBin::P<WordBin::Word97::CHP> &properties);
    const QString &text() const { return m_text; }
    /// Of the first run.
    const WordBin::P<WordBin::Word97::CHP> &properties() const { return m_properties; }
    void setFilled() { m_isFilled = true; } ///< Its result shows something.

    /// What stands in the text when the field ends: the ODF field with its result, or what takes the place of an empty one.
    QString markup(VyGenStyles &styles, bool inStylesDotXml) const;

private:
    int m_type;
    bool m_isInResult = false, m_isFilled = false;
    Result m_result = Plain;
    FieldInstruction m_instruction;
    QString m_text; ///< Of the instructions, then of the result.
    QString m_target;
    WordBin::P<WordBin::Word97::CHP> m_properties;
};
