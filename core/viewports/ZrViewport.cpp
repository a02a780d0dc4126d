/*
 * Holds the view of one window and converts places between world, display, logical sheet and
 * pixels. The projection leads from world to display, the sheet's origin and scale from display to
 * logical units, and the window's edges with the view's height from display to pixels. Projection
 * and sheet are derived from the settings, so they must be brought up to date after each change:
 * first EstablishViewTransform, then RecalculateScaling. SetupView and SetWindowBounds do both in
 * that order.
 */
#include "viewports/ZrViewport.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "display/ZrDisplay.h"
#include "graphics/window.h"
#include "runtime/ZrPoint.h"
#include "variables/system_variables.h"
#include "viewports/ViewProjection.h"

namespace
{
// The sheet of a new scale is so much larger than the window, in either direction.
constexpr double kSheetOverWindow = 64;
// Logical units along each side of the sheet. Numbers from 0 to 2^30 fit into a 32-bit int with
// room to spare beyond the border.
constexpr double kSheetSize = 1 << 30;
// A finer view than this many units to the pixel would show the steps of the sheet.
constexpr double kLeastUnitsPerPixel = 1;
} // namespace

struct ZrViewport::State {
    ViewportSettings settings;
    ViewProjection projection;
    int index = -1;
    short number = 1;
    ZrDisplay* display = nullptr;
    int left = 0, bottom = 0, right = 0, top = 0;
    ZrGePoint2d sheetOrigin;    // display coordinates of logical (0, 0)
    double unitsPerDisplay = 0; // 0: the sheet has no scale yet
    ZrDbObjectId record;
    ZrViewport* next = nullptr;

    // The window's corner in display coordinates: a view centred on (0, 0) with height 9 and
    // aspect ratio 2 begins at (-9, -4.5).
    ZrGePoint2d lowerLeft() const
    {
        const pview& view = settings.view;
        return {view.centre.x - settings.aspectRatio * view.height / 2, view.centre.y - view.height / 2};
    }
};

ZrViewport::ZrViewport() : m(std::make_unique<State>())
{
    InitializeViewport(true);
}

ZrViewport::ZrViewport(const ZrViewport& other) : ZrViewport()
{
    *this = other;
}

// The record stays behind too. The display isn't told of the new view here; RecalculateScaling
// does that.
ZrViewport& ZrViewport::operator=(const ZrViewport& other)
{
    m->settings = other.m->settings;
    m->projection = other.m->projection;
    std::tie(m->left, m->bottom, m->right, m->top) =
        std::tie(other.m->left, other.m->bottom, other.m->right, other.m->top);
    m->sheetOrigin = other.m->sheetOrigin;
    m->unitsPerDisplay = other.m->unitsPerDisplay;
    return *this;
}

ZrViewport::~ZrViewport() = default;

ViewportSettings& ZrViewport::settings()
{
    return m->settings;
}

const ViewportSettings& ZrViewport::settings() const
{
    return m->settings;
}

void ZrViewport::InitializeViewport(bool lightweight)
{
    constexpr double usualHeight = 9;
    m->settings = {};
    m->settings.view.height = usualHeight;
    m->number = 1;
    // Without a scale, the next RecalculateScaling has to lay a new sheet around the view.
    m->unitsPerDisplay = 0;
    EstablishViewTransform();
    const ZrDisplay* const display = lightweight ? nullptr : ZrDisplay::curDisplay();
    if (display)
        SetWindowBounds(0, 0, display->width() - 1, display->height() - 1);
}

int ZrViewport::index() const
{
    return m->index;
}

short ZrViewport::windowNumber() const
{
    return m->number;
}

void ZrViewport::setIndex(int index)
{
    m->index = index;
}

void ZrViewport::setWindowNumber(short number)
{
    m->number = number;
}

ZrDisplay* ZrViewport::display() const
{
    return m->display;
}

void ZrViewport::setDisplay(ZrDisplay* display)
{
    m->display = display;
}

ZrViewport::Context ZrViewport::context() const
{
    return isPaperspace() ? PaperSpace : ModelSpace;
}

bool ZrViewport::isPaperspace() const
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    // On a layout only the one viewport that the document's globals name is the sheet; with
    // TILEMODE on, none is.
    return activeHeader() && getSysVarInt(L"TILEMODE", 1) == 0 && globals &&
           globals->GetViewportWindowDataPtr() == this;
}

bool ZrViewport::isPlanView() const
{
    return m->projection.isPlan();
}

ZrGsView* ZrViewport::gsView() const
{
    return nullptr;
}

