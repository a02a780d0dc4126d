/*
 * Keeps the outline that the user draws to select objects, and shows it while he draws. Corners
 * come in as local points, are stored in world coordinates, and are projected to the screen for
 * the picture and for the tests on length and crossing. Pointer moves arrive through the point
 * monitor, which lets a lasso follow them and redraws. While a service lives it is the current
 * fence of its document, and its destructor puts back the one before it.
 */
#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "geometry/area.h"
#include "input/private/ZrFenceService.h"
#include "runtime/ZrPoint.h"
#include "snapping/grid_and_ortho.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
ZrGePoint2d seen(const ZrGePoint3d& world)
{
    const ZrViewport* const viewport = GetCurVP();
    const ZrGePoint3d place = viewport ? viewport->cvwtd(world) : world;
    return {place.x, place.y};
}
} // namespace

OverlayPicture::Area selectionArea(std::vector<ZrGePoint2d> corners, PickedWindow::Shape shape)
{
    constexpr int foreground = 7, ofHundred = 255;
    const bool crosses = shape != PickedWindow::Inside;
    OverlayPicture::Area area;
    area.corners = std::move(corners);
    area.colour =
        ComplexColor::index(crosses ? getSysVarInt(L"CROSSINGAREACOLOR") : getSysVarInt(L"WINDOWAREACOLOR"));
    area.outline = ComplexColor::index(foreground);
    area.isDashed = crosses;
    area.isClosed = shape != PickedWindow::Fence;
    if (area.isClosed && getSysVarInt(L"SELECTIONAREA"))
        area.fill = getSysVarInt(L"SELECTIONAREAOPACITY") * ofHundred / 100;
    return area;
}

ZrFenceService::ZrFenceService(const PickedShape& wanted)
    : m_shape(wanted.shape), m_tell(wanted.whileDrawn), m_input(documentInput()), m_outer(m_input->fence),
      m_manager(currentInputPointManager())
{
    // Needs a document input and a point manager. Nested services must end in reverse order, as
    // each puts back the one it found.
    m_input->fence = this;
    m_document.setDocToWatch(m_manager->document(), true);
    m_manager->addPointMonitor(this);
}

ZrFenceService::~ZrFenceService()
{
    // Once the document is destroyed, neither m_manager nor m_input may be touched.
    if (m_document.isDestroyed())
        return;
    m_manager->removePointMonitor(this);
    m_input->fence = m_outer;
}

OutlineProgress outlineProgress()
{
    const DocumentInput* const input = documentInput();
    const ZrFenceService* const fence = input ? input->fence : nullptr;
    if (!fence)
        return OutlineProgress::None;
    return fence->isLasso() ? OutlineProgress::Lasso
           : fence->count() ? OutlineProgress::Begun
                            : OutlineProgress::Wanted;
}

// Typed corners are meant, however near they lie on the screen. Where their plane is seen from its edge they
// may lie behind one another.
static bool isSamePlace(const ZrGePoint3d& from, const ZrGePoint3d& to, const ZrViewport& viewport)
{
    return isSeenFromEdge(viewport) ? from.isEqualTo(to) : seen(from).isEqualTo(seen(to));
}

ZrFenceService::Problem ZrFenceService::test(const ZrGePoint3d& from, const ZrGePoint3d& to) const
{
    const ZrViewport* const viewport = GetCurVP();
    const ZrGePoint2d a = seen(from), b = seen(to);
    // Clicked corners must differ by a pixel at least, while typed ones go by isSamePlace().
    // Without a viewport the answer is NoLength.
    if (!viewport || (m_input->tentativeIsTyped ? isSamePlace(from, to, *viewport)
                                                : viewport->displayToPixel(a) == viewport->displayToPixel(b)))
        return Problem::NoLength;
    const std::vector<ZrGePoint2d>& corners = seenCorners();
    // A fence may cross itself, but the edge of a closed shape is tested against those drawn so
    // far.
    for (std::size_t i = 1; m_shape != PickedWindow::Fence && i < corners.size(); ++i)
        if (zr::doCross(a, b, corners[i - 1], corners[i]))
            return Problem::Crossing;
    return Problem::None;
}

