// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>

class VyXmlDocument;

namespace Orvanta::Abacon
{
/// The settings.xml in `written`, with all that only the loaded one has: other programs' settings survive a save.
QByteArray withLoadedSettings(const QByteArray &written, const VyXmlDocument &loaded);
}
