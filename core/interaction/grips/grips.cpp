/*
 * Makes the grips of the picked objects, finds the one under the pointer and takes each through
 * cold, hovered and hot. The state lives in one DocumentGrips per document: makeGripsOfPicked()
 * has follow() build a new list and replaceBy() swap it in, and showGripsAgain() draws it. Pointer
 * moves run from snap_to_grips() through gripUnder() to hoverOn(), which starts a timer for what a
 * resting pointer is shown. Owners are asked through callbacks that may rebuild the list, so code
 * that calls them works on copies or checks that a grip is still there.
 */
#include "grips/grips.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <tuple>

#include "application/current_drawing.h"
#include "application/pointer_position.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbMultiModesGripPE.h"
#include "database/ZrDbPartGripsPE.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "display/display_queue.h"
#include "display/display_services.h"
#include "display/pixel_conversions.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "dragging/application_grips.h"
#include "geometry/place_numbers.h"
#include "geometry/plane.h"
#include "gizmos/gizmo_queries.h"
#include "gizmos/ZrTmManager.h"
#include "grips/grip_edit.h"
#include "grips/highlight_graphics.h"
#include "grips/private/BlockGrips.h"
#include "grips/private/grip_squares.h"
#include "grips/private/GripModes.h"
#include "grips/private/group_frames.h"
#include "grips/private/HoveredGrip.h"
#include "grips/private/OtherScales.h"
#include "grips/ZrGripActionManager.h"
#include "input/CZrCoreInput.h"
#include "modeler/history.h"
#include "modeler/solid.h"
#include "modeler/spline_surface.h"
#include "regeneration/seen_surfaces.h"
#include "requests/DrawingView.h"
#include "requests/dynamic_input_mode.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selected/locked_layers.h"
#include "selected/whole_groups.h"
#include "selection/pick_first.h"
#include "snapping/DizuDive.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
struct PointOfGrip {
    ZrGePoint3d place;
    gripee claim;
    bool isRound = false;
};

// Beside the curve or surface, which follows it from afar.
bool isControlPoint(const ZrDbEntity& entity, int index)
{
    // A free-form spline numbers its fit points first: with 4 of them, indexes 0 to 3 are squares
    // and 4 onwards are round. On a surface that shows its hull every grip counts as a control
    // point.
    if (const auto* const spline = ZrDbSpline::cast(&entity))
        return spline->isFreeForm() && index >= spline->fitPointCount();
    const auto* const surface = ZrDbNurbSurface::cast(&entity);
    return surface && surface->showsHull();
}

// Its points go anywhere, though they may happen to lie in one plane.
bool isFreeInSpace(const ZrDbEntity& entity)
{
    return ZrDbPoint::cast(&entity) || ZrDbFace::cast(&entity) || ZrDb3dPolyline::cast(&entity) ||
           ZrDbSpline::cast(&entity);
}

// Squares lie in the object's plane, turned as the user's system is; those of others lie in his.
struct GripPlane {
    ZrGeVector3d xAxis = inWorld(LocalVector(1, 0, 0)), yAxis = inWorld(LocalVector(0, 1, 0));

