// What references and blocks show. Each is looked through once for all hatches that follow together: hundreds
// may lie round the same one.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <vector>

#include "geometry/box_tree.h"
#include "geometry/matrices.h"
#include "runtime/ZrDbObjectId.h"

struct PartOfReference {
    std::vector<std::uint64_t> path; // as in ZrDbShownEdge
    ZrDbObjectId entity;
    ZrGeMatrix3d toBlock;
    bool isHidden;  // on its layer, or cut off
    bool isInBlock; // itself, not in another one within
};

class ShownParts
{
public:
    // In the order of their paths. None: nobody can tell them apart.
    const std::vector<PartOfReference>& of(ZrDbObjectId reference);
    std::vector<const PartOfReference*> near(ZrDbObjectId reference, const ZrGeMatrix3d& toPlane,
                                             const zr::FlatBox& place); // or endless

    bool showsReplaced(ZrDbObjectId reference); // another drawing than before, where all paths mean others

    std::vector<ZrDbObjectId> objectsNear(ZrDbObjectId space, const ZrGeMatrix3d& toPlane,
                                          const zr::FlatBox& place); // likewise

private:
    struct Boxes {
        std::optional<ZrGeMatrix3d> toPlane; // for which they are
        zr::BoxTree tree{{}};
    };
    struct Shown {
        std::vector<PartOfReference> parts;
        Boxes boxes;
    };
    struct Space {
        std::vector<ZrDbObjectId> objects;
        Boxes boxes;
    };
    Shown& look(ZrDbObjectId reference);

    std::map<ZrDbObjectId, Shown> m_references;
    std::map<ZrDbObjectId, Space> m_spaces;
    std::optional<std::set<ZrDbObjectId>> m_replaced;
    std::optional<std::set<ZrDbObjectId>> m_frozen; // layers, while these were looked through
};

bool isOwnText(const std::vector<std::uint64_t>& path); // of the reference: its block may change without it
// In which of the copies it lies where a reference stands in rows. 0: in the first one.
std::uint64_t numberOfCopy(const std::vector<std::uint64_t>& path);
