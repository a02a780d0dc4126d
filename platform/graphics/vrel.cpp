/*
 * Takes drawing calls, keeps them as segments in a scene and brings the display up to date on
 * demand. The scene reports changes to State::damage(), which notes them for one of three
 * pictures: the drawing, the drawing with highlights, or the screen. UpdateDisplay() takes them in
 * that order and passes the areas of each on to the next, so a change needs noting only at the
 * lowest picture it touches. Strokes that erase by repetition are kept outside the scene, so their
 * damage is noted here.
 */
#include "graphics/vrel.h"

#include "graphics/vector_room.h"
#include "graphics/vrel_state.h"
#include "imaging/colour_words.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <utility>

namespace
{

// Modes without segments in which an equal second stroke takes the first one away.
bool erasesByDrawing(DrawingMode mode)
{
    return mode == kImageMode || mode == kRenderMode || mode == kHighlightStrokeMode ||
           mode == kFirstContrastMode || mode == kStrokeMode;
}

// xy holds x and y in turn; count is the number of points, not of numbers.
zr::LogicalBox boxOf(int count, const int* xy)
{
    zr::LogicalBox box;
    for (int i = 0; i < count; ++i)
        box.add(xy[2 * i], xy[2 * i + 1]);
    return box;
}

} // namespace

// State

Vrel::State::State()
    : scene(
          [this](int viewport, DrawingMode mode, const zr::LogicalBox& box) { damage(viewport, mode, box); })
{
    // White to begin with; placePage() makes this entry black to go with its white background.
    settings.palette[7] = 0xFFFFFF;
    constexpr double faded = 0.4;
    settings.look[kFaded] = settings.look[kToBeDeleted] = {{}, faded};
    // Viewport 0 stands for the whole display, and resize() and placePage() give it its extent.
    viewports.open(0).hasBackground = true;
}

// Which boxes are covered is remembered by viewport and logical coordinates. Once a view or an
// extent changes, the same box can lie on other pixels, and relying on the old answer would leave
// them unpainted.
void Vrel::State::forgetCovered()
{
    for (zr::Damage* const each : {&mainDamage, &litDamage, &screenDamage})
        each->forgetCovered();
}

// Picks the lowest picture that shows the mode. While paintsAlone is set, damage to the main
// drawing is dropped, so whoever sets it must put the segment into fresh instead. A viewport that
// isn't found causes no damage.
void Vrel::State::damage(int index, DrawingMode mode, const zr::LogicalBox& box)
{
    if (mode == kMainMode && paintsAlone)
        return;
    zr::Damage& damaged = mode == kMainMode                                                    ? mainDamage
                          : zr::Painter::partOf(mode) == zr::Painter::Overlays::UpToHighlights ? litDamage
                                                                                               : screenDamage;
    if (damaged.covers(index, box))
        return;
    if (const auto* const viewport = viewports.find(index))
        damaged.add(index, *viewport, box);
}

void Vrel::State::damageViewport(int index)
{
    forgetCovered();
    // Noting it for the main picture is enough, as UpdateDisplay() hands the areas on to the other
    // two.
    if (const auto* viewport = viewports.find(index))
        mainDamage.add(viewport->bounds.intersected(main.bounds()));
}

void Vrel::State::damageAll()
{
    forgetCovered();
    mainDamage.add(main.bounds());
}

// Pale ones aren't painted over the drawing, but with it.
void Vrel::State::damageHighlights()
{
    scene.hasPaleHighlights() ? damageAll() : litDamage.add(main.bounds());
}

void Vrel::State::add(int viewport, DrawingMode mode, const zr::Pen& pen, zr::Entry kind,
                      const std::uint32_t* words, std::size_t count, const zr::LogicalBox& box)
{
    // Without an open segment the primitive gets one of its own, with key 0, which is closed again
    // right after it.
    const bool isLoose = !scene.isOpen(mode);
    if (isLoose)
        scene.open(0, mode, 0, true, SegmentHints::Entity);
    // The caller's pen is const, so the mark against merging goes onto a copy.
    zr::Pen own = pen;
    if (!unmerged.empty() && unmerged.contains({viewport, mode}))
        own.attributes.word |= VrelLineAttributes::neverMerges;
    scene.add(viewport, mode, own, kind, words, count, box);
    if (isLoose)
        scene.close(mode);
}

