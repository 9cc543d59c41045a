// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivThemesReader.h"

#include "Duotone.h"
#include "Gradient.h"
#include "RevaZivImport.h"
#include "RevaZivRelationships.h"
#include "ThemeColor.h"
#include "Utils.h"

#include <QImage>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
constexpr int firstBackgroundFill = 1001;

class SchemeColor : public DrawingMLColorSchemeItemBase
{
public:
    explicit SchemeColor(const QColor &color)
        : m_color(color)
    {
    }
    QColor value() const override { return m_color; }

private:
    QColor m_color;
};

class NoFill : public DrawingMLFillBase
{
public:
    void writeStyles(VyGenStyles &, VyGenStyle *target, const QColor &) override
    {
        target->addProperty("draw:fill", "none");
    }
};

void setFill(VyGenStyle *target, const char *kind, const char *property, const QString &value)
{
    target->addProperty("draw:fill", kind);
    target->addProperty(property, value);
}

class SolidFill : public DrawingMLFillBase
{
public:
    SolidFill(const ThemeColor &color, const DrawingMLColorScheme &scheme)
        : m_color(color)
        , m_scheme(scheme)
    {
    }
    void writeStyles(VyGenStyles &, VyGenStyle *target, const QColor &placeholder) override
    {
        const QColor color = m_color.resolve(m_scheme, placeholder);
        if (!color.isValid())
            return;
        setFill(target, "solid", "draw:fill-color", color.name());
        if (color.alpha() < 255)
            target->addProperty("draw:opacity", QString::number(qRound(color.alphaF() * 100)) + '%');
    }

private:
    ThemeColor m_color;
    DrawingMLColorScheme m_scheme;
};

class GradientFill : public DrawingMLFillBase
{
public:
    using Stop = QPair<double, ThemeColor>; // its position in percent

    /// `direction` has no colours yet.
    GradientFill(const Gradient &direction, const QVector<Stop> &stops, const DrawingMLColorScheme &scheme)
        : m_direction(direction)
        , m_stops(stops)
        , m_scheme(scheme)
    {
    }
    void writeStyles(VyGenStyles &styles, VyGenStyle *target, const QColor &placeholder) override
    {
        Gradient gradient = m_direction;
        for (const Stop &stop : qAsConst(m_stops)) {
            if (const QColor color = stop.second.resolve(m_scheme, placeholder); color.isValid())
                gradient.addStop(stop.first, color);
        }
        gradient.fill(*target, styles);
    }

private:
    Gradient m_direction;
    QVector<Stop> m_stops;
    DrawingMLColorScheme m_scheme;
};

class PictureFill : public DrawingMLFillBase
{
public:
    explicit PictureFill(const QString &picture)
        : m_picture(picture)
    {
    }
    void writeStyles(VyGenStyles &styles, VyGenStyle *target, const QColor &placeholder) override
    {
        VyGenStyle image(VyGenStyle::FillImageStyle);
        image.addAttribute("xlink:href", picture(placeholder));
        image.addAttribute("xlink:type", "simple");
        image.addAttribute("xlink:show", "embed");
        image.addAttribute("xlink:actuate", "onLoad");
        setFill(target, "bitmap", "draw:fill-image-name", styles.insert(image, "picture"));
        target->addProperty("style:repeat", "stretch");
    }

protected:
    virtual QString picture(const QColor &) { return m_picture; }

private:
    QString m_picture;
};

/// One that each shape paints in its own colours.
class DuotonePictureFill : public PictureFill
{
public:
    DuotonePictureFill(const QString &picture, const QString &source, const QVector<ThemeColor> &colors, const RevaZivThemesReaderContext &context,
                       VyXmlWriter &manifest)
        : PictureFill(picture)
        , m_source(source)
        , m_colors(colors)
        , m_scheme(context.theme.colorScheme)
        , m_import(*context.import)
        , m_manifest(manifest)
    {
    }

protected:
    QString picture(const QColor &placeholder) override
    {
        QVector<QColor> colors;
        for (const ThemeColor &color : m_colors)
            colors << color.resolve(m_scheme, placeholder);
        const Duotone duotone(colors);
        const QString name = m_import.nameOfDerivedPicture(m_source, duotone.suffix(), duotone.suffix());
        if (m_painted.contains(name))
            return name;
        QImage image;
        if (m_import.imageFromFile(m_source, image) != VyFilter::StatusOk || m_import.createImage(duotone.painted(image), name) != VyFilter::StatusOk)
            return PictureFill::picture(placeholder);
        m_manifest.addManifestEntry(name, "image/png");
        m_painted << name;
        return name;
    }

private:
    const QString m_source;
    const QVector<ThemeColor> m_colors;
    const DrawingMLColorScheme m_scheme;
    RevaZivImport &m_import;
    VyXmlWriter &m_manifest;
    QSet<QString> m_painted;
};
}

