// One request for a point: reads, refines and checks until the user has given one, an option, or up.
#pragma once

#include <functional>
#include <optional>

#include "input/CZrGetUserInput.h"
#include "requests/CZrUserInputDocumentData.h"
#include "requests/request_bits.h"
#include "snapping/PacqNode.h"

struct DocumentInput;
struct snap_point;
struct SnapPicture;

// The filter word: bits 1, 2, 4 ask for X, Y, Z; the same four places higher say that it is given.
namespace PointFilter
{
inline constexpr short allAsked = 0x7;
inline constexpr short allGiven = 0x70;
inline constexpr short planeAsked = 0x3;
inline constexpr short zGiven = 0x40;
inline constexpr int givenShift = 4;
} // namespace PointFilter

// Tells reactors when a request begins, and makes sure that they hear its end.
class GetPointNotifier
{
public:
    GetPointNotifier() = default;
    ~GetPointNotifier();
    GetPointNotifier(const GetPointNotifier&) = delete;
    GetPointNotifier& operator=(const GetPointNotifier&) = delete;

    void begin(const ZrGePoint3d* base, const wchar_t* prompt, int bits, const wchar_t* keywords);
    void end(Zorv::PromptStatus status, const ZrGePoint3d& point, const wchar_t* keyword);

private:
    ZrApDocument* m_document = nullptr;
    int m_open = 0;
};

// The status when the user has typed into a size beside what he drags; 0: he hasn't.
int statusOfTypedSize();

// "@" where a script has left the last place out; what starts from a place of its own isn't meant.

class PointRequest
{
public:
    PointRequest(CZrGetUserInput& input, upacket& packet, CCmdThroat& throat, DocumentInput& document,
                 int level);

    int run(ZrGePoint3d& point);

private:
    // Reading. False: not a point; a text for the steps that follow.
    bool read();
    void fromBase(const std::function<void()>& step);
    bool readItem();
    void goOnFrom(const KeptPoint& given);
    bool readText(const wchar_t* text);
    bool isNumberAnswer() const; // and no distance
    bool readDirectDistance(const wchar_t* text);
    bool takeSize(double size);
    bool takeDistance(); // the point lies that far away
    bool isKeyword(const wchar_t* text);
    bool takePointerPoint();
    void followFace();
    void liftToFace();
    void keepToTyped();
    bool takeHeldAnswer();
    void trackPointer();
    bool runsOrtho() const;
    void recordTyped();

    // What a text may be if it is no point.
    bool modify();
    bool isModifier(unsigned keywords);
    std::optional<ZrGePoint3d> askFor(unsigned text, unsigned control = 0);
    bool becomeTypedPoint();
    ZrGePoint3d onTrackingAxis(const ZrGePoint3d& point, short& word) const;
    bool track();
    bool takeMiddle();
    bool takeOffset();
    bool takeReference();
    bool holdAngle();
    bool startFilter();
    // Coordinates as ".xy" takes them.
    ZrGePoint3d counted(const ZrGePoint3d& local) const;
    ZrGePoint3d localOf(const ZrGePoint3d& counted) const;
    int missingCoordinate() const; // the only one that filters leave open, or below 0
    bool takeMissingCoordinate();
    bool overrideSnap();

    // A point on its way to being the answer.
    bool snap(std::optional<SnapPicture>& picture); // that a preview shows
    void showSnap(SnapPicture picture);
    bool isSeenFromNowhere() const;
    void tellFromWhereItIsSeen() const;
    bool runsSnaps() const;  // those that the user has chosen for all points
    bool snapsTyped() const; // as if the pointer stood there
    int snapMode() const;
    bool snapToObject(int mode);
    bool askOtherToCross(int mode);
    bool followWays(int mode, bool isFound, bool isAsked, SnapPicture& picture);
    bool passWatchers();
    bool accept();
    bool askMissingCoordinates();
    void becomeLastPoint();
    bool refusedByListeners();

    int status();
    int finish(int status, ZrGePoint3d& point);
    void setDefaults();
    void forgetFilter();

    bool has(unsigned bit) const { return (m_packet.controlBits & bit) != 0; }
    bool is3d() const { return has(InputControl::ThreeDimensionalPoint); }
    // Where the point is measured from another one, it stays on the face where that was clicked.
    bool followsFaces() const
    {
        const bool isMeasured = m_level.offsetBase || m_level.hasReference;
        return !isMeasured && has(InputControl::HasExtended) &&
               (m_packet.extendedBits & InputExtended::DynamicUcs);
    }
    bool isPreview() const; // the pointer moves, or another place is wanted there
    bool endedWithTab() const;

    CZrGetUserInput& m_input;
    upacket& m_packet;
    CCmdThroat& m_throat;
    CZrUserInputDocumentData& m_data;
    DocumentInput& m_document;
    GeditLevel& m_level;
    GetPointNotifier m_notifier;
    ZrGePoint3d m_point;     // local
    ZrGePoint3d m_lastPoint; // at the start of the read
    PacqExpression m_expression;
    bool m_isTyped = false;
    bool m_isFixed = false; // nothing near it may draw it away
    const unsigned m_controlBefore;
    const short m_kindBefore; // of the rubber band
};

bool IsPointWithinLimits(const double* point); // local; true also when nobody checks