// count must not be negative; the callers check it. Negative coordinates keep their bits as
// unsigned words, so that -1 is stored as 4294967295 and can be turned back.
void Vrel::State::addPoints(int viewport, int count, const int* xy, zr::Entry kind, const zr::Pen& pen,
                            DrawingMode mode)
{
    std::vector<std::uint32_t> words(xy, xy + 2 * static_cast<std::size_t>(count));
    add(viewport, mode, pen, kind, words.data(), words.size(), boxOf(count, xy));
}

// A stroke from 0,0 to 5,5 followed by one from 5,5 to 0,0 in the same viewport and colour leaves
// nothing, as direction doesn't count. With prunesStrokes set the first one stays and the second
// is dropped. Other properties of the pen aren't compared.
void Vrel::State::addStroke(const zr::InvertedStroke& stroke, DrawingMode mode)
{
    const auto isSame = [&](const zr::InvertedStroke& old) {
        const bool forth =
            old.x1 == stroke.x1 && old.y1 == stroke.y1 && old.x2 == stroke.x2 && old.y2 == stroke.y2;
        const bool back =
            old.x1 == stroke.x2 && old.y1 == stroke.y2 && old.x2 == stroke.x1 && old.y2 == stroke.y1;
        return old.viewport == stroke.viewport && old.pen.colour == stroke.pen.colour && (forth || back);
    };
    auto& layer = strokes[mode];
    // Searched from the end, so the latest of several equal strokes is the one that goes. Its
    // reverse iterator has to be moved on by one before base() points at the same element.
    const auto found = std::find_if(layer.rbegin(), layer.rend(), isSame);
    if (found == layer.rend())
        layer.push_back(stroke);
    else if (!prunesStrokes)
        layer.erase(std::next(found).base());
    const int ends[4] = {stroke.x1, stroke.y1, stroke.x2, stroke.y2};
    damage(stroke.viewport, mode, boxOf(2, ends));
}

void Vrel::State::resize(int width, int height)
{
    if (main.width() != width || main.height() != height) { // else it is painted over
        main.resize(width, height);
        screen.resize(width, height);
        // The picture with highlights still has the old size; this makes paintLit() set it up
        // anew.
        keepsLit = false;
    }
    auto& whole = viewports.open(0);
    whole.bounds = main.bounds();
    // The view is inclusive as well: a width of 800 gives 0 to 799.
    whole.view = {0, 0, main.width() - 1, main.height() - 1};
    damageAll();
}

// Sets up viewport 0 as a white page with black as colour 7. It neither resizes the pictures nor
// notes any damage.
void Vrel::State::placePage(int width, int height)
{
    forgetCovered();
    auto& whole = viewports.open(0);
    whole.bounds = {0, 0, width - 1, height - 1};
    whole.view = {0, 0, width - 1, height - 1};
    whole.background = 0xFFFFFF;
    settings.palette[7] = 0;
}

void Vrel::State::readPalette(const ZrGfxWin& from)
{
    // The window keeps red and blue the other way round than the pictures do.
    for (int i = 0; i < 256; ++i)
        settings.palette[i] = zr::swapRedAndBlue(from.m_palette[i]);
    viewports.open(0).background = zr::swapRedAndBlue(from.m_background);
    // Pixels painted so far were made with the old colours.
    damageAll();
}

Vrel::Vrel() : m_state(std::make_unique<State>()) {}
Vrel::~Vrel() = default;

// The caller owns the device and gives it back through DeleteVrelClass(). The argument has no
// effect.
Vrel* CreateVrelClass(bool)
{
    return new Vrel;
}
void DeleteVrelClass(Vrel* device)
{
    delete device;
}

// Window

int Vrel::InitializeGraphics(ZrGfxWin* window, DisplayInfo& info)
{
    if (!window)
        return 0;
    // The colours are taken over even if the window has no size yet and the next call therefore
    // returns 0.
    m_state->readPalette(*window);
    return NotifyScreenResize(window, info);
}

// Without a window or a positive size it returns 0 and leaves the former window, the pictures and
// info alone.
int Vrel::NotifyScreenResize(ZrGfxWin* window, DisplayInfo& info)
{
    if (!window || window->m_width <= 0 || window->m_height <= 0)
        return 0;
    m_state->window = window;
    m_state->resize(window->m_width, window->m_height);
    // These are the greatest coordinates, not the size: 799 for a width of 800.
    info = {window->m_width - 1, window->m_height - 1, 1, {0, 0}};
    return 1;
}

