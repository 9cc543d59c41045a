// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SentFiles.h"

#include <KConfigGroup>
#include <KSharedConfig>
#include <QCryptographicHash>

namespace Mondrel
{
namespace
{
KConfigGroup sentFiles()
{
    return KConfigGroup(KSharedConfig::openConfig(), "Sent Files");
}

QString key(const QUrl &file, const QString &checksum)
{
    return QString::fromLatin1(QCryptographicHash::hash((file.toString() + QLatin1Char('\n') + checksum).toUtf8(), QCryptographicHash::Sha256).toHex());
}
}

void SentFiles::add(const QMap<QUrl, QString> &files)
{
    for (auto file = files.begin(); file != files.end(); ++file)
        sentFiles().writeEntry(key(file.key(), *file), true);
}

bool SentFiles::contains(const QUrl &file, const QString &checksum)
{
    return sentFiles().readEntry(key(file, checksum), false);
}
}
