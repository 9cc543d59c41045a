// SPDX-License-Identifier: LGPL-2.0-or-later
#include <Factory.h>
#include <QIcon>
#include <VyApplication.h>

int main(int argc, char *argv[])
{
    VyApplication::setup(argc, argv, Orvanta::Abacon::Factory::aboutData());
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("x-office-spreadsheet"));
    return application.start() ? VyApplication::exec() : 1;
}
