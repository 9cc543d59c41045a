// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageLayoutDialog.h"

#include "CarryOut.h"
#include "PageLayoutCommand.h"

#include <Cell.h>
#include <DocBase.h>
#include <HeaderFooter.h>
#include <Limits.h>
#include <Map.h>
#include <PrintSettings.h>
#include <ReferenceText.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
struct Option {
    const char *name;
    const char *text;
    bool (PrintSettings::*isOn)() const;
    void (PrintSettings::*set)(bool);
};
const Option options[] = {
    {"gridCheckBox", I18N_NOOP("Grid"), &PrintSettings::printGrid, &PrintSettings::setPrintGrid},
    {"commentCheckBox", I18N_NOOP("Comment indicator"), &PrintSettings::printCommentIndicator, &PrintSettings::setPrintCommentIndicator},
    {"chartsCheckBox", I18N_NOOP("Charts"), &PrintSettings::printCharts, &PrintSettings::setPrintCharts},
    {"objectsCheckBox", I18N_NOOP("Objects"), &PrintSettings::printObjects, &PrintSettings::setPrintObjects},
    {"zeroValuesCheckBox", I18N_NOOP("Zero values"), &PrintSettings::printZeroValues, &PrintSettings::setPrintZeroValues},
    {"formulaCheckBox", I18N_NOOP("Formula indicator"), &PrintSettings::printFormulaIndicator, &PrintSettings::setPrintFormulaIndicator},
    {"drawingsCheckBox", I18N_NOOP("Drawings"), &PrintSettings::printGraphics, &PrintSettings::setPrintGraphics},
    {"headersCheckBox", I18N_NOOP("Headers"), &PrintSettings::printHeaders, &PrintSettings::setPrintHeaders},
};

struct Heading {
    const char *name;
    const char *text;
    QString (HeaderFooter::*get)() const;
};
const Heading headings[] = {
    {"headLeft", I18N_NOOP("Header, left:"), &HeaderFooter::headLeft},
    {"headMid", I18N_NOOP("Header, middle:"), &HeaderFooter::headMid},
    {"headRight", I18N_NOOP("Header, right:"), &HeaderFooter::headRight},
    {"footLeft", I18N_NOOP("Footer, left:"), &HeaderFooter::footLeft},
    {"footMid", I18N_NOOP("Footer, middle:"), &HeaderFooter::footMid},
    {"footRight", I18N_NOOP("Footer, right:"), &HeaderFooter::footRight},
};

constexpr int mostPagesOffered = 20;

QComboBox *editableBox(const char *name)
{
    auto *const box = new QComboBox;
    box->setObjectName(name);
    box->setEditable(true);
    box->setInsertPolicy(QComboBox::NoInsert);
    return box;
}

/// The first and last of lines that are repeated, by their names.
struct Repetition {
    QCheckBox *isOn;
    QComboBox *first;
    QComboBox *last;

    void fill(int lines, const std::function<QString(int)> &name, const QPair<int, int> &repeated) const
    {
        QStringList names;
        for (int line = 1; line <= lines; ++line)
            names.append(name(line));
        const auto [from, to] = repeated;
        for (const auto &[box, line] : {std::pair(first, from), std::pair(last, to)}) {
            box->addItems(names);
            box->setEditText(name(std::max(line, 1)));
            box->setEnabled(isOn->isChecked());
            QObject::connect(isOn, &QCheckBox::toggled, box, &QWidget::setEnabled);
        }
        isOn->setChecked(from > 0 && to > 0);
    }

    /// (0, 0) if nothing is repeated or one end can't be read.
    QPair<int, int> chosen(const std::function<int(const QString &)> &line) const
    {
        const int from = line(first->currentText());
        const int to = line(last->currentText());
        return isOn->isChecked() && from > 0 && to > 0 ? qMakePair(std::min(from, to), std::max(from, to)) : qMakePair(0, 0);
    }
};

int columnOf(const QString &text)
{
    const std::optional<CellLabel> label = CellLabel::parse(text.trimmed());
    return label && !label->row && label->isOnSheet() ? label->column : 0;
}

int rowOf(const QString &text)
{
    const int row = text.toInt();
    return row <= lastRow ? row : 0;
}
}

struct PageLayoutDialog::Private {
    Sheet *sheet;
    QHash<QString, QCheckBox *> options;
    QHash<QString, QLineEdit *> headings;
    QRadioButton *leftToRight;
    QRadioButton *topToBottom;
    QCheckBox *centerHorizontally;
    QCheckBox *centerVertically;
    Repetition columns;
    Repetition rows;
    QRadioButton *fixedZoom;
    QRadioButton *pageLimits;
    QComboBox *zoom;
    QString shownZoom;
    QComboBox *pagesAcross;
    QComboBox *pagesDown;
};

