// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QObject>
#include <QTextCharFormat>

class VyGenStyle;
class VyOdfStylesReader;
class VyXmlElement;

/// How characters look. Only what was set counts: it is applied and saved, all else is left alone.
class VYODF_EXPORT VyCharacterStyle : public QObject
{
    Q_OBJECT
public:
    // Stored as integers in the text format; together with the style it decides whether a line is
    // drawn.
    enum LineType {
        NoLineType = 0,
        SingleLine = 1,
        DoubleLine = 2,
    };
    // The values are indexes into the table of drawnAs(), which is bounded at 7, and
    // styleDrawnAs() counts up to WaveLine. A new style needs changes in both.
    enum LineStyle {
        NoLineStyle = 0,
        SolidLine = 1,
        DashLine = 2,
        DottedLine = 3,
        DotDashLine = 4,
        DotDotDashLine = 5,
        LongDashLine = 6,
        WaveLine = 7
    };
    // AutoWeight also accompanies a width that is given as a length.
    enum LineWeight {
        AutoWeight = 0,
        NormalWeight,
        BoldWeight,
        ThinWeight,
        MediumWeight,
        ThickWeight,
    };
    enum LineMode {
        ContinuousLine = 0,
        SkipWhiteSpaceLine,
    };

    explicit VyCharacterStyle(QObject *parent = nullptr);
    ~VyCharacterStyle() override;

    QString name() const;
    void setName(const QString &name);

    void setFontFamily(const QString &family);
    void setFontPointSize(qreal size);
    void setFontWeight(int weight);
    void setFontItalic(bool italic);
    void setFontFixedPitch(bool fixedPitch);
    void setFontStyleHint(QFont::StyleHint hint);
    void setFontCapitalization(QFont::Capitalization capitalization);
    void setTextScale(int percent);

    void setUnderlineType(LineType type);
    void setUnderlineStyle(LineStyle style);
    LineStyle underlineStyle() const;
    // A positive width, in points, is saved instead of the weight; 0 removes an earlier width.
    void setUnderlineWidth(LineWeight weight, qreal width = 0);
    void setUnderlineMode(LineMode mode);
    void setUnderlineColor(const QColor &color);
    void setStrikeOutType(LineType type);
    void setStrikeOutStyle(LineStyle style);

    void setForeground(const QBrush &brush);
    void setBackground(const QBrush &brush);
    QBrush background() const;
    void setTextOutline(const QPen &pen);
    void setVerticalAlignment(QTextCharFormat::VerticalAlignment alignment);

    /// Replaces all properties.
    void copyProperties(const QTextCharFormat &format);
    // Merges into the format: properties not set here stay as they are in it.
    void applyStyle(QTextCharFormat &format) const;
    /// "FontPointSize" also for texts in other scripts.
    static void clearProperty(QTextCharFormat &format, QTextFormat::Property property);
    /// Drops what nobody set and what nobody changed since.
    void removeHardCodedDefaults();

    // Adds to what is already set. The reader supplies the parent styles and the declared fonts.
    virtual void loadOdf(const VyXmlElement &style, VyOdfStylesReader &reader);
    /// Writes text properties; equal names are replaced.
    void saveOdf(VyGenStyle &style) const;

private:
    // Gives the manager access to setBuiltInDefaults(), which replaces the whole format and is
    // therefore meant for a style before anything else is set on it.
    friend class VyStyleManager;
    void setBuiltInDefaults(const QTextCharFormat &format);
    void loadTextProperties(const VyXmlElement &properties, const VyOdfStylesReader &reader);

    QString m_name;
    QTextCharFormat m_format;
    // Copy of the defaults that m_format began with; empty once they were removed or replaced by
    // copyProperties().
    QTextCharFormat m_builtIn;
};
