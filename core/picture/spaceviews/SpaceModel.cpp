#include "spaceviews/SpaceModel.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHostApplicationServices.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "regeneration/draw_order.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/polygon_output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "regeneration/takers.h"
#include "spaceviews/SeenColours.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// Takes the faces of what is drawn.
class FaceGathering
{
public:
    FaceGathering(ZrViewport& viewport, SpaceModel& model) : m_viewport(viewport), m_model(model) {}

    bool takeDrawing() // all that the viewport shows. False: the user interrupts
    {
        return run(kMainMode, [this] { return takeAll(); });
    }
    void takeCopies(DrawingMode mode, const std::function<void()>& draw)
    {
        run(mode, [&] {
            draw();
            whitenSolid(0, nullptr);
            if (!m_model.m_faces.empty())
                m_model.m_objects.push_back({nullptr, 0, m_model.m_faces.size(), m_isSeenThrough});
            return true;
        });
    }

private:
    template <class Draw> bool run(DrawingMode mode, const Draw& draw)
    {
        running = this;
        m_viewport.regenMarks().type = RegenMarks::HiddenLines;
        const ZrScopeGuard putBack([&] {
            m_viewport.regenMarks().type = RegenMarks::Screen;
            running = nullptr;
        });
        const LooseGraphicsScope loose(mode);
        const VectorTakerScope noVectors(nullptr);
        const PolygonTakerScope faces([](const std::vector<ZrGePoint3d>& face) { running->add(face); });
        return draw();
    }

    bool takeAll()
    {
        constexpr std::size_t betweenLooks = 100;
        std::size_t drawn = 0;
        for (ZrDbStub* const each : entitiesInDrawOrder(m_viewport.isPaperspace() ? curDwg->paperSpaceId()
                                                                                  : curDwg->modelSpaceId())) {
            const std::size_t first = m_model.m_faces.size();
            m_isSeenThrough = false;
            if (!regenEntity(each) ||
                (++drawn % betweenLooks == 0 && zrdbHostApplicationServices()->userBreak(true)))
                return false;
            whitenSolid(first, ZrDbFace::cast(each->slowObject()));
            if (m_model.m_faces.size() > first)
                m_model.m_objects.push_back({each->actual(), first, m_model.m_faces.size(), m_isSeenThrough});
        }
        return true;
    }

    // Light doesn't show the shape of black faces, as they would be on paper. Flat fills stay like lines.
    void whitenSolid(std::size_t first, const ZrDbFace* single)
    {
        constexpr std::uint32_t white = 0xFFFFFF;
        const std::vector<std::size_t> faces = std::exchange(m_foreground, {});
        if (faces.empty() || (!single && isFlat(first)))
            return;
        for (const std::size_t face : faces)
            m_model.m_faces[face].colour |= white;
    }
    bool isFlat(std::size_t first) const // the faces from there on lie in one plane
    {
        constexpr double tolerance = 1e-6;
        const auto corners = m_model.corners(m_model.m_faces[first]);
        ZrGeVector3d normal;
        for (std::size_t i = 1; i + 1 < corners.size(); ++i)
            normal += (corners[i] - corners[0]).crossProduct(corners[i + 1] - corners[0]);
        const ZrGePoint3d start = corners[0];
        return std::all_of(m_model.m_corners.begin() + m_model.m_faces[first].firstCorner,
                           m_model.m_corners.end(), [&](const ZrGePoint3d& corner) {
                               const ZrGeVector3d way = corner - start;
                               return std::abs(way.dotProduct(normal)) <=
                                      tolerance * way.length() * normal.length();
                           });
    }

    void add(const std::vector<ZrGePoint3d>& face)
    {
        const ZrRfSubsData& state = outputState();
        if (state.isUnseen || layerCache()[state.layer].isHidden() || m_viewport.isLayerFrozen(state.layer))
            return;
        const auto alpha = static_cast<std::uint32_t>(regenContext().traits().look().transparency.alpha());
        m_isSeenThrough |= alpha < 255;
        if (m_colours.isForeground(state.colour) && !TextShownWhole::isInForce())
            m_foreground.push_back(m_model.m_faces.size());
        m_model.m_faces.push_back(
            {static_cast<std::uint32_t>(m_model.m_corners.size()), static_cast<std::uint32_t>(face.size()),
             alpha << 24 | m_colours(state.colour), state.colour, TextShownWhole::isInForce()});
        m_model.m_corners.insert(m_model.m_corners.end(), face.begin(), face.end());
    }

