// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EffortCostMap.h"
#include "ScheduleId.h"

#include <QObject>

namespace Mondrel
{
class Accounts;

/// Where costs are booked. Its name is unique in the project: files know it by that.
class MONDRELKERNEL_EXPORT Account : public QObject
{
    Q_OBJECT
public:
    explicit Account(const QString &name = QString());
    explicit Account(const Account *other); ///< Takes no accounts below it.
    ~Account() override;

    QString name() const { return m_name; }
    void setName(const QString &name);
    QString description() const { return m_description; }
    void setDescription(const QString &description);

    /// Ids of people who were deleted: what they have cost stays on their account.
    QStringList formerPeople() const { return m_formerPeople; }
    void setFormerPeople(const QStringList &people);

    Accounts *list() const { return m_list; }
    Account *parentAccount() const { return m_parent; }
    int childCount() const { return m_children.count(); }
    Account *childAt(int index) const { return m_children.value(index); }
    int indexOf(const Account *child) const { return m_children.indexOf(const_cast<Account *>(child)); }

    EffortCostMap plannedCost(long id = ScheduleId::Current) const; ///< Without what is booked on the accounts below.
    EffortCostMap actualCost(long id = ScheduleId::Current) const;

private:
    friend class Accounts;
    friend class Project;
    void changed();

    QString m_name, m_description;
    QStringList m_formerPeople;
    Accounts *m_list = nullptr;
    Account *m_parent = nullptr;
    QList<Account *> m_children;
};
}
