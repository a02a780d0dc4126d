// Where the lines of multilines run, how they are cut and how they meet; and files of their styles.
#include "database/classic_files.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "drawing.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <sstream>

namespace
{

// A multiline whose path runs midway between its two lines, which lie 0.5 to either side. The
// expected texts below are worked out from that.
std::unique_ptr<ZrDbMline> through(std::initializer_list<ZrGePoint3d> points)
{
    auto made = std::make_unique<ZrDbMline>();
    made->setJustification(ZrDbMline::Zero);
    for (const ZrGePoint3d& point : points)
        made->appendSeg(point);
    return made;
}

// Its lines, in the order of their ends.
std::string linesOf(const ZrDbMline& mline)
{
    ZrArray<void*> pieces;
    EXPECT_EQ(mline.explode(pieces), Zorv::eOk);
    std::vector<std::string> lines;
    for (void* const pointer : pieces) {
        // explode leaves the pieces to the caller, so each one is taken over here and freed at the
        // end of its round.
        const std::unique_ptr<ZrDbEntity> piece(static_cast<ZrDbEntity*>(pointer));
        const auto* const line = ZrDbLine::cast(piece.get());
        std::ostringstream text;
        text.precision(4);
        // Adding 0.0 turns a negative zero into a plain one, which would otherwise be written as
        // -0.
        const auto point = [&](const ZrGePoint3d& p) { text << p.x + 0.0 << ',' << p.y + 0.0; };
        point(line->startPoint());
        text << ' ';
        point(line->endPoint());
        lines.push_back(text.str());
    }
    // The order is that of texts, not of numbers: a line from 10.5 comes before one from 4. Start
    // and end are not swapped, so the direction of a path still shows.
    std::ranges::sort(lines);
    std::string all;
    for (const std::string& line : lines)
        all += (all.empty() ? "" : "; ") + line;
    return all;
}

} // namespace

TEST(Multilines, TurnWithTheirPathAndCanBeCutAnywhere)
{
    const auto mline = through({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}});
    // At the corner 10,0 the lines are mitred: the outer one turns at 10.5,-0.5 and the inner one
    // at 9.5,0.5.
    EXPECT_EQ(linesOf(*mline), "0,-0.5 10.5,-0.5; 0,0.5 9.5,0.5; 10.5,-0.5 10.5,10; 9.5,0.5 9.5,10");
    mline->setJustification(ZrDbMline::Top);
    // With the top on the path, the upper line follows the points themselves and the other runs
    // one unit to the right of the direction of travel, so its corner is at 11,-1.
    EXPECT_EQ(linesOf(*mline), "0,-1 11,-1; 0,0 10,0; 10,0 10,10; 11,-1 11,10");
    mline->setJustification(ZrDbMline::Zero);

    // With false just the line that was picked is cut, here the upper one between 2 and 4. The
    // next cut goes through both lines, from 8 on the first segment to a height of 3 on the
    // second, and takes the corner with it.
    EXPECT_EQ(mline->cut({2, 0.5, 0}, {4, 0.5, 0}, false), Zorv::eOk);
    EXPECT_EQ(mline->cut({8, 0.5, 0}, {9.5, 3, 0}, true), Zorv::eOk); // over the corner
    EXPECT_EQ(linesOf(*mline), "0,-0.5 8,-0.5; 0,0.5 2,0.5; 10.5,3 10.5,10; 4,0.5 8,0.5; 9.5,3 9.5,10");
    // Welding from the first point to the last closes the cuts of both calls, and the lines are as
    // at the start.
    EXPECT_EQ(mline->weld({0, 0, 0}, {10, 10, 0}), Zorv::eOk);
    EXPECT_EQ(linesOf(*mline), "0,-0.5 10.5,-0.5; 0,0.5 9.5,0.5; 10.5,-0.5 10.5,10; 9.5,0.5 9.5,10");

    mline->cut({2, 0.5, 0}, {4, 0.5, 0}, true);
    // The new vertex at 3 falls inside the cut from 2 to 4, which is now shared by two segments.
    // It must look the same before and after that vertex is removed again.
    EXPECT_EQ(mline->addVertex({3, 0.5, 0}), Zorv::eOk);
    EXPECT_EQ(mline->numVertices(), 4);
    // Without its last point the path is straight, so the lines end square at 10 and the mitre is
    // gone.
    EXPECT_EQ(mline->removeVertex({10, 10, 0}), Zorv::eOk);
    EXPECT_EQ(linesOf(*mline), "0,-0.5 2,-0.5; 0,0.5 2,0.5; 4,-0.5 10,-0.5; 4,0.5 10,0.5");
    EXPECT_EQ(mline->removeVertex({3, 0, 0}), Zorv::eOk);
    EXPECT_EQ(linesOf(*mline), "0,-0.5 2,-0.5; 0,0.5 2,0.5; 4,-0.5 10,-0.5; 4,0.5 10,0.5");
    EXPECT_EQ(mline->removeVertex({10, 0, 0}), Zorv::eBadArgument); // two must stay
}

