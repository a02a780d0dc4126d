// The screen display of one document. It is the device that keeps what is drawn (graphics/vrel.h), and knows
// besides which viewports show it, which objects wait for new graphics, and when to paint.
//
// The device names a viewport by its index. Where an operation here takes a window number or the viewport
// itself, it does more than the device's operation of that name; Vrel::NAME is the device's.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/forward.h"
#include "gi/codes.h"
#include "graphics/vrel.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class RegenQueue;
class ZrDbSortentsTable;

class ZrDisplay : public Vrel
{
public:
    // Whose sizes have changed.
    enum ResizeScreen : int { kScreenMode = 0, kStart = 1, kQuiet = 2 };

    // In a layout the sheet is drawn under this index too, below the windows on it.
    static constexpr int kSheetIndex = 32700;

    explicit ZrDisplay(bool disableTrueColor);
    ~ZrDisplay() override;

    static ZrDisplay* curDisplay() { return m_pCurDisplay; }
    static ZrDisplay* m_pCurDisplay; // follows the current document; null without one

    // --- Life
    int Init(int unused); // 0, or -1 when no device comes up
    void Term();
    void End(); // also closes the viewports
    void Pause() { End(); }
    int OnScreenResize(ResizeScreen reason); // 1, or -1 when the device fails
    void resetDisplay();                     // after the device was set up differently: all is drawn anew
    void followSettings();                   // of users, for what lines and highlights look like

    // --- Painting. What has changed is painted soon, once for many calls.
    virtual void UpdateDisplay();
    virtual void ForceUpdateDisplay(bool repaintAll); // now
    void Update(bool unused);
    void ForceUpdate();
    void immediateUpdateDisplay();
    // What lies over the drawing and around it, before somebody asks what is under the pointer.
    void placeAids();
    void RedrawScreenBounded(int x1, int y1, int x2, int y2);     // pixels; at the next update
    void RedrawShortTermGraphics(int x1, int y1, int x2, int y2); // soon
    bool beginBatchUpdate();                                      // false: somebody else has, and ends it
    void endBatchUpdate();                                        // paints now if anything was to be updated
    bool suppressUpdateDisplay(bool suppress);                    // the old value
    bool isSuppressUpdateDisplay() const;
    void setSpyglassOnOff(bool on); // seen at once
    void invalidateGraphics();      // everything is drawn anew before the next update
    // Users have changed it, but only these lie elsewhere; none: whatever may.
    void drawOrderChanged(const ZrDbSortentsTable& order, const ZrArray<ZrDbObjectId>& moved);

    void beginRedraw(); // changes nothing; the end shows the picture
    void endRedraw();
    void beginRegen(); // from here on the screen follows every few seconds
    void endRegen();
    int renderFrameMaxTimeMs() const; // how long an interruptible picture may take

    // Modules say so of themselves; pictures are the same.
    void EnableThreading(unsigned mode);
    void beginInteractive();
    void endInteractive();
    void beginNonadaptiveDegradation();
    void endNonadaptiveDegradation();

    // --- Viewports
    void winOpen(ZrViewport& viewport);
    void stackOnSheet(const std::vector<ZrViewport*>& fromBelow); // where they lie over each other
    void winReopen(ZrViewport& viewport);                         // its place on the screen has changed
    void winUpdate(ZrViewport& viewport);                         // its part of the drawing has changed
    void winClose(bool destroy3d, bool keepAnonymous);            // the current viewport
    void winPort(bool forceClip); // the current viewport shows another part of its sheet
    int winRedraw(int x1, int y1, int x2, int y2);
    int getIndexFromVpNumber(int number) const;
    int nextIndex() const;    // free for a viewport; 0: none is
    int highestIndex() const; // 1 without viewports
    void SetViewportScreenBounds(int number, int x1, int y1, int x2, int y2);
    void SetViewportLogicalView(int number, int x1, int y1, int x2, int y2);
    void HideViewport(int number);
    void ShowViewport(int number);
    bool IsViewportVisible(int number) const;
    void SetViewportClipRegion(int number, int loops, const int* counts, const float* xyz);
    void RemoveViewportClipRegion(int number);
    void clearCurWindow();
    void clearAllWindows();
    void maintainAnonymousGraphicsOnClear(bool maintain);
    void RemoveAnonymousGraphics(); // what commands draw for a moment, outside of any object
    void RemoveAnonymousGraphics(ZrViewport& viewport);
    void removeDrawingGraphics(ZrViewport& viewport);
    int IdentifyPoint(int* x, int* y); // -1 in the current viewport, -2 above the drawing area, -6 elsewhere

