// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CoreAttributes.h"

namespace Quarn
{
/// A variant of the schedule. Tasks and resources keep one record for each, so scenarios are made first.
class Scenario : public CoreAttributes
{
public:
    /// Takes the settings of its parent.
    Scenario(Project *project, const QString &id, const QString &name, Scenario *parent = nullptr);
    ~Scenario() override;
    CAType getType() const override { return CA_Scenario; }
    Scenario *getParent() const { return static_cast<Scenario *>(CoreAttributes::getParent()); }

    void setEnabled(bool on) { m_settings.enabled = on; }
    bool getEnabled() const { return m_settings.enabled; }
    /// Bookings made before scheduling are what really happened; the rest is booked from now on.
    void setProjectionMode(bool on) { m_settings.projectionMode = on; }
    bool getProjectionMode() const { return m_settings.projectionMode; }
    /// In projection mode: what was not booked in the past was not done.
    void setStrictBookings(bool on) { m_settings.strictBookings = on; }
    bool getStrictBookings() const { return m_settings.strictBookings; }
    void setOptimize(bool on) { m_settings.optimize = on; }
    bool getOptimize() const { return m_settings.optimize; }

    /// The share of idle time that a critical path may have; 0 switches the search for them off.
    void setMinSlackRate(double rate) { m_settings.minSlackRate = rate; }
    double getMinSlackRate() const { return m_settings.minSlackRate; }
    /// How many paths that search may walk; 0 for all.
    void setMaxPaths(long count) { m_settings.maxPaths = count; }
    long getMaxPaths() const { return m_settings.maxPaths; }

private:
    struct Settings {
        bool enabled = true;
        bool projectionMode = false;
        bool strictBookings = false;
        bool optimize = false;
        double minSlackRate = 0.05;
        long maxPaths = 10000000;
    };
    Settings m_settings;
};

class ScenarioList : public TypedList<Scenario>
{
public:
    ScenarioList();
    static bool isSupportedSortingCriteria(int criterion);
    int compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const override;
};
}
