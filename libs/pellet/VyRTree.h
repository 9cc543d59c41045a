// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>
#include <QRect>
#include <QRectF>
#include <QtGlobal>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

/**
 * Data by rectangle: which of them lie in a rectangle, which cover a point.
 *
 * An R-tree with quadratic splits. A datum may be stored under several
 * rectangles, and rectangles may overlap. Answers come in the order of
 * insertion: the last one lies on top.
 *
 * `Rect` is QRectF or QRect.
 */
template<typename T, typename Rect = QRectF>
class VyRTree
{
public:
    using Point = decltype(Rect().topLeft());

    /// A node holds at most `capacity` entries, and at least `minimum` after a split.
    VyRTree(int capacity, int minimum);

    void clear() { m_root = Node(); }
    bool isEmpty() const { return m_root.isEmpty(); }
    Rect boundingBox() const { return m_root.boundingBox(); }

    void insert(const Rect &rect, const T &data);
    /// Removes the first entry with this rectangle and equal data (and this number, if there is one).
    bool remove(const Rect &rect, const T &data, int number = -1);

    QList<T> intersects(const Rect &rect) const;
    QList<T> contains(const Point &point) const;

protected:
    struct Entry {
        Rect box;
        int number; // grows with every insertion
        T data;
    };
    struct Node;
    struct Child {
        explicit Child(std::unique_ptr<Node> n)
            : box(n->boundingBox()), node(std::move(n)) { }
        Child(const Child &other)
            : box(other.box), node(std::make_unique<Node>(*other.node)) { }
        Child(Child &&) = default;
        Child &operator=(Child &&) = default;

        Rect box;
        std::unique_ptr<Node> node;
    };
    struct Node {
        bool isEmpty() const { return entries.empty() && children.empty(); }
        Rect boundingBox() const;

        std::vector<Entry> entries; // of a leaf
        std::vector<Child> children; // of any other node
    };

    void insertEntry(Entry entry);
    /// Replaces everything. The tree comes out tightly packed, which single insertions can't do.
    void load(std::vector<Entry> entries);

    /// Calls `found` for all entries whose box passes the test. The test must hold for any box around such a box, too.
    template<typename Test, typename Found>
    static void search(const Node &node, const Test &test, const Found &found);
    /// The data of these entries, by number.
    template<typename Test>
    QList<T> dataWhere(const Test &test) const;

    Node m_root;
    int m_nextNumber = 0;

private:
    static double area(const Rect &rect) { return double(rect.width()) * double(rect.height()); }
    static double enlargement(const Rect &box, const Rect &by) { return area(box | by) - area(box); }

    // A rectangle without area is lost in unions and intersections.
    static QRect withArea(const QRect &rect) { return rect; }
    static QRectF withArea(QRectF rect)
    {
        constexpr double smallest = 0.0001;
        rect.setSize(rect.size().expandedTo(QSizeF(smallest, smallest)));
        return rect;
    }

    /// The part that the node gives away because it has grown too large, if it has.
    std::unique_ptr<Node> insertBelow(Node &node, Entry &entry);
    static bool removeBelow(Node &node, const Rect &rect, const T &data, int number);
    template<typename Item>
    std::unique_ptr<Node> splitIfTooLarge(Node &node, std::vector<Item> Node::*items) const;
    template<typename Item>
    std::vector<Item> splitOff(std::vector<Item> &items) const;

    int m_capacity;
    int m_minimum;
};

template<typename T, typename Rect>
VyRTree<T, Rect>::VyRTree(int capacity, int minimum)
    : m_capacity(capacity)
    , m_minimum(minimum)
{
    if (minimum > capacity / 2)
        qFatal("VyRTree::VyRTree minimum can be maximal capacity/2");
}

template<typename T, typename Rect>
Rect VyRTree<T, Rect>::Node::boundingBox() const
{
    Rect box;
    for (const Entry &entry : entries)
        box |= entry.box;
    for (const Child &child : children)
        box |= child.box;
    return box;
}

