// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AutoFillSequence.h"

#include "AutoFillCommand.h"

#include <Cell.h>
#include <Map.h>
#include <Sheet.h>
#include <ValueConverter.h>

#include <QRegularExpression>

#include <algorithm>
#include <limits>

using namespace Orvanta::Abacon;

/// Those that hold most words of the line come first, since "May" is a short name, too; of equal ones, those in the user's language.
static QVector<AutoFillSequenceEntry::NameList> nameListsFor(const QVector<Cell> &line)
{
    using Kind = AutoFillSequenceEntry::Kind;
    using NameList = AutoFillSequenceEntry::NameList;
    QStringList words;
    for (const Cell &cell : line) {
        if (!cell.isFormula() && cell.value().isString())
            words.append(cell.value().asString());
    }
    if (words.isEmpty())
        return {};

    QVector<NameList> lists;
    constexpr Kind localKinds[] = {Kind::MonthName, Kind::ShortMonthName, Kind::DayName, Kind::ShortDayName, Kind::ShortMonthName, Kind::ShortDayName};
    for (int i = 0; i < AutoFillCommand::localNames().size(); ++i)
        lists.append({localKinds[i], AutoFillCommand::localNames().at(i)});
    lists.append({Kind::MonthName, AutoFillCommand::monthNames()});
    lists.append({Kind::ShortMonthName, AutoFillCommand::shortMonthNames()});
    lists.append({Kind::DayName, AutoFillCommand::dayNames()});
    lists.append({Kind::ShortDayName, AutoFillCommand::shortDayNames()});
    for (const QStringList &names : AutoFillCommand::customLists())
        lists.append({Kind::CustomListItem, names});

    for (NameList &list : lists)
        list.heldWords = int(std::count_if(words.cbegin(), words.cend(), [&](const QString &word) { return list.names.contains(word); }));
    std::stable_sort(lists.begin(), lists.end(), [](const NameList &a, const NameList &b) { return a.heldWords > b.heldWords; });
    return lists;
}

AutoFillSequence::AutoFillSequence(const QVector<Cell> &line)
{
    const auto lists = nameListsFor(line);
    for (const Cell &cell : line)
        m_entries.emplace_back(cell, lists);
}

AutoFillSequenceEntry::AutoFillSequenceEntry(const Cell &cell, const QVector<NameList> &lists)
    : m_value(cell.value())
{
    const ValueConverter *const converter = cell.sheet()->map()->converter();
    if (cell.isFormula()) {
        m_value = Value(cell.encodeFormula());
        m_kind = Kind::Formula;
        return;
    }
    if (m_value.isNumber()) {
        if (cell.isDate())
            m_value = converter->asDate(m_value);
        else if (cell.isTime() || m_value.format() == Value::Format::DateTime)
            m_value = converter->asDateTime(m_value);
        return;
    }
    if (!m_value.isString())
        return;

    const QString text = m_value.asString();
    for (const NameList &list : lists) {
        m_place = list.names.indexOf(text);
        if (m_place >= 0) {
            m_kind = list.kind;
            m_names = list.names;
            return;
        }
    }
    splitAtNumber(text);
}

/// The last one counts: "Room 2, No 15" goes on with 16.
void AutoFillSequenceEntry::splitAtNumber(const QString &text)
{
    static const QRegularExpression lastNumber("^(.*?)([0-9]+)([^0-9]*)$", QRegularExpression::DotMatchesEverythingOption);
    const QRegularExpressionMatch match = lastNumber.match(text);
    bool fits = false;
    match.captured(2).toInt(&fits);
    if (!fits)
        return;
    m_kind = Kind::CountedText;
    m_before = match.captured(1);
    m_digits = match.captured(2);
    m_behind = match.captured(3);
}

