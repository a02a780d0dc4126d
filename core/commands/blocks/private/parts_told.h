// What came of the objects of a block that lie in the drawing themselves now.
#pragma once

struct ZrDbBlockParts;

// A block that is drawn larger, or elsewhere, had told sizes and places as they are in it.
void tellOfOtherValues(const ZrDbBlockParts& parts);
