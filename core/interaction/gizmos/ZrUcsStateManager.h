// How the icon of the user's coordinate system answers to the pointer, for each document: it lights up under
// it, a click gives it handles, and a click on one of them drags the system.
#pragma once

#include "commandloop/ZrEdInputProcessorExtension.h"
#include "input/ZrEdInputPointManager.h"
#include "viewaids/UcsIconTransient.h"

// What is being dragged, and how: Ctrl goes on to the next way.
struct UcsEdit {
    static constexpr int ways = 3;
    long long handle = UcsHandle::None;
    int way = 0;
};

class ZrUcsStateManager final : public ZrEdInputContextReactor
{
public:
    enum State { Busy, Normal, Hover, Selected }; // busy: commands have the pointer

    ZrUcsStateManager();

    State state() const { return m_state; }
    long long handleUnderPointer() const { return m_underPointer; }
    bool isEditing() const { return m_isEditing; } // the drag shows an icon of its own

    bool onDeviceInput(long long part, unsigned message); // true: nobody else gets it
    UcsEdit& edit() { return m_edit; }
    bool isHidden() const { return m_isEditing || m_hides > 0; }
    void hide(bool on) { m_hides += on ? 1 : -1; } // something else stands in its place
    void beginEdit() { m_isEditing = true; }
    void endEdit(bool isDone); // then it is selected again
    void deselect();
    void staysSelected() { m_pending = m_wasSelected ? Selected : Normal; } // after the command that starts

    void beginQuiescentState() override;
    void endQuiescentState() override;

private:
    void setState(State state);
    void setHandle(long long handle);
    void startEdit(long long handle, int way = 0);

    State m_state = Normal, m_pending = Normal;
    long long m_underPointer = UcsHandle::None;
    UcsEdit m_edit;
    bool m_isEditing = false;
    bool m_wasSelected = false; // when commands took the pointer
    int m_hides = 0;
};

ZrUcsStateManager* currentUcsStateManager(); // null without a document
