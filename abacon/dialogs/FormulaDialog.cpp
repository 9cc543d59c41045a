// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormulaDialog.h"

#include "CarryOut.h"
#include "CellEditorBase.h"
#include "DataManipulator.h"
#include "Selection.h"

#include <CalculationSettings.h>
#include <Formula.h>
#include <FunctionRepository.h>
#include <Localization.h>
#include <Map.h>
#include <NamedAreaManager.h>
#include <Region.h>
#include <Sheet.h>
#include <Token.h>
#include <ValueParser.h>

#include <KLocalizedString>

#include <QComboBox>
#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QRegularExpression>
#include <QSortFilterProxyModel>
#include <QStringListModel>
#include <QTabWidget>
#include <QTextBrowser>
#include <QTimer>

using namespace Orvanta::Abacon;

// Helps to write a formula: one searches a function, inserts it and fills in its parameters by
// typing or by picking cells. insert() splits the formula at the text cursor into m_before and
// m_after, and from then on each change of a parameter field rebuilds the text between them. The
// formula and its parts are kept as HeldFormula, from which followCells() refreshes the fields
// after cells have moved. accept() gives the formula to the editor, or to the cell if the editor
// has closed, and reject() brings the first text back; both call leave() to end the picking of
// cells.
static constexpr QLatin1String offeredNumber("0");

// "SUM(1)" becomes "=SUM(1)" and an empty text "=", while "=A1" stays as it is.
static QString asFormula(const QString &text)
{
    return text.startsWith('=') ? text : '=' + text;
}

/// Only a formula follows; "A1" alone is a text.
static HeldFormula textOf(const CellEditorBase *editor, Sheet *sheet)
{
    const QString text = editor ? editor->toPlainText() : QString();
    return HeldFormula(text, text.startsWith('=') ? sheet : nullptr);
}

// Without a cell, the cursor on the active sheet is meant. The initializers of m_cell and
// m_initialText read m_sheet, so it has to be declared before them.
FormulaDialog::FormulaDialog(QWidget *parent, Selection *selection, CellEditorBase *editor, const QString &functionName, const Cell &cell)
    : Dialog(parent)
    , m_selection(selection)
    , m_editor(editor)
    , m_editorWidget(editor ? editor->widget() : nullptr)
    , m_sheet(cell.isNull() ? selection->activeSheet() : cell.sheet())
    , m_cell(Region(cell.isNull() ? selection->cursor() : cell.cellPosition(), m_sheet).name(), m_sheet)
    , m_initialText(textOf(editor, m_sheet))
{
    setObjectName("FormulaDialog");
    setCaption(i18n("Function"));
    // Takes back what Dialog sets, since cells have to be picked in the main window meanwhile.
    setModal(false);
    // The dialog deletes itself, so it has to be created with new and not be used after closing.
    setAttribute(Qt::WA_DeleteOnClose);
    setMainWidget(buildForm());
    resize(QSize(660, 520).expandedTo(minimumSizeHint()));

    // Needs buildForm() first: its connection on textChanged is what fills m_written.
    m_formula->setText(asFormula(m_initialText.text()));
    slotActivated(m_groups->itemText(0));
    if (editor)
        editor->setText("=", 1); // so that cells can be picked
    selection->startReferenceSelection();
    connect(selection, &Selection::changed, this, &FormulaDialog::slotSelectionChanged);
    connect(m_sheet->map(), &Map::damagesFlushed, this, &FormulaDialog::followCells);
    // Ok only emits a signal in Dialog, so without this connection it would do nothing.
    connect(this, &KDialog::okClicked, this, &FormulaDialog::accept);
    m_search->setFocus();
    if (!functionName.isEmpty()) {
        // Has to come before insert(): selecting a function disables the parameter tab, and
        // insert() enables it again.
        slotShowFunction(functionName);
        insert(functionName);
    }
}

FormulaDialog::~FormulaDialog() = default;

