// Drags one new entity: `sampler` asks for the next value, `update` changes the entity by it.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrRxObject.h"
#include "runtime/ZrString.h"

class ZrEdImpJig;
struct ZrEdJigInputData;
template <class T, class R> class ZrArray;

// A derived class supplies the entity and overrides sampler and update; the engine calls them
// during drag, and append posts the entity to the database afterwards.
class ZrEdJig : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdJig)

public:
    // The answers of a request, and a few of a drag's own.
    enum DragStatus : int {
        kModeless = -17,
        kNoChange = -6,
        kCancel = -4,
        kOther = -3,
        kNull = -1,
        kNormal = 0,
        // From here up the value is the keyword's number, so the third keyword answers 3, which is
        // kKW3.
        kKW1 = 1,
        kKW2,
        kKW3,
        kKW4,
        kKW5,
        kKW6,
        kKW7,
        kKW8,
        kKW9
    };
    // The fixed underlying type lets the enum be passed by value before its members are known.
    enum UserInputControls : unsigned;
    enum CursorType : int { kNoSpecialCursor = -1 };

    ZrEdJig();
    ~ZrEdJig() override;

    virtual DragStatus sampler();
    // False means that the entity could not follow the value; a drag that ended normally then
    // reports other input instead.
    virtual bool update();
    virtual ZrDbEntity* entity() const;

    DragStatus drag();
    DragStatus drag(const ZrEdDragStyle& style);
    // A null id when the entity could not be posted.
    ZrDbObjectId append();

    // Null when no list was set, which differs from an empty list.
    const wchar_t* keywordList() const;
    void setKeywordList(const wchar_t* keywords);
    const wchar_t* dispPrompt() const;
    template <class... Values> void setDispPrompt(const wchar_t* format, const Values&... values)
    {
        setDispPromptText(ZrString::format(format, values...));
    }

    DragStatus acquireString(ZrString& value);
    DragStatus acquireAngle(double& value);
    // The base point is in world coordinates.
    DragStatus acquireAngle(double& value, const ZrGePoint3d& basePoint);
    DragStatus acquireDist(double& value);
    DragStatus acquireDist(double& value, const ZrGePoint3d& basePoint);
    DragStatus acquirePoint(ZrGePoint3d& value);
    DragStatus acquirePoint(ZrGePoint3d& value, const ZrGePoint3d& basePoint);

    CursorType specialCursorType() const;
    void setSpecialCursorType(CursorType type);
    UserInputControls userInputControls() const;
    void setUserInputControls(UserInputControls controls);

private:
    // ZrEdImpJig is incomplete here, so the constructor and destructor must be defined where it is
    // complete.
    std::unique_ptr<ZrEdImpJig> m_engine;

    void setDispPromptText(const ZrString& text);
};