RevaZivThemesReaderContext::RevaZivThemesReaderContext(DrawingMLTheme &theme, RevaZivRelationships *relationships, RevaZivImport *import,
                                                       const QString &path, const QString &file)
    : RevaZivReaderContext(relationships)
    , theme(theme)
    , import(import)
    , path(path)
    , file(file)
{
}

RevaZivThemesReader::RevaZivThemesReader(VyOdfWriters *writers)
    : RevaZivReader(writers)
{
}

VyFilter::ConversionStatus RevaZivThemesReader::read(RevaZivReaderContext *context)
{
    m_context = static_cast<RevaZivThemesReaderContext *>(context);
    if (!readNextStartElement() || (name() != "theme" && name() != "themeOverride"))
        return VyFilter::StatusWrongElement;
    if (name() == "themeOverride") {
        readThemeElements();
    } else {
        while (readNextStartElement()) {
            if (name() == "themeElements")
                readThemeElements();
            else
                skipCurrentElement();
        }
    }
    return hasError() ? VyFilter::StatusWrongElement : VyFilter::StatusOk;
}

void RevaZivThemesReader::readThemeElements()
{
    while (readNextStartElement()) {
        if (name() == "clrScheme")
            readColorScheme();
        else if (name() == "fontScheme")
            readFontScheme();
        else if (name() == "fmtScheme")
            readFormatScheme();
        else
            skipCurrentElement();
    }
}

void RevaZivThemesReader::readFormatScheme()
{
    while (readNextStartElement()) {
        if (name() == "fillStyleLst")
            readFills(1);
        else if (name() == "bgFillStyleLst")
            readFills(firstBackgroundFill);
        else if (name() == "lnStyleLst")
            readLines();
        else if (name() == "effectStyleLst")
            readEffects();
        else
            skipCurrentElement();
    }
}

void RevaZivThemesReader::readColorScheme()
{
    while (readNextStartElement()) {
        const QString entry = name().toString();
        while (readNextStartElement()) {
            if (!ThemeColor::isColorElement(name())) {
                skipCurrentElement();
                continue;
            }
            const QColor color = ThemeColor::read(*this).resolve(m_context->theme.colorScheme);
            if (color.isValid())
                m_context->theme.colorScheme.insert(entry, QSharedPointer<SchemeColor>::create(color));
        }
    }
}

void RevaZivThemesReader::readFontScheme()
{
    while (readNextStartElement()) {
        DrawingMLFonts others;
        DrawingMLFonts &fonts = name() == "majorFont" ? m_context->theme.fontScheme.major
            : name() == "minorFont"                   ? m_context->theme.fontScheme.minor
                                                      : others;
        while (readNextStartElement()) {
            const QString typeface = attributes().value("typeface").toString();
            if (name() == "latin")
                fonts.latin = typeface;
            else if (name() == "ea")
                fonts.asian = typeface;
            else if (name() == "cs")
                fonts.complex = typeface;
            else if (name() == "font")
                fonts.byScript.insert(attributes().value("script").toString(), typeface);
            skipCurrentElement();
        }
    }
}

