// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocumentSettingsDialog.h"

#include "CarryOut.h"
#include "LocaleCommand.h"
#include "Selection.h"

#include <CalculationSettings.h>
#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <QDateTime>
#include <QIcon>
#include <QLabel>
#include <QLocale>
#include <QPushButton>
#include <QVBoxLayout>

using namespace Orvanta::Abacon;

// Shows samples of how the workbook writes values and can switch it to the system's settings. The
// dialog works on m_locale, its own copy, so the workbook stays as it is while one tries things
// out. The button changes that copy and refreshes the samples; accept() then hands it to the
// workbook through a command, provided the button was pressed.
DocumentSettingsDialog::DocumentSettingsDialog(Selection *selection, QWidget *parent)
    : KPageDialog(parent)
    , m_selection(selection)
    , m_locale(*selection->activeSheet()->map()->calculationSettings()->locale())
{
    setObjectName("DocumentSettingsDialog");
    setWindowTitle(i18n("Document Settings"));
    setStandardButtons(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    button(QDialogButtonBox::Ok)->setDefault(true);

    auto *const page = new QWidget;
    auto *const layout = new QVBoxLayout(page);
    // Taken by reference to the pointer, so that the new label ends up in m_samples for
    // showSamples() to fill.
    for (QLabel *&sample : m_samples) {
        sample = new QLabel;
        layout->addWidget(sample);
    }
    auto *const useSystem = new QPushButton(i18n("&Use System's Locale Settings"));
    useSystem->setObjectName("useSystemsLocaleSettings");
    // Otherwise the button would become the default one while it has the focus, and Return would
    // press it instead of Ok.
    useSystem->setAutoDefault(false);
    connect(useSystem, &QPushButton::clicked, this, &DocumentSettingsDialog::updateDefaultSystemConfig);
    layout->addWidget(useSystem);
    layout->addStretch();
    KPageWidgetItem *const item = addPage(page, i18n("Locale Settings"));
    item->setHeader(i18n("Document's Locale Settings"));
    item->setIcon(QIcon::fromTheme("preferences-desktop-locale"));
    showSamples();
}

void DocumentSettingsDialog::showSamples()
{
    const QDateTime now = QDateTime::currentDateTime();
    const double number = 12.55;
    // Needs one text for each label in m_samples, in the order in which they are shown, as the
    // loop below goes by index.
    const QString texts[] = {
        i18n("Language: %1", QLocale::languageToString(QLocale::system().language())),
        i18n("Default number format: %1", m_locale.formatNumber(number, 2)),
        i18n("Long date format: %1", Localization::dateText(now.date(), m_locale.dateFormat())),
        i18n("Short date format: %1", Localization::dateText(now.date(), m_locale.dateFormatShort())),
        i18n("Time format: %1", m_locale.formatTime(now.time(), false)),
        i18n("Currency format: %1", m_locale.formatMoney(number, m_locale.currencySymbol(), m_locale.monetaryDecimalPlaces())),
    };
    for (std::size_t i = 0; i < m_samples.size(); ++i)
        m_samples[i]->setText(texts[i]);
}

void DocumentSettingsDialog::updateDefaultSystemConfig()
{
    // The press itself counts, even if the system's settings equal those of the workbook.
    m_isChanged = true;
    m_locale.defaultSystemConfig();
    showSamples();
}

void DocumentSettingsDialog::slotApply()
{
    // Without a press no command is made, so a plain Ok leaves nothing to undo.
    if (!m_isChanged)
        return;
    Map *const map = m_selection->activeSheet()->map();
    carryOut(std::make_unique<LocaleCommand>(map, m_locale), map);
}

void DocumentSettingsDialog::accept()
{
    slotApply();
    KPageDialog::accept();
}
