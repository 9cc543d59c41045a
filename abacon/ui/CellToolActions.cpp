// SPDX-License-Identifier: LGPL-2.0-or-later
// The actions of the cell tool, and when they can be used.
#include "ActionOptionWidget.h"
#include "CellToolBasePrivate.h"
#include "ChoiceAction.h"
#include "HideShowManipulator.h"

#include <Cell.h>
#include <Limits.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>

#include <VyColorPopupAction.h>
#include <VyComponentData.h>

#include <KFontAction>
#include <KFontSizeAction>
#include <KLazyLocalizedString>
#include <KLocalizedString>
#include <KStandardAction>

#include <QActionGroup>
#include <QApplication>
#include <QFontComboBox>
#include <QHash>
#include <QSignalBlocker>

#include <algorithm>

using namespace Orvanta::Abacon;

namespace
{
struct PlainAction {
    const char *name;
    const char *text;
    const char *icon;
    const char *iconText;
    const char *shortcut;
    void (CellToolBase::*slot)();
};
struct ToggleAction {
    const char *name;
    const char *text;
    const char *icon;
    const char *iconText;
    const char *shortcut;
    const char *group; ///< only one of a group is on
    void (CellToolBase::*slot)(bool);
};

/// Also shows the name of a font that is missing here; its fields would name another one.
class CellFontAction : public KFontAction
{
public:
    using KFontAction::KFontAction;

    void showFont(const QString &family)
    {
        m_family = family;
        setFont(family);
        const QList<QWidget *> fields = createdWidgets();
        for (QWidget *field : fields)
            showName(field);
    }

protected:
    QWidget *createWidget(QWidget *parent) override
    {
        QWidget *const field = KFontAction::createWidget(parent);
        if (auto *const names = qobject_cast<QFontComboBox *>(field))
            selectAllOnClick(names);
        showName(field);
        return field;
    }

private:
    void showName(QWidget *field) const
    {
        auto *const names = qobject_cast<QFontComboBox *>(field);
        const QSignalBlocker blocker(names);
        if (names && names->currentText().compare(m_family, Qt::CaseInsensitive) != 0)
            names->setEditText(m_family);
    }

    QString m_family;
};

/// Many actions are called by a single word, which says enough in their menu only.
QString fullName(const QAction *action)
{
    return action->iconText().size() > action->text().size() ? action->iconText() : action->text();
}

QAction *prepared(QAction *action, const char *icon, const char *iconText, const char *shortcut)
{
    if (icon)
        action->setIcon(QIcon::fromTheme(icon));
    if (iconText)
        action->setIconText(i18n(iconText));
    if (shortcut)
        action->setShortcuts(QKeySequence::listFromString(shortcut));
    return action;
}
}

