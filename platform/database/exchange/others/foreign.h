// What other programs write and this one has no class for, or keeps in another way.
#pragma once

#include <memory>
#include <vector>

#include "database/exchange/fields.h"
#include "runtime/ZrArray.h"

class ZrDbEntity;

namespace zr
{

// Something that looks the same: of a dimension, or of a table without its cells, the block with its picture.
// Null: nothing can stand for it.
ZrDbEntity* makeStandIn(const ObjectGroups& from, ObjectFinder& finder);
// What is needed beside it: of polygons that aren't filled, the outlines of their islands.
std::vector<ZrDbEntity*> makeIslands(const ObjectGroups& from, ObjectFinder& finder);

void addCoordinate(ZrArray<ZrGePoint3d>& points, const Group& group); // 10 begins a point

// Solids and the like stand in files as the text of other modelers, too. Another layer knows it.
struct ModelerText {
    // Empty: it has none. The original came from the program that will read it; empty: none did.
    std::string (*write)(const ZrDbEntity& entity, std::string_view original);
    std::unique_ptr<ZrDbEntity> (*read)(std::string_view text,
                                        std::string_view type); // null: nothing can be made of it
};
bool useModelerText(const ModelerText& text); // true, so that a constant can say it
void writeModelerText(GroupWriter& out, const ZrDbEntity& entity);
std::unique_ptr<ZrDbEntity> readModelerText(const ObjectGroups& from);

} // namespace zr
