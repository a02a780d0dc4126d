// POLYSOLID: a wall along a path that is drawn like a polyline, or along an object.
#include <algorithm>
#include <optional>
#include <vector>

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbPolyline.h"
#include "drawing/DrawnPath.h"
#include "drawing/new_curves.h"
#include "drawing/OpenEnd.h"
#include "modeler/region.h"
#include "modeler/solid.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/prompts.h"
#include "selection/ZrEntitySelector.h"
#include "solids/creation_geometry.h"
#include "solids/message_names.h"
#include "solids/solid_commands.h"
#include "solids/solid_making.h"
#include "solids/walls.h"
#include "variables/system_variables.h"

namespace
{
// Kept with the document, so the next wall in the same drawing starts with the side chosen last.
// Width and height are kept in system variables instead.
struct LastWall {
    Wall::Side side = Wall::Middle;
};

// Holds the settings of one run and the open end that its first point touched. Either a path is
// drawn piece by piece, each checked before the next is asked for, or an object that is picked
// serves as the path.
class WallCommand
{
public:
    void run()
    {
        for (;;) {
            if (muttering())
                say(Message::WallSettings, sideName(), m_wall.height, m_wall.width);
            LocalPoint first;
            // Optional so that it can end right after the question, before the path is drawn.
            std::optional<OpenEndsAllowed> mayTouch(std::in_place);
            const Answer answer = askPoint(Message::AskWallStart, first, {.layPlane = true});
            mayTouch.reset();
            if (answer.isGiven()) {
                // Has to be known before drawing begins: goOn() looks at it to choose how the next
                // point is asked for.
                m_touched = OpenEnd::ofLastPoint(inWorld(first));
                return drawFrom(first);
            }
            // Enter stands for Object.
            if (answer.isNothing() || answer.is(L"Object"))
                return buildAlongObject();
            if (answer.is(L"Height"))
                askSizeOf(m_wall.height, Message::AskWallHeight, L"PSOLHEIGHT");
            else if (answer.is(L"Width"))
                askSizeOf(m_wall.width, Message::AskWallWidth, L"PSOLWIDTH");
            else if (answer.is(L"Justify"))
                askSide();
            else
                return;
            // Otherwise the loop shows the changed settings and asks for the start again.
            if (cancel())
                return;
        }
    }

private:
    ZrString sideName() const
    {
        // The side is the index, so the order here must match the values of Wall::Side.
        constexpr unsigned names[] = {Message::WordWallMiddle, Message::WordWallLeft, Message::WordWallRight};
        return rcCoreMsg(names[m_wall.side]);
    }

    static void askSizeOf(double& size, unsigned question, const wchar_t* variable)
    {
        // The present size is offered as the default; the variable is written only when a new one
        // is given.
        if (askDistance({question, size}, size, {.notZero = true, .notNegative = true}).isGiven())
            setSysVarReal(variable, size);
    }

    void askSide()
    {
        constexpr std::pair<const wchar_t*, Wall::Side> sides[] = {
            {L"Left", Wall::Left}, {L"Center", Wall::Middle}, {L"Right", Wall::Right}};
        // An answer that is none of the three gives no row and leaves the side as it was.
        if (const auto* const side = askWord({Message::AskWallSide, sideName()}).rowIn(sides))
            GetDocGlobals()->part<LastWall>().side = m_wall.side = side->second;
    }

    void drawFrom(const LocalPoint& first)
    {
        // The guard takes the elevation back on every way out, a cancelled path included.
        const ZrScopeGuard inItsPlane([&] { elevfake(first.z); }, elevunfake);
        DrawnPath path(first);
        std::vector<ZrGeBoundBlock3d> corners;
        while (!path.isClosed()) {
            // A copy to return to when the new piece doesn't fit.
            const DrawnPath before = path;
            const Answer answer = goOn(path);
            if (answer.isNothing())
                break;
            if (answer.isCancelled())
                return;
            // Options that add no vertex and don't close the path need no check. A refused closing
            // piece leaves the path open again, so the loop goes on.
            if (path.vertices().size() > before.vertices().size() || path.isClosed())
                if (!fits(path, corners)) {
                    say(Message::WallCrosses);
                    path = before;
                }
        }
        if (path.vertices().size() > 1)
            addToDrawing(m_wall.along(*path.polyline()));
    }

