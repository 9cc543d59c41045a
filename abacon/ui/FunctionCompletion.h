// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QObject>

class QLabel;
class QListWidget;

namespace Orvanta::Abacon
{
class CellEditor;

/// The list of functions that opens under a name that is being typed, with a word about each.
class ABACONCOMMON_EXPORT FunctionCompletion : public QObject
{
    Q_OBJECT

public:
    explicit FunctionCompletion(CellEditor *editor);

    void showCompletion(const QStringList &choices);

Q_SIGNALS:
    void selectedCompletion(const QString &name); ///< empty if none was chosen

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    void doneCompletion();
    void itemSelected();
    void close();

    CellEditor *const m_editor;
    QListWidget *const m_list;
    QLabel *const m_hint;
};
}
