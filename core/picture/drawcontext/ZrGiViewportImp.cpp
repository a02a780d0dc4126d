/*
 * Answers what drawables ask from the viewport that is current at the moment of the call, or from
 * a default one when there is none. The eye-to-world matrix is built from the projection, and the
 * other three matrices come from it by inversion and by the block transform mp, so a change there
 * reaches them all. The number of a viewport is its place in m_views; removal empties a place
 * without closing the gap, so lookups have to reckon with null entries.
 */
#include "drawcontext/ZrGiViewportImp.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/ZrDbHeader.h"
#include "geometry/classic_transforms.h"
#include "regeneration/layer_colours.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportContextColors.h"

namespace
{
// Without a document: the world seen from above.
const ZrViewport& viewport()
{
    // Static, because view() hands on references into it that have to outlive the call.
    static const ZrViewport none;
    const ZrViewport* const current = GetCurVP();
    return current ? *current : none;
}
const pview& view()
{
    return viewport().settings().view;
}
} // namespace

// Place 0 is taken here even if swinddata is null, so the first viewport added later gets 1.
ZrGiViewportImp::ZrGiViewportImp() : m_views{swinddata} {}

bool ZrGiViewportImp::addViewId(const ZrViewport* viewport)
{
    // A viewport that is already listed keeps its number and still gives true; only null gives
    // false.
    if (viewport && std::ranges::find(m_views, viewport) == m_views.end())
        m_views.push_back(viewport);
    return viewport;
}

bool ZrGiViewportImp::removeViewId(const ZrViewport* viewport)
{
    // With places {sheet, A, B}, removing A leaves {sheet, null, B}: B is still 2, and the next
    // one added gets 3. Null has to be refused, since the search would find such an emptied place.
    const auto found = std::ranges::find(m_views, viewport);
    if (!viewport || found == m_views.end())
        return false;
    *found = nullptr; // the others keep their numbers
    ++m_removed;
    return true;
}

bool ZrGiViewportImp::isValidId(int id) const
{
    return id >= 0 && id < static_cast<int>(m_views.size()) && m_views[static_cast<std::size_t>(id)];
}

long long ZrGiViewportImp::viewportId() const
{
    const ZrViewport* const current = GetCurVP();
    // Without a current viewport the search may stop at an emptied place, so current is tested as
    // well. A viewport that isn't listed gives -1.
    const auto found = std::ranges::find(m_views, current);
    return current && found != m_views.end() ? found - m_views.begin() : -1;
}

short ZrGiViewportImp::zorvWindowId() const
{
    return viewport().windowNumber();
}

// Transforms

void ZrGiViewportImp::getWorldToEyeTransform(ZrGeMatrix3d& matrix) const
{
    getEyeToWorldTransform(matrix);
    matrix.invert();
}

void ZrGiViewportImp::getEyeToWorldTransform(ZrGeMatrix3d& matrix) const
{
    const ViewProjection& projection = viewport().projection();
    matrix.setCoordSystem(projection.toWorld(ZrGePoint3d()), projection.toWorld(ZrGeVector3d::kXAxis),
                          projection.toWorld(ZrGeVector3d::kYAxis), projection.toWorld(ZrGeVector3d::kZAxis));
}

void ZrGiViewportImp::getModelToEyeTransform(ZrGeMatrix3d& matrix) const
{
    getWorldToEyeTransform(matrix);
    // The right factor acts first: mp takes a point from the block to the world, then the view
    // takes it to the eye.
    matrix = matrix * toMatrix(mp);
}

void ZrGiViewportImp::getEyeToModelTransform(ZrGeMatrix3d& matrix) const
{
    getModelToEyeTransform(matrix);
    matrix.invert();
}

bool ZrGiViewportImp::isPerspective() const
{
    return view().mode & ViewMode::Perspective;
}

bool ZrGiViewportImp::doPerspective(ZrGePoint3d& point) const
{
    // Depth grows towards the camera, and a point level with it has no image. At a distance of 100
    // a point at depth 100 is refused and one at 40 is projected. Refused points stay as they
    // were, as do those in parallel views.
    constexpr double nearest = 0.999999999999999;
    const ViewProjection& projection = viewport().projection();
    if (!isPerspective() || point.z > nearest * projection.cameraDistance())
        return false;
    point = projection.toDisplay(projection.toWorld(point));
    return true;
}

bool ZrGiViewportImp::doInversePerspective(ZrGePoint3d& point) const
{
    const ViewProjection& projection = viewport().projection();
    if (!isPerspective() || point.z >= projection.cameraDistance())
        return false;
    point = projection.unprojected(point);
    return true;
}

