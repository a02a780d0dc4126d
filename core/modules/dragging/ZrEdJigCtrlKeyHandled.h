// A jig that Ctrl changes while it drags. Another handler of the key waits until it ends.
#pragma once

#include "dragging/drag_keys.h"
#include "requests/ZrEdJig.h"

class ZrEdJigCtrlKeyHandled : public ZrEdJig, public IZrEdDraggerKeyHandler
{
    ZR_RX_MEMBERS(ZrEdJigCtrlKeyHandled)

public:
    ZrEdJigCtrlKeyHandled();
    ~ZrEdJigCtrlKeyHandled() override;

    bool KeyCountChanged(Key, int) override { return true; }
    void DragSetChanged() const override {}
    bool ProcessPromptStrForDynInput(Key, ZrString&) override { return true; }

private:
    IZrEdDraggerKeyHandler* m_before = nullptr;
};
