// Handles and the like that objects show while they are selected. The user points at them, drags them, and
// selects parts of them by a window that he draws while no command runs.
//
//     class Handle : public ZrTmTool { … };  // entities() says for whom, worldDraw how it looks
//
// The extension ZrDbEntityToolsProviderPE of a class gives its objects such tools when they are picked;
// ZrDbEntToolManagerPE keeps those that commands attach to single objects.
#pragma once

#include <vector>

#include "requests/ZrEdJig.h"
#include "runtime/ZrArray.h"
#include "transients/ZrTmTransient.h"

class ZrGzGizmo;
class ZrEdInputPoint;
class ZrEdInputPointFilterResult;

class ZrTmTool : public ZrTmTransient
{
    ZR_RX_MEMBERS(ZrTmTool)

public:
    using Markers = std::vector<long long>; // with which its parts are drawn; the pointer passes over 0

    ZrTmTool();
    ~ZrTmTool() override;

    // In the current document. False: it serves no object, or nothing changes.
    bool show() override;
    bool hide() override;
    virtual void onShow() {}
    virtual void onHide() {}

    virtual ZrArray<ZrDbObjectId> entities() const { return {}; }     // that it serves
    virtual bool onEntityModified(const ZrDbEntity*) { return true; } // true: it looks different now

    const Markers& getSelection() const { return m_selection; }
    void setSelection(Markers markers) { m_selection = std::move(markers); } // silently
    void clearSelection() { m_selection.clear(); }
    // What the user has drawn a window around; `result` is what gets selected. False: all stays as it is.
    virtual bool onSelectionChanging(const Markers& wanted, Markers& result);
    virtual void onSelectionChanged() { redraw(true); }

    // What the pointer and the keys do on one of its parts. True: nobody else gets it.
    virtual bool onDeviceInput(long long part, unsigned message, unsigned long long word, long long place);
    // A point that is about to be given there. True: `result` has another one.
    virtual bool onInputPoint(const ZrEdInputPoint*, ZrEdInputPointFilterResult&) { return false; }
    virtual void onCaptured() {}
    virtual void onCaptureReleased() {}
    bool setCapture(); // all input of the window goes to it
    bool releaseCapture();

    // A copy of its first object follows the pointer, as a command of its own. It ends where the user lets go
    // or clicks; what becomes of the object then is up to the tool.
    bool startDrag();
    bool isDragging() const;
    ZrDbEntity* dragCloneEntity(const ZrDbObjectId& id) const; // null: none follows
    virtual bool onDragStart() { return true; }                // false: not now
    virtual void onDragEnd(ZrEdJig::DragStatus) {}
    virtual ZrEdJig::DragStatus sampler(ZrGePoint3d& point) { return acquirePoint(point); }
    virtual bool update(ZrDbEntity* /*copy*/, const ZrDbObjectId& /*original*/) { return false; }
    virtual ZrArray<ZrDbDimData*>* getDimDataArray(double /*scale*/) { return nullptr; } // shown meanwhile
    virtual bool setDimValue(const ZrDbDimData*, double) { return false; }               // the user typed it

    // Lends the user a gizmo (ZrGzMove::GizmoName() …) at a place in the world, in views that show faces,
    // until he has changed its objects or picks others. False: it can't be shown.
    bool showGizmoAt(const wchar_t* name, const ZrGePoint3d& place);
    bool hideGizmo(); // false: another one is shown, or none
    virtual void onGizmoDisplayed(ZrGzGizmo*) {}
    virtual void onGizmoHidden(ZrGzGizmo*) {}
    // What the gizmo does to one of its objects, or to the copy that follows the pointer. False: as to any.
    virtual bool transformEntity(ZrDbEntity*, const ZrDbObjectId& /*original*/, const ZrGeMatrix3d&)
    {
        return false;
    }

    // For samplers, with the question and the words of the drag.
    ZrEdJig::DragStatus acquirePoint(ZrGePoint3d& point);
    ZrEdJig::DragStatus acquirePoint(ZrGePoint3d& point, const ZrGePoint3d& from); // as ORTHO leads
    ZrEdJig::DragStatus acquireAngle(double& angle);
    ZrEdJig::DragStatus acquireDistance(double& distance);
    void setKeywordList(const wchar_t* keywords);
    void setDisplayPrompt(const ZrString& question);

    static void DraggerAction(); // the command of a drag

private:
    Markers m_selection;
    ZrEdJig* m_drag = nullptr; // while it runs
};
