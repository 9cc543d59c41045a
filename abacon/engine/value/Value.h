// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"
#include "abaconodf_export.h"

#include <QAtomicInt>
#include <QDateTime>
#include <QMetaType>
#include <QString>
#include <QVariant>

#include <complex>
#include <utility>

class QDebug;
class QPoint;
class QSize;
class QTextStream;

namespace Orvanta::Abacon
{
class CalculationSettings;
class ColumnIndex;
class ValueStorage;

/**
 * The value of a cell or of a step in a calculation.
 *
 * Numbers and booleans lie in the value itself; texts and arrays are shared until
 * somebody changes them. A value that is no array acts as an array of one element
 * which stands at every position.
 */
class ABACONODF_EXPORT Value
{
public:
    enum Type {
        Empty = 0,
        Boolean = 1,
        Integer = 2,
        Float = 3,
        Complex = 4,
        String = 5,
        Array = 6,
        Error = 8,
    };

    /// How a number is meant, so that it can be shown that way.
    enum class Format : quint16 {
        None = 0,
        Boolean = 1,
        Number = 2,
        Percent = 3,
        Money = 4,
        DateTime = 5,
        Date = 6,
        Time = 7,
        String = 8,
        OtherMoney = 16, ///< not in the workbook's own currency: there is one of these for each Currency, by its index
    };

    Value() = default;
    explicit Value(Type type);
    explicit Value(bool value);
    explicit Value(qint64 value);
    explicit Value(int value);
    explicit Value(Number value);
    explicit Value(const std::complex<Number> &value);
    explicit Value(const QString &value);
    explicit Value(const char *value);
    Value(const QDateTime &value, const CalculationSettings *settings);
    Value(const QTime &value, const CalculationSettings *settings);
    Value(const QDate &value, const CalculationSettings *settings);
    Value(const ValueStorage &elements, const QSize &size);

    Value(const Value &other);
    Value(Value &&other) noexcept;
    Value &operator=(const Value &other);
    Value &operator=(Value &&other) noexcept;
    ~Value();

    static const Value &empty();
    /// An empty value that stands for an argument left out.
    static const Value &null();
    static const Value &errorCIRCLE();
    static const Value &errorDEPEND();
    static const Value &errorDIV0();
    static const Value &errorNA();
    static const Value &errorNAME();
    static const Value &errorNUM();
    static const Value &errorNULL();
    static const Value &errorPARSE();
    static const Value &errorREF();
    static const Value &errorVALUE();

    Type type() const { return Type(m_type); }
    Format format() const { return Format(m_format); }
    void setFormat(Format format) { m_format = quint16(format); }
    static bool isMoney(Format format) { return format == Format::Money || format >= Format::OtherMoney; }

    bool isNull() const;
    bool isEmpty() const { return m_type == Empty; }
    bool isBoolean() const { return m_type == Boolean; }
    bool isInteger() const { return m_type == Integer; }
    bool isFloat() const { return m_type == Float; }
    bool isComplex() const { return m_type == Complex; }
    bool isString() const { return m_type == String; }
    bool isArray() const { return m_type == Array; }
    bool isError() const { return m_type == Error; }
    /// Integer, Float or Complex.
    bool isNumber() const { return m_type >= Integer && m_type <= Complex; }
    bool isZero() const;

    // The content as it is. Other types give false, 0 or an empty text: ValueConverter converts.
    bool asBoolean() const;
    qint64 asInteger() const; ///< rounded down
    Number asFloat() const { return m_type == Float ? m_number : convertedToFloat(); }
    std::complex<Number> asComplex() const;
    QString asString() const;
    /// The same without a copy, for which threads would wait for each other; null for other types.
    const QString *text() const;
    QString errorMessage() const;
    QVariant asVariant() const;
    QDateTime asDateTime(const CalculationSettings *settings) const;
    QDate asDate(const CalculationSettings *settings) const;
    QTime asTime(const CalculationSettings *settings) const;

    void setError(const QString &message);

    // Arrays, counted from 0
    unsigned columns() const;
    unsigned rows() const;
    /// How many elements are stored; arrays are sparse.
    unsigned count() const;
    Value element(unsigned column, unsigned row) const;
    /// The stored element at `index`, row by row.
    Value element(unsigned index) const;
    /// All stored elements; none for values that are no array.
    const ValueStorage &elements() const;
    /// Where the stored element at `index` stands.
    QPoint elementPosition(unsigned index) const;
    void setElement(unsigned column, unsigned row, const Value &value);
    /// Where the values of a column stand; null for other values, and as long as nobody searches often.
    const ColumnIndex *columnIndex(unsigned column) const;

    bool allowComparison(const Value &other) const;
    /// Negative, 0 or positive. Errors come first, then empty values, numbers, texts and booleans.
    int compare(const Value &other, Qt::CaseSensitivity caseSensitivity = Qt::CaseSensitive) const;
    bool equal(const Value &other, Qt::CaseSensitivity caseSensitivity = Qt::CaseSensitive) const;
    bool less(const Value &other, Qt::CaseSensitivity caseSensitivity = Qt::CaseSensitive) const;
    bool greater(const Value &other, Qt::CaseSensitivity caseSensitivity = Qt::CaseSensitive) const;

    /// The same type and content; the format doesn't count.
    bool operator==(const Value &other) const;
    bool operator!=(const Value &other) const;

    /// -1, 0 or 1; numbers that differ only by the rounding errors of a calculation are equal.
    static int compare(Number a, Number b);
    static bool isZero(Number x);

private:
    /// Content that doesn't fit into the value itself.
    struct Shared {
        QAtomicInt users{1};
        virtual ~Shared() = default;
    };
    struct ComplexContent;
    struct TextContent;
    struct ArrayContent;

    Value(Type type, Format format, Shared *content);
    Number convertedToFloat() const;
    bool isShared() const { return m_type >= Complex; }
    void release();

    union {
        qint64 m_integer = 0; // also booleans, and 1 for the null value
        Number m_number;
        Shared *m_shared; // from Complex on, never null
    };
    quint8 m_type = Empty;
    quint16 m_format = 0;
};

inline Value::Value(const Value &other)
    : m_integer(other.m_integer)
    , m_type(other.m_type)
    , m_format(other.m_format)
{
    if (isShared())
        m_shared->users.ref();
}

inline Value::Value(Value &&other) noexcept
    : m_integer(other.m_integer)
    , m_type(other.m_type)
    , m_format(other.m_format)
{
    other.m_type = Empty;
    other.m_integer = 0;
}

inline Value &Value::operator=(const Value &other)
{
    return *this = Value(other);
}

inline Value &Value::operator=(Value &&other) noexcept
{
    std::swap(m_integer, other.m_integer);
    std::swap(m_type, other.m_type);
    std::swap(m_format, other.m_format);
    return *this;
}

inline Value::~Value()
{
    if (isShared())
        release();
}

ABACONODF_EXPORT uint qHash(const Value &value, uint seed = 0);
ABACONODF_EXPORT QTextStream &operator<<(QTextStream &stream, Value::Type type);
ABACONODF_EXPORT QTextStream &operator<<(QTextStream &stream, const Value &value);
ABACONODF_EXPORT QDebug operator<<(QDebug stream, const Value &value);
}
Q_DECLARE_TYPEINFO(Orvanta::Abacon::Value, Q_MOVABLE_TYPE);
Q_DECLARE_METATYPE(Orvanta::Abacon::Value)
