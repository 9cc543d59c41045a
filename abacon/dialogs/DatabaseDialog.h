// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include "SqlQuery.h"

#include <KAssistantDialog>

#include <QRect>
#include <QSqlDatabase>

#include <array>

// Leads from a database connection through tables, columns and options to a result that goes into
// cells. next() and accept() are overridden, so moving on and finishing go through the dialog's
// own steps. Widgets, database handle and selection are members, so that what one page collects is
// at hand for the pages after it.
class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QPlainTextEdit;
class QRadioButton;
class QSqlQuery;
class QTreeWidget;

namespace Orvanta::Abacon
{
class Selection;
class Value;

/// Connects to a database, puts a query together and writes its result into cells.
class ABACONCOMMON_EXPORT DatabaseDialog : public KAssistantDialog
{
    Q_OBJECT
public:
    DatabaseDialog(QWidget *parent, Selection *selection);
    ~DatabaseDialog() override;

public Q_SLOTS:
    void next() override;
    void accept() override;

private:
    // Counted from 0, so PageCount is 5 and gives m_pages its size; a further page has to stand
    // before it.
    enum Page {
        Connection,
        Tables,
        Columns,
        Options,
        Result,
        PageCount,
    };
    // Bare pointers without initial values: each has to be set before a row is read.
    struct ConditionRow {
        QComboBox *column;
        QComboBox *comparison;
        QLineEdit *value;
    };
    struct SortRow {
        QComboBox *column;
        QComboBox *order;
    };

    QWidget *buildConnection();
    QWidget *buildTables();
    QWidget *buildColumns();
    QWidget *buildOptions();
    QWidget *buildResult();

    void updateConnectionValid();
    bool connectToDatabase();
    bool readColumns();
    bool offerColumns();
    bool buildQuery();
    void offerWildcards(ConditionRow &row);
    QStringList checkedTables() const;
    QStringList checkedColumns() const;
    /// Where the result goes; empty, after a message, if that isn't clear.
    QRect target();
    // Gives back two things, the values as its return value and their extent through size.
    Value readResult(QSqlQuery &query, QSize &size) const;
    bool complain(const QString &text, QWidget *culprit = nullptr);

    Selection *const m_selection;
    // Being const, it is fixed at construction and doesn't follow later changes of the selection.
    const QRect m_selected;
    const QString m_connection; // an own one, so that no other is cut off
    QSqlDatabase m_database;
    std::array<KPageWidgetItem *, PageCount> m_pages;

    QComboBox *m_driver;
    QLineEdit *m_name;
    QLineEdit *m_host;
    QLineEdit *m_port;
    QLineEdit *m_user;
    QLineEdit *m_password;
    QLabel *m_status;
    QListWidget *m_tables;
    QTreeWidget *m_columns;
    QRadioButton *m_matchAll;
    std::array<ConditionRow, 3> m_conditions;
    std::array<SortRow, 2> m_sorting;
    QCheckBox *m_distinct;
    QPlainTextEdit *m_query;
    QRadioButton *m_inRegion;
    QLineEdit *m_region;
    QLineEdit *m_cell;
};
}
