// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ZpSectionData.h"
#include "vyreport_export.h"

#include <QColor>
#include <QList>

class ORODocument;
class OROPrimitive;

/// A rendered section: what tables are made of, regardless of pages.
class VYREPORT_EXPORT OROSection
{
public:
    enum Sort {
        SortX = 1,
    };

    /// Whoever makes a section also adds it to the document, which owns it then.
    explicit OROSection(ORODocument *document = nullptr);
    ~OROSection();

    ORODocument *document() const { return m_document; }

    /// In points.
    int height() const { return m_height; }
    void setHeight(int height) { m_height = height; }
    QColor backgroundColor() const { return m_backgroundColor; }
    void setBackgroundColor(const QColor &color) { m_backgroundColor = color; }
    ZpSectionData::Section type() const { return m_type; }
    void setType(ZpSectionData::Section type) { m_type = type; }

    int primitives() const { return m_primitives.size(); }
    OROPrimitive *primitive(int index) const { return m_primitives.at(index); }
    /// Takes the primitive over.
    void addPrimitive(OROPrimitive *primitive);
    /// From left to right; what stands at the same place keeps its order.
    void sortPrimatives(Sort sort);

private:
    Q_DISABLE_COPY(OROSection)
    friend class ORODocument;

    ORODocument *m_document;
    QList<OROPrimitive *> m_primitives;
    int m_height = 0;
    ZpSectionData::Section m_type = ZpSectionData::None;
    QColor m_backgroundColor = Qt::white;
};
