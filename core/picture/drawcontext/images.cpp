// Pictures, and rows of dots.
#include <algorithm>
#include <array>

#include "drawcontext/private/Primitive.h"
#include "drawcontext/private/sent_picture.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/face_picture.h"
#include "regeneration/Output.h"
#include "regeneration/polygon_output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "spaceviews/ShownFaces.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
bool takesPictures(ZrViewport& viewport)
{
    // The comparison relies on the order of the RegenMarks types: those after Vectors take no
    // pictures.
    return outputState().isSeenIn(viewport) && viewport.regenMarks().type <= RegenMarks::Vectors;
}

using Outlines = std::vector<std::vector<ZrGePoint3d>>;

// Appends one outline: its number of corners to `counts`, its whole-number coordinates in pairs to
// `xy`. A rectangle adds one 4 and eight numbers. The depth is dropped.
void add(ImageContours& contours, const std::vector<ZrGePoint3d>& seen, const ViewScale& scale)
{
    contours.counts.push_back(static_cast<int>(seen.size()));
    for (const ZrGePoint3d& corner : seen) {
        const ZrPoint<int> place = scale.logical(corner.x, corner.y);
        contours.xy.insert(contours.xy.end(), {place.x, place.y});
    }
}

// Boundaries leave it in parts that lie beside each other: a picture that is cut along a curve has hundreds,
// and is still one, which `loops` go round without a seam where there are any. What faces leave of each part
// may overlap a little, and stays apart. None: nothing is left.
std::vector<ImageContours> contoursIn(const ZrViewport& viewport, const Outlines& parts,
                                      const Outlines& loops = {})
{
    // Takes a copy, since the parts stay in world coordinates for the next viewport.
    const auto inView = [&](std::vector<ZrGePoint3d> outline) {
        for (ZrGePoint3d& corner : outline)
            corner = viewport.cvwtd(corner);
        return outline;
    };
    const ShownFaces* const faces = viewport.regenMarks().faces.get();
    ImageContours whole;
    std::vector<ImageContours> contours;
    for (const std::vector<ZrGePoint3d>& part : parts) {
        const std::vector<ZrGePoint3d> outline = inView(part);
        // A part the faces do not touch comes back equal to its outline and joins the others in
        // `whole`; a piece that was cut gets contours of its own. Without faces each part is
        // untouched.
        for (const auto& seen : faces ? faces->visibleParts(outline) : Outlines{outline})
            add(seen == outline ? whole : contours.emplace_back(), seen, viewport.scale());
    }
    // The counts agree when no part was cut, and then the loops can stand in for the parts. If one
    // of three parts is cut in two, `whole` holds two outlines, the loops are passed over as they
    // would show what faces hide, and three contours come back. `parts` must not be empty here, or
    // the loops would be taken although nothing is left.
    if (whole.counts.size() == parts.size() && !loops.empty()) {
        whole = {};
        for (const std::vector<ZrGePoint3d>& loop : loops)
            add(whole, inView(loop), viewport.scale());
    }
    if (!whole.counts.empty())
        contours.push_back(std::move(whole));
    return contours;
}

using SeenFrame = std::array<ZrGeVector2d, 4>; // in logical units, as the frame goes

// Measured from the corner of the sheet and left unrounded, unlike the contours. With xMin 10 and
// 2 units per display unit, a corner seen at x = 15 lands at 10.
SeenFrame seenFrame(const ZrViewport& viewport, const PictureFrame& frame)
{
    const ViewScale& scale = viewport.scale();
    SeenFrame corners;
    for (std::size_t i = 0; i < frame.size(); ++i) {
        const ZrGePoint3d seen = viewport.cvwtd(frame[i]);
        corners[i] =
            ZrGeVector2d(seen.x - scale.sheet.xMin, seen.y - scale.sheet.yMin) * scale.unitsPerDisplay;
    }
    return corners;
}

// What stays the same for each viewport. The image is held by reference and has to outlive this.
struct SentPicture {
    const ZrGiImageBGRA32& image;
    int transparencyMode;
    bool isSmooth;

