// How the icon of the user's coordinate system answers to the pointer, for each document: it lights up under
// it, a click gives it handles, and a click on one of them drags the system.
#pragma once

#include "requests/ZrEdInputPointManager.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "viewaids/ucs_icon.h"

// What is being dragged, and how: Ctrl goes on to the next way.
struct UcsEdit {
    static constexpr int ways = 3;
    long long handle = UcsHandle::None;
    int way = 0;
};

class ZrUcsStateManager final : public ZrEdInputContextReactor
{
public:
    explicit ZrUcsStateManager(ZrDocGlobals& drawing);

    // True: nobody else gets it. Pixels from the window's upper left corner.
    bool onDeviceInput(long long part, unsigned message, ZrPoint<int> pixel);
    UcsEdit& edit() { return m_edit; }
    void hide(bool on) { m_icon.hides += on ? 1 : -1; } // something else stands in its place
    void beginEdit() { m_icon.isEdited = true; }
    void endEdit(bool isDone); // then it is selected again
    void deselect();
    void staysSelected()
    {
        m_pending = m_wasSelected ? State::Selected : State::Normal;
    } // after the command that starts

    void beginQuiescentState() override;
    void endQuiescentState() override;

private:
    using State = UcsIconState::State;

    void setState(State state);
    void setHandle(long long handle);
    void stopWaiting();
    static bool pointerRests(void* context, unsigned long long timer); // on a handle
    void chooseWay(long long handle);                                  // from its menu
    void startEdit(long long handle, int way = 0);

    UcsIconState& m_icon;
    State m_pending = State::Normal;
    UcsEdit m_edit;
    bool m_wasSelected = false;     // when commands took the pointer
    unsigned long long m_timer = 0; // until the menu of a handle comes
};

ZrUcsStateManager* currentUcsStateManager(); // null without a document

void initUcsIconInput(); // the icon hears the pointer
