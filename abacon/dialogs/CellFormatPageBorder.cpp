// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellFormatPageBorder.h"

#include "BorderPreview.h"
#include "PatternSelect.h"
#include "StyleCommand.h"

#include <KColorButton>
#include <KLazyLocalizedString>
#include <KLocalizedString>

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QIntValidator>
#include <QLabel>
#include <QPainter>
#include <QPushButton>

using namespace Orvanta::Abacon;

namespace
{
using Borders = CellFormatDialog;

/// Where the button of a border stands around the picture of the cells.
struct SideButton {
    Borders::Border border;
    const char *icon;
    KLazyLocalizedString name;
    // Cell of the five by five grid in buildBorders(). The picture fills rows and columns 1 to 3,
    // so buttons go on the rim, in row or column 0 or 4.
    int row;
    int column;
};
// Each border below BorderCount needs an entry here: fill() and showSides() walk all of them and
// use the button without a null check. The names are lazy because this table is built before the
// application can load its translations; toString() translates them when the page is made.
const SideButton sideButtons[] = {
    {Borders::FallDiagonal, "border_fall", kli18n("Falling diagonal"), 0, 0},
    {Borders::Top, "border_top", kli18n("Top"), 0, 2},
    {Borders::GoUpDiagonal, "border_up", kli18n("Rising diagonal"), 0, 4},
    {Borders::Left, "border_left", kli18n("Left"), 2, 0},
    {Borders::Right, "border_right", kli18n("Right"), 2, 4},
    {Borders::InnerHorizontal, "border_horizontal", kli18n("Between rows"), 4, 0},
    {Borders::Bottom, "border_bottom", kli18n("Bottom"), 4, 2},
    {Borders::InnerVertical, "border_vertical", kli18n("Between columns"), 4, 4},
};
// At namespace scope the arrays behind these lists live as long as the program, so the click
// handlers in buildPresets() can use them at any time.
const std::initializer_list<Borders::Border> outline = {Borders::Top, Borders::Bottom, Borders::Left, Borders::Right};
const std::initializer_list<Borders::Border> inside = {Borders::InnerHorizontal, Borders::InnerVertical};

// clang-format off
const QPair<Qt::PenStyle, int> samples[] = {
    {Qt::DotLine, 1}, {Qt::DashLine, 1}, {Qt::SolidLine, 1}, {Qt::DashDotLine, 1}, {Qt::DashDotDotLine, 1},
    {Qt::SolidLine, 2}, {Qt::SolidLine, 3}, {Qt::SolidLine, 4}, {Qt::SolidLine, 5}, {Qt::NoPen, 1},
};
// clang-format on
constexpr int firstSample = 2;
// Also the number of grid rows the samples take, so the custom controls start at this row.
constexpr int samplesInColumn = 5;
// The index here is the index in the style box; chooseCustomPattern() relies on both having the
// same order.
const Qt::PenStyle customStyles[] = {Qt::DotLine, Qt::DashLine, Qt::DashDotLine, Qt::DashDotDotLine, Qt::SolidLine};

QPen linePen(const QColor &color, int width, Qt::PenStyle style)
{
    return QPen(color, width, style, Qt::SquareCap, Qt::BevelJoin);
}

/// The theme's icon, else four cells in grey with these borders.
QIcon borderIcon(const char *name, std::initializer_list<Borders::Border> borders, const QWidget &widget)
{
    const QSize size(22, 22);
    QPixmap pixmap(size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    const auto draw = [&](std::initializer_list<Borders::Border> lines, const QPen &pen) {
        painter.setPen(pen);
        for (Borders::Border border : lines)
            painter.drawLines(BorderPreview::lines(border, size, true, true));
    };
    draw(outline, QPen(widget.palette().color(QPalette::Mid), 1, Qt::DotLine));
    draw(inside, QPen(widget.palette().color(QPalette::Mid), 1, Qt::DotLine));
    // Drawn last, and thicker, so that the chosen borders cover the grey dots. With an empty list
    // only the grey cells remain.
    draw(borders, QPen(widget.palette().color(QPalette::ButtonText), 2));
    return QIcon::fromTheme(name, pixmap);
}
}

// fill() must come last, since it needs the side buttons and the picture that buildBorders()
// makes. The groups are created without a parent; adding them to the layout of this page gives
// them one.
CellFormatPageBorder::CellFormatPageBorder(CellFormatDialog *dialog)
    : FormatPage(dialog)
{
    auto *const layout = new QGridLayout(this);
    layout->addWidget(buildBorders(), 0, 0);
    layout->addWidget(buildPresets(), 1, 0);
    layout->addWidget(buildPatterns(), 0, 1, 2, 1);
    layout->setRowStretch(0, 1);
    layout->setColumnStretch(0, 1);
    fill();
}

QWidget *CellFormatPageBorder::buildBorders()
{
    auto *const group = new QGroupBox(i18n("Border"));
    auto *const grid = new QGridLayout(group);
    m_area = new BorderPreview(dialog().isOneColumn(), dialog().isOneRow());
    grid->addWidget(m_area, 1, 1, 3, 3);
    grid->setRowStretch(2, 1);
    grid->setColumnStretch(2, 1);
    for (const SideButton &side : sideButtons) {
        auto *const button = new QPushButton(borderIcon(side.icon, {side.border}, *this), QString());
        button->setObjectName(side.icon);
        button->setToolTip(side.name.toString());
        button->setAccessibleName(side.name.toString());
        button->setCheckable(true);
        button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
        // m_sides is indexed by the border's enum value, not by the order of the table.
        m_sides[side.border].button = button;
        grid->addWidget(button, side.row, side.column, Qt::AlignCenter);
        // clicked comes only from the user, while toggled would also fire for the setChecked() in
        // showSides() and call setSide() again from within it.
        connect(button, &QPushButton::clicked, this, [this, border = side.border](bool on) { setSide(border, on); });
    }
    connect(m_area, &BorderPreview::pressed, this, [this](int border) { press(Border(border)); });
    return group;
}

QWidget *CellFormatPageBorder::buildPresets()
{
    auto *const group = new QGroupBox(i18n("Preselect"));
    auto *const layout = new QHBoxLayout(group);
    const auto add = [&](const char *name, const char *icon, const QString &help, std::initializer_list<Border> borders) {
        auto *const button = new QPushButton(borderIcon(icon, borders, *this), QString());
        button->setObjectName(name);
        button->setToolTip(help);
        button->setAccessibleName(help);
        layout->addWidget(button);
        return button;
    };
    connect(add("remove", "border_remove", i18n("No borders"), {}), &QPushButton::clicked, this, &CellFormatPageBorder::removeAll);
    const bool isOneColumn = dialog().isOneColumn(), isOneRow = dialog().isOneRow();
    // A selection of one row and three columns has only vertical lines between its cells, one
    // column of three rows only horizontal ones. The icon shows what the button can really set.
    const char *const icon = isOneRow && !isOneColumn ? "border_vertical" : (isOneColumn && !isOneRow ? "border_horizontal" : "border_inside");
    QPushButton *const insideButton = add("inside", icon, i18n("Borders between the cells"), inside);
    // A single cell has nothing between cells. With just one row or one column the button stays
    // usable, and preselect() skips the direction that doesn't exist.
    insideButton->setDisabled(isOneColumn && isOneRow);
    connect(insideButton, &QPushButton::clicked, this, [this] { preselect(inside); });
    connect(add("outline", "border_outline", i18n("Borders around the cells"), outline), &QPushButton::clicked, this, [this] { preselect(outline); });
    return group;
}

QWidget *CellFormatPageBorder::buildPatterns()
{
    auto *const group = new QGroupBox(i18n("Pattern"));
    auto *const grid = new QGridLayout(group);
    m_samples = new QButtonGroup(this);
    int number = 0;
    for (const auto &[style, width] : samples) {
        auto *const sample = new PatternSelect;
        sample->setPen(linePen(Qt::black, width, style));
        // The id is the position in samples, which lets firstSample find the thin solid line
        // again.
        m_samples->addButton(sample, number);
        // Fills column by column: sample 7 lands in row 2 of column 1.
        grid->addWidget(sample, number % samplesInColumn, number / samplesInColumn);
        ++number;
    }
    m_samples->button(firstSample)->setChecked(true);
    connect(m_samples, &QButtonGroup::idClicked, this, &CellFormatPageBorder::chooseSample);

    m_customize = new QCheckBox(i18n("Customize"));
    m_customize->setObjectName("customize");
    m_style = new QComboBox;
    m_style->setObjectName("style");
    m_style->setIconSize(QSize(100, 14));
    for (Qt::PenStyle style : customStyles) {
        QPixmap pixmap(m_style->iconSize());
        pixmap.fill(Qt::transparent);
        QPainter painter(&pixmap);
        painter.setPen(linePen(palette().color(QPalette::Text), 3, style));
        painter.drawLine(0, 7, 100, 7);
        m_style->addItem(pixmap, QString());
    }
    m_width = new QComboBox;
    m_width->setObjectName("width");
    m_width->setEditable(true);
    // The list offers 0 to 9, but widths up to 99 can be typed.
    m_width->setValidator(new QIntValidator(0, 99, m_width));
    for (int width = 0; width < 10; ++width)
        m_width->addItem(QString::number(width));
    // The list starts at 0, so index 1 is width 1. Set before the signals are connected, so it
    // doesn't count as a choice by the user.
    m_width->setCurrentIndex(1);
    m_color = new KColorButton(Qt::black);
    m_color->setObjectName("color");
    m_current = new PatternSelect;
    m_current->setObjectName("Pattern_preview");
    m_current->setEnabled(false);
    m_current->setPen(linePen(Qt::black, 1, Qt::SolidLine));
    // Needs the samples, both boxes and m_current, as it disables the boxes and copies the first
    // sample into the preview.
    customize(false);

    auto *const colorLabel = new QLabel(i18n("Color:"));
    colorLabel->setBuddy(m_color);
    auto *const preview = new QGroupBox(i18n("Preview"));
    (new QVBoxLayout(preview))->addWidget(m_current);
    grid->addWidget(m_customize, samplesInColumn, 0, 1, 2);
    grid->addWidget(m_style, samplesInColumn + 1, 0);
    grid->addWidget(m_width, samplesInColumn + 1, 1);
    grid->addWidget(colorLabel, samplesInColumn + 2, 0);
    grid->addWidget(m_color, samplesInColumn + 2, 1);
    grid->addWidget(preview, samplesInColumn + 3, 0, 1, 2);

    connect(m_customize, &QCheckBox::clicked, this, &CellFormatPageBorder::customize);
    connect(m_style, QOverload<int>::of(&QComboBox::activated), this, &CellFormatPageBorder::chooseCustomPattern);
    // Follows typing as well as picks from the list, since both change the edit text.
    connect(m_width, &QComboBox::editTextChanged, this, &CellFormatPageBorder::chooseCustomPattern);
    connect(m_color, &KColorButton::changed, this, &CellFormatPageBorder::chooseColor);
    return group;
}

void CellFormatPageBorder::fill()
{
    // These two come before the loop, which uses the enabled state to tell which borders the
    // selection has.
    m_sides[CellFormatDialog::InnerVertical].button->setDisabled(dialog().isOneColumn());
    m_sides[CellFormatDialog::InnerHorizontal].button->setDisabled(dialog().isOneRow());
    for (int border = 0; border < CellFormatDialog::BorderCount; ++border) {
        Side &side = m_sides[std::size_t(border)];
        if (!side.button->isEnabled())
            continue;
        const CellFormatDialog::BorderRecord &record = dialog().border(Border(border));
        side.isMixed = record.isMixed;
        // A mixed border gets no pen, so its button is unchecked and removeAll() passes over it;
        // isMixed alone makes the picture show it.
        side.pen = record.isMixed ? QPen(Qt::NoPen) : record.pen;
    }
    showSides();
}

// Brings buttons and picture in line with m_sides, which holds the real state. A mixed border
// appears as a thin pale line next to an unchecked button.
void CellFormatPageBorder::showSides()
{
    for (int border = 0; border < CellFormatDialog::BorderCount; ++border) {
        const Side &side = m_sides[std::size_t(border)];
        side.button->setChecked(side.pen.style() != Qt::NoPen);
        m_area->setPen(Border(border), side.isMixed ? linePen(palette().color(QPalette::Midlight), 1, Qt::SolidLine) : side.pen);
    }
}

void CellFormatPageBorder::setSide(Border border, bool on)
{
    Side &side = m_sides[border];
    // Stays set even if the user puts the old line back, so the border is then written all the
    // same.
    side.isChanged = true;
    side.isMixed = false;
    // If the chosen pattern is itself "no line", switching on stores an empty pen too, and
    // showSides() unchecks the button the user has just pressed.
    side.pen = on ? m_current->pen() : QPen(Qt::NoPen);
    showSides();
}

// A press in the picture removes a line only if it already looks like the chosen pattern, and
// otherwise replaces it. With black chosen, a red top border first turns black; the next press
// removes it.
void CellFormatPageBorder::press(Border border)
{
    const QPen &pen = m_sides[border].pen;
    const QPen &current = m_current->pen();
    // Comparing whole pens would also weigh cap and join style, which can't be chosen on this
    // page.
    const bool isAsChosen = pen.style() == current.style() && pen.width() == current.width() && pen.color() == current.color();
    setSide(border, !isAsChosen);
}

void CellFormatPageBorder::preselect(std::initializer_list<Border> borders)
{
    for (Border border : borders) {
        // Without this test, "inside" on a single row would mark the horizontal inner border as
        // changed, and writeInnerLines() would pass it on.
        if (m_sides[border].button->isEnabled())
            setSide(border, true);
    }
}

/// Borders that only some cells have stay.
void CellFormatPageBorder::removeAll()
{
    for (int border = 0; border < CellFormatDialog::BorderCount; ++border) {
        if (m_sides[std::size_t(border)].button->isChecked())
            setSide(Border(border), false);
    }
}

void CellFormatPageBorder::chooseSample()
{
    // The group is exclusive, so one sample is checked whenever this runs. The cast holds because
    // buildPatterns() adds nothing but PatternSelect to the group.
    m_current->setPen(static_cast<const PatternSelect *>(m_samples->checkedButton())->pen());
}

void CellFormatPageBorder::customize(bool on)
{
    m_style->setEnabled(on);
    m_width->setEnabled(on);
    // Leaving custom mode drops the custom pattern for the first sample, which still has the
    // colour last picked. Style and width boxes keep their values.
    if (!on) {
        m_samples->button(firstSample)->setChecked(true);
        chooseSample();
    }
}

void CellFormatPageBorder::chooseCustomPattern()
{
    // An emptied field gives 0, just like a typed 0.
    const int width = m_width->currentText().toInt();
    // Width 0 has to become "no line" explicitly, because Qt draws a pen of width 0 as a line one
    // pixel thick.
    m_current->setPen(linePen(m_color->color(), width, width ? customStyles[m_style->currentIndex()] : Qt::NoPen));
}

// The samples are recoloured too, so that a later chooseSample() keeps this colour. Borders
// already set keep their pen until they are set again.
void CellFormatPageBorder::chooseColor(const QColor &color)
{
    m_current->setColor(color);
    const QList<QAbstractButton *> all = m_samples->buttons();
    for (QAbstractButton *sample : all)
        static_cast<PatternSelect *>(sample)->setColor(color);
}

void CellFormatPageBorder::writeTo(Style &changes) const
{
    for (const auto &[border, key] : CellFormatDialog::ownBorders) {
        // Untouched borders, mixed ones included, are left out, so the cells keep what they have.
        // A removed border is changed as well and is written as an empty pen.
        if (m_sides[border].isChanged)
            changes.setPen(key, m_sides[border].pen);
    }
}

// Counterpart of writeTo() for the lines between cells: they belong to the selection as a whole,
// so they go to the command and not into a style.
void CellFormatPageBorder::writeInnerLines(StyleCommand &command) const
{
    if (m_sides[CellFormatDialog::InnerHorizontal].isChanged)
        command.setHorizontalPen(m_sides[CellFormatDialog::InnerHorizontal].pen);
    if (m_sides[CellFormatDialog::InnerVertical].isChanged)
        command.setVerticalPen(m_sides[CellFormatDialog::InnerVertical].pen);
}
