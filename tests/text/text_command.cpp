#include "support/Drafting.h"

#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "runtime/utf8.h"

#include <cmath>
#include <sstream>

TEST_F(Drafting, TextStandsLineBelowLine)
{
    newDrawing();
    const Imvel::Image empty = picture();
    type("TEXT\n1,5\n0.6\n0\nTwo words\nmore\n\nTEXT\n\nand more\n\nTEXT\nJ\nR\n9,1\n0.6\n90\nup\n\n");
    std::ostringstream texts;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const text = ZrDbText::cast(walk.impEntity())) {
            const ZrGePoint3d place = text->isJustified() ? text->alignmentPoint() : text->position();
            texts << zr::toUtf8(text->textString()) << ' ' << place.x << ',' << place.y << ' '
                  << std::lround(text->rotation() * 180 / 3.14159265) << '\n';
        }
    EXPECT_EQ(texts.str(), "Two words 1,5 0\nmore 1,4 0\nand more 1,3 0\nup 9,1 90\n");
    EXPECT_NE(picture(), empty);
    EXPECT_EQ(prompt(), "Command: ");
}