Value AutoFillSequenceEntry::deltaTo(const AutoFillSequenceEntry &other, bool *ok) const
{
    *ok = m_kind == other.m_kind;
    if (!*ok)
        return Value();
    if (!m_names.isEmpty()) {
        *ok = m_names == other.m_names;
        const int distance = other.m_place - m_place;
        return Value(distance < 0 ? distance + m_names.size() : distance); // from December to January is one step, too
    }

    if (m_kind == Kind::CountedText) {
        *ok = m_before == other.m_before && m_behind == other.m_behind;
        return Value(other.m_digits.toInt() - m_digits.toInt());
    }

    Value delta;
    switch (m_value.type()) {
    case Value::Boolean:
        *ok = other.m_value.isBoolean();
        return Value(*ok && m_value.asBoolean() != other.m_value.asBoolean());
    case Value::Integer:
        delta = Value(other.m_value.asInteger() - m_value.asInteger());
        break;
    case Value::Float:
        delta = Value(other.m_value.asFloat() - m_value.asFloat());
        break;
    case Value::Complex:
        *ok = !other.m_value.isEmpty();
        return Value(other.m_value.asComplex() - m_value.asComplex());
    default:
        *ok = m_value == other.m_value;
        return Value();
    }
    *ok = other.m_value.isNumber();
    if (other.m_value.isFloat()) // 1 and 1.5
        delta = Value(other.m_value.asFloat() - m_value.asFloat());
    delta.setFormat(m_value.format());
    return delta;
}

/// 0.1 and 0.2 go on with 0.3, not with 0.30000000000000004. A second needs all digits of a time.
static Value counted(Number number, Value::Format format)
{
    const bool isTime = format == Value::Format::Time || format == Value::Format::DateTime;
    return Value(isTime ? number : QString::number(number, 'g', std::numeric_limits<Number>::digits10).toDouble());
}

Value AutoFillSequenceEntry::advanced(int steps, const Value &delta) const
{
    if (!m_names.isEmpty()) {
        const qint64 count = m_names.size();
        const qint64 place = (m_place + steps * qint64(delta.asInteger())) % count;
        return Value(m_names.at(int(place < 0 ? place + count : place)));
    }
    if (delta.isEmpty())
        return m_value;
    if (m_kind == Kind::CountedText) {
        const qint64 number = m_digits.toInt() + steps * qint64(delta.asInteger());
        return Value(m_before + QString::number(std::max<qint64>(number, 0)).rightJustified(m_digits.size(), '0') + m_behind);
    }
    Value value;
    switch (m_value.type()) {
    case Value::Boolean:
        return Value(m_value.asBoolean() != (delta.asBoolean() && steps % 2 != 0));
    case Value::Integer:
        value = delta.isFloat() ? counted(m_value.asFloat() + steps * delta.asFloat(), delta.format()) : Value(m_value.asInteger() + steps * delta.asInteger());
        break;
    case Value::Float:
        value = counted(m_value.asFloat() + steps * delta.asFloat(), delta.format());
        break;
    case Value::Complex:
        value = Value(m_value.asComplex() + Number(steps) * delta.asComplex());
        break;
    default:
        return m_value;
    }
    value.setFormat(delta.format());
    return value;
}

QList<Value> AutoFillSequence::deltasFor(int length) const
{
    QList<Value> deltas;
    for (int i = 0; i + length < count(); ++i) {
        bool ok = false;
        const Value delta = at(i).deltaTo(at(i + length), &ok);
        if (i < length)
            deltas.append(delta);
        // The last bits of 8:30 - 8:15 and 8:45 - 8:30 differ.
        const Value &former = deltas.at(i % length);
        if (!ok || (delta != former && at(i).valueAfter(1, former) != at(i + length).value()))
            return {};
    }
    return deltas;
}

QList<Value> AutoFillSequence::findInterval() const
{
    for (int length = 1; 2 * length <= count(); ++length) { // all steps of the pattern are seen
        const QList<Value> deltas = deltasFor(length);
        if (!deltas.isEmpty())
            return deltas;
    }
    return QVector<Value>(count()).toList(); // each is copied as it is
}
