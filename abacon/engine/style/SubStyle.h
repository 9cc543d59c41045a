// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Style.h"

#include <QSharedData>

#include <functional>

namespace Orvanta::Abacon
{
/**
 * One attribute of a style, never changed once it stands.
 *
 * Styles and the style storage share them through SharedSubStyle. The base
 * class itself is the mark of the default style, all others are SubStyleOne.
 */
class ABACONODF_EXPORT SubStyle : public QSharedData
{
public:
    SubStyle() = default;
    virtual ~SubStyle();

    Style::Key type() const { return m_type; }
    bool operator==(const SubStyle &other) const { return m_type == other.m_type && hasValueOf(other); }

    /// Whether it says no more than its absence, as long as no parent sets the same key.
    virtual bool isOff() const { return true; }
    uint subStyleHash() const { return m_hash; }
    virtual QString debugData(bool withName = true) const;
    static QString name(Style::Key key);

protected:
    SubStyle(Style::Key type, uint valueHash)
        : m_type(type), m_hash(valueHash * 31 + uint(type) * 0x9e3779b9u) { }
    virtual bool hasValueOf(const SubStyle &) const { return true; }

private:
    const Style::Key m_type = Style::DefaultStyleKey;
    const uint m_hash = 0;
};

/// T is int (also for flags and enumerations), double, QString, QPen, QBrush, QColor, Currency or Style.
template<class T>
class SubStyleOne : public SubStyle
{
public:
    SubStyleOne(Style::Key type, const T &value);

    bool isOff() const override;
    QString debugData(bool withName = true) const override;

    const T value;

protected:
    bool hasValueOf(const SubStyle &other) const override;
};

/// A handle to a sub-style; never null. Handles are equal when they point at the same object.
class ABACONODF_EXPORT SharedSubStyle
{
public:
    SharedSubStyle(); ///< the mark of the default style
    SharedSubStyle(const SubStyle *subStyle)
        : m_subStyle(subStyle) { }

    const SubStyle &operator*() const { return *m_subStyle; }
    const SubStyle *operator->() const { return m_subStyle.data(); }
    const SubStyle *data() const { return m_subStyle.data(); }

    /// Only for the type that belongs to the sub-style's key.
    template<class T>
    const T &value() const
    {
        return static_cast<const SubStyleOne<T> *>(m_subStyle.data())->value;
    }

    bool operator==(const SharedSubStyle &other) const { return m_subStyle == other.m_subStyle; }
    bool operator!=(const SharedSubStyle &other) const { return m_subStyle != other.m_subStyle; }
    bool operator<(const SharedSubStyle &other) const { return std::less<const SubStyle *>()(data(), other.data()); }

private:
    QExplicitlySharedDataPointer<const SubStyle> m_subStyle;
};

inline uint qHash(const SharedSubStyle &subStyle, uint seed = 0)
{
    return ::qHash(subStyle.data(), seed);
}
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::SharedSubStyle, Q_MOVABLE_TYPE);
