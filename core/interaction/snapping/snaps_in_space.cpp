/*
 * Provides the object snaps for vertices, edges, faces and knots in space as custom modes. A table
 * describes them; for each entry a Mode registers itself with the manager and hangs its Info on
 * the classes of objects concerned, which then answers with points, while its Glyph draws the
 * marker. Which modes run is kept in 3DOSMODE, and followMode carries each change of it over to
 * the manager. The modes exist from init3dOsnaps until term3dOsnaps.
 */
#include "snapping/snaps_in_space.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <numbers>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrApColorSettings.h"
#include "database/curves/snap_points.h"
#include "database/custom_snaps.h"
#include "database/drawing_faces.h"
#include "database/local_points.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbSpline.h"
#include "geometry/curves3d.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiWorldDraw.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "requests/drawing_face.h"
#include "settings/preference_block.h"
#include "snapping/bent_faces.h"
#include "snapping/message_names.h"
#include "snapping/object_snap.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewaids/viewport_colours.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int noneRuns = 0x1; // of 3DOSMODE
constexpr int knots = 0x10, faceCentre = 0x8, nearFace = 0x40;
// Masks over the bits of the table: 0x68 is centre, perpendicular and nearest (0x8, 0x20, 0x40),
// 0x6 is vertex and edge middle (0x2, 0x4).
constexpr int ofFaces = 0x68, ofEdges = 0x6;

using Line = std::vector<ZrGePoint2d>; // in halves of a marker's size

Line round()
{
    // Steps of 15 degrees; the loop includes the last corner, which falls on the first and closes
    // the figure.
    constexpr int corners = 24;
    Line points;
    for (int i = 0; i <= corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        points.emplace_back(std::cos(angle), std::sin(angle));
    }
    return points;
}

// Modes, glyphs and infos keep references to these entries, so the table must outlive them.
const struct Kind {
    int bit;
    const wchar_t *name, *infoClass;
    unsigned localName, tip;
    int asked; // of the pieces of a curve; 0: they have none
    std::vector<Line> figure;
} kinds[] = {
    {0x2,
     L"ZVERt",
     L"ZrDb3dVertexCustomOsnapInfo",
     Message::VertexSnap,
     Message::VertexSnapTip,
     zr::SnapEnd,
     {{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}}}},
    {0x4,
     L"ZMID",
     L"ZrDb3dMidpointCustomOsnapInfo",
     Message::EdgeMiddleSnap,
     Message::EdgeMiddleSnapTip,
     zr::SnapMiddle,
     {{{-1, -1}, {1, -1}, {0, 1}, {-1, -1}}}},
    {0x8,
     L"ZCEN",
     L"ZrDb3dCenterCustomOsnapInfo",
     Message::FaceCentreSnap,
     Message::FaceCentreSnapTip,
     0,
     {round()}},
    {knots,
     L"ZKNOt",
     L"ZrDb3dKnotCustomOsnapInfo",
     Message::KnotSnap,
     Message::KnotSnapTip,
     0,
     {round(), {{-1, -1}, {1, 1}}, {{-2, 0}, {2, 0}}}},
    {0x20,
     L"ZPERp",
     L"ZrDb3dPerpCustomOsnapInfo",
     Message::FacePerpendicularSnap,
     Message::FacePerpendicularSnapTip,
     zr::SnapPerpendicular,
     {{{0, -1}, {0, 0}, {-1, 0}}, {{-1, 0}, {-1, -1}, {0, -1}}}},
    {0x40,
     L"ZNEAr",
     L"ZrDb3dNearCustomOsnapInfo",
     Message::NearFaceSnap,
     Message::NearFaceSnapTip,
     zr::SnapNearest,
     {{{-1, -1}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}}}},
    {noneRuns, L"ZNONe", L"ZrDb3dNoneCustomOsnapInfo", Message::NoSpaceSnap, Message::NoSpaceSnapTip, 0, {}},
};

class Glyph : public ZrGiGlyph
{
public:
    explicit Glyph(const Kind& kind) : m_kind(kind) {}

    Zorv::ErrorStatus setLocation(const ZrGePoint3d& place) override
    {
        m_place = place;
        return Zorv::eOk;
    }
    // False leaves the drawing to subViewportDraw, because the size depends on the scale of the
    // viewport.
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    const Kind& m_kind;
    ZrGePoint3d m_place;
};

void Glyph::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    draw->subEntityTraits().setTrueColor(entityColourFor(*viewport, InterfaceColour::ModelSpaceSnapMarker));
    // Keeps the marker's size in pixels at any zoom: with a size of 5 and 0.2 units per pixel,
    // half is 1, and a corner at (-1, 1) lies one unit to the left and one up.
    const double half = prefs().DizuDiveSize * viewport->scale().displayPerPixel;
    for (const Line& line : m_kind.figure) {
        std::vector<ZrGePoint3d> corners;
        for (const ZrGePoint2d& corner : line)
            corners.emplace_back(m_place.x + corner.x * half, m_place.y + corner.y * half, 0);
        draw->geometry().polylineDc(static_cast<unsigned>(corners.size()), corners.data());
    }
}

