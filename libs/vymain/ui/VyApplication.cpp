// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyApplication.h"

#include <KAboutData>
#include <QDir>

namespace
{
struct Start
{
    int *argc;
    char **argv;
    KAboutData about;
};
std::unique_ptr<Start> start_;
}

void VyApplication::setup(int &argc, char **argv, const KAboutData &about)
{
    start_.reset(new Start{&argc, argv, about});
}

VyApplication::VyApplication()
    : QApplication(*start_->argc, start_->argv)
{
}

VyApplication::~VyApplication() = default;

bool VyApplication::start()
{
    return false;
}

QList<QUrl> VyApplication::files(const QStringList &arguments, const QString &folder)
{
    QList<QUrl> urls;
    for (const QString &argument : arguments)
        urls.append(QUrl::fromUserInput(argument, folder, QUrl::AssumeLocalFile));
    return urls;
}
