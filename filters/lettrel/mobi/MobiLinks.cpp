// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MobiLinks.h"

#include <algorithm>

namespace
{
// Notes where links and anchors stand in the unchanged text, then gives each link that has an
// anchor a filepos attribute with the byte to jump to. The attributes move the very targets they
// name. So their numbers are worked out in rounds until no length changes, and only then put into
// the text.
struct Jump {
    int position;
    int target;
    int jumpsBeforeTarget;
    QByteArray attribute;
};

/// Names the target of each jump as far as the lengths of all names are known.
bool nameTargets(QVector<Jump> &jumps)
{
    QVector<int> inserted{0}; // by the first n jumps
    for (const Jump &jump : qAsConst(jumps))
        inserted.append(inserted.last() + jump.attribute.size());
    bool isStable = true;
    for (Jump &jump : jumps) {
        const int target = jump.target + inserted[jump.jumpsBeforeTarget];
        const QByteArray attribute = " filepos=\"" + QByteArray::number(target) + '"';
        // The sums came from the old lengths, so they hold only if none changed. With one jump
        // before target 95, the rounds give 95, 108 and 109, and the third keeps its length.
        isStable = isStable && attribute.size() == jump.attribute.size();
        jump.attribute = attribute;
    }
    return isStable;
}
}

void MobiLinks::addLink(int position, const QStringList &anchors)
{
    m_links.append({position, anchors});
}

void MobiLinks::addAnchor(int position, const QString &anchor)
{
    if (!m_anchors.contains(anchor))
        m_anchors.insert(anchor, position);
}

QByteArray MobiLinks::insertInto(const QByteArray &text) const
{
    QVector<Jump> jumps;
    for (const Link &link : m_links) {
        const auto anchor = std::find_if(link.anchors.begin(), link.anchors.end(),
                                         [this](const QString &name) { return m_anchors.contains(name); });
        if (anchor != link.anchors.end())
            jumps.append({link.position, m_anchors[*anchor], 0, QByteArray()});
    }
    for (Jump &jump : jumps) {
        // Needs the jumps sorted by position, which holds as long as links are added in the order
        // of the text.
        const auto behind = std::lower_bound(jumps.begin(), jumps.end(), jump.target,
                                             [](const Jump &other, int target) { return other.position < target; });
        jump.jumpsBeforeTarget = int(behind - jumps.begin());
    }
    while (!nameTargets(jumps)) { } // numbers only grow, so their lengths settle

    QByteArray result;
    int copied = 0;
    for (const Jump &jump : qAsConst(jumps)) {
        result += text.mid(copied, jump.position - copied) + jump.attribute;
        copied = jump.position;
    }
    return result + text.mid(copied);
}
