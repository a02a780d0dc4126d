#pragma once

#include <optional>

#include "lisp/interpreter.h"

// Says why the last request about objects was refused, if nobody has said it yet. ERRNO has the number.
void tellRefusal(const wchar_t* function);
// What the program gets in place of the last object, where that is older than the one it means.
std::optional<zr::lisp::Value> refusalOfLast(zr::lisp::Interpreter& interpreter);
