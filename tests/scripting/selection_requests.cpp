/*
 * Checks how programs ask for objects by place, word, filter or user, by counting what comes back
 * or comparing the error number. Each test first draws a few known objects with typed commands and
 * then makes its requests inside a command. A request that needs the user stays open when
 * inCommand returns and is answered by the text typed after it, so its results are kept in
 * variables outside the lambda. The helpers of the fixture build filter lists, count and free the
 * sets, and turn the record of a selection into a short text.
 */
#include "modules/selection/selection_sets.h"
#include "scripting/selection_request.h"

#include <cmath>

#include "support/Drafting.h"

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "scripting/selection_sets.h"
#include "selection/ZrEdSelectionSet.h"
#include "variables/asymb.h"

// Programs select objects by places, words and filters.
class SelectionRequests : public Drafting
{
protected:
    // How many objects; −1 with ERRNO when the request fails.
    static int select(const wchar_t* mode, const void* first = nullptr, const void* second = nullptr,
                      const ValueList& filter = {})
    {
        zds_name set{};
        int count = -1;
        // Cleared first, so that a number read afterwards stems from this request and not from an
        // earlier failure.
        ol_errno = 0;
        // A request that finds nothing fails as well, so an empty result is −1 and not 0. The set
        // is freed at once because the number of open sets is limited.
        if (zredSSGet(mode, first, second, filter.get(), &set) == ListStatus::Normal) {
            zredSSLength(&set, &count);
            zredSSFree(&set);
        }
        return count;
    }
    // One by one: in a longer list the code 0 would mean the end.
    static resbuf* items() { return nullptr; }
    // Each pair of code and value becomes a list of its own, which is then linked to the rest. So
    // items(62, 3, 0, L"LINE") gives two items, though the second begins with 0.
    template <class Value, class... More> static resbuf* items(int code, Value value, More... more)
    {
        resbuf* const item = zrutBuildList(code, value, 0);
        item->next = items(more...);
        return item;
    }
    // Writes the record of how objects were picked as text. Names and points appear as mere words,
    // and the other items are printed as numbers.
    static std::string describe(const zds_name* set, int flags = 0)
    {
        resbuf* list = nullptr;
        // The index −1 asks for all the objects of the set at once.
        EXPECT_EQ(zredSSNameXEx(&list, set, -1, flags), ListStatus::Normal);
        // Takes hold of the head before the loop moves the pointer on, otherwise the list couldn't
        // be released.
        const ValueList owner(list);
        std::string text;
        for (; list; list = list->next)
            text += (list->restype == ItemType::ListBegin ? std::string("(")
                     : list->restype == ItemType::ListEnd ? ")"
                     : list->restype == RTENAME           ? "name"
                     : list->restype == RT3DPOINT         ? "point"
                                                          : std::to_string(list->value.shortValue)) +
                    " ";
        return text;
    }
    // Searches the whole drawing with the filter made of these pairs. The list lives until
    // select() has returned.
    template <class... Values> static int filter(Values... values)
    {
        return select(L"_X", nullptr, nullptr, ValueList(items(values...)));
    }
};

TEST_F(SelectionRequests, FindObjectsByPlaceAndWord)
{
    type("LINE 0,0 10,0 \nLINE 0,5 10,5 \nCIRCLE 5,20 2\n");
    inCommand([&] {
        const double low[3] = {-1, -1, 0}, high[3] = {5, 6, 0}, on[3] = {3, 5, 0};
        // A window wants objects that lie wholly inside, and both lines run on to x = 10. The
        // crossing with the same corners takes them.
        EXPECT_EQ(select(L"_W", low, high), -1);
        EXPECT_EQ(select(L"_C", low, high), 2);
        // Repeats the crossing just before it, so these two must stay in this order.
        EXPECT_EQ(select(L"_P"), 2);
        EXPECT_EQ(select(nullptr, on), 1);
        EXPECT_EQ(select(L"_X"), 3);
        EXPECT_EQ(select(L"_L"), 1);
        // The fence starts at the height 3, above the first line. It meets the second line at 5
        // and the circle, which reaches from 18 to 22.
        const double fence[2][3] = {{5, 3, 0}, {5, 30, 0}};
        const ValueList points(zrutBuildList(RT3DPOINT, fence[0], RT3DPOINT, fence[1], 0));
        EXPECT_EQ(select(L"_F", points.get()), 2);
        // Two points are enough for a fence but don't enclose an area.
        EXPECT_EQ(select(L"_CP", points.get()), -1);

        // A window with one corner is refused, and so is a point given to a word that searches
        // everything.
        EXPECT_EQ(select(L"_W", low), -1);
        EXPECT_EQ(select(L"_X", low), -1);
        EXPECT_EQ(select(L"_C:U", low, high), 2);
        EXPECT_EQ(select(L"_:SE"), -1);
        EXPECT_EQ(ol_errno, 98);
    });
}

