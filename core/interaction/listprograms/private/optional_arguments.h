// Arguments that list programs may leave out, or give as nil.
#pragma once

#include "lisp/function.h"

namespace zr::lisp
{
inline bool isSet(Arguments arguments, std::size_t index)
{
    return arguments.size() > index && !arguments[index].isNil();
}

inline int whole(Arguments arguments, std::size_t index, int otherwise)
{
    return isSet(arguments, index) && arguments[index].isNumber()
               ? static_cast<int>(arguments[index].number())
               : otherwise;
}
} // namespace zr::lisp
