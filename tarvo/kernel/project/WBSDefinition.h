// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QList>
#include <QString>

namespace Mondrel
{
/// How tasks are numbered: the codes of its ancestors and its own, joined.
class MONDRELKERNEL_EXPORT WBSDefinition
{
public:
    enum Code {
        Number = 0,
        RomanUpper,
        RomanLower,
        LetterUpper,
        LetterLower,
    };

    QList<int> levelCodes() const { return m_levelCodes; } ///< By level; the last one holds for all below.
    void setLevelCodes(const QList<int> &codes) { m_levelCodes = codes; }
    QString separator() const { return m_separator; }
    void setSeparator(const QString &separator) { m_separator = separator; }

    QString code(int level, int number) const; ///< Both count from 1.

    bool operator==(const WBSDefinition &other) const;

private:
    QList<int> m_levelCodes{Number};
    QString m_separator = QStringLiteral(".");
};
}
