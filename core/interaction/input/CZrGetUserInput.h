// Asks the user for a point, distance, angle, number, window or keyword.
//
//     CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, L"Close Undo _ Close
//     Undo"); input.prompt(L"Next point: "); switch (input.GetPoint(point)) …        // UDStatus; 1 and up:
//     the keyword's number
//
// Points are local. The forms without a packet use the request's own.
#pragma once

#include <functional>
#include <limits>
#include <optional>
#include <vector>

#include "geometry/points.h"
#include "input/CZrCoreInput.h"

class ValueRequest;
class ZrCmColor;
class ZrFenceService;

// A length, and where it came from.
struct MeasuredDistance {
    enum Kind : short { Typed = 1, BetweenPoints = 2, Multiplier = 3, PaperMultiplier = 4 };

    Kind kind = Typed;
    double value = 0;
    ZrGeVector3d vector; // between the points, local
};

// "2x" multiplies, "2xp" does so on paper.
std::optional<MeasuredDistance> readMultiplier(const ZrString& text);

namespace ColourChoice
{
inline constexpr int ByBlock = 0x1;
inline constexpr int ByLayer = 0x2;
inline constexpr int Negative = 0x4; // -3, for layers that are to be off
inline constexpr int DotIsCurrent = 0x8;
} // namespace ColourChoice

struct PickedWindow {
    const wchar_t* firstPrompt = nullptr; // null: the usual words
    const wchar_t* secondPrompt = nullptr;
    const wchar_t* secondKeywords = nullptr;
    bool takesClick = false; // a click stands for one place
    bool takesLasso = false; // the pointer may draw a free outline while its button is down

    enum Shape { Box, Inside, Crossing, Fence };
    Shape shape = Box;
    // Hears, at each movement, of the shape that is shown; in display coordinates. Of a box: its corners in
    // turn.
    std::function<void(Shape shape, const std::vector<ZrGePoint2d>& corners)> whileDrawn;
    std::optional<Shape> meaning;     // of a box, whichever way it is drawn; none: to the left it crosses
    std::vector<ZrGePoint2d> outline; // of a lasso, or a rectangle that lies askew
    bool isClick = false;
    bool isTyped = false;             // both corners: they are meant, not half a pixel more
    ZrGePoint2d from, to;             // sorted, unless the packet has KeepOrder
    std::vector<ZrGePoint3d> corners; // the same two as they were given; local
    upacket first, second;            // how the corners were given
};

using WhileDrawn = decltype(PickedWindow::whileDrawn);

// Corner after corner.
struct PickedShape {
    PickedWindow::Shape shape = PickedWindow::Inside;
    const ZrGePoint3d* first = nullptr; // a corner that is there already
    int most = 0;                       // so many are enough; 0: until Enter
    bool mayChange = false;             // Enter changes the shape while a lasso is drawn
    bool stays = false;                 // in the drawing, such as the edge of a clipped block
    WhileDrawn whileDrawn;
    std::vector<ZrGePoint3d> corners; // local
};

// How far the user is with a fence or polygon of the current document.
enum class OutlineProgress { None, Wanted, Begun, Lasso };
OutlineProgress outlineProgress();

class CZrGetUserInput : public CZrCoreInput
{
public:
    CZrGetUserInput();
    CZrGetUserInput(int flags, const wchar_t* keywords);

    int GetKeyword(upacket* packet);
    int GetKeyword();

    int GetPoint(double* point);
    int GetPoint(double* x, double* y, double* z);
    int GetPoint(upacket* packet, double* point);
    int GetPoint(upacket* packet, double* x, double* y, double* z);
    // With a rubber band and ortho from the last point.
    int GetPointApplyOrtho(double* point);
    int GetPointApplyOrtho(double* x, double* y, double* z);
    int GetPointApplyOrtho(upacket* packet, double* point);
    int GetPointApplyOrtho(upacket* packet, double* x, double* y, double* z);

    // A length: typed, or between two points.
    int GetDistance(double* distance);
    int GetDistance(upacket* packet, double* distance);
    int GetDistanceAndInputType(double* distance, short* kind);
    int GetDistanceAndOrientation(upacket* packet, MeasuredDistance* measured);
    int GetDistanceOrTimesMultiplier(upacket* packet, MeasuredDistance* measured); // "2x", "2xp"
    int GetDisplacement(double* vector); // from the origin when Enter stands for the second point
    int GetDisplacement(upacket* packet, double* vector);
    int GetScaleFactor(double* x, double* y); // UDStatus::OneFactor: y is as it was
    int GetScaleFactor(upacket* packet, double* x, double* y);