TEST(Multilines, MeetInThreeForms)
{
    constexpr const char* whole = "0,-0.5 10,-0.5; 0,0.5 10,0.5";
    constexpr const char* opened = "0,-0.5 4.5,-0.5; 0,0.5 4.5,0.5; 5.5,-0.5 10,-0.5; 5.5,0.5 10,0.5";
    // The multiline that cross is called on is opened in each form, from -0.5 to 0.5. The other
    // stays whole when closed, and is otherwise opened from 4.5 to 5.5. Merged gives the same as
    // open here, since there are no inner lines to join.
    const struct {
        ZrDbMline::Form form;
        const char *upright, *level;
    } crossings[] = {
        {ZrDbMline::ClosedForm, "4.5,-5 4.5,-0.5; 4.5,0.5 4.5,5; 5.5,-5 5.5,-0.5; 5.5,0.5 5.5,5", whole},
        {ZrDbMline::OpenForm, "4.5,-5 4.5,-0.5; 4.5,0.5 4.5,5; 5.5,-5 5.5,-0.5; 5.5,0.5 5.5,5", opened},
        {ZrDbMline::MergedForm, "4.5,-5 4.5,-0.5; 4.5,0.5 4.5,5; 5.5,-5 5.5,-0.5; 5.5,0.5 5.5,5", opened},
    };
    for (const auto& [form, expected, expectedLevel] : crossings) {
        // Crossing changes both, so each form starts with new ones.
        const auto level = through({{0, 0, 0}, {10, 0, 0}}), upright = through({{5, -5, 0}, {5, 5, 0}});
        EXPECT_EQ(upright->cross(form, {4.5, 3, 0}, {level.get(), {2, 0.5, 0}}), Zorv::eOk);
        EXPECT_EQ(linesOf(*upright), expected) << form;
        EXPECT_EQ(linesOf(*level), expectedLevel) << form;
    }
    const auto level = through({{0, 0, 0}, {10, 0, 0}}), above = through({{0, 3, 0}, {10, 3, 0}}),
               beside = through({{20, -5, 0}, {20, 5, 0}});
    // One runs parallel at a height of 3. The other would meet the level one at 20, but that ends
    // at 10, and lines are not lengthened to meet.
    EXPECT_EQ(level->cross(ZrDbMline::OpenForm, {}, {above.get(), {0, 3, 0}}), Zorv::eNotApplicable);
    EXPECT_EQ(level->cross(ZrDbMline::OpenForm, {}, {beside.get(), {20, 0, 0}}), Zorv::eNotApplicable);

    // From above and from below, and from either end of the path.
    for (const double end : {5.0, -5.0})
        for (const bool isReversed : {false, true}) {
            const auto wall = through({{0, 0, 0}, {10, 0, 0}});
            const auto joins =
                isReversed ? through({{5, -end, 0}, {5, end, 0}}) : through({{5, end, 0}, {5, -end, 0}});
            // The picked point says which part stays: the one towards end.
            EXPECT_EQ(joins->tee(ZrDbMline::OpenForm, {4.5, end, 0}, {wall.get(), {1, 0.5, 0}}), Zorv::eOk);
            ZrDbExtents box;
            joins->getGeomExtents(box);
            // The kept part stops at the near face of the wall, at 0.5 or -0.5, which is end / 10.
            // The wall is opened on that side alone, from 4.5 to 5.5.
            EXPECT_NEAR(end > 0 ? box.minPoint().y : box.maxPoint().y, end / 10, 1e-12);
            EXPECT_EQ(linesOf(*wall), end > 0 ? "0,-0.5 10,-0.5; 0,0.5 4.5,0.5; 5.5,0.5 10,0.5"
                                              : "0,-0.5 4.5,-0.5; 0,0.5 10,0.5; 5.5,-0.5 10,-0.5");
        }

    // A corner of two that cross, whichever way they run.
    for (const bool isReversed : {false, true}) {
        const auto flat = through({{0, 0, 0}, {10, 0, 0}});
        const auto steep = isReversed ? through({{5, 5, 0}, {5, -5, 0}}) : through({{5, -5, 0}, {5, 5, 0}});
        // These points pick the parts that stay, the left of the flat one and the top of the steep
        // one.
        const ZrGePoint3d onFlat(1, 0.5, 0), onSteep(4.5, 4, 0);
        EXPECT_EQ(flat->joint(onFlat, {steep.get(), onSteep}), Zorv::eOk);
        // The second call meets a partner that is already shortened and must still find the same
        // corner: outside at 5.5,-0.5 and inside at 4.5,0.5. Running the other way merely swaps
        // the starts and ends of the steep lines.
        EXPECT_EQ(steep->joint(onSteep, {flat.get(), onFlat}), Zorv::eOk);
        EXPECT_EQ(linesOf(*flat), "0,-0.5 5.5,-0.5; 0,0.5 4.5,0.5");
        EXPECT_EQ(linesOf(*steep),
                  isReversed ? "4.5,5 4.5,0.5; 5.5,5 5.5,-0.5" : "4.5,0.5 4.5,5; 5.5,-0.5 5.5,5");
    }
}

