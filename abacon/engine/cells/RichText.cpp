// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RichText.h"

#include <TextField.h>
#include <VyTextDocument.h>

#include <QTextCursor>
#include <QTextDocument>

#include <algorithm>

namespace Orvanta::Abacon
{
QSharedPointer<QTextDocument> RichText::copyOf(const QTextDocument &text)
{
    const QSharedPointer<QTextDocument> copy(text.clone());
    VyTextDocument(copy.data()).setStyleManager(VyTextDocument(const_cast<QTextDocument *>(&text)).styleManager());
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
    while (partsWord(begin) && longer.at(begin - 1) == longer.at(begin + count - 1))
        --begin;
    return partsWord(begin) ? start : begin;
}

QSharedPointer<QTextDocument> RichText::corrected(const QTextDocument &text, const QString &words)
{
    const QString former = text.toPlainText();
    const int shorter = std::min(former.size(), words.size()), longer = std::max(former.size(), words.size());
    int start = int(std::mismatch(former.begin(), former.begin() + shorter, words.begin()).first - former.begin());
    int end = int(std::mismatch(former.rbegin(), former.rbegin() + (shorter - start), words.rbegin()).first - former.rbegin());
    if (start + end == shorter) {
        start = beginOfWords(former.size() == longer ? former : words, start, longer - shorter);
        end = shorter - start;
    }
    if (2 * (start + end) < longer || hasFields(text))
        return {};
    const int endOfFormer = former.size() - end;
    const QSharedPointer<QTextDocument> corrected = copyOf(text);
    QTextCursor cursor(corrected.data());
    cursor.setPosition(std::min(start + 1, endOfFormer));
    const QTextCharFormat look = cursor.charFormat();
    cursor.setPosition(start);
    cursor.setPosition(endOfFormer, QTextCursor::KeepAnchor);
    cursor.insertText(words.mid(start, words.size() - end - start), look);
    return corrected;
}
}
