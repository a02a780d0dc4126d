/*
 * Lets the user select outlines, reads each as a Profile with an area or with pieces of curve, and
 * makes bodies of them. askProfiles gives whole entities to profileOf, picked edges and faces to
 * addParts and mesh faces to addMeshFaces; makeBodies later makes a solid where there is an area
 * and a surface where there is none. Whether closed curves keep their area depends on one flag
 * that outlasts the command and is applied while reading, so askModeAgain has to read the entities
 * once more. For a loft, tips and joined sections are collected during the selection and
 * joinSections merges them afterwards.
 */
#include "surfaces/profiles.h"

#include <algorithm>
#include <iterator>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/boundary_command.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbXline.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/fronts.h"
#include "geometry/nurbs.h"
#include "geometry/plane.h"
#include "modeler/mesh.h"
#include "modeler/seat.h"
#include "modeler/shape_drawing.h"
#include "modeler/shape_kernel.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selection/forced_parts.h"
#include "selection/ZrEidSelHandler.h"
#include "solids/areas.h"
#include "solids/creation_geometry.h"
#include "surfaces/bodies.h"
#include "surfaces/message_names.h"
#include "throat/machine.h"

// The pointers are borrowed from the pieces and are good only as long as the profile keeps them.
Line Profile::line() const
{
    Line line;
    for (const auto& piece : pieces)
        line.push_back(piece.get());
    return line;
}

zr::SurfaceSource sourceOf(const Profile& profile, zr::SurfaceSource::Role role)
{
    return {profile.source, role, profile.edge};
}

// Without an area there must be at least one piece, as the first is taken unasked.
ZrGePoint3d Profile::middle() const
{
    if (!area)
        return pieces.front()->startPoint();
    zr::AreaProperties properties;
    area->getAreaProp(properties);
    return properties.centroid;
}

// An area knows its normal. For lines it is computed from the pieces and then turned to the front
// of the entity they came from; an edge of a body names no entity here and is turned by the
// world's Z axis.
std::optional<ZrGeVector3d> Profile::normal() const
{
    ZrGeVector3d normal;
    if (area)
        return area->getNormal(normal) == Zorv::eOk ? std::optional(normal) : std::nullopt;
    const std::optional<ZrGeVector3d> across = zr::normalOf(line());
    if (!across)
        return {};
    const ZrDbObjectPointer<ZrDbEntity> drawn(isPart ? ZrDbObjectId() : source);
    return zr::facing(*across, drawn ? ZrDbRegion::frontOf(*drawn) : ZrGeVector3d::kZAxis);
}

// Only the pieces count, not the area: a profile read with Takes::Closed has no pieces and leaves
// the block as it was constructed.
ZrGeBoundBlock3d Profile::room() const
{
    ZrGeBoundBlock3d room;
    for (const auto& piece : pieces)
        room.extend(piece->boundBlock());
    return room;
}

static bool makesSurfaces = false; // of closed curves, until the user chooses anew

// The present choice is offered as default, and the flag changes only when a keyword comes back.
// False means cancelled, with the flag as it was.
static bool askMode()
{
    const Answer answer =
        askWord(Message::AskModeOfBodies, {.byDefault = makesSurfaces ? L"SUrface" : L"SOlid"});
    if (answer.isOption())
        makesSurfaces = answer.is(L"SUrface");
    return !answer.isCancelled();
}

// The word itself isn't looked at: whatever keyword arrives here leads to the question about the
// mode, and then the selection goes on.
static WordAnswer chooseMode(const ZrString&, SSet&)
{
    return askMode() ? WordAnswer::AsksAgain : WordAnswer::Ends;
}

// Takes::Lines is missing on purpose of the rule, not of openness: lines get no area, so there is
// no choice between solid and surface to offer.
static bool mayBeOpen(Takes takes)
{
    return takes == Takes::OpenToo || takes == Takes::OpenAndMeshFaces;
}

// What is made of construction lines would reach farther than any view.
static bool hasEnds(const ZrDbEntity& entity)
{
    return ZrDbCurve::cast(&entity) && !ZrDbRay::cast(&entity) && !ZrDbXline::cast(&entity);
}

