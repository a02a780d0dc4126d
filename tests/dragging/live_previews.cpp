#include "dragging/live_preview.h"
#include "support/CurveDrafting.h"

#include "database/open_objects.h"
#include "database/ZrDbDimension.h"
#include "documents/ZrAxDocLock.h"
#include "dragging/ZirDDJig.h"
#include "undo/ZrDocUndoController.h"

using LivePreviews = CurveDrafting;

// Values follow each other before the user takes one; then the drawing and its history are as they were.
TEST_F(LivePreviews, ShowChangesAndTakeThemBack)
{
    newDrawing();
    type("LINE 1,1 2,1 \nLINE 1,2 2,2 \nU\n");
    const Imvel::Image before = picture();
    const int changes = curDocUndoController()->dbMod();
    const auto moveEnd = [] {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(curDwg->modelSpaceId());
        const ZrDbObjectId id(walk.currentStub());
        walk.setSpace({});
        const ZrAxDocLock lock(curDwg);
        const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
        return line ? line->setEndPoint(line->endPoint() + ZrGeVector3d(1, 0, 0)) : Zorv::eNotApplicable;
    };
    struct : ZrEdLivePreviewReactor {
        void onPreviewStarted(const ZrApDocument*) override { ++started; }
        void onPreviewEnded(const ZrApDocument*) override { ++ended; }
        int started = 0, ended = 0;
    } listener;
    zredAddLivePreviewReactor(&listener);
    for (const char* seen : {"line 1,1 3,1\n", "line 1,1 4,1\n"}) {
        const ZrEdLivePreview preview;
        EXPECT_TRUE(zredIsLivePreviewRecording());
        EXPECT_EQ(moveEnd(), Zorv::eOk);
        EXPECT_EQ(drawn(), seen);
    }
    EXPECT_NE(picture(), before);
    EXPECT_FALSE(zredIsLivePreviewRecording());
    EXPECT_TRUE(zredIsLivePreviewStarted());
    ZrEdLivePreview(nullptr, true).endPreview(0);
    EXPECT_EQ(drawn(), "line 1,1 2,1\n");
    EXPECT_EQ(picture(), before);
    EXPECT_EQ(curDocUndoController()->dbMod(), changes);

    ZrEdLivePreview(nullptr, true).queueAction(moveEnd, 0);
    wait(20);
    EXPECT_EQ(drawn(), "line 1,1 3,1\n");
    type("REDO\n"); // real work: the preview ends before it
    EXPECT_EQ(drawn(), "line 1,1 2,1\nline 1,2 2,2\n");
    EXPECT_EQ(listener.started, 2);
    EXPECT_EQ(listener.ended, 2);
    zredRemoveLivePreviewReactor(&listener);
}

TEST_F(LivePreviews, KeepValuesOfLongLinesInTheWindow)
{
    newDrawing();
    type("ZOOM C 0,0 8\n");
    ZrDbAlignedDimension length;
    length.setXLine1Point({-100, 1, 0});
    length.setXLine2Point({2, 1, 0});
    length.setDimLinePoint({0, 2, 0});
    ZirDDJig::keepTextInView(length);
    const ZrGePoint3d seen = length.textPosition();
    EXPECT_GT(seen.x, -4);
    EXPECT_LT(seen.x, 2);
    type("ZOOM C -49,0 8\n"); // the usual place again
    ZirDDJig::keepTextInView(length);
    EXPECT_NEAR(length.textPosition().x, -49, 1e-9);
}