void CellToolBase::createActions()
{
    using Tool = CellToolBase;
    static const PlainAction plain[] = {
        {"setDefaultStyle", I18N_NOOP("Default"), nullptr, nullptr, nullptr, &Tool::setDefaultStyle},
        {"increaseFontSize", I18N_NOOP("Increase Font Size"), "format-font-size-more", nullptr, nullptr, &Tool::increaseFontSize},
        {"decreaseFontSize", I18N_NOOP("Decrease Font Size"), "format-font-size-less", nullptr, nullptr, &Tool::decreaseFontSize},
        {"borderLeft", I18N_NOOP("Border Left"), "format-border-set-left", I18N_NOOP("Left"), nullptr, &Tool::borderLeft},
        {"borderRight", I18N_NOOP("Border Right"), "format-border-set-right", I18N_NOOP("Right"), nullptr, &Tool::borderRight},
        {"borderTop", I18N_NOOP("Border Top"), "format-border-set-top", I18N_NOOP("Top"), nullptr, &Tool::borderTop},
        {"borderBottom", I18N_NOOP("Border Bottom"), "format-border-set-bottom", I18N_NOOP("Bottom"), nullptr, &Tool::borderBottom},
        {"borderAll", I18N_NOOP("All Borders"), "format-border-set-all", I18N_NOOP("All"), nullptr, &Tool::borderAll},
        {"borderRemove", I18N_NOOP("No Borders"), "format-border-set-none", I18N_NOOP("None"), nullptr, &Tool::borderRemove},
        {"borderOutline", I18N_NOOP("Border Outline"), "format-border-set-external", I18N_NOOP("Outline"), nullptr, &Tool::borderOutline},
        {"increaseIndentation", I18N_NOOP("Increase Indent"), nullptr, nullptr, nullptr, &Tool::increaseIndentation},
        {"decreaseIndentation", I18N_NOOP("Decrease Indent"), nullptr, nullptr, nullptr, &Tool::decreaseIndentation},
        {"increasePrecision", I18N_NOOP("Increase Precision"), "format-precision-more", nullptr, nullptr, &Tool::increasePrecision},
        {"decreasePrecision", I18N_NOOP("Decrease Precision"), "format-precision-less", nullptr, nullptr, &Tool::decreasePrecision},
        {"toUpperCase", I18N_NOOP("Upper Case"), nullptr, I18N_NOOP("Upper"), nullptr, &Tool::toUpperCase},
        {"toLowerCase", I18N_NOOP("Lower Case"), nullptr, I18N_NOOP("Lower"), nullptr, &Tool::toLowerCase},
        {"firstLetterToUpperCase", I18N_NOOP("Convert First Letter to Upper Case"), nullptr, I18N_NOOP("First Letter Upper"), nullptr, &Tool::firstLetterToUpperCase},
        {"mergeCells", I18N_NOOP("Merge Cells"), "mergecell", nullptr, nullptr, &Tool::mergeCells},
        {"mergeCellsHorizontal", I18N_NOOP("Merge Cells Horizontally"), "mergecell-horizontal", nullptr, nullptr, &Tool::mergeCellsHorizontal},
        {"mergeCellsVertical", I18N_NOOP("Merge Cells Vertically"), "mergecell-vertical", nullptr, nullptr, &Tool::mergeCellsVertical},
        {"dissociateCells", I18N_NOOP("Dissociate Cells"), "dissociatecell", nullptr, nullptr, &Tool::dissociateCells},
        {"insertColumn", I18N_NOOP("Columns"), "edit-table-insert-column-left", I18N_NOOP("Insert Columns"), nullptr, &Tool::insertColumn},
        {"deleteColumn", I18N_NOOP("Columns"), "edit-table-delete-column", I18N_NOOP("Remove Columns"), nullptr, &Tool::deleteColumn},
        {"hideColumn", I18N_NOOP("Hide Columns"), "hide_table_column", nullptr, nullptr, &Tool::hideColumn},
        {"equalizeCol", I18N_NOOP("Equalize Columns"), "adjustcol", nullptr, nullptr, &Tool::equalizeColumn},
        {"showSelColumns", I18N_NOOP("Show Columns"), "show_table_column", nullptr, nullptr, &Tool::showColumn},
        {"insertRow", I18N_NOOP("Rows"), "edit-table-insert-row-above", I18N_NOOP("Insert Rows"), nullptr, &Tool::insertRow},
        {"deleteRow", I18N_NOOP("Rows"), "edit-table-delete-row", I18N_NOOP("Remove Rows"), nullptr, &Tool::deleteRow},
        {"hideRow", I18N_NOOP("Hide Rows"), "hide_table_row", nullptr, nullptr, &Tool::hideRow},
        {"equalizeRow", I18N_NOOP("Equalize Rows"), "adjustrow", nullptr, nullptr, &Tool::equalizeRow},
        {"showSelRows", I18N_NOOP("Show Rows"), "show_table_row", nullptr, nullptr, &Tool::showRow},
        {"adjust", I18N_NOOP("Adjust Row && Column"), nullptr, nullptr, nullptr, &Tool::adjust},
        {"adjustColumn", I18N_NOOP("Adjust Column"), "adjustcol", nullptr, nullptr, &Tool::adjustColumn},
        {"adjustRow", I18N_NOOP("Adjust Row"), "adjustrow", nullptr, nullptr, &Tool::adjustRow},
        {"insertCell", I18N_NOOP("Cells..."), "insertcell", I18N_NOOP("Insert Cells..."), nullptr, &Tool::insertCells},
        {"deleteCell", I18N_NOOP("Cells..."), "removecell", I18N_NOOP("Remove Cells..."), nullptr, &Tool::deleteCells},
        {"clearAll", I18N_NOOP("All"), "edit-clear-all", I18N_NOOP("Clear All"), nullptr, &Tool::clearAll},
        {"clearContents", I18N_NOOP("Contents"), "edit-clear", I18N_NOOP("Clear Contents"), nullptr, &Tool::clearContents},
        {"clearComment", I18N_NOOP("Comment"), "delete-comment", I18N_NOOP("Remove Comment"), nullptr, &Tool::clearComment},
        {"clearConditional", I18N_NOOP("Conditional Styles"), nullptr, I18N_NOOP("Remove Conditional Styles"), nullptr, &Tool::clearConditionalStyles},
        {"clearHyperlink", I18N_NOOP("Link"), nullptr, I18N_NOOP("Remove Link"), nullptr, &Tool::clearHyperlink},
        {"clearValidity", I18N_NOOP("Validity"), nullptr, I18N_NOOP("Remove Validity"), nullptr, &Tool::clearValidity},
        {"sortDec", I18N_NOOP("Sort Decreasing"), "view-sort-descending", nullptr, nullptr, &Tool::sortDec},
        {"sortInc", I18N_NOOP("Sort Increasing"), "view-sort-ascending", nullptr, nullptr, &Tool::sortInc},
        {"autoFilter", I18N_NOOP("Auto-Filter"), "view-filter", nullptr, nullptr, &Tool::autoFilter},
        {"fillLeft", I18N_NOOP("&Left"), nullptr, nullptr, nullptr, &Tool::fillLeft},
        {"fillRight", I18N_NOOP("&Right"), nullptr, nullptr, nullptr, &Tool::fillRight},
        {"fillUp", I18N_NOOP("&Up"), nullptr, nullptr, nullptr, &Tool::fillUp},
        {"fillDown", I18N_NOOP("&Down"), nullptr, nullptr, nullptr, &Tool::fillDown},
        {"editCell", I18N_NOOP("Modify Cell"), "cell_edit", nullptr, "F2; Ctrl+M", &Tool::edit},
        {"pasteWithInsertion", I18N_NOOP("Paste with Insertion"), "insertcellcopy", nullptr, nullptr, &Tool::pasteWithInsertion},
        {"autoSum", I18N_NOOP("Autosum"), "black_sum", nullptr, nullptr, &Tool::autoSum},
        {"listChoose", I18N_NOOP("Selection List..."), nullptr, I18N_NOOP("Selection List..."), nullptr, &Tool::listChoosePopupMenu},
        {"permuteFixation", I18N_NOOP("Permute reference fixation"), nullptr, I18N_NOOP("Permute fixation"), "F4", nullptr}, // the open editor's
    };
    static const ToggleAction toggles[] = {
        {"bold", I18N_NOOP("Bold"), "format-text-bold", nullptr, "Ctrl+B", nullptr, &Tool::bold},
        {"italic", I18N_NOOP("Italic"), "format-text-italic", nullptr, "Ctrl+I", nullptr, &Tool::italic},
        {"underline", I18N_NOOP("Underline"), "format-text-underline", nullptr, "Ctrl+U", nullptr, &Tool::underline},
        {"strikeOut", I18N_NOOP("Strike Out"), "format-text-strikethrough", nullptr, nullptr, nullptr, &Tool::strikeOut},
        {"alignLeft", I18N_NOOP("Align Left"), "format-justify-left", I18N_NOOP("Left"), nullptr, "horizontal", &Tool::alignLeft},
        {"alignCenter", I18N_NOOP("Align Center"), "format-justify-center", I18N_NOOP("Center"), nullptr, "horizontal", &Tool::alignCenter},
        {"alignRight", I18N_NOOP("Align Right"), "format-justify-right", I18N_NOOP("Right"), nullptr, "horizontal", &Tool::alignRight},
        {"alignTop", I18N_NOOP("Align Top"), "format-align-vertical-top", I18N_NOOP("Top"), nullptr, "vertical", &Tool::alignTop},
        {"alignMiddle", I18N_NOOP("Align Middle"), "format-align-vertical-center", I18N_NOOP("Middle"), nullptr, "vertical", &Tool::alignMiddle},
        {"alignBottom", I18N_NOOP("Align Bottom"), "format-align-vertical-bottom", I18N_NOOP("Bottom"), nullptr, "vertical", &Tool::alignBottom},
        {"wrapText", I18N_NOOP("Wrap Text"), "multirow", I18N_NOOP("Wrap"), nullptr, nullptr, &Tool::wrapText},
        {"verticalText", I18N_NOOP("Vertical Text"), "format-text-direction-vertical", I18N_NOOP("Vertical"), nullptr, nullptr, &Tool::verticalText},
        {"percent", I18N_NOOP("Percent Format"), "format-number-percent", I18N_NOOP("Percent"), nullptr, nullptr, &Tool::percent},
        {"currency", I18N_NOOP("Money Format"), "format-currency", I18N_NOOP("Money"), nullptr, nullptr, &Tool::currency},
        {"format_break_before_column", I18N_NOOP("Break Before Column"), nullptr, I18N_NOOP("Column Break"), nullptr, nullptr, &Tool::breakBeforeColumn},
        {"format_break_before_row", I18N_NOOP("Break Before Row"), nullptr, I18N_NOOP("Row Break"), nullptr, nullptr, &Tool::breakBeforeRow},
    };

    for (const PlainAction &row : plain) {
        auto *const action = prepared(new QAction(i18n(row.text), this), row.icon, row.iconText, row.shortcut);
        addAction(row.name, action);
        if (row.slot)
            connect(action, &QAction::triggered, this, [this, slot = row.slot] { (this->*slot)(); });
    }
    QHash<QByteArray, QActionGroup *> groups;
    for (const ToggleAction &row : toggles) {
        auto *const action = prepared(new QAction(i18n(row.text), this), row.icon, row.iconText, row.shortcut);
        action->setCheckable(true);
        if (row.group) {
            QActionGroup *&group = groups[row.group];
            if (!group) {
                group = new QActionGroup(this);
                group->setExclusionPolicy(QActionGroup::ExclusionPolicy::ExclusiveOptional); // none may be on, too
            }
            group->addAction(action);
        }
        addAction(row.name, action);
        connect(action, &QAction::triggered, this, row.slot);
    }
    const bool isRightToLeft = QApplication::isRightToLeft();
    action("increaseIndentation")->setIcon(QIcon::fromTheme(isRightToLeft ? "format-indent-less" : "format-indent-more"));
    action("decreaseIndentation")->setIcon(QIcon::fromTheme(isRightToLeft ? "format-indent-more" : "format-indent-less"));

    addAction("setStyle", new ChoiceAction<KSelectAction>(i18n("Style"), this, &CellToolBase::setStyle));
    auto *const font = new CellFontAction(i18n("Select Font..."), this);
    font->setIconText(i18n("Font"));
    addAction("font", font);
    connect(font, &KSelectAction::textTriggered, this, &CellToolBase::font);
    auto *const fontSize = new ChoiceAction<KFontSizeAction>(i18n("Select Font Size"), this, &CellToolBase::chooseFontSize);
    fontSize->setIconText(i18n("Font Size"));
    addAction("fontSize", fontSize);

    struct ColorAction {
        const char *name;
        const char *text;
        const char *icon;
        void (Tool::*slot)(const VyColor &);
    };
    const ColorAction colors[] = {
        {"textColor", I18N_NOOP("Text Color"), "format-text-color", &Tool::changeTextColor},
        {"borderColor", I18N_NOOP("Border Color"), "format-stroke-color", &Tool::borderColor},
        {"backgroundColor", I18N_NOOP("Background Color"), "format-fill-color", &Tool::changeBackgroundColor},
    };
    for (const ColorAction &row : colors) {
        auto *const action = new VyColorPopupAction(this);
        action->setIcon(QIcon::fromTheme(row.icon));
        action->setText(i18n(row.text));
        action->setToolTip(i18n(row.text));
        addAction(row.name, action);
        connect(action, &VyColorPopupAction::colorChanged, this, row.slot);
    }
    static_cast<VyColorPopupAction *>(action("borderColor"))->setCurrentColor(Qt::black);

    addAction("cut", KStandardAction::cut(this, [this] { cut(); }, this));
    addAction("copy", KStandardAction::copy(this, [this] { copy(); }, this));
    addAction("paste", KStandardAction::paste(this, [this] { paste(); }, this));
    for (const char *name : {"cut", "copy", "paste"})
        action(name)->setShortcuts(QList<QKeySequence>()); // the window has the keys, for cells and shapes alike
    addAction("tools_spelling", KStandardAction::spelling(this, [this] { spellCheck(); }, this));
    addAction("edit_find", KStandardAction::find(this, [this] { find(); }, this));
    addAction("edit_find_next", KStandardAction::findNext(this, [this] { findNext(); }, this));
    addAction("edit_find_last", KStandardAction::findPrev(this, [this] { findPrevious(); }, this));
    addAction("edit_replace", KStandardAction::replace(this, [this] { replace(); }, this));
    addAction("selectAll", KStandardAction::selectAll(this, [this] { selectAll(); }, this));
    createDialogActions();

    for (QAction *action : actions()) {
        if (fullName(action) != action->text())
            action->setToolTip(fullName(action));
    }
    action("cut")->setToolTip(i18n("Move the cell object to the clipboard"));
    action("copy")->setToolTip(i18n("Copy the cell object to the clipboard"));
    action("paste")->setToolTip(i18n("Paste the contents of the clipboard at the cursor"));
    action("selectAll")->setToolTip(i18n("Selects all cells in the current sheet"));
    action("tools_spelling")->setToolTip(i18n("Check the spelling"));
}

