// What the user sees while working on objects: dragged copies, grips, selection areas, other looks.
#include "geometry/matrices.h"
#include "graphics/records.h"
#include "graphics/vrel.h"
#include "graphics/vrel_state.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

// Looks

void Vrel::SegmentAttributeOverride(Segment segment, int viewport, eAttributeOverride look)
{
    // A segment's own look is kept in the scene as 0.
    m_state->scene.setLook(segment, viewport, look == kOwnLook ? 0 : look);
}

void Vrel::SetAttributeOverride(ComplexColor colour, VrelTransparency, float strength,
                                eAttributeOverride look)
{
    // A look outside the table is ignored. The repaint below covers everything, since the scene
    // isn't searched for segments with this look.
    if (look >= 0 && static_cast<std::size_t>(look) < zr::PaintSettings::looks)
        m_state->settings.look[look] = {colour, std::clamp<double>(strength, 0, 1)};
    m_state->damageAll();
}

// Shapes

void Vrel::AddGouraudPolytriangle(int viewport, int count, const int* xy, const ComplexColor* colours,
                                  DrawingMode mode, VrelTransparency transparency)
{
    const zr::Pen pen{ComplexColor(ComplexColor::Foreground << 24), {}, transparency, 0};
    // Takes three points at a time without sharing; leftovers are dropped, so 7 points give 2
    // triangles.
    for (int i = 0; i + 2 < count; i += 3) {
        std::uint32_t words[9];
        zr::LogicalBox box;
        for (int corner = 0; corner < 3; ++corner) {
            const int* const point = xy + 2 * (i + corner);
            // Words 0 to 5 hold the corners as x, y pairs and words 6 to 8 their colours. The cast
            // keeps the bits of negative coordinates.
            words[2 * corner] = static_cast<std::uint32_t>(point[0]);
            words[2 * corner + 1] = static_cast<std::uint32_t>(point[1]);
            words[6 + corner] = colours[i + corner].word;
            box.add(point[0], point[1]);
        }
        m_state->add(viewport, mode, pen, zr::Entry::Shaded, words, std::size(words), box);
    }
}

// All triangles of the polygon begin at its first corner.
void Vrel::AddGradient(int viewport, int count, const int* xy, const ComplexColor* colours, DrawingMode mode,
                       VrelTransparency transparency)
{
    // Five corners give the triangles 0 1 2, 0 2 3 and 0 3 4. Fewer than three give none.
    for (int i = 1; i + 1 < count; ++i) {
        const int corners[6] = {xy[0], xy[1], xy[2 * i], xy[2 * i + 1], xy[2 * i + 2], xy[2 * i + 3]};
        const ComplexColor ends[3] = {colours[0], colours[i], colours[i + 1]};
        AddGouraudPolytriangle(viewport, 3, corners, ends, mode, transparency);
    }
}

void Vrel::AddGrip(int viewport, int grips, int pointsEach, const int* xy, ComplexColor outline,
                   ComplexColor fill, DrawingMode mode, VrelTransparency transparency)
{
    for (int i = 0; i < grips; ++i, xy += 2 * pointsEach) {
        // The fill goes first so that the outline lies over it.
        AddFillRegion(viewport, pointsEach, xy, fill, mode, {}, transparency);
        std::vector<int> closed(xy, xy + 2 * static_cast<std::ptrdiff_t>(pointsEach));
        // The polyline gets its first point again to close it, hence pointsEach + 1 points. Each
        // grip therefore needs at least one point.
        closed.insert(closed.end(), {xy[0], xy[1]});
        AddPolyline(viewport, pointsEach + 1, closed.data(), outline, mode, {}, transparency);
    }
}

void Vrel::AddSelectionArea(int viewport, int count, const int* xy, int outlineKind, int percent,
                            ComplexColor fill, ComplexColor outline, bool isFilled, DrawingMode mode,
                            VrelTransparency transparency)
{
    constexpr int dashed = 2;
    constexpr std::uint32_t byAlpha = 2u << 24, dashesForContrast = 32u << 10;
    if (count < 2)
        return;
    // The percentage becomes an alpha in the low byte: 40 gives 40 * 255 / 100 = 102. The
    // transparency of the call goes to the outline only.
    if (isFilled)
        AddFillRegion(viewport, count, xy, fill, mode, {},
                      byAlpha | static_cast<std::uint32_t>(std::clamp(percent, 0, 100) * 255 / 100));
    std::vector<int> closed(xy, xy + 2 * static_cast<std::ptrdiff_t>(count));
    closed.insert(closed.end(), {xy[0], xy[1]});
    AddPolyline(viewport, count + 1, closed.data(), outline, mode,
                outlineKind == dashed ? VrelLineAttributes(dashesForContrast) : VrelLineAttributes(),
                transparency);
}

