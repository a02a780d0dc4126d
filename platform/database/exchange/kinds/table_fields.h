// Tables and their styles in exchange files.
#pragma once

class ZrDbTable;
class ZrDbTableStyle;

namespace zr
{

class FieldReader;
class FieldWriter;

void fields(FieldWriter& f, ZrDbTable& table);
void fields(FieldReader& f, ZrDbTable& table);
void fields(FieldWriter& f, ZrDbTableStyle& style);
void fields(FieldReader& f, ZrDbTableStyle& style);

} // namespace zr
