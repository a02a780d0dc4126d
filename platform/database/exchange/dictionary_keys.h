// The dictionaries that every drawing has stand in files with capitals, behind letters of the program that
// wrote them.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{

enum class DictionaryOf { Drawing, Object }; // whose entry it is

ZrString ownDictionaryKey(const ZrString& key, DictionaryOf owner);
ZrString exchangeDictionaryKey(const ZrString& key, const ZrString& program = L"ZORV"); // of the drawing

} // namespace zr
