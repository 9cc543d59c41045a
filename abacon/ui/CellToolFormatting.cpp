// SPDX-License-Identifier: LGPL-2.0-or-later
// What the cell tool does to the looks of cells.
#include "CellToolBasePrivate.h"

#include "BorderColorCommand.h"
#include "CaseManipulator.h"
#include "CellToolStyles.h"
#include "IndentationCommand.h"
#include "MergeCommand.h"
#include "PrecisionCommand.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <Map.h>
#include <Sheet.h>
#include <StyleManager.h>

#include <VyCanvasBase.h>
#include <VyColor.h>
#include <VyColorPopupAction.h>

#include <KLocalizedString>

#include <QWidget>

using namespace Orvanta::Abacon;

void CellToolBase::setDefaultStyle()
{
    changeStyle(QString(), [](StyleCommand &command) { command.setDefault(); });
}

void CellToolBase::setStyle(const QString &name)
{
    if (cellSelection()->activeSheet()->map()->styleManager()->style(name))
        changeStyle(QString(), [&](StyleCommand &command) { command.setParentName(name); });
    goOnTyping();
}

// Fonts

static QString fontText()
{
    return i18nc("(qtundo-format)", "Change Font");
}

/// What is being typed shows the new font at once.
template<typename Change>
void CellToolBase::changeFont(const Change &change)
{
    changeStyle(fontText(), change);
    if (d->editor)
        d->editor->setEditorFont(d->editor->cell().style().font(), true, canvas()->viewConverter());
}

void CellToolBase::bold(bool on)
{
    changeFont([=](StyleCommand &command) { command.setFontBold(on); });
}

void CellToolBase::italic(bool on)
{
    changeFont([=](StyleCommand &command) { command.setFontItalic(on); });
}

void CellToolBase::underline(bool on)
{
    changeFont([=](StyleCommand &command) { command.setFontUnderline(on); });
}

void CellToolBase::strikeOut(bool on)
{
    changeFont([=](StyleCommand &command) { command.setFontStrikeOut(on); });
}

/// The focus leaves the list from which something was chosen.
void CellToolBase::goOnTyping()
{
    if (d->editor)
        focusEditorRequested();
    else if (QWidget *const cells = canvas()->canvasWidget())
        cells->setFocus(Qt::OtherFocusReason);
}

void CellToolBase::font(const QString &family)
{
    changeFont([&](StyleCommand &command) { command.setFontFamily(family); });
    goOnTyping();
}

void CellToolBase::fontSize(int points)
{
    changeFont([=](StyleCommand &command) { command.setFontSize(points); });
    goOnTyping();
}

void CellToolBase::chooseFontSize(const QString &points)
{
    if (const int size = points.toInt(); size > 0)
        fontSize(size);
}

static double cursorFontSize(const Selection &selection)
{
    return selection.cursorCell().style().fontSize();
}

void CellToolBase::increaseFontSize()
{
    const double size = cursorFontSize(*cellSelection()) + 1;
    changeStyle(fontText(), [=](StyleCommand &command) { command.setFontSize(size); });
}

void CellToolBase::decreaseFontSize()
{
    const double size = cursorFontSize(*cellSelection()) - 1;
    changeStyle(fontText(), [=](StyleCommand &command) { command.setFontSize(size); });
}

void CellToolBase::changeTextColor(const VyColor &color)
{
    changeStyle(i18nc("(qtundo-format)", "Change Text Color"), [&](StyleCommand &command) { command.setFontColor(color.toQColor()); });
}

void CellToolBase::changeBackgroundColor(const VyColor &color)
{
    changeStyle(i18nc("(qtundo-format)", "Change Background Color"), [&](StyleCommand &command) { command.setBackgroundColor(color.toQColor()); });
}

// Alignment

#define ALIGN(slot, text, setter, value, none)                                                                          \
    void CellToolBase::slot(bool on)                                                                                    \
    {                                                                                                                   \
        changeStyle(i18nc("(qtundo-format)", text), [=](StyleCommand &command) { command.setter(on ? value : none); }); \
    }
ALIGN(alignLeft, "Change Horizontal Alignment", setHAlign, Style::Left, Style::HAlignUndefined)
ALIGN(alignCenter, "Change Horizontal Alignment", setHAlign, Style::Center, Style::HAlignUndefined)
ALIGN(alignRight, "Change Horizontal Alignment", setHAlign, Style::Right, Style::HAlignUndefined)
ALIGN(alignTop, "Change Vertical Alignment", setVAlign, Style::Top, Style::VAlignUndefined)
ALIGN(alignMiddle, "Change Vertical Alignment", setVAlign, Style::Middle, Style::VAlignUndefined)
ALIGN(alignBottom, "Change Vertical Alignment", setVAlign, Style::Bottom, Style::VAlignUndefined)
#undef ALIGN

void CellToolBase::wrapText(bool on)
{
    changeStyle(i18nc("(qtundo-format)", "Wrap Text"), [=](StyleCommand &command) {
        command.setWrapText(on);
        command.setVerticalText(false);
        command.setAngle(0);
    });
}

void CellToolBase::verticalText(bool on)
{
    changeStyle(i18nc("(qtundo-format)", "Vertical Text"), [=](StyleCommand &command) {
        command.setVerticalText(on);
        command.setWrapText(false);
        command.setAngle(0);
    });
}

