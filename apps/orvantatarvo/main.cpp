// SPDX-License-Identifier: LGPL-2.0-or-later
#include <Factory.h>
#include <KAboutData>
#include <QIcon>
#include <VyApplication.h>

int main(int argc, char *argv[])
{
    if (!qEnvironmentVariableIsSet("TZ"))
        qputenv("TZ", ":/etc/localtime"); // else each local time of a plan costs a look at that file
    VyApplication::setup(argc, argv, Mondrel::Factory::aboutData());
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("view-calendar-timeline"));
    return application.start() ? VyApplication::exec() : 1;
}