TEST_F(SelectionRequests, TakeOnlyTheKindsOfPartsThatTheCommandWants)
{
    type("PLINE 0,0 10,0 10,10 \n");
    // Returns how many parts of the first object were selected, or 0 if the request fails. Both
    // picks go to 5,0, the middle of the first segment.
    const auto partsAtCorner = [] {
        zds_name set{};
        int parts = 0;
        if (zredSSGet(L"_:S:E:V", nullptr, nullptr, nullptr, &set) == ListStatus::Normal)
            zredSSSubentLength(&set, 0, &parts);
        zredSSFree(&set);
        return parts;
    };
    // They start at −1 because 0 is an expected result, and a request that never finished would
    // otherwise look right.
    int faces = -1, edges = -1;
    inCommand([&] {
        const int face[] = {ZrDb::kFaceSubentType}, edge[] = {ZrDb::kEdgeSubentType};
        // The kinds have to be set before the request that they are meant for. The same point
        // gives no face, but one edge once edges are wanted.
        EXPECT_EQ(zredSSSetSubentTypes(face), ListStatus::Normal);
        faces = partsAtCorner();
        zredSSSetSubentTypes(edge);
        edges = partsAtCorner();
    });
    type("5,0\n5,0\n");
    EXPECT_EQ(faces, 0);
    EXPECT_EQ(edges, 1);
}

TEST_F(SelectionRequests, AskTheUser)
{
    type("LINE 0,0 10,0 \nLINE 0,5 10,5 \nCIRCLE 5,20 2\n");
    int lines = 0, one = 0, cancelled = 0;
    const wchar_t* const prompts[] = {L"Which lines? ", L"Which not? "};
    inCommand([&] {
        // With the dollar sign the first argument holds two prompts, for adding and for removing.
        // A single item may be built directly, as the 0 in front is taken for a code.
        lines = select(L"_:$", prompts, nullptr, ValueList(zrutBuildList(0, L"LINE", 0)));
        one = select(L"_:S");
        zds_name set{};
        // Asked directly, since select() would turn a cancelled request into −1 like any other
        // failure.
        cancelled = zredSSGet(nullptr, nullptr, nullptr, nullptr, &set);
    });
    EXPECT_EQ(prompt(), "Which lines? ");
    // The word all finds three objects and the filter leaves the two lines. An empty answer ends
    // this request, while the next one takes a single selection and ends by itself.
    type("all\n\n");
    EXPECT_EQ(lines, 2);
    type("l\n");
    EXPECT_EQ(one, 1);
    cancel();
    EXPECT_EQ(cancelled, ListStatus::Cancelled);
}

TEST_F(SelectionRequests, EndWhereAWindowBesideTheDrawingInterrupts)
{
    // The command is a plain function without captures, so its results go into statics. They are
    // set again on the next line, as they outlive a run of the test.
    static int status, count;
    status = count = 0;
    const auto selects = [] {
        zds_name set{};
        status = zredSSGet(nullptr, nullptr, nullptr, nullptr, &set);
        // The interrupted request still hands over a set, so it is counted and freed whatever the
        // status.
        zredSSLength(&set, &count);
        zredSSFree(&set);
    };
    commandRegistry()->addCommand(L"TEST", L"SELECTS", L"SELECTS", CommandFlag::ModelessMayInterrupt,
                                  selects);
    // The last object is selected, and the request stays open for more when the interrupt arrives.
    type("LINE 0,0 10,0 \nLINE 0,5 10,5 \nSELECTS\nl\n");
    inApplication([&] { zrDocManagerPtr()->sendModelessInterrupt(document()); });
    wait(10);
    EXPECT_EQ(status, ListStatus::Interrupted);
    EXPECT_EQ(count, 1) << "what was selected by then";
    EXPECT_EQ(prompt(), "Command: ");
    commandRegistry()->removeGroup(L"TEST");
}

