// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RichText.h"

#include "Style.h"

#include <TextField.h>
#include <VyCharacterStyle.h>
#include <VyTextDocument.h>

#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

namespace Orvanta::Abacon
{
// Fits the looks of rich text to the style of its cell and carries corrections of the plain text
// over into it. inStyle() and corrected() work on a copy made here, which shares the style manager
// of its original, while leaveDifferences() changes the document it is given. The first two
// changes of looks go through changeLooks(), which applies a function to the format of each run
// and paragraph. corrected() returns null where the formatting can't sensibly be kept, so its
// callers must be ready for that.
QSharedPointer<QTextDocument> RichText::copyOf(const QTextDocument &text)
{
    const QSharedPointer<QTextDocument> copy(text.clone());
    VyTextDocument(copy.data()).setStyleManager(VyTextDocument(const_cast<QTextDocument *>(&text)).styleManager());
    return copy;
}

static void changeLooks(QTextDocument &text, const std::function<void(QTextCharFormat *look)> &change)
{
    struct Run {
        int start, end;
        QTextCharFormat look;
    };
    // Collected before the first change, because setting a format can join or split fragments
    // while they are being walked through.
    std::vector<Run> runs; // which change with their looks
    for (QTextBlock block = text.begin(); block.isValid(); block = block.next()) {
        for (auto run = block.begin(); !run.atEnd(); ++run)
            runs.push_back({run.fragment().position(), run.fragment().position() + run.fragment().length(), run.fragment().charFormat()});
        QTextCharFormat look = block.charFormat();
        change(&look);
        QTextCursor(block).setBlockCharFormat(look);
    }
    QTextCursor cursor(&text);
    for (Run &run : runs) {
        change(&run.look);
        cursor.setPosition(run.start);
        cursor.setPosition(run.end, QTextCursor::KeepAnchor);
        cursor.setCharFormat(run.look);
    }
}

void RichText::leaveDifferences(QTextDocument &text, const QTextCharFormat &cellLook)
{
    QMap<int, QVariant> shared = cellLook.properties();
    shared.remove(QTextFormat::TextVerticalAlignment); // for which cells have no style
    changeLooks(text, [&shared](QTextCharFormat *look) {
        for (auto property = shared.cbegin(); property != shared.cend(); ++property) {
            const bool isColorOfLink = look->isAnchor() && property.key() == QTextFormat::ForegroundBrush; // without one, other programs choose it
            // What equals the look of the cell is dropped: in a bold cell a bold run loses its
            // weight property, while a run of normal weight keeps its own.
            if (look->property(property.key()) == property.value() && !isColorOfLink)
                look->clearProperty(property.key());
        }
    });
}

QSharedPointer<QTextDocument> RichText::inStyle(const QSharedPointer<QTextDocument> &text, const Style &style)
{
    // A default style speaks for each of the looks, so that applying it resets them; another one
    // speaks for the attributes it has.
    const auto says = [&style](Style::Key key) { return style.isDefault() || style.hasAttribute(key); };
    // The family is listed twice, as Qt keeps a single family and a list of them in separate
    // properties.
    constexpr std::pair<Style::Key, QTextFormat::Property> looks[] = {
        {Style::FontColor, QTextFormat::ForegroundBrush}, {Style::FontFamily, QTextFormat::FontFamily}, {Style::FontFamily, QTextFormat::FontFamilies},
        {Style::FontSize, QTextFormat::FontPointSize}, {Style::FontBold, QTextFormat::FontWeight}, {Style::FontItalic, QTextFormat::FontItalic},
    };
    QVector<QTextFormat::Property> properties;
    for (const auto &[key, property] : looks) {
        if (says(key))
            properties.append(property);
    }
    if (properties.isEmpty() && !says(Style::FontUnderline) && !says(Style::FontStrikeout))
        return text;
    const QSharedPointer<QTextDocument> copy = copyOf(*text);
    changeLooks(*copy, [&](QTextCharFormat *look) {
        for (const QTextFormat::Property property : qAsConst(properties))
            VyCharacterStyle::clearProperty(*look, property);
        VyCharacterStyle lines;
        lines.copyProperties(*look);
        // Lines are overwritten where the run has a setting of its own. A run without one is left
        // alone.
        const bool isUnderlined = look->hasProperty(QTextFormat::TextUnderlineStyle), isStruckOut = look->hasProperty(QTextFormat::FontStrikeOut);
        if (says(Style::FontUnderline) && isUnderlined) {
            lines.setUnderlineType(style.underline() ? VyCharacterStyle::SingleLine : VyCharacterStyle::NoLineType);
            lines.setUnderlineStyle(style.underline() ? VyCharacterStyle::SolidLine : VyCharacterStyle::NoLineStyle);
        }
        if (says(Style::FontStrikeout) && isStruckOut) {
            lines.setStrikeOutType(style.strikeOut() ? VyCharacterStyle::SingleLine : VyCharacterStyle::NoLineType);
            lines.setStrikeOutStyle(style.strikeOut() ? VyCharacterStyle::SolidLine : VyCharacterStyle::NoLineStyle);
        }
        lines.applyStyle(*look);
    });
    return copy;
}

/// Its text will be replaced when what it repeats changes, with all that somebody has typed into it.
static bool hasFields(const QTextDocument &text)
{
    const QVector<QTextFormat> formats = text.allFormats();
    return std::any_of(formats.begin(), formats.end(), [](const QTextFormat &format) { return format.hasProperty(textFieldProperty); });
}

/// "The big bad wolf" becomes "The bad wolf" without "big " as well as without "ig b". People mean the word.
static int beginOfWords(const QString &longer, int start, int count)
{
    const auto partsWord = [&](int place) { return place > 0 && place < longer.size() && longer.at(place - 1).isLetterOrNumber() && longer.at(place).isLetterOrNumber(); };
    int begin = start;
    // Removing "ig b" from "The big bad wolf" starts at 5. The "b" before it equals the last
    // character removed, so the range can move to 4 and becomes "big " with the same result.
    while (partsWord(begin) && longer.at(begin - 1) == longer.at(begin + count - 1))
        --begin;
    // If the range still begins inside a word, moving it has gained nothing, and the first place
    // stands.
    return partsWord(begin) ? start : begin;
}

static QSharedPointer<QTextDocument> inOtherCase(const QTextDocument &text, const QString &words)
{
    const QSharedPointer<QTextDocument> changed = RichText::copyOf(text);
    QTextCursor cursor(changed.data());
    for (int i = 0; i < words.size(); ++i) {
        if (!words.at(i).isLetter()) // such as the end of a line
            continue;
        cursor.setPosition(i);
        cursor.setPosition(i + 1, QTextCursor::KeepAnchor);
        // One letter at a time, so that each keeps the format of the one it replaces. Both texts
        // have the same length, so places in words are places in the document.
        cursor.insertText(words.at(i), cursor.charFormat());
    }
    return changed;
}

QSharedPointer<QTextDocument> RichText::corrected(const QTextDocument &text, const QString &words)
{
    const QString former = text.toPlainText();
    if (hasFields(text))
        return {};
    if (former.size() == words.size() && former.compare(words, Qt::CaseInsensitive) == 0)
        return inOtherCase(text, words);
    const int shorter = std::min(former.size(), words.size()), longer = std::max(former.size(), words.size());
    int start = int(std::mismatch(former.begin(), former.begin() + shorter, words.begin()).first - former.begin());
    // The common end may not reach into the common beginning. From "aa" to "aaa" the beginning
    // takes both letters, which leaves 0 for the end.
    int end = int(std::mismatch(former.rbegin(), former.rbegin() + (shorter - start), words.rbegin()).first - former.rbegin());
    // The shorter text is used up, so this is a pure insertion or removal, whose place may be
    // ambiguous.
    if (start + end == shorter) {
        start = beginOfWords(former.size() == longer ? former : words, start, longer - shorter);
        end = shorter - start;
    }
    // At least half of the longer text must remain: of 10 characters, 5 are enough and 4 give
    // null.
    if (2 * (start + end) < longer)
        return {};
    const int endOfFormer = former.size() - end;
    const QSharedPointer<QTextDocument> corrected = copyOf(text);
    QTextCursor cursor(corrected.data());
    // charFormat() tells the look of the character before the cursor, hence one past the start for
    // the first replaced one. A pure insertion replaces none and takes the look of the character
    // before it.
    cursor.setPosition(std::min(start + 1, endOfFormer));
    const QTextCharFormat look = cursor.charFormat();
    cursor.setPosition(start);
    cursor.setPosition(endOfFormer, QTextCursor::KeepAnchor);
    // For a pure removal the inserted text is empty, and the selection just goes.
    cursor.insertText(words.mid(start, words.size() - end - start), look);
    return corrected;
}
}
