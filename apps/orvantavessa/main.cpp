// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <QIcon>
#include <VessaFactory.h>
#include <VyApplication.h>

// Sets up VyApplication with the about data of VessaFactory; the event loop follows a successful
// start, else 1 is returned.
int main(int argc, char *argv[])
{
    VyApplication::setup(argc, argv, VessaFactory::aboutData());
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("x-office-drawing"));
    return application.start() ? VyApplication::exec() : 1;
}
