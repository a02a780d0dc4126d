// Applications that watch what the user selects, or select parts of their objects in their own way.
#include "modules/hatches/hatch_tools.h"
#include "modules/selection/selection_sets.h"
#include "selection/shown_lines.h"

#include <algorithm>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbPolyline.h"
#include "display/entity_segments.h"
#include "modules/prompts/ZrEdPromptEntity.h"
#include "modules/selection/ZrConstraintSelectionCallback.h"
#include "modules/selection/ZrPiSelectionFilter.h"
#include "pal/messages.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/utf8.h"
#include "scripting/selection_sets.h"
#include "selected/document_selections.h"
#include "selected/search_context.h"
#include "selection/pick_first.h"
#include "selection/sub_selection.h"
#include "selection/ZrEdPromptSelection.h"
#include "selection/ZrEdSelectionSetService.h"
#include "selection/ZrEdSubSelectFilterService.h"
#include "selection/ZrEntitySelector.h"

// Its vertices are parts too, each drawn with the edge that begins there.
class Ring : public ZrDbPolyline
{
    ZR_RX_MEMBERS(Ring)

protected:
    // An edge and the vertex where it begins are drawn under the same marker, so the marker serves
    // as the index of the vertex. The other kinds are left to the polyline.
    Zorv::ErrorStatus subGetSubentPathsAtGsMarker(ZrDb::SubentType type, long long marker,
                                                  const ZrGePoint3d& pick, const ZrGeMatrix3d& view,
                                                  ZrArray<ZrDbFullSubentPath>& paths) const override
    {
        if (type != ZrDb::kVertexSubentType)
            return ZrDbPolyline::subGetSubentPathsAtGsMarker(type, marker, pick, view, paths);
        paths.append(ZrDbFullSubentPath(objectId(), {type, marker}));
        return Zorv::eOk;
    }
    // The way back from a part to what is drawn. It must fit the function above, or another edge
    // would be marked than the one that was hit.
    Zorv::ErrorStatus subGetGsMarkersAtSubentPath(const ZrDbFullSubentPath& path,
                                                  ZrArray<long long>& markers) const override
    {
        if (path.subentId().type() != ZrDb::kVertexSubentType)
            return ZrDbPolyline::subGetGsMarkersAtSubentPath(path, markers);
        markers.append(path.subentId().index());
        return Zorv::eOk;
    }
};
ZR_RX_QUEUED_CLASS(Ring, L"ZrDbPolyline", zrrxInstantiateClass<Ring>)

namespace
{

using Status = Zorv::ErrorStatus;

// A ring with the edges 1 below, 2 at the right, 3 above and 4 at the left, over a line at the height 0.
class Applications : public ShownLines
{
protected:
    // The base class has to prepare the drawing first. The ring is made by hand because no command
    // draws this class, and its identity is kept for the tests.
    void SetUp() override
    {
        ShownLines::SetUp();
        type("LINE 0,0 10,0 \n");
        inCommand([this] {
            auto* const made = new Ring;
            for (const ZrGePoint2d& corner : {ZrGePoint2d(2, 2), {8, 2}, {8, 6}, {2, 6}})
                made->addVertexAt(made->numVerts(), corner);
            // Closing adds the fourth edge, from 2,6 back to 2,2.
            made->setClosed(true);
            ASSERT_EQ(zrdbPostToDb(made, database(), true, &ring), Zorv::eOk);
        });
    }

    // The selected parts, or 0 for a whole object.
    static std::string parts(const SSet& set)
    {
        std::string text;
        // Two edges give a text like 13, two vertices v2v3 and two whole objects 00, in the order
        // of the selection.
        for (const ent_id& entry : set) {
            if (!entry.hasParts())
                text += "0";
            else
                for (const subent_id& part : *entry.parts)
                    text += (part.id.type() == ZrDb::kVertexSubentType ? "v" : "") +
                            std::to_string(part.id.index());
        }
        return text;
    }

    // Begins a selection that offers parts, answers it with the typed text and returns what was
    // selected. The request waits within the command, so the set is filled while type() runs.
    std::string ask(const char* typed)
    {
        SSet set;
        inCommand([&] {
            ZrEntitySelector().MakeSelectionSet(set, SelectionFlag::OffersParts, RejectBit::ForEditing);
        });
        type(typed);
        return parts(set);
    }

