/*
 * Renders a few simple solids off screen, to show what a visual style looks like. The constructor
 * builds the solids, adds them to a model of its own view and sets a camera that fits them; after
 * that each call of GetRenderedImage only changes size and style, so one object serves a whole
 * list of styles. The picture is drawn at twice the size and reduced.
 */
#include "spaceviews/CZrVsRenderUtility.h"

#include <cmath>
#include <tuple>

#include "application/current_drawing.h"
#include "geometry/matrices.h"
#include "spaceviews/CZrVsSwatchGeoemtry.h"
#include "viewports/view_scale.h"

// The model comes from the view, which is declared before it and so exists already. The camera is
// set last, because it is computed from the corners of the finished solids.
CZrVsRenderUtility::CZrVsRenderUtility(PreviewShape shape)
    : m_model(m_view.createModel(ZrGsModel::Main, 0, false))
{
    build(shape);
    for (const auto& each : m_solids)
        m_view.add(each.get(), *m_model);
    m_view.setCamera(camera());
}

CZrVsRenderUtility::~CZrVsRenderUtility()
{
    // The view must let go of the model while both still exist; the members are destroyed only
    // after this body.
    m_view.removeModel(*m_model);
}

// The reference stays good when more solids are added: the vector moves its pointers, not the
// solids.
CZrVsSwatchGeoemtry& CZrVsRenderUtility::add(const ZrCmColor& colour)
{
    m_solids.push_back(std::make_unique<CZrVsSwatchGeoemtry>());
    m_solids.back()->setColor(colour);
    return *m_solids.back();
}

void CZrVsRenderUtility::build(PreviewShape shape)
{
    const ZrCmEntityColor red(255, 0, 0), blue(40, 90, 255), grey(210, 210, 210);
    switch (shape) {
    case PreviewShape::BoxAndCone: {
        add(red).createBox(1.5, 1.85, 2.3);
        CZrVsSwatchGeoemtry& cone = add(blue);
        // A top radius of 0 makes the frustum a cone.
        cone.createFrustum(3.8, 1.25, 0);
        std::ignore = cone.transformBy(ZrGeMatrix3d::translation({-1.4, -0.75, 0}));
        break;
    }
    case PreviewShape::Cubes: {
        add(grey).createBox(2, 2, 2);
        CZrVsSwatchGeoemtry& upper = add(grey);
        upper.createBox(1, 1, 1);
        // Solids stand on z = 0, so the small cube is raised by 2, the height of the large one, to
        // stand on top of it.
        std::ignore = upper.transformBy(ZrGeMatrix3d::translation({0, 0, 2}));
        break;
    }
    case PreviewShape::Cylinder: add(grey).createFrustum(2, 1, 1); break;
    case PreviewShape::Sphere: add(grey).createSphere(1); break;
    }
}

ZrViewParameters CZrVsRenderUtility::camera() const
{
    constexpr double margin = 1.08;
    const ZrGeVector3d towardsEye(6.3, -8.45, 8.7);
    // Right and up are unit vectors across the line of sight, so the dot products below give each
    // corner's place in the picture.
    const ZrGeVector3d right = ZrGeVector3d::kZAxis.crossProduct(towardsEye).normal();
    const ZrGeVector3d up = towardsEye.crossProduct(right).normal();
    // Starts inside out, so that the first corner replaces all four borders. It needs at least one
    // solid, which each shape provides.
    DisplayRect all{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
    for (const auto& each : m_solids)
        for (const ZrGePoint3d& corner : each->corners()) {
            const double x = corner.asVector().dotProduct(right), y = corner.asVector().dotProduct(up);
            all = all.united({x, y, x, y});
        }
    ZrViewParameters seen;
    // Looks at the middle of the picture's rectangle, not at the origin. A width of 2 gets a field
    // of 2 * 1.08 = 2.16, a border of 0.08 on either side.
    seen.target = ZrGePoint3d() + right * all.centre().x + up * all.centre().y;
    seen.eye = seen.target + towardsEye;
    seen.up = up;
    seen.fieldWidth = all.width() * margin;
    seen.fieldHeight = all.height() * margin;
    return seen;
}

Imvel::Image CZrVsRenderUtility::GetRenderedImage(ZrDbObjectId style, int width, int height)
{
    constexpr int finer = 2; // smooth borders
    ZrGiImageBGRA32 seen(0, 0, nullptr);
    // The last pixel is included, hence the -1: a width of 100 gives 0 to 199, which is 200
    // pixels.
    m_view.setViewport({0, 0, finer * width - 1, finer * height - 1});
    m_view.setVisualStyle(style);
    if (!isVisualStyle(style) || !m_view.getSnapShot(seen))
        return {};
    // Points into the snapshot, so the reduced copy must be made before that goes out of scope.
    const auto* const pixels = reinterpret_cast<const std::uint32_t*>(seen.image());
    return zr::resampled(zr::imageFromFrame(pixels, finer * width, finer * height, finer * width), width,
                         height);
}

Imvel::Image CZrVsRenderUtility::GetRenderedImage(const wchar_t* style, int width, int height)
{
    return GetRenderedImage(visualStyleNamed(curDwg, style), width, height);
}
