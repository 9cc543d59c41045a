// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellOdfReader.h"

#include "CalculationSettings.h"
#include "Cell.h"
#include "CellStorage.h"
#include "CellsReadAhead.h"
#include "Comment.h"
#include "CommentFrame.h"
#include "Currency.h"
#include "Formula.h"
#include "InputText.h"
#include "Map.h"
#include "OdfFormula.h"
#include "OdfLoadingContext.h"
#include "OdfValue.h"
#include "RichText.h"
#include "ShapeApplicationData.h"
#include "ShapeLoadingData.h"
#include "Sheet.h"
#include "SheetOdfExtras.h"
#include "StyleManager.h"
#include "UserInputStorage.h"
#include "Validity.h"
#include "ValueParser.h"

#include <VyMarkupShape.h>
#include <VyParagraphStyle.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeRegistry.h>
#include <VyStyleManager.h>
#include <TextField.h>
#include <VyTextDocument.h>
#include <VyTextLoader.h>
#include <VyUnit.h>
#include <VyXml.h>
#include <VyXmlNS.h>

#include <QDebug>
#include <QRegularExpression>
#include <QTextCharFormat>
#include <QTextCursor>
#include <QTextDocument>

#include <algorithm>
#include <cstring>
#include <limits>

namespace Orvanta::Abacon
{
namespace
{
/// A longer run of blanks in a cell is an attack on the memory.
constexpr int mostBlanks = 1000;

// Asks for the format too, because readTypedValue() gives percentages and money formats of their
// own.
bool isNumber(const Value &value)
{
    return value.isNumber() && value.format() == Value::Format::Number;
}

// A missing attribute counts as 1, and so does 0 or less. The limits apply while the number is
// still a qint64, before it becomes an int: 5000 blanks turn into 1000. `most` must be at least 1,
// or the clamp is undefined.
int count(const VyXmlElement &element, const QString &ns, const char *attribute, int most)
{
    const char *text = element.rawAttributeNS(ns, attribute);
    return text ? std::clamp<qint64>(OdfValue::number(text).asInteger(), 1, most) : 1;
}
}

/// The text of a cell as it is collected from its paragraphs.
struct CellOdfReader::Text {
    QString text;
    // Counts paragraphs and line breaks within them: two paragraphs, one of them with a break,
    // make 3.
    int lines = 0;
    // The first target found; later ones leave it as it is and at most set hasSeveralLinks.
    QString link;
    bool hasSeveralLinks = false;
    // Tells readContent() that plain text may not be enough, so that the costlier rich text is
    // read.
    bool isFormatted = false;

    // The line feed goes before each paragraph but the first, so none is left at the end. Each
    // paragraph begins as if after a blank, whatever the one before ended with.
    void addParagraph(const VyXmlElement &paragraph)
    {
        if (lines > 0)
            text += '\n';
        ++lines;
        isAfterBlank = true;
        addContent(paragraph);
    }

private:
    // Calls itself through addElement(), so nested spans and links add their text in document
    // order.
    void addContent(const VyXmlElement &parent)
    {
        for (VyXmlNode node = parent.firstChild(); !node.isNull(); node = node.nextSibling()) {
            if (node.isText())
                addText(node.text());
            else
                addElement(node.toElement());
        }
    }

    void addText(const QString &written)
    {
        const QString added = VyTextLoader::cellText(written, isAfterBlank);
        if (added.isEmpty())
            return;
        // Remembered across element borders, so that a blank at the end of one span counts for the
        // text that starts the next.
        isAfterBlank = added.back().isSpace();
        text += added;
    }

    void addElement(const VyXmlElement &element)
    {
        // Leaves out elements of other namespaces together with all they contain, such as a
        // drawing within the paragraph.
        if (element.namespaceURI() != VyXmlNS::text)
            return;
        const QString &name = element.localName();
        if (name == "s") {
            text += QString(count(element, VyXmlNS::text, "c", mostBlanks), ' ');
        } else if (name == "tab") {
            text += '\t';
        } else if (name == "line-break") {
            text += '\n';
            ++lines;
        } else if (name != "ruby-text") { // how the text beside it is pronounced is no part of it
            isFormatted |= isTextField(name);
            if (name == "a") {
                const QString target = element.attributeNS(VyXmlNS::xlink, "href");
                // The same target twice is still one link; a second, different one can't be held
                // by the cell's single link.
                hasSeveralLinks |= !link.isEmpty() && link != target;
                link = link.isEmpty() ? target : link;
            } else if (name == "ruby" || (name == "span" && element.hasAttributeNS(VyXmlNS::text, "style-name"))) {
                isFormatted = true;
            }
            addContent(element); // a field shows what it holds
        }
    }

