// SPDX-License-Identifier: LGPL-2.0-or-later
// Fields that are made of simpler ones, whatever these become.

// The usual value may stand behind the name.
#define BITS(count, ...) NUMBER(count, __VA_ARGS__, )
#define U8(...) NUMBER(8, __VA_ARGS__, )
#define U16(...) NUMBER(16, __VA_ARGS__, )
#define U32(...) NUMBER(32, __VA_ARGS__, )
#define S16(...) SIGNED(16, __VA_ARGS__, )
#define NAMED(count, names, ...) NAMED_NUMBER(count, names, __VA_ARGS__, )
#define NAMED_SIGNED(count, names, ...) NAMED_SIGNED_NUMBER(count, names, __VA_ARGS__, )
#define FLAG(...) BIT(__VA_ARGS__, )
#define RESERVED(count) RESERVED_AS(count, 0)
#define SWITCH(name) FLAG(name) RESERVED(15)

#define TEXT(bits, name) LENGTH(bits, name) CHARACTERS(name, name##Length)
#define BLOCK(bits, name) LENGTH(bits, name) BYTES(name, name##Length)
#define COUNTED(Type, name) LENGTH(16, name) LIST(Type, name, name##Length)
#define REST(name) BYTES(name, fields.bytesLeft(name))
