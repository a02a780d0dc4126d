/*
 * Drives the program as a user would, by typed commands, clicks at pixels and held keys, and
 * checks what grips do. The fixture draws one line and picks it, so its grips stand before a test
 * begins. A click on an object picks it, a click on a grip then takes hold of it, and typed input
 * carries out the edit. Results are read back through drawn() for the objects, prompt() for
 * whether an edit is over, allGrips() for the grips and picture() for the pixels. Reactors,
 * overrules and services are local objects of the tests that use them.
 */
#include "dragging/application_grips.h"
#include "grips/ZrGripActionManager.h"
#include "modules/commands/editing_services.h"
#include "modules/dragging/cursor.h"
#include "modules/dragging/custom_grips.h"
#include "support/CurveDrafting.h"

#include "commandloop/editing_services.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/annotative_objects.h"
#include "database/classic_names.h"
#include "database/clone/cloner.h"
#include "database/entity_overrules.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbHatch.h"
#include "display/ZrDisplay.h"
#include "documents/ZrAxDocLock.h"
#include "geometry/matrices.h"
#include "grips/grips.h"
#include "grips/highlight_graphics.h"
#include "grips/ZrEdGripCommandModeServices.h"
#include "host/application.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/messages.h"
#include "scripting/selection_sets.h"
#include "selected/document_selections.h"
#include "transform/drag_picked.h"
#include "transients/transient_kinds.h"
#include "viewports/view_transforms.h"

#include <numbers>

namespace
{
// A line from 2,2 to 8,2, picked beside its grips.
class GripEdits : public CurveDrafting
{
protected:
    void SetUp() override
    {
        // The base has to set up first. In typed text a blank works like Enter: the one after 8,2
        // gives the point, and the line break then ends LINE.
        CurveDrafting::SetUp();
        type("LINE 2,2 8,2 \n");
        clickAt(4, 2);
    }
    static Pixel at(double x, double y) // where the drawing has not been zoomed
    {
        // Rows count from the top, so Y is turned over: 8,2 becomes column 712 and row 800 - 178 =
        // 622. A negative Y falls below the window, which one of the drags makes use of.
        const int pixelsPerUnit = 89, height = 800;
        return {static_cast<int>(std::lround(x * pixelsPerUnit)),
                height - static_cast<int>(std::lround(y * pixelsPerUnit))};
    }
    // Hides the clickAt of CurveDrafting. Where a test has zoomed or turned the view the fixed
    // scale no longer holds, and CurveDrafting::clickAt is called by its full name.
    void clickAt(double x, double y) { click(at(x, y)); }
};
} // namespace

TEST_F(GripEdits, ChangeTheObjectInFiveWays)
{
    // The held grip at 8,2 is the base unless B gives another. Turning by 90 sends 2,2, six to the
    // left, to six below: 8,-4. A scale distance of 6 is divided by half the length, 3, so the
    // factor is 2 and 2,2 goes to -4,2. Mirroring across the upright line through 8 gives 14,2.
    // With B 0,0 the way to 1,1 counts and takes 8,2 to 9,3.
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"8,5\n", "line 2,2 8,5\n"},
        {"MO 8,5\n", "line 2,5 8,5\n"},
        {"\n8,5\n", "line 2,5 8,5\n"}, // with Enter comes the next way
        {"\n\n90\n", "line 8,-4 8,2\n"},
        {"RO R 90 0\n", "line 8,8 8,2\n"}, // what stands at 90 comes to 0
        {"\n\n\n0.5\n", "line 5,2 8,2\n"},
        {"SC R 2 1\n", "line 5,2 8,2\n"},
        {"SC @6,0\n", "line -4,2 8,2\n"}, // shown: against half the length of the line
        {"\n\n\n\n8,5\n", "line 14,2 8,2\n"},
        {"MI 8,2 8,5\n", "line 14,2 8,2\n"}, // a mirror line has two ends, so it is asked for again
        {"B 0,0 1,1\n", "line 2,2 9,3\n"},
        {"X\n", "line 2,2 8,2\n"},
    };
    for (const auto& [typed, expected] : cases) {
        clickAt(8, 2);
        type(typed);
        EXPECT_EQ(prompt(), "Command: ") << typed;
        EXPECT_EQ(drawn(), expected) << typed;
        cancel();
        // X changes nothing, so U would reach back past this round to an older command.
        if (std::string(expected) != "line 2,2 8,2\n")
            type("U\n");
        EXPECT_EQ(drawn(), "line 2,2 8,2\n") << typed;
        // cancel() has unpicked the line; without this click the next round would find no grip at
        // 8,2.
        clickAt(4, 2);
    }
}

TEST_F(GripEdits, MakeCopies)
{
    clickAt(8, 2);
    // After C each point makes a copy. U takes back the last one, 8,8, and the empty Enter ends
    // the edit.
    type("C 8,5 8,7 8,8 U\n\n");
    EXPECT_EQ(drawn(), "line 2,2 8,2\nline 2,2 8,5\nline 2,2 8,7\n");
    type("U\n");
    EXPECT_EQ(drawn(), "line 2,2 8,2\n");
}

TEST_F(GripEdits, HoldSeveralObjects)
{
    cancel();
    type("LINE 8,2 8,5 \n");
    clickAt(4, 2);
    clickAt(8, 4);
    clickAt(8, 2); // both end there
    type("9,3\n");
    // Both ends share one grip, so a single edit keeps the corner closed and takes the two lines
    // to 9,3.
    EXPECT_EQ(drawn(), "line 2,2 9,3\nline 9,3 8,5\n");
    type("ERASE\nLINE 0,0 7,3 \nLINE 2,-1 1,4 \nFILLET R 0.3 0,0 1.5,1.5\nSELECT ALL \n");
    // Three for each line and four for the arc make ten; grips at one place count once, which
    // leaves eight. The lines are oblique, so the common ends are no round numbers and may differ
    // by rounding.
    EXPECT_EQ(allGrips().size(), 3u + 3 + 4 - 2) << "the arc has its ends in common with the lines";
}

TEST_F(GripEdits, AreThereForFewObjectsAlone)
{
    // Starts with nothing picked, so that one line keeps within the limit of 1 and the second
    // exceeds it. Both stay picked, merely without grips.
    cancel();
    type("LINE 2,4 8,4 \nGRIPOBJLIMIT 1\n");
    clickAt(4, 2);
    clickAt(4, 4);
    clickAt(8, 2); // the end of a picked line, and nothing to take hold of
    EXPECT_EQ(prompt(), "Command: ");
    cancel();
    set(L"GRIPOBJLIMIT", 100);
}

TEST_F(GripEdits, FollowProgramsThatPickOrChangeObjects)
{
    const auto farthest = [] {
        double x = 0;
        for (const grip* each : allGrips())
            x = std::max(x, each->pt.x);
        return x;
    };
    EXPECT_DOUBLE_EQ(farthest(), 8);
    // entmod changes the line without any grip edit. Its end goes from 8 to 5 while it stays
    // picked, and the grips have to follow without another pick.
    type("(setq e (entget (entlast)))\n(entmod (subst '(11 5.0 2.0 0.0) (assoc 11 e) e))\n");
    EXPECT_DOUBLE_EQ(farthest(), 5);
    type("(sssetfirst nil nil)\n");
    EXPECT_TRUE(allGrips().empty());
    type("CIRCLE 4,4 1\n(sssetfirst nil (ssget \"_X\" '((0 . \"LINE\"))))\n");
    EXPECT_DOUBLE_EQ(farthest(), 5);
    type("(sssetfirst nil (ssget \"_X\" '((0 . \"CIRCLE\"))))\n");
    EXPECT_EQ(allGrips().size(), 5u);
}

TEST_F(GripEdits, TellModulesWhatIsHeld)
{
    struct : IZrGripActionReactor {
        void onHot(const ZrGrip& grip) override
        {
            ZrGePoint3d point;
            EXPECT_TRUE(grip.isHot() && grip.getGripPoint(point));
            heard.push_back(point);
        }
        std::vector<ZrGePoint3d> heard;
    } listener;
    ZrGripActionManager& manager = *ZrGripActionManager::getZrGripActionManager();
    // The manager is handed the address of a local object, so it must be taken off again before
    // the test ends.
    manager.addReactor(&listener);
    std::vector<ZrGrip> grips;
    manager.getAllGrips(grips);
    EXPECT_EQ(grips.size(), 3u);
    int across = 0, up = 0;
    zredGetGravitySize(across, up);
    EXPECT_TRUE(across == variable<int>(L"GRIPSIZE") && up == across);
    // There is a current grip from the click that takes hold until cancel() lets go, and none
    // before or after.
    EXPECT_TRUE(manager.getCurrentGripEditorGrip().isNull());
    clickAt(8, 2);
    EXPECT_EQ(listener.heard, std::vector{ZrGePoint3d(8, 2, 0)});
    EXPECT_FALSE(manager.getCurrentGripEditorGrip().isNull());
    cancel();
    EXPECT_TRUE(manager.getCurrentGripEditorGrip().isNull());
    manager.removeReactor(&listener);
}

TEST_F(GripEdits, GoAndComeBackForModules)
{
    const ZrDbObjectId line = allGrips().front()->gripees.front().ent;
    zrediHideGrips(line);
    EXPECT_TRUE(allGrips().empty());
    // The line stays picked while its grips are hidden, so the click at its end finds nothing to
    // hold. Showing them brings the three back without a new pick.
    clickAt(8, 2);
    EXPECT_EQ(prompt(), "Command: ");
    zrediShowGrips(line);
    EXPECT_EQ(allGrips().size(), 3u);
}

