// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellFormatPagePosition.h"

#include <Map.h>
#include <RowColumnFormat.h>

#include <VyUnit.h>
#include <VyUnitDoubleSpinBox.h>

#include <KLocalizedString>

#include <QButtonGroup>
#include <QCheckBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>
#include <QSlider>
#include <QSpinBox>

using namespace Orvanta::Abacon;

// Builds the controls for alignment, text options, rotation, merging, indent and cell size. The
// build methods fill them before connecting them, so that the first values don't count as choices.
// Later a user's change touches a Style key, and updateEnabled() switches off what doesn't go with
// the present alignment or angle. writeTo() passes on touched keys alone; merging and cell sizes
// aren't written there and are asked for through mergeCellsChecked(), chosenRowHeight() and
// chosenColumnWidth().
CellFormatPagePosition::CellFormatPagePosition(CellFormatDialog *dialog)
    : FormatPage(dialog)
    , m_horizontal(new QButtonGroup(this))
    , m_vertical(new QButtonGroup(this))
{
    setObjectName("PositionWidget");
    auto *const layout = new QGridLayout(this);
    // In the order of the alignments' numbers
    QGroupBox *const horizontal = buildAlignment(i18n("Horizontal"), m_horizontal,
                                                 {{"standard", i18n("Standard")}, {"left", i18n("Left")}, {"center", i18n("Center")}, {"right", i18n("Right")}},
                                                 Style::HorzAlignment);
    horizontal->setWhatsThis(i18n("\"Standard\" aligns numbers to the right and texts to the left."));
    QGroupBox *const vertical = buildAlignment(i18n("Vertical"), m_vertical,
                                               {{nullptr, QString()}, {"top", i18n("Top")}, {"middle", i18n("Middle")}, {"bottom", i18n("Bottom")}},
                                               Style::VertAlignment);
    vertical->setWhatsThis(i18n("Choose whether the content sits at the top, in the middle or at the bottom of the cell."));
    layout->addWidget(horizontal, 0, 0);
    layout->addWidget(vertical, 0, 1);
    layout->addWidget(buildTextOptions(), 1, 0);
    layout->addWidget(buildRotation(), 1, 1);
    layout->addWidget(buildMerge(), 2, 0);
    layout->addWidget(buildIndent(), 2, 1);
    layout->addWidget(buildSize(), 3, 0, 1, 2);
    layout->setRowStretch(4, 1);
    // Comes last because it reads or sets controls from four of the boxes: horizontal alignment,
    // text options, rotation and indent.
    updateEnabled();
}

// The place of a choice in the list is its alignment number and becomes the button's id, which
// writeTo() casts back to the enum. An entry with a null name holds the place of a number that
// gets no button: in the vertical list it takes 0, so that top is 1, middle 2 and bottom 3.
// Another order in the list would store other alignments.
QGroupBox *CellFormatPagePosition::buildAlignment(const QString &title, QButtonGroup *group, const QList<QPair<const char *, QString>> &choices,
                                                  Style::Key key)
{
    auto *const box = new QGroupBox(title);
    auto *const layout = new QVBoxLayout(box);
    const int present = key == Style::HorzAlignment ? int(look().halign()) : int(look().valign());
    for (int value = 0; value < choices.size(); ++value) {
        if (!choices[value].first)
            continue;
        auto *const button = new QRadioButton(choices[value].second);
        button->setObjectName(choices[value].first);
        button->setChecked(value == present);
        group->addButton(button, value);
        layout->addWidget(button);
    }
    layout->addStretch();
    // idClicked comes from the user's clicks, not from setChecked(). The lambda outlives this
    // method, so it copies the key instead of referring to the parameter.
    connect(group, &QButtonGroup::idClicked, this, [=] {
        touch(key);
        updateEnabled();
    });
    return box;
}

QGroupBox *CellFormatPagePosition::buildTextOptions()
{
    auto *const box = new QGroupBox(i18n("Text Option"));
    box->setWhatsThis(i18n("These options are available while the rotation is 0°. Long texts are broken into lines, written from top to bottom, or made smaller."));
    auto *const layout = new QVBoxLayout(box);
    const auto add = [&](const char *name, const QString &text, Style::Key key, bool isChecked) {
        auto *const option = new QCheckBox(text);
        option->setObjectName(name);
        option->setChecked(isChecked && !dialog().isMixed(key));
        layout->addWidget(option);
        connect(option, &QCheckBox::clicked, this, [=] { chooseTextOption(option); });
        return option;
    };
    m_wrap = add("multi", i18n("Wrap text"), Style::WrapText, look().wrapText());
    m_verticalText = add("vertical", i18n("Vertical text"), Style::VerticalText, look().verticalText());
    m_shrink = add("shrinkToFit", i18n("Shrink to fit"), Style::ShrinkToFit, look().shrinkToFit());
    layout->addStretch();
    return box;
}