// Closed wants areas alone and gets no pieces. Lines gets pieces alone, so a region, which is no
// curve, comes back empty there and is refused by the caller.
static Profile profileOf(const ZrDbEntity& entity, Takes takes)
{
    Profile profile{entity.objectId(), takes == Takes::Lines ? nullptr : areaOf(entity)};
    if (takes != Takes::Closed && (hasEnds(entity) || profile.area))
        entity.getEdges(profile.pieces);
    // Only now, after the pieces were read: a region counts above because it has an area. A circle
    // taken while surfaces are chosen thus ends with pieces and no area, and makeBodies makes a
    // surface of it.
    if (mayBeOpen(takes) && makesSurfaces)
        profile.area.reset();
    return profile;
}

// Who wants a solid of it has clicked two corners in the wrong order.
static bool isCrossedOutline(const ZrDbEntity& entity, const Profile& profile, Takes takes)
{
    const auto* const curve = ZrDbCurve::cast(&entity);
    // Only a closed curve that gave no area although a solid is wanted can be a crossed one. Where
    // surfaces are chosen the missing area is the rule and says nothing.
    if (!curve || !curve->isClosed() || profile.area || makesSurfaces || !mayBeOpen(takes))
        return false;
    const std::unique_ptr<ZrGeCurve3d> shape(curve->toGeCurve());
    ZrGePlane plane;
    return shape && shape->isPlanar(plane) && zr::crossesItself(*shape, plane);
}

// As its corners lie in its plane.
static std::unique_ptr<ZrDbRegion> areaOfFace(const ZrDbSubDMesh& mesh, const ZrDbFullSubentPath& face)
{
    ZrGePlane plane;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel || mesh.getFacePlane(face, plane) != Zorv::eOk)
        return nullptr;
    const zr::MeshTables& tables = mesh.mesh()->tables();
    std::vector<ZrGePoint3d> corners;
    // Subentities count from 1, the face table from 0. Each corner is dropped onto the plane, so
    // that the outline is flat even where the mesh's face is slightly warped.
    for (const int corner : tables.face(static_cast<int>(face.subentId().index()) - 1))
        corners.push_back(plane.closestPointTo(tables.points[static_cast<std::size_t>(corner)]));
    // The first corner is repeated to close the outline: four corners make five points.
    corners.push_back(corners.front());
    const ZrGePolyline3d outline(std::move(corners));
    const std::vector<zr::SharedShape> areas = kernel->areas({&outline});
    auto area = std::make_unique<ZrDbRegion>();
    // Exactly one area must come out; an outline that gives none or several makes no profile.
    return areas.size() == 1 && area->setShape(areas.front()) == Zorv::eOk ? std::move(area) : nullptr;
}

// A face without an area is passed over here. If none of the picked faces serves, the list hasn't
// grown, and askProfiles goes on to try the mesh as a whole.
static void addMeshFaces(const ZrDbSubDMesh& mesh, const ent_id& entry, std::vector<Profile>& profiles)
{
    for (const subent_id& part : *entry.parts) {
        const ZrDbFullSubentPath face(entry.entity, part.id);
        if (std::unique_ptr<ZrDbRegion> area = areaOfFace(mesh, face))
            profiles.push_back({entry.entity, std::move(area), {}, face});
    }
}

// Null: the shape has no inside.
static ZrGeVector3d outwardsOf(const zr::SharedShape& shape, int face, const ZrDbRegion& area)
{
    // The region's normal may point to either side, so a ray decides. It starts a little inside
    // the face's rim and a little off the face along the normal, and its hits with the solid are
    // counted.
    ZrGeVector3d normal;
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    const std::vector<int> edges = shape->edgesOf(face);
    if (!shape->isSolid() || edges.empty() || area.getNormal(normal) != Zorv::eOk)
        return {};
    // Measured by the solid's size: a box with a diagonal of 1000 gives a step of 0.01, small
    // against the shape but clear of the face itself.
    const double little = (shape->box().maxPoint() - shape->box().minPoint()).length() * 1e-5;
    const zr::Sight onFace = kernel.intoFace(shape, edges.front(), face);
    const ZrGePoint3d above = onFace.point + (onFace.direction + normal) * little;
    // An odd count means that the start lies within the solid. In a cube, with the normal pointing
    // inwards, the ray meets the opposite wall once and the normal is turned round; pointing
    // outwards it meets nothing and the normal stays.
    const bool isInside = kernel.rayHits(shape, above, normal).size() % 2 == 1;
    return isInside ? -normal : normal;
}

