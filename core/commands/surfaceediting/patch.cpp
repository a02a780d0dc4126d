// SURFPATCH: closes a hole between edges, or a loop of curves.
#include "application/say.h"
#include "questions/questions.h"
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
    const Answer answer = edges.askChains(Message::AskPatchEdges);
    if (answer.is(L"CUrves"))
        edges.clear();
    return !answer.isCancelled();
}

void patchEdges(const std::vector<zr::SurfaceSource>& edges)
{
    zr::Smoothness smoothness = zr::Smoothness::Touches;
    std::vector<Profile> guides;
    ShownBody patch;
    for (;;) {
        zr::SurfaceRecipe recipe{zr::SurfaceRecipe::OverEdges, {static_cast<double>(smoothness)}, edges};
        for (const Profile& guide : guides)
            recipe.sources.push_back(sourceOf(guide, zr::SurfaceSource::Guide));
        if (!patch.show(recipe))
            return say(Message::NoLoopOfEdges);
        const Answer answer = askWord(Message::AskPatchDone);
        if (answer.isNothing())
            return void(patch.accept());
        const bool isContinuity = answer.is(L"CONtinuity");
        if (!answer.isOption() || (isContinuity && !askSmoothness(Message::AskSmoothness, smoothness)))
            return;
        if (!isContinuity)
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
