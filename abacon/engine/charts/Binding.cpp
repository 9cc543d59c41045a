// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BindingModel.h"

#include "CalculationSettings.h"
#include "Cell.h"
#include "CellStorage.h"
#include "Map.h"
#include "Sheet.h"
#include "Style.h"
#include "Value.h"

#include <QDebug>

#include <functional>

using namespace Orvanta::Abacon;

// Ties a range of cells to the table model that a chart reads. The shared Private holds the model,
// and the model points back to it, so a handle made from either side keeps both alive. The region
// is stored in the model alone. Changes come in through update(), which turns cell addresses into
// model positions; reads go the other way, from a model position to a cell. setCellRegion() also
// moves the binding from its old ranges to the new ones in the sheets' storages.
struct Binding::Private : public QSharedData {
    BindingModel model{this};
    bool isReleased = false;
};

Binding::Binding()
    : d(new Private)
{
}

Binding::Binding(const Region &region)
    : d(new Private)
{
    d->model.setRegion(region);
}

Binding::Binding(Private *d)
    : d(d)
{
}

Binding::Binding(const Binding &other) = default;
Binding::~Binding() = default;
Binding &Binding::operator=(const Binding &other) = default;

bool Binding::isEmpty() const
{
    return region().isEmpty();
}

QAbstractItemModel *Binding::model() const
{
    return &d->model;
}

const Region &Binding::region() const
{
    return d->model.region();
}

void Binding::setRegion(const Region &region)
{
    // The shared data is not detached, so all copies of this binding get the new region.
    d->model.setRegion(region);
}

void Binding::release()
{
    // Copies share the flag, so one kept in a former storage is marked too, and
    // BindingStorage::restore() leaves it out.
    d->isReleased = true;
}

bool Binding::isReleased() const
{
    return d->isReleased;
}

bool Binding::operator<(const Binding &other) const
{
    // std::less orders unrelated pointers reliably, which a plain < does not promise. The order
    // says nothing about the regions.
    return std::less<const Private *>()(d.constData(), other.d.constData());
}

void Binding::update(const Region &region)
{
    const QRect bound = this->region().firstRange();
    Sheet *const sheet = this->region().firstSheet();
    Region changed;
    for (const Region::Element &element : region) {
        if (element.sheet() != sheet)
            continue;
        // For B2:D5 and a change in A4:B12, the common part is B4:B5. Moved by (-2, -2), it is
        // column 0, rows 2 to 3 of the model.
        const QRect cells = element.rect().intersected(bound).translated(-bound.topLeft());
        if (!cells.isValid())
            continue;
        emit d->model.dataChanged(d->model.index(cells.top(), cells.left()), d->model.index(cells.bottom(), cells.right()));
        // These rectangles count from 0 within the bound range; they are not cell addresses.
        changed.add(cells, sheet);
    }
    // Sent even if nothing met the range, in which case the region is empty.
    emit d->model.changed(changed);
}

void BindingModel::setRegion(const Region &region)
{
    beginResetModel();
    m_region = region;
    endResetModel();
}

int BindingModel::rowCount(const QModelIndex &) const
{
    return m_region.isEmpty() ? 0 : m_region.firstRange().height();
}

int BindingModel::columnCount(const QModelIndex &) const
{
    return m_region.isEmpty() ? 0 : m_region.firstRange().width();
}

/// What a chart calculates with.
static QVariant chartValue(const Value &value, const CalculationSettings *settings)
{
    switch (value.type()) {
    case Value::Empty:
        return QVariant();
    case Value::String:
        return value.asString();
    case Value::Error:
        return value.errorMessage();
    case Value::Integer:
    case Value::Float:
        // A date is stored as a number and told apart only by its format. Without this step a
        // chart would get the bare number.
        if (value.format() == Value::Format::DateTime || value.format() == Value::Format::Date || value.format() == Value::Format::Time)
            return value.asDateTime(settings);
        break;
    default:
        break;
    }
    // All other values become a double, true being 1 and false 0.
    return double(value.isBoolean() ? value.asBoolean() : value.asFloat());
}

QVariant BindingModel::data(const QModelIndex &index, int role) const
{
    if (m_region.isEmpty() || (role != Qt::DisplayRole && role != Qt::EditRole))
        return QVariant();
    // QPoint takes the column first. In B2:D5, row 0 and column 1 lead to C2.
    const QPoint position = m_region.firstRange().topLeft() + QPoint(index.column(), index.row());
    const Cell cell(sheet(), position);
    if (role == Qt::EditRole)
        return chartValue(cell.value(), sheet()->map()->calculationSettings());
    // Fixed to false, so that a chart shows results even while the sheet shows formulas.
    bool showFormula = false;
    return cell.displayText(Style(), nullptr, &showFormula);
}

QVariant BindingModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (m_region.isEmpty() || (role != Qt::DisplayRole && role != Qt::EditRole))
        return QVariant();
    // Vertical headers run down the first column and horizontal ones along the first row: in
    // B2:D5, section 1 is B3 or C2. Section 0 is the corner cell for both.
    const QPoint offset = orientation == Qt::Vertical ? QPoint(0, section) : QPoint(section, 0);
    return Cell(sheet(), m_region.firstRange().topLeft() + offset).value().asVariant();
}

QHash<QString, QVector<QRect>> BindingModel::cellRegion() const
{
    QHash<QString, QVector<QRect>> ranges;
    for (const Region::Element &element : m_region) {
        if (element.isValid())
            ranges[element.name()].append(element.rect());
    }
    return ranges;
}

bool BindingModel::isCellRegionValid(const QString &regionName) const
{
    // Without a sheet there is no map to look names up in, so every name is refused.
    return sheet() && Region(regionName, sheet()->map()).isValid();
}

bool BindingModel::setCellRegion(const QString &regionName)
{
    if (!isCellRegionValid(regionName)) {
        qWarning() << regionName << "is not a valid region.";
        return false;
    }
    const Region region(regionName, sheet()->map(), sheet());
    const Binding binding(m_binding); // lives on while no storage holds it
    for (const Region::Element &element : m_region)
        element.sheet()->cellStorage()->removeBinding(Region(element.rect(), element.sheet()), binding);
    // Replaced only between the loops: the first one needs the old ranges to take the binding out,
    // the second the new ones to put it in.
    m_region = region;
    for (const Region::Element &element : m_region)
        element.sheet()->cellStorage()->setBinding(Region(element.rect(), element.sheet()), binding);
    return true;
}