static void addParts(const zr::SharedShape& shape, const ent_id& entry, Takes takes,
                     std::vector<Profile>& profiles)
{
    const std::vector<int> edges =
        shape ? zr::visibleEdges(*shape) : std::vector<int>(); // as they are counted
    // One profile for each part that serves, so three picked edges become three profiles. All of
    // them are marked as parts, which keeps used() from offering the whole body for deletion.
    for (const subent_id& part : *entry.parts) {
        const int number = static_cast<int>(part.id.index()) - 1;
        Profile profile{entry.entity};
        profile.isPart = true;
        if (part.id.type() == ZrDb::kEdgeSubentType && number >= 0 &&
            number < static_cast<int>(edges.size())) {
            // The picked number counts visible edges from 1, while the profile keeps the number in
            // the shape's own tables. Index 3 becomes 2 here, and edges[2] tells the real edge.
            profile.edge = edges[static_cast<std::size_t>(number)];
            profile.pieces.push_back(shape->edgeCurve(profile.edge));
        } else if (part.id.type() == ZrDb::kFaceSubentType && takes != Takes::Lines && zr::shapeKernel()) {
            const zr::ShapeResult flat = zr::shapeKernel()->flatFace(shape, number);
            profile.area = std::make_unique<ZrDbRegion>();
            // A face that gives no flat shape, or one the region doesn't accept, is dropped before
            // it reaches the list.
            if (!flat.shape || profile.area->setShape(flat.shape) != Zorv::eOk)
                continue;
            profile.outwards = outwardsOf(shape, number, *profile.area);
        } else {
            continue;
        }
        profiles.push_back(std::move(profile));
    }
}

bool closedCurvesMakeSolids()
{
    return !makesSurfaces;
}

bool askModeAgain(std::vector<Profile>& profiles)
{
    if (!askMode())
        return false;
    // An area that was dropped can't be had back from the pieces, so the entity is read anew under
    // the new mode. Parts and joined sections are left alone, because reading the whole entity
    // would replace the picked edge or lose the other pieces.
    for (Profile& profile : profiles)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(profile.source);
            entity && !profile.isPart && profile.joined.empty())
            profile = profileOf(*entity, Takes::OpenToo);
    return true;
}

// --- Other sections of a loft ---

// One behind the other, in whatever order they come.
static bool hangTogether(const std::vector<Profile>& lines)
{
    const auto meet = [](const ZrGePoint3d& a, const ZrGePoint3d& b) { return a.distanceTo(b) < 1e-6; };
    std::vector<const ZrGeCurve3d*> loose;
    for (const Profile& line : lines)
        for (const auto& piece : line.pieces)
            loose.push_back(piece.get());
    // No pieces at all count as not hanging together.
    if (loose.empty())
        return false;
    // The chain starts with the last piece and grows at both ends. With pieces 0-1, 2-3 and 1-2 it
    // starts as 1-2, takes 0-1 at its start, then 2-3 at its end, and nothing is left loose.
    ZrGePoint3d start = loose.back()->startPoint(), end = loose.back()->endPoint();
    loose.pop_back();
    for (bool goesOn = true; goesOn && !loose.empty();) {
        goesOn = false;
        for (const ZrGeCurve3d* const each : loose) {
            const ZrGePoint3d first = each->startPoint(), last = each->endPoint();
            goesOn = meet(end, first) || meet(end, last) || meet(start, first) || meet(start, last);
            if (!goesOn)
                continue;
            // The piece's other end becomes the new end of the chain, whichever way the piece
            // runs.
            if (meet(end, first) || meet(end, last))
                end = meet(end, first) ? last : first;
            else
                start = meet(start, first) ? last : first;
            // Erasing invalidates the loop over the loose pieces, so it must be left at once; the
            // outer loop starts it again.
            std::erase(loose, each);
            break;
        }
    }
    return loose.empty();
}

