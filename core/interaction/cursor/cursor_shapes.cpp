/*
 * Works out the lines, boxes and letters that make up the cursor in one viewport. cursorAreas
 * decides by the look's type and the system variables which parts to show, and appends them in
 * order: band or rectangle, aperture, pick box and at last the crosshair's arms with their edges.
 * Crosshair reads its directions once, when it is built, and gives both the arms and the places
 * for the labels. Sizes are counted in pixels and turned into display units by displayPerPixel;
 * points of the drawing are local until seen() projects them.
 */
#include "cursor/private/cursor_shapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "application/ZrApApp.h"
#include "application/ZrApColorSettings.h"
#include "database/coordinates.h"
#include "display/display_services.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocument.h"
#include "regeneration/segment_output.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"
#include "viewaids/axis_tints.h"
#include "viewaids/overlay_lines.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "winemu/messages.h"

namespace
{
using Area = OverlayPicture::Area;
using Areas = std::vector<Area>;

ZrGePoint2d seen(const ZrViewport& viewport, const ZrGePoint3d& local)
{
    const ZrGePoint3d place = viewport.cvltd(local);
    return {place.x, place.y};
}

// half is half a side, in display units. The corners run round the square: centre (10, 10) and
// half 3 give (7, 7), (7, 13), (13, 13), (13, 7).
void addBox(Areas& areas, const ZrGePoint2d& c, double half, ComplexColor colour, bool isDashed = false)
{
    Area& box = areas.emplace_back();
    box.corners = {{c.x - half, c.y - half},
                   {c.x - half, c.y + half},
                   {c.x + half, c.y + half},
                   {c.x + half, c.y - half}};
    box.colour = colour;
    box.isDashed = isDashed;
}

// Directions on the display, to be multiplied by lengths in pixels. It holds a reference to the
// viewport, which must outlive it. Seen along the Z axis of the user's system, or with isometric
// snap, it has two flat arms brought to length 1; otherwise it is spatial, and its arms get
// shorter the more they lean towards the viewer.
class Crosshair
{
public:
    explicit Crosshair(const ZrViewport& viewport) : m_viewport(viewport), m_context(colourContext(viewport))
    {
        const bool isIsometric = getSysVarInt(L"SNAPSTYL") == 1;
        const ZrGeVector2d up = axis({0, 0, 1});
        m_isSpatial = !isIsometric && up.length() > leastLength;
        if (m_isSpatial && m_context == ZrViewport::ModelSpace)
            m_context = viewport.settings().view.mode & ViewMode::Perspective ? ZrViewport::Perspective3d
                                                                              : ZrViewport::Parallel3d;
        // A zero vector keeps the third place when Z is switched off; addTo and ends pass over it
        // by its length.
        if (m_isSpatial)
            m_arms = {axis({1, 0, 0}), axis({0, 1, 0}), prefs().CROSSHAIRZ ? up : ZrGeVector2d()};
        else
            setFlatArms(isIsometric);
    }

    ComplexColor colour() const { return ComplexColor::bgr(base()); }

    void addTo(Areas& areas, const ZrGePoint2d& centre, double gap) const
    {
        // Half length 40 gives 60 forward and 30 back in space, but 40 both ways when flat.
        const double forth = forwardLength(), back = m_isSpatial ? forth / 2 : forth;
        const double pixel = m_viewport.scale().displayPerPixel;
        const auto tints = getTintForXYZColors(base());
        for (std::size_t i = 0; i < m_arms.size(); ++i) {
            const ZrGeVector2d& arm = m_arms[i];
            if (arm.length() <= leastLength)
                continue;                                                           // it points at the viewer
            // Measured along the larger component, as the box is square: arm (0.6, 0.8) and gap 4
            // give 5, and 5 times the arm is (3, 4), on the box's edge.
            const double free = gap / std::max(std::fabs(arm.x), std::fabs(arm.y)); // ends at the box
            const ComplexColor colour = ComplexColor::bgr(isTinted() ? tints[i] : base());
            if (free < forth)
                addLine(areas, m_viewport, centre + arm * (pixel * free), centre + arm * (pixel * forth),
                        colour);
            if (free < back)
                addLine(areas, m_viewport, centre - arm * (pixel * free), centre - arm * (pixel * back),
                        colour);
        }
    }

    // Where the arms of X, Y and Z end. None: there is no such arm.
    std::vector<std::optional<ZrGePoint2d>> ends(const ZrGePoint2d& centre) const
    {
        // An arm without a place still takes its entry, since cursorLabels finds the name by
        // index.
        std::vector<std::optional<ZrGePoint2d>> places;
        for (const ZrGeVector2d& arm : m_arms)
            places.push_back(
                arm.length() > leastLength
                    ? std::optional(centre + arm * (m_viewport.scale().displayPerPixel * forwardLength()))
                    : std::nullopt);
        return places;
    }

private:
    static constexpr double leastLength = 1e-6;

