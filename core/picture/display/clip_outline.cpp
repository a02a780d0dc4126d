/*
 * Cuts the floating viewports of a layout to the shape of an object on the sheet. The object's
 * vectors are read back from the display's own graphics in pixels, or from the curve itself where
 * it is drawn as areas. They are then chained into closed loops, which go to the device as a clip
 * region; without loops the region is removed. Because drawn graphics are the source, the object
 * must be on the display before its clip can be applied.
 */
#include "display/clip_outline.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbViewport.h"
#include "display/entity_segments.h"
#include "display/message_names.h"
#include "display/ZrDisplay.h"
#include "geometry/curves3d.h"
#include "geometry/samples.h"
#include "graphics/iterator.h"
#include "regeneration/layer_colours.h"
#include "runtime/ZrPoint.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// The middle of a wide polyline, which is drawn as areas.
std::vector<OutlineVector> pathOf(const ZrDbStub* object)
{
    const ZrViewport& sheet = *swinddata;
    const ZrDbObjectPointer<ZrDbCurve> curve{ZrDbObjectId(const_cast<ZrDbStub*>(object))};
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    if (!curve || curve->getEdges(edges) != Zorv::eOk)
        return {};
    std::vector<OutlineVector> path;
    const auto pixel = [&](const ZrGePoint3d& world) {
        const ZrGePoint3d seen = sheet.cvwtd(world);
        const ZrPoint<int> place = sheet.displayToPixel({seen.x, seen.y});
        return ZrGePoint2d(place.x, place.y);
    };
    for (const auto& edge : edges) {
        // Half a pixel, in display units, is the measure for sampling: at 0.02 units per pixel it
        // is 0.01.
        const auto points = zr::samplesOf(*edge, sheet.scale().displayPerPixel / 2);
        for (int i = 1; i < points.length(); ++i)
            path.push_back({pixel(points[i - 1]), pixel(points[i])});
    }
    return path;
}

// In pixels of the window. Dashes are no outline, but the path that they lie on is one.
std::vector<OutlineVector> vectorsOf(const ZrDisplay& display, const ZrDbStub* object)
{
    const ZrViewport& sheet = *swinddata;
    const auto pixel = [&](int x, int y) {
        const ZrPoint<int> place = sheet.displayToPixel(sheet.cvsctd({x, y}));
        return ZrGePoint2d(place.x, place.y);
    };
    std::vector<OutlineVector> drawn, undashed;
    ZorvVectorIterator vectors;
    for (vectors.start(display, segmentOf(object), sheet.index(), true); !vectors.atEnd(); vectors.next()) {
        // One edge of an area is enough to drop all vectors collected so far and take the curve's
        // middle instead.
        if (vectors.isEdgeOfArea())
            return pathOf(object);
        const LogicalVector& v = vectors.segment();
        (vectors.isUndashedPath() ? undashed : drawn).push_back({pixel(v.x1, v.y1), pixel(v.x2, v.y2)});
    }
    // If there is any undashed path, the other vectors are left out, so that dashes and path do
    // not both enter the loops.
    return undashed.empty() ? drawn : undashed;
}

using Loops = std::vector<std::vector<ZrGePoint2d>>;

bool isWithoutInside(ZrDbObjectId outline)
{
    const ZrDbObjectPointer<ZrDbCurve> curve(outline);
    double area = 0;
    // A curve that cannot be opened or gives no area does not count as one without an inside.
    return curve && curve->getArea(area) == Zorv::eOk && area == 0;
}

struct EmptyViewports {
    std::set<short> numbers; // the user knows of them
};

// Such an outline shows nothing: the viewport is cut to a place beside the screen.
Loops outsideOfScreen(short number)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // insert tells whether the number is new, so the message comes once per viewport and document
    // until applyNonRectVPClip erases the number.
    if (globals && globals->part<EmptyViewports>().numbers.insert(number).second)
        sayLine(Message::OutlineHasNoInside);
    return {{{-10, -10}, {-5, -10}, {-5, -5}}};
}

// The device takes corner counts and one flat list of x, y, z: loops of 4 and 3 corners become
// counts 4, 3 and 21 floats.
void clip(ZrDisplay& display, short number, const Loops& loops)
{
    std::vector<int> counts;
    std::vector<float> points;
    for (const std::vector<ZrGePoint2d>& loop : loops) {
        counts.push_back(static_cast<int>(loop.size()));
        for (const ZrGePoint2d& point : loop)
            points.insert(points.end(), {static_cast<float>(point.x), static_cast<float>(point.y), 0.0F});
    }
    display.SetViewportClipRegion(number, static_cast<int>(counts.size()), counts.data(), points.data());
}
} // namespace

// Where a line goes over into an arc, both may have been rounded to pixels side by side.
static bool isBeside(const ZrGePoint2d& a, const ZrGePoint2d& b)
{
    return std::abs(a.x - b.x) <= 1 && std::abs(a.y - b.y) <= 1;
}