TEST_F(Drawing, MultilineStylesComeBackFromFiles)
{
    ZrDbMlineStyle wall;
    wall.setName(L"Wall");
    ZrDbMlineStyle::Look look;
    look.description = L"Two bricks";
    look.isFilled = true;
    look.fill = ZrCmEntityColor(1, 2, 3);
    look.end = ZrDbMlineStyle::Round;
    for (const double offset : {-0.25, 0.125, 0.25})
        look.elements.push_back({.offset = offset, .color = ZrCmColor::fromIndex(3)});
    // Set on the element at -0.25 while it is the first. Below it is the last, since the elements
    // come back from the greatest offset down, and the linetype must have moved with it.
    look.elements[0].linetype = database.continuousLinetype();
    wall.setLook(look);
    AFILE* const file = openTempFileInMemory(L"");
    ZrDbMlineStyle none;
    none.setName(L"None");
    // Two styles in a row show that reading one stops where the next begins.
    EXPECT_TRUE(writeMlStyle(*file, none) && writeMlStyle(*file, wall));
    file->rewind();
    ZrDbMlineStyle read;
    EXPECT_EQ(readMlStyle(*file, read, database), MlStyleRecord::Read);
    EXPECT_EQ(read.name(), L"None");
    // The same object is read into again, so the values of the first style have to give way.
    EXPECT_EQ(readMlStyle(*file, read, database), MlStyleRecord::Read);
    EXPECT_EQ(read.name(), L"Wall");
    EXPECT_EQ(read.look().description, L"Two bricks");
    EXPECT_TRUE(read.look().isFilled && read.look().fill == wall.look().fill);
    EXPECT_EQ(read.look().end, ZrDbMlineStyle::Round);
    ASSERT_EQ(read.look().elements.size(), 3u);
    EXPECT_EQ(read.look().elements[2].offset, -0.25);
    EXPECT_EQ(read.look().elements[2].linetype, database.continuousLinetype());
    EXPECT_EQ(readMlStyle(*file, read, database), MlStyleRecord::AtEnd);
    file->rewind();
    // Overwrites the start of the first record. The rest of the file is still there, but reading
    // has to report the damage rather than the end.
    afputs(L"NONSENSE", file);
    file->rewind();
    EXPECT_EQ(readMlStyle(*file, read, database), MlStyleRecord::Damaged);
    file->close();
}