int Vrel::AddImage(int viewport, int x, int topRow, int width, int rows, const void* pixels, DrawingMode mode,
                   VrelTransparency transparency)
{
    const auto* const shown = m_state->viewports.find(viewport);
    // The viewport must exist, because its view and scale turn pixels into logical units.
    if (!shown || width <= 0 || rows <= 0)
        return 0;
    // Pixel edges are measured from the viewport's left border. With view.x1 = 0, bounds.x1 = 100
    // and a scale of 0.5, pixel 110 gives 10 / 0.5 = 20.
    const auto logicalX = [&](int pixel) {
        return std::llround(static_cast<double>(shown->view.x1) +
                            (pixel - shown->bounds.x1) / shown->scaleX());
    };
    const auto logicalY = [&](int pixel) {
        return std::llround(static_cast<double>(shown->view.y1) +
                            (pixel - shown->bounds.y1) / shown->scaleY());
    };
    // topRow is the uppermost row and y runs upwards, so its upper edge is one more. With topRow
    // 99 and 10 rows the image reaches from 90 to 100.
    const std::int64_t left = logicalX(x), right = logicalX(x + width), top = logicalY(topRow + 1),
                       low = logicalY(topRow + 1 - rows);
    // Begins at the upper left, so the first row of pixels lies on top. AddSharedImage takes the
    // second corner as the end of a row and the fourth as the end of the columns.
    const std::int64_t corners[17] = {left, top, right, top, right, low, left, low};
    constexpr int byAlpha = 2, nearest = 0;
    return AddLgscImage(viewport, corners, 4, width, rows, pixels, mode, byAlpha, nearest, transparency);
}

void Vrel::AddOwnerDraw(int viewport, int left, int top, int right, int bottom, OwnerDraw* object,
                        DrawingMode mode, VrelTransparency transparency)
{
    // The object is deleted when the call ends; what goes into the drawing is a rectangle around
    // its place.
    const std::unique_ptr<OwnerDraw> owned(object);
    const int frame[] = {left, top, right, top, right, bottom, left, bottom, left, top};
    AddPolyline(viewport, 5, frame, ComplexColor(ComplexColor::Foreground << 24), mode, {}, transparency);
}

void Vrel::AddTracePaper(int viewport, ComplexColor colour, DrawingMode mode, VrelTransparency transparency)
{
    // One less than the largest int, so both far and -far fit and the area covers practically any
    // window.
    constexpr int far = 2147483646;
    const int all[] = {-far, -far, far, -far, far, far, -far, far};
    AddFillRegion(viewport, 4, all, colour, mode, {}, transparency);
}

// Only the exceptions are stored: a viewport and mode that aren't in the set merge. Repeated calls
// with the same value change nothing.
void Vrel::AddMergeControl(int viewport, DrawingMode mode, bool merges)
{
    if (merges)
        m_state->unmerged.erase({viewport, mode});
    else
        m_state->unmerged.insert({viewport, mode});
}

void Vrel::AddCustomCursor(int viewport, DrawingMode mode, int x, int topRow, int width, int rows,
                           const void* pixels)
{
    AddImage(viewport, x, topRow, width, rows, pixels, mode, {});
}

int Vrel::AddRaster(int viewport, const ZorvRaster& raster, ComplexColor colour, DrawingMode mode,
                    VrelTransparency transparency)
{
    constexpr int byAlpha = 2, smooth = 1, mostPixels = 400'000'000;
    // The sides are checked first, so rows can't be 0 in the division, and the product stays
    // within int.
    if (!raster.readRow || raster.width <= 0 || raster.rows <= 0 || raster.width > mostPixels / raster.rows)
        return 0;
    // Opaque, and black where the settings know no colour for the pen.
    const std::uint32_t ink = 0xFF000000 | m_state->settings.colourOf(colour).value_or(0);
    const auto width = static_cast<std::size_t>(raster.width);
    std::vector<std::uint32_t> pixels(width * static_cast<std::size_t>(raster.rows));
    for (int row = 0; row < raster.rows; ++row) {
        std::uint32_t* const begin = pixels.data() + width * static_cast<std::size_t>(row);
        // One row that can't be read gives up the whole raster; nothing has been added by then.
        if (!raster.readRow(row, begin))
            return 0;
        // A raster in the pen's colour is a mask: pixels other than 0 take the ink, and 0 stays
        // fully transparent.
        if (raster.hasColourOfPen)
            std::replace_if(
                begin, begin + width, [](std::uint32_t pixel) { return pixel != 0; }, ink);
    }
    const auto [left, low, right, top] = raster.box;
    const std::int64_t corners[17] = {left, top, right, top, right, low, left, low};
    // AddLgscImage copies the pixels, so the local buffer may go at the end of the call.
    return AddLgscImage(viewport, corners, 4, raster.width, raster.rows, pixels.data(), mode, byAlpha, smooth,
                        transparency);
}

