// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptObjects.h"

#include "Set.h"
#include "VyReportItemCheck.h"
#include "VyReportItemField.h"
#include "VyReportItemImage.h"
#include "VyReportItemLabel.h"
#include "VyReportItemText.h"

#include <QFile>
#include <QTextStream>

namespace Scripting
{
namespace
{
// The order matters: an index less one is the number that scripts use, so "center" at index 1 is
// 0.
constexpr const char *horizontalNames[] = {"left", "center", "right"};
constexpr const char *verticalNames[] = {"top", "center", "bottom"};

// Ignores the case of the name, so "Right" at index 2 gives 1. An unknown or empty name gives -1,
// as does an item that is gone.
int toNumber(const char *const (&names)[3], const QString &name)
{
    for (int i = 0; i < 3; ++i) {
        if (name.toLower() == names[i])
            return i - 1;
    }
    return -1;
}

// The way back from toNumber(): -1 picks index 0. The range is checked before the array is read,
// so 2 gives `otherwise`.
const char *toName(const char *const (&names)[3], int number, const char *otherwise)
{
    return number >= -1 && number <= 1 ? names[number + 1] : otherwise;
}
}

// ---- What items have in common

Item::Item(VyReportItemBase *item)
    : m_item(item)
{
}

// The pointer turns null when the item is destroyed. The invalid QVariant then converts to the
// zero or empty value of whatever type the caller asks for.
QVariant Item::value(const char *property) const
{
    return m_item ? m_item->propertySet()->property(property).value() : QVariant();
}

void Item::setValue(const char *property, const QVariant &value)
{
    if (m_item)
        m_item->propertySet()->property(property).setValue(value);
}

QPointF Item::position() const
{
    return m_item ? m_item->position().toPoint() : QPointF();
}

void Item::setPosition(const QPointF &position)
{
    if (m_item)
        m_item->position().setPointPos(position);
}

QSizeF Item::size() const
{
    return m_item ? m_item->size().toPoint() : QSizeF();
}

void Item::setSize(const QSizeF &size)
{
    if (m_item)
        m_item->size().setPointSize(size);
}

void FramedItem::setLineStyle(int style)
{
    // Relies on Qt numbering these styles without a gap, from 0 to 5. Qt::CustomDashLine, which is
    // 6, becomes solid too.
    const bool isKnown = style >= Qt::NoPen && style <= Qt::DashDotDotLine;
    setValue("line-style", isKnown ? style : int(Qt::SolidLine));
}

int TextItem::horizontalAlignment() const
{
    return toNumber(horizontalNames, value("horizontal-align").toString());
}

void TextItem::setHorizonalAlignment(int alignment)
{
    setValue("horizontal-align", toName(horizontalNames, alignment, "left"));
}

int TextItem::verticalAlignment() const
{
    return toNumber(verticalNames, value("vertical-align").toString());
}

// A number out of range centers the text here, whereas the horizontal alignment falls back to the
// left.
void TextItem::setVerticalAlignment(int alignment)
{
    setValue("vertical-align", toName(verticalNames, alignment, "center"));
}

// ---- The kinds

Label::Label(VyReportItemLabel *item)
    : TextItem(item)
{
}

Field::Field(VyReportItemField *item)
    : TextItem(item)
{
}

Text::Text(VyReportItemText *item)
    : TextItem(item)
{
}

void Text::loadFromFile(const QString &fileName)
{
    QFile file(fileName);
    const bool isReadable = file.open(QIODevice::ReadOnly | QIODevice::Text);
    // The dollar sign marks what follows as the text itself and not as the name of a field.
    setSource('$' + (isReadable ? QTextStream(&file).readAll() : "Unable to read " + fileName));
}

Check::Check(VyReportItemCheck *item)
    : FramedItem(item)
    , m_check(item)
{
}

bool Check::value() const
{
    // Asks the item itself and not its property set; once the item is gone, the answer is false.
    return m_check && m_check->value();
}

void Check::setValue(bool val)
{
    if (m_check)
        m_check->setValue(val);
}

Image::Image(VyReportItemImage *item)
    : Item(item)
    , m_image(item)
{
}

void Image::setResizeMode(const QString &mode)
{
    // The comparison is exact, so "stretch" in lower case clips.
    setValue("resize-mode", mode == "Stretch" ? "Stretch" : "Clip");
}

void Image::setInlineImage(const QByteArray &data)
{
    if (m_image)
        m_image->setImageData(data);
}

void Image::loadFromFile(const QVariant &fileName)
{
    // The data stay empty because the item is given the file's name instead.
    if (m_image)
        m_image->setImageData({}, fileName.toString());
}
}
