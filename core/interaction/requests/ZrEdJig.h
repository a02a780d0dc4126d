// Drags one new entity: `sampler` asks for the next value, `update` changes the entity by it.
//
//     class CircleJig : public ZrEdJig { … };
//     CircleJig jig(centre);
//     jig.setDispPrompt(L"Radius: ");
//     if (jig.drag() == ZrEdJig::Normal)
//         jig.append();
#pragma once

#include <memory>

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxObject.h"
#include "runtime/ZrString.h"

class ZrDbDimData;
class ZrEdImpJig;

class ZrEdJig : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdJig)

public:
    // How a request or a drag ended. From FirstKeyword on: the number of the option.
    enum DragStatus : int {
        PointByTypedSize = -19,
        TypedSize = -18,
        EndedByDevice = -17,
        Unchanged = -6, // the pointer stands still: nothing to draw
        Cancelled = -4,
        OtherInput = -3, // a text; acquireString has it
        Enter = -1,
        Normal = 0,
        FirstKeyword = 1
    };

    // What the next request accepts. They last for one request, so a sampler sets them each time.
    enum UserInputControls : unsigned {
        NoControls = 0,
        OrthoApplies = 0x1,
        AcceptsEnter = 0x2,
        QuietCancel = 0x4,
        KeepsLastPoint = 0x8,
        NoLimitsTest = 0x10,
        NotZero = 0x20,
        NotNegative = 0x40,
        TakesZ = 0x80,
        SpaceEnds = 0x200,
        SpaceEndsEmptyLine = 0x400,
        AcceptsText = 0x800,
        FollowsFaces = 0x1000,
        NoZAngles = 0x2000,
        NoFaceHighlight = 0x4000,
        AtElevationOfLastPoint = 0x8000,
        SingleValue = 0x10000,
        TakesRolloverPick = 0x10000000
    };
    static constexpr int NoSpecialCursor = -1;

    ZrEdJig();
    ~ZrEdJig() override;

    virtual DragStatus sampler();
    virtual bool update();
    virtual ZrDbEntity* entity() const;
    // Sizes that stand beside the entity, and can be typed: an array that stays the jig's, with what is in
    // it.
    virtual ZrArray<ZrDbDimData*>* dimData(double dimScale);
    virtual Zorv::ErrorStatus setDimValue(const ZrDbDimData* dimData, double value);

    DragStatus drag();
    DragStatus drag(const ZrEdDragStyle& style);
    ZrDbObjectId append(); // to the drawing; null when it was refused

    const wchar_t* keywordList() const; // null: none
    void setKeywordList(const wchar_t* keywords);
    const wchar_t* dispPrompt() const; // null: none
    template <class... Values> void setDispPrompt(const wchar_t* format, const Values&... values)
    {
        showDispPrompt(ZrString::format(format, values...));
    }

    // Points are in world coordinates.
    DragStatus acquireString(ZrString& value);
    DragStatus acquireString(wchar_t (&buffer)[2049]);
    DragStatus acquireAngle(double& value);
    DragStatus acquireAngle(double& value, const ZrGePoint3d& basePoint);
    DragStatus acquireDist(double& value);
    DragStatus acquireDist(double& value, const ZrGePoint3d& basePoint);
    DragStatus acquirePoint(ZrGePoint3d& value);
    DragStatus acquirePoint(ZrGePoint3d& value, const ZrGePoint3d& basePoint);

    int specialCursorType() const;
    void setSpecialCursorType(int type);
    UserInputControls userInputControls() const;
    void setUserInputControls(int controls);
    static UserInputControls controlsOf(unsigned requestControls); // bits of InputControl

private:
    friend class ZrEdJigInputHelper;
    std::unique_ptr<ZrEdImpJig> m_engine;

    void showDispPrompt(const ZrString& text);
};
