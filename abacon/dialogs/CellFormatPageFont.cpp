// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellFormatPageFont.h"

#include <KColorButton>
#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QFontDatabase>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>

using namespace Orvanta::Abacon;

namespace
{
/// The entries of the lists for style and weight.
enum Choice {
    // The values are the rows of the two boxes, so they must keep the order in which build() adds
    // the entries.
    Varying,
    Off,
    On,
};

// A mixed setting wins over the value: mixed and on gives Varying, row 0, while uniform and on
// gives On, row 2.
int choiceFor(bool isMixed, bool isOn)
{
    return isMixed ? Varying : (isOn ? On : Off);
}
}

// The signals are connected after filling, so that the initial values don't count as changes. For
// the same reason the first sample has to be drawn by a direct call.
CellFormatPageFont::CellFormatPageFont(CellFormatDialog *dialog)
    : FormatPage(dialog)
{
    build();
    fill();
    connectControls();
    showSample();
}

void CellFormatPageFont::build()
{
    setObjectName("FontWidget");
    m_family = new QListWidget;
    m_family->setObjectName("family_combo");
    m_family->addItems(QFontDatabase().families());
    m_family->setWhatsThis(i18n("This box lists all your available font families. Click on one family to set it in the current cell."));

    auto *const grid = new QGridLayout;
    const auto addRow = [&](const QString &text, QWidget *control, const char *name) {
        auto *const label = new QLabel(text);
        label->setBuddy(control);
        control->setObjectName(name);
        // Adding the label makes the grid one row longer, so the control goes to rowCount() - 1,
        // which is the row of its label.
        grid->addWidget(label, grid->rowCount(), 0);
        grid->addWidget(control, grid->rowCount() - 1, 1);
    };
    const auto choices = [](const QString &off, const QString &on) {
        auto *const combo = new QComboBox;
        combo->addItems({i18n("Varying (No Change)"), off, on});
        return combo;
    };
    addRow(i18n("Style:"), m_style = choices(i18n("Roman"), i18n("Italic")), "style_combo");
    m_style->setWhatsThis(i18n("Choose upright or italic letters. \"Varying (No Change)\" keeps the style of each cell."));
    addRow(i18n("Size:"), m_size = new QComboBox, "size_combo");
    m_size->setEditable(true);
    // A size typed by hand is used but not added to the list.
    m_size->setInsertPolicy(QComboBox::NoInsert);
    // The empty entry comes first and means no change. It also makes the index equal to the size:
    // 12 is at index 12.
    m_size->addItem(QString());
    for (int size = 1; size < 100; ++size)
        m_size->addItem(QString::number(size));
    addRow(i18n("Weight:"), m_weight = choices(i18n("Normal"), i18n("Bold")), "weight_combo");
    m_weight->setWhatsThis(i18n("Choose the weight of the letters. \"Varying (No Change)\" keeps the weight of each cell."));
    addRow(i18n("Color:"), m_color = new KColorButton, "textColorButton");
    m_color->setWhatsThis(i18n("Click here to choose the color of the text."));

    m_underline = new QCheckBox(i18n("Underline"));
    m_underline->setObjectName("underline");
    m_underline->setWhatsThis(i18n("If this is checked, the current cell text will be underlined."));
    m_strike = new QCheckBox(i18n("Strike out"));
    m_strike->setObjectName("strike");
    m_strike->setWhatsThis(i18n("This will strike out the current cell text if this is checked."));
    grid->addWidget(m_underline, grid->rowCount(), 0, 1, 2);
    grid->addWidget(m_strike, grid->rowCount(), 0, 1, 2);
    // An empty row at the end takes the spare height and keeps the controls together at the top.
    grid->setRowStretch(grid->rowCount(), 1);

    auto *const preview = new QGroupBox(i18n("Preview"));
    m_sample = new QLineEdit(i18n("Dolor Ipse"));
    m_sample->setObjectName("example_label");
    m_sample->setAlignment(Qt::AlignCenter);
    m_sample->setWhatsThis(i18n("You can see a preview of the font you are choosing for the current cell."));
    (new QVBoxLayout(preview))->addWidget(m_sample);

    auto *const layout = new QGridLayout(this);
    layout->addWidget(m_family, 0, 0);
    layout->addLayout(grid, 0, 1);
    layout->addWidget(preview, 1, 0, 1, 2);
    layout->setRowStretch(0, 1);
}

