/*
 * Writes small linetype definitions to a temporary folder, loads them by name into a drawing's
 * database and looks at the records that come out. The shipped definitions go through the lower
 * calls instead, in the order open, find, read, add.
 */
#include "database/LinetypeFiling.h"

#include <filesystem>
#include <fstream>

#include "database/symbol_tables.h"
#include "drawing.h"
#include "runtime/install.h"
#include "runtime/utf8.h"
#include "support/temporary_folder.h"

class LinetypeFiles : public Drawing
{
protected:
    ZrString file(const std::string& text)
    {
        std::ofstream(folder.path() + "/test.lin") << text;
        return zr::fromUtf8(folder.path() + "/test"); // the ending is added
    }

    const TemporaryFolder folder;
};

TEST_F(LinetypeFiles, AreLoadedWithTheirTexts)
{
    // The fence's pattern runs over two lines and gives five dashes: .5, -.25, 0, -.25 and -1.
    // Their sizes without signs add up to a length of 2. The text in brackets belongs to the
    // fourth, which is figureAt(3), and the comma inside its quotes must not split it.
    const ZrString path = file(";; marks\n"
                               "*Fence, Round [the] garden\n"
                               "A, .5,-.25,\n  0,-.25,[\"A, B\",Standard,S=.1,A=90,X=-.1,Y=.05],-1\n"
                               "*EMPTY,no pattern\n"
                               "*Fence2\nS,1,-1\n"
                               "*WRONG\nA,-1,1\n");
    ZrDbObjectId id;
    ASSERT_EQ(loadLinetype(L"FENCE", path, id, &database), Zorv::eOk);
    {
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> fence(id);
        EXPECT_EQ(fence->getName(), L"Fence");
        EXPECT_EQ(fence->comments(), L"Round [the] garden");
        EXPECT_EQ(fence->dashCount(), 5);
        EXPECT_EQ(fence->patternLength(), 2);
        const auto* const figure = fence->figureAt(3);
        ASSERT_TRUE(figure);
        EXPECT_EQ(figure->text, L"A, B");
        EXPECT_NEAR(figure->rotation, 1.5707963, 1e-6);
        EXPECT_EQ(figure->offset, ZrGePoint2d(-0.1, 0.05));
        EXPECT_EQ(figure->style, database.textstyle());
        EXPECT_FALSE(fence->figureAt(4));
    }
    // A name that the database already has is answered before the file is looked for, so a path
    // that leads nowhere does no harm.
    ZrDbObjectId same;
    EXPECT_EQ(loadLinetype(L"fence", L"/nowhere", same, &database), Zorv::eOk); // it is there
    EXPECT_EQ(same, id);
    ASSERT_EQ(loadLinetype(L"FENCE2", path, id, &database), Zorv::eOk);
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbLinetypeTableRecord>(id)->fitsEnds());
    const struct {
        const wchar_t* name;
        Zorv::ErrorStatus status;
    } cases[] = {{L"EMPTY", Zorv::eUnreadable}, {L"WRONG", Zorv::eUnreadable}, {L"F*", Zorv::eKeyNotFound}};
    // EMPTY has no pattern before the next name, WRONG begins with a gap, and F* must not match
    // Fence as a wildcard. The id still holds Fence2 at the start, so a failing load has to clear
    // it.
    for (const auto& test : cases) {
        EXPECT_EQ(loadLinetype(test.name, path, id, &database), test.status);
        EXPECT_TRUE(id.isNull());
    }
}

TEST_F(LinetypeFiles, OursAreAllFineAndWalkedByPattern)
{
    LinetypeFiling ours(&database);
    ASSERT_EQ(ours.ln_llopen(8, zr::installFolder() + L"/share/zorv/support/zorv"), 0);
    int count = 0;
    // fi_fnd has to move on to the next definition at each call, or this loop would not end.
    for (; ours.fi_fnd(L"*", 1, 0); ++count) {
        ASSERT_TRUE(ours.getRecord(true)) << count;
        ZrDbObjectId id;
        ASSERT_EQ(ours.addRecord(id), Zorv::eOk) << count;
    }
    EXPECT_GT(count, 30);
}
