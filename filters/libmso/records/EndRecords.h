// SPDX-License-Identifier: LGPL-2.0-or-later
}

#undef RECORD
#undef END
#undef HEADER
#undef HEADER_PARAMETERS
#undef HEADER_2
#undef HEADER_3
#undef HEADER_4
#undef HEADER_5
#undef HEADER_COUNT
#undef U8
#undef U16
#undef U32
#undef I8
#undef I16
#undef I32
#undef FLAG
#undef BITS
#undef CHECK
#undef BYTES
#undef MEMBER
#undef WHEN
#undef OPTIONAL
#undef OPTIONAL_IF
#undef LIST
#undef LIST_WITHIN
#undef LIST_WHILE_VALID
#undef LIST_IN_RECORD
#undef NESTED
#undef IN_ANY_ORDER
#undef TO_RECORD_END
#undef CHOICE
#undef CHOICE_BY_TRIAL
#undef PROPERTY
#undef LONG_PROPERTY
