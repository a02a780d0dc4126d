// Fonts that stand in for others.
#pragma once

namespace zr
{

void substituteFont(const wchar_t* missing, const wchar_t* other); // until the program ends
int choiceOfFonts(); // another number whenever other fonts have taken the place of some

} // namespace zr