QWidget *FormulaDialog::buildForm()
{
    m_search = new QLineEdit;
    m_search->setObjectName("search");
    m_search->setClearButtonEnabled(true);
    m_search->setPlaceholderText(i18n("Search"));
    m_groups = new QComboBox;
    m_groups->setObjectName("groups");
    // Has to stay the first entry, since slotActivated() recognizes it by its place and lists the
    // functions of all groups.
    m_groups->addItem(i18n("All"));
    m_groups->addItems(FunctionRepository::self()->groups());
    m_groups->setMaxVisibleItems(15);

    m_names = new QStringListModel(this);
    m_filter = new QSortFilterProxyModel(this);
    m_filter->setSourceModel(m_names);
    m_filter->setFilterCaseSensitivity(Qt::CaseInsensitive);
    m_list = new QListView;
    m_list->setObjectName("functions");
    m_list->setEditTriggers(QAbstractItemView::NoEditTriggers);
    m_list->setModel(m_filter);
    m_insert = new QPushButton(QIcon::fromTheme("go-down"), QString());
    m_insert->setObjectName("insert");
    m_insert->setToolTip(i18n("Insert function"));
    m_insert->setAccessibleName(i18n("Insert function"));
    m_insert->setAutoDefault(false);

    m_help = new QTextBrowser;
    m_help->setObjectName("help");
    // Links in the help name functions; they are passed to slotShowFunction() and must not be
    // opened as pages.
    m_help->setOpenLinks(false);
    m_help->setMinimumWidth(300);
    m_help->document()->setDefaultStyleSheet("h1 { font-size:x-large; } h2 { font-size:large; } h3 { font-size:medium; }");
    m_tabs = new QTabWidget;
    m_tabs->addTab(m_help, i18n("Help"));
    m_tabs->addTab(buildParameters(), i18n("Parameters"));
    m_tabs->setTabEnabled(1, false);
    m_formula = new QLineEdit;
    m_formula->setObjectName("formula");

    auto *const page = new QWidget;
    auto *const grid = new QGridLayout(page);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->addWidget(m_search, 0, 0);
    grid->addWidget(m_groups, 1, 0);
    grid->addWidget(m_list, 2, 0);
    grid->addWidget(m_insert, 3, 0);
    grid->addWidget(m_tabs, 0, 1, 4, 1);
    grid->addWidget(m_formula, 4, 0, 1, 2);
    grid->setColumnStretch(1, 1);

    m_search->installEventFilter(this);
    m_list->installEventFilter(this);
    connect(m_search, &QLineEdit::textChanged, this, &FormulaDialog::slotSearchText);
    connect(m_groups, &QComboBox::textActivated, this, &FormulaDialog::slotActivated);
    // The view gets its selection model along with its model, so this has to come after
    // setModel().
    connect(m_list->selectionModel(), &QItemSelectionModel::currentRowChanged, this, [this] { slotSelected(currentFunction()); });
    // Runs for typed text as well as for text from slotChangeText(), so m_written follows both.
    connect(m_formula, &QLineEdit::textChanged, this, [this](const QString &text) { m_written = HeldFormula(text, m_sheet); });
    connect(m_list, &QListView::activated, this, &FormulaDialog::slotSelectButton);
    connect(m_insert, &QPushButton::clicked, this, &FormulaDialog::slotSelectButton);
    connect(m_help, &QTextBrowser::anchorClicked, this, [this](const QUrl &link) { slotShowFunction(link.toString()); });
    return page;
}

// Creates all fields once; insert() later labels, fills, shows or hides them to suit the function.
QWidget *FormulaDialog::buildParameters()
{
    auto *const page = new QWidget;
    auto *const layout = new QVBoxLayout(page);
    for (std::size_t i = 0; i < m_fields.size(); ++i) {
        m_labels[i] = new QLabel;
        m_labels[i]->setWordWrap(true);
        m_fields[i] = new QLineEdit;
        m_fields[i]->setObjectName(QString("parameter%1").arg(i + 1));
        m_fields[i]->installEventFilter(this);
        m_labels[i]->setBuddy(m_fields[i]);
        layout->addWidget(m_labels[i]);
        layout->addWidget(m_fields[i]);
        connect(m_fields[i], &QLineEdit::textChanged, this, &FormulaDialog::slotChangeText);
    }
    layout->addStretch();
    return page;
}

