#pragma once

class ZrDbDatabase;

namespace zr
{

// The tables, layers, linetypes, styles and spaces that every drawing has.
void buildDefaultDrawing(ZrDbDatabase& database);

} // namespace zr