    bool isAfterBlank = true;
};

/// What a cell element puts into each of its cells.
struct CellOdfReader::Content {
    Value value;
    QString userInput;
    Formula formula;
    QString link;
    QSharedPointer<QTextDocument> richText;
    // Not stored in the cell; load() derives its result from it.
    int lines = 0;

    bool isFormula() const { return !formula.isEmpty(); }
    // Rich text needs no test of its own, since readContent() sets it only beside a string value.
    bool isEmpty() const { return value.isEmpty() && userInput.isEmpty() && !isFormula() && link.isEmpty(); }
};

// Waits in m_repeated for repeatRow(), which writes the rows below the first.
struct CellOdfReader::Repeated {
    Content content;
    QRect cells;
};

/// Long lists say the same again and again: equal texts are kept once.
struct CellOdfReader::RecentText {
    uint hash = 0;
    QString text;
    // Empty until load() for plain cells fills it together with the input. A text that was merely
    // shown beside another value leaves it empty.
    Value value;
    QString userInput;
};

CellOdfReader::CellOdfReader(Sheet *sheet, OdfLoadingContext &context, const QHash<QString, Style> &autoStyles)
    : m_sheet(sheet)
    , m_storage(sheet->cellStorage())
    , m_context(context)
    , m_autoStyles(autoStyles)
{
}

// Defined here because the nested types are complete only in this file, and destroying containers
// of them needs that.
CellOdfReader::~CellOdfReader() = default;

// Reads the element once, as seen from the top left cell, and stores the content in the first row
// of `cells`. The rows below wait for repeatRow(), and validation rules for storeValidities().
// Shapes belong to the first cell alone. The result is true if the text has more than one line.
bool CellOdfReader::load(const VyXmlElement &element, const QRect &cells, const QString &styleName, QList<ShapeLoadingData> &shapeData)
{
    const Cell first(m_sheet, cells.topLeft());
    const Content content = readContent(element, first, styleName);
    store(content, cells);
    loadSpans(element, cells);
    collectValidity(element, cells);
    loadComment(element, cells);
    loadShapes(element, first, shapeData);
    return content.lines > 1;
}

// The short way for cells that come as a PlainCell instead of an element: no styles, links, spans
// or shapes are looked at. A formula goes through store() with its value, a string shares its
// value and input with equal ones, and anything else keeps its shown text or the mark that input
// and value are the same.
void CellOdfReader::load(const PlainCell &plain, const QRect &cells)
{
    if (!plain.formula.isNull()) {
        Content content;
        content.value = plain.value;
        content.formula = Formula(m_sheet, Cell(m_sheet, cells.topLeft()));
        content.formula.setOdfExpression(plain.formula);
        return store(content, cells);
    }
    if (const QString *const written = plain.value.isString() ? plain.value.text() : nullptr) {
        RecentText &text = recentText(*written, plain.textHash);
        // The place was just taken over or has served a shown text so far, so the input is worked
        // out now and reused for the next equal string.
        if (text.value.isEmpty()) {
            text.value = plain.value;
            text.userInput = OdfValue::inputFor(text.text, m_sheet->map()->parser());
        }
        storePlain(text.value, text.userInput, cells);
    } else {
        storePlain(plain.value, plain.shownText.isNull() ? UserInputStorage::sameAsValue() : recentText(plain.shownText, plain.textHash).text, cells);
    }
}

// A table with one place per remainder of the hash: 5 and 16389 both lead to place 5, and the
// later text displaces the earlier. The reference stays usable, but what it refers to can change
// with the next call.
CellOdfReader::RecentText &CellOdfReader::recentText(const QString &text, uint hash)
{
    constexpr int places = 1 << 14;
    // Makes the table on the first call; after that the size is the same and nothing happens.
    m_recentTexts.resize(places);
    RecentText &recent = m_recentTexts[hash % places];
    // Different texts can have the same hash, so the text itself is compared too.
    if (recent.hash != hash || recent.text != text)
        recent = {hash, text, Value(), QString()};
    return recent;
}

void CellOdfReader::storePlain(const Value &value, const QString &userInput, const QRect &cells)
{
    if (cells.height() == 1) { // nearly always, so without the rest that a cell may have
        if (!userInput.isEmpty())
            m_storage->setUserInput(cells.left(), cells.top(), userInput);
        if (!value.isEmpty())
            m_storage->setValue(cells.left(), cells.top(), value);
        return;
    }
    // Several rows take the general way, so that repeatRow() finds them in m_repeated.
    Content content;
    content.value = value;
    content.userInput = userInput;
    store(content, cells);
}

// The order matters: an error found in place of a formula stands in for a missing text, the text
// then completes or corrects the value, and the input for a constant is derived from the corrected
// value.
CellOdfReader::Content CellOdfReader::readContent(const VyXmlElement &element, const Cell &cell, const QString &styleName) const
{
    Content content;
    const char *type = element.rawAttributeNS(VyXmlNS::office, "value-type");
    const QString error = readFormula(content, element, cell);
    // readTypedValue() compares with strcmp(), which must not get a null pointer, so a missing
    // type becomes an empty one.
    content.value = readTypedValue(type ? type : "", element);
    Text text = readText(element);
    if (text.text.isEmpty())
        text.text = error;
    content.lines = text.lines;
    // A target such as #Sheet1.A1 loses its # only if it names valid cells; otherwise the link
    // stays as written.
    const bool leadsToCells = text.link.startsWith('#') && Region(Region::loadOdf(text.link.mid(1)), m_sheet->map(), m_sheet).isValid();
    content.link = leadsToCells ? text.link.mid(1) : text.link;
    // A string without a string-value attribute has its text as the value. qstrcmp() accepts the
    // null pointer of a missing type.
    if (content.value.isEmpty() && qstrcmp(type, "string") == 0)
        content.value = Value(text.text);
    // Bare text without formula, type or error is left to readConstant(), which parses it.
    if (content.isFormula() || !content.value.isEmpty() || !error.isEmpty())
        readError(content, text.text);
    // Formula cells get neither input nor rich text from here; the formula is what is edited.
    if (!content.isFormula()) {
        readConstant(content, text.text);
        if ((text.isFormatted || text.hasSeveralLinks) && content.value.isString()) {
            const QSharedPointer<QTextDocument> document = readRichText(element, styleName);
            const QString shown = QString(text.text).replace(QChar::Nbsp, ' '); // as QTextDocument has it
            if (document->toPlainText() == shown) // else it holds fields, which only count as text
                content.richText = document;
            // If the rich text was not kept, the first link remains as the link of the cell.
            if (text.hasSeveralLinks && content.richText)
                content.link.clear(); // each stands in the text
        }
    }
    return content;
}

// Takes paragraphs that are direct children, so the text of an annotation or a shape in the cell
// doesn't mix with its own. loadComment() uses it on the annotation in the same way.
CellOdfReader::Text CellOdfReader::readText(const VyXmlElement &element) const
{
    Text text;
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (child.is(VyXmlNS::text, "p"))
            text.addParagraph(child);
    }
    return text;
}

