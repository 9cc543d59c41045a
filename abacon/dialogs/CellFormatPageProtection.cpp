// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellFormatPageProtection.h"

#include <KLocalizedString>

#include <QCheckBox>
#include <QGroupBox>
#include <QVBoxLayout>

using namespace Orvanta::Abacon;

// Shows four check boxes for what protection and printing do to a cell, and writes back those the
// user has clicked. A local helper makes each box, ticks it from look() and connects clicked() to
// touch() with the Style key that writeTo() later asks for. Where a box says the opposite of what
// the style tells or takes, the value is turned round on the way.
CellFormatPageProtection::CellFormatPageProtection(CellFormatDialog *dialog)
    : FormatPage(dialog)
{
    setWhatsThis(i18n("All cells are protected at first. That has an effect only while the sheet is protected with a password; "
                      "hiding formulas needs a protected sheet, too."));
    const auto box = [this](const char *name, const QString &text, bool isChecked, Style::Key key, const QString &help) {
        auto *const result = new QCheckBox(text);
        result->setObjectName(name);
        result->setChecked(isChecked);
        result->setWhatsThis(help);
        // clicked() comes from the user's action; setChecked() in code doesn't emit it. The key is
        // copied, as the lambda runs after the helper has returned.
        connect(result, &QCheckBox::clicked, this, [=] { touch(key); });
        return result;
    };
    m_hideAll = box("m_bHideAll", i18n("Hide &all"), look().hideAll(), Style::HideAll,
                    i18n("Hides the content of the cell while the sheet is protected, whether or not the cell is."));
    m_isProtected = box("m_bIsProtected", i18n("&Protected"), !look().notProtected(), Style::NotProtected,
                        i18n("The content can't be changed while the sheet is protected."));
    m_hideFormula = box("m_bHideFormula", i18n("&Hide formula"), look().hideFormula(), Style::HideFormula,
                        i18n("The cell stays visible, but its formula doesn't appear in the formula bar while the sheet is protected."));
    m_dontPrint = box("m_bDontPrint", i18n("&Do not print text"), !look().printText(), Style::DoNotPrintText,
                      i18n("The content is left out when the sheet is printed."));
    // The first state was set before this connection, so the boxes have to be disabled once by
    // hand. They keep their ticks while disabled, and writeTo() still passes on a touched one.
    for (QCheckBox *const other : {m_isProtected, m_hideFormula}) {
        other->setDisabled(m_hideAll->isChecked());
        connect(m_hideAll, &QCheckBox::toggled, other, &QCheckBox::setDisabled);
    }

    auto *const protection = new QGroupBox(i18n("Protection"));
    auto *const inner = new QVBoxLayout;
    inner->setContentsMargins(30, 0, 0, 0);
    inner->addWidget(m_isProtected);
    inner->addWidget(m_hideFormula);
    auto *const protectionLayout = new QVBoxLayout(protection);
    protectionLayout->addWidget(m_hideAll);
    protectionLayout->addLayout(inner);

    auto *const printing = new QGroupBox(i18n("Printing"));
    (new QVBoxLayout(printing))->addWidget(m_dontPrint);

    auto *const layout = new QVBoxLayout(this);
    layout->addWidget(protection);
    layout->addWidget(printing);
    layout->addStretch();
}

void CellFormatPageProtection::writeTo(Style &changes) const
{
    if (isTouched(Style::DoNotPrintText))
        changes.setDontPrintText(m_dontPrint->isChecked());
    // Ticked means protected, while the style holds the negative: unticking the box writes true.
    if (isTouched(Style::NotProtected))
        changes.setNotProtected(!m_isProtected->isChecked());
    if (isTouched(Style::HideAll))
        changes.setHideAll(m_hideAll->isChecked());
    if (isTouched(Style::HideFormula))
        changes.setHideFormula(m_hideFormula->isChecked());
}
