// Lets objects draw themselves, each with all that is inside it, and brings what they draw to its place: into
// the viewports as objects of the drawing, for which each document has a context, or elsewhere.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "base/old_globals.h"
#include "geometry/points.h"
#include "gi/codes.h"
#include "gi/ZrGiContext.h"
#include "runtime/ZrArray.h"

struct ConicArc;
struct DrawingPlace;
struct OutputLook;
struct WideSides;
struct ZrRfSubsData;
class WidePath;
class ClipBoundary;
class ZrDbEntity;
class ZrDbPolyline;
class ZrGeMatrix3d;
class ZrGeCurve2d;
class ZrGeCurve3d;
class ZrGiClipBoundary;
class ZrGiDrawable;
class ZrGiDrawableIterator;
class ZrGiEdgeData;
class ZrGiFaceData;
class ZrGiImageBGRA32;
class ZrGiPolyline;
class ZrGiStylizer;
class ZrGiVertexData;
class ZrLayerCache;

class ZrGiContextImp : public ZrGiContext
{
public:
    ZrGiContextImp();
    explicit ZrGiContextImp(const ZrDocGlobals& document);
    explicit ZrGiContextImp(const DrawingPlace& place);
    ~ZrGiContextImp() override;

    // Drawables. False: nothing of it is seen, or drawing is to stop.
    bool drawFull(ZrGiDrawable* drawable);
    bool draw(ZrGiDrawable* drawable); // what another one draws, or what belongs to no drawing
    void startAttributesSegment();     // of the block reference that is being drawn
    const std::vector<ZrGiDrawable*>& drawables() const; // the innermost last
    const ZrDbStub* innermost() const;                   // that lives in a drawing; null: none does
    bool isNesting() const;

    ZrGiSubEntityTraitsImp& traits() const;
    ZrGiWorldDrawImp& worldDraw() const;
    ZrGiViewportDrawImp& viewportDraw() const;
    ZrGiViewportDraw& looseDraw() const; // the same, for strokes of no drawable

    ZrRfSubsData& output() const;                  // how far what is drawn has come
    std::vector<ClipBoundary>& boundaries() const; // in force, the innermost last

    // A drawing in the middle of another one keeps its objects apart. One level; false: refused.
    bool pushStateMachine();
    bool popStateMachine();

    // Between them references are copied instead of drawn where that shows the same; see shared_blocks.h.
    void startSharing(bool alsoNested);
    void endSharing(bool reports);

    // Styles change the look of objects in single viewports. Null: none. False: an engine refuses, and
    // nothing changes.
    bool installStyleEngine(ZrGiStylizer* stylizer, ZrGiStylizer** previous = nullptr);
    bool useStyles() const;
    void updateViewportStyles();
    const OutputLook& activeAttributesFromStyleCache(const ZrViewport& viewport) const;

    // Applications hear of each object that is drawn for a plot, and may leave it out. Null: nobody does.
    void setPlotReactorInfo(ZrApPlotReactorInfoImp* info);

    // All that an iterator yields. `aborted`: drawing was stopped before its end.
    void regenerate(ZrGiDrawableIterator& drawables, bool* aborted = nullptr);

    // Stopping: drawables ask regenAbort now and then. Few blocks in blocks can hold more than anybody waits
    // for, so the user is heard inside of them too, if he may stop; the caller then closes off.
    void letUserStop(bool may);
    bool regenAbort() const;
    int purgeRegen();
    int purgeRegenEx();   // the same, inside a block that goes on being drawn
    void closeOffPurge(); // after drawing has stopped: what was begun is taken back

