// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Properties.h"

class Markup;

/// How the levels of a list are numbered or marked. They become known one by one, and the first word counts.
class ListStyle
{
public:
    enum Kind {
        Ordered,
        Unordered,
    };
    ListStyle(Kind kind, const QString &name, int id);

    QString name() const { return m_name; }
    int id() const { return m_id; }

    void updateListLevel(int level, const Properties &properties);
    void write(Markup &output) const;

private:
    static constexpr int levelCount = 8;
    void writeLevel(Markup &output, int level, const Properties &properties) const;

    Kind m_kind;
    QString m_name;
    int m_id;
    QMap<int, Properties> m_levels; // from 0
};
