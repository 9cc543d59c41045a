// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdtTextWalker.h"

#include "BookStyles.h"

#include <QRegularExpression>
#include <QUrl>
#include <VyUnit.h>
#include <VyXmlNS.h>

namespace
{
const QLatin1String headingMark("|outline");
}

struct OdtTextWalker::HandlerOfElement
{
    const QString &ns;
    const char *name; // null for all others of the namespace
    Handler handler; // null for elements whose content counts, but not they themselves
};

const OdtTextWalker::HandlerOfElement *OdtTextWalker::findHandler(const VyXmlElement &element)
{
    static const HandlerOfElement handlers[] = {
        {VyXmlNS::text, "span", &OdtTextWalker::handleSpan},
        {VyXmlNS::text, "p", &OdtTextWalker::handleAnyParagraph},
        {VyXmlNS::text, "h", &OdtTextWalker::handleAnyHeading},
        {VyXmlNS::text, "s", &OdtTextWalker::handleBlank},
        {VyXmlNS::text, "tab", &OdtTextWalker::handleTab},
        {VyXmlNS::text, "line-break", &OdtTextWalker::handleLineBreak},
        {VyXmlNS::text, "a", &OdtTextWalker::handleLink},
        {VyXmlNS::text, "bookmark", &OdtTextWalker::handleBookmark},
        {VyXmlNS::text, "bookmark-start", &OdtTextWalker::handleBookmark},
        {VyXmlNS::text, "note", &OdtTextWalker::handleNote},
        {VyXmlNS::text, "list", &OdtTextWalker::handleList},
        {VyXmlNS::table, "table", &OdtTextWalker::handleTable},
        {VyXmlNS::draw, "frame", &OdtTextWalker::handleFrame},
        {VyXmlNS::draw, "a", nullptr},
        {VyXmlNS::draw, "g", nullptr},
        {VyXmlNS::draw, nullptr, &OdtTextWalker::handleShape},
    };
    for (const HandlerOfElement &candidate : handlers) {
        if (candidate.name ? element.is(candidate.ns, candidate.name) : element.namespaceURI() == candidate.ns)
            return &candidate;
    }
    return nullptr;
}

OdtTextWalker::OdtTextWalker(const BookStyles &styles)
    : m_styles(styles)
{
}

OdtTextWalker::~OdtTextWalker() = default;

void OdtTextWalker::handleInside(const VyXmlElement &element)
{
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
        if (node.isText())
            writer().addTextNode(node.text());
        else
            handleElement(node.toElement());
    }
}

void OdtTextWalker::handleElement(const VyXmlElement &element)
{
    const HandlerOfElement *known = findHandler(element);
    if (known && known->handler)
        (this->*known->handler)(element);
    else if (known || !isHidden(element))
        handleInside(element);
}

void OdtTextWalker::handleBlock(const VyXmlElement &element, Handler handler)
{
    QVector<VyXmlElement> boxes;
    m_waitingBoxes.swap(boxes);
    m_inParagraph = true;
    (this->*handler)(element);
    m_inParagraph = false;
    m_waitingBoxes.swap(boxes);
    for (const VyXmlElement &box : qAsConst(boxes))
        writeBox(box);
}

void OdtTextWalker::handleAnyParagraph(const VyXmlElement &element)
{
    handleBlock(element, &OdtTextWalker::handleParagraph);
}

void OdtTextWalker::handleAnyHeading(const VyXmlElement &element)
{
    handleBlock(element, &OdtTextWalker::handleHeading);
}

void OdtTextWalker::handleList(const VyXmlElement &list)
{
    if (list.firstChildElement().isNull())
        return;
    // A list inside another goes on with its style.
    const QString own = list.attributeNS(VyXmlNS::text, "style-name");
    m_listStyles.append(own.isEmpty() && !m_listStyles.isEmpty() ? m_listStyles.last() : own);
    const QString numbers = m_styles.listNumbers(m_listStyles.last(), m_listStyles.size());

    const HtmlElement output(writer(), numbers.isEmpty() ? "ul" : "ol");
    addListAttributes(list, numbers);
    for (VyXmlElement item = list.firstChildElement(); !item.isNull(); item = item.nextSiblingElement()) {
        const HtmlElement outputItem(writer(), "li");
        handleInside(item);
    }
    m_listStyles.removeLast();
}