    void to(ZrViewport& viewport, const SeenFrame& place, const ImageContours& contours) const
    {
        std::array<double, 8> corners;
        for (std::size_t i = 0; i < place.size(); ++i) {
            corners[2 * i] = place[i].x;
            corners[2 * i + 1] = place[i].y;
        }
        rfvtakeTransparentImage(image, corners, transparencyMode, isSmooth, contours, viewport);
    }
};

// What of an outline lies in that patch of its plane.
std::vector<ZrGePoint3d> within(const PictureFrame& patch, std::vector<ZrGePoint3d> outline)
{
    // Cuts the outline along one edge of the patch after the other, each pass working on the
    // result of the last (Sutherland-Hodgman). This needs a convex patch. An outline that has
    // become empty passes through, as the inner loop then does not run and nothing is taken modulo
    // zero.
    for (std::size_t i = 0; i < patch.size(); ++i) {
        const ZrGePoint3d& start = patch[i];
        // `inwards` is the part of the diagonal at right angles to the edge, so it points into the
        // patch whichever way its corners go round. For (0,0), (2,0), (2,1), (0,1) the first edge
        // gives along (1,0), over (2,1) and inwards (0,1).
        const ZrGeVector3d along = (patch[(i + 1) % 4] - start).normal(), over = patch[(i + 2) % 4] - start,
                           inwards = over - along * over.dotProduct(along);
        std::vector<ZrGePoint3d> inside;
        for (std::size_t k = 0; k < outline.size(); ++k) {
            const ZrGePoint3d &from = outline[k], &to = outline[(k + 1) % outline.size()];
            // Distances from the edge, scaled by the length of `inwards`. Just their signs and
            // their ratio are used, so the scale does not matter.
            const double a = (from - start).dotProduct(inwards), b = (to - start).dotProduct(inwards);
            if (a >= 0)
                inside.push_back(from);
            // One end lies inside and one outside, so a - b cannot be zero. With a = 1 and b = -3
            // the crossing is a quarter of the way along. A corner on the edge itself counts as
            // inside.
            if ((a < 0) != (b < 0))
                inside.push_back(from + (to - from) * (a / (a - b)));
        }
        outline = std::move(inside);
    }
    return outline;
}

// Patches so small that each lies in perspective as it would without. What the view cuts off is left out.
void sendInPatches(const SentPicture& picture, const PictureFrame& frame,
                   const std::vector<ZrGePoint3d>& outline, ZrViewport& viewport)
{
    constexpr int across = 24;
    const ZrGeVector3d right = (frame[1] - frame[0]) / across, down = (frame[3] - frame[0]) / across;
    const ViewProjection& projection = viewport.projection();
    // Depth grows towards the viewer. One corner beyond either limit is enough to leave out the
    // whole patch.
    const auto isCutOff = [&](const ZrGePoint3d& corner) {
        const double depth = projection.toDisplay(corner, false).z;
        return depth > projection.nearest() || depth < projection.farthest();
    };
    for (int row = 0; row < across; ++row)
        for (int column = 0; column < across; ++column) {
            const ZrGePoint3d start = frame[0] + right * column + down * row;
            const PictureFrame patch{start, start + right, start + right + down, start + down};
            std::vector<ZrGePoint3d> seenPart = within(patch, outline);
            const auto parts = seenPart.empty() ? Outlines() : clippedPolygon(std::move(seenPart));
            if (parts.empty() || std::ranges::any_of(patch, isCutOff))
                continue;
            const SeenFrame seen = seenFrame(viewport, patch); // the whole picture, as this patch has it
            // Stretches the patch to the size of the whole picture, so that the whole image can be
            // sent and the contours cut out this patch. Opposite edges are averaged, as
            // perspective may make them differ: 10 and 12 wide give u = 11 * 24 = 264. The corner
            // then goes back by the columns and rows before this patch, for column 3 by 33.
            const ZrGeVector2d u = (seen[1] - seen[0] + seen[2] - seen[3]) / 2 * across,
                               v = (seen[3] - seen[0] + seen[2] - seen[1]) / 2 * across,
                               corner = seen[0] - u * column / across - v * row / across;
            for (const ImageContours& each : contoursIn(viewport, parts))
                picture.to(viewport, {corner, corner + u, corner + u + v, corner + v}, each);
        }
}