    ZrDbObjectId ring;
};

} // namespace

TEST_F(Applications, SelectTheKindsOfPartsThatTheUserWants)
{
    // SU switches to parts, and 5,2 lies on the lower edge, which is number 1.
    EXPECT_EQ(ask("SU 5,2 \n"), "1");
    inCommand([this] {
        // The face reaches from 4,8 to 6,9, so that 5,8 hits its border.
        auto* const face = new ZrDbFace({4, 8, 0}, {6, 8, 0}, {6, 9, 0}, {4, 9, 0});
        EXPECT_EQ(zrdbPostToDb(face, database()), Zorv::eOk);
    });
    EXPECT_EQ(ask("SU 5,8 \n"), "0"); // drawn as one thing
    set(L"SUBOBJSELECTIONMODE", 1);
    // With this mode vertices are wanted. The point 8,4 lies on the edge 2 and 5,6 on the edge 3,
    // so the vertices where these begin are taken.
    EXPECT_EQ(ask("SU 8,4 5,6 \n"), "v2v3");
    set(L"SUBOBJSELECTIONMODE", 0);
}

// Opposite edges are selected together, and the left one only by itself.
TEST_F(Applications, DecideWhichPartsBelongTogether)
{
    // Watches the parts that are added to or taken from the selection, and changes both through
    // the service.
    struct Filter : ZrEdSSGetSubSelectFilter {
        // The filter is asked about objects of the listed classes, here just the ring.
        void subSelectClassList(RxClasses& classes) override { classes.append(Ring::desc()); }
        void ssgetAddFilter(int, ZrEdSubSelectFilterService& service, const ZrDbObjectId& id,
                            const Paths& selected, const Paths& added) override
        {
            resbuf* list = nullptr;
            // The list tells how the new parts were picked. It is passed on with the part that the
            // filter adds, so that this one counts as picked in the same way.
            ASSERT_EQ(service.ssNameX(true, 0, list), Zorv::eOk);
            for (int i = 0; i < added.length(); ++i)
                if (added[i].subentId().index() == 1)
                    service.add(list, ZrDbFullSubentPath(id, {ZrDb::kEdgeSubentType, 3}));
                else if (added[i].subentId().index() == 4)
                    for (int old = 0; old < selected.length(); ++old)
                        service.remove(false, old);
            zrutRelRb(list);
        }
        void ssgetRemoveFilter(int, ZrEdSubSelectFilterService& service, const ZrDbObjectId&,
                               const Paths& selected, const Paths& removed) override
        {
            // The first argument chooses the list of the parts being removed, and its length is
            // one beyond the last valid number.
            EXPECT_EQ(service.remove(true, removed.length()), Zorv::eBadArgument);
            // When the edge 1 goes, the edge 3 that came with it goes too.
            for (int i = 0; i < selected.length(); ++i)
                if (removed[0].subentId().index() == 1 && selected[i].subentId().index() == 3)
                    service.remove(false, i);
        }
    } filter;
    addSSgetFilterInputContextReactor(document(), &filter);
    EXPECT_EQ(ask("SU 5,2 \n"), "13");
    // First the edge 2 is taken, then 1 together with 3. Removing 1 takes 3 along, and 2 is left.
    EXPECT_EQ(ask("SU 8,4 5,2 R 5,2 \n"), "2");
    EXPECT_EQ(ask("SU 8,4 5,2 2,4 \n"), "4");
    // Undo takes back the last pick with all that the filter did to it, so 2, 1 and 3 return in
    // their old order.
    EXPECT_EQ(ask("SU 8,4 5,2 2,4 U \n"), "213");
}

