// The outlines that a command makes solids of.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "application/FailureText.h"
#include "geometry/curves3d.h"
#include "modeler/region.h"
#include "modeler/surface_recipe.h"

using Line = std::vector<const ZrGeCurve3d*>; // pieces that hang together

struct Profile {
    ZrDbObjectId source;
    std::unique_ptr<ZrDbRegion> area = {}; // null: a line, which makes a surface
    std::vector<std::unique_ptr<ZrGeCurve3d>> pieces = {};
    ZrDbFullSubentPath meshFace = {};    // of the source, from which it is pulled; none for other profiles
    int edge = zr::SurfaceSource::whole; // of the source, in the tables of its shape
    std::vector<zr::SurfaceSource> joined = {}; // what else belongs to the same section of a loft
    bool isPart = false;                        // an edge or a face of the source
    ZrGeVector3d outwards = {};                 // of a solid's face; else null

    ZrDbObjectId used() const { return isPart ? ZrDbObjectId() : source; } // what DELOBJ may erase
    bool isEdge() const { return edge != zr::SurfaceSource::whole; }
    bool isMeshFace() const { return !meshFace.subentId().isNull(); }
    Line line() const;
    ZrGePoint3d middle() const; // of lines their beginning
    // Of its plane, to the side from which it was drawn. None: it runs straight, or winds in space.
    std::optional<ZrGeVector3d> normal() const;
    ZrGeBoundBlock3d room() const;
};

zr::SurfaceSource sourceOf(const Profile& profile, zr::SurfaceSource::Role role = zr::SurfaceSource::Section);

// Curves and regions among what the user selects, also edges and flat faces of solids and surfaces. Empty:
// cancelled, or nothing that serves; he knows. Where open ones serve, too, he chooses whether closed ones
// make solids or surfaces. Lines have no areas.
enum class Takes { Closed, OpenToo, OpenAndMeshFaces, Lines };
// What sections of a loft may be besides: points that the user clicks on or gives, and several edges or
// curves together.
struct OtherSections {
    struct Tip {
        ZrGePoint3d place;
        ZrDbObjectId point = {}; // that lies there; null: it was given
    };
    std::vector<Tip> tips;
    std::vector<std::vector<zr::SurfaceSource>> joined;
};
std::vector<Profile> askProfiles(unsigned question, Takes takes = Takes::Closed,
                                 OtherSections* others = nullptr);
bool closedCurvesMakeSolids(); // as he has chosen
// The user chooses anew whether closed curves make solids or surfaces. False: cancelled.
bool askModeAgain(std::vector<Profile>& profiles);

// What follows lines across its faces bends smoothly, also where they have corners.
void tellIfCornersAreRounded(const std::vector<Profile>& lines, const std::vector<ZrDbObjectId>& made);

// A solid for each area, a surface for each line; the recipe lacks the line itself. Sources and the path, if
// there is one, go when DELOBJ says so; what can't be made is counted and told, with own words for what would
// run through itself if there are any.
using MakeSolid = std::function<Zorv::ErrorStatus(ZrDb3dSolid& solid, const Profile& profile)>;
using RecipeOf = std::function<std::optional<zr::SurfaceRecipe>(const Profile& line)>; // none: it stays flat
void makeBodies(const std::vector<Profile>& profiles, const MakeSolid& solid, const RecipeOf& surface,
                ZrDbObjectId path = {}, FailureText ifCrossing = {});
void makeBodies(const std::vector<Profile>& profiles, const MakeSolid& solid,
                const zr::SurfaceRecipe& surface, ZrDbObjectId path, FailureText ifCrossing = {});
// All of them became one body, or its surfaces. None: nothing did, and the user hears it with the reason, if
// there is one.
void finishOne(const std::vector<Profile>& profiles, const std::vector<ZrDbObjectId>& made,
               std::vector<ZrDbObjectId> paths, FailureText reason);
FailureText reasonFor(const Profile& profile, Zorv::ErrorStatus status); // that nothing was made of it, if so
