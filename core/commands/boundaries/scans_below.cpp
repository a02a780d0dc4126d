#include "boundaries/private/scans_below.h"

#include "boundaries/private/traced_edges.h"
#include "database/open_objects.h"
#include "database/ZrDbImage.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"

bool isScan(ZrDbObjectId object)
{
    return isOf(object, ZrDbImage::desc()) && !isOf(object, ZrDbWipeout::desc());
}

std::vector<ZrGePoint2d> frameOfScan(ZrDbObjectId scan)
{
    const ZrDbObjectPointer<ZrDbImage> picture(scan);
    return picture ? frameOfPicture(*picture) : std::vector<ZrGePoint2d>();
}

std::vector<ZrGePoint2d> frameOfPicture(const ZrDbImage& picture, const ZrGeMatrix3d& toWorld)
{
    const ZrDbImage::Clip& clip = picture.clip();
    std::vector<ZrGePoint2d> corners{{0, 0}, {1, 1}};
    if (clip.isOn && !clip.isInverted && !clip.corners.empty())
        corners = clip.corners;
    if (corners.size() == 2)
        corners = {corners[0], {corners[1].x, corners[0].y}, corners[1], {corners[0].x, corners[1].y}};
    const auto& [origin, u, v] = picture.place();
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(planeNormal()) * toWorld;
    std::vector<ZrGePoint2d> frame;
    for (const ZrGePoint2d corner : corners) {
        const ZrGePoint3d flat = toPlane * (origin + u * corner.x + v * corner.y);
        frame.emplace_back(flat.x, flat.y);
    }
    return frame;
}
