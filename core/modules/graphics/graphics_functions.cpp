/*
 * Turns calls from modules into work on viewports, their views, the display and the transients.
 * Most functions take a window number, look it up with findvport and give up with false, null or
 * nothing when there is no such viewport. Those that change or save a view make the viewport
 * current for the duration of the call, because the helpers behind them take no viewport. Two
 * pieces of state outlive a call: the stack of views being set, which zrgsGetViewParameters
 * consults, and the table of watched windows in zrgsSetCustomUpdateMethod. Work on transients goes
 * to the current manager, once it is known to show the drawable.
 */
#include "modules/graphics/graphics_functions.h"

#include <algorithm>
#include <map>
#include <string_view>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/display_services.h"
#include "display/preview_images.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"
#include "graphics/window.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "pal/screen.h"
#include "regeneration/extents.h"
#include "regeneration/regeneration_state.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/perspective.h"
#include "viewports/view_history.h"
#include "viewports/view_parameters.h"
#include "viewports/view_scale.h"
#include "viewports/view_thumbnails.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "window/view_change.h"
#include "window/view_extents.h"

// Views

ZrGsView* zrgsGetCurrentZrGsView(int number)
{
    // Null has two meanings here: no viewport has that number, or it has one without a view.
    // zrgsObtainZrGsView differs in the second case, as it asks the viewport to provide one.
    const ZrViewport* const viewport = findvport(number);
    return viewport ? viewport->gsView() : nullptr;
}

ZrGsView* zrgsGetCurrent3dZrGsView(int number)
{
    return VsUtil::is3DViewport(findvport(number)) ? zrgsGetCurrentZrGsView(number) : nullptr;
}

ZrGsView* zrgsObtainZrGsView(int number)
{
    ZrViewport* const viewport = findvport(number);
    return viewport ? viewport->obtainZrGsView() : nullptr;
}

ZrGsModel* zrgsGetGsModel(ZrGiTransientDrawingMode mode, int order, int viewport)
{
    ZrGiTransientManager* const transients = zrgiGetTransientManager();
    return transients && zrgsGetCurrent3dZrGsView(viewport) ? transients->getZrGsModel(mode, order, viewport)
                                                            : nullptr;
}

// Adds to what the caller's vector already holds and skips kernels that are in it, so two
// viewports with the same kernel give one entry. The result is about the whole vector: entries
// from before the call make it true as well.
bool zrgsGetActiveGraphicsKernels(std::vector<ZrGsGraphicsKernel*>& kernels)
{
    for (const ZrViewport* each = firstviswind(); each; each = each->nextVis())
        if (ZrGsGraphicsKernel* const kernel = ZrGsManager::kernelFor(each->visualStyleId());
            kernel && std::ranges::find(kernels, kernel) == kernels.end())
            kernels.push_back(kernel);
    return !kernels.empty();
}

// A stack, as setting one view may lead to setting another before the first is finished. A view
// can be in it twice and counts as being set until both entries are gone.
static std::vector<const ZrGsView*> viewsBeingSet;

bool zredIsZrGsViewBeingSet(const ZrGsView* view)
{
    return std::ranges::find(viewsBeingSet, view) != viewsBeingSet.end();
}

// Copies from the viewport to the view's camera. While zrgsSetViewParameters is applying that same
// camera, a call that comes back here is refused, so the camera can't be overwritten by a viewport
// that is halfway through the change.
bool zrgsGetViewParameters(int number, ZrGsView* view)
{
    const ZrViewport* const viewport = findvport(number);
    if (!viewport || !view || zredIsZrGsViewBeingSet(view))
        return false;
    view->setCamera(ZrViewParameters::extract(*viewport));
    return true;
}

bool zrgsSetViewParameters(int number, const ZrGsView* view)
{
    ZrViewport* const viewport = findvport(number);
    if (!viewport || !view)
        return false;
    // Declared before the other two locals, so it is destroyed after them: the view still counts
    // as being set while the change and the override are wound up. The guard also pops the entry
    // on any way out.
    const ZrScopeGuard isSet([=] { viewsBeingSet.push_back(view); }, [] { viewsBeingSet.pop_back(); });
    const OverrideCurrentVp current(viewport);
    // Is given no viewport and so has to come after the override that makes the right one current.
    ViewChange change;
    view->camera().applyTo(change.view, change.aspectRatio());
    return change.showUnrecorded();
}

