/*
 * Asks the manager of dimension services for points and checks the status that comes back while
 * services are added, refused and removed and their document is closed. A service adds one point
 * per request and answers with the status it was made with, so the shared vector counts the
 * requests that got through. The manager gets the addresses of local objects, so the test removes
 * them before they end.
 */
#include "support/Drafting.h"

#include "modules/texts/ZrEdAppDimExtManager.h"

namespace
{
struct Service final : ZrEdAppDimExtService {
    explicit Service(Status says) : answer(says) {}

    Status getDimensionDefPoints(std::vector<ZrGePoint3d>& points) override
    {
        points.emplace_back();
        return answer;
    }
    Status getRadialDimensionCurve(ZrGeCurve3d*&) override { return answer; }
    void setDimObject(ZrDbObjectId) override {}
    Status getPromptAndKeywordsString(ZrString&, ZrString&) override { return answer; }
    Status getSubentPathsOfSubEntityEndPoints(const Path&, Path&, Path&) override { return answer; }
    Status getSelectedEdgeEndPointsInPS(const Path&, ZrGePoint3d&, ZrGePoint3d&, bool) override
    {
        return answer;
    }

    Status answer;
};
} // namespace

TEST_F(Drafting, DimensionServicesAnswerForTheirDocument)
{
    ZrEdAppDimExtManager& manager = ZrEdAppDimExtManager::getDimExtManager();
    ZrApDocument* const own = document();
    std::vector<ZrGePoint3d> points;
    Service first(Zorv::eNotHandled), second(Zorv::eFailed), silent(Zorv::eNotHandled);
    EXPECT_EQ(manager.sendGetDimensionDefPoints(points, own), Zorv::eBadArgument);
    EXPECT_EQ(manager.addDimExtSvc(&first, own), Zorv::eOk);
    EXPECT_EQ(manager.addDimExtSvc(&first, own), Zorv::eKeyExists);
    EXPECT_EQ(manager.sendGetDimensionDefPoints(points, own), Zorv::eNotHandled);
    EXPECT_EQ(manager.addDimExtSvc(&second, own), Zorv::eOk);
    EXPECT_EQ(manager.addDimExtSvc(&silent, own), Zorv::eOk);
    EXPECT_EQ(manager.sendGetDimensionDefPoints(points, own), Zorv::eFailed);
    // One point came from the first request and three from the second, 1 + 3 = 4. So the failure
    // of `second` is what the manager answers, but it keeps neither of the others from being
    // asked.
    EXPECT_EQ(points.size(), 4u);
    for (Service* const each : {&first, &second, &silent})
        EXPECT_EQ(manager.removeDimExtSvc(each, own), Zorv::eOk);
    EXPECT_FALSE(manager.appDimSvcInstalled(own));
    // The document stays known after its last service is gone, so this is eNotHandled and not
    // eBadArgument as before the first one.
    EXPECT_EQ(manager.sendGetDimensionDefPoints(points, own), Zorv::eNotHandled);
    newDrawing();
    inApplication([&] { ZrApDocManager::appContextCloseDocument(own); });
    EXPECT_EQ(manager.sendGetDimensionDefPoints(points, own), Zorv::eBadArgument); // it is gone
}
