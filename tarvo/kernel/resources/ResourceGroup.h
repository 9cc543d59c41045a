// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QList>
#include <QObject>

namespace Mondrel
{
class Project;
class Resource;

class MONDRELKERNEL_EXPORT ResourceGroup : public QObject
{
    Q_OBJECT
public:
    enum Type {
        Type_Work = 0,
        Type_Material = 1,
    };

    ResourceGroup();
    explicit ResourceGroup(const ResourceGroup *other); ///< Keeps the id, takes no resources.
    ~ResourceGroup() override;

    QString id() const { return m_id; }
    void setId(const QString &id);
    QString name() const { return m_name; }
    void setName(const QString &name);
    int type() const { return m_type; }
    void setType(int type);
    QString typeToString(bool translated = false) const;

    Project *project() const { return m_project; }
    int numResources() const { return m_resources.count(); }
    Resource *resourceAt(int index) const { return m_resources.value(index); }
    QList<Resource *> resources() const { return m_resources; }
    int indexOf(const Resource *resource) const { return m_resources.indexOf(const_cast<Resource *>(resource)); }
    bool isScheduled() const;

private:
    friend class Project;
    void changed();

    QString m_id, m_name;
    int m_type = Type_Work;
    Project *m_project = nullptr;
    QList<Resource *> m_resources;
};
}
