// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Util.h"

#include "ReferenceText.h"

#include <VyUnit.h>
#include <VyXmlElement.h>

#include <QDomDocument>
#include <QLoggingCategory>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
// Recognizes cell labels and links into the workbook, and converts fonts and pens to XML
// attributes or ODF border texts and back. Qt lacks a style for double lines, so
// Qt::CustomDashLine stands for them throughout, and both pen readers set it through
// setPenStyle(). The ODF functions share one table of style words, which is searched by style for
// writing and by word for reading. This log category starts at warnings, so the debug message
// about unknown styles is silent unless someone enables it.
Q_LOGGING_CATEGORY(labels, "orvanta.abacon.labels", QtWarningMsg)
}

bool Util::isCellReference(const QString &text, int start)
{
    // A negative start counts as 0. The rest of the text must be a label to its end: "A1 " with a
    // blank is none.
    const std::optional<CellLabel> label = CellLabel::parse(QStringView(text).mid(std::max(start, 0)));
    return label && label->isCell();
}

bool Util::localReferenceAnchor(const QString &target)
{
    // A target is local unless it begins with one of these, so an empty one is local, too.
    static const char *const schemes[] = {"http://", "https://", "mailto:", "ftp://", "file:"};
    return std::none_of(std::begin(schemes), std::end(schemes), [&](const char *scheme) { return target.startsWith(scheme); });
}

QDomElement Util::fontToXml(const QString &tag, const QFont &font, QDomDocument &doc)
{
    QDomElement element = doc.createElement(tag);
    element.setAttribute("family", font.family());
    // Qt gives -1 for a font sized in pixels. fontFromXml() ignores sizes that aren't above zero
    // and keeps the default.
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
    // Qt's font weights end at 99 here, so a value of 400 is cut to 99.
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
    // Written as the number of the Qt::PenStyle, so penFromXml() relies on those values staying
    // the same.
    element.setAttribute("style", pen.style());
    element.setAttribute("width", pen.widthF());
    return element;
}

/// Qt has no style for double lines. This one is drawn without gaps.
static constexpr Qt::PenStyle doubleLine = Qt::CustomDashLine;

static void setPenStyle(QPen &pen, Qt::PenStyle style)
{
    // setDashPattern() switches the pen to the custom style by itself. A dash of 1 with a gap of 0
    // leaves no holes.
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
    const double width = element.attribute("width").toDouble(&hasWidth);
    // An incomplete or unknown pen gives Qt's default one, solid and black. The range check must
    // precede the cast to Qt::PenStyle below.
    if (!hasStyle || !hasWidth || style < Qt::NoPen || style > doubleLine)
        return QPen();
    QPen pen(QColor(element.attribute("color")), std::max(width, 0.0));
    setPenStyle(pen, Qt::PenStyle(style));
    return pen;
}

namespace
{
// The order counts: encodePen() takes the first word with the pen's style. Words further down for
// the same style, such as "dot-dash", are understood in reading but not written.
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
    // A width of 0 is written as 1pt.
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

    // The sections are width, style and colour, in this order. value() gives an empty string for
    // those that are absent, so short texts need no check.
    const QStringList sections = text.split(' ');
    QPen pen;
    const auto width = std::find_if(std::begin(penWidths), std::end(penWidths), [&](const auto &width) { return sections.value(0) == width.odf; });
    // A named width wins. Otherwise the length is read with its unit and limited: "1in" gives 72
    // points, "1e300pt" gives 1000.
    pen.setWidthF(width != std::end(penWidths) ? width->points : qBound(0.0, VyUnit::parseValue(sections.value(0), 1.0), widestPen));
    // An unknown word leaves the pen solid, as it was constructed.
    const auto word = std::find_if(std::begin(penWords), std::end(penWords), [&](const auto &word) { return sections.value(1) == word.odf; });
    if (word != std::end(penWords))
        setPenStyle(pen, word->style);
    else
        qCDebug(labels) << " style undefined :" << sections.value(1);
    pen.setColor(QColor(sections.value(2)));
    return pen;
}
}
