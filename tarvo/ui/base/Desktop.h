// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelui_export.h"

#include <QStringList>
#include <QUrl>

#include <functional>

class QWidget;

namespace Mondrel
{
/// The way to the user's other programs. Tests put a handler in their place.
class MONDRELUI_EXPORT Desktop
{
public:
    struct Mail {
        QString recipient, subject, text;
        QStringList attachments; ///< Paths of files.
    };
    struct Handler {
        std::function<void(const Mail &mail)> mail;
        std::function<void(const QUrl &url)> open;
    };

    static void mail(const Mail &mail); ///< Opens it in the mail program; the user sends it.
    static void open(const QUrl &url, QWidget *parent); ///< In the program for it; never runs what it points at.
    static void setHandler(const Handler &handler); ///< An empty one means the real programs.
};
}
