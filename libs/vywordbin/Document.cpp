// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Document.h"

#include "StoredValues.h"
#include "StringTables.h"
#include "SymbolFonts.h"

namespace WordBin
{
namespace
{
constexpr quint16 characterStyle = 0x4A30;
constexpr quint16 paragraphStyle = 0x4600;

Plc fieldTable(const WordFile &file, Table table)
{
    return Plc(file.table(table), 2);
}

bool addsSpacesUp(const Bytes &documentProperties)
{
    constexpr int sizeWithChoice = 516;
    return documentProperties.size() < sizeWithChoice || documentProperties.u8(512) & 1 << 2;
}
}

std::unique_ptr<Document> Document::open(std::unique_ptr<WordFile> file)
{
    if (!file)
        return nullptr;
    std::unique_ptr<Document> document(new Document(std::move(file)));
    return document->text().isEmpty() ? nullptr : std::move(document);
}

Document::Document(std::unique_ptr<WordFile> file)
    : m_file(std::move(file))
    , m_pieces(*m_file)
    , m_characterPages(m_file->table(Table::CharacterBins), m_file->text(), FormattedPages::OfCharacters)
    , m_paragraphPages(m_file->table(Table::ParagraphBins), m_file->text(), FormattedPages::OfParagraphs)
    , m_doSpacesAddUp(addsSpacesUp(m_file->table(Table::DocumentProperties)))
    , m_lists(*m_file)
    , m_styles(*m_file, m_lists)
    , m_fonts(readFonts(m_file->table(Table::Fonts)))
    , m_sections(Plc::withoutOverlaps(m_file->table(Table::Sections), 12))
    , m_footnotes{{m_file->table(Table::FootnoteReferences), 2}, Plc::withoutOverlaps(m_file->table(Table::FootnoteTexts), 0)}
    , m_endnotes{{m_file->table(Table::EndnoteReferences), 2}, Plc::withoutOverlaps(m_file->table(Table::EndnoteTexts), 0)}
    , m_annotations{{m_file->table(Table::AnnotationReferences), 30}, Plc::withoutOverlaps(m_file->table(Table::AnnotationTexts), 0)}
{
    m_fields[Body] = fieldTable(*m_file, Table::BodyFields);
    m_fields[Footnotes] = fieldTable(*m_file, Table::FootnoteFields);
    m_fields[Headers] = fieldTable(*m_file, Table::HeaderFields);
    m_annotationAuthors = readNames(m_file->table(Table::AnnotationAuthors));
    m_fields[Annotations] = fieldTable(*m_file, Table::AnnotationFields);
    m_fields[Endnotes] = fieldTable(*m_file, Table::EndnoteFields);
    m_fields[TextBoxes] = fieldTable(*m_file, Table::TextBoxFields);
    m_fields[HeaderTextBoxes] = fieldTable(*m_file, Table::HeaderTextBoxFields);
    readBookmarks();
    findNotesWithOwnMark();
}

void Document::findNotesWithOwnMark()
{
    constexpr char16_t numberedMark = 0x02;
    const quint32 end = part(Body).end;
    for (const Plc *notes : {&m_footnotes.references, &m_endnotes.references}) {
        for (int i = 0; i < notes->count(); ++i) {
            const quint32 cp = notes->position(i);
            if (cp < end && text().at(int(cp)) != numberedMark)
                m_notesWithOwnMark.push_back(cp);
        }
    }
    std::sort(m_notesWithOwnMark.begin(), m_notesWithOwnMark.end());
}

Range Document::part(Part part) const
{
    const quint32 end = quint32(text().size());
    return {std::min(m_file->partStart(part), end), std::min(m_file->partEnd(part), end)};
}

Range Document::textOf(Part part, const Plc &texts, int i) const
{
    if (i < 0 || i >= texts.count())
        return {};
    const Range all = this->part(part);
    const quint32 length = all.end - all.start;
    return {all.start + std::min(texts.position(i), length), all.start + std::min(texts.position(i + 1), length)};
}

AnnotationData Document::annotation(int number) const
{
    constexpr int authorAt = 20, mostInitials = 9, dateSize = 18;
    const Bytes stored = m_annotations.references.record(number);
    AnnotationData annotation;
    annotation.number = number;
    annotation.author = m_annotationAuthors.value(stored.u16(authorAt));
    annotation.initials = stored.text(2, std::min<int>(stored.u16(0), mostInitials));
    annotation.time = m_file->table(Table::AnnotationDates).u32(number * dateSize);
    annotation.hasRange = m_annotationsWithRange.contains(number);
    return annotation;
}

/// Ranges and annotations know each other by a tag.
void Document::findAnnotationRanges()
{
    constexpr int headSize = 6, rangeSize = 12, tagInRange = 4, tagInAnnotation = 26;
    const Bytes ranges = m_file->table(Table::AnnotationRanges);
    const Plc starts(m_file->table(Table::AnnotationStarts), 4);
    QHash<quint32, quint32> startOf;
    for (int i = 0; i < starts.count() && headSize + (i + 1) * rangeSize <= ranges.size(); ++i)
        startOf.insert(ranges.u32(headSize + i * rangeSize + tagInRange), starts.position(i));
    for (int i = 0; i < m_annotations.references.count(); ++i) {
        const quint32 reference = std::min(m_annotations.references.position(i), part(Body).end);
        const quint32 start = startOf.value(m_annotations.references.record(i).u32(tagInAnnotation), reference);
        if (start >= reference)
            continue;
        m_annotationsWithRange.insert(i);
        m_bookmarkEvents.push_back({2 * qint64(start), i, BookmarkEvent::Annotation});
    }
}

void Document::readBookmarks()
{
    const QStringList names = readStrings(m_file->table(Table::BookmarkNames));
    const Plc starts(m_file->table(Table::BookmarkStarts), 4), ends(m_file->table(Table::BookmarkEnds), 0);
    const int count = std::min(names.size(), starts.count());
    for (int i = 0; i < count; ++i) {
        const int end = starts.record(i).u16(0);
        if (end > ends.count())
            continue;
        const quint32 first = starts.position(i), last = std::max(ends.position(end), first);
        const int bookmark = int(m_bookmarks.size());
        m_bookmarks.push_back({first, last, names.at(i)});
        m_bookmarkNumbers.insert(names.at(i), bookmark);
        m_bookmarkEvents.push_back({2 * qint64(first), bookmark, BookmarkEvent::Start});
        m_bookmarkEvents.push_back({2 * qint64(last) - (last > first), bookmark, BookmarkEvent::End});
    }
    findAnnotationRanges();
    std::stable_sort(m_bookmarkEvents.begin(), m_bookmarkEvents.end(), [](const BookmarkEvent &a, const BookmarkEvent &b) { return a.key < b.key; });
}

const BookmarkData *Document::findBookmark(const QString &name) const
{
    const auto found = m_bookmarkNumbers.constFind(name);
    return found == m_bookmarkNumbers.cend() ? nullptr : &m_bookmarks[std::size_t(*found)];
}

ParagraphState Document::paragraph(quint32 cp) const
{
    const PieceTable::Place place = m_pieces.place(cp);
    const Bytes stored = m_paragraphPages.at(place.offset).properties;
    std::optional<KnownParagraph> &known = m_knownParagraph;
    if (!known || !known->stored.isSame(stored) || !known->pieceModifiers.isSame(place.modifiers))
        known = KnownParagraph{stored, place.modifiers, resolveParagraph(stored, place.modifiers)};
    return known->state;
}

bool Document::endsParagraph(quint32 cp) const
{
    const PieceTable::Place place = m_pieces.place(cp);
    return m_paragraphPages.at(place.offset).end == place.offset + place.characterSize;
}

ParagraphState Document::resolveParagraph(const Bytes &stored, const Bytes &pieceModifiers) const
{
    const Bytes modifiers = stored.mid(2);
    int istd = stored.u16(0);
    for (const Bytes &list : {modifiers, pieceModifiers}) {
        const Bytes other = findModifier(list, paragraphStyle);
        if (!other.isEmpty())
            istd = other.u16(0);
    }
    ParagraphState state = m_styles.paragraphStyle(istd).paragraph;
    state.istd = quint16(istd);
    applyParagraphModifiers(state, modifiers, m_file->data(), m_lists);
    applyParagraphModifiers(state, pieceModifiers, m_file->data(), m_lists);
    finishParagraph(state, m_doSpacesAddUp);
    if (!m_lists.contains(state.ilfo))
        state.ilfo = 0;
    return state;
}

SharedPtr<ListInfo> Document::listInfo(const ParagraphState &paragraph, const CharacterState &mark, int *picture) const
{
    const ListTable::Level *level = m_lists.level(paragraph.ilfo, paragraph.ilvl);
    if (!level)
        return {};

    constexpr quint8 inFigures = 0, bulletFormat = 23, noNumber = 255;
    const bool isBullet = level->nfc == bulletFormat;
    CharacterState label = mark;
    if (isBullet)
        label.kul = 0; // the line below the text doesn't begin before it
    applyCharacterModifiers(label, level->characterModifiers, mark);
    const auto info = SharedPtr<ListInfo>::create();
    info->lsid = m_lists.listId(paragraph.ilfo);
    info->startAt = m_lists.startAt(paragraph.ilfo, paragraph.ilvl);
    info->startsAnew = m_lists.startsAnew(paragraph.ilfo, paragraph.ilvl);
    info->restartsAfter = level->restartsAfter;
    info->isLegal = level->isLegal && !isBullet && level->nfc != noNumber;
    info->nfc = info->isLegal ? inFigures : level->nfc;
    info->jc = level->jc;
    info->follow = level->follow;
    info->text = level->text.text(2, level->text.u16(0));

    info->type = isBullet ? ListInfo::Bullet : ListInfo::Number;
    if (isBullet && info->text.size() == 1) {
        const QChar known = lookAlike(info->text.at(0), font(label.ftcAscii).name);
        if (!known.isNull()) {
            info->text = known;
            info->isSign = true;
            label.ftcAscii = mark.ftcAscii;
        }
    }
    if (picture && label.hasPictureBullet)
        *picture = label.pictureBullet;
    info->chp = SharedPtr<Word97::CHP>::create(label);
    if (paragraph.ilvl > 0) {
        ParagraphState above = paragraph;
        --above.ilvl;
        info->above = listInfo(above, mark);
    }
    return info;
}

Document::Run Document::characters(quint32 cp, int istd) const
{
    const PieceTable::Place place = m_pieces.place(cp);
    const FormattedPages::Run stored = m_characterPages.at(place.offset);
    const quint32 reach = stored.end > place.offset ? (stored.end - place.offset) / place.characterSize : 0;

    const CharacterState &style = m_styles.paragraphStyle(istd).characters;
    CharacterState named = style;
    for (const Bytes &list : {stored.properties, place.modifiers}) {
        const Bytes name = findModifier(list, characterStyle);
        if (!name.isEmpty())
            m_styles.applyCharacterStyle(named = style, name.u16(0), style);
    }
    Run run{std::min(cp + std::max(std::min(reach, place.pieceEnd - cp), 1u), place.pieceEnd), named};
    for (const Bytes &list : {stored.properties, place.modifiers})
        applyCharacterModifiers(run.properties, list, named);
    return run;
}

Word97::TAP Document::row(quint32 cp, const RowPlace &place) const
{
    const Bytes stored = m_paragraphPages.at(m_pieces.place(cp).offset).properties;
    return rowProperties(stored.mid(2), m_file->data(), place);
}

Range Document::section(int i) const
{
    const Range body = part(Body);
    const bool isFirst = i == 0, isLast = i + 1 == sectionCount(); // no text may lie before or behind them
    return {isFirst ? body.start : std::min(m_sections.position(i), body.end), isLast ? body.end : std::min(m_sections.position(i + 1), body.end)};
}

SectionState Document::sectionProperties(int i) const
{
    constexpr quint32 noProperties = 0xFFFFFFFF;
    SectionState state;
    const quint32 offset = i < sectionCount() ? m_sections.record(i).u32(2) : noProperties;
    if (offset != noProperties)
        applySectionModifiers(state, m_file->text().mid(qint64(offset) + 2, m_file->text().u16(offset)));
    return state;
}

Word97::FLD Document::fieldMark(Part part, quint32 cp) const
{
    const Plc &fields = m_fields[part];
    const int found = fields.findExactly(cp - m_file->partStart(part));
    const Bytes mark = found < 0 ? Bytes() : fields.record(found);
    constexpr quint8 kindOfMark = 0x1F, fieldEnd = 0x15, lockedFlag = 0x10;
    if ((mark.u8(0) & kindOfMark) == fieldEnd)
        return {0, bool(mark.u8(1) & lockedFlag)};
    return {mark.u8(1), false};
}

P<Word97::PICF> Document::picture(quint32 offset) const
{
    constexpr int headSize = 68;
    const Bytes head = m_file->data().mid(offset, headSize);
    if (head.size() < headSize || head.u16(4) < headSize || head.u32(0) < head.u16(4))
        return {};
    const auto picture = SharedPtr<Word97::PICF>::create();
    picture->lcb = head.u32(0);
    picture->cbHeader = head.u16(4);
    picture->mfp.mm = head.u16(6);
    picture->dxaGoal = head.u16(28);
    picture->dyaGoal = head.u16(30);
    picture->mx = head.u16(32);
    picture->my = head.u16(34);
    picture->dxaCrop = head.s16(36) + head.s16(40);
    picture->dyaCrop = head.s16(38) + head.s16(42);
    picture->brcTop = plainBorder(storedOldBorder(head.mid(46, 4)));
    picture->brcLeft = plainBorder(storedOldBorder(head.mid(50, 4)));
    picture->brcBottom = plainBorder(storedOldBorder(head.mid(54, 4)));
    picture->brcRight = plainBorder(storedOldBorder(head.mid(58, 4)));
    return picture;
}
}
