// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellFormatPageFloat.h"

#include <CalculationSettings.h>
#include <Currency.h>
#include <CurrencyTable.h>
#include <FormatSections.h>
#include <Localization.h>
#include <Map.h>
#include <ValueFormatter.h>

#include <KLocalizedString>

#include <QButtonGroup>
#include <QComboBox>
#include <QDateTime>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QRadioButton>
#include <QSpinBox>

#include <algorithm>
#include <utility>

using namespace Orvanta::Abacon;

namespace
{
/// How positive and negative numbers are told apart.
struct SignChoice {
    const char *positive;
    const char *negative;
    FloatFormat format;
    Style::FloatColor color;
};
// The position in this table is the index in the combo box: buildDetails() adds the samples in
// this order, fill() selects by position and writeTo() reads the row back. In the third row both
// numbers look alike, so color alone marks the negative one.
const SignChoice signChoices[] = {
    {"123.456", "-123.456", FloatFormat::NegativeSigned, Style::AllBlack},
    {"123.456", "-123.456", FloatFormat::NegativeSigned, Style::NegativeRed},
    {"123.456", "123.456", FloatFormat::NeverSigned, Style::NegativeRed},
    {"+123.456", "-123.456", FloatFormat::AlwaysSigned, Style::AllBlack},
    {"+123.456", "-123.456", FloatFormat::AlwaysSigned, Style::NegativeRed},
};

// Draws both numbers side by side in two columns of equal width. The width comes from the longest
// sample, "+123.456", plus 10 pixels, so each choice gives a pixmap of the same size and the
// columns line up in the open list.
QPixmap samplePixmap(const SignChoice &choice, const QString &decimalSymbol, const QWidget &widget)
{
    const auto sample = [&](const char *number) { return QString(number).replace('.', decimalSymbol); };
    const QFontMetrics metrics = widget.fontMetrics();
    const int half = metrics.horizontalAdvance("+123.456") + 10;
    QPixmap pixmap(2 * half, metrics.height());
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setFont(widget.font());
    const QColor text = widget.palette().color(QPalette::Text);
    painter.setPen(text);
    painter.drawText(2, metrics.ascent(), sample(choice.positive));
    painter.setPen(choice.color == Style::NegativeRed ? QColor(Qt::red) : text);
    painter.drawText(half, metrics.ascent(), sample(choice.negative));
    return pixmap;
}

constexpr int systemFormats = 2; // of dates, before those with a fixed pattern

/// Their texts and indices: those with a symbol first, then all by country.
QVector<std::pair<QString, int>> currencies()
{
    QVector<std::pair<QString, int>> entries;
    bool ok = true;
    // The end of the table is found by asking: chooseString() reports through ok whether the index
    // exists, and the first failure ends the loop without adding an entry.
    for (int index = unknownCurrency + 1; ok; ++index) {
        const QString text = Currency::chooseString(index, ok);
        if (ok)
            entries.append({text, index});
    }
    // Entries before this one keep the order of their indices. If the code isn't found, the
    // iterator is the end and the sort below has nothing to do.
    const auto firstByCountry = std::find_if(entries.begin(), entries.end(), [](const auto &entry) { return entry.second == firstCurrencyCode; });
    // Dropping the last character requires that no text here is empty. Entries that compare equal
    // stay in the order of their indices.
    std::stable_sort(firstByCountry, entries.end(), [](const auto &a, const auto &b) {
        return a.first.chopped(1).localeAwareCompare(b.first.chopped(1)) < 0; // "(Turkish Lira" before "(Turkish Lira (old)"
    });
    return entries;
}
}

// Kinds with a single type are settled by the switch, those with a range of types by the tests at
// the end. DateTime is caught before isDate() and isTime() are asked, so it can't end up as Date
// or Time. What nothing recognizes becomes Generic.
CellFormatPageFloat::Kind CellFormatPageFloat::kindOf(Format::Type type)
{
    switch (type) {
    case Format::Number: return Number;
    case Format::Percentage: return Percent;
    case Format::Money: return Money;
    case Format::Scientific: return Scientific;
    case Format::DateTime: return DateTime;
    case Format::Text: return Text;
    case Format::Custom: return Custom;
    default: break;
    }
    return Format::isFraction(type) ? Fraction : (Format::isDate(type) ? Date : (Format::isTime(type) ? Time : Generic));
}

