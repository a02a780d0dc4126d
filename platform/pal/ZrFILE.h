// A text file of wide characters in one of the encodings of its formatter.
#pragma once

#include "runtime/QnCharFormatter.h"

#include <cstdio>
#include <string>

class ZrFILE
{
public:
    ZrFILE() = default;
    ~ZrFILE() { fclose(); }
    ZrFILE(const ZrFILE&) = delete;
    ZrFILE& operator=(const ZrFILE&) = delete;

    bool fopen(const wchar_t* name, const char* mode); // as the C library's
    bool isOpen() const { return m_file; }
    bool fclose(); // false: something could not be written

    bool fputws(const wchar_t* text);
    template <class... Values> bool fprintf(const wchar_t* format, const Values&... values)
    {
        return fputws(ZrString::format(format, values...));
    }

    // The next line without its end; false after the last one.
    bool fgetws(ZrString& line);

    QnCharFormatter formatter;

private:
    bool readLine(std::string& bytes);

    std::FILE* m_file = nullptr;
};