const std::vector<ZrGePoint2d>& ZrFenceService::seenCorners() const
{
    const ZrViewport* const viewport = GetCurVP();
    const ViewProjection projection = viewport ? viewport->projection() : ViewProjection();
    // Projected corners hold for one projection only. After a change all are projected anew,
    // otherwise just those added since.
    if (projection != m_projection)
        m_seen.clear();
    m_projection = projection;
    while (m_seen.size() < m_corners.size())
        m_seen.push_back(seen(m_corners[m_seen.size()]));
    return m_seen;
}

ZrFenceService::Problem ZrFenceService::addFence(const ZrGePoint3d& local)
{
    ZrGePoint3d corner;
    cvltw(local.data(), corner.data());
    const Problem problem = m_corners.empty() ? Problem::None : test(m_corners.back(), corner);
    if (problem == Problem::None)
        m_corners.push_back(corner);
    draw(nullptr);
    return problem;
}

ZrFenceService::Problem ZrFenceService::close() const
{
    // With a single corner both ends are the same, which gives NoLength.
    return m_corners.empty() ? Problem::NoLength : test(m_corners.back(), m_corners.front());
}

void ZrFenceService::popFencePoint()
{
    if (!m_corners.empty())
        m_corners.pop_back();
    // seenCorners() only appends, so the popped corner would stay in the list and a new one in its
    // place would not be projected.
    m_seen.clear();
    draw(nullptr);
}

// Needs at least one corner.
ZrGePoint3d ZrFenceService::last() const
{
    ZrGePoint3d point;
    cvwtl(m_corners.back().data(), point.data());
    return point;
}

bool ZrFenceService::mayBeLasso()
{
    if (count() != 1 || m_lasso || !Lasso::mayBegin())
        return false;
    m_lasso.emplace(last(), m_shape == PickedWindow::Fence);
    return true;
}

void ZrFenceService::changeShape()
{
    m_shape = nextLassoShape(m_shape);
    tellLassoShape(m_shape);
    draw(nullptr);
}

std::vector<ZrGePoint3d> ZrFenceService::corners() const
{
    // The way of a lasso is local already, while stored corners are in world coordinates and are
    // converted.
    if (isLasso())
        return m_lasso->way();
    std::vector<ZrGePoint3d> result = m_corners;
    for (ZrGePoint3d& corner : result)
        cvwtl(corner.data(), corner.data());
    return result;
}

Zorv::ErrorStatus ZrFenceService::monitorInputPoint(const ZrEdInputPoint& input, ZrEdInputPointMonitorResult&)
{
    const ZrGePoint3d pointer = input.computedPoint();
    if (m_lasso) {
        ZrGePoint3d local;
        cvwtl(pointer.data(), local.data());
        // Read before follow(), which can turn a begun attempt into a lasso; the shape is told
        // just at that change.
        const bool wasLasso = isLasso();
        m_lasso->follow(local);
        if (isLasso() && !wasLasso && m_shape != PickedWindow::Fence)
            tellLassoShape(m_shape);
    }
    draw(&pointer);
    return Zorv::eOk;
}

void ZrFenceService::draw(const ZrGePoint3d* pointer)
{
    std::vector<ZrGePoint2d> corners;
    if (isLasso()) {
        std::vector<ZrGePoint3d> drawn = m_lasso->way();
        for (ZrGePoint3d& corner : drawn)
            cvltw(corner.data(), corner.data());
        std::ranges::transform(drawn, std::back_inserter(corners), seen);
    } else {
        corners = seenCorners();
    }
    // The pointer is the moving end of the outline, so one stored corner is enough for a line.
    if (pointer && !corners.empty())
        corners.push_back(seen(*pointer));
    if (corners.size() < 2)
        return m_picture.clear();
    // Must come before show(), for which the corners are moved away.
    if (m_tell)
        m_tell(m_shape, corners);
    m_picture.show({selectionArea(std::move(corners), m_shape)});
}
