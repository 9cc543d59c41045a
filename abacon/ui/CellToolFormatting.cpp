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
#include <Currency.h>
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
        run(with<StyleCommand>(&StyleCommand::setParentName, name));
    goOnTyping();
}

// Fonts

static QString fontText()
{
    return i18nc("(qtundo-format)", "Change Font");
}

/// What is being typed shows the new font at once.
template<typename Set, typename Argument>
void CellToolBase::changeFont(Set set, const Argument &argument)
{
    run(with<StyleCommand>(set, argument), fontText());
    if (d->field)
        d->field->setEditorFont(d->field->cell().style().font(), true, canvas()->viewConverter());
}

void CellToolBase::bold(bool on) { changeFont(&StyleCommand::setFontBold, on); }
void CellToolBase::italic(bool on) { changeFont(&StyleCommand::setFontItalic, on); }
void CellToolBase::underline(bool on) { changeFont(&StyleCommand::setFontUnderline, on); }
void CellToolBase::strikeOut(bool on) { changeFont(&StyleCommand::setFontStrikeOut, on); }

/// The focus leaves the list from which something was chosen.
void CellToolBase::goOnTyping()
{
    if (d->field)
        focusEditorRequested();
    else if (QWidget *const cells = canvas()->canvasWidget())
        cells->setFocus(Qt::OtherFocusReason);
}

void CellToolBase::font(const QString &family)
{
    changeFont(&StyleCommand::setFontFamily, family);
    goOnTyping();
}

void CellToolBase::fontSize(int points)
{
    changeFont(&StyleCommand::setFontSize, points);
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

void CellToolBase::increaseFontSize() { run(with<StyleCommand>(&StyleCommand::setFontSize, cursorFontSize(*cellSelection()) + 1), fontText()); }
void CellToolBase::decreaseFontSize() { run(with<StyleCommand>(&StyleCommand::setFontSize, cursorFontSize(*cellSelection()) - 1), fontText()); }

void CellToolBase::changeTextColor(const VyColor &color)
{
    run(with<StyleCommand>(&StyleCommand::setFontColor, color.toQColor()), i18nc("(qtundo-format)", "Change Text Color"));
}

void CellToolBase::changeBackgroundColor(const VyColor &color)
{
    run(with<StyleCommand>(&StyleCommand::setBackgroundColor, color.toQColor()), i18nc("(qtundo-format)", "Change Background Color"));
}

// Alignment

static QString hAlignText() { return i18nc("(qtundo-format)", "Change Horizontal Alignment"); }
static QString vAlignText() { return i18nc("(qtundo-format)", "Change Vertical Alignment"); }

void CellToolBase::alignLeft(bool on) { run(with<StyleCommand>(&StyleCommand::setHAlign, on ? Style::Left : Style::HAlignUndefined), hAlignText()); }
void CellToolBase::alignCenter(bool on) { run(with<StyleCommand>(&StyleCommand::setHAlign, on ? Style::Center : Style::HAlignUndefined), hAlignText()); }
void CellToolBase::alignRight(bool on) { run(with<StyleCommand>(&StyleCommand::setHAlign, on ? Style::Right : Style::HAlignUndefined), hAlignText()); }
void CellToolBase::alignTop(bool on) { run(with<StyleCommand>(&StyleCommand::setVAlign, on ? Style::Top : Style::VAlignUndefined), vAlignText()); }
void CellToolBase::alignMiddle(bool on) { run(with<StyleCommand>(&StyleCommand::setVAlign, on ? Style::Middle : Style::VAlignUndefined), vAlignText()); }
void CellToolBase::alignBottom(bool on) { run(with<StyleCommand>(&StyleCommand::setVAlign, on ? Style::Bottom : Style::VAlignUndefined), vAlignText()); }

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

void CellToolBase::increaseIndentation() { run(std::make_unique<IndentationCommand>()); }
void CellToolBase::decreaseIndentation() { run(with<IndentationCommand>(&AbstractRegionCommand::setReverse, true)); }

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
    run(with<StyleCommand>(isMirrored(*this) ? &StyleCommand::setRightBorderPen : &StyleCommand::setLeftBorderPen, borderPen(*this)), borderText());
}

void CellToolBase::borderRight()
{
    run(with<StyleCommand>(isMirrored(*this) ? &StyleCommand::setLeftBorderPen : &StyleCommand::setRightBorderPen, borderPen(*this)), borderText());
}

void CellToolBase::borderTop() { run(with<StyleCommand>(&StyleCommand::setTopBorderPen, borderPen(*this)), borderText()); }
void CellToolBase::borderBottom() { run(with<StyleCommand>(&StyleCommand::setBottomBorderPen, borderPen(*this)), borderText()); }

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

void CellToolBase::borderColor(const VyColor &color) { run(with<BorderColorCommand>(&BorderColorCommand::setColor, color.toQColor())); }

// Numbers

void CellToolBase::percent(bool on)
{
    run(with<StyleCommand>(&StyleCommand::setFormatType, on ? Format::Percentage : Format::Generic), i18nc("(qtundo-format)", "Format Percent"));
}

void CellToolBase::currency(bool on)
{
    changeStyle(i18nc("(qtundo-format)", "Format Money"), [=](StyleCommand &command) {
        if (on)
            return setMoneyFormat(command);
        command.setFormatType(Format::Generic);
        command.setPrecision(-1);
        command.setThousandsSep(false);
    });
}

/// In the currency in which the cursor's cell already has its amount, else in the workbook's own.
void CellToolBase::setMoneyFormat(StyleCommand &command) const
{
    const Cell cursor = cellSelection()->cursorCell();
    command.setFormatType(Format::Money);
    command.setPrecision(cursor.sheet()->map()->calculationSettings()->locale()->monetaryDecimalPlaces());
    command.setThousandsSep(true);
    if (const Value::Format present = cursor.value().format(); present >= Value::Format::OtherMoney)
        command.setCurrency(Currency::of(present));
}

void CellToolBase::increasePrecision() { run(std::make_unique<PrecisionCommand>()); }
void CellToolBase::decreasePrecision() { run(with<PrecisionCommand>(&AbstractRegionCommand::setReverse, true)); }

// Letters

void CellToolBase::toUpperCase()
{
    run(with<CaseManipulator>(&CaseManipulator::setCaseMode, CaseManipulator::ToUpper), i18nc("(qtundo-format)", "Switch to uppercase"));
}

void CellToolBase::toLowerCase()
{
    run(with<CaseManipulator>(&CaseManipulator::setCaseMode, CaseManipulator::ToLower), i18nc("(qtundo-format)", "Switch to lowercase"));
}

void CellToolBase::firstLetterToUpperCase()
{
    run(with<CaseManipulator>(&CaseManipulator::setCaseMode, CaseManipulator::FirstLetterUpper), i18nc("(qtundo-format)", "First letter uppercase"));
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

void CellToolBase::mergeCells() { changeMerge(false, false); }
void CellToolBase::mergeCellsHorizontal() { changeMerge(true, false); }
void CellToolBase::mergeCellsVertical() { changeMerge(false, true); }
void CellToolBase::dissociateCells() { changeMerge(false, false, true); }
