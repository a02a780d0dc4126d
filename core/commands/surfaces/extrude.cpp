#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "solids/standing.h"
#include "surfaces/message_names.h"
#include "surfaces/private/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{

struct Way {
    double height = 0;      // along the area's normal, on the side of the user's Z axis
    ZrGeVector3d direction; // in the world; null: the height counts
};

std::optional<Way> askDirection()
{
    ZrGePoint3d from, to;
    if (askPoint(rcCoreMsg(Message::AskWayStart), from) != UDStatus::Value ||
        askPoint(rcCoreMsg(Message::AskWayEnd), to, nullptr, {}, &from) != UDStatus::Value || to == from)
        return {};
    return Way{0, inWorld(to - from)};
}

// The first one is shown as high as the pointer is.
std::optional<Way> askWay(const ZrDbRegion& area, const ZrGeVector3d& outwards)
{
    constexpr int direction = 1;
    zr::AreaProperties properties;
    area.getAreaProp(properties);
    Standing solid{.base = inLocal(properties.centroid), .axis = inLocal(outwards)};
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
        auto body = std::make_unique<ZrDb3dSolid>();
        const bool isMade = body->extrude(&area, outwards * shownSize(solid.height)) == Zorv::eOk;
        return isMade ? std::move(body) : nullptr;
    };
    for (;;) {
        const SizeQuestion question{Message::AskHeight,
                                    lastSolid().height,
                                    {rcCoreMsg(Message::ExtrudeKeywords), InputControl::NotZero}};
        const int answer = askHeight(question, solid, shown);
        if (answer == direction)
            return askDirection();
        if (answer != UDStatus::Value)
            return {};
        if (isSize(solid.height)) {
            lastSolid().height = solid.height;
            return Way{solid.height, {}};
        }
        aprint(rcCoreMsg(Message::HeightIsZero));
    }
}

// On the side of the user's Z axis.
ZrGeVector3d outwardsOf(const ZrDbRegion& area)
{
    ZrGeVector3d normal = planeNormal();
    area.getNormal(normal);
    return normal.dotProduct(planeNormal()) < -1e-9 ? -normal : normal;
}

} // namespace

void extrudeCommand()
{
    const std::vector<Profile> profiles = askProfiles(Message::AskToExtrude);
    if (profiles.empty())
        return;
    const ZrDbRegion& first = *profiles.front().area;
    const auto way = askWay(first, outwardsOf(first));
    if (!way)
        return;
    makeSolids(profiles, [&](ZrDb3dSolid& solid, const ZrDbRegion& area) {
        return solid.extrude(&area,
                             way->direction.isZeroLength() ? outwardsOf(area) * way->height : way->direction);
    });
}
