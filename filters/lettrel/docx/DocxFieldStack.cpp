// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxFieldStack.h"

#include <QStringList>
#include <QUrl>

#include <algorithm>

namespace
{
/// The words of a field instruction; one in quotes is one word.
QStringList splitInstruction(const QString &instruction)
{
    QStringList words;
    QString word;
    bool isQuoted = false, isWord = false;
    for (int i = 0; i < instruction.size(); ++i) {
        const QChar c = instruction[i];
        if (isQuoted && c == '\\' && i + 1 < instruction.size() && (instruction[i + 1] == '"' || instruction[i + 1] == '\\')) {
            word += instruction[++i];
        } else if (c == '"' || c == QChar(0x201C) || c == QChar(0x201D)) {
            isQuoted = !isQuoted;
            isWord = true;
        } else if (c.isSpace() && !isQuoted) {
            if (isWord)
                words << word;
            word.clear();
            isWord = false;
        } else {
            word += c;
            isWord = true;
        }
    }
    return isWord ? words << word : words;
}

/// Where a link field leads to: `"address" \l "place" \o "tip"`.
QString linkOf(const QStringList &words)
{
    QString address, place;
    for (int i = 1; i < words.size(); ++i) {
        if (!words[i].startsWith('\\')) {
            address = address.isEmpty() ? words[i] : address;
            continue;
        }
        if (words[i] == "\\l" && i + 1 < words.size())
            place = words[i + 1];
        i += words[i] == "\\l" || words[i] == "\\o" || words[i] == "\\t"; // these have a word of their own
    }
    return (address.isEmpty() ? QString() : encodedUrl(address)) + (place.isEmpty() ? QString() : '#' + place);
}

/// What a reference shows of its bookmark.
const char *referenceFormat(const QStringList &words)
{
    if (words.first() == "PAGEREF")
        return "page";
    if (words.contains("\\r") || words.contains("\\n") || words.contains("\\w"))
        return "number";
    return words.contains("\\p") ? "direction" : "text";
}
}

QString encodedUrl(const QString &address)
{
    const QByteArray encoded = QUrl(address).toEncoded();
    return QString::fromLatin1(encoded.isEmpty() ? QUrl::toPercentEncoding(address, "/:?#@&=+,;%") : encoded);
}

void DocxField::separate()
{
    struct Element {
        const char *instruction, *element;
    };
    static constexpr Element elements[] = {
        {"AUTHOR", "text:author-name"},
        {"CREATEDATE", "text:creation-date"},
        {"DATE", "text:date"},
        {"EDITIME", "text:modification-time"},
        {"FILENAME", "text:file-name"},
        {"NUMPAGES", "text:page-count"},
        {"NUMWORDS", "text:word-count"},
        {"PAGE", "text:page-number"},
        {"PAGEREF", "text:bookmark-ref"},
        {"PRINTDATE", "text:print-date"},
        {"REF", "text:bookmark-ref"},
        {"SAVEDATE", "text:modification-date"},
        {"TIME", "text:time"},
    };
    hasResult = true;
    const QStringList words = splitInstruction(instruction);
    const QString keyword = words.value(0);
    if (keyword == "HYPERLINK") {
        kind = Hyperlink;
        target = linkOf(words);
    } else if (keyword == "GOTOBUTTON" || keyword == "MACROBUTTON") {
        kind = Button;
        if (keyword == "GOTOBUTTON")
            target = '#' + words.value(1);
        text = instruction.trimmed().section(' ', 2, -1, QString::SectionSkipEmpty);
    } else if (keyword == "FORMCHECKBOX" || keyword == "FORMDROPDOWN") {
        kind = Button;
    }
    // A plain reference to a text is as good as the text.
    constexpr int leastReference = 4;
    if (keyword == "REF" && (words.size() < leastReference || !words.contains("\\h")))
        return;
    for (const Element &each : elements) {
        if (keyword != each.instruction)
            continue;
        kind = Computed;
        element = each.element;
        if (keyword.endsWith("REF")) {
            target = words.value(1);
            format = referenceFormat(words);
        } else if (words.contains("\\@")) {
            picture = words.value(words.indexOf("\\@") + 1);
        }
    }
}

void DocxFieldStack::push(const DocxField &field)
{
    constexpr int deepest = 100;
    if (m_fields.size() == deepest)
        m_fields.removeFirst();
    m_fields.append(field);
}

bool DocxFieldStack::isShown() const
{
    return std::all_of(m_fields.begin(), m_fields.end(), [](const DocxField &field) { return field.hasResult; });
}

/// Text inside a computed field belongs to its element; that in the instruction of another one is never shown.
bool DocxFieldStack::takeText(const QString &text)
{
    for (int i = 0; i < m_fields.size(); ++i) {
        DocxField &field = m_fields[i];
        if (field.hasResult && field.kind == DocxField::Computed) {
            field.text += text;
            return true;
        }
        if (!field.hasResult && i + 1 < m_fields.size()) {
            field.instruction += text;
            return true;
        }
    }
    return false;
}

bool DocxFieldStack::finishRun()
{
    for (DocxField &field : m_fields)
        field.isSeparatedInRun = false;
    return !m_fields.isEmpty() && m_fields.last().kind == DocxField::Computed && !m_fields.last().text.isEmpty() && m_fields.last().textStyle.isEmpty();
}

QString DocxFieldStack::link() const
{
    for (auto field = m_fields.crbegin(); field != m_fields.crend(); ++field) {
        if (field->kind == DocxField::Hyperlink)
            return field->target;
    }
    return QString();
}

bool DocxFieldStack::isInContents() const
{
    return std::any_of(m_fields.begin(), m_fields.end(),
                       [](const DocxField &field) { return field.hasResult && field.instruction.trimmed().startsWith("TOC"); });
}
