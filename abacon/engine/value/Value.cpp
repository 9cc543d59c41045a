// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Value.h"

#include "CalculationSettings.h"
#include "ColumnIndex.h"
#include "ValueStorage.h"

#include <KLocalizedString>

#include <QDebug>
#include <QPoint>
#include <QSize>
#include <QTextStream>

#include <cmath>
#include <limits>
#include <optional>

namespace Orvanta::Abacon
{
// Holds the values of cells as a type, a format and a union: booleans, integers and floats lie in
// the union itself, while complex numbers, texts, errors and arrays are counted content that
// copies share. The content's class must match the type, as the casts go by the type alone.
// Content starts with one user, release() deletes it after the last, and setElement() copies a
// shared array before it writes. Dates and times are numbers of days from the settings' reference
// date, marked by their format. Equality and order of numbers go through compare(), which forgives
// rounding errors.
struct Value::ComplexContent : Shared {
    explicit ComplexContent(const std::complex<Number> &number)
        : number(number) { }
    std::complex<Number> number;
};

struct Value::TextContent : Shared {
    explicit TextContent(const QString &text = QString())
        : text(text) { }
    QString text;
};

struct Value::ArrayContent : Shared {
    ArrayContent() = default;
    ArrayContent(const ValueStorage &elements, const QSize &size)
        : elements(elements)
        , size(size.expandedTo(QSize(elements.columns(), elements.rows())))
    {
    }
    ValueStorage elements; // counted from 1
    QSize size = QSize(0, 0); // at least as large as the elements need