    // Numbers. UDStatus::NoDocument when nobody can be asked.
    int GetReal(double* value);
    int GetReal(upacket* packet, double* value);
    int GetInt(int& value, int low = std::numeric_limits<int>::min(),
               int high = std::numeric_limits<int>::max());
    int GetInt(upacket* packet, int& value, int low, int high);
    int GetUnsignedLongInteger(unsigned* value);
    int GetUnsignedLongInteger(upacket* packet, unsigned* value);

    // As a number, by name, as red, green and blue. `accepted`: ColourChoice.
    int GetColor(int accepted, ZrCmColor& colour);
    // Its question: "Color" is shown as "Color [Truecolor/COlorbook] <1 (red)>: ".
    void GetColorPromptHelper(const ZrString& question, const ZrCmColor* current, bool varies = false);
    // A name that may hold blanks, or stand between quotes. Records of tables: input/symbol_request.h.
    int GetSymbolString(ZrString& name, bool allowSpaces);

    // Radians: typed, or the direction between two points.
    int GetAngle(double* angle); // from the drawing's base angle
    int GetAngle(upacket* packet, double* angle);
    int GetOrientationAngle(double* angle); // as entities in his plane count; typed from his X axis
    int GetOrientationAngle(upacket* packet, double* angle);
    int GetRawAngle(double* angle, double* raw);

    // Two corners, in display coordinates.
    int GetWindow(PickedWindow& window);
    int GetWindow(upacket* packet, PickedWindow& window);
    int GetWindowWithTransparency(upacket* packet, PickedWindow& window); // as selections show it
    // With the outside of window.from and window.to in shade. A window without area is refused.
    int GetWindowWithHighlight(upacket* packet, PickedWindow& window);
    // A polygon, whose edges may not cross, or a fence. UDStatus::Null: too few corners were given.
    int GetPolygonOrFence(PickedShape& wanted);
    // For programs: its corners in display coordinates, the first again at the end. False: there is no edge.
    bool GetPolygon(std::vector<ZrGePoint3d>& corners);
    int GetWindowInLCS(ZrGePoint3d (&corners)[2]); // local coordinates
    // With a box from the last point.
    int GetOppositeCorner(double* point);
    int GetOppositeCorner(upacket* packet, double* point);
    int GetRectangle(MeasuredDistance* size); // typed, or the way from corner to corner in the user's plane
    int GetRectangle(upacket* packet, MeasuredDistance* size);

    // Two points, the second with a rubber band from the first. How many were given: else a text stands in
    // tbfr.
    int Get2Points(upacket* packet, double* first, double* second);

    // What the user's words mean.
    int CheckInputAgainstKeywords(const wchar_t* list, int mode, bool global);
    int GetReturnStatus();
    int GetReturnStatus(const upacket* packet, const wchar_t* text);
    static bool AddNumberedMessageToString(ZrString& message, int number);

    void ud_xset(int bits);
    static void ud_xset(upacket* packet, int bits);
    int ud_xtest(int bits) const;

    // The user's system on the face under the pointer, for requests with InputExtended::DynamicUcs.
    bool GetDUCSMode(); // whether the user wants that
    // At a local point that snaps so. True: the system has turned, and with it all local points.
    bool SetTrackedUCS(const double* point, int snapModes);
    static bool hasPointerMoved();     // since the request began
    void UnsetTrackedUCS(bool notify); // the request has its answer; the system stays
    void restoreOrigUCS();

    // Bent faces have nothing to lie down on, and whoever draws thick flat objects goes on in his plan: there
    // the axes stay, and only their height changes. World.
    static std::optional<ZrGePoint3d> placeToLiftTo(const ZrGePoint3d& local); // seen there
    void liftPlaneTo(const ZrGePoint3d& place);                                // until the command ends

private:
    void beginPlaneAt(const double* point); // that has been given on such a face
    double m_lastRawAngle = 0;

    int getCorner(ZrFenceService& fence, bool mayChange, ZrGePoint3d& corner);
    int getSecondCorner(upacket& corner, const ZrGePoint3d& first, ZrGePoint3d& second, PickedWindow& window);

    friend class ValueRequest;
    int getAngle(upacket& packet, double* angle, bool isOrientation);
    bool isSlope() const;
    double angleBetween(const ZrGePoint3d& first, const ZrGePoint3d& second, bool isOrientation);
    bool readAngle(const wchar_t* text, double& angle, bool isOrientation);
    int matchedStatus(const upacket& packet);
    int refuse(const upacket& packet, const wchar_t* text);
    bool askWhichKeyword(const wchar_t* list, bool takesText, const ZrString& candidates);
    int readKeyword(upacket& packet);
    bool keywordIsAccepted(ZrEdImpInputPointManager& manager, int result);
};

// A lasso selection is being drawn.
bool zredIsLassoSelectionActive();
