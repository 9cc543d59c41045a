// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyCsvImportDialog.h>

#include <vector>

namespace Orvanta::Abacon
{
class Region;
class Selection;
class Value;

/// Divides text from the clipboard, a file or a column of cells into fields, and writes these into cells.
class ABACONCOMMON_EXPORT CSVDialog : public VyCsvImportDialog
{
    Q_OBJECT
public:
    enum Mode {
        FromClipboard = 0,
        FromTextFile = 1,
        TextToColumns = 2,
    };

    CSVDialog(QWidget *parent, Selection *selection, Mode mode);

    /// There is nothing to import: don't show the dialog.
    bool canceled() const { return m_canceled; }

public Q_SLOTS:
    void init();
    void accept() override;

private:
    void cancel();
    QString likelyDelimiter(const QByteArray &text, const QString &usual) const;
    void showText(const QByteArray &text, const QString &usual);
    QByteArray fileContent();
    QByteArray columnContent() const;
    bool holdsTexts() const;
    std::vector<bool> undividedLines(int lines) const;
    bool mayReplace(const Region &cells);

    Selection *const m_selection;
    const Mode m_mode;
    QRect m_target; ///< what was marked, of columns to be divided the first
    QString m_fileName;
    bool m_canceled = false;
};
}
