// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ScriptAdaptor.h"

#include <QRect>

namespace Orvanta::Abacon
{
// Lets scripts act on a view over D-Bus: its public slots are the calls they can make, its signals
// the news they get. The slots name the document, switch sheets, and set the selection and the
// look of its cells. Two private helpers stand behind them: draw takes a set of border lines with
// one colour, and run takes a command for a region.
class AbstractRegionCommand;
class View;

/// A view for scripts. Colours are texts such as "#ff0000"; others change nothing.
class ViewAdaptor : public ScriptAdaptor
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.orvanta.spreadsheet.view")
public:
    explicit ViewAdaptor(View *view);

public Q_SLOTS:
    QString doc();
    QString map();
    QString sheet();
    void changeNbOfRecentFiles(int _nb);
    void hide();
    void show();
    void setSelection(const QRect &selection);
    QRect selection();
    void preference();
    void nextSheet();
    void previousSheet();
    bool showSheet(const QString &sheetName);
    void copyAsText();

    void setSelectionComment(const QString &comment);
    void setSelectionTextColor(const QString &txtColor);
    void setSelectionBgColor(const QString &bgColor);
    void setSelectionBorderColor(const QString &bdColor); ///< the background: scripts count on it
    void setLeftBorderColor(const QString &color);
    void setTopBorderColor(const QString &color);
    void setRightBorderColor(const QString &color);
    void setBottomBorderColor(const QString &color);
    void setAllBorderColor(const QString &color);
    void setOutlineBorderColor(const QString &color);

Q_SIGNALS:
    void activated(bool active);
    void selected(bool select);
    void selectionChanged();

private:
    // Bits that can be joined, so one int names several lines for draw: Outline is 1 + 2 + 4 + 8 =
    // 15, and Outline | Inner gives 31.
    enum Line {
        Left = 1,
        Top = 2,
        Right = 4,
        Bottom = 8,
        Outline = 15,
        Inner = 16,
    };

    // Ownership of the command passes to this call.
    void run(std::unique_ptr<AbstractRegionCommand> command);
    void draw(int lines, const QString &color);

    View *const m_view;
};
}
