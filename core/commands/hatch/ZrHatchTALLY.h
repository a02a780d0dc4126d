// How hatches are made and what goes wrong with them, for a host that counts such things. Without one nothing
// is recorded.
#pragma once

namespace ZrHatchTALLY
{
enum class ErrorType {
    CannotHatch,
    CannotFill,
    TooDense,
    OpenBoundary, // ends were joined
    NotClosed,
    NoBoundary,
    PointBeside,
    PointOnObject,
    Known // the area is hatched already
};
enum class BoundaryPickMode {
    PicksPoints,
    SelectsObjects,
    RemovesBoundaries,
    DrawsArea,
    DrawsCircle,
    DrawsRectangle,
    DrawsPath,
    DrawsCirclePath,
    DrawsRectanglePath
};

void logHatchCommandMode(BoundaryPickMode mode);
void logHatchCommandError(ErrorType error);
void logHatchCommandCancelled();
void logHatchDialogModifyBoundary(BoundaryPickMode mode);
void logHatchDialogBoundarySettings(bool hasSet, bool keeps, bool asRegions);
void logSubsequentCommands(); // the next three that the user starts: what does he do about an open boundary?
} // namespace ZrHatchTALLY