    const ZrViewport& m_viewport;
    ZrViewport::Context m_context;
    std::vector<ZrGeVector2d> m_arms; // X, Y and Z as they are seen
    bool m_isSpatial = false;

    // An axis of the user's coordinate system as it is seen: the shorter, the more it points at the viewer.
    ZrGeVector2d axis(ZrGeVector3d direction) const
    {
        zrdbUcs2Wcs(direction);
        direction = m_viewport.cvwtdv(direction);
        return {direction.x, direction.y};
    }

    // Turned as the snap grid is.
    void setFlatArms(bool isIsometric)
    {
        constexpr double right = 0, up = 90, shallow = 30, steep = 150;
        constexpr double isometric[][2] = {{up, steep}, {shallow, steep}, {shallow, up}}; // SNAPISOPAIR
        const double straight[] = {right, up};
        const int plane = std::clamp(getSysVarInt(L"SNAPISOPAIR"), 0, 2);
        for (const double degrees : isIsometric ? isometric[plane] : straight) {
            // SNAPANG is in radians already. Plane 0 with SNAPANG 0 gives 90 and 150 degrees, so
            // arms (0, 1) and about (-0.87, 0.5) in the user's plane; addTo draws the opposite
            // directions as well.
            const double angle = degrees * std::numbers::pi / 180 + getSysVarReal(L"SNAPANG");
            const ZrGeVector2d arm = axis({std::cos(angle), std::sin(angle), 0});
            // Brought to length 1, so that CURSORSIZE holds in tilted views too; an arm without
            // length stays as it is, to avoid dividing by zero.
            m_arms.push_back(arm.length() > leastLength ? arm / arm.length() : arm);
        }
    }

    unsigned base() const { return settingFor(m_context, InterfaceColour::ModelCrosshair); }
    bool isTinted() const
    {
        const bool is3d = m_context == ZrViewport::Parallel3d || m_context == ZrViewport::Perspective3d;
        // Spatial arms on a sheet keep one colour, since the context there isn't one of the 3D
        // ones.
        return m_isSpatial == is3d && settingFor(m_context, InterfaceColour::ModelCrosshairTint);
    }

    // An arm that leads into space is longer on the side to which its axis points.
    double forwardLength() const { return halfLength() * (m_isSpatial ? 1.5 : 1); }

