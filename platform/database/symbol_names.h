// Which names the records of a drawing may bear.
#pragma once

bool zrdbIsValidSymbolName(const wchar_t* name, bool allowVerticalBar = true);
bool zrdbIsValidOldSymbolName(const wchar_t* name, bool allowVerticalBar = true); // A to Z, 0 to 9, $ _ -
