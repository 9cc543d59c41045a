// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PackageSettingsDialog.h"

#include "PackageCommands.h"
#include "workpackage.h"

#include <KLocalizedString>
#include <QCheckBox>
#include <QLabel>
#include <QVBoxLayout>

namespace MondrelWork
{
PackageSettingsDialog::PackageSettingsDialog(WorkPackage *package, QWidget *parent)
    : KDialog(parent)
    , m_package(package)
    , m_usedEffort(new QCheckBox(i18n("Used effort")))
    , m_progress(new QCheckBox(i18n("Progress")))
    , m_documents(new QCheckBox(i18n("Documents")))
{
    setCaption(i18n("Work Package Settings"));
    setButtons(Ok | Cancel);
    setDefaultButton(Ok);
    showButtonSeparator(true);

    auto *page = new QWidget(this);
    auto *layout = new QVBoxLayout(page);
    auto *label = new QLabel(i18n("Package data:\nThese settings indicates to the receiver of the package which information is relevant."));
    label->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    label->setWordWrap(true);
    layout->addWidget(label);
    m_usedEffort->setObjectName(QStringLiteral("ui_usedEffort"));
    m_progress->setObjectName(QStringLiteral("ui_progress"));
    m_documents->setObjectName(QStringLiteral("ui_documents"));
    m_usedEffort->setToolTip(i18n("The effort you have used on this task."));
    m_progress->setToolTip(i18n("Progress includes started / start time, finished / finish time and completion"));
    m_documents->setToolTip(i18n("The documents attached to this task"));
    m_usedEffort->setChecked(package->settings().usedEffort);
    m_progress->setChecked(package->settings().progress);
    m_documents->setChecked(package->settings().documents);
    const QList<QCheckBox *> boxes{m_usedEffort, m_progress, m_documents};
    for (QCheckBox *box : boxes) {
        layout->addWidget(box);
        connect(box, &QCheckBox::toggled, this, [this] { enableButtonOk(settings() != m_package->settings()); });
    }
    layout->addStretch();
    setMainWidget(page);
    m_usedEffort->setFocus(); // or Cancel would have it
    enableButtonOk(false);
}

Mondrel::WorkPackageSettings PackageSettingsDialog::settings() const
{
    Mondrel::WorkPackageSettings settings;
    settings.usedEffort = m_usedEffort->isChecked();
    settings.progress = m_progress->isChecked();
    settings.documents = m_documents->isChecked();
    return settings;
}

ModifyPackageSettingsCmd *PackageSettingsDialog::buildCommand() const
{
    if (settings() == m_package->settings())
        return nullptr;
    return new ModifyPackageSettingsCmd(m_package, settings(), i18nc("(qtundo-format)", "Modify package settings"));
}
}
