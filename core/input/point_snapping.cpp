// Where a point of the pointer goes: to what is drawn, as the user has chosen, or has typed for one point.
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/coordinates.h"
#include "input/DocumentInput.h"
#include "input/message_names.h"
#include "input/private/PointRequest.h"
#include "input/prompts.h"
#include "input/typed_text.h"
#include "input/ZrEdImpInputPointManager.h"
#include "snapping/DizuDive.h"
#include "snapping/TrackingPoints.h"
#include "variables/system_variables.h"
#include "viewaids/SnapMarker.h"

namespace
{
// The low fourteen bits, as many as the table below has modes. Masking with it drops the higher
// bits of OSMODE.
constexpr int allModes = 0x3FFF;

// In the order of the keywords.
constexpr struct {
    // Zero stands for the ninth keyword, which asks for no snap at all. Its row must stay, since
    // the place of a keyword, counted from 1, selects the row.
    int mode;
    unsigned preposition;
} snaps[] = {{SnapMode::Centre, Message::Of},
             {SnapMode::Endpoint, Message::Of},
             {SnapMode::GeometricCentre, Message::Of},
             {SnapMode::Insertion, Message::Of},
             {SnapMode::Intersection, Message::Of},
             {SnapMode::Midpoint, Message::Of},
             {SnapMode::Nearest, Message::To},
             {SnapMode::Node, Message::Of},
             {0, 0},
             {SnapMode::Perpendicular, Message::To},
             {SnapMode::Quadrant, Message::Of},
             {SnapMode::Tangent, Message::To},
             {SnapMode::ApparentIntersection, Message::Of},
             {SnapMode::Extension, Message::Of},
             {SnapMode::Parallel, Message::To}};
} // namespace

// Words joined by "," or "+".
int PointRequest::snapModesIn(const ZrString& text)
{
    constexpr std::size_t shortest = 3; // letters
    int modes = 0;
    // The comparison includes the size, so an empty text or a comma at the end gives an empty word
    // and thereby -1. In "end,mid" the words start at 0 and 4, and 8 ends the loop.
    for (std::size_t from = 0; from <= text.size();) {
        const std::size_t end = std::min(text.find_first_of(L",+", from), text.size());
        const ZrString word = text.substr(from, end - from);
        short count = 0;
        ZrString candidates;
        const int place = word.size() < shortest
                              ? 0
                              : m_input.CheckStringAgainstKeywords(word, rcCoreMsg(Message::SnapKeywords),
                                                                   false, count, candidates);
        // One unknown word spoils the whole text.
        if (place <= 0)
            return -1;
        modes |= snaps[place - 1].mode;
        from = end + 1;
    }
    return modes;
}

bool PointRequest::overrideSnap()
{
    const int modes = snapModesIn(tbfr);
    if (modes < 0)
        return false;
    if (has(InputControl::NoObjectSnap)) {
        prompt(rcCoreMsg(Message::NoSnapsHere));
        return false;
    }
    // Zero is a choice too: it turns snapping off for one point, whereas a negative value means
    // that nothing was typed.
    m_level.snapOverride = modes;
    // The first row that matches gives the word, so Midpoint and Perpendicular together print the
    // one for Midpoint.
    for (const auto& snap : snaps)
        if (snap.mode && (modes & snap.mode)) {
            prompt2(rcCoreMsg(snap.preposition));
            break;
        }
    return true;
}

// The first rule that applies wins: a request that bars snaps, the held key, the typed override,
// then the running snaps. The held key doesn't look at SwitchedOff, so it works while running
// snaps are off.
int PointRequest::snapMode() const
{
    if (has(InputControl::NoObjectSnap))
        return 0;
    if (getSysVarInt(L"OSNAPOVERRIDE", 0)) // a key that is held down switches them on
        return getSysVarInt(L"OSMODE", 0) & allModes;
    if (m_level.snapOverride >= 0)
        return m_level.snapOverride;
    const int chosen = getSysVarInt(L"OSMODE", 0);
    return has(InputControl::NoRunningSnap) || (chosen & SnapMode::SwitchedOff) ? 0 : chosen & allModes;
}

