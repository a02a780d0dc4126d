// The screen display of one document.
#pragma once

#include <memory>

#include "base/forward.h"

class ZrCursor;
class ZrGfxWin;
class ZrTransform;

class ZrDisplay
{
public:
    // Whose sizes have changed.
    enum ResizeScreen : int { kScreenMode = 0, kStart = 1, kQuiet = 2 };

    explicit ZrDisplay(bool disableTrueColor);
    virtual ~ZrDisplay();
    ZrDisplay(const ZrDisplay&) = delete;
    ZrDisplay& operator=(const ZrDisplay&) = delete;

    static ZrDisplay* curDisplay() { return m_pCurDisplay; }
    static ZrDisplay* m_pCurDisplay; // follows the current document; null without one

    int Init(int unused); // 0, or -1 when no device comes up
    void Term();
    void End();
    void Pause() { End(); }

    virtual void UpdateDisplay();
    virtual void ForceUpdateDisplay(bool repaintAll);
    void Update(bool unused);
    void clearCurWindow();
    void clearAllWindows();
    int OnScreenResize(ResizeScreen reason);
    bool suppressUpdateDisplay(bool suppress); // the old value
    void EnableThreading(unsigned mode);
    void SetHighlightColor(int colour, bool flag);
    void SetDragEffect(int colour);
    void HighlightImageFrameOnly(bool frameOnly);

    ZrRgDoc* regenDocument() const;
    void setRegenDocument(ZrRgDoc* document);
    ZrDbDatabase* database() const;
    void setDatabase(ZrDbDatabase* database);

    void setWindowSize(int width, int height); // pixels
    int width() const;
    int height() const;
    void setNativeWindow(void* window);
    void* nativeWindow() const;
    double scale() const;
    void setScale(double scale);

private:
    struct State;
    std::unique_ptr<State> m;
};

// For documents that nobody looks at.
class ZrNullDisplay : public ZrDisplay
{
public:
    using ZrDisplay::ZrDisplay;
    void UpdateDisplay() override {}
};
