// SURFNETWORK: a surface through curves that cross each other.
#include <algorithm>

#include "application/say.h"
#include "modeler/shape_kernel.h"
#include "surfaceediting/message_names.h"
#include "surfaces/bodies.h"
#include "surfaces/profiles.h"

namespace
{
bool isClosed(const Profile& profile)
{
    return profile.pieces.front()->startPoint().isEqualTo(profile.pieces.back()->endPoint());
}

// Two at least, all open. Empty: cancelled.
std::vector<Profile> askDirection(unsigned question)
{
    for (;;) {
        std::vector<Profile> curves = askProfiles(question, Takes::Lines);
        const bool isOpen = std::ranges::none_of(curves, isClosed);
        if (curves.empty() || (isOpen && curves.size() > 1))
            return curves;
        say(isOpen ? Message::TooFewInNet : Message::ClosedInNet);
    }
}

std::vector<Line> linesOf(const std::vector<Profile>& profiles)
{
    std::vector<Line> lines;
    for (const Profile& profile : profiles)
        lines.push_back(profile.line());
    return lines;
}
} // namespace

void ccSRFNETWORK();
void ccSRFNETWORK()
{
    const std::vector<Profile> along = askDirection(Message::AskNetAlong);
    const std::vector<Profile> across =
        along.empty() ? std::vector<Profile>() : askDirection(Message::AskNetAcross);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (across.empty() || !kernel)
        return;
    if (!addBody(kernel->net(linesOf(along), linesOf(across)).shape))
        return say(Message::CannotMakeNet);
    for (const auto* const direction : {&along, &across})
        for (const Profile& curve : *direction)
            eraseSource(curve.source);
}
