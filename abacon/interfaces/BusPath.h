// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QStringList>

class QObject;

namespace Orvanta::Abacon
{
/// The part of bus paths that stands for the object.
QString busName(const QObject *object);
/// Names that differ only in letters that paths can't have would be the same: the later object gets a number.
ABACONCOMMON_EXPORT void chooseBusName(QObject *object, const QStringList &taken);
/// Makes the adaptors of the object known under this path; without a bus nothing happens. Only an object of the same
/// parent has to give way.
void publishOnBus(const QString &path, QObject *object);
/// The path with the first number behind it that no object has.
QString freeBusPath(const QString &path);
}
