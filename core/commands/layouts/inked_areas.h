// What is filled on a page so far, and how dark: whatever is paler there has to stay so to be seen.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "database/ZrDbExtents.h"
#include "geometry/matrices.h"
#include "gi/colour.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbEntity;

// On the object, also where that is bent: the middle of each part.
std::vector<ZrGePoint3d> placesAlong(const ZrDbEntity& object);

class InkedAreas
{
public:
    struct Ink {
        ZrCmEntityColor own; // of the drawing
        bool isDark = false; // on paper
    };
    // Both lie in a block perhaps, which the matrix brings into the world.
    void add(const ZrDbEntity& area, const ZrGeMatrix3d& toWorld, const Ink& ink);
    void addPicturesIn(ZrDbObjectId space); // below all others: who letters a photo sees it
    // None: bare paper. The place lies in the world; a fill doesn't lie on itself.
    std::optional<Ink> below(const ZrGePoint3d& place, ZrDbObjectId object);

private:
    using Covers = std::function<bool(const ZrGePoint3d&)>;
    struct Area {
        ZrDbObjectId id;
        ZrGeMatrix3d toWorld;
        Ink ink;
        Covers covers; // none yet: hardly any page has something pale on its areas
        ZrDbExtents box;
        bool isMask; // below the letters of the same text
    };
    static void look(Area& area, const ZrDbEntity& entity);
    static Covers coveredBy(const ZrDbEntity& area);
    static bool isBelow(Area& area, const ZrGePoint3d& place);

    std::vector<Area> m_areas;
    std::set<ZrDbObjectId> m_spaces; // whose pictures are among them
};
