/*
 * Measures an object by drawing it for one viewport into an output that paints nothing and only
 * collects corners. Lines and pictures are passed on as faces, and face() brings their corners
 * into display coordinates and widens the extents. drawnBoxOf() sets the viewport up for this,
 * lets the object draw itself and turns the extents into a rectangle.
 */
#include "spaceviews/drawn_box.h"

#include "base/ZrScopeGuard.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/edge_records.h"
#include "regeneration/Output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "spaceviews/private/gathering.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
class Measuring final : private Output
{
public:
    explicit Measuring(ZrViewport& viewport) : m_viewport(viewport), m_context({.output = this}) {}

    const ZrDbExtents& measure(ZrDbEntity& entity)
    {
        m_context.drawFull(&entity);
        return m_seen;
    }

private:
    void line(const glineseg& piece) override
    {
        const ZrGeVector3d thickness =
            m_context.output().isExtruded ? thicknessInForce() : ZrGeVector3d::kIdentity;
        // Without thickness the last two corners repeat the first two, which doesn't change the
        // extents. Their order isn't that of an outline; only the places count here.
        face({piece.from, piece.to, piece.from + thickness, piece.to + thickness});
    }
    void face(const std::vector<ZrGePoint3d>& corners) override
    {
        // This is asked for each face, not once for the object, since parts of it may be drawn on
        // other layers.
        if (!isOnHiddenLayer(m_context, m_viewport))
            for (const ZrGePoint3d& corner : corners)
                m_seen.grow(m_viewport.projection().toDisplay(corner));
    }
    void picture(const std::shared_ptr<const zr::SharedPicture>&, const PictureFrame&,
                 const std::vector<ZrGePoint3d>& outline) override
    {
        face(outline);
    }
    bool wantsFaces() const override { return true; }

    ZrViewport& m_viewport;
    ZrGiContextImp m_context;
    ZrDbExtents m_seen;
};
} // namespace

std::optional<DisplayRect> drawnBoxOf(ZrDbEntity& entity, ZrViewport& viewport)
{
    const GenerationListScope alone(std::vector{&viewport});
    viewport.regenMarks().type = RegenMarks::HiddenLines; // so bodies draw their faces
    // The type goes back to Screen however the function ends, and not to what it was before.
    const ZrScopeGuard putBack([&] { viewport.regenMarks().type = RegenMarks::Screen; });
    // measure() returns a reference into a temporary that is gone after this line, so the extents
    // have to be copied.
    const ZrDbExtents seen = Measuring(viewport).measure(entity);
    // No corner has been collected: the object drew nothing, or all of it lies on hidden layers.
    if (!seen.isValid())
        return {};
    return DisplayRect{seen.minPoint().x, seen.minPoint().y, seen.maxPoint().x, seen.maxPoint().y};
}