/// An error if that is all that stands there: it is a constant.
QString CellOdfReader::readFormula(Content &content, const VyXmlElement &element, const Cell &cell) const
{
    QString formula = element.attributeNS(VyXmlNS::table, "formula");
    if (formula.isEmpty())
        return QString();
    // Splits of:=1+2 into the prefix of: and the formula =1+2, on which the tests below rely.
    const QString prefix = Odf::takePrefix(formula);
    // Matches a lone error such as =#DIV/0!, =#N/A or =#NAME?, but not =#N/A+1, which stays a
    // formula.
    static const QRegularExpression error("^=#[A-Z0/]+[!?]?$");
    // A lone =#REF! is kept as a formula, except in a locked cell, where it is taken as a
    // constant. loadSpans() locks the cells of a matrix.
    const bool hasLostItsCells = formula == "=#REF!" && !m_storage->isLocked(cell.column(), cell.row());
    if (formula.startsWith("=#") && !hasLostItsCells && error.match(formula).hasMatch())
        return formula.mid(1);
    content.formula = Formula(m_sheet, cell);
    if (prefix.isEmpty() || prefix == "of:") {
        content.formula.setOdfExpression(formula);
        return QString();
    }
    // Other prefixes mean another syntax, which is translated first and then set as an ordinary
    // expression.
    content.formula.setExpression(Odf::decodeFormula(formula, cell.locale(), prefix));
    if (!content.formula.isValid())
        content.formula.setExpression(formula); // is written back as it came
    return QString();
}

