/*
 * Collects the faces that a viewport draws into a SpaceModel and then answers from it what lies at
 * a place, what a way through space pierces, and which facets and silhouettes to show.
 * FaceGathering is the output behind a drawing context: entities are drawn into it, face() records
 * the polygons, and finishObject() corrects colours and fills once an entity is complete.
 * SpaceModel::of() decides whether a viewport's model is kept, renewed, borrowed from another
 * viewport or gathered from nothing. Objects refer to faces, and faces to corners, by index, so
 * replaced ones stay behind as waste. The list of shown facets and the ground tree are made when
 * first asked for and must be dropped whenever the objects change.
 */
#include "spaceviews/SpaceModel.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_map>
#include <utility>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbSolid.h"
#include "display/ZrDisplay.h"
#include "drawcontext/viewport_styles.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/box_tree.h"
#include "geometry/classic_transforms.h"
#include "geometry/edge_records.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "imaging/colour_words.h"
#include "imaging/SharedPicture.h"
#include "modeler/drawn_facets.h"
#include "modeler/shaped_entity.h"
#include "pal/workers.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/draw_order.h"
#include "regeneration/fading.h"
#include "regeneration/layer_colours.h"
#include "regeneration/lines_before_faces.h"
#include "regeneration/linetypes.h"
#include "regeneration/Output.h"
#include "regeneration/plot_queries.h"
#include "regeneration/polygon_output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "regeneration/segment_output.h"
#include "regeneration/silhouette.h"
#include "spaceviews/private/gathering.h"
#include "spaceviews/SeenColours.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// Takes the faces of what is drawn.
class FaceGathering : private Output
{
public:
    // Part numbers go on where the model's last face ended: if that has part 41, m_partsBefore is
    // 42 and is added to the count of objects begun, so that new parts don't join older ones.
    FaceGathering(ZrViewport& viewport, SpaceModel& model, DrawingMode mode = kMainMode)
        : m_viewport(viewport), m_model(model), m_context({.mode = mode, .output = this}),
          m_partsBefore(model.m_faces.empty() ? 0 : model.m_faces.back().part + 1), m_layers(viewport)
    {
    }

    bool takeDrawing() // all that the viewport shows. False: the user interrupts
    {
        return run([this] { return takeAll(); });
    }
    // Each with its place among the objects.
    bool takeAnew(const std::vector<std::pair<std::size_t, ZrDbStub*>>& changed)
    {
        // The facets of all changed shapes are made in one go before the first entity is drawn.
        return run([&] {
            std::vector<ZrDbStub*> objects;
            for (const auto& each : changed)
                objects.push_back(each.second);
            zr::FacetsAhead facets;
            facets.make(shapesOf(objects));
            // Stops at the first entity that is interrupted. A place inside m_objects is filled
            // again; the mark for "no place", SIZE_MAX, is beyond its end, so that object is
            // appended. An entity without faces leaves its blank entry as it is, and the caller
            // removes that.
            return std::ranges::all_of(changed, [this](const auto& each) {
                const auto object = take(each.second);
                if (object && each.first < m_model.m_objects.size())
                    m_model.m_objects[each.first] = *object;
                else if (object)
                    m_model.m_objects.push_back(*object);
                return !m_isInterrupted;
            });
        });
    }
    void takeCopies(const DrawCopies& draw)
    {
        // All copies together become one object without an entity, from face 0 on.
        run([&] {
            draw(m_context);
            finishObject(0, false);
            // objectFrom() reads the first corner, so it needs at least one face.
            if (!m_model.m_faces.empty())
                m_model.m_objects.push_back(m_model.objectFrom(0, nullptr));
            return true;
        });
    }

private:
    template <class Draw> bool run(const Draw& draw)
    {
        // Has to live until draw() is done: the factor is asked for while shapes are being cut.
        // Without a plotter an empty function is handed over.
        const zr::FinerFacets facets(
            drawsForPlotter
                ? [this](const zr::Shape& shape, double usual) { return finenessOnPaper(shape, usual); }
                : zr::FinerFacets::Factor());
        // Set for the time of drawing; the guard sets it to Screen however draw() is left, also by
        // an interruption.
        m_viewport.regenMarks().type = RegenMarks::HiddenLines;
        const ZrScopeGuard putBack([&] { m_viewport.regenMarks().type = RegenMarks::Screen; });
        return draw();
    }

    // There one sees corners that no screen shows, but none of the links of a chain: halved as often as
    // nobody can tell, so that shapes which are drawn many times share theirs.
    double finenessOnPaper(const zr::Shape& shape, double usual)
    {
        // The deviation allowed is an eighth of what curves may have at the middle of the shape's
        // box. Halving the factor doubles the deviation, usual / finer. Had it started at 8, with
        // usual 0.1 and 0.06 allowed: 0.2 / 8 = 0.025 fits, so 4; 0.2 / 4 = 0.05 fits, so 2; 0.2 /
        // 2 = 0.1 doesn't, so it stays 2. At 0.25 or below no further halving begins.
        constexpr double share = 0.125, // of what curves may leave their course by
            coarsest = 0.25;
        const auto isPlane = [](const auto& surface) { return surface.kind == zr::Form::Plane; };
        double finer = SpaceModel::finerOnPaper;
        // Left before m_hasCurves can be set: for shapes of planes alone the factor doesn't depend
        // on the scale of the view.
        if (std::ranges::all_of(shape.tables().surfaces, isPlane))
            return finer;
        const ZrGePoint3d low = shape.box().minPoint(), high = shape.box().maxPoint();
        const double seen = share * m_context.deviation(kDeviationExact, low + (high - low) / 2);
        while (finer > coarsest && 2 * usual / finer <= seen)
            finer /= 2;
        // A coarser factor was right for this scale only, so isFineFor() must compare the scale
        // from now on.
        m_model.m_hasCurves |= finer < SpaceModel::finerOnPaper;
        return finer;
    }