TEST_F(Applications, ReadHowObjectsWerePickedAndAddOthers)
{
    // Notes how each object was found, adds another one and, when the user removes an object,
    // gives up a different one instead.
    struct Filter : ZrEdSSGetFilter {
        void ssgetAddFilter(int, ZrEdSelectionSetService& service, const Ids& selected,
                            const Ids& found) override
        {
            ZrArray<ZrGePoint3d> points;
            service.getSubSelectionPoints(points);
            said +=
                ZrString::format(L"%d+%d by %d/%d at %d;", selected.length(), found.length(),
                                 service.subSelectionMode(), service.subSelectionSubMode(), points.length());
            resbuf* list = nullptr;
            ASSERT_EQ(service.ssNameX(true, 0, list), Zorv::eOk);
            // The list still names the object that was just found, and that can't be added twice.
            EXPECT_EQ(service.add(list), Zorv::eKeyExists);
            // Replacing the name and nothing else lets the other object be added as if it had been
            // picked at the same place.
            for (resbuf* item = list; item; item = item->next)
                if (item->restype == RTENAME)
                    zrdbGetZdsName(item->value.nameValue, other);
            EXPECT_EQ(service.add(list), Zorv::eOk);
            zrutRelRb(list);
            // Reports one object as ignored, which brings the count shown to the user down to 0.
            zredSetIgnoredEntAndDuplicatedBlkCount(&service, 1, 0);
        }
        // Numbers count from the object that was selected last.
        void ssgetRemoveFilter(int, ZrEdSelectionSetService& service, const Ids& selected, const Ids&,
                               Indexes& removed, ZrArray<Indexes>&) override
        {
            // While objects are being removed the service refuses this, and the filter changes the
            // given numbers instead.
            EXPECT_EQ(service.remove(0), Zorv::eBadArgument);
            ASSERT_EQ(removed.length(), 1);
            EXPECT_EQ(selected[removed[0]], other);
            // Two objects are selected, so 1 minus the number is the other one: the line goes in
            // place of the ring.
            removed[0] = 1 - removed[0];
        }
        ZrDbObjectId other;
        ZrString said;
    } filter;
    filter.other = ring;
    addSSgetFilterInputContextReactor(document(), &filter, SelectionFilterRole::AddAndRemove);
    // Empties what has been said so far, so that the count found below belongs to this selection.
    said();
    // The user picked the line and the filter added the ring, both as whole objects.
    EXPECT_EQ(ask("5,0 \n"), "00");
    EXPECT_TRUE(hasSaid("0 found")); // the filter doesn't want it to be counted
    EXPECT_EQ(filter.said, ZrString(L"0+1 by 3/10 at 1;"));
    type("ERASE 5,0 R 5,2 \n"); // it lets the line go in place of the ring
    // The line at the height 0 is still there, though the user had picked it first.
    EXPECT_EQ(heights(), "0 ");
    EXPECT_TRUE(ring.isErased());
    removeSSgetFilterInputContextReactor(document(), &filter);
}

// What one user answers, another drawing can be answered with.
TEST_F(Applications, RecordSelectionsThatCanBeRepeated)
{
    // Collects the name of each step of a selection and the text with which the step can be
    // answered again.
    struct Recorder : ZrPiSelectionFilter {
        void selectOperation(const ZrPiSelectionEvent& event) override
        {
            names += zr::toUtf8(event.eventName) + " ";
            text += event.selectString();
        }
        std::string names;
        ZrString text;
    } recorder;
    type("LINE 1,9 3,9 \nLINE 5,9 9,9 \n");
    // Selects with the given answers and returns what the drawing then remembers as the previous
    // selection. Objects picked beforehand would be taken without a question, so Escape clears
    // them first.
    const auto select = [this](const std::string& answers) {
        key(zr::Key::Escape); // nothing is picked
        type("SELECT " + answers + "\n");
        return documentSelections()->previous.ids();
    };
    for (const char* answers :
         {"5,0 ", "W 0,8 4,10 ", "4,10 0,8 ", "F 2,8 2,10  ", "ALL R 5,0 ", "WP 0,8 4,8 4,10 0,10  ", "L "}) {
        // The names are kept through all the rounds and compared at the end. The text must be
        // fresh, because it is typed again below.
        recorder.text.clear();
        addSSgetFilterInputContextReactor(document(), &recorder, SelectionFilterRole::AddAndRemove);
        const ZrDbObjectIdArray chosen = select(answers);
        // The recorder is taken out before the repetition, which would otherwise be recorded too.
        removeSSgetFilterInputContextReactor(document(), &recorder);
        // Typing the recorded text must select the same objects in the same order.
        EXPECT_EQ(select(zr::toUtf8(recorder.text)), chosen) << answers << zr::toUtf8(recorder.text);
    }
    // Seven answers give eight names, as ALL and the removal with R are two steps. The corners
    // 4,10 and 0,8 run from right to left and so make a crossing without a word.
    EXPECT_EQ(recorder.names, "Pick Window Crossing Fence All Pick WPolygon Last ");
}

