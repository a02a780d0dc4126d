/*
 * Tells pictures that are drawn on from mere wipeouts, and lays the corners of what a picture
 * shows into a plane as one ring of points.
 */
#include "boundaries/private/scans_below.h"
#include "boundaries/patch_below.h"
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
    return picture ? frameOfPicture(*picture, ZrGeMatrix3d::worldToPlane(planeNormal()))
                   : std::vector<ZrGePoint2d>();
}

// With ways there and back between its outlines.
std::vector<ZrGePoint2d> frameOfPicture(const ZrDbImage& picture, const ZrGeMatrix3d& toPlane)
{
    std::vector<ZrGePoint2d> frame;
    const auto add = [&](const ZrGePoint3d& corner) {
        const ZrGePoint3d flat = toPlane * corner;
        frame.emplace_back(flat.x, flat.y);
    };
    for (const std::vector<ZrGePoint3d>& outline : zr::outlinesOf(picture)) {
        const bool isFirst = frame.empty();
        // The way back to the first corner keeps several outlines in one ring. From A B C D and P
        // Q R comes A B C D A P Q R P: closing it runs from P to A, back over the way from A to P,
        // so the two ways enclose nothing.
        if (!isFirst)
            frame.push_back(frame.front());
        std::ranges::for_each(outline, add);
        if (!isFirst)
            add(outline.front());
    }
    return frame;
}