    bool takeAll()
    {
        // False stops the walk through the drawing, and this happens on an interruption alone: an
        // entity without faces just adds no object.
        const auto takeOne = [this](ZrDbStub* each) {
            if (const auto object = take(each))
                m_model.m_objects.push_back(*object);
            return !m_isInterrupted;
        };
        zr::FacetsAhead facets;
        return takeDrawnObjects(m_viewport, takeOne, [&](StubSpan next) { facets.make(shapesOf(next)); });
    }
    static std::vector<zr::SharedShape> shapesOf(StubSpan objects)
    {
        // An object that can't be read comes as null, and dynamic_cast passes that on as null, so
        // such entities drop out here just like those of other kinds.
        std::vector<zr::SharedShape> shapes;
        for (ZrDbStub* const each : objects)
            if (const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(each->slowObject());
                shaped && !shaped->isNull())
                shapes.push_back(shaped->shape());
        return shapes;
    }

    std::optional<SpaceModel::Object> take(ZrDbStub* entity) // nothing: it has no faces
    {
        // Whatever lies behind this index after drawing belongs to the entity; face() only
        // appends.
        const std::size_t first = m_model.m_faces.size();
        m_isInterrupted = !regenEntity(entity, m_context);
        const ZrDbObject* const object = m_isInterrupted ? nullptr : entity->slowObject();
        if (!object) // a damaged file has some that can't be read
            return {};
        // Must follow the drawing and precede objectFrom(): it uses up the notes that face() made
        // for this entity, so that the next one starts with empty ones.
        finishObject(first, isSurface(*object));
        if (m_model.m_faces.size() == first)
            return {};
        // Kept under actual(), the same key by which takeAnew() and putInOrder() look up changed
        // entities.
        SpaceModel::Object taken = m_model.objectFrom(first, entity->actual());
        // The exchange empties m_inner for the next entity. Objects without nested parts keep a
        // null pointer, which lastAt() tests for.
        if (!m_inner.empty())
            taken.inner = std::make_shared<const std::vector<SpaceModel::Inner>>(std::exchange(m_inner, {}));
        return taken;
    }

    // Flat, yet a thing in space and no fill of a drawing.
    static bool isSurface(const ZrDbObject& object)
    {
        return object.isKindOf(ZrDbFace::desc()) || object.isKindOf(ZrDbCircle::desc()) ||
               dynamic_cast<const ZrDbShapedEntity*>(&object);
    }

    // Bodies are cut into the same ones however near they are seen.
    static bool hasOwnFacets(const ZrDbStub* drawer)
    {
        // A drawer that isn't in memory counts as one without facets of its own. Then face() ties
        // the model to the present scale, which costs at most a new gathering.
        const ZrDbObject* const object = drawer ? drawer->objectInMemory() : nullptr;
        return dynamic_cast<const ZrDbShapedEntity*>(object) || dynamic_cast<const ZrDbFace*>(object);
    }

    // Where it is drawn now. HUGE_VAL: nobody knows.
    static float linesOffFacetsOf(const ZrDbStub* drawer)
    {
        constexpr double margin = 1.2;
        const auto* const body =
            dynamic_cast<const ZrDbShapedEntity*>(drawer ? drawer->objectInMemory() : nullptr);
        if (!body || body->isNull())
            return HUGE_VALF;
        // The worse of both deviations, with a fifth on top, in the size at which the drawer
        // appears: 0.01 and 0.015 at scale 2 give 1.2 * 0.015 * 2 = 0.036. The transform is the
        // one in force, so this must be asked while the drawer is being drawn.
        const double off = std::max(zr::drawnDeviation(*body->shape()), zr::isolineDeviation(*body->shape()));
        return static_cast<float>(margin * off * toMatrix(mp).scale());
    }

    void finishObject(std::size_t first, bool isSurface)
    {
        // The order matters: whitenSolid() and markFills() look up drawers in m_drawers, and
        // noteBodies() empties it, so that comes last.
        whitenSolid(first, isSurface);
        if (!isSurface)
            markFills(first);
        noteBodies();
    }
    // Lines of what has only fills, such as dimensions with arrowheads, are no edges.
    void noteBodies()
    {
        const std::vector<const ZrDbStub*> drawers = std::exchange(m_drawers, {});
        // m_drawers has one entry for each face of this object, and those faces are the last ones
        // of the model: with 100 faces and 6 drawers the first is face 94. isOfSurface() counts in
        // the same way.
        const SpaceModel::Face* face = m_model.m_faces.data() + (m_model.m_faces.size() - drawers.size());
        const ZrDbStub* last = nullptr;
        // The step to the next face stands first in the condition because it must happen for each
        // drawer, also for those that are passed over. Comparing with the last one inserted spares
        // the set most repeated inserts of a long run.
        for (const ZrDbStub* const each : drawers)
            if (!(face++)->isLikeLines() && each != last)
                m_model.m_bodies.insert(last = each);
    }
    // References have parts of both kinds.
    void markFills(std::size_t first)
    {
        std::vector<SpaceModel::Face>& faces = m_model.m_faces;
        // Goes through runs of equal part numbers: parts 7, 7, 8 give the runs 0 to 2 and 2 to 3,
        // ends excluded. A run is judged as a whole, so a flat face of a solid part doesn't become
        // a fill.
        for (std::size_t end = first; first < faces.size(); first = end) {
            while (end < faces.size() && faces[end].part == faces[first].part)
                ++end;
            const bool isFill = isFlat(first, end) && !isOfSurface(first);
            for (std::size_t i = first; i < end; ++i)
                faces[i].isFill = isFill;
        }
    }

