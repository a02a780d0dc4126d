// A grip of which its maker, an object or an application, says more than where it stands: how he knows it
// again, how it looks, and what it does besides being moved. All functions are called on the main thread.
#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrDbDimData;
class ZrDbGripData;
class ZrDbGripMenuContext;
class ZrGiViewportDraw;
class ZrGiWorldDraw;

// How grips are seen, for those that depend on it.
struct GripLook {
    double unitsPerPixel = 1; // display units
    int gripSize = 0;         // pixels
    ZrGeVector3d viewDirection;
    bool showsDimensions = false; // while one is dragged
    bool hasMenus = true;
};

namespace ZrDbGripOperations
{
enum class DrawType { Cold, Hover, Hot, AtPointer };
// What the user does with hot grips.
enum class GripStatus { Starts, Ends, Aborts, Stretches, Moves, Rotates, Scales, Mirrors, NextSize, Menu };
} // namespace ZrDbGripOperations

namespace GripFlag
{
inline constexpr unsigned PlainWhenShared =
    0x1; // its figure isn't drawn where other objects have a grip, too
// These three hold when all objects that share the grip have them.
inline constexpr unsigned NoRubberBand = 0x2;
inline constexpr unsigned NoKeywords = 0x4;     // it can be stretched, and nothing else
inline constexpr unsigned OpensMenu = 0x40;     // a click shows the menu and moves nothing
inline constexpr unsigned FollowsPointer = 0x8; // its figure goes along while it is dragged
inline constexpr unsigned Trigger = 0x10;       // a click calls onHot; nothing is dragged
inline constexpr unsigned ForcesPick = 0x20;    // while sizes are shown, a click counts as a place
inline constexpr unsigned TakesGizmo = 0x80;
inline constexpr unsigned TipWhileEdited = 0x200;
inline constexpr unsigned Disabled = 0x400;
inline constexpr unsigned MovesObject = 0x1000; // the prompts speak of moving
} // namespace GripFlag

enum class HotGrip { Stays, Cools, Rebuilds }; // Rebuilds: the object has other grips now
struct HotGripContext {
    bool isShared = false;  // with other objects
    bool isToggled = false; // with Shift, as one of several
};

class ZrDbGripData
{
public:
    using Draw = ZrDbGripOperations::DrawType;
    using Status = ZrDbGripOperations::GripStatus;
    using Sizes = ZrArray<ZrDbDimData*>; // the caller's

    ZrGePoint3d point;                 // in the world
    std::shared_ptr<void> appData{};   // null: the object knows the grip by its number
    unsigned flags = 0;                // GripFlag
    std::optional<ZrGePoint3d> base{}; // it is dragged from here instead
    int index = -1;                    // as the object counts its grips

    std::function<HotGrip(const ZrDbGripData&, ZrDbObjectId, HotGripContext)> onHot{};
    std::function<bool(const ZrDbGripData&, ZrDbObjectId, bool isShared)>
        onHover{}; // false: it doesn't react
    std::function<void(const ZrDbGripData&, ZrDbObjectId, Status)> onStatus{};

    // Its own figure. `half` is that of a square, in the world or in pixels. The point is where it is drawn.
    std::function<void(const ZrDbGripData&, ZrGiWorldDraw&, ZrDbObjectId, Draw, const ZrGePoint3d&,
                       double half)>
        worldDraw{};
    std::function<void(const ZrDbGripData&, ZrGiViewportDraw&, ZrDbObjectId, Draw, const ZrGePoint3d&,
                       int half)>
        viewportDraw{};

    std::function<ZrString(const ZrDbGripData&)> toolTip{};
    std::function<std::unique_ptr<ZrDbGripMenuContext>(const ZrDbGripData&, ZrDbObjectId)> menu{};
    std::function<ZrString(const ZrDbGripData&)> heading{}, question{}; // in place of those of stretching

    // Where it goes when the pointer is at a place; none: there.
    std::function<std::optional<ZrGePoint3d>(const ZrDbGripData&, ZrDbObjectId, const ZrGePoint3d& place)>
        inputPoint{};

    // Sizes of the object that are shown beside the grip. `scale` makes figures as large as on paper.
    std::function<void(const ZrDbGripData&, ZrDbObjectId, double scale, Sizes&)> hoverSizes{}, hotSizes{};

    bool has(unsigned flag) const { return flags & flag; }
    bool hasFigure() const { return worldDraw || viewportDraw; }
};
