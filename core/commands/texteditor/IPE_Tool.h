// Pointer and keys while a text is edited in its place.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "dragging/CTool.h"
#include "geometry/points.h"

class IPE_Editor;

class IPE_Tool : public CTool
{
public:
    explicit IPE_Tool(IPE_Editor& editor);
    ~IPE_Tool() override;

    void LButtonDown(unsigned keys, ZrPoint<int> point, void* window) override;
    void LButtonUp(unsigned keys, ZrPoint<int> point, void* window) override;
    void LButtonDblClk(unsigned keys, ZrPoint<int> point, void* window) override;
    void RButtonDown(unsigned keys, ZrPoint<int> point, void* window) override;
    void MouseMove(unsigned keys, ZrPoint<int> point, void* window) override;
    bool KeyDown(unsigned key, unsigned repeat, unsigned flags, void* window) override;
    void Char(unsigned letter, unsigned repeat, unsigned flags, void* window) override;

    // As if a user held these keys; the letter comes when the key alone does nothing.
    void press(unsigned key, wchar_t letter, const std::vector<int>& heldKeys);

private:
    bool isOnLetters(ZrGePoint2d point) const;
    bool isHeld(int key) const;
    bool takesShortcut(unsigned key);
    bool takesSpecialKey(unsigned key);
    bool leavesCell(unsigned key);
    bool leavesLine(unsigned key);
    void moveCaret(int place);
    void hasChanged();
    void hasTyped(); // the caret stays in sight
    static bool blink(void* editor, unsigned long long timer);

    IPE_Editor& m_editor;
    std::optional<std::vector<int>> m_heldKeys; // nothing: those of the keyboard
    unsigned long long m_blinkTimer = 0;
    bool m_isDragging = false;
    struct DoubleClick {
        ZrPoint<int> place;
        std::uint64_t time = 0;
    };
    std::optional<DoubleClick> m_doubleClick; // a third click there, at once, takes the paragraph
    bool m_isShortcut = false;                // its letter isn't typed
    bool m_overwrites = false;                // the letter behind the caret goes
};
