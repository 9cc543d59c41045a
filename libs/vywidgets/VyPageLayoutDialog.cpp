// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPageLayoutDialog.h"

#include "PagePreview.h"
#include "VyUnitDoubleSpinBox.h"

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QRadioButton>

#include <array>

namespace
{
// Holds one page layout, in points, that the widgets show and change. A change writes its part of
// the layout; show() then fits the margins and brings the widgets and the preview in line, with
// those signals blocked that would count as another change. pageLayout() returns the layout as it
// stands at any moment, so nothing has to be applied first.
constexpr qreal smallestRoom = 30; // points between two margins, about a centimetre

// Page formats are measured in millimetres, the layout in points: 210 mm make about 595.
qreal toPoints(qreal millimeters)
{
    return VyUnit(VyUnit::Millimeter).fromUserValue(millimeters);
}
}

struct VyPageLayoutDialog::Private {
    VyPageLayout layout;
    QWidget *const page = new QWidget;
    QComboBox *const format = new QComboBox;
    QRadioButton *const portrait = new QRadioButton(i18n("Portrait"));
    QRadioButton *const landscape = new QRadioButton(i18n("Landscape"));
    PagePreview *const preview = new PagePreview;
    QCheckBox *const applyToDocument = new QCheckBox(i18n("Apply to the whole document"));

    // Ties a length of the layout to its box, so that loops can treat all six alike.
    struct Length {
        qreal VyPageLayout::*value;
        VyUnitDoubleSpinBox *box;
    };
    const Length width{&VyPageLayout::width, new VyUnitDoubleSpinBox};
    const Length height{&VyPageLayout::height, new VyUnitDoubleSpinBox};
    const Length left{&VyPageLayout::leftMargin, new VyUnitDoubleSpinBox};
    const Length right{&VyPageLayout::rightMargin, new VyUnitDoubleSpinBox};
    const Length top{&VyPageLayout::topMargin, new VyUnitDoubleSpinBox};
    const Length bottom{&VyPageLayout::bottomMargin, new VyUnitDoubleSpinBox};
    // These point into the struct itself, which therefore must not be copied.
    const std::array<const Length *, 6> lengths{&width, &height, &left, &right, &top, &bottom};

    explicit Private(const VyPageLayout &initial);
    void arrange();
    void connectAll();
    void show();
    void choose(VyPageFormat::Format format);
    void turn(VyPageFormat::Orientation orientation);
};

VyPageLayoutDialog::Private::Private(const VyPageLayout &initial)
    : layout(initial)
{
    format->setObjectName("format");
    format->addItems(VyPageFormat::localizedPageFormatNames());
    // 60 points leave a positive room for margins once show() has taken its 30 off.
    width.box->setMinimum(2 * smallestRoom);
    height.box->setMinimum(2 * smallestRoom);
    arrange();
    show();
    connectAll();
}

void VyPageLayoutDialog::Private::arrange()
{
    const auto size = new QGroupBox(i18n("Page Size"));
    const auto sizeForm = new QFormLayout(size);
    sizeForm->addRow(i18n("Format:"), format);
    sizeForm->addRow(i18n("Width:"), width.box);
    sizeForm->addRow(i18n("Height:"), height.box);
    sizeForm->addRow(i18n("Orientation:"), portrait);
    sizeForm->addRow(QString(), landscape);

    const auto margins = new QGroupBox(i18n("Margins"));
    const auto marginForm = new QFormLayout(margins);
    marginForm->addRow(i18n("Left:"), left.box);
    marginForm->addRow(i18n("Right:"), right.box);
    marginForm->addRow(i18n("Top:"), top.box);
    marginForm->addRow(i18n("Bottom:"), bottom.box);

    const auto grid = new QGridLayout(page);
    grid->addWidget(size, 0, 0);
    grid->addWidget(margins, 1, 0);
    grid->addWidget(preview, 0, 1, 2, 1);
    grid->addWidget(applyToDocument, 2, 0, 1, 2);
    grid->setColumnStretch(1, 1);
    grid->setRowStretch(3, 1);
}

