// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CSVDialog.h"

#include "CarryOut.h"
#include "CSVDataCommand.h"
#include "Dialog.h"
#include "Selection.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Damages.h>
#include <Global.h>
#include <Map.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <ShownCells.h>
#include <ValueStorage.h>

#include <LargePages.h>
#include <VyAsk.h>

#include <KLocalizedString>

#include <QClipboard>
#include <QFile>
#include <QGuiApplication>
#include <QMimeData>
#include <QRegularExpression>
#include <QTimer>

using namespace Orvanta::Abacon;

CSVDialog::CSVDialog(QWidget *parent, Selection *selection, Mode mode)
    : VyCsvImportDialog(parent)
    , m_selection(selection)
    , m_mode(mode)
    , m_target(Region::normalized(selection->marked().lastRange()))
{
    switch (mode) {
    case FromClipboard: {
        setWindowTitle(i18n("Inserting From Clipboard"));
        const QMimeData *const data = QGuiApplication::clipboard()->mimeData();
        const bool isEmpty = !data || data->formats().isEmpty();
        if (isEmpty || !data->hasText()) {
            VyAsk::ask({VyAsk::Information, isEmpty ? i18n("There is no data in the clipboard.") : i18n("There is no usable data in the clipboard.")});
            m_canceled = true;
        }
        break;
    }
    case FromTextFile: {
        setWindowTitle(i18n("Inserting Text File"));
        VyAsk::Question question{VyAsk::OpenFile, QString()};
        question.parent = this;
        question.mimeTypes = QStringList{"text/csv", "text/tab-separated-values", "text/plain"};
        const VyAsk::Answer answer = VyAsk::ask(question);
        m_fileName = answer.button == VyAsk::Ok ? answer.text : QString();
        if (m_fileName.isEmpty())
            cancel();
        break;
    }
    case TextToColumns:
        setWindowTitle(i18n("Text to Columns"));
        m_target.setWidth(1);
        setTextQuote(QString()); // one cell is one line, whatever it holds
        setDataWidgetEnabled(false);
        break;
    }
    if (!m_canceled)
        QTimer::singleShot(0, this, &CSVDialog::init);
}

void CSVDialog::cancel()
{
    enableButtonOk(false);
    m_canceled = true;
}

void CSVDialog::init()
{
    if (m_canceled)
        return;
    switch (m_mode) {
    case FromClipboard: showText(QGuiApplication::clipboard()->text().toUtf8(), QString()); break; // sentences have commas, too
    case FromTextFile: showText(fileContent(), ","); break;
    case TextToColumns: showText(columnContent(), holdsTexts() ? "," : QString()); break; // a comma in a number parts nothing
    }
}

/// Whether each line holds the delimiter; the comma in "12,50" is none.
static bool isInAll(const QByteArray &lines, char delimiter)
{
    const auto isDigit = [&](int place) { return place >= 0 && place < lines.size() && lines.at(place) >= '0' && lines.at(place) <= '9'; };
    for (int begin = 0, end = 0; end >= 0; begin = end + 1) {
        end = lines.indexOf('\n', begin);
        int place = lines.indexOf(delimiter, begin);
        while (delimiter == ',' && place >= 0 && (end < 0 || place < end) && isDigit(place - 1) && isDigit(place + 1))
            place = lines.indexOf(delimiter, place + 1);
        if (place < 0 || (end >= 0 && place > end))
            return false;
    }
    return true;
}

/// The character that all lines have, or the usual one.
QString CSVDialog::likelyDelimiter(const QByteArray &text, const QString &usual) const
{
    const QByteArray lines = text.trimmed();
    if (m_mode == FromClipboard ? text.contains('\t') : isInAll(lines, '\t')) // a copied table may have a title above it
        return "\t";
    const bool hasSemicolons = isInAll(lines, ';');
    if (m_mode == FromTextFile && hasSemicolons != isInAll(lines, ',')) // files come from other countries, too
        return hasSemicolons ? ";" : ",";
    return decimalSymbol() == "," && (hasSemicolons || !usual.isEmpty()) ? ";" : usual;
}

void CSVDialog::showText(const QByteArray &text, const QString &usual)
{
    setDelimiter(likelyDelimiter(text, usual));
    setData(text);
}

QByteArray CSVDialog::fileContent()
{
    QFile file(m_fileName);
    if (file.open(QIODevice::ReadOnly))
        return file.readAll();
    VyAsk::tell(VyAsk::Sorry, i18n("Cannot open input file."), this);
    cancel();
    return QByteArray();
}

/// Whether any cell of the first column does.
bool CSVDialog::holdsTexts() const
{
    const ValueStorage texts = m_selection->activeSheet()->valueStorage()->subStorage(Region(m_target, m_selection->activeSheet()));
    for (int i = 0; i < texts.count(); ++i) {
        if (texts.data(i).isString())
            return true;
    }
    return false;
}

