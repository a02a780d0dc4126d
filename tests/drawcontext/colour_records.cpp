// Colours of the interface, read and set by programs.
#include "modules/views/colour_records.h"

#include <cstring>

#include "support/seen_colours.h"

class ColourRecords : public DrawnObjects
{
};

TEST_F(ColourRecords, SetTheColoursOfTheWindow)
{
    // Four records make up the colours. Those read first are kept to the end, to be put back for
    // the tests that follow.
    ZrColorSettings before, set;
    ZrColorSettingsEx ex, exSet;
    ZrColorSettingsEx2 ex2, ex2Set;
    ZrColorSettingsEx3 ex3, ex3Set;
    ASSERT_TRUE(zredGetCurrentColorsEx3(&before, &ex, &ex2, &ex3));
    const Imvel::Image dark = picture();
    // The changed records start as copies, so that they can be compared byte by byte later. Each
    // gets a change of its own, which shows that all four are carried through.
    set = before;
    set.dwGfxModelBkColor = 0x00FF0000;
    set.dwModelCrossHairColor = 0x0000FF00;
    exSet = ex;
    exSet.dwBEditOverConstrainedColor = 7;
    ex2Set = ex2;
    ex2Set.dwControlVerticesHullColor = 8;
    ex3Set = ex3;
    ex3Set.dwPerspectiveVportControlColor = 9;
    inApplication([&] { EXPECT_TRUE(zredSetCurrentColorsEx3(&set, &exSet, &ex2Set, &ex3Set)); });
    // A pixel near the corner, where the background shows.
    EXPECT_NE(picture().row(5)[5], dark.row(5)[5]);

    ZrColorSettings now;
    ZrColorSettingsEx exNow;
    ZrColorSettingsEx2 ex2Now;
    ZrColorSettingsEx3 ex3Now;
    ASSERT_TRUE(zredGetCurrentColorsEx3(&now, &exNow, &ex2Now, &ex3Now));
    EXPECT_EQ(std::memcmp(&now, &set, sizeof now), 0);
    EXPECT_EQ(std::memcmp(&exNow, &exSet, sizeof exNow), 0);
    EXPECT_EQ(std::memcmp(&ex2Now, &ex2Set, sizeof ex2Now), 0);
    EXPECT_EQ(std::memcmp(&ex3Now, &ex3Set, sizeof ex3Now), 0);

    // A mark: the call without its third record must fail and leave the first as it is.
    now.dwGfxModelBkColor = 1;
    EXPECT_FALSE(zredGetCurrentColorsEx2(&now, &exNow, nullptr));
    EXPECT_EQ(now.dwGfxModelBkColor, 1u);
    EXPECT_TRUE(zredGetSystemColors(&now));
    inApplication([&] { zredSetCurrentColorsEx3(&before, &ex, &ex2, &ex3); });
}