void ZrViewport::SetWindowBounds(int left, int bottom, int right, int top)
{
    // Must be taken before the edges change, since pixelHeight reads them.
    const int oldHeight = pixelHeight();
    const bool hadSize = m->right > m->left;
    std::tie(m->left, m->bottom, m->right, m->top) = std::make_tuple(left, bottom, right, top);
    // Keeps the units per pixel: a view 9 high in 300 pixels becomes 18 high in 600, which is 0.03
    // per pixel both times. A window that had no width yet has no scale to keep, so its height
    // stays as set.
    if (hadSize)
        m->settings.view.height *= static_cast<double>(pixelHeight()) / oldHeight;
    // The projection and the sheet both use the aspect ratio, so it comes before them.
    m->settings.aspectRatio = static_cast<double>(pixelWidth()) / pixelHeight();
    EstablishViewTransform();
    RecalculateScaling();
}

void ZrViewport::windowBounds(int& left, int& bottom, int& right, int& top) const
{
    std::tie(left, bottom, right, top) = std::tie(m->left, m->bottom, m->right, m->top);
}

int ZrViewport::pixelWidth() const
{
    // Corners are inclusive, so 0 to 299 makes 300 pixels. At least 1 is given, which keeps the
    // divisions by the size away from zero.
    return std::max(m->right - m->left + 1, 1);
}

int ZrViewport::pixelHeight() const
{
    return std::max(m->top - m->bottom + 1, 1);
}

void ZrViewport::EstablishViewTransform()
{
    m->projection = ViewProjection(m->settings.view, m->settings.aspectRatio);
}

// Keeps the sheet while the window lies on it and its steps can't be seen.
bool ZrViewport::RecalculateScaling()
{
    const pview& view = m->settings.view;
    const double width = view.height * m->settings.aspectRatio;
    const ZrGePoint2d corner = m->lowerLeft();
    // The side of the sheet in display units; 0 before there is a scale, which makes the test
    // below fail.
    const double sheet = m->unitsPerDisplay > 0 ? kSheetSize / m->unitsPerDisplay : 0;
    const bool fits = sheet > 0 && corner.x >= m->sheetOrigin.x && corner.y >= m->sheetOrigin.y &&
                      corner.x + width <= m->sheetOrigin.x + sheet &&
                      corner.y + view.height <= m->sheetOrigin.y + sheet &&
                      displayUnitsPerPixel() * m->unitsPerDisplay >= kLeastUnitsPerPixel;
    // The new sheet is centred on the view and 64 times its longer side. A view 20 wide and 10
    // high gets a sheet of 1280, thus 838860.8 logical units per display unit. In a window 500
    // pixels high that is about 16777 units to the pixel, so one can zoom in about that many times
    // before the steps would show.
    if (!fits) {
        const double size = kSheetOverWindow * std::max(width, view.height);
        m->sheetOrigin = {view.centre.x - size / 2, view.centre.y - size / 2};
        m->unitsPerDisplay = kSheetSize / size;
    }
    m->settings.virtualScreenMin = m->sheetOrigin;
    m->settings.virtualScreenMax = m->sheetOrigin + ZrGeVector2d(1, 1) * (kSheetSize / m->unitsPerDisplay);
    if (m->display)
        m->display->winUpdate(*this);
    // False means that the logical units have a new origin and scale, so graphics kept in the old
    // ones no longer lie in the right place.
    return fits;
}

bool ZrViewport::SetupView(const pview& view)
{
    // This is a reference to the stored view, so everything that compares with the old one has to
    // be worked out before the assignment below. Perspective before or after counts as turned,
    // because then even a mere pan changes the picture.
    const pview& old = m->settings.view;
    const bool isTurned = !(view.direction - old.direction).isZeroLength() || view.twist != old.twist ||
                          !(view.target - old.target).isZeroLength() ||
                          (view.mode | old.mode) & ViewMode::Perspective;
    // UcsFollow belongs to the viewport: it keeps its own bit, whatever the new view brings.
    const short follow = old.mode & ViewMode::UcsFollow;
    m->settings.view = view;
    m->settings.view.mode = static_cast<short>((view.mode & ~ViewMode::UcsFollow) | follow);
    EstablishViewTransform();
    // RecalculateScaling stands first because it has to run for a turned view as well; the other
    // way round, && would skip it.
    return RecalculateScaling() && !isTurned;
}

pview ZrViewport::to_pview() const
{
    return m->settings.view;
}

const ViewProjection& ZrViewport::projection() const
{
    return m->projection;
}

