// Sheets that are folded and rolled along straight lines: flashings, gutters and pipes. The kernel loses them
// where such pieces meet in mitres.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Moved towards their normals, and the solid between both places, whose free borders are cut square. They
// throw where the sheet is another one, or bends too sharply.
TopoDS_Shape moveStraightSides(const TopoDS_Shape& sheet, double distance);
TopoDS_Shape thickenStraightSides(const TopoDS_Shape& sheet, double thickness);
// Only of that part, up to the mitres with the rest of the sheet.
TopoDS_Shape thickenStraightPart(const TopoDS_Shape& part, const TopoDS_Shape& sheet, double thickness);
} // namespace zr::kernel