    explicit GripPlane(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrGePlane plane;
        ZrDb::Planarity planarity{};
        // The user's axes set above stay for an object that can't be opened, is a polyline, is
        // free in space or has no single plane.
        if (!entity || ZrDbPolyline::cast(&*entity) || isFreeInSpace(*entity) ||
            entity->getPlane(plane, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar)
            return;
        // Takes from the user's x axis the part along the normal, which leaves its direction
        // within the plane. If the x axis is the normal itself nothing is left, and some
        // perpendicular has to do. The cross product then gives a y axis at right angles to both.
        const ZrGeVector3d normal = plane.normal(), flat = xAxis - normal * normal.dotProduct(xAxis);
        xAxis = flat.isZeroLength() ? normal.perpVector() : flat.normal();
        yAxis = normal.crossProduct(xAxis);
    }
};

// GRIPS 1 leaves out those that only 2 wants.
class LeftOut
{
public:
    explicit LeftOut(const ZrDbEntity& entity)
        : m_entity(entity),
          m_known(getSysVarInt(L"GRIPS") == all
                      ? nullptr
                      : ZrDbMultiModesGripPE::cast(entity.isA()->queryX(ZrDbMultiModesGripPE::desc())))
    {
    }
    bool contains(int index)
    {
        m_grip.index = index;
        return m_known && m_known->isExtra(m_entity, m_grip);
    }

private:
    static constexpr int all = 2;
    const ZrDbEntity& m_entity;
    const ZrDbMultiModesGripPE* const m_known;
    ZrDbGripData m_grip;
};

GripLook gripLook()
{
    GripLook look;
    // Without a viewport the scale and direction keep the defaults of GripLook.
    if (const ZrViewport* const viewport = GetCurVP()) {
        look.unitsPerPixel = viewport->scale().displayPerPixel;
        look.viewDirection = viewport->settings().view.direction;
    }
    look.gripSize = gripSize();
    look.showsDimensions = dynamicInputMode() != 0;
    look.hasMenus = getSysVarInt(L"GRIPMULTIFUNCTIONAL") != 0;
    return look;
}

void drawGlyph(const ZrEdGripGlyph& glyph, ZrGiViewportDraw& draw, ZrDbGripOperations::DrawType type,
               const ZrGePoint3d& place, int half)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || glyph.outline.isEmpty())
        return;
    // The outline is given in units of half a grip, so a corner at (1, -1) lies one grip size to
    // the right and one below the centre.
    const double size = half * viewport->scale().displayPerPixel;
    const ZrGePoint3d at = viewport->cvwtd(place);
    std::vector<ZrGePoint3d> corners;
    for (const ZrGePoint2d& corner : glyph.outline)
        corners.emplace_back(at.x + corner.x * size, at.y + corner.y * size, 0);
    const auto count = static_cast<unsigned>(corners.size());
    // Repeats the first corner to close the polyline. The count was taken before, as the polygon
    // needs the corners alone.
    corners.push_back(corners.front());
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    const bool isCold = type == ZrDbGripOperations::DrawType::Cold; // others have the color of all such grips
    // Hot and hovered glyphs keep the colour that the caller has set in the traits.
    if (isCold)
        traits.setTrueColor(glyph.color.entityColor());
    if (glyph.isFilled)
        draw.geometry().polygonDc(count, corners.data());
    // The filling already has the glyph's colour, so the edge of a filled cold glyph takes that of
    // ordinary grips.
    if (glyph.isFilled && isCold)
        traits.setColor(static_cast<unsigned short>(getSysVarInt(L"GRIPCOLOR")));
    draw.geometry().polylineDc(count + 1, corners.data());
}

std::shared_ptr<const ZrDbGripData> gripWith(const ZrEdGripGlyph& glyph, const ZrGePoint3d& point, int index)
{
    ZrDbGripData data{.point = point, .index = index};
    // The glyph is captured by value, since the grip outlives the array that it came from.
    data.viewportDraw = [glyph](const ZrDbGripData&, ZrGiViewportDraw& draw, ZrDbObjectId,
                                ZrDbGripOperations::DrawType type, const ZrGePoint3d& place,
                                int half) { drawGlyph(glyph, draw, type, place, half); };
    return std::make_shared<const ZrDbGripData>(std::move(data));
}

std::vector<PointOfGrip> gripPointsOf(const ent_id& entry)
{
    std::vector<PointOfGrip> grips;
    const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
    // Objects that can't be opened or lie on a locked layer get no grips, which callers see as an
    // empty list.
    if (!entity || isOnLockedLayer(*entity))
        return grips;
    LeftOut leftOut(*entity);
    const BlockGrips ofBlock(*entity);
    ZrArray<ZrEdGripGlyph> glyphs;
    // The index in a claim is the place in the object's own list of points. A point that is left
    // out still counts: if 1 of 0 to 3 is hidden, the claims are 0, 2 and 3. Points of parts are
    // not filtered. Where there are fewer glyphs than points, the later grips are plain squares
    // without data.
    const auto take = [&](const ZrArray<ZrGePoint3d>& points, const ZrDbSubentId& part) {
        grips.reserve(grips.size() + static_cast<std::size_t>(points.length()));
        for (int index = 0; index < points.length(); ++index)
            if (!part.isNull() || !(leftOut.contains(index) || ofBlock.hides(index, points[index])))
                grips.push_back(
                    {points[index],
                     {entry.entity, index, part,
                      index < glyphs.length() ? gripWith(glyphs[index], points[index], index) : nullptr},
                     part.isNull() && isControlPoint(*entity, index)});
    };
    ZrArray<ZrGePoint3d> points;
    std::vector<ZrDbGripData> known;
    // Grips that come with their own data take precedence, and mere points are asked for only when
    // there are none. Picked parts skip both and are asked one by one.
    if (!entry.hasParts() && getGripData(*entity, gripLook(), known)) {
        for (int index = 0; const ZrDbGripData& each : known)
            grips.push_back(
                {each.point, {entry.entity, index++, {}, std::make_shared<const ZrDbGripData>(each)}});
    } else if (!entry.hasParts()) {
        // The lambda sees glyphs by reference, so they have to be filled before take() is called.
        glyphs = getGripPoints(*entity, points);
        ofBlock.addContent(points);
        take(points, {});
    } else {
        for (const subent_id& part : *entry.parts) {
            points.clear();
            getPartGripPoints(*entity, ZrDbFullSubentPath(entry.entity, part.id), points);
            take(points, part.id);
        }
    }
    return grips;
}

