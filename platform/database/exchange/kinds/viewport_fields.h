// What a viewport on a sheet puts into exchange files.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbViewport;

namespace zr
{

class FieldReader;
class FieldWriter;
class GroupWriter;

void fields(FieldWriter& f, ZrDbViewport& viewport);
void fields(FieldReader& f, ZrDbViewport& viewport);
// Release 12 had the view in extended data, behind this text; readers take it from there.
inline constexpr const char* oldViewMark = "MVIEW";
void writeOldView(GroupWriter& out, const ZrDbViewport& viewport, const std::vector<ZrString>& frozenLayers);

// In which it shows the model. Null: the drawing hasn't got that one.
ZrDbObjectId scaleShownBy(const ZrDbViewport& viewport);
// At the scale that others gave it. Else its annotations are as large as on any sheet, where the drawing has
// the scale in which it shows the model.
void annotateAsShown(ZrDbObjectId viewport);

} // namespace zr
