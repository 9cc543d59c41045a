// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <FieldInstruction.h>
#include <QVector>

/// One pair of field marks. What a field shows is either text of the document or computed by the reader.
struct DocxField {
    enum Kind {
        Plain = 0,
        Link,
        Computed,
    };

    void separate(); ///< The instruction is complete: decides what the field becomes.

    bool isLocked = false; ///< Nobody computes it anew.
    bool hasResult = false; ///< The instruction is complete.
    bool isSeparatedInRun = false; ///< By the run being read.
    bool isFilled = false; ///< The result shows something.
    QString instructionText;
    FieldInstruction instruction;
    Kind kind = Plain;
    QString text, textStyle; ///< Of a computed one, or what a form was filled in with.
};

/// The fields around the text being read, the innermost last.
class DocxFieldStack
{
public:
    DocxFieldStack() = default;
    explicit DocxFieldStack(const DocxField &field) { push(field); }

    void push(const DocxField &field); ///< One around a hundred others has lost its end and is forgotten.
    DocxField pop() { return m_fields.takeLast(); }
    void popTo(int depth) { m_fields.resize(depth); } ///< Forgets those further in.
    int depth() const { return m_fields.size(); }
    bool isEmpty() const { return m_fields.isEmpty(); }
    DocxField &innermost() { return m_fields.last(); }
    QVector<DocxField>::iterator begin() { return m_fields.begin(); }
    QVector<DocxField>::iterator end() { return m_fields.end(); }

    bool isShown() const; ///< Else the text is part of an instruction.
    bool takeText(const QString &text); ///< False when it is text of the document.
    bool finishRun(); ///< True when its style is that of a field's text.
    QString link() const; ///< Of the result that a run belongs to; empty when there is none.
    bool isInContents() const; ///< The result of a field that lists headings.

private:
    QVector<DocxField> m_fields;
};