// Ends that were worked out in two ways, as those of a line and the arc that rounds it off, differ there.
ZrGePoint3d withoutLastDigits(const ZrGePoint3d& place)
{
    constexpr int kept = 40;             // binary digits, of 53
    constexpr double besidePowers = 1.1; // round numbers don't lie where the next digit begins
    int digits = 0;
    // The largest coordinate sets one step for all three. For 1000, frexp of 1100 gives 11 digits
    // and a step of 2^-29, about 1.9e-9, so 1000 and 1000.0000000001 become the same place. The
    // factor moves the change of step from 1024 down to about 931, away from round numbers. The 1
    // in the maximum keeps the step from shrinking near the origin.
    std::ignore = std::frexp(
        besidePowers * std::max({std::fabs(place.x), std::fabs(place.y), std::fabs(place.z), 1.}), &digits);
    const double step = std::ldexp(1., digits - kept);
    const auto rounded = [&](double each) { return std::round(each / step) * step; };
    return {rounded(place.x), rounded(place.y), rounded(place.z)};
}

class DocumentGrips
{
public:
    // Held by pointer so that a grip keeps its address while the list grows. The squares refer to
    // this very vector, so it has to be declared before them and be refilled, not exchanged for
    // another.
    std::vector<std::unique_ptr<grip>> all;
    GripSquares squares{all};
    GroupFrames frames;
    OtherScales otherScales;
    bool wasNothingPicked = false; // when they were made last: each prompt has them made

    void follow(const SSet& picked)
    {
        // Remembered before the old grips go, so that a grip that is made again for the same owner
        // and index is hot again.
        const std::vector<gripee> hot = hotOnes();
        std::vector<std::unique_ptr<grip>> made; // an application that is asked may cause others meanwhile
        std::set<ZrDbObjectId> inGroups;
        for (const ZrDbObjectIdArray& group : groupDisplayMode() ? wholeGroups(picked) : Groups()) {
            // Members of a whole group share its one grip and are passed over below, even if the
            // group gets none.
            inGroups.insert(group.begin(), group.end());
            if (auto one = gripOfGroup(group, hot))
                made.push_back(std::move(one));
        }
        // Grips of groups stand first and are not merged with others by place.
        const std::size_t ofGroups = made.size();
        zr::PlaceNumbers places;
        for (const ent_id& each : picked) {
            if (each.entity.isErased() || inGroups.contains(each.entity))
                continue;
            const GripPlane plane(each.entity);
            std::vector<PointOfGrip> points = gripPointsOf(each);
            made.reserve(std::max(made.capacity(), made.size() + points.size()));
            places.expect(places.count() + points.size());
            for (PointOfGrip& point : points) {
                // A new place gets the next number from 0 on. After 2 grips of groups the first
                // place is therefore 2, which equals made.size() and makes a new grip; a known
                // place leads to the grip that is there already. Nothing else may be added to made
                // in this loop, or the numbers no longer fit.
                const std::size_t at = ofGroups + places.of(withoutLastDigits(point.place));
                // The first object at a place decides the plane of the square, and later ones just
                // join its owners.
                if (at == made.size())
                    made.emplace_back(new grip{point.place, {}, grip::kCold, plane.xAxis, plane.yAxis});
                grip& place = *made[at];
                if (!hot.empty() && std::ranges::find(hot, point.claim) != hot.end())
                    place.mode = grip::kHot;
                place.gripees.push_back(std::move(point.claim));
                // Worked out anew with each owner: a control point that coincides with anything
                // else becomes a square.
                place.isRound = point.isRound && place.gripees.size() == 1;
            }
        }
        replaceBy(std::move(made));
    }

