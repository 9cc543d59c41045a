// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoprivate_export.h"

#include <QMap>
#include <QUrl>

/**
 * Which files the user himself has sent along with tasks, and how they were then.
 *
 * This stands among his settings: a plan may come from anybody, and so do the addresses in it and its log of packages.
 */
namespace Mondrel::SentFiles
{
/// With their checksums.
TARVOPRIVATE_EXPORT void add(const QMap<QUrl, QString> &files);
bool contains(const QUrl &file, const QString &checksum);
}