// The camera

void ZrGiViewportImp::getCameraTarget(ZrGePoint3d& point) const
{
    const pview& shown = view();
    point = viewport().cvdtw({shown.centre.x, shown.centre.y, 0}); // the middle of the picture
}

void ZrGiViewportImp::getCameraLocation(ZrGePoint3d& point) const
{
    getCameraTarget(point);
    // A parallel view uses no camera distance; one unit towards the eye still keeps location and
    // target apart.
    const ZrGeVector3d towardsEye = viewport().projection().toWorld(ZrGeVector3d::kZAxis);
    point = point + towardsEye * (isPerspective() ? viewport().projection().cameraDistance() : 1);
}

void ZrGiViewportImp::getCameraUpVector(ZrGeVector3d& up) const
{
    up = viewport().projection().toWorld(ZrGeVector3d::kYAxis);
}

ZrGeVector3d ZrGiViewportImp::viewDir() const
{
    return view().direction;
}

void ZrGiViewportImp::getNumPixelsInUnitSquare(const ZrGePoint3d& at, ZrGePoint2d& pixels, bool) const
{
    double perUnit = 1 / viewport().scale().displayPerPixel;
    if (isPerspective()) {
        const ViewProjection& projection = viewport().projection();
        // The point and its neighbour one unit to the right, at the same depth, are both
        // projected. If they end up 0.5 apart, 4 pixels per unit become 2.
        const ZrGePoint3d seen = projection.toDisplay(at, false);
        const ZrGePoint3d beside = projection.toDisplay(projection.toWorld(seen + ZrGeVector3d::kXAxis));
        perUnit *= beside.x - projection.toDisplay(at).x;
    }
    pixels = {perUnit, perUnit};
}

// Limits and settings

void ZrGiViewportImp::getViewportDcCorners(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight) const
{
    const DisplayRect& window = viewport().scale().window;
    lowerLeft = {window.xMin, window.yMin};
    upperRight = {window.xMax, window.yMax};
}

bool ZrGiViewportImp::getFrontAndBackClipValues(bool& front, bool& back, double& frontValue,
                                                double& backValue) const
{
    // Perspective counts as clipped in front even when the flag is off. Both values are filled in
    // whether or not their cut is on.
    front = view().mode & (ViewMode::Perspective | ViewMode::FrontClipping);
    back = view().mode & ViewMode::BackClipping;
    frontValue = view().frontClip;
    backValue = view().backClip;
    return front || back;
}

std::vector<ZrGiViewport::DepthCut> ZrGiViewportImp::depthCuts() const
{
    const ViewProjection& projection = viewport().projection();
    // The front cut passes -1 and the back cut 1, so both normals point into the space between the
    // planes.
    const auto cutAt = [&](double depth, double towardsEye) {
        return DepthCut{projection.toWorld(ZrGePoint3d(0, 0, depth)),
                        projection.toWorld(ZrGeVector3d::kZAxis * towardsEye)};
    };
    std::vector<DepthCut> cuts;
    const short mode = view().mode;
    // In perspective FrontClipping alone makes no cut here; FrontClipNotAtEye has to be set, too.
    if (mode & ViewMode::FrontClipping && (!projection.isPerspective() || mode & ViewMode::FrontClipNotAtEye))
        cuts.push_back(cutAt(projection.nearest(), -1));
    if (mode & ViewMode::BackClipping)
        cuts.push_back(cutAt(projection.farthest(), 1));
    return cuts;
}

double ZrGiViewportImp::linetypeScaleMultiplier() const
{
    // With 2 display units per pixel in the viewport and 0.5 on the sheet the factor is 4. The
    // sheet itself, and everything when tilemode is on or psltscale is off, gets 1.
    const ZrDbHeader* const header = activeHeader();
    if (!header || header->tilemode() || !header->psltscale() || viewport().isPaperspace() || !swinddata)
        return 1;
    // How much smaller the drawing stands on the sheet.
    return viewport().scale().displayPerPixel / swinddata->scale().displayPerPixel;
}

double ZrGiViewportImp::linetypeGenerationCriteria() const
{
    return viewport().scale().displayPerPixel;
}

bool ZrGiViewportImp::layerVisible(const ZrDbObjectId& layer) const
{
    if (layer.isNull())
        return false;
    const int index = layerCache().indexOf(layer);
    return !layerCache()[index].isFrozen && !viewport().isLayerFrozen(index);
}

const ZrGiContextualColors2* ZrGiViewportImp::contextualColors() const
{
    return &viewport().contextColors();
}