// Starts each loop with the last vector and appends whatever touches its open end, turning vectors
// that run the other way. From (0,0)-(10,0), (10,0)-(10,10), (0,10)-(10,10), (0,0)-(0,10) it walks
// (0,0), (0,10), (10,10), (10,0) and back to (0,0); the repeated corner is then removed. Each
// round uses up at least one vector, so it ends.
std::vector<std::vector<ZrGePoint2d>> outlineLoops(std::vector<OutlineVector> vectors)
{
    constexpr std::size_t leastCorners = 3;
    // A vector without length would repeat a corner, or as the first of a loop make it look closed
    // at once.
    std::erase_if(vectors, [](const OutlineVector& each) { return each.from == each.to; });
    std::vector<std::vector<ZrGePoint2d>> loops;
    while (!vectors.empty()) {
        std::vector<ZrGePoint2d> loop{vectors.back().from, vectors.back().to};
        vectors.pop_back();
        const auto goOn = [&](const auto& meets) {
            const auto touches = [&](const OutlineVector& each) {
                return meets(each.from, loop.back()) || meets(each.to, loop.back());
            };
            // Mostly the one drawn just before.
            const auto next = std::find_if(vectors.rbegin(), vectors.rend(), touches);
            if (next == vectors.rend())
                return false;
            loop.push_back(meets(next->from, loop.back()) ? next->to : next->from);
            // The base of a reverse iterator lies one element further on, so it is advanced first
            // to erase the vector just used.
            vectors.erase(std::next(next).base());
            return true;
        };
        const auto goToEnd = [&] {
            // Exact meetings go before near ones. Near ones are tried only while the ends are
            // still apart; otherwise a loop closed to within a pixel could run on into a
            // neighbour's vectors.
            while (loop.front() != loop.back() && (goOn(std::equal_to<ZrGePoint2d>()) ||
                                                   (!isBeside(loop.front(), loop.back()) && goOn(isBeside))))
                ;
        };
        goToEnd();
        if (!isBeside(loop.front(), loop.back())) { // it is broken: a straight line closes it
            std::ranges::reverse(loop);
            goToEnd();
        }
        if (loop.front() == loop.back())
            loop.pop_back();
        // Two corners enclose nothing, so a single stray line gives no loop.
        if (loop.size() >= leastCorners)
            loops.push_back(std::move(loop));
    }
    return loops;
}

// Until it is drawn anew the display still has what lies on a frozen layer.
static bool isFrozen(ZrDbObjectId outline)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(outline);
    // Index 0 only fills the gap when the object cannot be opened; the result is then false
    // anyway.
    const int layer = entity ? layerCache().indexOf(entity->layerId()) : 0;
    return entity && (layerCache()[layer].isFrozen || swinddata->isLayerFrozen(layer));
}

static ZrDbObjectId outlineOf(const ZrViewport& viewport)
{
    const ZrDbObjectPointer<ZrDbViewport> entity(viewport.isFloating() ? viewport.vportEntityId()
                                                                       : ZrDbObjectId());
    const bool isClipped = entity && entity->isNonRectClipOn() && !entity->nonRectClipEntityId().isErased() &&
                           !isFrozen(entity->nonRectClipEntityId());
    return isClipped ? entity->nonRectClipEntityId() : ZrDbObjectId();
}

// Only reports the loops. An outline without an inside comes back empty here, not as the place
// beside the screen that applyNonRectVPClip uses.
Loops clipLoopsOf(const ZrViewport& viewport)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    const ZrDbObjectId outline = display ? outlineOf(viewport) : ZrDbObjectId();
    return outline.isNull() ? Loops() : outlineLoops(vectorsOf(*display, outline));
}

// An outline that isn't on the display, as on a frozen layer, clips nothing.
void applyNonRectVPClip(short number)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    const ZrViewport* const viewport = findvport(number);
    if (!display || !viewport || !viewport->isFloating())
        return;
    Loops loops;
    if (const ZrDbObjectId outline = outlineOf(*viewport); !outline.isNull()) {
        const std::vector<OutlineVector> vectors = vectorsOf(*display, outline);
        loops = outlineLoops(vectors);
        // Vectors without a loop are not enough: the area must be zero too. Otherwise a viewport
        // whose loops are empty falls back to its rectangle below.
        if (loops.empty() && !vectors.empty() && isWithoutInside(outline))
            loops = outsideOfScreen(number);
        else if (ZrDocGlobals* const globals = GetDocGlobals())
            globals->part<EmptyViewports>().numbers.erase(number);
    }
    if (loops.empty())
        display->RemoveViewportClipRegion(number);
    else
        clip(*display, number, loops);
}

void applyNonRectVPClips()
{
    // Viewports that are not floating need no check here, as applyNonRectVPClip passes over them.
    if (isTileModeOn())
        return;
    for (const ZrViewport* each = windlist; each; each = each->next())
        applyNonRectVPClip(each->windowNumber());
}