TEST_F(Applications, HearWhenAKeywordOfTheCommandBeginsAndEnds)
{
    struct Filter : ZrEdSSGetFilter {
        void beginSSGetCustomKeywordCallback(Text word) override { said += ZrString(L"(") + word; }
        void endSSGetCustomKeywordCallback(Text) override { said += L")"; }
        ZrString said;
    } filter;
    addSSgetFilterInputContextReactor(document(), &filter, SelectionFilterRole::End);
    ZrEntitySelectorPrompts prompts;
    prompts.keywords = L"Grow _ Grow";
    // Runs when the user gives the word. Its answer keeps the selection open, so a second Enter is
    // typed to end it.
    prompts.onKeyword = [&](const ZrString&, SSet&) {
        filter.said += L" works";
        return WordAnswer::AsksAgain;
    };
    SSet set;
    inCommand([&] { ZrEntitySelector().MakeSelectionSet(set, 0, RejectBit::ForEditing, prompts); });
    type("Grow\n\n");
    // The filter hears of the word before the command acts on it and again afterwards.
    EXPECT_EQ(filter.said, ZrString(L"(Grow works)"));
    removeSSgetFilterInputContextReactor(document(), &filter);
}

TEST_F(Applications, HearThatAProgramTakesWhatIsPickedAndHideSomeOfIt)
{
    struct Filter : ZrEdSSGetFilter {
        void beginSSGet(Text, int, Text, Text, const ZrArray<ZrGePoint3d>&, const resbuf*) override
        {
            said += L"begin ";
        }
        // Told at the end with the objects that the program is about to get. Removing number 0
        // hides one of them from the program.
        void endSSGet(Status status, int, ZrEdSelectionSetService& service, const Ids& ids) override
        {
            said += ZrString::format(L"%d with %d ", int(status), ids.length());
            EXPECT_EQ(service.remove(0), Zorv::eOk);
        }
        ZrString said;
    } filter;
    // The first click picks the line and the second the ring, before the filter is added.
    click(at(5, 0));
    click(at(5, 2));
    addSSgetFilterInputContextReactor(document(), &filter, SelectionFilterRole::End);
    resbuf* picked = nullptr;
    ASSERT_EQ(zredSSGetFirst(nullptr, &picked), ListStatus::Normal);
    removeSSgetFilterInputContextReactor(document(), &filter);
    EXPECT_EQ(filter.said, ZrString(L"begin 5100 with 2 "));
    int length = 0;
    EXPECT_EQ(zredSSLength(&picked->value.nameValue, &length), ListStatus::Normal);
    EXPECT_EQ(length, 1);
    // The name of the set lies in the list, so the set is freed before the list.
    zredSSFree(&picked->value.nameValue);
    zrutRelRb(picked);
    // What the filter hides is missing in the set of the program. The user's own picks stay
    // complete.
    const SSet& left = documentSelections()->picked;
    EXPECT_EQ(left.count(), 2);
    for (const ent_id& entry : left) // all are still marked
        EXPECT_TRUE(ZrDisplay::curDisplay()->SegmentIsHighlighted(segmentOf(entry.entity)));
}