void VyPageLayoutDialog::Private::connectAll()
{
    // The entries have to be in the order of the enum. Setting the index in show() doesn't emit
    // `activated`, so choose() runs for the user alone.
    connect(format, qOverload<int>(&QComboBox::activated), page, [this](int index) { choose(VyPageFormat::Format(index)); });
    // One button is enough: the two exclude each other, so choosing portrait switches landscape
    // off.
    connect(landscape, &QRadioButton::toggled, page,
            [this](bool isOn) { turn(isOn ? VyPageFormat::Landscape : VyPageFormat::Portrait); });
    for (const Length *length : lengths) {
        length->box->setKeyboardTracking(false); // a half-typed width would cut the margins
        connect(length->box, qOverload<double>(&QDoubleSpinBox::valueChanged), page, [this, length](double points) {
            layout.*length->value = points;
            // A size typed by hand belongs to no format; margins leave the format as it is.
            if (length == &width || length == &height)
                layout.format = VyPageFormat::Custom;
            show();
        });
    }
}

/// The layout, with margins that leave room between them.
void VyPageLayoutDialog::Private::show()
{
    // The second margin gives way to the first. With a width of 595, a left margin of 100000
    // becomes 565 and the right one 595 - 30 - 565 = 0, so 30 points stay free.
    const auto fit = [](qreal extent, qreal &first, qreal &second) {
        first = qBound(0.0, first, extent - smallestRoom);
        second = qBound(0.0, second, extent - smallestRoom - first);
    };
    fit(layout.width, layout.leftMargin, layout.rightMargin);
    fit(layout.height, layout.topMargin, layout.bottomMargin);

    format->setCurrentIndex(layout.format);
    // Switching landscape on or off would call turn(), which would swap width and height once
    // more.
    const QSignalBlocker blocker(landscape);
    (layout.orientation == VyPageFormat::Landscape ? landscape : portrait)->setChecked(true);
    for (const Length *length : lengths) {
        // Otherwise the width box would turn a format that has just been chosen into Custom.
        const QSignalBlocker blocker(length->box);
        length->box->changeValue(layout.*length->value);
    }
    preview->setPageLayout(layout);
}

void VyPageLayoutDialog::Private::choose(VyPageFormat::Format chosen)
{
    layout.format = chosen;
    // Custom keeps the present width and height.
    if (chosen != VyPageFormat::Custom) {
        layout.width = toPoints(VyPageFormat::width(chosen, layout.orientation));
        layout.height = toPoints(VyPageFormat::height(chosen, layout.orientation));
    }
    show();
}

void VyPageLayoutDialog::Private::turn(VyPageFormat::Orientation orientation)
{
    layout.orientation = orientation;
    // Right only when the orientation really changes, which `toggled` and the blocker in show()
    // see to: 595 x 842 becomes 842 x 595 once.
    std::swap(layout.width, layout.height);
    show();
}

VyPageLayoutDialog::VyPageLayoutDialog(QWidget *parent, const VyPageLayout &layout)
    : KPageDialog(parent)
    , d(new Private(layout))
{
    setWindowTitle(i18nc("@title:window", "Page Layout"));
    setFaceType(Tabbed);
    addPage(d->page, i18n("Page"));
    // Focus given to the page goes on to the format box.
    d->page->setFocusProxy(d->format);
    d->page->setFocus();
}

VyPageLayoutDialog::~VyPageLayoutDialog() = default;

VyPageLayout VyPageLayoutDialog::pageLayout() const
{
    return d->layout;
}

bool VyPageLayoutDialog::applyToDocument() const
{
    return d->applyToDocument->isChecked();
}

void VyPageLayoutDialog::setUnit(const VyUnit &unit)
{
    for (const Private::Length *length : d->lengths) {
        const QSignalBlocker blocker(length->box);
        length->box->setUnit(unit);
        // In points: 4.5 are a sixteenth of an inch, toPoints(1) is a millimetre.
        length->box->setLineStep(unit.type() == VyUnit::Inch ? 4.5 : toPoints(1));
    }
}
