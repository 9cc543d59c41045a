// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QObject>

/// "constants" in the scripts of a report.
class ZpScriptConstants : public QObject
{
    Q_OBJECT
public:
    // The numbers are those of Qt::PenStyle, from 0 to 5, and must stay so.
    enum PenStyle {
        QtNoPen = 0,
        QtSolidLine,
        QtDashLine,
        QtDotLine,
        QtDashDotLine,
        QtDashDotDotLine,
    };
    // Makes the names known to Qt's meta-object system.
    Q_ENUM(PenStyle)

    void setPageNumber(int number) { m_pageNumber = number; }
    void setPageTotal(int total) { m_pageTotal = total; }

public Q_SLOTS:
    // A slot, so that scripts can call it; it gives the number set last.
    int PageNumber() const { return m_pageNumber; }
    int PageTotal() const { return m_pageTotal; }

private:
    int m_pageNumber = 0;
    int m_pageTotal = 0;
};

/// "debug" in the scripts of a report.
class ZpScriptDebug : public QObject
{
    Q_OBJECT
public Q_SLOTS:
    void print(const QString &text);
    void message(const QString &title, const QString &text);

private:
    // Counts all calls, including those beyond the limit that show nothing.
    int m_messages = 0;
};
