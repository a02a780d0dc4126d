/*
 * Runs the drag of one entity. ZrEdJig is the face that applications derive from, and ZrEdImpJig
 * holds the packet, prompt and keywords behind it. A drag calls the jig's sampler, which sets its
 * controls and calls one of the acquire methods, and then the jig's update with the value found.
 * Points and base points are in world coordinates outside and local ones inside, so they are
 * converted on the way. Two tables translate between a jig's controls and the packet's bits in
 * both directions.
 */
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "display/display_queue.h"
#include "dragging/ZrDragger.h"
#include "drawing/eacq.h"
#include "input/last_point.h"
#include "input/private/ZrEdImpJig.h"
#include "input/prompts.h"
#include "input/typed_text.h"
#include "runtime/ZrRxClass.h"

ZR_RX_QUEUED_CLASS(ZrEdJig, L"ZrRxObject", zrrxInstantiateClass<ZrEdJig>)

namespace
{

// -1 means that no style has been set; setting -1 again therefore clears it.
int originalStyle = -1;

// Used for reading and for writing, so a new row serves both userInputControls and
// setUserInputControls.
constexpr struct {
    unsigned jig;
    unsigned request;
} controls[] = {{ZrEdJig::OrthoApplies, InputControl::ApplyOrtho},
                {ZrEdJig::AcceptsEnter, InputControl::AllowNull},
                {ZrEdJig::QuietCancel, InputControl::QuietCancel},
                {ZrEdJig::KeepsLastPoint, InputControl::KeepLastPoint},
                {ZrEdJig::NoLimitsTest, InputControl::NoLimitsCheck},
                {ZrEdJig::NotZero, InputControl::NotZero},
                {ZrEdJig::NotNegative, InputControl::NotNegative},
                {ZrEdJig::TakesZ, InputControl::ThreeDimensionalPoint},
                {0x100, 0x1000000},
                {ZrEdJig::SpaceEnds, InputControl::Field},
                {ZrEdJig::SpaceEndsEmptyLine, InputControl::SpaceEndsEmptyLine},
                {ZrEdJig::AcceptsText, InputControl::ArbitraryText},
                {ZrEdJig::AtElevationOfLastPoint, InputControl::AtUcsElevation}};

// Kept apart from the table above because these bits live in extendedBits and count only while
// HasExtended is on.
constexpr struct {
    unsigned jig;
    unsigned request;
} extendedControls[] = {{ZrEdJig::FollowsFaces, InputExtended::DynamicUcs},
                        {ZrEdJig::NoZAngles, InputExtended::NoZAngles},
                        {ZrEdJig::NoFaceHighlight, InputExtended::KeepDynamicUcsOrigin},
                        {ZrEdJig::SingleValue, 0x4},
                        {ZrEdJig::TakesRolloverPick, InputExtended::RolloverPick}};

// Cursor types of jigs, and the kinds of rubber bands that draw them.
constexpr struct {
    int type;
    short kind;
} cursors[] = {{0, 0}, {1, 1}, {2, 2},  {3, 3},   {4, 4},   {5, 6},
               {7, 8}, {8, 9}, {9, 12}, {10, 13}, {11, 14}, {12, 15}};

} // namespace

ZrEdImpJig::ZrEdImpJig(ZrEdJig& jig) : m_jig(jig), m_inputState(true) {}

ZrEdImpJig::~ZrEdImpJig() = default;

ZrEdJig::DragStatus ZrEdImpJig::drag(ZrEdDragStyle style)
{
    synchZorvDisplay(true);
    ZrDbEntity* entity = m_jig.entity();
    // An entity without a layer gets the default properties before it is first shown; one that has
    // a layer keeps its own.
    if (entity && entity->layerId().isNull())
        setEntityDefaultProps(entity);
    ZrDragger* dragger = curDragger();
    if (dragger)
        dragger->setDragEntity(entity);
    // Controls set before the drag are lost here, and again before each sample, so a jig must set
    // them in its sampler.
    packet().controlBits = 0;
    const ZrDragCallbackT<ZrEdImpJig> sampler(this, &ZrEdImpJig::sample);
    const ZrDragCallbackIntT<ZrEdImpJig> updater(this, &ZrEdImpJig::update);
    int status = ::dragger(DragFlag::AtOnce, &sampler, nullptr, &updater, nullptr, nullptr, &style);
    // The entity is updated once more with the final value. If that fails, the drag doesn't count
    // as normal and the caller gets OtherInput.
    if (status == ZrEdJig::Normal && !m_jig.update())
        status = ZrEdJig::OtherInput;
    // The current dragger may have changed during the drag; only the one that was given the entity
    // is told to forget it.
    if (curDragger() == dragger && dragger)
        dragger->setDragEntity(nullptr);
    nvalid = 0;
    return static_cast<DragStatus>(status);
}

