// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Schedule.h"

namespace Mondrel
{
/// What a calculation has booked of a resource.
class MONDRELKERNEL_EXPORT ResourceSchedule : public Schedule
{
public:
    explicit ResourceSchedule(Resource *resource = nullptr, long id = 0);
    ~ResourceSchedule() override;

    Resource *resource() const { return m_resource; }
    QList<Appointment *> appointments() const override;

private:
    friend class Resource;

    Resource *m_resource;
};
}
