// The device behind each display: keeps what is drawn in segments, and paints it into a window.
#pragma once

#include "graphics/window.h"
#include "graphics/words.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct DisplayInfo {
    int xMax = 0, yMax = 0; // largest pixel coordinates, so one less than the size
    int dotsSign = 1;
    int reserved[2] = {0, 0};
};

struct HighlightRecord {
    std::int64_t entity = 0; // without a path
    int pathLength = 0;
    const std::int64_t* path = nullptr; // ids from the outermost container inwards
    std::int64_t marker = 0;
    int viewport = 0;
    bool hasPath = false;
};

class GenericBmpPreview;
class ZrGeMatrix2d;
class MR_Renderer;
class ZrFontHandle;
struct FontInfo;
struct TextInfo;
struct VrelFontDescriptor;
struct VrelFillDefinition;
struct VrelCurve3dDefinition;
struct ZorvRaster;
namespace zr
{
struct PenText;
struct SharedPicture;
class VectorRoom;
} // namespace zr

class Vrel
{
public:
    using Segment = std::uint64_t; // 0: none. The id of a removed segment names nothing

    enum eRemoveFlags : int { kKeepHighlight = 0, kDropHighlight = 1 };
    enum eHighlightMode : int { kEntityHighlight = 0, kMarkerHighlight = 1 };
    // The usual one is whichever SetUsualHighlight names.
    enum eHighlightType : int { kUsual = 0, kThick = 1, kThickDashed = 2, kDashed = 3, kPale = 4, kGlow = 5 };
    // How a segment looks while something is done to it. From kFirstCompare on the caller says it.
    enum eAttributeOverride : int {
        kOwnLook = 1,
        kFaded = 2,
        kInHighlightColour = 3,
        kToBeDeleted = 4,
        kDragged = 5, // of all that follows the pointer
        kFirstCompare = 6,
        kLastCompare = 9
    };
    enum eVPPosition : int { kBottom = 0, kBelow = 1, kAbove = 2, kTop = 3 };

    // Adds to a finished preview what the device doesn't know: views in space.
    class ViewportOwnerDraw
    {
    public:
        virtual ~ViewportOwnerDraw() = default;
        virtual void Draw(const MR_Renderer* renderer) = 0;
    };

    Vrel();
    virtual ~Vrel();
    Vrel(const Vrel&) = delete;
    Vrel& operator=(const Vrel&) = delete;

    // Window. Works without a native one: the picture in memory is the screen.
    int InitializeGraphics(ZrGfxWin* window, DisplayInfo& info);
    int NotifyScreenResize(ZrGfxWin* window, DisplayInfo& info);
    void Terminate();

    // Segments. Opening while one is open in that mode nests an entity in it.
    void OpenSegment(std::int64_t key, DrawingMode mode, int layer, int visibility, SegmentHint hint);
    void InsertSegmentAfter(Segment after, std::int64_t key, DrawingMode mode, int layer, int visibility,
                            SegmentHint hint); // after 0: the first place
    void ReopenSegment(Segment segment, DrawingMode mode, int visibilityHint);
    Segment CloseSegment(DrawingMode mode); // 0 when nothing was drawn, or when an outer level stays open
    bool IsSegmentOpen(DrawingMode mode) const;
    void ReinsertEntity(DrawingMode mode);
    void CancelEntityHierarchy(DrawingMode mode);
    void AddSubentityMarker(DrawingMode mode, std::int64_t marker);
    void AddLayerChange(DrawingMode mode, int layer, int visibility);