/// Corrects the value by what the cell shows.
void CellOdfReader::readError(Content &content, const QString &text) const
{
    // Errors have no type of their own: programs write an empty text or 0, and show the error.
    const bool hidesError = content.value.isString() ? content.value.asString().isEmpty() : content.value.isEmpty() || content.value.isZero();
    // A value of 0 that shows #DIV/0! becomes that error, while a 5 is kept whatever the text
    // says. Text that is no error gives an empty value and changes nothing.
    Value error = hidesError ? OdfValue::error(text) : Value();
    if (error.isEmpty())
        return;
    if (content.value.isNumber())
        error.setFormat(Value::Format::Number); // and is written back so
    content.value = error;
}

// Finds what the user would have typed. The shown text is the starting point, which percentages,
// money and dates keep; the branches replace it where it would not do.
void CellOdfReader::readConstant(Content &content, const QString &text) const
{
    const ValueParser *parser = m_sheet->map()->parser();
    content.userInput = text;
    if (content.value.isString()) {
        content.userInput = OdfValue::inputFor(text, parser);
    } else if (content.value.isEmpty() && !text.isEmpty()) { // as if it were typed
        content.value = parser->parse(text);
        // Text that the parser takes for a complex number stays text.
        if (content.value.isComplex())
            content.value = Value(text);
        if (text.startsWith('=')) // or it would become a formula as soon as somebody edits it
            content.userInput = OdfValue::inputFor(text, parser);
    } else if (isNumber(content.value)) {
        // The shown text may be rounded, so a plain number gets the mark that its input follows
        // from the value.
        content.userInput = UserInputStorage::sameAsValue();
    } else if (text.isEmpty() && !content.value.isEmpty()) {
        // Without any text to show, the input is made from the value.
        content.userInput = inputText(content.value, m_sheet->map()->calculationSettings());
    }
}

// Looks up each currency once and keeps the format as long as the reader lives, so the locale must
// not change during loading.
Value::Format CellOdfReader::moneyFormat(const QByteArray &currency) const
{
    const auto known = m_moneyFormats.constFind(currency);
    if (known != m_moneyFormats.cend())
        return *known;
    const Value::Format format = Currency(QString::fromUtf8(currency)).valueFormat(*m_sheet->map()->calculationSettings()->locale());
    m_moneyFormats.insert(currency, format);
    return format;
}

/// An empty value for what can't be read.
Value CellOdfReader::readTypedValue(const char *type, const VyXmlElement &element) const
{
    const auto is = [type](const char *name) { return std::strcmp(type, name) == 0; };
    // A missing attribute becomes an empty text, so the readers below get no null pointer.
    const auto attribute = [&](const char *name) {
        const char *value = element.rawAttributeNS(VyXmlNS::office, name);
        return value ? value : "";
    };
    // Sets the format only on a number that could be read; otherwise the empty value is passed on
    // as it is.
    const auto number = [&](const char *text, Value::Format format) {
        Value value = OdfValue::number(text);
        if (!value.isEmpty())
            value.setFormat(format);
        return value;
    };
    if (is("float"))
        return number(attribute("value"), Value::Format::Number);
    if (is("string")) {
        const QString value = element.attributeNS(VyXmlNS::office, "string-value");
        // Null means that the attribute is missing, whereas an empty attribute is itself the
        // value.
        return value.isNull() ? Value() : Value(value); // then the text is the value
    }
    if (is("percentage"))
        return number(attribute("value"), Value::Format::Percent);
    if (is("currency"))
        return number(attribute("value"), moneyFormat(attribute("currency")));
    if (is("date"))
        return OdfValue::date(attribute("date-value"), m_sheet->map()->calculationSettings());
    if (is("time"))
        return OdfValue::duration(attribute("time-value"));
    if (is("boolean")) {
        // Lower case first, so TRUE is accepted as well.
        const QByteArray value = QByteArray(attribute("boolean-value")).toLower();
        if (value == "true" || value == "false")
            return Value(value == "true");
        return number(value.constData(), Value::Format::Number); // of a number that is only shown so
    }
    return Value();
}