namespace
{

// A ring is a table with two cells, which only this knows: its left and its right edge stand for them.
struct Cells : ZrEdSubSelectFilter {
    void subSelectClassList(RxClasses& classes) override { classes.append(Ring::desc()); }
    // Says whether a pick counts as a hit though it touches no stroke. The zone ends half a unit
    // from the upper and lower edges, which leaves these to the usual search.
    bool selectEntity(const SubSelectPick& pick, int, ZrDbEntity&) override
    {
        EXPECT_EQ(pick.viewDir, ZrGeVector3d(0, 0, -1));
        return pick.from.x > 2 && pick.from.x < 8 && pick.from.y > 2.5 && pick.from.y < 5.5;
    }
    Answer subSelectEntity(const SubSelectPick& pick, const How& how, ZrDbEntity& entity,
                           Paths& paths) override
    {
        // The middle of the ring is at x = 5: left of it lies the cell of the edge 4, right of it
        // that of the edge 2.
        const auto cell = [](const ZrGePoint3d& at) { return at.x < 5 ? 4 : 2; };
        // A pick that doesn't add starts anew.
        if (!how.adds)
            selected.clear();
        // A drag has two ends and chooses the cell at each. With a click both ends lie in one
        // cell, and the check keeps it from being entered twice.
        for (const int each : {cell(pick.from), cell(pick.to)})
            if (!std::count(selected.begin(), selected.end(), each))
                selected.push_back(each);
        // The paths must name all the chosen cells, not just those that this pick has added.
        reSubSelectEntity(entity, paths);
        return Answer::Only;
    }
    bool reSubSelectEntity(ZrDbEntity& entity, Paths& paths) override
    {
        for (const int each : selected)
            paths.append(ZrDbFullSubentPath(entity.objectId(), {ZrDb::kEdgeSubentType, each}));
        return true;
    }
    bool isSubSelected(const ZrDbEntity&) override { return !selected.empty(); }
    bool cancelSubSelect(ZrDbEntity&) override { return cancelAllSubSelect(); }
    // Empties the choice and answers whether there was anything to give up.
    bool cancelAllSubSelect() override { return !std::exchange(selected, {}).empty(); }
    // The key T is kept for the filter. With the others the answer is false, and the program
    // handles them as usual.
    bool onKey(unsigned message, unsigned key, unsigned, unsigned) override
    {
        const bool isOurs = message == zr::WindowMessage::KeyDown && key == L'T';
        keys += isOurs;
        return isOurs;
    }
    int keys = 0;
    // The edges of the chosen cells in the order of the picks, which the tests can see in texts
    // like 42.
    std::vector<int> selected;
};

} // namespace

TEST_F(Applications, SelectPartsInTheirOwnWay)
{
    Cells cells;
    currentInputPointManager()->addSubSelectFilter(&cells);
    SSet& picked = documentSelections()->picked;
    // Joins the edges that are to be highlighted for all picked objects, as the filter reports
    // them.
    const auto shown = [&] {
        std::string text;
        for (SSet::Walk entry = picked.begin(); entry != picked.end(); ++entry)
            for (const ZrDbFullSubentPath& path : picked.getCustomHighlight(entry.place()))
                text += std::to_string(path.subentId().index());
        return text;
    };

    click(at(5, 0.02));
    click(at(3, 4)); // between the strokes
    // The line was picked first, but choosing a cell without adding puts the ring in its place.
    EXPECT_EQ(picked.ids(), ZrDbObjectIdArray{ring});
    EXPECT_EQ(shown(), "4");
    // The drag starts at x = 3 in the left cell and ends at x = 7 in the right one.
    drag(at(3, 4), at(7, 4));
    EXPECT_EQ(shown(), "42");
    key(L'T');
    EXPECT_EQ(cells.keys, 1);
    click(at(5, 0.02)); // the ring was only there for its cells
    EXPECT_EQ(picked.count(), 1);
    EXPECT_FALSE(picked.ids().contains(ring));
    // Cancelling must also reach the filter, which holds the chosen cells itself.
    cancel();
    EXPECT_TRUE(cells.selected.empty());

    inApplication([&] { EXPECT_TRUE(zredSubSelect(ring, {3, 4, 0}, {3, 5, 0})); });
    EXPECT_EQ(shown(), "4");
    // The point 9,4 lies outside the ring, so the filter turns it down and nothing is chosen.
    inApplication([&] { EXPECT_FALSE(zredSubSelect(ring, {9, 4, 0}, {9, 5, 0})); });
    cancel();
    key(zr::Key::Escape); // nothing is picked any more
    // This window lies within a cell and encloses no object, so the ring stays. A crossing of the
    // same size hits the inside of the cell and takes it.
    type("ERASE W 3,3 4,4 \n");
    EXPECT_FALSE(ring.isErased());
    type("ERASE C 3,3 4,4 \n"); // within a cell
    EXPECT_TRUE(ring.isErased());
    // The first U brings the ring back. The pick then goes into the right cell, but the command
    // erases the whole object.
    type("U\nERASE 7,4 \n"); // at a prompt all of it
    EXPECT_TRUE(ring.isErased());
}

