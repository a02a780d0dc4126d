#pragma once

class ZrDbDatabase;

namespace zr
{

// The tables, layers, linetypes, styles and spaces that every drawing has.
void buildDefaultDrawing(ZrDbDatabase& database);
// Adds what a drawing from a file lacks of them; answers how much that was.
int completeDrawing(ZrDbDatabase& database);

} // namespace zr
