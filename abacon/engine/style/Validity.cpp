// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Validity.h"

#include "CalculationSettings.h"
#include "Cell.h"
#include "CellStorage.h"
#include "ConditionText.h"
#include "Map.h"
#include "OdfFormula.h"
#include "OdfLoadingContext.h"
#include "Region.h"
#include "Sheet.h"
#include "Style.h"
#include "ValueConverter.h"
#include "ValueParser.h"

#include <KLocalizedString>
#include <VyAsk.h>
#include <VyXml.h>
#include <VyXmlNS.h>

#include <QDomDocument>

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Orvanta::Abacon
{
class Validity::Private : public QSharedData
{
public:
    Restriction restriction = None;
    Conditional::Type condition = Conditional::None;
    Value minimumValue;
    Value maximumValue;
    QStringList validityList;
    QString displayList;
    QString formula;
    QString baseCellAddress;
    bool allowEmptyCell = false;

    Action action = Stop;
    bool displayMessage = true;
    QString title;
    QString message;
    bool displayValidationInformation = false;
    QString titleInfo;
    QString messageInfo;

    auto fields() const
    {
        return std::tie(restriction, condition, validityList, displayList, formula, baseCellAddress, allowEmptyCell, action, displayMessage, title, message,
                        displayValidationInformation, titleInfo, messageInfo);
    }
};

Validity::Validity()
{
    // Most cells have none, and are asked for it all the same.
    static const QSharedDataPointer<Private> empty(new Private);
    d = empty;
}

Validity::Validity(const Validity &other) = default;
Validity::~Validity() = default;
Validity &Validity::operator=(const Validity &other) = default;

bool Validity::isEmpty() const
{
    return d->restriction == None && d->formula.isEmpty() && d->titleInfo.isEmpty() && d->messageInfo.isEmpty();
}

bool Validity::operator==(const Validity &other) const
{
    return d == other.d
        || (d->fields() == other.d->fields() && d->minimumValue == other.d->minimumValue && d->maximumValue == other.d->maximumValue);
}

bool Validity::operator<(const Validity &other) const
{
    if (d->fields() != other.d->fields())
        return d->fields() < other.d->fields();
    const auto bounds = [](const Validity &validity) {
        const Value &first = validity.minimumValue();
        const Value &second = validity.maximumValue();
        return std::make_tuple(first.type(), ConditionText::constant(first), second.type(), ConditionText::constant(second));
    };
    return bounds(*this) < bounds(other);
}

Validity::Restriction Validity::restriction() const { return d->restriction; }
void Validity::setRestriction(Restriction restriction) { d->restriction = restriction; }
Conditional::Type Validity::condition() const { return d->condition; }
void Validity::setCondition(Conditional::Type condition) { d->condition = condition; }
const Value &Validity::minimumValue() const { return d->minimumValue; }
void Validity::setMinimumValue(const Value &value) { d->minimumValue = value; }
const Value &Validity::maximumValue() const { return d->maximumValue; }
void Validity::setMaximumValue(const Value &value) { d->maximumValue = value; }
const QStringList &Validity::validityList() const { return d->validityList; }
void Validity::setValidityList(const QStringList &list) { d->validityList = list; }
bool Validity::allowEmptyCell() const { return d->allowEmptyCell; }
void Validity::setAllowEmptyCell(bool on) { d->allowEmptyCell = on; }
const QString &Validity::formula() const { return d->formula; }
const QString &Validity::baseCellAddress() const { return d->baseCellAddress; }
Validity::Action Validity::action() const { return d->action; }
void Validity::setAction(Action action) { d->action = action; }
bool Validity::displayMessage() const { return d->displayMessage; }
void Validity::setDisplayMessage(bool on) { d->displayMessage = on; }
const QString &Validity::title() const { return d->title; }
void Validity::setTitle(const QString &title) { d->title = title; }
const QString &Validity::message() const { return d->message; }
void Validity::setMessage(const QString &message) { d->message = message; }
bool Validity::displayValidationInformation() const { return d->displayValidationInformation; }
void Validity::setDisplayValidationInformation(bool on) { d->displayValidationInformation = on; }
const QString &Validity::titleInfo() const { return d->titleInfo; }
void Validity::setTitleInfo(const QString &title) { d->titleInfo = title; }
const QString &Validity::displayList() const { return d->displayList; }
void Validity::setDisplayList(const QString &display) { d->displayList = display; }
const QString &Validity::messageInfo() const { return d->messageInfo; }
void Validity::setMessageInfo(const QString &message) { d->messageInfo = message; }

void Validity::setFormula(const QString &formula, const QString &baseCellAddress)
{
    d->formula = formula;
    d->baseCellAddress = baseCellAddress;
}

// Testing

namespace
{
/// `compared` tells how the content compares with a bound: below 0, 0 or above.
template<class Compare>
bool meets(Conditional::Type condition, Compare compared, const Value &minimum, const Value &maximum)
{
    switch (condition) {
    case Conditional::None: return true;
    case Conditional::Equal: return compared(minimum) == 0;
    case Conditional::NotEqual: return compared(minimum) != 0;
    case Conditional::Greater: return compared(minimum) > 0;
    case Conditional::Less: return compared(minimum) < 0;
    case Conditional::GreaterOrEqual: return compared(minimum) >= 0;
    case Conditional::LessOrEqual: return compared(minimum) <= 0;
    case Conditional::Between: return compared(minimum) >= 0 && compared(maximum) <= 0;
    case Conditional::NotBetween: return compared(minimum) < 0 || compared(maximum) > 0;
    case Conditional::IsTrueFormula: break;
    }
    return false;
}
}

QStringList Validity::entries(const Cell &cell) const
{
    if (d->formula.isEmpty())
        return d->validityList;

    Sheet *sheet = cell.sheet();
    const QString reference = ConditionText::formulaFor(cell, d->formula, d->baseCellAddress).mid(1);
    const Region region(reference, sheet->map(), sheet);
    QStringList result;
    if (!region.isValid())
        return result;
    for (const Region::Element *element : region) {
        const Sheet *source = element->sheet() ? element->sheet() : sheet;
        const QRect rect = element->rect();
        for (int column = rect.left(); column <= rect.right(); ++column) {
            Cell entry(source, column, rect.top());
            if (entry.isEmpty())
                entry = source->cellStorage()->nextInColumn(column, rect.top());
            for (; !entry.isNull() && entry.row() <= rect.bottom(); entry = source->cellStorage()->nextInColumn(column, entry.row())) {
                const QString text = entry.displayText();
                if (!text.isEmpty())
                    result.append(text);
            }
        }
    }
    return result;
}

bool Validity::accepts(const Cell &cell) const
{
    if (d->restriction == None || (d->allowEmptyCell && cell.userInput().isEmpty()))
        return true;

    const Map *map = cell.sheet()->map();
    const Value value = cell.value();
    if (d->restriction == List) {
        const QStringList allowed = entries(cell);
        if (!d->formula.isEmpty() && allowed.isEmpty())
            return true; // what the list refers to cannot be read
        return std::any_of(allowed.cbegin(), allowed.cend(), [&](const QString &entry) {
            return value.isString() ? value.asString() == entry : map->parser()->parse(entry).equal(value);
        });
    }
    if (!d->formula.isEmpty())
        return true;

    const auto withValue = [&](const Value &bound) { return value.compare(bound, map->calculationSettings()->caseSensitiveComparisons()); };
    const auto withLength = [length = cell.displayText().length()](const Value &bound) { return double(length) - bound.asFloat(); };
    switch (d->restriction) {
    case Number:
        return value.isNumber() && meets(d->condition, withValue, d->minimumValue, d->maximumValue);
    case Integer:
        return value.isNumber() && value.asFloat() == std::floor(value.asFloat()) && meets(d->condition, withValue, d->minimumValue, d->maximumValue);
    case Time:
        return cell.isTime() && meets(d->condition, withValue, d->minimumValue, d->maximumValue);
    case Date:
        return cell.isDate() && meets(d->condition, withValue, d->minimumValue, d->maximumValue);
    case Text:
        return value.isString();
    case TextLength:
        return value.isString() && meets(d->condition, withLength, d->minimumValue, d->maximumValue);
    default:
        return false;
    }
}

bool Validity::testValidity(const Cell *cell) const
{
    if (accepts(*cell))
        return true;

    bool mayStay = false;
    if (d->displayMessage) {
        VyAsk::Question question{VyAsk::Error, d->message, d->title};
        switch (d->action) {
        case Stop:
            VyAsk::ask(question);
            break;
        case Warning:
            question.kind = VyAsk::YesNo;
            question.dangerous = true;
            mayStay = VyAsk::ask(question).button == VyAsk::Yes;
            break;
        case Information:
            question.kind = VyAsk::Information;
            VyAsk::ask(question);
            mayStay = true;
            break;
        }
    }
    cell->sheet()->showStatusMessage(i18n("Validation for cell %1 failed", cell->fullName()), 3000);
    return mayStay;
}

// OpenDocument

namespace
{
struct ContentKind { const char *odf; Validity::Restriction restriction; };
constexpr ContentKind contentKinds[] = {
    {"cell-content-is-whole-number()", Validity::Integer},
    {"cell-content-is-decimal-number()", Validity::Number},
    {"cell-content-is-date()", Validity::Date},
    {"cell-content-is-time()", Validity::Time},
    {"cell-content-is-text()", Validity::Text},
};

struct Function { const char *odf; Validity::Restriction restriction; Conditional::Type condition; };
constexpr Function functions[] = {
    {"cell-content-is-between(", Validity::None, Conditional::Between},
    {"cell-content-is-not-between(", Validity::None, Conditional::NotBetween},
    {"cell-content-text-length-is-between(", Validity::TextLength, Conditional::Between},
    {"cell-content-text-length-is-not-between(", Validity::TextLength, Conditional::NotBetween},
    {"cell-content-is-in-list(", Validity::List, Conditional::None},
    {"is-true-formula(", Validity::None, Conditional::IsTrueFormula},
};

bool takeStart(QString &text, const char *start)
{
    if (!text.startsWith(QLatin1String(start)))
        return false;
    text = text.mid(int(qstrlen(start))).trimmed();
    return true;
}

/// Sets restriction, condition and what they compare with.
class OdfConditionReader
{
public:
    OdfConditionReader(Validity &validity, const QString &baseCellAddress, const ValueParser *parser)
        : m_validity(validity), m_base(baseCellAddress), m_parser(parser)
    {
    }

    void read(QString text)
    {
        m_prefix = ConditionText::takePrefix(text);
        for (const ContentKind &kind : contentKinds) {
            if (takeStart(text, kind.odf)) {
                m_validity.setRestriction(kind.restriction);
                takeStart(text, "and ");
                break;
            }
        }
        if (takeStart(text, "cell-content-text-length()")) {
            m_validity.setRestriction(Validity::TextLength);
            readComparison(text);
        } else if (takeStart(text, "cell-content()")) {
            readComparison(text);
        } else {
            readFunction(text);
        }
    }

private:
    void readComparison(QString text)
    {
        const Conditional::Type comparison = ConditionText::takeSign(text);
        m_validity.setCondition(comparison);
        if (comparison != Conditional::None)
            setBounds({text});
    }

    void readFunction(QString text)
    {
        for (const Function &function : functions) {
            if (!takeStart(text, function.odf))
                continue;
            if (text.endsWith(')'))
                text.chop(1);
            if (function.restriction != Validity::None)
                m_validity.setRestriction(function.restriction);
            m_validity.setCondition(function.condition);

            if (function.restriction == Validity::List)
                setEntries(ConditionText::arguments(text, ';'));
            else if (function.condition == Conditional::IsTrueFormula)
                setFormula({text});
            else
                setBounds(ConditionText::arguments(text, ','));
            return;
        }
    }

    void setFormula(const QStringList &operands)
    {
        m_validity.setFormula(Odf::decodeFormula('=' + operands.join(';'), m_parser->settings()->locale(), m_prefix).mid(1), m_base);
    }

    void setBounds(const QStringList &texts)
    {
        std::optional<Value> bounds[2];
        for (int i = 0; i < texts.size() && i < 2; ++i) {
            bounds[i] = readBound(texts[i]);
            if (!bounds[i])
                return setFormula(texts);
        }
        const bool isRange = m_validity.condition() == Conditional::Between || m_validity.condition() == Conditional::NotBetween;
        if (isRange && !bounds[1]) {
            m_validity.setCondition(Conditional::None); // half a range limits nothing
            return;
        }
        m_validity.setMinimumValue(*bounds[0]);
        if (isRange)
            m_validity.setMaximumValue(*bounds[1]);
    }

    std::optional<Value> readBound(const QString &text) const
    {
        if (const std::optional<Value> constant = ConditionText::readConstant(text))
            return constant;
        bool isRead = false; // as older files have them
        const Value value = m_validity.restriction() == Validity::Time ? m_parser->tryParseTime(text, &isRead)
            : m_validity.restriction() == Validity::Date              ? m_parser->tryParseDate(text, &isRead)
                                                                      : Value();
        return isRead ? std::optional<Value>(value) : std::nullopt;
    }

    void setEntries(const QStringList &texts)
    {
        // A single word without quotes is the name of a range.
        if (texts.size() == 1 && !ConditionText::readConstant(texts.first()))
            return setFormula(texts);
        QStringList entries;
        for (const QString &text : texts) {
            const std::optional<Value> constant = ConditionText::readConstant(text);
            const QString entry = constant && constant->isString() ? constant->asString() : text;
            if (!entry.isEmpty())
                entries.append(entry);
        }
        m_validity.setValidityList(entries);
    }

    Validity &m_validity;
    const QString m_base;
    const ValueParser *const m_parser;
    QString m_prefix;
};

QString paragraphs(const VyXmlElement &message)
{
    QStringList lines;
    for (VyXmlElement child = message.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::text, "p"))
            lines.append(child.text());
    }
    return lines.join('\n');
}
}

