// The drawing's variables as the groups that follow their names in the head of a file.
#pragma once

#include "database/exchange/fields.h"

struct ZrHdrMethod;
class ZrDbImpDatabase;

namespace zr
{

void writeVariable(FieldWriter& f, ZrDbImpDatabase& drawing, const ZrHdrMethod& variable);
void readVariable(const FieldReader& f, ZrDbImpDatabase& drawing, const ZrHdrMethod& variable);

} // namespace zr