template<typename T, typename Rect>
void VyRTree<T, Rect>::insert(const Rect &rect, const T &data)
{
    insertEntry({withArea(rect.normalized()), m_nextNumber++, data});
}

template<typename T, typename Rect>
void VyRTree<T, Rect>::insertEntry(Entry entry)
{
    if (std::unique_ptr<Node> sibling = insertBelow(m_root, entry)) {
        auto former = std::make_unique<Node>(std::move(m_root));
        m_root = Node();
        m_root.children.emplace_back(std::move(former));
        m_root.children.emplace_back(std::move(sibling));
    }
}

template<typename T, typename Rect>
std::unique_ptr<typename VyRTree<T, Rect>::Node> VyRTree<T, Rect>::insertBelow(Node &node, Entry &entry)
{
    if (node.children.empty()) {
        node.entries.push_back(std::move(entry));
        return splitIfTooLarge(node, &Node::entries);
    }

    Child *best = nullptr;
    double least = 0;
    for (Child &child : node.children) {
        const double growth = enlargement(child.box, entry.box);
        if (!best || growth < least) {
            best = &child;
            least = growth;
        }
    }
    best->box |= entry.box;
    std::unique_ptr<Node> half = insertBelow(*best->node, entry);
    if (!half)
        return nullptr;
    best->box = best->node->boundingBox();
    node.children.emplace_back(std::move(half));
    return splitIfTooLarge(node, &Node::children);
}

template<typename T, typename Rect>
template<typename Item>
std::unique_ptr<typename VyRTree<T, Rect>::Node> VyRTree<T, Rect>::splitIfTooLarge(Node &node, std::vector<Item> Node::*items) const
{
    if (int((node.*items).size()) <= m_capacity)
        return nullptr;
    auto sibling = std::make_unique<Node>();
    (*sibling).*items = splitOff(node.*items);
    return sibling;
}

template<typename T, typename Rect>
template<typename Item>
std::vector<Item> VyRTree<T, Rect>::splitOff(std::vector<Item> &items) const
{
    // The two that waste the most space when they are together begin the groups.
    size_t first = 0;
    size_t second = 1;
    double worst = 0;
    for (size_t i = 0; i < items.size(); ++i) {
        for (size_t j = i + 1; j < items.size(); ++j) {
            const double waste = enlargement(items[i].box, items[j].box) - area(items[j].box);
            if (waste > worst) {
                worst = waste;
                first = i;
                second = j;
            }
        }
    }

    struct Group {
        std::vector<Item> items;
        Rect box;
        void take(std::vector<Item> &from, size_t index)
        {
            box |= from[index].box;
            items.push_back(std::move(from[index]));
            from.erase(from.begin() + index);
        }
    };
    Group groups[2];
    groups[1].take(items, second);
    groups[0].take(items, first);

    // Then always the one that prefers a group the most, as long as the other group can still be filled.
    while (!items.empty()) {
        size_t next = 0;
        int to = -1;
        for (int group : {0, 1}) {
            if (to < 0 && int(groups[group].items.size() + items.size()) == m_minimum)
                to = group;
        }
        if (to < 0) {
            double strongest = -1; // boxes of endless area prefer none
            to = 0;
            for (size_t i = 0; i < items.size(); ++i) {
                const double preference = enlargement(groups[0].box, items[i].box) - enlargement(groups[1].box, items[i].box);
                if (std::abs(preference) > strongest) {
                    strongest = std::abs(preference);
                    next = i;
                    to = preference > 0 ? 1 : 0;
                }
            }
        }
        groups[to].take(items, next);
    }
    items = std::move(groups[0].items);
    return std::move(groups[1].items);
}

template<typename T, typename Rect>
bool VyRTree<T, Rect>::remove(const Rect &rect, const T &data, int number)
{
    return removeBelow(m_root, withArea(rect.normalized()), data, number);
}

