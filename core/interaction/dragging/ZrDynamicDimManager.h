// The sizes that stand beside what is dragged. One of them has the focus: what the user types goes there.
// The records belong to whoever drags; the manager of a drag is kept by the drag engine of its document.
#pragma once

#include <vector>

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrArray.h"

class ZrDbDimData;

// How far the user is with the size that he types.
namespace DimInputStatus
{
inline constexpr int None = -1;
inline constexpr int Unchanged = 0;
inline constexpr int Accepted = 1;
inline constexpr int Editing = 2;
} // namespace DimInputStatus

class ZrDynamicDimManager
{
public:
    using Records = ZrArray<ZrDbDimData*>;

    explicit ZrDynamicDimManager(const Records* data = nullptr);
    ~ZrDynamicDimManager(); // no drag shows its sizes any more
    ZrDynamicDimManager(const ZrDynamicDimManager&) = delete;
    ZrDynamicDimManager& operator=(const ZrDynamicDimManager&) = delete;

    bool setDimData(const Records* data, bool resetFocus); // false: there is none
    const Records& dimData() const { return m_data; } // the one that its owner wants in focus comes first

    bool isActive() const { return m_isActive; } // else nothing is shown
    void setIsActive(bool active);               // as far as the user wants to see sizes

    // The focus, by place; −1: none has it. Only sizes that can be typed and are shown take it. False: it
    // stays where it is.
    int focalIndex() const { return m_focal; }
    ZrDbDimData* focalData() const;
    bool isFocalDimData(const ZrDbDimData* data) const { return data && data == focalData(); }
    bool setFocusByIndex(int index);
    bool setFocalIndex(const ZrDbDimData* data);
    bool incrementFocus();
    bool decrementFocus();
    bool synchFocalIndex(); // to where its owner has moved it
    int nextEditableIndex() const;
    int nextVisibleIndex() const;
    int prevEditableIndex() const;
    ZrGePoint3d dimTextPosition() const;            // of the one in focus
    std::vector<ZrGePoint3d> textPositions() const; // of all that can be seen

    // What the user types into a size. The drag ends with it, and the jig takes it over.
    bool setEditIndex(); // to the one in focus
    ZrDbDimData* editData() const;
    void setTypedValue(double value);
    double typedValue() const { return m_typedValue; }
    bool isValueTyped() const { return m_isValueTyped; }
    void clearTypedValue() { m_isValueTyped = false; }
    int inputStatus() const { return m_inputStatus; } // DimInputStatus
    void setInputStatus(int status) { m_inputStatus = status; }

    // Sizes look the same in every view: in units of the drawing for 100 pixels.
    static double calcDimScale();
    // Of all their texts, if no ZrEdDynDimStyleOverride has another one.
    static void setDimclrtOverride(const ZrCmColor& colour);
    static void clearDimclrtOverride();

private:
    Records m_data;
    int m_focal = -1;
    int m_followed = 0; // whose focal bit was obeyed last
    int m_edited = -1;
    int m_inputStatus = DimInputStatus::None;
    double m_typedValue = -1;
    bool m_isActive = true;
    bool m_isValueTyped = false;

    int takeOver(const Records& data);
    int nextIndex(bool editableOnly) const;
    bool moveFocus(int index);
    void applyDynDimStyle() const;
};

// Whether Shift+Tab may leave all sizes without the focus, in the current document.
bool zredIsDynDimZeroFocusStateAllowed();
void zredSetDynDimZeroFocusStateAllowed(bool allowed);

ZrDynamicDimManager* curDynDimMgr(); // of the current drag; null: it has none
