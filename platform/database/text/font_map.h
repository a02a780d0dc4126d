// Fonts that stand in for others.
#pragma once

namespace zr
{

void substituteFont(const wchar_t* missing, const wchar_t* other); // until the program ends

} // namespace zr
