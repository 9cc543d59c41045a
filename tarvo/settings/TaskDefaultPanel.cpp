// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskDefaultPanel.h"

#include "Duration.h"
#include "DurationSpinBox.h"
#include "MondrelSettings.h"
#include "NumberField.h"

#include <KActionCollection>
#include <KComboBox>
#include <KLocalizedString>
#include <PageToolBar.h>
#include <QFormLayout>
#include <QFrame>
#include <QLineEdit>
#include <QTabWidget>
#include <QVBoxLayout>

namespace Mondrel
{
// Builds the page for the defaults of new tasks, with inputs that KConfigDialog links to settings
// by their "kcfg_" names. RichTextSetting and DateTimeSetting stand between an editor and its
// stored value: they remember what was loaded and return just that until the input differs, so
// that opening the dialog changes nothing. The panel itself keeps two pairs of inputs in step,
// start with end and the estimate with its hidden unit. Each pair is linked in both directions,
// and the slots stop the echo by comparing before they set.
RichTextSetting::RichTextSetting(QWidget *parent)
    : KRichTextWidget(parent)
{
}

QString RichTextSetting::setting() const
{
    // toHtml() writes a whole document around even a short text, so an untouched setting would
    // look changed if it were read back from the editor.
    if (!document()->isModified())
        return m_stored;
    // An emptied editor would still give the HTML of an empty document; the setting is to be an
    // empty string.
    return document()->isEmpty() ? QString() : toHtml();
}

void RichTextSetting::setSetting(const QString &html)
{
    // Stored first, because setHtml() announces a text change and a listener may ask for the
    // setting at once.
    m_stored = html;
    setHtml(html);
    // Loading is no edit; from here on setting() returns the stored text until somebody types.
    document()->setModified(false);
}

QDateTime DateTimeSetting::setting() const
{
    // With nothing stored the field shows today at 0:00. As long as it shows that, the setting
    // remains none; after a change to 9:00 it is today at 9:00.
    return dateTime() == m_shown ? m_stored : dateTime();
}

void DateTimeSetting::setSetting(const QDateTime &time)
{
    m_stored = time;
    // An editor can't show an invalid moment, so the start of today stands in for it, on the
    // screen only.
    m_shown = time.isValid() ? time : QDate::currentDate().startOfDay();
    setDateTime(m_shown);
}

namespace
{
/// The settings dialog finds a field by its name.
template<class W>
W *field(const char *key, W *widget)
{
    widget->setObjectName(QLatin1String("kcfg_") + QLatin1String(key));
    return widget;
}

// The position of the chosen item is what gets stored, so items may not be reordered without
// regard to the values of the setting.
QComboBox *choice(const char *key, const QStringList &items)
{
    QComboBox *box = field(key, new KComboBox);
    box->addItems(items);
    return box;
}

NumberField *percentage(const char *key, int minimum, int maximum)
{
    NumberField *box = field(key, new NumberField(minimum, maximum, 0));
    box->setSuffix(i18n("%"));
    return box;
}

DateTimeField *moment(const char *key)
{
    DateTimeSetting *edit = field(key, new DateTimeSetting);
    // Makes the dialog use the property that knows "none" instead of the moment on display.
    edit->setProperty("kcfg_property", QByteArray("setting"));
    // The property declares no signal of its own, so the dialog is told which one reports a
    // change.
    edit->setProperty("kcfg_propertyNotify", QByteArray(SIGNAL(textChanged(QString))));
    return edit;
}

QFrame *separator()
{
    auto *line = new QFrame;
    line->setFrameStyle(QFrame::HLine | QFrame::Sunken);
    return line;
}
}

TaskDefaultPanel::TaskDefaultPanel(QWidget *parent)
    : QWidget(parent)
{
    auto *tabs = new QTabWidget;
    tabs->addTab(createGeneralPage(), i18n("General"));
    tabs->addTab(createDescriptionPage(), i18n("Description"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(tabs);
}

QWidget *TaskDefaultPanel::createGeneralPage()
{
    // Shared by start and end. The order must follow the values by which constraintTime() in
    // mndconfig.cpp decides.
    const QStringList usages{i18n("Current date and time"), i18n("Current date, specified time"), i18n("Specified date and time")};
    auto *page = new QWidget;
    auto *form = new QFormLayout(page);

    QLineEdit *leader = field("Leader", new QLineEdit);
    leader->setWhatsThis(i18n("The person responsible for this task.\n\nThis is not limited to persons available in a resource group but can be anyone."));
    form->addRow(i18n("Responsible:"), leader);
    form->addRow(separator());

    // clang-format off
    form->addRow(i18n("Scheduling constraint:"),
                 choice("ConstraintType", {i18n("As Soon as Possible"), i18n("As Late as Possible"), i18n("Must Start On"), i18n("Must Finish On"),
                                           i18n("Start Not Earlier Than"), i18n("Finish Not Later Than"), i18n("Fixed Interval")}));
    // clang-format on
    form->addRow(i18n("Constraint Start time usage:"), choice("StartTimeUsage", usages));
    form->addRow(i18n("Constraint start time:"), m_start = moment("ConstraintStartTime"));
    form->addRow(i18n("Constraint End time usage:"), choice("EndTimeUsage", usages));
    form->addRow(i18n("Constraint end time:"), m_end = moment("ConstraintEndTime"));
    // Connected only now that both fields exist, since each slot uses the other field.
    connect(m_start, &DateTimeField::dateTimeChanged, this, &TaskDefaultPanel::startDateTimeChanged);
    connect(m_end, &DateTimeField::dateTimeChanged, this, &TaskDefaultPanel::endDateTimeChanged);
    form->addRow(separator());

    form->addRow(i18n("Estimate type:"), choice("EstimateType", {i18n("Effort"), i18n("Duration")}));
    m_estimate = field("ExpectedEstimate", new DurationSpinBox);
    m_estimate->setMinimumUnit(MondrelSettings::minimumDurationUnit());
    m_estimate->setMaximumUnit(MondrelSettings::maximumDurationUnit());
    form->addRow(i18n("Expected estimate:"), m_estimate);
    m_unit = choice("Unit", Duration::unitList(true));
    // It is in no layout, so it gets its parent by hand; that way the page owns it and the dialog
    // finds it among the children.
    m_unit->setParent(page);
    m_unit->hide();
    connect(m_estimate, &DurationSpinBox::unitChanged, this, &TaskDefaultPanel::unitChanged);
    connect(m_unit, QOverload<int>::of(&QComboBox::currentIndexChanged), this, &TaskDefaultPanel::currentUnitChanged);
    form->addRow(i18n("Optimistic estimate:"), percentage("OptimisticRatio", -99, 0));
    form->addRow(i18n("Pessimistic estimate:"), percentage("PessimisticRatio", 0, 999));
    return page;
}

QWidget *TaskDefaultPanel::createDescriptionPage()
{
    RichTextSetting *text = field("Description", new RichTextSetting);
    text->setProperty("kcfg_property", QByteArray("setting"));
    // Tab goes on to the next input, as in the rest of the dialog, instead of being typed into the
    // text.
    text->setTabChangesFocus(true);
    text->setRichTextSupport(KRichTextWidget::SupportBold | KRichTextWidget::SupportItalic | KRichTextWidget::SupportUnderline
                             | KRichTextWidget::SupportStrikeOut | KRichTextWidget::SupportChangeListStyle | KRichTextWidget::SupportAlignment);
    auto *actions = new KActionCollection(this);
    actions->addActions(text->createActions());

    auto *toolBar = new PageToolBar;
    toolBar->setToolButtonStyle(Qt::ToolButtonIconOnly);
    const QList<QStringList> groups{
        {QStringLiteral("format_text_bold"), QStringLiteral("format_text_italic"), QStringLiteral("format_text_underline"), QStringLiteral("format_text_strikeout")},
        {QStringLiteral("format_list_style")},
        {QStringLiteral("format_align_left"), QStringLiteral("format_align_center"), QStringLiteral("format_align_right"), QStringLiteral("format_align_justify")},
    };
    for (const QStringList &group : groups) {
        for (const QString &name : group) {
            // Actions are looked up by name, and a name that the editor offers no action for is
            // left out.
            if (QAction *action = actions->action(name))
                toolBar->addAction(action);
        }
        toolBar->addSeparator();
    }

    auto *page = new QWidget;
    auto *layout = new QVBoxLayout(page);
    layout->addWidget(toolBar);
    layout->addWidget(text);
    return page;
}

// Moving the start past the end takes the end along: with an end on 3 May, a start on 5 May moves
// the end to 5 May. That calls endDateTimeChanged(), which finds the two equal and stops.
void TaskDefaultPanel::startDateTimeChanged(const QDateTime &time)
{
    if (m_end->dateTime() < time)
        m_end->setDateTime(time);
}

// The mirror of startDateTimeChanged(): an end before the start pulls the start back to the same
// moment.
void TaskDefaultPanel::endDateTimeChanged(const QDateTime &time)
{
    if (time < m_start->dateTime())
        m_start->setDateTime(time);
}

void TaskDefaultPanel::unitChanged(int unit)
{
    if (unit == m_unit->currentIndex())
        return;
    // From code this emits currentIndexChanged but not activated, which Qt keeps for choices by
    // the user; so that signal is sent separately.
    m_unit->setCurrentIndex(unit);
    Q_EMIT m_unit->activated(unit); // as if the user had chosen it there
}

// The way back, used when the dialog loads the stored unit into the hidden box. The comparison
// keeps the two from calling each other in turn.
void TaskDefaultPanel::currentUnitChanged(int unit)
{
    if (unit != m_estimate->unit())
        m_estimate->setUnit(unit);
}
}
