/*
 * Runs an interactive drag in which a jig supplies the behaviour. A class derived from ZrEdJig
 * overrides what it needs of sampler(), update(), entity(), dimData() and setDimValue(), while
 * ZrEdImpJig, owned by the jig and pointing back to it, does the work. During drag() the dragger
 * calls sample(), which runs the jig's sampler; that in turn asks for a value with one of the
 * acquire methods. The update callback lets the jig adapt its entity, and statusOfDrag() decides
 * what the caller gets. Control bits are cleared before each sampler call, so the sampler itself
 * has to set them every time.
 */
#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "coordinates/CDig.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimData.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "display/display_queue.h"
#include "dragging/drag_hooks.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrDynamicDimManager.h"
#include "input/private/ZrEdImpJig.h"
#include "input/ZrEdDynamicDimensionUpdateQuery.h"
#include "input/ZrEdJigInputHelper.h"
#include "regeneration/append.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "runtime/ZrRxClass.h"
#include "throat/command_state.h"

ZR_RX_QUEUED_CLASS(ZrEdJig, L"ZrRxObject", zrrxInstantiateClass<ZrEdJig>)
ZR_RX_QUEUED_CLASS(ZrEdDynamicDimensionUpdateQuery, L"ZrRxObject", nullptr)

namespace
{

// -1 stands for "none set", so setting -1 is the same as clearing it.
int originalStyle = -1;

// Read in both directions: controlsOf() goes from request to jig, setUserInputControls() from jig
// to request. A request bit may appear in one row only, since the setter clears it row by row and
// a later row would undo an earlier one.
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

// These live in `extendedBits`, apart from `controlBits`, and are looked at only when the packet
// has HasExtended set.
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
    // Type and kind drift apart after 4, and type 6 has no row. Both columns must stay free of
    // duplicates, so that a type that is set can be read back.
    int type;
    short kind;
} cursors[] = {{0, 0}, {1, 1}, {2, 2},  {3, 3},   {4, 4},   {5, 6},
               {7, 8}, {8, 9}, {9, 12}, {10, 13}, {11, 14}, {12, 15}};

} // namespace

ZrEdImpJig::ZrEdImpJig(ZrEdJig& jig) : m_jig(&jig), m_inputState(true) {}

ZrEdImpJig::~ZrEdImpJig() = default;

// A new entity gets what the user has set for new ones, but for what the jig has given it.
static void giveCurrentProperties(ZrDbEntity& entity)
{
    constexpr short noColour = 257;
    // An entity without a layer is taken for new. One that has a layer is touched only if its
    // colour is still the placeholder.
    const bool isNew = entity.layerId().isNull(), needsColour = entity.colorIndex() == noColour;
    if (!isNew && !needsColour)
        return;
    const ZrCmColor colour = entity.color();
    if (isNew) {
        // setEntityDefaultProps() overwrites these, so what the jig has chosen is read first, like
        // the colour above, and put back afterwards.
        const ZrDbObjectId linetype = entity.linetypeId(), material = entity.materialId();
        setEntityDefaultProps(&entity);
        if (!linetype.isNull())
            entity.setLinetype(linetype);
        if (!material.isNull())
            entity.setMaterial(material);
    }
    // The placeholder gives way to the current colour. The second branch is reached only by new
    // entities, and there ByLayer counts as no choice of the jig, so the default stays.
    if (needsColour)
        entity.setColor(activeHeader()->cecolor());
    else if (!colour.isByLayer())
        entity.setColor(colour);
}

// Prepares the dragger, hands it the two callbacks and translates its result. The callbacks point
// to locals and to this object, which is enough because dragger() returns only when the drag is
// over.
ZrEdJig::DragStatus ZrEdImpJig::drag(ZrEdDragStyle style)
{
    constexpr unsigned relaxesConstraints = 0x10000000, giveWay = 8;
    showUnlessTypedAhead(true);
    ZrDbEntity* const entity = m_jig->entity();
    if (entity)
        giveCurrentProperties(*entity);
    ZrDragger* const engine = curDragger();
    if (engine)
        engine->setDragEntity(entity);
    packet().controlBits = 0;
    // Done before the drag starts, so that sizes the jig already offers are there from the first
    // sample on.
    setDynDimMgr(false);

    AssocDraggerParams constraints;
    constraints.setAssocDraggerContext(kDragJig);
    constexpr int thisCommand = -1;
    // -1 asks for the flags of the command that is running now.
    if (zredGetActiveCommandFlags(thisCommand) & relaxesConstraints)
        constraints.setAssocDraggerFlags(giveWay);
    const ZrDragCallbackT<ZrEdImpJig> sampler(this, &ZrEdImpJig::sample);
    const ZrDragCallbackIntT<ZrEdImpJig> updater(this, &ZrEdImpJig::update);
    const int status =
        statusOfDrag(::dragger(DragFlag::AtOnce, &sampler, nullptr, &updater, nullptr, &constraints, &style));
    // Another dragger may be current by now. Only the one that was given the entity has it taken
    // away, so that it keeps no pointer to something the jig owns.
    if (curDragger() == engine && engine)
        engine->setDragEntity(nullptr);
    return static_cast<DragStatus>(status);
}

