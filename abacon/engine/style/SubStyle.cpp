// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SubStyle.h"

#include "Currency.h"

#include <QBrush>
#include <QColor>
#include <QDebug>
#include <QPen>
#include <QVariant>

namespace Orvanta::Abacon
{
namespace
{
// Implements sub-styles, the single attributes that make up a style. A table gives every key a
// name and a kind of value; createSubStyle() looks the key up there and builds the SubStyleOne
// with the matching type. The template leaves what differs between types to small overloads of
// equal, isOff, hash and text, which have to agree: values that are equal must have the same hash.
// As the template's members are defined here, createSubStyle() is also what instantiates them for
// each type.
enum class ValueKind {
    None,
    Text,
    Pen,
    Number,
    Points,
    Flag,
    Money,
    Brush,
    Color,
    Look,
};

/// What each key holds, by its number.
constexpr struct {
    // Rows stand in the order of Style::Key, as the key's number is the index.
    const char *name;
    ValueKind kind;
} attributes[] = {
    {"Default style", ValueKind::None},
    {"Named style", ValueKind::Text},
    {"Left pen", ValueKind::Pen},
    {"Right pen", ValueKind::Pen},
    {"Top pen", ValueKind::Pen},
    {"Bottom pen", ValueKind::Pen},
    {"Fall diagonal pen", ValueKind::Pen},
    {"Go up diagonal pen", ValueKind::Pen},
    {"Horz. alignment", ValueKind::Number},
    {"Vert. alignment", ValueKind::Number},
    {"Wrap text", ValueKind::Flag},
    {"Vertical text", ValueKind::Flag},
    {"Angle", ValueKind::Number},
    {"Shrink to Fit", ValueKind::Flag},
    {"Indentation", ValueKind::Points},
    {"Prefix", ValueKind::Text},
    {"Postfix", ValueKind::Text},
    {"Precision", ValueKind::Number},
    {"Thousands separator", ValueKind::Flag},
    {"Format type", ValueKind::Number},
    {"Float format", ValueKind::Number},
    {"Float color", ValueKind::Number},
    {"Currency", ValueKind::Money},
    {"Custom format", ValueKind::Text},
    {"Background brush", ValueKind::Brush},
    {"Background color", ValueKind::Color},
    {"Font color", ValueKind::Color},
    {"Font family", ValueKind::Text},
    {"Font size", ValueKind::Points},
    {"Font bold", ValueKind::Flag},
    {"Font italic", ValueKind::Flag},
    {"Font strikeout", ValueKind::Flag},
    {"Font underline", ValueKind::Flag},
    {"Do not print text", ValueKind::Flag},
    {"Not protected", ValueKind::Flag},
    {"Hide all", ValueKind::Flag},
    {"Hide formula", ValueKind::Flag},
    {"Format sections", ValueKind::Text},
    {"Kept look", ValueKind::Text},
    {"Waiting format", ValueKind::Look},
    {"Wraps for breaks", ValueKind::Flag},
};
// Catches a missing row but not two swapped ones. With different kinds, these would make
// createSubStyle() build another type than SharedSubStyle::value() casts to.
static_assert(std::size(attributes) == Style::LastKey + 1);

bool equal(const QPen &a, const QPen &b)
{
    // No line is no line, whatever its width.
    return a == b || (a.style() == Qt::NoPen && b.style() == Qt::NoPen);
}
// Pens still go to the function above, as a plain function is preferred to a template that fits
// equally well.
template<class T>
bool equal(const T &a, const T &b)
{
    return a == b;
}

// For whole numbers 0 is off, flags included; the precision is an exception that the member
// isOff() handles.
bool isOff(int value) { return value == 0; }
bool isOff(double value) { return value == 0; }
bool isOff(const QString &value) { return value.isEmpty(); }
bool isOff(const QColor &value) { return !value.isValid(); }
bool isOff(const QBrush &value) { return value.style() == Qt::NoBrush; }
bool isOff(const QPen &value) { return value.style() == Qt::NoPen; }
bool isOff(const Currency &value) { return value == Currency(); }
bool isOff(const Style &value) { return value.isEmpty(); }

uint hash(int value) { return ::qHash(value); }
uint hash(double value) { return ::qHash(value); }
uint hash(const QString &value) { return ::qHash(value); }
uint hash(const QColor &value) { return ::qHash(value.rgba()); }
uint hash(const QBrush &value) { return hash(value.color()) ^ (91 * value.style()); }
// Pens without a line all hash to 0, since equal() treats them as the same. The width is left out,
// so two solid blue pens of width 1 and 2 share a hash and only equal() tells them apart.
uint hash(const QPen &value) { return value.style() == Qt::NoPen ? 0 : hash(value.color()) ^ (37 * value.style()); }
uint hash(const Currency &value) { return ::qHash(value.code()); }
uint hash(const Style &value) { return qHash(value); }

QString text(const QString &value) { return value; }
QString text(const Currency &value) { return value.symbol(); }
QString text(const Style &value) { return QString::number(value.formatType()); }
template<class T>
QString text(const T &value)
{
    QString result;
    QDebug(&result) << value;
    return result;
}
}

SubStyle::~SubStyle() = default;

QString SubStyle::name(Style::Key key)
{
    // A key outside the table gives an empty name instead of a read past its end.
    return key >= 0 && key <= Style::LastKey ? QString::fromLatin1(attributes[key].name) : QString();
}

QString SubStyle::debugData(bool withName) const
{
    return withName ? name(type()) : QString();
}

template<class T>
bool SubStyleOne<T>::isOff() const
{
    if constexpr (std::is_same_v<T, int>) {
        // Zero decimals are a real setting, so only -1 says nothing here: a precision of 0 gives
        // false, while an angle of 0 gives true below.
        if (type() == Style::Precision)
            return value == -1;
    }
    // The qualifier is needed because the member of the same name hides the free overloads.
    return Abacon::isOff(value);
}

template<class T>
SubStyleOne<T>::SubStyleOne(Style::Key type, const T &v)
    : SubStyle(type, hash(v))
    , value(v)
{
}

template<class T>
QString SubStyleOne<T>::debugData(bool withName) const
{
    return withName ? name(type()) + ' ' + text(value) : text(value);
}

template<class T>
bool SubStyleOne<T>::hasValueOf(const SubStyle &other) const
{
    // The cast holds because operator== compares the keys first, and the key decides T.
    return equal(value, static_cast<const SubStyleOne<T> &>(other).value);
}

SharedSubStyle::SharedSubStyle()
{
    // One object serves all default handles, since handles are compared by address.
    static const QExplicitlySharedDataPointer<const SubStyle> mark(new SubStyle);
    m_subStyle = mark;
}

SharedSubStyle Style::createSubStyle(Key key, const QVariant &value)
{
    if (key < 0 || key > LastKey)
        return SharedSubStyle();

    switch (attributes[key].kind) {
    case ValueKind::None: break;
    case ValueKind::Text: return new SubStyleOne<QString>(key, value.toString());
    case ValueKind::Pen: return new SubStyleOne<QPen>(key, value.value<QPen>());
    case ValueKind::Number: return new SubStyleOne<int>(key, value.toInt());
    case ValueKind::Points: return new SubStyleOne<double>(key, value.toDouble());
    // toBool() brings flags to 0 or 1, so those made from a 5 and a 1 end up equal.
    case ValueKind::Flag: return new SubStyleOne<int>(key, value.toBool());
    case ValueKind::Money: return new SubStyleOne<Currency>(key, value.value<Currency>());
    case ValueKind::Brush: return new SubStyleOne<QBrush>(key, value.value<QBrush>());
    case ValueKind::Color: return new SubStyleOne<QColor>(key, value.value<QColor>());
    case ValueKind::Look: return new SubStyleOne<Style>(key, value.value<Style>());
    }
    return SharedSubStyle();
}
}
