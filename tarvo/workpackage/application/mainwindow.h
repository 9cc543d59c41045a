// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoworkfactory_export.h"

#include <KParts/MainWindow>
#include <SettingsFile.h>

namespace MondrelWork
{
class Part;
}

/// The only window of the application, with the one document that holds all packages.
class TARVOWORKFACTORY_EXPORT MondrelWork_MainWindow : public KParts::MainWindow
{
    Q_OBJECT
public:
    MondrelWork_MainWindow();
    ~MondrelWork_MainWindow() override;

    MondrelWork::Part *rootDocument() const { return m_part; }
    bool openDocument(const QUrl &url); ///< False after a message.
    bool saveDocument(); ///< Puts every package into the user's folder of them. False after a message.

public Q_SLOTS:
    void slotFileSave() { saveDocument(); }
    void slotFileClose() { queryClose(); } ///< Asks as before closing, but the window stays.

    // Packages have no file names that would mean anything to the user.
    void setCaption(const QString &caption) override;
    void setCaption(const QString &caption, bool modified) override;

protected:
    bool queryClose() override;

private:
    void setupActions();
    void slotFileOpen();
    void finishEditing();

    SettingsFile m_settings; ///< In which the window keeps its layout.
    MondrelWork::Part *m_part;
};