// Of each line the middle alone can be taken, and takes only its end along.
TEST_F(GripEdits, AreThoseOfAnApplicationWhereItHasSome)
{
    struct Middles : ZrEdAppGripService {
        Status appGetGripPoints(const ZrDbEntity& entity, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                ZrArray<int>&) override
        {
            // For anything but a line the service declines, and the object keeps its own grips.
            // The circle further down depends on this.
            const ZrDbLine* const line = ZrDbLine::cast(&entity);
            if (!line)
                return Zorv::eNotApplicable;
            points.append(line->startPoint() + (line->endPoint() - line->startPoint()) / 2);
            return Zorv::eOk;
        }
        Status appMoveGripPointsAt(ZrDbEntity& entity, const ZrArray<int>& indices,
                                   const ZrGeVector3d& way) override
        {
            ZrDbLine* const line = ZrDbLine::cast(&entity);
            if (!line)
                return Zorv::eNotApplicable;
            EXPECT_EQ(indices, ZrArray<int>{0});
            copies += zredGetOriginalDragEntity() != nullptr;
            return line->setEndPoint(line->endPoint() + way);
        }
        int copies = 0;
    };
    {
        // Lives for this block. Once it is gone the line has its usual grips again, which the last
        // click relies on. A second registration for the same document is turned down.
        Middles middles;
        EXPECT_EQ(zredRegisterGripService(document(), &middles), Zorv::eOk);
        EXPECT_EQ(zredRegisterGripService(document(), &middles), Zorv::eKeyExists);
        cancel();
        type("CIRCLE 5,6 1\n");
        clickAt(4, 2);
        clickAt(8, 2); // no grip any more: the line is picked already
        EXPECT_EQ(prompt(), "Command: ");
        clickAt(5, 2);
        move(at(5, 3));
        type("5,4\n");
        EXPECT_EQ(drawn(), "line 2,2 8,4\ncircle 5,6 r1\n");
        EXPECT_GT(middles.copies, 0);
        EXPECT_EQ(zredGetOriginalDragEntity(), nullptr);
        clickAt(6, 6);
        clickAt(5, 6); // the circle has its own
        type("5,7\n");
        EXPECT_EQ(drawn(), "line 2,2 8,4\ncircle 5,7 r1\n");
    }
    clickAt(2, 2); // the service is gone
    type("2,3\n");
    EXPECT_EQ(drawn(), "line 2,3 8,4\ncircle 5,7 r1\n");
}

// The service knows the end of the line by a word.
TEST_F(GripEdits, AreKnownToApplicationsByDataOfTheirOwn)
{
    struct Named : ZrEdAppGripService {
        Status appGetGripPoints(const ZrDbEntity& entity, std::vector<ZrDbGripData>& grips,
                                const GripLook& look) override
        {
            EXPECT_EQ(look.viewDirection, ZrGeVector3d(0, 0, 1));
            // The data travels as a pointer to void, so the cast in appMoveGripPointsAt has to
            // name the very type made here, std::string. Nothing would notice a mismatch at
            // compile time.
            grips.push_back({ZrDbLine::cast(&entity)->endPoint(), std::make_shared<std::string>("end")});
            return Zorv::eOk;
        }
        Status appMoveGripPointsAt(ZrDbEntity& entity, const std::vector<std::shared_ptr<void>>& appData,
                                   const ZrGeVector3d& way) override
        {
            EXPECT_EQ(appData.size(), 1U);
            EXPECT_EQ(*static_cast<std::string*>(appData[0].get()), "end");
            ZrDbLine* const line = ZrDbLine::cast(&entity);
            return line->setEndPoint(line->endPoint() + way);
        }
    } named;
    EXPECT_EQ(zredRegisterGripService(document(), &named), Zorv::eOk);
    // The line was picked before the service was there; registering it is enough to bring the
    // three grips down to one.
    EXPECT_EQ(allGrips().size(), 1U);
    clickAt(8, 2);
    type("8,5\n");
    EXPECT_EQ(drawn(), "line 2,2 8,5\n");
}

// A line whose first grip turns it over at once, and whose second one has a figure of its own.
TEST_F(GripEdits, HaveTheirSayWhenTheyAreTaken)
{
    struct Turning : ZrDbGripOverrule {
        // Puts itself in charge of lines, and the destructor takes it off again; otherwise later
        // lines would call an object that is gone.
        Turning() { addOverrule(ZrDbLine::desc(), this); }
        ~Turning() override { removeOverrule(ZrDbLine::desc(), this); }
        bool isApplicable(const ZrRxObject*) const override { return true; }
        Status getGripPoints(const ZrDbEntity* entity, std::vector<ZrDbGripData>& grips,
                             const GripLook&) override
        {
            const ZrDbLine& line = *ZrDbLine::cast(entity);
            // A trigger acts in onHot as soon as it is clicked and starts no stretching, so the
            // prompt stays at Command.
            ZrDbGripData turn{.point = line.startPoint(), .flags = GripFlag::Trigger};
            turn.onHot = [](const ZrDbGripData&, ZrDbObjectId id, HotGripContext) {
                // The callback writes to the drawing, so the document is locked before the line is
                // opened. Declared first, the lock is released last, after the line has been
                // closed.
                const ZrAxDocLock lock(id.database());
                ZrDbObjectPointer<ZrDbLine> opened(id, ZrDb::kForWrite);
                const ZrGePoint3d start = opened->startPoint();
                opened->setStartPoint(opened->endPoint());
                opened->setEndPoint(start);
                // The ends have changed places, so the grips handed out before no longer fit and
                // have to be asked for anew.
                return HotGrip::Rebuilds;
            };
            ZrDbGripData end{.point = line.endPoint(), .appData = std::make_shared<int>()};
            end.onStatus = [this](const ZrDbGripData&, ZrDbObjectId, ZrDbGripOperations::GripStatus status) {
                heard += std::to_string(static_cast<int>(status));
            };
            end.viewportDraw = [this](const ZrDbGripData&, ZrGiViewportDraw&, ZrDbObjectId,
                                      ZrDbGripOperations::DrawType type, const ZrGePoint3d&,
                                      int) { drawn = type; };
            grips = {turn, end};
            return Zorv::eOk;
        }
        Status moveGripPointsAt(ZrDbEntity* entity, AppData appData, const ZrGeVector3d& way) override
        {
            EXPECT_EQ(appData.size(), 1U);
            ZrDbLine* const line = ZrDbLine::cast(entity);
            return line->setEndPoint(line->endPoint() + way);
        }
        std::string heard;
        ZrDbGripOperations::DrawType drawn = ZrDbGripOperations::DrawType::AtPointer;
    } turning;
    // The grips were made when the line was picked, before the overrule existed, so it is picked
    // again.
    cancel();
    clickAt(4, 2);
    EXPECT_EQ(allGrips().size(), 2U);
    picture();
    EXPECT_EQ(turning.drawn, ZrDbGripOperations::DrawType::Cold);
    clickAt(2, 2);
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(drawn(), "line 8,2 2,2\n");
    clickAt(2, 2); // which is its end now
    type("2,5\n");
    EXPECT_EQ(drawn(), "line 8,2 2,5\n");
    EXPECT_EQ(turning.heard, "031");
}

// Of a module that answers its grips as points.
TEST_F(GripEdits, HaveFiguresThatAModuleGivesThem)
{
    struct Marked : ZrDbGripOverrule {
        Marked() { addOverrule(ZrDbLine::desc(), this); }
        ~Marked() override { removeOverrule(ZrDbLine::desc(), this); }
        bool isApplicable(const ZrRxObject*) const override { return true; }
        Status getGripPoints(const ZrDbEntity* entity, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                             ZrArray<int>&) override
        {
            points.append(ZrDbLine::cast(entity)->startPoint());
            points.append(ZrDbLine::cast(entity)->endPoint());
            // The figures are handed over while the points are asked for, so a change to glyphs
            // shows at the next pick. That is why seen() unpicks and picks again.
            SetCustomGrips(glyphs);
            return Zorv::eOk;
        }
        ZrArray<ZrEdGripGlyph> glyphs;
    } marked;
    const auto seen = [&] {
        cancel();
        clickAt(4, 2);
        EXPECT_EQ(allGrips().size(), 2U);
        return picture();
    };
    const Imvel::Image plain = seen();
    ZrEdGripGlyph triangle;
    for (const ZrGePoint2d corner : {ZrGePoint2d(-1, -1), ZrGePoint2d(1, -1), ZrGePoint2d(0, 1)})
        triangle.outline.append(corner);
    triangle.color = ZrCmColor::fromIndex(1);
    marked.glyphs.append(triangle);
    const Imvel::Image hollow = seen();
    EXPECT_NE(hollow, plain);
    marked.glyphs[0].isFilled = true;
    EXPECT_NE(seen(), hollow);
    clickAt(2, 2);
    type("2,5\n");
    EXPECT_EQ(drawn(), "line 2,5 8,2\n");
}

