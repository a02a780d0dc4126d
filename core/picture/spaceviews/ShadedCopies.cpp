/*
 * Shows objects that a callback draws, shaded or with hidden lines, in one viewport. The
 * callback's faces are gathered into a SpaceModel with the viewport current and alone in the
 * generation list, then turned into ShownFaces and added as pixels. MovedCopies gathers once and
 * shows the result at many places. ShownInPlaceOf stands for a running preview: while it lives,
 * drawShaded puts the faces of the other objects behind the copies.
 */
#include "spaceviews/ShadedCopies.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/matrices.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/Output.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceModel.h"
#include "spaceviews/SpacePicture.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"

namespace
{
// As much as is wanted of the box. False: it is off the window.
bool narrow(SeenWindow& seen, const ZrDbExtents& box)
{
    // Starts inside out, so that the first corner sets all four sides.
    DisplayRect part{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (int corner = 0; corner < 8; ++corner) {
        // The bits of the number choose the sides: corner 5 takes the greatest x, the least y and
        // the greatest z.
        const ZrGePoint3d world(corner & 1 ? box.maxPoint().x : box.minPoint().x,
                                corner & 2 ? box.maxPoint().y : box.minPoint().y,
                                corner & 4 ? box.maxPoint().z : box.minPoint().z);
        // Such a corner has no usable place on the display, so the window stays whole.
        if (seen.projection.isBehindEye(world))
            return true;
        const ZrGePoint3d place = seen.projection.toDisplay(world);
        part = {std::min(part.xMin, place.x), std::min(part.yMin, place.y), std::max(part.xMax, place.x),
                std::max(part.yMax, place.y)};
    }
    const DisplayRect& window = seen.window;
    part = {std::max(part.xMin, window.xMin), std::max(part.yMin, window.yMin),
            std::min(part.xMax, window.xMax), std::min(part.yMax, window.yMax)};
    // Written even where the result is false; the caller must then drop `seen`. A box that is seen
    // without width or height counts as off the window, too.
    seen.window = part;
    return part.xMin < part.xMax && part.yMin < part.yMax;
}

// Null: there are none.
std::shared_ptr<ShownFaces> facesOfCopies(ZrViewport& viewport, DrawingMode mode, const ZrDbExtents& box,
                                          const DrawCopies& draw)
{
    const FaceLook look = lookOf(viewport);
    SeenWindow seen(viewport);
    seen.isMoving = true;
    // These tests come before the gathering, so that `draw` isn't called for a box that can't be
    // seen.
    if (!look.hidesLines || !box.isValid() || !narrow(seen, box))
        return nullptr;
    const std::shared_ptr<SpaceModel> model = SpaceModel::ofCopies(viewport, mode, draw);
    return model->objects().empty() ? nullptr : facesOf(*model, seen, look);
}
} // namespace

// Each object that is selected asks, nearly always of a view that shows lines alone: there is no need to look
// for its sun and its colours.
static bool showsLinesAlone(const ZrViewport& viewport)
{
    const ShadeMode mode = shadeModeOf(viewport);
    return mode == ShadeMode::Flat2d || mode == ShadeMode::Wireframe || mode == ShadeMode::Hidden;
}

bool fillsFaces(const ZrViewport& viewport)
{
    // While a LookForOnce is in force, the viewport's own mode can't settle the question, and
    // lookOf is asked even for lines alone.
    return (LookForOnce::isInForce() || !showsLinesAlone(viewport)) && lookOf(viewport).fills;
}

bool hidesLines(const ZrViewport& viewport)
{
    return lookOf(viewport).hidesLines;
}

// Calls `draw` for the lines and, where the look hides lines, for the faces; otherwise m_model
// stays null. Until the last show the viewport must live and its look must not begin to hide
// lines.
MovedCopies::MovedCopies(ZrViewport& viewport, DrawingMode mode, const DrawCopies& draw)
    : m_viewport(&viewport), m_mode(mode)
{
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    if (lookOf(viewport).hidesLines)
        m_model = SpaceModel::ofCopies(viewport, mode, draw);
    m_lines = linesOfCopies(viewport, mode, draw);
}

void MovedCopies::show(const ZrGeMatrix3d& place) const
{
    SeenWindow seen(*m_viewport);
    seen.isMoving = true;
    // A copy, since `place` counts from where the objects were gathered and not from the last
    // show.
    std::vector<SpaceLine> lines = m_lines;
    for (SpaceLine& each : lines) {
        each.from = place * each.from;
        each.to = place * each.to;
    }
    const FaceLook look = lookOf(*m_viewport);
    const auto faces = look.hidesLines ? facesOf(*m_model, seen, look, &place) : nullptr;
    const DisplayRect& window = seen.window;
    const auto pixels = [&](double way) { return static_cast<int>(std::ceil(way / seen.pixel)); };
    const FacePixels picture =
        pictureOf(faces.get(), lines, seen, pixels(window.width()), pixels(window.height()));
    // Pixels are rounded up, so the picture may reach beyond the window: 10.2 pixels become 11,
    // and the rectangle must grow with them or the picture would be squeezed.
    const DisplayRect whole{window.xMin, window.yMin, window.xMin + picture.width * seen.pixel,
                            window.yMin + picture.height * seen.pixel};
    // Counts on a look that fills also hiding lines, for otherwise `faces` is null.
    addPixels(picture, look.fills ? faces->place() : whole, *m_viewport, m_mode);
}

// False: nothing was drawn, and the viewport is left to the caller.
bool drawShaded(ZrViewport& viewport, DrawingMode mode, const ZrDbExtents& box, const DrawCopies& draw)
{
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    const std::shared_ptr<ShownFaces> faces =
        fillsFaces(viewport) ? facesOfCopies(viewport, mode, box, draw) : nullptr;
    if (!faces)
        return false;
    // Has to come before the pixels are added and while the marks still hold the viewport's own
    // faces.
    if (const ShownFaces* const others = ShownInPlaceOf::othersIn(viewport))
        faces->putBehind(*others, *viewport.regenMarks().faces);
    addPixels(faces->pixels(), faces->place(), viewport, mode);
    std::shared_ptr<ShownFaces>& hiding = viewport.regenMarks().faces;
    // The copies' faces stand in the marks while their lines are drawn. The guard takes the former
    // ones before they are replaced and puts them back however the function ends.
    const ZrScopeGuard putBack([&, before = hiding] { hiding = before; });
    hiding = faces;
    ZrGiContextImp context({.mode = mode, .asLines = true});
    draw(context);
    return true;
}

void drawShaded(std::vector<ZrViewport*>& viewports, DrawingMode mode, const ZrDbEntity& object,
                const DrawCopies& draw)
{
    ZrDbExtents box;
    const auto fills = [](const ZrViewport* each) { return fillsFaces(*each); };
    // Extents are worked out only if some viewport fills faces. Viewports that were shaded leave
    // the list; those that remain still need their lines drawn by the caller.
    if (std::ranges::any_of(viewports, fills) && object.getGeomExtents(box) == Zorv::eOk)
        std::erase_if(viewports, [&](ZrViewport* each) { return drawShaded(*each, mode, box, draw); });
}

void drawFaces(ZrViewport& viewport, DrawingMode mode, const ZrDbExtents& box, const DrawCopies& draw)
{
    const OverrideCurrentVp current(&viewport);
    const GenerationListScope alone(std::vector{&viewport});
    const std::shared_ptr<ShownFaces> faces = facesOfCopies(viewport, mode, box, draw);
    if (faces && faces->look.fills) {
        addPixels(faces->pixels(), faces->place(), viewport, mode);
    } else if (faces) {
        // Without fills the outlines are drawn instead of pixels, and they need a context in use.
        ZrGiContextImp context({.mode = mode});
        const ContextInUse here(context);
        drawOutlines(*faces, viewport);
    }
}

namespace
{
struct PreviewsInPlace { // of a document's command
    ShownInPlaceOf* inForce = nullptr;
};
} // namespace

// m_inForce refers to the document's own slot, and m_before keeps what stood there. Previews can
// thus be nested, but must end in the reverse order.
ShownInPlaceOf::ShownInPlaceOf(std::vector<ZrDbObjectId> objects)
    : m_objects(std::move(objects)), m_inForce(GetDocGlobals()->part<PreviewsInPlace>().inForce),
      m_before(std::exchange(m_inForce, this))
{
}

ShownInPlaceOf::~ShownInPlaceOf()
{
    // Writes through the reference, so it reaches the same document even if another is current by
    // now.
    m_inForce = m_before;
}

const ShownFaces* ShownInPlaceOf::othersIn(const ZrViewport& viewport)
{
    ShownInPlaceOf* const inForce = GetDocGlobals()->part<PreviewsInPlace>().inForce;
    const std::shared_ptr<SpaceModel>& model = viewport.regenMarks().model;
    if (!inForce || !model || !viewport.regenMarks().faces)
        return nullptr;
    SeenWindow seen(viewport);
    seen.isMoving = true;
    Others& others = inForce->m_others[viewport.windowNumber()];
    // Kept for each viewport until the model, the projection or the part seen changes. A new entry
    // has no model, so the first test already holds and its missing faces aren't touched.
    if (others.model != model || others.view != seen.projection || !others.faces->isSeenIn(seen))
        others = {model, seen.projection,
                  facesOf(*model->without(inForce->m_objects), seen, lookOf(viewport))};
    // The entry owns the faces: the pointer holds until they are made anew or the preview ends.
    return others.faces.get();
}