void Vrel::Terminate()
{
    // Only the connection to the window ends. UpdateDisplay() can still paint, and pixels() still
    // gives the result, but nothing is presented.
    m_state->window = nullptr;
}

// Segments

void Vrel::OpenSegment(std::int64_t key, DrawingMode mode, int layer, int visibility, SegmentHint hint)
{
    m_state->scene.open(key, mode, layer, visibility != 0, hint);
}

void Vrel::InsertSegmentAfter(Segment after, std::int64_t key, DrawingMode mode, int layer, int visibility,
                              SegmentHint hint)
{
    m_state->scene.insertAfter(after, key, mode, layer, visibility != 0, hint);
}

void Vrel::ReopenSegment(Segment segment, DrawingMode mode, int)
{
    m_state->scene.reopen(segment, mode);
}

// A new last segment of the main drawing skips the usual damage and goes into fresh, so that
// UpdateDisplay() can paint it over what is there without repainting its surroundings. In other
// cases the scene reports the damage as usual.
Vrel::Segment Vrel::CloseSegment(DrawingMode mode)
{
    auto& state = *m_state;
    if (mode != kMainMode || !state.scene.closesNewLast(mode))
        return state.scene.close(mode);
    // On top of all others: painting it alone is enough.
    state.paintsAlone = true;
    const auto segment = state.scene.close(mode);
    state.paintsAlone = false;
    // A close that yields no segment leaves nothing to paint.
    if (segment)
        state.fresh.push_back(segment);
    return segment;
}

Vrel::Segment Vrel::CopyVector(Segment after, Segment from, std::int64_t key, const int (&ends)[4])
{
    auto& state = *m_state;
    // If after is given but isn't in the scene, the copy is treated like a new last segment and
    // goes into fresh.
    state.paintsAlone = after && !state.scene.exists(after);
    const auto segment = state.scene.copyVector(after, from, key, ends);
    // The exchange stands first so that the flag is reset even when no segment came out; otherwise
    // later damage to the main drawing would be lost.
    if (std::exchange(state.paintsAlone, false) && segment)
        state.fresh.push_back(segment);
    return segment;
}

bool Vrel::RedrawVector(Segment segment, Segment like, const int (&ends)[4])
{
    return m_state->scene.redrawVector(segment, like, ends);
}

std::unique_ptr<const zr::VectorRoom> Vrel::RoomForVectors(Segment like, std::size_t count)
{
    return m_state->scene.roomForVectors(like, count);
}

bool Vrel::IsSegmentOpen(DrawingMode mode) const
{
    return m_state->scene.isOpen(mode);
}
void Vrel::ReinsertEntity(DrawingMode mode)
{
    m_state->scene.reinsertEntity(mode);
}
void Vrel::CancelEntityHierarchy(DrawingMode mode)
{
    m_state->scene.cancel(mode);
}
void Vrel::AddSubentityMarker(DrawingMode mode, std::int64_t marker)
{
    m_state->scene.setMarker(mode, marker);
}

void Vrel::AddLayerChange(DrawingMode mode, int layer, int visibility)
{
    m_state->scene.setLayer(mode, layer, visibility != 0);
}

bool Vrel::SegmentHasGraphics(Segment segment) const
{
    return m_state->scene.exists(segment);
}
Vrel::Segment Vrel::SegmentPrior(Segment segment) const
{
    return m_state->scene.prior(segment);
}
Vrel::Segment Vrel::SegmentNext(Segment segment) const
{
    return m_state->scene.next(segment);
}

// The segment alone says what to remove; mode and flags are ignored.
Vrel::Segment Vrel::RemoveSegment(Segment segment, DrawingMode, eRemoveFlags)
{
    return m_state->scene.remove(segment);
}

Vrel::Segment Vrel::RemoveSegment(Segment segment, DrawingMode, int viewport, eRemoveFlags)
{
    return m_state->scene.remove(segment, viewport);
}

Vrel::Segment Vrel::RemoveViewportFromSegment(Segment segment, int viewport)
{
    return m_state->scene.remove(segment, viewport);
}

