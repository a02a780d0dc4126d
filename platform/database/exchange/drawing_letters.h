// Old files have one code page for all their texts.
#pragma once

class ZrDbImpDatabase;

namespace zr
{

// That in which most letters of words in the drawing's names and texts can be written; western if there is no
// difference. Single signs are escaped.
int codePageFor(ZrDbImpDatabase& drawing);

} // namespace zr
