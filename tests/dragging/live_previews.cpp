/*
 * Checks changes that are shown for a moment and then taken back. A ZrEdLivePreview records what
 * is done to the drawing while it lives; the preview itself outlasts that object and is ended
 * through another one, or by a command that does real work. Around this the tests look at locked
 * layers and the picked set, at reactors that are told of named contexts, and at a dimension whose
 * text is kept in view. Previews and reactors are shared by the whole program, so the tests end
 * and remove what they start.
 */
#include "commandloop/live_preview.h"
#include "commandloop/live_preview_contexts.h"
#include "support/CurveDrafting.h"

#include "database/open_objects.h"
#include "database/ZrDbDimension.h"
#include "documents/ZrAxDocLock.h"
#include "dragging/shown_sizes.h"
#include "selection/current_selection.h"
#include "undo/ZrDocUndoController.h"

using LivePreviews = CurveDrafting;

// Values follow each other before the user takes one; then the drawing and its history are as they were.
TEST_F(LivePreviews, ShowChangesAndTakeThemBack)
{
    newDrawing();
    // U takes the second line back, so there is something to redo. A preview that spoiled the
    // history would lose it.
    type("LINE 1,1 2,1 \nLINE 1,2 2,2 \nU\n");
    const Imvel::Image before = picture();
    const int changes = curDocUndoController()->dbMod();
    const auto moveEnd = [] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(curDwg->modelSpaceId());
        const ZrDbObjectId id(walk.currentStub());
        // The walker lets go of the space before the line is opened for writing; from here on the
        // id is enough.
        walk.setSpace({});
        const ZrAxDocLock lock(curDwg);
        const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
        // If the line can't be opened, the error comes back to the caller, whose check for eOk
        // then fails.
        return line ? line->setEndPoint(line->endPoint() + ZrGeVector3d(1, 0, 0)) : Zorv::eNotApplicable;
    };
    struct : ZrEdLivePreviewReactor {
        void onPreviewStarted(const ZrApDocument*) override { ++started; }
        void onPreviewEnded(const ZrApDocument*) override { ++ended; }
        int started = 0, ended = 0;
    } listener;
    zredAddLivePreviewReactor(&listener);
    for (const char* seen : {"line 1,1 3,1\n", "line 1,1 4,1\n"}) {
        // Recording lasts as long as this object does. The second round goes on from the first:
        // the end moves from 2 to 3 and then from 3 to 4, and nothing is taken back in between.
        const ZrEdLivePreview preview;
        EXPECT_TRUE(zredIsLivePreviewRecording());
        EXPECT_EQ(moveEnd(), Zorv::eOk);
        EXPECT_EQ(drawn(), seen);
    }
    EXPECT_NE(picture(), before);
    EXPECT_FALSE(zredIsLivePreviewRecording());
    EXPECT_TRUE(zredIsLivePreviewStarted());
    // A temporary that recorded nothing can end the preview, since its state doesn't belong to the
    // objects that made it. Both steps go at once, from 4 back to 2.
    ZrEdLivePreview(nullptr, true).endPreview(0);
    EXPECT_EQ(drawn(), "line 1,1 2,1\n");
    EXPECT_EQ(picture(), before);
    EXPECT_EQ(curDocUndoController()->dbMod(), changes);

    ZrEdLivePreview(nullptr, true).queueAction(moveEnd, 0);
    // The action is queued and not run by the call, so the program needs time to get to it.
    wait(20);
    EXPECT_EQ(drawn(), "line 1,1 3,1\n");
    type("REDO\n"); // real work: the preview ends before it
    // The previewed end at 3 is gone, and the second line is back, so the redo survived both
    // previews.
    EXPECT_EQ(drawn(), "line 1,1 2,1\nline 1,2 2,2\n");
    // The two recordings in the loop count as one preview, as none ended between them. The queued
    // one is the second.
    EXPECT_EQ(listener.started, 2);
    EXPECT_EQ(listener.ended, 2);
    zredRemoveLivePreviewReactor(&listener);
}

TEST_F(LivePreviews, LeaveLockedObjectsAloneAndWhatIsPickedAsItWas)
{
    newDrawing();
    // The line at height 1 is on an ordinary layer; the one at height 3 is on SAFE, which is
    // locked after it is drawn.
    type("ZOOM C 3,3 8\nLINE 1,1 5,1 \n-LAYER M SAFE\n\nLINE 1,3 5,3 \n-LAYER LO SAFE\n\n");
    clickAt(3, 3);
    EXPECT_EQ(ZrEdLivePreview().openStatus(), Zorv::eOnLockedLayer);
    clickAt(3, 1);
    const auto picked = [] {
        ZrDbObjectIdArray ids;
        ZrArray<ZrDbFullSubentPath> parts;
        zredGetPickfirstSelectionSet(ids, parts);
        return ids.length();
    };
    EXPECT_EQ(picked(), 2);
    // Takes the pointer off the lines before the picture, so that nothing under it can make the
    // two pictures differ.
    moveTo(3, 5);
    const Imvel::Image before = picture();
    // One object that can be changed is enough for eOk. The locked one leaves the picked set while
    // the preview lasts, hence 1, and ending it brings back both.
    EXPECT_EQ(ZrEdLivePreview().openStatus(), Zorv::eOk);
    EXPECT_EQ(picked(), 1);
    ZrEdLivePreview(nullptr, true).endPreview(0);
    EXPECT_EQ(picked(), 2);
    EXPECT_EQ(picture(), before);
}

