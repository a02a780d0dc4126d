/*
 * Answers what applications ask during a plot and passes the plotter's notices on to them. Most
 * answers about the drawing, the output and the viewport are looked up at the time of the call, so
 * they follow the plot as it moves on; names, layout, sheet and object are what the plotter set
 * last. He calls setLayout(), then setSheet() for each sheet, and brackets each object with
 * beginEntity() and endEntity(). Notices about parts of an object pass only between those two.
 */
#include "drawcontext/ZrApPlotReactorInfoImp.h"

#include <algorithm>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "regeneration/PlotState.h"
#include "runtime/file_names.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrApPlotReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrApPlotLayoutReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrApPlotEntityReactor, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrApPlotEntityReactor2, L"ZrApPlotEntityReactor", nullptr)

std::unique_ptr<ZrApPlotReactorInfoImp> createPlotReactorInfo()
{
    return std::make_unique<ZrApPlotReactorInfoImp>();
}

// The whole plot

ZrDbDatabase* ZrApPlotReactorInfo::database() const
{
    return curDwg;
}

ZrApDocument* ZrApPlotReactorInfo::document() const
{
    return ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
}

// Null, and a reactor that the list doesn't take, hear nothing. The others are already in the list
// when onAdded() runs.
template <class Reactor> static void join(ListenerList<Reactor*>& list, Reactor* reactor)
{
    if (reactor && list.add(reactor))
        reactor->onAdded();
}

// Only a listed reactor is touched, so onRemoved() answers an earlier onAdded(). It is still in
// the list while it hears this.
template <class Reactor> static void leave(ListenerList<Reactor*>& list, Reactor* reactor)
{
    if (!list.contains(reactor))
        return;
    reactor->onRemoved();
    list.remove(reactor);
}

void ZrApPlotReactorInfo::addReactor(ZrApPlotLayoutReactor* reactor)
{
    join(m_layoutReactors, reactor);
}
void ZrApPlotReactorInfo::removeReactor(ZrApPlotLayoutReactor* reactor)
{
    leave(m_layoutReactors, reactor);
}
void ZrApPlotLayoutReactorInfo::addReactor(ZrApPlotEntityReactor* reactor)
{
    join(m_entityReactors, reactor);
}
void ZrApPlotLayoutReactorInfo::removeReactor(ZrApPlotEntityReactor* reactor)
{
    leave(m_entityReactors, reactor);
}

// The plot's state belongs to the document, so without one there is nothing to draw into and the
// answer is null.
Vrel* ZrApPlotSheetReactorInfo::vrel() const
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<PlotState>().vrel() : nullptr;
}
HardVrel* ZrApPlotSheetReactorInfo::hardVrel() const
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<PlotState>().hardVrel() : nullptr;
}

// The current viewport

ZrDbObjectId ZrApPlotViewportReactorInfo::viewportID() const
{
    // There has to be a current viewport, here and in the conversions below.
    return GetCurVP()->vportEntityId();
}
bool ZrApPlotViewportReactorInfo::isBorderVisible() const
{
    return GetCurVP()->settings().showsBorder;
}
unsigned ZrApPlotViewportReactorInfo::borderColorRGB() const
{
    return GetCurVP()->settings().borderColour;
}
bool ZrApPlotViewportReactorInfo::isMainViewport() const
{
    // In a model layout this holds whichever viewport is current. Otherwise tile mode must be off
    // and the current viewport must be swinddata itself.
    return isModelLayout() || (curDwg && !isTileModeOn() && GetCurVP() == swinddata);
}