    // Strokes, in the coordinates of the model transform. They answer regenAbort().
    bool polyline(unsigned count, const ZrGePoint3d* points, const ZrGeVector3d* normal, bool closed,
                  long long marker);
    bool polyline(const ZrGiPolyline& polyline);
    bool polyPolyline(unsigned count, const ZrGiPolyline* polylines);
    bool circle(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal);
    bool arc(const ZrGePoint3d& centre, double radius, const ZrGeVector3d& normal, const ZrGeVector3d& start,
             double sweep, ZrGiArcType type);
    bool ellipticalArc(const ZrGePoint3d& centre, const ZrGeVector3d& normal, double majorRadius,
                       double minorRadius, double start, double end, double tilt, ZrGiArcType type);
    bool polygon(unsigned count, const ZrGePoint3d* points);
    bool mesh(unsigned rows, unsigned columns, const ZrGePoint3d* points, const ZrGiEdgeData* edges,
              const ZrGiFaceData* faces);
    bool shell(unsigned count, const ZrGePoint3d* points, unsigned listSize, const int* list,
               const ZrGiEdgeData* edges, const ZrGiFaceData* faces, const ZrGiVertexData* vertices);
    bool curve(const ZrGeCurve3d& curve);
    bool edge(const ZrArray<const ZrGeCurve2d*>& loop); // of the area that the fill of the traits is for
    bool pline(const ZrDbPolyline& polyline, unsigned from, unsigned count); // segments; 0: all from there
    bool xlineOrRay(const ZrGePoint3d& p1, const ZrGePoint3d& p2, bool bothWays);
    // Letters; a length of -1 means all of them. Raw: without codes.
    bool text(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
              const wchar_t* text, int length, bool raw, const ZrGiTextStyle& style);
    // Edges along the rows and up the columns of the picture.
    bool image(const ZrGiImageBGRA32& image, const ZrGePoint3d& position, const ZrGeVector3d& u,
               const ZrGeVector3d& v, int transparencyMode, bool isSmooth = true);
    bool rowOfDots(int count, const ZrGePoint3d& first, const ZrGeVector3d& step);

    // The model transform. Each push is taken back by one pop.
    void pushModelTransform(const ZrGeVector3d& normal);
    bool pushModelTransform(const ZrGeVector3d& normal, const ZrGeVector3d& offset); // false: none pushed
    void pushModelTransform(const ZrGeMatrix3d& matrix);
    void popModelTransform();
    ZrGeMatrix3d pushPositionTransform(ZrGiPositionTransformBehavior behavior, const ZrGePoint3d& position);
    ZrGeMatrix3d pushScaleTransform(ZrGiScaleTransformBehavior behavior, const ZrGePoint3d& factors);
    ZrGeMatrix3d pushOrientationTransform(ZrGiOrientationTransformBehavior behavior);

    // Limits what is drawn from now on. False: the boundary has no area, and nothing was pushed.
    bool pushClipBoundary(const ZrGiClipBoundary& boundary);
    bool popClipBoundary(); // true: others are still in force
    bool isBoundaryClipping() const;

    // Room for curves. Whoever draws in the middle of a stroke puts his own there until he is done.
    void swapPoints(std::vector<ZrGePoint3d>& points);

    // A curve may leave its chords by that much, in model units.
    double deviation(ZrGiDeviationType type, const ZrGePoint3d& at) const;

    ZrDbDatabase* database() const override;
    bool isPlotGeneration() const override;
    bool isCutInDepth() const override;
    bool supportsFillTrait() const override;
    bool showsPictures() const override;
    bool showsText(const ZrGePoint3d& place, const ZrGeVector3d& normal,
                   const ZrDbObjectId& object) const override; // in the first of the viewports
    std::shared_ptr<const ZrDbEntity> annotationSeen(const ZrDbObjectId& object) const override; // likewise
    void missesPicture(const ZrString& name) const override;
    void missesReference(const ZrString& name) const override;
    void missesShapes(const ZrString& file) const override;
    bool isSeenSomewhere() const; // what is drawn now, in a viewport that is drawn
    ZrCmEntityColor effectiveColor() const override;
    ZrDb::LineWeight byBlockLineWeight() const override;
    ZrDbObjectId byBlockPlotStyleNameId() const override;
    ZrDbObjectId byBlockMaterialId() const override;