// Null once the widget of the editor has gone, or if there was no editor at all. m_editor itself
// must not be used without this check.
CellEditorBase *FormulaDialog::editor() const
{
    return m_editorWidget ? m_editor : nullptr;
}

// Empty if nothing in the list is current, for example when the search matches no name.
QString FormulaDialog::currentFunction() const
{
    return m_list->currentIndex().data().toString();
}

void FormulaDialog::slotActivated(const QString &group)
{
    m_names->setStringList(FunctionRepository::self()->functionNames(group == m_groups->itemText(0) ? QString() : group));
    // New names reset the model and with it the current row, so the first row that passes the
    // filter is chosen, which also updates the help.
    m_list->setCurrentIndex(m_filter->index(0, 0));
}

void FormulaDialog::slotSearchText(const QString &text)
{
    m_filter->setFilterFixedString(text);
    // A full match wins, whatever its case: "sum" goes to SUM even if a longer name that contains
    // it stands before it. Otherwise the current row stays while the filter still shows it.
    const QModelIndexList sameName = m_filter->match(m_filter->index(0, 0), Qt::DisplayRole, text, 1, Qt::MatchFixedString);
    if (!sameName.isEmpty())
        m_list->setCurrentIndex(sameName.first());
    else if (!m_list->currentIndex().isValid())
        m_list->setCurrentIndex(m_filter->index(0, 0));
    m_list->scrollTo(m_list->currentIndex());
}

void FormulaDialog::slotSelected(const QString &function)
{
    const FunctionDescription *const description = FunctionRepository::self()->functionInfo(function);
    m_help->setHtml(description ? description->toQML() : i18n("Description is not available."));
    m_insert->setEnabled(description);
    // Cells picked from now on must not end up in a field of the function inserted before.
    m_focused = nullptr;
    m_tabs->setCurrentIndex(0);
    m_tabs->setTabEnabled(1, false);
}

void FormulaDialog::slotShowFunction(const QString &function)
{
    const FunctionDescription *const description = FunctionRepository::self()->functionInfo(function);
    if (!description)
        return;
    // A search text left in place could filter out the very function that is to be shown.
    m_search->clear();
    m_groups->setCurrentText(description->group());
    // Setting the text of the box doesn't emit textActivated, so the list has to be filled by
    // hand.
    slotActivated(description->group());
    // The position is one in m_names and has to be translated into a row of the filtered list.
    m_list->setCurrentIndex(m_filter->mapFromSource(m_names->index(m_names->stringList().indexOf(description->name()))));
    slotSelected(function);
}

void FormulaDialog::slotSelectButton()
{
    if (!currentFunction().isEmpty())
        insert(currentFunction());
}

/// The last ones may come again.
static const FunctionParameter &parameterOf(const FunctionDescription &function, int field)
{
    // With 3 parameters of which 2 repeat, field 3 gives further = 0 and so parameter 1, field 4
    // parameter 2 and field 5 parameter 1 again. Fields beyond the parameters need
    // repeatedParams() above 0, or the remainder would divide by zero; insert() uses such fields
    // only in that case.
    const int further = field - function.params();
    return function.param(further < 0 ? field : function.params() - function.repeatedParams() + further % function.repeatedParams());
}

