/*
 * Adds and removes lines of control points of a spline surface where the user clicks, and rebuilds
 * such a surface with other counts and degrees. Changes are made on a clone, and reshape then
 * brings the result back to the object with that id, so a step that fails midway leaves the
 * drawing's surface as it was. Adding and removing share one loop, changeAtClicks, and differ only
 * in the function that changes the net. Both ways of rebuilding end in rebuild.
 */
#include "splines/private/surface_points.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "modeler/spline_surface.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "solidediting/picked_parts.h"
#include "splines/message_names.h"
#include "variables/system_variables.h"

namespace
{
using Surface = std::unique_ptr<ZrDbNurbSurface>;

// The caller owns the clone. Null if the id can't be opened as a spline surface.
Surface copyOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbNurbSurface> surface(id);
    return Surface(surface ? ZrDbNurbSurface::cast(surface->clone()) : nullptr);
}

// A knot that holds the surface as tightly as its ends do: there it only looks smooth.
bool mayCrease(const zr::SplineNet& net)
{
    // Looks for as many equal inner knots in a row as the degree. For degree 3 and the knots
    // 0,0,0,0,1,1,1,2,2,2,2 only i = 4 is tried, and knots[6] - knots[4] = 0 tells of a crease.
    // The bounds leave out the end knots, which are always repeated. Degree 1 is skipped, since
    // there each single knot would count.
    for (const auto along : {zr::SplineNet::U, zr::SplineNet::V}) {
        const std::vector<double>& knots = net.knots[along];
        const auto degree = static_cast<std::size_t>(net.degree[along]);
        for (std::size_t i = degree + 1; degree > 1 && i + 2 * degree < knots.size(); ++i)
            if (knots[i + degree - 1] - knots[i] < 1e-9)
                return true;
    }
    return false;
}

// Which lines stand nearest to a parameter: those whose knots have it in their middle.
int lineAt(const zr::SplineNet& net, zr::SplineNet::Direction along, double parameter)
{
    int nearest = 0;
    double least = HUGE_VAL;
    for (int i = 0; i < net.count[along]; ++i) {
        double middle = 0;
        for (int k = 1; k <= net.degree[along]; ++k)
            middle += net.knots[along][static_cast<std::size_t>(i + k)] / net.degree[along];
        if (const double distance = std::abs(middle - parameter); distance < least) {
            least = distance;
            nearest = i;
        }
    }
    return nearest;
}

using Change = bool (*)(zr::SplineNet& net, zr::SplineNet::Direction along, double parameter);

// Null: the surface doesn't lie there, or can't be changed there.
Surface changedAt(ZrDbObjectId id, const LocalPoint& local, zr::SplineNet::Direction along, Change change,
                  bool& isMet)
{
    const auto seen = faceUnder(local.numbers(), {id});
    // Lets the caller tell a click beside the surface from a change that failed on it.
    isMet = seen.has_value();
    Surface surface = seen ? copyOf(id) : nullptr;
    double uv[2] = {};
    auto net = surface ? surface->net() : std::nullopt;
    // The order matters: getParameterOfPoint fills uv, change needs it, and setNet may only see a
    // net that was really changed.
    const bool isChanged = net && surface->getParameterOfPoint(seen->hit.point, uv) == Zorv::eOk &&
                           change(*net, along, uv[along]) && surface->setNet(*net) == Zorv::eOk;
    return isChanged ? std::move(surface) : nullptr;
}

struct Way {
    unsigned question;
    Change change;
};

