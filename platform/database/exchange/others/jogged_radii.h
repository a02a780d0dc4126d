// Others show radii of large arcs by a line with a jog, which begins nearer than the arc's centre. Here the
// line is straight once their picture holds no longer, and a factor makes up for what it is too short.
#pragma once

#include <memory>
#include <set>

#include "database/exchange/fields.h"

class ZrDbEntity;

namespace zr
{

inline constexpr std::string_view joggedRadius = "LARGE_RADIAL_DIMENSION";

std::unique_ptr<ZrDbEntity> makeRadius(const ObjectGroups& jogged, ObjectFinder& finder);
void tellWholeRadius(ZrDbEntity& radius, const ObjectGroups& jogged, ObjectFinder& finder); // once it is read
// Its extended data without that factor, for a file in which it has its own groups again.
void forgetFactor(resbuf* data, const ZrDbEntity& radius, std::string_view jogged);

// Their ties lead to the arc's centre: plain lines would become whole there, and still have that factor.
void leaveOutTiesOfPlainRadii(ZrDbImpDatabase& drawing, std::string_view release,
                              std::set<const ZrDbStub*>& leftOut);

} // namespace zr