    // Tells objects that they have lost their last grip.
    void replaceBy(std::vector<std::unique_ptr<grip>> made)
    {
        leave();
        // Owners before, less the owners after, are those that lost their last grip. They are told
        // when the new list is in place, so a callback meets the new state. An empty list takes
        // all grips away.
        std::set<ZrDbObjectId> gone = ownersOf(all);
        all = std::move(made);
        m_pointerBefore = zredGetCurrentCursorPos();
        for (const ZrDbObjectId still : ownersOf(all))
            gone.erase(still);
        for (const ZrDbObjectId id : gone)
            tellGripStatus(id, ZrDb::kGripsGo);
    }

    void hoverOn(const grip* under)
    {
        // A grip that refuses to react is treated as if the pointer were over nothing, which also
        // cools the one that was hovered before.
        if (under && !reacts(*under))
            under = nullptr;
        if (!under && !m_mayHover) // as nearly always, and there may be many thousands
            return;
        m_mayHover = under;
        bool isAnother = false;
        for (const auto& each : all) {
            const bool isUnder = each.get() == under;
            // Hot grips stay hot, and of the rest just those whose state differs are changed.
            // While the pointer stays on one grip nothing does, so its timer runs on undisturbed.
            if (each->mode == grip::kHot || (each->mode == grip::kHover) == isUnder)
                continue;
            each->mode = isUnder ? grip::kHover : grip::kCold;
            isAnother = true;
        }
        if (!isAnother)
            return;
        leave();
        // A hot grip under the pointer starts no timer.
        if (under && under->mode == grip::kHover)
            wait();
        squares.refresh();
    }
    void leave()
    {
        DrawingView* const view = m_timer ? currentWindow() : nullptr;
        if (view)
            view->removeTimer(m_timer);
        // Cleared even when there is no window to remove the timer from. If it still fires,
        // pointerRests() finds another number and ignores it.
        m_timer = 0;
        m_hovered.reset();
    }

private:
    using Groups = std::vector<ZrDbObjectIdArray>;

    bool m_mayHover = false; // one of them
    std::optional<HoveredGrip> m_hovered;
    unsigned long long m_timer = 0; // until it is shown what the pointer rests on
    ZrPoint<int> m_pointerBefore{}; // when the grips were made: who has let one go there wants no menu

    // Who only passes a grip wants to see nothing about it.
    void wait()
    {
        if (DrawingView* const view = currentWindow())
            m_timer = view->addTimer(getSysVarInt(L"GRIPSHOVERELAPSE"), pointerRests, this, false);
    }
    static bool pointerRests(void* context, unsigned long long timer)
    {
        auto& grips = *static_cast<DocumentGrips*>(context);
        if (timer != grips.m_timer)
            return false;
        grips.m_timer = 0;
        // A copy, because the menu offered below may lead to a new list of grips.
        std::optional<grip> under;
        for (const auto& each : grips.all)
            if (each->mode == grip::kHover)
                grips.m_hovered.emplace(under.emplace(*each));
        // Brings what the resting pointer shows onto the screen before a menu opens.
        zredUpdateDisplayNoForce();
        if (under && zredGetCurrentCursorPos() != grips.m_pointerBefore)
            GripModes::offer(*under);
        return false;
    }

    // Whoever draws a grip decides whether it reacts.
    static bool reacts(const grip& place)
    {
        bool answer = true;
        // Only a cold grip asks its owners, so onHover is called as the pointer arrives and not at
        // each move on the same grip.
        if (place.mode != grip::kCold)
            return answer;
        for (const gripee& claim : place.gripees)
            if (claim.data && claim.data->onHover) {
                // Every owner with a callback is told, but only one that draws a figure has a say,
                // and among several the last decides. Plain squares react.
                const bool own = claim.data->onHover(*claim.data, claim.ent, place.gripees.size() > 1);
                answer = claim.data->hasFigure() ? own : answer;
            }
        return answer;
    }

