// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <KPageDialog>

#include <memory>

class VyUnit;

namespace Orvanta::Abacon
{
class ApplicationSettings;
class View;
namespace Preferences
{
struct Files;
}

/// The settings of the spreadsheet. They take effect with OK and are read again at the next start.
class ABACONCOMMON_EXPORT PreferenceDialog : public KPageDialog
{
    Q_OBJECT

public:
    enum Page {
        InterfacePage = 2,
        OpenSavePage = 4,
        SpellingPage = 8,
        PluginPage = 16,
    };

    explicit PreferenceDialog(View *view);
    ~PreferenceDialog() override;

    void openPage(int pages); ///< the first of these flags

public Q_SLOTS:
    void slotApply();
    void slotDefault(); ///< of the page that is shown
    void slotReset();
    void unitChanged(int index);

private:
    QWidget *createInterfacePage();
    QWidget *createFilePage();
    void showInterface(const ApplicationSettings &settings, const VyUnit &unit);
    void showFileOptions(const Preferences::Files &files);
    void applyInterface();
    void applyFileOptions();

    struct Private;
    const std::unique_ptr<Private> d;
};
}
