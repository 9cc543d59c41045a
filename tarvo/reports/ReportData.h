// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyReportData.h"
#include "mondrelreports_export.h"

#include <QModelIndex>
#include <QObject>

#include <memory>

namespace Mondrel
{
class ItemModelBase;
class Node;
class Project;
class ScheduleManager;
}

namespace Report
{
/**
 * The rows of one of the planner's models as the records of a report.
 *
 * Fields are known by the names of the model's columns and have what the user
 * sees there. Tasks also know the name of their parent, as "Parent", and all the
 * names above them behind its code, as "Phase": that is another text for each
 * parent, and stands in the order of the plan.
 */
class MONDRELREPORTS_EXPORT ReportData : public QObject, public VyReportData
{
    Q_OBJECT
public:
    enum Rows {
        AllRows,
        OnlyLeaves,
    };

    /// Takes the model over.
    ReportData(const QString &name, const QString &caption, Mondrel::ItemModelBase *model, Rows rows, QObject *parent = nullptr);
    ~ReportData() override;

    Mondrel::Project *project() const;
    void setProject(Mondrel::Project *project);
    Mondrel::ScheduleManager *scheduleManager() const;
    void setScheduleManager(Mondrel::ScheduleManager *manager);

    QString sourceName() const override { return m_name; }
    /// As the user sees it.
    QString caption() const { return m_caption; }

    bool open() override;
    bool close() override;
    bool moveFirst() override { return moveTo(0); }
    bool moveLast() override { return moveTo(m_records.size() - 1); }
    bool moveNext() override { return moveTo(qMin(m_current + 1, m_records.size())); }
    bool movePrevious() override { return m_current > 0 && moveTo(m_current - 1); }
    qint64 recordIndex() const override { return m_current; }
    qint64 recordCount() const override { return m_records.size(); }

    unsigned fieldNumber(const QString &field) const override;
    QStringList fieldNames() const override;
    QStringList fieldKeys() const override;
    QVariant value(const QString &field) const override { return value(fieldNumber(field)); }
    QVariant value(unsigned field) const override;

    void setSorting(const QList<SortedField> &fields) override { m_sorting = fields; }
    /// The definition holds the code itself.
    QString scriptCode(const QString &script, const QString &language) const override;

private:
    bool moveTo(int record);
    void collect(const QModelIndex &parent);
    const Mondrel::Node *dividedTask(const QModelIndex &record) const; ///< Null for all that has a record with its parts.
    /// As programs compare it, or as the user reads it.
    QVariant value(const QModelIndex &record, unsigned field, int role) const;
    bool isBefore(const QModelIndex &a, const QModelIndex &b) const;

    const QString m_name;
    const QString m_caption;
    const std::unique_ptr<Mondrel::ItemModelBase> m_model;
    const Rows m_rows;
    const bool m_hasParents;
    QList<SortedField> m_sorting;
    QVector<QModelIndex> m_records; // while it is open
    QHash<QModelIndex, int> m_phases; // the places of all parents in the plan
    int m_current = 0;
};

/// "tasks", "taskstatus" (those without subtasks, and what was done before a task got some) and "resources".
MONDRELREPORTS_EXPORT QList<ReportData *> createBaseReportDataModels(QObject *parent);
}
