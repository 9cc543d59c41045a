// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Inspector.h"

#include <Cell.h>
#include <Currency.h>
#include <DependencyManager.h>
#include <Map.h>
#include <Region.h>
#include <Sheet.h>
#include <Style.h>
#include <Value.h>

#include <QDebug>
#include <QPen>
#include <QTreeWidget>

using namespace Orvanta::Abacon;

namespace
{
struct Row {
    const char *key;
    QString value;
    QList<Row> children = {};
};

QString boolAsText(bool value)
{
    return value ? "True" : "False";
}

QString directionAsText(Qt::LayoutDirection direction)
{
    return direction == Qt::LeftToRight ? "Left to Right" : (direction == Qt::RightToLeft ? "Right to Left" : "Unknown");
}

QList<Row> rowsOf(const Cell &cell)
{
    QString value;
    QDebug(&value).nospace().noquote() << cell.value();
    return {
        {"Column", QString::number(cell.column())},
        {"Row", QString::number(cell.row())},
        {"Name", cell.name()},
        {"Full Name", cell.fullName()},
        {"Default", boolAsText(cell.isDefault())},
        {"Empty", boolAsText(cell.isEmpty())},
        {"Formula", boolAsText(cell.isFormula())},
        {"Text", cell.userInput()},
        {"Text (Displayed)", cell.displayText().replace('\n', "\\n")},
        {"Value", value},
        {"Link", cell.link()},
        {"Width", QString::number(cell.width())},
        {"Height", QString::number(cell.height())},
    };
}

QList<Row> rowsOf(const Style &style)
{
    return {
        {"Style Name", style.parentName()},
        {"Angle", QString::number(style.angle())},
        {"Multirow", boolAsText(style.wrapText())},
        {"Protected", boolAsText(!style.notProtected())},
        {"Vertical Text", boolAsText(style.verticalText())},
        {"Currency symbol", style.currency().symbol()},
        {"Currency code", style.currency().code()},
        {"Flags", QString(), {
                                 {"Border (left)", boolAsText(style.hasAttribute(Style::LeftPen))},
                                 {"Border (right)", boolAsText(style.hasAttribute(Style::RightPen))},
                                 {"Border (top)", boolAsText(style.hasAttribute(Style::TopPen))},
                                 {"Border (bottom)", boolAsText(style.hasAttribute(Style::BottomPen))},
                             }},
        {"Border pen width (bottom)", QString::number(style.bottomBorderPen().width())},
    };
}

void append(QTreeWidgetItem *parent, const QList<Row> &rows)
{
    for (const Row &row : rows)
        append(new QTreeWidgetItem(parent, {row.key, row.value}), row.children);
}
}

Inspector::Inspector(const Cell &cell)
{
    setFaceType(KPageDialog::Tabbed);
    setWindowTitle("Inspector");
    setStandardButtons(QDialogButtonBox::Close);
    const auto addTree = [this](const QString &title, const QStringList &headers) {
        auto *const tree = new QTreeWidget;
        tree->setHeaderLabels(headers);
        addPage(tree, title);
        return tree->invisibleRootItem();
    };
    append(addTree("Cell", {"Key", "Value"}), rowsOf(cell));
    append(addTree("Style", {"Key", "Value"}), rowsOf(cell.style()));
    append(addTree("Sheet", {"Key", "Value"}), {{"Name", cell.sheet()->sheetName()}, {"Layout Direction", directionAsText(cell.sheet()->layoutDirection())}});

    QTreeWidgetItem *const readers = addTree("Dependencies", {"Cell", "Content"});
    const Region region = cell.sheet()->map()->dependencyManager()->consumingRegion(cell);
    for (const Region::Element &element : region) {
        const QRect rect = element.rect();
        for (int column = rect.left(); column <= rect.right(); ++column) {
            for (int row = rect.top(); row <= rect.bottom(); ++row)
                new QTreeWidgetItem(readers, {Cell::fullName(element.sheet(), column, row), QString()});
        }
    }
    resize(350, 400);
}
