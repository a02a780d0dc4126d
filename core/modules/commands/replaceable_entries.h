// The calls with buffers, one by one replaceable: modules go through these pointers, and any module may put a
// function of its own in their place. The core itself doesn't use them.
#pragma once

#include <cstddef>

using NumberToText = int (*)(double value, int units, int precision, wchar_t* buffer, std::size_t size);
using NamedText = int (*)(const wchar_t* name, wchar_t* buffer, std::size_t size);

extern NumberToText gpRToS, gpAngToS, gpRawAngToS;
extern NamedText gpFindFile, gpFindTrusted, gpGetEnv, gpGetCfg, gpGetKword;
extern int (*gpGetCName)(const wchar_t* name, wchar_t** other); // the caller's
extern int (*gpGetInput)(wchar_t* buffer, std::size_t size);
extern int (*gpGetString)(int blanks, const wchar_t* prompt, wchar_t* buffer, std::size_t size);
extern int (*gpGetInt)(const wchar_t* prompt, int* value); // 16 bits
