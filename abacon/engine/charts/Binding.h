// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QExplicitlySharedDataPointer>
#include <QMetaType>

class QAbstractItemModel;

namespace Orvanta::Abacon
{
class Region;

/**
 * Ties a range of cells to the model through which a chart reads it.
 *
 * Copies are one binding: they share the model, which lives as long as the last of them.
 */
class ABACONODF_EXPORT Binding
{
public:
    Binding();
    explicit Binding(const Region &region);
    Binding(const Binding &other);
    ~Binding();
    Binding &operator=(const Binding &other);

    bool isEmpty() const;
    QAbstractItemModel *model() const;
    const Region &region() const;
    void setRegion(const Region &region);

    /// Nobody reads the model any more; undoing what happened to its cells doesn't bring it back.
    void release();
    bool isReleased() const;

    /// Tells the model that these cells have changed.
    void update(const Region &region);

    bool operator==(const Binding &other) const { return d == other.d; }
    bool operator!=(const Binding &other) const { return d != other.d; }
    bool operator<(const Binding &other) const;

private:
    friend class BindingModel;
    struct Private;
    explicit Binding(Private *d);
    QExplicitlySharedDataPointer<Private> d;
};
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::Binding, Q_MOVABLE_TYPE);
Q_DECLARE_METATYPE(Orvanta::Abacon::Binding)