ZrDbObjectId ZrEdImpJig::append()
{
    ZrDbObjectId id;
    // The id is passed on only after a successful post; any failure gives a null id.
    return zrdbPostToDb(m_jig.entity(), nullptr, true, &id) == Zorv::eOk ? id : ZrDbObjectId();
}

int ZrEdImpJig::sample(double*)
{
    // Each sample starts with no controls, so that what the sampler set last time, such as a
    // rubber band or keywords, doesn't carry over.
    packet().controlBits = 0;
    return m_jig.sampler();
}

int ZrEdImpJig::update(long long)
{
    // Unchanged is the answer for success here; OtherInput tells the dragger that the entity did
    // not follow.
    return m_jig.update() ? ZrEdJig::Unchanged : ZrEdJig::OtherInput;
}

// Makes the base point the last input point, which replaces the one that was there. It must be
// converted first, as the last point is local.
void ZrEdImpJig::startFrom(const ZrGePoint3d& basePoint)
{
    packet().controlBits |= InputControl::FromLastPoint;
    ZrGePoint3d local;
    cvwtl(basePoint.data(), local.data());
    setLastInputPoint(local);
}

ZrEdJig::ZrEdJig() : m_engine(std::make_unique<ZrEdImpJig>(*this)) {}

ZrEdJig::~ZrEdJig() = default;

ZrEdJig::DragStatus ZrEdJig::sampler()
{
    return Normal;
}

// A jig that doesn't override this turns even a normal end of its drag into OtherInput.
bool ZrEdJig::update()
{
    return false;
}

ZrDbEntity* ZrEdJig::entity() const
{
    return nullptr;
}

ZrEdJig::DragStatus ZrEdJig::drag()
{
    return drag(ZrEdDragStyle());
}

ZrEdJig::DragStatus ZrEdJig::drag(const ZrEdDragStyle& style)
{
    return m_engine->drag(style);
}

ZrDbObjectId ZrEdJig::append()
{
    return m_engine->append();
}

const wchar_t* ZrEdJig::keywordList() const
{
    // The separate flag tells null from an empty list: after setKeywordList(L"") this returns an
    // empty text, after null it returns null.
    return m_engine->hasKeywords ? m_engine->keywords.c_str() : nullptr;
}

void ZrEdJig::setKeywordList(const wchar_t* keywords)
{
    m_engine->keywords = m_engine->packet().keywordList = keywords;
    m_engine->hasKeywords = keywords != nullptr;
    // The bit must follow the list, and since each sample clears it, a list set before the drag is
    // remembered but not matched until it is set again.
    if (keywords)
        m_engine->packet().controlBits |= InputControl::MatchKeywords;
    else
        m_engine->packet().controlBits &= ~InputControl::MatchKeywords;
}

const wchar_t* ZrEdJig::dispPrompt() const
{
    return m_engine->prompt;
}

void ZrEdJig::showDispPrompt(const ZrString& text)
{
    m_engine->prompt = text;
    prompt(text);
}

ZrEdJig::DragStatus ZrEdJig::acquireString(ZrString& value)
{
    // The request isn't used: the answer is whatever text stands in tbfr.
    return m_engine->acquire(nullptr, [&](CZrGetUserInput&) {
        value = tbfr;
        return Normal;
    });
}

ZrEdJig::DragStatus ZrEdJig::acquireString(wchar_t (&buffer)[2049])
{
    ZrString text;
    // Emptied first, so that every failure leaves an empty text and not old contents.
    buffer[0] = 0;
    const DragStatus status = acquireString(text);
    if (status != Normal)
        return status;
    // The buffer holds 2048 characters and the closing zero; a text of 2049 is refused and not cut
    // short.
    if (text.size() >= std::size(buffer))
        return OtherInput;
    // One more than the size, to copy the closing zero as well.
    std::copy_n(text.c_str(), text.size() + 1, buffer);
    return Normal;
}