void Vrel::RemoveGraphics(DrawingMode mode)
{
    m_state->scene.removeMode(mode);
    // The scene knows nothing of these strokes, so the places they leave are noted here. The list
    // is emptied first.
    for (const auto& stroke : std::exchange(m_state->strokes[mode], {})) {
        const int ends[4] = {stroke.x1, stroke.y1, stroke.x2, stroke.y2};
        m_state->damage(stroke.viewport, mode, boxOf(2, ends));
    }
}

void Vrel::RemoveGraphics(int viewport, DrawingMode mode)
{
    m_state->scene.removeMode(mode, viewport);
    // Here the whole picture is noted once instead of the box of each stroke. paintLit() passes
    // this on to the screen, so it also reaches modes above the highlights.
    if (std::erase_if(m_state->strokes[mode],
                      [&](const zr::InvertedStroke& stroke) { return stroke.viewport == viewport; }))
        m_state->litDamage.add(m_state->main.bounds());
}

void Vrel::SetDrawingAside()
{
    m_state->scene.setMainAside();
}

void Vrel::BringDrawingBack()
{
    m_state->scene.bringMainBack();
    // The whole drawing is painted again, so nothing needs painting by itself any more.
    m_state->fresh.clear();
    m_state->damageAll();
}

void Vrel::HideSegment(Segment segment, int viewport)
{
    m_state->scene.setHidden(segment, viewport, true);
}
void Vrel::ShowSegment(Segment segment, int viewport)
{
    m_state->scene.setHidden(segment, viewport, false);
}

// Fewer damage only where they lie.
static constexpr std::size_t manySegments = 1000;

// From 1000 segments on, the scene handles them in one go and the whole display is painted again.
// Up to 999 are hidden one by one, which limits the damage to their own areas, and lose their
// highlights and changed looks as well.
void Vrel::PutSegmentsAway(std::span<const Segment> segments)
{
    if (segments.size() >= manySegments) {
        m_state->scene.putAway(segments);
        return m_state->damageAll();
    }
    for (const Segment each : segments) {
        HideSegment(each);
        // One call may leave further highlights on the segment, hence the loop; it ends only if
        // every call takes one away.
        while (SegmentIsHighlighted(each))
            DehighlightSegment(each, kDropHighlight);
        SegmentAttributeOverride(each, -1, kOwnLook);
    }
}

void Vrel::ShowSegments(std::span<const Segment> segments)
{
    if (segments.size() >= manySegments) {
        m_state->scene.bringBack(segments);
        return m_state->damageAll();
    }
    // This brings back visibility alone, not the highlights and looks that PutSegmentsAway() took
    // off.
    for (const Segment each : segments)
        ShowSegment(each);
}

bool Vrel::SegmentIsHidden(Segment segment, int viewport) const
{
    return m_state->scene.isHidden(segment, viewport);
}
void Vrel::SegmentHideLayer(Segment segment, int layer)
{
    m_state->scene.setLayerHidden(segment, layer, true);
}
void Vrel::SegmentShowLayer(Segment segment, int layer)
{
    m_state->scene.setLayerHidden(segment, layer, false);
}

Vrel::Segment Vrel::SegmentRemoveLayer(Segment segment, int layer, DrawingMode, int viewport)
{
    return m_state->scene.removeLayer(segment, layer, viewport);
}

Vrel::Segment Vrel::SegmentChangeLayers(Segment segment, const LayerChanges& changes, DrawingMode)
{
    m_state->scene.changeLayers(segment, changes);
    // If the changes leave the segment without graphics the result is 0, and the caller should no
    // longer use it.
    return m_state->scene.exists(segment) ? segment : 0;
}

// Widens the caller's box and doesn't shrink it: an x1 of 10 becomes 5 for a segment starting at
// 5, while a 3 stays. The four values must be set beforehand. An empty segment leaves them
// unchanged.
void Vrel::AccumulateSegmentBounds(Segment segment, int viewport, int& x1, int& y1, int& x2, int& y2) const
{
    const auto box = m_state->scene.bounds(segment, viewport);
    if (box.isEmpty())
        return;
    x1 = std::min(x1, box.x1);
    y1 = std::min(y1, box.y1);
    x2 = std::max(x2, box.x2);
    y2 = std::max(y2, box.y2);
}

// Highlights

void Vrel::HighlightSegment(Segment segment, eHighlightMode)
{
    HighlightSegment(segment, -1, kUsual, false);
}

