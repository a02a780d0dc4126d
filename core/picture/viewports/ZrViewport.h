// One window onto a drawing: its view, its settings, and the way between drawing and screen. A drawing keeps
// each of its viewports at one address for as long as it has it; who remembers one beyond a command keeps its
// window number.
//
// Three systems lead to the screen. Display: the drawing as the view turns it, the target at its origin.
// Logical: whole numbers on a sheet much larger than the window, in which the picture is kept, so that zoom
// and pan draw nothing anew. Pixels: of the drawing window, y up.
#pragma once

#include <cstdint>
#include <memory>

#include "base/forward.h"
#include "gi/colour.h"
#include "runtime/status.h"
#include "viewports/viewport_settings.h"

class ViewProjection;
struct PixelRect;
struct RegenMarks;
struct DisplayRect;
struct ViewScale;
struct ViewState;
struct ViewThumbnail;
class ZrViewportContextColors;
template <class T> struct ZrPoint;

// How RecalculateScaling works.
namespace ScalingFlag
{
inline constexpr int Sheet = 1;       // lay the sheet; without it one unit is a pixel
inline constexpr int KeepSheet = 2;   // the sheet stays, only the window moved
inline constexpr int KeepView = 4;    // the window takes its view from the sheet's last one
inline constexpr int Quiet = 8;       // the display isn't told
inline constexpr int LikeView = 16;   // the sheet is no larger than the view
inline constexpr int Widest = 32;     // the sheet is as large as pixels can be told apart on it
inline constexpr int Everything = 64; // of the drawing lies on the sheet, if pixels can still be told apart
} // namespace ScalingFlag

struct ZrGiToneOperatorParameters {
    double exposure = 8.8;    // a logarithm, from -6 (bright) to 21
    double whitePoint = 6500; // kelvin
};

namespace VisualStyleStatus
{
inline constexpr auto NoStyle = static_cast<Zorv::ErrorStatus>(600);
}

class ZrViewport
{
public:
    enum Context { ModelSpace = 0, PaperSpace = 1, BlockEditor = 2, Parallel3d = 3, Perspective3d = 4 };

    ZrViewport();
    ZrViewport(const ZrViewport& other); // contents; number, place in the lists and display stay behind
    ZrViewport& operator=(const ZrViewport& other);
    ~ZrViewport();

    ViewportSettings& settings();
    const ViewportSettings& settings() const;
    void InitializeViewport(bool lightweight); // not lightweight: opens its window on the current display
    void MaxInit();                            // fills the drawing area, under a number of its own
    void SetPaperspaceDefaults();              // the sheet of a layout, as large as the limits of paper space

    // One that covers the drawing area unseen, and becomes the current one: keep that with OverrideCurrentVp.
    void InitInvisibleViewport();
    void ReshapeInvisibleViewport(double aspectRatio);
    void FreeInvisibleViewport();

    int index() const;          // under which the display knows it; -1: not shown
    short windowNumber() const; // 1: the sheet of a layout
    void setIndex(int index);
    void setWindowNumber(short number);
    ZrDisplay* display() const;
    void setDisplay(ZrDisplay* display);

    Context context() const;
    bool isPaperspace() const;
    bool isFloating() const; // a window on the sheet
    bool isPlanView() const;

    // The style in which it shows objects. The flat one is drawn by the display; all others need a view in
    // space (graphics_view.h), and are refused with eNullObject where nobody makes such views.
    ZrDbObjectId visualStyleId() const;
    Zorv::ErrorStatus setVisualStyleId(const ZrDbObjectId& style, bool keepOrbitron = false,
                                       bool allowLockedLayer = false, bool invalidateView = false);
    Zorv::ErrorStatus updateDbViewportsVisualStyle(bool allowLockedLayer); // the drawing keeps it, too
    Zorv::ErrorStatus recreateGsData();                                    // the view follows the style
    int getVisualStyleType() const;
    ZrGsView* gsView() const; // null: it is flat
    ZrGsView* obtainZrGsView();
    void destroyZrGsView();
    bool is3dZrGsView() const;
    bool isCoveredByView() const; // what the display draws there isn't seen
    bool regen2dDisable() const;  // so flat graphics are left out

    // Light and background, as the drawing keeps them. Setters write there, too.
    bool isDefaultLightingOn() const;
    void setDefaultLightingOn(bool on);
    int defaultLightingType() const;
    void setDefaultLightingType(int type);
    double brightness() const;
    void setBrightness(double brightness);
    double contrast() const;
    void setContrast(double contrast);
    ZrCmColor ambientLightColor() const;
    void setAmbientLightColor(const ZrCmColor& colour);
    // How bright pictures with true light get, and what counts as white. They are kept in the drawing alone.
    Zorv::ErrorStatus toneOperatorParameters(ZrGiToneOperatorParameters& tone) const;
    Zorv::ErrorStatus setToneOperatorParameters(const ZrGiToneOperatorParameters& tone);
    void useLightingDefaults(); // the drawing isn't touched
    ZrDbObjectId sunId() const;
    bool isSunOn() const;
    bool setSunOn(bool on);          // makes one where there is none
    ZrDbObjectId background() const; // that a view in space shows
    void setBackground(const ZrDbObjectId& background);
    ZrDbObjectId userBackground() const;   // that the drawing keeps
    std::uint32_t backgroundColor() const; // 0x00BBGGRR

    // On paper. Types are those of ZrDbViewport; styles and presets need their object. False: refused.
    int shadePlot() const;
    ZrDbObjectId shadePlotId() const;
    bool setShadePlot(int type, ZrDbObjectId object = {});
    bool plotHidden() const;
    bool plotWireframe() const;
    bool plotAsRaster() const;