ZrEdJig::DragStatus ZrEdJig::acquireAngle(double& value)
{
    return m_engine->acquire(nullptr, [&](CZrGetUserInput& request) { return request.GetAngle(&value); });
}

ZrEdJig::DragStatus ZrEdJig::acquireAngle(double& value, const ZrGePoint3d& basePoint)
{
    return m_engine->acquire(&basePoint, [&](CZrGetUserInput& request) { return request.GetAngle(&value); });
}

ZrEdJig::DragStatus ZrEdJig::acquireDist(double& value)
{
    // With no base point given, the distance is measured from the last point.
    m_engine->packet().controlBits |= InputControl::FromLastPoint;
    return m_engine->acquire(nullptr, [&](CZrGetUserInput& request) { return request.GetDistance(&value); });
}

ZrEdJig::DragStatus ZrEdJig::acquireDist(double& value, const ZrGePoint3d& basePoint)
{
    return m_engine->acquire(&basePoint, [&](CZrGetUserInput& request) {
        // The kind of input isn't wanted, hence the null.
        return request.GetDistanceAndInputType(&value, nullptr);
    });
}

ZrEdJig::DragStatus ZrEdJig::acquirePoint(ZrGePoint3d& value)
{
    return m_engine->acquire(nullptr, [&](CZrGetUserInput& request) {
        const int status = request.GetPoint(value.data());
        // Converted in place from local to world, and only when a point was given; for other
        // answers the value isn't a new point.
        if (status == Normal)
            cvltw(value.data(), value.data());
        return status;
    });
}

ZrEdJig::DragStatus ZrEdJig::acquirePoint(ZrGePoint3d& value, const ZrGePoint3d& basePoint)
{
    return m_engine->acquire(&basePoint, [&](CZrGetUserInput& request) {
        const int status = request.GetPointApplyOrtho(value.data());
        // DynamicDimension brings a point too, so it needs the same conversion.
        if (status == Normal || status == UDStatus::DynamicDimension)
            cvltw(value.data(), value.data());
        return status;
    });
}

int ZrEdJig::specialCursorType() const
{
    const upacket& packet = m_engine->packet();
    // dragKind keeps its old value when the rubber band is switched off, so it means something
    // only while the bit is set.
    if (packet.controlBits & InputControl::RubberBand)
        for (const auto& cursor : cursors)
            if (cursor.kind == packet.dragKind)
                return cursor.type;
    return NoSpecialCursor;
}

void ZrEdJig::setSpecialCursorType(int type)
{
    upacket& packet = m_engine->packet();
    // Off unless the table knows the type: 5 switches the band on with kind 6, while 6 and -1 have
    // no row and leave it off.
    packet.controlBits &= ~InputControl::RubberBand;
    for (const auto& cursor : cursors) {
        if (cursor.type == type) {
            packet.controlBits |= InputControl::RubberBand;
            packet.dragKind = cursor.kind;
        }
    }
}

ZrEdJig::UserInputControls ZrEdJig::userInputControls() const
{
    const upacket& packet = m_engine->packet();
    unsigned result = 0;
    for (const auto& control : controls)
        if (packet.controlBits & control.request)
            result |= control.jig;
    // Without the flag the extended bits may be left over from earlier and are ignored.
    if (packet.controlBits & InputControl::HasExtended)
        for (const auto& control : extendedControls)
            if (packet.extendedBits & control.request)
                result |= control.jig;
    return static_cast<UserInputControls>(result);
}

void ZrEdJig::setUserInputControls(int wanted)
{
    upacket& packet = m_engine->packet();
    for (const auto& control : controls) {
        // Cleared before it is set, so that the call replaces the earlier controls. Bits that are
        // in neither table stay as they are.
        packet.controlBits &= ~control.request;
        if (static_cast<unsigned>(wanted) & control.jig)
            packet.controlBits |= control.request;
    }
    for (const auto& control : extendedControls) {
        packet.extendedBits &= ~control.request;
        // Set through ud_xset because a bit alone isn't enough: userInputControls ignores it
        // unless HasExtended is on.
        if (static_cast<unsigned>(wanted) & control.jig)
            ud_xset(&packet, static_cast<int>(control.request));
    }
}

// One value for the whole program, not one for each jig or document.
void zredSetDragOriginalStyleType(int type)
{
    originalStyle = type;
}

int zredGetDragOriginalStyleType()
{
    return originalStyle;
}

bool zredHasDragOriginalStyleType()
{
    return originalStyle != -1;
}
