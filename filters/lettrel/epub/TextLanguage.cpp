// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextLanguage.h"

#include "OdtTextWalker.h"

#include <algorithm>
#include <array>
#include <QRegularExpression>
#include <VyXmlNS.h>

namespace
{
// Finds the script and the language of a text by counting its letters. A walk through the elements
// hands down the language that styles set for each script; letters go to that language or, where
// none is set, to their script, and the largest count decides. Values of Script are indices into
// the arrays, so a further script needs a larger number here.
constexpr int scripts = 3;

// clang-format off
constexpr struct { char16_t first, last; Script script; } letters[] = {
    {0x0590, 0x109F, ComplexLetters}, // Hebrew to Myanmar
    {0x1100, 0x11FF, AsianLetters},
    {0x1780, 0x18AF, ComplexLetters},
    {0x2E80, 0xDFFF, AsianLetters}, // also the halves of rare ones
    {0xF900, 0xFAFF, AsianLetters},
    {0xFB1D, 0xFEFC, ComplexLetters},
    {0xFF66, 0xFFDC, AsianLetters},
};
// clang-format on

std::array<int, scripts> countLetters(const QString &text)
{
    std::array<int, scripts> counts{};
    for (const QChar letter : text) {
        if (letter.unicode() < 0x80) { // nearly all of a book, so without a branch for each kind of character
            // Bit 0x20 makes capitals small, and what lies below 'a' wraps round to a large
            // number: 'G' gives 6 and counts, '@' gives 65535 and doesn't.
            counts[WesternLetters] += ushort((letter.unicode() | 0x20) - 'a') < 26;
            continue;
        }
        if (letter.unicode() < letters[0].first) {
            counts[WesternLetters] += letter.isLetter();
            continue;
        }
        // QChar takes no surrogate for a letter, so these need their own test; a rare letter
        // counts twice, once for each half.
        if (!letter.isLetter() && !letter.isSurrogate())
            continue;
        // Stays for letters outside the ranges, such as the Vietnamese ones from 0x1EA0.
        Script script = WesternLetters;
        for (const auto &range : letters) {
            if (letter.unicode() >= range.first && letter.unicode() <= range.last)
                script = range.script;
        }
        ++counts[script];
    }
    return counts;
}

class LanguageCount
{
public:
    explicit LanguageCount(const BookStyles &styles)
        : m_styles(styles)
    {
    }

    // `languages` is a copy, so what a span sets ends with it, and its siblings keep what the
    // parent has.
    void addInside(const VyXmlElement &element, std::array<QString, scripts> languages)
    {
        if (const StyleInfo *style = m_styles.find(element.attributeNS(VyXmlNS::text, "style-name"))) {
            for (int script = 0; script < scripts; ++script) {
                if (!style->languages[script].isEmpty())
                    languages[script] = style->languages[script];
            }
        }
        for (VyXmlNode node = element.firstChild(); !node.isNull(); node = node.nextSibling()) {
            if (const VyXmlElement child = node.toElement(); !child.isNull()) {
                if (!OdtTextWalker::isHidden(child))
                    addInside(child, languages);
                continue;
            }
            const std::array<int, scripts> counts = countLetters(node.text());
            for (int script = 0; script < scripts; ++script) {
                if (languages[script].isEmpty())
                    m_unsaid[script] += counts[script];
                else
                    m_said[languages[script]] += counts[script];
            }
        }
    }

    QString most(const QString &ofDocument) const
    {
        const auto unsaid = std::max_element(m_unsaid.begin(), m_unsaid.end());
        const auto said = std::max_element(m_said.begin(), m_said.end());
        // A language must beat the largest script without one, not the sum of them: 40 letters of
        // "de" win over 30 and 20 unsaid ones. With equal counts, as in a text without letters,
        // the unsaid side decides.
        if (said != m_said.end() && *said > *unsaid)
            return said.key();
        return ofDocument.isEmpty() ? m_styles.defaultLanguage(Script(unsaid - m_unsaid.begin())) : ofDocument;
    }

private:
    const BookStyles &m_styles;
    QMap<QString, int> m_said;
    std::array<int, scripts> m_unsaid{};
};
}

Script scriptOf(const QString &text)
{
    const std::array<int, scripts> counts = countLetters(text);
    return Script(std::max_element(counts.begin(), counts.end()) - counts.begin());
}

QString languageOf(const VyXmlElement &text, const BookStyles &styles, const QString &ofDocument)
{
    LanguageCount count(styles);
    count.addInside(text, {});
    static const QRegularExpression tag("^[A-Za-z]{2,3}(-[A-Za-z0-9]{2,8})*$"); // some write "German (Germany)"
    return count.most(tag.match(ofDocument).hasMatch() ? ofDocument : QString());
}
