/*
 * Carries a sheet's viewport to and from exchange files, in two forms: as ordinary fields, and as
 * the older list of numbers in extended data. When reading, the ordinary fields come first, and
 * the extended data is consulted only if they lack a view height. Numbers in the extended data
 * have no names, so writeOldView and readOldView must agree on their order within each kind. The
 * last two functions match the scale of a viewport to one of the drawing's scales, for its
 * annotations.
 */
#include "database/exchange/kinds/viewport_fields.h"

#include <algorithm>
#include <cmath>

#include "database/annotation_scales.h"
#include "database/exchange/fields.h"
#include "database/exchange/scales/scales_of_views.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"

namespace zr
{

namespace
{

constexpr int flagsCode = 90, plotsHidden = 0x800, shadeCode = 170, shadeObject = 333, stateCode = 68,
              oldFrozenLayer = 341;

namespace ViewMode
{
constexpr int Perspective = 1, FrontClip = 2, BackClip = 4, FollowsUcs = 8, FrontClipBesideEye = 16;
}

// Front clip and back clip on, the front one away from the eye, gives 2 + 4 + 16 = 22. The last
// bit is the reverse of its property, here and in setViewMode.
int viewMode(const ZrDbViewport& view)
{
    return (view.perspectiveEnabled() ? ViewMode::Perspective : 0) |
           (view.frontClipEnabled() ? ViewMode::FrontClip : 0) |
           (view.backClipEnabled() ? ViewMode::BackClip : 0) |
           (view.ucsFollowMode() ? ViewMode::FollowsUcs : 0) |
           (view.frontClipAtEye() ? 0 : ViewMode::FrontClipBesideEye);
}

void setViewMode(ZrDbViewport& view, int mode)
{
    view.setPerspectiveEnabled(mode & ViewMode::Perspective);
    view.setFrontClipEnabled(mode & ViewMode::FrontClip);
    view.setBackClipEnabled(mode & ViewMode::BackClip);
    view.setUcsFollowMode(mode & ViewMode::FollowsUcs);
    view.setFrontClipAtEye(!(mode & ViewMode::FrontClipBesideEye));
}

// The view in extended data: numbers of each kind, in their order.

constexpr int dataPoint = 1010, dataReal = 1040, dataInteger = 1070, dataText = 1000, dataLayer = 1003,
              dataBrace = 1002;

// Values are known by their place alone. The reals are, from 0: twist, height, centre (2, 3),
// lens, clips (5, 6), snap angle, snap base (8, 9), snap spacing (10, 11) and grid spacing (12,
// 13), which makes 14.
struct OldView {
    std::vector<ZrGePoint3d> points; // target, direction
    std::vector<double> reals;       // twist, height, centre, lens, clips, snap, grid
    std::vector<int> integers; // version, mode, circle sides, quick zoom, icon, snap, grid, isometric, plane
    std::vector<ZrString> layers;
};

// Gathers what stands behind the mark, sorted by kind. How points, reals and integers are
// interleaved doesn't matter, only the order within a kind. Braces are passed over.
OldView findOldView(const FieldReader& f)
{
    OldView view;
    bool isIn = false;
    // Extended data comes after the body, so the search starts where the body ends.
    for (std::size_t i = f.from.bodyEnd; i < f.from.groups.size(); ++i) {
        const Group& group = f.from.groups[i];
        // Each text of code 1000 decides anew: the mark opens the stretch, any other text closes
        // it.
        if (group.code == dataText)
            isIn = group.text == oldViewMark;
        if (!isIn)
            continue;
        switch (group.code) {
        // The x opens a new point; y (1020) and z (1030) then go into the point opened last.
        case dataPoint: view.points.emplace_back(group.real, 0, 0); break;
        case dataPoint + 10: view.points.back().y = group.real; break;
        case dataPoint + 20: view.points.back().z = group.real; break;
        case dataReal: view.reals.push_back(group.real); break;
        case dataInteger: view.integers.push_back(static_cast<int>(group.integer)); break;
        case dataLayer: view.layers.push_back(decoded(group.text)); break;
        default: break;
        }
    }
    return view;
}

// Takes the view from extended data for files that have it nowhere else. It sets nothing from a
// list that is too short, so the fixed places below exist.
void readOldView(const FieldReader& f, ZrDbViewport& viewport)
{
    constexpr int viewHeight = 45;
    if (f.from.find(viewHeight))
        return; // the old view only came along, and may have changed since
    const OldView view = findOldView(f);
    // Two points, 14 reals and 9 integers are the least that a whole view has. A tenth integer, as
    // writeOldView adds, does no harm.
    if (view.points.size() < 2 || view.reals.size() < 14 || view.integers.size() < 9) {
        constexpr int sheetItself = 1; // whose place is the part of the paper that one sees
        if (viewport.number() == sheetItself) {
            // Height and centre of the view equal those of the viewport itself, so the paper is
            // seen at 1:1.
            viewport.setViewHeight(viewport.height());
            viewport.setViewCenterPoint({viewport.centerPoint().x, viewport.centerPoint().y});
        }
        return;
    }
    const std::vector<double>& reals = view.reals;
    viewport.setTarget(view.points[0]);
    // The file has the direction as a point; taking away the origin makes it a vector.
    viewport.setViewDirection(view.points[1] - ZrGePoint3d());
    // Angles are in degrees in this list, in radians in the viewport. writeOldView divides by the
    // same factor.
    viewport.setViewTwist(reals[0] * degree);
    viewport.setViewHeight(reals[1]);
    viewport.setViewCenterPoint({reals[2], reals[3]});
    viewport.setLensLength(reals[4]);
    viewport.setFrontClipDistance(reals[5]);
    viewport.setBackClipDistance(reals[6]);
    viewport.setSnapAngle(reals[7] * degree);
    viewport.setSnapBase({reals[8], reals[9]});
    viewport.setSnapIncrements({reals[10], reals[11]});
    viewport.setGridIncrements({reals[12], reals[13]});
    setViewMode(viewport, view.integers[1]);
    viewport.setCircleSides(view.integers[2]);
    viewport.setSnapEnabled(view.integers[5]);
    viewport.setGridEnabled(view.integers[6]);
    viewport.setIsometricSnapEnabled(view.integers[7]);
    ZrDbObjectIdArray layers;
    // Here frozen layers go by name, in the ordinary fields by handle (code 341).
    for (const ZrString& name : view.layers)
        layers.append(f.finder.byName(SymbolKind::Layer, name));
    viewport.freezeLayersInViewport(layers);
}

} // namespace

void fields(FieldWriter& f, ZrDbViewport& viewport)
{
    // A viewport that is off gives 0, whatever its number.
    f.put(stateCode, viewport.isOn() ? viewport.number() : 0);
    // Hidden plotting is told twice: by this bit of code 90 and by the value of code 170 below.
    // The reader needs the bit only where 170 is missing.
    f.bits[flagsCode] = viewport.shadePlot() == ZrDbViewport::kHidden ? plotsHidden : 0;
    fields(f, static_cast<ZrDbObject&>(viewport));
    f.put(shadeCode, viewport.shadePlot());
    f.put(shadeObject, viewport.shadePlotId());
}

void fields(FieldReader& f, ZrDbViewport& viewport)
{
    // Without this code number and state stay as they are. Any value but 0 turns the viewport on,
    // -1 included.
    if (int state = 0; f.get(stateCode, state)) { // release 12 has no flags that tell it, too
        viewport.setNumber(state);
        viewport.turnOn(state != 0);
    }
    fields(f, static_cast<ZrDbObject&>(viewport));
    // Caps the value at 2: a 5 from the file becomes 2.
    viewport.setSnapPair(std::min(viewport.snapPair(), 2));
    ZrDbObjectIdArray frozen;
    // The code comes once for each frozen layer, so all groups are walked instead of asking for
    // one value.
    for (const Group& group : f.from.fields())
        if (group.code == oldFrozenLayer)
            frozen.append(f.finder.byHandle(static_cast<std::uint64_t>(group.integer)));
    viewport.freezeLayersInViewport(frozen);
    const bool isHidden = f.valueOr(flagsCode, 0) & plotsHidden; // all that old files tell
    const int type = f.valueOr(shadeCode, int{isHidden ? ZrDbViewport::kHidden : ZrDbViewport::kAsDisplayed});
    // The range is checked before the cast, so a number outside the enumeration becomes
    // kAsDisplayed.
    viewport.setShadePlot(type >= ZrDbViewport::kAsDisplayed && type <= ZrDbViewport::kRenderPreset
                              ? static_cast<ZrDbViewport::ShadePlotType>(type)
                              : ZrDbViewport::kAsDisplayed,
                          f.valueOr(shadeObject, ZrDbObjectId()));
    // Last, since it replaces what was set above, and it needs the viewport's number to know the
    // sheet itself.
    readOldView(f, viewport);
}

// Writes the list that findOldView reads: 2 points, 14 reals and 10 integers, then the names of
// frozen layers in braces of their own. Adding or moving a value shifts the places of those after
// it in its kind.
void writeOldView(GroupWriter& out, const ZrDbViewport& viewport, const std::vector<ZrString>& frozenLayers)
{
    constexpr int dataVersion = 16, quickZoom = 1, programCode = 1001;
    const ZrGeVector3d direction = viewport.viewDirection();
    out.text(programCode, "ZORV");
    out.text(dataText, oldViewMark);
    out.text(dataBrace, "{");
    out.integer(dataInteger, dataVersion);
    out.point(dataPoint, viewport.target());
    out.point(dataPoint, ZrGePoint3d(direction.x, direction.y, direction.z));
    for (const double value :
         {viewport.viewTwist() / degree, viewport.viewHeight(), viewport.viewCenterPoint().x,
          viewport.viewCenterPoint().y, viewport.lensLength(), viewport.frontClipDistance(),
          viewport.backClipDistance()})
        out.real(dataReal, value);
    // The braces turn each bool into an int, as a list in a loop needs a single type. At 20000 the
    // circle sides stay below 32767, the most that a group 1070 holds.
    for (const int value :
         {viewMode(viewport), std::min(viewport.circleSides(), 20000), quickZoom, int{viewport.iconEnabled()},
          int{viewport.snapEnabled()}, int{viewport.gridEnabled()}, int{viewport.isometricSnapEnabled()},
          viewport.snapPair()})
        out.integer(dataInteger, value);
    for (const double value : {viewport.snapAngle() / degree, viewport.snapBase().x, viewport.snapBase().y,
                               viewport.snapIncrements().x, viewport.snapIncrements().y,
                               viewport.gridIncrements().x, viewport.gridIncrements().y})
        out.real(dataReal, value);
    out.integer(dataInteger, viewport.hiddenLinesRemoved());
    out.text(dataBrace, "{");
    for (const ZrString& layer : frozenLayers)
        out.text(dataLayer, layer);
    out.text(dataBrace, "}");
    out.text(dataBrace, "}");
}

// Gives the first of the drawing's scales that fits. The sheet itself has none.
ZrDbObjectId scaleShownBy(const ZrDbViewport& viewport)
{
    constexpr double tolerance = 1e-6; // others round
    constexpr int sheetItself = 1;
    if (viewport.number() == sheetItself)
        return {};
    for (const ZrDbObjectId each : zrdbScaleIds(viewport.database()))
        if (const ZrDbObjectPointer<ZrDbScale> scale(each);
            scale && std::fabs(viewport.customScale() / scale->scale() - 1) < tolerance)
            return each;
    return {};
}

// A scale from takeOthersScale goes first. Where no scale of the drawing fits either, the viewport
// is left as it is.
void annotateAsShown(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite);
    if (!viewport || takeOthersScale(*viewport))
        return;
    if (const ZrDbObjectId scale = scaleShownBy(*viewport); !scale.isNull())
        viewport->setAnnotationScale(scale);
}

} // namespace zr