    // Light doesn't show the shape of black faces, as they would be on paper, and white ones in full light
    // wouldn't be seen there. Flat fills stay like lines.
    void whitenSolid(std::size_t first, bool isSurface)
    {
        constexpr std::uint32_t white = 0xFFFFFF, paleGrey = 0xD8D8D8;
        // Taken out before any return, else these indices would be applied to the next object too.
        const std::vector<std::size_t> faces = std::exchange(m_foreground, {});
        // The test for emptiness comes first, since isFlat() needs at least one face.
        if (faces.empty() || (!isSurface && isFlat(first, m_model.m_faces.size()) && !isOfSurface(first)))
            return;
        const std::uint32_t seen = isOnDark() ? white : paleGrey;
        for (const std::size_t face : faces) {
            std::uint32_t& colour = m_model.m_faces[face].colour;
            // Replaces the lower three bytes and keeps the alpha above them: 0x80000000 becomes
            // 0x80FFFFFF on a dark ground.
            colour = (colour & ~white) | seen;
        }
    }
    bool isOnDark() const
    {
        // Judged by how colour 7 is seen here: if its lowest byte is above 128, plain lines are
        // light, so what lies behind them is dark.
        constexpr std::uint32_t middle = 128;
        return (m_colours(ComplexColor::index(7)) & 255) > middle;
    }
    bool isOfSurface(std::size_t face) const // also inside of a reference
    {
        // Works only between face() and noteBodies(), while m_drawers still matches the last faces
        // of the model.
        const ZrDbStub* const drawer = m_drawers[face - (m_model.m_faces.size() - m_drawers.size())];
        const ZrDbObject* const object = drawer ? drawer->objectInMemory() : nullptr;
        return object && isSurface(*object);
    }
    bool isFlat(std::size_t first, std::size_t end) const // those faces lie in one plane
    {
        // The normal is summed up over a fan of triangles, so its length is twice the area of the
        // first face and the root of that a measure of its size. For a square of side 10 the
        // length is 200 and the size 14.1, so a corner 10 away may lie 1.4e-5 off the plane. The
        // size keeps the tolerance from shrinking to nothing for corners close to the start.
        constexpr double tolerance = 1e-6;
        const auto corners = m_model.corners(m_model.m_faces[first]);
        ZrGeVector3d normal;
        for (std::size_t i = 1; i + 1 < corners.size(); ++i)
            normal += (corners[i] - corners[0]).crossProduct(corners[i + 1] - corners[0]);
        const ZrGePoint3d start = corners[0];
        const double size = std::sqrt(normal.length()); // corners may nearly lie on each other
        const SpaceModel::Face& last = m_model.m_faces[end - 1];
        const auto all = m_model.m_corners.begin();
        // One range is enough, for the corners of successive faces follow each other without gaps.
        return std::all_of(all + m_model.m_faces[first].firstCorner,
                           all + last.firstCorner + last.cornerCount, [&](const ZrGePoint3d& corner) {
                               const ZrGeVector3d way = corner - start;
                               return std::abs(way.dotProduct(normal)) <=
                                      tolerance * std::max(way.length(), size) * normal.length();
                           });
    }

    void line(const glineseg& piece) override
    {
        // Plain lines give no faces; extruded ones stand as walls.
        if (!m_context.output().isExtruded)
            return;
        // face() hands this to noteRise(), so it must be set before the wall is taken and cleared
        // afterwards, or later faces would count as walls. Clipping may leave several pieces of
        // one wall, or none.
        m_rise = thicknessInForce();
        for (const std::vector<ZrGePoint3d>& part : clippedPolygon(wallOver(piece)))
            face(part);
        m_rise = {};
    }
    void noteThickFill(const ZrDbStub* drawer)
    {
        const auto* const area =
            dynamic_cast<const ZrDbFilledArea*>(drawer ? drawer->objectInMemory() : nullptr);
        if (!area || area->thickness() == 0)
            return;
        // The direction as it is in the world, with length 1, so that fills which rise the same
        // way share one entry.
        const ZrGeVector3d up = (toMatrix(mp) * area->normal()).normal();
        // Notes whether the fill is seen end on at present. isFineFor() asks again for a new view,
        // and another answer makes the model useless there.
        if (std::ranges::find(m_model.m_thickFills, up, &SpaceModel::ThickFill::up) ==
            m_model.m_thickFills.end())
            m_model.m_thickFills.push_back({up, isSeenEndOn(m_viewport.cvwtdv(up))});
    }
    void noteRise(const ZrDbStub* drawer)
    {
        // A rise other than zero tells isLineIn() that the drawer may be taken for a mere line. A
        // wall as first face notes its rise, further walls leave it, for emplace() doesn't
        // overwrite, and a plain face sets it to zero. If plain faces came first, a wall is
        // entered with zero at once.
        const bool isFirst = m_drawers.empty() || m_drawers.back() != drawer;
        if (drawer && !m_rise.isZeroLength())
            m_model.m_rises.emplace(drawer, isFirst ? m_rise : ZrGeVector3d());
        else if (const auto known = m_model.m_rises.find(drawer); known != m_model.m_rises.end())
            known->second = {};
    }