PageLayoutDialog::PageLayoutDialog(QWidget *parent, Sheet *sheet)
    : VyPageLayoutDialog(parent, sheet->printSettings()->pageLayout())
    , d(new Private)
{
    d->sheet = sheet;
    showPageSpread(false);
    if (sheet->doc())
        setUnit(sheet->doc()->unit());
    addPage(createSheetPage(), i18n("Sheet"));
    addPage(createHeadingPage(), i18n("Header and Footer"));
    currentPage()->widget()->setFocus();
    show(*sheet->printSettings());
}

PageLayoutDialog::~PageLayoutDialog() = default;

QWidget *PageLayoutDialog::createSheetPage()
{
    auto *const page = new QWidget(this);
    auto *const layout = new QGridLayout(page);

    auto *const printed = new QGroupBox(i18n("Print settings"));
    auto *const printedLayout = new QGridLayout(printed);
    for (int i = 0; i < int(std::size(options)); ++i) {
        auto *const box = new QCheckBox(i18n(options[i].text));
        box->setObjectName(options[i].name);
        printedLayout->addWidget(box, i / 4, i % 4);
        d->options.insert(options[i].name, box);
    }
    layout->addWidget(printed, 0, 0, 1, 2);

    auto *const order = new QGroupBox(i18n("Page order"));
    auto *const orderLayout = new QVBoxLayout(order);
    orderLayout->addWidget(d->leftToRight = new QRadioButton(i18n("From left to right, then down")));
    orderLayout->addWidget(d->topToBottom = new QRadioButton(i18n("From top to bottom, then across")));
    d->leftToRight->setObjectName("ltrButton");
    d->topToBottom->setObjectName("ttbButton");
    layout->addWidget(order, 1, 0);

    auto *const alignment = new QGroupBox(i18n("Table alignment on page"));
    auto *const alignmentLayout = new QVBoxLayout(alignment);
    alignmentLayout->addWidget(d->centerHorizontally = new QCheckBox(i18n("Center horizontally")));
    alignmentLayout->addWidget(d->centerVertically = new QCheckBox(i18n("Center vertically")));
    d->centerHorizontally->setObjectName("horizontalCheckBox");
    d->centerVertically->setObjectName("verticalCheckBox");
    layout->addWidget(alignment, 1, 1);

    auto *const repeated = new QGroupBox(i18n("Repetitions on each page"));
    auto *const repeatedLayout = new QGridLayout(repeated);
    d->columns = {new QCheckBox(i18n("Columns from")), editableBox("startColumnComboBox"), editableBox("endColumnComboBox")};
    d->rows = {new QCheckBox(i18n("Rows from")), editableBox("startRowComboBox"), editableBox("endRowComboBox")};
    d->columns.isOn->setObjectName("columnsCheckBox");
    d->rows.isOn->setObjectName("rowsCheckBox");
    int row = 0;
    for (const Repetition *lines : {&d->columns, &d->rows}) {
        repeatedLayout->addWidget(lines->isOn, row, 0);
        repeatedLayout->addWidget(lines->first, row, 1);
        repeatedLayout->addWidget(new QLabel(i18n("to")), row, 2);
        repeatedLayout->addWidget(lines->last, row++, 3);
    }
    layout->addWidget(repeated, 2, 0, 1, 2);

    auto *const scaling = new QGroupBox(i18n("Scaling"));
    auto *const scalingLayout = new QGridLayout(scaling);
    scalingLayout->addWidget(d->fixedZoom = new QRadioButton(i18n("Fixed zoom:")), 0, 0);
    scalingLayout->addWidget(d->zoom = editableBox("zoomComboBox"), 0, 2);
    scalingLayout->addWidget(d->pageLimits = new QRadioButton(i18n("Page limits:")), 1, 0);
    scalingLayout->addWidget(new QLabel(i18n("Horizontal")), 1, 1);
    scalingLayout->addWidget(d->pagesAcross = editableBox("horizontalComboBox"), 1, 2);
    scalingLayout->addWidget(new QLabel(i18n("Vertical")), 2, 1);
    scalingLayout->addWidget(d->pagesDown = editableBox("verticalComboBox"), 2, 2);
    d->fixedZoom->setObjectName("zoomButton");
    d->pageLimits->setObjectName("pageLimitsButton");
    layout->addWidget(scaling, 3, 0, 1, 2);
    layout->setRowStretch(4, 1);
    return page;
}

QWidget *PageLayoutDialog::createHeadingPage()
{
    auto *const page = new QWidget(this);
    auto *const layout = new QFormLayout(page);
    const HeaderFooter *const texts = d->sheet->headerFooter();
    for (const Heading &heading : headings) {
        auto *const edit = new QLineEdit(texts->localizeHeadFootLine((texts->*heading.get)()));
        edit->setObjectName(heading.name);
        layout->addRow(i18n(heading.text), edit);
        d->headings.insert(heading.name, edit);
    }
    const QString fields = texts->localizeHeadFootLine("<page> <pages> <sheet> <name> <file> <date> <time> <author> <email> <org>").replace(' ', "  ");
    auto *const help = new QLabel(i18n("These fields are filled in on paper:") + '\n' + fields);
    help->setTextFormat(Qt::PlainText);
    help->setWordWrap(true);
    layout->addRow(help);
    return page;
}

