// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <KLocalizedString>
#include <QIcon>
#include <VyApplication.h>

int main(int argc, char *argv[])
{
    const KAboutData about("tarvowork", i18nc("application name", "Tarvo Work"), "2.6.2",
                           i18n("Orvanta Work Package Application"), KAboutLicense::LGPL_V2);
    VyApplication::setup(argc, argv, about);
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("view-calendar-tasks"));
    return application.start() ? VyApplication::exec() : 1;
}
