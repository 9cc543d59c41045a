// SPDX-License-Identifier: LGPL-2.0-or-later
// Turns the table that is included next into structures; EndRecords.h must follow it.

#define VALUE(Name) \
    struct Name {   \
        template<class Visitor> void visit(Visitor &);
// Minimum is pasted into leastSize() as an expression, so a table can let it depend on version;
// where it is a plain number, maybe_unused keeps the parameter from causing a warning.
#define RECORD(Name, Type, Minimum)                                                              \
    struct Name##Record {                                                                        \
        static constexpr quint16 id = Type;                                                      \
        static constexpr const char *name() { return #Name; }                                    \
        static constexpr quint32 leastSize([[maybe_unused]] Version version) { return Minimum; } \
        template<class Visitor> void visit(Visitor &);                                           \
                                                                                                 \
        Version version = Biff8;                                                                 \
        bool isValid = true;
#define END \
    }       \
    ;

// A number takes 32 bits here whatever its count. Without a usual value U16(x) ends up as x{},
// which is 0; U16(x, 5) ends up as x{5, }, where the comma at the end is allowed.
#define NUMBER(count, name, ...) quint32 name{__VA_ARGS__};
#define SIGNED(count, name, ...) qint32 name{__VA_ARGS__};
#define NAMED_NUMBER(count, names, name, ...) NUMBER(count, name, __VA_ARGS__)
#define NAMED_SIGNED_NUMBER(count, names, name, ...) SIGNED(count, name, __VA_ARGS__)
#define BIT(name, ...) bool name{__VA_ARGS__};
#define F64(name) double name = 0;
#define RAW64(name) quint64 name = 0;
#define RESERVED_AS(count, usual)

// A length gets no member: the text, block or list holds its own size, so the two can't disagree.
#define LENGTH(bits, name)
#define CHARACTERS(name, count) StoredText name;
#define PLAIN_CHARACTERS(name, count, isWide) QString name;
#define TERMINATED(name) QString name;
#define BYTES(name, count) QByteArray name;
#define NEXT_RECORD
#define LIST(Type, name, count) std::vector<Type> name;
#define LIST_TO_END(Type, name, behind) std::vector<Type> name;

// Fields under a condition are declared in any case, as the version is known only at run time.
// Those in OTHERWISE are dropped, since they would declare the same names twice.
#define WHEN(condition, ...) __VA_ARGS__
#define OTHERWISE(...)

#include "ComposedFields.h"
