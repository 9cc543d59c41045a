// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"
#include "ScheduleId.h"

#include <QAbstractItemModel>
#include <QMetaEnum>
#include <QPointer>
#include <QSet>
#include <QTimer>

class QAbstractItemDelegate;
class VyUndoCommand;

namespace Mondrel
{
class Project;
class ScheduleManager;

/// What the planner's models answer beside Qt's own roles.
namespace Role
{
enum {
    EnumList = Qt::UserRole + 100, ///< The choices of a cell.
    DurationUnit, ///< Of an amount that is a bare number.
    DurationScales, ///< Factors between its units, the largest first.
    Minimum,
    Maximum,
    ItemType, ///< As charts draw it: a number of KGantt::ItemType.
    Object, ///< The id of what the row speaks of.
    StartTime,
    EndTime,
};
}

/**
 * The base of the planner's models.
 *
 * An edit leaves a model only as a command, by executeCommand(): whoever
 * receives it runs it, and the project's signals bring the change back.
 * Edit values are usable by programs; what is displayed is text for people.
 */
class MONDRELMODELS_EXPORT ItemModelBase : public QAbstractItemModel
{
    Q_OBJECT
public:
    explicit ItemModelBase(QObject *parent = nullptr);
    ~ItemModelBase() override;

    Project *project() const { return m_project; }
    ScheduleManager *scheduleManager() const;
    long id() const; ///< Of the schedule shown; see shownSchedule().

    bool isReadWrite() const { return m_readWrite; }
    void setReadOnly(int column, bool readOnly);
    bool isColumnReadOnly(int column) const { return m_readOnlyColumns.contains(column); }

    virtual const QMetaEnum columnMap() const; ///< Names of the columns, and their numbers from 0 without gaps.
    virtual QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const; ///< Null for the view's default.
    int columnCount(const QModelIndex &parent = QModelIndex()) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

    virtual void setProject(Project *project);
    virtual void setReadWrite(bool readWrite);

public Q_SLOTS:
    virtual void setScheduleManager(ScheduleManager *manager);

Q_SIGNALS:
    void executeCommand(VyUndoCommand *command);

protected:
    /// Connects to the project. The model is being reset meanwhile.
    virtual void connectProject(Project &project);
    virtual void resetRows() { } ///< What a model keeps of its rows is made anew; the project may be null.
    /// Whether a value can be entered there now, if the model is open for changes and the column isn't read-only.
    virtual bool isEditable(const QModelIndex &index) const;
    virtual void scheduleChanged() { } ///< Another schedule is shown, or it has other results.
    virtual void refresh() { } ///< Tells of all cells that depend on other objects than that of their row.
    /// Once for all changes in this turn of the event loop. Not for what cells are edited with: the next one may be open by then.
    void refreshLater() { m_refreshTimer.start(); }

    bool execute(VyUndoCommand *command); ///< False for null.

private:
    void projectDestroyed();
    void leaveWhileReplaced();
    void dropRemovedManager();
    void followCurrentSchedule();

    Project *m_project = nullptr;
    QPointer<ScheduleManager> m_manager;
    long m_currentSchedule = ScheduleId::None; ///< Of the project, when it was last looked at.
    QTimer m_refreshTimer;
    bool m_readWrite = false;
    QSet<int> m_readOnlyColumns;
};
}
