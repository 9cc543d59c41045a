// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CalendarDayItemModel.h"
#include "CalendarItemModel.h"
#include "ViewBase.h"

class QCalendarWidget;

namespace Mondrel
{
class DateTimeField;
class HoursField;
class TreeViewBase;

/// Calendars at the left; the week and single dates of the selected one at the right.
class MONDRELUI_EXPORT CalendarEditor : public ViewBase
{
    Q_OBJECT
public:
    CalendarEditor(VyPart *part, VyDocument *document, QWidget *parent);

    Calendar *currentCalendar() const override;
    void updateReadWrite(bool readWrite) override;
    using ViewBase::loadContext;
    bool loadContext(const VyXmlElement &settings) override;
    void saveContext(QDomElement &settings) const override;

    VyPrintJob *createPrintJob() override;

protected:
    void updateModels() override;

private:
    QWidget *createDayEditor();
    void addCalendar(Calendar *parent);
    void showCalendar();
    void showDay(); ///< The hours of the selected date.
    void enterDays(const QString &hours); ///< From the first to the last.
    void updateActions();

    CalendarItemModel m_calendars;
    CalendarDayItemModel m_week;
    TreeViewBase *m_tree;
    TreeViewBase *m_weekTable;
    QCalendarWidget *m_dates;
    DateTimeField *m_firstDay, *m_lastDay;
    HoursField *m_dayHours;
    QWidget *m_dayEditor;
    QAction *m_add, *m_addBelow, *m_delete;
};
}
