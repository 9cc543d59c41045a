// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Package.h"

#include "Project.h"

#include <QFile>

namespace Mondrel
{
Package::~Package()
{
    for (auto document = documents.keyBegin(); document != documents.keyEnd(); ++document)
        QFile::remove(*document);
    if (project)
        project->deref();
}
}
