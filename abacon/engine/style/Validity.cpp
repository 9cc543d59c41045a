// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Validity.h"

#include "CalculationSettings.h"
#include "Cell.h"
#include "CellStorage.h"
#include "ConditionText.h"
#include "FormulaSources.h"
#include "FormulaStorage.h"
#include "Map.h"
#include "NamedAreaManager.h"
#include "Region.h"
#include "RelativeFormula.h"
#include "Sheet.h"
#include "Style.h"
#include "ValueConverter.h"
#include "ValueParser.h"

#include <KLocalizedString>
#include <VyAsk.h>
#include <VyXmlElement.h>

#include <QDomDocument>

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Orvanta::Abacon
{
// Holds the rule that limits what a cell may contain, tests cells against it, asks the user about
// entries that fail, and reads and writes the rule as XML. accepts() gives the verdict, taking the
// choices of a list from entries() and evaluating bounds or conditions written as formulas;
// mayStay() settles what happens to a refused entry. Copies share their data until a setter
// detaches the object it is called on. Formulas are stored with a base cell and turned into the
// tested cell's terms when they are used.
class Validity::Private : public QSharedData
{
public:
    Restriction restriction = None;
    Conditional::Type condition = Conditional::None;
    Value minimumValue;
    Value maximumValue;
    QStringList validityList;
    QString displayList;
    // Its meaning depends on the rule: the cells that supply a list's entries, a condition that
    // has to come true, or one or two bounds separated by a semicolon. Such bounds take the place
    // of the stored ones.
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
    QString errorMacro;

    // Everything except the two bounds, which both comparisons treat separately. A new field has
    // to be added here, or rules that differ in it alone would pass as equal. The tuple holds
    // references, so it must not outlive the object.
    auto fields() const
    {
        return std::tie(restriction, condition, validityList, displayList, formula, baseCellAddress, allowEmptyCell, action, displayMessage, title, message,
                        displayValidationInformation, titleInfo, messageInfo, errorMacro);
    }
};

Validity::Validity()
{
    // Most cells have none, and are asked for it all the same.
    static const QSharedDataPointer<Private> empty(new Private);
    // New rules all point at this one object; the first setter call makes a copy, so it stays
    // unchanged.
    d = empty;
}

Validity::Validity(const Validity &other) = default;
Validity::~Validity() = default;
Validity &Validity::operator=(const Validity &other) = default;

bool Validity::isEmpty() const
{
    // A rule that restricts nothing still counts when it has an input title or message. The title
    // and message for a refusal don't count, as without a restriction or formula nothing is
    // refused.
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
    // The bounds decide only when all else is equal, by type first and then by their text. That is
    // an order for sorting, not one by amount.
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
const QString &Validity::errorMacro() const { return d->errorMacro; }
void Validity::setErrorMacro(const QString &markup) { d->errorMacro = markup; }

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
    // Both ends belong to Between: from 1 to 10 it takes 1 and 10 as well, and NotBetween takes
    // just what Between refuses.
    case Conditional::Between: return compared(minimum) >= 0 && compared(maximum) <= 0;
    case Conditional::NotBetween: return compared(minimum) < 0 || compared(maximum) > 0;
    // accepts() deals with a formula condition itself as long as there is a formula; without one
    // it ends here and is not met.
    case Conditional::IsTrueFormula: break;
    }
    return false;
}
}