// Between the strokes of a pattern nothing was hit, as far as the program knows.
TEST_F(Applications, TellWhatOfAnObjectWasHit)
{
    struct Areas : ZrEdSubSelectFilter {
        void subSelectClassList(RxClasses& classes) override { classes.append(ZrDbHatch::desc()); }
        bool selectEntity(const SubSelectPick& pick, int, ZrDbEntity& entity) override
        {
            // Asks whether the place lies on something painted. It is stored for the test and
            // doesn't decide the answer below.
            isPainted = zrdbHatchHitTest(entity.objectId(), pick.from, pick.viewDir);
            ZrQueryEntity* const query = documentSelections()->query;
            if (query) { // else somebody asks what of the picked object was clicked
                context = zredGetSelectionContext();
                // The marker that is put here travels with the pick and can be read from the
                // picked entry afterwards.
                zrediSetSelectedEntitySelectionMarker(*query, 7);
            }
            // A hit while something is being searched, and none when the filter is asked outside
            // of a search.
            return query;
        }
        // Starts as true, so that the false expected below proves that the filter was called.
        bool isPainted = true;
        int context = 0;
    } areas;
    // The strokes are 3 apart. Inside the ring, between the heights 2 and 6, there is one at 3,
    // and the click at 4.5 is well away from it.
    type("-HATCH\nP\nU\n0\n3\nNo\n5,4\n\n"); // one stroke at the height 3
    currentInputPointManager()->addSubSelectFilter(&areas);
    click(at(5, 4.5));
    const SSet& picked = documentSelections()->picked;
    ASSERT_EQ(picked.count(), 1);
    EXPECT_EQ(picked.begin()->marker, 7);
    EXPECT_FALSE(areas.isPainted);
    EXPECT_EQ(areas.context, SelectionContext::Selection);
    // The context holds just while a selection is going on.
    EXPECT_EQ(zredGetSelectionContext(), SelectionContext::None);
}

TEST_F(Applications, OfferWordsOfTheirOwn)
{
    // Begins a selection with this prompt, gives a wrong answer and returns the last two words
    // that the program then lists as possible.
    const auto expected = [this](const wchar_t* prompt) {
        ZrEntitySelectorPrompts prompts;
        prompts.addPrompt = prompt;
        prompts.keywords = L"Grow Shrink _ Grow Shrink";
        inCommand([=] {
            SSet set;
            ZrEntitySelector().MakeSelectionSet(set, 0, RejectBit::ForEditing, prompts);
        });
        said();
        type("nonsense\n");
        const std::string answer = said();
        type("\n");
        // Looks for the last two slashes and cuts from the first of them up to the full stop, so
        // that a list ending in /Grow/Shrink. gives /Grow/Shrink.
        const std::size_t last = answer.rfind('/'), first = answer.rfind('/', last - 1);
        return answer.substr(first, answer.find('.', last) - first);
    };
    EXPECT_EQ(expected(L"Walls: "), "/Grow/Shrink");
    // Words in the brackets of the prompt are listed in place of the declared ones.
    EXPECT_EQ(expected(L"Walls or [Window/Larger/Smaller]: "), "/Larger/Smaller");
}

TEST_F(Applications, RefuseObjectsForConstraints)
{
    // Refuses or lets pass as the test wants, and counts how often it was asked.
    struct Callback : ZrConstraintSelectionCallback {
        void aboutToSelect(ConstraintType, const ZrDbFullSubentPath&, bool& isRefused) override
        {
            ++asked;
            isRefused = refuses;
        }
        bool refuses = false;
        int asked = 0;
    } first, last;
    // Asking this one passes the question on to the registered callbacks. It is handed in for
    // registration as well, and the question must still come to an end.
    ZrConstraintSelectionCallback* const all = globalZrConstraintSelectionCallback();
    for (ZrConstraintSelectionCallback* callback : {static_cast<ZrConstraintSelectionCallback*>(&first), all,
                                                    static_cast<ZrConstraintSelectionCallback*>(&last)})
        zredRegisterConstraintSelectionCallback(callback);
    const auto isRefused = [&] {
        // Starts as true, so that a false answer must have been given by a callback.
        bool answer = true;
        all->aboutToSelect({}, {}, answer);
        return answer;
    };
    EXPECT_FALSE(isRefused());
    last.refuses = true;
    EXPECT_TRUE(isRefused());
    // The callback registered last is asked first, and its refusal ends the round. So the first
    // one was asked in the round before and not in this one.
    EXPECT_EQ(first.asked, 1);
    zredUnregisterConstraintSelectionCallback(&last);
    EXPECT_FALSE(isRefused());
    zredUnregisterConstraintSelectionCallback(&first);
}