// The mode is ignored; kUsual leaves the choice to what SetUsualHighlight() has set.
void Vrel::HighlightSegment(Segment segment, int viewport, eHighlightMode)
{
    HighlightSegment(segment, viewport, kUsual, false);
}

void Vrel::HighlightSegment(Segment segment, eHighlightType type, bool keep)
{
    HighlightSegment(segment, -1, type, keep);
}

void Vrel::HighlightSegment(Segment segment, int viewport, eHighlightType type, bool keep)
{
    // An empty part means the segment as a whole.
    m_state->scene.highlight(segment, {}, viewport, type, keep);
}

// path must hold length keys, from the outermost call's point of view a plain range; a length of 0
// gives an empty path.
void Vrel::HighlightSubsegment(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                               int viewport, eHighlightType type, bool keep)
{
    m_state->scene.highlight(segment, {{path, path + length}, marker}, viewport, type, keep);
}

void Vrel::HighlightSegments(std::span<const Segment> segments, eHighlightType type)
{
    if (segments.size() >= manySegments) {
        m_state->scene.highlightAll(segments, type);
        // Comes after highlighting, because damageHighlights() has to see whether pale ones are
        // now among them.
        return m_state->damageHighlights();
    }
    for (const Segment each : segments)
        HighlightSegment(each, type, false);
}

void Vrel::DehighlightSegments(std::span<const Segment> segments)
{
    if (!IsAnythingHighlighted())
        return;
    if (segments.size() >= manySegments) {
        // Comes before the highlights go, the other way round than in HighlightSegments():
        // afterwards the scene could no longer tell that pale ones were painted into the drawing.
        m_state->damageHighlights();
        return m_state->scene.dehighlightAll(segments);
    }
    for (const Segment each : segments)
        DehighlightSegment(each, kDropHighlight);
}

bool Vrel::IsAnythingHighlighted() const
{
    return m_state->scene.hasHighlights();
}

void Vrel::DehighlightSegment(Segment segment, eRemoveFlags)
{
    // An empty path, marker 0 and viewport -1 are passed where the caller names no part and no
    // viewport.
    m_state->scene.dehighlight(segment, {}, 0, -1);
}

void Vrel::DehighlightSegment(Segment segment, int viewport, eRemoveFlags)
{
    m_state->scene.dehighlight(segment, {}, 0, viewport);
}

void Vrel::DehighlightSubsegment(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                                 int viewport)
{
    m_state->scene.dehighlight(segment, {path, path + length}, marker, viewport);
}

bool Vrel::SegmentIsHighlighted(Segment segment) const
{
    return m_state->scene.isHighlighted(segment);
}

bool Vrel::SubSegmentExists(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                            int viewport) const
{
    return m_state->scene.hasPart(segment, {path, path + length}, marker, viewport);
}

bool Vrel::SubSegmentIsHighlighted(Segment segment, int length, const std::int64_t* path, std::int64_t marker,
                                   int viewport) const
{
    return m_state->scene.isPartHighlighted(segment, {path, path + length}, marker, viewport);
}

// Calls back once for every highlight that still has a segment. The record lives for one call
// only, so the callback has to copy what it needs later.
void Vrel::RetrieveHighlights(void (*callback)(void*, HighlightRecord&), void* context) const
{
    for (const zr::Highlight& highlight : m_state->scene.highlights()) {
        if (!highlight.segment)
            continue;
        HighlightRecord record;
        record.entity = m_state->scene.keyOf(highlight.segment);
        record.hasPath = !highlight.part().path.empty();
        record.pathLength = static_cast<int>(highlight.part().path.size());
        record.path = highlight.part().path.data();
        record.marker = highlight.part().marker;
        record.viewport = highlight.viewport;
        callback(context, record);
    }
}

void Vrel::SetHighlightColor(ComplexColor colour)
{
    m_state->settings.highlightColour = colour;
    m_state->litDamage.add(m_state->main.bounds());
    // None is stored as the highlight colour, but the look keeps the colour it had before.
    if (colour.method() != ComplexColor::None)
        m_state->settings.look[kInHighlightColour].colour = colour;
}

void Vrel::SetUsualHighlight(eHighlightType type)
{
    // kUsual can't refer to itself, so it falls back to kDashed.
    m_state->settings.usualHighlight = type == kUsual ? kDashed : type;
    m_state->litDamage.add(m_state->main.bounds());
}

