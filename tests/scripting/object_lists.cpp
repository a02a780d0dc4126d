// Programs read and change the drawing as lists of values.
#include "scripting/object_lists.h"

#include "application/current_drawing.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "runtime/utf8.h"
#include "scripting/application_input.h"
#include "support/CurveDrafting.h"
#include "variables/asymb.h"

namespace
{
// Makes, reads and changes objects of a drawing through lists of group codes and values, and
// compares the outcome with what is drawn. The helpers build a list, find an item in it, or pass
// it to the database and release it. Calls run inside inCommand, which the tests follow with a
// look at the drawing where it matters. Some objects take several calls in order: a POLYLINE or
// BLOCK opens, its parts follow, and SEQEND or ENDBLK closes it.
class ObjectLists : public CurveDrafting
{
protected:
    // Adds the 0 that ends the values, so callers can't forget it.
    template <class... Values> static resbuf* list(Values... values) { return zrutBuildList(values..., 0); }
    // Gives the first item with this code or null. A polyline has a 10 for each vertex, so this
    // finds its first vertex.
    static resbuf* item(resbuf* list, int code)
    {
        while (list && list->restype != code)
            list = list->next;
        return list;
    }
    static std::string text(resbuf* list, int code)
    {
        const resbuf* const found = item(list, code);
        return found ? zr::toUtf8(found->value.stringValue) : "";
    }
    // Takes over the list and releases it even when the object is refused, so the caller must not
    // use it again.
    static int make(resbuf* list, zds_name* name = nullptr)
    {
        const int status = zrdbEntMakeX(list, name);
        zrutRelRb(list);
        return status;
    }
    // Releases the list like make. A test that changes one list several times has to call
    // zrdbEntMod itself.
    static int change(resbuf* list)
    {
        const int status = zrdbEntMod(list);
        zrutRelRb(list);
        return status;
    }
    // Hands out eight places in turn, so several points can stand in one call. A point holds until
    // the eighth call after it, which writes to the same place.
    static const double* at(double x, double y, double z = 0)
    {
        static double points[8][3];
        static int next = 0;
        double* const point = points[next++ % 8];
        point[0] = x, point[1] = y, point[2] = z;
        return point;
    }
};
} // namespace

TEST_F(ObjectLists, ReadAndChangeWhatIsDrawn)
{
    type("LINE 1,2 3,4 \nPLINE 0,0 5,0 5,5 \n");
    inCommand([&] {
        zds_name name;
        // A null name starts at the first object of the drawing, here the line.
        ASSERT_EQ(zrdbEntNext(nullptr, &name), ListStatus::Normal);
        resbuf* line = zrdbEntGet(&name);
        EXPECT_EQ(line->restype, -1);
        EXPECT_EQ(text(line, 0), "LINE");
        EXPECT_EQ(text(line, 8), "0");
        EXPECT_EQ(item(line, 11)->value.pointValue[1], 4);
        // This alters only the list; the drawing follows when change passes it back.
        item(line, 10)->value.pointValue[0] = -7;
        EXPECT_EQ(change(line), ListStatus::Normal);
        EXPECT_EQ(change(list(-1, &name, 62, 3)), ListStatus::Normal) << "the rest stays";
        line = zrdbEntGet(&name);
        EXPECT_EQ(item(line, 62)->value.shortValue, 3);
        EXPECT_EQ(item(line, 10)->value.pointValue[0], -7);
        zrutRelRb(line);
        // The name belongs to the line, and an object can't be turned into another type.
        EXPECT_EQ(change(list(0, L"CIRCLE", -1, &name)), ListStatus::Rejected);
        EXPECT_EQ(ol_errno, 24);

        EXPECT_EQ(zrdbEntNext(&name, &name), ListStatus::Normal);
        resbuf* polyline = zrdbEntGet(&name);
        EXPECT_EQ(text(polyline, 0), "LWPOLYLINE");
        ASSERT_TRUE(item(polyline, 210) && item(polyline, 42)) << "usual values are there, too";
        // The first 10 is the first vertex, so 0,0 becomes 1,0 and the others stay.
        item(polyline, 10)->value.pointValue[0] = 1;
        EXPECT_EQ(change(polyline), ListStatus::Normal);
        EXPECT_EQ(zrdbEntNext(&name, &name), ListStatus::Error);
        EXPECT_EQ(zrdbEntLast(&name), ListStatus::Normal);
        EXPECT_EQ(zrdbEntDel(&name), ListStatus::Normal);
        EXPECT_EQ(zrdbEntGet(&name), nullptr);
        // Deleting a deleted object brings it back, which is why the polyline is still drawn
        // below.
        EXPECT_EQ(zrdbEntDel(&name), ListStatus::Normal);
        name[1] ^= 1;
        EXPECT_EQ(zrdbEntGet(&name), nullptr) << "a number that isn't a name";
    });
    EXPECT_EQ(drawn(), "line -7,2 3,4\nopen 1,0 5,0 5,5\n");
    // One step takes back all that the command did, both the changed line and the changed
    // polyline.
    type("U\n");
    EXPECT_EQ(drawn(), "line 1,2 3,4\nopen 0,0 5,0 5,5\n");
}