// Works out the full look of the cell, loads the paragraphs on top of it and then takes that look
// out of the result again.
QSharedPointer<QTextDocument> CellOdfReader::readRichText(const VyXmlElement &element, const QString &styleName) const
{
    const StyleManager *styleManager = m_sheet->map()->styleManager();
    const auto autoStyle = m_autoStyles.find(styleName);
    const bool isAutomatic = autoStyle != m_autoStyles.end();
    // An automatic style starts from its parent, and its own properties are merged over those. A
    // named style is looked up under the name it has in the document.
    Style style = styleManager->inheritedStyle(isAutomatic ? autoStyle->parentName() : styleManager->openDocumentName(styleName));
    if (isAutomatic)
        style.merge(*autoStyle);

    // The runs of the text say only in what they differ from the cell.
    VyStyleManager *textStyles = m_sheet->map()->textStyleManager();
    const QTextCharFormat look = style.asCharFormat();
    // Must come before the text is loaded. The style manager belongs to the map, so this look
    // stays until the next rich text replaces it.
    textStyles->defaultParagraphStyle()->copyProperties(look);

    const auto document = QSharedPointer<QTextDocument>::create();
    VyTextDocument(document.data()).setStyleManager(textStyles);
    QTextCursor cursor(document.data());
    VyTextLoader(*m_context.shapeContext).loadBody(element, cursor);
    RichText::leaveDifferences(*document, look);
    return document;
}

// For rows 2 to 5 this writes row 2 and keeps a copy of the content for rows 3 to 5.
void CellOdfReader::store(const Content &content, const QRect &cells)
{
    if (content.isEmpty())
        return;
    storeRow(content, cells, cells.top());
    if (cells.height() > 1)
        m_repeated.push_back({content, cells});
}

// To be called after the cells of one row element and before those of the next: the rows are taken
// from the first entry and hold for all entries. With no entries the empty rectangle ends at -1,
// so the loop doesn't start.
void CellOdfReader::repeatRow()
{
    // Row by row, as cells are stored: column by column every one of them would be squeezed in between others.
    const QRect rows = m_repeated.empty() ? QRect() : m_repeated.front().cells;
    for (int row = rows.top() + 1; row <= rows.bottom() && !m_context.isTooLarge(); ++row) {
        for (const Repeated &repeated : m_repeated)
            storeRow(repeated.content, repeated.cells, row);
    }
    // Also when the sheet became too large, or the leftovers would mix with the next row element.
    m_repeated.clear();
}

void CellOdfReader::storeRow(const Content &content, const QRect &cells, int row)
{
    for (int column = cells.left(); column <= cells.right(); ++column) {
        // The top left cell is really in the file and is stored without asking. Each copy has to
        // be granted first, a formula at ten times the weight: one formula repeated over three
        // columns asks twice for 10.
        const bool isCopy = row > cells.top() || column > cells.left();
        if (isCopy && !m_context.mayRepeat(content.isFormula() ? 10 : 1))
            return;
        store(content, Cell(m_sheet, column, row));
    }
}

void CellOdfReader::store(const Content &content, const Cell &cell)
{
    const int column = cell.column();
    const int row = cell.row();
    // The formula was made for the first cell and can be used there as it is. A copy needs a
    // Formula of its own that knows its cell, made from the same expression.
    if (content.formula.cell() == cell) {
        m_storage->setFormula(column, row, content.formula);
    } else if (content.isFormula()) {
        Formula formula(m_sheet, cell);
        formula.setExpression(content.formula.expression());
        m_storage->setFormula(column, row, formula);
    }
    if (!content.userInput.isEmpty())
        m_storage->setUserInput(column, row, content.userInput);
    if (!content.value.isEmpty())
        m_storage->setValue(column, row, content.value);
    if (!content.link.isEmpty())
        m_storage->setLink(column, row, content.link);
    if (content.richText)
        m_storage->setRichText(column, row, content.richText);
}