void ZrApPlotViewportReactorInfo::convertWorldToDisplayCoords(const ZrGePoint3d& world,
                                                              ZrGePoint3d& display) const
{
    display = GetCurVP()->cvwtd(world);
}
void ZrApPlotViewportReactorInfo::convertWorldToDisplayCoords(const ZrGeVector3d& world,
                                                              ZrGeVector3d& display) const
{
    display = GetCurVP()->cvwtdv(world);
}
void ZrApPlotViewportReactorInfo::convertDisplayToWorldCoords(const ZrGePoint3d& display,
                                                              ZrGePoint3d& world) const
{
    world = GetCurVP()->cvdtw(display);
}
void ZrApPlotViewportReactorInfo::convertDisplayToWorldCoords(const ZrGeVector3d& display,
                                                              ZrGeVector3d& world) const
{
    world = GetCurVP()->cvdtwv(display);
}
void ZrApPlotViewportReactorInfo::convertDisplayToDeviceCoords(const ZrGePoint3d& display, int& x,
                                                               int& y) const
{
    const ZrPoint<int> device = GetCurVP()->cvdtsc({display.x, display.y});
    x = device.x;
    y = device.y;
}
void ZrApPlotViewportReactorInfo::convertDisplayToDeviceCoords(const ZrGeVector3d& display, int& x,
                                                               int& y) const
{
    // A vector is only scaled, never shifted as a point is. The cast cuts towards zero: 2.7 units
    // become 2, and -2.7 become -2.
    const double units = GetCurVP()->scale().unitsPerDisplay;
    x = static_cast<int>(display.x * units);
    y = static_cast<int>(display.y * units);
}
void ZrApPlotViewportReactorInfo::convertDeviceToDisplayCoords(int x, int y, ZrGePoint3d& display) const
{
    const ZrGePoint2d place = GetCurVP()->cvsctd({x, y});
    display = {place.x, place.y, 0};
}
void ZrApPlotViewportReactorInfo::convertDeviceToDisplayCoords(int x, int y, ZrGeVector3d& display) const
{
    // The difference of two converted points drops the shift between the two origins, which a
    // vector mustn't have. Its z is 0, as both points have 0.
    ZrGePoint3d from, to;
    convertDeviceToDisplayCoords(0, 0, from);
    convertDeviceToDisplayCoords(x, y, to);
    display = to - from;
}

// Place is a point or a vector, and picks the matching overloads. The calls are virtual, so a
// derived class that replaces one step changes the whole way. Device coordinates have no depth,
// hence z is handed out from the display.
template <class Place>
static void worldToDevice(const ZrApPlotViewportReactorInfo& info, const Place& world, int& x, int& y,
                          double& z)
{
    Place display;
    info.convertWorldToDisplayCoords(world, display);
    info.convertDisplayToDeviceCoords(display, x, y);
    z = display.z;
}

template <class Place>
static void deviceToWorld(const ZrApPlotViewportReactorInfo& info, int x, int y, double z, Place& world)
{
    Place display;
    info.convertDeviceToDisplayCoords(x, y, display);
    // Only after the conversion, which sets z to 0 and would overwrite it.
    display.z = z;
    info.convertDisplayToWorldCoords(display, world);
}

void ZrApPlotViewportReactorInfo::convertWorldToDeviceCoords(const ZrGePoint3d& world, int& x, int& y,
                                                             double& z) const
{
    worldToDevice(*this, world, x, y, z);
}
void ZrApPlotViewportReactorInfo::convertWorldToDeviceCoords(const ZrGeVector3d& world, int& x, int& y,
                                                             double& z) const
{
    worldToDevice(*this, world, x, y, z);
}
void ZrApPlotViewportReactorInfo::convertDeviceToWorldCoords(int x, int y, double z, ZrGePoint3d& world) const
{
    deviceToWorld(*this, x, y, z, world);
}
void ZrApPlotViewportReactorInfo::convertDeviceToWorldCoords(int x, int y, double z,
                                                             ZrGeVector3d& world) const
{
    deviceToWorld(*this, x, y, z, world);
}

// Whoever plots