// Gives the stored choices, or the displayed texts of the cells that the formula refers to. With a
// formula, an empty result means that the reference can't be read or its cells show nothing.
QStringList Validity::entries(const Cell &cell) const
{
    if (d->formula.isEmpty())
        return d->validityList;

    Sheet *sheet = cell.sheet();
    const QString reference = RelativeFormula::formulaFor(cell, d->formula, d->baseCellAddress).mid(1);
    const NamedAreaManager::Meaning named = sheet->map()->namedAreaManager()->meaning(reference, cell);
    // A name that stands for cells comes first, then a name that stands for a formula, and last
    // the reference as written.
    const Region region = named.cells.isValid() ? named.cells : Region(named.formula.isNull() ? reference : named.formula.mid(1), sheet->map(), sheet);
    QStringList result;
    if (!region.isValid())
        return result;
    for (const Region::Element &element : region) {
        const Sheet *source = element.sheet() ? element.sheet() : sheet;
        const QRect rect = element.rect();
        // Goes down one column before the next, so A1:B2 yields A1, A2, B1, B2.
        for (int column = rect.left(); column <= rect.right(); ++column) {
            Cell entry(source, column, rect.top());
            // nextInColumn() looks below the given row, so the top cell is tried on its own.
            // Jumping from one filled cell to the next keeps a reference to a whole column cheap.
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

static Formula formulaFor(const Cell &cell, const QString &formula, const QString &baseCell)
{
    Formula result(cell.sheet(), cell);
    result.setExpression(RelativeFormula::formulaFor(cell, formula, baseCell));
    return result;
}

/// What the formula of a bound results in for this cell
static Value resultOf(const QString &formula, const QString &baseCell, const Cell &cell)
{
    const Value result = formulaFor(cell, formula, baseCell).eval();
    return result.isArray() ? result.element(0, 0) : result;
}

static bool hasResults(const SheetRange &cells)
{
    return !cells.sheet->formulaStorage()->isEmpty(cells.rect) || !cells.sheet->cellStorage()->lockedAreas(cells.rect).isEmpty();
}

// Tells whether the verdict may hang on cells that hold results, which here means ranges with
// formulas or locked areas in them. Rules for lists answer false even if their entries come from
// such cells.
bool Validity::readsResults(const Cell &cell) const
{
    if (d->formula.isEmpty() || d->restriction == List)
        return false;
    const QStringList formulas = d->condition == Conditional::IsTrueFormula ? QStringList(d->formula) : ConditionText::arguments(d->formula, ';');
    return std::any_of(formulas.begin(), formulas.end(), [&](const QString &formula) {
        const FormulaSources sources = formulaFor(cell, formula, d->baseCellAddress).sources();
        // Cells that the formula reads without naming them can't be looked up as ranges, so they
        // count as results.
        return sources.readsUnnamedCells || std::any_of(sources.ranges.begin(), sources.ranges.end(), hasResults);
    });
}

/// Whatever can't be told, such as an unknown function, refuses nothing.
static bool mayBeTrue(const Value &result)
{
    if (result.isBoolean())
        return result.asBoolean();
    return result.isNumber() ? result.asFloat() != 0 : !result.isEmpty();
}

// Decides in a fixed order: an allowed blank, a formula condition, then the restriction with its
// list or bounds. A list or bound that can't be worked out from its formula accepts the entry, so
// a broken reference doesn't block the cell.
bool Validity::accepts(const Cell &cell) const
{
    // Goes by what was typed: a cell whose formula shows nothing is still tested.
    if (d->allowEmptyCell && cell.userInput().isEmpty())
        return true;
    // Has to come before the test for None, since a formula condition works without any
    // restriction and would otherwise be skipped.
    if (d->condition == Conditional::IsTrueFormula && !d->formula.isEmpty())
        return mayBeTrue(resultOf(d->formula, d->baseCellAddress, cell));
    if (d->restriction == None)
        return true;

    const Map *map = cell.sheet()->map();
    const Value value = cell.value();
    if (d->restriction == List) {
        const QStringList allowed = entries(cell);
        // A stored list without entries gets past this and refuses the value, as any_of() finds
        // nothing to match.
        if (!d->formula.isEmpty() && allowed.isEmpty())
            return true; // what the list refers to cannot be read
        return std::any_of(allowed.cbegin(), allowed.cend(), [&](const QString &entry) {
            // Texts must match exactly, upper and lower case included. Other values are compared
            // with the parsed entry, so the entry 2 matches the number 2 however the cell displays
            // it.
            return value.isString() ? value.asString() == entry : map->parser()->parse(entry).equal(value);
        });
    }
    Value minimum = d->minimumValue, maximum = d->maximumValue;
    if (!d->formula.isEmpty()) {
        const QStringList bounds = ConditionText::arguments(d->formula, ';');
        minimum = resultOf(bounds.value(0), d->baseCellAddress, cell);
        // A single formula serves as both bounds: with the result 5, Between accepts just 5.
        maximum = bounds.size() > 1 ? resultOf(bounds.at(1), d->baseCellAddress, cell) : minimum;
        if (!minimum.isNumber() || !maximum.isNumber())
            return true; // nothing that limits numbers
    }

    const auto withValue = [&](const Value &bound) { return value.compare(bound, map->calculationSettings()->caseSensitiveComparisons()); };
    // Length of the displayed text minus the bound: 5 characters against a bound of 3 give 2,
    // which counts as greater.
    const auto withLength = [length = cell.displayText().length()](const Value &bound) { return double(length) - bound.asFloat(); };
    switch (d->restriction) {
    case Number:
        return value.isNumber() && meets(d->condition, withValue, minimum, maximum);
    case Integer:
        // A whole number equals its own floor: 3 and -2 pass, while 2.5 is compared with 2 and
        // fails.
        return value.isNumber() && value.asFloat() == std::floor(value.asFloat()) && meets(d->condition, withValue, minimum, maximum);
    case Time:
        return cell.isTime() && meets(d->condition, withValue, minimum, maximum);
    case Date:
        return cell.isDate() && meets(d->condition, withValue, minimum, maximum);
    case Text:
        return value.isString();
    case TextLength:
        return value.isString() && meets(d->condition, withLength, minimum, maximum);
    default:
        return false;
    }
}

// Returns whether a refused entry is kept. The cell isn't tested again, so accepts() must have
// said no before. Without a message the entry stays; with one, Stop rejects it, Warning leaves it
// to the user and Information only tells.
bool Validity::mayStay(const Cell &cell) const
{
    bool stays = !d->displayMessage; // such rules only offer entries, or mark others
    if (d->displayMessage) {
        const QString message = d->message.isEmpty() ? i18n("This entry is not allowed here.") : d->message;
        VyAsk::Question question{VyAsk::Error, message, d->title};
        switch (d->action) {
        case Stop:
            VyAsk::ask(question);
            break;
        case Warning:
            question.kind = VyAsk::YesNo;
            question.dangerous = true;
            stays = VyAsk::ask(question).button == VyAsk::Yes;
            break;
        case Information:
            question.kind = VyAsk::Information;
            VyAsk::ask(question);
            stays = true;
            break;
        }
    }
    cell.sheet()->showStatusMessage(i18n("Validation for cell %1 failed", cell.fullName()), 3000);
    return stays;
}

// The native format

namespace
{
// Only entries with a semicolon or a quote are quoted: a;b and c become "a;b";c. Leaving the
// others bare lets splitEntries() take its short way.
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
    // Without quotes every semicolon separates, and blank pieces are dropped: 1;2; gives 1 and 2.
    if (!text.contains('"'))
        return text.split(';', Qt::SkipEmptyParts);
    QStringList entries;
    const QStringList parts = ConditionText::arguments(text, ';');
    for (const QString &part : parts) {
        const std::optional<Value> constant = ConditionText::readConstant(part);
        // Only quoted texts are unwrapped. A bare 5 is no text constant and so stays an entry as
        // it is spelled.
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
    // These three are written as their enumeration numbers, so renumbering an enumerator would
    // change the meaning of saved files.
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
    if (!d->errorMacro.isEmpty())
        appendText(validity, "errormacro", d->errorMacro);
    return validity;
}

// Reads the element over the values already there. Numbers, flags, bounds, list and formula keep
// theirs if the attribute is missing, while the texts and the display list are replaced
// regardless. When it returns false, some members may already have changed. The cell must not be
// null, as its map supplies the parser.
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
    // Read into local numbers first, so that nothing is set unless all three can be read and the
    // restriction is in range.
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
            // Tries the form that saveXML() writes, then a number as the parser understands it;
            // only if both fail is the bound reported as unreadable.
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
    setErrorMacro(validity.firstChildElement("errormacro").text());

    // Bounds as older files have them
    const auto readOldBound = [&](const char *name, Value &bound, auto parse) {
        // These elements are read after the attributes and so replace a bound from valmin or
        // valmax. Times and dates go to the same two members, as a rule has one pair of bounds.
        const VyXmlElement element = validity.firstChildElement(name);
        if (!element.isNull())
            bound = parse(element.text());
    };
    const auto time = [parser](const QString &text) { return parser->tryParseTime(text); };
    const auto date = [parser](const QString &text) {
        // The fixed form is tried first, so 2024/3/9 is 9 March whatever the user's settings;
        // other spellings go to the parser.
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
