// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QHash>
#include <QSharedPointer>

namespace REVAZIV
{
class DrawingMLColorSchemeItemBase
{
public:
    virtual ~DrawingMLColorSchemeItemBase() = default;
    virtual QColor value() const = 0;
};

/**
 * The colours that a document's theme names: dk1, lt1, dk2, lt2, accent1 to accent6, hlink, folHlink.
 *
 * tx1, bg1, tx2 and bg2 answer as dk1, lt1, dk2 and lt2, since documents without a colour map use them so.
 */
class DrawingMLColorScheme
{
public:
    /// Null when the scheme has no such colour.
    DrawingMLColorSchemeItemBase *value(const QString &name) const;
    void insert(const QString &name, const QSharedPointer<DrawingMLColorSchemeItemBase> &item);

private:
    QHash<QString, QSharedPointer<DrawingMLColorSchemeItemBase>> m_items;
};
}