ZrApPlotReactorInfoImp::ZrApPlotReactorInfoImp()
{
    // Without a viewport m_display keeps its initial value.
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    const ViewportSettings& settings = viewport->settings();
    // This is read once, here, so the object has to be made while the user's viewport is still
    // current. The width follows from the height: 10 high with a ratio of 1.5 is 15 wide.
    m_display = DisplayRect::around(settings.view.centre, settings.view.height * viewport->owdsar(),
                                    settings.view.height);
}

void ZrApPlotReactorInfoImp::forEach(const std::function<void(ZrApPlotReactor*)>& visit)
{
    // This is the living list, while the loop runs over a copy. A visit may remove other reactors,
    // so each is looked up again before it is called; otherwise a pointer to one that is gone
    // could be used. Those that join meanwhile aren't visited.
    const std::vector<ZrApPlotReactor*>& present = ZrApDocImpManager::zrDocMgrObj()->plotReactors();
    for (ZrApPlotReactor* const each : std::vector(present))
        if (std::ranges::find(present, each) != present.end())
            visit(each);
}

void ZrApPlotReactorInfoImp::setNames(const ZrString& drawing, const ZrString& file)
{
    m_drawing = drawing;
    m_file = zr::withoutFolder(file);
    // The folder is whatever stands before the name: "/a/b.pdf" has 8 characters and "b.pdf" has
    // 5, so the first 3, "/a/", remain.
    m_folder = file.substr(0, file.length() - m_file.length());
}

void ZrApPlotReactorInfoImp::setLayout(const PlottedLayout& layout)
{
    // Call this before the watchers hear of the layout: the immediate mode they set then lasts
    // until the next layout, and is lost if this runs afterwards. The count restarts so that the
    // first setSheet() makes it 1.
    m_layout = layout;
    m_sheetNumber = 0;
    m_isImmediate = false;
}

void ZrApPlotReactorInfoImp::setSheet(const PlottedSheet& sheet)
{
    m_sheet = sheet;
    ++m_sheetNumber;
}

bool ZrApPlotReactorInfoImp::beginEntity(const ZrDbEntity& entity, ZrDbObjectId layer)
{
    // Closes an object that is still open, so that each onEntityBegin() has its end before the
    // next.
    endEntity();
    m_entity = &entity;
    m_layer = layer;
    m_skips = false;
    // Set before the watchers are told: if one of them throws, endEntity() still tells the end.
    m_hasTold = true;
    tell(&ZrApPlotEntityReactor::onEntityBegin);
    // Skipping counts for this object alone, as m_skips is cleared above. Cancelling isn't cleared
    // here, so later objects are refused too.
    return !m_skips && !m_isCancelled;
}

void ZrApPlotReactorInfoImp::endEntity()
{
    // The flag falls before anybody is told, so a second call, even from within a notice, does
    // nothing.
    if (!std::exchange(m_hasTold, false))
        return;
    tellEnd(&ZrApPlotEntityReactor::onEntityEnd);
    // Watchers can still ask for the object during onEntityEnd(). As tellEnd() swallows what they
    // throw, this line is reached in any case.
    m_entity = nullptr;
}

void ZrApPlotReactorInfoImp::beginSubEntity(ZrGiDrawable* drawable, long long marker)
{
    if (!m_hasTold)
        return;
    // The path holds only the drawable itself, not the blocks around it.
    const ZrArray<ZrGiDrawable*> path{drawable};
    m_entityReactors.notify(
        [&](ZrApPlotEntityReactor* each) { each->onSubEntityBegin(this, path, marker, nullptr); });
}

void ZrApPlotReactorInfoImp::beginSubEntity(int layer)
{
    if (m_hasTold)
        m_entityReactors.notify([&](ZrApPlotEntityReactor* each) {
            // Only the second kind of reactor knows of layers; the others are passed over.
            if (auto* const second = dynamic_cast<ZrApPlotEntityReactor2*>(each))
                second->onSubEntityBegin(this, layer);
        });
}
