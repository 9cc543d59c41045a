// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DuplicateSheetCommand.h"

#include <ChartGroup.h>
#include <Map.h>
#include <ShapeApplicationData.h>
#include <ShapeClipboard.h>
#include <Sheet.h>
#include <SheetOdfExtras.h>

#include <KLocalizedString>

#include <QUuid>

using namespace Orvanta::Abacon;

DuplicateSheetCommand::DuplicateSheetCommand()
    : VyUndoCommand(i18nc("(qtundo-format)", "Duplicate Sheet"))
{
}

void DuplicateSheetCommand::redo()
{
    if (m_copy) {
        m_copy->map()->reviveSheet(m_copy);
        return;
    }
    m_copy = new Sheet(*m_source);
    m_copy->map()->addSheet(m_copy);
    copyShapes();
    copyControls();
}

/// Charts of the sheet's own cells show those of the copy there.
void DuplicateSheetCommand::copyShapes()
{
    const QList<VyShape *> shapes = m_source->shapes();
    if (shapes.isEmpty())
        return;
    auto copies = ShapeClipboard::copies(*m_source, shapes);
    const bool areAllThere = int(copies.size()) == shapes.size();
    for (size_t i = 0; i < copies.size(); ++i) {
        VyShape *const copy = copies[i].release();
        if (auto *const chart = dynamic_cast<ChartShape *>(copy))
            chart->changeSheet(m_source, m_copy);
        else if (auto *const group = dynamic_cast<ChartGroup *>(copy))
            group->changeSheet(m_source, m_copy);
        m_copy->addShape(copy);
        const auto *const data = areAllThere ? dynamic_cast<ShapeApplicationData *>(shapes[int(i)]->applicationData()) : nullptr;
        if (data)
            *static_cast<ShapeApplicationData *>(copy->applicationData()) = *data;
    }
}

/// Buttons and check boxes are shapes that name a control, which belongs to one shape alone.
void DuplicateSheetCommand::copyControls()
{
    const auto &controls = m_source->odfExtras().forms;
    if (!controls)
        return;
    const QString begin = "control" + QUuid::createUuid().toString(QUuid::Id128).left(8) + '-';
    QHash<QString, QString> newIds;
    const QSet<QString> ids = controls->ids();
    for (const QString &id : ids)
        newIds.insert(id, begin + QString::number(newIds.size() + 1));
    auto copy = std::make_unique<VyMarkupShape>();
    copy->copyFrom(*controls);
    copy->renameIds(newIds);
    m_copy->odfExtras().forms = std::move(copy);

    const QList<VyShape *> shapes = m_copy->shapes();
    for (const VyShape *shape : shapes) {
        const QSet<QString> present = shape->ids();
        for (const QString &id : present)
            newIds.insert(id, id);
    }
    for (VyShape *shape : shapes)
        shape->renameIds(newIds);
}

void DuplicateSheetCommand::undo()
{
    m_copy->map()->removeSheet(m_copy);
}