TEST_F(SelectionRequests, TakeWhatTheProgramGivesForAWord)
{
    type("LINE 0,0 10,0 \nLINE 0,5 10,5 \nCIRCLE 5,20 2\n");
    int found = 0;
    inCommand([&] {
        // Called when the user gives one of the keywords. It gets the word as it was declared,
        // Walls, though walls is typed, and the set that it returns joins the selection.
        zredSSSetKwordCallbackPtr([](const wchar_t* word) -> resbuf* {
            zds_name lines{};
            EXPECT_STREQ(word, L"Walls");
            const ValueList filter(items(0, L"LINE"));
            zredSSGet(L"_X", nullptr, nullptr, filter.get(), &lines);
            return zrutBuildList(RTPICKS, &lines, 0);
        });
        // Called for an answer that isn't a keyword. The returned text is shown to the user and
        // the request goes on.
        zredSSSetOtherCallbackPtr([](const wchar_t*) { return zrutBuildList(RTSTR, L"Not here", 0); });
        found = select(L"_:K", nullptr, L"Walls _ Walls");
        // Both callbacks stay in force after the request, so they are taken back before others
        // select.
        zredSSSetKwordCallbackPtr(nullptr);
        zredSSSetOtherCallbackPtr(nullptr);
    });
    type("xyz\n");
    EXPECT_TRUE(hasSaid("Not here"));
    type("walls\n\n");
    EXPECT_EQ(found, 2);
}

TEST_F(SelectionRequests, FilterByProperties)
{
    // The first line has the colour of its layer, 256. The second line and both circles have
    // colour 3, and the circles lie on the layer walls.
    type("LINE 0,0 10,0 \nCOLOR 3\nLINE 0,5 10,5 \n-LAYER\nMake\nwalls\n\nCIRCLE 5,20 2\nCIRCLE 5,20 4\n");
    inCommand([&] {
        const double corner[3] = {1, 1, 0};
        EXPECT_EQ(filter(0, L"LINE"), 2);
        EXPECT_EQ(filter(8, L"WALL*", 62, 3), 2);
        EXPECT_EQ(filter(-4, L"&", 62, 1), 3); // 3 has that bit, 256 hasn't
        EXPECT_EQ(filter(-4, L">=", 40, 4.0), 1);
        EXPECT_EQ(filter(-4, L">=", 40, 4 + 1e-14), 1); // was worked out
        EXPECT_EQ(filter(-4, L"<", 40, 2 + 1e-14), -1);
        // One operator for each coordinate, and the star lets any height pass. The circles around
        // 5,20 qualify, while the lines start at x = 0.
        EXPECT_EQ(filter(-4, L">,>,*", 10, corner), 2);
        EXPECT_EQ(filter(-4, L"<NOT", 0, L"LINE", -4, L"NOT>"), 2);
        // The first line matches by its colour 256 and the smaller circle by its radius.
        EXPECT_EQ(filter(-4, L"<OR", 62, 256, 40, 2.0, -4, L"OR>"), 2);
        // Both circles fulfil the two conditions and the first line none, which leaves the line
        // with colour 3.
        EXPECT_EQ(filter(-4, L"<XOR", 0, L"CIRCLE", 62, 3, -4, L"XOR>"), 1);
        EXPECT_EQ(filter(39, 0.0), 4);
        EXPECT_EQ(filter(8, L"doors"), -1);
    });
    type("ARC 5,5 6,6 5,7\n"); // starts at 270 degrees
    inCommand([&] {
        // Angles are compared in radians and by whole turns, so −90 and 270 degrees are the same.
        // The 270.0 below is read as radians and misses.
        EXPECT_EQ(filter(50, -M_PI / 2), 1);
        EXPECT_EQ(filter(50, 270.0), -1);
    });
    // Turning there and back may leave an angle slightly beside 0 or just below a full turn, and
    // the filter must still take it for 0.
    type("TEXT 5,5 1 0\nlevel\n\nROTATE L \n0,0 -30\nROTATE L \n0,0 30\n");
    inCommand([&] { EXPECT_EQ(filter(0, L"TEXT", 50, 0.0), 1); });
}

