// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CopiedCells.h"

#include <QMimeData>

namespace Orvanta::Abacon
{
/// Cells on the clipboard or on their way with the mouse. Within this program they are pasted as they are; for others they are
/// written as a snippet or as text once one of them asks for that.
class ABACONCOMMON_EXPORT CopiedCellsData : public QMimeData
{
    Q_OBJECT
public:
    CopiedCellsData(const Map *original, CopiedCells cells);

    std::shared_ptr<const CopiedCells> cells() const { return m_cells; }

    QStringList formats() const override;
    bool hasFormat(const QString &type) const override { return formats().contains(type); }

protected:
    QVariant retrieveData(const QString &type, QVariant::Type preferred) const override;

private:
    const std::shared_ptr<CopiedCells> m_cells;
    mutable QByteArray m_snippet; ///< Of many cells it may come too late for whoever has asked, but not for the next time.
};
}
