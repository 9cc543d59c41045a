// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RecordTable.h"

#include <QTextStream>

namespace Brantel
{
/// Writes a line for each field.
class FieldLister
{
public:
    // The stream appends to the caller's string, which must outlive the lister.
    explicit FieldLister(QString &listing)
        : m_out(&listing)
    {
        // With 17 significant digits two different doubles don't print alike, so comparing
        // listings also compares the numbers exactly.
        m_out.setRealNumberPrecision(17);
    }

    template<int count> void bits(const char *name, quint32 value, const char *names = nullptr) { line(name) << valueName(value, names) << '\n'; }
    template<int count> void signedBits(const char *name, qint32 value, const char *names = nullptr) { line(name) << valueName(value, names) << '\n'; }
    void flag(const char *name, bool value) { line(name) << int(value) << '\n'; }
    void float64(const char *name, double value) { line(name) << value << '\n'; }
    void raw64(const char *name, quint64 value) { line(name) << "0x" << QString::number(value, 16) << '\n'; }
    template<int count> void reserved(int = 0) { }
    template<int count> void length(quint32) { }
    // Only the characters are listed. Two texts that differ in isWide, runs or phonetics give the
    // same line.
    void text(const char *name, const StoredText &value, quint32) { line(name) << value << '\n'; }
    void characters(const char *name, const QString &value, quint32, bool) { line(name) << value << '\n'; }
    void terminated(const char *name, const QString &value) { line(name) << value << '\n'; }
    void bytes(const char *name, const QByteArray &value, quint32) { line(name) << value.toHex(' ') << '\n'; }
    void nextRecord() { }
    quint32 bytesLeft(const QByteArray &value) const { return quint32(value.size()); }
    template<class Element> void list(const char *, std::vector<Element> &list, quint32)
    {
        // The member itself is the loop counter, so that line() can put the index behind the names
        // of the element's fields.
        for (m_index = 0; m_index < int(list.size()); ++m_index)
            list[size_t(m_index)].visit(*this);
        // Back to -1, or the fields behind the list would get an index too.
        m_index = -1;
    }
    template<class Element> void listToEnd(const char *name, std::vector<Element> &elements, quint32) { list(name, elements, 0); }

private:
    /// `names` has a number before each.
    static QString valueName(qint64 value, const char *names)
    {
        // Gives the bare number without names, else the words behind the matching number. With "0
        // Off, 1 On", 1 gives "On" and 2 gives "Unknown: 2".
        const QString number = QString::number(value);
        if (!names)
            return number;
        for (const QString &known : QString::fromLatin1(names).split(QStringLiteral(", "))) {
            if (known.section(' ', 0, 0) == number)
                return known.section(' ', 1);
        }
        return QStringLiteral("Unknown: %1").arg(value);
    }

    QTextStream &line(const char *name)
    {
        // Begins a line and leaves the value and the line break to the caller. A field "first" in
        // element 0 becomes "First   0", pushed right to 19 characters; longer labels are not cut.
        // The name must not be empty, as its first letter is replaced.
        QString label = QString::fromLatin1(name);
        label[0] = label[0].toUpper();
        if (m_index >= 0)
            label += QStringLiteral(" %1").arg(m_index, 3);
        constexpr int labelWidth = 19;
        return m_out << label.rightJustified(labelWidth) << " : ";
    }

    QTextStream m_out;
    int m_index = -1; ///< Of the element that is listed.
};

// Takes a copy because visit() isn't const. The text is complete without a flush, since a stream
// on a string appends at once.
template<class Kind> QString listing(Kind record)
{
    QString text = QString::fromLatin1(Kind::name()) + QLatin1Char('\n');
    FieldLister lister(text);
    record.visit(lister);
    return text;
}
}
