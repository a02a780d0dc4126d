// Where a text of paragraphs lies, how large it is and which columns it has, as others keep that inside of
// texts and attributes, and for each annotation scale.
#pragma once

#include "database/exchange/fields.h"

class ZrDbMText;

namespace zr
{

void writeFrame(FieldWriter& f, const ZrDbMText& text);

} // namespace zr