    static std::set<ZrDbObjectId> ownersOf(const std::vector<std::unique_ptr<grip>>& grips)
    {
        std::set<ZrDbObjectId> owners;
        ZrDbObjectId last;
        for (const auto& each : grips)
            for (const gripee& claim : each->gripees)
                if (std::exchange(last, claim.ent) != claim.ent)
                    owners.insert(claim.ent);
        return owners;
    }

    // In the middle of what is seen. Null: nothing is, or nobody may move it.
    static std::unique_ptr<grip> gripOfGroup(const ZrDbObjectIdArray& members, const std::vector<gripee>& hot)
    {
        const ZrDbExtents seen = seenBox(boxesOf(members));
        if (!seen.isValid())
            return nullptr;
        auto made = std::make_unique<grip>();
        // The middle is taken in display coordinates and turned back into a world point: a seen
        // box from (100, 50) to (300, 150) has its grip at (200, 100).
        made->pt = GetCurVP()->cvdtw(seen.minPoint() + (seen.maxPoint() - seen.minPoint()) / 2);
        for (const ZrDbObjectId id : members)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity && !isOnLockedLayer(*entity))
                made->gripees.push_back({id, gripee::wholeObject});
        if (made->gripees.empty())
            return nullptr;
        // The first owner stands for all, as a group's owners become hot together.
        if (std::ranges::find(hot, made->gripees.front()) != hot.end())
            made->mode = grip::kHot;
        return made;
    }

    std::vector<gripee> hotOnes() const
    {
        std::vector<gripee> hot;
        for (const auto& each : all)
            if (each->mode == grip::kHot)
                hot.insert(hot.end(), each->gripees.begin(), each->gripees.end());
        return hot;
    }
};

// Null while there are no globals of a document, as when no drawing is open.
DocumentGrips* documentGrips()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<DocumentGrips>() : nullptr;
}

bool areWanted(const SSet& picked)
{
    const int most = getSysVarInt(L"GRIPOBJLIMIT");
    // A GRIPOBJLIMIT of 0 means no limit. With 100, a hundred objects still have grips and a
    // hundred and one have none. GRIPS 0 turns them off before anything is counted.
    return getSysVarInt(L"GRIPS") && (most == 0 || picked.countWithGroups() <= most);
}
} // namespace

void makeGripsOfPicked()
{
    DocumentGrips* const grips = documentGrips();
    const DocumentSelections* const selections = documentSelections();
    if (!grips || !selections)
        return;
    const bool isNothingPicked = selections->picked.is_empty();
    // The first time that nothing is picked still has to clear the old grips. From the second time
    // on there is nothing to do, which spares each prompt the work.
    if (std::exchange(grips->wasNothingPicked, isNothingPicked) && isNothingPicked)
        return;
    if (isNothingPicked || !areWanted(selections->picked))
        grips->replaceBy({});
    else
        grips->follow(selections->picked);
    // Hiding makes showGripsAgain() add the squares anew. A mere refresh would leave the cold ones
    // of the old list on the screen.
    grips->squares.hide(); // the old ones
    showGripsAgain();
}

void showGripsAgain()
{
    DocumentGrips* const grips = documentGrips();
    const DocumentSelections* const selections = documentSelections();
    if (!grips || !selections)
        return;
    grips->squares.areShown() ? grips->squares.refresh() : grips->squares.show();
    constexpr int withFrames = 2;
    // Stays empty unless frames are wanted, and is passed on even then, so that the frames get the
    // present state.
    std::vector<GroupBoxes> groups;
    if (!selections->picked.is_empty() && groupDisplayMode() == withFrames)
        for (const ZrDbObjectIdArray& members : wholeGroups(selections->picked))
            groups.push_back(boxesOf(members));
    grips->frames.show(std::move(groups));
    static const SSet nothing;
    // Objects that are picked but have no grips, for example because there are too many, are not
    // highlighted, and the tools below get null for them.
    const SSet& withGrips = grips->all.empty() ? nothing : selections->picked;
    grips->otherScales.show(withGrips);
    GetDocGlobals()->part<ZrExHilightHost>().highlight(withGrips);
    if (ZrTmManager* const tools = ZrTmManager::GetInstance())
        tools->doPickFirst(grips->all.empty() ? nullptr : &selections->picked);
}

