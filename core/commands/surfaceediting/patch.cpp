// SURFPATCH: closes a hole between edges, or a loop of curves.
#include "application/say.h"
#include "questions/questions.h"
#include "solids/areas.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaces/bodies.h"
#include "surfaces/profiles.h"
#include "surfaces/shown_body.h"
#include "surfaces/smoothness.h"

namespace
{
// False: cancelled. Without edges: the user wants curves.
bool chooseEdges(PickedEdges& edges)
{
    // Picked edges survive the switch between chains and single edges; only the word for curves
    // drops them here. Enter without a click leaves the list empty too, and so also leads to
    // patchCurves().
    const Answer answer = edges.askChains(Message::AskPatchEdges);
    if (answer.is(L"CUrves"))
        edges.clear();
    return !answer.isCancelled();
}

// Shows a patch over the picked edges at once, and after each changed option builds the whole
// recipe anew, until Enter accepts it.
class EdgePatch
{
public:
    explicit EdgePatch(const std::vector<zr::SurfaceSource>& edges) : m_edges(edges) {}

    void run()
    {
        if (!show())
            return say(Message::NoLoopOfEdges);
        for (;;) {
            const Answer answer = askWord(Message::AskPatchDone);
            if (answer.isNothing())
                return void(m_patch.accept());
            // Escape, here or in the question an option asks, leaves without accept().
            if (!answer.isOption() || !change(answer))
                return;
            if (!show())
                say(Message::CannotBlend); // as it was before
        }
    }

private:
    // False: cancelled.
    bool change(const Answer& option)
    {
        if (option.is(L"CONtinuity"))
            return askSmoothness(Message::AskSmoothness, m_smoothness);
        if (option.is(L"Guides")) {
            // Replaces the guides chosen before. An empty choice takes them all off and still
            // counts as a change, so the patch is shown again.
            m_guides = askProfiles(Message::AskPatchGuides, Takes::Lines);
            return true;
        }
        return askNumber(Message::AskPatchBulge, m_bulge, {.byDefault = m_bulge, .notNegative = true})
            .isGiven();
    }

    bool show()
    {
        // The order of the numbers matters: smoothness, then bulge. The edges come first among the
        // sources, and guides follow with a role of their own.
        zr::SurfaceRecipe recipe{
            zr::SurfaceRecipe::OverEdges, {static_cast<double>(m_smoothness), m_bulge}, m_edges};
        for (const Profile& guide : m_guides)
            recipe.sources.push_back(sourceOf(guide, zr::SurfaceSource::Guide));
        return m_patch.show(recipe);
    }

    // Only a reference: the caller's list has to outlive this object, as border in ccSRFPATCH
    // does.
    const std::vector<zr::SurfaceSource>& m_edges;
    zr::Smoothness m_smoothness = zr::Smoothness::Touches;
    double m_bulge = 0.5;
    std::vector<Profile> m_guides;
    ShownBody m_patch;
};

void patchCurves()
{
    const std::vector<Profile> curves = askProfiles(Message::AskPatchCurves, Takes::Lines);
    zr::SurfaceRecipe recipe{zr::SurfaceRecipe::OverCurves, {}, {}};
    for (const Profile& curve : curves)
        recipe.sources.push_back(sourceOf(curve));
    // No curves chosen ends in silence, before any shape is computed.
    if (!curves.empty() && addSurface(seenByUser(zr::shapeOf(recipe).shape), recipe).empty())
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
    // The sources hold copies of ids and edge numbers, so the marks can go before the patch is
    // shown.
    edges.clear();
    border.empty() ? patchCurves() : EdgePatch(border).run();
}