template<typename T, typename Rect>
bool VyRTree<T, Rect>::removeBelow(Node &node, const Rect &rect, const T &data, int number)
{
    for (auto entry = node.entries.begin(); entry != node.entries.end(); ++entry) {
        if (entry->box == rect && (number == -1 || entry->number == number) && entry->data == data) {
            node.entries.erase(entry);
            return true;
        }
    }
    for (auto child = node.children.begin(); child != node.children.end(); ++child) {
        if (child->box.contains(rect) && removeBelow(*child->node, rect, data, number)) {
            if (child->node->isEmpty())
                node.children.erase(child);
            else
                child->box = child->node->boundingBox();
            return true;
        }
    }
    return false;
}

template<typename T, typename Rect>
void VyRTree<T, Rect>::load(std::vector<Entry> entries)
{
    clear();
    if (entries.empty())
        return;

    // Vertical slices of about as many leaves as there are slices, then from top to bottom.
    const auto byColumn = [](const Entry &a, const Entry &b) {
        const auto x = a.box.left() + a.box.right() - b.box.left() - b.box.right();
        return x < 0 || (x == 0 && a.box.top() + a.box.bottom() < b.box.top() + b.box.bottom());
    };
    const auto byRow = [](const Entry &a, const Entry &b) {
        return a.box.top() + a.box.bottom() < b.box.top() + b.box.bottom();
    };
    const size_t capacity = m_capacity;
    const size_t slice = capacity * size_t(std::ceil(std::sqrt(double(entries.size()) / capacity)));
    std::sort(entries.begin(), entries.end(), byColumn);
    std::vector<Child> nodes;
    for (size_t begin = 0; begin < entries.size(); begin += slice) {
        const size_t end = std::min(begin + slice, entries.size());
        std::sort(entries.begin() + begin, entries.begin() + end, byRow);
        for (size_t i = begin; i < end; i += capacity) {
            auto leaf = std::make_unique<Node>();
            std::move(entries.begin() + i, entries.begin() + std::min(i + capacity, end), std::back_inserter(leaf->entries));
            nodes.emplace_back(std::move(leaf));
        }
    }

    // Neighbours stand side by side now, on every level.
    while (nodes.size() > 1) {
        std::vector<Child> parents;
        for (size_t i = 0; i < nodes.size(); i += capacity) {
            auto parent = std::make_unique<Node>();
            std::move(nodes.begin() + i, nodes.begin() + std::min(i + capacity, nodes.size()), std::back_inserter(parent->children));
            parents.emplace_back(std::move(parent));
        }
        nodes = std::move(parents);
    }
    m_root = std::move(*nodes.front().node);
}

template<typename T, typename Rect>
template<typename Test, typename Found>
void VyRTree<T, Rect>::search(const Node &node, const Test &test, const Found &found)
{
    for (const Entry &entry : node.entries) {
        if (test(entry.box))
            found(entry);
    }
    for (const Child &child : node.children) {
        if (test(child.box))
            search(*child.node, test, found);
    }
}

template<typename T, typename Rect>
template<typename Test>
QList<T> VyRTree<T, Rect>::dataWhere(const Test &test) const
{
    std::vector<const Entry *> entries;
    search(m_root, test, [&](const Entry &entry) { entries.push_back(&entry); });
    std::sort(entries.begin(), entries.end(), [](const Entry *a, const Entry *b) { return a->number < b->number; });
    QList<T> data;
    data.reserve(int(entries.size()));
    for (const Entry *entry : entries)
        data.append(entry->data);
    return data;
}

template<typename T, typename Rect>
QList<T> VyRTree<T, Rect>::intersects(const Rect &rect) const
{
    return dataWhere([&](const Rect &box) { return box.intersects(rect); });
}

template<typename T, typename Rect>
QList<T> VyRTree<T, Rect>::contains(const Point &point) const
{
    return dataWhere([&](const Rect &box) { return box.contains(point); });
}