void CellFormatPageFont::fill()
{
    // The first entry is empty and changes nothing. A list without a current one would choose for itself when it gets the keyboard.
    m_family->insertItem(0, QString());
    m_family->setCurrentRow(0);
    if (!dialog().isMixed(Style::FontFamily)) {
        // The search ignores case. A family that isn't installed has no match, so the empty first
        // row stays current and the family isn't changed.
        const QList<QListWidgetItem *> matches = m_family->findItems(look().fontFamily(), Qt::MatchFixedString);
        if (!matches.isEmpty())
            m_family->setCurrentItem(matches.first());
    }
    if (!dialog().isMixed(Style::FontSize)) {
        // Written in the same locale that writeTo() uses to read it. A size such as 10.5 isn't in
        // the list, so findText() gives -1 and the text alone shows it.
        const QString size = locale().toString(look().fontSize(), 'g', 4);
        m_size->setCurrentIndex(m_size->findText(size)); // or leaving the box would choose this entry
        m_size->setEditText(size);
    }
    m_weight->setCurrentIndex(choiceFor(dialog().isMixed(Style::FontBold), look().bold()));
    m_style->setCurrentIndex(choiceFor(dialog().isMixed(Style::FontItalic), look().italic()));
    // These boxes have no state for mixed cells and show look() even then. That is harmless as
    // long as nobody clicks them, because setChecked() doesn't emit clicked().
    m_underline->setChecked(look().underline());
    m_strike->setChecked(look().strikeOut());
    // Without one, the button is empty: it tells of a choice only when that differs from what it has.
    m_color->setColor(dialog().isMixed(Style::FontColor) ? QColor() : look().fontColor());
}

void CellFormatPageFont::connectControls()
{
    // Makes a slot that marks one key as touched and redraws the sample.
    const auto onChange = [this](Style::Key key) {
        return [=] {
            touch(key);
            showSample();
        };
    };
    connect(m_family, &QListWidget::currentRowChanged, this, onChange(Style::FontFamily));
    // Clicking the row that is already current doesn't change it, but is a choice all the same; it
    // matters when the click is meant to confirm the family shown.
    connect(m_family, &QListWidget::itemClicked, this, onChange(Style::FontFamily));
    connect(m_size, &QComboBox::editTextChanged, this, onChange(Style::FontSize));
    // Reports the choice of an entry even when the text in the box stays the same.
    connect(m_size, QOverload<int>::of(&QComboBox::activated), this, onChange(Style::FontSize));
    connect(m_size->lineEdit(), &QLineEdit::textEdited, this, onChange(Style::FontSize));
    connect(m_weight, QOverload<int>::of(&QComboBox::activated), this, onChange(Style::FontBold));
    connect(m_style, QOverload<int>::of(&QComboBox::activated), this, onChange(Style::FontItalic));
    connect(m_underline, &QCheckBox::clicked, this, onChange(Style::FontUnderline));
    connect(m_strike, &QCheckBox::clicked, this, onChange(Style::FontStrikeout));
    connect(m_color, &KColorButton::changed, this, onChange(Style::FontColor));
}

// Runs the touched settings through writeTo() on a copy of the present style, so the sample shows
// what would be applied. Without a valid font color, the text keeps the color of the page's
// palette.
void CellFormatPageFont::showSample()
{
    Style sample = look();
    writeTo(sample);
    m_sample->setFont(sample.font());
    QPalette palette = this->palette();
    if (sample.fontColor().isValid())
        palette.setColor(QPalette::Text, sample.fontColor());
    m_sample->setPalette(palette);
}

// Writes a key if it was touched and its control holds a usable value; an empty color, size or
// family leaves the style as it is.
void CellFormatPageFont::writeTo(Style &changes) const
{
    if (isTouched(Style::FontColor) && m_color->color().isValid())
        changes.setFontColor(m_color->color());
    // Text that is empty or not a number converts to 0, which the test for a positive size then
    // rejects.
    const double size = locale().toDouble(m_size->currentText());
    if (isTouched(Style::FontSize) && size > 0)
        changes.setFontSize(size);
    if (isTouched(Style::FontFamily) && m_family->currentItem() && !m_family->currentItem()->text().isEmpty())
        changes.setFontFamily(m_family->currentItem()->text());
    // Going back to Varying after another choice leaves the key touched, so the entry itself must
    // be checked too.
    if (isTouched(Style::FontBold) && m_weight->currentIndex() != Varying)
        changes.setFontBold(m_weight->currentIndex() == On);
    if (isTouched(Style::FontItalic) && m_style->currentIndex() != Varying)
        changes.setFontItalic(m_style->currentIndex() == On);
    // A click that is undone by a second one still writes the state, which makes mixed cells
    // uniform.
    if (isTouched(Style::FontStrikeout))
        changes.setFontStrikeOut(m_strike->isChecked());
    if (isTouched(Style::FontUnderline))
        changes.setFontUnderline(m_underline->isChecked());
}