void OdtTextWalker::addListAttributes(const VyXmlElement &, const QString &)
{
}

void OdtTextWalker::handleFrame(const VyXmlElement &frame)
{
    QStringList pictures;
    for (VyXmlElement child = frame.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::draw, "text-box"))
            handleShape(child);
        else if (child.is(VyXmlNS::draw, "image"))
            pictures.append(child.attributeNS(VyXmlNS::xlink, "href"));
    }
    if (!pictures.isEmpty())
        handlePicture(frame, pictures);
}

void OdtTextWalker::handleShape(const VyXmlElement &shape)
{
    if (!hasContent(shape))
        return;
    if (m_inParagraph)
        m_waitingBoxes.append(shape);
    else
        writeBox(shape);
}

void OdtTextWalker::writeBox(const VyXmlElement &box)
{
    QVector<QString> listsAround;
    m_listStyles.swap(listsAround);
    {
        const HtmlElement output(writer(), "div");
        handleInside(box);
    }
    m_listStyles.swap(listsAround);
}

void OdtTextWalker::handleLineBreak(const VyXmlElement &)
{
    writer().startElement("br", false);
    writer().endElement();
}

bool OdtTextWalker::isHidden(const VyXmlElement &element)
{
    const QString &name = element.localName();
    if (element.namespaceURI() == VyXmlNS::text)
        return name == "tracked-changes" || name == "script" || name.endsWith("-source") || name.endsWith("-decls");
    if (element.namespaceURI() == VyXmlNS::office)
        return name == "annotation" || name == "forms";
    return element.namespaceURI() == VyXmlNS::svg; // titles and descriptions of shapes
}

void OdtTextWalker::collectTitleText(const VyXmlElement &element, QString &title)
{
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const VyXmlElement child = node.toElement();
        if (child.isNull())
            title += node.text();
        else if (child.is(VyXmlNS::text, "s") || child.is(VyXmlNS::text, "tab") || child.is(VyXmlNS::text, "line-break"))
            title += ' ';
        else if (!child.is(VyXmlNS::text, "note") && !isHidden(child))
            collectTitleText(child, title);
    }
}

QString OdtTextWalker::titleText(const VyXmlElement &element)
{
    QString title;
    collectTitleText(element, title);
    return title.simplified();
}

bool OdtTextWalker::hasContent(const VyXmlElement &element)
{
    for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
        const VyXmlElement child = node.toElement();
        if (child.isNull() ? !node.text().trimmed().isEmpty()
                           : child.is(VyXmlNS::draw, "image") || (!isHidden(child) && hasContent(child)))
            return true;
    }
    return false;
}

void OdtTextWalker::collectRows(const VyXmlElement &element, QVector<VyXmlElement> &headRows, QVector<VyXmlElement> &rows)
{
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::table, "table-row"))
            rows.append(child);
        else if (child.is(VyXmlNS::table, "table-header-rows"))
            collectRows(child, headRows, headRows);
        else if (child.is(VyXmlNS::table, "table-rows") || child.is(VyXmlNS::table, "table-row-group"))
            collectRows(child, headRows, rows);
    }
}

QSize OdtTextWalker::pixelSize(const VyXmlElement &frame)
{
    const auto toPixels = [](const QString &length) {
        return qRound(qBound(0.0, VyUnit::parseValue(length) * 96 / 72, 1e6));
    };
    return {toPixels(frame.attributeNS(VyXmlNS::svg, "width")), toPixels(frame.attributeNS(VyXmlNS::svg, "height"))};
}

/// Links to headings look like "#1.2.Text|outline"; the numbers need not be right any more.
QString OdtTextWalker::linkedName(const QString &href)
{
    const QString name = href.mid(1);
    static const QRegularExpression numbers("^(\\d+\\.)*");
    return name.endsWith(headingMark) ? QString(name).remove(numbers).simplified() : name;
}

QString OdtTextWalker::headingName(const VyXmlElement &heading)
{
    return titleText(heading) + headingMark;
}

QString OdtTextWalker::webAddress(const QString &href)
{
    const QUrl url(href); // mends blanks and the like
    const bool needsHost = url.scheme().startsWith("http");
    return url.isRelative() || (needsHost && url.host().isEmpty()) ? QString() : QString::fromLatin1(url.toEncoded());
}