    // The last piece crosses no other one. Looking at the whole wall takes long, and there is no need to as
    // long as that piece stays away from all but its neighbours. `corners` are boxes round the walls that
    // meet there.
    bool fits(const DrawnPath& path, std::vector<ZrGeBoundBlock3d>& corners) const
    {
        constexpr std::ptrdiff_t neighbours = 3;
        constexpr std::size_t corner = 3, neighbourhood = 5; // vertices
        // Where the ends meet, the last piece touches the first, so nearness to its neighbours
        // says nothing and the whole wall is tested.
        if (path.isClosed() || path.last() == path.vertices().front().point)
            return m_wall.footprint(*path.polyline()) != nullptr;
        const std::unique_ptr<ZrDbRegion> newest = m_wall.footprint(*path.end(corner));
        ZrDbExtents around;
        if (!newest || newest->getGeomExtents(around) != Zorv::eOk)
            return false;
        // One box for each piece, round it and the one before. A box left by a refused piece is
        // overwritten by the next.
        corners.resize(path.vertices().size() - 1); // the user may have gone back
        corners.back() = around.box();
        // The last three boxes cover the last four pieces, which are just those between the last
        // five vertices. With 8 vertices there are 7 boxes: the first 4 are compared, and the rest
        // is left to the footprint of the neighbourhood.
        const bool isAlone =
            std::all_of(corners.begin(), corners.end() - std::min(neighbours, std::ssize(corners)),
                        [&](const ZrGeBoundBlock3d& other) { return other.isDisjoint(around.box()); });
        return m_wall.footprint(isAlone ? *path.end(neighbourhood) : *path.polyline()) != nullptr;
    }

    Answer goOn(DrawnPath& path) const
    {
        // Closing takes three vertices, that is two pieces.
        const bool closes = path.vertices().size() > 2;
        LocalPoint point = path.last();
        // Reads path and point anew each time it is called. Where no wall can be made, the bare
        // line is shown.
        const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
            std::unique_ptr<ZrDbPolyline> line = path.polyline(&point);
            std::unique_ptr<ZrDb3dSolid> wall = m_wall.along(*line);
            if (wall)
                return wall;
            return line;
        };
        const Answer answer = path.isOpen(m_touched)
                                  ? path.askNextFrom(m_touched, Message::AskWallPoint, point, shown)
                                  : path.askNext(path.drawsArcs() ? Message::AskArcOfOutline
                                                 : closes         ? Message::AskWallPointOrClose
                                                                  : Message::AskWallPoint,
                                                 point, {.preview = shown});
        // What isn't a point goes to the path as an option; the answer is returned too, since
        // drawFrom() has to see Enter and a cancel.
        if (answer.isGiven())
            path.add(point);
        else
            path.takeOption(answer);
        return answer;
    }

    void buildAlongObject()
    {
        EntityPick pick;
        while (askObject(Message::AskWallObject, pick, {.isChanged = false}).isGiven()) {
            // The object counts as a profile, not as a path, so DELOBJ 1 is enough to erase it.
            // After a failure nothing is erased and the question comes again.
            if (const ZrDbObjectId wall = buildAlong(pick.entry.entity); !wall.isNull())
                return deleteCreationGeometry({{{pick.entry.entity, wall}}, {}});
        }
    }

    // A polyline may say itself how wide and how high the wall gets.
    ZrDbObjectId buildAlong(ZrDbObjectId id) const
    {
        const ZrDbObjectPointer<ZrDbCurve> path(id);
        if (!path) {
            say(Message::NoWallAlong);
            return {};
        }
        // A copy: a polyline 0.5 wide and 3 thick makes a wall 0.5 wide and 3 high without
        // changing the settings. Where it has no even width or no thickness, the setting holds.
        Wall wall = m_wall;
        if (const ZrDbPolyline* const line = ZrDbPolyline::cast(path.object())) {
            if (const double width = evenWidthOf(*line); isSize(width))
                wall.width = width;
            if (isSize(line->thickness()))
                wall.height = line->thickness();
        }
        std::unique_ptr<ZrDb3dSolid> solid = wall.along(*path);
        if (!solid) {
            // Whether the path crosses itself is looked at only after a failure, to give the
            // reason.
            say(wall.crossesItself(*path) ? Message::WallCrosses : Message::NoWallAlong);
            return {};
        }
        solid->setPropertiesFrom(path.object());
        // The plain pointer stays for the id, which is asked for once the solid is in the drawing.
        ZrDb3dSolid* const made = solid.release();
        return apndrZrDbEntity(made) == Zorv::eOk ? made->objectId() : ZrDbObjectId();
    }

    Wall m_wall{getSysVarReal(L"PSOLWIDTH"), getSysVarReal(L"PSOLHEIGHT"),
                GetDocGlobals()->part<LastWall>().side};
    OpenEnd m_touched; // by the first piece
};
} // namespace

void polysolidCommand()
{
    WallCommand().run();
}