    // To the display list.
    void sendHeaderMessage(ZrDbStub* entity, VHEADTAIL_VALUES code);
    void sendTailerMessage(VHEADTAIL_VALUES code);
    void announceTraits(); // what has changed of them

private:
    friend class Primitive; // see private/Primitive.h
    friend class ContextInUse;
    void followAround() const; // into the viewports of the context in use, unless it has its own
    struct State;
    class DrawableScope;

    bool canDraw(const ZrGiDrawable* drawable);
    void lookForStop();
    // Its answer; the traits have its look then.
    unsigned setAttributes(ZrGiDrawable& drawable, const ZrLayerCache& layers);
    bool drawNow(ZrGiDrawable& drawable);
    bool isWantedInPlot(const ZrGiDrawable& drawable, const ZrLayerCache& layers);
    bool drawShared(ZrGiDrawable& drawable, unsigned attributes, ZrDbStub* entity);
    bool drawEntity(ZrGiDrawable& drawable, unsigned attributes, ZrDbStub* entity);
    void drawWithContents(ZrGiDrawable& drawable, unsigned attributes);
    void drawGraphics(ZrGiDrawable& drawable, unsigned attributes);
    void drawAtScales(ZrDbEntity& entity, unsigned attributes); // in each viewport as large as it asks for
    bool leavesOtherRoom(const ZrGiDrawable& drawable) const;
    void drawStrokes(ZrGiDrawable& drawable, unsigned attributes);
    void drawForViewports(ZrGiDrawable& drawable, unsigned attributes);
    void noteSizeOfView(ZrViewport& viewport);
    bool drawWithPen(const ZrGePoint3d& position, const ZrGeVector3d& normal, const ZrGeVector3d& direction,
                     const wchar_t* text, int length, const ZrGiTextStyle& style);
    void flushFill(); // draws the area that waits for edges
    void drawEndless(const ZrGePoint3d& base, const ZrGeVector3d& way, bool bothWays); // world
    bool drawSegment(const std::vector<ZrGePoint2d>& path, double elevation, long long marker);
    bool drawBentSegment(const ZrGePoint2d& from, const ZrGePoint2d& to, double bulge, double elevation,
                         long long marker);
    bool drawWide(const WidePath& wide, std::size_t index, double elevation, long long marker);
    bool drawArea(const WideSides& sides, double elevation);
    void drawWalls(std::vector<ZrGePoint3d> floor);
    bool isFilling() const;          // faces are seen as such
    ZrDbStub* linetypeInUse() const; // in some viewport at least. Null: lines are continuous everywhere
    bool drawConic(const ConicArc& arc, const ZrGeVector3d& normal, ZrGiArcType type);
    bool drawConicIn(ZrViewport& viewport, const ConicArc& arc, const ZrGeVector3d& normal, ZrGiArcType type);
    bool drawNatively(ZrViewport& viewport, const ConicArc& arc, bool isFilled);
    bool fillConic(const ConicArc& arc, ZrGiArcType type);
    bool drawPieces(ZrViewport& viewport, const ConicArc& arc, const ZrGeVector3d& normal);

    std::unique_ptr<State> m;
};

ZrGiContextImp& regenContext(); // the one in use on this thread, else that of the current document

// While it lives, strokes come from this context. Contexts see to it themselves: it is for those who draw
// without them.
class ContextInUse
{
public:
    explicit ContextInUse(ZrGiContextImp& context);
    ~ContextInUse();
    ContextInUse(const ContextInUse&) = delete;
    ContextInUse& operator=(const ContextInUse&) = delete;

private:
    ZrGiContextImp* const m_before;
};

// Something is drawn that belongs to no object, as marks beside the pointer: objects have to wait until that
// ends.
bool isDrawingLoose();

ZrGiRegenType toZrGiRegenType(int regenerationType); // of a viewport

bool zrgiRegenerateEntity(ZrDbEntity* entity);
// Viewports come and go; drawables may remember something for each by its number.
void zrgiAddViewId(const ZrViewport* viewport);
void zrgiRemoveViewId(const ZrViewport* viewport);
