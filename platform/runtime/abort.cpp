/*
 * Prints the text as UTF-8 to the error stream and aborts; the variant with a place formats it
 * first.
 */
#include "runtime/abort.h"

#include "runtime/utf8.h"

#include <cstdio>
#include <cstdlib>

void zrrx_abort(const wchar_t* text)
{
    std::fprintf(stderr, "zorv: %s\n", zr::toUtf8(text).c_str());
    std::abort(); // the crash handler goes on from here
}

void zrrx_abort_file_line(const char* file, int line, const wchar_t* text)
{
    zrrx_abort(ZrString::format(L"%hs:%d: %s", file, line, text ? text : L"internal error"));
}
