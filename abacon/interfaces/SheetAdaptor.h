// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ScriptAdaptor.h"

#include <QDBusVariant>
#include <QPoint>

#include <functional>

namespace Orvanta::Abacon
{
class AbstractRegionCommand;
class Damage;
class PrintSettings;
class Sheet;
class Value;

/// A sheet for scripts. What they change can be taken back like all else; x is the column, y the row, from 1.
class ABACONCOMMON_EXPORT SheetAdaptor : public ScriptAdaptor
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.kde.orvanta.spreadsheet.sheet")
public:
    explicit SheetAdaptor(Sheet *sheet);

public Q_SLOTS:
    QString cellName(int x, int y);
    QPoint cellLocation(const QString &cellname);
    int cellRow(const QString &cellname); ///< the column: scripts count on it
    int cellColumn(const QString &cellname); ///< the row

    QString text(int x, int y);
    QString text(const QString &cellname);
    bool setText(int x, int y, const QString &text, bool parse = true);
    bool setText(const QString &cellname, const QString &text, bool parse = true);
    QDBusVariant value(int x, int y);
    QDBusVariant value(const QString &cellname);
    bool setValue(int x, int y, const QDBusVariant &value);
    bool setValue(const QString &cellname, const QDBusVariant &value);

    QString sheetName();
    bool setSheetName(const QString &name);
    int lastColumn();
    int lastRow();
    void insertColumn(int col, int nbCol = 1);
    void insertRow(int row, int nbRow = 1);
    void removeColumn(int col, int nbCol = 1);
    void removeRow(int row, int nbRow = 1);
    bool isHidden();
    void setHidden(bool hidden);

    // Lengths are read in points
    double paperHeight();
    void setPrinterHeight(double height); ///< in millimetres
    double paperWidth();
    void setPaperWidth(double width); ///< in millimetres
    double paperLeftBorder();
    double paperRightBorder();
    double paperTopBorder();
    double paperBottomBorder();
    QString paperFormat();
    QString paperOrientation();
    void setPaperLayout(double leftBorder, double topBorder, double rightBorder, double bottomBoder, const QString &format,
                        const QString &orientation);

    bool checkPassword(const QByteArray &passwd);
    bool isProtected();
    void setProtected(const QByteArray &passwd);

Q_SIGNALS:
    void nameChanged();
    void showChanged();
    void hideChanged();

private:
    void handleDamages(const QList<Damage *> &damages);
    bool run(std::unique_ptr<AbstractRegionCommand> command, const QRect &cells);
    bool enter(const QPoint &cell, const Value &value, bool parse);
    QVariant toVariant(const Value &value) const;
    void changePaper(const std::function<void(PrintSettings &)> &change);

    Sheet *const m_sheet;
};
}