QList<QWidget *> CellToolBase::createOptionWidgets()
{
    return ActionOptionWidget::panels(this, VyComponentData::findResource("data", "abacon/CellToolOptionWidgets.xml"));
}

/// Nothing but reading is allowed where the cursor is.
bool CellToolBase::isRestricted() const
{
    const Selection *const selection = cellSelection();
    const Sheet *const sheet = selection->activeSheet();
    if (!sheet || !sheet->map()->isReadWrite())
        return true;
    return sheet->isProtected() && !(selection->cursorCell().style().notProtected() && selection->marked().isSingular());
}

/// Each is set once: the bars of a window are laid out and painted anew for any that changes.
void CellToolBase::enableActions()
{
    const Selection *const selection = cellSelection();
    const Sheet *const sheet = selection->activeSheet();
    const bool restricted = isRestricted();
    QHash<const QAction *, bool> enabled;
    const auto enable = [&](std::initializer_list<const char *> names, bool on) {
        for (const char *name : names)
            enabled.insert(action(name), on);
    };
    enable({"copy", "selectAll", "gotoCell", "edit_find", "edit_find_next", "edit_find_last"}, sheet);
    if (sheet && !restricted) {
        const Region marked = selection->marked();
        const QRect range = Region::normalized(marked.lastRange());
        const bool hasColumns = marked.isColumnSelected();
        const bool hasRows = marked.isRowSelected();
        enable({"alignLeft", "alignCenter", "alignRight"}, !sheet->getShowFormula());
        enable({"clearComment"}, !holdsNothing(Sheet::TestComment));
        enable({"decreaseIndentation"}, selection->cursorCell().effectiveStyle().indentation() > 0);
        enable({"format_break_before_column"}, range.left() > 1);
        enable({"format_break_before_row"}, range.top() > 1);
        enable({"resizeCol", "insertColumn", "deleteColumn", "hideColumn", "equalizeCol", "showSelColumns", "textToColumns"}, !hasRows);
        enable({"resizeRow", "insertRow", "deleteRow", "hideRow", "equalizeRow", "showSelRows"}, !hasColumns);
        const bool isSimple = marked.isSingular() || hasColumns || hasRows;
        enable({"sheetFormat", "mergeCells", "mergeCellsHorizontal", "mergeCellsVertical", "fillRight", "fillUp", "fillDown", "fillLeft"}, !isSimple);
        enable({"createStyleFromCell"}, isSimple);
        enable({"subtotals"}, marked.isContiguous());
        enable({"sort", "sortDec", "sortInc"}, !marked.isSingular());
    }
    for (QAction *action : actions())
        action->setEnabled(enabled.value(action, !restricted));
}

