// What multilines and their styles put into exchange files: rows whose groups mean different things by their
// place.
#pragma once

class ZrDbMline;
class ZrDbMlineStyle;

namespace zr
{

class FieldReader;
class FieldWriter;

void fields(FieldWriter& f, ZrDbMline& mline);
void fields(FieldReader& f, ZrDbMline& mline);
void fields(FieldWriter& f, ZrDbMlineStyle& style);
void fields(FieldReader& f, ZrDbMlineStyle& style);

} // namespace zr
