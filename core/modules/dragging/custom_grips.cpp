/*
 * Replaces the whole shared list of figures, so a second call doesn't add to the first.
 */
#include "modules/dragging/custom_grips.h"

void SetCustomGrips(const ZrArray<ZrEdGripGlyph>& glyphs)
{
    givenGlyphs() = glyphs;
}
