// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>

class VyXmlDocument;

namespace Orvanta::Abacon
{
/// The settings.xml in `written`, with all that only the loaded one has: other programs' settings survive a save.
/// `loadedNames` tells for the name of a sheet what it was called in the loaded one.
QByteArray withLoadedSettings(const QByteArray &written, const VyXmlDocument &loaded, const QHash<QString, QString> &loadedNames);
}