// An edge that is picked alone has the grips of its polyline that lie on it.
TEST_F(GripEdits, StandAlsoOnPartsOfObjects)
{
    key(zr::Key::Escape);
    type("PLINE 2,4 8,4 8,8 \n");
    // Control makes the click take the edge from 8,4 to 8,8 instead of the whole polyline. Its two
    // ends and its middle give three grips.
    host().driver().hold(zr::Key::Control);
    clickAt(8, 7);
    host().driver().release(zr::Key::Control);
    EXPECT_EQ(allGrips().size(), 3U);
    ZrArray<ZrDbFullSubentPath> parts;
    inApplication([&] {
        heatGrip(*allGrips()[0]);
        // Hot grips are noted as paths to their parts, so they can be found and heated again after
        // cooling.
        zrediRecordPickfirstHotgrips(parts);
        coolAllGrips();
        EXPECT_FALSE(isAnyGripHot());
        zrediReheatPickfirstHotgrips(parts);
        EXPECT_TRUE(isAnyGripHot());
        coolAllGrips();
    });
    EXPECT_EQ(parts.length(), 1);
    clickAt(8, 8);
    type("9,9\n");
    clickAt(8, 4);
    type("8,3\n");
    key(zr::Key::Escape);
    type("EXPLODE L \n");
    EXPECT_EQ(drawn(), "line 2,2 8,2\nline 2,4 8,3\nline 8,3 9,9\n");
}

// The edges of a polyline can be taken in their middle when they are picked alone.
TEST_F(GripEdits, ArePlacedOnPartsByApplications)
{
    struct Edges : ZrEdAppGripService {
        Status getGripPointsAtSubentPath(const ZrDbEntity& entity, const ZrDbFullSubentPath& part,
                                         ZrArray<ZrGePoint3d>& points) override
        {
            const ZrDbPolyline* const line = ZrDbPolyline::cast(&entity);
            // Edges count from 1 and corners from 0: edge 2 runs from corner 1 to corner 2, here
            // 8,4 to 8,8, with its middle at 8,6.
            const auto first = static_cast<unsigned>(part.subentId().index() - 1);
            ZrGePoint3d from, to;
            if (!line || line->getPointAt(first, from) != Zorv::eOk ||
                line->getPointAt(first + 1, to) != Zorv::eOk)
                return Zorv::eNotApplicable;
            points.append(from + (to - from) / 2);
            return Zorv::eOk;
        }
        Status moveGripPointsAtSubentPaths(ZrDbEntity& entity, const ZrArray<ZrDbFullSubentPath>& parts,
                                           const ZrArray<int>& indices, const ZrGeVector3d& way) override
        {
            // Keeps the number of the edge if exactly one part with its first point is moved, and
            // -1 otherwise, so one number checks both lists.
            moved = parts.length() == 1 && indices == ZrArray<int>{0} ? parts[0].subentId().index() : -1;
            return entity.transformBy(ZrGeMatrix3d::translation(way));
        }
        Status appGripStatus(ZrDbEntity&, ZrDb::GripStat status) override
        {
            heard += std::to_string(status);
            return Zorv::eOk;
        }
        long long moved = 0;
        std::string heard;
    } edges;
    EXPECT_EQ(zredRegisterGripService(document(), &edges), Zorv::eOk);
    cancel();
    type("PLINE 2,4 8,4 8,8 \n");
    edges.heard.clear();
    host().driver().hold(zr::Key::Control);
    clickAt(8, 7);
    host().driver().release(zr::Key::Control);
    ASSERT_EQ(allGrips().size(), 1u);
    clickAt(8, 6);
    type("8,5\n");
    EXPECT_EQ(edges.moved, 2);
    // 0 comes once with the finished edit; 1 follows when Escape unpicks the edge.
    EXPECT_EQ(edges.heard, "0");
    key(zr::Key::Escape); // nothing is picked any more
    EXPECT_EQ(edges.heard, "01");
}

// Modules and palettes change what is picked while the program waits for a command.
TEST_F(GripEdits, FollowWhatOthersPick)
{
    const auto count = [] { return allGrips().size(); };
    EXPECT_EQ(count(), 3U);
    const ZrDbObjectId line = documentSelections()->picked.ids()[0];
    EXPECT_EQ(zredSSSetFirst(nullptr, nullptr), 1);
    EXPECT_EQ(count(), 0U);
    zds_name name, set;
    zrdbGetZdsName(name, line);
    // With no set to add to, a new one is made that holds the line, and the test has to free it.
    zredSSAdd(&name, nullptr, &set);
    EXPECT_EQ(zredSSSetFirst(&set, nullptr), ListStatus::Normal);
    EXPECT_EQ(count(), 3U);
    zredSSFree(&set);
    {
        const ZrAxDocLock lock(database());
        // The temporary pointer closes the line at the end of the statement and the lock goes at
        // the brace, so the erasing is finished before grips are counted.
        ZrDbObjectPointer<ZrDbLine>(line, ZrDb::kForWrite)->erase();
    }
    EXPECT_EQ(count(), 0U);
}

TEST_F(GripEdits, GoWithTheLayer)
{
    // M makes the layer and makes it current, so the circle lands there. Three grips of the line
    // and five of the circle make eight.
    type("-LAYER\nM\nother\n\nCIRCLE 5,6 1\n");
    clickAt(4, 2);
    clickAt(6, 6);
    EXPECT_EQ(allGrips().size(), 8U);
    // Y confirms that the current layer goes off. The circle then loses its grips and ERASE passes
    // over it, though drawn() still lists it.
    type("-LAYER\nOFF\nother\nY\n\n");
    EXPECT_EQ(allGrips().size(), 3U);
    type("ERASE\n");
    EXPECT_EQ(drawn(), "circle 5,6 r1\n");
}

TEST_F(GripEdits, KeepCopiesInARasterWhileControlIsHeld)
{
    clickAt(8, 2);
    type("C 8,4\n");
    host().driver().hold(zr::Key::Control);
    // The first copy lies 0,2 from the grip and sets a step of 2. The pointer is 0.2,5.7 away,
    // nearest to no step across and three up, so the copy ends at 8,8.
    move(at(8.2, 7.7));
    click(at(8.2, 7.7));
    host().driver().release(zr::Key::Control);
    type("\n");
    EXPECT_EQ(drawn(), "line 2,2 8,2\nline 2,2 8,4\nline 2,2 8,8\n");
}

TEST_F(GripEdits, MovesGroupsAsOne)
{
    type("LINE 2,4 8,4 \nCIRCLE 9,6 1\nGROUP ALL \n");
    // A click on one member picks the group. Lines and circle reach from 2,2 to 10,7, so the one
    // grip stands at 6,4.5.
    clickAt(4, 2);
    ASSERT_EQ(allGrips().size(), 1u); // in the middle, not at the ends
    clickAt(6, 4.5);
    type("@0,1\n");
    EXPECT_EQ(drawn(), "line 2,3 8,3\nline 2,5 8,5\ncircle 9,7 r1\n");
    // The look of mode 2 is kept for comparison: mode 1 also gives one grip but has to look
    // different. In mode 0 the members show their own grips, eleven here.
    const Imvel::Image framed = picture();
    set(L"GROUPDISPLAYMODE", 1);
    clickAt(1, 1);
    cancel();
    clickAt(4, 3);
    EXPECT_EQ(allGrips().size(), 1u);
    EXPECT_NE(picture(), framed);
    cancel();
    set(L"GROUPDISPLAYMODE", 0);
    clickAt(4, 3);
    EXPECT_GT(allGrips().size(), 6u);
    set(L"GROUPDISPLAYMODE", 2);
}

TEST_F(GripEdits, TellWhatTheNextClickWillDo)
{
    clickAt(8, 2);
    // Plain stretching has no badge. The options lead from one way to the next within the same
    // edit, and cancel() takes the badge away.
    EXPECT_FALSE(zredHasSupplementalCursorImage());
    for (const char* way : {"MO\n", "RO\n", "SC\n", "C\n"}) {
        type(way);
        EXPECT_TRUE(zredHasSupplementalCursorImage()) << way;
    }
    cancel();
    EXPECT_FALSE(zredHasSupplementalCursorImage());
}

