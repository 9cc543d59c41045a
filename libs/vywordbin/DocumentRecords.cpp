// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocumentRecords.h"

#include "StringTables.h"

#include <QSet>

namespace WordBin
{
namespace
{
// Turns the raw tables and resolved properties of a document into the plain records that callers
// get. The functions don't depend on each other and keep no state; what they need comes from the
// Document or WordFile passed in. Styles take the longest path: the entries are copied to the
// numbers they had, finished and named, and the two styles that must exist are added last.
constexpr int normalStyle = 0, defaultParagraphFont = 65;
constexpr int defaultParagraphFontPlace = 10;

bool hasStyle(const QVector<SharedPtr<const Style>> &styles, int sti)
{
    return std::any_of(styles.begin(), styles.end(), [=](const SharedPtr<const Style> &style) { return style && style->sti() == sti; });
}

/// Paragraph styles are told apart by their names, of which some files have several alike.
QString uniqueName(const QString &name, QSet<QString> &taken)
{
    QString unique = name;
    // The number goes up until the name is free: a second "Quote" becomes "Quote (2)", a third
    // "Quote (3)".
    for (int number = 2; taken.contains(unique); ++number)
        unique = QStringLiteral("%1 (%2)").arg(name).arg(number);
    taken.insert(unique);
    return unique;
}

/// Puts a style that every document needs at its usual place, or behind all others.
void addMissingStyle(QVector<SharedPtr<const Style>> &styles, int place, const Style &style)
{
    // The style is looked for by its sti, so one that sits at an unusual place isn't added again.
    if (hasStyle(styles, style.sti()))
        return;
    const auto added = SharedPtr<const Style>::create(style);
    // An occupied place isn't overwritten and the list isn't padded, so the numbers of the other
    // styles stay valid: with 5 styles, place 10 doesn't exist and the new one becomes number 5.
    if (place < styles.size() && !styles.at(place))
        styles[place] = added;
    else
        styles += added;
}
}

StyleSheet styleSheetOf(const Document &document)
{
    // As large as the table, so that a style keeps its number and `base` and `next` still fit;
    // unused numbers stay null.
    QVector<SharedPtr<const Style>> styles(document.styles().size());
    QSet<QString> names;
    for (int i = 0; i < styles.size(); ++i) {
        const StyleTable::Entry *entry = document.styles().entry(i);
        if (!entry)
            continue;
        ParagraphState paragraph = entry->paragraph;
        finishParagraph(paragraph, document.doSpacesAddUp());
        const ParagraphProperties properties(paragraph, document.listInfo(paragraph, entry->characters));
        const QString name = entry->type == Style::Paragraph ? uniqueName(entry->name, names) : entry->name;
        styles[i] = SharedPtr<const Style>::create(name, entry->sti, entry->type, entry->base, entry->next, entry->characters, properties);
    }
    const StyleTable::Entry &plain = document.styles().paragraphStyle(-1);
    const ParagraphProperties properties(plain.paragraph);
    addMissingStyle(styles, 0, Style(QStringLiteral("Normal"), normalStyle, Style::Paragraph, Style::noBase, 0, plain.characters, properties));
    addMissingStyle(styles, defaultParagraphFontPlace,
                    Style(QStringLiteral("Default Paragraph Font"), defaultParagraphFont, Style::Character, Style::noBase, 0, plain.characters, properties));
    return StyleSheet(styles);
}

Word97::DOP documentProperties(const Document &document)
{
    constexpr quint16 lastVersionWithNotesHere = 0xD9;
    constexpr int wholeSize = 496;
    const Bytes stored = document.file().table(Table::DocumentProperties);
    Word97::DOP dop;
    dop.fFacingPages = stored.u8(0) & 1;
    dop.fpc = stored.u8(0) >> 5 & 3;
    dop.rncFtn = stored.u16(2) & 3;
    dop.fMirrorMargins = stored.u8(6) >> 5 & 1;
    dop.fRevMarking = stored.u8(5) >> 7;
    dop.fRMView = stored.u8(7) >> 3 & 1;
    // Shares its word with rncFtn, which has the lowest two bits: 0x0006 means rncFtn 2 and nFtn
    // 1.
    dop.nFtn = stored.u16(2) >> 2;
    dop.dxaTab = stored.u16(10);
    dop.nEdn = stored.u16(52) >> 2;
    // A record of full size has a whole word for either format; a shorter one packs both into the
    // word at 54, where 0x0084 gives 1 for footnotes and 2 for endnotes.
    dop.nfcFtnRef = stored.size() < wholeSize ? stored.u16(54) >> 2 & 0xF : stored.u16(492);
    dop.nfcEdnRef = stored.size() < wholeSize ? stored.u16(54) >> 6 & 0xF : stored.u16(494);
    dop.fExpShRtn = stored.u32(84) & 1 << 13;
    dop.fNoLeading = stored.u32(84) & 1 << 19;
    dop.fPrintMet = stored.u32(84) >> 31;
    dop.fDontUseHTMLAutoSpacing = document.doSpacesAddUp();
    for (int i = 0; i < document.sectionCount() && !dop.hasLineNumbers; ++i)
        dop.hasLineNumbers = document.sectionProperties(i).nLnnMod != 0;
    // Has to follow the reading above, as it replaces those values by the ones of the first
    // section.
    if (document.file().version() > lastVersionWithNotesHere) {
        const SectionState first = document.sectionProperties(0);
        dop.fpc = first.fpc;
        dop.rncFtn = first.rncFtn;
        dop.nFtn = first.nFtn;
        dop.nfcFtnRef = first.nfcFtnRef;
        dop.nEdn = first.nEdn;
        dop.nfcEdnRef = first.nfcEdnRef;
    }
    return dop;
}

Word97::FIB fileInformation(const WordFile &file)
{
    Word97::FIB fib;
    fib.nFib = file.version();
    fib.fcDggInfo = file.offsetOf(Table::Drawings);
    fib.lcbDggInfo = quint32(file.table(Table::Drawings).size());
    fib.ccpText = file.partEnd(Body);
    fib.ccpFtn = file.partEnd(Footnotes) - file.partStart(Footnotes);
    return fib;
}

AssociatedStrings associatedStringsOf(const WordFile &file)
{
    const QStringList strings = readStrings(file.table(Table::AssociatedStrings));
    AssociatedStrings found;
    // A table with too few strings gives empty ones, as `value` doesn't fail behind the end.
    found.title = strings.value(2);
    found.subject = strings.value(3);
    found.keywords = strings.value(4);
    found.comments = strings.value(5);
    found.author = strings.value(6);
    found.lastRevBy = strings.value(7);
    return found;
}

FspaTable shapePlaces(const WordFile &file, Table table)
{
    const Plc shapes(file.table(table), 26);
    FspaTable places;
    for (int i = 0; i < shapes.count(); ++i) {
        const Bytes stored = shapes.record(i);
        // With flags 0x4062, bx is 1, by 0, wr 3 and wrk 0, and fBelowText is set.
        const quint16 flags = stored.u16(20);
        Word97::FSPA place;
        place.spid = stored.s32(0);
        place.xaLeft = stored.s32(4);
        place.yaTop = stored.s32(8);
        place.xaRight = stored.s32(12);
        place.yaBottom = stored.s32(16);
        place.bx = flags >> 1 & 3;
        place.by = flags >> 3 & 3;
        place.wr = flags >> 5 & 15;
        place.wrk = flags >> 9 & 15;
        place.fBelowText = flags & 0x4000;
        // Both lists grow together, so a position and its shape share an index.
        places.startCP += shapes.position(i);
        places.fspa += place;
    }
    return places;
}
}