// False: the user asked for a place that isn't there.
bool PointRequest::snap()
{
    osnpoint.raw = m_point;
    osnpoint.deferred = false;
    SnapMarker& marker = *currentSnapMarker();
    if (m_isTyped || (dragret && !GetDocGlobals()->dizuDive()->smartsnapOK(m_point.data()))) {
        marker.clear();
        return true;
    }
    // Both values are read before the override is cleared, as it holds for one pick. While
    // dragging it stays, so that the marker can preview it.
    const int mode = snapMode();
    const bool isAsked = m_level.snapOverride >= 0;
    if (!dragret)
        m_level.snapOverride = -1;
    SnapPicture picture;
    TrackingPoints& tracking = *currentTrackingPoints();
    if (snapToObject(mode)) {
        picture.snapMode = static_cast<int>(osnpoint.type) & allModes;
        picture.place = m_point;
        tracking.see(m_point, osnpoint.entity, m_document.pointerPoint);
    } else if (isAsked && mode && !dragret) {
        // A pick with an override that finds nothing is refused. Without an override the point is
        // taken as it lies, or moved onto a tracking path.
        marker.clear();
        if (askOtherToCross(mode))
            return false;
        warnOfSnap(mode);
        nvalid = 1;
        return false;
    } else {
        tracking.seeNothing();
        if (!isAsked)
            followPaths(picture);
    }
    picture.crosses = tracking.places();
    if (dragret)
        marker.show(std::move(picture));
    else
        marker.clear();
    return true;
}

// A place on an object counts more than grid and ortho, so the search begins at the pointer itself.
bool PointRequest::snapToObject(int mode)
{
    InputPointEvent& shown = currentInputPointManager()->pointInfo();
    shown.osnapMask = mode;
    ZrGePoint3d place = m_document.pointerPoint;
    ie_item first;
    // For a crossing, osnap gets the object of the first pick here. If there was none, it leaves
    // here the one object that it found.
    first.entity = m_level.firstToCross;
    const bool isSecond = !first.entity.isNull();
    if (!mode ||
        !osnap(&m_expression, mode, place.data(), 0, nullptr, &first, isSecond, nullptr, false, false)) {
        // A failed second pick forgets the first object, so the user begins anew.
        if (!dragret)
            m_level.firstToCross = isSecond ? ZrDbObjectId() : first.entity;
        return false;
    }
    if (!dragret)
        m_level.firstToCross = {};
    m_point = m_document.tentativePoint = place;
    cvltw(place.data(), shown.osnappedPoint.data());
    shown.keyPointEntities.append(osnpoint.entity);
    return true;
}

// Only one object lies where a crossing was asked for: the user shows the other one.
bool PointRequest::askOtherToCross(int mode)
{
    if (m_level.firstToCross.isNull())
        return false;
    // The pick has just cleared the override in snap, and the next one needs it again.
    m_level.snapOverride = mode;
    prompt2(rcCoreMsg(Message::And));
    return true;
}

void PointRequest::followPaths(SnapPicture& picture)
{
    if (has(InputControl::NoObjectSnap) || GetDocGlobals()->dizuDive()->isAngleOverRide())
        return;
    const auto tracked =
        currentTrackingPoints()->track(m_document.orthoApplies ? &m_lastPoint : nullptr, m_point);
    if (!tracked)
        return;
    m_point = m_document.tentativePoint = tracked->point;
    // The expression is rebuilt from the moved point, or it would still describe the old one.
    m_expression = pacqOpVec(m_point.data());
    for (const auto& [from, to] : tracked->paths)
        picture.paths.push_back({from, to});
}

void PointRequest::warnOfSnap(int mode)
{
    const ZrString names = rcCoreMsg(Message::SnapNames);
    ZrString wanted;
    std::size_t from = 0;
    // The message must hold one name without blanks for each row, in the same order, including the
    // row without a mode. The position therefore moves on for rows that aren't wanted as well.
    for (const auto& snap : snaps) {
        const std::size_t end = std::min(names.find(L' ', from), names.size());
        if (snap.mode & mode)
            wanted += (wanted.empty() ? L"" : L", ") + names.substr(from, end - from);
        from = end + 1;
    }
    m_input.badinput(ZrString::format(rcCoreMsg(Message::NothingToSnapTo), wanted), false);
}