void FormulaDialog::insert(const QString &function)
{
    // Filling the fields below emits textChanged, and slotChangeText() would write half a call
    // into the formula. For an unknown function it stays null, so that the fields no longer change
    // the formula.
    m_function = nullptr; // until all fields are set up
    const FunctionDescription *const description = FunctionRepository::self()->functionInfo(function);
    if (!description)
        return;
    // A cell with "12" shows "=12" here. As long as that is unchanged, a function replaces it
    // instead of being set beside it.
    const bool isConstant = !m_initialText.text().startsWith('=') && m_formula->text() == asFormula(m_initialText.text());
    const QString formula = isConstant ? QString() : m_formula->text(); // a constant gives way
    // With "=1+2" and the cursor behind the plus sign, the parts are "=1+" and "2".
    m_before = HeldFormula(asFormula(formula.left(m_formula->cursorPosition())), m_sheet);
    // If the cursor stands before the equals sign, that sign falls into this part. It has to go,
    // as m_before has got one already.
    m_after = HeldFormula(formula.mid(m_formula->cursorPosition()).remove(QRegularExpression("^=")), m_sheet);

    m_tabs->setTabEnabled(1, true);
    m_tabs->setCurrentIndex(1);
    m_usedFields = std::min(description->params(), offeredParameters);
    // Adds whole groups only. If 5 fields were offered, a function with 2 parameters that both
    // repeat would use 4, since 6 are too many.
    while (description->repeatedParams() > 0 && m_usedFields + description->repeatedParams() <= offeredParameters)
        m_usedFields += description->repeatedParams();
    for (int i = 0; i < offeredParameters; ++i) {
        const bool isUsed = i < m_usedFields;
        m_labels[i]->setVisible(isUsed);
        m_fields[i]->setVisible(isUsed);
        if (!isUsed)
            continue;
        const FunctionParameter &parameter = parameterOf(*description, i);
        // Repetitions can be left out, so only the first round of parameters can be needed.
        const bool isNeeded = i < description->params() && !parameter.isOptional();
        const bool isNumber = parameter.type() == Int || parameter.type() == Float;
        m_labels[i]->setText(parameter.helpText() + ':');
        m_fields[i]->setText(isNeeded && isNumber ? QString(offeredNumber) : QString());
    }
    m_function = description;
    if (description->params() > 0) {
        m_fields[0]->setFocus();
        m_fields[0]->selectAll();
        // While the constructor runs, the dialog isn't shown and no FocusIn arrives to set this.
        m_focused = m_fields[0];
        slotChangeText();
    } else {
        // The loop has hidden this label, as no field is in use; it is borrowed for the message.
        m_labels[0]->setText(i18n("This function has no parameters."));
        m_labels[0]->show();
        slotChangeText();
        m_formula->setFocus();
        // Puts the cursor behind the closing parenthesis: "=1+PI()*2" has 9 characters and "*2"
        // has 2, which gives 7.
        m_formula->setCursorPosition(m_formula->text().size() - m_after.text().size());
    }
}

/// A number or a date as formulas write it, null for anything else.
static QString constantOf(const QString &text, ParameterType type, const Map &map)
{
    bool isNumber = false;
    map.parser()->tryParseNumber(text, &isNumber);
    // Text and separator take the same form before they are compared, so that the separators are
    // found and dropped.
    if (isNumber)
        return Localization::typeable(text).remove(Localization::typeable(map.calculationSettings()->locale()->thousandsSeparator()));

    static const QRegularExpression year("\\b[0-9]{4}\\b"); // "5/3" may well be a calculation
    bool isDate = false;
    const Value value = map.parser()->tryParseDate(text, &isDate);
    // A parameter of type Date takes whatever reads as a date. Others need a year of four digits
    // as well, so "5/3" stays a calculation there.
    if (!isDate || (type != Date && !text.contains(year)))
        return QString();
    const QDate date = value.asDate(map.calculationSettings());
    return QString("DATE(%1;%2;%3)").arg(date.year()).arg(date.month()).arg(date.day());
}

/// Whether a text is a formula. Words are one only if the workbook knows them, and what reads no cell may be meant as a text.
static bool isExpression(const QString &text, ParameterType type, Sheet *sheet)
{
    // The cell is a mere place for the formula, which is parsed but not stored in the sheet.
    Formula formula(sheet, Cell(sheet, 1, 1));
    formula.setExpression('=' + text);
    if (!formula.isValid())
        return false;
    // For type Any a valid formula is enough, so "1+2" is calculated; for a String parameter it
    // becomes a quoted text.
    bool reads = type == Any;
    const Tokens tokens = formula.tokens();
    for (int i = 0; i < tokens.size(); ++i) {
        const Token &token = tokens.at(i);
        // A word before a parenthesis has to be a known function, any other word a named area.
        const bool isCall = i + 1 < tokens.size() && tokens.at(i + 1).asOperator() == Token::OpOpenParen;
        if (token.isIdentifier() && !(isCall ? !FunctionRepository::self()->function(token.text()).isNull() : sheet->map()->namedAreaManager()->contains(token.text())))
            return false;
        reads |= token.isIdentifier() || token.isCell() || token.isRange();
    }
    return reads;
}

