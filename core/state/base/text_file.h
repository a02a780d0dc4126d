// Whole text files, in whatever encoding their author's editor wrote them.
#pragma once

#include "runtime/ZrString.h"

// Line ends become line feeds. False: the file can't be read. See guessedEncoding for the last answer.
bool readTextFile(const wchar_t* path, ZrString& text, ZrString* guessedEncoding = nullptr);
// The same for texts to be shown. Files that don't name their encoding may have letters as "\U+00E9".
bool readShownText(const wchar_t* path, ZrString& text);
