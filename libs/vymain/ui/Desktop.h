// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <QStringList>
#include <QUrl>

#include <functional>

class QWidget;

/// The way to the user's other programs. Tests put a handler in their place.
class VYMAINUI_EXPORT Desktop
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
    static void open(const QUrl &url, QWidget *parent); ///< In the program for it. Documents may link to anything, so it never runs what it points at.
    static void setHandler(const Handler &handler); ///< An empty one means the real programs.
};