QHash<QString, VyXmlElement> Validity::preloadValidities(const VyXmlElement &body)
{
    QHash<QString, VyXmlElement> result;
    const VyXmlElement validations = VyXml::namedItemNS(body, VyXmlNS::table, "content-validations");
    for (VyXmlElement child = validations.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::table, "content-validation"))
            result[child.attributeNS(VyXmlNS::table, "name", "")] = child;
    }
    return result;
}

void Validity::loadOdfValidation(const Cell *cell, const QString &validationName, const OdfLoadingContext &tableContext)
{
    const VyXmlElement element = tableContext.validationElements.value(validationName);
    const QString &table = VyXmlNS::table;

    if (element.hasAttributeNS(table, "condition")) {
        const QPoint base = ConditionText::baseCell(element.attributeNS(table, "base-cell-address"));
        const QString baseName = base.isNull() ? cell->name() : Cell::name(base.x(), base.y());
        OdfConditionReader(*this, baseName, cell->sheet()->map()->parser()).read(element.attributeNS(table, "condition"));
    }
    setAllowEmptyCell(element.attributeNS(table, "allow-empty-cell", "true") == "true");
    setDisplayList(element.attributeNS(table, "display-list"));

    const VyXmlElement help = VyXml::namedItemNS(element, table, "help-message");
    if (!help.isNull()) {
        setTitleInfo(help.attributeNS(table, "title", titleInfo()));
        setDisplayValidationInformation(help.attributeNS(table, "display") == "true");
        setMessageInfo(paragraphs(help));
    }

    const VyXmlElement error = VyXml::namedItemNS(element, table, "error-message");
    if (!error.isNull()) {
        const QString type = error.attributeNS(table, "message-type");
        setTitle(error.attributeNS(table, "title", title()));
        setAction(type == "warning" ? Warning : type == "information" ? Information : Stop);
        setDisplayMessage(error.attributeNS(table, "display", "true") == "true");
        setMessage(paragraphs(error));
    }
}

