// One search for an object snap in one viewport: offers each point of the objects under the aperture and
// keeps the best.
#pragma once

#include <functional>
#include <vector>

#include "graphics/iterator.h"
#include "snapping/object_snap.h"
#include "snapping/private/Aperture.h"
#include "snapping/private/SnapTarget.h"

class ObjectSnapSearch
{
public:
    ObjectSnapSearch(const ZrViewport& viewport, const ZrGePoint2d& pointer, const SnapQuestion& question);

    FoundSnap run();
    // Where the object and one under the aperture cross, or would if they were longer.
    FoundSnap crossingWith(ZrDbObjectId object);

    ZrDbObjectId onlyObject() const; // after a run: the one under the aperture; null: none, or several
    bool hasTooMany() const { return m_hasTooMany; } // crossings: nobody could tell which one was meant
    std::vector<FoundSnap>& all() { return m_all; }  // that were offered, if the question wants them
    void addPathStarts(PathStarts& starts) const;
    // Of the curves that were met; where they lie on a sheet, if one is given.
    void rememberCentres(DizuDive& snaps, const ZrViewport* sheet = nullptr) const;

private:
    using Nesting = std::vector<ZorvVectorIterator::Level>;

    void gather();
    void gatherInside(Vrel::Segment segment, const LogicalWindow& aperture, std::uint32_t masked);
    void gatherMiddle(const Nesting& nesting);
    void addTargets(const Nesting& nesting, long long marker);
    struct Innermost {
        std::int64_t key;
        const ZrGeMatrix3d& toWorld;
        bool isNested;
        const std::vector<SeenLimit>& limits;
    };
    using Take = std::function<void(const Innermost&)>;
    void goDown(const Nesting& nesting, std::size_t depth, const ZrGeMatrix3d& toWorld, const Take& take,
                const std::vector<SeenLimit>& limits = {}) const;
    bool addTarget(std::int64_t key, const ZrGeMatrix3d& toWorld, bool isNested, long long marker,
                   const std::vector<SeenLimit>& limits = {});
    bool isExcluded(const Nesting& nesting, long long marker) const;

    void offerPoints(const SnapTarget& target);
    void offerCustom(const SnapTarget& target);
    bool findSeenPlace(const SnapTarget& target, ZrGePoint3d& point);
    void offerFace();
    void offerEdge(const SnapTarget& target, const SnapTarget::Edge& edge);
    void offerSeenEnds(const SnapTarget& target, const SnapTarget::Edge& edge);
    void gatherWallsBelow();
    bool offerCrossings(); // false: given up, as the pointer has gone on
    void offerRemembered();
    void offer(int mode, const ZrGePoint3d& point, const SnapTarget& target, long long marker,
               ZrDbObjectId other = {});
    void offer(const FoundSnap& found, const SnapTarget* of = nullptr);
    bool isIgnored(int mode, const ZrGePoint3d& point, const SnapTarget* of = nullptr) const;
    bool mayBeNearest(const ZrGeCurve3d& edge) const;
    bool isBetter(const FoundSnap& found) const;
    bool isMarkBeside(const FoundSnap& crossing, const FoundSnap& mark) const;
    bool liesBefore(const ZrGePoint3d& point, const ZrGePoint3d& other) const;
    bool isBelowUser(const ZrGePoint3d& point) const;
    bool isIgnoredMeant(int mode, const ZrArray<ZrGePoint3d>& points, const SnapTarget& of) const;

    const Aperture m_aperture;
    const SnapQuestion m_question;
    ZrGePoint3d m_pick;
    ZorvVectorIterator m_vectors; // of one object after the other
    std::vector<SnapTarget> m_targets;
    std::vector<FoundSnap> m_middles;     // of circles around the pointer
    std::vector<ZrGePoint3d> m_seenEnds;  // where edges run into faces
    std::vector<std::int64_t> m_lastPath; // to the vector that was met last
    std::ptrdiff_t m_copies = 0;          // of its object, at the end of the targets
    bool m_hasTooMany = false;
    FoundSnap m_best;
    std::vector<FoundSnap> m_all;
};
