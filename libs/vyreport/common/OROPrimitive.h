// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyreport_export.h"

#include <QPointF>
#include <QSizeF>

class OROPage;

/// One thing on a rendered page, or its copy in a section; the kinds are in OROPrimitives.h.
class VYREPORT_EXPORT OROPrimitive
{
public:
    virtual ~OROPrimitive();
    /// Equal to this one but on no page.
    virtual OROPrimitive *clone() const = 0;

    int type() const { return m_type; }
    /// Null for the copies in sections.
    OROPage *page() const { return m_page; }

    /// The upper left corner, in pixels from that of the page; of a copy in a section, in points from that of the section.
    QPointF position() const { return m_position; }
    void setPosition(const QPointF &position) { m_position = position; }
    /// In pixels.
    QSizeF size() const { return m_size; }
    void setSize(const QSizeF &size) { m_size = size; }

protected:
    explicit OROPrimitive(int type);
    OROPrimitive(const OROPrimitive &other);
    OROPrimitive &operator=(const OROPrimitive &) = delete;

private:
    friend class OROPage;

    const int m_type;
    OROPage *m_page = nullptr;
    QPointF m_position;
    QSizeF m_size{-1, -1};
};
