// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Style.h"

#include <QSharedData>

namespace Orvanta::Abacon
{
/**
 * One attribute of a style, never changed once it stands.
 *
 * Equal attributes are one object wherever possible: styles and the style
 * storage hold them through SharedSubStyle. The base class itself is the mark
 * of the default style.
 */
class ABACONODF_EXPORT SubStyle : public QSharedData
{
public:
    virtual ~SubStyle();

    virtual Style::Key type() const;
    virtual void dump() const;
    virtual QString debugData(bool withName = true) const;
    virtual uint subStyleHash() const;

    static QString name(Style::Key key);
};

/// A handle to a sub-style; never null. Handles are equal when they point at the same object.
class ABACONODF_EXPORT SharedSubStyle
{
public:
    SharedSubStyle(); ///< the mark of the default style
    SharedSubStyle(const SubStyle *subStyle); // NOLINT: an object becomes its handle

    const SubStyle *data() const { return m_subStyle.data(); }
    const SubStyle *operator->() const { return m_subStyle.data(); }

    bool operator==(const SharedSubStyle &other) const { return m_subStyle == other.m_subStyle; }
    bool operator!=(const SharedSubStyle &other) const { return m_subStyle != other.m_subStyle; }
    bool operator<(const SharedSubStyle &other) const { return std::less<>()(m_subStyle.data(), other.m_subStyle.data()); }

private:
    QExplicitlySharedDataPointer<const SubStyle> m_subStyle;
};
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::SharedSubStyle, Q_MOVABLE_TYPE);
