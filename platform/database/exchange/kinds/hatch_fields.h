// What hatches put into exchange files: a row whose groups mean different things by their place.
#pragma once

#include <memory>
#include <string_view>

#include "database/hatch_patterns.h"

class ZrDbHatch;
class ZrDbImpHatch;
class ZrDbPolyline;

namespace zr
{

class FieldReader;
class FieldWriter;
struct ObjectGroups;

void fields(FieldWriter& f, ZrDbHatch& hatch);
void fields(FieldReader& f, ZrDbHatch& hatch);
// Parts of these, which others keep for each annotation scale, too.
void writeLines(FieldWriter& f, const ZrDbHatchLines& lines);
void writeLoops(FieldWriter& f, const ZrDbImpHatch& hatch);

// Programs for maps have polygons of their own, with a fill and a border.
inline constexpr std::string_view typeOfPolygons = "MPOLYGON", classOfPolygons = "ZrDbMPolygon";
bool isPolygonOfMap(const ZrDbHatch& hatch);
std::unique_ptr<ZrDbHatch> unfilledPolygonOfMap(const ZrDbPolyline& outline); // null: it came as none
void writePolygonFields(FieldWriter& f, const ZrDbHatch& polygon, const ObjectGroups& came);

} // namespace zr
