// The screen display of one document. The device keeps what is drawn; here is decided when it is painted, and
// which part of the drawing each viewport shows of it.
#pragma once

#include <cstdint>
#include <memory>

#include "base/forward.h"

class Vrel;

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
    Vrel& device() const;

    // What has changed is painted soon, once for many calls.
    virtual void UpdateDisplay();
    virtual void ForceUpdateDisplay(bool repaintAll); // now
    void Update(bool unused);
    void beginBatchUpdate();
    void endBatchUpdate();                     // paints now if anything was to be updated
    bool suppressUpdateDisplay(bool suppress); // the old value

    void clearCurWindow();
    void clearAllWindows();
    int OnScreenResize(ResizeScreen reason); // 1, or -1 when the device fails
    void EnableThreading(unsigned mode);
    void SetHighlightColor(int colour, bool flag); // a colour number; 0: objects keep their own
    void SetDragEffect(int colour);
    void HighlightImageFrameOnly(bool frameOnly);
    void setBackground(std::uint32_t colour); // 0x00BBGGRR; object colours are made for it

    void winUpdate(const ZrViewport& viewport); // its window or its part of the drawing has changed
    void CloseViewport(ZrViewport& viewport);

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
    void requestUpdate(bool atOnce);
    void paint();
    void startIdleTimer();
    void stopTimers();
    void layOutViewports();
    void readLineweights();
    static bool updateIsDue(void* display, unsigned long long timer);
    static bool workWhenIdle(void* display, unsigned long long timer);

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
