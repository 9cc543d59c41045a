// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SpellCheckCommand.h"

#include "CarryOut.h"
#include "DataManipulator.h"
#include "Doc.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Map.h>
#include <Sheet.h>

#include <VyAsk.h>
#include <VyCanvasBase.h>

#include <KLocalizedString>
#include <Sonnet/Dialog>

#include <QWidget>

using namespace Orvanta::Abacon;

SpellCheckCommand::SpellCheckCommand(const Region &region, VyCanvasBase *canvas)
    : Sonnet::BackgroundChecker(canvas->canvasWidget())
    , m_canvas(canvas)
    , m_region(region)
{
    setSheet(region.firstSheet());
    Sonnet::Speller speller;
    if (const auto *const document = dynamic_cast<const Doc *>(m_sheet->doc())) {
        const QStringList words = document->spellListIgnoreAll();
        for (const QString &word : words)
            speller.addToSession(word);
    }
    setSpeller(speller);
    m_dialog = std::make_unique<Sonnet::Dialog>(this, canvas->canvasWidget());
    connect(this, &Sonnet::BackgroundChecker::done, this, &SpellCheckCommand::finishCommand);
    connect(m_dialog.get(), &Sonnet::Dialog::spellCheckDone, this, &SpellCheckCommand::finishCommand); // as people want it, before the end
    connect(m_dialog.get(), &Sonnet::Dialog::misspelling, this, [this](const QString &word) { m_doubtful.insert(word); });
    connect(m_dialog.get(), &Sonnet::Dialog::cancel, this, &QObject::deleteLater);
}

SpellCheckCommand::~SpellCheckCommand() = default;

void SpellCheckCommand::setSheet(Sheet *sheet)
{
    m_sheet = sheet;
    m_index = 0;
    m_edits = sheet->map()->referenceEdits();
    m_values = *sheet->valueStorage();
    if (!m_region.isSingular())
        m_values = m_values.subStorage(m_region);
}

QString SpellCheckCommand::fetchMoreText()
{
    do {
        for (; m_index < m_values.count(); ++m_index) {
            if (!m_values.data(m_index).isString())
                continue;
            m_listed = QPoint(m_values.col(m_index), m_values.row(m_index));
            const Cell cell = presentCell(); // people work on meanwhile
            const Value value = cell.isNull() ? Value() : cell.value();
            // The result of a formula can't be corrected.
            if (!value.isString() || value.asString().isEmpty() || cell.isFormula() || cell.isFixed())
                continue;
            m_text = value.asString();
            ++m_index;
            return m_text;
        }
    } while (m_region.isSingular() && goToNextSheet());
    return QString();
}

bool SpellCheckCommand::goToNextSheet()
{
    const Map *const map = m_sheet->map();
    const QStringList sheets = map->visibleSheets();
    Sheet *const next = map->findSheet(sheets.value((sheets.indexOf(m_sheet->sheetName()) + 1) % sheets.size()));
    if (next == m_region.firstSheet())
        return false;
    VyAsk::Question question{VyAsk::YesNo, i18n("Do you want to check the spelling in the next sheet?")};
    question.parent = m_canvas->canvasWidget();
    question.unattended = VyAsk::No;
    if (VyAsk::ask(question).button != VyAsk::Yes)
        return false;
    setSheet(next);
    return true;
}

Cell SpellCheckCommand::presentCell() const
{
    const QPoint place = m_sheet->map()->referenceEdits().since(m_edits).presentPlace(m_listed, m_sheet);
    return place.isNull() ? Cell() : Cell(m_sheet, place);
}

void SpellCheckCommand::finishedCurrentFeed()
{
    if (m_text.isNull() || text() == m_text)
        return;
    emit m_sheet->map()->inputEnds();
    const QString former = std::exchange(m_text, text());
    const Cell cell = presentCell();
    if (cell.isNull() || cell.value().asString() != former)
        return; // somebody has written something else there
    auto step = std::make_unique<JointStep>(i18nc("(qtundo-format)", "Correct Misspelled Words"), m_id);
    auto *const correction = new DataManipulator(step.get());
    correction->setSheet(m_sheet);
    correction->setValue(Value(m_text));
    correction->setCorrecting(true);
    correction->add(cell.cellPosition(), m_sheet);
    carryOut(std::move(step), m_sheet->map());
}

/// The document keeps the words that people want to hear no more of. The dialog tells only the speller.
void SpellCheckCommand::keepIgnoredWords()
{
    auto *const document = dynamic_cast<Doc *>(m_sheet->doc());
    for (const QString &word : qAsConst(m_doubtful)) {
        if (!document || !speller().isCorrect(word) || document->spellListIgnoreAll().contains(word))
            continue;
        document->addIgnoreWordAll(word);
        document->setModified();
    }
}

void SpellCheckCommand::finishCommand()
{
    finishedCurrentFeed(); // what has been replaced in the text at hand
    keepIgnoredWords();
    deleteLater();
}
