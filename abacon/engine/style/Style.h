// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FloatFormat.h"
#include "Format.h"
#include "abaconodf_export.h"

#include <QList>
#include <QMetaType>
#include <QSet>
#include <QSharedDataPointer>
#include <QString>

#include <optional>

class QBrush;
class QColor;
class QDomDocument;
class QDomElement;
class QFont;
class QPen;
class QTextCharFormat;
class QVariant;
class VyGenStyle;
class VyGenStyles;
class VyOdfStylesReader;
class VyXmlElement;

namespace Orvanta::Abacon
{
class Conditions;
class Currency;
class SharedSubStyle;
class StyleManager;
class SubStyle;
class ValueParser;

/**
 * The formatting of cells: a set of sub-styles, at most one for each key.
 *
 * Copies share their data. A style knows its parent by name alone; nothing
 * here looks up what the parent sets, the style storage does that.
 */
class ABACONODF_EXPORT Style
{
public:
    enum StyleType : int {
        BuiltIn = 0,
        Custom = 1,
        Auto = 2,
        Tentative = 3,
    };

    enum Key : int {
        // clang-format off
        DefaultStyleKey = 0, ///< a mark without value: whatever lies below is forgotten
        NamedStyleKey = 1,
        LeftPen = 2, RightPen = 3, TopPen = 4, BottomPen = 5, FallDiagonalPen = 6, GoUpDiagonalPen = 7,
        HorzAlignment = 8, VertAlignment = 9, WrapText = 10, VerticalText = 11, Angle = 12, ShrinkToFit = 13, Indentation = 14,
        Prefix = 15, Postfix = 16, Precision = 17, ThousandsSeparator = 18,
        FormatTypeKey = 19, FloatFormatKey = 20, FloatColorKey = 21, CurrencyKey = 22, CustomFormat = 23,
        BackgroundBrush = 24, BackgroundColor = 25,
        FontColor = 26, FontFamily = 27, FontSize = 28, FontBold = 29, FontItalic = 30, FontStrikeout = 31, FontUnderline = 32,
        DoNotPrintText = 33, NotProtected = 34, HideAll = 35, HideFormula = 36,
        Sections = 37, ///< a number format for which the other keys are not enough; it goes when one of them is set
        KeptLook = 38, ///< what nobody here sets, but files must not lose
        WaitingFormat = 39, ///< the chosen number format, while the cell holds what it can't show; it goes when another is chosen
        WrapsForBreaks = 40, ///< only line breaks in the text have switched on wrapping, which files need not say; it goes when somebody chooses
        LastKey = WrapsForBreaks
    };
    // clang-format on

    enum HAlign : int {
        HAlignUndefined = 0,
        Left = 1,
        Center = 2,
        Right = 3,
        Justified = 4,
    };
    enum VAlign : int {
        VAlignUndefined = 0,
        Top = 1,
        Middle = 2,
        Bottom = 3,
        VDistributed = 4,
        VJustified = 5,
    };
    using FloatFormat = Abacon::FloatFormat;
    enum FloatColor : int {
        AllBlack = 0,
        NegativeRed = 1,
    };

    Style();
    Style(const Style &other);
    virtual ~Style();
    Style &operator=(const Style &other);

    virtual StyleType type() const;

    bool isEmpty() const;
    bool isDefault() const;
    /**
     * Whether it says how a cell looks, as the styles of cells and files do: set
     * for a cell it replaces what was there. Any other style is laid over it, and
     * its decimals and indentation are steps from what the cell has.
     */
    bool isWholeLook() const;
    void setWholeLook();
    bool hasAttribute(Key key) const;
    void clear();
    void clearAttribute(Key key);

    /// The keys that this style sets otherwise than `other`.
    QSet<Key> difference(const Style &other) const;
    /// What this style sets otherwise than `other`.
    Style operator-(const Style &other) const;
    void merge(const Style &other);
    /// Those that it sets itself, as ODF names them: "font-size".
    QStringList fontProperties() const;
    /// What makes this style look otherwise than a cell that only inherits `inherited`.
    Style changesTo(const Style &inherited) const;
    bool operator==(const Style &other) const;
    bool operator!=(const Style &other) const { return !operator==(other); }

    QList<SharedSubStyle> subStyles() const; ///< in ascending order of their keys
    void insertSubStyle(const SharedSubStyle &subStyle);
    static SharedSubStyle createSubStyle(Key key, const QVariant &value);

