// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Duration.h"
#include "mondrelkernel_export.h"

#include <algorithm>
#include <QDate>
#include <QString>
#include <QVector>

namespace Mondrel
{
/// A fact: what somebody worked on one day, or what was used of a material, and what that cost. Nothing but a new report changes it.
struct MONDRELKERNEL_EXPORT Work {
    QString resource; ///< Its id; empty if nobody was asked.
    QDate day;
    Duration hours;
    double cost = 0;
    bool isAid = false; ///< Material and companions cost money, but get no work done.
    bool isSettled = false; ///< Told by who did it, or before others took over. Else a corrected report works it out anew.

    Work part(double share) const; ///< With its cost.
    bool operator==(const Work &other) const;
};

/// Who worked when, with all that it cost. Whoever asks it for hours gets those in which work was done, without material and companions.
class MONDRELKERNEL_EXPORT WorkList : public QVector<Work>
{
public:
    using QVector::QVector;
    WorkList(const QVector<Work> &all)
        : QVector(all)
    {
    }

    Duration hours() const;
    Duration hours(const QString &person) const;
    Duration hoursOn(const QDate &day) const;
    Duration hoursBefore(const QDate &day) const;
    Duration used(const QString &resource) const; ///< Of whatever it is.

    void add(const Work &work); ///< To what he, or it, has there already.
    template<typename Is> void removeIf(const Is &is) { erase(std::remove_if(begin(), end(), is), end()); }
    WorkList settled() const; ///< What stays when a report is corrected.

private:
    template<typename Is> Duration sum(const Is &is) const;
};
}
