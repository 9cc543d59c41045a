// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Util.h"

#include "Cell.h"
#include "Formula.h"
#include "Limits.h"

#include <VyUnit.h>
#include <VyXmlElement.h>

#include <QDomDocument>
#include <QLoggingCategory>
#include <QRegularExpression>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
Q_LOGGING_CATEGORY(labels, "orvanta.abacon.labels", QtWarningMsg)

bool isLetter(QChar c)
{
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}

bool isDigit(QChar c)
{
    return c >= '0' && c <= '9';
}
}

int Util::decodeColumnLabelText(const QString &label)
{
    int end = label.startsWith('$');
    qint64 column = 0;
    for (; end < label.length() && isLetter(label.at(end)); ++end)
        column = std::min<qint64>(column * 26 + (label.at(end).toUpper().unicode() - 'A' + 1), INT_MAX);
    if (end == 0)
        qCDebug(labels) << "No column label text found for col:" << label;
    return column;
}

int Util::decodeRowLabelText(const QString &label)
{
    int start = label.length();
    while (start > 0 && isDigit(label.at(start - 1)))
        --start;
    const QStringRef column = label.leftRef(start);
    const bool isLabel = start < label.length() && std::any_of(column.begin(), column.end(), isLetter)
        && QRegularExpression("\\A\\$?[A-Za-z]+\\$?\\z").match(column).hasMatch();
    return isLabel ? label.midRef(start).toInt() : 0;
}

QString Util::encodeColumnLabelText(int column)
{
    return Cell::columnName(column);
}

bool Util::isCellReference(const QString &text, int start)
{
    int i = std::max(start, 0);
    const auto skipDollar = [&] { i += i < text.length() && text.at(i) == '$'; };

    skipDollar();
    int column = 0;
    const int letters = i;
    for (; i < text.length() && isLetter(text.at(i)) && column <= lastColumn; ++i)
        column = column * 26 + (text.at(i).toUpper().unicode() - 'A' + 1);
    // "Sales2010" looks like a cell, but is beyond the last column: a name.
    if (i == letters || column > lastColumn)
        return false;

    skipDollar();
    int row = 0;
    const int digits = i;
    for (; i < text.length() && isDigit(text.at(i)) && row <= lastRow; ++i)
        row = row * 10 + text.at(i).digitValue();
    return i > digits && i == text.length() && row <= lastRow;
}

QString Util::adjustFormulaReference(const QString &formula, int originRow, int originColumn, int newRow, int newColumn)
{
    static const QRegularExpression label("(\\$?)([A-Za-z]+)(\\$?)([0-9]+)");
    Formula original;
    original.setExpression(formula);
    return original.withReferences([&](const Token &token) {
        const int sheetEnd = token.source().lastIndexOf('!') + 1;
        QString moved = token.source().left(sheetEnd);
        int copied = sheetEnd;
        for (auto matches = label.globalMatch(token.source(), sheetEnd); matches.hasNext();) {
            const QRegularExpressionMatch match = matches.next();
            int column = decodeColumnLabelText(match.captured(2));
            int row = match.capturedRef(4).toInt();
            if (match.capturedLength(1) == 0)
                column += newColumn - originColumn;
            if (match.capturedLength(3) == 0)
                row += newRow - originRow;
            if (column < 1 || column > lastColumn || row < 1 || row > lastRow)
                return QString("#REF!");
            moved += token.source().midRef(copied, match.capturedStart() - copied) + match.capturedRef(1) + Cell::columnName(column)
                + match.capturedRef(3) + QString::number(row);
            copied = match.capturedEnd();
        }
        return QString(moved + token.source().midRef(copied));
    });
}

bool Util::localReferenceAnchor(const QString &target)
{
    static const char *const schemes[] = {"http://", "https://", "mailto:", "ftp://", "file:"};
    return std::none_of(std::begin(schemes), std::end(schemes), [&](const char *scheme) { return target.startsWith(scheme); });
}

QDomElement Util::fontToXml(const QString &tag, const QFont &font, QDomDocument &doc)
{
    QDomElement element = doc.createElement(tag);
    element.setAttribute("family", font.family());
    element.setAttribute("size", font.pointSizeF());
    element.setAttribute("weight", font.weight());
    if (font.weight() > QFont::Normal)
        element.setAttribute("bold", "yes");
    if (font.style() != QFont::StyleNormal)
        element.setAttribute("italic", "yes");
    if (font.underline())
        element.setAttribute("underline", "yes");
    if (font.strikeOut())
        element.setAttribute("strikeout", "yes");
    return element;
}

