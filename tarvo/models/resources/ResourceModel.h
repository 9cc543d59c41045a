// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QMetaEnum>
#include <QObject>
#include <QVariant>

class QAbstractItemDelegate;
class VyUndoCommand;

namespace Mondrel
{
class Resource;
class ResourceGroup;

/// All that is shown of a resource, by property. Groups have a name and a type.
class MONDRELMODELS_EXPORT ResourceModel : public QObject
{
    Q_OBJECT
public:
    enum Properties {
        // clang-format off
        ResourceName = 0, ResourceType, ResourceInitials, ResourceEmail, ResourceCalendar, ResourceUnits,
        ResourceAvailableFrom, ResourceAvailableUntil, ResourceNormalRate, ResourceOvertimeRate, ResourceAccount,
    };
    // clang-format on
    Q_ENUM(Properties)

    explicit ResourceModel(QObject *parent = nullptr);

    static const QMetaEnum columnMap();
    static QVariant headerData(int property, int role);
    static QVariant data(const Resource *resource, int property, int role);
    static QVariant data(const ResourceGroup *group, int property, int role);
    static bool isEditable(int property);
    static bool isGroupEditable(int property);
    static VyUndoCommand *setData(Resource *resource, int property, const QVariant &value, int role); ///< Null if nothing changes.
    static VyUndoCommand *setData(ResourceGroup *group, int property, const QVariant &value, int role);
    static QAbstractItemDelegate *createDelegate(int property, QWidget *parent);
};
}