    bool wantsFaces() const override { return true; }
    void picture(const std::shared_ptr<const zr::SharedPicture>& pixels, const PictureFrame& frame,
                 const std::vector<ZrGePoint3d>& outline) override
    {
        const ZrDisplay* const display = m_viewport.display();
        // The index that the picture gets with the push below. Faces that arrive while the outline
        // is filled carry it; -1 stands for no picture.
        m_picture = static_cast<int>(m_model.m_pictures.size());
        const std::uint32_t background = display ? zr::swapRedAndBlue(display->window().m_background) : 0;
        // A corner and the two sides that start there: frame[1] and frame[3] are used as
        // neighbours of frame[0].
        m_model.m_pictures.push_back({pixels,
                                      frame[0],
                                      frame[1] - frame[0],
                                      frame[3] - frame[0],
                                      {background, isOnDark()},
                                      strengthOf(m_context.output())});
        fillPolygon(outline);
        m_picture = -1;
    }
    // Also where it is paler, as in references: on paper these were grey among white ones.
    bool isForeground(const ZrRfSubsData& state, ComplexColor colour)
    {
        // Faces in a row mostly share their colour, so the answer for the last one is kept.
        if (m_known.colour != colour) {
            constexpr ComplexColor white = ComplexColor::rgb(255, 255, 255);
            ComplexColor paleForeground = ComplexColor::index(7), paleWhite = white;
            fadeLikeObject(state, paleForeground);
            fadeLikeObject(state, paleWhite);
            // Either the foreground itself, or what colour 7 becomes when it fades like this
            // object. The latter counts only if white stays white in that fading, as it does where
            // colours fade towards white.
            m_known = {colour,
                       m_colours.isForeground(colour) || (colour == paleForeground && paleWhite == white)};
        }
        return m_known.isForeground;
    }
    void face(const std::vector<ZrGePoint3d>& corners) override
    {
        const ZrRfSubsData& state = m_context.output();
        // Must return before anything is noted: m_drawers and m_faces have to grow together.
        if (isOnHiddenLayer(m_context, m_viewport))
            return;
        const ZrDbStub* const drawer = m_context.innermost();
        // of() doesn't lend a model with such drawers to other viewports.
        m_model.m_hasScales |= drawer && drawer->has(ZrDbStubFlag::HasScales);
        // Done once for a run of faces of one drawer. Curves that the drawer doesn't cut by itself
        // depend on the scale, and dashes on the global linetype scale; both are noted so that
        // isFineFor() can tell when they no longer fit.
        if (m_drawers.empty() || drawer != m_drawers.back()) {
            m_linesOff = linesOffFacetsOf(drawer);
            noteThickFill(drawer);
            if (!hasOwnFacets(drawer)) {
                m_model.m_hasCurves = true;
                if (state.isDash)
                    m_model.m_dashes = lineTypeGlobalScale(m_viewport);
            }
        }
        // Has to come before the drawer is pushed, since noteRise() looks at the last entry to see
        // whether this is the drawer's first face. As long as no wall has come there is nothing to
        // note or to take back.
        if (!m_model.m_rises.empty() || !m_rise.isZeroLength())
            noteRise(drawer);
        m_drawers.push_back(drawer);
        noteInner(m_partsBefore + state.objectsBegun);
        const auto [colour, transparency] = m_layers.inkOf(m_context);
        const auto alpha = static_cast<std::uint32_t>(transparency.alpha());
        if (alpha < 255)
            m_model.m_seenThrough.insert(drawer);
        const bool isPlane = m_context.traits().drawFlags() & zr::partOfPlaneFace;
        // The size is the index that this face gets below, so it must be read before the push.
        // Text that is shown whole keeps its colour.
        if (isForeground(state, colour) && !TextShownWhole::isInForce())
            m_foreground.push_back(m_model.m_faces.size());
        // The first corner is the present count of corners, which is why they are appended only
        // afterwards. Alpha goes into the top byte: 255 with 0xFF0000 gives 0xFFFF0000. isFill
        // starts as false, and markFills() decides on it when the object is complete.
        m_model.m_faces.push_back(
            {static_cast<std::uint32_t>(m_model.m_corners.size()), static_cast<std::uint32_t>(corners.size()),
             alpha << 24 | m_colours(colour), lineLook(state), TextShownWhole::isInForce(),
             state.edgeBefore != WallEdge::Sharp || state.edgeAfter != WallEdge::Sharp,
             m_partsBefore + state.objectsBegun, false, m_picture, isPlane,
             zr::smoothPartIn(m_context.traits().drawFlags()), isPlane ? 0 : m_linesOff});
        m_model.m_corners.insert(m_model.m_corners.end(), corners.begin(), corners.end());
    }

    void noteInner(unsigned part)
    {
        const std::vector<ZrGiDrawable*>& drawables = m_context.drawables();
        // With fewer than two drawables nothing is nested. Faces of one part follow each other, so
        // comparing with the last entry is enough for one path per part.
        if (drawables.size() < 2 || (!m_inner.empty() && m_inner.back().part == part))
            return;
        std::vector<ZrDbObjectId> path;
        for (const ZrGiDrawable* const each : drawables)
            if (const ZrDbObjectId id = each->id(); !id.isNull() && each->isKindOf(ZrDbEntity::desc()))
                path.push_back(id);
        // A single entity is the object itself, which Object::entity already tells.
        if (path.size() > 1)
            m_inner.push_back({part, std::move(path)});
    }

    std::uint32_t lineLook(const ZrRfSubsData& state) // faces of one object follow each other
    {
        // Compared with the last look alone: a look that returns after another one gets a new
        // index. findSilhouettes() starts a new surface where this index changes.
        std::vector<OutlineLook>& looks = m_model.m_lineLooks;
        OutlineLook now{state.colour, m_context.traits().look(), m_context.traits().lineTypeScale()};
        if (looks.empty() || !(looks.back() == now))
            looks.push_back(std::move(now));
        return static_cast<std::uint32_t>(looks.size() - 1);
    }