TEST_F(ObjectLists, MakeObjectsAndTheirParts)
{
    inCommand([&] {
        zds_name name;
        EXPECT_EQ(make(list(0, L"CIRCLE", 8, L"New", 10, at(1, 1), 40, 2.0), &name), ListStatus::Normal);
        EXPECT_EQ(zrdbEntUpd(&name), ListStatus::Normal);
        // A vertex needs a polyline begun before it.
        EXPECT_EQ(make(list(0, L"VERTEX", 10, at(0, 0))), ListStatus::Rejected);
        EXPECT_EQ(ol_errno, 36);

        const auto vertex = [&](double x, double y) { return make(list(0, L"VERTEX", 10, at(x, y))); };
        EXPECT_EQ(make(list(0, L"POLYLINE", 66, 1, 70, 8)), ListStatus::Normal);
        EXPECT_EQ(vertex(0, 0), ListStatus::Normal);
        // Anything but a vertex or the end breaks off the open polyline, so the SEQEND after it
        // has nothing to close and the polyline must begin anew.
        EXPECT_EQ(make(list(0, L"LINE", 10, at(0, 0), 11, at(1, 1))), ListStatus::Rejected) << "drops it";
        EXPECT_EQ(make(list(0, L"SEQEND")), ListStatus::Rejected);
        EXPECT_EQ(make(list(0, L"POLYLINE", 66, 1, 70, 8)), ListStatus::Normal);
        vertex(0, 0);
        vertex(4, 0);
        EXPECT_EQ(make(list(0, L"SEQEND"), &name), ListStatus::Normal);
        EXPECT_EQ(zrdbEntNext(&name, &name), ListStatus::Error) << "the mark is the last of its parts";

        EXPECT_EQ(make(list(0, L"BLOCK", 2, L"Door", 70, 0, 10, at(1, 0))), ListStatus::Normal);
        EXPECT_EQ(make(list(0, L"LINE", 10, at(0, 0), 11, at(1, 1))), ListStatus::Normal);
        // The end of a block answers Keyword instead of Normal, and the block's name is then
        // fetched with zredGetInput.
        EXPECT_EQ(make(list(0, L"ENDBLK")), ListStatus::Keyword);
        ZrString block;
        zredGetInput(block);
        EXPECT_EQ(block, L"Door");
        resbuf* const record = zrdbTblSearch(L"block", L"door", 0);
        ASSERT_TRUE(record);
        EXPECT_EQ(item(record, 10)->value.pointValue[0], 1);
        // Item -2 of a block's record names the first object in it, from which its contents can be
        // read.
        resbuf* const first = zrdbEntGet(&item(record, -2)->value.nameValue);
        EXPECT_EQ(text(first, 0), "LINE");
        zrutRelRb(first);
        zrutRelRb(record);

        // Code 67 with 1 puts the circle on the sheet, so it isn't among what is drawn at the end.
        EXPECT_EQ(make(list(0, L"CIRCLE", 67, 1, 8, L"Frame", 100, L"ZrDbEntity", 100, L"ZrDbCircle", 10,
                            at(1, 1), 40, 3.0),
                       &name),
                  ListStatus::Normal);
        resbuf* const onSheet = zrdbEntGet(&name);
        EXPECT_EQ(text(onSheet, 8), "Frame") << "also before the class";
        EXPECT_EQ(text(onSheet, 410), "Layout1");
        zrutRelRb(onSheet);
    });
    // The line in the block isn't here either, as no reference shows the block.
    EXPECT_EQ(drawn(), "circle 1,1 r2\npolyline in space: 2\n");
}

