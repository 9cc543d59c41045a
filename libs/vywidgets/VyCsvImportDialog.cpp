// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCsvImportDialog.h"

#include "CsvPreviewModel.h"

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <QSpinBox>
#include <QTableView>
#include <QTextCodec>

#include <algorithm>
#include <utility>

namespace
{
// Divides raw bytes into a table and lets the user correct how it is done. decode() turns the
// bytes into UTF-8, divide() cuts that text into lines and fields for the model, chooseLines()
// picks the lines to show and showColumnType() brings the type box up to date. Each of them ends
// by calling the next, so a change enters the chain at the first step that it affects. The
// settings live in the widgets: setters such as setTextQuote() just move a box, whose signal does
// the rest.
constexpr VyCsvImportDialog::DataType dataTypes[] = {VyCsvImportDialog::Generic, VyCsvImportDialog::Text, VyCsvImportDialog::Date,
                                                     VyCsvImportDialog::Currency, VyCsvImportDialog::None};

/// Selects the text that the user knows by a name, or by itself.
void select(QComboBox *box, const QString &text)
{
    // A symbol that isn't on offer gets an entry of its own, as U+202F does for the thousands
    // separator, so the index set below is never -1.
    if (box->findData(text) < 0)
        box->addItem(text, text);
    box->setCurrentIndex(box->findData(text));
}

QString selected(const QComboBox *box)
{
    return box->currentData().toString();
}

QStringList encodings()
{
    QStringList names;
    for (const QByteArray &name : QTextCodec::availableCodecs())
        names << QTextCodec::codecForName(name)->name(); // without the aliases
    names.removeDuplicates();
    names.sort(Qt::CaseInsensitive);
    // Put in front, as a box that is filled while empty starts with its first entry.
    names.removeOne("UTF-8");
    return QStringList("UTF-8") + names;
}
}

// The widgets are made without parents. The layouts in arrange() hand them to `page`, and
// addPage() hands that to the dialog, which deletes them. The model belongs to this struct.
struct VyCsvImportDialog::Private {
    QByteArray data;
    QByteArray text; ///< the same in UTF-8
    bool isGarbled = false; ///< the text isn't in the chosen encoding
    QString formerDecimalSymbol; ///< while commas part the fields
    CsvPreviewModel model;

    QWidget *const page = new QWidget;
    QGroupBox *const dataBox = new QGroupBox(i18n("Data"));
    QComboBox *const encoding = new QComboBox;
    QSpinBox *const firstLine = new QSpinBox;
    QSpinBox *const lastLine = new QSpinBox;

    QComboBox *const delimiter = new QComboBox;
    QLineEdit *const otherDelimiter = new QLineEdit;
    QComboBox *const quote = new QComboBox;
    QCheckBox *const ignoreRepeated = new QCheckBox(i18n("Ignore repeated delimiters"));

    QComboBox *const columnType = new QComboBox;
    QComboBox *const decimalSymbol = new QComboBox;
    QComboBox *const thousandsSeparator = new QComboBox;
    QTableView *const preview = new QTableView;

    Private();
    // The dialog's members go before its base class deletes the child widgets, so the view would
    // outlive the model that it shows.
    ~Private() { preview->setModel(nullptr); }

    void fillLists();
    void arrange();
    void connectAll();
    void decode();
    void delimiterChosen();
    void divide();
    void chooseLines();
    void showColumnType();
    void setColumnType();
    // "Other:" is the entry added without data; "None" has an empty but valid text. selected()
    // gives an empty string for both.
    bool hasOtherDelimiter() const { return !delimiter->currentData().isValid(); }
    static void keepApart(const QComboBox *changed, QComboBox *other);
};

// The lists are filled before anything is connected, so their first entries set nothing off. The
// view has a selection model only once it has a model, hence that connection here. The last
// decode(), of no data, brings the line boxes and the enabled states in order.
VyCsvImportDialog::Private::Private()
{
    fillLists();
    arrange();
    connectAll();
    preview->setModel(&model);
    // selectedColumns() lists a column only if all its rows are selected.
    preview->setSelectionBehavior(QAbstractItemView::SelectColumns);
    preview->setTabKeyNavigation(false);
    connect(preview->selectionModel(), &QItemSelectionModel::selectionChanged, page, [this] { showColumnType(); });
    decode();
}

