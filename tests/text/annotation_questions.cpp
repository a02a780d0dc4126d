// What users hear about annotations that the present scale doesn't show.
#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "commands/editing_services.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMText.h"
#include "drawing/new_curves.h"

TEST_F(Drafting, ParagraphsAreMissedAtScalesThatTheyLack)
{
    newDrawing();
    set(L"ANNOAUTOSCALE", 0);
    set(L"ANNOALLVISIBLE", 0);
    inCommand([] {
        auto made = std::make_unique<ZrDbMText>();
        made->setContents(L"note");
        ZrDbMText* const added = made.get();
        ASSERT_TRUE(addToDrawing(std::move(made)));
        const ZrDbObjectPointer<ZrDbMText> text(added->objectId(), ZrDb::kForWrite);
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true), Zorv::eOk);
    });
    EXPECT_FALSE(HasObjectWithoutCurScale(database()));
    const Imvel::Image seen = picture();
    type("CANNOSCALE 1:2\n");
    EXPECT_TRUE(HasObjectWithoutCurScale(database()));
    EXPECT_NE(picture(), seen);
    type("CANNOSCALE 1:1\n");
    EXPECT_EQ(picture(), seen);
}