// Asks with Takes::Lines and without other sections, so this inner selection offers no keywords
// and can't call itself again.
static WordAnswer askJoined(SSet& given, OtherSections& others)
{
    const std::vector<Profile> lines = askProfiles(Message::AskEdgesToJoin, Takes::Lines);
    if (lines.empty())
        return WordAnswer::AsksAgain;
    if (!hangTogether(lines)) {
        say(Message::EdgesDontJoin);
        return WordAnswer::AsksAgain;
    }
    // Noted only after the lines have proved to hang together, so a refused attempt leaves no
    // section behind.
    std::vector<zr::SurfaceSource>& section = others.joined.emplace_back();
    for (const Profile& line : lines)
        section.push_back(sourceOf(line));
    // The inner selection is handed to the outer one as its own. askProfiles then reads these
    // entities like others, and the noted sources tell joinSections which of them belong together.
    given = documentSelections()->previous;
    return WordAnswer::Gives;
}

static WordAnswer hearWord(const ZrString& word, SSet& given, OtherSections& others)
{
    if (word.equalsNoCase(L"Join"))
        return askJoined(given, others);
    if (!word.equalsNoCase(L"Point"))
        return chooseMode(word, given);
    LocalPoint tip;
    const Answer answer = askPoint(Message::AskTip, tip);
    // A typed tip is no entity and can't join the selection, so it is kept aside with a null id
    // and the question comes again.
    if (answer.isGiven())
        others.tips.push_back({inWorld(tip)});
    return answer.isCancelled() ? WordAnswer::Ends : WordAnswer::AsksAgain;
}

// Where the first of them stands.
static void joinSections(std::vector<Profile>& profiles, const OtherSections& others)
{
    for (const std::vector<zr::SurfaceSource>& section : others.joined) {
        const auto belongs = [&](const Profile& each) {
            return std::ranges::any_of(section, [&](const zr::SurfaceSource& source) {
                return source.object == each.source && source.edge == each.edge;
            });
        };
        // Members are found by object and edge together, as two edges of one solid differ only in
        // the edge. If all members were refused while reading, the section is skipped.
        const auto first = std::ranges::find_if(profiles, belongs);
        if (first == profiles.end())
            continue;
        // A joined section is a line even if its first member alone enclosed an area.
        first->area.reset();
        for (auto each = std::next(first); each != profiles.end();) {
            if (!belongs(*each)) {
                ++each;
                continue;
            }
            // Pieces move over in the order of the profiles. Only the later members go into
            // joined, since the first is already named by its own source. Erasing behind it leaves
            // the iterator to the first valid.
            std::ranges::move(each->pieces, std::back_inserter(first->pieces));
            first->joined.push_back(sourceOf(*each));
            each = profiles.erase(each);
        }
    }
}

// Asks until at least one profile comes out or the user gives up, in which case the list is empty.
// Each entry of the selection is read as tip, mesh faces, parts or whole entity; what gives
// nothing is counted and told after the round.
std::vector<Profile> askProfiles(unsigned question, Takes takes, OtherSections* others)
{
    if (mayBeOpen(takes) && muttering()) // what was chosen last may be hours ago
        say(makesSurfaces ? Message::BecomeSurfaces : Message::BecomeSolids);
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(question);
    if (others) {
        prompts.addPrompt = Question(Message::AskMoreLoftSections).text(); // the tip of a cone comes last
        prompts.keywords = rcCoreOptions(question);
        prompts.onKeyword = [others](const ZrString& word, SSet& given) {
            return hearWord(word, given, *others);
        };
    } else if (mayBeOpen(takes)) {
        prompts.keywords = rcCoreOptions(question);
        prompts.onKeyword = chooseMode;
    }
    std::vector<Profile> profiles;
    // Where only lines serve, or sections, a click on a solid means its edge.
    const int flags = SelectionFlag::InSpace | (takes == Takes::Closed ? 0 : SelectionFlag::OffersParts) |
                      (takes == Takes::Lines || others ? SelectionFlag::TakesParts : 0);
    const PiecesAreNoAnswer facesFirst;
    // A round that brought only refused things, or only tips, leaves the list empty and the
    // selection starts again.
    while (profiles.empty()) {
        if (ZrEidSelHandler().MakeEntitySelection(flags, RejectBit::ForReading, prompts) < 1)
            return {};
        int refused = 0, crossed = 0;
        for (const ent_id& each : documentSelections()->previous) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            const std::size_t before = profiles.size();
            // Points serve only for a loft. They are neither profiles nor refused, so the count
            // below is skipped.
            if (const ZrDbPoint* const point = others ? ZrDbPoint::cast(entity.object()) : nullptr) {
                others->tips.push_back({point->position(), each.entity});
                continue;
            }
            if (const auto* const mesh = ZrDbSubDMesh::cast(entity.object());
                mesh && takes == Takes::OpenAndMeshFaces && each.hasParts())
                addMeshFaces(*mesh, each, profiles);
            const auto* const shaped = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
            const bool takesParts = shaped && each.hasParts() && takes != Takes::Closed;
            // Parts of a shaped entity replace the entity. Otherwise it is read as a whole, but
            // only if no mesh face was added for it just before.
            if (takesParts)
                addParts(shaped->shape(), each, takes, profiles);
            else if (profiles.size() == before && entity) {
                Profile profile = profileOf(*entity, takes);
                if (isCrossedOutline(*entity, profile, takes)) {
                    // Counted apart from the refused ones, so that the user hears the real reason
                    // and hears it once.
                    ++crossed;
                    continue;
                }
                if (profile.area || !profile.pieces.empty())
                    profiles.push_back(std::move(profile));
            }
            // Adds one for an entry that left the list as long as before. A solid with three
            // picked parts of which one served isn't counted.
            refused += profiles.size() == before;
        }
        // Only after the whole selection is read, as the members of a section may lie anywhere in
        // it.
        if (others)
            joinSections(profiles, *others);
        const bool hasSome = !profiles.empty();
        if (refused > 0)
            sayOfRest(hasSome, takes == Takes::Closed ? Message::ProfilesRefused : Message::NoProfiles,
                      refused);
        if (crossed > 0)
            sayShortfall(Message::ProfilesCross, crossed);
        if (profiles.empty() && usrbrk())
            return {};
    }
    ZrDbObjectIdArray outlines, lines;
    for (const Profile& profile : profiles)
        (profile.area ? outlines : lines).append(profile.source);
    tellIfWide(outlines);
    if (mayBeOpen(takes))
        tellIfWidthIsLost(lines);
    return profiles;
}

