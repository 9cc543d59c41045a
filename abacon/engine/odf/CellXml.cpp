// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Cell.h"

#include "CalculationSettings.h"
#include "CellStorage.h"
#include "Condition.h"
#include "Currency.h"
#include "Formula.h"
#include "Global.h"
#include "Map.h"
#include "OdfValue.h"
#include "Sheet.h"
#include "Style.h"
#include "StyleManager.h"
#include "Validity.h"
#include "Value.h"
#include "ValueConverter.h"
#include "ValueParser.h"

#include <VyXmlElement.h>

#include <QDebug>
#include <QDomDocument>
#include <QRegularExpression>
#include <QTextCursor>
#include <QTextDocument>

namespace Orvanta::Abacon
{
namespace
{
const QLatin1String linkBegin("!<a href=\""); // as older documents have links

/// Three numbers between separators, as dates and times have them
struct Parts {
    explicit Parts(const QString &text, QChar separator)
        : first(text.section(separator, 0, 0).toInt())
        , second(text.section(separator, 1, 1).toInt())
        , third(text.section(separator, 2).toInt())
    {
    }
    int first, second, third;
};

QDate dateFrom(const QString &text)
{
    const Parts parts(text, '/');
    return QDate(parts.first, parts.second, parts.third);
}

QTime timeFrom(const QString &text)
{
    const Parts parts(text, ':');
    return QTime(parts.first, parts.second, parts.third);
}

QDomElement textElement(QDomDocument &doc, const char *name, const QString &text)
{
    QDomElement element = doc.createElement(name);
    element.appendChild(doc.createTextNode(text));
    return element;
}

/// A date without a time, else null: both can only be told as a number.
QDate dateOf(const Cell &cell, const Value &value)
{
    const CalculationSettings *const settings = cell.sheet()->map()->calculationSettings();
    const QDate date = value.isNumber() && cell.isDate() ? value.asDate(settings) : QDate();
    return date.isValid() && Value(date, settings).asFloat() == value.asFloat() ? date : QDate();
}

/// A time of less than a day, else null.
QTime timeOf(const Cell &cell, const Value &value)
{
    const CalculationSettings *const settings = cell.sheet()->map()->calculationSettings();
    const QTime time = value.isNumber() && cell.isTime() ? value.asTime(settings) : QTime();
    return time.isValid() && Value(time, settings).asFloat() == value.asFloat() ? time : QTime();
}

/// The value as an element says it, with its type. `shown`: as the cell does.
QDomElement saveCellResult(const Cell &cell, QDomDocument &doc, const char *name, const QString &otherText, const QString &shown)
{
    const Value value = cell.value();
    QString type = "Other";
    QString text = otherText;
    if (const QDate date = dateOf(cell, value); date.isValid()) {
        type = "Date";
        text = QString("%1/%2/%3").arg(date.year()).arg(date.month()).arg(date.day());
    } else if (const QTime time = timeOf(cell, value); time.isValid()) {
        type = "Time";
        text = time.toString("hh:mm:ss");
    } else if (value.isNumber()) {
        type = "Num";
        text = OdfValue::numberText(value);
    } else if (value.isBoolean()) {
        type = "Bool";
        text = value.asBoolean() ? "true" : "false";
    } else if (value.isString()) {
        type = "Str";
        text = value.asString();
    } else if (value.isError()) {
        text = value.errorMessage(); // nobody typed it into the cells that an array formula fills
    }
    QDomElement element = textElement(doc, name, text);
    element.setAttribute("dataType", type);
    if (value.isNumber())
        element.setAttribute("format", int(value.format()));
    if (!shown.isEmpty())
        element.setAttribute("outStr", shown);
    return element;
}

/// Reads back what saveCellResult() wrote; empty if the text does not fit its type.
Value loadCellResult(const VyXmlElement &element, const QString &type, const CalculationSettings *settings)
{
    const QString text = element.text();
    Value value;
    if (type == "Bool") {
        value = Value(text.trimmed().toLower() == "true");
    } else if (type == "Num") {
        value = OdfValue::number(text.trimmed().toLatin1());
    } else if (type == "Date") {
        value = OdfValue::number(text.trimmed().toLatin1()); // former results
        if (value.isEmpty() && dateFrom(text).isValid())
            value = Value(dateFrom(text), settings);
        else
            value.setFormat(Value::Format::Date);
    } else if (type == "Time") {
        value = OdfValue::number(text.trimmed().toLatin1());
        if (value.isEmpty() && timeFrom(text).isValid())
            value = Value(timeFrom(text), settings);
        else
            value.setFormat(Value::Format::Time);
    } else {
        value = OdfValue::error(text);
        if (value.isEmpty() || type == "Str")
            value = Value(text);
    }
    const int format = element.attribute("format").toInt();
    const bool isOtherMoney = Currency(format - int(Value::Format::OtherMoney)).index() > 0;
    if (value.isNumber() && (isOtherMoney || (format > int(Value::Format::None) && format <= int(Value::Format::String))))
        value.setFormat(Value::Format(format));
    return value;
}

/// What somebody would type for the value that `text` says.
QString inputFor(const Cell &cell, const Value &value, const QString &text)
{
    Localization *locale = cell.locale();
    if (value.isString())
        return OdfValue::inputFor(value.asString(), cell.sheet()->map()->parser());
    if (value.isBoolean() || !value.isNumber())
        return cell.sheet()->map()->converter()->asString(value).asString();
    switch (value.format()) {
    case Value::Format::Date:
    case Value::Format::DateTime:
    case Value::Format::Time:
        return cell.sheet()->map()->converter()->asString(value).asString();
    default:
        break;
    }
    const int point = text.indexOf('.');
    if (cell.style().formatType() == Format::Percentage)
        return locale->formatNumber(value.asFloat() * 100, point < 0 ? 2 : text.length() - point - 1) + '%';
    return locale->formatNumber(text);
}

/// The type of a constant in documents that don't tell it.
QString guessedType(const Cell &cell, const QString &text)
{
    if (cell.isDate() && text.count('/') == 2)
        return "Date";
    if (cell.isTime() && text.count(':') == 2)
        return "Time";
    return QString();
}

void loadLink(Cell &cell, const QString &text)
{
    const int end = text.indexOf("\">");
    QString shown = text.mid(end + 2);
    if (shown.endsWith("</a>"))
        shown.chop(4);
    cell.setUserInput(shown);
    cell.setValue(Value(shown));
    cell.setLink(text.mid(linkBegin.size(), end - linkBegin.size()));
}

/// The content of a "text" element: a formula, a link or a constant.
void loadCellData(Cell &cell, const VyXmlElement &element, QString type)
{
    const QString text = element.text().trimmed();
    if (type.isEmpty())
        type = element.attribute("dataType");
    if (type.isEmpty() && text.startsWith('=')) {
        cell.parseUserInput(cell.decodeFormula(text), false);
        return;
    }
    if (type.isEmpty() && text.startsWith(linkBegin) && text.contains("\">")) {
        loadLink(cell, text);
        return;
    }
    if (type.isEmpty())
        type = guessedType(cell, text);
    if (type.isEmpty()) {
        cell.parseUserInput(text, false);
        return;
    }
    Value value = loadCellResult(element, type, cell.sheet()->map()->calculationSettings());
    if (value.isEmpty()) {
        qWarning() << "Couldn't parse '" << text << "' as number.";
        value = Value(0);
    }
    cell.setUserInput(inputFor(cell, value, text));
    cell.setValue(value);
}

/// Markup may name any file or address, and Qt would fetch them.
class Words : public QTextDocument
{
protected:
    QVariant loadResource(int, const QUrl &) override { return QByteArray(""); }
};

/// Font and paragraphs of the text as a whole are the cell's, and it has no pictures.
QSharedPointer<QTextDocument> richTextFrom(QString html)
{
    static const QRegularExpression body("<body[^>]*>");
    const QSharedPointer<QTextDocument> text(new Words);
    text->setHtml(html.replace(body, "<body>"));
    for (QTextCursor picture = text->find(QChar(QChar::ObjectReplacementCharacter)); !picture.isNull(); picture = text->find(QChar(QChar::ObjectReplacementCharacter), picture))
        picture.removeSelectedText();
    QTextCursor cursor(text.data());
    cursor.select(QTextCursor::Document);
    cursor.setBlockFormat(QTextBlockFormat());
    return text;
}

/// 0 without the attribute, -1 if it is of no use.
int readSpan(const VyXmlElement &format, const char *name)
{
    if (!format.hasAttribute(name))
        return 0;
    bool isNumber = false;
    const int span = format.attribute(name).toInt(&isNumber);
    if (isNumber && span >= 0 && span <= maxMergedLines)
        return span;
    if (isNumber)
        qDebug() << "Value out of range Cell::" << name << "=" << span;
    return -1;
}

bool loadFormat(Cell &cell, const VyXmlElement &format)
{
    const int columns = readSpan(format, "colspan");
    const int rows = readSpan(format, "rowspan");
    if (columns < 0 || rows < 0)
        return false;
    if (columns > 0 || rows > 0)
        cell.mergeCells(cell.column(), cell.row(), columns, rows);

    Style style;
    if (!style.loadXML(format))
        return false;
    cell.setStyle(style);
    return true;
}
}

QDomElement Cell::save(QDomDocument &doc, int xOffset, int yOffset, bool keepPositions)
{
    const Map *map = m_sheet->map();
    QDomElement cell = doc.createElement("cell");
    cell.setAttribute("row", m_row - yOffset);
    cell.setAttribute("column", m_column - xOffset);

    QDomElement format = doc.createElement("format");
    style().saveXML(doc, format, map->styleManager());
    if (mergedXCells())
        format.setAttribute("colspan", mergedXCells());
    if (mergedYCells())
        format.setAttribute("rowspan", mergedYCells());
    if (format.hasChildNodes() || format.hasAttributes())
        cell.appendChild(format);

    const QDomElement conditionsElement = conditions().saveConditions(doc);
    if (!conditionsElement.isNull())
        cell.appendChild(conditionsElement);
    if (!validity().isEmpty())
        cell.appendChild(validity().saveXML(doc));
    if (!comment().isEmpty())
        cell.appendChild(textElement(doc, "comment", comment()));

    if (!link().isEmpty())
        cell.setAttribute("link", link());
    if (isFormula()) {
        cell.appendChild(textElement(doc, "text", encodeFormula(keepPositions)));
        const QString shown = displayText();
        cell.appendChild(saveCellResult(*this, doc, "result", shown, shown));
    } else if (!userInput().isEmpty() || !value().isEmpty()) {
        cell.appendChild(saveCellResult(*this, doc, "text", userInput(), displayText()));
    }
    if (richText())
        cell.appendChild(textElement(doc, "richtext", richText()->toHtml()));
    const bool hasOnlyPlace = !cell.hasChildNodes() && cell.attributes().size() == 2;
    return hasOnlyPlace ? QDomElement() : cell;
}

bool Cell::load(const VyXmlElement &cell, int xShift, int yShift)
{
    bool hasRow = false;
    bool hasColumn = false;
    m_row = cell.attribute("row").toInt(&hasRow) + yShift;
    m_column = cell.attribute("column").toInt(&hasColumn) + xShift;
    if (!hasRow || !hasColumn)
        return false;
    if (m_row < 1 || m_row > lastRow) {
        qDebug() << "Cell::load: Value out of range Cell:row=" << m_row;
        return false;
    }
    if (m_column < 1 || m_column > lastColumn) {
        qDebug() << "Cell::load: Value out of range Cell:column=" << m_column;
        return false;
    }

    const VyXmlElement format = cell.firstChildElement("format");
    if (!format.isNull() && !loadFormat(*this, format))
        return false;

    const VyXmlElement conditionsElement = cell.firstChildElement("condition");
    if (!conditionsElement.isNull()) {
        Conditions conditions;
        conditions.loadConditions(conditionsElement, m_sheet->map()->parser());
        if (!conditions.isEmpty())
            setConditions(conditions);
    }

    const VyXmlElement validityElement = cell.firstChildElement("validity");
    Validity validity;
    if (!validityElement.isNull() && validity.loadXML(this, validityElement))
        setValidity(validity);

    const VyXmlElement commentElement = cell.firstChildElement("comment");
    if (!commentElement.isNull())
        setComment(commentElement.text());

    const VyXmlElement text = cell.firstChildElement("text");
    if (text.isNull()) {
        if (cell.hasAttribute("link")) // it shows nothing
            m_sheet->cellStorage()->setLink(m_column, m_row, cell.attribute("link"));
        return true;
    }
    const VyXmlElement result = cell.firstChildElement("result");
    loadCellData(*this, text, cell.attribute("dataType")); // older documents have it here
    if (cell.hasAttribute("link"))
        setLink(cell.attribute("link"));
    const bool hasNoResult = result.attribute("dataType") == "Other" && result.text().isEmpty();
    if (!result.isNull() && !hasNoResult && isFormula()) {
        const Value value = loadCellResult(result, result.attribute("dataType"), m_sheet->map()->calculationSettings());
        if (!value.isEmpty())
            setValue(value);
    }
    const VyXmlElement richTextElement = cell.firstChildElement("richtext");
    if (!richTextElement.isNull())
        setRichText(richTextFrom(richTextElement.text()));
    return true;
}

QDate Cell::toDate(const VyXmlElement &element)
{
    const CalculationSettings *settings = m_sheet->map()->calculationSettings();
    setValue(Value(dateFrom(element.text()), settings));
    return value().asDate(settings);
}

QTime Cell::toTime(const VyXmlElement &element)
{
    const CalculationSettings *settings = m_sheet->map()->calculationSettings();
    setValue(Value(timeFrom(element.text().trimmed()), settings));
    return value().asTime(settings);
}
}
