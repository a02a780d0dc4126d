// Ways that the pointer may follow: straight ones from the last point, and others through places on which it
// has rested. Where two of them cross, or one crosses an object, it goes to the crossing.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include "snapping/object_snap.h"

class Aperture;
class ZrViewport;

// All points are in world coordinates.
class TrackingPoints
{
public:
    struct Way {
        std::shared_ptr<const ZrGeCurve3d> curve;
        ZrGePoint3d start;
        int mode = 0; // of SnapMode, by which it was found; 0: a straight one from the last point
        bool isShown = true;
        ZrGePoint3d mark = start; // where the mode's figure stands
        // Of a bent one: how far it leads away before it meets its object again, in the curve's parameters.
        double reach = 0; // below 0: against its sense

        double sweepTo(const ZrGePoint3d& place) const; // from the start, on the side of the object or beyond
        double lengthTo(const ZrGePoint3d& place) const;
    };
    struct Tracked {
        ZrGePoint3d point;
        std::vector<Way> ways; // on which it lies
        int crossing = 0;      // SnapMode, where it lies on an object, too
        double distance = 0;   // from the pointer, as object snaps are ranked
    };
    struct Sample {
        ZrGePoint3d pointer;
        int modes = 0;        // of SnapMode
        bool isAsked = false; // for this point alone: no ways but extensions and parallels
        std::optional<ZrGePoint3d> base;
        bool isOrtho = false;        // the pointer already lies on such a way from the base
        std::optional<int> snapMode; // of the place to which the pointer has snapped
        ZrGePoint3d place;
        bool isOpen = false; // the next point decides where the place is
        ZrDbObjectId entity;
        std::optional<ZrGeVector3d> edge; // the direction of the straight one on which the place lies
    };

    static constexpr int Mark = 0x1000000; // the mode of places that programs have marked

    ~TrackingPoints();

    void reset(); // another point is asked for; marks that a program has set outlive one reset
    PathStarts& starts() { return m_starts; } // of this sample: the search fills them

    // Resting on a place takes it, or lets it go again.
    void see(const Sample& sample);
    std::vector<ZrGePoint3d> places() const;

    // None where the place on an object counts more: it is near, and no ways cross nearer to the pointer. A
    // way from the last point is followed all the same, for lengths that are typed.
    std::optional<Tracked> track(const Sample& sample);
    const std::vector<Way>& followed() const { return m_followed; } // the nearest first
    bool leadsFromElsewhere() const { return !m_followed.empty() && m_followed.front().mode; }
    // So far along the way that the pointer follows, on its side. None: there is no way, or it is at a
    // crossing.
    std::optional<ZrGePoint3d> placeAlong(const ZrGePoint3d& pointer, double distance) const;

    bool addMark(const ZrGePoint3d& place); // false: there is one
    bool addBase(const ZrGePoint3d& place); // the same, for this point alone
    static void setPause(int milliseconds); // for which the pointer must rest

private:
    struct Place {
        ZrGePoint3d point;
        int mode = 0;
        bool hasAngles = false;  // ways lead off in all directions of tracking
        std::optional<Way> on;   // from the last point, square to an object or touching it there
        std::vector<Way> beyond; // how objects would go on
        bool isParallel = false; // the ways are edges, to which one from the last point may be parallel
        ZrDbObjectId entity;
        bool isBesideDimension = false; // which is the entity
        bool isMark = false;
        bool isLeft = false; // the pointer has been elsewhere since
        int window = 0;      // number of the viewport on a sheet through which it was taken; 0: none
        std::shared_ptr<const Place> inModel; // this one lies on the sheet, as that viewport shows it
    };

    std::optional<Place> placeOf(const Sample& sample, const Aperture& aperture) const;
    std::optional<Place> startOfWay() const; // that the pointer follows
    void take(const std::optional<Place>& place, const Aperture& aperture);
    bool takeBesideDimension(); // false: the pointer is on none, or its places are there already
    void add(Place place);
    void dropUnwanted(int modes);
    void matchSpace(const ZrViewport& viewport);
    void startPause();
    void stopPause();
    static bool pauseIsOver(void* context, unsigned long long id);

    std::vector<Way> waysFrom(const Sample& sample) const;
    void addFreeWays(const Sample& sample, std::vector<Way>& ways) const;
    std::optional<Tracked> follow(const Sample& sample, const Aperture& aperture) const;
    std::optional<Tracked> levelWithPlace(const Way& way, const Aperture& aperture) const;

    PathStarts m_starts;
    std::vector<Place> m_places;
    std::vector<Place> m_letGo;  // the pointer still rests on them, and doesn't take them again
    std::vector<Way> m_followed; // watchers may look at them until the next sample
    bool m_isAtCrossing = false;
    bool m_hasPaused = false;
    std::optional<ZrGePoint3d> m_restedAt; // the last pause was there, and the pointer hasn't moved since
    bool m_goesOn = false;                 // LINE or PLINE goes on from where the pointer rests
    bool m_keepsMarks = false;
    unsigned long long m_timer = 0;
};

TrackingPoints* currentTrackingPoints(); // null without a document