QGroupBox *CellFormatPagePosition::buildRotation()
{
    auto *const box = new QGroupBox(i18n("Rotation"));
    box->setWhatsThis(i18n("Positive values turn the text counter-clockwise, negative values clockwise."));
    m_slider = new QSlider(Qt::Horizontal);
    m_slider->setObjectName("angleRotation");
    m_slider->setRange(-90, 90);
    m_slider->setTickInterval(15);
    m_slider->setTickPosition(QSlider::TicksBelow);
    m_angle = new QSpinBox;
    m_angle->setObjectName("spinBox3");
    m_angle->setRange(-90, 90);
    m_angle->setSuffix(i18nc("degrees", "°"));
    const int angle = dialog().isMixed(Style::Angle) ? 0 : shownAngle(look().angle());
    m_slider->setValue(angle);
    m_angle->setValue(angle);

    // The two controls follow one another. That ends by itself, as a control set to the value it
    // already has emits no valueChanged: the slider moves to 30, the spin box takes 30, and
    // setting the slider to 30 again does nothing.
    connect(m_slider, &QSlider::valueChanged, m_angle, &QSpinBox::setValue);
    connect(m_angle, QOverload<int>::of(&QSpinBox::valueChanged), m_slider, &QSlider::setValue);
    // A move of the slider gets here too, through the spin box, so the slider needs no touching of
    // its own.
    connect(m_angle, QOverload<int>::of(&QSpinBox::valueChanged), this, [this] {
        touch(Style::Angle);
        updateEnabled();
    });
    touchBy(m_angle, Style::Angle);

    auto *const layout = new QHBoxLayout(box);
    layout->addWidget(m_slider, 1);
    layout->addWidget(m_angle);
    return box;
}

// The result lies between -179 and 180. In C++ the remainder keeps the sign of the dividend, so
// either end may need a turn of 360: a stored 315 gives -315 and then 45, a stored -300 gives 300
// and then -60, and a stored 180 gives -180 and then 180.
int CellFormatPagePosition::shownAngle(int stored)
{
    const int angle = -stored % 360;
    return angle > 180 ? angle - 360 : (angle <= -180 ? angle + 360 : angle);
}

QGroupBox *CellFormatPagePosition::buildMerge()
{
    auto *const box = new QGroupBox(i18n("Merge Cells"));
    box->setWhatsThis(i18n("Makes one cell of two or more cells side by side, or takes it apart again."));
    m_merge = new QCheckBox(i18n("Merge cells"));
    m_merge->setObjectName("mergeCell");
    m_merge->setChecked(dialog().isMerged());
    m_merge->setEnabled(dialog().isMergeable());
    (new QVBoxLayout(box))->addWidget(m_merge);
    return box;
}

QGroupBox *CellFormatPagePosition::buildIndent()
{
    auto *const box = new QGroupBox(i18n("Indent"));
    box->setWhatsThis(i18n("How far the content is moved away from the edge. \"Increase Indent\" and \"Decrease Indent\" change it, too."));
    m_indent = new VyUnitDoubleSpinBox;
    m_indent->setObjectName("indent");
    m_indent->setRange(0, 400);
    m_indent->setLineStep(10);
    m_indent->setUnit(dialog().unit());
    m_indent->changeValue(look().indentation());
    connect(m_indent, QOverload<double>::of(&VyUnitDoubleSpinBox::valueChanged), this, [this] { touch(Style::Indentation); });
    touchBy(m_indent, Style::Indentation);
    (new QVBoxLayout(box))->addWidget(m_indent);
    return box;
}

QGroupBox *CellFormatPagePosition::buildSize()
{
    auto *const box = new QGroupBox(i18n("Size of Cell"));
    auto *const grid = new QGridLayout(box);
    const double defaultWidth = dialog().map()->defaultColumnFormat()->width();
    const double defaultHeight = dialog().map()->defaultRowFormat()->height();
    const VyUnit unit = dialog().unit();
    const auto text = [&](double size) { return VyUnitDoubleSpinBox::lengthText(size, unit); };
    m_width = addSize(grid, i18n("Width:"), i18n("Default width (%1 %2)", text(defaultWidth), unit.symbol()), "Width", dialog().columnWidth(), defaultWidth);
    m_height = addSize(grid, i18n("Height:"), i18n("Default height (%1 %2)", text(defaultHeight), unit.symbol()), "Height", dialog().rowHeight(), defaultHeight);
    for (QWidget *control : {static_cast<QWidget *>(m_width.box), static_cast<QWidget *>(m_width.isDefault)})
        control->setDisabled(dialog().hasWholeRows());
    for (QWidget *control : {static_cast<QWidget *>(m_height.box), static_cast<QWidget *>(m_height.isDefault)})
        control->setDisabled(dialog().hasWholeColumns());
    // Has to follow the loops, whose setDisabled(false) would enable these check boxes again. The
    // number boxes stay as the loops left them.
    if (dialog().customStyle()) {
        m_width.isDefault->setEnabled(false);
        m_height.isDefault->setEnabled(false);
    }
    return box;
}