    bool SegmentHasGraphics(Segment segment) const;
    Segment SegmentPrior(Segment segment) const;
    Segment SegmentNext(Segment segment) const;
    Segment RemoveSegment(Segment segment, DrawingMode mode, eRemoveFlags flags);
    // The segment while another viewport still shows it, else 0: callers store the answer.
    Segment RemoveSegment(Segment segment, DrawingMode mode, int viewport, eRemoveFlags flags);
    Segment RemoveViewportFromSegment(Segment segment, int viewport);
    void RemoveGraphics(DrawingMode mode);
    void RemoveGraphics(int viewport, DrawingMode mode);
    // The drawing stays as it is while its viewports show something else for a moment: a page.
    void SetDrawingAside();
    void BringDrawingBack();
    void HideSegment(Segment segment, int viewport = -1);
    void ShowSegment(Segment segment, int viewport = -1);
    // Many at once, in all viewports. What is put away is neither highlighted nor overridden any more.
    void PutSegmentsAway(std::span<const Segment> segments);
    void ShowSegments(std::span<const Segment> segments);
    bool SegmentIsHidden(Segment segment, int viewport) const;
    void SegmentHideLayer(Segment segment, int layer);
    void SegmentShowLayer(Segment segment, int layer);
    Segment SegmentRemoveLayer(Segment segment, int layer, DrawingMode mode, int viewport = -1);
    Segment SegmentChangeLayers(Segment segment, const LayerChanges& changes, DrawingMode mode);
    // A copy behind the segment `after` (0: the first place), moved in each viewport; `old` goes. 0: `from`
    // is not there.
    Segment CloneAndOffsetSegment(Segment after, Segment from, Segment old, std::int64_t key, int count,
                                  const int* viewports, const int* dx, const int* dy);
    // The same for a segment that is one vector in one viewport, from other ends: x1 y1 x2 y2. 0: it is more.
    Segment CopyVector(Segment after, Segment from, std::int64_t key, const int (&ends)[4]);
    // A segment of that kind that looks as `like` gets other ends and keeps its place. False: it is more, or
    // hidden, highlighted or overridden.
    bool RedrawVector(Segment segment, Segment like, const int (&ends)[4]);
    // For many such copies above all else, which workers draw. Null: it is more.
    std::unique_ptr<const zr::VectorRoom> RoomForVectors(Segment like, std::size_t count);
    // The part of a segment that ids from the outermost container inwards name; joins the open segment.
    // Outer 0: it is a part of that one.
    bool CloneAndOffsetSubsegment(Segment outer, int length, const std::int64_t* path, std::int64_t key,
                                  int count, const int* viewports, const int* dx, const int* dy);
    void AccumulateSegmentBounds(Segment segment, int viewport, int& x1, int& y1, int& x2, int& y2) const;

    // Highlights
    void HighlightSegment(Segment segment, eHighlightMode mode);
    void HighlightSegment(Segment segment, int viewport, eHighlightMode mode);
    void HighlightSegment(Segment segment, eHighlightType type, bool keep);
    void HighlightSegment(Segment segment, int viewport, eHighlightType type, bool keep);
    void HighlightSubsegment(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                             int viewport, eHighlightType type, bool keep);
    void HighlightSegments(std::span<const Segment> segments, eHighlightType type);
    void DehighlightSegment(Segment segment, eRemoveFlags flags);
    void DehighlightSegment(Segment segment, int viewport, eRemoveFlags flags);
    void DehighlightSubsegment(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                               int viewport);
    void DehighlightSegments(std::span<const Segment> segments);
    bool IsAnythingHighlighted() const;
    bool SegmentIsHighlighted(Segment segment) const;
    // Of a part that a path names, as HighlightSubsegment takes it.
    bool SubSegmentExists(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                          int viewport) const;
    bool SubSegmentIsHighlighted(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                                 int viewport) const;
    void SegmentAttributeOverride(Segment segment, int viewport, eAttributeOverride look);
    void SetAttributeOverride(ComplexColor colour, VrelTransparency, float strength, eAttributeOverride look);
    void RetrieveHighlights(void (*callback)(void*, HighlightRecord&), void* context) const;
    void SetUsualHighlight(eHighlightType type);
    void SetHighlightColor(ComplexColor colour); // none: the object's own; what glows has one of its own
    void SetHighlightLinePattern(int pattern);   // 1 to 16; 0: even dashes
    void SetHighlightLineWeight(int pixels);     // of thick highlights; 0: as at first
    ComplexColor GetHighlightColor() const;
    int GetHighlightLinePattern() const;
    int GetHighlightLineWeight() const;
    void HighlightImageFrameOnly(bool frameOnly);
    void setImageDragPreview(bool showsWhole); // while they are dragged; else their frames

