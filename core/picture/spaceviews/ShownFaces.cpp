/*
 * Paints the faces of a gathered model into a depth picture for one view. A look that fills gets
 * lit and coloured facets; a look that only hides lines gets depths, and the outlines of round
 * objects beside them. `facesOf` starts a new picture, `addFaces` puts another model into one, and
 * `fillAnew` repaints a part, all three by way of `FacePainting`. Shadows and silhouettes are laid
 * on afterwards, for they work on a picture whose faces are already in it.
 */
#include "spaceviews/ShownFaces.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>

#include "display/ZrDisplay.h"
#include "geometry/corners.h"
#include "geometry/matrices.h"
#include "regeneration/segment_output.h"
#include "regeneration/silhouette.h"
#include "spaceviews/SeenColours.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/SpaceModel.h"

// The base is built before `look`, so it has to be given `shownAs`. Widths go by the pixel on
// paper if the window has one, else by its own.
ShownFaces::ShownFaces(const SeenWindow& seen, const FaceLook& shownAs)
    : DepthPicture(seen, shownAs.fills ? Keeps::Colours : Keeps::Depths), look(shownAs),
      pixel(seen.pixelOnPaper.value_or(seen.pixel))
{
}

namespace
{
// The faces of a model as the viewport sees them.
class FacePainting
{
public:
    // The pictures are a copy: moving them to `place` leaves the model as it was gathered. Lit
    // facets point into this copy, so it must not grow or shrink once `run` has begun.
    FacePainting(SpaceModel& model, const ViewProjection& projection, ShownFaces& faces,
                 const ZrGeMatrix3d* place = nullptr)
        : m_projection(projection), m_look(faces.look), m_model(model), m_faces(&faces), m_place(place),
          m_pictures(model.pictures())
    {
        for (FacePicture& each : m_pictures)
            if (place) {
                each.corner = *place * each.corner;
                each.right = *place * each.right;
                each.down = *place * each.down;
            }
    }

    // Only there: what was known of all else still holds.
    void runIn(const DisplayRect& part)
    {
        // The old outlines are taken out, and those of objects that don't touch the part wait in
        // `m_elsewhere` until `hide` puts them back. The others are dropped here and found again
        // by `hide`.
        std::vector<ShownFaces::OutlinesOfObject> before = std::exchange(m_faces->outlines, {});
        if (!m_look.crossings) // they need all faces
            for (ShownFaces::OutlinesOfObject& each : before)
                if (each.entity && !each.seen.meets(part))
                    m_elsewhere.emplace(each.entity, std::move(each));
        run();
    }

    void run()
    {
        // An object is solid as soon as one of its faces is not like lines. One without faces
        // passes `all_of`, too, and so isn't noted.
        for (const SpaceModel::Object& each : m_model.objects())
            if (!std::ranges::all_of(m_model.faces(each), &SpaceModel::Face::isLikeLines) &&
                !m_model.isLineIn(m_projection, each.entity))
                m_faces->noteSolid(each.entity);
        for (const ZrDbStub* const each : m_model.bodies())
            if (!m_model.isLineIn(m_projection, each))
                m_faces->noteBody(each);
        noteSeenThrough();
        if (m_look.fills) {
            const std::vector<const RoundedFacets::Facet*>& facets = m_model.facets();
            m_faces->addFacets(facets.size(), [&](std::size_t i) {
                return m_place ? lit(moved(*facets[i])) : lit(*facets[i]);
            });
        } else {
            // Has to come before `hide`, which reads the silhouette of each object.
            m_model.findSilhouettes();
            for (const SpaceModel::Object& each : m_model.objects())
                if (&each == m_model.objects().data() || isInWindow(each)) // depths count from the first one
                    hide(each);
        }
    }

private:
    void noteSeenThrough()
    {
        if (!m_look.fills)
            return;
        for (const ZrDbStub* const each : m_model.seenThrough())
            m_faces->noteSeenThrough(each);
        // If the look itself lets things shine through, every body counts as seen through, and so
        // does the null entity. An opaque look leaves it at those that the model names.
        if (m_look.opacity == opaque)
            return;
        m_faces->noteSeenThrough(nullptr);
        for (const ZrDbStub* const each : m_model.bodies())
            m_faces->noteSeenThrough(each);
    }

    static constexpr std::uint32_t opaque = 255;
    static inline const ZrGeVector3d beside{-0.21, 0.32, 1}; // the viewer: from where the usual light comes

