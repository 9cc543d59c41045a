// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupLabel.h"

#include "Dom.h"
#include "MarkupText.h"

#include <algorithm>
#include <functional>
#include <QPainter>
#include <VyUnit.h>

namespace
{
constexpr qreal defaultHeight = 12;
/// Fonts come in whole pixels, and here a pixel is a point: texts are laid out larger, then painted smaller.
constexpr qreal fineness = 16;

struct Alignment
{
    const char *word;
    Qt::Alignment alignment;
};
constexpr Alignment horizontal[] = {
    {"start",  Qt::AlignLeft},
    {"left",   Qt::AlignLeft},
    {"center", Qt::AlignHCenter},
    {"end",    Qt::AlignRight},
    {"right",  Qt::AlignRight},
};
constexpr Alignment vertical[] = {
    {"top",    Qt::AlignTop},
    {"middle", Qt::AlignVCenter},
    {"bottom", Qt::AlignBottom},
};

template<std::size_t size> Qt::Alignment aligned(const Alignment (&words)[size], const QString &word, Qt::Alignment otherwise)
{
    for (const Alignment &candidate : words) {
        if (word == QLatin1String(candidate.word))
            return candidate.alignment;
    }
    return otherwise;
}

QFont font(const MarkupStyle &styles, const std::function<QString(const char *)> &property)
{
    QFont font;
    const QString face = property("style:font-name");
    const QString family = face.isEmpty() ? property("fo:font-family") : styles.fontFamily(face);
    if (!family.isEmpty())
        font.setFamily(QString(family).remove('\''));
    const QString weight = property("fo:font-weight");
    font.setBold(weight == "bold" || weight.toInt() >= 600);
    font.setItalic(property("fo:font-style") == "italic");
    return font;
}

void write(QPainter &painter, const QString &text, const QRectF &rect, QFont font, qreal height, const QColor &colour, Qt::Alignment alignment)
{
    font.setPixelSize(qMax(1, qRound(height * fineness)));
    painter.save();
    painter.translate(rect.topLeft());
    painter.scale(1 / fineness, 1 / fineness);
    painter.setFont(font);
    painter.setPen(colour);
    painter.drawText(QRectF(QPointF(), rect.size() * fineness), int(alignment) | Qt::TextWordWrap | Qt::TextDontClip, text);
    painter.restore();
}
}

void MarkupLabel::paint(QPainter &painter, const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles)
{
    const QString text = MarkupText::text(drawing);
    if (text.trimmed().isEmpty())
        return;
    const QVector<QDomElement> paragraphs = MarkupText::paragraphs(drawing);
    const auto hasWords = [](const QDomElement &paragraph) { return !paragraph.text().trimmed().isEmpty(); };
    const QDomElement paragraph = *std::find_if(paragraphs.begin(), paragraphs.end() - 1, hasWords);
    const QVector<StyleReference> looks{
        {"text", Dom::attribute(paragraph.firstChildElement(), "text:style-name")},
        {"paragraph", Dom::attribute(paragraph, "text:style-name")},
        {"paragraph", Dom::attribute(drawing, "draw:text-style-name")},
        {"graphic", Dom::attribute(drawing, "draw:style-name")},
        {"presentation", Dom::attribute(drawing, "presentation:style-name")},
    };
    const auto textProperty = [&](const char *name) { return styles.value(looks, "style:text-properties", name); };
    const auto padding = [&](const char *side) {
        const QString own = styles.graphic(drawing, side);
        return VyUnit::parseValue(own.isEmpty() ? styles.graphic(drawing, "fo:padding") : own);
    };

    const auto alignment = aligned(horizontal, styles.value(looks, "style:paragraph-properties", "fo:text-align"), Qt::AlignLeft)
        | aligned(vertical, styles.graphic(drawing, "draw:textarea-vertical-align"), Qt::AlignTop);
    const QRectF inner = rect.adjusted(padding("fo:padding-left"), padding("fo:padding-top"), -padding("fo:padding-right"), -padding("fo:padding-bottom"));
    const QColor colour(textProperty("fo:color"));

    const qreal height = VyUnit::parseValue(textProperty("fo:font-size"), defaultHeight);
    write(painter, text, inner, font(styles, textProperty), height, colour.isValid() ? colour : QColor(Qt::black), alignment);
}

void MarkupLabel::paint(QPainter &painter, const QString &text, const QRectF &rect)
{
    write(painter, text, rect, QFont(), defaultHeight, Qt::black, Qt::AlignCenter);
}