// The native format

namespace
{
QString joinedEntries(const QStringList &entries)
{
    QStringList texts;
    for (const QString &entry : entries) {
        const bool isPlain = !entry.contains(';') && !entry.contains('"');
        texts.append(isPlain ? entry : ConditionText::quoted(entry));
    }
    return texts.join(';');
}

QStringList splitEntries(const QString &text)
{
    if (!text.contains('"'))
        return text.split(';', Qt::SkipEmptyParts);
    QStringList entries;
    const QStringList parts = ConditionText::arguments(text, ';');
    for (const QString &part : parts) {
        const std::optional<Value> constant = ConditionText::readConstant(part);
        entries.append(constant && constant->isString() ? constant->asString() : part);
    }
    return entries;
}

void appendText(QDomElement &parent, const QString &name, const QString &text)
{
    QDomDocument doc = parent.ownerDocument();
    QDomElement element = doc.createElement(name);
    element.appendChild(doc.createTextNode(text));
    parent.appendChild(element);
}
}

QDomElement Validity::saveXML(QDomDocument &doc) const
{
    QDomElement validity = doc.createElement("validity");
    QDomElement param = doc.createElement("param");
    param.setAttribute("cond", d->condition);
    param.setAttribute("action", d->action);
    param.setAttribute("allow", d->restriction);
    if (!d->minimumValue.isEmpty())
        param.setAttribute("valmin", ConditionText::constant(d->minimumValue));
    if (!d->maximumValue.isEmpty())
        param.setAttribute("valmax", ConditionText::constant(d->maximumValue));
    param.setAttribute("displaymessage", int(d->displayMessage));
    param.setAttribute("displayvalidationinformation", int(d->displayValidationInformation));
    param.setAttribute("allowemptycell", int(d->allowEmptyCell));
    if (!d->validityList.isEmpty())
        param.setAttribute("listvalidity", joinedEntries(d->validityList));
    if (!d->displayList.isEmpty())
        param.setAttribute("displaylist", d->displayList);
    if (!d->formula.isEmpty()) {
        param.setAttribute("formula", d->formula);
        param.setAttribute("base", d->baseCellAddress);
    }
    validity.appendChild(param);

    appendText(validity, "title", d->title);
    appendText(validity, "message", d->message);
    appendText(validity, "inputtitle", d->titleInfo);
    appendText(validity, "inputmessage", d->messageInfo);
    return validity;
}

