// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AccountItemModel.h"
#include "CalendarExtendedItemModel.h"
#include "NodeItemModel.h"
#include "ResourceItemModel.h"
#include "ScriptObjects.h"

#include <QHash>

class VyUndoCommand;

namespace Mondrel
{
class Project;
}

namespace Scripting
{
class Module;

/**
 * A project as scripts see it.
 *
 * There is one script object for each thing in it. Values are those of the
 * planner's models, by the names of their columns; whatever a script changes
 * becomes a command, which goes to the module.
 */
class TARVOSCRIPTING_EXPORT Project : public Node
{
    Q_OBJECT
public:
    enum Roles {
        DisplayRole = Qt::DisplayRole,
        DecorationRole = Qt::DecorationRole,
        EditRole = Qt::EditRole,
        ToolTipRole = Qt::ToolTipRole,
        StatusTipRole = Qt::StatusTipRole,
        WhatsThisRole = Qt::WhatsThisRole,
        SizeHintRole = Qt::SizeHintRole,
        FontRole = Qt::FontRole,
        TextAlignmentRole = Qt::TextAlignmentRole,
        BackgroundRole = Qt::BackgroundRole,
        BackgroundColorRole = Qt::BackgroundRole,
        ForegroundRole = Qt::ForegroundRole,
        TextColorRole = Qt::ForegroundRole,
        CheckStateRole = Qt::CheckStateRole,
        AccessibleTextRole = Qt::AccessibleTextRole,
        AccessibleDescriptionRole = Qt::AccessibleDescriptionRole,
    };
    Q_ENUM(Roles)

    Project(Module *module, Mondrel::Project *project);

    Mondrel::Project *kernelProject() const;
    void addCommand(VyUndoCommand *command); ///< Runs it and takes it over.

    // False also for null. What an undone command holds is not in the project: it may go with the next step.
    bool isInProject(const Mondrel::Node *node) const;
    bool isInProject(const Mondrel::Resource *resource) const;
    bool isInProject(const Mondrel::ResourceGroup *group) const;
    bool isInProject(const Mondrel::Calendar *calendar) const;
    bool isInProject(const Mondrel::Account *account) const;

    // Null for null
    QObject *nodeObject(Mondrel::Node *node);
    QObject *resourceGroupObject(Mondrel::ResourceGroup *group);
    QObject *resourceObject(Mondrel::Resource *resource);
    QObject *calendarObject(Mondrel::Calendar *calendar);
    QObject *scheduleObject(Mondrel::ScheduleManager *manager);
    QObject *accountObject(Mondrel::Account *account);

public Q_SLOTS:
    // Values. The role "ProgramRole" is the one whose value suits a program best.
    QVariant data(QObject *object, const QString &property);
    QVariant data(QObject *object, const QString &property, const QString &role, qlonglong scheduleId = Mondrel::ScheduleId::Current);
    QVariant setData(QObject *object, const QString &property, const QVariant &data, const QString &role = QStringLiteral("EditRole"));
    QVariant headerData(int objectType, const QString &property, const QString &role = QStringLiteral("DisplayRole"));
    QVariant taskHeaderData(const QString &property, const QString &role = QStringLiteral("DisplayRole"));
    QVariant resourceHeaderData(const QString &property, const QString &role = QStringLiteral("DisplayRole"));
    QVariant calendarHeaderData(const QString &property, const QString &role = QStringLiteral("DisplayRole"));
    QVariant accountHeaderData(const QString &property, const QString &role = QStringLiteral("DisplayRole"));
    QStringList taskPropertyList();
    QStringList resourcePropertyList();
    QStringList calendarPropertyList();
    QStringList accountPropertyList();

    // Schedules
    int scheduleCount();
    QObject *scheduleAt(int index);

    // Tasks
    int taskCount() { return childCount(); }
    QObject *taskAt(int index) { return childAt(index); }
    QObject *findTask(const QString &id);
    QObject *createTask(QObject *copy, QObject *parent, QObject *after);
    QObject *createTask(QObject *parent, QObject *after = nullptr);

    // Resources and their groups. Copies keep their ids, and there is only one of each.
    int resourceGroupCount();
    QObject *resourceGroupAt(int index);
    QObject *findResourceGroup(const QString &id);
    QObject *createResourceGroup(QObject *group);
    QObject *createResourceGroup();
    QObject *findResource(const QString &id);
    QObject *createResource(QObject *group, QObject *resource);
    QObject *createResource(QObject *group);

    // Bookings by other projects
    void addExternalAppointment(QObject *resource, const QVariant &id, const QString &name, const QVariantList &lst);
    void clearExternalAppointments(QObject *resource, const QString &id);
    void clearExternalAppointments(const QString &id);
    void clearExternalAppointments();
    QVariantList externalProjects();

    // Calendars
    QObject *defaultCalendar();
    void setDefaultCalendar(QObject *calendar);
    int calendarCount();
    QObject *calendarAt(int index);
    QObject *findCalendar(const QString &id);
    QObject *createCalendar(QObject *calendar, QObject *parent);
    QObject *createCalendar(QObject *parent = nullptr);

    // Accounts
    int accountCount();
    QObject *accountAt(int index);
    QObject *findAccount(const QString &id);
    QObject *createAccount(QObject *parent);

private:
    template<class Object, class Kernel>
    QObject *objectFor(Kernel *kernel);
    template<class Object>
    auto kernelOf(QObject *object) const;
    Mondrel::ResourceGroup *groupFor(QObject *group) const;
    Mondrel::Calendar *calendarFor(QObject *calendar) const;
    void setUp(Mondrel::ItemModelBase &model);

    int taskColumn(const QString &property) const;
    int resourceColumn(const QString &property) const;
    int accountColumn(const QString &property) const;
    QModelIndex indexOf(QObject *object, const QString &property) const;
    int programRole(const QModelIndex &index) const;
    QVariant value(const QModelIndex &index, const QString &role) const;

    Module *m_module;
    Mondrel::NodeItemModel m_nodes;
    Mondrel::ResourceItemModel m_resources;
    Mondrel::AccountItemModel m_accounts;
    Mondrel::CalendarExtendedItemModel m_calendars;
    QHash<QObject *, QPointer<QObject>> m_objects; ///< By what they stand for; a script can delete them.
};
}
