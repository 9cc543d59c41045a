// SPDX-License-Identifier: LGPL-2.0-or-later
// What the cell storage keeps for undo, and how it puts that back.
#include "CellStorage.h"

#include "Cell.h"
#include "CellStoragePrivate.h"
#include "Damages.h"
#include "Map.h"
#include "NamedAreaManager.h"
#include "Sheet.h"

#include <VyUndoCommand.h>

#include <algorithm>

namespace Orvanta::Abacon
{
/// Going back is recorded like any other change, and that is the way forward. Whoever stops it half way goes there next.
class CellStorage::Private::UndoCommand : public VyUndoCommand
{
public:
    UndoCommand(CellStorage *storage, Recording recording, VyUndoCommand *parent)
        : VyUndoCommand(parent), m_storage(storage), m_recording(std::move(recording))
    {
    }

    void undo() override { turn(); }
    void redo() override { turn(); }

private:
    // Each turn trades the content for the recording, so the same code serves undo and redo: a
    // whole play of m_recording gives back the recording for the opposite way. If a play is
    // stopped, m_recording stays as it was and m_half takes the way back to the start. The next
    // turn plays m_half, and the one after that plays m_recording from its beginning.
    void turn()
    {
        // The exchange tells whether the turn before was left half done and notes whether the map
        // is stopped now. If a fresh turn finds it stopped, nothing is played and m_half stays
        // empty, so the next turn has nothing to take back.
        if (std::exchange(m_isHalfDone, m_storage->sheet()->map()->isStopped())) {
            play(std::exchange(m_half, {}));
        } else if (!m_isHalfDone) {
            auto [isWhole, back] = play(m_recording);
            m_isHalfDone = !isWhole;
            (isWhole ? m_recording : m_half) = std::move(back);
        }
    }

    struct Played {
        bool isWhole;
        Recording back;
    };
    Played play(const Recording &recorded) const
    {
        Private *const d = m_storage->d.get();
        if (recorded.empty())
            return {true, {}};
        // A fresh recording takes in what this play replaces and becomes the way back. One that
        // was already going on is set aside until the play is over.
        const Recording outer = std::exchange(d->recording, d->begin());
        const bool isWhole = d->sheet->map()->untilStopped([&] { d->playBack(recorded); });
        // These repeats belong to the state before the first step, which a stopped play doesn't
        // reach.
        if (isWhole)
            d->rowRepeats = recorded.front().equalRows;
        Recording back = std::exchange(d->recording, outer);
        d->updateNamedAreas(recorded);
        return {isWhole, std::move(back)};
    }

