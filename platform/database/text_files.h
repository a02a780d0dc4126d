// Text of other programs, plain or with formats (RTF): from their files, and what is copied from one to the
// other.
#pragma once

#include <string>
#include <string_view>

#include "runtime/forward.h"
#include "runtime/ZrString.h"

namespace zr
{
struct LetterLook;

ZrString textOfFile(std::string_view bytes); // letters alone

// With the codes of paragraph texts. Most letters look as those at the place where they go; the others differ
// from them as they do there.
ZrString contentsOfFile(std::string_view bytes, const LetterLook& there);

// With its formats. Null: fonts are looked for in no drawing.
std::string asRichText(const ZrString& contents, const LetterLook& usual, ZrDbDatabase* drawing);
} // namespace zr
