// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <KLocalizedString>
#include <QIcon>
#include <VyApplication.h>

int main(int argc, char *argv[])
{
    const KAboutData about("penlow", i18nc("application name", "Orvanta Penlow"), "2.6.2",
                           i18n("Penlow tool"), KAboutLicense::LGPL_V2);
    VyApplication::setup(argc, argv, about);
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("accessories-text-editor"));
    return application.start() ? VyApplication::exec() : 1;
}