    static double halfLength() // pixels
    {
        constexpr int wholeWindow = 100, endless = 1 << 20;
        constexpr int screenWidth = 0, screenHeight = 1;
        const int size = getSysVarInt(L"CURSORSIZE");
        // The larger side of the screen counts for both directions: 1920 pixels and CURSORSIZE 5
        // give 48. From 100 on the arms are 1048576 pixels long, so that they run past the
        // window's edges.
        const int screen = std::max(GetSystemMetrics(screenWidth), GetSystemMetrics(screenHeight));
        return size >= wholeWindow ? endless : std::floor(screen * size / 100.0 / 2);
    }
};

// With a width: its outline, or filled where one looks straight at it.
bool addWideBand(Areas& areas, const ZrViewport& viewport, const CursorLook& look, const ZrGePoint3d& to,
                 ComplexColor colour)
{
    const ZrGePoint3d from = lastInputPoint();
    const ZrGeVector3d way(to.x - from.x, to.y - from.y, 0);
    if ((look.startWidth <= 0 && look.endWidth <= 0) || way.isZeroLength())
        return false;
    // Half a unit long and at right angles to the band, so that multiplying by a width moves a
    // corner by half of it. From (0, 0) to (10, 0) with widths 2 and 4 the corners are (0, -1),
    // (0, 1), (10, 2), (10, -2).
    const ZrGeVector3d side = ZrGeVector3d(-way.y, way.x, 0) / (2 * way.length());
    Area band;
    for (const ZrGePoint3d& corner : {from - side * look.startWidth, from + side * look.startWidth,
                                      to + side * look.endWidth, to - side * look.endWidth})
        band.corners.push_back(seen(viewport, corner));
    const DisplayRect& sheet = viewport.scale().sheet;
    if (!std::ranges::all_of(band.corners, [&](const ZrGePoint2d& each) {
            return sheet.contains({each.x, each.y, each.x, each.y});
        }))
        return false; // a line can be cut, and says as much
    constexpr int opaque = 255;
    band.colour = colour;
    band.fill = getSysVarInt(L"FILLMODE") && viewport.isPlanView() ? opaque : 0;
    areas.push_back(std::move(band));
    return true;
}

void addRubberBand(Areas& areas, const ZrViewport& viewport, const CursorLook& look, const ZrGePoint3d& to)
{
    const ComplexColor colour =
        ComplexColor::bgr(settingFor(colourContext(viewport), InterfaceColour::ModelRubberBand));
    // Remembered so that just the areas added here get the dash setting, however many they are.
    const std::size_t before = areas.size();
    if (!addWideBand(areas, viewport, look, to, colour))
        addLine(areas, viewport, seen(viewport, lastInputPoint()), seen(viewport, to), colour);
    const DocumentInput* const input = documentInput();
    for (std::size_t i = before; i < areas.size(); ++i)
        areas[i].isDashed = input && input->bandIsDashed;
}

void addUcsRectangle(Areas& areas, const ZrViewport& viewport, const ZrGePoint3d& to, ComplexColor colour)
{
    ZrGePoint3d from = lastInputPoint(), end = to;
    // The sides follow the axes of the user's system, so the corners are worked out there and
    // taken back: (1, 1) and (5, 4) add (5, 1) and (1, 4). These two take the height of the start.
    cvltu(from.data(), from.data());
    cvltu(end.data(), end.data());
    ZrGePoint3d corners[] = {from, {end.x, from.y, from.z}, end, {from.x, end.y, from.z}};
    for (ZrGePoint3d& corner : corners)
        cvutl(corner.data(), corner.data());
    for (int i = 0; i < 4; ++i)
        addLine(areas, viewport, seen(viewport, corners[i]), seen(viewport, corners[(i + 1) % 4]), colour);
}

void addArrow(Areas& areas, const ZrViewport& viewport, const ZrGePoint2d& tip, ComplexColor colour)
{
    constexpr int shortest = 5, longest = 18, smallWindow = 200, share = 40;
    const int height = viewport.pixelHeight();
    // 5 pixels below a height of 200, then a fortieth of the height up to 18: 400 gives 10, and
    // from 720 on it stays 18.
    const double size = (height < smallWindow ? shortest : std::min(height / share, longest)) *
                        viewport.scale().displayPerPixel;
    for (const ZrGeVector2d& way : {ZrGeVector2d(0.5, -1), ZrGeVector2d(1, -0.5), ZrGeVector2d(1.5, -1.5)})
        addLine(areas, viewport, tip, tip + way * size, colour);
}

bool isOfTheSystem() // the pointer is, so nothing is drawn for it
{
    return getSysVarInt(L"CURSORTYPE") == 1;
}

// Boxes are as large to the eye on every screen.
double onThisScreen(const wchar_t* variable, int usual)
{
    // Rounded to whole pixels, which also lets addAperture compare two such sizes exactly. 3 at
    // scaling 1.5 gives 5.
    return std::round(getSysVarInt(variable, usual) * double{zredGetDpiScalingValue()});
}

// How far object snaps look; not beside a pick box of the same size.
void addAperture(Areas& areas, const CursorLook& look, double pixel, double pickBox, ComplexColor colour)
{
    constexpr int showsSnapsOtherwise = 0x1F; // DIZUDIVE: marker, magnet, tip, tracking
    const double size = onThisScreen(L"APERTURE", 10);
    const bool isWanted = getSysVarInt(L"APBOX") || !(getSysVarInt(L"DIZUDIVE") & showsSnapsOtherwise);
    // Type Aperture gets its box in any case. Beside other cursors it needs hasAperture, a size
    // unlike the pick box, and either APBOX or none of the five bits set in DIZUDIVE.
    if (look.type == CursorType::Aperture || (look.hasAperture && isWanted && size != pickBox))
        addBox(areas, look.pointer, size * pixel, colour, true);
}
// On a white picture or filling a white cursor would be lost. So lines in the colour of the background part
// it from what it lies on, and stay away from the place that the user aims at. None on sheets: where these
// end is another background.
std::optional<ComplexColor> edgeColour(const ZrViewport& viewport)
{
    const ZrViewport::Context context = colourContext(viewport);
    if (context == ZrViewport::PaperSpace)
        return {};
    return ComplexColor::bgr(backgroundFor(context));
}

void addEdges(Areas& arms, const ZrViewport& viewport, const ZrGePoint2d& centre, ComplexColor colour)
{
    constexpr double freePixels = 8;
    const double pixel = viewport.scale().displayPerPixel;
    Areas edges;
    for (const Area& arm : arms) {
        const ZrGeVector2d way = arm.corners[1] - arm.corners[0];
        // corners[0] is taken as the end near the centre, as addTo draws it. An arm that begins 3
        // pixels out skips 5 more, so its edges begin at 8. One that is too short gets none, and
        // neither does one without length, which has no direction to shift along.
        const double skipped = std::max(freePixels * pixel - arm.corners[0].distanceTo(centre), 0.0);
        if (skipped >= way.length())
            continue;
        const ZrGePoint2d from = arm.corners[0] + way.normal() * skipped;
        const ZrGeVector2d side = ZrGeVector2d(-way.y, way.x).normal() * pixel;
        addLine(edges, viewport, from + side, arm.corners[1] + side, colour);
        addLine(edges, viewport, from - side, arm.corners[1] - side, colour);
    }
    // Inserted after the loop, as doing it inside would upset the iteration, and before the arms,
    // so that these come later in the list than the lines in the background's colour.
    arms.insert(arms.begin(), edges.begin(), edges.end());
}
} // namespace