// The order matters. fill() needs the controls, and showKind() needs the button that fill()
// checks. The signals are connected last, because setting the precision would otherwise mark it as
// touched before the user has done anything.
CellFormatPageFloat::CellFormatPageFloat(CellFormatDialog *dialog)
    : FormatPage(dialog)
{
    auto *const layout = new QVBoxLayout(this);
    layout->addWidget(buildKinds(), 1);
    layout->addWidget(buildDetails());
    fill();
    showKind();
    setFocusProxy(m_kinds->checkedButton());
    connectControls();
}

QWidget *CellFormatPageFloat::buildKinds()
{
    const struct {
        const char *name;
        QString text;
        QString help;
    } kinds[] = {
        {"genericButton", i18n("Generic"), i18n("This is the default format: the kind of the data is detected. Numbers, dates and times are aligned to the right, all else to the left.")},
        {"numberButton", i18n("Number"), i18n("Numbers are written in the notation of the document's locale, and aligned to the right.")},
        {"percentButton", i18n("Percent"), i18n("The value is multiplied by 100 and shown with a percent sign.")},
        {"moneyButton", i18n("Money"), i18n("Amounts of money in the notation of the document's locale, with the symbol of the currency.")},
        {"scientificButton", i18n("Scientific"), i18n("Numbers in scientific notation: 0.0012 is shown as 1.2E-03.")},
        {"fractionButton", i18n("Fraction"), i18n("Numbers as fractions. Choose the kind of fraction in the list.")},
        {"dateButton", i18n("Date"), i18n("Dates are entered in the formats of the document's locale. Choose in the list how they are shown.")},
        {"timeButton", i18n("Time"), i18n("Times are entered in the formats of the document's locale. Choose in the list how they are shown.")},
        {"dateTimeButton", i18n("Date and Time"), i18n("A date together with a time.")},
        {"textButton", i18n("Text"), i18n("Numbers are treated as text and aligned to the left; calculations don't use them.")},
        {"customButton", i18n("Custom"), i18n("The custom format does not work yet. To be enabled in the next release.")},
    };

    auto *const group = new QGroupBox(i18n("Format"));
    auto *const grid = new QGridLayout(group);
    m_kinds = new QButtonGroup(this);
    // The ids must equal the values of Kind, so the table above has to keep the order of that
    // enumeration. The id is incremented before the button is placed, which puts each button one
    // row below its id: Generic has id 0 and row 1, Custom has id 10 and row 11.
    int id = 0;
    for (const auto &kind : kinds) {
        auto *const button = new QRadioButton(kind.text);
        button->setObjectName(kind.name);
        button->setWhatsThis(kind.help);
        m_kinds->addButton(button, id++);
        grid->addWidget(button, id, 0);
    }
    // This stops clicks, but fill() can still check the button when the cell already has a custom
    // format.
    m_kinds->button(Custom)->setEnabled(false);

    m_customFormat = new QLineEdit;
    m_customFormat->setObjectName("customEdit");
    m_customFormat->setReadOnly(true);
    m_list = new QListWidget;
    m_list->setObjectName("formatList");
    m_list->setWhatsThis(i18n("Choose here how fractions, dates and times are written."));
    auto *const preview = new QGroupBox(i18n("Preview"));
    m_preview = new QLabel;
    m_preview->setObjectName("previewLabel");
    m_preview->setTextFormat(Qt::PlainText);
    m_preview->setAlignment(Qt::AlignCenter);
    (new QVBoxLayout(preview))->addWidget(m_preview);
    grid->addWidget(m_customFormat, 0, 1);
    // The spans follow the rows of the buttons. The list covers rows 1 to 8, beside Generic to
    // Time; the preview starts at row 9 and covers Date and Time, Text and Custom. A new kind
    // shifts these numbers.
    grid->addWidget(m_list, 1, 1, Time + 1, 1);
    grid->addWidget(preview, DateTime + 1, 1, 3, 1);
    grid->setColumnStretch(1, 1);
    return group;
}

