#include "base/text_file.h"

#include <string>

#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"

bool readTextFile(const wchar_t* path, ZrString& text)
{
    std::string bytes;
    if (!zr::readFile(path, bytes))
        return false;
    text = zr::decodedText(bytes).replaceAll(L"\r\n", L"\n").replaceAll(L"\r", L"\n");
    return true;
}