QFont Util::fontFromXml(const VyXmlElement &element)
{
    QFont font;
    if (element.hasAttribute("family"))
        font.setFamily(element.attribute("family"));
    bool ok;
    const double size = element.attribute("size").toDouble(&ok);
    if (ok && size > 0)
        font.setPointSizeF(size);
    const int weight = element.attribute("weight").toInt(&ok);
    if (ok)
        font.setWeight(qBound(0, weight, 99));
    if (element.attribute("italic") == "yes")
        font.setItalic(true);
    if (element.attribute("bold") == "yes")
        font.setWeight(QFont::Bold);
    if (element.attribute("underline") == "yes")
        font.setUnderline(true);
    if (element.attribute("strikeout") == "yes")
        font.setStrikeOut(true);
    return font;
}

QDomElement Util::penToXml(const QString &tag, const QPen &pen, QDomDocument &doc)
{
    QDomElement element = doc.createElement(tag);
    element.setAttribute("color", pen.color().name());
    element.setAttribute("style", pen.style());
    element.setAttribute("width", pen.width());
    return element;
}

/// Qt has no style for double lines. This one is drawn without gaps.
static constexpr Qt::PenStyle doubleLine = Qt::CustomDashLine;

static void setPenStyle(QPen &pen, Qt::PenStyle style)
{
    if (style == doubleLine)
        pen.setDashPattern({1, 0});
    else
        pen.setStyle(style);
}

QPen Util::penFromXml(const VyXmlElement &element)
{
    bool hasStyle;
    bool hasWidth;
    const int style = element.attribute("style").toInt(&hasStyle);
    const int width = element.attribute("width").toInt(&hasWidth);
    if (!hasStyle || !hasWidth || style < Qt::NoPen || style > doubleLine)
        return QPen();
    QPen pen(QColor(element.attribute("color")), std::max(width, 0));
    setPenStyle(pen, Qt::PenStyle(style));
    return pen;
}

namespace
{
constexpr struct {
    const char *odf;
    Qt::PenStyle style;
} penWords[] = {
    {"solid", Qt::SolidLine},
    {"double", doubleLine},
    {"dashed", Qt::DashLine},
    {"dotted", Qt::DotLine},
    {"dash-dot", Qt::DashDotLine},
    {"dash-dot-dot", Qt::DashDotDotLine},
    {"dot-dash", Qt::DashDotLine}, // as older files have it
    {"dot-dot-dash", Qt::DashDotDotLine},
    {"double-thin", doubleLine},
    {"fine-dashed", Qt::DashLine},
    {"none", Qt::NoPen},
};
constexpr struct {
    const char *odf;
    qreal points;
} penWidths[] = {{"thin", 0.75}, {"medium", 1.75}, {"thick", 2.5}};
constexpr qreal widestPen = 1000.0;
}

QString Odf::encodePen(const QPen &pen)
{
    if (pen.style() == Qt::NoPen)
        return "none";
    QString text = QString("%1pt ").arg(pen.widthF() > 0 ? pen.widthF() : 1);
    const auto word = std::find_if(std::begin(penWords), std::end(penWords), [&](const auto &word) { return word.style == pen.style(); });
    if (word != std::end(penWords))
        text += word->odf;
    if (pen.color().isValid())
        text += ' ' + pen.color().name();
    return text;
}

QPen Odf::decodePen(const QString &text)
{
    if (text.isEmpty() || text == "none" || text == "hidden")
        return QPen(Qt::NoPen);

    const QStringList sections = text.split(' ');
    QPen pen;
    const auto width = std::find_if(std::begin(penWidths), std::end(penWidths), [&](const auto &width) { return sections.value(0) == width.odf; });
    pen.setWidthF(width != std::end(penWidths) ? width->points : qBound(0.0, VyUnit::parseValue(sections.value(0), 1.0), widestPen));
    const auto word = std::find_if(std::begin(penWords), std::end(penWords), [&](const auto &word) { return sections.value(1) == word.odf; });
    if (word != std::end(penWords))
        setPenStyle(pen, word->style);
    else
        qCDebug(labels) << " style undefined :" << sections.value(1);
    pen.setColor(QColor(sections.value(2)));
    return pen;
}
}
