// The dictionaries that every drawing has stand in files with capitals, behind letters of the program that
// wrote them.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{

enum class DictionaryOf { Drawing, Object }; // whose entry it is

// `program`: whose file it is; empty: unknown.
ZrString ownDictionaryKey(const ZrString& key, DictionaryOf owner, const ZrString& program = {});
ZrString exchangeDictionaryKey(const ZrString& key, DictionaryOf owner, const ZrString& program = L"ZORV");

} // namespace zr
