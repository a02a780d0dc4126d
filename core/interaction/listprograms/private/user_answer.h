// What became of a request for input, as list programs get it.
#pragma once

#include "lisp/message_names.h"
#include "listprograms/message_names.h"
#include "scripting/application_input.h"

namespace zr::lisp
{
// Nil for Enter; the text of a keyword that was chosen; else what `convert` makes of the answer.
template <class Convert> Value userAnswer(Interpreter& interpreter, int status, Convert convert)
{
    ZrString text;
    switch (status) {
    case ListStatus::Normal: return convert();
    case ListStatus::Keyword:
    case ListStatus::Text: zredGetInput(text); return text;
    case ListStatus::Cancelled:
    case ListStatus::Interrupted: return interpreter.stop();
    case ListStatus::Rejected: return interpreter.fail(Message::NobodyToAsk);
    default: return {};
    }
}
} // namespace zr::lisp