QWidget *CellFormatPageFloat::buildDetails()
{
    auto *const group = new QGroupBox;
    auto *const grid = new QGridLayout(group);
    // Puts a label and its control in neighboring columns. The label is returned because the one
    // for the currency has to be hidden together with its box.
    const auto add = [&](const QString &text, QWidget *control, const char *name, int row, int column) {
        auto *const label = new QLabel(text);
        label->setBuddy(control);
        control->setObjectName(name);
        grid->addWidget(label, row, column);
        grid->addWidget(control, row, column + 1);
        return label;
    };
    add(i18n("Prefix:"), m_prefix = new QLineEdit, "prefixEdit", 0, 0);
    m_prefix->setWhatsThis(i18n("This text stands before the value of each cell."));
    add(i18n("Precision:"), m_precision = new QSpinBox, "precisionInput", 1, 0);
    // The minimum, -1, is the value shown as "variable"; it stands for no fixed number of digits.
    m_precision->setRange(-1, 10);
    m_precision->setSpecialValueText(i18n("variable"));
    m_precision->setWhatsThis(i18n("How many digits are shown behind the decimal symbol."));
    add(i18n("Postfix:"), m_postfix = new QLineEdit, "postfixEdit", 2, 0);
    m_postfix->setWhatsThis(i18n("This text stands behind the value of each cell."));

    add(i18n("Format:"), m_sign = new QComboBox, "signCombo", 0, 2);
    m_sign->setWhatsThis(i18n("Choose whether signs are shown, and whether negative numbers are red."));
    for (const SignChoice &choice : signChoices) {
        const QPixmap sample = samplePixmap(choice, dialog().map()->calculationSettings()->locale()->decimalSymbol(), *this);
        // Without this the box would shrink the samples to its default icon size. Repeating it is
        // harmless, since all samples are equally large.
        m_sign->setIconSize(sample.size());
        m_sign->addItem(sample, QString());
    }
    m_currencyLabel = add(i18n("Currency:"), m_currency = new QComboBox, "currencyCombo", 1, 2);
    // The number stored with each entry identifies the currency, not its row, because the rows are
    // sorted by text. fill() searches for this number and currency() reads it.
    m_currency->addItem(i18n("Automatic"), 0);
    for (const auto &[text, index] : currencies())
        m_currency->addItem(text, index);
    // Keeps long names of currencies from widening the whole page.
    m_currency->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    m_currency->setMinimumContentsLength(20);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    return group;
}

// Shows the present format. A prefix, postfix, sign format or currency that is mixed is left blank
// or without a current entry, while the kind and the precision come from look() even then. Nothing
// is written back from here, as writeTo() asks for touched keys.
void CellFormatPageFloat::fill()
{
    m_kinds->button(kindOf(look().formatType()))->setChecked(true);
    m_customFormat->setText(look().customFormat());
    m_prefix->setText(dialog().isMixed(Style::Prefix) ? QString() : look().prefix());
    m_postfix->setText(dialog().isMixed(Style::Postfix) ? QString() : look().postfix());
    m_precision->setValue(look().precision());

    m_sign->setCurrentIndex(-1);
    // One entry stands for two keys, so both must be uniform. AlwaysSigned with NegativeRed
    // selects index 4; a pair that isn't in the table falls back to index 0.
    if (!dialog().isMixed(Style::FloatFormatKey) && !dialog().isMixed(Style::FloatColorKey)) {
        const auto choice = std::find_if(std::begin(signChoices), std::end(signChoices), [this](const SignChoice &c) {
            return c.format == look().floatFormat() && c.color == look().floatColor();
        });
        m_sign->setCurrentIndex(choice == std::end(signChoices) ? 0 : int(choice - signChoices));
    }

    // A currency that isn't in the list gives -1 as well, so the box then has no current entry.
    m_currency->setCurrentIndex(dialog().isMixed(Style::CurrencyKey) ? -1 : m_currency->findData(look().currency().index()));
}

void CellFormatPageFloat::connectControls()
{
    // Makes a slot that marks the given keys as touched and then renews the preview. The keys are
    // copied into a QList because the array behind an initializer_list is gone by the time a
    // signal arrives.
    const auto onChange = [this](std::initializer_list<Style::Key> keys) {
        return [this, keys = QList<Style::Key>(keys)] {
            for (Style::Key key : keys)
                touch(key);
            showPreview();
        };
    };
    connect(m_kinds, &QButtonGroup::idClicked, this, &CellFormatPageFloat::chooseKind);
    // Both signals are needed: the first also reports moves by keyboard, the second a click on the
    // row that is already selected. Such a click changes no selection, but still counts as a
    // choice.
    connect(m_list, &QListWidget::itemSelectionChanged, this, onChange({Style::FormatTypeKey}));
    connect(m_list, &QListWidget::itemClicked, this, onChange({Style::FormatTypeKey}));
    // textEdited is not emitted by setText(), so text set by the program doesn't count as a change
    // by the user.
    connect(m_prefix, &QLineEdit::textEdited, this, onChange({Style::Prefix}));
    connect(m_postfix, &QLineEdit::textEdited, this, onChange({Style::Postfix}));
    connect(m_precision, QOverload<int>::of(&QSpinBox::valueChanged), this, onChange({Style::Precision}));
    touchBy(m_precision, Style::Precision);
    // One key is enough for both settings of an entry, since writeTo() sets the color along with
    // the sign format.
    connect(m_sign, QOverload<int>::of(&QComboBox::activated), this, onChange({Style::FloatFormatKey}));
    connect(m_currency, QOverload<int>::of(&QComboBox::activated), this, onChange({Style::CurrencyKey}));
}

