// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalendarEditor.h"

#include "CalendarCommands.h"
#include "DateTimeField.h"
#include "DayHours.h"
#include "HoursField.h"
#include "MacroCommand.h"
#include "Project.h"
#include "TreePrintingDialog.h"
#include "TreeViewBase.h"

#include <KLocalizedString>
#include <QAction>
#include <QCalendarWidget>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QSplitter>
#include <QStandardItemModel>
#include <QTextCharFormat>
#include <VyAsk.h>
#include <VyDocument.h>

namespace Mondrel
{
namespace
{
// Edits a project's calendars in a tree, a table for the selected calendar's week and a month
// sheet for its single dates. A new selection or a reset of the tree's model leads to
// showCalendar(), which hands the calendar to the week table, redraws the dates through showDay()
// and refreshes the actions. Hours entered for dates go through enterDays(), which gathers the
// changes into one macro command for the document. Printing takes another path: createPrintJob()
// fills a model of its own with listed() and listHours().
bool isOffEachWeek(const Calendar &calendar, const QDate &date)
{
    const Calendar *decisive = &calendar;
    // An undefined weekday leaves the decision to the parent calendar. The climb also ends at the
    // topmost calendar; if the weekday is undefined even there, the answer is false. Dated entries
    // play no part here.
    while (decisive->parentCalendar() && decisive->weekday(date.dayOfWeek()).state() == CalendarDay::Undefined)
        decisive = decisive->parentCalendar();
    return decisive->weekday(date.dayOfWeek()).state() == CalendarDay::NonWorking;
}

/// What a calendar says itself, day by day; equal dates in a row have one line.
void listHours(const Calendar &calendar, QStandardItem &parent)
{
    // Two columns, day and hours, to match the header labels in createPrintJob().
    const auto add = [&parent](const QString &day, const CalendarDay &hours) {
        parent.appendRow({new QStandardItem(day), new QStandardItem(hoursText(hours))});
    };
    const QLocale locale;
    for (int weekday = Qt::Monday; weekday <= Qt::Sunday; ++weekday) {
        if (calendar.weekday(weekday).state() != CalendarDay::Undefined)
            add(locale.dayName(weekday), calendar.weekday(weekday));
    }
    const QList<CalendarDay> days = calendar.days();
    // Joins a run of dates into one line. If 24, 25 and 26 December are free and 27 has hours, the
    // first round ends with last = 2 and the next starts at index 3. This counts on days() being
    // in order of date, since a run grows by looking at the next entry.
    for (int first = 0, last; first < days.count(); first = last + 1) {
        const QDate begin = days.at(first).date();
        const QString hours = hoursText(days.at(first));
        last = first;
        // Hours are compared as text, so days are joined when they would read the same in print.
        while (last + 1 < days.count() && days.at(last + 1).date() == days.at(last).date().addDays(1) && hoursText(days.at(last + 1)) == hours)
            ++last;
        const QString from = locale.toString(begin, QLocale::ShortFormat);
        add(first == last ? from : from + QStringLiteral(" – ") + locale.toString(days.at(last).date(), QLocale::ShortFormat), days.at(first));
    }
}

/// With those below it.
QStandardItem *listed(const Calendar &calendar)
{
    // The calendar's own hours come first, then its children as nested rows, by recursion. The
    // caller has to take the returned item, as appendRow() does.
    auto *row = new QStandardItem(calendar.name());
    listHours(calendar, *row);
    for (int i = 0; i < calendar.childCount(); ++i)
        row->appendRow(listed(*calendar.childAt(i)));
    return row;
}
}

CalendarEditor::CalendarEditor(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
{
    m_tree = new TreeViewBase;
    m_tree->setModel(&m_calendars);
    m_tree->setSelectionMode(QAbstractItemView::SingleSelection);
    m_tree->createItemDelegates(&m_calendars);
    constexpr int nameWidth = 160;
    m_tree->setColumnWidth(CalendarItemModel::Name, nameWidth);
    m_tree->setMinimumWidth(nameWidth); // the days beside it would leave it a few letters on a small screen
    m_weekTable = new TreeViewBase;
    m_weekTable->setModel(&m_week);
    m_weekTable->createItemDelegates(&m_week);
    m_weekTable->setRootIsDecorated(false);
    // Wide enough for a day with two shifts, measured in the font in use.
    m_weekTable->header()->setDefaultSectionSize(m_weekTable->fontMetrics().horizontalAdvance(QStringLiteral("08:00-12:00, 13:00-17:00")) + 12);
    m_weekTable->setFixedHeight(3 * m_weekTable->fontMetrics().height() + 24);
    useModel(&m_calendars);
    useModel(&m_week);

    auto *hours = new QWidget;
    auto *hoursLayout = new QVBoxLayout(hours);
    hoursLayout->addWidget(new QLabel(i18n("Working hours of each week:")));
    hoursLayout->addWidget(m_weekTable);
    hoursLayout->addWidget(createDayEditor());
    auto *splitter = new QSplitter(this);
    splitter->addWidget(m_tree);
    splitter->addWidget(hours);
    // When the window grows, the right side takes the extra width and the tree keeps its own.
    splitter->setStretchFactor(1, 1);
    splitter->setSizes({300, 700});
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(splitter);

    m_add = addViewAction(i18n("Add Calendar"), QStringLiteral("resource-calendar-insert"), [this] {
        // Without hours of its own it follows the one above: nobody gets a calendar in which there is no work.
        Calendar *const selected = currentCalendar();
        addCalendar(selected ? selected : project()->defaultCalendar());
    });
    m_addBelow = addViewAction(i18n("Add Subcalendar"), QStringLiteral("resource-calendar-child-insert"), [this] { addCalendar(currentCalendar()); });
    m_delete = addViewAction(i18n("Delete"), QStringLiteral("edit-delete"), [this] {
        // The action is enabled only with a selection, so the calendar is not null here. The
        // command is built before the question because it counts the people and tasks to be named;
        // on Cancel the unique_ptr destroys it and the document never gets it.
        auto command = std::make_unique<RemoveCalendarCmd>(project(), currentCalendar(), i18nc("(qtundo-format)", "Delete calendar"));
        QStringList uses;
        if (const int people = command->peopleCount())
            uses << i18np("One person works by this calendar. It will be taken from him.", "%1 people work by this calendar. It will be taken from them.", people);
        if (const int tasks = command->taskCount())
            uses << i18np("One task lasts by its hours, and will go on day and night.", "%1 tasks last by its hours, and will go on day and night.", tasks);
        VyAsk::Question question{VyAsk::ContinueCancel};
        question.parent = this;
        question.text = uses.join(QLatin1Char('\n'));
        // A calendar that nobody uses goes without a question.
        if (uses.isEmpty() || VyAsk::ask(question).button == VyAsk::Continue)
            this->document()->addCommand(command.release());
    });

    // Connected after setModel(), which gives the view a new selection model; a connection to an
    // earlier one would hear nothing.
    connect(m_tree->selectionModel(), &QItemSelectionModel::selectionChanged, this, &CalendarEditor::showCalendar);
    // A reset clears the selection without selectionChanged, so the right side would otherwise go
    // on showing a calendar that is no longer selected.
    connect(&m_calendars, &QAbstractItemModel::modelReset, this, &CalendarEditor::showCalendar);
    connect(&m_calendars, &QAbstractItemModel::dataChanged, this, &CalendarEditor::showDay);
    connect(m_tree, &TreeViewBase::columnsDragged, this, &ViewBase::optionsModified);
    // Must come last: it ends in updateActions(), which needs the actions and the day editor.
    showCalendar();
}

// Builds the month sheet and the form beside it. The sheet leads: a date picked there becomes both
// ends of the range, and a new first day is sent back to the sheet. The last day can then be moved
// alone to widen the range.
QWidget *CalendarEditor::createDayEditor()
{
    m_dayEditor = new QWidget;
    m_dates = new QCalendarWidget;
    m_dates->setDateEditEnabled(false); // it misreads months with a leading zero
    m_dates->setMinimumDate(QDate(1970, 1, 1));
    m_firstDay = new DateTimeField(TimeParts::Date);
    m_lastDay = new DateTimeField(TimeParts::Date);
    m_dayHours = new HoursField;
    auto *dayOff = new QPushButton(i18n("Day Off"));
    auto *asUsual = new QPushButton(i18n("As Usual"));

    auto *day = new QFormLayout;
    day->addRow(i18n("From:"), m_firstDay);
    day->addRow(i18n("To:"), m_lastDay);
    day->addRow(i18n("Hours:"), m_dayHours);
    day->addRow(dayOff);
    day->addRow(asUsual);
    auto *layout = new QHBoxLayout(m_dayEditor);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_dates);
    layout->addLayout(day, 1);

    // Picking 10 May makes the range 10 May to 10 May, whatever its end was before.
    connect(m_dates, &QCalendarWidget::selectionChanged, this, [this] {
        const QDateTime date = m_dates->selectedDate().startOfDay();
        m_firstDay->setDateTime(date);
        // Set before the date, so that a day earlier than the former minimum is already within
        // bounds.
        m_lastDay->setMinimumDateTime(date);
        m_lastDay->setDateTime(date);
        showDay();
    });
    // This answers the handler above but makes no endless loop: QCalendarWidget tells of a
    // selection only if the date differs from the selected one.
    connect(m_firstDay, &DateTimeField::dateTimeChanged, this, [this](const QDateTime &time) { m_dates->setSelectedDate(time.date()); });
    connect(m_dayHours, &QLineEdit::editingFinished, this, [this] {
        // editingFinished also comes when the field loses the focus. Text put there by setText()
        // counts as unmodified, so passing through the field doesn't enter it again.
        if (m_dayHours->isModified())
            enterDays(m_dayHours->text());
    });
    // Takes the way of typed text, so readHours() has to understand what hoursText() writes for a
    // day off.
    connect(dayOff, &QPushButton::clicked, this, [this] { enterDays(hoursText(CalendarDay(CalendarDay::NonWorking))); });
    connect(asUsual, &QPushButton::clicked, this, [this] { enterDays(QString()); });
    return m_dayEditor;
}

// Null if nothing is selected, which callers must expect. Single selection makes the first row the
// only one.
Calendar *CalendarEditor::currentCalendar() const
{
    const QModelIndexList rows = m_tree->selectedRows();
    return rows.isEmpty() ? nullptr : m_calendars.calendar(rows.first());
}

void CalendarEditor::updateModels()
{
    m_calendars.setProject(project());
    m_week.setProject(project());
    m_tree->expandAll();
    m_tree->setCurrentIndex(m_calendars.index(project() ? project()->defaultCalendar() : nullptr));
    // Needed besides setCurrentIndex(), which leads to showCalendar() only if the selection really
    // changes.
    showCalendar();
}

void CalendarEditor::updateReadWrite(bool readWrite)
{
    // The base class goes first because updateActions(), at the end, asks isReadWrite().
    ViewBase::updateReadWrite(readWrite);
    m_calendars.setReadWrite(readWrite);
    m_week.setReadWrite(readWrite);
    m_tree->setReadWrite(readWrite);
    m_weekTable->setReadWrite(readWrite);
    updateActions();
}

void CalendarEditor::updateActions()
{
    // Adding needs no selection, as a new calendar can go below the default one; the rest does.
    // Without write access the whole day editor is disabled, its month sheet included.
    const bool canWrite = project() && isReadWrite();
    m_add->setEnabled(canWrite);
    m_addBelow->setEnabled(canWrite && currentCalendar());
    m_delete->setEnabled(canWrite && currentCalendar());
    m_dayEditor->setEnabled(canWrite && currentCalendar());
}

// The index is looked up after the insertion, when the row exists. The new calendar is selected
// and its name opened for editing at once.
void CalendarEditor::addCalendar(Calendar *parent)
{
    auto *calendar = new Calendar(i18n("Calendar"));
    m_calendars.insertCalendar(calendar, -1, parent);
    const QModelIndex index = m_calendars.index(calendar);
    m_tree->setCurrentIndex(index);
    m_tree->setFocus();
    m_tree->edit(index);
}

// Hours of the selected calendar

void CalendarEditor::showCalendar()
{
    m_week.setCalendar(currentCalendar());
    showDay();
    updateActions();
}

// Clears all marks and sets them anew, then describes the selected date. Dates set by the selected
// calendar itself are bold, those from calendars above it are not.
void CalendarEditor::showDay()
{
    m_dates->setDateTextFormat(QDate(), QTextCharFormat()); // all of them
    m_dayHours->clear();
    const Calendar *const current = currentCalendar();
    if (!current)
        return;
    for (const Calendar *calendar = current; calendar; calendar = calendar->parentCalendar()) {
        const auto days = calendar->days();
        for (const CalendarDay &day : days) {
            // Several calendars in the chain may have the same date, but only the one whose entry
            // holds for the selected calendar may mark it. Otherwise the parent's round, coming
            // later, would replace a bold mark with a normal one.
            if (current->definition(day.date()).calendar != calendar)
                continue;
            QTextCharFormat format;
            format.setFontWeight(calendar == current ? QFont::Bold : QFont::Normal);
            format.setBackground(palette().color(day.state() == CalendarDay::Working ? QPalette::AlternateBase : QPalette::Midlight));
            m_dates->setDateTextFormat(day.date(), format);
        }
    }
    const auto [hours, calendar] = current->definition(m_dates->selectedDate());
    // A valid date marks an entry for that very day. Missing hours, or hours without a date, mean
    // that the weekly pattern holds.
    const bool isDated = hours && hours->date().isValid();
    // Only the calendar's own entry becomes text to edit. An inherited one is seen just as the
    // placeholder, with the name of its calendar, so that it isn't taken for an own one.
    if (isDated && calendar == current)
        m_dayHours->setText(hoursText(*hours));
    m_dayHours->setPlaceholderText(isDated ? i18nc("hours (calendar)", "%1 (%2)", hoursText(*hours), calendar->name()) : i18n("As every week"));
}

void CalendarEditor::enterDays(const QString &hours)
{
    // Without a selection or with text that can't be read nothing changes, and what was typed
    // stays in the field to be corrected.
    Calendar *const calendar = currentCalendar();
    CalendarDay entered;
    if (!calendar || !readHours(hours, &entered))
        return;
    // Half days over Christmas don't make working days of its weekends.
    bool hasWorkdays = false;
    for (QDate date = m_firstDay->date(); date <= m_lastDay->date() && !hasWorkdays; date = date.addDays(1))
        hasWorkdays = !isOffEachWeek(*calendar, date);
    // Hours typed for Thursday to Monday leave a free Saturday and Sunday alone. A range of just
    // that Saturday has no workday, so there the hours are entered and it becomes a working day.
    // Days off and undefined entries are written to weekends too.
    const bool keepsWeekends = hasWorkdays && entered.state() == CalendarDay::Working;

    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Modify working hours"));
    for (QDate date = m_firstDay->date(); date <= m_lastDay->date(); date = date.addDays(1)) {
        if (keepsWeekends && isOffEachWeek(*calendar, date))
            continue;
        const Calendar::Definition former = calendar->definition(date);
        // The definition may come from a parent or from the week; only a dated entry of this very
        // calendar counts as its own.
        const bool isOwn = former.calendar == calendar && former.hours->date().isValid();
        CalendarDay day(date, entered.state());
        day.setTimeIntervals(entered.timeIntervals());
        // An own entry is replaced if it differs. Without one, a command is made only if there is
        // something to set, so returning a date to usual that already is so adds nothing.
        if (isOwn ? day != *former.hours : day.state() != CalendarDay::Undefined)
            macro->addCommand(new ModifyCalendarDayCmd(calendar, day));
    }
    // Keeps empty steps out of the undo history.
    if (!macro->isEmpty())
        document()->addCommand(macro.release());
    // Also when nothing changed, so that the typed text gives way to the stored hours.
    showDay();
}

VyPrintJob *CalendarEditor::createPrintJob()
{
    auto *table = new TreeViewBase(this);
    auto *hours = new QStandardItemModel(table);
    hours->setHorizontalHeaderLabels({i18n("Calendar"), i18n("Working Hours")});
    // Without a project the loop doesn't start and the table has just its headers.
    for (int i = 0; project() && i < project()->calendarCount(); ++i)
        hours->appendRow(listed(*project()->calendarAt(i)));
    table->setModel(hours);
    table->expandAll();
    auto *job = new TreePrintingDialog(this, {table});
    // The dialog prints from the table, so the table must last as long as the dialog. Its parent
    // is the editor, and without this line one more table would stay there after each print. The
    // model goes with the table.
    connect(job, &QObject::destroyed, table, &QObject::deleteLater);
    return job;
}

bool CalendarEditor::loadContext(const VyXmlElement &settings)
{
    return m_tree->loadContext(m_calendars.columnMap(), settings);
}

void CalendarEditor::saveContext(QDomElement &settings) const
{
    m_tree->saveContext(m_calendars.columnMap(), settings);
}
}
