// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportHTMLCSSRenderer.h"

#include "HtmlPictures.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "ReportTable.h"
#include "ScreenConverter.h"
#include "TextLook.h"

#include <QHash>

namespace
{
/// Equal styles are one class.
class StyleSheet
{
public:
    // Returns only the opening tag; the caller has to close it. A new style gets the number of
    // styles known so far, so the first is style0, and a repeated one gets its old number again.
    QString div(const QString &style)
    {
        const auto known = m_classes.constFind(style);
        const int number = known == m_classes.constEnd() ? m_classes.size() : *known;
        if (known == m_classes.constEnd()) {
            m_classes.insert(style, number);
            m_text += QString(".style%1{%2}\n").arg(number).arg(style);
        }
        return QString("<div class=\"style%1\">").arg(number);
    }
    // Complete only after the last call of div().
    QString element() const { return "<style type=\"text/css\">\n" + m_text + "</style>\n"; }

private:
    QHash<QString, int> m_classes;
    QString m_text;
};

// Ends with a semicolon and a space so that parts can be strung together: "top: 12.5pt; ".
QString points(const char *name, qreal value)
{
    return QString("%1: %2pt; ").arg(name).arg(value);
}

/// Above all sections: what is higher than its own isn't cut off by the next.
QString place(const OROPrimitive &primitive)
{
    return "position: absolute; z-index: 1; " + points("top", primitive.position().y()) + points("left", primitive.position().x());
}

QString textStyle(const OROPrimitive &primitive)
{
    QString style = place(primitive) + points("width", screenConverter().viewToDocumentX(primitive.size().width()));
    // The cast below is valid for text boxes only.
    if (primitive.type() != OROTextBox::TextBox)
        return style; // of a check
    const auto &box = static_cast<const OROTextBox &>(primitive);
    const ZpTextStyleData text = box.textStyle();
    // An invalid colour would be named "#000000" and paint the box black.
    const bool isTransparent = text.backgroundOpacity == 0 || !text.backgroundColor.isValid();
    style += "background-color: " + (isTransparent ? "transparent" : text.backgroundColor.name()) + "; ";
    return style + TextLook::css(box);
}
}

HtmlRenderer::Page VyReportHTMLCSSRenderer::createPage(const ORODocument &document, HtmlPictures &pictures) const
{
    StyleSheet styles;
    QString body;
    int row = 0;
    for (OROSection *section : ReportTable::rows(document, true)) {
        // The relative position makes this the origin for the items inside. They are placed
        // absolutely and add no height, so the height must be given.
        body += styles.div("position: relative; top: 0pt; left: 0pt; background-color: " + section->backgroundColor().name()
                           + "; height: " + QString::number(section->height()) + "pt;")
            + '\n';
        const QVector<ReportTable::Cell> cells = ReportTable::cells(*section, true);
        for (int i = 0; i < cells.size(); ++i) {
            const ReportTable::Cell &cell = cells.at(i);
            // Text is escaped and gets its full style, while a picture needs only a place. The
            // numbers of row and cell go into the name of its file.
            if (cell.isText)
                body += styles.div(textStyle(*cell.primitive)) + escaped(cell.lines) + "</div>\n";
            else
                body += styles.div(place(*cell.primitive)) + pictures.element(*cell.primitive, row, i) + "</div>\n";
        }
        // Closes the section's own element, which was left open for its cells.
        body += "</div>\n";
        ++row;
    }
    // The style sheet is read last, when the loop has collected all classes.
    return {styles.element(), body};
}
