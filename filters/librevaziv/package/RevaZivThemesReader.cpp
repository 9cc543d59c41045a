// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivThemesReader.h"

#include "Duotone.h"
#include "RevaZivImport.h"
#include "RevaZivRelationships.h"

#include <KLocalizedString>
#include <QImage>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
// Fills a `DrawingMLTheme` from the XML of a theme or of its override. `read()` sets `m_context`
// and goes down through the theme's elements to the colour, font and format schemes; every reader
// must leave the parser at the end of its own element, or its caller's loop loses its place. Fills
// and lines are read against the colour scheme as it stands at that moment. Picture fills stay in
// the theme and do their work later, when a shape has its styles written.
constexpr int firstBackgroundFill = 1001;

// A theme colour that is resolved already, so asking for its value needs no scheme.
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

// Fills a shape with a stretched picture. `writeStyles()` gets the file name from `picture()`,
// which is where a derived class can give another one for each placeholder colour.
class PictureFill : public DrawingMLFillBase
{
public:
    explicit PictureFill(const QString &picture)
        : m_picture(picture)
    {
    }
    void writeStyles(VyGenStyles &styles, VyGenStyle *target, const QColor &placeholder) override
    {
        target->addProperty("draw:fill", "bitmap");
        // The picture goes into a style of its own, and the shape's style refers to it by the name
        // that `insert()` gives back.
        target->addProperty("draw:fill-image-name", styles.insert(pictureFilling(picture(placeholder)), "picture"));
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
    // The scheme is copied, so entries added to the theme later don't reach this fill. The
    // importer and the manifest writer are kept as references and have to outlive it.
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
    // Resolves the colours with the shape's placeholder, derives a file name from the source and
    // the duotone, and paints that file if this fill has not done so yet. Whatever fails, the
    // shape still gets the unpainted copy.
    QString picture(const QColor &placeholder) override
    {
        QVector<QColor> colors;
        for (const ThemeColor &color : m_colors)
            colors << color.resolve(m_scheme, placeholder);
        const Duotone duotone(colors);
        const QString name = m_import.nameOfDerivedPicture(m_source, duotone.suffix(), duotone.suffix());
        // Shapes that lead to the same name share one file, which is painted and entered in the
        // manifest once.
        if (m_painted.contains(name))
            return name;
        QImage image;
        // The second call runs only if the picture could be loaded. A failed name is not
        // remembered, so the next shape tries again.
        if (m_import.imageFromFile(m_source, image) != VyFilter::StatusOk || m_import.createImage(duotone.painted(image), name) != VyFilter::StatusOk)
            return PictureFill::picture(placeholder);
        m_manifest.addManifestEntry(name, "image/png");
        m_painted << name;
        return name;
    }

private:
    // The picture's name in the package: painting starts from there, not from the copy in the
    // result.
    const QString m_source;
    const QVector<ThemeColor> m_colors;
    const DrawingMLColorScheme m_scheme;
    RevaZivImport &m_import;
    VyXmlWriter &m_manifest;
    QSet<QString> m_painted;
};
}

// The theme is held by reference and filled in place. `path` and `file` name the part whose
// relationships give the pictures.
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
    // The cast is not checked: callers have to pass a `RevaZivThemesReaderContext`, and the null
    // default of the signature won't do here.
    m_context = static_cast<RevaZivThemesReaderContext *>(context);
    readNextStartElement();
    // An override has the schemes directly below its root, while a theme wraps them in
    // "themeElements".
    if (name() == "themeOverride") {
        readThemeElements();
    } else if (name() != "theme") {
        raiseError(i18n("unexpected %1", qualifiedName().toString()));
    } else {
        while (readNextStartElement()) {
            if (name() == "themeElements")
                readThemeElements();
            else
                skipCurrentElement();
        }
    }
    return failure();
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
        // Both lists of fills go into the same container, so the background ones are counted from
        // 1001: the second of them is 1002, the second ordinary one 2.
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
        // Taken before the inner loop, which moves the parser on to the colour inside the entry.
        const QString entry = name().toString();
        while (readNextStartElement()) {
            if (!ThemeColor::isColorElement(name())) {
                skipCurrentElement();
                continue;
            }
            // An entry that refers to another one can only see what the scheme holds by now, so
            // the order in the file matters.
            const QColor color = ThemeColor::read(*this).resolve(m_context->theme.colorScheme);
            // A colour that can't be resolved leaves alone whatever the scheme already has under
            // this name.
            if (color.isValid())
                m_context->theme.colorScheme.insert(entry, QSharedPointer<SchemeColor>::create(color));
        }
    }
}

void RevaZivThemesReader::readFontScheme()
{
    while (readNextStartElement()) {
        // Takes the typefaces of unknown elements, so that their children are consumed by the same
        // loop and then forgotten.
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
            // Also needed for the elements that were used: only their attributes were read, and
            // the parser still stands on their start.
            skipCurrentElement();
        }
    }
}

void RevaZivThemesReader::readFills(int number)
{
    // The number goes up for every child, even one that gives no fill. Styles are referred to by
    // position, so if the second of three is unknown, the third still has to be 3.
    for (; readNextStartElement(); ++number) {
        QSharedPointer<DrawingMLFillBase> fill;
        if (DrawingFill::isFillElement(name()))
            fill = QSharedPointer<DrawingFill>::create(DrawingFill::read(*this, m_context->theme.colorScheme));
        else if (name() == "blipFill")
            fill = readPicture();
        else
            skipCurrentElement();
        if (fill)
            m_context->theme.formatScheme.fillStyles.insert(number, fill);
    }
}

// Gives null if the picture could not be copied, and `readFills()` then leaves a gap at that
// number.
QSharedPointer<DrawingMLFillBase> RevaZivThemesReader::readPicture()
{
    QString source;
    QVector<ThemeColor> duotone;
    while (readNextStartElement()) {
        if (name() != "blip") {
            skipCurrentElement();
            continue;
        }
        // The attributes have to be read before the loop below moves on to the children of the
        // blip.
        source = m_context->relationships->target(m_context->path, m_context->file, attributes().value("r:embed").toString());
        while (readNextStartElement()) {
            if (name() == "duotone")
                duotone = readColors();
            else
                skipCurrentElement();
        }
    }
    const QString picture = copyPicture(*m_context->import, source);
    if (picture.isEmpty())
        return {};
    if (duotone.isEmpty())
        return QSharedPointer<PictureFill>::create(picture);
    // Takes both names: the source to paint from, and the finished copy to fall back on.
    // `manifestWriter` must be set by now.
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
    // Counts effect styles, not shadows: if only the third style has one, it is stored under 3.
    for (int number = 1; readNextStartElement(); ++number) {
        while (readNextStartElement()) { // a:effectLst and others
            while (readNextStartElement()) {
                if (name() != "outerShdw") {
                    skipCurrentElement();
                    continue;
                }
                // The shadow takes its attributes first, because `readColors()` moves the parser
                // away from them. Without a colour inside, `value(0)` gives a default
                // `ThemeColor`.
                const DrawingMLShadow shadow(attributes());
                m_context->theme.formatScheme.shadows.insert(number, {shadow, readColors().value(0)});
            }
        }
    }
}

void RevaZivThemesReader::readLines()
{
    // Every child is taken for a line and appended. The position in the list is its number, so a
    // theme that already has lines gets the new ones behind them.
    while (readNextStartElement())
        m_context->theme.formatScheme.lineStyles.append(DrawingLine::read(*this, m_context->theme.colorScheme));
}
}
