// What users write before a command's name: "_" for its global name, "'" to run it within another one, "."
// for the built-in one.
#pragma once

const wchar_t* eat_prefix(bool& global, bool& transparent, bool& builtin, const wchar_t* text); // the rest
