// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Global.h"
#include "abaconodf_export.h"

#include <QColor>
#include <QObject>

namespace Orvanta::Abacon
{
/// How the user likes to view and edit the workbook. The application reads and writes its configuration.
class ABACONODF_EXPORT ApplicationSettings : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool showVerticalScrollBar READ showVerticalScrollBar WRITE setShowVerticalScrollBar)
    Q_PROPERTY(bool showHorizontalScrollBar READ showHorizontalScrollBar WRITE setShowHorizontalScrollBar)
    Q_PROPERTY(bool showColumnHeader READ showColumnHeader WRITE setShowColumnHeader)
    Q_PROPERTY(bool showRowHeader READ showRowHeader WRITE setShowRowHeader)
    Q_PROPERTY(bool showStatusBar READ showStatusBar WRITE setShowStatusBar)
    Q_PROPERTY(bool showTabBar READ showTabBar WRITE setShowTabBar)
    Q_PROPERTY(bool captureAllArrowKeys READ captureAllArrowKeys WRITE setCaptureAllArrowKeys)
    Q_PROPERTY(QColor gridColor READ gridColor WRITE setGridColor)
    Q_PROPERTY(QColor pageBorderColor READ pageBorderColor WRITE changePageBorderColor)
    Q_PROPERTY(int completionMode READ completionMode WRITE setCompletionMode)
    Q_PROPERTY(int moveTo READ moveToNumber WRITE setMoveToNumber)
    Q_PROPERTY(int methodOfCalc READ methodOfCalcNumber WRITE setMethodOfCalcNumber)
    Q_PROPERTY(double indentValue READ indentValue WRITE setIndentValue)

public:
    // Also the initial value of the grid colour below; code can compare with it to see whether the
    // colour was changed.
    static constexpr Qt::GlobalColor defaultGridColor = Qt::lightGray;

    // Does nothing, like save(). The values can be reached by name through the properties above,
    // which is how code outside can fill and read them without knowing the class in detail.
    void load() { } ///< The application does it.
    void save() const { }

    // The accessors from here on just read or store a member. No setter emits a signal, and the
    // properties have no NOTIFY, so whoever changes a setting must see to it that views are
    // updated.
    bool showVerticalScrollBar() const { return m_showVerticalScrollBar; }
    void setShowVerticalScrollBar(bool on) { m_showVerticalScrollBar = on; }
    bool showHorizontalScrollBar() const { return m_showHorizontalScrollBar; }
    void setShowHorizontalScrollBar(bool on) { m_showHorizontalScrollBar = on; }
    bool showColumnHeader() const { return m_showColumnHeader; }
    void setShowColumnHeader(bool on) { m_showColumnHeader = on; }
    bool showRowHeader() const { return m_showRowHeader; }
    void setShowRowHeader(bool on) { m_showRowHeader = on; }
    bool showStatusBar() const { return m_showStatusBar; }
    void setShowStatusBar(bool on) { m_showStatusBar = on; }
    bool showTabBar() const { return m_showTabBar; }
    void setShowTabBar(bool on) { m_showTabBar = on; }

    bool captureAllArrowKeys() const { return m_captureAllArrowKeys; }
    void setCaptureAllArrowKeys(bool on) { m_captureAllArrowKeys = on; }
    QColor gridColor() const { return m_gridColor; }
    void setGridColor(const QColor &color) { m_gridColor = color; }
    QColor pageBorderColor() const { return m_pageBorderColor; }
    // The property pageBorderColor names this function as its WRITE, so renaming it means changing
    // the declaration above too.
    void changePageBorderColor(const QColor &color) { m_pageBorderColor = color; }
    int completionMode() const { return m_completionMode; } ///< As KCompletion numbers them.
    void setCompletionMode(int mode) { m_completionMode = mode; }
    // Code uses the enumeration through this pair, while the property moveTo goes through the
    // private pair with plain numbers. Both work on the same member.
    MoveTo moveToValue() const { return m_moveTo; }
    void setMoveToValue(MoveTo moveTo) { m_moveTo = moveTo; }
    // Likewise the typed counterpart of the property methodOfCalc.
    MethodOfCalc getTypeOfCalc() const { return m_methodOfCalc; }
    void setTypeOfCalc(MethodOfCalc method) { m_methodOfCalc = method; }
    double indentValue() const { return m_indent; } // points
    void setIndentValue(double indent) { m_indent = indent; }

private:
    // As the configuration has them; what it holds may come from another version.
    int moveToNumber() const { return int(m_moveTo); }
    // Brings a number from outside into the range of the enumeration: -1 becomes 0, and 99 becomes
    // MoveTo::None. This relies on None being the last enumerator, so new ones belong before it.
    void setMoveToNumber(int number) { m_moveTo = MoveTo(qBound(0, number, int(MoveTo::None))); }
    // Private, yet usable by the property, since the code that moc generates belongs to the class.
    int methodOfCalcNumber() const { return int(m_methodOfCalc); }
    void setMethodOfCalcNumber(int number) { m_methodOfCalc = MethodOfCalc(number); }

    // These initial values hold until something is set, so a property missing from a configuration
    // keeps the one given here.
    bool m_showVerticalScrollBar = true;
    bool m_showHorizontalScrollBar = true;
    bool m_showColumnHeader = true;
    bool m_showRowHeader = true;
    bool m_showStatusBar = true;
    bool m_showTabBar = true;
    bool m_captureAllArrowKeys = true;
    QColor m_gridColor = defaultGridColor;
    QColor m_pageBorderColor = Qt::red;
    int m_completionMode = 2; // completes while typing
    MoveTo m_moveTo = MoveTo::Down;
    MethodOfCalc m_methodOfCalc = MethodOfCalc::Sum;
    // In points, like indentValue().
    double m_indent = 10.0;
};
}