// Compares the direction in which each piece ends with the one in which the next begins. A right
// angle, about 1.57, is a corner; a bend up to 0.02, a little over one degree, passes as smooth.
// Neighbours that don't run end to start are passed over.
static std::vector<ZrGePoint3d> cornersOf(const Profile& line)
{
    constexpr double smooth = 0.02; // radians
    const auto wayAt = [](const ZrGeCurve3d& piece, double place) {
        ZrArray<ZrGeVector3d> ways;
        piece.evalPoint(place, 1, ways);
        return ways[0];
    };
    std::vector<ZrGePoint3d> corners;
    for (std::size_t i = 1; i < line.pieces.size(); ++i) {
        const ZrGeCurve3d &before = *line.pieces[i - 1], &next = *line.pieces[i];
        if (before.endPoint().isEqualTo(next.startPoint()) &&
            wayAt(before, before.interval().upperBound()).angleTo(wayAt(next, next.interval().lowerBound())) >
                smooth)
            corners.push_back(next.startPoint());
    }
    return corners;
}

// A corner was kept if an edge of the new bodies still passes through it. The rest of them were
// bent smoothly and are counted.
void tellIfCornersAreRounded(const std::vector<Profile>& lines, const std::vector<ZrDbObjectId>& made)
{
    constexpr double asSeen = 1e-4; // of the line's size
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    for (const ZrDbObjectId id : made)
        if (const ZrDbObjectPointer<ZrDbEntity> body(id); body)
            body->getEdges(edges);
    int rounded = 0;
    for (const Profile& line : lines) {
        const ZrGeBoundBlock3d room = line.room();
        // For a line whose room has a diagonal of 500 an edge within 0.05 of the corner counts as
        // touching it.
        const double near = asSeen * (room.maxPoint() - room.minPoint()).length();
        const auto isKept = [&](const ZrGePoint3d& corner) {
            return std::ranges::any_of(edges,
                                       [&](const auto& edge) { return edge->distanceTo(corner) < near; });
        };
        const std::vector<ZrGePoint3d> corners = cornersOf(line);
        rounded += static_cast<int>(corners.size() - std::ranges::count_if(corners, isKept));
    }
    // Where nothing was made there are no edges and every corner would seem rounded, so nothing is
    // said.
    if (rounded > 0 && !made.empty())
        sayLoss(Message::CornersAreRounded, rounded);
}

