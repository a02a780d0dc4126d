/*
 * Draws a red pin where the drawing's geographic data place it, sized by the view so that zooming
 * doesn't change it on the screen, and shows the coordinates while the pointer is over it.
 * pinToWorld() serves both the drawing and the hit test, so the two agree. MarkersFollowState
 * reacts to layouts and MarkersFollowVariables to system variables; both end in showAnew(), which
 * switches the element in a viewport. The monitor for the tip is made at the first drawing and
 * belongs to its marker.
 */
#include "window/geographic_marker.h"

#include <array>
#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "coordinates/place_on_earth.h"
#include "database/ZrDbDatabase.h"
#include "gi/ZrGiWorldDraw.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "regeneration/plot_queries.h"
#include "requests/input_records.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "variables/system_variables.h"
#include "viewports/element_extensions.h"
#include "viewports/generation_list.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportUiHost.h"
#include "window/message_names.h"

ZR_RX_QUEUED_CLASS(ZrGeoMarkerDraw, L"ZrGiDrawable", nullptr)

namespace
{
// The pin in units of its own: shares of the viewport.
constexpr double unit = 0.02, pinHeight = 5, coneHeight = 1, coneRadius = 0.5;

double unitIn(const ZrViewport& viewport)
{
    // The shorter side counts: a window of 300 by 200 gives 4, so the pin of 5 units is 20 high, a
    // tenth of that side.
    const DisplayRect& window = viewport.scale().window;
    return unit * std::min(window.xMax - window.xMin, window.yMax - window.yMin);
}

// Where the pin stands, with its height along y. Seen from above it would be a dot, so it lies there.
ZrGeMatrix3d pinToWorld(const ZrViewport& viewport, const ZrGePoint3d& foot)
{
    const ViewProjection& projection = viewport.projection();
    const ZrGeVector3d towardsEye = projection.toWorld(ZrGeVector3d::kZAxis).normal();
    // Beyond 0.9 the view is within about 26 degrees of the vertical, from above or below. The
    // test also keeps up and towardsEye from being parallel, when their cross product would be
    // zero.
    const bool isFromAbove = std::abs(towardsEye.z) > 0.9;
    const ZrGeVector3d up =
        isFromAbove ? projection.toWorld(ZrGeVector3d::kYAxis).normal() : ZrGeVector3d::kZAxis;
    const ZrGeVector3d side = up.crossProduct(towardsEye).normal();
    const double size = unitIn(viewport);
    ZrGeMatrix3d matrix;
    // The third axis completes a right-handed system; all three have the same length, so shapes
    // keep their proportions.
    return matrix.setCoordSystem(foot, side * size, up * size, side.crossProduct(up) * size);
}
} // namespace

static GeoMarkerTooltipCallback* ownTooltip()
{
    // Kept for each document. Without a document there is none: reading gives null, and setting
    // does nothing.
    struct OwnTooltip {
        GeoMarkerTooltipCallback callback = nullptr;
    };
    return GetDocGlobals() ? &GetDocGlobals()->part<OwnTooltip>().callback : nullptr;
}

GeoMarkerTooltipCallback zredGetGeoMarkerTooltipCallback()
{
    return ownTooltip() ? *ownTooltip() : nullptr;
}

void zredSetGeoMarkerTooltipCallback(GeoMarkerTooltipCallback callback)
{
    if (GeoMarkerTooltipCallback* const own = ownTooltip())
        *own = callback;
}

// Says where the pin stands while the pointer is over it.
class ZrGeoMarkerIPMonitor : public ZrEdInputPointMonitor
{
public:
    explicit ZrGeoMarkerIPMonitor(const ZrGeoMarkerDraw& marker, ZrEdImpInputPointManager& input)
        : m_marker(marker), m_input(input)
    {
        // Registered for its whole life; the destructor takes it out again, so the input manager
        // must live longer.
        m_input.addPointMonitor(this);
    }
    ~ZrGeoMarkerIPMonitor() override { m_input.removePointMonitor(this); }

private:
    Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input,
                                        ZrEdInputPointMonitorResult& result) override
    {
        const ZrViewport* const viewport = m_marker.viewport();
        const auto geo = geoDataOf(curDwg);
        if (viewport != GetCurVP() || !m_marker.enabled() || !geo)
            return Zorv::eOk;
        // In the pin's own units the test is a plain box, 1 wide and 5 high. At a size of 4, a
        // pointer 8 above the foot has y = 2 and is inside.
        const ZrGePoint3d pointer = pinToWorld(*viewport, geo->designPoint()).inverse() * input.rawPoint();
        if (std::abs(pointer.x) > coneRadius || pointer.y < 0 || pointer.y > pinHeight)
            return Zorv::eOk;
        // A callback replaces the tip altogether; the text below isn't built then.
        if (const GeoMarkerTooltipCallback shows = zredGetGeoMarkerTooltipCallback()) {
            shows(nullptr);
            return Zorv::eOk;
        }
        ZrString longitude, latitude, altitude;
        if (zredGetFormatedGeoDataLonLatAlt(nullptr, longitude, latitude, altitude) == Zorv::eOk)
            result.setAdditionalTooltipString(ZrString::format(rcCoreMsg(Message::GeoTip), latitude.c_str(),
                                                               longitude.c_str(), altitude.c_str()));
        return Zorv::eOk;
    }

    const ZrGeoMarkerDraw& m_marker;
    ZrEdImpInputPointManager& m_input;
};

ZrGeoMarkerDraw::ZrGeoMarkerDraw(ZrViewport* viewport) : GsTransient(ViewportElement::GeographicMarker)
{
    setViewport(viewport);
}