    // Counts how often columnIndex() was asked for a column, until an index is worth building.
    struct SearchedColumn {
        int searches = 0;
        std::optional<ColumnIndex> index;
    };
    // Mutable because the const columnIndex() fills it. It belongs to the shared content, so an
    // index built through one copy serves the others too.
    mutable QHash<unsigned, SearchedColumn> searchedColumns;
};

static constexpr double millisecondsOfDay = 86400000;

static double dayFraction(const QTime &time)
{
    return time.msecsSinceStartOfDay() / millisecondsOfDay;
}

/// Rounded down, and as near as an integer can be to what lies outside its range.
static qint64 floored(Number number)
{
    // A double holds 2^63 exactly, but not the largest qint64, one less. Testing against it first
    // keeps the cast in the last line within range; outside it, the conversion would be undefined.
    constexpr Number limit = 9223372036854775808.0; // 2^63
    if (std::isnan(number))
        return 0;
    if (number >= limit)
        return std::numeric_limits<qint64>::max();
    return number <= -limit ? std::numeric_limits<qint64>::min() : qint64(std::floor(number));
}

// Takes over the content without counting a user, since new content already starts at 1. Content
// that another Value holds must not be passed, or it would be deleted while still in use.
Value::Value(Type type, Format format, Shared *content)
    : m_shared(content)
    , m_type(type)
    , m_format(quint16(format))
{
}

Value::Value(Type type)
{
    switch (type) {
    case Empty:
        break;
    case Boolean:
        *this = Value(false);
        break;
    // The literal picks the constructor: 0 makes an Integer, 0.0 a Float.
    case Integer:
        *this = Value(0);
        break;
    case Float:
        *this = Value(0.0);
        break;
    case Complex:
        *this = Value(std::complex<Number>());
        break;
    case String:
    // Errors get the text format here as well; errorValue() resets it for the predefined ones.
    case Error:
        *this = Value(type, Format::String, new TextContent);
        break;
    case Array:
        *this = Value(type, Format::None, new ArrayContent);
        break;
    }
}

Value::Value(bool value)
    : m_integer(value)
    , m_type(Boolean)
    , m_format(quint16(Format::Boolean))
{
}

Value::Value(qint64 value)
    : m_integer(value)
    , m_type(Integer)
    , m_format(quint16(Format::Number))
{
}

Value::Value(int value)
    : Value(qint64(value))
{
}

Value::Value(Number value)
    : m_number(value)
    , m_type(Float)
    , m_format(quint16(Format::Number))
{
}

Value::Value(const std::complex<Number> &value)
    : Value(Complex, Format::Number, new ComplexContent(value))
{
}

Value::Value(const QString &value)
    : Value(String, Format::String, new TextContent(value))
{
}

Value::Value(const char *value)
    : Value(QString::fromUtf8(value))
{
}

// Adds the part of the day to the whole days: with 1899-12-30 as reference date, 2012-03-07 18:00
// is 40975 + 0.75. Date and time are taken as they stand in the QDateTime, without converting its
// zone.
Value::Value(const QDateTime &value, const CalculationSettings *settings)
    : Value(Number(settings->referenceDate().daysTo(value.date())) + dayFraction(value.time()))
{
    setFormat(Format::DateTime);
}

Value::Value(const QTime &value, const CalculationSettings *)
    : Value(dayFraction(value))
{
    setFormat(Format::Time);
}

// A date alone is an Integer, unlike a time or a date with time, which are Floats.
Value::Value(const QDate &value, const CalculationSettings *settings)
    : Value(qint64(settings->referenceDate().daysTo(value)))
{
    setFormat(Format::Date);
}

Value::Value(const ValueStorage &elements, const QSize &size)
    : Value(Array, Format::None, new ArrayContent(elements, size))
{
}

// Must be called only for types with shared content, as the destructor does; for others the
// pointer would be the bits of a number. deref() returns false when the last user has gone.
void Value::release()
{
    if (!m_shared->users.deref())
        delete m_shared;
}

const Value &Value::empty()
{
    static const Value value{};
    return value;
}

// Differs from empty() only in the 1 in m_integer, which copies carry along and isNull() looks
// for. To operator== both are the same.
const Value &Value::null()
{
    static const Value value = [] {
        Value null;
        null.m_integer = 1;
        return null;
    }();
    return value;
}

static Value errorValue(const QString &message)
{
    Value error(Value::Error);
    error.setError(message);
    error.setFormat(Value::Format::None);
    return error;
}

// The message is translated at the first call and then kept, as with the errors below, so a
// language chosen later doesn't change it.
const Value &Value::errorCIRCLE()
{
    static const Value error = errorValue(i18nc("Error: circular formula dependency", "#CIRCLE!"));
    return error;
}

const Value &Value::errorDEPEND()
{
    static const Value error = errorValue(i18nc("Error: broken cell reference", "#DEPEND!"));
    return error;
}

const Value &Value::errorDIV0()
{
    static const Value error = errorValue(i18nc("Error: division by zero", "#DIV/0!"));
    return error;
}

const Value &Value::errorNA()
{
    static const Value error = errorValue(i18nc("Error: not available", "#N/A"));
    return error;
}

const Value &Value::errorNAME()
{
    static const Value error = errorValue(i18nc("Error: unknown function name", "#NAME?"));
    return error;
}

const Value &Value::errorNUM()
{
    static const Value error = errorValue(i18nc("Error: number out of range", "#NUM!"));
    return error;
}

const Value &Value::errorNULL()
{
    static const Value error = errorValue(i18nc("Error: empty intersecting area", "#NULL!"));
    return error;
}

const Value &Value::errorPARSE()
{
    static const Value error = errorValue(i18nc("Error: formula not parseable", "#PARSE!"));
    return error;
}

const Value &Value::errorREF()
{
    static const Value error = errorValue(i18nc("Error: invalid cell/array reference", "#REF!"));
    return error;
}

const Value &Value::errorVALUE()
{
    static const Value error = errorValue(i18nc("Error: wrong (number of) function argument(s)", "#VALUE!"));
    return error;
}

bool Value::isNull() const
{
    return m_type == Empty && m_integer != 0;
}

bool Value::isZero() const
{
    return isNumber() && isZero(asFloat());
}

bool Value::asBoolean() const
{
    return m_type == Boolean && m_integer != 0;
}

// Integers don't take the way through asFloat(), which would lose digits beyond 2^53. Floats are
// rounded down, not cut: -1.5 gives -2.
qint64 Value::asInteger() const
{
    return m_type == Integer ? m_integer : floored(asFloat());
}

// The slower part of asFloat(), for all types but Float. A boolean gives 0 even if it is true, and
// a complex number loses its imaginary part.
Number Value::convertedToFloat() const
{
    switch (m_type) {
    case Integer:
        return Number(m_integer);
    case Complex:
        return asComplex().real();
    default:
        return 0.0;
    }
}

std::complex<Number> Value::asComplex() const
{
    return m_type == Complex ? static_cast<const ComplexContent *>(m_shared)->number : std::complex<Number>(asFloat());
}

QString Value::asString() const
{
    return m_type == String ? static_cast<const TextContent *>(m_shared)->text : QString();
}

// The pointer leads into the shared content and is good only while some Value still holds it.
const QString *Value::text() const
{
    return m_type == String ? &static_cast<const TextContent *>(m_shared)->text : nullptr;
}

QString Value::errorMessage() const
{
    return m_type == Error ? static_cast<const TextContent *>(m_shared)->text : QString();
}

// The format is not looked at, so a date comes out as its number of days. Complex numbers and
// arrays give an invalid QVariant.
QVariant Value::asVariant() const
{
    switch (m_type) {
    case Empty:
        return QVariant(0);
    case Boolean:
        return QVariant(asBoolean());
    case Integer:
        return QVariant(m_integer);
    case Float:
        return QVariant(m_number);
    case String:
        return QVariant(asString());
    case Error:
        return QVariant(errorMessage());
    default:
        return QVariant();
    }
}

QDateTime Value::asDateTime(const CalculationSettings *settings) const
{
    // asInteger() rounds down, so the rest is never negative, even before the reference date:
    // -0.25 is day -1 plus 0.75, thus 18:00 on the day before. Rounding to milliseconds removes
    // the errors of the binary fraction.
    const qint64 milliseconds = std::llround((asFloat() - Number(asInteger())) * millisecondsOfDay);
    // UTC has no summer time, so no hour is skipped or doubled. Should the rest round up to a full
    // day, addMSecs() moves on to the next date.
    return QDateTime(asDate(settings), QTime(0, 0), Qt::UTC).addMSecs(milliseconds);
}

QDate Value::asDate(const CalculationSettings *settings) const
{
    return settings->referenceDate().addDays(asInteger());
}

QTime Value::asTime(const CalculationSettings *settings) const
{
    Q_UNUSED(settings)
    const qint64 milliseconds = std::llround((asFloat() - Number(asInteger())) * millisecondsOfDay);
    // QTime wraps at midnight: a rest that rounds up to 86400000 milliseconds gives 00:00.
    return QTime(0, 0).addMSecs(int(milliseconds));
}

// Makes an error of whatever the value was, but keeps its format.
void Value::setError(const QString &message)
{
    *this = Value(Error, format(), new TextContent(message));
}

unsigned Value::columns() const
{
    return m_type == Array ? unsigned(static_cast<const ArrayContent *>(m_shared)->size.width()) : 1;
}

unsigned Value::rows() const
{
    return m_type == Array ? unsigned(static_cast<const ArrayContent *>(m_shared)->size.height()) : 1;
}

unsigned Value::count() const
{
    return m_type == Array ? unsigned(static_cast<const ArrayContent *>(m_shared)->elements.count()) : 1;
}

// The storage counts from 1, callers from 0. A value that is no array returns itself for each
// position.
Value Value::element(unsigned column, unsigned row) const
{
    return m_type == Array ? static_cast<const ArrayContent *>(m_shared)->elements.lookup(int(column) + 1, int(row) + 1) : *this;
}

Value Value::element(unsigned index) const
{
    return m_type == Array ? static_cast<const ArrayContent *>(m_shared)->elements.data(int(index)) : *this;
}

// Other types get a shared empty storage, so callers can loop over the result without asking for
// the type.
const ValueStorage &Value::elements() const
{
    static const ValueStorage none;
    return m_type == Array ? static_cast<const ArrayContent *>(m_shared)->elements : none;
}

QPoint Value::elementPosition(unsigned index) const
{
    if (m_type != Array)
        return QPoint(0, 0);
    const ValueStorage &elements = static_cast<const ArrayContent *>(m_shared)->elements;
    return QPoint(elements.col(int(index)) - 1, elements.row(int(index)) - 1);
}

// Does nothing for values that are no array. Otherwise it writes into content of its own, so
// copies made earlier keep their elements.
void Value::setElement(unsigned column, unsigned row, const Value &value)
{
    if (m_type != Array)
        return;
    auto array = static_cast<ArrayContent *>(m_shared);
    // The assignment swaps in a copy, and the temporary gives up this value's share in the old
    // content. The pointer has to be fetched again, or the write below would reach the other
    // users.
    if (array->users.loadRelaxed() > 1) {
        *this = Value(Array, format(), new ArrayContent(array->elements, array->size));
        array = static_cast<ArrayContent *>(m_shared);
    }
    array->elements.insert(int(column) + 1, int(row) + 1, value);
    // Grows but never shrinks: in an array of 2 by 2, setting column 4 of row 0 makes it 5 columns
    // wide and leaves 2 rows.
    array->size = array->size.expandedTo(QSize(int(column) + 1, int(row) + 1));
    // The indexes describe the elements before the change. The counting of searches starts again
    // as well.
    array->searchedColumns.clear();
}

// Callers must search by themselves when they get null: in arrays of up to 100 rows, and for the
// first three calls on a column. The fourth builds the index, and later ones reuse it. The pointer
// is dead once setElement() clears the indexes or the content is deleted.
const ColumnIndex *Value::columnIndex(unsigned column) const
{
    constexpr int fewRows = 100, fewSearches = 3;
    if (m_type != Array || rows() <= fewRows)
        return nullptr;
    const auto array = static_cast<const ArrayContent *>(m_shared);
    ArrayContent::SearchedColumn &searched = array->searchedColumns[column];
    if (!searched.index && ++searched.searches > fewSearches)
        searched.index.emplace(array->elements, int(column));
    return searched.index ? &*searched.index : nullptr;
}

// Depends on which side asks: an empty value may be compared with an Integer, but an Integer not
// with an empty value. Arrays can't be compared on either side.
bool Value::allowComparison(const Value &other) const
{
    switch (other.m_type) {
    case Boolean:
    case Integer:
    case Float:
    case String:
        // Relies on the numbers in the enum: this lets in everything from Empty to String, and
        // keeps out Array and Error.
        return m_type <= String;
    case Empty:
        return m_type == Empty || m_type == String;
    case Complex:
        return m_type == String;
    case Error:
        return m_type == Error;
    default:
        return false;
    }
}

template<typename T>
static int order(const T &a, const T &b)
{
    return a < b ? -1 : (b < a ? 1 : 0);
}

/// The place of a type when values of several types are sorted; -1 for those that have no order.
static int rank(const Value &value)
{
    switch (value.type()) {
    case Value::Error:
        return 0;
    case Value::Empty:
        return 1;
    case Value::Integer:
    case Value::Float:
        return 2;
    case Value::String:
        return 3;
    case Value::Boolean:
        return 4;
    default:
        return -1;
    }
}

int Value::compare(const Value &other, Qt::CaseSensitivity caseSensitivity) const
{
    if (isError() && other.isError())
        return errorMessage() == other.errorMessage() ? 0 : 1;
    if (isError() || other.isError())
        return isError() ? -1 : 1;
    if (rank(*this) < 0 || rank(other) < 0)
        return 0;
    // Compared as integers, because as floats neighbours beyond 2^53 would count as equal.
    if (isInteger() && other.isInteger())
        return order(m_integer, other.m_integer);
    if (isNumber() && other.isNumber())
        return compare(asFloat(), other.asFloat());
    if (isBoolean() && other.isBoolean())
        return order(m_integer, other.m_integer);
    if (isString() && other.isString())
        return asString().compare(other.asString(), caseSensitivity);
    // An empty value has a text of length 0, so it equals "" and comes before "a", though their
    // ranks differ.
    if ((isEmpty() && other.isString()) || (isString() && other.isEmpty())) // an empty cell is an empty text
        return order(asString().length(), other.asString().length());
    // Only values of different kinds get here, so the content no longer matters: 5 comes before
    // "1", and "1" before false.
    return order(rank(*this), rank(other));
}

// Values that can't be compared are neither equal nor less nor greater, so a false less() doesn't
// mean greater or equal.
bool Value::equal(const Value &other, Qt::CaseSensitivity caseSensitivity) const
{
    return allowComparison(other) && compare(other, caseSensitivity) == 0;
}

bool Value::less(const Value &other, Qt::CaseSensitivity caseSensitivity) const
{
    return allowComparison(other) && compare(other, caseSensitivity) < 0;
}

bool Value::greater(const Value &other, Qt::CaseSensitivity caseSensitivity) const
{
    return allowComparison(other) && compare(other, caseSensitivity) > 0;
}

// Stricter than equal() about types: the Integer 1 and the Float 1.0 differ here, though compare()
// finds them equal.
bool Value::operator==(const Value &other) const
{
    if (m_type != other.m_type)
        return false;
    switch (m_type) {
    case Empty:
        return true;
    case Boolean:
    case Integer:
        return m_integer == other.m_integer;
    case Float:
        // Uses the tolerance of compare(), so a sum of 0.1 and 0.2 equals 0.3.
        return compare(m_number, other.m_number) == 0;
    case Complex:
        return asComplex() == other.asComplex();
    case Array: {
        const auto array = static_cast<const ArrayContent *>(m_shared);
        const auto otherArray = static_cast<const ArrayContent *>(other.m_shared);
        return rows() == other.rows() && columns() == other.columns() && array->elements == otherArray->elements;
    }
    // Strings and errors, both of which hold a TextContent.
    default:
        return static_cast<const TextContent *>(m_shared)->text == static_cast<const TextContent *>(other.m_shared)->text;
    }
}

bool Value::operator!=(const Value &other) const
{
    return !(*this == other);
}

int Value::compare(Number a, Number b)
{
    // A sum of amounts misses the same amount typed in by a few last bits.
    constexpr Number largest = std::numeric_limits<Number>::max();
    // The tolerance grows with the larger number: for 0.3 it is about 1e-15, far more than the
    // 5.6e-17 by which 0.1 + 0.2 misses it. Without the upper limit it would be infinite for an
    // infinite number, which would then equal every finite one.
    const Number tolerance = std::min(std::max(std::abs(a), std::abs(b)) * 0x1p-48, largest);
    const Number difference = a - b;
    if (difference > tolerance)
        return 1;
    return difference < -tolerance ? -1 : 0;
}

// A fixed limit, unlike the relative one in compare(): 1e-20 is zero here, yet compare(1e-20, 0)
// gives 1.
bool Value::isZero(Number x)
{
    return std::abs(x) < std::numeric_limits<Number>::epsilon();
}

uint qHash(const Value &value, uint seed)
{
    switch (value.type()) {
    case Value::Empty:
        return 0;
    case Value::Boolean:
        return value.asBoolean();
    case Value::String:
        return qHash(value.asString(), seed);
    case Value::Error:
        return qHash(value.errorMessage(), seed);
    // Only the first element counts, which keeps hashing cheap for large arrays. Those that begin
    // alike share a hash and are told apart by operator==.
    case Value::Array:
        return qHash(value.element(0, 0), seed);
    default: {
        // Drops the fraction, so the Integer 3 and the Float 3.0 get the same hash, as do 2.25 and
        // 2.75. Of complex numbers only the real part counts.
        const quint64 bits = quint64(value.isInteger() ? value.asInteger() : floored(std::trunc(value.asFloat())));
        // Mixes the upper bits into the lower ones, which alone survive the cast to 32 bits.
        return uint(bits ^ (bits >> 31));
    }
    }
}

QTextStream &operator<<(QTextStream &stream, Value::Type type)
{
    switch (type) {
    case Value::Empty:
        return stream << "Empty";
    case Value::Boolean:
        return stream << "Boolean";
    case Value::Integer:
        return stream << "Integer";
    case Value::Float:
        return stream << "Float";
    case Value::Complex:
        return stream << "Complex";
    case Value::String:
        return stream << "String";
    case Value::Array:
        return stream << "Array";
    case Value::Error:
        return stream << "Error";
    }
    return stream << "Unknown!";
}

QTextStream &operator<<(QTextStream &stream, const Value &value)
{
    stream << value.type();
    switch (value.type()) {
    case Value::Empty:
        return stream;
    case Value::Boolean:
        return stream << ": " << (value.asBoolean() ? "TRUE" : "FALSE");
    case Value::Integer:
        return stream << ": " << value.asInteger();
    case Value::Float:
        return stream << ": " << value.asFloat();
    // A negative imaginary part brings its own sign, so only the plus is added: "Complex: 1-2i".
    case Value::Complex:
        return stream << ": " << value.asComplex().real() << (value.asComplex().imag() >= 0 ? "+" : "") << value.asComplex().imag() << 'i';
    case Value::String:
        return stream << ": " << value.asString();
    case Value::Error:
        return stream << '(' << value.errorMessage() << ')';
    case Value::Array:
        break;
    }
    // Elements are written by this same operator, with semicolons between columns and bars between
    // rows: "Array: {Integer: 1;Integer: 2|Integer: 3;Integer: 4}".
    stream << ": {";
    for (unsigned row = 0; row < value.rows(); ++row) {
        if (row > 0)
            stream << '|';
        for (unsigned column = 0; column < value.columns(); ++column)
            stream << (column > 0 ? ";" : "") << value.element(column, row);
    }
    return stream << '}';
}

// Goes through the QTextStream operator, so both outputs have the same wording.
QDebug operator<<(QDebug stream, const Value &value)
{
    QString text;
    QTextStream textStream(&text);
    textStream << value;
    return stream << text;
}
}