CellFormatPageFloat::Kind CellFormatPageFloat::kind() const
{
    return Kind(m_kinds->checkedId());
}

// Entering or leaving Money also touches the thousands separator, which writeTo() then turns on
// for Money and off for any other kind. From Number to Percent it stays as it was. Precision is
// touched explicitly because setValue(2) emits nothing when the box already shows 2.
void CellFormatPageFloat::chooseKind()
{
    touch(Style::FormatTypeKey);
    if (kind() == Money || look().formatType() == Format::Money)
        touch(Style::ThousandsSeparator);
    if (kind() == Money) {
        touch(Style::CurrencyKey);
        touch(Style::Precision);
        m_precision->setValue(2);
    }
    showKind();
}

void CellFormatPageFloat::showKind()
{
    // Kinds written by a pattern have no use for these fields. Disabling them has an effect beyond
    // the looks: writeTo() skips a disabled prefix, postfix or precision even if it was touched
    // before.
    const bool hasPattern = kind() == Date || kind() == Time || kind() == DateTime || kind() == Custom;
    m_precision->setDisabled(hasPattern || kind() == Fraction);
    m_prefix->setDisabled(hasPattern);
    m_postfix->setDisabled(hasPattern);
    m_sign->setDisabled(hasPattern);
    m_currencyLabel->setVisible(kind() == Money);
    m_currency->setVisible(kind() == Money);
    m_customFormat->setVisible(kind() == Custom);

    // Refilling the list changes its selection, which would otherwise mark the format as touched
    // although the user chose no row. The blocker lasts to the end of the method, so the preview
    // is renewed by a direct call.
    const QSignalBlocker blocker(m_list);
    fillList();
    m_list->setEnabled(m_list->count() > 0);
    if (kind() == kindOf(look().formatType())) {
        const int type = look().formatType();
        // The inverse of formatType(): finds the row for the present type. Date1 + 2 becomes 2 + 2
        // = row 4, and formatType() turns row 4 back into Date1 + 4 - 2. Short dates, and kinds
        // whose types have no rows of their own, get row 0.
        const int row = kind() == Fraction               ? type - Format::Fraction2
            : kind() == Time                             ? type - Format::Time
            : kind() == Date && type >= Format::Date1    ? type - Format::Date1 + systemFormats
            : kind() == Date && type == Format::LongDate ? 1
                                                         : 0;
        m_list->setCurrentRow(row);
    } else {
        m_list->setCurrentRow(0);
    }
    showPreview();
}

// The order of the rows is a contract with formatType() and showKind(), which convert between row
// and type by adding and subtracting. Kinds without a branch here leave the list empty, and
// showKind() then disables it.
void CellFormatPageFloat::fillList()
{
    m_list->clear();
    const ValueFormatter *const formatter = dialog().map()->formatter();
    const QDateTime now = QDateTime::currentDateTime();
    const auto system = [](const QString &text) { return i18n("System: ") + text; };

    if (kind() == Fraction) {
        // Row r stands for Fraction2 + r, so "Tenths" in row 4 is Fraction2 + 4. The texts must
        // follow the order of the types.
        m_list->addItems({i18n("Halves 1/2"), i18n("Quarters 1/4"), i18n("Eighths 1/8"), i18n("Sixteenths 1/16"), i18n("Tenths 1/10"),
                          i18n("Hundredths 1/100"), i18n("One digit 5/9"), i18n("Two digits 15/22"), i18n("Three digits 153/652")});
    } else if (kind() == Date) {
        for (Format::Type type : {Format::ShortDate, Format::LongDate})
            m_list->addItem(system(formatter->dateFormat(now.date(), type)));
        // These start at row 2, behind the system formats. With 18 as the day, the order of day
        // and month can be told from the sample.
        for (int type = Format::Date1; type <= Format::Date35; ++type)
            m_list->addItem(formatter->dateFormat(QDate(2000, 2, 18), Format::Type(type)));
    } else if (kind() == Time) {
        for (Format::Type type : {Format::Time, Format::Time1})
            m_list->addItem(system(formatter->timeFormat(now, type)));
        const QDateTime sample(QDate(1900, 1, 1), QTime(10, 35, 25));
        // Types that aren't in this table get an empty string from value(), so nothing is appended
        // to them.
        const QHash<int, QString> patterns{{Format::Time7, " (=[mm]:ss)"}, {Format::Time8, " (=[hh]:mm:ss)"}, {Format::Time9, " (=[hh]:mm)"}};
        for (int type = Format::Time2; type <= Format::Time9; ++type)
            m_list->addItem(formatter->timeFormat(sample, Format::Type(type)) + patterns.value(type));
    } else if (kind() == DateTime) {
        m_list->addItem(system(formatter->dateTimeFormat(now, Format::DateTime)));
    }
}

