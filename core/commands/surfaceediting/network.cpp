// SURFNETWORK: a surface through curves that cross each other.
#include <algorithm>

#include "application/say.h"
#include "solids/creation_geometry.h"
#include "surfaceediting/message_names.h"
#include "surfaces/bodies.h"
#include "surfaces/profiles.h"

namespace
{
// Compares the start of the first piece with the end of the last, so there must be at least one
// piece.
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
        // An empty answer must be let through first, or cancelling would only bring the question
        // back.
        if (curves.empty() || (isOpen && curves.size() > 1))
            return curves;
        // A closed curve is named before a lack of curves: a single closed one gets ClosedInNet.
        say(isOpen ? Message::TooFewInNet : Message::ClosedInNet);
    }
}

} // namespace

void ccSRFNETWORK();
void ccSRFNETWORK()
{
    const std::vector<Profile> along = askDirection(Message::AskNetAlong);
    // Not asked if the first choice was cancelled. across is then empty too, so one test below
    // covers both.
    const std::vector<Profile> across =
        along.empty() ? std::vector<Profile>() : askDirection(Message::AskNetAcross);
    if (across.empty())
        return;
    zr::SurfaceRecipe net{zr::SurfaceRecipe::Net, {}, {}};
    std::vector<ZrDbObjectId> curves;
    for (const auto* const direction : {&along, &across})
        for (const Profile& curve : *direction) {
            // The last number tells the directions apart: 0 along, 1 across.
            net.sources.push_back(
                {curve.source, zr::SurfaceSource::Section, curve.edge, direction == &along ? 0 : 1});
            curves.push_back(curve.used());
        }
    const std::vector<ZrDbObjectId> made = addSurface(net);
    // The curves stay in the drawing if no surface came of them.
    if (made.empty())
        return say(Message::CannotMakeNet);
    for (const auto* const direction : {&along, &across})
        tellIfCornersAreRounded(*direction, made);
    CreationGeometry used;
    // Pairs each curve with each surface: five curves and one surface give five pairs.
    for (const ZrDbObjectId curve : curves)
        for (const ZrDbObjectId each : made)
            used.profiles.push_back({curve, each});
    // Has to come last, when the surfaces exist and the curves are no longer needed.
    deleteCreationGeometry(std::move(used));
}