bool zrgsSetView2D(int number)
{
    ZrViewport* const viewport = findvport(number);
    if (!viewport)
        return false;
    const OverrideCurrentVp current(viewport);
    return viewport->setVisualStyleId(visualStyleNamed(curDwg, flatVisualStyle)) == Zorv::eOk;
}

// On false the caller's number is left as it was.
bool zrgsGetLensLength(int number, double& millimetres)
{
    const ZrViewport* const viewport = findvport(number);
    if (viewport)
        millimetres = viewport->settings().view.lensLength;
    return viewport;
}

bool zrgsSetLensLength(int number, double millimetres)
{
    ZrViewport* const viewport = findvport(number);
    // Written as a negated comparison so that NaN is refused along with zero and negative lengths.
    if (!viewport || !(millimetres > 0))
        return false;
    const OverrideCurrentVp current(viewport);
    ViewChange change;
    change.view = throughLens(change.view, millimetres);
    return change.showUnrecorded();
}

bool zrgsGetOrthoViewParameters(int viewport, ZrDb::OrthographicView side, ZrGeVector3d& direction,
                                ZrGeVector3d& up)
{
    // The sheet is recognised by its number, 1; any other number counts as model space. No
    // viewport is looked up, so the number needn't belong to an open one.
    constexpr int sheet = 1;
    ZrDbUcsPlane plane;
    plane.setOrthographic(viewport == sheet, side);
    direction = plane.zAxis();
    up = plane.yAxis();
    return true;
}

void zrgsWriteViewToUndoController(int number)
{
    if (ZrViewport* const viewport = findvport(number)) {
        const OverrideCurrentVp current(viewport);
        pushview();
    }
}

// Keeps the shape and the lens of the given view, but looks at the middle of the model from the
// direction (-1, -1, 1). The caller's home is untouched on false.
bool zrgsGetDefaultHomeView(const ZrGsView* view, ZrViewParameters& home)
{
    constexpr double least = 1e-6, ofNothing = 10;
    const ZrViewParameters seen = view ? view->camera() : ZrViewParameters();
    const double distance = seen.eye.distanceTo(seen.target), shape = seen.fieldWidth / seen.fieldHeight;
    // The divisions above may already have given infinity or NaN from a zero height. The negated
    // comparisons refuse NaN too, and nothing computed from it is used.
    if (!view || !(distance > least) || !(seen.fieldHeight > least) || !(shape > least))
        return false;
    const xtstruc model = presentExtents(false);
    const double diagonal = model.isEmpty() ? 0 : model.min.distanceTo(model.max);
    // An empty model, or one that is a single point, has no diagonal to go by; it gets a field of
    // 10 around the origin.
    const double size = diagonal > least ? diagonal : ofNothing;
    const ZrGeVector3d towardsEye = ZrGeVector3d(-1, -1, 1).normal();
    home = {};
    home.target = diagonal > least ? model.min + (model.max - model.min) / 2 : ZrGePoint3d();
    // Fits the diagonal into the shorter side and keeps width / height equal to shape. With size
    // 10, shape 2 gives 20 by 10, and shape 0.5 gives 10 by 20.
    home.fieldWidth = size * std::max(shape, 1.);
    home.fieldHeight = size / std::min(shape, 1.);
    // Distance grows in proportion to the field height, which keeps the angle of view. Seen from
    // 50 with a height of 5, a new height of 10 puts the eye at 100.
    home.eye = home.target + towardsEye * (distance * home.fieldHeight / seen.fieldHeight);
    // The z axis less its part along the line of sight, which leaves a vector at right angles to
    // it: (1, 1, 2) / 3 before it is normalised.
    home.up = (ZrGeVector3d::kZAxis - towardsEye * towardsEye.z).normal();
    return true;
}

