// What hatches put into exchange files: a row whose groups mean different things by their place.
#pragma once

class ZrDbHatch;

namespace zr
{

class FieldReader;
class FieldWriter;

void fields(FieldWriter& f, ZrDbHatch& hatch);
void fields(FieldReader& f, ZrDbHatch& hatch);

} // namespace zr