bool Validity::loadXML(const Cell *cell, const VyXmlElement &validity)
{
    const ValueParser *parser = cell->sheet()->map()->parser();
    const VyXmlElement param = validity.firstChildElement("param");

    const auto readNumber = [&](const char *name, int &number) {
        bool isNumber = true;
        if (param.hasAttribute(name))
            number = param.attribute(name).toInt(&isNumber);
        return isNumber;
    };
    int condition = d->condition;
    int action = d->action;
    int restriction = d->restriction;
    if (!readNumber("cond", condition) || !readNumber("action", action) || !readNumber("allow", restriction))
        return false;
    if (restriction < None || restriction > List)
        return false; // it would refuse everything
    setCondition(Conditional::Type(condition));
    setAction(Action(action));
    setRestriction(Restriction(restriction));

    const auto readBound = [&](const char *name, Value &bound) {
        bool isRead = true;
        if (param.hasAttribute(name)) {
            const std::optional<Value> constant = ConditionText::readConstant(param.attribute(name));
            bound = constant ? *constant : parser->tryParseNumber(param.attribute(name), &isRead);
        }
        return isRead;
    };
    if (!readBound("valmin", d->minimumValue) || !readBound("valmax", d->maximumValue))
        return false;

    const auto flag = [&](const char *name, bool otherwise) { return param.hasAttribute(name) ? param.attribute(name).toInt() != 0 : otherwise; };
    setDisplayMessage(flag("displaymessage", d->displayMessage));
    setDisplayValidationInformation(flag("displayvalidationinformation", d->displayValidationInformation));
    setAllowEmptyCell(flag("allowemptycell", d->allowEmptyCell));
    if (param.hasAttribute("listvalidity"))
        setValidityList(splitEntries(param.attribute("listvalidity")));
    setDisplayList(param.attribute("displaylist"));
    if (param.hasAttribute("formula"))
        setFormula(param.attribute("formula"), param.attribute("base"));

    setTitle(validity.firstChildElement("title").text());
    setMessage(validity.firstChildElement("message").text());
    setTitleInfo(validity.firstChildElement("inputtitle").text());
    setMessageInfo(validity.firstChildElement("inputmessage").text());

    // Bounds as older files have them
    const auto readOldBound = [&](const char *name, Value &bound, auto parse) {
        const VyXmlElement element = validity.firstChildElement(name);
        if (!element.isNull())
            bound = parse(element.text());
    };
    const auto time = [parser](const QString &text) { return parser->tryParseTime(text); };
    const auto date = [parser](const QString &text) {
        const QDate day = QDate::fromString(text, "yyyy/M/d");
        return day.isValid() ? Value(day, parser->settings()) : parser->tryParseDate(text);
    };
    readOldBound("timemin", d->minimumValue, time);
    readOldBound("timemax", d->maximumValue, time);
    readOldBound("datemin", d->minimumValue, date);
    readOldBound("datemax", d->maximumValue, date);
    return true;
}
}
