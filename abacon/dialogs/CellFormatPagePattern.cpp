// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellFormatPagePattern.h"

#include "PatternSelect.h"

#include <KColorButton>
#include <KLocalizedString>

#include <QButtonGroup>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>

using namespace Orvanta::Abacon;

namespace
{
// clang-format off
const Qt::BrushStyle patterns[] = {
    Qt::VerPattern,    Qt::HorPattern,    Qt::Dense1Pattern, //
    Qt::Dense2Pattern, Qt::Dense3Pattern, Qt::Dense4Pattern, //
    Qt::Dense5Pattern, Qt::Dense6Pattern, Qt::Dense7Pattern, //
    Qt::CrossPattern,  Qt::BDiagPattern,  Qt::FDiagPattern, //
    Qt::DiagCrossPattern, Qt::NoBrush,
};
// clang-format on
constexpr int columns = 3;
}

// Lets the user pick a pattern, its colour and a background colour, and shows the result in a
// preview. The controls are filled from look() first and connected last, so that filling them
// doesn't count as a choice. Afterwards a user's change touches the matching Style key and calls
// showPreview(), which has writeTo() lay the touched values over a copy of look(). Untouched keys
// are left out by writeTo(), so those values in the given style remain as they were.
CellFormatPagePattern::CellFormatPagePattern(CellFormatDialog *dialog)
    : FormatPage(dialog)
    , m_samples(new QButtonGroup(this))
{
    const QBrush brush = look().backgroundBrush();
    const QColor patternColor = brush.style() == Qt::NoBrush ? QColor(Qt::red) : brush.color();

    auto *const group = new QGroupBox(i18n("Pattern"));
    auto *const grid = new QGridLayout(group);
    int number = 0;
    for (Qt::BrushStyle pattern : patterns) {
        auto *const sample = new PatternSelect;
        sample->setObjectName(QString("Frame_%1").arg(number + 1));
        sample->setBrush(QBrush(patternColor, pattern));
        // No sample matches a solid fill, so the group then starts with no button checked, which
        // writeTo() allows for.
        sample->setChecked(pattern == brush.style());
        m_samples->addButton(sample);
        grid->addWidget(sample, number / columns, number % columns);
        ++number;
    }
    const int lastLine = number / columns + 1;

    m_patternColor = new KColorButton(patternColor);
    m_patternColor->setObjectName("color");
    // Without one, the button is empty: it tells of a choice only when that differs from what it has.
    m_backgroundColor = new KColorButton(dialog->isMixed(Style::BackgroundColor) ? QColor() : look().backgroundColor());
    m_backgroundColor->setObjectName("backgroundColor");
    auto *const noColor = new QPushButton(i18n("No Color"));
    noColor->setObjectName("noColor");
    const auto addColor = [&](const QString &text, KColorButton *button, int line) {
        auto *const label = new QLabel(text);
        label->setBuddy(button);
        grid->addWidget(label, line, 0);
        grid->addWidget(button, line, 1);
    };
    addColor(i18n("Color:"), m_patternColor, lastLine);
    addColor(i18n("Background color:"), m_backgroundColor, lastLine + 1);
    grid->addWidget(noColor, lastLine + 1, 2);

    auto *const previewGroup = new QGroupBox(i18n("Preview"));
    m_preview = new PatternSelect;
    m_preview->setObjectName("Current");
    m_preview->setEnabled(false);
    (new QVBoxLayout(previewGroup))->addWidget(m_preview);
    auto *const layout = new QVBoxLayout(this);
    layout->addWidget(group, 4);
    layout->addWidget(previewGroup, 1);
    // Nothing is touched yet, so this shows the brush and background of look() as they are.
    showPreview();

    connect(m_samples, QOverload<QAbstractButton *>::of(&QButtonGroup::buttonClicked), this, [this] {
        touch(Style::BackgroundBrush);
        showPreview();
    });
    connect(m_patternColor, &KColorButton::changed, this, [this](const QColor &color) {
        touch(Style::BackgroundBrush);
        const QList<QAbstractButton *> samples = m_samples->buttons();
        for (QAbstractButton *sample : samples)
            static_cast<PatternSelect *>(sample)->setColor(color);
        showPreview();
    });
    connect(m_backgroundColor, &KColorButton::changed, this, [this] {
        touch(Style::BackgroundColor);
        showPreview();
    });
    connect(noColor, &QPushButton::clicked, this, &CellFormatPagePattern::slotNotAnyColor);
}

void CellFormatPagePattern::slotNotAnyColor()
{
    m_backgroundColor->setColor(QColor());
    // Needed where the background colours are mixed: the button is empty already, so setColor()
    // changes nothing and emits no changed(), and this line alone marks the missing colour as a
    // choice.
    touch(Style::BackgroundColor);
    showPreview();
}

void CellFormatPagePattern::showPreview()
{
    Style sample = look();
    writeTo(sample);
    m_preview->setBrush(sample.backgroundBrush());
    QPalette palette = this->palette();
    // An invalid colour stands for no background; the preview then keeps the page's own base
    // colour.
    if (sample.backgroundColor().isValid())
        palette.setColor(QPalette::Base, sample.backgroundColor());
    m_preview->setPalette(palette);
}

void CellFormatPagePattern::writeTo(Style &changes) const
{
    if (isTouched(Style::BackgroundBrush)) {
        // A solid fill has no sample: it only takes another colour.
        const auto *const sample = static_cast<const PatternSelect *>(m_samples->checkedButton());
        // With a solid fill checkedButton() is null and the present style is kept: choosing blue
        // gives a solid blue brush.
        changes.setBackgroundBrush(QBrush(m_patternColor->color(), sample ? sample->brush().style() : look().backgroundBrush().style()));
    }
    if (isTouched(Style::BackgroundColor))
        changes.setBackgroundColor(m_backgroundColor->color());
}
