// What a request for input accepts, how it behaves, and how it was answered.
#pragma once

// What a request for input accepts and how it behaves.
namespace InputControl
{
inline constexpr unsigned FromLastPoint = 0x1; // measured from it; of a point: the band is dashed
inline constexpr unsigned ApplyOrtho = 0x2;
inline constexpr unsigned KeepOrder = 0x2; // of a window's corners
inline constexpr unsigned AllowNull = 0x4;
inline constexpr unsigned MatchKeywords = 0x8;
inline constexpr unsigned MatchCommonKeywords = 0x10;
inline constexpr unsigned QuietCancel = 0x20;
inline constexpr unsigned RubberBand = 0x40; // from the last point; upacket::dragKind says which kind
inline constexpr unsigned CustomError = 0x80;
inline constexpr unsigned KeepLastPoint = 0x100; // the answer does not become the last point
inline constexpr unsigned NoLimitsCheck = 0x200;
inline constexpr unsigned ArbitraryText = 0x400;
inline constexpr unsigned NotZero = 0x800;
inline constexpr unsigned NotNegative = 0x1000;
inline constexpr unsigned TakeObjects = 0x2000;
inline constexpr unsigned ThreeDimensionalPoint = 0x4000;
inline constexpr unsigned NoFilters = 0x10000; // neither point filters nor tracking
inline constexpr unsigned NoObjectSnap = 0x20000;
inline constexpr unsigned AtUcsElevation = 0x40000;
inline constexpr unsigned KeepDragLine = 0x80000;
inline constexpr unsigned ShowError = 0x100000;
inline constexpr unsigned NoRunningSnap = 0x200000;
inline constexpr unsigned TwoDimensional = 0x400000;
inline constexpr unsigned AlreadyRead = 0x800000;    // of a keyword
inline constexpr unsigned NoDynamicInput = 0x800000; // of a point
inline constexpr unsigned TakesRelease = 0x1000000;  // the button's release is a pick too
inline constexpr unsigned Field = 0x2000000;
inline constexpr unsigned SpaceEndsEmptyLine = 0x4000000;
inline constexpr unsigned IgnoreCancelOnEmptyLine = 0x8000000;
inline constexpr unsigned PickIsInput = 0x10000000;
inline constexpr unsigned ReportPause = 0x40000000;
inline constexpr unsigned HasExtended = 0x80000000;
} // namespace InputControl

// Further wishes of a request, valid while it has InputControl::HasExtended.
namespace InputExtended
{
inline constexpr unsigned OfApplication = 0x1;  // where any text may be an answer, a bare number is one
inline constexpr unsigned NumberIsAnswer = 0x4; // a bare number isn't a distance from the last point
inline constexpr unsigned PointRequest = 0x10;
inline constexpr unsigned AngleIsAnswer = 0x80;     // "<30" doesn't hold the pointer to that angle
inline constexpr unsigned NumberIsDistance = 0x100; // nevertheless
inline constexpr unsigned IsSlope = 0x200;          // an angle out of a plane: AngleKind::Slope
inline constexpr unsigned DeviceEvent = 0x400;      // a modeless operation ended the read
inline constexpr unsigned NoZAngles = 0x800;
inline constexpr unsigned KeepSnapState = 0x1000;
inline constexpr unsigned ContextMenuEnds = 0x2000;
inline constexpr unsigned DynamicUcs = 0x8000;
inline constexpr unsigned RolloverPick = 0x20000;
inline constexpr unsigned KeepDynamicUcsOrigin = 0x40000;
inline constexpr unsigned SpaceIsText = 0x100000; // in a keyword request
inline constexpr unsigned SnapRecordPoint = 0x10000000;
inline constexpr unsigned LengthInPlane = 0x1000000; // of a length between two places
inline constexpr unsigned LengthAsSeen = 0x2000000;  // the same, where nobody sees their heights
inline constexpr unsigned IsIncluded = 0x8000000;    // an angle between two directions: 270 isn't -90
inline constexpr unsigned IsFactor = 0x20000000;     // a distance that is none: "1/25.4" counts in all units
} // namespace InputExtended

// How an answer was given.
namespace InputResult
{
inline constexpr unsigned HasZ = 0x1;
inline constexpr unsigned Relative = 0x2;
inline constexpr unsigned AtRelease = 0x4; // of the button
inline constexpr unsigned PauseUnanswered = 0x40;
inline constexpr unsigned MotionSample = 0x400;
inline constexpr unsigned Typed = 0x800; // running object snap does not apply; of an angle: no points gave it
inline constexpr unsigned ForceEcho = 0x1000;
inline constexpr unsigned MidPointPreview = 0x4000;
inline constexpr unsigned Touch = 0x20000;
inline constexpr unsigned Stylus = 0x200000;
} // namespace InputResult
