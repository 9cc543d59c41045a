// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QWidget>

/// Colours to choose from: greys in the first row, below them ten hues from light to dark.
class ColorGrid : public QWidget
{
    Q_OBJECT
public:
    explicit ColorGrid(QWidget *parent = nullptr);

Q_SIGNALS:
    void chosen(const QColor &color);

protected:
    /// Return chooses, too; a menu around the grid would only close.
    void keyPressEvent(QKeyEvent *event) override;

private:
    void addButton(const QColor &color, int row, int column);
};