    ZrViewport& m_viewport;
    SpaceModel& m_model;
    ZrGiContextImp m_context;
    const unsigned m_partsBefore;
    const SeenColours m_colours;
    LayersInViewport m_layers;
    struct {
        ComplexColor colour;
        bool isForeground = false;
    } m_known; // the last one
    bool m_isInterrupted = false;
    int m_picture = -1;                     // that is being taken
    ZrGeVector3d m_rise;                    // of the wall that is being taken
    float m_linesOff = HUGE_VALF;           // of the last drawer, but for its planes
    std::vector<const ZrDbStub*> m_drawers; // of each face of the object
    std::vector<SpaceModel::Inner> m_inner; // of the object
    std::vector<std::size_t> m_foreground;  // faces of the object that have the colour of plain lines
};

SpaceModel::Object SpaceModel::objectFrom(std::size_t firstFace, ZrDbStub* entity) const
{
    // Takes all faces from firstFace to the end of the model, so it must be called before the next
    // entity is drawn. There must be at least one corner, for the box starts from it.
    Object object{entity, firstFace, m_faces.size()};
    const Corners around = corners(object);
    object.low = object.high = around[0];
    for (const ZrGePoint3d& corner : around)
        for (int axis = 0; axis < 3; ++axis) {
            object.low[axis] = std::min(object.low[axis], corner[axis]);
            object.high[axis] = std::max(object.high[axis], corner[axis]);
        }
    return object;
}

bool SpaceModel::serves(const ZrViewport& viewport) const
{
    // Stricter than isFineFor(), which is all that of() asks of another viewport's model: the
    // viewport's own one is used again only while nothing but views change.
    return OnlyViewChanges::isInForce() && isFineFor(viewport);
}

bool SpaceModel::isFineFor(const ZrViewport& viewport) const
{
    constexpr double closest = 0.5, sameDashes = 1e-6; // then curves need more pieces
    // Zero means that no dashes were noted. Otherwise the scales may differ by a millionth of
    // their ratio.
    if (m_dashes != 0 && std::abs(lineTypeGlobalScale(viewport) / m_dashes - 1) > sameDashes)
        return false;
    const auto isAsBefore = [&](const ThickFill& each) {
        return isSeenEndOn(viewport.cvwtdv(each.up)) == each.isFromAbove;
    };
    // With curves, a model gathered at 0.1 drawing units per pixel serves while a pixel is more
    // than 0.05 wide. Moving away is no obstacle, but at twice as near the curves are cut anew.
    return m_isForPaper == static_cast<bool>(drawsForPlotter) &&
           std::ranges::all_of(m_thickFills, isAsBefore) &&
           (!m_hasCurves || viewport.scale().displayPerPixel > m_pixel * closest);
}

namespace
{
// How near to the eye the face is at that place; nothing: it lies elsewhere, or is seen on edge.
std::optional<double> depthAt(const std::vector<ZrGePoint3d>& seen, const ZrGePoint2d& place)
{
    // Counts the edges to the right of the place: an odd number means inside. Since one end must
    // be above and the other not, a corner at just that height isn't counted twice, and level
    // edges are left out, so nothing is divided by zero.
    bool isInside = false;
    ZrGeVector3d normal;
    for (std::size_t i = 0; i < seen.size(); ++i) {
        const ZrGePoint3d &a = seen[i], &b = seen[(i + 1) % seen.size()];
        if ((a.y > place.y) != (b.y > place.y) && place.x < a.x + (b.x - a.x) * (place.y - a.y) / (b.y - a.y))
            isInside = !isInside;
        normal += (a - seen[0]).crossProduct(b - seen[0]);
    }
    constexpr double onEdge = 1e-12;
    // Also returns for a face without corners, before seen[0] is read. Seen on edge, normal.z
    // would be too small to divide by.
    if (!isInside || std::abs(normal.z) <= onEdge * normal.length())
        return {};
    // Solves the plane for z: with the normal (1, 0, 1) and the first corner (0, 0, 5), the place
    // (2, 0) gives 5 - 2 / 1 = 3.
    return seen[0].z - (normal.x * (place.x - seen[0].x) + normal.y * (place.y - seen[0].y)) / normal.z;
}
} // namespace

std::vector<SpaceModel::FaceThere> SpaceModel::facesAt(const ViewProjection& projection,
                                                       const ZrGePoint2d& place) const
{
    // Found in the order of drawing, on which lastAt() relies. The pointers lead into m_objects
    // and hold only until that changes.
    std::vector<FaceThere> found;
    for (const Object& object : m_objects)
        for (const Face& face : faces(object))
            if (const auto depth =
                    face.isText ? std::nullopt : depthAt(outlineInDepth(corners(face), projection), place))
                found.push_back({&object, face.part, *depth});
    return found;
}

// Of faces in one plane the last one drawn lies on top: a plug that fills its hole.
SpaceModel::Owner SpaceModel::lastAt(double depth, const std::vector<FaceThere>& faces)
{
    // Equal depths differ by rounding, which grows with the depth: at 1000 about 1e-6 is let
    // through. One of the faces must have this depth, for the result of the search is used without
    // a test.
    const double noise = 1e-9 * (1 + std::abs(depth));
    const FaceThere& found = *std::find_if(faces.rbegin(), faces.rend(), [=](const FaceThere& face) {
        return std::abs(face.depth - depth) <= noise;
    });
    Owner owner{found.object->entity};
    // Without nested parts, or without a path for this one, the owner is the entity alone.
    if (const auto& all = found.object->inner)
        if (const auto inner = std::ranges::find(*all, found.part, &Inner::part); inner != all->end())
            owner.inner = inner->path;
    return owner;
}

