// SPDX-License-Identifier: LGPL-2.0-or-later
// Turns the table that is included next into the functions that fill its structures; EndRecords.h must follow it.

#define VALUE(Name)                                         \
    void parse##Name(LittleEndianInputStream &in, Name &_s) \
    {
#define RECORD(Name) VALUE(Name) _s.streamOffset = quint32(in.pos());
#define END }

#define HEADER(...) readHeader(in, _s);
#define STARTS_WITH(Type)

#define U8(name) _s.name = in.readUInt8();
#define U16(name) _s.name = in.readUInt16();
#define U32(name) _s.name = in.readUInt32();
#define I8(name) _s.name = in.readInt8();
#define I16(name) _s.name = in.readInt16();
#define I32(name) _s.name = in.readInt32();
#define FLAG(name) _s.name = in.readBit();
#define BITS(count, name) _s.name = in.readUInt##count();
#define CHECK(condition) \
    if (!(condition))    \
        throw IncorrectValueException(in.pos(), #condition);
#define CHECK_AS(condition, text) \
    if (!(condition))             \
        throw IncorrectValueException(in.pos(), text);
#define BYTES(name, length) _s.name = in.readByteArray(length);
#define U16S(name, count) _s.name = readNumbers<quint16>(in, count);
#define U32S(name, count) _s.name = readNumbers<quint32>(in, count);
#define REST(name) _s.name = in.readByteArray(in.bytesLeft());
#define MEMBER(Type, name) parse(in, _s.name);

#define WHEN(condition, ...) \
    if (condition) {         \
        __VA_ARGS__          \
    }
#define OPTIONAL(Type, name) readOptional(in, _s.name);
#define OPTIONAL_IF(condition, Type, name) \
    if (condition)                         \
        readMember(in, _s.name);
#define LIST(Type, name, count) readList(in, _s.name, count);
#define LIST_WITHIN(Type, name, bytes) readListWithin(in, _s.name, bytes);
#define RECORDS_WITHIN(Type, name, bytes) readRecordsWithin(in, _s.name, bytes);
#define LIST_WHILE_VALID(Type, name) readListWhileValid(in, _s.name);
#define LIST_IN_RECORD(Type, name) readListWhileValid(in, _s.name, recordEnd(in, _s));
#define NESTED const Nesting nesting(in);
#define IN_ANY_ORDER(...)                                         \
    for (const qint64 end = recordEnd(in, _s); in.pos() < end;) { \
        const qint64 start = in.pos();                            \
        __VA_ARGS__                                               \
        if (in.pos() == start)                                    \
            skipRecord(in, end);                                  \
    }
#define SKIP_TO(position) skipTo(in, position);
#define TO_RECORD_END skipTo(in, recordEnd(in, _s));

#define CHOICE(Name, ...)                                                                            \
    const char *Name::mismatch(quint32 recVer, quint32 recInstance, quint32 recType, quint32 recLen) \
    {                                                                                                \
        return mismatchOfAll<__VA_ARGS__>(recVer, recInstance, recType, recLen);                     \
    }                                                                                                \
    VALUE(Name)                                                                                      \
    choose<__VA_ARGS__>(in, _s.anon);                                                                \
    END
#define RECORD_CHOICE CHOICE
#define CHOICE_BY_TRIAL(Name, ...)           \
    VALUE(Name)                              \
    chooseByTrial<__VA_ARGS__>(in, _s.anon); \
    END

#define PROPERTIES(name) _s.name = readProperties(in, _s.rh.recInstance);
// clang-format off
#define PROPERTY(id, Name, ...)                                                                                        \
    VALUE(Name)                                                                                                        \
    parse(in, _s.opid);                                                                                                \
    CHECK(_s.opid.opid == id) CHECK(_s.opid.fBid == false) CHECK(_s.opid.fComplex == false)                            \
    __VA_ARGS__ END
#define LONG_PROPERTY(id, Name, ...) VALUE(Name) parse(in, _s.opid); CHECK(_s.opid.opid == id) __VA_ARGS__ END

namespace MSO
{

// clang-format on