QString FormulaDialog::argument(const QString &text, ParameterType type, Sheet *sheet)
{
    // A String parameter skips this, so that digits such as "12" are quoted and stay a text.
    const QString constant = type == String ? QString() : constantOf(text, type, *sheet->map());
    if (!constant.isEmpty())
        return constant;
    const bool isTruth = type == Any && (text.toUpper() == "TRUE" || text.toUpper() == "FALSE");
    if (text.isEmpty() || (type != String && type != Any) || isTruth || Region(text, sheet->map()).isValid() || isExpression(text, type, sheet))
        return text;
    // The length is checked so that a single quotation mark doesn't count as both the opening and
    // the closing one.
    const bool isQuoted = text.size() > 1 && text.startsWith('"') && text.endsWith('"');
    // Doubled marks are made single before all are doubled, so a text that was already quoted
    // correctly comes out the same. From say "hi" comes "say ""hi""".
    return '"' + QString(isQuoted ? text.mid(1, text.size() - 2) : text).replace("\"\"", "\"").replace('"', "\"\"") + '"';
}

QString FormulaDialog::argumentList(QStringList arguments)
{
    // Only empty arguments at the end go, since those between others hold a place: "1", "", "3",
    // "" becomes 1;;3.
    while (!arguments.isEmpty() && arguments.last().isEmpty())
        arguments.removeLast();
    return arguments.join(';');
}

void FormulaDialog::slotChangeText()
{
    if (!m_function || !m_selection)
        return;
    QStringList arguments;
    for (int i = 0; i < m_usedFields; ++i) {
        const QString text = m_fields[i]->text();
        arguments.append(argument(text, parameterOf(*m_function, i).type(), m_selection->activeSheet()));
        // Only what goes into the formula unchanged is tied to the sheet. A word that was quoted
        // is a text and must stay as typed when cells move.
        m_arguments[i] = HeldFormula(text, arguments.last() == text ? m_sheet.data() : nullptr);
    }
    // Puts the formula together anew from what insert() kept, so a field can be changed any number
    // of times without calls piling up. The new text also updates m_written.
    m_formula->setText(m_before.text() + m_function->name() + '(' + argumentList(arguments) + ')' + m_after.text());
}

/// The text cursor stays before or behind what has changed.
static void replaceText(QLineEdit *field, const QString &text)
{
    const QString former = field->text();
    if (text == former)
        return;
    const int cursor = field->cursorPosition();
    // Without it a parameter field would call slotChangeText() and rebuild the formula in the
    // midst of followCells().
    const QSignalBlocker nobodyTypes(field);
    field->setText(text);
    // With the cursor behind the plus sign of "A1+B2", a change to "A1+B3" leaves it at 3. A
    // change to "A10+B2" alters what stands before it, so it is counted from the end: 6 - (5 - 3)
    // = 4, again behind the plus sign.
    field->setCursorPosition(text.startsWith(former.left(cursor)) ? cursor : text.size() - (former.size() - cursor));
}

/// People go on working in other windows, and move the cells that are named here.
void FormulaDialog::followCells()
{
    // Before a function is inserted, the fields hold nothing that could be followed.
    for (int i = 0; m_function && i < m_usedFields; ++i)
        replaceText(m_fields[i], m_arguments[i].text());
    replaceText(m_formula, m_written.text());
}

/// Return takes the function, where it would otherwise close the dialog; the arrows go through the list while one searches.
bool FormulaDialog::chooseByKey(const QObject *watched, QKeyEvent *event)
{
    switch (event->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
        slotSelectButton();
        return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        // The event passes eventFilter() once more, now for the list; there this gives false, and
        // the list handles the key itself.
        return watched == m_search && QCoreApplication::sendEvent(m_list, event);
    default:
        return false;
    }
}