    // Primitives, in logical coordinates of the viewport. Without an open segment they belong to the mode.
    void AddVector(int viewport, int x1, int y1, int x2, int y2, ComplexColor, DrawingMode,
                   VrelLineAttributes, const VrelLineType&, VrelTransparency);
    void AddPolyline(int viewport, int count, const int* xy, ComplexColor, DrawingMode, VrelLineAttributes,
                     VrelTransparency);
    void AddFillRegion(int viewport, int count, const int* xy, ComplexColor, DrawingMode, VrelLineAttributes,
                       VrelTransparency);
    void AddPolytriangle(int viewport, int count, const int* xy, ComplexColor, DrawingMode,
                         VrelLineAttributes, VrelTransparency);
    void AddEllipse(int viewport, int cx, int cy, int rx, int ry, double start, double end, double rotation,
                    bool filled, ComplexColor, DrawingMode, VrelLineAttributes, VrelTransparency,
                    const VrelLineType&);
    void AddRowOfDots(int viewport, int x, int y, int count, int dx, int dy, ComplexColor, DrawingMode,
                      VrelTransparency);

    // With a colour for each corner.
    void AddGradient(int viewport, int count, const int* xy, const ComplexColor* colours, DrawingMode,
                     VrelTransparency);
    void AddGouraudPolytriangle(int viewport, int count, const int* xy, const ComplexColor* colours,
                                DrawingMode, VrelTransparency);
    void AddGrip(int viewport, int grips, int pointsEach, const int* xy, ComplexColor outline,
                 ComplexColor fill, DrawingMode, VrelTransparency);
    // Outline 2 is dashed; the fill covers that many percent of what lies below.
    void AddSelectionArea(int viewport, int count, const int* xy, int outlineKind, int percent,
                          ComplexColor fill, ComplexColor outline, bool isFilled, DrawingMode,
                          VrelTransparency);

    // Hatched, graded or filled; computed for each zoom. The device deletes the record.
    void AddHatch(int viewport, VrelFillDefinition* fill, std::int64_t cacheId, ComplexColor, DrawingMode,
                  VrelLineAttributes, VrelTransparency);
    void AddCurve(int viewport, VrelCurve3dDefinition* curve, ComplexColor, DrawingMode, VrelLineAttributes,
                  VrelTransparency);
    // Corners from the upper left one clockwise (logical), whether they hit whole pixels, and these pixels.
    // Pixels are copied: blue, green, red, alpha, the topmost row first. Contours are closed loops.
    int AddLgscImage(int viewport, const std::int64_t (&corners)[17], int count, int width, int height,
                     const void* pixels, DrawingMode, int transparencyMode, int filter, VrelTransparency,
                     int contours = 0, const int* counts = nullptr, const int* xy = nullptr);
    // Without a copy. With a strength below 1 it is paler, towards the background.
    int AddSharedImage(int viewport, const std::int64_t (&corners)[17], int count,
                       std::shared_ptr<const zr::SharedPicture> picture, DrawingMode, bool isSmooth,
                       VrelTransparency, double strength, int contours = 0, const int* counts = nullptr,
                       const int* xy = nullptr);

    // At pixels of the window, the topmost row first: blue, green, red, alpha. They move with the view.
    int AddImage(int viewport, int x, int topRow, int width, int rows, const void* pixels, DrawingMode,
                 VrelTransparency);
    // The owner hands it over row by row. 0: it broke off, or the size is impossible.
    int AddRaster(int viewport, const ZorvRaster& raster, ComplexColor, DrawingMode, VrelTransparency);
    // As AddImage takes it. Whoever moves the pointer removes what the mode holds, and adds it anew.
    void AddCustomCursor(int viewport, DrawingMode, int x, int topRow, int width, int rows,
                         const void* pixels);
    // What only a foreign program can draw shows its frame. The device deletes the object.
    class OwnerDraw
    {
    public:
        virtual ~OwnerDraw() = default;
    };
    void AddOwnerDraw(int viewport, int left, int top, int right, int bottom, OwnerDraw* object, DrawingMode,
                      VrelTransparency);
    void AddTracePaper(int viewport, ComplexColor, DrawingMode, VrelTransparency); // covers all below it
    void AddMergeControl(int viewport, DrawingMode, bool merges); // of all that is added from now on

