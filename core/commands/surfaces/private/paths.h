// Curves that solids are drawn along.
#pragma once

#include <memory>

#include "geometry/curves3d.h"
#include "modeler/seat.h"
#include "surfaces/profiles.h"

struct EntityPick;

struct Path {
    std::unique_ptr<ZrGeCurve3d> curve; // in the world; null: there is none
    ZrDbObjectId source;
    int edge = zr::SurfaceSource::whole; // of the source, in the tables of its shape
    bool isReversed = false;             // it begins where the curve ends

    explicit operator bool() const { return curve != nullptr; }
    ZrDbObjectId used() const // what DELOBJ may erase
    {
        return edge == zr::SurfaceSource::whole ? source : ZrDbObjectId();
    }
};

zr::SurfaceSource sourceOf(const Path& path);
Path pickedLine(const EntityPick& pick); // a curve with ends, or an edge of a solid or surface; as it runs
// From the end that is nearer to the click. None: it is no curve that ends, or one of the profiles; the user
// knows.
Path pathFrom(const EntityPick& pick, const std::vector<Profile>& profiles);

zr::UsersPlane usersPlane();
zr::SectionSeat seatOf(const std::vector<Profile>& profiles, const ZrGeCurve3d& path,
                       const ZrGePoint3d* base = nullptr);

Path askPath(unsigned question, const std::vector<Profile>& profiles); // none: cancelled