// Ctrl, or a row of the menu, chooses what the held grip does.
TEST_F(GripEdits, HaveSeveralWays)
{
    // Control steps through the ways of a grip. At the inner corner of a polyline one press adds a
    // corner, two remove it and three lead back to stretching; at the middle of an edge the second
    // press makes an arc. Where a corner is removed, the typed 1,1 merely confirms. The lengthened
    // arc keeps its radius and ends in the direction of 1,5, at 180 degrees.
    const struct {
        const char* drawing;
        double x, y; // the grip
        int controls;
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"LINE 2,4 8,4 \n", 8, 4, 1, "9,7\n", "line 2,4 9,4\n"},
        {"PLINE 2,4 8,4 8,8 \n", 5, 4, 1, "5,3\n", "line 2,4 5,3\nline 5,3 8,4\nline 8,4 8,8\n"},
        {"PLINE 2,4 8,4 8,8 \n", 8, 8, 1, "9,9\n", "line 2,4 8,4\nline 8,4 8,8\nline 8,8 9,9\n"},
        {"PLINE 2,4 8,4 A 8,8 \n", 8, 4, 1, "10,4\n",
         "line 2,4 8,4\nline 8,4 10,4\narc 9,6 r2.236 296.565-116.565\n"},
        {"PLINE 2,4 8,4 8,8 \n", 8, 4, 2, "1,1\n", "line 2,4 8,8\n"},
        {"PLINE 2,4 8,4 8,8 \n", 5, 4, 2, "5,1\n", "arc 5,4 r3 180-0\nline 8,4 8,8\n"},
        {"PLINE 2,4 8,4 8,8 \n", 8, 4, 3, "8,3\n", "line 2,4 8,3\nline 8,3 8,8\n"}, // all round
        {"ARC C 5,5 8,5 5,8\n", 5, 8, 1, "1,5\n", "arc 5,5 r3 0-180\n"},
        {"3DPOLY 2,4 8,4 8,8 \n", 8, 4, 1, "9,6\n", "line 2,4 8,4\nline 8,4 9,6\nline 9,6 8,8\n"},
        {"3DPOLY 2,4 8,4 8,8 \n", 2, 4, 1, "1,6\n", "line 1,6 2,4\nline 2,4 8,4\nline 8,4 8,8\n"},
        {"3DPOLY 2,4 8,4 8,8 \n", 8, 4, 2, "1,1\n", "line 2,4 8,8\n"},
        {"MLINE J Z 2,4 8,4 8,8 \n", 8, 4, 1, "9,6\n", "mline 2,4 8,4 9,6 8,8\n"},
        {"MLINE 2,4 8,4 8,8 \n", 2, 4, 1, "1,6\n", "mline 1,6 2,4 8,4 8,8\n"},
        {"MLINE 2,4 8,4 8,8 \n", 8, 8, 1, "9,9\n", "mline 2,4 8,4 8,8 9,9\n"},
        {"MLINE 2,4 8,4 8,8 \n", 8, 4, 2, "1,1\n", "mline 2,4 8,8\n"},
        {"MLINE J Z 2,4 8,4 \nMLEDIT CU 3,4.5 4,4.5 \n", 2, 4, 1, "1,4\n", // the opening stays
         "line 1,4.5 2,4.5\nline 2,4.5 3,4.5\nline 4,4.5 8,4.5\nline 1,3.5 2,3.5\nline 2,3.5 8,3.5\n"},
    };
    key(zr::Key::Escape);
    // drawn() lists the whole drawing and SELECT L takes the newest object, so the cases start
    // from an empty drawing.
    type("ERASE ALL \n");
    for (const auto& c : cases) {
        type(c.drawing);
        key(zr::Key::Escape);
        type("SELECT L \n");
        clickAt(c.x, c.y);
        for (int i = 0; i < c.controls; ++i)
            key(zr::Key::Control);
        type(c.typed);
        EXPECT_EQ(prompt(), "Command: ") << c.typed;
        key(zr::Key::Escape);
        const std::string drawing = c.drawing;
        if (drawing.find("PL") != drawing.npos || drawing.find("POLY") != drawing.npos ||
            drawing.find("MLEDIT") != drawing.npos)
            type("EXPLODE L \n");
        EXPECT_EQ(drawn(), c.drawn) << c.drawing << c.controls;
        type("ERASE ALL \n");
    }
}

TEST_F(GripEdits, CommandsLeadBackToThem)
{
    // Takes hold of the grip at that place of the picked line and starts stretching, as a click
    // would. At 1,1 nothing begins.
    inApplication([] { ZrEdGripCommandModeServices::sendBackToGripStretching({8, 2, 0}); });
    type("8,5\n");
    EXPECT_EQ(drawn(), "line 2,2 8,5\n");
    inApplication([] { ZrEdGripCommandModeServices::sendBackToGripStretching({1, 1, 0}); });
    EXPECT_EQ(prompt(), "Command: ") << "there is none";
}

TEST_F(GripEdits, ShowTheirWaysInTheMenu)
{
    key(zr::Key::Escape);
    type("PLINE 2,4 8,4 8,8 \n");
    clickAt(4, 4);
    clickAt(8, 4);
    // The answer has to be laid ready before the right click that opens the menu. Removing a
    // corner asks for no point, so the edit is over with the choice.
    expect(L"menu", 9878); // without the vertex, at once
    click(at(7, 6), MouseButton::Right);
    EXPECT_EQ(prompt(), "Command: ");
    clickAt(8, 8);
    // This choice copies: 2,4 8,8 stays, 2,4 8,9 is added, and the second Enter ends the copying.
    expect(L"menu", 102); // an option of the prompt
    click(at(7, 6), MouseButton::Right);
    type("8,9\n\n");
    key(zr::Key::Escape);
    type("EXPLODE ALL \n");
    EXPECT_EQ(drawn(), "line 2,2 8,2\nline 2,4 8,8\nline 2,4 8,9\n");
    type("LINE 1,1\n5,5\n");
    click(at(7, 6), MouseButton::Right); // no menu was chosen
    EXPECT_NE(prompt(), "Command: ");
    set(L"SHORTCUTMENU", 1);
    click(at(7, 6), MouseButton::Right);
    EXPECT_EQ(prompt(), "Command: ") << "it is Enter";
    set(L"SHORTCUTMENU", 11);
}

