// Old files have one code page for all their texts.
#pragma once

class ZrDbImpDatabase;

namespace zr
{

// That in which most letters of the drawing's names and texts can be written; western if there is no
// difference.
int codePageFor(ZrDbImpDatabase& drawing);

} // namespace zr