ComplexColor Vrel::GetHighlightColor() const
{
    return m_state->settings.highlightColour;
}
int Vrel::GetHighlightLinePattern() const
{
    return m_state->settings.highlightPattern;
}
int Vrel::GetHighlightLineWeight() const
{
    return m_state->settings.highlightWidth;
}

void Vrel::HighlightImageFrameOnly(bool frameOnly)
{
    m_state->settings.highlightsImageFrames = frameOnly;
    m_state->litDamage.add(m_state->main.bounds());
}

void Vrel::setImageDragPreview(bool showsWhole)
{
    // Notes no damage, so what is already on the screen stays until something else has it painted.
    m_state->settings.dragsWholeImages = showsWhole;
}

void Vrel::SetHighlightLinePattern(int pattern)
{
    // Numbers outside 0 to 16 move to the nearer end.
    m_state->settings.highlightPattern = std::clamp(pattern, 0, 16);
    m_state->litDamage.add(m_state->main.bounds());
}

void Vrel::SetHighlightLineWeight(int pixels)
{
    // 0 or less restores the default width, and 300 becomes 255.
    m_state->settings.highlightWidth =
        pixels > 0 ? std::min(pixels, 255) : zr::PaintSettings().highlightWidth;
    m_state->litDamage.add(m_state->main.bounds());
}

// Primitives

void Vrel::AddVector(int viewport, int x1, int y1, int x2, int y2, ComplexColor colour, DrawingMode mode,
                     VrelLineAttributes attributes, const VrelLineType& type, VrelTransparency transparency)
{
    auto& state = *m_state;
    const zr::Pen pen{colour, attributes, transparency, state.scene.lineTypeIndex(type)};
    // Outside a segment such a stroke goes to addStroke(), where a second one takes it away.
    // Inside an open segment it is an ordinary entry, and repeating it erases nothing.
    if (erasesByDrawing(mode) && !state.scene.isOpen(mode)) {
        state.addStroke({viewport, x1, y1, x2, y2, pen}, mode);
        return;
    }
    const int ends[4] = {x1, y1, x2, y2};
    const std::uint32_t words[4] = {static_cast<std::uint32_t>(x1), static_cast<std::uint32_t>(y1),
                                    static_cast<std::uint32_t>(x2), static_cast<std::uint32_t>(y2)};
    state.add(viewport, mode, pen, zr::Entry::Vector, words, 4, boxOf(2, ends));
}

void Vrel::AddPolyline(int viewport, int count, const int* xy, ComplexColor colour, DrawingMode mode,
                       VrelLineAttributes attributes, VrelTransparency transparency)
{
    // A single point makes no line and is left out without notice.
    if (count >= 2)
        m_state->addPoints(viewport, count, xy, zr::Entry::Polyline, {colour, attributes, transparency, 0},
                           mode);
}

void Vrel::AddFillRegion(int viewport, int count, const int* xy, ComplexColor colour, DrawingMode mode,
                         VrelLineAttributes attributes, VrelTransparency transparency)
{
    if (count >= 3)
        m_state->addPoints(viewport, count, xy, zr::Entry::Fill, {colour, attributes, transparency, 0}, mode);
}

void Vrel::AddPolytriangle(int viewport, int count, const int* xy, ComplexColor colour, DrawingMode mode,
                           VrelLineAttributes attributes, VrelTransparency transparency)
{
    // Points that don't complete a triangle are dropped: 8 points give two triangles from the
    // first 6.
    if (count >= 3)
        m_state->addPoints(viewport, count - count % 3, xy, zr::Entry::Triangles,
                           {colour, attributes, transparency, 0}, mode);
}