void CellOdfReader::loadSpans(const VyXmlElement &element, const QRect &cells)
{
    // Counted from the last of the repeated cells, that one included, so even its span ends within
    // the sheet. In the last column 1 is left, which means no merging.
    const int columnsLeft = lastColumn - cells.right() + 1;
    const int rowsLeft = lastRow - cells.bottom() + 1;
    const int columns = count(element, VyXmlNS::table, "number-columns-spanned", columnsLeft);
    const int rows = count(element, VyXmlNS::table, "number-rows-spanned", rowsLeft);
    if (columns > 1 || rows > 1) {
        // Steps by the size of the span, so merged areas don't overlap: four repeated cells that
        // span two columns each give merges at the first and the third. mergeCells() takes the
        // additional columns and rows, hence the 1 less.
        for (int row = cells.top(); row <= cells.bottom(); row += rows) {
            for (int column = cells.left(); column <= cells.right() && m_context.mayRepeat(10); column += columns)
                m_storage->mergeCells(column, row, columns - 1, rows - 1);
        }
    }

    if (element.rawAttributeNS(VyXmlNS::table, "number-matrix-columns-spanned") || element.rawAttributeNS(VyXmlNS::table, "number-matrix-rows-spanned")) {
        // A missing dimension counts as 1. The area is multiplied in 64 bits, as 50000 by 50000
        // would not fit an int, and is cut down before mayRepeat() gets it.
        const QSize size(count(element, VyXmlNS::table, "number-matrix-columns-spanned", columnsLeft),
                         count(element, VyXmlNS::table, "number-matrix-rows-spanned", rowsLeft));
        // Calculating the formula fills them all.
        if (m_context.mayRepeat(int(std::min<qint64>(qint64(size.width()) * size.height(), std::numeric_limits<int>::max() / 2))))
            m_storage->lockCells(QRect(cells.topLeft(), size));
    }
}

// Gathers the cells by the name of their rule; nothing reaches the storage before
// storeValidities().
void CellOdfReader::collectValidity(const VyXmlElement &element, const QRect &cells)
{
    QString name = element.attributeNS(VyXmlNS::table, "content-validation-name");
    if (name.isNull())
        name = element.attributeNS(VyXmlNS::table, "validation-name"); // our own files had this
    if (!name.isEmpty())
        m_validities[name].add(cells);
}

/// Each rule once for all of its cells: in a rectangle of them there is also room for those that are inserted later.
void CellOdfReader::storeValidities()
{
    for (auto rule = m_validities.begin(); rule != m_validities.end(); ++rule) {
        // Needs the cells of all load() calls, since the region joins them. An L-shaped region
        // falls into several rectangles, each of which gets the same rule.
        const QRegion cells = rule->region();
        // The rule is read as seen from this cell. There is one, because an entry is made together
        // with its first cells.
        const Cell first(m_sheet, cells.begin()->topLeft());
        Validity validity;
        validity.loadOdfValidation(&first, rule.key(), m_context);
        if (validity.isEmpty())
            continue;
        for (const QRect &rect : cells)
            m_storage->setValidity(Region(rect, m_sheet), validity);
    }
}

// Sets the comment on the whole rectangle at once, repeated rows included, so repeatRow() has no
// part in it. The frame is loaded for the first cell, and an annotation without text leaves no
// comment.
void CellOdfReader::loadComment(const VyXmlElement &element, const QRect &cells)
{
    const VyXmlElement annotation = VyXml::namedItemNS(element, VyXmlNS::office, "annotation");
    if (annotation.isNull())
        return;
    const QString text = readText(annotation).text;
    const Cell first(m_sheet, cells.topLeft());
    if (!text.isEmpty())
        m_storage->setComment(Region(cells, m_sheet), Comment{text, CommentFrame::load(annotation, text, first, *m_context.shapeContext)});
}