// Middle of the area.
ZrGePoint3d centreOf(const std::vector<ZrGePoint3d>& outline)
{
    // Sums the triangles that fan out from the first corner, weighted by their signed areas, so
    // that outlines with notches come out right. For a square of side 2 both cross products are 4
    // and whole is 8; the moment is (4,2) * 32 + (2,4) * 32 = (192,192), which divided by 3 * 64
    // gives the middle (1,1). The outline must enclose some area.
    const ZrGePoint3d& from = outline.front();
    ZrGeVector3d whole, moment;
    std::vector<ZrGeVector3d> areas;
    for (std::size_t i = 2; i < outline.size(); ++i)
        whole += areas.emplace_back((outline[i - 1] - from).crossProduct(outline[i] - from));
    for (std::size_t i = 2; i < outline.size(); ++i)
        moment += ((outline[i - 1] - from) + (outline[i] - from)) * areas[i - 2].dotProduct(whole);
    constexpr int corners = 3;
    return from + moment / (corners * whole.dotProduct(whole));
}

// Edges answer where the pointer meets them, and the flat face under the pointer wherever it is met.
class Info : public ZrDbCustomOsnapInfo
{
public:
    explicit Info(const Kind& kind) : m_kind(kind) {}

    // Goes from the most specific answer to the most general: a bent face, a flat face, then knots
    // and edges. The marker decides between the first two and the last, as 0 means that the
    // pointer is on no edge.
    Zorv::ErrorStatus getOsnapInfo(ZrDbEntity* entity, long long marker, const ZrGePoint3d& pick,
                                   const ZrGePoint3d& last, const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points,
                                   ZrArray<int>&) override
    {
        if (is3DOSnapIsOff(m_kind.bit))
            return Zorv::eNotApplicable;
        // A bent face of another object under the pointer doesn't count, and the search goes on
        // with this entity.
        if (const auto bent = !marker && m_kind.bit & ofFaces ? bentFaceUnder(pick) : std::nullopt;
            bent && bent->entity == entity->objectId())
            return onBentFace(*bent, last, points);
        const bool hasFaces =
            entity->queryX(ZrDbDynamicUCSPE::desc()) || entity->isKindOf(ZrDbBlockReference::desc());
        if (hasFaces && !marker)
            return onFace(*entity, pick, last, points);
        // On an edge of something with faces only vertex and middle are answered; the other kinds
        // need the pointer on a face.
        if (hasFaces && !(m_kind.bit & ofEdges))
            return Zorv::eNotApplicable;
        const auto* const spline = ZrDbSpline::cast(entity);
        // Knots don't depend on where the pointer is: they are handed over together, and the
        // choice among them is the caller's.
        if (m_kind.bit == knots && spline)
            for (const double knot : spline->curve().knots().values())
                points.append(spline->curve().evalPoint(knot));
        // Kinds that ask nothing of curves, such as the centre of a face, skip the edges and end
        // as not applicable unless knots were found.
        std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
        if (m_kind.asked && entity->getEdges(edges, false) == Zorv::eOk)
            for (const auto& edge : edges)
                zr::snapPoints(*edge, m_kind.asked, pick, last, points);
        return points.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
    }

private:
    Zorv::ErrorStatus onBentFace(const BentFace& face, const ZrGePoint3d& last,
                                 ZrArray<ZrGePoint3d>& points) const
    {
        if (m_kind.bit == faceCentre)
            points.append(face.centre());
        else if (m_kind.bit == nearFace)
            points.append(face.place);
        else if (const auto foot = face.footOf(last))
            points.append(*foot);
        return points.isEmpty() ? Zorv::eNotApplicable : Zorv::eOk;
    }
    Zorv::ErrorStatus onFace(const ZrDbEntity& entity, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                             ZrArray<ZrGePoint3d>& points) const
    {
        const auto face =
            m_kind.bit & ofFaces ? faceUnder(LocalPoint::fromWorld(pick).numbers()) : std::nullopt;
        // The face in front may belong to another object, which then has to answer itself.
        if (!face || face->entity != entity.objectId())
            return Zorv::eNotApplicable;
        const ZrGeVector3d up = face->plane.xAxis().crossProduct(face->plane.yAxis());
        // The foot of the last point on the face's plane: from (1,2,7) to a plane through (0,0,3)
        // with up as (0,0,1) it goes back by 4, to (1,2,3). It isn't held to the outline and may
        // lie beside the face.
        points.append(m_kind.bit == faceCentre ? centreOf(face->outline)
                      : m_kind.bit == nearFace ? face->place
                                               : last - up * (last - face->place).dotProduct(up));
        return Zorv::eOk;
    }

    const Kind& m_kind;
};

