// SPDX-License-Identifier: LGPL-2.0-or-later
#include "XMLLoaderObject.h"

#include "tarvoDbg.h"

#include <KDebug>

namespace Mondrel
{
void XMLLoaderObject::progress(int percent) const
{
    if (m_progress)
        m_progress(percent);
}

void XMLLoaderObject::startLoad()
{
    m_log.clear();
    m_warnings.clear();
    m_time.start();
    progress(0);
}

void XMLLoaderObject::stopLoad()
{
    addMsg(Diagnostics, QStringLiteral("Loaded in %1 ms").arg(m_time.elapsed()));
    progress(100);
}

void XMLLoaderObject::addMsg(int level, const QString &message)
{
    if (level == Warnings)
        m_warnings << message;
    constexpr const char *levels[] = {"", "ERROR: ", "WARNING: ", ""};
    m_log << QLatin1String(levels[qBound(0, level, 3)]) + message;
    kDebug(tarvoDbg()) << m_log.last();
}
}
