// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QBrush>
#include <QObject>
#include <QPair>
#include <QUrl>

#include <memory>

class KLocale;

namespace Mondrel
{
class Task;

/// The settings a project asks for; the application overrides what its user can change.
class MONDRELKERNEL_EXPORT ConfigBase : public QObject
{
    Q_OBJECT
public:
    ConfigBase();
    ~ConfigBase() override;

    bool readWrite() const { return m_readWrite; }
    void setReadWrite(bool readWrite) { m_readWrite = readWrite; }
    KLocale *locale() const; ///< The global one until another is set.
    void setLocale(KLocale *locale); ///< Takes it over.
    bool hasOwnLocale() const { return bool(m_locale); }

    Task &taskDefaults() const; ///< Always the same task, filled anew.

    virtual void applyTaskDefaults(Task &task) const;
    virtual QPair<int, int> durationUnitRange() const; ///< Maximum and minimum.
    virtual int minimumDurationUnit() const;
    virtual int maximumDurationUnit() const;
    virtual bool summaryTaskLevelColorsEnabled() const;
    virtual QBrush summaryTaskDefaultColor() const;
    virtual QBrush summaryTaskLevelColor_1() const;
    virtual QBrush summaryTaskLevelColor_2() const;
    virtual QBrush summaryTaskLevelColor_3() const;
    virtual QBrush summaryTaskLevelColor_4() const;
    virtual QBrush taskNormalColor() const;
    virtual QBrush taskErrorColor() const;
    virtual QBrush taskCriticalColor() const;
    virtual QBrush taskFinishedColor() const;
    virtual QBrush milestoneNormalColor() const;
    virtual QBrush milestoneErrorColor() const;
    virtual QBrush milestoneCriticalColor() const;
    virtual QBrush milestoneFinishedColor() const;
    virtual bool checkForWorkPackages() const;
    virtual QUrl retrieveUrl() const;

    /// From a lighter colour at the top down to the colour.
    static QBrush gradientBrush(const QColor &color);

private:
    bool m_readWrite = false;
    std::unique_ptr<KLocale> m_locale;
    std::unique_ptr<Task> m_taskDefaults;
};
}