bool IsViewportRelevantCommand(const wchar_t* name)
{
    static constexpr std::wstring_view names[] = {
        L"BLOCK",       L"DXFIN",    L"MREDO",     L"MUNDO", L"NEW",   L"OPEN",
        L"PARTIALOPEN", L"REFCLOSE", L"RECOVER",   L"REDO",  L"REGEN", L"REGENALL",
        L"U",           L"UNDO",     L"VIEWPORTS", L"VPMAX", L"VPMIN", L"VPORTS"};
    // A string view can't be made from a null pointer, hence the substitute. The bool from
    // starts_with serves as the offset 0 or 1, so one leading hyphen is dropped: -VPORTS is found
    // as VPORTS. Names have to match whole and in capitals.
    const std::wstring_view global(name ? name : L"");
    return std::ranges::count(names, global.substr(global.starts_with(L'-')));
}

namespace
{
// Holds the viewport's number instead of a pointer, since the caller may keep this object longer
// than the viewport exists. Each test looks it up afresh and so goes by the present scale and
// sheet.
class KeptSheet final : public ZrGs2DViewLimitManager
{
public:
    explicit KeptSheet(const ZrViewport& viewport) : m_number(viewport.windowNumber()) {}

    bool testView(const ZrGePoint3d& centre, double height) const override
    {
        const ZrViewport* const viewport = findvport(m_number); // it may have been closed
        if (!viewport || !(height > 0))
            return false;
        const ZrGePoint3d seen = viewport->cvwtd(centre);
        // The width follows from the viewport's shape: at an aspect ratio of 1.5, a height of 20
        // gives a rectangle of 30 by 20.
        const DisplayRect wanted =
            DisplayRect::around({seen.x, seen.y}, viewport->settings().aspectRatio * height, height);
        const ViewScale& scale = viewport->scale();
        // The view has to lie within the sheet and mustn't be enlarged beyond one unit for a
        // pixel. With 50 units per display unit and 800 pixels, a height of 20 gives 1000 and
        // passes, while 10 gives 500 and fails.
        return scale.sheet.contains(wanted) && height * scale.unitsPerDisplay >= viewport->pixelHeight();
    }

private:
    const int m_number;
};
} // namespace

std::unique_ptr<ZrGs2DViewLimitManager> zrgsCreate2DViewLimitManager(int number)
{
    const ZrViewport* const viewport = findvport(number);
    return viewport ? std::make_unique<KeptSheet>(*viewport) : nullptr;
}

// Without a current viewport, or with either pointer null, neither corner is written.
void zrgsReComputeVS(ZrGePoint3d* min, ZrGePoint3d* max)
{
    if (!GetCurVP() || !min || !max)
        return;
    const DisplayRect& kept = GetCurVP()->scale().sheet;
    *min = {kept.xMin, kept.yMin, 0};
    *max = {kept.xMax, kept.yMax, 0};
}

// Screen and pictures

void zrgsSendNeedsResize()
{
    fitDrawingsToWindows();
}

namespace
{
// Stands before the window that takes the finished pictures.
class FollowedWindow final : public VrelFrameSink
{
public:
    FollowedWindow(VrelFrameSink& window, CustomUpdateMethod method, void* data)
        : m_window(window), m_method(method), m_data(data)
    {
    }
    VrelFrameSink& window() const { return m_window; }

    void present(const std::uint32_t* pixels, int width, int height, int stride, const PixelRect* changed,
                 int count) override
    {
        m_window.present(pixels, width, height, stride, changed, count);
        // The window gets the picture first, so the method is called when the new pixels have been
        // handed on. A count of 0 calls nothing.
        for (const PixelRect* each = changed; each != changed + count; ++each)
            m_method(m_data, each->x1, each->y1, each->x2, each->y2);
    }
    bool showNow() override { return m_window.showNow(); }

private:
    // Not owned: the wrapped window has to outlive this object.
    VrelFrameSink& m_window;
    const CustomUpdateMethod m_method;
    void* const m_data;
};
} // namespace