    // What is dragged: segments shown once more, at an offset in pixels.
    void CopyToDragList(int viewport, Segment segment);
    void SetDragListOffset(int viewport, int dx, int dy);
    void ShowDragList(int viewport, int dx, int dy);
    // Turned and scaled, in logical coordinates. False: that would lie too far away, and nothing changes.
    bool ShowDragListMapped(int viewport, const ZrGeMatrix2d& map);
    void HideDragList(int viewport);
    void RemoveDragGraphics(int viewport);
    void SetDragEffect(ComplexColor colour); // none: their own

    // Text. Heights times second by first are sizes of the em; tracking widens the step between letters.
    // Boxes: low start, low end, high end, high start, in the text's own frame. -1: no font.
    void AddText(int viewport, const TextInfo& text, ComplexColor, DrawingMode, VrelTransparency);
    void AddPenText(int viewport, const zr::PenText& text, ComplexColor, DrawingMode, VrelLineAttributes,
                    VrelTransparency);
    ZrFontHandle* LoadFont(const VrelFontDescriptor& wanted, int, VrelFontDescriptor* used,
                           int* isSubstitute);
    int GetFontInfo(const ZrFontHandle* font, FontInfo& info) const;
    bool FontHasGlyph(const ZrFontHandle* font, unsigned letter) const; // itself, without substitutes
    int GetCharacterWidth(const ZrFontHandle* font, wchar_t letter, double height, double first,
                          double second, double* width) const;
    // From descender to ascender; widths of the letters in ems, without tracking.
    int GetTextBox(const ZrFontHandle* font, const wchar_t* text, int count, double height, double tracking,
                   double first, double second, double (&box)[4][3], float* widths) const;
    int GetTextExtents(const ZrFontHandle* font, const wchar_t* text, int count, double height,
                       double tracking, double first, double second, double (&box)[4][3], double (&ink)[4][3],
                       int ignoresBlanks, const float* widths) const;
    // Letters as closed loops to the polyline taker, or filled: as pieces of three or four corners to the
    // polygon taker. Edges stay within a 4 * quality-th of the em.
    using OutlineTaker = void (*)(int count, double (*points)[3]);
    int GetCharOutline(const ZrFontHandle* font, wchar_t letter, double height, double tracking, double first,
                       double second, float width, OutlineTaker polygon, OutlineTaker polyline,
                       OutlineTaker third, int quality, int filled, const double start[3]) const;
    int GetTextOutline(const ZrFontHandle* font, const wchar_t* text, int count, double height,
                       double tracking, double first, double second, const float* widths,
                       OutlineTaker polygon, OutlineTaker polyline, OutlineTaker third, int quality,
                       int filled, const double start[3]) const;
    void unloadFontData(); // pictures of letters; fonts stay

    // In modes where drawing twice erases: ignore the second stroke instead. Solids send shared edges twice.
    void setPruneXORDuplicateSegments(bool on);

    // Viewports. Index 0 is the whole window, its logical coordinates are pixels.
    void OpenViewport(int index, int x1, int y1, int x2, int y2);
    void CloseViewport(int index);
    void SetViewportScreenBounds(int index, int x1, int y1, int x2, int y2);
    bool GetViewportScreenBounds(int index, int& x1, int& y1, int& x2, int& y2) const;
    void SetViewportLogicalView(int index, int x1, int y1, int x2, int y2);
    bool GetViewportLogicalView(int index, int& x1, int& y1, int& x2, int& y2) const;
    void HideViewport(int index);
    void ShowViewport(int index);
    bool IsViewportVisible(int index) const;
    bool IsPointInViewport(int index, int x, int y) const;
    // 0x00RRGGBB. Where it isn't painted, gaps of highlights still have it.
    void SetViewportBackgroundColor(int index, std::uint32_t rgb, bool isPainted = true);
    void SetNonISOLinetypeScale(int index, float scale); // of dashes that pixels measure; 1 at first
    void SetViewportDraworder(int index, int other, eVPPosition position);
    void SetViewportClipRegion(int index, int loops, const int* counts, const float* xyz);
    void RemoveViewportClipRegion(int index);
    // Pixels of the window as x, y pairs, loop after loop. False: all of the viewport shows.
    bool GetViewportClipRegion(int index, std::vector<int>& counts, std::vector<double>& xy) const;
    void HideLongTermInViewport(int index); // a 3D view stands there
    void ShowLongTermInViewport(int index, bool over3d);
    void TransformLogicalToScreen(int index, int x, int y, int& px, int& py) const;
    int ScaleOffset(int index, double sx, double sy, double dx, double dy); // 0: would not fit, draw anew

