// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <KLocalizedString>
#include <QIcon>
#include <VyApplication.h>

int main(int argc, char *argv[])
{
    const KAboutData about("tarvo", i18nc("application name", "Tarvo"), "2.6.2",
                           i18n("Orvanta Tarvo - KDE Project Planning and Management Tool"), KAboutLicense::LGPL_V2);
    VyApplication::setup(argc, argv, about);
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("view-calendar-timeline"));
    return application.start() ? VyApplication::exec() : 1;
}