TEST_F(ObjectLists, RefuseWhatMakesNoObject)
{
    type("CIRCLE 5,5 2\nPLINE 0,0 1,0 \n");
    inCommand([&] {
        zds_name circle;
        ASSERT_EQ(zrdbEntNext(nullptr, &circle), ListStatus::Normal);
        struct Case {
            resbuf* list;
            int errorNumber;
        };
        // Each case spoils one thing: an unknown block, the drawing's own space as a block, a
        // radius of 0, a line with no end, a color above 256, and a nameless block without the
        // flag 1 in code 70.
        for (const Case& each : {Case{list(0, L"INSERT", 2, L"NOBLOCK", 10, at(0, 0)), 1},
                                 {list(0, L"INSERT", 2, L"*Model_Space", 10, at(0, 0)), 1},
                                 {list(0, L"CIRCLE", 10, at(0, 0), 40, 0.0), 1003},
                                 {list(0, L"LINE", 10, at(0, 0)), 47},
                                 {list(0, L"LINE", 10, at(0, 0), 11, at(1, 1), 62, 300), 27},
                                 {list(0, L"BLOCK", 2, L"*U", 70, 0, 10, at(0, 0)), 45}}) {
            EXPECT_EQ(make(each.list), ListStatus::Rejected) << each.errorNumber;
            EXPECT_EQ(ol_errno, each.errorNumber);
        }
        // The same for an existing circle: a color above 256, an unknown linetype, a radius of 0
        // and a code that circles don't have.
        for (const Case& each : {Case{list(-1, &circle, 62, 300), 27},
                                 {list(-1, &circle, 6, L"NOPE"), 26},
                                 {list(-1, &circle, 40, 0.0), 1003},
                                 {list(-1, &circle, 300, L"x"), 30}}) {
            EXPECT_EQ(change(each.list), ListStatus::Rejected) << each.errorNumber;
            EXPECT_EQ(ol_errno, each.errorNumber);
        }
        EXPECT_EQ(make(list(0, L"POLYLINE", 70, 0)), ListStatus::Normal);
        EXPECT_EQ(make(list(0, L"SEQEND")), ListStatus::Rejected) << "it has no vertices";
        // The refused changes leave the circle usable. Once it is on the sheet, only the polyline
        // remains drawn.
        EXPECT_EQ(change(list(-1, &circle, 67, 1)), ListStatus::Normal) << "goes to the sheet";
    });
    EXPECT_EQ(drawn(), "open 0,0 1,0\n");
}

TEST_F(ObjectLists, NoBlockComesToShowItself)
{
    inCommand([&] {
        // Makes a block with one object in it: a reference to the block shown, or a line if that
        // is null.
        const auto block = [&](const wchar_t* name, const wchar_t* shown) {
            make(list(0, L"BLOCK", 2, name, 70, 0, 10, at(0, 0)));
            make(shown ? list(0, L"INSERT", 2, shown, 10, at(0, 0))
                       : list(0, L"LINE", 10, at(0, 0), 11, at(1, 1)));
            EXPECT_EQ(make(list(0, L"ENDBLK")), ListStatus::Keyword);
        };
        block(L"Leaf", nullptr);
        block(L"Inner", L"Leaf");
        block(L"Outer", L"Inner");
        resbuf* const inner = zrdbTblSearch(L"block", L"Inner", 0);
        // The one object in Inner, its reference to Leaf, which the loop tries to turn to other
        // blocks.
        resbuf* const reference = zrdbEntGet(&item(inner, -2)->value.nameValue);
        // Inner would show itself directly, and Outer would do so by way of its own reference to
        // Inner. Leaf holds just a line, so it is allowed.
        for (const auto& [shown, status] : {std::pair{L"Inner", ListStatus::Rejected},
                                            {L"Outer", ListStatus::Rejected},
                                            {L"Leaf", ListStatus::Normal}}) {
            zrutUpdString(item(reference, 2)->value.stringValue, shown);
            // Not change(), as the next turn needs the list again.
            EXPECT_EQ(zrdbEntMod(reference), status) << zr::toUtf8(shown);
        }
        zrutRelRb(reference);
        zrutRelRb(inner);
    });
}

TEST_F(ObjectLists, NewObjectsLookAsIsCurrent)
{
    type("-LAYER _Make WALLS \nCOLOR 3\n");
    inCommand([&] {
        zds_name name;
        // The list names neither layer nor color, so both come from the settings typed above. The
        // type may be in small letters.
        ASSERT_EQ(make(list(0, L"line", 10, at(0, 0), 11, at(1, 1)), &name), ListStatus::Normal);
        resbuf* made = zrdbEntGet(&name);
        EXPECT_EQ(text(made, 8), "WALLS");
        EXPECT_EQ(item(made, 62)->value.shortValue, 3);
        zrutRelRb(made);

        ASSERT_EQ(make(list(0, L"TEXT", 10, at(0, 0), 11, at(20, 5), 40, 1.0, 1, L"ABC", 72, 2), &name),
                  ListStatus::Normal);
        made = zrdbEntGet(&name);
        // With 72 set to 2 the text ends at 20,5, and its start is worked out from there instead
        // of staying at the 0,0 given. Three letters of height 1 need less than 5 units.
        EXPECT_GT(item(made, 10)->value.pointValue[0], 15) << "it ends at its second point";
        zrutRelRb(made);

        EXPECT_EQ(zrdbRegApp(L"MYAPP"), ListStatus::Normal);
        EXPECT_EQ(zrdbRegApp(L"MYAPP"), ListStatus::Error);

        ZrString blocks[2];
        for (ZrString& block : blocks) {
            // "*U" asks for a name to be made up. It differs each time, so it must be fetched
            // after ENDBLK to refer to the block.
            make(list(0, L"BLOCK", 2, L"*U", 70, 1, 10, at(0, 0)));
            make(list(0, L"LINE", 10, at(0, 0), 11, at(1, 1)));
            EXPECT_EQ(make(list(0, L"ENDBLK")), ListStatus::Keyword);
            zredGetInput(block);
        }
        EXPECT_NE(blocks[0], blocks[1]);
        EXPECT_EQ(make(list(0, L"INSERT", 2, blocks[1].c_str(), 10, at(0, 0))), ListStatus::Normal);
    });
}