// Dragged copies. The segments stay where they are; only their second picture moves.

void Vrel::State::damageDragged(int viewport)
{
    const auto found = dragged.find(viewport);
    const auto* const shown = viewports.find(viewport);
    if (found == dragged.end() || !shown || !found->second.isShown)
        return;
    const zr::DragList& drag = found->second;
    // Mapped pieces have a box of their own, which replaces that of the plain copies while there
    // are any.
    const PixelRect place =
        shown->pixels(drag.turned.pieces.empty() ? drag.box : drag.turned.box, zr::strokeMargin);
    // A copy may come in from beyond the border.
    const bool isWhole = place.isEmpty() || place.x1 == shown->bounds.x1 || place.y1 == shown->bounds.y1 ||
                         place.x2 == shown->bounds.x2 || place.y2 == shown->bounds.y2;
    const PixelRect moved{place.x1 + drag.dx, place.y1 + drag.dy, place.x2 + drag.dx, place.y2 + drag.dy};
    screenDamage.add(isWhole ? shown->bounds : moved);
}

void Vrel::CopyToDragList(int viewport, Segment segment)
{
    auto& drag = m_state->dragged[viewport];
    drag.segments.push_back(segment);
    // The box gathers the segments' bounds and never shrinks; RemoveDragGraphics starts it anew.
    // Nothing shows until the list is shown.
    drag.box.add(m_state->scene.bounds(segment, viewport));
}

void Vrel::SetDragListOffset(int viewport, int dx, int dy)
{
    m_state->damageDragged(viewport);
    auto& drag = m_state->dragged[viewport];
    drag.dx = dx;
    drag.dy = dy;
    // Without pieces the plain copies count again, so the second marking uses their box.
    drag.turned.pieces.clear();
    m_state->damageDragged(viewport);
}

bool Vrel::ShowDragListMapped(int viewport, const ZrGeMatrix2d& map)
{
    const auto& m = map.entry;
    const zr::Affine affine{m[0][0], m[0][1], m[0][2], m[1][0], m[1][1], m[1][2]};
    auto& drag = m_state->dragged[viewport];
    // Built in the spare list, so a segment that can't be mapped ends the call with the present
    // picture untouched. The swap below hands the old buffers back for the next move.
    auto& [pieces, words, box] = drag.next;
    pieces.clear();
    words.clear();
    box = {};
    for (const Segment segment : drag.segments) {
        // Segments without graphics in this viewport are passed over and aren't a failure.
        if (!m_state->scene.listOf(segment, viewport))
            continue;
        const std::size_t first = words.size();
        zr::LogicalBox own;
        if (!m_state->scene.appendMapped(segment, viewport, affine, words, own))
            return false;
        // A piece notes where its words begin, how many there are, and its own box, as all pieces
        // share one array.
        pieces.push_back({first, static_cast<std::uint32_t>(words.size() - first), own});
        box.add(own);
    }
    m_state->damageDragged(viewport);
    drag.isShown = true;
    // The map already holds the whole movement, so an offset left from before would be added to
    // it.
    drag.dx = drag.dy = 0;
    std::swap(drag.turned, drag.next);
    m_state->damageDragged(viewport);
    return true;
}

void Vrel::ShowDragList(int viewport, int dx, int dy)
{
    // Set before the offset, because damageDragged skips hidden lists.
    m_state->dragged[viewport].isShown = true;
    SetDragListOffset(viewport, dx, dy);
}

void Vrel::SetDragEffect(ComplexColor colour)
{
    auto& own = m_state->settings.look[kDragged].colour;
    // A colour of method None takes the override away, so the copies keep their own colours.
    own = colour.method() == ComplexColor::None ? std::nullopt : std::optional(colour);
    m_state->screenDamage.add(m_state->main.bounds());
}

void Vrel::HideDragList(int viewport)
{
    // Has to come before the flag is cleared, or the old place would not be repainted.
    m_state->damageDragged(viewport);
    m_state->dragged[viewport].isShown = false;
}

void Vrel::RemoveDragGraphics(int viewport)
{
    // Hiding comes first, since erasing the entry loses the box that tells what to repaint.
    HideDragList(viewport);
    m_state->dragged.erase(viewport);
    RemoveGraphics(viewport, kDragMode);
}
