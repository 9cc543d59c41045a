// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BuiltInTableStyles.h"

#include <algorithm>
#include <iterator>

namespace REVAZIV
{
namespace
{
// Writes the DrawingML definition of a table style from two constant tables. The first maps an id
// to a look and a theme colour; the second lists, for each look, the parts of the table with their
// text colour, lines and fill. builtInTableStyle finds the id, then joins the markup of the parts
// that have the same look, putting in the style's colour where a part asks for it. A further
// colour of a look thus needs one more row in the first table, while a new look needs an
// enumerator and its own parts.
enum Look {
    Grid,
    Medium1,
    Medium2,
    Medium3,
    Medium4,
};

// Ties an id to its look. The id is compared as it stands, braces and capitals included.
struct Style {
    const char *id;
    Look look;
    const char *color; ///< Of the theme.
};
// clang-format off
constexpr Style styles[] = {
    {"{5940675A-B579-460E-94D1-54222C63F5DA}", Grid, "tx1"},
    {"{793D81CF-94F2-401A-BA57-92F5A7B2D0C5}", Medium1, "dk1"},     {"{B301B821-A1FF-4177-AEE7-76D212191A09}", Medium1, "accent1"},
    {"{9DCAF9ED-07DC-4A11-8D7F-57B35C25682E}", Medium1, "accent2"}, {"{1FECB4D8-DB02-4DC6-A0A2-4F2EBAE1DC90}", Medium1, "accent3"},
    {"{1E171933-4619-4E11-9A3F-F7608DF75F80}", Medium1, "accent4"}, {"{FABFCF23-3B69-468F-B69F-88F6DE6A72F2}", Medium1, "accent5"},
    {"{10A1B5D5-9B99-4C35-A422-299274C87663}", Medium1, "accent6"},
    {"{073A0DAA-6AF3-43AB-8588-CEC1D06C72B9}", Medium2, "dk1"},     {"{5C22544A-7EE6-4342-B048-85BDC9FD1C3A}", Medium2, "accent1"},
    {"{21E4AEA4-8DFA-4A89-87EB-49C32662AFE0}", Medium2, "accent2"}, {"{F5AB1C69-6EDB-4FF4-983F-18BD219EF322}", Medium2, "accent3"},
    {"{00A15C55-8517-42AA-B614-E9B94910E393}", Medium2, "accent4"}, {"{7DF18680-E054-41AD-8BC1-D1AEF772440D}", Medium2, "accent5"},
    {"{93296810-A885-4BE3-A3E7-6D5BEEA58F35}", Medium2, "accent6"},
    {"{8EC20E35-A176-4012-BC5E-935CFFF8708E}", Medium3, "dk1"},     {"{6E25E649-3F16-4E02-A733-19D2CDBF48F0}", Medium3, "accent1"},
    {"{85BE263C-DBD7-4A20-BB59-AAB30ACAA65A}", Medium3, "accent2"}, {"{EB344D84-9AFB-497E-A393-DC336BA19D2E}", Medium3, "accent3"},
    {"{EB9631B5-78F2-41C9-869B-9F39066F8104}", Medium3, "accent4"}, {"{74C1A8A3-306A-4EB7-A6B1-4F7E0EB9C5D6}", Medium3, "accent5"},
    {"{2A488322-F2BA-4B5B-9748-0D474271808F}", Medium3, "accent6"},
    {"{D7AC3CCA-C797-4891-BE02-D94E43425B78}", Medium4, "dk1"},     {"{69CF1AB2-1976-4502-BF36-3FF5EA218861}", Medium4, "accent1"},
    {"{8A107856-5554-42FB-B03E-39F5DBC370BA}", Medium4, "accent2"}, {"{0505E3EF-67EA-436B-97B2-0124C06EBD24}", Medium4, "accent3"},
    {"{C4B1156A-380E-4F78-BDF5-A606A8083BF9}", Medium4, "accent4"}, {"{22838BEF-8BB2-4498-84A7-C5851F593DF1}", Medium4, "accent5"},
    {"{16D9F66E-5EB9-4882-86FB-DCBF35E3C3E4}", Medium4, "accent6"},
};

// Being null, it can be told from a colour name by comparing pointers. It has to be replaced
// before the text is used, which the lambda in markupOf does for the line and fill colours; the
// text colour is used directly and must not be this.
constexpr const char *own = nullptr; // the colour of the style
constexpr const char *all = "left right top bottom insideH insideV", *none = "";

// One element of the style as a look defines it. For example, the last row of Medium1 has dk1
// text, a line of 4 points at the top in the style's colour and a fill of lt1 at 100 percent.
struct Part {
    Look look;
    const char *element;
    const char *text; ///< Its colour; empty: as in the whole table.
    const char *sides; ///< That have a line.
    int width; ///< Of these lines, in points.
    const char *line;
    // Where this is 0, the part has no fill element at all, and the value of `fill` doesn't
    // matter.
    int share; ///< Of the fill's colour, percent; 0: no fill.
    const char *fill;
};
// The parts are written in the order of this table, so within a look the whole table comes first,
// then the bands, the columns and the rows.
constexpr Part parts[] = {
    {Grid, "wholeTbl", "tx1", all, 1, own, 0, own},
    {Medium1, "wholeTbl", "dk1", "left right top bottom insideH", 1, own, 100, "lt1"},
    {Medium1, "band1H", "", none, 0, own, 20, own},            {Medium1, "band1V", "", none, 0, own, 20, own},
    {Medium1, "lastCol", "dk1", none, 0, own, 0, own},         {Medium1, "firstCol", "dk1", none, 0, own, 0, own},
    {Medium1, "lastRow", "dk1", "top", 4, own, 100, "lt1"},    {Medium1, "firstRow", "lt1", none, 0, own, 100, own},
    {Medium2, "wholeTbl", "dk1", all, 1, "lt1", 20, own},
    {Medium2, "band1H", "", none, 0, own, 40, own},            {Medium2, "band1V", "", none, 0, own, 40, own},
    {Medium2, "lastCol", "lt1", none, 0, own, 100, own},       {Medium2, "firstCol", "lt1", none, 0, own, 100, own},
    {Medium2, "lastRow", "lt1", "top", 3, "lt1", 100, own},    {Medium2, "firstRow", "lt1", "bottom", 3, "lt1", 100, own},
    {Medium3, "wholeTbl", "dk1", "top bottom", 2, "dk1", 100, "lt1"},
    {Medium3, "band1H", "", none, 0, own, 20, "dk1"},          {Medium3, "band1V", "", none, 0, own, 20, "dk1"},
    {Medium3, "lastCol", "lt1", none, 0, own, 100, own},       {Medium3, "firstCol", "lt1", none, 0, own, 100, own},
    {Medium3, "lastRow", "dk1", "top", 4, "dk1", 100, "lt1"},  {Medium3, "firstRow", "lt1", "bottom", 2, "dk1", 100, own},
    {Medium4, "wholeTbl", "dk1", all, 1, own, 20, own},
    {Medium4, "band1H", "", none, 0, own, 40, own},            {Medium4, "band1V", "", none, 0, own, 40, own},
    {Medium4, "lastCol", "dk1", none, 0, own, 0, own},         {Medium4, "firstCol", "dk1", none, 0, own, 0, own},
    {Medium4, "lastRow", "dk1", "top", 2, own, 20, own},       {Medium4, "firstRow", "dk1", none, 0, own, 20, own},
};
// clang-format on

QString solidFill(const QString &color, int share)
{
    // The tint is in thousandths of a percent: a share of 20 becomes 20000, which is a fifth of
    // the colour and the rest white, and 100 leaves the colour as it is.
    return QStringLiteral("<a:solidFill><a:schemeClr val=\"%1\"><a:tint val=\"%2\"/></a:schemeClr></a:solidFill>").arg(color).arg(share * 1000);
}

QString markupOf(const Part &part, const QString &ownColor)
{
    constexpr int emuPerPoint = 12700;
    // Takes the style's colour for the null marker and the given name otherwise.
    const auto color = [&](const char *name) { return name == own ? ownColor : QString::fromLatin1(name); };
    const QString element = QString::fromLatin1(part.element);
    // Boldness follows from the element's name: first and last rows and columns are bold, the
    // whole table and the bands are not. A new part whose name starts this way becomes bold too.
    const bool isBold = element.startsWith("first") || element.startsWith("last");
    QString lines;
    // Skipping empty parts makes an empty list of sides give no lines at all. A line of 3 points
    // is written as 3 * 12700 = 38100 EMU, with its colour at full strength.
    for (const QString &side : QString::fromLatin1(part.sides).split(' ', Qt::SkipEmptyParts))
        lines += QStringLiteral("<a:%1><a:ln w=\"%2\">%3</a:ln></a:%1>").arg(side).arg(part.width * emuPerPoint).arg(solidFill(color(part.line), 100));
    // Without a text colour the element stays empty, so that the part doesn't override the colour
    // set for the whole table.
    const QString text = *part.text ? QStringLiteral("<a:fontRef idx=\"minor\"/><a:schemeClr val=\"%1\"/>").arg(part.text) : QString();
    const QString fill = part.share > 0 ? "<a:fill>" + solidFill(color(part.fill), part.share) + "</a:fill>" : QString();
    return QStringLiteral("<a:%1><a:tcTxStyle%2>%3</a:tcTxStyle><a:tcStyle><a:tcBdr>%4</a:tcBdr>%5</a:tcStyle></a:%1>")
        .arg(element, isBold ? " b=\"on\"" : "", text, lines, fill);
}
}

QString builtInTableStyle(const QString &id)
{
    // A linear search is enough for this short table; an id that isn't in it gives an empty
    // string.
    const auto style = std::find_if(std::begin(styles), std::end(styles), [&](const Style &each) { return id == QLatin1String(each.id); });
    if (style == std::end(styles))
        return QString();
    QString markup;
    for (const Part &part : parts) {
        if (part.look == style->look)
            markup += markupOf(part, QString::fromLatin1(style->color));
    }
    return QStringLiteral("<a:tblStyleLst xmlns:a=\"http://schemas.openxmlformats.org/drawingml/2006/main\"><a:tblStyle styleId=\"%1\">%2</a:tblStyle></a:tblStyleLst>").arg(id, markup);
}
}
