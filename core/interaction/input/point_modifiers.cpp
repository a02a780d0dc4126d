// Words and marks that stand for a point, or change how the next one is found.
#include <optional>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/classic_numbers.h"
#include "database/local_points.h"
#include "dragging/DragPause.h"
#include "input/message_names.h"
#include "input/private/PointRequest.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/last_point.h"
#include "requests/message_names.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "snapping/DizuDive.h"
#include "snapping/grid_and_ortho.h"
#include "snapping/TrackingPoints.h"
#include "throat/CCmdThroat.h"
#include "variables/typed_distance.h"

using namespace PointFilter;

// True: the text has led to a point after all. One word may follow another: ".x" of "END", or "MID" by
// mistake.
bool PointRequest::modify()
{
    while (nvalid && !cancel() && GetActiveCmdThroat() == &m_throat && *tbfr && !isKeyword(tbfr)) {
        if (takeMissingCoordinate() || track() || takeMiddle() || takeOffset() || takeReference())
            return true;
        if (!holdAngle() && !startFilter() && !overrideSnap())
            return false;
        if (read())
            return true;
    }
    return false;
}

bool PointRequest::isModifier(unsigned keywords)
{
    short count = 0;
    ZrString candidates;
    return !(m_packet.extendedBits & InputExtended::KeepSnapState) &&
           matchKeyword(tbfr, rcCoreMsg(keywords), false, count, candidates);
}

// A point that isn't the answer itself, but lies on the face under the pointer where that one does.
std::optional<ZrGePoint3d> PointRequest::askFor(unsigned text, unsigned control)
{
    upacket ask;
    ask.controlBits = control | InputControl::KeepLastPoint | InputControl::NoLimitsCheck |
                      (m_packet.controlBits & InputControl::ThreeDimensionalPoint);
    CZrGetUserInput::ud_xset(&ask, InputExtended::KeepSnapState);
    if (followsFaces())
        CZrGetUserInput::ud_xset(&ask, InputExtended::DynamicUcs);
    prompt2(rcCoreMsg(text));
    const KeptPoint given(LocalPoint(m_level.point[0], m_level.point[1], m_level.point[2]));
    ZrGePoint3d point;
    const int status = m_input.GetPoint(&ask, point.data());
    if (GetActiveCmdThroat() != &m_throat)
        return {};
    if (given.hasLeft())
        goOnFrom(given);
    return status == UDStatus::Value ? std::optional(point) : std::nullopt;
}

// The pointer has chosen one of the two axes. A typed point that lies on the other one already means that
// one.
ZrGePoint3d PointRequest::onTrackingAxis(const ZrGePoint3d& point, short& word) const
{
    const auto along = [&](bool second) {
        ZrGePoint3d moved;
        newtkbase(moved.data(), m_point.data(), point.data(), second);
        return moved;
    };
    const bool isSecond = word & TrackingFlag::SecondAxis;
    if (!along(!isSecond).isEqualTo(point))
        return along(isSecond);
    word = static_cast<short>(word ^ TrackingFlag::SecondAxis);
    return point;
}

// From point to point, straight across each time. Enter takes the last one.
bool PointRequest::track()
{
    using namespace InputControl;
    const int inner = calldepth + 1;
    if (inner >= CZrUserInputDocumentData::Levels || !isModifier(Message::TrackingKeywords))
        return false;
    if (has(NoFilters)) {
        prompt(rcCoreMsg(Message::NoTrackingHere));
        return false;
    }
    const DragPause pause;
    const KeptPoint last(lastPoint());
    auto point = askFor(Message::FirstTrackingPoint);
    if (!point)
        return false;
    short& word = m_data.trackFlags[inner];
    word = TrackingFlag::Runs;
    while (point) {
        m_point = *point;
        setLastInputPoint(m_point);
        const KeptPoint before(lastPoint());
        point = askFor(Message::NextTrackingPoint, AllowNull | ApplyOrtho);
        if (GetActiveCmdThroat() != &m_throat)
            return false;
        m_point = before.now().numbers();
        if (point)
            *point = onTrackingAxis(*point, word);
        word = static_cast<short>(TrackingFlag::Runs | (~word & TrackingFlag::SecondAxis));
    }
    word = 0;
    setLastPoint(last.now());
    return !cancel() && becomeTypedPoint();
}

// Nothing near it may draw it away.
bool PointRequest::becomeTypedPoint()
{
    m_expression = pacqOpVec(m_point.data());
    osnpoint.flags |= PointEntry::New;
    m_isTyped = m_isFixed = true;
    nvalid = 0;
    return true;
}

