/*
 * Checks that the home folder is stored as %UserProfile% wherever it begins an item of a path
 * list, and that expanding restores the same text.
 */
#include <gtest/gtest.h>

#include "application/path_variables.h"
#include "pal/folders.h"
#include "runtime/utf8.h"
#include "support/own_home.h"

TEST(PathVariables, StandForFoldersInBothDirections)
{
    const ZrString home = zrudGetSpecialFolder(zr::Folder::Home);
    const struct {
        ZrString expanded, stored;
    } cases[] = {{home + L"/Plans/a.dwg", L"%UserProfile%/Plans/a.dwg"},
                 {home + L"/a;/b;" + home, L"%UserProfile%/a;/b;%UserProfile%"},
                 {L"/srv/plans", L"/srv/plans"}};
    for (const auto& [expanded, stored] : cases) {
        ZrString text = expanded;
        SubstituteUserProfileVariables(text);
        EXPECT_EQ(text, stored);
        ExpandUserProfileVariables(text);
        EXPECT_EQ(text, expanded);
    }
    // The variable is found in capitals too, and empty items vanish, while the double slashes
    // inside an item stay.
    ZrString list = L";%USERPROFILE%/a;;https://b//c;";
    EXPECT_TRUE(ExpandUserProfileVariables(list));
    EXPECT_EQ(list, home + L"/a;https://b//c");
}