void RevaZivThemesReader::readFills(int number)
{
    const DrawingMLColorScheme &scheme = m_context->theme.colorScheme;
    for (; readNextStartElement(); ++number) {
        QSharedPointer<DrawingMLFillBase> fill;
        if (name() == "solidFill") {
            while (readNextStartElement()) {
                if (ThemeColor::isColorElement(name()))
                    fill = QSharedPointer<SolidFill>::create(ThemeColor::read(*this), scheme);
                else
                    skipCurrentElement();
            }
        } else if (name() == "gradFill") {
            fill = readGradient();
        } else if (name() == "blipFill") {
            fill = readPicture();
        } else {
            if (name() == "noFill")
                fill = QSharedPointer<NoFill>::create();
            skipCurrentElement();
        }
        if (fill)
            m_context->theme.formatScheme.fillStyles.insert(number, fill);
    }
}

QSharedPointer<DrawingMLFillBase> RevaZivThemesReader::readGradient()
{
    QVector<GradientFill::Stop> stops;
    Gradient direction;
    while (readNextStartElement()) {
        direction.readDirection(name(), attributes());
        if (name() == "gsLst") {
            while (readNextStartElement()) {
                const double position = attributes().value("pos").toDouble() / 1000;
                for (const ThemeColor &color : readColors())
                    stops.append({position, color});
            }
        } else if (name() == "path") {
            while (readNextStartElement()) {
                direction.readDirection(name(), attributes());
                skipCurrentElement();
            }
        } else {
            skipCurrentElement();
        }
    }
    if (stops.isEmpty())
        return {};
    return QSharedPointer<GradientFill>::create(direction, stops, m_context->theme.colorScheme);
}

QSharedPointer<DrawingMLFillBase> RevaZivThemesReader::readPicture()
{
    QString source;
    QVector<ThemeColor> duotone;
    while (readNextStartElement()) {
        if (name() != "blip") {
            skipCurrentElement();
            continue;
        }
        source = m_context->relationships->target(m_context->path, m_context->file, attributes().value("r:embed").toString());
        while (readNextStartElement()) {
            if (name() == "duotone")
                duotone = readColors();
            else
                skipCurrentElement();
        }
    }
    QString picture;
    copyPicture(*m_context->import, source, picture);
    if (picture.isEmpty())
        return {};
    if (duotone.isEmpty())
        return QSharedPointer<PictureFill>::create(picture);
    return QSharedPointer<DuotonePictureFill>::create(picture, source, duotone, *m_context, *manifestWriter);
}

QVector<ThemeColor> RevaZivThemesReader::readColors()
{
    QVector<ThemeColor> colors;
    while (readNextStartElement()) {
        if (ThemeColor::isColorElement(name()))
            colors << ThemeColor::read(*this);
        else
            skipCurrentElement();
    }
    return colors;
}

/// Of all effects only shadows have a counterpart in ODF.
void RevaZivThemesReader::readEffects()
{
    for (int number = 1; readNextStartElement(); ++number) {
        while (readNextStartElement()) { // a:effectLst and others
            while (readNextStartElement()) {
                if (name() != "outerShdw") {
                    skipCurrentElement();
                    continue;
                }
                const DrawingMLShadow shadow(attributes());
                m_context->theme.formatScheme.shadows.insert(number, {shadow, readColors().value(0)});
            }
        }
    }
}

void RevaZivThemesReader::readLines()
{
    while (readNextStartElement())
        m_context->theme.formatScheme.lineStyles.append(readLine());
}

VyGenStyle RevaZivThemesReader::readLine()
{
    VyGenStyle line(VyGenStyle::GraphicAutoStyle, "graphic");
    line.addProperty("draw:stroke", "solid");
    const QString width = Utils::EMU_to_ODF(attributes().value("w").toString());
    line.addProperty("svg:stroke-width", width.isEmpty() ? QStringLiteral("0.0265cm") : width);
    while (readNextStartElement()) {
        if (name() == "solidFill") {
            while (readNextStartElement()) {
                if (!ThemeColor::isColorElement(name())) {
                    skipCurrentElement();
                    continue;
                }
                const QColor color = ThemeColor::read(*this).resolve(m_context->theme.colorScheme);
                if (color.isValid())
                    line.addProperty("svg:stroke-color", color.name());
            }
            continue;
        }
        if (name() == "noFill")
            line.addProperty("draw:stroke", "none");
        else if (name() == "round" || name() == "bevel" || name() == "miter")
            line.addProperty("draw:stroke-linejoin", name().toString());
        skipCurrentElement();
    }
    return line;
}
}