// The middle between two points.
bool PointRequest::takeMiddle()
{
    if (!isModifier(Message::MiddleKeywords))
        return false;
    const DragPause pause;
    const auto first = askFor(Message::FirstPointOfMiddle);
    if (!first)
        return false;
    const KeptPoint kept(LocalPoint::ofNumbers(*first));
    const auto second = askFor(Message::SecondPointOfMiddle);
    if (!second)
        return false;
    const ZrGePoint3d from = kept.now().numbers();
    m_point = from + (*second - from) / 2;
    return becomeTypedPoint();
}

// "@" counts from another point, this once, and the pointer may follow ways from there.
bool PointRequest::takeOffset()
{
    if (!isModifier(Message::OffsetKeywords))
        return false;
    std::optional<ZrGePoint3d> base;
    const ZrString question = documentInput()->secondaryPrompt; // of a window's other corner
    {
        const DragPause pause;
        base = askFor(Message::BasePointOfOffset);
    }
    if (!base)
        return false;
    currentTrackingPoints()->addBase(inWorld(LocalPoint::ofNumbers(*base)));
    m_level.offsetBase.emplace(LocalPoint::ofNumbers(*base));
    m_level.isTakenApart = true;
    prompt2(question.empty() ? nullptr : question.c_str());
    return read();
}

// The point is measured from another one, with a band from there.
bool PointRequest::takeReference()
{
    constexpr short line = 2;
    if (!isModifier(Message::ReferenceKeywords))
        return false;
    std::optional<ZrGePoint3d> reference;
    {
        const DragPause pause;
        reference = askFor(Message::ReferencePoint);
    }
    if (!reference)
        return false;
    m_level.hasReference = m_level.isTakenApart = true;
    setLastInputPoint(*reference);
    m_packet.controlBits |= InputControl::RubberBand;
    m_packet.dragKind = line;
    prompt2(rcCoreMsg(Message::PointFromReference));
    return read();
}

// "<30" holds the pointer to that direction until a point is given.
bool PointRequest::holdAngle()
{
    double angle = 0;
    const bool isAnswer =
        has(InputControl::HasExtended) && (m_packet.extendedBits & InputExtended::AngleIsAnswer);
    DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    if (*tbfr != L'<' || isAnswer || !has(InputControl::ApplyOrtho) || snaps.isAngleOverRide() ||
        !getang(tbfr + 1, AngleMode::Drawing, &angle))
        return false;
    snaps.SetAngleOverRide(true);
    snaps.SetOverRideAng(angle);
    prompt2(ZrString::format(rcCoreMsg(Message::AngleIsHeld), tbfr + 1));
    return true;
}

// ".xy" takes these coordinates from the next point, and the others from one after it.
bool PointRequest::startFilter()
{
    const ZrString text = ZrString(tbfr).makeUpper();
    if (text.size() < 2 || text.size() > 4 || text.front() != L'.')
        return false;
    short filter = m_level.filterWord & ~allAsked;
    for (const wchar_t letter : text.substr(1)) {
        const int coordinate = letter - L'X';
        if (coordinate < 0 || coordinate > 2)
            return false;
        if (coordinate == 2 && !is3d()) {
            prompt(rcCoreMsg(Message::NoZFilter));
            return false;
        }
        filter |= 1 << coordinate;
        filter &= ~(1 << (coordinate + givenShift));
    }
    if (has(InputControl::NoFilters)) {
        prompt(rcCoreMsg(Message::NoFiltersHere));
        return false;
    }
    m_level.filterWord = filter;
    m_level.isTakenApart = true;
    prompt2(rcCoreMsg(Message::Of));
    return true;
}

int PointRequest::missingCoordinate() const
{
    switch (m_level.filterWord) {
    case 0x61: return 0;
    case 0x52: return 1;
    case 0x34: return 2;
    default: return -1;
    }
}

// A single number is enough when one coordinate is missing.
bool PointRequest::takeMissingCoordinate()
{
    const int coordinate = missingCoordinate();
    double value = 0;
    if (coordinate < 0 || !scanDistance(tbfr, &value))
        return false;
    ZrGePoint3d given = counted({m_level.point[0], m_level.point[1], m_level.point[2]});
    given[coordinate] = value;
    m_point = localOf(given);
    m_expression = pacqOpDouble(value);
    osnpoint.flags |= PointEntry::New;
    m_isTyped = m_isFixed = true;
    nvalid = 0;
    return true;
}