CellFormatPagePosition::SizeBox CellFormatPagePosition::addSize(QGridLayout *grid, const QString &label, const QString &defaultText, const char *name,
                                                                double size, double defaultSize)
{
    SizeBox result{new VyUnitDoubleSpinBox, new QCheckBox(defaultText), defaultSize};
    result.box->setObjectName(QString(name).toLower());
    result.box->setRange(0, 10000);
    result.box->setUnit(dialog().unit());
    result.box->changeValue(size);
    result.isDefault->setObjectName(QString("default") + name);
    // Ticking the default blocks the number but leaves it in its box, so unticking brings it back;
    // meanwhile size() returns the default.
    connect(result.isDefault, &QCheckBox::clicked, result.box, &QWidget::setDisabled);
    auto *const title = new QLabel(label);
    title->setBuddy(result.box);
    // The first size finds an empty grid and takes columns 0 and 1; the second finds the three
    // widgets of the first and takes 2 and 3. Anything put into the grid earlier would move the
    // first size to the right.
    const int column = grid->count() ? 2 : 0;
    grid->addWidget(title, 0, column);
    grid->addWidget(result.box, 0, column + 1);
    grid->addWidget(result.isDefault, 1, column, 1, 2);
    grid->setColumnStretch(column + 1, 1);
    return result;
}

// Unticks the other two options, so that at most one is on; a click on a ticked one leaves none.
// WrapText is touched for all three, as writeTo() writes them together under that key.
// setChecked() doesn't emit clicked(), so this method isn't called again.
void CellFormatPagePosition::chooseTextOption(QCheckBox *chosen)
{
    touch(Style::WrapText);
    for (QCheckBox *const option : {m_wrap, m_verticalText, m_shrink}) {
        if (option != chosen)
            option->setChecked(false);
    }
}

void CellFormatPagePosition::updateEnabled()
{
    m_indent->setEnabled(m_horizontal->checkedId() != Style::Center && m_horizontal->checkedId() != Style::Right);
    // At any angle but 0 the options are disabled with their ticks left in place, so going back to
    // 0 restores the choice.
    for (QCheckBox *const option : {m_wrap, m_verticalText, m_shrink})
        option->setEnabled(m_angle->value() == 0);
}

bool CellFormatPagePosition::mergeCellsChecked() const
{
    return m_merge->isChecked();
}

double CellFormatPagePosition::SizeBox::size() const
{
    return isDefault->isChecked() ? defaultSize : box->value();
}

double CellFormatPagePosition::chosenRowHeight() const
{
    return m_height.size();
}

double CellFormatPagePosition::chosenColumnWidth() const
{
    return m_width.size();
}

void CellFormatPagePosition::writeTo(Style &changes) const
{
    // A click on one of the buttons is what touches this key, so checkedId() names a button and
    // isn't the -1 of a group with none checked.
    if (isTouched(Style::VertAlignment))
        changes.setVAlign(Style::VAlign(m_vertical->checkedId()));
    if (isTouched(Style::HorzAlignment))
        changes.setHAlign(Style::HAlign(m_horizontal->checkedId()));
    // An option switched off by an angle counts as not chosen: with wrapping ticked and an angle
    // of 30, false is written for all three.
    if (isTouched(Style::WrapText)) {
        changes.setWrapText(m_wrap->isEnabled() && m_wrap->isChecked());
        changes.setVerticalText(m_verticalText->isEnabled() && m_verticalText->isChecked());
        changes.setShrinkToFit(m_shrink->isEnabled() && m_shrink->isChecked());
    }
    // 45 on the page is stored as -45, which shownAngle() turns back into 45.
    if (isTouched(Style::Angle))
        changes.setAngle(-m_angle->value());
    // An indent entered before the alignment was set to centre or right is dropped, since its box
    // is disabled by then.
    if (isTouched(Style::Indentation) && m_indent->isEnabled())
        changes.setIndentation(m_indent->value());
}