// Defaulted here, below the monitor's class, since deleting what m_tip holds needs the complete
// type.
ZrGeoMarkerDraw::~ZrGeoMarkerDraw() = default;

bool ZrGeoMarkerDraw::syncToViewport(ZrViewport* viewport)
{
    setViewport(viewport);
    return true;
}

bool ZrGeoMarkerDraw::isGeoMarkerEnabled(const ZrViewport* viewport)
{
    ZrDbObjectId geo;
    // On a sheet, window 1 gets no marker. The drawing must also have geographic data; their id is
    // asked for only to learn that.
    return viewport && curDwg && curDwg->geoMarkerVisibility() &&
           (isTileModeOn() || viewport->windowNumber() != 1) && zrdbGetGeoDataObjId(curDwg, geo) == Zorv::eOk;
}

void ZrGeoMarkerDraw::subViewportDraw(ZrGiViewportDraw* draw)
{
    const auto geo = geoDataOf(curDwg);
    if (!enabled() || !geo || inPlot() || inPlotPreview())
        return;
    if (ZrEdImpInputPointManager* const input = currentInputPointManager(); input && !m_tip)
        m_tip =
            std::make_unique<ZrGeoMarkerIPMonitor>(*this, *input); // only now: each movement costs it time
    ZrGiViewportGeometry& geometry = draw->geometry();
    // From here to the pop, coordinates are units of the pin with its foot at the origin.
    geometry.pushModelTransform(pinToWorld(*viewport(), geo->designPoint()));
    draw->subEntityTraits().setTrueColor(ZrCmEntityColor(255, 0, 0));
    constexpr std::array<ZrGePoint3d, 2> pin{{{0, 0, 0}, {0, pinHeight, 0}}};
    geometry.polyline(pin.size(), pin.data());
    constexpr std::array<ZrGePoint3d, 3> cone{
        {{0, 0, 0}, {coneRadius, coneHeight, 0}, {-coneRadius, coneHeight, 0}}};
    geometry.polygon(cone.size(), cone.data());
    geometry.circle({0, pinHeight, 0}, coneRadius, ZrGeVector3d::kZAxis);
    geometry.popModelTransform();
}

// What the markers follow

namespace
{
void showAnew(ZrViewport* viewport, bool isOn)
{
    // Viewports without the element are passed over. Switching on still depends on enabled(),
    // while switching off does not.
    if (IZrVpUiElement* const marker =
            ZrViewportUiHost(viewport).getElement(ViewportElement::GeographicMarker))
        ZrViewportUiHost(viewport).enableElement(marker, isOn && marker->enabled(), true);
}

class MarkersFollowState : public ZrVportUiStateChangeExtension
{
public:
    void onLayoutWillSwitch(ZrGiDrawable*, const wchar_t*, const wchar_t*) override
    {
        // Off while the old layout is still there; the current viewport may be another one
        // afterwards.
        showAnew(GetCurVP(), false);
    }
    void onLayoutSwitched(ZrGiDrawable*, const wchar_t*) override { showAnew(GetCurVP(), true); }
    void onZrViewportSplitted(ZrGiDrawable*, ZrViewport*, ZrViewport*) override {}
};

ElementFactory<ZrGeoMarkerDraw> factory;

// The header has the place, too. It is in front when somebody changes it.
void takeFromHeader()
{
    const auto geo = geoDataOf(curDwg, ZrDb::kForWrite);
    if (!geo)
        return;
    const double north = curDwg->northdirection();
    // The height stays, as only longitude and latitude are taken over.
    geo->setReferencePoint({curDwg->longitude(), curDwg->latitude(), geo->referencePoint().z});
    // North is an angle clockwise from the y axis: 0 gives (0, 1), a quarter turn (1, 0).
    geo->setNorthDirection({std::sin(north), std::cos(north)});
}

class MarkersFollowVariables : public ZrEditorReactor
{
public:
    void sysVarChanged(const wchar_t* name, bool isChanged) override
    {
        const std::wstring_view variable(name);
        const bool isPlace =
            variable == L"LATITUDE" || variable == L"LONGITUDE" || variable == L"NORTHDIRECTION";
        // A change of the visibility alone shows the markers anew but leaves the geographic data
        // as they are.
        if (!isChanged || !(isPlace || variable == L"GEOMARKERVISIBILITY"))
            return;
        if (isPlace)
            takeFromHeader();
        zredUpdateGeoMarker(false);
    }
};

MarkersFollowVariables follower;
} // namespace

void zredUpdateGeoMarker(bool hide)
{
    // The reactors are told when markers are hidden, too.
    for (ZrViewport* const each : allViewports()) {
        showAnew(each, !hide);
        ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportGeoDataUpdated, each);
    }
}

void startGeographicMarkers()
{
    using Event = ZrVpUiHostEvent;
    static auto* const extension = new MarkersFollowState; // classes end late
    ZrGeoMarkerDraw::desc()->addX(ZrVportUiStateChangeExtension::desc(), extension);
    ZrVportUiElementsMgr::GetInstance().RegisterClassFactory(
        ViewportElement::GeographicMarker, &factory,
        Event::DocumentBecameCurrent | Event::ViewInitialized | Event::ViewportSplit | Event::LayoutSwitched,
        Event::DocumentToBeDestroyed | Event::ViewportBeginsToClose);
    hearEditor(&follower);
}

void stopGeographicMarkers()
{
    // The reverse of the start: variables go first, so that no change of theirs switches markers
    // whose factory is already gone.
    hearEditorNoMore(&follower);
    ZrVportUiElementsMgr::GetInstance().UnRegisterClassFactory(ViewportElement::GeographicMarker);
    ZrGeoMarkerDraw::desc()->delX(ZrVportUiStateChangeExtension::desc());
}