bool zrgsSetCustomUpdateMethod(CustomUpdateMethod method, void* data)
{
    // Owns the followers, by native window. The display is given a bare pointer to one, so it has
    // to live on after the call.
    static std::map<void*, std::unique_ptr<FollowedWindow>> followed; // also some whose window is gone
    ZrDisplay* const display = ZrDisplay::curDisplay();
    void* const place = display ? display->nativeWindow() : nullptr;
    VrelFrameSink* window = vrelFrameSink(place);
    // Unwraps a follower from an earlier call. Wrapping it again would call both methods, and the
    // new follower would refer to one that is destroyed at the end of this function.
    if (const auto* const before = dynamic_cast<FollowedWindow*>(window))
        window = &before->window();
    if (!window)
        return false;
    std::unique_ptr<FollowedWindow> now(method ? new FollowedWindow(*window, method, data) : nullptr);
    // Has to come before the table is changed: the assignment below destroys the former follower,
    // which is the registered sink until this line replaces it. With a null method the bare window
    // goes back in and the table keeps an empty entry.
    vrelSetFrameSink(place, now ? now.get() : window);
    followed[place] = std::move(now);
    return true;
}

bool zrgsGetDisplayInfo(int& width, int& height, int& dotsPerInchX, int& dotsPerInchY)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return false;
    width = display->width();
    height = display->height();
    dotsPerInchX = Quenlark::Zorvexa::PAL::DeviceCaps::getLogicalPixelsX();
    dotsPerInchY = Quenlark::Zorvexa::PAL::DeviceCaps::getLogicalPixelsY();
    return true;
}

bool zrgsGetViewportInfo(int number, int& left, int& bottom, int& right, int& top)
{
    const ZrViewport* const viewport = findvport(number);
    if (viewport)
        viewport->windowBounds(left, bottom, right, top);
    return viewport;
}

void zrgsRedrawShortTermGraphics(int x1, int y1, int x2, int y2)
{
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->RedrawShortTermGraphics(x1, y1, x2, y2);
}

bool zrgsRemoveAnonymousGraphics(int number)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    ZrViewport* const viewport = findvport(number);
    // Number 0 stands for all viewports, so another number that isn't found must end here;
    // otherwise it would fall through to the branch that clears them all.
    if (!display || (number && !viewport))
        return false;
    if (viewport)
        display->RemoveAnonymousGraphics(*viewport);
    else
        display->RemoveAnonymousGraphics();
    display->UpdateDisplay();
    return true;
}

bool regenInProgress()
{
    return curDwg && regenerationState().isRunning;
}

// Both public functions end here and differ in the mode, which is used alike for opening the
// segment, adding the image and closing it.
static bool displayImage(int number, int x, int y, const ZrGiImageBGRA32& image, DrawingMode mode)
{
    const ZrViewport* const viewport = findvport(number);
    if (!viewport || !viewport->display() || !image.image() || !image.width() || !image.height())
        return false;
    int left, bottom, right, top;
    viewport->windowBounds(left, bottom, right, top);
    ZrDisplay& display = *viewport->display();
    constexpr int visible = 1;
    display.Vrel::OpenSegment(0, mode, 0, visible, SegmentHints::Entity);
    // The position is given within the viewport but drawn within the window: with the viewport's
    // left edge at 200, an x of 10 becomes 210.
    display.AddImage(viewport->index(), left + x, bottom + y, static_cast<int>(image.width()),
                     static_cast<int>(image.height()), image.image(), mode, {});
    display.CloseSegment(mode);
    display.UpdateDisplay();
    return true;
}

bool zrgsDisplayImage(int viewport, int x, int y, const ZrGiImageBGRA32& image)
{
    return displayImage(viewport, x, y, image, kImageMode);
}
bool zrgsDisplayRenderImage(int viewport, int x, int y, const ZrGiImageBGRA32& image)
{
    return displayImage(viewport, x, y, image, kRenderMode);
}

namespace
{
// Owns the picture, so pointers from getScanline hold as long as this object does.
class Shot final : public ZrGsScreenShot
{
public:
    explicit Shot(Imvel::Image picture) : m_picture(std::move(picture)) {}

    bool getSize(int& width, int& height, int& depth) const override
    {
        constexpr int trueColour = 32;
        width = m_picture.width();
        height = m_picture.height();
        depth = trueColour;
        return true;
    }
    const void* getScanline(int x, int y) const override
    {
        const bool isInside = x >= 0 && y >= 0 && x < m_picture.width() && y < m_picture.height();
        // Rows are counted from the other end of the picture: with a height of 100, y 0 takes row
        // 99 and y 99 takes row 0. From the pointer on, width - x pixels remain in the row.
        return isInside ? m_picture.row(m_picture.height() - 1 - y) + x : nullptr;
    }

private:
    const Imvel::Image m_picture;
};
} // namespace