void renewGrips()
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    // During a command the grips are left alone.
    if (globals && globals->document() && globals->document()->isQuiescent())
        showHandles();
}

void showHandles()
{
    makeGripsOfPicked();
    if (const DocumentSelections* const selections = documentSelections())
        doPickFirstGizmo(&selections->picked);
}

// Takes the graphics away and ends hovering, but keeps the list of grips with their modes, so
// showGripsAgain() can bring them back without asking the objects.
void hideGrips()
{
    doPickFirstGizmo(nullptr);
    if (DocumentGrips* const grips = documentGrips()) {
        grips->leave();
        if (!isGripClicked()) // its edit would draw them anew at once
            grips->squares.hide();
        grips->frames.hide();
        grips->otherScales.hide();
        GetDocGlobals()->part<ZrExHilightHost>().unhighlight();
        if (ZrTmManager* const tools = ZrTmManager::GetInstance())
            tools->doPickFirst(nullptr);
    }
}

void removeGripsOf(ZrDbObjectId entity)
{
    DocumentGrips* const grips = documentGrips();
    if (!grips)
        return;
    // A grip that others share loses this owner and stays; one without owners is destroyed, so
    // pointers from allGrips() may dangle afterwards. No owner is told here.
    std::erase_if(grips->all, [entity](const std::unique_ptr<grip>& each) {
        std::erase_if(each->gripees, [entity](const gripee& claim) { return claim.ent == entity; });
        return each->gripees.empty();
    });
    // Added anew instead of refreshed, since cold squares may have gone too.
    if (grips->squares.areShown())
        grips->squares.show();
}

// Of a solid or one of its pieces. Nothing: the grip changes no size.
static std::optional<ZrGePoint3d> startOfSize(const gripee& claim)
{
    const ZrDbObjectPointer<ZrDb3dSolid> solid(claim.ent);
    // Index 0 changes no size. The sizes of a whole solid count from 1 in the claim and from 0 in
    // the list, so index 1 is sizes[0]; an index beyond the end gives nothing.
    if (!solid || claim.index < 1)
        return {};
    if (!claim.part.isNull()) {
        const auto* const parts = ZrDbPartGripsPE::of(*solid);
        const std::vector<GripMeasure> sizes =
            parts ? parts->measures(*solid, claim.part, claim.index) : std::vector<GripMeasure>();
        return sizes.empty() ? std::nullopt : std::optional(sizes.front().from);
    }
    const std::vector<zr::SizeHandle> sizes = solid->sizeGrips();
    const auto index = static_cast<std::size_t>(claim.index) - 1;
    return index < sizes.size() ? std::optional(sizes[index].from) : std::nullopt;
}

// From here nobody sees how high a solid becomes: whoever takes hold of it there means to move it.
static bool changesDepth(const grip& place, const ZrViewport& viewport)
{
    const ZrGePoint3d at = viewport.cvwtd(place.pt);
    // True only if every owner changes a size whose start and grip lie less than a pixel apart in
    // this view, as those of a height do when seen from above. One owner without such a size makes
    // it false. gripUnder() then prefers another grip at the same spot.
    return std::ranges::all_of(place.gripees, [&](const gripee& claim) {
        const std::optional<ZrGePoint3d> start = startOfSize(claim);
        if (!start || *start == place.pt)
            return false;
        const ZrGePoint3d from = viewport.cvwtd(*start);
        return std::hypot(at.x - from.x, at.y - from.y) < viewport.scale().displayPerPixel;
    });
}

