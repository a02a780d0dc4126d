// SURFPATCH: closes a hole between edges, or a loop of curves.
#include "application/say.h"
#include "base/codes.h"
#include "input/keyword_question.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaceediting/private/shown_surface.h"
#include "surfaces/bodies.h"
#include "surfaces/profiles.h"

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

Line lineOf(const std::vector<Profile>& curves)
{
    Line line;
    for (const Profile& curve : curves)
        for (const ZrGeCurve3d* const piece : curve.line())
            line.push_back(piece);
    return line;
}

void patchEdges(zr::ShapeKernel& kernel, const std::vector<zr::EdgeOfShape>& edges)
{
    constexpr int continuity = 1;
    zr::Smoothness smoothness = zr::Smoothness::Touches;
    std::vector<Profile> guides;
    ShownSurface patch;
    for (;;) {
        if (!patch.show(kernel.patched(edges, smoothness, lineOf(guides)).shape))
            return say(Message::NoLoopOfEdges);
        const int answer = askKeyword(Message::AskPatchDone, Message::PatchDoneKeywords);
        if (answer == UDStatus::Null)
            return patch.accept();
        if (answer < 1 || (answer == continuity && !askSmoothness(Message::AskSmoothness, smoothness)))
            return;
        if (answer != continuity)
            guides = askProfiles(Message::AskPatchGuides, Takes::Lines);
    }
}

void patchCurves(zr::ShapeKernel& kernel)
{
    const std::vector<Profile> curves = askProfiles(Message::AskPatchCurves, Takes::Lines);
    if (!curves.empty() && !addBody(kernel.patchedLine(lineOf(curves)).shape))
        say(Message::NoLoopOfCurves);
}
} // namespace

void ccSRFPATCH();
void ccSRFPATCH()
{
    PickedEdges edges(PickedEdges::Of::AnyBody);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel || !chooseEdges(edges))
        return;
    const std::vector<zr::EdgeOfShape> border = edges.edges();
    edges.clear();
    border.empty() ? patchCurves(*kernel) : patchEdges(*kernel, border);
}
