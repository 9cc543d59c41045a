// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Style.h"

#include "Currency.h"
#include "FormatSections.h"
#include "KeptLook.h"
#include "SubStyle.h"

#include <VyGlobal.h>

#include <QBrush>
#include <QColor>
#include <QFont>
#include <QPen>
#include <QTextCharFormat>
#include <QVariant>
#include <QVector>

#include <cmath>

namespace Orvanta::Abacon
{
// Keeps the look of cells as a sparse set of sub-styles: a mask tells which keys are set, and a
// vector holds their values in the order of the keys. Setters end in insert(), which also adjusts
// attributes that depend on the new one, such as format sections. Getters return a default for
// what is not set. Copies of a style share their data until one of them is changed. Styles are
// layered with merge() and reduced again with difference() and changesTo().
class Style::Private : public QSharedData
{
public:
    bool has(Key key) const { return keys & bit(key); }
    // The key must be set: for an absent one, the index is that of the next higher sub-style or
    // lies past the end.
    const SharedSubStyle &operator[](Key key) const { return subStyles.at(index(key)); }

    // Replaces the sub-style of the same key or adds it at its place. What depends on it is
    // adjusted first, as changeSections() still needs the former prefix or postfix to find it in
    // the sections.
    void insert(const SharedSubStyle &subStyle)
    {
        const Key key = subStyle->type();
        if (key >= Prefix && key <= CustomFormat && !value<QString>(Sections).isEmpty())
            changeSections(key, subStyle);
        // A format type that is set now settles what the waiting format was kept for.
        if (key == FormatTypeKey && has(WaitingFormat))
            remove(WaitingFormat);
        // Wrapping that is set by itself loses the mark that it came with line breaks;
        // wrapForBreaks() puts the mark back afterwards.
        if (key == WrapText && has(WrapsForBreaks))
            remove(WrapsForBreaks);
        // The index counts only lower keys, so it is right both for a key that is there and for
        // one that is about to be added.
        if (has(key))
            subStyles[index(key)] = subStyle;
        else
            subStyles.insert(index(key), subStyle);
        keys |= bit(key);
    }

    // Only for a key that is set; otherwise the sub-style of another key would go while its bit
    // stays.
    void remove(Key key)
    {
        subStyles.remove(index(key));
        keys &= ~bit(key);
    }

    template<class T>
    T value(Key key, const T &absent = T()) const
    {
        return has(key) ? (*this)[key].value<T>() : absent;
    }
    // An absent flag is false, so an attribute that is on by default has to be stored as its
    // opposite, like DoNotPrintText.
    bool flag(Key key) const { return value<int>(key); }
    QPen pen(Key key) const
    {
        static const QPen none(Qt::NoPen); // asked for all sides of each cell that is painted
        return value<QPen>(key, none);
    }

    // Stands beside the sub-styles: isEmpty(), comparison and hash take no notice of it.
    bool isWholeLook = false;
    quint64 keys = 0; ///< a bit for each sub-style there is
    // There are as many entries as bits in the mask; both have to change together.
    QVector<SharedSubStyle> subStyles; ///< in ascending order of their keys

private:
    /// What they can't say takes their place.
    void changeSections(Key key, const SharedSubStyle &subStyle)
    {
        // Needed until the end, as the sub-style it comes from is replaced below. If none of the
        // cases applies, as with a negative precision or a new format type, the sections end up
        // empty.
        const QString former = value<QString>(Sections);
        QString sections;
        if (key == Prefix)
            sections = FormatSections::withPrefix(former, value<QString>(Prefix), subStyle.value<QString>());
        else if (key == Postfix)
            sections = FormatSections::withPostfix(former, value<QString>(Postfix), subStyle.value<QString>());
        else if (key == Precision && subStyle.value<int>() >= 0)
            sections = FormatSections::withDecimals(former, subStyle.value<int>());
        else if (key == ThousandsSeparator)
            sections = FormatSections::withGrouping(former, subStyle.value<int>());
        subStyles[index(Sections)] = createSubStyle(Sections, sections); // also if empty: in place of a parent's
        // A prefix or postfix that is being set survives this, because insert() stores it only
        // after this method returns.
        for (Key words : {Prefix, Postfix}) { // "1234 k" would become "1234000 k"
            if (sections.isEmpty() && FormatSections::isScaled(former) && has(words))
                subStyles[index(words)] = createSubStyle(words, QString());
        }
    }

