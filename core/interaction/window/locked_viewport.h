// The view of a layout's viewport may be locked. Then zoom and pan change that of the sheet around it.
#pragma once

bool activeViewportIsLocked();

// For as long as a view changes: on the sheet where the viewport is locked, and back again.
class LockedViewportScope
{
public:
    // Commands tell the user; a turn of the wheel would interrupt what he types.
    explicit LockedViewportScope(bool isTold = true);
    ~LockedViewportScope();
    LockedViewportScope(const LockedViewportScope&) = delete;
    LockedViewportScope& operator=(const LockedViewportScope&) = delete;

private:
    const bool m_isTold, m_isOnSheet;
};

bool switchToPspaceIfViewportLocked(); // true: the caller switches back
void switchBackToMspace();
bool isTemporarilyInPspace();