ZrGePoint3d ZrViewport::cvwtd(const ZrGePoint3d& world, bool perspective) const
{
    return m->projection.toDisplay(world, perspective);
}

ZrGePoint3d ZrViewport::cvdtw(const ZrGePoint3d& display) const
{
    return m->projection.toWorld(display);
}

ZrGePoint3d ZrViewport::cvltd(const ZrGePoint3d& local) const
{
    ZrGePoint3d world;
    cvltw(local.data(), world.data());
    return cvwtd(world);
}

// Cuts the line of sight with the plane. Seen from its edge there is no such point: the one before the
// target counts.
ZrGePoint3d ZrViewport::cvuvtl(const ZrGePoint2d& display) const
{
    constexpr double edgeOn = 1e-10;
    // Takes a place at the given depth back through the perspective into the world, and from there
    // into the user's system.
    const auto local = [&](double depth) {
        const ZrGePoint3d world = cvdtw(m->projection.unprojected({display.x, display.y, depth}));
        ZrGePoint3d point;
        cvwtl(world.data(), point.data());
        return point;
    };
    // Two depths give the line of sight: 0, at the target, and one behind it. With perspective the
    // step is as long as the camera's distance, so it suits the size of the view.
    const double farther = m->projection.isPerspective() ? -m->projection.cameraDistance() : -1;
    const ZrGePoint3d near = local(0);
    const ZrGeVector3d sight = local(farther) - near;
    const double elevation = getSysVarReal(L"ELEVATION", 0);
    // Measured against the length of the sight line, so the limit is one of angle and doesn't
    // depend on the drawing's units.
    if (std::abs(sight.z) <= edgeOn * sight.length())
        return near;
    // With near.z 5, sight.z -2 and elevation 1 the factor is 2, which leads from 5 down to 1. The
    // z is then set outright to shed rounding errors.
    ZrGePoint3d point = near + sight * ((elevation - near.z) / sight.z);
    point.z = elevation;
    return point;
}

ZrPoint<int> ZrViewport::cvdtsc(const ZrGePoint2d& display) const
{
    const ZrGeVector2d place = (display - m->sheetOrigin) * m->unitsPerDisplay;
    const auto unit = [](double value) {
        // Converting a double that int can't hold is undefined, so the value is limited first. The
        // limits are those of int, wider than the sheet, so places somewhat outside it keep their
        // own numbers.
        return static_cast<int>(std::clamp(value, -2147483648.0, 2147483647.0));
    };
    return {unit(place.x), unit(place.y)};
}

ZrGePoint2d ZrViewport::cvsctd(const ZrPoint<int>& logical) const
{
    // The half leads to the middle of the unit, from where cvdtsc comes back to the same number
    // instead of falling on the border to its neighbour.
    return m->sheetOrigin + ZrGeVector2d(logical.x + 0.5, logical.y + 0.5) / m->unitsPerDisplay;
}

ZrGePoint2d ZrViewport::pixelToDisplay(const ZrPoint<int>& pixel) const
{
    const ZrGeVector2d place(pixel.x - m->left + 0.5, pixel.y - m->bottom + 0.5);
    return m->lowerLeft() + place * displayUnitsPerPixel();
}

ZrPoint<int> ZrViewport::displayToPixel(const ZrGePoint2d& display) const
{
    const ZrGeVector2d place = (display - m->lowerLeft()) / displayUnitsPerPixel();
    // floor rather than a plain cast: a place 0.3 pixels left of the window gives -1, where a cast
    // would give 0 and put it into the first column.
    return {m->left + static_cast<int>(std::floor(place.x)),
            m->bottom + static_cast<int>(std::floor(place.y))};
}

PixelRect ZrViewport::logicalView() const
{
    const ZrGePoint2d corner = m->lowerLeft();
    const double height = m->settings.view.height;
    const ZrPoint<int> from = cvdtsc(corner);
    const ZrPoint<int> to = cvdtsc(corner + ZrGeVector2d(height * m->settings.aspectRatio, height));
    return {from.x, from.y, to.x, to.y};
}

double ZrViewport::displayUnitsPerPixel() const
{
    // One number serves both directions, since the aspect ratio is taken from the window's pixels.
    return m->settings.view.height / pixelHeight();
}

ZrDbObjectId ZrViewport::vpRecId() const
{
    return m->record;
}

ZrDbObjectId ZrViewport::setVpRecId(ZrDbObjectId id)
{
    // Hands back the former record.
    return std::exchange(m->record, id);
}

ZrViewport* ZrViewport::next() const
{
    return m->next;
}

void ZrViewport::setNext(ZrViewport* next)
{
    m->next = next;
}