void CellOdfReader::loadShapes(const VyXmlElement &element, Cell cell, QList<ShapeLoadingData> &shapeData)
{
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        // Kept as elements under the name of the cell. They are not in a drawing namespace, so the
        // test below passes over them.
        if (child.is(VyXmlNS::table, "cell-range-source") || child.is(VyXmlNS::table, "detective"))
            m_sheet->odfExtras().elements.keepInCell(child, cell.name());
        if (child.namespaceURI() != VyXmlNS::draw && child.namespaceURI() != VyXmlNS::dr3d)
            continue;
        const ShapeLoadingData data = cell.loadOdfObject(child, *m_context.shapeContext);
        // Null if no shape could be made, but also for a shape without a usable end cell, which is
        // already finished. The list thus holds those whose size depends on an end cell.
        if (data.shape)
            shapeData.append(data);
    }
}

ShapeLoadingData Cell::loadOdfObject(const VyXmlElement &element, VyShapeLoadingContext &shapeContext)
{
    // Must be registered before the shape is created, so that the attributes are kept with it and
    // can be asked for below.
    for (const char *name : {"end-cell-address", "end-x", "end-y"})
        VyShapeLoadingContext::addAdditionalAttributeData({VyXmlNS::table, name, QString("table:") + name});

    ShapeLoadingData data;
    VyShape *shape = VyShapeRegistry::instance()->createShapeFromOdf(element, shapeContext);
    if (!shape) {
        qDebug() << "Unable to load shape with localName=" << element.localName();
        return data;
    }
    m_sheet->addShape(shape);

    data.startCell = cellPosition();
    // The position read from the file is relative to the cell and has to be saved before it is
    // made absolute: an offset of 5, 3 in a cell at 100, 50 puts the shape at 105, 53.
    data.offset = shape->position();
    data.size = shape->size();
    shape->setPosition(data.offset + QPointF(m_sheet->columnPosition(m_column), m_sheet->rowPosition(m_row)));
    if (m_sheet->isCellHidden(data.startCell))
        static_cast<ShapeApplicationData *>(shape->applicationData())->setHiddenCell({data.startCell, shape->position()});

    // An end needs all three attributes; with one missing the shape keeps the size it was loaded
    // with.
    const bool hasEnd = shape->hasAdditionalAttribute("table:end-cell-address") && shape->hasAdditionalAttribute("table:end-x")
        && shape->hasAdditionalAttribute("table:end-y");
    if (hasEnd) {
        data.endCell = Region(Region::loadOdf(shape->additionalAttribute("table:end-cell-address")), m_sheet->map(), m_sheet);
        data.endPoint.setX(VyUnit::parseValue(shape->additionalAttribute("table:end-x")));
        data.endPoint.setY(VyUnit::parseValue(shape->additionalAttribute("table:end-y")));
    }
    if (data.endCell.isValid() && data.endCell.isSingular()) {
        // Has to be set before resizeShape(), which works on this pointer. It also tells
        // loadShapes() to add the data to its list.
        data.shape = shape;
        data.resizeShape(m_sheet);
    } else {
        // Without an end the anchor gets empty end values and the rectangle of the shape as
        // loaded.
        const ShapeApplicationData::Anchor anchor = {data.startCell, data.offset, data.size, QPoint(), QPointF(), QRectF(shape->position(), data.size),
                                                     m_sheet->isCellHidden(data.startCell)};
        static_cast<ShapeApplicationData *>(shape->applicationData())->setLoadedAnchor(anchor);
    }
    return data;
}

// Stretches the shape to a point within the end cell, from the column and row positions at the
// time of the call. With the shape at 105, 53, the end cell at 200, 90 and an end point of 10, 4,
// the corner is 210, 94 and the size 105 by 41.
void ShapeLoadingData::resizeShape(const Sheet *sheet) const
{
    const QPoint end = endCell.firstRange().topLeft();
    const QPointF corner = endPoint + QPointF(sheet->columnPosition(end.x()), sheet->rowPosition(end.y()));
    const QRectF box(shape->position(), corner);
    // A corner that is not both right of and below the shape's position gives an empty box, and
    // the shape keeps its size.
    if (!box.isEmpty())
        shape->setSize(box.size());
    // Holds the size from the file next to the rectangle that resulted, so both are known later.
    const ShapeApplicationData::Anchor anchor = {startCell, offset, size, end, endPoint, QRectF(shape->position(), shape->size()), sheet->isCellHidden(startCell)};
    static_cast<ShapeApplicationData *>(shape->applicationData())->setLoadedAnchor(anchor);
}
}