    // --- Colours and widths
    void setBackground(std::uint32_t colour); // 0x00BBGGRR; object colours are made for it
    const ZrGfxWin& window() const;
    void UpdateAllViewportsBackgroundColor();
    void UpdateViewportBackgroundColor(const ZrViewport& viewport);
    void NotifyLogicalPaletteChange();
    void updateLineWeightSettings();
    void recomputeLineweightScale();
    void setupLineweightUseStyles(bool on);        // widths as the drawing has them, at the scale of the view
    void SetHighlightColor(int colour, bool flag); // a colour number; 0: objects keep their own
    int GetHighlightColor() const;
    void SetSelectionEffect(bool glows);
    void setHighlightStyle(ZrGiHighlightStyle style); // of picked objects
    ZrGiHighlightStyle highlightStyle() const;
    void SetDragEffect(int colour); // of all that follows the pointer; 0: as above

    // --- Segments and single strokes
    void OpenSegment(std::int64_t key, DrawingMode mode, int layer, int visibility, SegmentHint hint);
    Segment placeOf(const ZrDbStub& entity) const; // its graphics go behind that one
    bool isDrawnAsMade(ZrDbStub* block) const;     // nobody has changed the order of what lies in it
    // A copy for the entity of that key, moved in each viewport by logical units. At its place in the order,
    // or over all others.
    Segment CloneSegment(Segment from, std::int64_t key, bool isLast, const std::vector<int>& viewports,
                         const std::vector<int>& dx, const std::vector<int>& dy);
    void SaveHighlights();
    void HighlightSavedHighlights();
    void DehighlightSavedHighlights();
    // In the current viewport. Where the mode erases by drawing twice, so do these.
    void VectorLogicalNonDraw(int x1, int y1, int x2, int y2, DrawingMode mode);
    void VectorLogicalXor(int x1, int y1, int x2, int y2, DrawingMode mode);
    void VectorWindowXor(int x1, int y1, int x2, int y2, DrawingMode mode); // pixels
    void VectorWindowXorColor(int x1, int y1, int x2, int y2, int colour, DrawingMode mode);
    void VectorAbsoluteXorNonDraw(int x1, int y1, int x2, int y2, DrawingMode mode); // of the whole window
    void AddSolidFill(const int* xy, int count, DrawingMode mode);                   // pixels

    // --- Objects that wait for new graphics
    RegenQueue& regenQueue();
    int regenQueueCount() const;
    bool queueForRegen(ZrDbStub* entity); // false: it waits already, or nothing is queued now
    void blockRegenQueue(bool block);
    void forgetDrawing(); // its objects are about to go

    // --- The document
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
    void realUpdateDisplay();
    void drawAnewIfInvalid();
    void setupIdleTimer();
    void stopTimers();
    static bool updateIsDue(void* display, unsigned long long timer);
    static bool workWhenIdle(void* display, unsigned long long timer);
    static bool showProgress(void* display, unsigned long long timer);

    void markIndex(int index, bool isUsed);
    void layOutViewports();
    void tellDocument(bool shown);
    void addStroke(int viewport, const int (&ends)[4], ComplexColor colour, DrawingMode mode);

    struct Members;
    std::unique_ptr<Members> m;
};

// For documents that nobody looks at.
class ZrNullDisplay : public ZrDisplay
{
public:
    using ZrDisplay::ZrDisplay;
    void UpdateDisplay() override {}
};

// Flat graphics would not be seen: 3D views show all viewports that are being drawn.
bool regen2dDisable(bool ignorePaperViewport);
void zredSetDisplayUpdateCallback(void (*shown)()); // after each picture of any display; null: nobody asks

// On a sheet weights are as wide as they get on paper.
void updateLineweightTransform(ZrDisplay& display, const ZrViewport& sheet);

// Changes that the user sees together: however often they ask for it, the display is painted once, at the
// end.
class OnePicture
{
public:
    OnePicture();
    ~OnePicture();
    OnePicture(const OnePicture&) = delete;
    OnePicture& operator=(const OnePicture&) = delete;

private:
    ZrDisplay* m_display; // null: it is part of another one
};