// Typed sizes take their own path. Of the other results only Normal leads to a last update(), and
// if that returns false the caller gets OtherInput; a cancel passes through without an update.
int ZrEdImpJig::statusOfDrag(int status)
{
    if ((status == ZrEdJig::TypedSize || status == ZrEdJig::PointByTypedSize) && m_sizes)
        return takeTypedSize(status);
    nvalid = 0;
    return status != ZrEdJig::Normal || m_jig->update() ? status : ZrEdJig::OtherInput;
}

// A size that the jig refuses leaves the input invalid, so that the user is asked again.
int ZrEdImpJig::takeTypedSize(int status)
{
    // Stays null when no value was typed, in which case setDimValue() isn't called and only the
    // input status below decides.
    const ZrDbDimData* const edited = m_sizes->isValueTyped() ? m_sizes->editData() : nullptr;
    m_sizes->clearTypedValue();
    if (edited && m_jig->setDimValue(edited, m_sizes->typedValue()) != Zorv::eOk)
        return ZrEdJig::OtherInput;
    nvalid = 0;
    // Unchanged and Accepted end the drag as Normal, while Editing reports OtherInput. In the
    // remaining cases the caller sees the status that came in, such as TypedSize.
    switch (m_sizes->inputStatus()) {
    case DimInputStatus::Unchanged:
    case DimInputStatus::Accepted: return ZrEdJig::Normal;
    case DimInputStatus::Editing: return ZrEdJig::OtherInput;
    default: return status;
    }
}

// Brings the dimension manager in line with what the jig offers at the moment. Called once before
// the drag, and again from sample() when the jig reports new dimension data.
void ZrEdImpJig::setDynDimMgr(bool resetFocus)
{
    const auto* const sizes = m_jig->dimData(ZrDynamicDimManager::calcDimScale());
    ZrDragger* const engine = curDragger();
    if (!engine)
        return;
    if (!sizes || sizes->isEmpty()) {
        // The dragger has to let go of the manager before reset() destroys it.
        engine->setDynDimManager(nullptr);
        m_sizes.reset();
        return;
    }
    // An existing manager is reused and given the new data. `resetFocus` matters only here, as a
    // newly made one has no focus to reset.
    if (m_sizes) {
        m_sizes->setDimData(sizes, resetFocus);
        m_sizes->setIsActive(true);
    } else {
        m_sizes = std::make_unique<ZrDynamicDimManager>(sizes);
    }
    m_sizes->setInputStatus(DimInputStatus::None);
    // The dragger gets a plain pointer; `m_sizes` remains the owner.
    engine->setDynDimManager(m_sizes.get());
}

// Adds the jig's entity to the space being worked in and closes it, after which it should be
// reached through the returned id. A null id means that there was no entity or that one of the
// steps failed.
ZrDbObjectId ZrEdImpJig::append()
{
    ZrDbEntity* const entity = m_jig->entity();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(workedSpaceId(), ZrDb::kForWrite);
    if (!entity || !space || space->appendZrDbEntity(entity) != Zorv::eOk)
        return {};
    // The id is read while the entity is still open, because the pointer isn't to be used after
    // close().
    const ZrDbObjectId id = entity->objectId();
    return entity->close() == Zorv::eOk ? id : ZrDbObjectId();
}

int ZrEdImpJig::sample(double*)
{
    // Bits from the previous sample would otherwise add up. Keywords and prompt are kept, but
    // MatchKeywords goes, so a sampler that wants keywords has to set them again.
    packet().controlBits = 0;
    const int status = m_jig->sampler();
    ZrDragger* const engine = curDragger();
    // The dimensions are rebuilt only after a normal sample and when the jig says that they
    // changed. The old graphics go first, then the entity and the data are handed over anew.
    if (status == ZrEdJig::Normal && engine && dimDataUpdated()) {
        engine->resetDynamicDimensionsGraphics();
        engine->setDragEntity(m_jig->entity());
        setDynDimMgr(true);
    }
    return status;
}

