// Pictures, and rows of dots.
#include <array>

#include "drawcontext/private/Primitive.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/Output.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
bool isSeen(ZrViewport& viewport, const PictureFrame& frame)
{
    const ViewProjection& projection = viewport.projection();
    return !viewport.regenMarks().isSuppressed && viewport.regenMarks().type <= RegenMarks::Vectors &&
           std::none_of(frame.begin(), frame.end(),
                        [&](const ZrGePoint3d& corner) { return projection.isBehindEye(corner); });
}

// Boundaries leave it in one part or several.
ImageContours contoursIn(const ZrViewport& viewport, const std::vector<std::vector<ZrGePoint3d>>& parts)
{
    ImageContours contours;
    for (const std::vector<ZrGePoint3d>& part : parts) {
        contours.counts.push_back(static_cast<int>(part.size()));
        for (const ZrGePoint3d& corner : part) {
            const ZrGePoint3d seen = viewport.cvwtd(corner);
            const ZrPoint<int> place = viewport.scale().logical(seen.x, seen.y);
            contours.xy.insert(contours.xy.end(), {place.x, place.y});
        }
    }
    return contours;
}

void send(const ZrGiImageBGRA32& image, const PictureFrame& frame, int transparencyMode, bool isSmooth)
{
    std::vector<std::vector<ZrGePoint3d>> parts;
    if (!regenBoundaryList().empty()) {
        parts = clippedPolygon({frame.begin(), frame.end()});
        if (parts.empty())
            return;
    }
    updextents(frame[0], frame[1]);
    updextents(frame[2], frame[3]);
    for (ZrViewport* each = genlist; each; each = each->nextgen()) {
        if (!isSeen(*each, frame))
            continue;
        const ViewScale& scale = each->scale();
        std::array<double, 8> corners;
        for (std::size_t i = 0; i < frame.size(); ++i) {
            const ZrGePoint3d seen = each->cvwtd(frame[i]);
            corners[2 * i] = (seen.x - scale.sheet.xMin) * scale.unitsPerDisplay;
            corners[2 * i + 1] = (seen.y - scale.sheet.yMin) * scale.unitsPerDisplay;
        }
        rfvtakeTransparentImage(image, corners, transparencyMode, isSmooth, contoursIn(*each, parts), *each);
    }
}
} // namespace

bool ZrGiContextImp::image(const ZrGiImageBGRA32& image, const ZrGePoint3d& position, const ZrGeVector3d& u,
                           const ZrGeVector3d& v, int transparencyMode, bool isSmooth)
{
    if (regenAbort())
        return true;
    const Primitive primitive(*this);
    const ZrGeMatrix3d toWorld = toMatrix(mp);
    const PictureFrame frame{toWorld * (position + v), toWorld * (position + u + v), toWorld * (position + u),
                             toWorld * position};
    if (isTakenWhole()) {
        send(image, frame, transparencyMode, isSmooth);
        return regenAbort();
    }
    if (image.shared() && arePicturesFaces()) {
        takeAsFace(image.shared(), frame);
        return regenAbort();
    }
    const ZrGePoint3d outline[] = {position, position + u, position + u + v, position + v};
    return polyline(4, outline, nullptr, true, -1);
}

bool ZrGiContextImp::rowOfDots(int count, const ZrGePoint3d& first, const ZrGeVector3d& step)
{
    for (int i = 0; i < count && !regenAbort(); ++i) {
        const ZrGePoint3d dot = first + step * i;
        polyline(1, &dot, nullptr, false, m->traits.values().marker);
    }
    return regenAbort();
}
