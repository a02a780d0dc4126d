#include "support/Drafting.h"
#include "support/own_home.h"

#include "commandline/script_stack.h"
#include "commands/CCmdThroat.h"
#include "runtime/utf8.h"

using Typing = Drafting;

TEST_F(Typing, ScriptsAnswerCommandsUntilTheyEnd)
{
    const ZrString script = zr::fromUtf8(ownHome.write("draws.scr", "; two lines\nLINE 1,1 5,5 6,1 \nLINE 2,2"));
    inCommand([&] { GetActiveCmdThroat()->scriptControl()->open(script, false); });
    EXPECT_TRUE(hasSaid("Next point or [Undo]: 6,1"));
    EXPECT_EQ(prompt(), "First point: 2,2"); // the last line has no end
    type("\n7,7\n\n");
    EXPECT_EQ(prompt(), "Command: ");
}