    CellStorage *const m_storage;
    Recording m_recording;
    Recording m_half; ///< back to where it was stopped
    bool m_isHalfDone = false;
};

CellStorage::Private::Recording CellStorage::Private::begin() const
{
    // The first step holds the present row repeats and no data yet. It also makes the recording
    // non-empty, which isRecording() goes by, and gives writeBack() a last step to add to.
    return {Step{{}, {}, rowRepeats}};
}

void CellStorage::startUndoRecording()
{
    if (d->recorders++ == 0)
        d->recording = d->begin();
}

void CellStorage::stopUndoRecording(VyUndoCommand *parent)
{
    // Calls nest: after two starts, the first stop just counts down to 1 and the second finishes
    // the recording. A stop without a start does nothing.
    if (d->recorders == 0 || --d->recorders > 0)
        return;
    Private::Recording recording = std::exchange(d->recording, {});
    d->updateNamedAreas(recording);
    if (recording.size() > 1 || d->hasReplaced(recording.front().replaced))
        new Private::UndoCommand(this, std::move(recording), parent);
    else
        d->rowRepeats = recording.front().equalRows; // somebody has written what was there already
}

bool CellStorage::isRecording() const
{
    return !d->recording.empty();
}

void CellStorage::recordStep(const std::function<void()> &back)
{
    // What is written back after this goes into the new step. On the way back, playBack() restores
    // a step's data before it calls its back().
    if (isRecording())
        d->recording.push_back({back, {}, {}});
}

bool CellStorage::Private::hasReplaced(const Replaced &replaced)
{
    bool hasReplaced = false;
    visitStorages([&](auto &, const auto &former) { hasReplaced |= !former.isEmpty(); }, replaced);
    return hasReplaced;
}

void CellStorage::Private::playBack(const Recording &recorded)
{
    for (auto step = recorded.crbegin(); step != recorded.crend(); ++step) {
        if (step->replaced.matrices.isEmpty())
            writeBack(step->replaced);
        else
            sheet->map()->withoutStop([&] { writeBack(step->replaced); }); // what lies in a new array would pass for its results
        if (step->back)
            step->back();
    }
}

void CellStorage::Private::writeBack(const Replaced &replaced)
{
    visitStorages([this](auto &storage, const auto &data, auto &former) { writeBack(storage, data, former); }, replaced, recording.back().replaced);
}

namespace
{
CellDamage::Changes changesOf(const ValueStorage &)
{
    return CellDamage::Appearance | CellDamage::Binding | CellDamage::Value;
}
CellDamage::Changes changesOf(const FormulaStorage &)
{
    return CellDamage::Formula | CellDamage::Value;
}
CellDamage::Changes changesOf(const MatrixStorage &)
{
    return CellDamage::Appearance | CellDamage::Formula | CellDamage::Value;
}
CellDamage::Changes changesOf(const BindingStorage &)
{
    return CellDamage::Binding;
}
CellDamage::Changes changesOf(const NamedAreaStorage &)
{
    return CellDamage::NamedArea;
}
// The overloads for an exact storage type win over this template, which serves the remaining
// storages.
template<typename Storage>
CellDamage::Changes changesOf(const Storage &)
{
    return CellDamage::Appearance;
}
}

template<typename Storage, typename T>
void CellStorage::Private::writeBack(Storage &storage, const QVector<QPair<QPoint, T>> &replaced, QVector<QPair<QPoint, T>> &former)
{
    // Backwards, as a cell may be listed twice. If it went from 1 to 2 to 3, the list holds 1 and
    // 2, and writing 2 and then 1 ends at 1. The way back then holds 3 and 2 and, read backwards
    // again, ends at 3.
    for (auto pair = replaced.crbegin(); pair != replaced.crend(); ++pair) {
        const int column = pair->first.x();
        const int row = pair->first.y();
        former.append({pair->first, isNothing(pair->second) ? storage.take(column, row) : storage.insert(column, row, pair->second)});
        contentChanged(column, row, changesOf(storage));
    }
}

void CellStorage::Private::dropResults(const Region &region, const QList<MatrixStorage::Pair> &staying)
{
    for (const QRect &range : region.rects()) {
        for (const QRect &area : sheet->cellStorage()->lockedAreas(range)) {
            if (staying.contains({QRectF(area), true}))
                continue;
            const auto results = values.subStorage(QVector<QRect>{area});
            for (int i = 0; i < results.count(); ++i) {
                const QPoint cell(results.col(i), results.row(i));
                // The first cell of the area keeps its value: for B2:C3, the values of C2, B3 and
                // C3 go.
                if (cell == area.topLeft())
                    continue;
                keep(&Replaced::values, cell.x(), cell.y(), values.take(cell.x(), cell.y()));
                contentChanged(cell.x(), cell.y(), changesOf(values));
            }
        }
    }
}

static QRect cellsOf(const QRectF &cells)
{
    return cells.toRect();
}
static QRect cellsOf(const QRect &cells)
{
    return cells;
}

template<typename Storage, typename Pairs>
void CellStorage::Private::writeBack(Storage &storage, const QVector<Pairs> &replaced, QVector<Pairs> &former)
{
    for (auto pairs = replaced.crbegin(); pairs != replaced.crend(); ++pairs) {
        sheet->map()->mayGoOn();
        // Mostly the first rectangle is the one that was written, and the others lie in it.
        QVector<QRect> cells;
        QRect last;
        for (const auto &pair : *pairs) {
            const QRect rect = cellsOf(pair.first);
            // A null rectangle contains nothing, so the first one is taken. After A1:C10, A2:B5 is
            // passed over, while A9:D12 is added and is the next to compare with.
            if (!last.contains(rect))
                cells.append(last = rect);
        }
        const Region all = Region::united(cells, sheet);
        // The old arrays must still be found here, so this comes before the new ones are inserted.
        if constexpr (std::is_same_v<Storage, MatrixStorage>)
            dropResults(all, *pairs);
        // Taken before the first insert, so that a stop between two inserts still leaves the way
        // back for the whole write.
        former.append(storage.undoData(all));
        if constexpr (std::is_same_v<Storage, StyleStorage>) {
            storage.restore(*pairs);
        } else {
            for (const auto &pair : *pairs) {
                storage.insert(cellsOf(pair.first), pair.second);
                sheet->map()->mayGoOn();
            }
        }
        splitRows(all);
        sheet->map()->addDamage(new CellDamage(sheet, all, changesOf(storage)));
    }
}

void CellStorage::Private::updateNamedAreas(const Recording &recorded)
{
    // A back() can change named areas without leaving an entry in the step, so it counts as well.
    const auto hasAreas = [](const Step &step) { return step.back || !step.replaced.namedAreas.isEmpty(); };
    if (std::any_of(recorded.begin(), recorded.end(), hasAreas))
        sheet->map()->namedAreaManager()->updateAllNamedAreas();
}
}
