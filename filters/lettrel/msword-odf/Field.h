// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Parser.h>

class VyGenStyles;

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

    explicit Field(int type)
        : m_type(type)
    {
    }

    void addInstructions(const QString &text) { m_instructions += text; }
    const QString &instructions() const { return m_instructions; }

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

    /// The ODF field with its result; only the result for fields that ODF doesn't know.
    QString element(VyGenStyles &styles, bool inStylesDotXml) const;
    /// The text that a field with an empty result stands for, such as that of a symbol.
    QString replacementText() const;
    /// Two short texts, one above the other in the space of one line.
    QString combinedCharacters() const;

private:
    /// Characters with small ones above that tell how to read them; empty for all else.
    QString ruby() const;
    void readReference();
    void readHyperlink();

    int m_type;
    bool m_isInResult = false;
    Result m_result = Plain;
    QString m_instructions;
    QString m_target;
    QString m_text;
    WordBin::P<WordBin::Word97::CHP> m_properties;
};