void VyCsvImportDialog::Private::fillLists()
{
    encoding->addItems(encodings());
    encoding->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    encoding->setMinimumContentsLength(8);

    delimiter->setObjectName("delimiter");
    delimiter->addItem(i18nc("@item delimiter", "Comma"), ",");
    delimiter->addItem(i18nc("@item delimiter", "Semicolon"), ";");
    delimiter->addItem(i18nc("@item delimiter", "Tab"), "\t");
    delimiter->addItem(i18nc("@item delimiter", "Space"), " ");
    delimiter->addItem(i18nc("@item delimiter", "None"), "");
    // Has to stay last: setDelimiter() finds it at count() - 1.
    delimiter->addItem(i18nc("@item delimiter", "Other:"));

    quote->addItem("\"", "\"");
    quote->addItem("'", "'");
    quote->addItem(i18nc("@item text quote", "None"), "");

    for (const DataType type : dataTypes)
        columnType->addItem(CsvPreviewModel::nameOf(type), type);
    decimalSymbol->addItem(".", ".");
    decimalSymbol->addItem(",", ",");
    thousandsSeparator->addItem(",", ",");
    thousandsSeparator->addItem(".", ".");
    thousandsSeparator->addItem("'", "'");
    thousandsSeparator->addItem(i18nc("@item thousands separator", "Space"), " ");
    thousandsSeparator->addItem(i18nc("@item thousands separator", "None"), "");
}

void VyCsvImportDialog::Private::arrange()
{
    const auto dataForm = new QFormLayout(dataBox);
    dataForm->addRow(i18n("Encoding:"), encoding);
    dataForm->addRow(i18n("First line:"), firstLine);
    dataForm->addRow(i18n("Last line:"), lastLine);

    const auto separators = new QGroupBox(i18n("Separators"));
    const auto separatorForm = new QFormLayout(separators);
    separatorForm->addRow(i18n("Delimiter:"), delimiter);
    separatorForm->addRow(QString(), otherDelimiter);
    separatorForm->addRow(i18n("Text quote:"), quote);
    separatorForm->addRow(ignoreRepeated);

    const auto columns = new QGroupBox(i18n("Columns"));
    const auto columnForm = new QFormLayout(columns);
    columnForm->addRow(i18n("Selected columns:"), columnType);
    columnForm->addRow(i18n("Decimal symbol:"), decimalSymbol);
    columnForm->addRow(i18n("Thousands separator:"), thousandsSeparator);

    const auto grid = new QGridLayout(page);
    grid->addWidget(dataBox, 0, 0);
    grid->addWidget(separators, 0, 1);
    grid->addWidget(columns, 0, 2);
    grid->addWidget(preview, 1, 0, 1, 3);
    grid->setRowStretch(1, 1);

    const QFontMetrics metrics = page->fontMetrics();
    preview->setMinimumHeight(metrics.height() * 12);
    preview->horizontalHeader()->setDefaultSectionSize(metrics.averageCharWidth() * 16);
    preview->verticalHeader()->setDefaultSectionSize(metrics.height() * 3 / 2);
}

