// What FILLET and CHAMFER tell a module that infers constraints.
#include "database/ZrDbArc.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbSpace.h"
#include "registry/command_registry.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "snapping/ZrEdImpliedRelationshipService.h"
#include "support/Drafting.h"
#include "trimming/ZrDbAssocFilletDataInterface.h"

namespace
{
// Plays the service and its factory in one object: getConditionFactory() hands out the object
// itself, so a command that fetches the service ends up in makeCondition(), where what it tells is
// written down. The other overrides only satisfy the interface.
class Inference : public ZrEdImpliedRelationshipService, public ZrEdImpliedConditionFactory
{
public:
    std::string heard; // numbers of objects with their edges

    // Writes one line per call, so a corner told of twice would show as two lines. It makes no
    // condition: the caller gets null.
    ZrEdImpliedRelationshipCondition* makeCondition(const ZrArray<ZrDbFullSubentPath>& paths,
                                                    Origin origin) override
    {
        heard += origin == Origin::Fillet ? "fillet" : "chamfer";
        for (const ZrDbFullSubentPath& path : paths) {
            // Numbers objects by their place in the model space, from 1 on. The walk ends only at
            // a match, so the first id of the path has to be that of an object in this space.
            int number = 1;
            for (ZrDbStub* stub = zrdbSpaceOf(path.objectIds()[0].database()->modelSpaceId())->first(true);
                 ZrDbObjectId(stub) != path.objectIds()[0]; stub = ZrDbSpace::next(stub, true))
                ++number;
            heard += " " + std::to_string(number) + "." + std::to_string(path.subentId().index());
        }
        heard += "\n";
        return nullptr;
    }
    ZrEdImpliedConditionFactory* getConditionFactory() override { return this; }

    void setCurrentSubEntity(const ZrDbFullSubentPath&) override {}
    bool evaluateConditions() override { return true; }
    bool addImpliedCondition(ZrEdImpliedRelationshipCondition*) override { return true; }
    Zorv::ErrorStatus registerEvaluator(ZrEdImpliedConditionEvaluator*) override { return Zorv::eOk; }
    Zorv::ErrorStatus unregisterEvaluator(ZrEdImpliedConditionEvaluator*) override { return Zorv::eOk; }
    void pointPickCompleted(int, const ZrGePoint3d&) override {}
    void beginDragSequence(ZrEdDragContext, const ZrDbEntity*) override {}
    void endDragSequence(Zorv::PromptStatus, ZrGePoint3d&, ZrGeVector3d&) override {}
    void beginGetPoint(const ZrGePoint3d*) override {}
    void endGetPoint(Zorv::PromptStatus, const ZrGePoint3d&) override {}
    void setEnabledWhileScripting(bool) override {}
    bool isEnabledWhileScripting() override { return true; }
};
// Lives at file scope because the function that returns it is turned into a plain pointer and so
// can't capture anything.
Inference inference;
} // namespace

using InferredConstraints = Drafting;

TEST_F(InferredConstraints, GoWithEachNewCorner)
{
    zrrxAddBuiltInModule(L"ZrCmMgr.zcx",
                         [](ZrRx::AppMsgCode message, void*) {
                             if (message == ZrRx::kInitAppMsg)
                                 zrrxRegisterService(L"QnlkConstraintMgr");
                             return 0;
                         },
                         {{"zrcmGetRelationshipService",
                           reinterpret_cast<void*>(+[](ZrApDocument*) -> ZrEdImpliedRelationshipService* {
                               return &inference;
                           })}});
    set(L"CONSTRAINTINFER", 1);
    // In what is heard, 1.4 is edge 4 of the first object. The closed outline has five edges once
    // its corner is round: left side 4 and bottom side 1 meet at the new arc 5. A line that is
    // filleted to a polyline becomes a part of it, so side 1, arc 2 and side 3 all belong to
    // object 1.
    const struct {
        const char* typed;
        const char* heard;
    } cases[] = {
        {"LINE 0,0 9,0 \nLINE 0,0 0,9 \nFILLET R 1 5,0 0,5\n", "fillet 1.0 2.0 3.0\n"},
        {"LINE 0,0 9,0 \nLINE 0,0 0,9 \nCHAMFER D 1 1 5,0 0,5\n", "chamfer 1.0 2.0 3.0\n"},
        {"LINE 0,0 9,0 \nLINE 0,0 0,9 \nFILLET R 0 5,0 0,5\n", ""},                 // nothing is new
        {"LINE 0,0 3,0 \nLINE 9,0 9,9 \nBLEND 3,0 9,0\n", "chamfer 1.0 2.0 3.0\n"}, // a curve between them
        {"PLINE 0,0 9,0 9,9 0,9 C\nFILLET R 1 4,0 0,4\n", "fillet 1.4 1.1 1.5\n"},  // a closed one goes round
        {"PLINE 0,0 9,0 \nLINE 9,0 9,9 \nFILLET R 1 4,0 9,4\n", "fillet 1.1 1.3 1.2\n"},
    };
    for (const auto& [typed, heard] : cases) {
        inference.heard.clear();
        type(typed);
        EXPECT_EQ(inference.heard, heard) << typed;
        // Without this the objects of the next case wouldn't be numbered from 1.
        type("ERASE ALL \n");
    }
    set(L"CONSTRAINTINFER", 0);
}