SpaceModel::Owner SpaceModel::seenAt(const ViewProjection& projection, const ZrGePoint2d& place) const
{
    const std::vector<FaceThere> faces = facesAt(projection, place);
    // The greatest depth is the nearest to the eye. Several faces may share it, and then lastAt()
    // chooses.
    return faces.empty() ? Owner() : lastAt(std::ranges::max(faces, {}, &FaceThere::depth).depth, faces);
}

SpaceModel::Owner SpaceModel::touchedAt(const ViewProjection& projection, const ZrGePoint3d& place,
                                        double reach) const
{
    const std::vector<FaceThere> faces = facesAt(projection, {place.x, place.y});
    // place.z is a depth in the same projection. Faces before and behind it count alike, so one
    // that is hidden by others can be touched too.
    const auto off = [&](const FaceThere& face) { return std::abs(face.depth - place.z); };
    const auto nearest = std::ranges::min_element(faces, {}, off);
    const bool isOn = nearest != faces.end() && off(*nearest) <= reach + 1e-9 * (1 + std::abs(place.z));
    return isOn ? lastAt(nearest->depth, faces) : Owner();
}

namespace
{
bool passesBy(const SpaceModel::Object& object, const ZrGePoint3d& from, const ZrGeVector3d& way)
{
    // Each axis narrows the share of the way that runs in the box. A way of 10 along x and y from
    // the origin is between x = 2 and 3 from 0.2 to 0.3, and between y = 5 and 6 from 0.5 to 0.6:
    // 0.5 > 0.3, so it passes by. Where the way doesn't move along an axis, the start alone
    // decides.
    double first = 0, last = 1; // shares of the way that run in the box
    for (int axis = 0; axis < 3; ++axis) {
        const double low = object.low[axis] - from[axis], high = object.high[axis] - from[axis];
        if (way[axis] != 0) {
            first = std::max(first, std::min(low / way[axis], high / way[axis]));
            last = std::min(last, std::max(low / way[axis], high / way[axis]));
        } else if (low > 0 || high < 0) {
            return true;
        }
    }
    constexpr double rounding = 1e-9;
    return first > last + rounding;
}

// On one side of the box: most faces are, and this is seen without any calculation.
bool liesBeside(SpaceModel::Corners face, const ZrGePoint3d& low, const ZrGePoint3d& high)
{
    for (int axis = 0; axis < 3; ++axis)
        if (std::ranges::all_of(face, [&](const ZrGePoint3d& corner) { return corner[axis] < low[axis]; }) ||
            std::ranges::all_of(face, [&](const ZrGePoint3d& corner) { return corner[axis] > high[axis]; }))
            return true;
    return false;
}
} // namespace

bool SpaceModel::isLineIn(const ViewProjection& projection, const ZrDbStub* drawer) const
{
    // In perspective the direction to the eye differs from place to place, so one rise can't be
    // judged for the whole drawer.
    const auto rise = m_rises.find(drawer);
    return rise != m_rises.end() && !rise->second.isZeroLength() && !projection.isPerspective() &&
           isSeenEndOn(projection.toDisplay(rise->second));
}

std::vector<const SpaceModel::Object*> SpaceModel::objectsIn(const ZrGeBoundBlock3d& box) const
{
    const auto groundOf = [](const ZrGePoint3d& low, const ZrGePoint3d& high) {
        return zr::FlatBox{{low.x, low.y}, {high.x, high.y}};
    };
    // The tree knows boxes by their index in m_objects, so whoever removes or reorders objects
    // must reset it.
    if (!m_ground) {
        std::vector<zr::FlatBox> all;
        for (const Object& each : m_objects)
            all.push_back(groundOf(each.low, each.high));
        m_ground = std::make_shared<const zr::BoxTree>(std::move(all));
    }
    std::vector<const Object*> found;
    m_ground->visit(groundOf(box.minPoint(), box.maxPoint()), [&](std::size_t i) {
        // The tree compares x and y alone; height is tested here.
        if (!box.isDisjoint({m_objects[i].low, m_objects[i].high}))
            found.push_back(&m_objects[i]);
    });
    return found;
}

std::vector<SpaceModel::Pierced> SpaceModel::piercedBy(const ZrGePoint3d& from, const ZrGePoint3d& to,
                                                       const std::vector<const Object*>& among) const
{
    const ZrGeVector3d way = to - from;
    // Turns space so that the way starts at the origin and runs along z. Then piercing is the
    // question of depthAt() at (0, 0), and the depth is the distance from the start. The two
    // points must differ, since the plane takes its normal from the way.
    const ZrGeMatrix3d alongZ = ZrGeMatrix3d::worldToPlane(ZrGePlane(from, way));
    // Grows with the distance from the origin of the world, where coordinates have fewer digits
    // left: a way of 1000 that starts 1e6 away gets about 0.001.
    const double rounding = 1e-9 * (way.length() + from.asVector().length());
    ZrGePoint3d low, high;
    for (int axis = 0; axis < 3; ++axis) {
        low[axis] = std::min(from[axis], to[axis]) - rounding;
        high[axis] = std::max(from[axis], to[axis]) + rounding;
    }
    std::vector<Pierced> found;
    std::vector<ZrGePoint3d> seen;
    for (const Object* const object : among) {
        // The cheap tests come first, the whole object and then the box of the way, so that few
        // faces need their corners transformed.
        if (passesBy(*object, from, way))
            continue;
        for (const Face& face : faces(*object)) {
            constexpr std::uint32_t opaque = 255;
            if (face.isText || liesBeside(corners(face), low, high))
                continue;
            seen.clear();
            for (const ZrGePoint3d& corner : corners(face))
                seen.push_back(alongZ * corner);
            // Hits before the start or behind the end don't count. At depth 4 of a way of 10 the
            // point is from + 0.4 * way. The result follows the order of the objects and faces,
            // not the distance.
            if (const auto depth = depthAt(seen, {0, 0}); depth && *depth >= 0 && *depth <= way.length())
                found.push_back({object->entity, from + way * (*depth / way.length()), face.isRound(),
                                 face.colour >> 24 != opaque, corners(face)});
        }
    }
    return found;
}

