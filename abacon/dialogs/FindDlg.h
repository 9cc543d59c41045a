// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <KFindDialog>
#include <KReplaceDialog>

// Declares the search options for cells and the two dialogs that carry them. FindOption stands
// apart from both, so that finding and replacing share the same controls and enums. Callers read
// the choice through options() of the dialog.
class QCheckBox;
class QComboBox;
class QPushButton;

namespace Orvanta::Abacon
{
/// Where and in which order cells are searched, behind a button.
class ABACONCOMMON_EXPORT FindOption : public QObject
{
    Q_OBJECT
public:
    // The values are positions in m_searchIn, so a new entry has to go to the same place in both.
    enum SearchType {
        CellValues,
        Comments,
    };
    enum SearchDirection {
        AcrossThenDown,
        DownThenAcross,
    };

    explicit FindOption(QWidget *area);

    SearchType searchType() const;
    SearchDirection searchDirection() const;
    bool searchEntireSheet() const;

public Q_SLOTS:
    void slotMoreOptions();

Q_SIGNALS:
    // FindOption is no widget and can't resize anything; the dialog that owns it has to listen.
    void adjustSize();

private:
    // The layouts make these controls children of the area, which deletes them.
    QPushButton *m_more;
    QWidget *m_extension;
    QCheckBox *m_entireSheet;
    QComboBox *m_searchIn;
    QComboBox *m_direction;
};

class ABACONCOMMON_EXPORT FindDlg : public KFindDialog
{
    Q_OBJECT
public:
    FindDlg(QWidget *parent, const QString &name, long options = 0, const QStringList &findStrings = QStringList(), bool hasSelection = false);
    // Points into the dialog, so it must not be used after the dialog has gone.
    const FindOption *options() const { return &m_options; }

private:
    FindOption m_options;
};

class ABACONCOMMON_EXPORT SearchDlg : public KReplaceDialog
{
    Q_OBJECT
public:
    SearchDlg(QWidget *parent, const QString &name, long options = 0, const QStringList &findStrings = QStringList(),
              const QStringList &replaceStrings = QStringList(), bool hasSelection = false);
    const FindOption *options() const { return &m_options; }
    /// Begins with the text at hand, which the platform's own leaves out.
    QStringList replacementHistory() const;

private:
    FindOption m_options;
};
}