// Support for this query is optional: a jig whose class offers none simply counts as unchanged.
bool ZrEdImpJig::dimDataUpdated()
{
    auto* const query =
        ZrEdDynamicDimensionUpdateQuery::cast(m_jig->queryX(ZrEdDynamicDimensionUpdateQuery::desc()));
    return query && query->dimDataUpdated(m_jig);
}

int ZrEdImpJig::update(long long)
{
    return m_jig->update() ? ZrEdJig::Unchanged : ZrEdJig::OtherInput;
}

// The base point comes in world coordinates but the last point is local, hence the conversion. The
// document's last point is moved by this.
void ZrEdImpJig::startFrom(const ZrGePoint3d& basePoint)
{
    packet().controlBits |= InputControl::FromLastPoint;
    ZrGePoint3d local;
    cvwtl(basePoint.data(), local.data());
    setLastInputPoint(local);
}

// The jig is still under construction here, so the engine may store its address but must not call
// its virtual methods yet.
ZrEdJig::ZrEdJig() : m_engine(std::make_unique<ZrEdImpJig>(*this)) {}

// Defined here because unique_ptr needs the complete ZrEdImpJig to delete it.
ZrEdJig::~ZrEdJig() = default;

// The default asks the user for nothing and reports success at once.
ZrEdJig::DragStatus ZrEdJig::sampler()
{
    return Normal;
}

// Returning false turns a drag that ended as Normal into OtherInput, so a jig that is to succeed
// has to override this.
bool ZrEdJig::update()
{
    return false;
}

// Without an entity a drag still runs, but append() returns a null id.
ZrDbEntity* ZrEdJig::entity() const
{
    return nullptr;
}

ZrArray<ZrDbDimData*>* ZrEdJig::dimData(double)
{
    return nullptr;
}

