#include "boundaries/private/scans_below.h"

#include "boundaries/private/traced_edges.h"
#include "database/images/image_data.h"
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
    std::vector<ZrGePoint2d> corners{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    if (clip.isOn && !clip.corners.empty()) {
        std::vector<ZrGePoint2d> outline = zr::allCorners(clip.corners);
        if (clip.isInverted) { // round the hole as well, with a way there and back
            corners.push_back(corners.front());
            outline.push_back(outline.front());
            corners.insert(corners.end(), outline.begin(), outline.end());
        } else {
            corners = std::move(outline);
        }
    }
    const auto& [origin, u, v] = picture.place();
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(planeNormal()) * toWorld;
    std::vector<ZrGePoint2d> frame;
    for (const ZrGePoint2d corner : corners) {
        const ZrGePoint3d flat = toPlane * (origin + u * corner.x + v * corner.y);
        frame.emplace_back(flat.x, flat.y);
    }
    return frame;
}
