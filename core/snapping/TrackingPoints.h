// Lines that draw the pointer: straight ways from the last point, and through places on which the pointer has
// rested. Where two of them cross, the pointer goes to the crossing.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class TrackingPoints
{
public:
    struct Path {
        ZrGePoint3d from, to;
    };
    struct Tracked {
        ZrGePoint3d point;
        std::vector<Path> paths; // on which it lies
    };

    void reset(); // another point is asked for

    // Of each sample: the place on an object that the pointer stands on, or none. Resting there takes it,
    // or lets it go again.
    void see(const ZrGePoint3d& place, ZrDbObjectId object, const ZrGePoint3d& pointer);
    void seeNothing();
    const std::vector<ZrGePoint3d>& places() const { return m_places; }

    // All points are local; no base: no ways from the last point.
    std::optional<Tracked> track(const ZrGePoint3d* base, const ZrGePoint3d& pointer);
    const ZrGePoint3d*
    startOfPath() const; // that the pointer follows now; null: none, or it is at a crossing

private:
    void rested();

    std::vector<ZrGePoint3d> m_places;
    std::vector<ZrGeVector3d> m_extensions; // of each place: how a straight line there goes on, or zero
    std::optional<ZrGePoint3d> m_start;     // of the path that is followed
    std::optional<ZrGePoint3d> m_seen;      // since then
    std::uint64_t m_since = 0;
    bool m_isDone = false; // the rest on it has counted
    ZrDbObjectId m_object;
};

TrackingPoints* currentTrackingPoints(); // null without a document
