// How objects have moved of which nobody knows more than where they were and are, as those of another
// drawing.
#pragma once

#include <optional>
#include <vector>

#include "geometry/matrices.h"
#include "hatchfollowing/moved_blocks.h"

class ZrDbEntity;

struct SeenTwice {
    const ZrDbEntity *before, *now; // `now` null: it is gone
};
// What several may have in common counts, as one circle doesn't tell how it was turned. Along the normal they
// are seen. Nothing: it has another shape, or is gone.
std::vector<std::optional<ZrGeMatrix3d>> movesOf(const std::vector<SeenTwice>& objects,
                                                 const ZrGeVector3d& normal);

// Of objects that were made anew, and have no name in common.
struct FoundAgain {
    std::vector<std::optional<std::size_t>>
        numbers;          // for each former one, where the likest of the others stands
    bool isGuess = false; // others that are as like lie hardly farther away
};
std::optional<FoundAgain> findAgain(const std::vector<const ZrDbEntity*>& before,
                                    const std::vector<const ZrDbEntity*>& now,
                                    const ZrDbExtents& hatched, // nothing: there are too many
                                    const std::optional<WayOfBlock>& wayOfAll = {}); // if the plan moved

// The same of those that all stand where they were, with the same shape. Nothing: some don't.
std::optional<std::vector<std::size_t>> findWhereTheyWere(const std::vector<const ZrDbEntity*>& before,
                                                          const std::vector<const ZrDbEntity*>& now);

bool runAlong(const ZrDbEntity& one, const ZrDbEntity& other); // one of them mostly on the other