void CellToolBase::refreshActions()
{
    const Selection *const selection = cellSelection();
    const Sheet *const sheet = selection->activeSheet();
    enableActions();
    if (!sheet)
        return;

    const Region marked = selection->marked();
    const Cell cell = selection->cursorCell();
    const Style style = cell.effectiveStyle();
    const auto check = [this](const char *name, bool on) {
        QAction *const action = this->action(name);
        const QSignalBlocker blocker(action);
        action->setChecked(on);
    };
    check("bold", style.bold());
    check("italic", style.italic());
    check("underline", style.underline());
    check("strikeOut", style.strikeOut());
    check("alignLeft", style.halign() == Style::Left);
    check("alignCenter", style.halign() == Style::Center);
    check("alignRight", style.halign() == Style::Right);
    check("alignTop", style.valign() == Style::Top);
    check("alignMiddle", style.valign() == Style::Middle);
    check("alignBottom", style.valign() == Style::Bottom);
    check("verticalText", style.verticalText());
    check("wrapText", style.wrapText());
    check("percent", style.formatType() == Format::Percentage);
    check("currency", style.formatType() == Format::Money);
    const QRect range = Region::normalized(marked.lastRange());
    check("format_break_before_column", sheet->columnFormat(range.left())->hasPageBreak());
    check("format_break_before_row", sheet->rowFormats()->hasPageBreak(range.top()));
    static_cast<CellFontAction *>(action("font"))->showFont(style.fontFamily());
    static_cast<KFontSizeAction *>(action("fontSize"))->setFontSize(int(style.fontSize()));
}