    void setDefault();
    void setParentName(const QString &name);
    void setLeftBorderPen(const QPen &pen);
    void setRightBorderPen(const QPen &pen);
    void setTopBorderPen(const QPen &pen);
    void setBottomBorderPen(const QPen &pen);
    void setFallDiagonalPen(const QPen &pen);
    void setGoUpDiagonalPen(const QPen &pen);
    void setPen(Key border, const QPen &pen); ///< LeftPen to GoUpDiagonalPen
    void setHAlign(HAlign align);
    void setVAlign(VAlign align);
    void setWrapText(bool on);
    void setVerticalText(bool on);
    void setAngle(int degrees);
    void setShrinkToFit(bool on);
    void setIndentation(double points);
    void setPrefix(const QString &prefix);
    void setPostfix(const QString &postfix);
    void setPrecision(int decimals);
    void setThousandsSep(bool on);
    void setFormatType(Format::Type type);
    void setFloatFormat(FloatFormat format);
    void setFloatColor(FloatColor color);
    void setCurrency(const Currency &currency);
    void setCustomFormat(const QString &format);
    void setFormatSections(const QString &markup); ///< see FormatSections
    void setKeptLook(const QString &properties); ///< see KeptLook.h
    void setWaitingFormat(const Style &format);
    void wrapForBreaks();
    void setBackgroundBrush(const QBrush &brush);
    void setBackgroundColor(const QColor &color);
    void setFont(const QFont &font);
    void setFontColor(const QColor &color);
    void setFontFamily(const QString &family);
    void setFontSize(double points);
    void setFontBold(bool on);
    void setFontItalic(bool on);
    void setFontStrikeOut(bool on);
    void setFontUnderline(bool on);
    void setDontPrintText(bool on);
    void setNotProtected(bool on);
    void setHideAll(bool on);
    void setHideFormula(bool on);

    QString parentName() const;
    QPen leftBorderPen() const;
    QPen rightBorderPen() const;
    QPen topBorderPen() const;
    QPen bottomBorderPen() const;
    QPen fallDiagonalPen() const;
    QPen goUpDiagonalPen() const;
    QPen pen(Key border) const;
    /// The weights of the borders: of two that touch, the heavier one is drawn.
    uint leftPenValue() const;
    uint rightPenValue() const;
    uint topPenValue() const;
    uint bottomPenValue() const;
    HAlign halign() const;
    VAlign valign() const;
    bool wrapText() const;
    bool verticalText() const;
    int angle() const;
    /// In some files the frame leans with turned text, but for one line that stays in its cell: 0 is the upper edge, 1 the lower one.
    std::optional<double> frameHinge() const;
    bool shrinkToFit() const;
    double indentation() const;
    QString prefix() const;
    QString postfix() const;
    int precision() const; ///< -1 when not set
    bool thousandsSep() const;
    Format::Type formatType() const;
    FloatFormat floatFormat() const;
    FloatColor floatColor() const;
    Currency currency() const;
    QString customFormat() const;
    QString formatSections() const;
    QString keptLook() const;
    Style waitingFormat() const;
    QBrush backgroundBrush() const;
    QColor backgroundColor() const;
    QFont font() const;
    QColor fontColor() const;
    QString fontFamily() const;
    double fontSize() const;
    bool bold() const;
    bool italic() const;
    bool strikeOut() const;
    bool underline() const;
    bool printText() const;
    bool notProtected() const;
    bool hideAll() const;
    bool hideFormula() const;

    QTextCharFormat asCharFormat() const;

    void loadOdfStyle(const VyOdfStylesReader &stylesReader, const VyXmlElement &element, Conditions &conditions, StyleManager *styleManager,
                      const ValueParser *parser);
    void loadOdfDataStyle(const VyOdfStylesReader &stylesReader, const QString &styleName);
    /// Returns the name that the style has in the written document.
    virtual QString saveOdf(VyGenStyle &style, VyGenStyles &mainStyles, const StyleManager *manager) const;

    bool loadXML(const VyXmlElement &format);
    void saveXML(QDomDocument &doc, QDomElement &format, const StyleManager *styleManager) const;

    static Format::Type dateType(const QString &pattern);
    static Format::Type timeType(const QString &pattern);
    static Format::Type fractionType(const QString &pattern);

protected:
    virtual void insertSubStyle(Key key, const QVariant &value);

private:
    friend ABACONODF_EXPORT uint qHash(const Style &style, uint seed);

    class Private;
    QSharedDataPointer<Private> d;
};

ABACONODF_EXPORT uint qHash(const Style &style, uint seed = 0);
}

Q_DECLARE_METATYPE(Orvanta::Abacon::Style)
