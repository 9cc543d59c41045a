// SPDX-License-Identifier: LGPL-2.0-or-later
// Regions as text: in formulas "'My Sheet'!$A$1:B2;C3", in ODF addresses "'My Sheet'.$A$1:'My Sheet'.B2 .C3".
#include "Region.h"

#include "Cell.h"
#include "Map.h"
#include "ReferenceText.h"
#include "Sheet.h"

#include <algorithm>

namespace Orvanta::Abacon
{
using namespace ReferenceText;

namespace
{
/// Writes whole columns ("A:C") and rows ("1:3") as the corners of what they cover.
void completeCorners(QString &first, QString &last)
{
    // Both corners must be readable as labels. Otherwise they stay as they are, and Point refuses
    // what is no cell.
    const std::optional<CellLabel> from = CellLabel::parse(first);
    const std::optional<CellLabel> to = CellLabel::parse(last);
    if (!from || !to)
        return;
    // A mixture such as "A:1" or "A1:A" fits neither branch, so it stays incomplete and doesn't
    // become a range.
    if (!from->row && !to->row) {
        first += "1";
        last += QString::number(lastRow);
    } else if (!from->column && !to->column) {
        // "2:$3" becomes "A2" and "AVLG$3": the column goes in front of the dollar sign of the
        // row.
        first.prepend("A");
        last.prepend(Cell::columnName(lastColumn));
    }
}

QString sheetPrefix(const Region::Element &element, Sheet *originSheet)
{
    // The prefix is left out for the origin sheet and for elements without a sheet. With a null
    // origin, each element that has a sheet gets one.
    Sheet *const sheet = element.sheet();
    return sheet && sheet != originSheet ? Region::quotedSheetName(sheet->sheetName()) + '!' : QString();
}
}

Region::Point::Point(const QString &text)
{
    const std::optional<CellLabel> label = CellLabel::parse(text);
    if (!label || !label->column || !label->row || !label->isOnSheet()) // "Budget2024" is no cell at the sheet's edge
        return;
    *this = Point(label->column, label->row);
    // The assignment above replaces the whole point, so the dollar signs can be noted only after
    // it.
    setColumnFixed(label->columnFixed);
    setRowFixed(label->rowFixed);
}

Region::Range::Range(const QString &text)
{
    const int colon = text.indexOf(':');
    if (colon < 0)
        return;
    QString first = text.left(colon);
    QString last = text.mid(colon + 1);
    completeCorners(first, last);
    *this = Range(Point(first), Point(last));
}

Region::Region(const QString &text, const Map *map, Sheet *fallbackSheet)
    : m_map(map)
{
    if (text.isEmpty())
        return;
    // The first reference to a missing sheet ends the loop. What was read before it stays, what
    // follows is dropped: "A1;Nowhere!B1;C3" gives A1.
    for (const QString &reference : split(text, ';')) {
        if (!appendReference(reference, fallbackSheet))
            break;
    }
}

/// False if the reference names a sheet that isn't there.
bool Region::appendReference(const QString &text, Sheet *fallbackSheet)
{
    // Without an exclamation mark this is 0, and no label is parsed. "A1" is therefore looked up
    // as a named area first, while "Plain!A1" goes straight to the cell.
    const int label = text.lastIndexOf('!') + 1;
    const std::optional<CellLabel> cell = label > 0 ? CellLabel::parse(QStringView(text).mid(label)) : std::nullopt;
    if (m_map && !(cell && cell->isCell())) { // behind a sheet, names that look like one have quotes
        const Region area = m_map->namedArea(withoutQuotes(text), fallbackSheet);
        if (area.isValid()) {
            append(area);
            return true;
        }
    }

    // Without a colon this is -1, for which left() returns the whole text.
    const int colon = indexOf(text, ':');
    QString first = text.left(colon);
    Sheet *const firstSheet = filterSheetName(first);
    // filterSheetName() removes the prefix of a sheet it has found, so a remaining exclamation
    // mark means that the sheet is unknown or that there is no map.
    if (first.contains('!'))
        return false;
    Sheet *const sheet = firstSheet ? firstSheet : fallbackSheet;
    if (colon < 0) {
        m_cells.append(Point(first));
        m_cells.last().setSheet(sheet);
        return true;
    }

    QString last = text.mid(colon + 1);
    // Null if the second corner names no sheet; the range then stays on the sheet of the first
    // corner.
    Sheet *const lastSheet = filterSheetName(last);
    if (last.contains('!'))
        return false;
    // The sheet names must be gone by now, since CellLabel::parse() expects a bare label.
    completeCorners(first, last);
    const Point topLeft(first);
    const Point bottomRight(last);
    if (topLeft.isValid() && bottomRight.isValid()) {
        if (sheet && lastSheet && sheet != lastSheet) // "B5:Dec!B5" begins on the formula's own sheet
            return appendSheetSpan(topLeft, bottomRight, sheet, lastSheet);
        m_cells.append(Range(topLeft, bottomRight));
    } else {
        m_cells.append(topLeft.isValid() ? bottomRight : topLeft); // no cell: half a range would be other cells
    }
    m_cells.last().setSheet(sheet);
    return true;
}

/// "Jan!B5:Dec!B5": the same cells on each sheet from the first to the last.
bool Region::appendSheetSpan(const Point &from, const Point &to, Sheet *first, Sheet *last)
{
    // The map exists here: the caller needs a last sheet for a span, and filterSheetName() finds
    // none without a map.
    const QList<Sheet *> sheets = m_map->sheetList();
    // The sheets may be named in either order. The braces matter: this form of std::minmax returns
    // values, whereas the one with two arguments would return references to temporaries.
    const auto [begin, end] = std::minmax({sheets.indexOf(first), sheets.indexOf(last)});
    for (int i = std::max(begin, 0); i <= end; ++i) {
        m_cells.append(Range(from, to));
        m_cells.last().setSheet(sheets.at(i));
    }
    return true;
}

// Cuts the sheet's name off the text and returns the sheet. If none is found, the text stays
// unchanged, which is how appendReference() notices a missing sheet.
Sheet *Region::filterSheetName(QString &text) const
{
    if (!m_map)
        return nullptr;
    // The last mark counts, because a quoted name may contain some itself, as in "'a;b:c!d'!A1".
    int end = text.lastIndexOf('!');
    if (end < 0)
        end = text.lastIndexOf('.');
    if (end < 0)
        return nullptr;

    // The name is tried as written first, so a sheet whose own name begins with a dollar sign or
    // has apostrophes is found before anything is stripped.
    QString name = text.left(end);
    Sheet *sheet = m_map->findSheet(name);
    if (!sheet && name.startsWith('$')) // "$Sheet1.A1", as INDIRECT may find it
        name.remove(0, 1);
    if (!sheet)
        sheet = m_map->findSheet(withoutQuotes(name));
    if (!sheet)
        sheet = m_map->findSheet(withoutQuotes(name).replace("''", "'"));
    if (sheet)
        text.remove(0, end + 1);
    return sheet;
}

// A name goes without quotes if it consists of letters, digits and underscores and doesn't begin
// with a digit. An empty name gets quotes, "2024" becomes "'2024'", and "It's" becomes "'It''s'".
QString Region::quotedSheetName(const QString &name)
{
    const auto isPlain = [](QChar c) { return c.isLetterOrNumber() || c == '_'; };
    if (!name.isEmpty() && !name.at(0).isDigit() && std::all_of(name.begin(), name.end(), isPlain))
        return name;
    return '\'' + QString(name).replace('\'', "''") + '\'';
}

QString Region::Element::name(Sheet *originSheet) const
{
    const QString first = sheetPrefix(*this, originSheet) + CellLabel{m_rect.left(), m_rect.top(), m_leftFixed, m_topFixed}.text();
    return m_type == Cell ? first : first + ':' + CellLabel{m_rect.right(), m_rect.bottom(), m_rightFixed, m_bottomFixed}.text();
}

QString Region::name(Sheet *originSheet) const
{
    QStringList names;
    names.reserve(m_cells.count());
    for (const Element &element : *this)
        names.append(element.name(originSheet));
    return names.join(';');
}

QString Region::saveOdf() const
{
    return saveOdf(name());
}

namespace
{
// Where the sheet's name begins behind the quoted path: in "'a.ods'#Data" the closing apostrophe
// is at 6, so the result is 8. Ask isInOtherDocument() first, as a text without that mark would
// give 1.
int externalSheetAt(const QString &sheetName)
{
    return sheetName.indexOf("'#") + 2;
}

/// A cell of an ODF address: "$'My Sheet'.$A$1".
struct OdfCell {
    QString sheet;
    QString label;