// A module rounds corners with FILLET's questions, and hears all that its action needs, in order.
TEST_F(InferredConstraints, AModuleMakesCornersThatFollow)
{
    struct Following : ZrDbAssocFilletDataInterface {
        std::string heard;
        int option = GoesOn;

        void setAssocFilletRadius(double radius) override { tell("radius", radius); }
        void setAssocFilletCurveId(int index, const ZrDbObjectId&) override { tell("curve", index); }
        void addAssocFilletArcIdx(int segment) override { tell("segment", segment); }
        void setAssocFilletArcId(const ZrDbObjectId&) override { heard += "arc "; }
        void setAssocFilletCenter(const ZrGePoint3d& center) override { tell("centre", center.x + center.y); }
        void createAssocFilletAction() override { heard += "action"; }
        int getPolylineOption() override { return option; }
        // Cuts values to whole numbers to keep the texts short. A centre is told as the sum of its
        // coordinates: 1,1 gives 2, and 8,1 gives 9.
        void tell(const std::string& what, double value)
        {
            heard += what + " " + std::to_string(static_cast<int>(value)) + " ";
        }
    };
    // Static, since the command keeps a pointer to it and stays registered after the test.
    static Following module;
    commandRegistry()->addCommand(L"TEST", L"FOLLOWINGCORNER", L"FOLLOWINGCORNER", 0,
                                  [] { zrdbAssocFillet(&module); });
    set(L"FILLETRAD", 3.0);
    // The order of the cases matters: the first starts with radius 3 and types 1, which the later
    // ones then start with. Both sides of one polyline are still told as two curves, followed by
    // the segment of the arc. With IsPlain the module hears nothing after the second curve.
    const struct {
        const char* typed;
        int option;
        const char* heard;
    } cases[] = {
        {"LINE 0,0 9,0 \nLINE 0,0 0,9 \nFOLLOWINGCORNER R 1 5,0 0,5\n", module.GoesOn,
         "radius 3 radius 1 curve 0 curve 1 arc centre 2 action"},
        {"PLINE 0,0 9,0 9,9 \nFOLLOWINGCORNER 5,0 9,5\n", module.GoesOn,
         "radius 1 curve 0 curve 1 arc segment 1 centre 9 action"},
        {"LINE 0,0 9,0 \nLINE 0,0 0,9 \nFOLLOWINGCORNER 5,0 0,5\n", module.IsPlain,
         "radius 1 curve 0 curve 1 "},
        {"CIRCLE 0,0 2\nLINE 0,0 9,0 \nFOLLOWINGCORNER 0,2 5,0\n\x1b", module.GoesOn,
         "radius 1 curve 0 "}, // not the circle
    };
    for (const auto& [typed, option, heard] : cases) {
        module.heard.clear();
        module.option = option;
        type(typed);
        EXPECT_EQ(module.heard, heard) << typed;
        type("ERASE ALL \n");
    }

    // Its arcs get another radius by FILLET, and are no second curve.
    static const struct : ZrDbAssocNetworkUtilities {
        // Claims every arc as one that follows other curves, so no real network is needed.
        bool isAssociativeFilletArc(const ZrDbObjectId& object) const override
        {
            return object.objectClass() == ZrDbArc::desc();
        }
    } arcs;
    ZrDbAssocNetworkUtilities::setAssocNetworkUtilities(&arcs);
    // The arc has its centre at 2,1 and radius 1. Picking it and typing 4 changes the radius,
    // without a second curve.
    type("ARC 2,0 3,1 2,2\nLINE 0,0 0,9 \nFILLET 3,1 4\n");
    said();
    type("(cdr (assoc 40 (entget (ssname (ssget \"X\" '((0 . \"ARC\"))) 0))))\n");
    EXPECT_TRUE(hasSaid("\n4.0"));
    said();
    // With radius 4 the arc now passes through 2+4,1, hence the pick at 6,1.
    type("FILLET 0,5 6,1\n\x1b");
    EXPECT_TRUE(hasSaid("follows other curves"));
    // Otherwise later tests in this process would have their arcs taken for associative ones.
    ZrDbAssocNetworkUtilities::setAssocNetworkUtilities(nullptr);
}