// Click after click, each shown before together with all control points. A second way has a keyword.
void changeAtClicks(ZrDbObjectId id, Way way, Way otherWay = {})
{
    const Surface before = copyOf(id);
    // Looked at once, before the first click; later rounds don't test again.
    if (const auto net = before ? before->net() : std::nullopt; !net || mayCrease(*net))
        return say(Message::SurfaceMayCrease);
    auto along = zr::SplineNet::V;
    for (;;) {
        LocalPoint local;
        bool isMet = false;
        // Reads local, along and way by reference, so it follows the pointer and each switch.
        // Where no change is possible, the surface is shown as it is, still with its control
        // points.
        const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
            Surface surface = changedAt(id, local, along, way.change, isMet);
            if (!surface)
                surface = copyOf(id);
            surface->showHull(true);
            return surface;
        };
        const Answer answer = askPoint(way.question, local, {.preview = shown});
        if (answer.is(L"Direction")) {
            along = along == zr::SplineNet::V ? zr::SplineNet::U : zr::SplineNet::V;
            continue;
        }
        if (answer.isOption()) {
            std::swap(way, otherWay);
            continue;
        }
        if (!answer.isGiven())
            return;
        // Worked out anew from the clicked point, as the previewed copy isn't kept. The next round
        // copies the object again and so builds on this change.
        const Surface surface = changedAt(id, local, along, way.change, isMet);
        // A failed click doesn't end the command; the question comes again.
        if (!surface || !reshape(id, *surface))
            refuseAnswer(isMet ? Message::CantChangeLine : Message::NoSurfaceThere);
    }
}
} // namespace

bool isSplineSurface(ZrDbObjectId id)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(ZrDbNurbSurface::desc());
}

void addSurfacePoints(ZrDbObjectId id)
{
    using Net = zr::SplineNet;
    changeAtClicks(
        id,
        {Message::AskNewSurfaceLine,
         [](Net& net, Net::Direction along, double parameter) { return net.insertLine(along, parameter); }},
        {Message::AskNewSurfaceKnot,
         [](Net& net, Net::Direction along, double parameter) { return net.insertKnot(along, parameter); }});
}

void removeSurfacePoints(ZrDbObjectId id)
{
    changeAtClicks(id, {Message::AskSurfaceLineToRemove,
                        [](zr::SplineNet& net, zr::SplineNet::Direction along, double parameter) {
                            // insertLine takes the parameter itself, but removeLine wants a
                            // number, so the nearest line is looked up first.
                            return net.removeLine(along, lineAt(net, along, parameter));
                        }});
}

static void rebuild(ZrDbObjectId id, const zr::NetSize& u, const zr::NetSize& v)
{
    constexpr int keepsBorder = 2; // and above, of REBUILDOPTIONS
    const Surface surface = copyOf(id);
    // REBUILDOPTIONS 2 and 3 pass true here, 0 and 1 false.
    if (!surface || surface->rebuild(u, v, getSysVarInt(L"REBUILDOPTIONS") >= keepsBorder) != Zorv::eOk ||
        !reshape(id, *surface))
        refuseAnswer(Message::TooFewForDegree);
}

void rebuildSurface(ZrDbObjectId id)
{
    constexpr int mostPoints = 200, highestDegree = 11;
    const Surface surface = copyOf(id);
    const auto net = surface ? surface->net() : std::nullopt;
    if (!net)
        return;
    // Keeps the offered count within the allowed range: a surface with 350 lines is offered 200.
    zr::NetSize u{std::min(net->count[0], mostPoints), net->degree[0]},
        v{std::min(net->count[1], mostPoints), net->degree[1]};
    const auto ask = [](unsigned question, int& number, int least, int most) {
        return askInteger(question, number, {.byDefault = number, .least = least, .most = most}).isGiven();
    };
    // The first question without a value ends the chain, and the surface stays untouched.
    if (ask(Message::AskUCount, u.count, 2, mostPoints) && ask(Message::AskVCount, v.count, 2, mostPoints) &&
        ask(Message::AskUDegree, u.degree, 1, highestDegree) &&
        ask(Message::AskVDegree, v.degree, 1, highestDegree))
        rebuild(id, u, v);
}

void rebuildSurfaceAsSet(ZrDbObjectId id)
{
    const int options = getSysVarInt(L"REBUILDOPTIONS");
    // The copy is added before the rebuild, while the surface still has its old shape. If that
    // fails, nothing is rebuilt, or the old shape would be lost.
    if (options == 0 || options == 2) // the old shape stays beside the new one
        if (Surface old = copyOf(id))
            if (apndrZrDbEntity(old.release()) != Zorv::eOk)
                return;
    rebuild(id, {getSysVarInt(L"REBUILDU"), getSysVarInt(L"REBUILDDEGREEU")},
            {getSysVarInt(L"REBUILDV"), getSysVarInt(L"REBUILDDEGREEV")});
}