bool FormulaDialog::eventFilter(QObject *watched, QEvent *event)
{
    const bool isChoosing = watched == m_search || watched == m_list;
    if (isChoosing && event->type() == QEvent::KeyPress && chooseByKey(watched, static_cast<QKeyEvent *>(event)))
        return true;
    if (!isChoosing && event->type() == QEvent::FocusIn && m_selection) {
        // The filter is installed on the search field, the list and the parameter fields, so what
        // is left here is a QLineEdit.
        m_focused = static_cast<QLineEdit *>(watched);
        m_selection->startReferenceSelection();
    }
    // The filter sees the click before the field does, and the field then sets its cursor and
    // drops any selection. So selecting waits until the click has been handled.
    if (auto *const field = qobject_cast<QLineEdit *>(watched); !isChoosing && event->type() == QEvent::MouseButtonPress && field->text() == offeredNumber)
        QTimer::singleShot(0, field, &QLineEdit::selectAll); // else what is typed next would stand behind it
    return Dialog::eventFilter(watched, event);
}

void FormulaDialog::slotSelectionChanged()
{
    if (!m_focused || !m_selection->referenceSelection() || !m_selection->references().isValid()) // nobody picks cells once the field has closed
        return;
    const QString picked = m_selection->originSheet() == m_sheet ? m_selection->activeSubRegionName() : QString();
    // Replaces the whole field, and its textChanged carries the reference on into the formula.
    m_focused->setText(picked.isEmpty() ? m_selection->name(m_sheet) : picked);
}

/// For which the formula is, wherever that lies now. Null if it has gone.
Cell FormulaDialog::cell() const
{
    // The name is read anew at each call, so it leads to where the cell lies now.
    const Region place = m_sheet ? Region(m_cell.text(), m_sheet->map()) : Region();
    return place.isValid() ? Cell(place.firstSheet(), place.firstRange().topLeft()) : Cell();
}

/// The selection goes back to the cell for which the formula is.
void FormulaDialog::leave()
{
    m_focused = nullptr;
    if (!m_selection)
        return;
    // Has to come before the selection is changed below, or those changes could still reach
    // slotSelectionChanged().
    m_selection->disconnect(this);
    m_selection->endReferenceSelection();
    // If another sheet is active, its selection is left alone, as the position belongs to the
    // sheet of the formula.
    if (const Cell cell = this->cell(); !cell.isNull() && cell.sheet() == m_selection->activeSheet())
        m_selection->initialize(cell.cellPosition());
}

/// Without the field, which something has closed in the meantime. False if the cell may not be changed.
bool FormulaDialog::enter()
{
    const Cell cell = this->cell();
    // In these cases there is nothing to write; that counts as success, so accept() goes on to
    // close the dialog.
    if (!m_editor || !m_selection || cell.isNull())
        return true;
    auto command = std::make_unique<DataManipulator>();
    command->setSheet(cell.sheet());
    // Takes the held formula and not the text of the field, so it fits cells that have moved.
    command->setValue(Value(asFormula(m_written.text(cell.sheet()))));
    command->setParsing(true);
    command->add(cell.cellPosition(), cell.sheet());
    return carryOut(std::move(command), cell.sheet()->map());
}

void FormulaDialog::accept()
{
    // The cell is written directly only if the editor has gone. If that is refused, the dialog
    // stays open with its formula, and the picking of cells goes on because leave() hasn't run
    // yet.
    if (!editor() && !enter())
        return;
    leave();
    if (CellEditorBase *const field = editor()) {
        const QString formula = asFormula(m_formula->text());
        field->setText(formula, formula.size());
        field->widget()->setFocus();
    }
    if (m_selection)
        m_selection->emitModified();
    Dialog::accept();
}

void FormulaDialog::reject()
{
    leave();
    // The constructor has put a bare "=" into the editor, so closing alone wouldn't undo
    // everything. The text comes from m_initialText, and if it was a formula, it names cells where
    // they lie now.
    if (CellEditorBase *const field = editor()) {
        const QString text = m_initialText.text();
        field->setText(text, text.size());
        field->widget()->setFocus();
    }
    if (m_selection)
        m_selection->emitModified();
    Dialog::reject();
}