void VyCsvImportDialog::Private::connectAll()
{
    const auto currentChanged = qOverload<int>(&QComboBox::currentIndexChanged);
    connect(encoding, currentChanged, page, [this] { decode(); });
    for (QSpinBox *line : {firstLine, lastLine})
        connect(line, qOverload<int>(&QSpinBox::valueChanged), page, [this] { chooseLines(); });

    connect(delimiter, currentChanged, page, [this] { delimiterChosen(); });
    connect(otherDelimiter, &QLineEdit::textChanged, page, [this] { divide(); });
    connect(quote, currentChanged, page, [this] { divide(); });
    connect(ignoreRepeated, &QCheckBox::toggled, page, [this] { divide(); });

    // `activated` comes from the user alone. With `currentIndexChanged`, showColumnType() would
    // write the type of the first selected column to all the others.
    connect(columnType, qOverload<int>(&QComboBox::activated), page, [this] { setColumnType(); });
    connect(decimalSymbol, currentChanged, page, [this] { keepApart(decimalSymbol, thousandsSeparator); });
    connect(thousandsSeparator, currentChanged, page, [this] { keepApart(thousandsSeparator, decimalSymbol); });
}

void VyCsvImportDialog::Private::decode()
{
    QTextCodec *const codec = QTextCodec::codecForName(encoding->currentText().toLatin1());
    const QTextCodec *const ownCodec = QTextCodec::codecForUtfText(data, codec); // a byte-order mark knows better
    // Carries a letter cut in two over to the next round: if its first byte is the last one of a
    // piece, the second follows in the next.
    QTextCodec::ConverterState state;
    text.clear();
    constexpr int atOnce = 1 << 20; // whole, it would take twice the memory
    // 2500000 bytes go in pieces of 1048576, 1048576 and 402848; no data means no round and an
    // empty text.
    for (int position = 0; position < data.size(); position += atOnce)
        text += ownCodec->toUnicode(data.constData() + position, std::min(atOnce, data.size() - position), &state).toUtf8();
    if (text == data)
        text = data; // one for both
    // Also if the data ends in the middle of a letter, which is then left over in the state.
    isGarbled = state.invalidChars > 0 || state.remainingChars > 0;
    divide();
}

/// Where commas part the fields, numbers have points.
void VyCsvImportDialog::Private::delimiterChosen()
{
    if (selected(delimiter) == ",") {
        // Choosing the comma twice must not put the "." set below in place of the remembered
        // symbol.
        if (formerDecimalSymbol.isEmpty())
            formerDecimalSymbol = selected(decimalSymbol);
        select(decimalSymbol, ".");
    } else if (!formerDecimalSymbol.isEmpty()) {
        // Taken out as it is restored, so going on from semicolon to tab leaves the symbol alone.
        select(decimalSymbol, std::exchange(formerDecimalSymbol, QString()));
    }
    divide();
}

void VyCsvImportDialog::Private::divide()
{
    otherDelimiter->setEnabled(hasOtherDelimiter());
    CsvRules rules;
    rules.delimiter = hasOtherDelimiter() ? otherDelimiter->text() : selected(delimiter);
    rules.quote = selected(quote).isEmpty() ? QChar() : selected(quote).at(0);
    rules.ignoreRepeated = ignoreRepeated->isChecked();
    model.setText(CsvText(text, rules));

    // Asked before the ranges change. A last line of 10 out of 10 becomes 25 with a text of 25
    // lines, while a 7 that the user chose stays 7.
    const bool toTheEnd = lastLine->value() == lastLine->maximum();
    for (QSpinBox *line : {firstLine, lastLine}) {
        // A new range can move the value, which would run chooseLines() while the other box still
        // has its old range.
        const QSignalBlocker blocker(line);
        line->setRange(qMin(1, model.lineCount()), model.lineCount());
        if (line == lastLine && toTheEnd)
            line->setValue(line->maximum());
    }
    chooseLines();
}

void VyCsvImportDialog::Private::chooseLines()
{
    // The boxes count from 1, the model from 0: 2 to 5 becomes 1 to 4. Without lines it is 0 to
    // -1, which ends before it begins.
    model.setLines(qMax(0, firstLine->value() - 1), lastLine->value() - 1);
    showColumnType();
}

void VyCsvImportDialog::Private::showColumnType()
{
    const QModelIndexList columns = preview->selectionModel() ? preview->selectionModel()->selectedColumns() : QModelIndexList();
    columnType->setEnabled(!columns.isEmpty());
    if (!columns.isEmpty())
        columnType->setCurrentIndex(columnType->findData(model.dataType(columns.first().column())));
}