    // The one has to be 64 bits wide before the shift, and keys must stay below 64.
    static quint64 bit(Key key) { return quint64(1) << key; }
    // Counts the set bits below the key. With keys 1, 2 and 4 set, the mask is 10110: key 4 has
    // index 2, and key 3, if it were added, would go to index 2 as well.
    int index(Key key) const { return int(qPopulationCount(keys & (bit(key) - 1))); }
};

namespace
{
// A single number for how heavy a line looks: its style counts in steps of 10000, its width in
// steps of 1000, and the sum of its colors adds up to 765. A solid black line of width 1 gives
// 11000, a solid white one 11765. From a width of 10 on, width can outweigh the style.
uint weight(const QPen &pen)
{
    if (pen.style() == Qt::NoPen)
        return 0;
    const QColor color = pen.color();
    return uint(color.blue() + color.green() + color.red()) + uint(1000 * qBound(0.0, pen.widthF(), 1000.0)) + 10000 * uint(pen.style());
}
}

Style::Style()
{
    // All new styles share this one empty object, so that creating them allocates nothing; the
    // first change makes a copy.
    static const QSharedDataPointer<Private> empty(new Private);
    d = empty;
}

// These are defined here because the shared pointer needs the complete Private to copy and delete
// it.
Style::Style(const Style &other) = default;
Style::~Style() = default;
Style &Style::operator=(const Style &other) = default;

Style::StyleType Style::type() const
{
    return Auto;
}

bool Style::isEmpty() const
{
    return d->keys == 0;
}

bool Style::isDefault() const
{
    return isEmpty() || d->has(DefaultStyleKey);
}

bool Style::isWholeLook() const
{
    return d->isWholeLook;
}

void Style::setWholeLook()
{
    d->isWholeLook = true;
}

bool Style::hasAttribute(Key key) const
{
    return d->has(key);
}

void Style::clear()
{
    *this = Style();
}

// Asks first, since access for writing would copy shared data even if there is nothing to remove.
void Style::clearAttribute(Key key)
{
    if (hasAttribute(key))
        d->remove(key);
}

// Looks from this side only. Bold and size 12 against size 10 and italic gives the keys of bold
// and size; italic, which only the other style has, is not reported.
QSet<Style::Key> Style::difference(const Style &other) const
{
    QSet<Key> keys;
    for (const SharedSubStyle &subStyle : qAsConst(d->subStyles)) {
        const Key key = subStyle->type();
        if (!other.hasAttribute(key) || !(*(*other.d)[key] == *subStyle))
            keys.insert(key);
    }
    return keys;
}

Style Style::operator-(const Style &other) const
{
    Style result;
    const QSet<Key> keys = difference(other);
    for (Key key : keys)
        result.d->insert((*d)[key]);
    return result;
}

// Depends on the order of the keys in the enumeration: what is put between these two counts as a
// new format.
static bool replacesSections(Style::Key key)
{
    return key >= Style::FormatTypeKey && key <= Style::CustomFormat;
}

// Lays the other style over this one: what it sets wins, and the rest stays.
void Style::merge(const Style &other)
{
    // Nothing to combine, so the data of the other style is shared instead of copied.
    if (isEmpty()) {
        d = other.d;
        return;
    }
    // The kept look is one text with many properties, and the loops below would replace it as a
    // whole. So it is combined before them and set after them. Before "::", the name means the
    // namespace; elsewhere here, it is the key.
    const QString kept = hasAttribute(KeptLook) && other.hasAttribute(KeptLook) ? KeptLook::merged(keptLook(), other.keptLook()) : QString();
    // A new format type empties the sections and can blank the prefix and postfix with them. Done
    // in a first pass, this hits only the old words, and the second pass then sets those of the
    // other style.
    for (const SharedSubStyle &subStyle : qAsConst(other.d->subStyles)) {
        if (replacesSections(subStyle->type())) // before the words that belong to the new format
            d->insert(subStyle);
    }
    for (const SharedSubStyle &subStyle : qAsConst(other.d->subStyles))
        d->insert(subStyle);
    if (!kept.isEmpty())
        setKeptLook(kept);
    d->isWholeLook |= other.isWholeLook();
}

// Names the font attributes that are set, in the form that KeptLook::changesTo() expects: family
// and bold give "font-family" and "font-weight".
QStringList Style::fontProperties() const
{
    QStringList properties;
    for (const auto &[key, name] : {std::pair(FontFamily, "font-family"), std::pair(FontSize, "font-size"), std::pair(FontBold, "font-weight"), std::pair(FontItalic, "font-style")}) {
        if (hasAttribute(key))
            properties += name;
    }
    return properties;
}

// What a style has to say so that, on top of the inherited one, it looks like this one.
Style Style::changesTo(const Style &inherited) const
{
    Style result;
    for (const SharedSubStyle &subStyle : qAsConst(d->subStyles)) {
        const Key key = subStyle->type();
        // Something that is off needs no mention unless the inherited style sets that key: not
        // bold is kept over an inherited bold, but dropped where nothing is said of it.
        const bool isChange = inherited.hasAttribute(key) ? !(*(*inherited.d)[key] == *subStyle) : !subStyle->isOff();
        // These two tell which style it is and which parent it has, not how it looks.
        if (isChange && key != DefaultStyleKey && key != NamedStyleKey)
            result.insertSubStyle(subStyle);
    }
    if (hasAttribute(KeptLook)) { // the fonts of other scripts count beside a new one of ours, even if they are the inherited ones
        // Has to come after the loop, which decides which font attributes the result sets itself.
        // The loop may also have copied the whole kept look, which is replaced by the changes or
        // removed.
        const QString changes = KeptLook::changesTo(inherited.keptLook(), keptLook(), result.fontProperties());
        changes.isEmpty() ? result.clearAttribute(KeptLook) : result.setKeptLook(changes);
    }
    // The style has a format of its own without sections. Those of the parent would show through,
    // so an empty text is set to cover them.
    if (hasAttribute(FormatTypeKey) && !hasAttribute(Sections) && !inherited.formatSections().isEmpty())
        result.setFormatSections(QString());
    return result;
}

bool Style::operator==(const Style &other) const
{
    if (d == other.d)
        return true;
    if (other.isEmpty())
        return isEmpty();

    // The mark of the default style says no more than its absence.
    const int start = hasAttribute(DefaultStyleKey);
    // Used as an offset of 0 or 1, which requires the mark to have the lowest key and so to come
    // first.
    const int otherStart = other.hasAttribute(DefaultStyleKey);
    // Styles of different length are unequal, too. Sub-styles that are shared are recognized by
    // their pointers, without comparing values.
    return std::equal(d->subStyles.cbegin() + start, d->subStyles.cend(), other.d->subStyles.cbegin() + otherStart, other.d->subStyles.cend(),
                      [](const SharedSubStyle &a, const SharedSubStyle &b) { return a == b || *a == *b; });
}

QList<SharedSubStyle> Style::subStyles() const
{
    return d->subStyles.toList();
}

// The other setters end here; access to the data for writing first separates this style from its
// copies.
void Style::insertSubStyle(const SharedSubStyle &subStyle)
{
    d->insert(subStyle);
}

void Style::insertSubStyle(Key key, const QVariant &value)
{
    insertSubStyle(createSubStyle(key, value));
}

// Carries no value: only the presence of the key counts.
void Style::setDefault() { insertSubStyle(DefaultStyleKey, QVariant()); }
void Style::setParentName(const QString &name) { insertSubStyle(createSubStyle(NamedStyleKey, name)); }
void Style::setLeftBorderPen(const QPen &pen) { insertSubStyle(LeftPen, pen); }
void Style::setRightBorderPen(const QPen &pen) { insertSubStyle(RightPen, pen); }
void Style::setTopBorderPen(const QPen &pen) { insertSubStyle(TopPen, pen); }
void Style::setBottomBorderPen(const QPen &pen) { insertSubStyle(BottomPen, pen); }
void Style::setFallDiagonalPen(const QPen &pen) { insertSubStyle(FallDiagonalPen, pen); }
void Style::setGoUpDiagonalPen(const QPen &pen) { insertSubStyle(GoUpDiagonalPen, pen); }
void Style::setPen(Key border, const QPen &pen) { insertSubStyle(border, pen); }
// Enumerations are stored as integers and cast back by their getters; an absent one reads as the
// value 0.
void Style::setHAlign(HAlign align) { insertSubStyle(HorzAlignment, int(align)); }
void Style::setVAlign(VAlign align) { insertSubStyle(VertAlignment, int(align)); }
void Style::setWrapText(bool on) { insertSubStyle(WrapText, on); }
void Style::setVerticalText(bool on) { insertSubStyle(VerticalText, on); }
void Style::setShrinkToFit(bool on) { insertSubStyle(ShrinkToFit, on); }
void Style::setPrefix(const QString &prefix) { insertSubStyle(Prefix, prefix); }
void Style::setPostfix(const QString &postfix) { insertSubStyle(Postfix, postfix); }
// Negative if the number of decimals is left open; the getter also returns −1 if nothing is set.
void Style::setPrecision(int decimals) { insertSubStyle(Precision, decimals); }
void Style::setThousandsSep(bool on) { insertSubStyle(ThousandsSeparator, on); }
void Style::setFormatType(Format::Type type) { insertSubStyle(FormatTypeKey, int(type)); }
void Style::setFloatFormat(FloatFormat format) { insertSubStyle(FloatFormatKey, int(format)); }
void Style::setFloatColor(FloatColor color) { insertSubStyle(FloatColorKey, int(color)); }
void Style::setCurrency(const Currency &currency) { insertSubStyle(CurrencyKey, QVariant::fromValue(currency)); }
void Style::setCustomFormat(const QString &format) { insertSubStyle(CustomFormat, format); }
void Style::setFormatSections(const QString &markup) { insertSubStyle(Sections, markup); }
void Style::setKeptLook(const QString &properties) { insertSubStyle(KeptLook, properties); }
// A whole style as the value of one attribute. It is dropped as soon as a format type is set, so
// it has to be set after that.
void Style::setWaitingFormat(const Style &format) { insertSubStyle(WaitingFormat, QVariant::fromValue(format)); }
void Style::setBackgroundBrush(const QBrush &brush) { insertSubStyle(BackgroundBrush, brush); }
void Style::setBackgroundColor(const QColor &color) { insertSubStyle(BackgroundColor, color); }
void Style::setFontColor(const QColor &color) { insertSubStyle(FontColor, color); }
void Style::setFontFamily(const QString &family) { insertSubStyle(FontFamily, family); }
void Style::setFontSize(double points) { insertSubStyle(FontSize, points); }
void Style::setFontBold(bool on) { insertSubStyle(FontBold, on); }
void Style::setFontItalic(bool on) { insertSubStyle(FontItalic, on); }
void Style::setFontStrikeOut(bool on) { insertSubStyle(FontStrikeout, on); }
void Style::setFontUnderline(bool on) { insertSubStyle(FontUnderline, on); }
void Style::setDontPrintText(bool on) { insertSubStyle(DoNotPrintText, on); }
void Style::setNotProtected(bool on) { insertSubStyle(NotProtected, on); }
void Style::setHideAll(bool on) { insertSubStyle(HideAll, on); }
void Style::setHideFormula(bool on) { insertSubStyle(HideFormula, on); }

void Style::wrapForBreaks()
{
    // In this order, as insert() removes the mark whenever the wrapping is set.
    setWrapText(true);
    insertSubStyle(WrapsForBreaks, true);
}

void Style::setAngle(int degrees)
{
    degrees %= 360; // files write −45° as 315°
    // Brings the angle into the range above −180 up to 180, so that each direction has one value:
    // 315 becomes −45, −190 becomes 170, and −180 becomes 180.
    insertSubStyle(Angle, degrees > 180 ? degrees - 360 : (degrees <= -180 ? degrees + 360 : degrees));
}

void Style::setIndentation(double points)
{
    constexpr double limit = 1e6; // what files say may be anything
    constexpr double steps = 1000; // of a point, so that a step back leads to where it came from
    // The limit times the steps is 1e9, which still fits the int that qRound() returns. NaN can't
    // be bounded or rounded and becomes 0. For example, 2.83465 is stored as 2.835.
    insertSubStyle(Indentation, std::isnan(points) ? 0.0 : qRound(qBound(-limit, points, limit) * steps) / steps);
}

void Style::setFont(const QFont &font)
{
    setFontFamily(font.family());
    setFontSize(font.pointSizeF());
    // There are only two weights here: whatever is heavier than normal becomes bold, just as an
    // oblique font becomes italic below.
    setFontBold(font.weight() > QFont::Normal);
    setFontItalic(font.style() != QFont::StyleNormal);
    setFontStrikeOut(font.strikeOut());
    setFontUnderline(font.underline());
}

QString Style::parentName() const { return d->value<QString>(NamedStyleKey); }
QPen Style::leftBorderPen() const { return d->pen(LeftPen); }
QPen Style::rightBorderPen() const { return d->pen(RightPen); }
QPen Style::topBorderPen() const { return d->pen(TopPen); }
QPen Style::bottomBorderPen() const { return d->pen(BottomPen); }
QPen Style::fallDiagonalPen() const { return d->pen(FallDiagonalPen); }
QPen Style::goUpDiagonalPen() const { return d->pen(GoUpDiagonalPen); }
QPen Style::pen(Key border) const { return d->pen(border); }
uint Style::leftPenValue() const { return weight(leftBorderPen()); }
uint Style::rightPenValue() const { return weight(rightBorderPen()); }
uint Style::topPenValue() const { return weight(topBorderPen()); }
uint Style::bottomPenValue() const { return weight(bottomBorderPen()); }
Style::HAlign Style::halign() const { return HAlign(d->value<int>(HorzAlignment)); }
Style::VAlign Style::valign() const { return VAlign(d->value<int>(VertAlignment)); }
bool Style::wrapText() const { return d->flag(WrapText); }
bool Style::verticalText() const { return d->flag(VerticalText); }
int Style::angle() const { return d->value<int>(Angle); }
bool Style::shrinkToFit() const { return d->flag(ShrinkToFit); }
double Style::indentation() const { return d->value<double>(Indentation); }
QString Style::prefix() const { return d->value<QString>(Prefix); }
QString Style::postfix() const { return d->value<QString>(Postfix); }
int Style::precision() const { return d->value<int>(Precision, -1); }
bool Style::thousandsSep() const { return d->flag(ThousandsSeparator); }
Format::Type Style::formatType() const { return Format::Type(d->value<int>(FormatTypeKey)); }
FloatFormat Style::floatFormat() const { return FloatFormat(d->value<int>(FloatFormatKey)); }
Style::FloatColor Style::floatColor() const { return FloatColor(d->value<int>(FloatColorKey)); }
Currency Style::currency() const { return d->value<Currency>(CurrencyKey); }
QString Style::customFormat() const { return d->value<QString>(CustomFormat); }
QString Style::formatSections() const { return d->value<QString>(Sections); }
QString Style::keptLook() const { return d->value<QString>(KeptLook); }
Style Style::waitingFormat() const { return d->value<Style>(WaitingFormat); }
QBrush Style::backgroundBrush() const { return d->value<QBrush>(BackgroundBrush); }
QColor Style::backgroundColor() const { return d->value<QColor>(BackgroundColor); }
QColor Style::fontColor() const { return d->value<QColor>(FontColor); }
bool Style::bold() const { return d->flag(FontBold); }
bool Style::italic() const { return d->flag(FontItalic); }
bool Style::strikeOut() const { return d->flag(FontStrikeout); }
bool Style::underline() const { return d->flag(FontUnderline); }
bool Style::printText() const { return !d->flag(DoNotPrintText); }
bool Style::notProtected() const { return d->flag(NotProtected); }
bool Style::hideAll() const { return d->flag(HideAll); }
bool Style::hideFormula() const { return d->flag(HideFormula); }

// Where the frame of a turned text hinges, from 0 at the top edge to 1 at the bottom. There is no
// hinge at multiples of 90° or if the kept look names no known edge; this differs from 0, which is
// a hinge at the top.
std::optional<double> Style::frameHinge() const
{
    if (angle() % 90 == 0)
        return std::nullopt;
    const QString edge = KeptLook::value(keptLook(), "style:rotation-align");
    if (edge == "bottom" || edge == KeptLook::unsaidEdge)
        return 1;
    return edge == "top" ? std::optional<double>(0) : (edge == "center" ? std::optional<double>(0.5) : std::nullopt);
}

QString Style::fontFamily() const
{
    // Asks for the default font only if the style names no family.
    return hasAttribute(FontFamily) ? d->value<QString>(FontFamily) : VyGlobal::defaultFont().family();
}

double Style::fontSize() const
{
    return hasAttribute(FontSize) ? d->value<double>(FontSize) : VyGlobal::defaultFont().pointSizeF();
}

QFont Style::font() const
{
    // The constructor takes only whole points, so the size is set afterwards and 10.5 stays 10.5.
    QFont font(fontFamily(), -1, bold() ? QFont::Bold : QFont::Normal, italic());
    font.setPointSizeF(fontSize());
    font.setUnderline(underline());
    font.setStrikeOut(strikeOut());
    return font;
}

QTextCharFormat Style::asCharFormat() const
{
    QTextCharFormat format;
    // Goes first, since it also sets weight, slant and lines and would override what was set
    // before it.
    format.setFont(font());
    format.setFontWeight(bold() ? QFont::Bold : QFont::Normal);
    format.setFontItalic(italic());
    format.setUnderlineStyle(underline() ? QTextCharFormat::SingleUnderline : QTextCharFormat::NoUnderline);
    format.setFontStrikeOut(strikeOut());
    // Without a color of its own, the text keeps the one of its surroundings.
    if (fontColor().isValid())
        format.setForeground(fontColor());
    return format;
}

uint qHash(const Style &style, uint seed)
{
    // The order of the sub-styles doesn't matter to the result, and an empty style gives the seed
    // itself.
    for (const SharedSubStyle &subStyle : qAsConst(style.d->subStyles))
        seed ^= subStyle->subStyleHash();
    return seed;
}
}
