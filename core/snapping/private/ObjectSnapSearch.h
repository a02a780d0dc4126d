// One search for an object snap: offers each point of the objects under the aperture and keeps the best.
#pragma once

#include <memory>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "graphics/iterator.h"

class ZrViewport;

class ObjectSnapSearch
{
public:
    struct Found {
        int mode = 0; // of SnapMode; 0: nothing was found
        ZrGePoint3d point;
        ZrDbObjectId entity, other; // the other one of an intersection
        long long marker = 0;
        bool isOpen = false; // the point is only near the place, which the next one decides
    };

    // Points are in world coordinates; perpendiculars and tangents come from the last one.
    ObjectSnapSearch(const ZrViewport& viewport, int modes, const ZrGePoint3d& pick, const ZrGePoint3d& last);

    Found run();
    // Where the object and one under the aperture cross, or would if they were longer.
    Found crossingWith(ZrDbObjectId object);
    ZrDbObjectId onlyObject() const; // after a run: the one under the aperture; null: none, or several

private:
    // An object as it lies in the world: itself, or a copy of one inside a block.
    struct Candidate {
        ZrDbObjectId id;
        long long marker = 0;
        ZrDbObjectPointer<ZrDbEntity> opened;
        std::unique_ptr<ZrDbEntity> copy;

        const ZrDbEntity& shape() const { return copy ? *copy : *opened; }
    };

    void gather();
    void gatherInside(Vrel::Segment segment, const LogicalWindow& aperture);
    void addCandidate(const std::vector<ZorvVectorIterator::Level>& nesting, long long marker);
    bool isExcluded(const std::vector<ZorvVectorIterator::Level>& nesting, long long marker) const;
    void offerPoints(const Candidate& candidate);
    void offerIntersections(const Candidate& one, const Candidate& other);
    void offer(const Found& found);
    bool isBetter(int mode, const ZrGePoint2d& seen, double distance) const;

    double apertureSize() const; // half of it, in display units
    bool isInAperture(const ZrGePoint2d& seen) const;

    const ZrViewport& m_viewport;
    const int m_modes;
    const ZrGePoint3d m_pick, m_last;
    ZrGePoint2d m_seenPick; // display coordinates
    std::vector<Candidate> m_candidates;
    Found m_best;
    ZrGePoint2d m_seenBest;
    double m_distance = 0; // of the best one, on the screen
};
