// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkPackageConfigPanel.h"

#include <KLocalizedString>
#include <KUrlRequester>
#include <QCheckBox>
#include <QFormLayout>
#include <QRadioButton>

namespace Mondrel
{
namespace
{
// Offers the settings for fetching work packages, linked to KConfigDialog by the "kcfg_" names of
// the inputs. What becomes of a fetched file is kept in two settings but shown as one choice, so
// two hidden check boxes carry the settings and two radio buttons face the user. Loading runs from
// the check box for deleting to the buttons, a click runs from a button to both check boxes.
KUrlRequester *createFolderField(const QString &name)
{
    auto *folder = new KUrlRequester;
    folder->setObjectName(name);
    folder->setMode(KFile::Directory);
    return folder;
}

// Takes a parent because it is put into no layout; the dialog searches the children of the panel
// for it.
QCheckBox *createHiddenSetting(const QString &name, QWidget *parent)
{
    auto *setting = new QCheckBox(parent);
    setting->setObjectName(name);
    setting->hide();
    return setting;
}
}

WorkPackageConfigPanel::WorkPackageConfigPanel(QWidget *parent)
    : QWidget(parent)
{
    auto *check = new QCheckBox(i18n("Check for work packages"));
    check->setObjectName(QStringLiteral("kcfg_CheckForWorkPackages"));
    // A new user's settings are both true, which two radio buttons can't show: they only write what is clicked.
    QCheckBox *deletes = createHiddenSetting(QStringLiteral("kcfg_DeleteFile"), this);
    QCheckBox *saves = createHiddenSetting(QStringLiteral("kcfg_SaveFile"), this);
    auto *deleteFile = new QRadioButton(i18n("Delete file after it has been retrieved"));
    auto *saveFile = new QRadioButton(i18n("Save file after it has been retrieved"));
    saveFile->setChecked(true);
    // If both settings are loaded as true, deleting is shown. setChecked() emits no clicked
    // signal, so showing it leaves the settings alone.
    connect(deletes, &QCheckBox::toggled, this, [=](bool on) { (on ? deleteFile : saveFile)->setChecked(true); });
    // A click always leaves the two settings opposite to each other.
    const auto choose = [=](bool deleting) {
        deletes->setChecked(deleting);
        saves->setChecked(!deleting);
    };
    connect(deleteFile, &QRadioButton::clicked, this, [choose] { choose(true); });
    connect(saveFile, &QRadioButton::clicked, this, [choose] { choose(false); });
    KUrlRequester *archive = createFolderField(QStringLiteral("kcfg_SaveUrl"));
    // Listens to toggled rather than clicked, so that the folder also follows a choice that was
    // loaded.
    connect(saveFile, &QRadioButton::toggled, archive, &QWidget::setEnabled);

    auto *form = new QFormLayout(this);
    form->setContentsMargins(0, 0, 0, 0);
    form->addRow(check);
    form->addRow(i18n("Retrieve URL:"), createFolderField(QStringLiteral("kcfg_RetrieveUrl")));
    form->addRow(deleteFile);
    form->addRow(saveFile);
    form->addRow(i18n("Save URL:"), archive);
}
}