// The nearest one that the pointer touches; of those behind each other the one nearer to the user's plane.
grip* gripUnder(const ZrGePoint3d& at)
{
    DocumentGrips* const grips = documentGrips();
    const ZrViewport* const viewport = GetCurVP();
    if (!grips || !grips->squares.areShown() || !viewport)
        return nullptr;
    const ViewProjection& projection = viewport->projection();
    // Compared in display coordinates, where x and y tell what the pointer touches and z tells how
    // far a grip lies from the user's plane.
    const ZrGePoint3d place = projection.toDisplay(at);
    const bool leavesHidden = getSysVarInt(L"CULLINGOBJ");
    constexpr double alike = 1e-6; // pixels
    const double pixel = viewport->scale().displayPerPixel;
    // Begins as the reach and shrinks to the distance of the best grip so far. With a reach of 5
    // pixels, a grip at 3 is replaced by one at 2 whatever their depths, and after that one at 3
    // is passed over.
    double nearest = gripReach() * pixel;
    // Pairs compare their first part first: a grip that doesn't change the depth wins over one
    // that does, and then the smaller z distance wins. This start loses to any real grip.
    std::pair depth(true, HUGE_VAL);
    grip* found = nullptr;
    for (const auto& each : grips->all) {
        const ZrGePoint3d seen = projection.toDisplay(each->pt);
        // The larger of the two offsets, because the area that reacts is a square.
        const double distance = std::max(std::abs(seen.x - place.x), std::abs(seen.y - place.y));
        if (distance > nearest + alike * pixel)
            continue;
        const std::pair off(changesDepth(*each, *viewport), std::abs(seen.z - place.z));
        // Depth decides only between grips at practically the same distance. The tests for
        // visibility come last, so they run just for grips that would otherwise win.
        if ((distance > nearest - alike * pixel && off >= depth) || isCutAway(*viewport, each->pt) ||
            (leavesHidden && !zredCheckVertexVisible(each->pt)))
            continue;
        nearest = distance;
        depth = off;
        found = each.get();
    }
    return found;
}

// Registered as the program starts. Whoever asks whether a gizmo is pointed at learns here whether
// a grip lies under that pixel; a pixel that can't be converted counts as no grip.
[[maybe_unused]] static const bool goBeforeGizmos =
    gizmoIsPointedAt.follow([](ZrPoint<int> pointer, bool& isOnSquare) {
        ZrGePoint3d place;
        isOnSquare = CCvPixel::pixelToWorld(pointer, place, 0) && gripUnder(place);
    });

// The pointer stands on the grip that it touches.
int snap_to_grips(upacket* packet, double* point)
{
    DocumentGrips* const grips = documentGrips();
    if (!packet || !grips || !grips->squares.areShown())
        return 0;
    // The point arrives in the user's coordinates and goes back in them, while grips and the input
    // event use world coordinates. Without a grip it is left as it was and the result is 0.
    const ZrGePoint3d place = inWorld(LocalPoint(point[0], point[1], point[2]));
    grip* const under = activity().picksByWindow ? nullptr : gripUnder(place); // a window goes on over them
    // Called with null too, which ends hovering as the pointer leaves a grip or a window is being
    // picked.
    grips->hoverOn(under);
    if (!under)
        return 0;
    InputPointEvent& event = currentInputPointManager()->pointInfo();
    event.grippedPoint = event.computedPoint = under->pt;
    cvwtl(under->pt.data(), point);
    return 1;
}

bool grip::has(unsigned flag) const
{
    // A flag counts only if all owners have it. One owner without data, as a plain square's is,
    // makes the answer false.
    return std::ranges::all_of(gripees,
                               [flag](const gripee& claim) { return claim.data && claim.data->has(flag); });
}

// What those want who share it. One that several objects share can neither act nor change them.
static HotGrip askOwners(const grip& place, bool isToggled)
{
    // Once a callback has run, the grip itself may be gone, so from here on only this copy is
    // used.
    const std::vector<gripee> claims = place.gripees; // they may go meanwhile
    const bool isShared = claims.size() > 1;
    HotGrip answer = HotGrip::Stays;
    for (const gripee& claim : claims) {
        const bool acts = claim.data && claim.data->has(GripFlag::Trigger);
        // A grip that acts when clicked can't be added to a choice of hot grips: toggled, it cools
        // without its callback being called.
        if (acts && isToggled && !isShared)
            return HotGrip::Cools;
        if (!claim.data || !claim.data->onHot || (acts && isShared))
            continue;
        // Of several owners that are asked, the last one's answer counts.
        answer = claim.data->onHot(*claim.data, claim.ent, {isShared, isToggled});
        // A grip that acts has done its work with the call, and staying hot would start an edit as
        // well.
        if (acts && answer == HotGrip::Stays)
            answer = HotGrip::Cools;
    }
    return isShared && answer == HotGrip::Rebuilds ? HotGrip::Stays : answer;
}

static bool isThere(const grip* place)
{
    // Compares addresses without looking into the grip, so it may be asked about one that is
    // already destroyed.
    const std::vector<grip*> all = allGrips();
    return std::ranges::find(all, place) != all.end();
}

