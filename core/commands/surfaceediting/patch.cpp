// SURFPATCH: closes a hole between edges, or a loop of curves.
#include "application/say.h"
#include "base/codes.h"
#include "input/keyword_question.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaceediting/private/smoothness.h"
#include "surfaces/bodies.h"
#include "surfaces/profiles.h"
#include "surfaces/shown_body.h"

namespace
{
// False: cancelled. Without edges: the user wants curves.
bool chooseEdges(PickedEdges& edges)
{
    constexpr int curves = 3;
    const int answer = edges.askChains(Message::AskPatchEdges, Message::PatchKeywords);
    if (answer == curves)
        edges.clear();
    return answer == curves || answer == UDStatus::Null;
}

void patchEdges(const std::vector<zr::SurfaceSource>& edges)
{
    constexpr int continuity = 1;
    zr::Smoothness smoothness = zr::Smoothness::Touches;
    std::vector<Profile> guides;
    ShownBody patch;
    for (;;) {
        zr::SurfaceRecipe recipe{zr::SurfaceRecipe::OverEdges, {static_cast<double>(smoothness)}, edges};
        for (const Profile& guide : guides)
            recipe.sources.push_back(sourceOf(guide, zr::SurfaceSource::Guide));
        if (!patch.show(recipe))
            return say(Message::NoLoopOfEdges);
        const int answer = askKeyword(Message::AskPatchDone, Message::PatchDoneKeywords);
        if (answer == UDStatus::Null)
            return void(patch.accept());
        if (answer < 1 || (answer == continuity && !askSmoothness(Message::AskSmoothness, smoothness)))
            return;
        if (answer != continuity)
            guides = askProfiles(Message::AskPatchGuides, Takes::Lines);
    }
}

void patchCurves()
{
    const std::vector<Profile> curves = askProfiles(Message::AskPatchCurves, Takes::Lines);
    zr::SurfaceRecipe recipe{zr::SurfaceRecipe::OverCurves, {}, {}};
    for (const Profile& curve : curves)
        recipe.sources.push_back(sourceOf(curve));
    if (!curves.empty() && addSurface(recipe).isNull())
        say(Message::NoLoopOfCurves);
}
} // namespace

void ccSRFPATCH();
void ccSRFPATCH()
{
    PickedEdges edges(PickedEdges::Of::AnyBody);
    if (!chooseEdges(edges))
        return;
    const std::vector<zr::SurfaceSource> border = edges.sources();
    edges.clear();
    border.empty() ? patchCurves() : patchEdges(border);
}
