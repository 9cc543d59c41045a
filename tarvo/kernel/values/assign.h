// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

namespace Mondrel
{
/// For setters, which do nothing for an equal value: whether the member has changed.
template<class T>
bool assign(T &member, const T &value)
{
    if (member == value)
        return false;
    member = value;
    return true;
}
}