TEST_F(SelectionRequests, RefuseFiltersWithMistakes)
{
    type("LINE 0,0 10,0 \n");
    inCommand([&] {
        // Makes sure that the filter finds nothing and returns the error number, which select()
        // has cleared before the request.
        const auto error = [](auto... items) {
            EXPECT_EQ(filter(items...), -1);
            return ol_errno;
        };
        // The group is opened but not closed. The calls below go through further mistakes, each
        // with a number of its own.
        EXPECT_EQ(error(-4, L"<OR", 62, 1), 56);
        EXPECT_EQ(error(-4, L">", -4, L"<", 62, 1), 57);
        EXPECT_EQ(error(-4, L"~", 62, 1), 58);
        EXPECT_EQ(error(-4, L"<AND", -4, L"AND>"), 59);
        EXPECT_EQ(error(-4, L"<AND", 62, 1, -4, L"OR>"), 60);
        // An exclusive choice needs exactly two conditions, and here are three.
        EXPECT_EQ(error(-4, L"<XOR", 62, 1, 62, 2, 62, 3, -4, L"XOR>"), 61);
        EXPECT_EQ(error(-4, L"=", 8, L"0"), 64);
        EXPECT_EQ(error(-4, L"&", 40, 1.0), 66);
    });
}

TEST_F(SelectionRequests, TellHowObjectsWerePicked)
{
    // The line of the block runs from 0 to 4 and is inserted at 10,0, so the point 12,0 hits it.
    type("LINE 0,0 4,0 \n-BLOCK\nbar\n0,0\nl\n\n-INSERT\nbar\n10,0\n1\n1\n0\nCIRCLE 5,20 2\n");
    inCommand([&] {
        const double onBar[3] = {12, 0, 0}, low[3] = {0, 10, 0}, high[3] = {10, 30, 0};
        zds_name set{};
        ZrEdSelectionSet picked;
        // A name of zeros stands for no set, so there is nothing to read from it yet.
        EXPECT_EQ(picked.initSelectionSet(&set), ListStatus::Error);
        ASSERT_EQ(zredSSGet(L"_:N", onBar, nullptr, nullptr, &set), ListStatus::Normal);
        ASSERT_EQ(picked.initSelectionSet(&set), ListStatus::Normal);
        ASSERT_EQ(picked.count(), 1);
        EXPECT_EQ(picked[0].selectionMethod(), Selector::PickPoint);
        ASSERT_EQ(picked[0].optionalDetails().containers().length(), 1);
        // The part that was hit is the line within the block, and its container is the insertion.
        // The transform shifts it by 10, the x of the insertion.
        EXPECT_NE(picked[0].objectId(), picked[0].optionalDetails().containers()[0]);
        EXPECT_EQ(picked[0].optionalDetails().transform()(0, 3), 10);
        // Read in order: method 1 for a pick, the object, its marker, the picked point, four
        // points for the matrix and the insertion around it.
        EXPECT_EQ(describe(&set), "( 1 name 0 ( 0 point ) point point point point name ) ");

        ASSERT_EQ(zredSSGet(L"_W", low, high, nullptr, &set), ListStatus::Normal);
        picked.initSelectionSet(&set);
        ASSERT_EQ(picked.count(), 1);
        EXPECT_EQ(picked[0].selectionMethod(), Selector::Window);
        EXPECT_EQ(picked[0].pickPoints().size(), 4U);
        EXPECT_EQ(picked[0].optionalDetails().containers().length(), 0);
        // The −1 in the entry of the object refers to the group after it, which holds the four
        // corners of the window.
        EXPECT_EQ(describe(&set), "( 2 name 0 -1 ) ( -1 ( 0 point ) ( 0 point ) ( 0 point ) ( 0 point ) ) ");

        // Where nothing lies a program may still ask how the user has searched.
        EXPECT_EQ(zredSSGet(nullptr, low, nullptr, nullptr, &set), ListStatus::Error);
        // Without a set the last search is described, so this must directly follow the request
        // that failed.
        EXPECT_EQ(describe(nullptr), "( 1 name 0 ( 0 point ) ) ");
        resbuf* list = nullptr;
        EXPECT_EQ(zredSSNameX(&list, nullptr, 0), ListStatus::Error);
    });
}
