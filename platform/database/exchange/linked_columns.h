// Before paragraphs could have columns, other programs wrote a text for each column, and to the first one how
// they belong together.
#pragma once

class ZrDbImpDatabase;

namespace zr
{

void joinLinkedColumns(ZrDbImpDatabase& drawing);

} // namespace zr