void Vrel::AddEllipse(int viewport, int cx, int cy, int rx, int ry, double start, double end, double rotation,
                      bool filled, ComplexColor colour, DrawingMode mode, VrelLineAttributes attributes,
                      VrelTransparency transparency, const VrelLineType& type)
{
    // Angles that are infinite or not numbers are refused before anything is stored.
    if (!std::isfinite(start) || !std::isfinite(end) || !std::isfinite(rotation))
        return;
    std::uint32_t words[11] = {static_cast<std::uint32_t>(cx), static_cast<std::uint32_t>(cy),
                               static_cast<std::uint32_t>(std::abs(rx)),
                               static_cast<std::uint32_t>(std::abs(ry))};
    int place = 4;
    // Each number takes two words, the lower half first, filling places 4 to 9. A reader has to
    // join them in the same order.
    for (const double value : {start, end, rotation}) {
        const auto bits = std::bit_cast<std::uint64_t>(value);
        words[place++] = static_cast<std::uint32_t>(bits);
        words[place++] = static_cast<std::uint32_t>(bits >> 32);
    }
    words[10] = filled;
    // The larger radius is used both ways, so the box holds at any rotation and for any arc. A
    // centre of 100 with radii 30 and 10 gives 70 to 130. The sums are made in 64 bits and then
    // limited, as they can exceed an int.
    const auto reach = std::max<std::int64_t>(std::abs(rx), std::abs(ry));
    const auto within = [](std::int64_t value) {
        return static_cast<int>(std::clamp<std::int64_t>(value, INT_MIN + 1, INT_MAX));
    };
    const int corners[4] = {within(cx - reach), within(cy - reach), within(cx + reach), within(cy + reach)};
    m_state->add(viewport, mode, {colour, attributes, transparency, m_state->scene.lineTypeIndex(type)},
                 zr::Entry::Ellipse, words, 11, boxOf(2, corners));
}

void Vrel::AddRowOfDots(int viewport, int x, int y, int count, int dx, int dy, ComplexColor colour,
                        DrawingMode mode, VrelTransparency transparency)
{
    // A dot is a vector whose ends coincide. In a mode that erases by drawing, each dot therefore
    // toggles by itself. A count of 0 or less draws nothing.
    for (int i = 0; i < count; ++i, x += dx, y += dy)
        AddVector(viewport, x, y, x, y, colour, mode, {}, {}, transparency);
}

void Vrel::setPruneXORDuplicateSegments(bool on)
{
    m_state->prunesStrokes = on;
}

// Painting

// What is highlighted goes into a picture of its own as soon as there is something.
void Vrel::State::paintLit(zr::Painter& painter)
{
    // The screen is composed from this picture, so its damage has to reach the screen even when no
    // highlights are left.
    std::vector<PixelRect> damaged = litDamage.take(main.bounds());
    for (const PixelRect& area : damaged)
        screenDamage.add(area);
    if (scene.highlights().empty()) {
        // From here on the screen is copied straight from the main picture.
        keepsLit = false;
        return;
    }
    // A picture that wasn't kept up to date has no usable content, so the first time it is copied
    // and painted as a whole, whatever the damage was.
    if (!std::exchange(keepsLit, true)) {
        lit.resize(main.width(), main.height());
        damaged = {main.bounds()};
    }
    for (const PixelRect& area : damaged)
        lit.copy(main, area);
    painter.paintOverlays(lit, damaged, zr::Painter::Overlays::UpToHighlights, strokes, dragged);
}

