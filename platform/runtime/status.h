// What calls of all layers answer. Use the names, never the numbers.
#pragma once

namespace Zorv
{

enum ErrorStatus : int {
#define ZR_STATUS(number, name, text) name = number,
#include "runtime/status.inc"
#undef ZR_STATUS
};

} // namespace Zorv

// A sentence for people; a status without a text of its own gives its number in one.
const wchar_t* zorvErrorStatusText(Zorv::ErrorStatus status);
