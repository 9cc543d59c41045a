// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Node.h"

namespace Mondrel
{
struct Node::Sums {
    struct Cost {
        quint64 revision = 0; ///< Of the project, when it was made.
        long id = 0;
        int calcType = 0;
        EffortCostMap map;
    };
    Cost costs[3];

    quint64 progressRevision = 0;
    long progressId = 0;
    Progress progress;

    quint64 stateRevision = 0;
    long stateId = 0;
    QDate stateDate;
    int state = 0;
};
}