std::unique_ptr<ZrGsScreenShot> zrgsGetScreenShot(int number)
{
    const ZrViewport* const viewport = findvport(number);
    if (!viewport)
        return nullptr;
    Imvel::Image picture =
        pictureOfView(*viewport, viewport->to_pview(), viewport->pixelWidth(), viewport->pixelHeight());
    return picture.isEmpty() ? nullptr : std::make_unique<Shot>(std::move(picture));
}

std::vector<SpaceLine> RecordGeometryData(ZrDbObjectId id, int number)
{
    ZrViewport* const viewport = findvport(number);
    const ZrDbObjectPointer<ZrDbEntity> object(id);
    if (!viewport || !object)
        return {};
    const OverrideCurrentVp current(viewport);
    // Limits generation to this viewport while the strokes are collected. The object stays open,
    // and the viewport current, until linesOfCopies has returned.
    const GenerationListScope alone(std::vector{viewport});
    return linesOfCopies(*viewport, kImageMode, [&](ZrGiContextImp& context) { context.draw(&*object); });
}

// Gives the manager back just when it shows the drawable, so one null check covers both a missing
// manager and an unknown drawable.
static ZrGiTransientManagerImp* whereShown(ZrGiDrawable* drawable)
{
    ZrGiTransientManagerImp* const transients = currentTransients();
    return transients && transients->shows(drawable) ? transients : nullptr;
}

// A parent selects the update of a child; without one the drawable is updated in its own right.
// The result tells whether it was shown, not how the update went.
bool zrgsDrawableModified(ZrGiDrawable* drawable, ZrGiDrawable* parent)
{
    ZrGiTransientManagerImp* const transients = whereShown(drawable);
    if (transients && parent)
        transients->updateChildTransient(drawable, parent);
    else if (transients)
        transients->updateTransient(drawable, {});
    return transients;
}

// Unlike zrgsDrawableModified, passes on the result of the erasing itself.
bool zrgsDrawableErased(ZrGiDrawable* drawable, ZrGiDrawable* parent)
{
    ZrGiTransientManagerImp* const transients = whereShown(drawable);
    return transients && (parent ? transients->eraseChildTransient(drawable, parent)
                                 : transients->eraseTransient(drawable, {}));
}

bool zrgsDrawableCached(const ZrGsGraphicsKernel* kernel, ZrGiDrawable* drawable)
{
    // Starts empty, so the kernel is compared with those of visible viewports and no others.
    std::vector<ZrGsGraphicsKernel*> shown;
    return kernel && zrgsGetActiveGraphicsKernels(shown) && std::ranges::count(shown, kernel) &&
           whereShown(drawable);
}

// While an object draws itself

ZrGsView* zrgsViewViewport(const ZrGiViewportDraw* draw)
{
    return draw ? zrgsGetCurrentZrGsView(draw->viewport().zorvWindowId()) : nullptr;
}

std::vector<ZrGiDrawable*> zrgsGetDrawablePath(ZrGiCommonDraw& draw)
{
    // A context of another kind makes the cast null, which ends in an empty path.
    const auto* const context = dynamic_cast<const ZrGiContextImp*>(draw.context());
    return context ? context->drawables() : std::vector<ZrGiDrawable*>();
}

int zrgiImpPushMarkerOverride(ZrGiSubEntityTraits& traits, bool isActive, long long marker)
{
    traits.pushMarkerOverride(isActive, marker);
    return 0;
}

int zrgiImpPopMarkerOverride(ZrGiSubEntityTraits& traits)
{
    traits.popMarkerOverride();
    return 0;
}

int zrgiImpClearMarkerOverride(ZrGiSubEntityTraits& traits)
{
    traits.clearMarkerOverride();
    return 0;
}

ZrDb::LineWeight zrgiLayerLineWeight(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id);
    return layer ? layer->lineWeight() : ZrDb::LineWeight{};
}