Format::Type CellFormatPageFloat::formatType() const
{
    // The current row is -1 when the list is empty; it counts as the first row.
    const int row = std::max(0, m_list->currentRow());
    switch (kind()) {
    case Number: return Format::Number;
    case Percent: return Format::Percentage;
    case Money: return Format::Money;
    case Scientific: return Format::Scientific;
    case Fraction: return Format::Type(Format::Fraction2 + row);
    // Row 0 is ShortDate and row 1 the type after it, which has to be LongDate. From row 2 on, the
    // count starts again at Date1.
    case Date: return Format::Type(row < systemFormats ? Format::ShortDate + row : Format::Date1 + row - systemFormats);
    case Time: return Format::Type(Format::Time + row);
    case DateTime: return Format::DateTime;
    case Text: return Format::Text;
    case Custom: return Format::Custom;
    default: return Format::Generic;
    }
}

// Without a current entry the data is invalid and converts to 0, the same number as for
// "Automatic".
Currency CellFormatPageFloat::currency() const
{
    return Currency(m_currency->currentData().toInt());
}

// Applies the touched settings to a copy of the present style through writeTo(), so the preview
// follows the same rules as the result.
void CellFormatPageFloat::showPreview()
{
    Style sample = look();
    writeTo(sample);
    Value value = dialog().value();
    const bool isMoney = sample.formatType() == Format::Money;
    if (!isMoney && look().formatType() == Format::Money && Value::isMoney(value.format())) // the format has made it money
        value.setFormat(Value::Format::Number);
    const ValueFormatter &formatter = *dialog().map()->formatter();
    const QString sections = sample.formatSections();
    // Format sections take precedence: if the style has them, they alone shape the text, and
    // precision, sign format, prefix and postfix aren't passed on. Otherwise a currency symbol is
    // handed over for money and an empty one for all else.
    const QString text = !sections.isEmpty()
        ? FormatSections(sections).text(value, formatter)
        : formatter
              .formatText(value, sample.formatType(), sample.precision(), sample.floatFormat(), sample.prefix(), sample.postfix(),
                          isMoney ? sample.currency().symbol() : QString(), sample.customFormat(), sample.thousandsSep())
              .asString();
    m_preview->setText(text.left(50));
    // Starting from the palette of the page drops the red of an earlier preview. Red needs a
    // negative number and an enabled sign box, so it is never used for dates and times.
    QPalette palette = this->palette();
    if (sample.floatColor() == Style::NegativeRed && m_sign->isEnabled() && value.isNumber() && value.asFloat() < 0)
        palette.setColor(QPalette::WindowText, Qt::red);
    m_preview->setPalette(palette);
}

// Writes just the touched keys and leaves everything else in the style alone, so mixed settings
// survive unless the user has changed them.
void CellFormatPageFloat::writeTo(Style &changes) const
{
    if (isTouched(Style::FormatTypeKey)) {
        changes.setFormatType(formatType());
        changes.setCustomFormat(QString()); // it would come before the type
    }
    if (isTouched(Style::ThousandsSeparator))
        changes.setThousandsSep(kind() == Money);
    // The key stays touched after a change from Money to another kind, hence the second test.
    if (isTouched(Style::CurrencyKey) && kind() == Money)
        changes.setCurrency(currency());
    // The index is -1 while the cells are mixed and nothing has been chosen; it must not reach the
    // table.
    if (isTouched(Style::FloatFormatKey) && m_sign->currentIndex() >= 0) {
        const SignChoice &choice = signChoices[m_sign->currentIndex()];
        changes.setFloatFormat(choice.format);
        changes.setFloatColor(choice.color);
    }
    // Behind what may leave nothing of a format that has words
    if (isTouched(Style::Prefix) && m_prefix->isEnabled())
        changes.setPrefix(m_prefix->text());
    if (isTouched(Style::Postfix) && m_postfix->isEnabled())
        changes.setPostfix(m_postfix->text());
    if (isTouched(Style::Precision) && m_precision->isEnabled())
        changes.setPrecision(m_precision->value());
}
