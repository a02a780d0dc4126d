// What panels read and write while something goes on.
#include "panels/ZrDiContext.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "host/application.h"
#include "imaging/colour_words.h"
#include "modeler/solid.h"
#include "pal/messages.h"
#include "pal/tasks.h"
#include "panels/context_members.h"
#include "panels/hatch_context.h"
#include "panels/property_preview.h"
#include "panels/text_context.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "support/CurveDrafting.h"
#include "support/temporary_folder.h"

namespace
{
// Reaches the members of the active context by name, as panels do. The context is asked for anew
// on each call, because a write can put another one in its place.
struct Contexts : CurveDrafting {
    static ZrDiContext* active() { return ZrDiManager::getContextManager().activeContext(); }
    // A context must be active and must have the member, since the result is used without a check.
    static const ZrRxProperty& property(const wchar_t* name)
    {
        return *ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(active(), name));
    }
    static Zorv::ErrorStatus write(const wchar_t* name, const ZrRxValue& value)
    {
        return property(name).setValue(active(), value);
    }
    // Fails the test if the member can't be read now. Use isShown where that is a possible answer.
    static ZrRxValue value(const wchar_t* name)
    {
        ZrRxValue value;
        EXPECT_EQ(property(name).getValue(active(), value), Zorv::eOk);
        return value;
    }
    // A member that doesn't apply at the moment still exists and can be found; reading it is what
    // fails.
    static bool isShown(const wchar_t* name)
    {
        ZrRxValue value;
        return property(name).getValue(active(), value) == Zorv::eOk;
    }
};
} // namespace

TEST_F(Contexts, ShowHowTheHatchWillLook)
{
    EXPECT_FALSE(active());
    type("CIRCLE 5,5 3 HPNAME CROSSED\nHATCH\n");
    ASSERT_TRUE(active());
    // Writing the kind that is already set must not choose a new pattern, so CROSSED has to stay.
    write(L"PatternFillType", ZrHatchFilledType::Pattern); // as it is
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "CROSSED");
    EXPECT_EQ(write(L"PatternScale", 2.0), Zorv::eOk);
    EXPECT_EQ(variable<double>(L"HPSCALE"), 2);
    // A value of the wrong type, a member that can just be read, and a missing object are told
    // apart by their errors.
    EXPECT_EQ(write(L"PatternScale", true), Zorv::eBadArgument);
    EXPECT_EQ(write(L"IsGradient", true), Zorv::eNotApplicable) << "can only be read";
    EXPECT_EQ(property(L"PatternScale").setValue(nullptr, 1.0), Zorv::eNotThatClass);

    // The kind may come as a plain number or as the enum. Reading gives the enum.
    write(L"PatternFillType", static_cast<int>(ZrHatchFilledType::Solid));
    EXPECT_EQ(variable<std::string>(L"HPNAME"), "SOLID");
    EXPECT_FALSE(isShown(L"PatternScale"));
    write(L"PatternFillType", ZrHatchFilledType::UserDefined);
    EXPECT_EQ(value(L"PatternFillType"), ZrRxValue(ZrHatchFilledType::UserDefined));
    EXPECT_TRUE(isShown(L"PatternSpace"));
    // A gradient has a context class of its own, with two colours in place of one, so the active
    // context changes here.
    write(L"PatternFillType", ZrHatchFilledType::Gradient);
    EXPECT_TRUE(active()->isKindOf(ZrDiGradientCreationContext::desc()));
    EXPECT_TRUE(isShown(L"GradientColor1"));
    EXPECT_FALSE(isShown(L"Color"));
    write(L"PatternFillType", ZrHatchFilledType::Pattern);
    // Solid had overwritten the name of the pattern. Going back to a pattern must find another
    // name, or the hatch would stay solid.
    EXPECT_NE(variable<std::string>(L"HPNAME"), "SOLID");
    cancel();
    EXPECT_FALSE(active());
    type("-HATCH\n");
    EXPECT_FALSE(active()) << "asks at the command line";
}