    // The window in pixels of the display, corners inclusive, y up. A new shape keeps the scale of the view.
    void SetWindowBounds(int left, int bottom, int right, int top);
    void windowBounds(int& left, int& bottom, int& right, int& top) const;
    int pixelWidth() const;
    int pixelHeight() const;
    void InitFromViewDescriptor(bool dropFrozenLayers, bool reopen); // from its share of the drawing area
    void reInitFromViewDescriptor();
    // Places a floating one where the sheet shows it. False: it is off the screen, or too small to be seen.
    bool ClipViewport();
    bool PointInViewport(int x, int y) const; // a clipped one counts where it shows

    // The view. After a change of settings().view call EstablishViewTransform when it was turned, then
    // ViewOK: true when the kept picture still serves. Otherwise RecalculateScaling, and draw everything
    // anew.
    void EstablishViewTransform();
    void setPerspective(bool isOn); // about the same part of the drawing stays in view
    int RecalculateScaling(int flags = ScalingFlag::Sheet); // -1: the view was too small and was enlarged
    bool hasLinesIn(const DisplayRect& area) const;         // of all that the drawing covers there
    bool ViewOK() const;
    void RecomputeVP();                // the window moved on its sheet
    void InitializeScaling();          // shows the limits of the drawing
    bool SetupView(const pview& view); // all of this; the answer of ViewOK
    pview to_pview() const;
    void SaveView(ViewState& state) const; // with its sheet, to be put back exactly
    void RestoreView(const ViewState& state);
    const ViewProjection& projection() const;

    // The views before, for ZOOM Previous: the last twenty.
    bool pushView(const pview& view, bool recordUndo);
    bool popView();
    ViewThumbnail* thumbnail(int place); // of a view in the history; null: there is no such place

    // World, display, local.
    ZrGePoint3d cvwtd(const ZrGePoint3d& world, bool perspective = true) const;
    ZrGePoint3d cvdtw(const ZrGePoint3d& display) const;
    ZrGeVector3d cvwtdv(const ZrGeVector3d& world) const;
    ZrGeVector3d cvdtwv(const ZrGeVector3d& display) const;
    ZrGePoint3d cvltd(const ZrGePoint3d& local) const;
    ZrGePoint3d cvuvtl(const ZrGePoint2d& display) const; // under a place of the picture, in the user's plane
    ZrGePoint3d cvuvtl(const ZrGePoint2d& display, double elevation) const;

    // Display, logical, pixel.
    ZrPoint<int> cvdtsc(const ZrGePoint2d& display) const; // beyond the sheet: its border
    ZrGePoint2d cvsctd(const ZrPoint<int>& logical) const; // the middle of the unit
    ZrGePoint2d pixelToDisplay(const ZrPoint<int>& pixel) const;
    ZrPoint<int> displayToPixel(const ZrGePoint2d& display) const;
    PixelRect logicalView() const;  // what the window shows of the sheet
    const ViewScale& scale() const; // for whoever draws: where to cut, how fine curves are
    RegenMarks& regenMarks();
    const RegenMarks& regenMarks() const;
    ZrViewportContextColors& contextColors() const; // of its aids

    // Layers that are frozen here alone, by index in the layer table.
    bool areLayersFrozen() const;
    bool isLayerFrozen(int layer) const;
    void AddFrozenLayertoBitmap(int layer);
    void FreeFrozenLayerBitmap();

    bool isVPClipped() const; // by an object of the sheet
    bool isVportLayerOffOrFrozen() const;
    double owdsar() const; // width over height, on the sheet where it lies on one

    bool isOnScreen() const;
    void Hide();
    void Show();
    void SetOffScreen(); // hidden, and under no pixel

    ZrDbObjectId vpRecId() const; // record of a tiled viewport
    ZrDbObjectId setVpRecId(ZrDbObjectId id);
    ZrDbObjectId vportEntityId() const; // entity of a viewport in a layout
    void setVportEntityId(ZrDbObjectId id);
    ZrDbObjectId recordId() const;                            // of the two the one that counts
    void scatterVpRec(const ZrDbViewportTableRecord& record); // takes its settings
    void gatherVpRec(ZrDbViewportTableRecord& record) const;  // gives them back
    void scatterVport(const ZrDbViewport& entity);            // the same in a layout
    void gatherVport(ZrDbViewport& entity) const;
    bool isKept() const; // its entity has all of them
    // What has changed in its entity since it was read or written. True: the viewport looks different.
    bool followEntity(const ZrDbViewport& entity);
    bool followFrozenLayers(const ZrDbViewport* entity); // that alone; null: all layers are seen
    const ZrDbUcsPlane* ucs() const;                     // of its own, as it was left; null: it never had one
    void setUcs(const ZrDbUcsPlane& plane);

    ZrViewport* next() const; // of the drawing's viewports; the first is the current one
    void setNext(ZrViewport* next);
    ZrViewport* nextVis() const; // the next one on the screen

private:
    static constexpr int firstIndexWithStyle = 2; // sheets are always flat

    ZrDbObjectId plottedStyle() const;
    void fillWindow();
    void showInSpace();
    void noteKept(const ZrDbViewport& entity) const;
    void followStyle();
    void syncGsView();

    struct State;
    std::unique_ptr<State> m;
};

// Called with each viewport that goes, for those who keep something for it. There is one; null: none.
void zrediRegVpCb(void (*callback)(ZrViewport* viewport));

// Also for null.
namespace VsUtil
{
bool is3DViewport(const ZrViewport* viewport, bool checkStyle = false);
bool is2DViewport(const ZrViewport* viewport, bool checkStyle = false);
bool showsBodies(const ZrViewport* viewport); // in any style but that of flat drawings
bool haveSameVisualStyles(const pview& view, const ZrViewport& viewport);
} // namespace VsUtil
