// The functions that every list program has.
#pragma once

#include <span>

#include "lisp/interpreter.h"

namespace zr::lisp
{
std::span<const Form> forms();
std::span<const BuiltIn> numberFunctions();
std::span<const BuiltIn> listFunctions();
std::span<const BuiltIn> textFunctions();
std::span<const BuiltIn> fileFunctions();
} // namespace zr::lisp
