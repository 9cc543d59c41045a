// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <KLocalizedString>
#include <QIcon>
#include <VyApplication.h>

int main(int argc, char *argv[])
{
    const KAboutData about("abacon", i18nc("application name", "Orvanta Abacon"), "2.6.2",
                           i18n("Orvanta Spreadsheet Application"), KAboutLicense::LGPL_V2);
    VyApplication::setup(argc, argv, about);
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("x-office-spreadsheet"));
    return application.start() ? VyApplication::exec() : 1;
}
