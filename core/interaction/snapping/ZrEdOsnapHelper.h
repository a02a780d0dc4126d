// Where perpendiculars and tangents begin while the user drags one grip: not only where the drag began, but
// at the grip itself and at the vertices next to it, which stay. It also shortens the pause after which the
// place is taken where LINE and PLINE go on.
#pragma once

#include <memory>
#include <vector>

#include "geometry/points.h"
#include "requests/ZrEdInputPointManager.h"

class ZrOsnapGripService;

// One for each document. All points are in the world.
class ZrEdOsnapHelper : private ZrEdInputContextReactor
{
public:
    static ZrEdOsnapHelper* instance(ZrApDocument* document); // null: there is no such document
    static ZrEdOsnapHelper* current();

    ZrEdOsnapHelper();
    ~ZrEdOsnapHelper() override;

    // eNotApplicable: no single grip is dragged that has some, or the modes need none.
    Zorv::ErrorStatus getLogicalOsnapBasePoints(int modes, ZrArray<ZrGePoint3d>& points) const;

    // From which of them the place was found, while the drag lasts.
    void setOsnapPointForBasePoint(const ZrGePoint3d& place, const ZrGePoint3d& base);
    bool getBasePointForOsnapPoint(const ZrGePoint3d& place, ZrGePoint3d& base) const;

    // By their grips, now. Their own places count only where the user points at them.
    ZrArray<ZrDbObjectId> pulled;

    // True once after LINE or PLINE has asked from a point: so many milliseconds are enough there.
    bool getDizuDivePauseTime(int& milliseconds, bool consume);

private:
    void beginGetPoint(const ZrGePoint3d* base, Text, int, Text) override;
    void beginDragSequence(Text) override;
    void endDragSequence(Status, ZrGePoint3d&, ZrGeVector3d&) override;

    struct Found {
        ZrGePoint3d place, base;
    };
    std::unique_ptr<ZrOsnapGripService> m_dragged; // null: nothing is dragged
    std::vector<Found> m_found;
    bool m_goesOn = false;
};
