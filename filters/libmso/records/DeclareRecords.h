// SPDX-License-Identifier: LGPL-2.0-or-later
// Turns the table that is included next into structures; EndRecords.h must follow it.

#define DECLARE_PARSE(Name)                                  \
    struct Name;                                             \
    void parse##Name(LittleEndianInputStream &in, Name &_s); \
    inline void parse(LittleEndianInputStream &in, Name &_s) { parse##Name(in, _s); }
#define RECORD(Name) DECLARE_PARSE(Name) struct Name : StreamOffset {
#define VALUE(Name) DECLARE_PARSE(Name) struct Name {
#define END \
    }       \
    ;

// mismatch() gives the first condition that a header breaks: it recognises a record before it is read.
#define HEADER_PARAMETERS                                                                                    \
    [[maybe_unused]] quint32 recVer, [[maybe_unused]] quint32 recInstance, [[maybe_unused]] quint32 recType, \
        [[maybe_unused]] quint32 recLen
#define HEADER_2(a, b) \
    if (!(a))          \
        return #a;     \
    if (!(b))          \
        return #b;
#define HEADER_3(a, b, c) HEADER_2(a, b) if (!(c)) return #c;
#define HEADER_4(a, b, c, d) HEADER_3(a, b, c) if (!(d)) return #d;
#define HEADER_5(a, b, c, d, e) HEADER_4(a, b, c, d) if (!(e)) return #e;
#define HEADER_COUNT(a, b, c, d, e, count, ...) HEADER_##count
#define HEADER(...)                                                           \
    RecordHeader rh;                                                          \
    static const char *mismatch(HEADER_PARAMETERS)                            \
    {                                                                         \
        HEADER_COUNT(__VA_ARGS__, 5, 4, 3, 2, 1)(__VA_ARGS__) return nullptr; \
    }

// For a structure without a header of its own, whose first member has one.
#define STARTS_WITH(Type) \
    static const char *mismatch(HEADER_PARAMETERS) { return Type::mismatch(recVer, recInstance, recType, recLen); }

#define U8(name) quint8 name = 0;
#define U16(name) quint16 name = 0;
#define U32(name) quint32 name = 0;
#define I8(name) qint8 name = 0;
#define I16(name) qint16 name = 0;
#define I32(name) qint32 name = 0;
#define FLAG(name) bool name = false;
#define BITS(count, name) Bits<count> name = 0;
#define CHECK(condition)
#define CHECK_AS(condition, text)
#define BYTES(name, length) QByteArray name;
#define U16S(name, count) QVector<quint16> name;
#define U32S(name, count) QVector<quint32> name;
#define REST(name) QByteArray name;
#define MEMBER(Type, name) Type name;

#define WHEN(condition, ...) __VA_ARGS__
#define OPTIONAL(Type, name) Shared<Type> name;
#define OPTIONAL_IF(condition, Type, name) Shared<Type> name;
#define LIST(Type, name, count) QVector<Type> name;
#define LIST_WITHIN(Type, name, bytes) QVector<Type> name;
#define RECORDS_WITHIN(Type, name, bytes) QVector<Type> name;
#define LIST_WHILE_VALID(Type, name) QVector<Type> name;
#define LIST_IN_RECORD(Type, name) QVector<Type> name;
#define NESTED
#define IN_ANY_ORDER(...) __VA_ARGS__
#define SKIP_TO(position)
#define TO_RECORD_END

// clang-format off
#define CHOICE(Name, ...) VALUE(Name) Shared<StreamOffset> anon; static const char *mismatch(HEADER_PARAMETERS); END
#define RECORD_CHOICE(Name, ...) RECORD(Name) Shared<StreamOffset> anon; static const char *mismatch(HEADER_PARAMETERS); END
#define CHOICE_BY_TRIAL(Name, ...) VALUE(Name) Shared<StreamOffset> anon; END

#define PROPERTIES(name) QByteArray name;
#define PROPERTY(number, Name, ...)                                                                                    \
    VALUE(Name) static constexpr PropertyId id{number, PropertyId::noFlags}; OfficeArtFOPTEOPID opid; __VA_ARGS__ END
#define LONG_PROPERTY(number, Name, ...)                                                                               \
    VALUE(Name) static constexpr PropertyId id{number, PropertyId::anyFlags}; OfficeArtFOPTEOPID opid; __VA_ARGS__ END

namespace MSO
{

// clang-format on