// Each object is round by itself.
const std::vector<const RoundedFacets::Facet*>& SpaceModel::facets()
{
    if (!m_shownFacets.empty())
        return m_shownFacets;
    // Objects that were cut earlier keep their range in m_facets; after a renewal just the new
    // ones are cut.
    std::vector<Object*> whole;
    for (Object& object : m_objects)
        if (!std::exchange(object.isCut, true))
            whole.push_back(&object);
    std::vector<std::vector<RoundedFacets::Facet>> made(whole.size());
    // Each task writes to its own entry of made, so they need no lock. Joining them follows in one
    // thread.
    zr::parallel(whole.size(), [&](std::size_t i) {
        RoundedFacets rounded;
        rounded.expect(faces(*whole[i]).size());
        for (const Face& face : faces(*whole[i]))
            rounded.add(corners(face), {face.colour, face.isFill, face.picture, face.isPlane, face.smoothPart,
                                        face.linesOff});
        made[i] = rounded.take();
    });
    std::size_t count = m_facets.size();
    for (const auto& facets : made)
        count += facets.size();
    // Growing may move the facets, so the pointers to them are gathered only after the last
    // insert.
    m_facets.reserve(count);
    for (std::size_t i = 0; i < whole.size(); ++i) {
        whole[i]->firstFacet = m_facets.size();
        m_facets.insert(m_facets.end(), made[i].begin(), made[i].end());
        whole[i]->endFacet = m_facets.size();
        made[i] = {};
    }
    m_shownFacets.reserve(count);
    // In the order of the objects, thus of drawing, while m_facets has the order of cutting.
    // Facets of objects that are gone stay there but are no longer pointed to.
    for (const Object& object : m_objects)
        for (std::size_t i = object.firstFacet; i < object.endFacet; ++i)
            m_shownFacets.push_back(&m_facets[i]);
    return m_shownFacets;
}

void SpaceModel::findSilhouettes()
{
    std::vector<Object*> unknown;
    for (Object& object : m_objects)
        if (!object.silhouette)
            unknown.push_back(&object);
    zr::parallel(unknown.size(), [&](std::size_t i) {
        const std::span all = faces(*unknown[i]);
        const Corners around = corners(*unknown[i]);
        const auto found = std::make_shared<Silhouette>();
        std::vector<Silhouette::Facet> surface;
        const Face* last = nullptr;
        for (const Face& face : all) {
            if (face.isText)
                continue;
            // A surface ends where the part or the look of its lines changes; text in between is
            // passed over and ends nothing.
            if (last && (face.part != last->part || face.lines != last->lines)) {
                found->addSurface(around, surface, last->lines);
                surface.clear();
            }
            last = &face;
            constexpr std::uint32_t triangle = 3;
            if (face.cornerCount == triangle || face.isRound()) // clipped ones have more corners
                surface.push_back({face.firstCorner - all[0].firstCorner, face.cornerCount, face.isPlane});
        }
        // The last surface has no successor that would close it. An object of text alone gets an
        // empty silhouette, so it isn't looked at again.
        if (last)
            found->addSurface(around, surface, last->lines);
        unknown[i]->silhouette = found;
    });
}

// Other viewports may go on with what they share: each takes up changes by itself.
bool SpaceModel::renew(ZrViewport& viewport, const std::vector<ZrDbStub*>& changed,
                       const std::function<void(Corners)>& touched)
{
    std::shared_ptr<SpaceModel>& own = viewport.regenMarks().model;
    // The copy's list of shown facets would point into the facets of the other model, so it is
    // cleared and made again by facets().
    if (own.use_count() > 1) {
        own = std::make_shared<SpaceModel>(*own);
        own->m_shownFacets.clear();
    }
    return own->takeAnew(viewport, changed, touched);
}

std::shared_ptr<SpaceModel> SpaceModel::without(const std::vector<ZrDbObjectId>& objects) const
{
    // The faces are copied too and stay, also those of the objects left out; just the entries that
    // lead to them go.
    const auto others = std::make_shared<SpaceModel>(*this);
    others->m_shownFacets.clear();
    others->m_ground = nullptr;
    std::erase_if(others->m_objects, [&](const Object& each) {
        return std::ranges::find(objects, ZrDbObjectId(each.entity)) != objects.end();
    });
    return others;
}

