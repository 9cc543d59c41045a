// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <PrintSettings.h>

#include <QRect>
#include <QVector>

namespace Orvanta::Abacon
{
class Sheet;

/**
 * Divides what is printed of a sheet among pages.
 *
 * It knows cells only. A subclass has the pages themselves: it tells how large each is, and learns which are needed.
 * Pages count from 1.
 */
class ABACONCOMMON_EXPORT PageManager
{
public:
    explicit PageManager(Sheet *sheet);
    virtual ~PageManager();
    PageManager(const PageManager &) = delete;
    PageManager &operator=(const PageManager &) = delete;

    int pageCount() const { return m_pages.count(); }
    void layoutPages();
    /// Lays the pages out if the settings are others than before, or if it is forced to.
    void setPrintSettings(const PrintSettings &settings, bool force = false);
    QRect cellRange(int page) const; ///< null without such a page
    virtual QSizeF size(int page) const; ///< in points

protected:
    Sheet *sheet() const { return m_sheet; }
    const PrintSettings &printSettings() const { return m_settings; }

    virtual void clearPages();
    virtual bool pageNeedsPrinting(const QRect &cells) const;
    virtual void insertPage(int page); ///< It has its cells now.
    virtual void preparePage(int page); ///< Its size is going to be asked for.

private:
    void layOut(const QRect &range);
    void prepareNextPage();

    Sheet *const m_sheet;
    PrintSettings m_settings;
    QVector<QRect> m_pages;
    int m_preparedPage = 0;
};
}
