// SPDX-License-Identifier: LGPL-2.0-or-later
#include <Factory.h>
#include <LargePages.h>
#include <QIcon>
#include <VyApplication.h>

// Runs the spreadsheet program; the heap is prepared before the application allocates, and a
// failed start gives status 1 without an event loop.
int main(int argc, char *argv[])
{
    useLargePages();
    VyApplication::setup(argc, argv, Orvanta::Abacon::Factory::aboutData());
    VyApplication application;
    VyApplication::setWindowIcon(QIcon::fromTheme("x-office-spreadsheet"));
    return application.start() ? VyApplication::exec() : 1;
}