TEST_F(GripEdits, TurnScaleAndShiftPatterns)
{
    key(zr::Key::Escape);
    // The square is erased once the hatch is made, so SELECT L and the walk both find the hatch.
    type("ERASE ALL \nPLINE 2,2 6,2 6,6 2,6 C\n-HATCH S L \nP\nANSI31\n1\n0\n\nERASE 2,3 \n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbObjectId id(walk.currentStub());
    // Opens the hatch afresh for each look and closes it at once; a pointer kept open would stand
    // in the way of the edits that write to it.
    const auto hatch = [id] { return ZrDbObjectPointer<ZrDbHatch>(id); };
    ASSERT_TRUE(hatch()) << said();
    const struct {
        int controls;
        const char* typed;
    } cases[] = {{1, "3,3\n"}, {2, "30\n"}, {3, "2\n"}};
    // Each round picks the hatch again, so the ways start from the first. One press moves the
    // origin to 3,3, two turn the pattern by 30 degrees, 0.5235988 in radians, and three set the
    // scale to 2.
    for (const auto& c : cases) {
        type("SELECT L \n");
        clickAt(4, 4);
        for (int i = 0; i < c.controls; ++i)
            key(zr::Key::Control);
        type(c.typed);
        EXPECT_EQ(prompt(), "Command: ") << c.typed;
        key(zr::Key::Escape);
    }
    EXPECT_TRUE(hatch()->originPoint().isEqualTo({3, 3}));
    EXPECT_NEAR(hatch()->patternAngle(), 0.5235988, 1e-6);
    EXPECT_DOUBLE_EQ(hatch()->patternScale(), 2);
}

// A length and an angle beside the held end, a radius beside a quadrant.
TEST_F(GripEdits, TakeTypedSizes)
{
    set(L"DYNMODE", 3);
    clickAt(8, 2);
    move(at(8, 7));
    // Tab goes from box to box. Length 3 and angle 90 are measured from the fixed end 2,2, which
    // gives 2,5. Further down, 1 in the box for the change makes the length 4 and the end 2,6.
    type("3\t\t90\n"); // length, change, angle
    EXPECT_EQ(drawn(), "line 2,2 2,5\n");
    clickAt(2, 5);
    move(at(2, 7));
    type("\t1\n"); // so much longer
    EXPECT_EQ(drawn(), "line 2,2 2,6\n");
    key(zr::Key::Escape);
    type("CIRCLE\n8,5\n1\n");
    clickAt(9, 5);
    clickAt(8, 6);
    move(at(8, 7));
    type("1.2\t\n");
    EXPECT_EQ(drawn(), "line 2,2 2,6\ncircle 8,5 r1.2\n");
    clickAt(8, 6.2);
    move(at(8, 7));
    type("1.5\n");
    EXPECT_EQ(drawn(), "line 2,2 2,6\ncircle 8,5 r1.5\n");
    key(zr::Key::Escape);
    // With the boxes on, a second point counts from the first; # makes 8,4 absolute.
    type("ERASE ALL \nPLINE 2,4 #8,4 \nSELECT L \n");
    clickAt(8, 4);
    move(at(8, 7));
    key(zr::Key::Control);
    // The pointer gives the direction, straight up, and the number gives the length, so the piece
    // added by Control ends at 8,7.
    type("3\n"); // a new piece
    key(zr::Key::Escape);
    type("EXPLODE L \n");
    EXPECT_EQ(drawn(), "line 2,4 8,4\nline 8,4 8,7\n");
    set(L"DYNMODE", 0);
}

TEST_F(GripEdits, ShowSizesWhileThePointerRestsThere)
{
    move(at(1, 6));
    const Imvel::Image before = picture();
    move(at(8, 2));
    const auto lit = [&] {
        const Imvel::Image now = picture();
        int lit = 0;
        // The line runs from column 178 to 712, so these columns show what appears along its inner
        // part.
        for (int x = 250; x < 500; ++x) // far from grip and crosshair
            for (int y = 0; y < now.height(); ++y)
                lit += now.row(y)[x] != before.row(y)[x];
        return lit;
    };
    wait(200);
    EXPECT_EQ(lit(), 0) << "it may only pass";
    wait(100);
    EXPECT_GT(lit(), 200);
    move(at(1, 6));
    EXPECT_EQ(picture(), before);
}

// The end of each line goes along X alone, asks its own question and knows no other way.
TEST_F(GripEdits, KeepToWhatTheirMakerSays)
{
    struct Level : ZrDbGripOverrule {
        Level() { addOverrule(ZrDbLine::desc(), this); }
        ~Level() override { removeOverrule(ZrDbLine::desc(), this); }
        bool isApplicable(const ZrRxObject*) const override { return true; }
        Status getGripPoints(const ZrDbEntity* entity, std::vector<ZrDbGripData>& grips,
                             const GripLook&) override
        {
            const ZrGePoint3d end = ZrDbLine::cast(entity)->endPoint();
            ZrDbGripData level{.point = end, .flags = GripFlag::NoKeywords | GripFlag::NoRubberBand};
            level.question = [](const ZrDbGripData&) { return ZrString(L"How far? "); };
            // end is captured by value, since the callback runs after getGripPoints has returned.
            // Of the place pointed at it keeps X alone: 9,7 becomes 9,2.
            level.inputPoint = [end](const ZrDbGripData&, ZrDbObjectId, const ZrGePoint3d& place) {
                return ZrGePoint3d(place.x, end.y, end.z);
            };
            level.toolTip = [](const ZrDbGripData&) { return ZrString(L"length"); };
            ZrDbGripData off{.point = ZrDbLine::cast(entity)->startPoint(), .flags = GripFlag::Disabled};
            grips = {level, off};
            return Zorv::eOk;
        }
        Status moveGripPointsAt(ZrDbEntity* entity, const ZrArray<int>& indices,
                                const ZrGeVector3d& way) override
        {
            EXPECT_EQ(indices, ZrArray<int>{0});
            ZrDbLine* const line = ZrDbLine::cast(entity);
            return line->setEndPoint(line->endPoint() + way);
        }
    } level;
    key(zr::Key::Escape);
    clickAt(4, 2);
    clickAt(2, 2);
    EXPECT_EQ(prompt(), "Command: ");
    clickAt(8, 2);
    EXPECT_EQ(prompt(), "How far? ");
    // MO is no option of this grip, so the question stands and 9,7 answers it. Later an empty
    // Enter ends the edit instead of leading to the next way.
    type("MO\n9,7\n");
    EXPECT_EQ(drawn(), "line 2,2 9,2\n");
    clickAt(9, 2);
    type("\n");
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(GripEdits, AreNudgedByKeys)
{
    const auto nudge = [this](int key, int times = 1) {
        host().driver().hold(zr::Key::Control);
        for (int i = 0; i < times; ++i)
            this->key(key);
        host().driver().release(zr::Key::Control);
    };
    set(L"SNAPMODE", 1);
    // With snap on a step is 0.5, so twice right and once up make 1,0.5.
    nudge(zr::Key::Right, 2);
    nudge(zr::Key::Up);
    EXPECT_EQ(drawn(), "line 3,2.5 9,2.5\n");
    set(L"SNAPANG", std::numbers::pi / 2);
    // Turning the snap grid by 90 degrees does not turn the keys: Left twice still leads from 3 to
    // 2.
    nudge(zr::Key::Left, 2);
    EXPECT_EQ(drawn(), "line 2,2.5 8,2.5\n");
    set(L"SNAPANG", 0.0);
    set(L"SNAPMODE", 0);
    // With snap off a step is three pixels, 3 / 89 of a unit.
    nudge(zr::Key::Down);
    const ZrDbObjectId line = documentSelections()->picked.ids()[0];
    EXPECT_NEAR(ZrDbObjectPointer<ZrDbLine>(line)->startPoint().y, 2.5 - 3 / 89.0, 1e-3);
    type("U\n");
    EXPECT_EQ(drawn(), "line 2,2.5 8,2.5\n");
    key(zr::Key::Escape);
    nudge(zr::Key::Up); // nothing is picked
    EXPECT_EQ(drawn(), "line 2,2.5 8,2.5\n");
}

// Not by their grips: with a button held on the object itself.
TEST_F(GripEdits, AreDraggedAsTheyArePicked)
{
    // Holds the button at 4,2 for a while, leaves the place with a first short move and lets go at
    // the goal. Keys held by the caller count for the whole drag.
    const auto dragTo = [this](double x, double y, MouseButton button = MouseButton::Left) {
        press(at(4, 2), button);
        wait(260);
        move(at(4, 3));
        move(at(x, y));
        lift(at(x, y), button);
    };
    // The Y of each line, rounded because a drop is no more exact than a pixel. The cast is not
    // checked, so the drawing may hold nothing but lines.
    const auto heights = [this] {
        std::string text;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            text += std::to_string(std::lround(ZrDbLine::cast(walk.impEntity())->startPoint().y)) + ' ';
        return text;
    };
    dragTo(4, 5);
    EXPECT_EQ(heights(), "5 ");
    EXPECT_EQ(prompt(), "Command: ");
    type("U\n");
    clickAt(4, 2);
    host().driver().hold(zr::Key::Control);
    dragTo(4, 4);
    host().driver().release(zr::Key::Control);
    EXPECT_EQ(heights(), "2 4 ");
    type("U\n");
    clickAt(4, 2);
    expect(L"menu", 36); // never mind
    dragTo(4, 5, MouseButton::Right);
    EXPECT_EQ(drawn(), "line 2,2 8,2\n");
    EXPECT_EQ(prompt(), "Command: ");
    dragTo(4, -2); // below the window
    EXPECT_EQ(drawn(), "line 2,2 8,2\n");
    EXPECT_EQ(prompt(), "Command: ");
    expect(L"menu", 34);
    dragTo(4, 5, MouseButton::Right);
    // Throws away what was said before, so that the next said() holds the list alone.
    said();
    type("LIST L\n\n");
    const std::string list = said();
    EXPECT_NE(list.find("INSERT"), std::string::npos) << "it has become a block";
    EXPECT_NE(list.find("X=4.01"), std::string::npos) << list;
}

// Nobody knows at the press that a drag follows: with Ctrl it takes the edge that lies there, and with
// PICKADD 0 one object in place of all.
TEST_F(GripEdits, TakeAllAlongThatWasPickedBeforeThePress)
{
    type("ERASE\nPLINE 2,2 8,2 8,5 2,5 C\nLINE 2,1 8,1\n\n");
    for (const auto& [adds, isCopied] : {std::pair{2, true}, {0, true}, {0, false}}) {
        // Both objects are picked by a window from 1,0 to 9,6 before PICKADD changes, so the
        // setting bears on the press that follows.
        clickAt(1, 0);
        clickAt(9, 6);
        set(L"PICKADD", adds);
        said();
        if (isCopied)
            host().driver().hold(zr::Key::Control);
        press(at(4, 2));
        wait(260);
        move(at(4, 3));
        move(at(4, 4));
        lift(at(4, 4));
        host().driver().release(zr::Key::Control);
        EXPECT_EQ(said().find("taken whole"), std::string::npos);
        type("MOVE 0,0 0,-1\n"); // still whole, and both
        const std::string there = isCopied ? "closed 2,1 8,1 8,4 2,4\nline 2,0 8,0\n" : "";
        // The drop lies 2.002 higher, as pixels allow. Copying leaves the originals picked, so
        // MOVE lowers those by 1 and the copies stay at 4.002. After a plain drag MOVE takes the
        // dragged objects from 4.002 to 3.002.
        const std::string gone = isCopied ? "closed 2,4.002 8,4.002 8,7.002 2,7.002\nline 2,3.002 8,3.002\n"
                                          : "closed 2,3.002 8,3.002 8,6.002 2,6.002\nline 2,2.002 8,2.002\n";
        EXPECT_EQ(drawn(), there + gone) << adds;
        // The first U takes back MOVE, the second the drag.
        type("U\nU\n");
        key(zr::Key::Escape);
    }
}

TEST_F(GripEdits, GoOnIntoAnotherDrawing)
{
    const int here = documentCount(), there = here + 1;
    newDrawing();
    activate(here);
    // Queues a step for the driver and then waits, so that it has run before the test goes on.
    const auto whenCoreWaits = [this](std::function<void()> step) {
        host().driver().then(std::move(step));
        wait(1);
    };
    // Starts a drag, takes the line along while the button is still down and changes to the other
    // drawing. The caller decides whether the button is let go before or after goOnDragging.
    const auto carry = [&] {
        clickAt(5, 2);
        press(at(4, 2));
        wait(260);
        move(at(4, 3));
        whenCoreWaits([] { EXPECT_TRUE(takeDraggedAlong()); });
        activate(there);
    };
    carry();
    whenCoreWaits(goOnDragging);
    move(at(5, 5));
    lift(at(6, 6));
    const std::string copied = drawn();
    EXPECT_EQ(copied, "line 4.002,6.005 10.003,6.005\n"); // as near as a pixel
    activate(here);
    move(at(5, 5)); // no button is held, so nothing follows
    wait(1);
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(drawn(), "line 2,2 8,2\n");
    carry();
    // The button is up before the new drawing takes over, so goOnDragging has nothing to drop and
    // the first copy remains alone.
    lift(at(6, 20)); // on the tab that brought it there
    whenCoreWaits(goOnDragging);
    EXPECT_EQ(drawn(), copied);
    EXPECT_EQ(prompt(), "Command: ");
}

// Held by the middle of its left side.
TEST_F(GripEdits, OfASolidGoOnFromASlantedViewByThePlaceThatIsHeld)
{
    const int here = documentCount(), there = here + 1;
    newDrawing();
    activate(here);
    // The escape stands in a literal of its own: the E of ERASE is a hexadecimal digit and would
    // otherwise be read as part of it.
    type("\x1b"
         "ERASE ALL \nBOX 0,0 100,120 300\n-VIEW SWISO\nVSCURRENT C\nZOOM E\n");
    const auto seenAt = [](double x, double y, double z) {
        const double local[3] = {x, y, z};
        Pixel pixel;
        localToPixel(local, &pixel.x, &pixel.y);
        pixel.y = ZrDisplay::curDisplay()->height() - 1 - pixel.y;
        return pixel;
    };
    click(seenAt(0, 40, 100));
    // Held at 0,60,150. When this place comes to 6,6, the lowest corner must lie at X 6 and at Y 6
    // - 60 = -54; the height of 150 must not lift or lower the box.
    press(seenAt(0, 60, 150));
    wait(260);
    move(seenAt(0, 30, 150));
    const auto whenCoreWaits = [this](std::function<void()> step) {
        host().driver().then(std::move(step));
        wait(1);
    };
    whenCoreWaits([] { EXPECT_TRUE(takeDraggedAlong()); });
    activate(there);
    whenCoreWaits(goOnDragging);
    move(at(5, 5));
    lift(at(6, 6));
    const ZrDbObjectPointer<ZrDbEntity> solid(zr::entitiesOf(database()->modelSpaceId()).first());
    ZrDbExtents box;
    ASSERT_TRUE(solid && solid->getGeomExtents(box) == Zorv::eOk) << said();
    constexpr double pixels = 1;
    EXPECT_NEAR(box.minPoint().x, 6, pixels);
    EXPECT_NEAR(box.minPoint().y, 6 - 60, pixels);
    EXPECT_NEAR(box.minPoint().z, 0, 1e-6) << "it stands as it did";
}

TEST_F(GripEdits, OfferTheirWaysWhereThePointerRests)
{
    type("ERASE\nPLINE 2,2 6,2 6,6 \n"); // the line is picked
    const auto corners = [this] {
        said();
        type("(cdr (assoc 90 (entget (entlast))))\n");
        return said();
    };
    // Picks the polyline beside its grips, lays the answer for the menu ready and comes from 6,1
    // to rest on the corner, which opens the menu. Shift is down before the pointer arrives.
    const auto choose = [this](int item, bool holdsShift = false) {
        clickAt(3, 2);
        expect(L"menu", item);
        move(at(6, 1));
        if (holdsShift)
            zr::Seat::get().pressKey(zr::Key::Shift);
        move(at(6, 2));
        wait(300);
        if (holdsShift)
            zr::Seat::get().releaseKey(zr::Key::Shift);
    };
    constexpr int stretches = 1, addsCorner = 2, removesIt = 3;
    choose(stretches, true); // as a click on the corner itself does: one of several
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_TRUE(isAnyGripHot());
    key(zr::Key::Escape);
    key(zr::Key::Escape);
    choose(addsCorner);
    clickAt(8, 4);
    EXPECT_NE(corners().find("\n4\n"), std::string::npos);
    choose(removesIt);
    EXPECT_NE(corners().find("\n3\n"), std::string::npos);
}

// Another run of the program takes them where they are let go.
TEST_F(GripEdits, GoOutOfTheWindow)
{
    press(at(4, 2));
    wait(260);
    move(at(4, 3));
    DraggedOut taken;
    const auto whenCoreWaits = [this](std::function<void()> step) {
        host().driver().then(std::move(step));
        wait(1);
    };
    // The dragged objects can be taken out as long as the button is down, so this comes before
    // lift(). The line itself stays where it was.
    whenCoreWaits([&] { taken = takeDraggedOut(); });
    lift({-1, -1});
    EXPECT_FALSE(taken.picture.isEmpty());
    EXPECT_EQ(drawn(), "line 2,2 8,2\n");
    EXPECT_EQ(prompt(), "Command: ");
    newDrawing();
    const Pixel place = at(6, 6);
    whenCoreWaits([&] { dropObjects("nonsense", {place.x, place.y}); });
    EXPECT_EQ(drawn(), "");
    whenCoreWaits([&] { dropObjects(taken.drawing, {place.x, place.y}); });
    EXPECT_EQ(drawn(), "line 4.002,6.005 10.003,6.005\n");
    type("ERASE\nALL\n\nINSUNITS\n5\n"); // centimeters
    whenCoreWaits([&] { dropObjects(taken.drawing, {place.x, place.y}); });
    // Six units become 6 * 2.54 = 15.24 centimeters, from 0.906 to 16.146. The place that was
    // held, a third of the way along, still lies at the pointer, near 6,6.
    EXPECT_EQ(drawn(), "line 0.906,6.01 16.146,6.01\n"); // still where it is let go
    type("ERASE\nALL\n\nUCS\nZ\n90\n");
    whenCoreWaits([&] { dropObjects(taken.drawing, {place.x, place.y}); });
    EXPECT_EQ(drawn(), "line 6.005,0.895 6.005,16.135\n"); // to the user's axes as it was
}

// A program's mark at an end stays there.
TEST_F(GripEdits, TakePlacesOfPrograms)
{
    type("(regapp \"MARKS\")\n(setq e (entget (entlast)))\n"
         "(entmod (append e '((-3 (\"MARKS\" (1011 8.0 2.0 0.0) (1011 1.0 1.0 0.0))))))\n");
    const auto marks = [this] {
        said();
        type("(cdadr (assoc -3 (entget (entlast) '(\"MARKS\"))))\n");
        return said();
    };
    const auto has = [&](const char* text) { return marks().find(text) != std::string::npos; };
    clickAt(8, 2);
    type("8,5\n");
    // Stretching takes along the mark at the end, while the one at 1,1 stays. Moving the line by
    // its middle, from 5,3.5 to 5,4.5, then raises both by 1.
    EXPECT_TRUE(has("(1011 8.0 5.0 0.0) (1011 1.0 1.0 0.0)")) << marks();
    clickAt(5, 3.5); // the middle
    type("5,4.5\n");
    EXPECT_TRUE(has("(1011 8.0 6.0 0.0) (1011 1.0 2.0 0.0)")) << marks();
}

TEST_F(GripEdits, HoldBlocksAndTheirTexts)
{
    key(zr::Key::Escape);
    // Inserted at 2,2, the text comes to 3,3 and the end of the line to 5,2. The last Enter
    // accepts the proposed text.
    type("ERASE ALL \nATTDISP ON\n-ATTDEF\n\nTAG\n\nword\n1,1\n0.5\n0\n"
         "LINE 0,0 3,0 \n-BLOCK\nroom\n0,0\nALL \n-INSERT\nroom\n2,2\n1\n1\n0\n\n");
    ZrDbObjectId id;
    {
        ZrDbQuickSpaceIterator walk; // keeps what it shows open
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (ZrDbBlockReference::cast(walk.impEntity()))
                id = walk.currentStub();
    }
    ASSERT_FALSE(id.isNull()) << said();
    const auto places = [id] {
        const ZrDbObjectPointer<ZrDbBlockReference> room(id);
        const ZrGePoint3d at = room->position(), text = room->attributeAt(0)->position();
        std::ostringstream out;
        out << at.x << ',' << at.y << ' ' << text.x << ',' << text.y;
        return out.str();
    };
    clickAt(4, 2);
    EXPECT_EQ(allGrips().size(), 2U);
    clickAt(3, 3); // the text alone
    type("4,4\n");
    EXPECT_EQ(places(), "2,2 4,4");
    key(zr::Key::Escape);
    set(L"GRIPBLOCK", 1);
    clickAt(4, 2);
    clickAt(5, 2); // the end of the line in the block
    type("5,3\n");
    // A grip of the content moves the whole block: one up, and the text goes along from 4,4 to
    // 4,5.
    EXPECT_EQ(places(), "2,3 4,5");
    set(L"GRIPBLOCK", 0);
}

// On what is hidden, a click on nothing would move it.
TEST_F(GripEdits, OfABlockStandOnlyOnWhatIsSeen)
{
    key(zr::Key::Escape);
    type("ERASE ALL \n-LAYER N hidden\n\n-ATTDEF\n\nTAG\n\nword\n1,1\n0.5\n0\nLINE 3,1 3,3 \n"
         "CHPROP ALL  LA hidden \n\nLINE 0,0 3,0 \n-BLOCK\nroom\n0,0\nALL \n-INSERT\nroom\n2,2\n1\n1\n0\n\n");
    // The rows build on each other, as each leaves its layers and clipping behind. With everything
    // seen there are the insertion point, the text and three grips on each of two lines; one line
    // starts at the insertion point, so 7 remain. Without the layer, the text and the upright line
    // drop out, which leaves 3.
    const struct {
        const char* commands;
        std::size_t alone, withContent;
    } cases[] = {{"", 2, 7},
                 {"-LAYER F hidden\n\n", 1, 3},
                 {"-LAYER T hidden\nOFF hidden\n\n", 1, 3},
                 {"-LAYER ON hidden\n\nXCLIP L  N R 1,1 4,2.5\n", 1, 2},
                 {"XCLIP L  D\nXCLIP L  N R 1,1 3.2,4\n", 2, 2}};
    // The clip to 4,2.5 leaves 2,2 and 3.5,2 in sight; the one to 3.2,4 leaves 2,2 and the text at
    // 3,3.
    for (const auto& [commands, alone, withContent] : cases) {
        type(commands);
        for (const bool has : {false, true}) {
            set(L"GRIPBLOCK", has);
            clickAt(2.5, 2);
            EXPECT_EQ(allGrips().size(), has ? withContent : alone) << commands << said();
            key(zr::Key::Escape);
        }
    }
    set(L"GRIPBLOCK", 0);
}

TEST_F(GripEdits, AreCommandsToThoseWhoListen)
{
    struct Listener : ZrEditorReactor {
        void commandWillStart(const wchar_t* name) override { heard += zr::toUtf8(name) + "("; }
        void commandEnded(const wchar_t*) override { heard += ")"; }
        std::string heard;
    } listener;
    ZrEditorImp::zrEditorObj()->addReactor(&listener);
    clickAt(8, 2);
    type("MO\nRO\nX\n");
    host().driver().hold(zr::Key::Control);
    key(zr::Key::Up);
    host().driver().release(zr::Key::Control);
    ZrEditorImp::zrEditorObj()->removeReactor(&listener);
    // Stretching stays open around the ways chosen inside it: RO ends GRIP_MOVE before GRIP_ROTATE
    // starts, and X closes GRIP_ROTATE and then GRIP_STRETCH. The nudge stands by itself.
    EXPECT_EQ(listener.heard, "GRIP_STRETCH(GRIP_MOVE()GRIP_ROTATE())NUDGE()");
}

// Wherever the pointer rests, and whichever box takes the number.
TEST_F(GripEdits, TypedLengthsAreWholeRadii)
{
    // At a quadrant the number is the radius from the centre: 3 gives r3, not 1 + 3. Half the
    // distance between the ends of the first arc is 2, so a radius of 1 cannot exist and the arc
    // stays. Lengthening by 3.1415927 on a radius of 2 adds 90 degrees; 12 more would pass the
    // full circle of 12.57 and changes nothing.
    const struct {
        const char* drawing;
        double x, y; // the grip
        int controls;
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"CIRCLE 4,4 1\n", 5, 4, 0, "3\n", "circle 4,4 r3\n"},
        {"ELLIPSE 2,4 6,4 1\n", 6, 4, 0, "3\n", "ellipse 4,4 ratio 0.333\n"},
        {"ELLIPSE 2,4 6,4 1\n", 4, 5, 0, "1.5\n", "ellipse 4,4 ratio 0.75\n"},
        {"ARC 6,4 4,5 2,4\n", 4, 5, 0, "2\n", "arc 4,4 r2 0-180\n"},            // between its ends
        {"ARC 6,4 4,5 2,4\n", 4, 5, 0, "1\n", "arc 4,2.5 r2.5 36.87-143.13\n"}, // there is none
        {"ARC C 4,4 6,4 2,4\n", 4, 6, 1, "3\n", "arc 4,4 r3 0-180\n"},
        {"PLINE 6,4 A S 4,2 2,4 \n", 4, 2, 0, "2.5\n", "open 6,4~-0.5 2,4\n"},
        {"PLINE 6,4 A S 4,2 2,4 \n", 4, 2, 0, "1\n", "open 6,4~-1 2,4\n"}, // there is none
        {"LINE 2,4 4,4 \n", 4, 4, 1, "3\n", "line 2,4 7,4\n"},             // so much longer
        {"ARC C 4,4 6,4 4,6\n", 4, 6, 1, "3.1415927\n", "arc 4,4 r2 0-180\n"},
        {"ARC C 4,4 6,4 4,6\n", 6, 4, 1, "-1.5707963\n", "arc 4,4 r2 45-90\n"},
        {"ARC C 4,4 6,4 4,6\n", 6, 4, 1, "12\n", "arc 4,4 r2 0-90\n"}, // more than all round
    };
    key(zr::Key::Escape);
    type("ERASE ALL \nOSMODE 0\n");
    for (const int boxes : {0, 3})
        for (const ZrGePoint2d& pointer : {ZrGePoint2d(8, 7), ZrGePoint2d(1.5, 2)})
            for (const auto& c : cases) {
                type(c.drawing);
                key(zr::Key::Escape);
                type("SELECT L \n");
                set(L"DYNMODE", boxes);
                // The boxes are on from this click to the end of the edit; while drawing they
                // would make second points count from the first.
                clickAt(c.x, c.y);
                for (int i = 0; i < c.controls; ++i)
                    key(zr::Key::Control);
                moveTo(pointer.x, pointer.y);
                type(c.typed);
                key(zr::Key::Escape);
                set(L"DYNMODE", 0);
                EXPECT_EQ(drawn(), c.drawn) << c.drawing << c.typed << boxes << " " << pointer.x;
                type("ERASE ALL \n");
            }
    type("OSMODE 4133\n");
}

// The pointer shows the side, and may be far from the line.
TEST_F(GripEdits, TypedLengthsCountOnTheLineAlongWhichTheySlide)
{
    const struct {
        const char* drawing;
        int grip;
        ZrGePoint3d place;
        ZrGeVector3d along;
    } cases[] = {
        {"(entmake '((0 . \"MTEXT\") (10 2 5 0) (40 . 0.5) (41 . 3) (1 . \"Wood and water\")))\n",
         1,
         {5, 5, 0},
         {1, 0, 0}},
        {"(entmake '((0 . \"DIMENSION\") (70 . 0) (13 2 2 0) (14 5 2 0) (10 5 5 0) (50 . 0.0)))\n",
         2,
         {5, 5, 0},
         {0, 1, 0}},
        {"(entmake '((0 . \"TABLE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbTable\") (10 2 5 0) (91 . 1) "
         "(92 . 2) (281 . 1) (141 . 1.0) (142 . 3.0) (142 . 3.0) (171 . 1) (1 . \"\") (171 . 1) (1 . "
         "\"\")))\n",
         4,
         {5, 5, 0},
         {1, 0, 0}},
    };
    key(zr::Key::Escape);
    type("ERASE ALL \nOSMODE 0\n");
    for (const int boxes : {0, 3})
        for (const double side : {1, -1})
            for (const auto& [drawing, index, place, along] : cases) {
                type(drawing);
                type("SELECT L \n");
                set(L"DYNMODE", boxes);
                clickAt(place.x, place.y);
                // Well off the line on which the grip slides. The part along it decides the side:
                // with side -1 the edge of the paragraph goes from 5 to 3.5.
                moveTo(place.x + side * 2, place.y + side * 3);
                type("1.5\n");
                key(zr::Key::Escape);
                set(L"DYNMODE", 0);
                ZrArray<ZrGePoint3d> grips;
                getGripPoints(
                    *ZrDbObjectPointer<ZrDbEntity>(zrdbSpaceOf(database()->modelSpaceId())->first(true)),
                    grips);
                EXPECT_TRUE(grips[index].isEqualTo(place + along * side * 1.5))
                    << drawing << boxes << side << ": " << grips[index].x << ',' << grips[index].y;
                type("ERASE ALL \n");
            }
    type(cases[0].drawing);
    type("SELECT L \n");
    // With Shift both squares become hot, and the click without it starts the edit from the second
    // one. They move together, so 1.5 up takes the first from 2,5 to 2,6.5.
    host().driver().hold(zr::Key::Shift);
    clickAt(2, 5);
    clickAt(5, 5);
    host().driver().release(zr::Key::Shift);
    clickAt(5, 5);
    moveTo(5, 8);
    type("1.5\n"); // with the other square the whole paragraph goes along
    ZrArray<ZrGePoint3d> grips;
    getGripPoints(*ZrDbObjectPointer<ZrDbEntity>(zrdbSpaceOf(database()->modelSpaceId())->first(true)),
                  grips);
    EXPECT_TRUE(grips[0].isEqualTo({2, 6.5, 0})) << grips[0].x << ',' << grips[0].y;
    type("OSMODE 4133\n");
}

// Its base point and one foot of the size have the square in common.
TEST_F(GripEdits, TakeSizesAlongWithTheirSymbol)
{
    key(zr::Key::Escape);
    type("-BLOCK Shelf\n8,2 ALL \n-INSERT Shelf\n8,2 1 1 0\n(setq s (entlast))\n"
         "(defun on (e) (list '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 e)))\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (13 2 2 0) (14 8 2 0) (10 2 4 0))))\n"
         "(entmakex (append (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)) "
         "(on s) (on s)))\nSELECT ALL \n");
    clickAt(8, 2);
    type("10,2\n");
    said();
    type("LIST !d \n");
    const std::string told = said();
    // The shared square goes two to the right. If the foot there went alone the size would read 8;
    // both feet are tied to the block, so it stays 6.
    EXPECT_NE(told.find("Text: 6.0000"), told.npos) << told;
}

// Its text stands on the centre, so the square there moves both.
TEST_F(GripEdits, KeepSizesAcrossRoundOnesThatGoByTheirCentre)
{
    for (const char* const hole : {"CIRCLE 5,5 2\n", "ELLIPSE C 5,5 8,5 5,7\n"}) {
        key(zr::Key::Escape);
        type("ERASE ALL \n" + std::string(hole) +
             "(setq c (entlast))\n"
             "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 1) (13 5 7 0) (14 5 3 0) (10 5 4 0))))\n"
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3) "
             "'(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 c) '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 "
             "c)))\nSELECT ALL \n");
        // Both feet are tied to the round object, at 5,7 and 5,3, a distance of 4. They have to go
        // along with this square, or the text would no longer say 4.
        clickAt(5, 5);
        type("7,3\n");
        said();
        type("LIST !d \n");
        const std::string told = said();
        EXPECT_NE(told.find("Text: 4.0000"), told.npos) << hole << told;
    }
}