TEST_F(Contexts, ChangeTheTextThatIsWritten)
{
    set(L"IPEMODE", 1);
    // The zoom fixes the view, so that the click below, given in pixels, hits the text at 1,5.
    type("ZOOM 0,0 12,8\n(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 1 5 0) "
         "(40 . 0.5) (41 . 8) (71 . 1) (1 . \"one two\")))\nTEXTEDIT\n");
    click({110, 330});
    ASSERT_TRUE(active());
    key('A', 2);
    write(L"FontEffects", kUnderlineEffect | kOverlineEffect);
    // The two effects are flags joined in one number, and reading gives them back together.
    EXPECT_EQ(value(L"FontEffects").toString(), L"24");
    EXPECT_EQ(write(L"ParagraphAlignment", IPEParaState::kAlignmentCenter), Zorv::eOk);
    EXPECT_EQ(value(L"ParagraphAlignment"), ZrRxValue(IPEParaState::kAlignmentCenter));
    EXPECT_EQ(value(L"IsText"), ZrRxValue(true));
    EXPECT_EQ(value(L"IsTableCell"), ZrRxValue(false));
    // Both names stand for one setting: what is written to the first is read from the second. It
    // is put back to 1 below.
    write(L"AttachmentPointType", 5);
    EXPECT_EQ(value(L"Justification"), ZrRxValue(5));
    write(L"AttachmentPointType", 1);
    type("\n"); // in place of what is selected
    key('A', 2);
    // The break that replaced the text leaves two paragraphs, and both are selected, so the list
    // has two entries.
    const ZrRxValue both = value(L"SelectedParagraphAlignmentList");
    ASSERT_TRUE(both.get<ZrArray<int>>());
    EXPECT_EQ(both.get<ZrArray<int>>()->length(), 2);
    write(L"Numbering", kNumberingNumber);
    const ZrRxValue numbering = value(L"NumberingWithMixedState");
    ASSERT_TRUE(numbering.get<NumberingMenuTypeAndMixedStatePair>());
    // Both paragraphs got the same numbering, so the state isn't mixed.
    EXPECT_FALSE(numbering.get<NumberingMenuTypeAndMixedStatePair>()->isMixed);
    // Takes back the numbering and the break. The words and their underline are needed again for
    // the last check.
    key('Z', 2);
    key('Z', 2);
    write(L"LineSpace", k15X);
    EXPECT_EQ(value(L"LineSpacingFactor"), ZrRxValue(1.5));
    set(L"PROPERTYPREVIEW", 1);
    // Two previews follow each other without an end between them. The last one shows, 2.0, and
    // ending it must lead back to the 1.5 that was written, not to the first preview.
    for (const int each : {k10X, k20X})
        previewProperty(active(), property(L"LineSpace"), static_cast<LineSpacingType>(each));
    EXPECT_EQ(value(L"LineSpacingFactor"), ZrRxValue(2.0));
    endPropertyPreview();
    set(L"PROPERTYPREVIEW", 0);
    EXPECT_EQ(value(L"LineSpacingFactor"), ZrRxValue(1.5));
    const auto* const save = ZrRxMethod::cast(ZrRxMemberQueryEngine::theEngine()->find(active(), L"Save"));
    zr::callOnMainThread([&] { // as panels do it
        ZrRxValue nothing;
        EXPECT_EQ(save->invoke(active(), nothing), Zorv::eOk);
    });
    // Gives the call time to run and the editor time to close; without it the context could still
    // be there.
    wait(10);
    EXPECT_FALSE(active());
    cancel();
    const ZrDbObjectPointer<ZrDbMText> text(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    // In the contents of a multiline text, \L begins an underline. It shows that the effect
    // written through the context was saved with the text.
    EXPECT_NE(text->contents().find(L"\\L"), ZrString::npos) << zr::toUtf8(text->contents());
    set(L"IPEMODE", 0);
}

TEST_F(Contexts, MarkTheSheetUntilTheUserHasEnough)
{
    constexpr wchar_t visor[] = L"PAPERSPACEVISOR";
    // The setting alone isn't enough: the context is there on a layout, but neither in the model
    // nor while working through a viewport.
    ZrRxVariablesDictionary::setInt16(visor, 1);
    EXPECT_FALSE(active()) << "in the model";
    type("CTAB\nLayout1\n");
    ASSERT_TRUE(active());
    // MSPACE needs a viewport on the sheet to go into.
    addSheetViewport();
    type("MSPACE\n");
    EXPECT_FALSE(active()) << "through a viewport";
    type("PSPACE\n");
    ASSERT_TRUE(active());
    ZrRxValue nothing;
    ZrRxMethod::cast(ZrRxMemberQueryEngine::theEngine()->find(active(), L"PaperSpaceQuit"))
        ->invoke(active(), nothing);
    EXPECT_FALSE(active());
    // Quitting also switches the setting off, so the context doesn't come back on the next sheet.
    EXPECT_EQ(ZrRxVariablesDictionary::getInt16(visor), 0);
}

TEST_F(Contexts, KnowWhetherOnlyReferencesArePicked)
{
    const TemporaryFolder folder;
    // The drawing with one line has to be on disk before the new one can refer to it.
    type("LINE 1,1 2,2 \nSAVEAS\n\n" + folder.path() + "/a.dwg" + "\n");
    newDrawing();
    type("LINE 4,4 5,5 \n-XREF A\n" + folder.path() + "/a.dwg" + "\n0,0 1 1 0\n");
    // The filter leaves out the line at 4,4 and picks the reference alone. The second selection
    // below has no filter, takes the line too, and the context goes.
    type("(sssetfirst nil (ssget \"X\" '((0 . \"INSERT\"))))\n");
    ASSERT_TRUE(active());
    EXPECT_EQ(write(L"XrefState", true), Zorv::eOk);
    EXPECT_EQ(ZrRxVariablesDictionary::getInt16(L"XREFSTATE"), 1);
    EXPECT_EQ(write(L"XrefState", false), Zorv::eOk);
    type("(sssetfirst nil (ssget \"X\"))\n");
    EXPECT_FALSE(active()) << "a line is among them";
}

TEST_F(Contexts, ShowWhatPickedObjectsWouldLookLike)
{
    set(L"PREVIEWDELAY", 0);
    type("LINE 1,1 2,2 \n(sssetfirst nil (ssget \"X\"))\n");
    // Asked for by name, since this test wants the context of the selection whether or not it is
    // the active one.
    ZrDiContext* const context = ZrDiManager::getContextManager().getContext(L"SELECTION");
    const auto& weight =
        *ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(context, L"LineWeight"));
    const auto now = [&] {
        ZrRxValue value;
        weight.getValue(context, value);
        return value;
    };
    const ZrRxValue before = now();
    // Starts a preview and tells whether the shown value differs from the one before. The wait
    // lets the preview happen; its delay was set to 0 above.
    const auto lookAt = [&](int value) {
        previewProperty(context, weight, value);
        wait(20);
        return !(now() == before);
    };
    // With previews switched off the same call must change nothing.
    EXPECT_FALSE(lookAt(30)) << "nobody wants that";
    set(L"PROPERTYPREVIEW", 1);
    EXPECT_TRUE(lookAt(30));
    endPropertyPreview();
    // A preview leaves no trace: after its end the old value is read again.
    EXPECT_TRUE(now() == before);
    set(L"PROPERTYPREVIEW", 0);
    set(L"PREVIEWDELAY", 300);
}

