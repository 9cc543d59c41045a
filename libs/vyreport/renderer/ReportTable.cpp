// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ReportTable.h"

#include "ORODocument.h"
#include "OROPrimitives.h"
#include "OROSection.h"

namespace
{
// Turns the sections of a laid-out document into table data. `rows` picks the sections that become
// rows, `cells` groups the primitives of one section into the cells of its row, and `textColor`
// gives the colour in which to write a cell. Text boxes and check marks count as text, pictures
// get cells of their own, and other primitives are left out. The results hold plain pointers into
// the document, so they must not outlive its sections and primitives.
bool isPicture(const OROPrimitive &primitive)
{
    return primitive.type() == OROImage::Image || primitive.type() == OROPicture::Picture;
}

/// Null for what has no text.
QString textOf(const OROPrimitive &primitive)
{
    // An empty box has to differ from a primitive without text: `cells` skips null strings, but
    // makes a cell for an empty one.
    if (primitive.type() == OROTextBox::TextBox)
        return static_cast<const OROTextBox &>(primitive).text() + QString(""); // never null
    if (primitive.type() == OROCheck::Check)
        return static_cast<const OROCheck &>(primitive).value() ? "☒" : "☐";
    return {};
}
}

QVector<OROSection *> ReportTable::rows(const ORODocument &document, bool withPageSections)
{
    QVector<OROSection *> rows;
    bool hasPageHeader = false;
    for (int i = 0; i < document.sections(); ++i) {
        OROSection *const section = document.section(i);
        switch (section->type()) {
        case ZpSectionData::ReportHeader:
        case ZpSectionData::ReportFooter:
        case ZpSectionData::GroupHeader:
        case ZpSectionData::GroupFooter:
        case ZpSectionData::Detail:
            rows << section;
            break;
        case ZpSectionData::PageHeaderAny:
            if (withPageSections && !std::exchange(hasPageHeader, true))
                rows << section;
            break;
        case ZpSectionData::PageFooterAny:
            // Only the very last section of the document qualifies, so the footers of earlier
            // pages never get between the rows.
            if (withPageSections && i == document.sections() - 1)
                rows << section;
            break;
        default:
            break;
        }
    }
    return rows;
}

QVector<ReportTable::Cell> ReportTable::cells(OROSection &section, bool byPlace)
{
    QVector<const OROPrimitive *> primitives;
    for (int i = 0; i < section.primitives(); ++i)
        primitives << section.primitive(i);
    // Brings boxes of the same column next to each other, from the top down, so that comparing
    // with the last cell is enough below.
    std::stable_sort(primitives.begin(), primitives.end(), [](const OROPrimitive *a, const OROPrimitive *b) {
        return a->position().x() != b->position().x() ? a->position().x() < b->position().x() : a->position().y() < b->position().y();
    });

    QVector<Cell> cells;
    for (const OROPrimitive *primitive : qAsConst(primitives)) {
        const QString text = textOf(*primitive);
        if (text.isNull()) {
            // A picture also ends a text cell: text, picture and text below each other at the same
            // x give three cells.
            if (isPicture(*primitive))
                cells.append({primitive, false, {}});
            continue;
        }
        const QPointF place = primitive->position();
        const auto belongsTo = [&](const Cell &cell) {
            const QPointF other = cell.primitive->position();
            return cell.isText && (byPlace ? other == place : other.x() == place.x());
        };
        if (cells.isEmpty() || !belongsTo(cells.last()))
            cells.append({primitive, true, {}});
        // An empty box adds no line, though its cell exists by now; "a\nb" adds two.
        if (!text.isEmpty())
            cells.last().lines += text.split('\n');
    }
    return cells;
}

QColor ReportTable::textColor(const Cell &cell)
{
    // Check marks are text cells too, but no text boxes, so the type must be tested before the
    // cast.
    if (cell.primitive->type() != OROTextBox::TextBox)
        return Qt::black;
    const QColor color = static_cast<const OROTextBox *>(cell.primitive)->textStyle().foregroundColor;
    return color.isValid() ? color : QColor(Qt::black);
}