// Above the end of the other line, or as an angle says.
TEST_F(GripEdits, TypedLengthsFollowWaysThatLeadElsewhere)
{
    key(zr::Key::Escape);
    type("ERASE ALL \nOSMODE 1\nAUTOSNAP 63\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 0) (13 2 2 0) (14 5 2 0) (10 5 5 0) (50 . 0.0)))\n"
         "SELECT L \n(setq s (ssget \"_P\"))\nLINE 8,3 10,3 \n(sssetfirst nil s)\n");
    clickAt(5, 5);
    moveTo(8, 3);
    // Resting on the end at 8,3 makes it a point to track from. The pointer then goes straight up,
    // so 3.5 counts from height 3 and gives 6.5.
    wait(1500);
    moveTo(8, 3.5);
    moveTo(8, 4);
    type("3.5\n");
    const auto height = [this] {
        ZrArray<ZrGePoint3d> grips;
        getGripPoints(*ZrDbObjectPointer<ZrDbEntity>(zrdbSpaceOf(database()->modelSpaceId())->first(true)),
                      grips);
        return grips[2].y;
    };
    EXPECT_NEAR(height(), 6.5, 1e-9);
    clickAt(5, 6.5);
    moveTo(7, 5);
    // The angle fixes the direction as upward though the pointer lies below the grip, so 1 leads
    // from 6.5 to 7.5.
    type("<90\n1\n");
    EXPECT_NEAR(height(), 7.5, 1e-9);
    type("OSMODE 4133\n");
}

