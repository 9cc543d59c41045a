// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QString>

namespace Orvanta::Abacon
{
class Sheet;

/// The texts at the top and bottom of a sheet's pages, with fields like "<page>" that are filled in when a page is printed.
class ABACONODF_EXPORT HeaderFooter
{
public:
    explicit HeaderFooter(Sheet *sheet)
        : m_sheet(sheet) { }

    QString headLeft() const { return m_headLeft; }
    QString headMid() const { return m_headMid; }
    QString headRight() const { return m_headRight; }
    QString footLeft() const { return m_footLeft; }
    QString footMid() const { return m_footMid; }
    QString footRight() const { return m_footRight; }

    // With the fields filled in. Of a print of several sheets the caller knows the number of pages.
    QString headLeft(int pageNumber, const QString &sheetName, int pageCount = 0) const { return completeHeading(m_headLeft, pageNumber, sheetName, pageCount); }
    QString headMid(int pageNumber, const QString &sheetName, int pageCount = 0) const { return completeHeading(m_headMid, pageNumber, sheetName, pageCount); }
    QString headRight(int pageNumber, const QString &sheetName, int pageCount = 0) const { return completeHeading(m_headRight, pageNumber, sheetName, pageCount); }
    QString footLeft(int pageNumber, const QString &sheetName, int pageCount = 0) const { return completeHeading(m_footLeft, pageNumber, sheetName, pageCount); }
    QString footMid(int pageNumber, const QString &sheetName, int pageCount = 0) const { return completeHeading(m_footMid, pageNumber, sheetName, pageCount); }
    QString footRight(int pageNumber, const QString &sheetName, int pageCount = 0) const { return completeHeading(m_footRight, pageNumber, sheetName, pageCount); }

    /// Refused, with a message, on a protected sheet.
    void setHeadFootLine(const QString &headLeft, const QString &headMid, const QString &headRight,
                         const QString &footLeft, const QString &footMid, const QString &footRight);
    /// Takes the texts of another sheet's.
    void copyTexts(const HeaderFooter &other);

    // The user sees the fields' names in his language.
    QString localizeHeadFootLine(const QString &text) const;
    QString delocalizeHeadFootLine(const QString &text) const;
    void replaceHeadFootLineMacro(QString &text, const QString &keyword, const QString &replacement) const;

private:
    QString completeHeading(const QString &text, int pageNumber, const QString &sheetName, int pageCount) const;

    Sheet *m_sheet;
    QString m_headLeft, m_headMid, m_headRight;
    QString m_footLeft, m_footMid, m_footRight;
};
}