// The default refuses each value, so a jig that returns dimensions from dimData() needs its own
// version, or typed sizes end as OtherInput.
Zorv::ErrorStatus ZrEdJig::setDimValue(const ZrDbDimData*, double)
{
    return Zorv::eNotApplicable;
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

// The pointer leads into the string held by the engine and is good only until the keywords are set
// again.
const wchar_t* ZrEdJig::keywordList() const
{
    return m_engine->keywords ? m_engine->keywords->c_str() : nullptr;
}

// A null pointer removes the keywords and stops the matching. The flag is cleared first and set
// again only if there is a list.
void ZrEdJig::setKeywordList(const wchar_t* keywords)
{
    upacket& packet = m_engine->packet();
    packet.keywordList = keywords;
    m_engine->keywords.reset();
    packet.controlBits &= ~InputControl::MatchKeywords;
    if (keywords) {
        m_engine->keywords = packet.keywordList;
        packet.controlBits |= InputControl::MatchKeywords;
    }
}

const wchar_t* ZrEdJig::dispPrompt() const
{
    return m_engine->prompt ? m_engine->prompt->c_str() : nullptr;
}

void ZrEdJig::showDispPrompt(const ZrString& text)
{
    m_engine->prompt = text;
    prompt(text);
}

ZrEdJig::DragStatus ZrEdJig::acquireString(ZrString& value)
{
    // The typed text is fetched from the global `tbfr`, which later input overwrites, so it is
    // copied into the caller's string here.
    return m_engine->acquire(nullptr, [&](CZrGetUserInput&) {
        value = tbfr;
        return Normal;
    });
}

ZrEdJig::DragStatus ZrEdJig::acquireString(wchar_t (&buffer)[2049])
{
    ZrString text;
    // Emptied in advance, so that the caller finds a valid empty string on each failing path.
    buffer[0] = 0;
    const DragStatus status = acquireString(text);
    if (status != Normal)
        return status;
    // The terminator needs a place too: 2048 characters just fit, 2049 give OtherInput and no
    // cut-off text.
    if (text.size() >= std::size(buffer))
        return OtherInput;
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
    // Without a base point the distance is measured from the last point, which this bit asks for.
    m_engine->packet().controlBits |= InputControl::FromLastPoint;
    return m_engine->acquire(nullptr, [&](CZrGetUserInput& request) { return request.GetDistance(&value); });
}

ZrEdJig::DragStatus ZrEdJig::acquireDist(double& value, const ZrGePoint3d& basePoint)
{
    return m_engine->acquire(&basePoint, [&](CZrGetUserInput& request) {
        return request.GetDistanceAndInputType(&value, nullptr);
    });
}

ZrEdJig::DragStatus ZrEdJig::acquirePoint(ZrGePoint3d& value)
{
    return m_engine->acquire(nullptr, [&](CZrGetUserInput& request) {
        const int status = request.GetPoint(value.data());
        // The point arrives in local coordinates and is converted in place to world coordinates,
        // though only if there is one.
        if (status == Normal)
            cvltw(value.data(), value.data());
        return status;
    });
}

ZrEdJig::DragStatus ZrEdJig::acquirePoint(ZrGePoint3d& value, const ZrGePoint3d& basePoint)
{
    return m_engine->acquire(&basePoint, [&](CZrGetUserInput& request) {
        const int status = request.GetPointApplyOrtho(value.data());
        // A typed dimension yields a point as well, so it is converted like a picked one. Unlike
        // the overload without a base point, this one applies ortho.
        if (status == Normal || status == UDStatus::DynamicDimension)
            cvltw(value.data(), value.data());
        return status;
    });
}

// Reverses the table lookup of setSpecialCursorType(). No rubber band, or a kind without a row,
// gives NoSpecialCursor.
int ZrEdJig::specialCursorType() const
{
    const upacket& packet = m_engine->packet();
    if (packet.controlBits & InputControl::RubberBand)
        for (const auto& cursor : cursors)
            if (cursor.kind == packet.dragKind)
                return cursor.type;
    return NoSpecialCursor;
}

void ZrEdJig::setSpecialCursorType(int type)
{
    upacket& packet = m_engine->packet();
    // Cleared first, so that a type without a row, such as 6, leaves no rubber band. Type 5 sets
    // kind 6.
    packet.controlBits &= ~InputControl::RubberBand;
    for (const auto& cursor : cursors) {
        if (cursor.type == type) {
            packet.controlBits |= InputControl::RubberBand;
            packet.dragKind = cursor.kind;
        }
    }
}

// Request bits without a row are dropped: AllowNull together with MatchKeywords gives just
// AcceptsEnter.
ZrEdJig::UserInputControls ZrEdJig::controlsOf(unsigned requestControls)
{
    unsigned result = 0;
    for (const auto& control : controls)
        if (requestControls & control.request)
            result |= control.jig;
    return static_cast<UserInputControls>(result);
}

ZrEdJig::UserInputControls ZrEdJig::userInputControls() const
{
    const upacket& packet = m_engine->packet();
    unsigned result = controlsOf(packet.controlBits);
    // Without this flag the extended bits mean nothing and must not be reported.
    if (packet.controlBits & InputControl::HasExtended)
        for (const auto& control : extendedControls)
            if (packet.extendedBits & control.request)
                result |= control.jig;
    return static_cast<UserInputControls>(result);
}

// Replaces the whole set: a control missing from `wanted` is switched off. Bits that belong to no
// row keep their value.
void ZrEdJig::setUserInputControls(int wanted)
{
    upacket& packet = m_engine->packet();
    for (const auto& control : controls) {
        packet.controlBits &= ~control.request;
        if (static_cast<unsigned>(wanted) & control.jig)
            packet.controlBits |= control.request;
    }
    for (const auto& control : extendedControls) {
        packet.extendedBits &= ~control.request;
        // Setting goes through ud_xset() and not straight into `extendedBits`, as the extended
        // part also depends on HasExtended.
        if (static_cast<unsigned>(wanted) & control.jig)
            ud_xset(&packet, static_cast<int>(control.request));
    }
}

ZrEdJigInputData ZrEdJigInputHelper::getInputData(const ZrEdJig& jig)
{
    const DocumentInput* const input = documentInput();
    // The result points to the jig's own packet, not to a copy, so it must not outlive the jig.
    return {&jig.m_engine->packet(), static_cast<short>(input ? input->crosshairDevice : 0)};
}

// Works like acquireDist() with a base point, but also tells the caller how the distance was
// entered.
ZrEdJig::DragStatus ZrEdJigInputHelper::acquireDistanceAndInputType(const ZrEdJig& jig, double& distance,
                                                                    const ZrGePoint3d& basePoint,
                                                                    short& inputType)
{
    return jig.m_engine->acquire(&basePoint, [&](CZrGetUserInput& request) {
        return request.GetDistanceAndInputType(&distance, &inputType);
    });
}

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
