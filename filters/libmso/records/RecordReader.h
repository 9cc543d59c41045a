// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Record.h"

#include "LittleEndianInputStream.h"
#include "ParseErrors.h"

/// How members, lists and choices are read, whatever record they belong to.
namespace MSO
{
[[noreturn]] void throwBadHeader(LittleEndianInputStream &in, const char *condition);

/// A length as the file means it: with the top bit set it is negative, and nothing follows.
inline qint64 length(const RecordHeader &header)
{
    return qint32(header.recLen);
}

template<class Record> const char *mismatch(const RecordHeader &header)
{
    return Record::mismatch(header.recVer, header.recInstance, header.recType, header.recLen);
}

template<class Record> void readHeader(LittleEndianInputStream &in, Record &record)
{
    parseRecordHeader(in, record.rh);
    if (const char *condition = mismatch<Record>(record.rh))
        throwBadHeader(in, condition);
}

/// The header that comes next, without taking it.
inline RecordHeader peekHeader(LittleEndianInputStream &in)
{
    const LittleEndianInputStream::Mark mark = in.mark();
    RecordHeader next;
    parseRecordHeader(in, next);
    in.rewind(mark);
    return next;
}

template<class Number> QVector<Number> readNumbers(LittleEndianInputStream &in, qint64 count)
{
    QVector<Number> numbers;
    if (count * qint64(sizeof(Number)) > in.bytesLeft())
        throw EOFException(QString());
    for (qint64 i = 0; i < count; ++i)
        numbers.append(sizeof(Number) == 2 ? in.readUInt16() : in.readUInt32());
    return numbers;
}

template<class Member> void readMember(LittleEndianInputStream &in, Shared<Member> &member)
{
    member = new Member;
    parse(in, *member);
}

/// Takes the member if it comes next. A damaged one counts as absent, and the stream stays in front of it.
template<class Member> void readOptional(LittleEndianInputStream &in, Shared<Member> &member)
{
    constexpr int headerSize = 8;
    if (member || in.bytesLeft() < headerSize || mismatch<Member>(peekHeader(in)))
        return;
    const LittleEndianInputStream::Mark mark = in.mark();
    try {
        readMember(in, member);
        return;
    } catch (const IncorrectValueException &) {
    } catch (const EOFException &) {
    }
    member.reset();
    in.rewind(mark);
}

template<class Element> void readNext(LittleEndianInputStream &in, QVector<Element> &list)
{
    list.append(Element());
    parse(in, list.last());
}

template<class Element> void readList(LittleEndianInputStream &in, QVector<Element> &list, qint64 count)
{
    for (qint64 i = 0; i < count; ++i)
        readNext(in, list);
}

template<class Element> void readListWithin(LittleEndianInputStream &in, QVector<Element> &list, qint64 bytes)
{
    const qint64 end = in.pos() + qMin(bytes, in.bytesLeft());
    while (in.pos() < end)
        readNext(in, list);
}

void skipRecord(LittleEndianInputStream &in, qint64 end); ///< Over a record that nobody reads, at most to `end`.

/// One that can't be read is empty, but keeps its place: others count on the order.
template<class Element> void readRecordsWithin(LittleEndianInputStream &in, QVector<Element> &list, qint64 bytes)
{
    const qint64 end = in.pos() + qMin(bytes, in.bytesLeft());
    while (in.pos() < end) {
        const LittleEndianInputStream::Mark mark = in.mark();
        try {
            readNext(in, list);
            continue;
        } catch (const IncorrectValueException &) {
        } catch (const EOFException &) {
        }
        list.last() = Element();
        in.rewind(mark);
        skipRecord(in, end);
    }
}

/// Elements up to the first that can't be read or would lie behind `end`; that one stays in the stream.
template<class Element>
void readListWhileValid(LittleEndianInputStream &in, QVector<Element> &list, qint64 end = std::numeric_limits<qint64>::max())
{
    while (in.pos() < end && in.bytesLeft() > 0) {
        const LittleEndianInputStream::Mark mark = in.mark();
        Element element;
        try {
            parse(in, element);
            list.append(element);
            continue;
        } catch (const IncorrectValueException &) {
        } catch (const EOFException &) {
        }
        in.rewind(mark);
        return;
    }
}

template<class First, class... Others>
const char *mismatchOfAll(quint32 recVer, quint32 recInstance, quint32 recType, quint32 recLen)
{
    const char *condition = First::mismatch(recVer, recInstance, recType, recLen);
    if constexpr (sizeof...(Others) > 0) {
        if (condition)
            return mismatchOfAll<Others...>(recVer, recInstance, recType, recLen);
    }
    return condition;
}

template<class Kind> void readAs(LittleEndianInputStream &in, Shared<StreamOffset> &anon)
{
    auto *chosen = new Kind;
    anon = chosen;
    parse(in, *chosen);
}

template<class First, class... Others>
void chooseFor(const RecordHeader &next, LittleEndianInputStream &in, Shared<StreamOffset> &anon)
{
    if constexpr (sizeof...(Others) > 0) {
        if (mismatch<First>(next))
            return chooseFor<Others...>(next, in, anon);
    }
    readAs<First>(in, anon);
}

/// The first kind whose header comes next. The last is read without a look, so that its error tells what is wrong.
template<class... Kinds> void choose(LittleEndianInputStream &in, Shared<StreamOffset> &anon)
{
    chooseFor<Kinds...>(peekHeader(in), in, anon);
}

template<class First, class... Others>
void chooseByTrial(LittleEndianInputStream &in, Shared<StreamOffset> &anon)
{
    if constexpr (sizeof...(Others) > 0) {
        const LittleEndianInputStream::Mark mark = in.mark();
        try {
            return readAs<First>(in, anon);
        } catch (const IncorrectValueException &) {
            anon.reset();
            in.rewind(mark);
        }
        chooseByTrial<Others...>(in, anon);
    } else {
        readAs<First>(in, anon);
    }
}

/// Where a record ends, at most where the data does.
template<class Record> qint64 recordEnd(const LittleEndianInputStream &in, const Record &record)
{
    constexpr int headerSize = 8;
    return qMin(record.streamOffset + headerSize + qint64(record.rh.recLen), in.size());
}
void skipTo(LittleEndianInputStream &in, qint64 end); ///< Never back: a record may hold more than its length says.

/// Stands in each record that can hold itself: a file must not decide how deep the stack grows.
class Nesting
{
public:
    explicit Nesting(LittleEndianInputStream &in);
    ~Nesting() { --m_in.depth; }
    Q_DISABLE_COPY(Nesting)

private:
    LittleEndianInputStream &m_in;
};
}
