// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <KLocalizedString>
#include <QIcon>
#include <VyApplication.h>

// Describes Penlow to KDE's about data and hands that with the command line to
// VyApplication::setup, which comes before the application object is built. The event loop runs
// only if start succeeds; otherwise the exit status is 1.
int main(int argc, char *argv[])
{
    KAboutData about("penlow", i18nc("application name", "Orvanta Penlow"), "2.6.2",
                     i18n("Penlow tool"), KAboutLicense::LGPL_V2, i18n("(c) The Orvanta developers"));
    about.setProductName("orvantapenlow");
    for (const QString &task : {i18n("Co-maintainer"), i18n("Co-maintainer"), i18n("EPUB export")})
        about.addAuthor(i18n("The Orvanta developers"), task);
    VyApplication::setup(argc, argv, about);
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("accessories-text-editor"));
    return application.start() ? VyApplication::exec() : 1;
}
