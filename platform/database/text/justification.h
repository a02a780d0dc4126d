// Puts justified text where its alignment point says.
#pragma once

#include "database/text/text_data.h"
#include "database/ZrFontDescription.h"

namespace zr
{

// ZrDbMText::AttachmentPoint of paragraphs that are justified so, and back.
int attachmentOf(const TextData& text);
void setAttachment(TextData& text, int attachment);

void justify(TextData& text, const ZrFontDescription& fonts);
// Its style has become another one, whose letters may be wider than those before.
void keepAligned(ZrDbText& text, const ZrFontDescription& before);

} // namespace zr
