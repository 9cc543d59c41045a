// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <Validity.h>

#include <KPageDialog>

class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QPlainTextEdit;

namespace Orvanta::Abacon
{
class Map;
class Selection;

/// What may be entered into the selected cells, and what the user is told about it.
class ABACONCOMMON_EXPORT ValidityDialog : public KPageDialog
{
    Q_OBJECT
public:
    ValidityDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void OkPressed();
    void clearAllPressed();
    void accept() override;

private:
    struct Bound {
        QLabel *label;
        QLineEdit *field;
        Value shown; // has more digits than the field
        QString shownText;
    };

    QWidget *buildCriteria();
    QWidget *buildMessage(const char *name, const QString &showText, QCheckBox *&show, QComboBox *action, QLineEdit *&title, QPlainTextEdit *&message);
    void fill();
    void connectControls();
    void updateControls();
    const Map &map() const;
    Validity::Restriction restriction() const;
    bool isByFormula() const;
    bool isRange() const;
    bool isLifted() const;
    void showBound(Bound &bound, const Value &value);
    void showFormulas();
    /// Not valid, after a message, when the field holds nothing of the kind.
    bool readBound(Bound &bound, Value &value);
    bool readCriteria(Validity &rule);
    bool readFormula(Validity &rule);

    Selection *const m_selection;
    Validity m_rule;
    bool m_isTouched = false;
    bool m_hasNewCriteria = false;

    QComboBox *m_allow;
    QCheckBox *m_allowBlanks;
    QLabel *m_dataLabel;
    QComboBox *m_data;
    Bound m_minimum;
    Bound m_maximum;
    QLabel *m_entriesLabel;
    QPlainTextEdit *m_entries;
    QWidget *m_errorPage;
    QWidget *m_helpPage;
    QCheckBox *m_showError;
    QComboBox *m_action;
    QLineEdit *m_errorTitle;
    QPlainTextEdit *m_errorMessage;
    QCheckBox *m_showHelp;
    QLineEdit *m_helpTitle;
    QPlainTextEdit *m_helpMessage;
};
}
