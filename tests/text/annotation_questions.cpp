// What users hear about annotations that the present scale doesn't show.
#include "support/CurveDrafting.h"

#include "application/current_drawing.h"
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing/new_curves.h"

TEST_F(Drafting, TextsOfAnnotativeStylesAreAsLargeOnTheSheet)
{
    newDrawing();
    type("CANNOSCALE 1:2\n");
    inCommand([] {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(curDwg->textstyle(), ZrDb::kForWrite);
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(style)->setAnnotative(style, true), Zorv::eOk);
    });
    type("TEXT 1,5\n");
    EXPECT_TRUE(prompt().starts_with("Height on the sheet"));
    type("0.5\n0\nnote\n\n");
    EXPECT_EQ(variable<double>(L"TEXTSIZE"), 0.5);
    // Height in drawing units of the first object in model space. An object of another class gives
    // -1, which matches no height expected below.
    const auto height = [&] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(database()->modelSpaceId());
        const auto* const text = ZrDbText::cast(walk.impEntity());
        return text ? text->height() : -1;
    };
    // The 0.5 that was typed is the height on the sheet: at 1:2 the text is 0.5 * 2 = 1 high in
    // the model, at 1:4 it is 0.5 * 4 = 2.
    EXPECT_EQ(height(), 1);
    set(L"ANNOAUTOSCALE", 4);
    // ANNOAUTOSCALE at 4 gives the new scale to annotative objects that are there already;
    // otherwise the text would have no size of its own for 1:4.
    type("CANNOSCALE 1:4\n");
    EXPECT_EQ(height(), 2);
    set(L"ANNOAUTOSCALE", 0);
    type("CHPROP ALL\n\nA\nN\n\nCANNOSCALE 1:2\n");
    EXPECT_EQ(height(), 2) << "it isn't annotative any longer";
    type("TILEMODE 0\nTEXT 1,5\n0.5\n0\nsheet\n\nCHPROP ALL\n\nA\nY\n\n");
    EXPECT_TRUE(hasSaid("on a sheet")) << said();
}

TEST_F(Drafting, ParagraphsAreMissedAtScalesThatTheyLack)
{
    newDrawing();
    set(L"ANNOAUTOSCALE", 0);
    set(L"ANNOALLVISIBLE", 0);
    inCommand([] {
        auto made = std::make_unique<ZrDbMText>();
        made->setContents(L"note");
        // The plain pointer is taken before the move, as `made` is empty afterwards.
        ZrDbMText* const added = made.get();
        ASSERT_TRUE(addToDrawing(std::move(made)));
        const ZrDbObjectPointer<ZrDbMText> text(added->objectId(), ZrDb::kForWrite);
        EXPECT_EQ(ZrDbAnnotativeObjectPE::of(text)->setAnnotative(text, true), Zorv::eOk);
    });
    EXPECT_FALSE(HasObjectWithoutCurScale(database()));
    const Imvel::Image seen = picture();
    type("CANNOSCALE 1:2\n");
    EXPECT_TRUE(HasObjectWithoutCurScale(database()));
    // ANNOALLVISIBLE at 0 hides what lacks the current scale, and ANNOAUTOSCALE at 0 keeps the
    // change to 1:2 from adding it. The note has 1:1 alone.
    EXPECT_NE(picture(), seen);
    type("CANNOSCALE 1:1\n");
    EXPECT_EQ(picture(), seen);
}

TEST_F(CurveDrafting, PickedAnnotationsShowTheirOtherScalesFaintly)
{
    newDrawing();
    set(L"SELECTIONANNODISPLAY", 0);
    type("TEXT 1,5\n0.5\n0\nnote\n\nCHPROP ALL\n\nA\nY\n\n");
    set(L"ANNOAUTOSCALE", 4);
    type("CANNOSCALE 1:4\n");
    set(L"ANNOAUTOSCALE", 0);
    const auto pictureOfPicked = [&](int showsOthers) {
        set(L"SELECTIONANNODISPLAY", showsOthers);
        // The text has grown to 0.5 * 4 = 2, so it reaches from y = 5 to 7 and is hit at 5.5. The
        // picture is taken before cancel() ends the selection.
        click(pixelAt(3, 5.5));
        EXPECT_EQ(variable<int>(L"ANNOSELECTED"), 1) << said();
        Imvel::Image seen = picture();
        cancel();
        return seen;
    };
    const Imvel::Image alone = pictureOfPicked(0);
    EXPECT_NE(pictureOfPicked(1), alone);
    EXPECT_EQ(pictureOfPicked(0), alone);
}