void VyCsvImportDialog::Private::setColumnType()
{
    const auto type = DataType(columnType->currentData().toInt());
    for (const QModelIndex &column : preview->selectionModel()->selectedColumns())
        model.setDataType(column.column(), type);
}

/// Else 1.234 would be either number.
void VyCsvImportDialog::Private::keepApart(const QComboBox *changed, QComboBox *other)
{
    // The one just changed keeps its symbol. If the decimal symbol becomes "," and the separator
    // is "," too, the separator becomes ".". Its signal comes back here with the roles exchanged,
    // finds two different symbols and ends.
    if (selected(changed) == selected(other))
        select(other, selected(changed) == "," ? "." : ",");
}

VyCsvImportDialog::VyCsvImportDialog(QWidget *parent)
    : KPageDialog(parent)
    , d(new Private)
{
    setFaceType(Plain);
    addPage(d->page, QString());
    d->delimiter->setFocus(); // what most people come for
}

VyCsvImportDialog::~VyCsvImportDialog() = default;

void VyCsvImportDialog::setData(const QByteArray &data)
{
    d->data = data;
    d->decode();
    // The 0xF6 of "K\xF6ln" isn't UTF-8, so the box moves to windows-1252, and its signal decodes
    // the data again. Any other encoding is left alone, even if the text doesn't fit it.
    if (d->isGarbled && d->encoding->currentText() == "UTF-8")
        d->encoding->setCurrentText("windows-1252"); // as older programs write
}

void VyCsvImportDialog::setDataWidgetEnabled(bool enable)
{
    d->dataBox->setEnabled(enable);
}

void VyCsvImportDialog::enableButtonOk(bool enable)
{
    button(QDialogButtonBox::Ok)->setEnabled(enable);
}

int VyCsvImportDialog::rows() const
{
    return d->model.rowCount();
}

int VyCsvImportDialog::cols() const
{
    return d->model.columnCount();
}

QString VyCsvImportDialog::text(int row, int column) const
{
    return d->model.text(row, column);
}

VyCsvImportDialog::Fields VyCsvImportDialog::takeFields()
{
    // Fetched before the text goes. rows() and cols() speak of the empty text afterwards, so a
    // caller has to ask them first.
    const Fields fields = d->model.fields();
    setData({});
    return fields;
}

VyCsvImportDialog::DataType VyCsvImportDialog::dataType(int column) const
{
    return column < cols() ? d->model.dataType(column) : Generic;
}

void VyCsvImportDialog::setDataType(int column, DataType type)
{
    d->model.setDataType(column, type);
    d->showColumnType();
}

QString VyCsvImportDialog::delimiter() const
{
    return d->hasOtherDelimiter() ? d->otherDelimiter->text() : selected(d->delimiter);
}

void VyCsvImportDialog::setDelimiter(const QString &delimiter)
{
    const int known = d->delimiter->findData(delimiter);
    // An unknown "::" goes to the line edit and chooses "Other:"; a known one empties the edit.
    // This can divide the text once by the old delimiter, which the call at the end makes up for.
    d->otherDelimiter->setText(known < 0 ? delimiter : QString());
    {
        const QSignalBlocker blocker(d->delimiter);
        d->delimiter->setCurrentIndex(known < 0 ? d->delimiter->count() - 1 : known);
    }
    d->delimiterChosen(); // also of the one that the list begins with
}

void VyCsvImportDialog::setTextQuote(const QString &quote)
{
    select(d->quote, quote);
}

QString VyCsvImportDialog::decimalSymbol() const
{
    return selected(d->decimalSymbol);
}

void VyCsvImportDialog::setDecimalSymbol(const QString &symbol)
{
    select(d->decimalSymbol, symbol);
}

QString VyCsvImportDialog::thousandsSeparator() const
{
    return selected(d->thousandsSeparator);
}

void VyCsvImportDialog::setThousandsSeparator(const QString &separator)
{
    select(d->thousandsSeparator, separator);
}
