// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>

#include <memory>
#include <vector>

#include <VyShape.h>

namespace Orvanta::Abacon
{
/// What the file of a sheet held beyond what the engine edits. It is written back where it stood.
struct SheetOdfExtras {
    QByteArray beforeForms;  ///< markup from the sheet's title to its scenario
    std::unique_ptr<VyShape> forms;
    QByteArray behindRows;

    /// The frames of comments, with author, date and looks, by the text of the comment and in reading order.
    QHash<QString, std::vector<std::shared_ptr<VyShape>>> comments;
};
}
