// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

#include <Cell.h>
#include <FunctionDescription.h>
#include <HeldFormula.h>

#include <QPointer>

#include <array>

class QComboBox;
class QKeyEvent;
class QLabel;
class QLineEdit;
class QListView;
class QPushButton;
class QSortFilterProxyModel;
class QStringListModel;
class QTabWidget;
class QTextBrowser;

namespace Orvanta::Abacon
{
class CellEditorBase;
class Sheet;

/**
 * Puts the call of a function together and writes it into the formula that is being typed.
 *
 * It stays open while the user picks cells, which go into the parameter last used.
 */
class ABACONCOMMON_EXPORT FormulaDialog : public Dialog
{
    Q_OBJECT
public:
    /// `cell`: in which the editor types; else that with the cursor.
    FormulaDialog(QWidget *parent, Selection *selection, CellEditorBase *editor, const QString &functionName = QString(), const Cell &cell = Cell());
    ~FormulaDialog() override;

    /// How a parameter of this type stands in a formula: texts in quotes, numbers and dates as formulas write them, all else as it is.
    static QString argument(const QString &text, ParameterType type, Sheet *sheet);
    /// With ";" between them; an empty one keeps its place unless nothing follows.
    static QString argumentList(QStringList arguments);

public Q_SLOTS:
    void accept() override;
    void reject() override;
    void slotActivated(const QString &group);
    void slotSearchText(const QString &text);
    void slotSelected(const QString &function);
    void slotShowFunction(const QString &function);
    void slotSelectButton();
    void slotChangeText();
    void slotSelectionChanged();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    static constexpr int offeredParameters = 5;

    QWidget *buildForm();
    QWidget *buildParameters();
    bool chooseByKey(const QObject *watched, QKeyEvent *event);
    void insert(const QString &function);
    QString currentFunction() const;
    CellEditorBase *editor() const;
    void followCells();
    Cell cell() const;
    bool enter();
    void leave();

    const QPointer<Selection> m_selection;
    CellEditorBase *const m_editor;
    const QPointer<QWidget> m_editorWidget; // tells whether the editor is still there
    const QPointer<Sheet> m_sheet; ///< on which the formula reads cells
    const HeldFormula m_cell; ///< the address of the one for which it is
    const HeldFormula m_initialText;

    const FunctionDescription *m_function = nullptr; // the one whose parameters are shown
    int m_usedFields = 0; // by these, and by those that come again
    HeldFormula m_before; // the formula around the call
    HeldFormula m_after;
    QLineEdit *m_focused = nullptr;

    QLineEdit *m_search;
    QComboBox *m_groups;
    QStringListModel *m_names;
    QSortFilterProxyModel *m_filter;
    QListView *m_list;
    QPushButton *m_insert;
    QTabWidget *m_tabs;
    QTextBrowser *m_help;
    std::array<QLabel *, offeredParameters> m_labels;
    std::array<QLineEdit *, offeredParameters> m_fields;
    std::array<HeldFormula, offeredParameters> m_arguments; ///< what stands in them
    QLineEdit *m_formula;
    HeldFormula m_written; ///< what stands there
};
}