TEST_F(LivePreviews, TellProgramsOfMomentsThatMatter)
{
    struct Listener : ZrEdLivePreviewContextReactor {
        std::string heard;
        Zorv::ErrorStatus answer = Zorv::eOk;
        Zorv::ErrorStatus onContextUpdate(ZrEdLivePreviewContextParameter& notice) override
        {
            if (notice.context() == L"Mine") {
                // Recording starts and stops within the notice, but the preview it began stays,
                // and the test has to end it later.
                EXPECT_EQ(notice.livePreview().startRecording(), Zorv::eOk);
                EXPECT_TRUE(zredIsLivePreviewRecording());
                EXPECT_EQ(notice.livePreview().endRecording(), Zorv::eOk);
                EXPECT_FALSE(zredIsLivePreviewRecording());
            }
            // Null if the value holds something else than a display, and the display itself may be
            // null too, so both are checked before the plus is written.
            const ZrDisplay* const* const display = notice.value().get<ZrDisplay*>();
            heard += static_cast<char>(notice.context().front());
            heard += display && *display ? "+ " : " ";
            return answer;
        }
    } first, second;
    ZrEdLivePreviewContextManager& contexts = *zredLivePreviewContextManager();
    EXPECT_EQ(contexts.removeReactor(L"Mine", &first), Zorv::eKeyNotFound);
    for (Listener* const each : {&first, &second})
        EXPECT_EQ(contexts.addReactor(L"Mine", each), Zorv::eOk);
    EXPECT_EQ(contexts.addReactor(L"Mine", &first), Zorv::eReactorThere);
    contexts.raiseContext(L"Mine");
    EXPECT_EQ(first.heard, "") << "PROPERTYPREVIEW is off";
    set(L"PROPERTYPREVIEW", 1);
    first.answer = Zorv::eOnLockedLayer;
    // The first reactor's error is the answer, and the second isn't asked any more: its log stays
    // empty.
    EXPECT_EQ(contexts.raiseContext(L"Mine"), Zorv::eOnLockedLayer);
    EXPECT_EQ(first.heard + "|" + second.heard, "M |");
    EXPECT_TRUE(zredIsLivePreviewStarted());
    ZrEdLivePreview(nullptr, true).endPreview(0);
    for (const wchar_t* const name : {LivePreviewContext::Validate, LivePreviewContext::BeforeQueuedRegen,
                                      LivePreviewContext::AfterQueuedRegen})
        contexts.addReactor(name, &second);
    type("LINE 0,0 1,0 \n");
    // One letter for each context, with a plus where a display came along: "V " has none, "B+ "
    // and "A+ " do, which makes 8 characters.
    EXPECT_EQ(second.heard.substr(0, 8), "V B+ A+ ");
    set(L"PROPERTYPREVIEW", 0);
    for (const wchar_t* const name :
         {L"Mine", LivePreviewContext::Validate, LivePreviewContext::BeforeQueuedRegen,
          LivePreviewContext::AfterQueuedRegen})
        contexts.removeReactor(name, &second);
    contexts.removeReactor(L"Mine", &first);
}

TEST_F(LivePreviews, KeepValuesOfLongLinesInTheWindow)
{
    newDrawing();
    type("ZOOM C 0,0 8\n");
    ZrDbAlignedDimension length;
    length.setXLine1Point({-100, 1, 0});
    length.setXLine2Point({2, 1, 0});
    length.setDimLinePoint({0, 2, 0});
    // The middle of the whole length is at (-100 + 2) / 2 = -49, far out of the view around 0,0.
    // The text has to move along to where the line is seen, short of its end at 2.
    keepTextInView(length);
    const ZrGePoint3d seen = length.textPosition();
    EXPECT_GT(seen.x, -4);
    EXPECT_LT(seen.x, 2);
    // Now -49 is the centre of the view, so the text needs no shift and must be back in the
    // middle.
    type("ZOOM C -49,0 8\n"); // the usual place again
    keepTextInView(length);
    EXPECT_NEAR(length.textPosition().x, -49, 1e-9);
}
