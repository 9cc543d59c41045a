// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QIcon>
#include <QString>

/// What an item plug-in tells of the items that it makes.
class VyReportPluginInfo
{
public:
    /// The element of the items in a definition, "report:label".
    QByteArray className() const { return m_className; }
    void setClassName(const QByteArray &name) { m_className = name; }
    QIcon icon() const { return m_icon; }
    void setIcon(const QIcon &icon) { m_icon = icon; }
    /// As the user sees it.
    QString name() const { return m_name; }
    void setName(const QString &name) { m_name = name; }
    /// The lowest comes first in the tool bar; never negative.
    int priority() const { return m_priority; }
    void setPriority(int priority) { m_priority = qMax(0, priority); }

private:
    QByteArray m_className;
    QIcon m_icon;
    QString m_name;
    int m_priority = 100;
};