void CellToolBase::increaseIndentation()
{
    run(std::make_unique<IndentationCommand>());
}

void CellToolBase::decreaseIndentation()
{
    auto command = std::make_unique<IndentationCommand>();
    command->setReverse(true);
    run(std::move(command));
}

// Borders

static QString borderText()
{
    return i18nc("(qtundo-format)", "Change Border");
}

static QPen borderPen(const CellToolBase &tool)
{
    const QColor color = static_cast<VyColorPopupAction *>(tool.action("borderColor"))->currentColor();
    return QPen(QBrush(color), 1, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin);
}

static bool isMirrored(const CellToolBase &tool)
{
    return tool.cellSelection()->activeSheet()->layoutDirection() == Qt::RightToLeft;
}

void CellToolBase::borderLeft()
{
    const QPen pen = borderPen(*this);
    changeStyle(borderText(), [&](StyleCommand &command) { isMirrored(*this) ? command.setRightBorderPen(pen) : command.setLeftBorderPen(pen); });
}

void CellToolBase::borderRight()
{
    const QPen pen = borderPen(*this);
    changeStyle(borderText(), [&](StyleCommand &command) { isMirrored(*this) ? command.setLeftBorderPen(pen) : command.setRightBorderPen(pen); });
}

void CellToolBase::borderTop()
{
    changeStyle(borderText(), [this](StyleCommand &command) { command.setTopBorderPen(borderPen(*this)); });
}

void CellToolBase::borderBottom()
{
    changeStyle(borderText(), [this](StyleCommand &command) { command.setBottomBorderPen(borderPen(*this)); });
}

static void setOutline(StyleCommand &command, const QPen &pen)
{
    command.setLeftBorderPen(pen);
    command.setRightBorderPen(pen);
    command.setTopBorderPen(pen);
    command.setBottomBorderPen(pen);
}

void CellToolBase::borderOutline()
{
    changeStyle(borderText(), [this](StyleCommand &command) { setOutline(command, borderPen(*this)); });
}

void CellToolBase::borderAll()
{
    changeStyle(borderText(), [this](StyleCommand &command) {
        setOutline(command, borderPen(*this));
        command.setHorizontalPen(borderPen(*this));
        command.setVerticalPen(borderPen(*this));
    });
}

void CellToolBase::borderRemove()
{
    changeStyle(borderText(), [](StyleCommand &command) {
        const QPen none(Qt::NoPen);
        setOutline(command, none);
        command.setHorizontalPen(none);
        command.setVerticalPen(none);
    });
}

void CellToolBase::borderColor(const VyColor &color)
{
    auto command = std::make_unique<BorderColorCommand>();
    command->setColor(color.toQColor());
    run(std::move(command));
}

// Numbers

void CellToolBase::percent(bool on)
{
    changeStyle(i18nc("(qtundo-format)", "Format Percent"), [=](StyleCommand &command) { command.setFormatType(on ? Format::Percentage : Format::Generic); });
}

void CellToolBase::currency(bool on)
{
    const int decimals = cellSelection()->activeSheet()->map()->calculationSettings()->locale()->monetaryDecimalPlaces();
    changeStyle(i18nc("(qtundo-format)", "Format Money"), [=](StyleCommand &command) {
        command.setFormatType(on ? Format::Money : Format::Generic);
        command.setPrecision(on ? decimals : -1);
        command.setThousandsSep(on);
    });
}

void CellToolBase::increasePrecision()
{
    run(std::make_unique<PrecisionCommand>());
}

void CellToolBase::decreasePrecision()
{
    auto command = std::make_unique<PrecisionCommand>();
    command->setReverse(true);
    run(std::move(command));
}

// Letters

void CellToolBase::toUpperCase()
{
    auto command = std::make_unique<CaseManipulator>();
    command->setCaseMode(CaseManipulator::ToUpper);
    run(std::move(command), i18nc("(qtundo-format)", "Switch to uppercase"));
}

void CellToolBase::toLowerCase()
{
    auto command = std::make_unique<CaseManipulator>();
    command->setCaseMode(CaseManipulator::ToLower);
    run(std::move(command), i18nc("(qtundo-format)", "Switch to lowercase"));
}

void CellToolBase::firstLetterToUpperCase()
{
    auto command = std::make_unique<CaseManipulator>();
    command->setCaseMode(CaseManipulator::FirstLetterUpper);
    run(std::move(command), i18nc("(qtundo-format)", "First letter uppercase"));
}

// Merged cells

void CellToolBase::changeMerge(bool horizontal, bool vertical, bool dissolve)
{
    const Sheet *const sheet = cellSelection()->activeSheet();
    if (sheet->isProtected() || sheet->map()->isProtected())
        return;
    auto command = std::make_unique<MergeCommand>();
    command->setHorizontalMerge(horizontal);
    command->setVerticalMerge(vertical);
    command->setReverse(dissolve);
    command->setSelection(cellSelection());
    run(std::move(command));
}

void CellToolBase::mergeCells()
{
    changeMerge(false, false);
}

void CellToolBase::mergeCellsHorizontal()
{
    changeMerge(true, false);
}

void CellToolBase::mergeCellsVertical()
{
    changeMerge(false, true);
}

void CellToolBase::dissociateCells()
{
    changeMerge(false, false, true);
}
