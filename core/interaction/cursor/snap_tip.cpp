/*
 * Puts together the text of the tip from a snap picture. snapTip picks the form by what the
 * picture holds, with tracking ways before a custom snap and that before a built-in mode. nameOf
 * supplies the words from the messages, and angleOf the direction in the user's coordinate system.
 * typedSizeAt is a hook whose answer replaces the length measured along a single way.
 */
#include "cursor/private/snap_tip.h"

#include <cmath>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "cursor/SnapMarker.h"
#include "cursor/typed_size.h"
#include "database/coordinates.h"
#include "database/custom_snaps.h"
#include "geometry/curves3d.h"
#include "snapping/DizuDive.h"
#include "variables/system_variables.h"
#include "viewaids/message_names.h"

// Called without a check for null, so there must be a function here at all times; this one gives
// no size, and the length along the way is shown instead.
std::optional<double> (*typedSizeAt)(const ZrGePoint3d&) = [](const ZrGePoint3d&) {
    return std::optional<double>();
};

namespace
{
using Way = TrackingPoints::Way;

constexpr struct {
    int mode;
    unsigned name, openName; // while the place isn't final
} names[] = {{SnapMode::Endpoint, Message::EndpointTip, Message::EndpointTip},
             {SnapMode::Midpoint, Message::MidpointTip, Message::MidpointTip},
             {SnapMode::Centre, Message::CentreTip, Message::CentreTip},
             {SnapMode::Node, Message::NodeTip, Message::NodeTip},
             {SnapMode::Quadrant, Message::QuadrantTip, Message::QuadrantTip},
             {SnapMode::Intersection, Message::IntersectionTip, Message::OpenIntersectionTip},
             {SnapMode::Insertion, Message::InsertionTip, Message::InsertionTip},
             {SnapMode::Perpendicular, Message::PerpendicularTip, Message::OpenPerpendicularTip},
             {SnapMode::Tangent, Message::TangentTip, Message::OpenTangentTip},
             {SnapMode::Nearest, Message::NearestTip, Message::NearestTip},
             {SnapMode::GeometricCentre, Message::GeometricCentreTip, Message::GeometricCentreTip},
             {SnapMode::ApparentIntersection, Message::ApparentTip, Message::OpenApparentTip},
             {SnapMode::Extension, Message::ExtensionTip, Message::ExtensionTip},
             {SnapMode::Parallel, Message::ParallelTip, Message::ParallelTip}};

ZrString nameOf(int mode, bool isOpen = false)
{
    // Compares whole values, so a combination of several mode bits finds no row and gets MarkTip.
    for (const auto& known : names)
        if (known.mode == mode)
            return rcCoreMsg(isOpen ? known.openName : known.name);
    return rcCoreMsg(Message::MarkTip);
}

ZrString nameOf(const Way& way)
{
    constexpr int fromSegment = 1; // of POLARMODE
    // A way with a mode is named after that snap. The rest are ortho when not shown, else polar,
    // and relative just with a relative start and that bit of POLARMODE.
    if (way.mode)
        return nameOf(way.mode);
    const bool isRelative =
        GetDocGlobals()->part<DizuDive>().relativeStart() && (getSysVarInt(L"POLARMODE") & fromSegment);
    return rcCoreMsg(!way.isShown ? Message::OrthoTip
                     : isRelative ? Message::RelativePolarTip
                                  : Message::PolarTip);
}

bool isBent(const Way& way)
{
    return !way.curve->isKindOf(ZrGe::kLinearEnt3d);
}

ZrString angleOf(const Way& way, const ZrGePoint3d& place)
{
    if (isBent(way))
        return rcCoreMsg(Message::ArcTip);
    ZrGeVector3d own;
    cvwtuv((place - way.start).data(), own.data());
    // Vertical when the flat part is below a billionth of the length: (0, 0, 5) points up. With no
    // length at all 0 < 0 fails, and the angle comes out as 0.
    if (std::hypot(own.x, own.y) < 1e-9 * own.length())
        return rcCoreMsg(own.z > 0 ? Message::UpwardsTip : Message::DownwardsTip);
    const bool isInDegrees = getSysVarInt(L"AUNITS") == 0;
    return ZrString::format(L"%.12q2", std::atan2(own.y, own.x)) +
           (isInDegrees ? rcCoreMsg(Message::DegreeSign) : L"");
}
} // namespace

ZrString snapTip(const SnapPicture& picture)
{
    const std::vector<Way>& ways = picture.ways;
    // Ways after the second aren't mentioned.
    if (ways.size() > 1)
        return nameOf(ways[0]) + L": < " + angleOf(ways[0], picture.place) + L",  " + nameOf(ways[1]) +
               L": < " + angleOf(ways[1], picture.place);
    if (ways.size() == 1 && picture.snapMode)
        return nameOf(ways[0]) + L": " + nameOf(picture.snapMode);
    // Reached just without a snap mode, so length and angle describe the place: name, length, then
    // the angle after the sign.
    if (ways.size() == 1)
        return nameOf(ways[0]) + L": " +
               ZrString::format(L"%.12q0",
                                typedSizeAt(picture.place).value_or(ways[0].lengthTo(picture.place))) +
               L" < " + angleOf(ways[0], picture.place);
    if (picture.custom)
        return picture.custom->tooltipString();
    return picture.snapMode ? nameOf(picture.snapMode, picture.isOpen) : ZrString();
}
