// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include <QStringList>
#include <QVector>

/**
 * The links inside a MOBI text.
 *
 * Readers jump to the byte that a link names, and naming it makes the text
 * longer: so places are noted while the text is written, and named afterwards.
 */
class MobiLinks
{
public:
    /// `position` is right behind the name in an open start tag.
    /// It leads to the first of `anchors` that there is.
    void addLink(int position, const QStringList &anchors);
    /// A name counts where it stands first.
    void addAnchor(int position, const QString &anchor);

    /// The text with all links in place; those without an anchor lead nowhere.
    QByteArray insertInto(const QByteArray &text) const;

private:
    struct Link {
        int position;
        QStringList anchors;
    };
    QVector<Link> m_links; // in the order of the text
    QHash<QString, int> m_anchors;
};