    static inline FaceGathering* running = nullptr;
    ZrViewport& m_viewport;
    SpaceModel& m_model;
    const SeenColours m_colours;
    bool m_isSeenThrough = false;
    std::vector<std::size_t> m_foreground; // faces of the object that have the colour of plain lines
};

bool SpaceModel::serves(const ZrViewport& viewport) const
{
    constexpr double closest = 0.5; // then curves need more pieces
    return OnlyViewChanges::isInForce() && m_isForPaper == static_cast<bool>(plotgen) &&
           viewport.scale().displayPerPixel > m_pixel * closest;
}

namespace
{
// How near to the eye the face is at that place; nothing: it lies elsewhere, or is seen on edge.
std::optional<double> depthAt(const std::vector<ZrGePoint3d>& seen, const ZrGePoint2d& place)
{
    bool isInside = false;
    ZrGeVector3d normal;
    for (std::size_t i = 0; i < seen.size(); ++i) {
        const ZrGePoint3d &a = seen[i], &b = seen[(i + 1) % seen.size()];
        if ((a.y > place.y) != (b.y > place.y) && place.x < a.x + (b.x - a.x) * (place.y - a.y) / (b.y - a.y))
            isInside = !isInside;
        normal += (a - seen[0]).crossProduct(b - seen[0]);
    }
    if (!isInside || normal.z == 0)
        return {};
    return seen[0].z - (normal.x * (place.x - seen[0].x) + normal.y * (place.y - seen[0].y)) / normal.z;
}
} // namespace

ZrDbStub* SpaceModel::seenAt(const ViewProjection& projection, const ZrGePoint2d& place) const
{
    ZrDbStub* first = nullptr;
    double nearest = -INFINITY;
    std::vector<ZrGePoint3d> seen;
    for (const Object& object : m_objects)
        for (const Face& face : faces(object)) {
            const std::span around = corners(face);
            if (face.isText || std::ranges::any_of(around, [&](const ZrGePoint3d& corner) {
                    return projection.isBehindEye(corner);
                }))
                continue;
            seen.clear();
            for (const ZrGePoint3d& corner : around)
                seen.push_back(projection.toDisplay(corner));
            if (const auto depth = depthAt(seen, place); depth && *depth > nearest) {
                nearest = *depth;
                first = object.entity;
            }
        }
    return first;
}

// Each object is round by itself.
const std::vector<RoundedFacets::Facet>& SpaceModel::facets()
{
    if (!m_facets.empty())
        return m_facets;
    RoundedFacets rounded;
    for (const Object& object : m_objects) {
        for (const Face& face : faces(object))
            rounded.add(corners(face), face.colour);
        const std::vector<RoundedFacets::Facet> facets = rounded.take();
        m_facets.insert(m_facets.end(), facets.begin(), facets.end());
    }
    return m_facets;
}

void SpaceModel::add(const std::vector<std::vector<ZrGePoint3d>>& faces, std::uint32_t colour)
{
    constexpr std::uint32_t opaque = 255;
    const ComplexColor lines = ComplexColor::rgb(colour >> 16 & 255, colour >> 8 & 255, colour & 255);
    const std::size_t first = m_faces.size();
    for (const std::vector<ZrGePoint3d>& face : faces) {
        m_faces.push_back({static_cast<std::uint32_t>(m_corners.size()),
                           static_cast<std::uint32_t>(face.size()), colour, lines, false});
        m_corners.insert(m_corners.end(), face.begin(), face.end());
    }
    m_objects.push_back({nullptr, first, m_faces.size(), colour >> 24 < opaque});
}

std::shared_ptr<SpaceModel> SpaceModel::of(ZrViewport& viewport)
{
    std::shared_ptr<SpaceModel>& kept = viewport.regenMarks().model;
    if (kept && kept->serves(viewport))
        return kept;
    kept = nullptr;
    const auto made = std::make_shared<SpaceModel>();
    made->m_pixel = viewport.scale().displayPerPixel;
    made->m_isForPaper = plotgen;
    if (!FaceGathering(viewport, *made).takeDrawing())
        return nullptr;
    return kept = made;
}

std::shared_ptr<SpaceModel> SpaceModel::ofCopies(ZrViewport& viewport, DrawingMode mode,
                                                 const std::function<void()>& draw)
{
    const auto made = std::make_shared<SpaceModel>();
    FaceGathering(viewport, *made).takeCopies(mode, draw);
    return made;
}