/// A line for each cell of the first column that no filter hides, down to the last one that holds something.
QByteArray CSVDialog::columnContent() const
{
    const Sheet *const sheet = m_selection->activeSheet();
    const Cell last = sheet->cellStorage()->lastInColumn(m_target.left());
    static const QRegularExpression lineBreak("\\r\\n?|\\n");
    QByteArray lines;
    for (int row = m_target.top(), end = 0; row <= m_target.bottom() && !last.isNull() && row <= last.row(); ++row) {
        if (sheet->rowFormats()->isFiltered(row, &end)) {
            row = end;
            continue;
        }
        const Cell cell(sheet, m_target.left(), row);
        QString text = cell.isEmpty() ? QString() : cell.displayText();
        lines += text.replace(lineBreak, " ").toUtf8() + '\n';
    }
    return lines;
}

/// Numbers and formulas in which nothing parts two fields stay: what they show may be less than what they hold.
std::vector<bool> CSVDialog::undividedLines(int lines) const
{
    Sheet *const sheet = m_selection->activeSheet();
    const ShownCells places(m_target, sheet);
    std::vector<bool> undivided;
    for (int line = 0; line < lines; ++line) {
        const Cell cell(sheet, places.cellAt(QPoint(1, line + 1)));
        const bool isText = !cell.isFormula() && cell.value().isString();
        undivided.push_back(!cell.isEmpty() && !isText && text(line, 1).isEmpty());
    }
    return undivided;
}

/// Beside the column that is divided, others may hold something.
bool CSVDialog::mayReplace(const Region &cells)
{
    Sheet *const sheet = cells.firstSheet();
    QVector<Region> others;
    for (const QRect &range : cells.rects()) {
        if (range.right() > m_target.left())
            others.append(Region(QRect(QPoint(std::max(range.left(), m_target.left() + 1), range.top()), range.bottomRight()), sheet));
    }
    if (sheet->areaIsEmpty(Region::united(others)))
        return true;
    VyAsk::Question question{VyAsk::ContinueCancel, i18n("The cells beside the column are not empty. Do you want to replace what they hold?")};
    question.parent = this;
    question.okText = i18n("Replace");
    return VyAsk::ask(question).button == VyAsk::Continue;
}

void CSVDialog::accept()
{
    if (rows() == 0 || cols() == 0)
        return;
    // A range tells how much is wanted, a single cell or line only where it begins.
    Sheet *const sheet = m_selection->activeSheet();
    const auto fitting = [](int available, int selected, int untilEdge) { return std::min({available, selected > 1 ? selected : available, untilEdge}); };
    const QSize selected = ShownCells(m_target, sheet).size();
    const QSize untilEdge = ShownCells(QRect(m_target.topLeft(), wholeSheet().bottomRight()), sheet).size();
    const int columns = fitting(cols(), selected.width(), untilEdge.width());
    const int lines = fitting(rows(), selected.height(), untilEdge.height());
    const Region cells = ShownCells::filling(QRect(m_target.topLeft(), QSize(columns, lines)), sheet).region();
    if (m_mode == TextToColumns && !mayReplace(cells))
        return;

    QList<DataType> types;
    for (int column = 0; column < columns; ++column)
        types.append(dataType(column));

    const QString texts[] = {i18nc("(qtundo-format)", "Inserting From Clipboard"), i18nc("(qtundo-format)", "Inserting Text File"),
                             i18nc("(qtundo-format)", "Text to Columns")};
    auto command = std::make_unique<CSVDataCommand>();
    command->setText(texts[m_mode]);
    command->setSheet(sheet);
    if (m_mode == TextToColumns && dataType(0) == Generic)
        command->setKeptLines(undividedLines(lines));
    returnFreeMemory(); // what reading the text has needed; its fields are read by other threads, with heaps of their own
    const int furtherLines = rows() - lines, furtherColumns = cols() - columns;
    command->setFields(lines, takeFields());
    command->setColumnDataTypes(types);
    command->setDecimalSymbol(decimalSymbol());
    command->setThousandsSeparator(thousandsSeparator());
    command->append(cells);
    carryOut(std::move(command), sheet->map());
    returnFreeMemory(); // the other threads' heaps are full of gaps
    m_selection->emitModified();

    QStringList leftOut;
    if (furtherLines > 0)
        leftOut.append(i18np("%1 line", "%1 lines", furtherLines));
    if (furtherColumns > 0)
        leftOut.append(i18np("%1 column", "%1 columns", furtherColumns));
    if (!leftOut.isEmpty())
        VyAsk::ask({VyAsk::Notice, i18n("The selected cells are too few: %1 of the text were left out.", leftOut.join(i18nc("between two amounts", " and ")))});
    VyCsvImportDialog::accept();
}
