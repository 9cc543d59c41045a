// SPDX-License-Identifier: LGPL-2.0-or-later
// Turns the table that is included next into the functions that show a visitor each field; EndRecords.h must follow it.

#define VALUE(Name)                                                            \
    template<class Visitor> void Name::visit([[maybe_unused]] Visitor &fields) \
    {
#define RECORD(Name, Type, Minimum) VALUE(Name##Record)
// Closes the brace that VALUE leaves open, so each RECORD or VALUE in the table needs its own END.
#define END }

// The word template is needed since the type of fields depends on the template parameter: without
// it the compiler would take the bracket for a less-than sign.
#define NUMBER(count, name, ...) fields.template bits<count>(#name, name);
#define SIGNED(count, name, ...) fields.template signedBits<count>(#name, name);
#define NAMED_NUMBER(count, names, name, ...) fields.template bits<count>(#name, name, Names::names);
#define NAMED_SIGNED_NUMBER(count, names, name, ...) fields.template signedBits<count>(#name, name, Names::names);
#define BIT(name, ...) fields.flag(#name, name);
#define F64(name) fields.float64(#name, name);
#define RAW64(name) fields.raw64(#name, name);
#define RESERVED_AS(count, usual) fields.template reserved<count>(usual);

// Leaves a local variable behind, titleLength for a field title, which later entries of the same
// function can use as their count.
#define LENGTH(bits, name)                    \
    auto name##Length = quint32(name.size()); \
    fields.template length<bits>(name##Length);
#define CHARACTERS(name, count) fields.text(#name, name, count);
#define PLAIN_CHARACTERS(name, count, isWide) fields.characters(#name, name, count, isWide);
#define TERMINATED(name) fields.terminated(#name, name);
#define BYTES(name, count) fields.bytes(#name, name, count);
#define NEXT_RECORD fields.nextRecord();
#define LIST(Type, name, count) fields.list(#name, name, count);
#define LIST_TO_END(Type, name, behind) fields.listToEnd(#name, name, behind);

// The body is taken as variable arguments, so commas in it do not end it.
#define WHEN(condition, ...) \
    if (condition) {         \
        __VA_ARGS__          \
    }
// Has to follow a WHEN directly, whose if it continues.
#define OTHERWISE(...) \
    else               \
    {                  \
        __VA_ARGS__    \
    }

#include "ComposedFields.h"
