// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include <numeric>

namespace Orvanta::Abacon::Functions
{
/// One of the arguments as result; a reference stays one.
static Value argument(const Call &call, int index)
{
    if (call.extra)
        call.extra->chosen = index;
    if (call.isReference(index))
        call.extra->result = call.region(index);
    return call.args.at(index).isNull() ? Value(0) : call.args.at(index);
}

/// One of the arguments that decide; all others may as well read the formula itself.
static const Value &compared(const Call &call, int index)
{
    if (call.extra)
        call.extra->compared.insert(index);
    return call.args.at(index);
}

static Value ifFunction(const Call &call, bool condition, std::optional<Value>, std::optional<Value>)
{
    const int index = condition ? 1 : 2;
    return index < call.args.count() ? argument(call, index) : Value(condition);
}

/// The result beside the first condition that holds.
static Value ifs(const Call &call, QVector<Value> pairs)
{
    for (int i = 0; i + 1 < pairs.count(); i += 2) {
        const Value &value = compared(call, i);
        if (value.isError())
            return value;
        bool isTruth = true;
        const bool condition = call.converter().asBoolean(value, &isTruth).asBoolean();
        if (!isTruth)
            return Value::errorVALUE();
        if (condition)
            return argument(call, i + 1);
    }
    return Value::errorNA();
}

/// The result beside the first value that is the same, or the last one that stands alone.
static Value switchFunction(const Call &call, Value value, QVector<Value> pairs)
{
    if (value.isError())
        return value;
    for (int i = 0; i + 1 < pairs.count(); i += 2) {
        const Value &candidate = compared(call, i + 1);
        const bool isSameKind = candidate.type() == value.type() || (candidate.isNumber() && value.isNumber());
        if (isSameKind && !candidate.isError() && candidate.compare(value, Qt::CaseInsensitive) == 0)
            return argument(call, i + 2);
    }
    return pairs.count() % 2 == 1 ? argument(call, pairs.count()) : Value::errorNA();
}

static Value choose(const Call &call, int index, QVector<Value> choices)
{
    return index >= 1 && index <= choices.count() ? argument(call, index) : Value::errorVALUE();
}

static Value ifError(const Call &call, Value value, Value)
{
    return argument(call, value.isError() ? 1 : 0);
}

static Value ifNa(const Call &call, Value value, Value)
{
    return argument(call, value == Value::errorNA() ? 1 : 0);
}

/// Truth values and numbers; texts count only when they stand in the formula itself.
static void collectTruths(const Call &call, const Value &value, bool isLiteral, QVector<bool> &truths, Value &error)
{
    bool ok = true;
    if (value.isArray()) {
        for (unsigned i = 0; i < value.count(); ++i)
            collectTruths(call, value.element(i), false, truths, error);
    } else if (value.isError()) {
        error = value;
    } else if (value.isBoolean() || value.isNumber() || isLiteral) {
        truths.append(call.converter().asBoolean(value, &ok).asBoolean());
        if (!ok)
            error = Value::errorVALUE();
    }
}

static Value fold(const Call &call, const QVector<Range> &ranges, bool (*join)(bool, bool))
{
    QVector<bool> truths;
    Value error;
    for (int i = 0; i < ranges.count(); ++i)
        collectTruths(call, ranges.at(i).value, !call.isReference(i), truths, error);
    if (error.isError())
        return error;
    if (truths.isEmpty())
        return Value::errorVALUE();
    return Value(std::accumulate(truths.cbegin() + 1, truths.cend(), truths.first(), join));
}

static Value andFunction(const Call &call, QVector<Range> values)
{
    return fold(call, values, [](bool a, bool b) { return a && b; });
}

static Value orFunction(const Call &call, QVector<Range> values)
{
    return fold(call, values, [](bool a, bool b) { return a || b; });
}

static Value xorFunction(const Call &call, QVector<Range> values)
{
    return fold(call, values, [](bool a, bool b) { return a != b; });
}

static bool notFunction(bool value)
{
    return !value;
}

static bool trueFunction()
{
    return true;
}

static bool falseFunction()
{
    return false;
}

Table logicFunctions()
{
    return {
        entry<andFunction>("AND"),
        entry<choose>("CHOOSE", AcceptsErrors | Chooses),
        entry<falseFunction>("FALSE"),
        entry<ifFunction>("IF", AcceptsErrors | Chooses),
        entry<ifError>("IFERROR", AcceptsErrors | Chooses),
        entry<ifNa>("IFNA", AcceptsErrors | Chooses),
        entry<ifs>("IFS", "COM.MICROSOFT.IFS", AcceptsErrors | Chooses),
        entry<notFunction>("NOT"),
        entry<orFunction>("OR"),
        entry<switchFunction>("SWITCH", "COM.MICROSOFT.SWITCH", AcceptsErrors | Chooses),
        entry<trueFunction>("TRUE"),
        entry<xorFunction>("XOR"),
    };
}
}