TEST_F(Applications, AskForObjectsOfSomeKinds)
{
    ZrEdPromptEntity prompt;
    prompt.setMessageAndKeywords(L"Wall [None]", L"N");
    prompt.addAllowedClass(L"ZrDbLine", true);
    prompt.setRejectMessage(L"\nThat is no wall.");
    ZrEdPromptEntityResult result;
    // Starts the request, types the answer and returns the status. If the answer doesn't end the
    // request, the status is still the old one.
    const auto ask = [&](const char* answer) {
        said();
        inCommand([&] { prompt.getEntity(result); });
        type(answer);
        return result.status();
    };
    // At 9,9 there is nothing and at 5,2 the ring, which is no line. Both lead to another
    // question, and the line at 5,0 ends it.
    EXPECT_EQ(ask("9,9\n5,2\n5,0\n"), Zorv::eNormal);
    EXPECT_TRUE(hasSaid("no wall"));
    EXPECT_EQ(result.objectId().objectClass(), ZrDbLine::desc());
    EXPECT_EQ(result.pickedPoint(), ZrGePoint3d(5, 0, 0));
    EXPECT_EQ(ask("n\n"), Zorv::eKeyword);
    EXPECT_EQ(result.resultString(), L"N");
    EXPECT_EQ(ask("\n"), Zorv::eNone);
    // From here on an empty answer no longer counts as choosing nothing, but as cancelling.
    prompt.setAllowNone(false);
    EXPECT_EQ(ask("\n"), Zorv::eCancel);
    // Text that fits no keyword is then returned as if it were one.
    prompt.setAllowArbitraryInput(true);
    EXPECT_EQ(ask("anything\n"), Zorv::eKeyword);
    EXPECT_EQ(result.resultString(), L"anything");
    // The line lies on this layer, which is now locked. The pick at 5,0 is not accepted, so the
    // request stays open until it is cancelled.
    type("-LAYER\nLO\n0\n\n");
    ask("5,0\n");
    cancel();
    EXPECT_EQ(result.status(), Zorv::eCancel);
}

TEST_F(Applications, AskForSelections)
{
    struct Words : ZrEdPromptSelection::KeywordCallback {
        // Gets the short form of the word. R puts the ring into the selection, and the other word
        // merely leaves a message, after which the user is asked again.
        void onInput(ZrEdPromptSelection::InputCallbackArgs& input) override
        {
            if (input.input() == L"R")
                input.addObject(ring);
            else
                input.setErrorMessage(L"Not now.");
        }
        ZrDbObjectId ring;
    } words;
    words.ring = ring;
    ZrEdPromptSelection prompt;
    prompt.setMessageForAdding(L" Walls ");
    // The text must begin with the bracket of the words, so the one with a word before it is
    // refused.
    EXPECT_FALSE(prompt.setKeywords(L"and [Ring/Other]", L"R O"));
    EXPECT_TRUE(prompt.setKeywords(L"[Ring/Other]", L"R O"));
    prompt.setAllowSubSelections(true);
    ZrEdPromptSelectionResult result;
    // Returns the number of objects, or 0 when the selection didn't end normally.
    const auto ask = [&](const char* answer, const ZrEdSelectionFilter* filter = nullptr) {
        said();
        inCommand([&, filter] { prompt.getSelection(result, filter); });
        type(answer);
        return result.status() == Zorv::eNormal ? result.value().count() : 0;
    };
    // The first word brings the message, the second the ring and the point the line, which makes
    // two objects.
    EXPECT_EQ(ask("other\nring\n5,0\n\n"), 2);
    EXPECT_TRUE(hasSaid("Not now."));
    ZrEdSelectionFilter lines;
    lines.addFilter(0, ZrString(L"LINE"));
    // Of the line and the ring the filter lets just the line through.
    EXPECT_EQ(ask("ALL\n\n", &lines), 1);
    // Two edges of the same ring are one object with two parts.
    EXPECT_EQ(ask("SU\n5,2\n8,4\n\n"), 1);
    EXPECT_EQ(result.value()[0].subentities().size(), 2u);
    cancel();
    EXPECT_EQ(ask("\n"), 0);
    EXPECT_EQ(result.value()[0].objectId(), ring); // the last selection stays
}