bool SpaceModel::takeAnew(ZrViewport& viewport, const std::vector<ZrDbStub*>& changed,
                          const std::function<void(Corners)>& touched)
{
    const auto touch = [&](const Object& object) {
        for (const Face& face : faces(object))
            touched(corners(face));
    };
    // Marks changed entities that have no object yet. Keys are unique, so an entity that is listed
    // twice has one entry.
    constexpr std::size_t gone = SIZE_MAX;
    std::unordered_map<const ZrDbStub*, std::size_t> places;
    for (const ZrDbStub* const each : changed)
        places.emplace(each->actual(), gone);
    for (std::size_t i = 0; i < m_objects.size(); ++i)
        if (const auto found = places.find(m_objects[i].entity); found != places.end()) {
            found->second = i;
            // The old faces are reported before the entry is blanked, the new ones at the end, so
            // the caller learns of both places of something that moved.
            touch(m_objects[i]);
            m_goneFaces += m_objects[i].endFace - m_objects[i].firstFace;
            m_objects[i] = {nullptr, 0, 0};
        }
    // With 1000 faces, 501 replaced ones are too many. The entries are blank by now, so after
    // false, here or on an interruption, the model must not be used: of() lets go of it.
    if (2 * m_goneFaces > m_faces.size())
        return false; // it would be mostly waste
    m_shownFacets.clear();
    m_ground = nullptr;
    const ZrDbObjectId space = viewport.isPaperspace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
    std::vector<std::pair<std::size_t, ZrDbStub*>> living;
    // Erased entities and those of another space are not drawn again. Extracting the place lets an
    // entity through only once, even if it is listed twice.
    for (ZrDbStub* const each : changed)
        if (ZrDbStub* const entity = each->actual();
            !entity->isErased() && ZrDbObjectId(entity->owner) == space)
            if (const auto place = places.extract(entity))
                living.emplace_back(place.mapped(), entity);
    const std::size_t firstNew = m_faces.size();
    if (!FaceGathering(viewport, *this).takeAnew(living))
        return false;
    // Only now, for the places are indices that an earlier removal would have shifted. This takes
    // away erased entities and those that no longer have faces.
    std::erase_if(m_objects, [](const Object& each) { return !each.entity; });
    putInOrder(changed, DrawRanks(space));
    for (std::size_t i = firstNew; i < m_faces.size(); ++i)
        touched(corners(m_faces[i]));
    return true;
}

// Objects that are back, or have got another place, lie among the others as the drawing has them.
void SpaceModel::putInOrder(const std::vector<ZrDbStub*>& changed, const DrawRanks& rankOf)
{
    std::unordered_set<const ZrDbStub*> those;
    for (const ZrDbStub* const each : changed)
        those.insert(each->actual());
    // Stable, because the others must keep their order: the search below needs them sorted by
    // rank.
    const auto firstOfThose = std::ranges::stable_partition(
        m_objects, [&](const Object& each) { return !those.contains(each.entity); });
    const auto rank = [&](const Object& each) { return rankOf(each.entity); };
    std::vector<Object> moved(std::make_move_iterator(firstOfThose.begin()),
                              std::make_move_iterator(m_objects.end()));
    std::ranges::sort(moved, {}, rank);
    m_objects.erase(firstOfThose.begin(), m_objects.end());
    std::vector<Object> all;
    all.reserve(m_objects.size() + moved.size());
    auto next = m_objects.begin();
    // Merges both lists. With the others at 1, 4, 9 and the moved ones at 5, 6 it takes 1, 4, then
    // 5, then 6, and the 9 follows after the loop. Since the moved ones are sorted, each search
    // can start where the last ended.
    for (Object& each : moved) {
        const auto above = std::ranges::upper_bound(next, m_objects.end(), rank(each), {}, rank);
        std::ranges::move(next, above, std::back_inserter(all));
        all.push_back(std::move(each));
        next = above;
    }
    std::ranges::move(next, m_objects.end(), std::back_inserter(all));
    m_objects = std::move(all);
}

static bool showTheSame(const ZrViewport& a, const ZrViewport& b)
{
    const ZrLayerCache& layers = layerCache();
    // With overrides a layer may look different in each viewport, so no comparison is tried.
    if (layers.hasOverrides() || a.isPaperspace() != b.isPaperspace())
        return false;
    for (int layer = 0; layer < layers.count(); ++layer)
        if (a.isLayerFrozen(layer) != b.isLayerFrozen(layer))
            return false;
    return true;
}

std::shared_ptr<SpaceModel> SpaceModel::of(ZrViewport& viewport, std::span<ZrViewport* const> drawn)
{
    std::shared_ptr<SpaceModel>& kept = viewport.regenMarks().model;
    // Emptied in any case: if the model isn't renewed, the one taken instead has to hold these
    // changes already.
    const std::vector<ZrDbStub*> changed = std::exchange(viewport.regenMarks().changed, {});
    // The changes are applied only to a model that serves. `kept` is a reference, so it also sees
    // the copy that renew() may put in its place.
    if (kept && kept->serves(viewport) && (changed.empty() || renew(viewport, changed, [](Corners) {})))
        return kept;
    // The pointer is shared, not the model copied; renew() separates them when one viewport has
    // changes.
    for (ZrViewport* const other : drawn)
        if (const auto& model = other->regenMarks().model;
            model && !model->m_hasScales && model->isFineFor(viewport) && showTheSame(*other, viewport))
            return kept = model;
    kept = nullptr;
    const auto made = std::make_shared<SpaceModel>();
    // What isFineFor() later compares a view with.
    made->m_pixel = viewport.scale().displayPerPixel;
    made->m_isForPaper = drawsForPlotter;
    // Half a model is not kept: `kept` is still null, so the next call gathers everything again.
    if (!FaceGathering(viewport, *made).takeDrawing())
        return nullptr;
    return kept = made;
}

std::shared_ptr<SpaceModel> SpaceModel::ofCopies(ZrViewport& viewport, DrawingMode mode,
                                                 const DrawCopies& draw)
{
    // Belongs to the caller alone and isn't kept in the viewport. If nothing was drawn it has no
    // objects.
    const auto made = std::make_shared<SpaceModel>();
    FaceGathering(viewport, *made, mode).takeCopies(draw);
    return made;
}
