// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "BookStyles.h"

#include <memory>
#include <QVector>

class VyXmlElement;

/**
 * Counts the items of the document's lists.
 *
 * Documents write one list in many parts, often an item each, with other
 * text between them: each part says which one it goes on from.
 */
class ListNumbers
{
public:
    explicit ListNumbers(const BookStyles &styles);

    /// The last item's number at each level.
    using Counter = std::shared_ptr<QVector<uint>>;
    Counter counterOf(const VyXmlElement &list);
    uint count(const Counter &counter, const VyXmlElement &item, const QString &listStyleName, int level) const;

    /// As it stands before the item: "4.", "d.", "iv.".
    static QString label(uint number, const QString &cssName);
    /// As the document has it before what was counted last: "Chapter 2", "3.1"; empty without a number.
    QString fullLabel(const Counter &counter, const QString &listStyleName, int level) const;
    /// Counts a heading that stands in no list.
    QString countHeading(const VyXmlElement &heading);

private:
    const BookStyles &m_styles;
    QHash<QString, Counter> m_byId;
    QHash<QString, Counter> m_byStyle; // that of the last list
    const Counter m_headings = std::make_shared<QVector<uint>>();
};