// Classes of objects that have edges or faces in space.
std::array<ZrRxClass*, 10> kindsInSpace()
{
    // Registering and removing both go through this list, so that a mode takes its extension off
    // the very classes it was put on.
    return {ZrDb3dPolyline::desc(),   ZrDbSpline::desc(),        ZrDb3dSolid::desc(), ZrDbRegion::desc(),
            ZrDbPolyFaceMesh::desc(), ZrDbPolygonMesh::desc(),   ZrDbFace::desc(),    ZrDbSubDMesh::desc(),
            ZrDbSurface::desc(),      ZrDbBlockReference::desc()};
}

// Ties one entry of the table to the manager and to the classes of objects. Both are given
// addresses of this object or its members, so it must not move while it is registered.
class Mode : public ZrDbCustomOsnapMode
{
public:
    explicit Mode(const Kind& kind)
        : m_kind(kind), m_class(newZrRxClass(kind.infoClass, L"ZrDbCustomOsnapInfo")),
          m_name(rcCoreMsg(kind.localName)), m_tip(rcCoreMsg(kind.tip)), m_glyph(kind), m_info(kind)
    {
        // In the body, when name, glyph and info are complete, since from here on others can reach
        // them.
        for (ZrRxClass* const each : kindsInSpace())
            each->addX(m_class, &m_info);
        zrdbCustomOsnapManager()->addCustomOsnapMode(this);
    }
    ~Mode() override
    {
        // In the reverse order: the manager lets go first, then the extensions are removed, and
        // last goes the class under which they were filed.
        zrdbCustomOsnapManager()->removeCustomOsnapMode(this);
        for (ZrRxClass* const each : kindsInSpace())
            each->delX(m_class);
        deleteZrRxClass(m_class);
    }

    int bit() const { return m_kind.bit; }
    const wchar_t* localModeString() const override { return m_name; }
    const wchar_t* globalModeString() const override { return m_kind.name; }
    const ZrRxClass* entityOsnapClass() const override { return m_class; }
    ZrGiGlyph* glyph() const override { return &m_glyph; }
    const wchar_t* tooltipString() const override { return m_tip; }

private:
    const Kind& m_kind;
    ZrRxClass* const m_class;
    const ZrString m_name, m_tip;
    // Mutable because glyph() is const but hands out a pointer through which the place is set.
    mutable Glyph m_glyph;
    Info m_info;
};

// Held by pointer so that growth of the vector leaves the registered addresses valid.
std::vector<std::unique_ptr<Mode>> modes;
} // namespace

static void followMode()
{
    const int chosen = getSysVarInt(L"3DOSMODE");
    ZrDbCustomOsnapManager& running = *zrdbCustomOsnapManager();
    for (const auto& mode : modes) {
        // The bit for none beats the rest: 0xA runs vertex and face centre, 0xB runs nothing. The
        // mode for none is itself never switched on here.
        const bool runs = mode->bit() != noneRuns && !(chosen & noneRuns) && (chosen & mode->bit());
        // Only modes whose state differs are switched, so that an unchanged one isn't activated
        // twice.
        if (runs != running.isActive(mode->localModeString()))
            running.activateOsnapMode(mode->localModeString(), runs);
    }
}
// Registered while the program loads; until the modes are made, a change of the variable finds an
// empty list and does nothing.
[[maybe_unused]] static const bool followsMode = whenVariableChanges(L"3DOSMODE", followMode);

void init3dOsnaps()
{
    // The base class has to exist before the modes derive their own classes from it by name.
    ZrDbCustomOsnapInfo::rxInit();
    for (const Kind& kind : kinds)
        modes.push_back(std::make_unique<Mode>(kind));
    // The variable may have its value already, and no change would announce it.
    followMode();
}

void term3dOsnaps()
{
    // Must come while the manager and the object classes still exist, as the destructors sign off
    // from both.
    modes.clear();
}

int bitOf3dOsnap(const ZrDbCustomOsnapMode* mode)
{
    // Compared by address, so a mode from elsewhere, or null, gives 0; is3DOsnapMode relies on
    // that, as no entry of the table has the bit 0.
    const auto own = std::ranges::find(modes, mode, &std::unique_ptr<Mode>::get);
    return own == modes.end() ? 0 : (*own)->bit();
}
bool is3DOsnapMode(const ZrDbCustomOsnapMode* mode)
{
    return bitOf3dOsnap(mode);
}

bool snapsToEdgesInSpace(const ZrDbCustomOsnapMode* mode)
{
    return bitOf3dOsnap(mode) & ofEdges;
}

bool is3DOSnapIsOff(int bit)
{
    // With the bit for none set, a mode still answers if it is among the working ones.
    return (getSysVarInt(L"3DOSMODE") & noneRuns) &&
           std::ranges::none_of(workingOsmodes, [&](const auto* mode) { return bitOf3dOsnap(mode) == bit; });
}