void PageLayoutDialog::show(const PrintSettings &settings)
{
    for (const Option &option : options)
        d->options[option.name]->setChecked((settings.*option.isOn)());
    (settings.pageOrder() == PrintSettings::LeftToRight ? d->leftToRight : d->topToBottom)->setChecked(true);
    d->centerHorizontally->setChecked(settings.centerHorizontally());
    d->centerVertically->setChecked(settings.centerVertically());

    const QRect used = d->sheet->printedArea(); // later lines can be typed
    d->columns.fill(used.right(), [](int column) { return Cell::columnName(column); }, settings.repeatedColumns());
    d->rows.fill(std::min(used.bottom(), 1000), [](int row) { return QString::number(row); }, settings.repeatedRows());

    for (int percent = 25; percent <= 500; percent += 25)
        d->zoom->addItem(i18n("%1%", percent));
    d->shownZoom = i18n("%1%", qRound(settings.zoom() * 100));
    d->zoom->setEditText(d->shownZoom);

    const QSize limits = settings.pageLimits();
    const bool isLimited = limits.width() > 0 || limits.height() > 0;
    for (const auto &[box, limit] : {std::pair(d->pagesAcross, limits.width()), std::pair(d->pagesDown, limits.height())}) {
        box->addItem(i18n("No Limit"));
        for (int pages = 1; pages <= mostPagesOffered; ++pages)
            box->addItem(QString::number(pages));
        box->setEditText(limit > 0 ? QString::number(limit) : i18n("No Limit"));
        box->setEnabled(isLimited);
        connect(d->pageLimits, &QRadioButton::toggled, box, &QWidget::setEnabled);
    }
    connect(d->fixedZoom, &QRadioButton::toggled, d->zoom, &QWidget::setEnabled);
    d->fixedZoom->setChecked(true);
    d->pageLimits->setChecked(isLimited);
}

PrintSettings PageLayoutDialog::chosenSettings(const Sheet *sheet) const
{
    PrintSettings settings = *sheet->printSettings();
    settings.setPageLayout(pageLayout());
    for (const Option &option : options)
        (settings.*option.set)(d->options[option.name]->isChecked());
    settings.setPageOrder(d->leftToRight->isChecked() ? PrintSettings::LeftToRight : PrintSettings::TopToBottom);
    settings.setCenterHorizontally(d->centerHorizontally->isChecked());
    settings.setCenterVertically(d->centerVertically->isChecked());
    if (sheet == d->sheet) {
        settings.setRepeatedColumns(d->columns.chosen(columnOf));
        settings.setRepeatedRows(d->rows.chosen(rowOf));
    }

    bool isNumber;
    const double percent = QString(d->zoom->currentText()).remove('%').trimmed().toDouble(&isNumber);
    if (d->zoom->currentText() != d->shownZoom && isNumber && percent > 0)
        settings.setZoom(percent / 100);
    if (d->zoom->currentText() != d->shownZoom || d->pageLimits->isChecked())
        settings.setMostPages(0);
    const auto pages = [](const QComboBox *box) { return std::max(0, box->currentText().toInt()); };
    settings.setPageLimits(d->pageLimits->isChecked() ? QSize(pages(d->pagesAcross), pages(d->pagesDown)) : QSize(-1, -1));
    return settings;
}

void PageLayoutDialog::accept()
{
    QStringList texts;
    bool hasNewTexts = false;
    HeaderFooter heading = *d->sheet->headerFooter();
    for (const Heading &entry : headings) {
        texts.append(heading.delocalizeHeadFootLine(d->headings[entry.name]->text()));
        hasNewTexts |= texts.last() != (heading.*entry.get)();
    }
    if (hasNewTexts)
        heading.setHeadFootLine(texts[0], texts[1], texts[2], texts[3], texts[4], texts[5]);

    auto command = std::make_unique<VyUndoCommand>(i18nc("(qtundo-format)", "Set Page Layout"));
    const QList<Sheet *> sheets = applyToDocument() ? d->sheet->map()->sheetList() : QList<Sheet *>{d->sheet};
    for (Sheet *sheet : sheets) {
        auto *const change = new PageLayoutCommand(sheet, chosenSettings(sheet), command.get());
        if (hasNewTexts)
            change->setHeaderFooter(heading);
    }
    carryOut(std::move(command), d->sheet->map());
    VyPageLayoutDialog::accept();
}
}
