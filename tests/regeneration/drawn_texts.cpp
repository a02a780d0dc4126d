// Texts stand in the window, whatever their letters are made of.
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "regeneration/ZrScandr.h"
#include "support/Drafting.h"

// Draws text entities in a test drawing and judges them by the pixels in the window, both as
// strokes and as filled letters. The helpers change the database inside commands, and the tests
// then type commands and take pictures. Ink counts mean little alone, so each is weighed against a
// picture taken earlier in the same test, which makes the order of steps matter.
class DrawnTexts : public Drafting
{
protected:
    void add(const wchar_t* text, double height)
    {
        inCommand([&] {
            auto* const entity = new ZrDbText({1, 1, 0}, text, {}, height);
            entity->setDatabaseDefaults(database());
            EXPECT_EQ(zrdbPostToDb(entity, database()), Zorv::eOk);
        });
    }
    void setFont(const wchar_t* typeface)
    {
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(database()->textstyle(), ZrDb::kForWrite);
            style->setFont(typeface, false, false, 1, 0, 0);
        });
    }
    // Pixels that aren't background.
    int inkOf(const Imvel::Image& seen)
    {
        // The first pixel of the top row stands for the background, so nothing may be drawn there,
        // or the count would turn around.
        const std::uint32_t background = seen.row(0)[0];
        int count = 0;
        for (int y = 0; y < seen.height(); ++y)
            count +=
                static_cast<int>(std::count_if(seen.row(y), seen.row(y) + seen.width(),
                                               [&](std::uint32_t pixel) { return pixel != background; }));
        return count;
    }
};

TEST_F(DrawnTexts, AreStrokesOrFilledLetters)
{
    const int empty = inkOf(picture());
    // The first %%u switches underlining on and the second switches it off, so only the O is
    // underlined.
    add(L"H%%uO%%u", 5);
    const Imvel::Image strokes = picture();
    EXPECT_GT(inkOf(strokes), empty + 300);
    setFont(L"Arial");
    type("REGENALL\n");
    const Imvel::Image letters = picture();
    EXPECT_GT(inkOf(letters), 3 * inkOf(strokes));
    // The baseline lies at y = 1 and the height is 5, so capitals should reach about 6.
    EXPECT_GT(database()->extmax().y, 5.9);
    EXPECT_NEAR(database()->extmin().x, 1, 0.01);
    type("REGEN\n");
    EXPECT_EQ(picture(), letters);
    for (const char* const style : {"Hidden", "Realistic"}) {
        type(std::string("VSCURRENT\n") + style + "\n");
        EXPECT_GT(inkOf(picture()), 0.9 * inkOf(letters)) << style;
    }
    type("VSCURRENT\n2dwireframe\n");

    inCommand([&] { database()->setQtextmode(true); });
    type("REGENALL\n"); // only its box
    EXPECT_LT(inkOf(picture()), inkOf(letters) / 3);
    EXPECT_GT(inkOf(picture()), empty + 300);
    type("ERASE ALL \n");
    EXPECT_EQ(inkOf(picture()), empty);
}

// A code that changes nothing has them drawn stroke by stroke; else the display keeps letters.
TEST_F(DrawnTexts, LookTheSameByLettersAndByStrokes)
{
    struct {
        double height, rotation, oblique;
        bool isBackward;
    } const cases[] = {{1, 0, 0, false}, {0.05, 0, 0, false}, {1, 0.5, 0.2, false}, {0.8, 2, 0, true}};
    std::vector<Imvel::Image> seen;
    std::vector<ZrGePoint3d> extents;
    for (const wchar_t* const text : {L"Ry 3.7 \u00D8", L"Ry 3.7 \u00D8%%u%%u"}) {
        newDrawing();
        for (const auto& each : cases) {
            add(text, each.height);
            inCommand([&] {
                const ZrDbObjectPointer<ZrDbText> entity(eidlast(), ZrDb::kForWrite);
                // Rotation also raises the position: 0.5 puts the text at y = 4.5, and 2 puts it
                // at y = 6.
                entity->setPosition({4, 4 + each.rotation, 0});
                entity->setRotation(each.rotation);
                entity->setObliquing(each.oblique);
                entity->setBackward(each.isBackward);
            });
        }
        // Moving after the regeneration makes the picture cover displaced texts too, not just
        // freshly generated ones.
        type("REGENALL\nMOVE ALL \n0,0 1,0.5\n");
        seen.push_back(picture());
        extents.push_back(database()->extmax());
        // Undoing the erasure has to bring back the same pixels.
        type("ERASE ALL \nU\n");
        EXPECT_EQ(picture(), seen.back());
    }
    EXPECT_EQ(seen[0], seen[1]);
    EXPECT_TRUE(extents[0].isEqualTo(extents[1]));
}