std::vector<OverlayPicture::Area> cursorAreas(const ZrViewport& viewport, const CursorLook& look)
{
    Areas areas;
    const double pixel = viewport.scale().displayPerPixel;
    const Crosshair crosshair(viewport);
    const ZrGePoint3d to = look.bandEnd ? *look.bandEnd : viewport.cvuvtl(look.pointer);
    if (look.type == CursorType::RubberBand)
        addRubberBand(areas, viewport, look, to);
    if (look.type == CursorType::UcsRectangle)
        addUcsRectangle(areas, viewport, to, crosshair.colour());
    const ZrEdImpInputPointManager* const watchers = currentInputPointManager();
    const bool isHidden =
        look.type == CursorType::RubberBand && watchers && watchers->systemCursorDisableCount();
    // From here on it is the pointer itself. The band and the rectangle are in the list already,
    // so they show even when the pointer isn't drawn.
    if (isHidden || isOfTheSystem())
        return areas;
    if (look.type == CursorType::Arrow || look.type == CursorType::ArrowToo) {
        if (getSysVarInt(L"TABMODE"))
            addArrow(areas, viewport, look.pointer, crosshair.colour());
        return areas;
    }
    const bool picksFirst = getSysVarInt(L"PICKFIRST") || getSysVarInt(L"GRIPS");
    const bool isPickBox = look.type == CursorType::PickBox || look.type == CursorType::PickBoxToo;
    // Half a side in pixels, 0 for no box. An idle cursor has one just while PICKFIRST or GRIPS is
    // on.
    const double box =
        isPickBox || (look.type == CursorType::Idle && picksFirst) ? onThisScreen(L"PICKBOX", 3) : 0;
    // The idle box is passed as 0, so that just a real pick box can displace an aperture of equal
    // size.
    addAperture(areas, look, pixel, isPickBox ? box : 0, crosshair.colour());
    const std::optional<ComplexColor> edge = edgeColour(viewport);
    if (box > 0 && edge)
        addBox(areas, look.pointer, (box + 1) * pixel, *edge);
    if (box > 0)
        addBox(areas, look.pointer, box * pixel, crosshair.colour());
    if (isPickBox)
        return areas;
    // A list of their own, since addEdges treats each entry as an arm. box is the gap: with
    // PICKBOX 3 at scaling 1 they begin 3 pixels out, with 0 they meet in the centre.
    Areas arms;
    crosshair.addTo(arms, look.pointer, box);
    if (edge)
        addEdges(arms, viewport, look.pointer, *edge);
    areas.insert(areas.end(), arms.begin(), arms.end());
    return areas;
}

std::vector<OverlayPicture::Label> cursorLabels(const ZrViewport& viewport, const CursorLook& look)
{
    constexpr int forLetter = 22; // pixels
    const bool hasCrosshair = look.type == CursorType::Crosshair || look.type == CursorType::RubberBand ||
                              look.type == CursorType::Idle || look.type == CursorType::Aperture;
    if (!prefs().CROSSHAIRLABEL || !hasCrosshair || isOfTheSystem())
        return {};
    const ZrString names[] = {prefs().XCROSSHAIRLABEL, prefs().YCROSSHAIRLABEL, prefs().ZCROSSHAIRLABEL};
    // A letter needs room beside the end as well: an end at pixel (100, 50) also needs (122, 28)
    // inside the viewport.
    const auto fits = [&](const ZrGePoint2d& place) {
        const ZrPoint<int> pixel = viewport.displayToPixel(place);
        return viewport.PointInViewport(pixel.x, pixel.y) &&
               viewport.PointInViewport(pixel.x + forLetter, pixel.y - forLetter);
    };
    std::vector<OverlayPicture::Label> labels;
    const auto ends = Crosshair(viewport).ends(look.pointer);
    for (std::size_t i = 0; i < ends.size(); ++i)
        if (ends[i] && fits(*ends[i]))
            labels.push_back({names[i], *ends[i], {}, 0});
    return labels;
}
