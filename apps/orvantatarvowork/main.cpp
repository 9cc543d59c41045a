// SPDX-License-Identifier: LGPL-2.0-or-later
#include <KAboutData>
#include <MondrelWorkApplication.h>
#include <QIcon>
#include <WorkFactory.h>

// Sets up VyApplication with the about data of MondrelWork::Factory, then builds and starts
// MondrelWork_Application and runs its event loop.
int main(int argc, char *argv[])
{
    VyApplication::setup(argc, argv, MondrelWork::Factory::aboutData());
    MondrelWork_Application application;
    VyApplication::setWindowIcon(QIcon::fromTheme("view-calendar-tasks"));
    application.start();
    return VyApplication::exec();
}
