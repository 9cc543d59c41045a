// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <optional>
#include <QVector>
#include <VyGenStyle.h>

class QXmlStreamReader;

/// What people have done to a text while changes were tracked.
enum class DocxChange {
    None,
    Inserted,
    Deleted,
};

/// A formula as a line of text: "x²=(a+b)/2".
class DocxFormula
{
public:
    struct Run {
        QString text;
        std::optional<VyGenStyle> style; ///< Signs between the operands have none.
        DocxChange change;
    };

    /// `readProperties` reads a w:rPr and gives the look of its run.
    DocxFormula(QXmlStreamReader &reader, const std::function<VyGenStyle()> &readProperties, DocxChange change);

    /// The element that the parser stands on, to its end.
    void read();
    const QVector<Run> &runs() const { return m_runs; }

private:
    struct Structure {
        QString begin, separator, end;
    };
    void readPart();
    void readStructure();
    void readProperties(Structure &structure, bool isSum);
    void readOperand(bool isWrapped);
    void readRun();
    void addSign(const QString &text);

    QXmlStreamReader &m_reader;
    std::function<VyGenStyle()> m_readRunProperties;
    QVector<Run> m_runs;
    int m_length = 0; ///< Of their texts.
    const char *m_position = nullptr; ///< Of an index or exponent.
    DocxChange m_change;
};