// From there, the number is a way like any other.
TEST_F(GripEdits, TypedLengthsCountFromABaseThatWasGiven)
{
    key(zr::Key::Escape);
    type("ERASE ALL \nOSMODE 0\nCIRCLE 4,4 1\nSELECT L \n");
    clickAt(5, 4);
    type("B\n1,1\n");
    moveTo(6, 1);
    // Measured from the base towards the pointer, this is a way of 2,0. It takes the quadrant from
    // 5 to 7 and the radius from 1 to 3; without a base, 2 would be the radius itself.
    type("2\n");
    EXPECT_EQ(drawn(), "circle 4,4 r3\n");
    type("OSMODE 4133\n");
}

TEST_F(GripEdits, MoveInThePlaneOfTheirObject)
{
    key(zr::Key::Escape);
    type("ERASE ALL \nUCS X 90\nCIRCLE 0,0 1\nUCS W\nVPOINT 1,-1,1\nZOOM C 0,0,0 8\nOSMODE 0\nSELECT L \n");
    const ZrGePoint3d shown = GetCurVP()->cvwtd({1, 0, 0});
    CurveDrafting::clickAt(shown.x, shown.y);
    type("@0,1\n"); // up, where the world's Y would lead nowhere
    // @0,1 counts in the upright plane of the circle, so the grip goes from 1,0,0 to 1,0,1, at
    // 1.414 from the centre.
    EXPECT_EQ(drawn(), "circle 0,0 r1.414\n");
    EXPECT_EQ(variable<int>(L"WORLDUCS"), 1);
    type("PLAN W\nOSMODE 4133\n");
}

