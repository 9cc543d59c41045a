// SPDX-License-Identifier: LGPL-2.0-or-later
// Turns the table that is included next into calls of use(), one with a new record of each kind; EndRecords.h must follow it.

#define VALUE(Name)
#define RECORD(Name, Type, Minimum) use(Name##Record());
#define END

#define NUMBER(count, name, ...)
#define SIGNED(count, name, ...)
#define NAMED_NUMBER(count, names, name, ...)
#define NAMED_SIGNED_NUMBER(count, names, name, ...)
#define BIT(name, ...)
#define F64(name)
#define RAW64(name)
#define RESERVED_AS(count, usual)

#define LENGTH(bits, name)
#define CHARACTERS(name, count)
#define PLAIN_CHARACTERS(name, count, isWide)
#define TERMINATED(name)
#define BYTES(name, count)
#define NEXT_RECORD
#define LIST(Type, name, count)
#define LIST_TO_END(Type, name, behind)

#define WHEN(condition, ...)
#define OTHERWISE(...)

#include "ComposedFields.h"