    explicit OdfCell(QString text)
    {
        // Finds the last dot outside quotes. If there is none, the whole text becomes the label
        // and the sheet stays empty.
        int dot = -1;
        for (int next = indexOf(text, '.'); next >= 0; next = indexOf(text, '.', next + 1))
            dot = next;
        label = text.mid(dot + 1);
        text.truncate(std::max(dot, 0));
        // The sheet is absolute in any case, with or without a dollar sign.
        sheet = withoutQuotes(text.startsWith('$') ? text.mid(1) : text);
        if (Region::isInOtherDocument(sheet)) { // references have more signs than the name: "'file:///budget.ods'#$'My Data'"
            const int start = externalSheetAt(sheet);
            const QString name = sheet.mid(start);
            sheet = sheet.left(start) + withoutQuotes(name.startsWith('$') ? name.mid(1) : name);
        }
    }
};

/// "$A$1", as nearly all references in formulas are: cells of the same sheet, which need no closer look
bool isPlainLabel(const QStringRef &text)
{
    return std::all_of(text.begin(), text.end(), [](QChar sign) { return sign.isLetterOrNumber() || sign == '$'; });
}

}

bool Region::isInOtherDocument(const QString &sheetName)
{
    return sheetName.startsWith('\'') && sheetName.contains("'#");
}

QString Region::loadOdf(const QString &address)
{
    // Ranges and lists contain colons or blanks and so take the long way below.
    if (address.startsWith('.') && isPlainLabel(address.midRef(1)))
        return address.mid(1);
    QStringList references;
    for (const QString &reference : split(address, ' ')) {
        // One lost part makes the whole reference invalid, so its sheet is dropped as well:
        // "Sheet1.#REF!#REF!" becomes "#REF!".
        if (reference.contains("#REF!")) {
            references.append("#REF!");
            continue;
        }
        const int colon = indexOf(reference, ':');
        OdfCell first(reference.left(colon));
        const QString sheet = first.sheet.isEmpty() ? QString() : quotedSheetName(first.sheet) + '!';
        if (colon < 0) {
            references.append(sheet + first.label);
            continue;
        }
        OdfCell last(reference.mid(colon + 1));
        // Formulas name the sheet once if both corners share it: "S.A1:S.B2" becomes "S!A1:B2",
        // but "Jan.B5:Dec.B5" keeps both.
        const bool spansSheets = !last.sheet.isEmpty() && last.sheet != first.sheet;
        references.append(sheet + first.label + ':' + (spansSheets ? quotedSheetName(last.sheet) + '!' : QString()) + last.label);
    }
    return references.join(';');
}

namespace
{
/// Whole rows name no columns: other programs have more or fewer of them.
void shortenRows(QStringList &corners)
{
    if (corners.size() != 2)
        return;
    const auto labelStart = [](const QString &corner) { return corner.lastIndexOf('!') + 1; };
    std::optional<CellLabel> labels[2];
    for (int i = 0; i < 2; ++i)
        labels[i] = CellLabel::parse(QStringView(corners[i]).mid(labelStart(corners[i])));
    // Undoes what completeCorners() does to rows: "A2:AVLG$3" becomes "2:$3" again. A range that
    // misses either edge column, or has a corner without a row, stays as it is.
    if (!labels[0] || !labels[1] || labels[0]->column != 1 || labels[1]->column != lastColumn || !labels[0]->row || !labels[1]->row)
        return;
    for (int i = 0; i < 2; ++i) {
        labels[i]->column = 0;
        corners[i] = corners[i].left(labelStart(corners[i])) + labels[i]->text();
    }
}

QString odfAddress(const QString &text, const QString &sheetMark)
{
    // isPlainLabel() accepts an empty text as well, which would come out as a lone dot.
    if (!text.isEmpty() && isPlainLabel(QStringRef(&text)))
        return '.' + text;
    QStringList references;
    for (const QString &reference : split(text, ';')) {
        // Kept from corner to corner, so that a second one without a sheet can repeat the first
        // one's.
        QString sheet;
        QStringList cells;
        QStringList corners = split(reference, ':');
        shortenRows(corners);
        for (const QString &cell : qAsConst(corners)) {
            const int end = cell.lastIndexOf('!');
            // An exclamation mark with no name before it can't be converted, so the whole text is
            // returned unchanged, including any parts already done.
            if (end == 0)
                return text;
            if (end > 0) {
                const QString name = withoutQuotes(cell.left(end));
                const int start = Region::isInOtherDocument(name) ? externalSheetAt(name) : 0;
                sheet = start > 0 ? name.left(start) + '$' + Region::quotedSheetName(name.mid(start)) : sheetMark + Region::quotedSheetName(name);
            }
            // Others read only one path in a range; formulas there name the sheet once, too.
            const bool isSaid = end < 0 && !cells.isEmpty() && (!sheetMark.isEmpty() || Region::isInOtherDocument(sheet));
            // "Sheet1!$A$1:$B$2" becomes "Sheet1.$A$1:Sheet1.$B$2" without a sheet mark, and
            // "$Sheet1.$A$1:.$B$2" with "$" as the mark.
            cells.append((isSaid ? QString() : sheet) + '.' + cell.mid(end + 1));
        }
        references.append(cells.join(':'));
    }
    return references.join(' ');
}
}

QString Region::saveOdf(const QString &text)
{
    return odfAddress(text, QString());
}

QString Region::saveOdfReference(const QString &text)
{
    return odfAddress(text, "$");
}
}