QList<QAction *> CellToolBase::contextMenu() const
{
    if (isRestricted())
        return {action("copy")};
    const Region marked = cellSelection()->marked();
    // Who sees only part of a sheet has no headers, and no other menu for cells. There all that is seen of a line stands for it.
    const bool isPart = maxCol() < lastColumn;
    const QVector<QRect> ranges = marked.rects();
    const bool hasColumns = std::any_of(ranges.begin(), ranges.end(), [&](const QRect &range) { return range.top() == 1 && range.bottom() >= maxRow(); });
    const bool hasRows = std::any_of(ranges.begin(), ranges.end(), [&](const QRect &range) { return range.left() == 1 && range.right() >= maxCol(); });
    QStringList names{"cellStyle", "", "cut", "copy", "paste", "specialPaste", "pasteWithInsertion", "", "clearAll", "adjust", "setDefaultStyle", "setAreaName", ""};
    if (hasColumns) {
        names += {"resizeCol", "adjustColumn", "", "insertColumn", "deleteColumn", "hideColumn"};
        if (HideShowManipulator::hides(marked, Qt::Horizontal))
            names += QString("showSelColumns");
    }
    if (hasRows && (isPart || !hasColumns)) {
        if (hasColumns)
            names += QString();
        names += {"resizeRow", "adjustRow", "", "insertRow", "deleteRow", "hideRow"};
        if (HideShowManipulator::hides(marked, Qt::Vertical))
            names += QString("showSelRows");
    }
    if (!hasColumns && !hasRows)
        names += {"insertCell", "deleteCell"};
    if (isPart)
        names += {"", "conditional", "validity"};
    names += {"", "comment"};
    if (!holdsNothing(Sheet::TestComment))
        names += QString("clearComment");
    if (!listChoices(1).isEmpty())
        names += {"", "listChoose"};

    // In a menu of its own an action says more than in one that is called "Insert".
    static const QHash<QString, KLazyLocalizedString> texts{
        {"deleteCell", kli18n("Delete Cells...")},
        {"deleteColumn", kli18n("Delete Columns")},
        {"deleteRow", kli18n("Delete Rows")},
        {"comment", kli18n("Comment")},
        {"clearComment", kli18n("Clear Comment")},
    };
    QList<QAction *> menu;
    for (int i = 0; i < names.size(); ++i) {
        const QString name = names.at(i).isEmpty() ? QString("separator%1").arg(i) : names.at(i);
        QAction *&shown = d->contextActions[name];
        if (!shown) {
            QAction *const original = action(name);
            shown = new QAction(const_cast<CellToolBase *>(this));
            shown->setSeparator(!original);
            if (original) {
                shown->setIcon(original->icon());
                shown->setText(texts.contains(name) ? texts.value(name).toString() : fullName(original));
                connect(shown, &QAction::triggered, original, &QAction::trigger);
            }
        }
        if (const QAction *const original = action(name))
            shown->setEnabled(original->isEnabled());
        menu.append(shown);
    }
    return menu;
}