// The pointer still touches the object then.
TEST_F(GripEdits, GoAShortWayBesideTheirObject)
{
    // On a short way the held point must not be caught by its own object, so 8.1,4.1 is taken to
    // the pixel. The corner 8,2 does catch it when pointed at, and MID asks for the line's own
    // middle, 5,2.
    const struct {
        const char* made;
        double x, y, toX, toY;
        const char *asked, *drawn;
    } cases[] = {
        {"PLINE 2,2 8,2 8,6 2,6 C\n", 8, 4, 8.1, 4.1, "", "closed 2,2 8.105,2.095 8.105,6.095 2,6\n"},
        {"CIRCLE 4,4 1\n", 5, 4, 5.09, 4, "", "circle 4,4 r1.095\n"},
        {"PLINE 2,2 8,2 8,6 2,6 C\n", 8, 6, 8, 2.1, "", "closed 2,2 8,2 8,2 2,6\n"}, // he points at it
        {"LINE 2,2 8,2 \n", 8, 2, 3, 2, "MID\n", "line 2,2 5,2\n"},
    };
    key(zr::Key::Escape);
    type("DIZUDIVE 55\nZOOM C 5,4 8\n"); // no polar tracking
    for (const auto& [made, x, y, toX, toY, asked, expected] : cases) {
        type("ERASE ALL \n" + std::string(made) + "SELECT L \n");
        CurveDrafting::clickAt(x, y);
        type(asked);
        CurveDrafting::clickAt(toX, toY);
        key(zr::Key::Escape);
        EXPECT_EQ(drawn(), expected) << made;
    }
    type("DIZUDIVE 63\nPLAN W\n");
}

// The user's plane lies far below them.
TEST_F(GripEdits, FollowThePointerInThePlaneOfFlatObjects)
{
    const char* const farthestCorner =
        "(apply 'max (mapcar '(lambda (each) (if (= (car each) 10) (cadr each) 0))"
        " (entget (entlast))))";
    const std::pair<const char*, const char*> cases[] = {
        {"CIRCLE 0,0 10\n", "(cdr (assoc 40 (entget (entlast))))"},
        {"PLINE 0,0 0,9 10,0 \n", farthestCorner},
        {"SPLINE 0,0 0,9 10,0 \n", farthestCorner},
        {"PLINE 0,0 0,9 10,0 C\nHATCH 2,2,300 \nERASE 0,0,300 \n", farthestCorner},
    };
    key(zr::Key::Escape);
    type("OSMODE 0\nHPNAME SOLID\nVPOINT 1,-1,1\nZOOM C 0,0,300 80\n");
    for (const auto& [made, size] : cases) {
        type("ERASE ALL \nELEVATION 300\n" + std::string(made) + "ELEVATION 0\nSELECT L \n");
        for (const double x : {10, 20}) {
            // The first click takes the grip at 10, the second puts it at 20. In this slanted view
            // a point taken in the plane at 0 would land 300 off along X and Y.
            const ZrGePoint3d shown = GetCurVP()->cvwtd({x, 0, 300});
            CurveDrafting::clickAt(shown.x, shown.y);
        }
        key(zr::Key::Escape);
        type("(fix (+ 0.5 " + std::string(size) + "))\n");
        EXPECT_TRUE(hasSaid("\n20\n")) << made;
    }
    type("OSMODE 4133\nHPNAME ANSI31\nPLAN W\n");
}

// The upper end lies before the lower one, but nobody sees it.
TEST_F(GripEdits, ArentTakenWhereTheViewHasCutThemAway)
{
    key(zr::Key::Escape);
    // Seen from straight above, the ends and the middle fall on one pixel. The front clip at 4
    // cuts away the end at 9 and the middle at 4.5.
    type("ERASE ALL \nLINE 2,2,9 2,2,0 \nDVIEW ALL \nPO 5,4,0 5,4,20\nCL F 4\n\nSELECT ALL \n");
    const ZrGePoint3d shown = GetCurVP()->cvwtd({2, 2, 0});
    CurveDrafting::clickAt(shown.x, shown.y);
    type("3,3,0\n");
    // The lower end has moved; had the upper one been taken, 3,3 would come first.
    EXPECT_EQ(drawn(), "line 2,2 3,3\n");
    type("DVIEW ALL \nO\n\nPLAN W\n");
}

// At its other scales a copy would lie on what it was copied from.
TEST_F(GripEdits, CopyAnnotationsAtThePresentScale)
{
    cancel();
    set(L"ANNOAUTOSCALE", 4);
    // With ANNOAUTOSCALE at 4, switching to 1:2 gives the annotative text that scale as well, so
    // the original has two when it is copied.
    type("ERASE\nTEXT 3,5\n1\n0\nnote\n\nCHPROP ALL\n\nA\nY\n\nCANNOSCALE 1:2\nCANNOSCALE 1:1\n");
    set(L"ANNOAUTOSCALE", 0);
    clickAt(4, 5.3);
    clickAt(3, 5);
    type("C\n6,7\n\n");
    std::vector<int> scales;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
        ZrDbObjectContextDataIterNoLock each(walk.impEntity(), zrdbAnnotationScaleCollectionName());
        // Begins a count of 0 for each object and adds one for each scale, so an object without
        // any would show as 0.
        for (scales.push_back(0); !each.done(); each.next())
            ++scales.back();
    }
    EXPECT_EQ(scales, (std::vector<int>{2, 1})) << said();
}

TEST_F(GripEdits, ComeWithGraphicsOfApplications)
{
    ZrDcPolygonTransient mark({{100, 100, 0}, {120, 100, 0}, {120, 120, 0}, {100, 120, 0}}, {255, 0, 0});
    ZrExHilightHost& host = *ZrExHilightHost::of(database());
    EXPECT_EQ(host.remove(&mark), Zorv::eKeyNotFound);
    const ZrDbObjectId line = zrdbSpaceOf(database()->modelSpaceId())->first();
    inApplication([&] {
        EXPECT_EQ(host.add(&mark, line), Zorv::eOk);
        EXPECT_EQ(host.add(&mark, line), Zorv::eKeyExists);
    });
    EXPECT_EQ(shownPixel(110, 110), 0xFFu);
    cancel();
    key(zr::Key::Escape);
    // The mark goes when the line is unpicked and comes back with the next pick, without being
    // added again.
    EXPECT_NE(shownPixel(110, 110), 0xFFu);
    clickAt(4, 2);
    EXPECT_EQ(shownPixel(110, 110), 0xFFu);
    set(L"GRIPOBJLIMIT", 1);
    ZrDcPolygonTransient other({{0, 0, 0}, {9, 0, 0}, {9, 9, 0}}, {255, 0, 0});
    inApplication([&] {
        EXPECT_EQ(host.add(&other, {}), Zorv::eNotApplicable);
        EXPECT_EQ(host.remove(&mark), Zorv::eOk);
    });
    EXPECT_NE(shownPixel(110, 110), 0xFFu);
    set(L"GRIPOBJLIMIT", 100);
}

TEST_F(GripEdits, ControlPointsHaveRoundMarks)
{
    type("SPLINE M CV 2,4 5,6 8,4 \n");
    clickAt(4, 2);
    // The curve passes through 5,5, halfway between its chord and the control point 5,6, so this
    // click finds the curve itself.
    clickAt(5, 5);
    ASSERT_EQ(allGrips().size(), 6U);
    const Imvel::Image seen = painted();
    const auto fillsItsCorner = [&](Pixel mark) {
        constexpr int nearCorner = 4; // of a square that reaches 5 pixels to each side
        const int row = seen.height() - 1 - mark.y;
        // The pixel looked at is 4 off both ways, 5.7 from the middle: inside a square that
        // reaches 5, outside a round mark of that radius. The first pixel of the picture serves as
        // background.
        return seen.row(row + nearCorner)[mark.x + nearCorner] != seen.row(0)[0];
    };
    EXPECT_TRUE(fillsItsCorner(at(2, 2))); // the line's
    EXPECT_FALSE(fillsItsCorner(at(5, 6)));
}