    // Or a little beside it.
    bool isInWindow(const SpaceModel::Object& object) const
    {
        // The box around an object is at least as large as the object, so this can keep one too
        // many but loses none. With a pixel of 0.02 display units the window grows by 0.2 on each
        // side.
        constexpr double margin = 10; // pixels
        DisplayRect seen{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
        for (const ZrGePoint3d& corner : zr::cornersOf(object.low, object.high)) {
            const ZrGePoint3d place = m_place ? *m_place * corner : corner;
            // Such a corner has no place on the display, and the rectangle would be wrong without
            // it. The object is kept.
            if (m_projection.isBehindEye(place))
                return true;
            const ZrGePoint3d at = m_projection.toDisplay(place);
            seen = seen.united({at.x, at.y, at.x, at.y});
        }
        const DisplayRect window = m_faces->place();
        const double beside = margin * m_faces->pixel;
        return seen.meets(
            {window.xMin - beside, window.yMin - beside, window.xMax + beside, window.yMax + beside});
    }

    void hide(const SpaceModel::Object& object)
    {
        // Its outlines are moved back as they were, and no depths are added: those outside the
        // part still stand.
        if (const auto known = m_elsewhere.find(object.entity); known != m_elsewhere.end()) {
            m_faces->outlines.push_back(std::move(known->second));
            return;
        }
        // Must come first: it fills `m_seen`, which the spans below and the silhouette read.
        const bool isCut = look(object);
        // Faces count their corners through the whole model, `m_seen` only through this object. If
        // its first face starts at 120, a face at 128 with 4 corners is found at 8 to 11. The
        // object needs at least one face.
        const std::uint32_t start = m_model.faces(object)[0].firstCorner;
        ShownFaces::OutlinesOfObject own{object.entity, {HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL}, {}};
        for (const SpaceModel::Face& face : m_model.faces(object)) {
            if (face.isText)
                continue;
            // A view into `m_seen`, which the next object overwrites; what has to last is copied
            // from it.
            const std::span seen = std::span(m_seen).subspan(face.firstCorner - start, face.cornerCount);
            // With a corner beyond the depth limits, the places on the display don't do for a
            // face, and it is added by its corners in the world instead.
            if (isCut)
                addInWorld(face);
            else
                m_faces->addSeenFace(seen, face.linesOff);
            // A corner behind the eye leaves the extent unknown. The object then counts as being
            // everywhere, so that a later `runIn` looks at it anew whatever the part is. Further
            // faces can't make this box smaller.
            if (std::ranges::any_of(seen, [](const ZrGePoint3d& each) { return std::isnan(each.x); })) {
                own.seen = {-HUGE_VAL, -HUGE_VAL, HUGE_VAL, HUGE_VAL};
                continue;
            }
            for (const ZrGePoint3d& place : seen)
                own.seen = own.seen.united({place.x, place.y, place.x, place.y});
            if (m_look.crossings)
                m_faces->faces.push_back({face.part, {seen.begin(), seen.end()}});
        }
        object.silhouette->forEachLine(m_seen, [&](Silhouette::Line each, std::uint32_t lines) {
            // A line within a solid is hidden whatever the depths say, unless the depth limits cut
            // the object open. Hidden ones are kept only if the look has a line type for them.
            const bool isHidden = each.isWithin && !isCut;
            if ((!isHidden || m_look.obscuredType) && cutDepth(each.line))
                own.outlines.push_back(
                    {each.line, each.aside * m_faces->cellSize(), m_model.lineLook(lines), isHidden});
        });
        m_faces->outlines.push_back(std::move(own));
    }

    // Where its corners are seen; x is no number behind the eye. True: some lie too near or too far.
    bool look(const SpaceModel::Object& object)
    {
        // Greater depths are nearer to the eye. The test is negated so that a depth that is no
        // number counts as cut, too.
        bool isCut = false;
        m_seen.clear();
        for (const ZrGePoint3d& corner : m_model.corners(object)) {
            // Without perspective for now: the limits are compared with plain depths, and
            // `projected` applies perspective at the end.
            const ZrGePoint3d place = m_projection.toDisplay(m_place ? *m_place * corner : corner, false);
            isCut |= m_projection.clipsDepth() &&
                     !(place.z <= m_projection.nearest() && place.z >= m_projection.farthest());
            // In perspective, whatever is nearer than the nearest depth gets no place, even where
            // the view doesn't clip.
            const bool isBehindEye = m_projection.isPerspective() && place.z > m_projection.nearest();
            m_seen.push_back(isBehindEye ? ZrGePoint3d(NAN, NAN, NAN) : m_projection.projected(place));
        }
        return isCut;
    }

    void addInWorld(const SpaceModel::Face& face)
    {
        // A copy, as the corners are moved in place and the model must keep its own.
        const SpaceModel::Corners gathered = m_model.corners(face);
        std::vector<ZrGePoint3d> corners(gathered.begin(), gathered.end());
        if (m_place)
            for (ZrGePoint3d& corner : corners)
                corner = *m_place * corner;
        m_faces->addFace(corners, face.linesOff);
    }

    bool cutDepth(glineseg& seen) const // false: nothing is left
    {
        if (!m_projection.clipsDepth())
            return true;
        // Undoes the perspective, depth included, since the limits hold for plain depths. The part
        // that is left is projected again.
        const auto plain = [&](const ZrGePoint3d& p) {
            return m_projection.unprojected({p.x, p.y, m_projection.depthBefore(p.z)});
        };
        glineseg part{plain(seen.from), plain(seen.to)};
        if (!clipInDepth(part, m_projection))
            return false;
        seen = {m_projection.projected(part.from), m_projection.projected(part.to)};
        return true;
    }

    // Over the viewer's left shoulder, so that the sides of a box differ wherever one looks from; SHADE
    // lights from the eye. The side that is seen counts.
    double lightOn(const ZrGeVector3d& normal, bool isTurned) const
    {
        // The usual light reaches 1 at most and the shine adds up to 1 more, so the sum can exceed
        // 1.
        return usualLightOn(normal, isTurned) + shineOn(normal, isTurned);
    }
    // Where a smooth face mirrors the light.
    double shineOn(const ZrGeVector3d& normal, bool isTurned) const
    {
        // A greater highlight means a lower power and a wider spot. At a share of 0.99, a
        // highlight of 1 gives 0.99^400, about 0.02, and one of 40 gives 0.99^10, about 0.9.
        constexpr double smallest = 400; // the power that a highlight of 1 needs
        // A highlight of 0 must not get as far as the division below.
        if (m_look.style.faceHighlight <= 0 || !m_look.isSmooth)
            return 0;
        // The sun is given in the world and has to be turned into the view; `beside` is a
        // direction of the view already.
        const ZrGeVector3d light =
            m_look.sun ? m_projection.toDisplay(*m_look.sun).normal() : beside.normal();
        // Halfway between the light and the eye, which lies along z: a normal that points there
        // mirrors the light straight to the viewer.
        const ZrGeVector3d mirror = (light + ZrGeVector3d::kZAxis).normal();
        const double share = m_projection.toDisplay(normal).dotProduct(mirror) * (isTurned ? -1 : 1);
        return std::pow(std::clamp(share, 0., 1.), smallest / m_look.style.faceHighlight);
    }
    double usualLightOn(const ZrGeVector3d& normal, bool isTurned) const
    {
        // The sun is compared with normals in the world, so the light stays on a face when the
        // view turns. With the sun at or below the horizon the share is 0, and a `light` of 0.7
        // leaves 0.3 for all faces.
        if (m_look.sun) {
            const double share = m_look.sun->z > 0 ? normal.dotProduct(*m_look.sun) * (isTurned ? -1 : 1) : 0;
            return 1 - m_look.light + m_look.light * std::clamp(share, 0., 1.);
        }
        const ZrGeVector3d seen = m_projection.toDisplay(normal) * (isTurned ? -1 : 1);
        // A normal seen as (-0.6, 0, 0.8) gets 0.8 + 0.126 = 0.926, its mirror image (0.6, 0, 0.8)
        // only 0.674. Without `aside` both would look alike.
        const double aside = LookForOnce::isInForce() ? 0 : beside.x * seen.x + beside.y * seen.y;
        return 1 - m_look.light + m_look.light * std::clamp(seen.z + aside, 0., 1.);
    }

    RoundedFacets::Facet moved(RoundedFacets::Facet facet) const
    {
        for (ZrGePoint3d& corner : facet.corners)
            corner = *m_place * corner;
        // A place that scales changes the length of normals, but the light takes their products
        // for shares and needs unit length.
        for (ZrGeVector3d& normal : facet.normals)
            normal = (*m_place * normal).normal();
        facet.flat = (*m_place * facet.flat).normal();
        return facet;
    }

    // Of a flat drawing: it has the colour of its lines, whatever the style makes of bodies.
    LitFacet flatFill(const RoundedFacets::Facet& facet) const
    {
        constexpr std::array<double, 3> evenly{1, 1, 1};
        constexpr std::uint32_t alpha = 0xFF000000;
        // The red, green and blue of the facet itself, with the alpha that the look gives it.
        const std::uint32_t own = facet.look.colour,
                            colour = (m_look.coloursOf(own).dark & alpha) | (own & ~alpha);
        LitFacet lit{facet.corners, evenly, colour, colour, true};
        if (facet.look.picture >= 0)
            lit.picture = &m_pictures[static_cast<std::size_t>(facet.look.picture)];
        // Judged by the alpha of the facet's own colour, not by the one mixed above. A facet with
        // a picture isn't put off.
        lit.isDrawnLater = own >> 24 < opaque && !lit.picture;
        return lit;
    }

    LitFacet lit(const RoundedFacets::Facet& facet) const
    {
        const auto& [a, b, c] = facet.normals;
        if (facet.look.isFill && !m_look.fillsPicturesAlone)
            return flatFill(facet);
        const FaceColours colours = m_look.coloursOf(facet.look.colour);
        LitFacet lit{facet.corners, {}, colours.dark, colours.bright, facet.look.isFill};
        lit.linesOff = facet.look.linesOff;
        if (facet.look.picture >= 0 && !m_look.fillsNothing)
            lit.picture = &m_pictures[static_cast<std::size_t>(facet.look.picture)];
        else if (m_look.fillsPicturesAlone)
            lit.dark = lit.bright = opaque << 24;
        lit.isBlank = m_look.fillsPicturesAlone && !lit.picture;
        if (m_look.isSmooth) {
            // One decision for all three corners, by the sum of their normals. Decided singly,
            // corners near the rim could be lit from different sides within one facet.
            const bool isTurned = m_projection.toDisplay(a + b + c).z < 0;
            lit.lights = {lightOn(a, isTurned), lightOn(b, isTurned), lightOn(c, isTurned)};
        } else {
            lit.lights.fill(lightOn(facet.flat, m_projection.toDisplay(facet.flat).z < 0));
        }
        return lit;
    }

    const ViewProjection& m_projection;
    const FaceLook& m_look;
    SpaceModel& m_model;
    ShownFaces* const m_faces;
    const ZrGeMatrix3d* const m_place;   // null: the model lies where it was gathered
    std::vector<FacePicture> m_pictures; // where they lie now
    std::vector<ZrGePoint3d> m_seen;     // corners of the object
    // Filled by `runIn` alone; after a plain `run` each object is looked at.
    std::unordered_map<const ZrDbStub*, ShownFaces::OutlinesOfObject> m_elsewhere; // that stay as they are
};
} // namespace

namespace
{
// All of the model, as the light sees it.
std::shared_ptr<ShownFaces> seenByLight(SpaceModel& model, const ZrGeVector3d& towardsLight)
{
    constexpr int pixels = 1500;
    pview view;
    view.direction = towardsLight;
    // Serves to measure the model along the light, before centre and height of the view are known;
    // these follow from what it finds.
    const ViewProjection projection(view, 1);
    DisplayRect all{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
    for (const SpaceModel::Object& object : model.objects())
        for (const SpaceModel::Face& face : model.faces(object))
            for (const ZrGePoint3d& corner : model.corners(face)) {
                const ZrGePoint3d seen = projection.toDisplay(corner);
                all = all.united({seen.x, seen.y, seen.x, seen.y});
            }
    view.centre = all.centre();
    view.height = std::max(all.width(), all.height());
    // A model without corners leaves the rectangle inside out, and one seen as a single point has
    // no size. Neither gives a picture, and then no shadows are cast.
    if (!(view.height > 0))
        return nullptr;
    SeenWindow seen(view, 1, pixels);
    // It also keeps `facesOf` from casting shadows for this picture in turn.
    seen.isMoving = true; // a cell for each pixel
    return facesOf(model, seen, {.hidesLines = true});
}

// The usual light comes along with the viewer, and would hide its shadows from him.
void castShadows(ShownFaces& faces, SpaceModel& model)
{
    enum { OnGround = 1, Everywhere };
    static const ZrGeVector3d usual = ZrGeVector3d(-0.4, -0.55, 1).normal();
    const int wanted = faces.look.style.shadows;
    const ZrGeVector3d light = faces.look.sun.value_or(usual);
    // Needs filled faces, one of the two known settings and a light above the horizon; otherwise
    // the picture stays without shadows.
    if (!faces.look.fills || (wanted != OnGround && wanted != Everywhere) || !(light.z > 0))
        return;
    using enum DepthPicture::FaceShadows;
    // With a sun, `usualLightOn` already dims the faces that turn away from it, so they take
    // shadows of others only. The usual light of the shadows has no part in that shading.
    if (const auto fromLight = seenByLight(model, light))
        faces.castShadows(*fromLight, light, faces.look.ground,
                          wanted == OnGround ? None
                          : faces.look.sun   ? OfOthers
                                             : All);
}

std::uint32_t seenColour(const ZrCmColor& colour) // 0x00RRGGBB; the usual one is black on a sheet
{
    return SeenColours()(colour.isByRGB() ? ComplexColor(colour.getRGBM())
                                          : ComplexColor::index(colour.colorIndex()));
}

void drawSilhouettes(ShownFaces& faces)
{
    const ZrGiVisualStyle& style = faces.look.style;
    if (faces.look.fills && style.silhouetteEdges)
        faces.drawSilhouettes(seenColour(style.silhouetteColor), style.silhouetteWidth * faces.pixel);
}
} // namespace

// Where only lines are drawn: broad borders round all, and pictures while the view moves. Else objects draw
// their pictures themselves.
static std::shared_ptr<const ShownFaces> picturesOf(SpaceModel& model, const SeenWindow& seen,
                                                    const FaceLook& look, const ZrGeMatrix3d* place = nullptr)
{
    const bool hasPictures = seen.isMoving && !model.pictures().empty();
    // A look that fills shows pictures and silhouettes itself. Otherwise there must be pictures in
    // a moving view, or silhouettes to draw.
    if (look.fills || (!hasPictures && !look.style.silhouetteEdges))
        return nullptr;
    FaceLook pictures = FaceLook::ofPicturesAlone();
    // Without pictures to show, the facets serve for nothing but the border and come out blank. Of
    // the style only the silhouette settings are taken over.
    pictures.fillsNothing = !hasPictures;
    pictures.style.silhouetteEdges = look.style.silhouetteEdges;
    pictures.style.silhouetteColor = look.style.silhouetteColor;
    pictures.style.silhouetteWidth = look.style.silhouetteWidth;
    return facesOf(model, seen, pictures, place);
}

std::shared_ptr<ShownFaces> facesOf(SpaceModel& model, const SeenWindow& seen, const FaceLook& look,
                                    const ZrGeMatrix3d* place)
{
    const auto faces = std::make_shared<ShownFaces>(seen, look);
    FacePainting(model, seen.projection, *faces, place).run();
    faces->pictures = picturesOf(model, seen, look, place);
    // Shadows are cast from the model where it was gathered, so they would not fit one that is
    // shown at `place`.
    if (!seen.isMoving && !place) {
        castShadows(*faces, model);
        drawSilhouettes(*faces);
    }
    return faces;
}

void addFaces(ShownFaces& faces, SpaceModel& model, const SeenWindow& seen)
{
    // Adds to what is there: the `pictures`, shadows and silhouettes of `faces` are not renewed.
    FacePainting(model, seen.projection, faces).run();
}

void fillAnew(ShownFaces& faces, const DisplayRect& part, SpaceModel& model, const ZrViewport& viewport)
{
    // Clears depths and colours but not the outlines, which `runIn` needs to keep those of objects
    // elsewhere.
    faces.clear(part);
    FacePainting(model, viewport.projection(), faces).runIn(part);
    faces.pictures = picturesOf(model, SeenWindow(viewport), faces.look);
    // For the whole picture, not just the part: what has changed there may cast its shadow outside
    // it.
    castShadows(faces, model);
    drawSilhouettes(faces);
}

void addPixels(const FacePixels& pixels, const DisplayRect& place, const ZrViewport& viewport,
               DrawingMode mode)
{
    constexpr int wordCount = 17, cornerCount = 4, byAlpha = 2, smooth = 1;
    const ViewScale& scale = viewport.scale();
    // Whole units from the corner of the sheet: at 1000 units per display unit, a place of 2.5 on
    // a sheet that starts at 2 becomes 500.
    const auto unit = [&](double way) { return std::llround(way * scale.unitsPerDisplay); };
    const std::int64_t left = unit(place.xMin - scale.sheet.xMin),
                       right = unit(place.xMax - scale.sheet.xMin),
                       bottom = unit(place.yMin - scale.sheet.yMin),
                       top = unit(place.yMax - scale.sheet.yMin);
    // Clockwise from the top left, x before y. The nine words after these eight are zero.
    const std::int64_t corners[wordCount] = {left, top, right, top, right, bottom, left, bottom};
    ZrDisplay::curDisplay()->AddLgscImage(viewport.index(), corners, cornerCount, pixels.width, pixels.height,
                                          pixels.colours.data(), mode, byAlpha, smooth, {});
}
