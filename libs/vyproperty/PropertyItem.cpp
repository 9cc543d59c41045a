// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertyItem.h"

#include "Property.h"
#include "VyUnitDoubleSpinBox.h"

#include <KLocalizedString>

#include <QApplication>
#include <QIcon>
#include <QPainter>
#include <QPalette>
#include <QPixmap>

namespace VyProperty
{
namespace
{
/// Points and sizes of either kind, as two numbers.
QPointF asPair(const QVariant &value)
{
    // Tries the size first, as QSize converts to QSizeF but points don't; these go on to
    // `toPointF`, which also takes a QPoint.
    return value.canConvert<QSizeF>() ? QPointF(value.toSizeF().width(), value.toSizeF().height()) : value.toPointF();
}

QVariant fromPair(const QPointF &pair, int type)
{
    QVariant value = pair;
    // A point can't be converted to a size, so the right family has to be chosen before `convert`
    // makes the exact type.
    if (type == QMetaType::QSizeF || type == QMetaType::QSize)
        value = QSizeF(pair.x(), pair.y());
    // Rounds for the types with whole numbers: (1.6, 2.2) becomes the QPoint (2, 2).
    value.convert(type);
    return value;
}

bool isSize(int type)
{
    return type == QMetaType::QSizeF || type == QMetaType::QSize;
}

bool hasWholeNumbers(int type)
{
    // Decides whether the two rows below a pair are edited as integers or with decimals.
    return type == QMetaType::QPoint || type == QMetaType::QSize;
}

QIcon colorIcon(const QColor &color)
{
    QPixmap pixmap(16, 16);
    pixmap.fill(color);
    QPainter painter(&pixmap);
    painter.setPen(QApplication::palette().color(QPalette::Mid));
    // The outline reaches one pixel beyond the rectangle's width and height, so 15 × 15 frames all
    // 16 × 16 pixels.
    painter.drawRect(pixmap.rect().adjusted(0, 0, -1, -1));
    return pixmap;
}
}

// Builds the row and everything below it: first the two numbers of a pair, then a row for each
// child property, which does the same for its own children. Every row refers to its property
// without owning it, and must not be used after the property is gone.
PropertyItem::PropertyItem(Property &property)
    : m_property(property)
    , m_part(Whole)
{
    // The same flags for all kinds. A check box still appears only where `data` answers for
    // Qt::CheckStateRole.
    setFlags(Qt::ItemIsSelectable | Qt::ItemIsEnabled | Qt::ItemIsEditable | Qt::ItemIsUserCheckable);
    if (kind() == Kind::Pair) {
        // The parent given to the constructor takes these rows over. They must stay the first two
        // children in this order, because `text` fetches them by position.
        new PropertyItem(this, First);
        new PropertyItem(this, Second);
    }
    for (Property *child : property.children())
        addChild(new PropertyItem(*child));
}

// Refers to the same property as the whole row and differs only in `m_part`, so both numbers
// always come from one value.
PropertyItem::PropertyItem(PropertyItem *whole, Part part)
    : QTreeWidgetItem(whole)
    , m_property(whole->m_property)
    , m_part(part)
{
    setFlags(whole->flags());
}

PropertyItem::Kind PropertyItem::kind() const
{
    const int type = m_property.type();
    // Must come before the switch: by its type alone a part would be a Pair as well, and `text`
    // would look for children it doesn't have.
    if (m_part != Whole)
        return hasWholeNumbers(type) ? Kind::Integer : Kind::Number;
    switch (type) {
    case ValueFromList:
    case LineStyle:
        return Kind::Choice;
    case QMetaType::Bool:
        return Kind::YesNo;
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
        return Kind::Integer;
    case QMetaType::Double:
    case QMetaType::Float:
        return Kind::Number;
    case QMetaType::QColor:
        return Kind::Color;
    case QMetaType::QFont:
        return Kind::Font;
    case QMetaType::QPixmap:
        return Kind::Picture;
    case QMetaType::QPoint:
    case QMetaType::QPointF:
    case QMetaType::QSize:
    case QMetaType::QSizeF:
        return Kind::Pair;
    // Any type not named above is shown and edited as text.
    default:
        return Kind::Text;
    }
}

QVariant PropertyItem::wholeValue() const
{
    const int type = m_property.type();
    QVariant value = m_property.value();
    // A file may have put "2.5" into a number or "true" into a yes-or-no property; here they
    // become 2.5 and true. Types from ValueFromList on are left as they are.
    if (type < ValueFromList && value.userType() != type)
        value.convert(type);
    return value;
}

QVariant PropertyItem::value() const
{
    if (m_part == Whole)
        return wholeValue();
    const QPointF pair = asPair(wholeValue());
    return m_part == First ? pair.x() : pair.y();
}

void PropertyItem::setValue(const QVariant &value)
{
    if (m_part == Whole) {
        m_property.setValue(value);
        return;
    }
    // A part can't be written alone, so the whole is read, one number replaced and the pair
    // written back. Setting the width of 3 × 4 to 5 writes 5 × 4.
    QPointF pair = asPair(wholeValue());
    (m_part == First ? pair.rx() : pair.ry()) = value.toDouble();
    m_property.setValue(fromPair(pair, m_property.type()));
}

QStringList PropertyItem::keys() const
{
    return m_property.type() == LineStyle ? QStringList{"0", "1", "2", "3", "4", "5"} : m_property.keys(); // of Qt::PenStyle
}

QStringList PropertyItem::names() const
{
    if (m_property.type() != LineStyle)
        return m_property.names();
    // Matched with `keys` by position, so both lists need the same order: key "2" is "Dashed".
    return {i18nc("@item no line", "None"), i18nc("@item line", "Solid"), i18nc("@item line", "Dashed"),
            i18nc("@item line", "Dotted"), i18nc("@item line", "Dash Dot"), i18nc("@item line", "Dash Dot Dot")};
}

std::unique_ptr<VyUnit> PropertyItem::lengthUnit() const
{
    bool isLength = false;
    // `isLength` tells whether the symbol is a unit of length; "%" is not, and its number goes
    // with `suffix` instead.
    const VyUnit unit = VyUnit::fromSymbol(m_property.option("unit").toString(), &isLength);
    return isLength ? std::make_unique<VyUnit>(unit) : nullptr;
}

QString PropertyItem::suffix() const
{
    const QString unit = m_property.option("unit").toString();
    // The percent sign follows the number directly, "50%", while other units are set off by a
    // space.
    return unit.isEmpty() || unit == "%" ? unit : ' ' + unit;
}

QVariant PropertyItem::data(int column, int role) const
{
    // Stands before the general tool tip, which would otherwise hide this hint.
    if (role == Qt::ToolTipRole && column == ValueColumn && kind() == Kind::Picture)
        return i18n("A double click chooses a picture, the Delete key takes it away.");
    if (role == Qt::ToolTipRole)
        return m_property.description();
    // The name is worked out on each call too; other roles of this column are left to the base
    // class.
    if (column == NameColumn)
        return role == Qt::DisplayRole ? name() : QTreeWidgetItem::data(column, role);
    switch (role) {
    case Qt::DisplayRole:
        return text();
    case Qt::DecorationRole:
        return decoration();
    case Qt::CheckStateRole:
        // An invalid value means no check box at all, whereas Unchecked would draw an empty one in
        // every row.
        return kind() == Kind::YesNo ? QVariant(value().toBool() ? Qt::Checked : Qt::Unchecked) : QVariant();
    default:
        return QTreeWidgetItem::data(column, role);
    }
}

void PropertyItem::setData(int column, int role, const QVariant &value)
{
    // A check state arrives as a number and is turned into a bool. Neither branch stores anything
    // in the item, as `data` reads the property again.
    if (column == ValueColumn && role == Qt::CheckStateRole)
        setValue(value.toInt() == Qt::Checked);
    else if (column == ValueColumn && role == Qt::EditRole)
        setValue(value);
    else
        QTreeWidgetItem::setData(column, role, value);
}

QString PropertyItem::name() const
{
    // Without a caption the internal name has to do.
    if (m_part == Whole)
        return m_property.caption().isEmpty() ? QString::fromUtf8(m_property.name()) : m_property.caption();
    if (isSize(m_property.type()))
        return m_part == First ? i18n("Width") : i18n("Height");
    return m_part == First ? i18n("X") : i18n("Y");
}

QString PropertyItem::text() const
{
    const QLocale locale;
    const QVariant value = this->value();
    switch (kind()) {
    case Kind::Choice: {
        const int place = keys().indexOf(value.toString());
        // A value outside the list has place -1, for which `value` returns its second argument, so
        // the user sees the raw value.
        return names().value(place, value.toString());
    }
    case Kind::Integer:
        return locale.toString(value.toLongLong()) + suffix();
    case Kind::Number:
        // Lengths are converted from points: 144 with the unit "in" is shown as "2.000 in".
        if (const auto unit = lengthUnit())
            return VyUnitDoubleSpinBox::lengthText(value.toDouble(), *unit) + ' ' + unit->symbol();
        // Two decimals in the user's locale, so 2.5 becomes "2.50".
        return locale.toString(value.toDouble(), 'f', 2) + suffix();
    case Kind::Pair:
        // Each part's text already carries its unit or suffix, so nothing is added here.
        return static_cast<PropertyItem *>(child(0))->text() + (isSize(m_property.type()) ? " × " : "; ")
            + static_cast<PropertyItem *>(child(1))->text();
    case Kind::Color:
        return value.value<QColor>().name();
    case Kind::Font: {
        const QFont font = value.value<QFont>();
        return i18nc("@item font family and size in points", "%1, %2", font.family(), locale.toString(font.pointSizeF(), 'g', 3));
    }
    case Kind::Picture: {
        const QSize size = value.value<QPixmap>().size();
        // A null pixmap has an empty size and reads "None".
        return size.isEmpty() ? i18n("None") : i18nc("@item width and height in pixels", "%1 × %2", size.width(), size.height());
    }
    case Kind::YesNo:
        // The check box says it already.
        return {};
    case Kind::Text:
        break;
    }
    return value.toString();
}

QVariant PropertyItem::decoration() const
{
    switch (kind()) {
    case Kind::Color:
        return colorIcon(value().value<QColor>());
    case Kind::Picture:
        return QIcon(value().value<QPixmap>());
    default:
        return {};
    }
}
}
