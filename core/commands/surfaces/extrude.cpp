#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "modeler/surface.h"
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

// What the first profile becomes.
std::unique_ptr<ZrDbEntity> bodyOf(const Profile& profile, const ZrGeVector3d& way)
{
    if (profile.area) {
        auto solid = std::make_unique<ZrDb3dSolid>();
        return solid->extrude(profile.area.get(), way) == Zorv::eOk ? std::move(solid) : nullptr;
    }
    auto surface = std::make_unique<ZrDbSurface>();
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const zr::ShapeResult made = kernel ? kernel->extrudedLine(profile.line(), way) : zr::ShapeResult();
    return made.shape && surface->setShape(made.shape) == Zorv::eOk ? std::move(surface) : nullptr;
}

ZrGePoint3d middleOf(const Profile& profile)
{
    zr::AreaProperties properties;
    if (!profile.area)
        return profile.pieces.front()->startPoint();
    profile.area->getAreaProp(properties);
    return properties.centroid;
}

// The first one is shown as high as the pointer is.
std::optional<Way> askWay(const Profile& first, const ZrGeVector3d& outwards)
{
    constexpr int direction = 1;
    Standing solid{.base = inLocal(middleOf(first)), .axis = inLocal(outwards)};
    const auto shown = [&] { return bodyOf(first, outwards * shownSize(solid.height)); };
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

// On the side of the user's Z axis. Lines go up.
ZrGeVector3d outwardsOf(const ZrDbRegion* area)
{
    ZrGeVector3d normal = planeNormal();
    if (area)
        area->getNormal(normal);
    return normal.dotProduct(planeNormal()) < -1e-9 ? -normal : normal;
}

} // namespace

void extrudeCommand()
{
    const std::vector<Profile> profiles = askProfiles(Message::AskToExtrude, Takes::OpenToo);
    if (profiles.empty())
        return;
    const auto way = askWay(profiles.front(), outwardsOf(profiles.front().area.get()));
    if (!way)
        return;
    const auto wayOf = [&](const ZrDbRegion* area) {
        return way->direction.isZeroLength() ? outwardsOf(area) * way->height : way->direction;
    };
    makeBodies(
        profiles,
        [&](ZrDb3dSolid& solid, const ZrDbRegion& area) { return solid.extrude(&area, wayOf(&area)); },
        [&](zr::ShapeKernel& kernel, const Line& line) { return kernel.extrudedLine(line, wayOf(nullptr)); });
}
