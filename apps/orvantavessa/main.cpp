// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <KLocalizedString>
#include <QIcon>
#include <VyApplication.h>

int main(int argc, char *argv[])
{
    const KAboutData about("vessa", i18nc("application name", "Vessa"), "2.6.2",
                           i18n("Orvanta Flowchart And Diagram Tool"), KAboutLicense::LGPL_V2);
    VyApplication::setup(argc, argv, about);
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("x-office-drawing"));
    return application.start() ? VyApplication::exec() : 1;
}