FailureText reasonFor(const Profile& profile, Zorv::ErrorStatus status)
{
    switch (status) {
    // One status covers two cases: a line with a normal spans a plane, one without is taken as
    // straight.
    case Zorv::eNothingThere: return profile.normal() ? Message::LiesInOnePlane : Message::LiesInOneLine;
    case Zorv::eOutlineCrosses: return Message::RunsThroughItself;
    case Zorv::eNotPlanar: return Message::TaperNeedsPlane;
    case Zorv::eNoRadiusLeft: return Message::TaperIsTooSteep;
    case Zorv::eBlendTooLarge: return Message::CornersAreTooClose;
    default: return {};
    }
}

static void tellFailures(int count, FailureText reason)
{
    if (count == 0)
        return;
    say(Message::ProfilesFailed, count);
    if (reason)
        say(reason);
}

static std::vector<ZrDbObjectId> makeSurface(const Profile& line, const RecipeOf& recipeOf,
                                             Zorv::ErrorStatus& status)
{
    std::optional<zr::SurfaceRecipe> surface = recipeOf(line);
    // A missing recipe is reported like a shape that came to nothing, so that reasonFor finds
    // words for it.
    if (!surface) {
        status = Zorv::eNothingThere;
        return {};
    }
    // The line goes before the path or axis that the recipe already names, and before the shape is
    // computed. The recipe is this line's own copy, so the next line starts without it.
    surface->sources.insert(surface->sources.begin(), sourceOf(line));
    const zr::ShapeResult made = zr::shapeOf(*surface);
    status = made.status;
    return addSurface(made.shape, *surface);
}

static std::vector<ZrDbObjectId> makeSolid(const Profile& profile, const MakeSolid& make,
                                           Zorv::ErrorStatus& status)
{
    auto solid = std::make_unique<ZrDb3dSolid>();
    // Ownership passes to the drawing below, yet the id is needed afterwards, so a plain pointer
    // is kept.
    const ZrDb3dSolid* const added = solid.get();
    status = make(*solid, profile);
    if (status != Zorv::eOk || !addToDrawing(std::move(solid)))
        return {};
    return {added->objectId()};
}

void makeBodies(const std::vector<Profile>& profiles, const MakeSolid& solid,
                const zr::SurfaceRecipe& surface, ZrDbObjectId path, FailureText ifCrossing)
{
    // The same recipe serves for each line; makeSurface adds the line to a copy.
    makeBodies(
        profiles, solid, [&](const Profile&) { return surface; }, path, ifCrossing);
}

void makeBodies(const std::vector<Profile>& profiles, const MakeSolid& solid, const RecipeOf& surface,
                ZrDbObjectId path, FailureText ifCrossing)
{
    int failed = 0;
    FailureText reason;
    CreationGeometry used{{}, {path}};
    for (const Profile& profile : profiles) {
        Zorv::ErrorStatus status = Zorv::eOk;
        const std::vector<ZrDbObjectId> made =
            profile.area ? makeSolid(profile, solid, status) : makeSurface(profile, surface, status);
        failed += made.empty();
        // A part pairs a null id with its body, so the solid it was picked from isn't among what
        // may be erased.
        for (const ZrDbObjectId each : made)
            used.profiles.push_back({profile.used(), each});
        // A break leaves before anything is told or deleted: bodies made so far stay, and so do
        // their sources.
        if (usrbrk())
            return;
        // The last known reason wins, and a failure without one doesn't wipe out an earlier one.
        // The caller's own words go before the general ones for a crossing.
        if (ifCrossing && status == Zorv::eOutlineCrosses)
            reason = ifCrossing;
        else if (const FailureText own = reasonFor(profile, status))
            reason = own;
    }
    tellFailures(failed, reason);
    deleteCreationGeometry(std::move(used));
}

void finishOne(const std::vector<Profile>& profiles, const std::vector<ZrDbObjectId>& made,
               std::vector<ZrDbObjectId> paths, FailureText reason)
{
    // Nothing was made, so all profiles count as failed and no source is offered for deletion.
    if (made.empty())
        return tellFailures(static_cast<int>(profiles.size()), reason);
    CreationGeometry used{{}, std::move(paths)};
    // Every profile had a share in every body: two profiles and three surfaces give six pairs.
    for (const Profile& profile : profiles)
        for (const ZrDbObjectId each : made)
            used.profiles.push_back({profile.used(), each});
    deleteCreationGeometry(std::move(used));
}