// Faces are filled there already, and it is among them: it only hides lines that were drawn before it.
void coverLines(const FacePicture& picture, const Outlines& parts, const ShownFaces& faces,
                ZrViewport& viewport)
{
    // Parts with no outline in this viewport are passed over, and so are those for which the faces
    // have no filling.
    if (coversLines(faces))
        for (const std::vector<ZrGePoint3d>& part : parts)
            if (const auto seen = seenOutline(part, viewport); !seen.empty())
                if (const auto filled = faces.filledBy(picture, seen))
                    takeShown(*filled, seen, viewport);
}
} // namespace

void sendPicture(const ZrGiImageBGRA32& image, const PictureFrame& frame,
                 const std::vector<ZrGePoint3d>& outline, int transparencyMode, bool isSmooth)
{
    // An output that is set takes the place of the viewports: it gets the outline before any
    // clipping, and no extents grow.
    if (Output* const output = outputState().output)
        return output->picture(image.shared(), frame, outline);
    // The corners must agree in order as well. The same rectangle begun at another corner counts
    // as cut and is sent with contours, which gives the same picture with more work.
    const bool isWhole = regenBoundaryList().empty() && std::ranges::equal(outline, frame);
    const auto parts = isWhole ? Outlines{outline} : clippedPolygon(outline);
    if (parts.empty())
        return;
    // Done once something is known to be left after clipping, but with the whole outline and not
    // the remaining parts.
    for (const ZrGePoint3d& corner : outline)
        growObjectExtents(corner, corner);
    const Outlines loops = std::ranges::equal(outline, frame) ? clippedFrame(outline) : Outlines();
    const SentPicture picture{image, transparencyMode, isSmooth};
    for (ZrViewport* const each : generationList()) {
        if (!takesPictures(*each))
            continue;
        const ShownFaces* const faces = each->regenMarks().faces.get();
        // The order of the cases matters. Faces that keep colours come first, even in a view that
        // clips depth. sendInPatches() gets the outline and not `parts`, because it clips each
        // patch itself. Empty contours send the picture uncut, which is right when neither
        // boundaries nor faces take anything away.
        if (faces && faces->keepsColours())
            coverLines({image.shared(), frame[0], frame[1] - frame[0], frame[3] - frame[0]}, parts, *faces,
                       *each);
        else if (each->projection().clipsDepth())
            sendInPatches(picture, frame, outline, *each);
        else if (isWhole && !faces)
            picture.to(*each, seenFrame(*each, frame), {});
        else
            for (const ImageContours& contour : contoursIn(*each, parts, loops))
                picture.to(*each, seenFrame(*each, frame), contour);
    }
}

bool ZrGiContextImp::image(const ZrGiImageBGRA32& image, const ZrGePoint3d& position, const ZrGeVector3d& u,
                           const ZrGeVector3d& v, int transparencyMode, bool isSmooth)
{
    if (regenAbort())
        return true;
    const Primitive primitive(*this);
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    // Begins at the top left and goes along the top, while `position` is the bottom left. With
    // position (0,0), u (4,0) and v (0,3) the frame is (0,3), (4,3), (4,0), (0,0), so frame[3] -
    // frame[0] leads down the rows, as sendPicture() and sendInPatches() expect.
    const PictureFrame frame{toWorld * (position + v), toWorld * (position + u + v), toWorld * (position + u),
                             toWorld * position};
    if (isTakenWhole() || (image.shared() && arePicturesFaces())) {
        sendPicture(image, frame, {frame.begin(), frame.end()}, transparencyMode, isSmooth);
        return regenAbort();
    }
    // Without a picture to send, its border is drawn. These corners are left in model coordinates,
    // unlike `frame`.
    const ZrGePoint3d outline[] = {position, position + u, position + u + v, position + v};
    return polyline(4, outline, nullptr, true, -1);
}

bool ZrGiContextImp::rowOfDots(int count, const ZrGePoint3d& first, const ZrGeVector3d& step)
{
    for (int i = 0; i < count && !regenAbort(); ++i) {
        // Multiplied out for each dot, so that rounding errors do not add up along the row. A
        // count of zero or less draws nothing.
        const ZrGePoint3d dot = first + step * i;
        polyline(1, &dot, nullptr, false, m->traits.values().marker);
    }
    return regenAbort();
}
