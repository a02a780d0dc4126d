#include <cmath>

#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/unit_texts.h"
#include "input/CZrGetUserInput.h"
#include "surfaces/message_names.h"
#include "surfaces/private/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{

double lastHeight = 0; // the next question offers it; 0: none yet

struct Way {
    double height = 0;      // along the area's normal, on the side of the user's Z axis
    ZrGeVector3d direction; // in the world; null: the height counts
};

std::optional<ZrGePoint3d> askPoint(unsigned question, bool hasBand)
{
    CZrGetUserInput input(static_cast<int>(InputControl::ThreeDimensionalPoint), nullptr);
    input.prompt(rcCoreMsg(question));
    ZrGePoint3d point;
    const int status = hasBand ? input.GetPointApplyOrtho(point.data()) : input.GetPoint(point.data());
    return status == UDStatus::Value ? std::optional(inWorld(point)) : std::nullopt;
}

std::optional<Way> askDirection()
{
    const auto from = askPoint(Message::AskWayStart, false);
    const auto to = from ? askPoint(Message::AskWayEnd, true) : std::nullopt;
    if (!to || to->isEqualTo(*from))
        return {};
    return Way{0, *to - *from};
}

std::optional<Way> askWay()
{
    constexpr int direction = 1;
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::ExtrudeKeywords));
        input.prompt(lastHeight == 0 ? ZrString(rcCoreMsg(Message::AskHeight))
                                     : ZrString::format(rcCoreMsg(Message::AskHeightOrLast), lastHeight));
        double height = lastHeight;
        const int status = input.GetDistance(&height);
        if (status == direction)
            return askDirection();
        if (status != UDStatus::Value && status != UDStatus::Null)
            return {};
        if (std::abs(height) > ZrGeContext::gTol.equalPoint()) {
            lastHeight = height;
            return Way{height, {}};
        }
        aprint(rcCoreMsg(Message::HeightIsZero));
    }
}

} // namespace

void extrudeCommand()
{
    const std::vector<Profile> profiles = askProfiles(Message::AskToExtrude);
    const auto way = profiles.empty() ? std::nullopt : askWay();
    if (!way)
        return;
    ZrGeVector3d up = ZrGeVector3d::kZAxis;
    cvutwv(up.data(), up.data());
    makeSolids(profiles, [&](ZrDb3dSolid& solid, const ZrDbRegion& area) {
        if (!way->direction.isZeroLength())
            return solid.extrude(&area, way->direction);
        ZrGeVector3d normal;
        const Zorv::ErrorStatus status = area.getNormal(normal);
        const double side = normal.dotProduct(up) < -1e-9 ? -1 : 1;
        return status == Zorv::eOk ? solid.extrude(&area, normal * (side * way->height)) : status;
    });
}