// Paints from the bottom up: the main drawing, the highlights, the overlays above them and last
// the spyglass. The damage of one stage is taken before the next begins and is added to it, so the
// order of the steps can't be changed. Then the changed areas go to the window.
void Vrel::UpdateDisplay(bool present)
{
    auto& state = *m_state;
    if (state.updatesDisabled || state.main.width() <= 0)
        return;
    if (state.goesOn && !state.goesOn(state.goesOnData))
        return; // everything stays noted as damaged

    const bool isSmooth = zr::smoothsLines(state.settings, state.scene);
    // Smooth and plain lines must not stand side by side, so a switch repaints everything.
    if (std::exchange(state.wasSmooth, isSmooth) != isSmooth)
        state.damageAll(); // one picture, one look
    zr::Painter painter(state.scene, state.viewports, state.settings);
    auto fresh = std::exchange(state.fresh, {});
    // Most of the drawing is new: bands side by side are painted sooner than one object after the other.
    constexpr std::size_t many = 1000, share = 8;
    // With 40000 entries in the list the limit is 5000 new segments, and with 4000 it is 1000.
    // Above it they are given up as single ones and the whole picture is damaged instead.
    if (fresh.size() > std::max(many, state.scene.listCount() / share)) {
        fresh.clear();
        state.mainDamage.add(state.main.bounds());
    }
    // New segments are painted directly only if nothing else in the drawing is damaged and at most
    // two viewports are in use. Otherwise their areas count as main damage and paintMain() covers
    // them.
    const bool paintsFresh = state.mainDamage.isEmpty() && state.viewports.order().size() <= 2;
    for (const auto segment : fresh)
        for (const int index : state.viewports.order()) {
            // The margin adds room for the width of strokes, which the logical bounds leave out.
            // Segments painted directly need their area noted for the later pictures alone.
            const auto area =
                state.viewports.find(index)->pixels(state.scene.bounds(segment, index), zr::strokeMargin);
            (paintsFresh ? state.litDamage : state.mainDamage).add(area);
        }
    if (paintsFresh)
        for (const auto segment : fresh)
            painter.paintSegment(state.main, segment);

    const std::vector<PixelRect> mainDamage = state.mainDamage.take(state.main.bounds());
    painter.paintMain(state.main, mainDamage);
    // Wherever the drawing changed, the copy with highlights is out of date too.
    for (const PixelRect& area : mainDamage)
        state.litDamage.add(area);
    state.paintLit(painter);

    // The glass has to change when the pixels it looks at do, even if they lie elsewhere. Its own
    // place is composed afresh, so that it isn't painted over its earlier image.
    if (state.spyglass.isOn)
        for (const auto& area : {state.spyglass.place(state.main), state.spyglass.seen(state.main)})
            state.screenDamage.add(area);
    const std::vector<PixelRect> changed = state.screenDamage.take(state.main.bounds());
    for (const PixelRect& area : changed)
        state.screen.copy(state.keepsLit ? state.lit : state.main, area);
    // If a picture with highlights is kept, they came with the copy; painting them again would put
    // them on twice.
    if (!state.keepsLit)
        painter.paintOverlays(state.screen, changed, zr::Painter::Overlays::UpToHighlights, state.strokes,
                              state.dragged);
    painter.paintOverlays(state.screen, changed, zr::Painter::Overlays::AboveHighlights, state.strokes,
                          state.dragged);
    // Painted into the screen alone and after everything else, so it magnifies overlays and
    // highlights as well.
    if (state.spyglass.isOn)
        state.spyglass.paint(state.screen, state.settings);

    auto* sink = present && state.window ? vrelFrameSink(state.window->m_nativeWindow) : nullptr;
    // The second width is the length of a row in memory, as rows follow each other without gaps.
    // Without a sink the finished picture remains available through pixels().
    if (sink && !changed.empty())
        sink->present(state.screen.pixels(), state.screen.width(), state.screen.height(),
                      state.screen.width(), changed.data(), static_cast<int>(changed.size()));
}

bool Vrel::isSeen() const
{
    const VrelFrameSink* const sink =
        m_state->window ? vrelFrameSink(m_state->window->m_nativeWindow) : nullptr;
    // Without a window or sink nobody can tell, so the answer is yes.
    return !sink || sink->isSeen();
}

void Vrel::RedrawScreenBounded(int x1, int y1, int x2, int y2, bool)
{
    // Merely notes the area, cut to the picture; painting waits for UpdateDisplay().
    m_state->mainDamage.add(PixelRect{x1, y1, x2, y2}.intersected(m_state->main.bounds()));
}

// Returns the former setting, so that nested callers can put it back. Damage keeps gathering
// meanwhile, and switching updates on again doesn't paint by itself.
bool Vrel::DisableScreenUpdate(bool on)
{
    return std::exchange(m_state->updatesDisabled, on);
}

// UpdateDisplay() asks this before it paints, and false puts the whole update off. Null removes
// the question. data must stay valid as long as the function is set.
void Vrel::SetDLInterruptMethod(bool (*goesOn)(void*), void* data)
{
    m_state->goesOn = goesOn;
    m_state->goesOnData = data;
}

// True while UpdateDisplay() has something left to do, including new segments that were noted
// without damage.
bool Vrel::IdleProcessing() const
{
    return !m_state->mainDamage.isEmpty() || !m_state->litDamage.isEmpty() ||
           !m_state->screenDamage.isEmpty() || !m_state->fresh.empty();
}

// Gives the screen as the last UpdateDisplay() left it. The device keeps the memory, and a resize
// may replace it.
const std::uint32_t* Vrel::pixels(int& width, int& height) const
{
    width = m_state->screen.width();
    height = m_state->screen.height();
    return m_state->screen.pixels();
}

std::size_t Vrel::bytesUsed() const
{
    // Counts the scene alone, without the pictures.
    return m_state->scene.bytes();
}