static bool becomeHot(grip& place, bool isToggled)
{
    documentGrips()->leave();
    // Set before the owners are asked, so a list that is rebuilt in a callback finds the grip
    // among the hot ones.
    place.mode = grip::kHot;
    const HotGrip answer = askOwners(place, isToggled);
    if (answer == HotGrip::Rebuilds) {
        // Cooled first, because follow() carries hot grips over to the new list by their owners.
        if (isThere(&place))
            place.mode = grip::kCold;
        makeGripsOfPicked();
        return false;
    }
    // A callback has rebuilt or removed the grips, so the reference must not be touched any more.
    if (!isThere(&place))
        return false;
    if (answer == HotGrip::Cools)
        place.mode = grip::kCold;
    else
        ZrGripActionManager::getZrGripActionManager()->notifyOnHot(&place);
    // True only if the grip is there and hot. After false the caller can't count on the grip's
    // existence.
    return answer == HotGrip::Stays;
}

bool heatGrip(grip& place)
{
    return place.mode == grip::kHot || becomeHot(place, false);
}

// Adds a grip to the hot ones or takes it out. Owners are told of both; when it cools their answer
// is not used, as the mode is already set.
void toggleGrip(grip& place)
{
    if (place.mode != grip::kHot) {
        becomeHot(place, true);
        return;
    }
    place.mode = grip::kCold;
    askOwners(place, true);
}

void tellHotGrips(ZrDbGripOperations::GripStatus status)
{
    // Collected first, because a callback may change the list that would otherwise still be walked
    // through.
    std::vector<gripee> told; // they may go meanwhile
    for (const grip* const each : allGrips())
        if (each->mode == grip::kHot)
            told.insert(told.end(), each->gripees.begin(), each->gripees.end());
    for (const gripee& claim : told)
        if (claim.data && claim.data->onStatus)
            claim.data->onStatus(*claim.data, claim.ent, status);
}

void coolAllGrips()
{
    if (DocumentGrips* const grips = documentGrips())
        for (const auto& each : grips->all)
            each->mode = grip::kCold;
}

bool isAnyGripHot()
{
    const DocumentGrips* const grips = documentGrips();
    return grips &&
           std::ranges::any_of(grips->all, [](const auto& each) { return each->mode == grip::kHot; });
}

std::vector<gripee> hotGripees(ZrDbObjectId entity)
{
    std::vector<gripee> hot;
    if (const DocumentGrips* const grips = documentGrips())
        for (const auto& each : grips->all)
            for (const gripee& claim : each->gripees)
                if (each->mode == grip::kHot && claim.ent == entity)
                    hot.push_back(claim);
    return hot;
}

std::set<ZrDbObjectId> ownersOfHotGrips()
{
    std::set<ZrDbObjectId> owners;
    if (const DocumentGrips* const grips = documentGrips())
        for (const auto& each : grips->all)
            if (each->mode == grip::kHot)
                for (const gripee& claim : each->gripees)
                    owners.insert(claim.ent);
    return owners;
}

void dragFigures(const std::optional<ZrGePoint3d>& place)
{
    if (DocumentGrips* const grips = documentGrips())
        grips->squares.goAlong(place);
}

// The pointers hold until the grips are made again or an owner is removed.
std::vector<grip*> allGrips()
{
    std::vector<grip*> grips;
    if (const DocumentGrips* const own = documentGrips())
        for (const auto& each : own->all)
            grips.push_back(each.get());
    return grips;
}

void showWhatProgramPicked()
{
    const DocumentSelections* const selections = documentSelections();
    // Grips that remain from an earlier choice have to go even if nothing is picked now, so both
    // must be empty to leave early.
    if (!selections || (selections->picked.is_empty() && allGrips().empty()))
        return;
    // The queued graphics are generated first, so that objects the program has just made are on
    // display before they are shown as picked.
    generateQueuedGraphics(true);
    pickedFirst().show();
    showHandles();
}
// Registers the handlers as the program starts. The chain goes on only while each registration
// returns true, so one that returned false would leave out those after it.
[[maybe_unused]] static const bool isAlongside = pickedLookDifferent.follow(renewGrips) &&
                                                 whenVariableChanges(L"GROUPDISPLAYMODE", renewGrips) &&
                                                 programHasEnded.follow(showWhatProgramPicked);