TEST_F(ObjectLists, WalkThroughTables)
{
    type("-LAYER _New Walls _Color 5 Walls \n");
    inCommand([&] {
        std::string names;
        // 1 starts the table over and 0 goes on from the last record. Each record is a list of its
        // own to release.
        for (resbuf* layer = zrdbTblNext(L"LAYER", 1); layer; layer = zrdbTblNext(L"LAYER", 0)) {
            names += text(layer, 2) + " " + std::to_string(item(layer, 62)->value.shortValue) + "; ";
            zrutRelRb(layer);
        }
        EXPECT_EQ(names, "0 7; Walls 5; ");
        EXPECT_EQ(zrdbTblNext(L"VPORT", 1), nullptr) << "the one in use has no name of the user's";
        EXPECT_EQ(zrdbTblNext(L"HATCHES", 1), nullptr);
        EXPECT_EQ(ol_errno, 19);

        zds_name walls;
        // Table names are found whatever their case. The name got here works with zrdbEntGet and
        // change like that of a drawn object.
        ASSERT_EQ(zrdbTblObjName(L"LAYER", L"walls", &walls), ListStatus::Normal);
        resbuf* layer = zrdbEntGet(&walls);
        item(layer, 62)->value.shortValue = 2;
        EXPECT_EQ(change(layer), ListStatus::Normal);
        zrdbTblObjName(L"LAYER", L"0", &walls);
        layer = zrdbEntGet(&walls);
        zrutUpdString(item(layer, 2)->value.stringValue, L"Ground");
        EXPECT_EQ(change(layer), ListStatus::Rejected) << "each drawing has this one";
        // The second argument decides whether the bar is allowed in a name.
        EXPECT_EQ(zrdbSNValid(L"a|b", 1), ListStatus::Normal);
        EXPECT_EQ(zrdbSNValid(L"a|b", 0), ListStatus::Error);
    });
}

TEST_F(ObjectLists, KeepDictionaries)
{
    inCommand([&] {
        zds_name all, record, layouts;
        ASSERT_EQ(zrdbNamedObjDict(&all), ListStatus::Normal);
        // The record belongs to no dictionary yet; zrdbDictAdd gives it its place and its key.
        EXPECT_EQ(make(list(0, L"XRECORD", 100, L"ZrDbXrecord", 1, L"kept", 70, 7), &record),
                  ListStatus::Normal);
        EXPECT_EQ(zrdbDictAdd(&all, L"MINE", &record), ListStatus::Normal);
        // Keys that differ only in case are the same key.
        EXPECT_EQ(zrdbDictAdd(&all, L"mine", &record), ListStatus::Error);
        EXPECT_EQ(ol_errno, 1023);
        EXPECT_EQ(zrdbDictRename(&all, L"MINE", L"OURS"), ListStatus::Normal);
        resbuf* found = zrdbDictSearch(&all, L"ours", 0);
        EXPECT_EQ(text(found, 1), "kept");
        zrutRelRb(found);
        int count = 0;
        // The walk keeps its own place in the dictionary, so an entry can be released before the
        // next one is asked for.
        for (resbuf* entry = zrdbDictNext(&all, 1); entry; entry = zrdbDictNext(&all, 0), ++count)
            zrutRelRb(entry);
        EXPECT_GT(count, 5);

        found = zrdbDictSearch(&all, L"Layouts", 0);
        // The first item of the list is the object's name, taken before the list is released.
        layouts = found->value.nameValue;
        zrutRelRb(found);
        EXPECT_EQ(zrdbDictRemove(&all, L"Layouts"), ListStatus::Error);
        // The drawing's own entries can't be removed, neither the dictionary of layouts nor a
        // layout in it, while the test's own record can.
        EXPECT_EQ(zrdbDictRemove(&layouts, L"Layout1"), ListStatus::Error);
        EXPECT_EQ(ol_errno, 1033);
        EXPECT_EQ(zrdbDictRemove(&all, L"OURS"), ListStatus::Normal);
        EXPECT_EQ(zrdbDictSearch(&all, L"OURS", 0), nullptr);
    });
}
