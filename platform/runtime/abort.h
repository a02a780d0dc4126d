// The end of the road for broken invariants: the text goes to the error log, then the crash handler saves
// what can be saved.
#pragma once

[[noreturn]] void zrrx_abort(const wchar_t* text);
[[noreturn]] void zrrx_abort_file_line(const char* file, int line, const wchar_t* text = nullptr);