TEST_F(Contexts, ColourAFaceThatIsPickedAlone)
{
    type("BOX 1,1 9,7 2\nVSCURRENT Conceptual\n");
    // With Control held, the click picks a face of the box instead of the whole. The key must be
    // released, or later input would count as pressed with it.
    host().driver().hold(zr::Key::Control);
    click({400, 400});
    host().driver().release(zr::Key::Control);
    ZrDiContext* const context = ZrDiManager::getContextManager().getContext(L"SELECTION");
    const auto& colour = *ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(context, L"Color"));
    const ZrCmColor red(ZrCmEntityColor::fromIndex(1));
    colour.setValue(context, red);
    ZrRxValue shown;
    colour.getValue(context, shown);
    EXPECT_TRUE(shown == ZrRxValue(red));
    const ZrDbObjectPointer<ZrDb3dSolid> box(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    // One part of the solid has a colour of its own, and the colour of the solid as a whole still
    // comes from its layer.
    ASSERT_EQ(box->partLooks().size(), 1U);
    EXPECT_EQ(box->partLooks()[0].colour.colorIndex(), 1);
    EXPECT_TRUE(box->color().isByLayer()) << "the rest stays";
}

TEST_F(Contexts, ListLayersAsPeopleLookForThem)
{
    type("-LAYER N Walls,doors,AXES\n\n");
    const ZrDiContext* const context = ZrDiManager::getContextManager().getContext(L"SELECTION");
    const auto& layer = *ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(context, L"Layer"));
    // Kept for the whole test. The list is asked for anew after each command and must then show
    // the layers as they are at that time.
    const auto* const choices = layer.attributes().get<ZrDiChoicesAttribute>();
    ASSERT_TRUE(choices);
    std::vector<ZrString> names;
    for (const ZrDiChoice& each : choices->list())
        names.push_back(each.text);
    // Sorted without regard to case: by character codes, Walls would stand before doors.
    EXPECT_EQ(names, (std::vector<ZrString>{L"0", L"AXES", L"doors", L"Walls"}));

    // One pixel inside the picture of the first choice, which is layer 0.
    const auto swatch = [&] { return choices->list()[0].picture.row(5)[5]; };
    const auto white = swatch();
    // Gives layer 0 the colour 5, blue, in this viewport alone. The swatch follows while the user
    // works through the viewport and is as before back on the sheet.
    type("-LAYOUT S Layout1\nMVIEW 1,1 9,7\nMSPACE\nVPLAYER C 5 0\nC\n\n");
    // In these pixels blue lies in the third byte from the right, where many formats have red.
    constexpr Imvel::ImagePixel blue = zr::opaque | 0xFF0000;
    EXPECT_EQ(swatch(), blue) << "as the view draws it";
    type("PSPACE\n");
    EXPECT_EQ(swatch(), white);
    type("MODEL\n-LAYER F Walls\nOFF doors\nLO AXES\n\n");
    names.clear();
    for (const ZrDiChoice& each : choices->list())
        names.push_back(each.text);
    // The state is added behind the name and doesn't change the order.
    EXPECT_EQ(names, (std::vector<ZrString>{L"0", L"AXES (locked)", L"doors (off)", L"Walls (frozen)"}));
    ZrDiContext* const changed = ZrDiManager::getContextManager().getContext(L"SELECTION");
    // Takes the bare name of the layer, without the state that the list adds to it.
    const auto put = [&](const wchar_t* name) {
        said();
        zr::callOnMainThread([&] { layer.setValue(changed, ZrString(name)); });
        wait(20);
    };
    // Nothing is picked, so this would set the layer for new objects. A frozen one is refused with
    // a message, and the current layer stays 0.
    put(L"Walls");
    EXPECT_TRUE(hasSaid("Layer \"Walls\" is frozen: nothing can be drawn on it."));
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "0");
    // Now the write goes to the picked line. Objects may move to a frozen layer, but the user is
    // told why they disappear.
    type("LINE 1,1 2,2 \n(sssetfirst nil (ssget \"X\"))\n");
    put(L"Walls");
    EXPECT_TRUE(hasSaid("Layer \"Walls\" is frozen: the objects are hidden now."));
}

