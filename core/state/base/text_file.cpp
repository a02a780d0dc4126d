/*
 * Reads a whole file as bytes, decodes it and evens out its line ends; the caller's text is
 * written only once the read has succeeded.
 */
#include "base/text_file.h"

#include <string>

#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/QnCharFormatter.h"

static ZrString textOf(const std::string& bytes)
{
    // Pairs go first: were single returns replaced before them, each \r\n would become two line
    // feeds.
    return zr::decodedText(bytes).replaceAll(L"\r\n", L"\n").replaceAll(L"\r", L"\n");
}

bool readTextFile(const wchar_t* path, ZrString& text, ZrString* guessedEncoding)
{
    std::string bytes;
    if (!zr::readFile(path, bytes))
        return false;
    text = textOf(bytes);
    if (guessedEncoding)
        *guessedEncoding = zr::guessedEncoding(bytes);
    return true;
}

bool readShownText(const wchar_t* path, ZrString& text)
{
    std::string bytes;
    if (!zr::readFile(path, bytes))
        return false;
    text = zr::hasEncodingMark(bytes) ? textOf(bytes) : QnCharFormatter::fromCIFMIF(textOf(bytes));
    return true;
}
