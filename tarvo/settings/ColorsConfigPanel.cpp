// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColorsConfigPanel.h"

#include <KColorCombo>
#include <KComboBox>
#include <KLocalizedString>
#include <QFormLayout>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QTabWidget>

namespace Mondrel
{
namespace
{
// Lays out the colour choosers and the gradient choice, without reading or storing a setting
// itself. Each input is named "kcfg_" and the key of its setting, by which KConfigDialog finds it,
// fills it and saves it. The constructor puts one page for summary tasks and two pages of the same
// make, for tasks and milestones, into tabs under the gradient. A key that is changed here must be
// changed in the settings as well, or the input is no longer linked to it.
void addColor(QFormLayout *form, const QString &label, const QString &key)
{
    auto *color = new KColorCombo;
    color->setObjectName(QLatin1String("kcfg_") + key);
    color->setProperty("kcfg_property", QByteArray("color"));
    form->addRow(label, color);
}

// The kind is the first part of the keys: "Task" leads to TaskNormalColor, "Milestone" to
// MilestoneNormalColor.
QWidget *createStatePage(const QString &kind)
{
    auto *page = new QWidget;
    auto *form = new QFormLayout(page);
    addColor(form, i18nc("@label:chooser", "Normal:"), kind + QLatin1String("NormalColor"));
    addColor(form, i18nc("@label:chooser", "Critical:"), kind + QLatin1String("CriticalColor"));
    addColor(form, i18nc("@label:chooser", "Finished:"), kind + QLatin1String("FinishedColor"));
    addColor(form, i18nc("@label:chooser", "Error:"), kind + QLatin1String("ErrorColor"));
    return page;
}

QWidget *createSummaryPage()
{
    auto *page = new QWidget;
    auto *form = new QFormLayout(page);
    addColor(form, i18nc("@label:chooser", "Default:"), QStringLiteral("SummaryTaskDefaultColor"));

    // The box is an input itself: its check mark is the setting, and while it is off Qt disables
    // the choosers inside.
    auto *levels = new QGroupBox(i18nc("@title:group", "Use level colors"));
    levels->setObjectName(QStringLiteral("kcfg_SummaryTaskLevelColorsEnabled"));
    levels->setCheckable(true);
    levels->setChecked(false);
    auto *levelForm = new QFormLayout(levels);
    // Gives the keys SummaryTaskLevelColor_1 to SummaryTaskLevelColor_4.
    for (int level = 1; level <= 4; ++level)
        addColor(levelForm, i18nc("@label:chooser", "Level %1", level), QLatin1String("SummaryTaskLevelColor_") + QString::number(level));
    form->addRow(levels);
    return page;
}
}

ColorsConfigPanel::ColorsConfigPanel(QWidget *parent)
    : QWidget(parent)
{
    auto *gradient = new KComboBox;
    gradient->setObjectName(QStringLiteral("kcfg_ColorGradientType"));
    // The position of the entry is stored, not its text, so the order must follow
    // EnumColorGradientType.
    gradient->addItems({i18n("Linear"), i18n("Flat")});
    auto *top = new QHBoxLayout;
    auto *label = new QLabel(i18n("Gradient:"));
    label->setBuddy(gradient);
    top->addWidget(label);
    top->addWidget(gradient);
    top->addStretch();

    auto *tabs = new QTabWidget;
    tabs->addTab(createSummaryPage(), i18nc("@title:tab", "Summary task"));
    tabs->addTab(createStatePage(QStringLiteral("Task")), i18nc("@title:tab", "Task"));
    tabs->addTab(createStatePage(QStringLiteral("Milestone")), i18nc("@title:tab", "Milestone"));

    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addLayout(top);
    layout->addWidget(tabs);
}
}
