// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyAsk.h>

namespace MondrelWork
{
inline void tell(VyAsk::Kind kind, const QString &text)
{
    VyAsk::Question message{kind};
    message.text = text;
    VyAsk::ask(message);
}

/// The text is HTML; what comes from files is escaped in it.
inline void tellHtml(VyAsk::Kind kind, const QString &text)
{
    VyAsk::Question message{kind};
    message.text = text;
    message.richText = true;
    VyAsk::ask(message);
}
}