    // Colours and widths
    void DefineIndirectColor(std::uint32_t layerColour, ComplexColor colour); // 0xC0000000 | layer
    void NotifyLogicalPaletteChange(const ZrGfxWin* window);
    void SetLwtDisplay(bool on);
    bool GetLwtDisplay() const;
    void SetLinewtsAreAnnotational(bool on);
    void SetAnnotationalLwtScaleFactor(double factor);
    void SetLwtToDeviceUnitsTransform(double pixelsPerMillimetre);
    void SetDefaultLineweightIndex(int index);
    int ComputeLwtInDeviceUnits(int index, bool) const;
    void SetLayerLineweight(int layer, int weightIndex);
    void SetCustomLineweights(int first, int count, const float* millimetres);
    float GetCustomLineweight(int index) const; // 0: there is none
    void setAAType(int type);                   // 0: pixels are covered or not; else lines have smooth edges
    // Where lines cross, both colours are seen: on paper the darker parts of each, on black the lighter ones.
    void EnableDisableMergeControl(bool on);
    bool GetMergeControl() const;
    void DimDisplay(double strength); // of the drawing; below 1 the background shines through

    // Painting. Calls above only note what changed; pixels change here alone.
    void UpdateDisplay(bool present);
    bool isSeen() const; // else pictures wait until somebody asks for one
    void RedrawScreenBounded(int x1, int y1, int x2, int y2, bool composite = false);
    bool DisableScreenUpdate(bool on); // the former state
    // Asked now and then while painting: false stops, the rest stays to be painted.
    void SetDLInterruptMethod(bool (*goesOn)(void*), void* data);
    bool IdleProcessing() const;          // something is left to paint
    void SetSkipImageDrawing(bool skips); // while a user turns or zooms, images may take too long
    const std::uint32_t* pixels(int& width, int& height) const; // the last picture, topmost row first

    // A magnifying glass beside the pointer, for fingers that hide what they point at. Sizes in pixels.
    struct Spyglass {
        double zoom = 2;
        int size = 160;       // across
        int dx = 0, dy = 120; // from the pointer to its middle; past an edge of the window, to the other side
        ComplexColor border{ComplexColor::Foreground << 24};
        int borderWidth = 2;
    };
    void setSpyglass(const Spyglass& glass);
    void setSpyglassOnOff(bool on);
    void setCursorLocation(int x, int y);

    // Pictures of the kept drawing, without what lies over it; in the middle of the size given. Null: nothing
    // to show. The caller frees them. A background of null is that of the display.
    GenericBmpPreview* RetrieveDwgBmpPreview(int width, int height, ViewportOwnerDraw* others,
                                             const ComplexColor* background) const;
    GenericBmpPreview* RetrieveDwgBmpPreview(int viewport, int width, int height, const int (*logical)[4],
                                             const ComplexColor* background) const; // null: what it shows
    GenericBmpPreview* RetrieveSaveImagePreview(int viewport, const ComplexColor* background) const;
    GenericBmpPreview* RetrieveClipboardPreviewSegmentArray(int viewport, const Segment* segments, int count,
                                                            int width, int height,
                                                            const ComplexColor* background) const;

    std::size_t bytesUsed() const;
    struct State;
    const State& state() const { return *m_state; } // for the readers of the kept drawing

protected:
    State& state() { return *m_state; }

private:
    std::unique_ptr<State> m_state;
};

Vrel* CreateVrelClass(bool disableTrueColor);
void DeleteVrelClass(Vrel* device);
