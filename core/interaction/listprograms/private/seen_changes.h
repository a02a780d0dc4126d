// Programs change the drawing, and then ask the user, pick or select: by then all is seen and found as they
// have left it, with what follows it.
#pragma once

#include "lisp/function.h"

namespace zr::lisp
{
void settleChanges(); // before the program searches
void drawChanges();   // before it asks how far all reaches
void showChanges();   // before the user looks: objects are also drawn as the variables say now

// For the rows of functions that do the one or the other.
template <void (*prepare)(), Value (*run)(Interpreter&, Arguments)>
Value after(Interpreter& interpreter, Arguments arguments)
{
    prepare();
    return run(interpreter, arguments);
}
template <Value (*run)(Interpreter&, Arguments)> constexpr auto asks = after<showChanges, run>;
} // namespace zr::lisp