TEST_F(Contexts, ChangeNewObjectsWhileACommandWaitsForOthers)
{
    // ERASE is left asking for objects. The line exists but isn't picked, so the write concerns
    // new objects and must not end the question.
    type("LINE 1,1 2,2 \nERASE ");
    ZrDiContext* const context = ZrDiManager::getContextManager().getContext(L"SELECTION");
    const auto& weight =
        *ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(context, L"LineWeight"));
    zr::callOnMainThread([&] { weight.setValue(context, 30); });
    wait(20);
    EXPECT_EQ(variable<int>(L"CELWEIGHT"), 30);
    // Still answers ERASE. Had the write started a command of its own, the ALL would have gone
    // there.
    type("ALL\n\n");
    EXPECT_TRUE(hasSaid("1 found")) << "nothing else was asked";
}

TEST_F(Contexts, ChangePickedObjectsWhateverTheUserHasBegunWithThem)
{
    type("LINE 1,1 2,2 \n");
    ZrDiContext* const context = ZrDiManager::getContextManager().getContext(L"SELECTION");
    const auto& weight =
        *ZrRxProperty::cast(ZrRxMemberQueryEngine::theEngine()->find(context, L"LineWeight"));
    // Picks the line, lets the user begin something, then writes the weight. True needs both: the
    // line has the wanted weight, and the weight for new objects is still ByLayer. The calls use
    // 30, 50 and 70, so the result of an earlier one can't pass for a later one.
    const auto changesWhile = [&](int wanted, const std::function<void()>& begin) {
        // The two escapes end what the previous round left open, before the line is picked again.
        type("\x1b\x1b(sssetfirst nil (ssget \"X\"))\n");
        begin();
        zr::callOnMainThread([&] { weight.setValue(context, wanted); });
        wait(20);
        const ZrDbObjectPointer<ZrDbEntity> line(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        return line->lineWeight() == wanted && variable<int>(L"CELWEIGHT") == ZrDb::kWidthByLayer;
    };
    EXPECT_TRUE(changesWhile(30, [&] {
        // A click on an empty place starts a selection window, which now waits for its second
        // corner.
        click({400, 40});
        EXPECT_TRUE(prompt().starts_with("Other corner"));
    }));
    // The apostrophe runs ZOOM inside whatever is going on, so the selection isn't dropped.
    EXPECT_TRUE(changesWhile(50, [&] { type("'ZOOM\n"); }));
    EXPECT_TRUE(changesWhile(70, [&] {
        // The point 2,2 is the end of the picked line, so the click takes its grip and begins to
        // stretch it.
        clickAt(2, 2);
        EXPECT_TRUE(prompt().starts_with("Stretch to")) << prompt();
    }));
}
