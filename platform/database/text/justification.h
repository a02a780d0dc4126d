// Puts justified text where its alignment point says.
#pragma once

#include "database/text/text_data.h"
#include "database/ZrFontDescription.h"

namespace zr
{

void justify(TextData& text, const ZrFontDescription& fonts);

} // namespace zr
