// What came of the objects of a block that lie in the drawing themselves now.
#pragma once

struct ZrDbBlockParts;

// Annotations among them are edited as they are seen now. A block that is drawn larger, or elsewhere, had
// told sizes and places as they are in it: that is told.
void receiveParts(const ZrDbBlockParts& parts);
