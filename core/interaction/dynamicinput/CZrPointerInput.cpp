/*
 * Shows boxes at the pointer with the prompt, the live numbers of the pointed place and what the
 * user types, and turns typed boxes into one line of command input. setupDynamicInput copies the
 * request; after that refresh and the key handlers go through rebuild, which sizes and fills
 * m_fields, and then paint. A box is Value while it follows the pointer, Edit while it is typed
 * into and Constrained once it is held. applyConstraints bends the pointer's point to the held
 * boxes, and accept joins the boxes to a text for send, which resets the state before the command
 * gets it.
 */
#include "dynamicinput/CZrPointerInput.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "cursor/SnapMarker.h"
#include "cursor/typed_size.h"
#include "database/classic_numbers.h"
#include "database/coordinates.h"
#include "dragging/drag_keys.h"
#include "dragging/ZrDynamicDimManager.h"
#include "dynamicinput/box_picture.h"
#include "dynamicinput/CDynInputState.h"
#include "dynamicinput/CZrDynInput.h"
#include "dynamicinput/message_names.h"
#include "dynamicinput/prompt_parts.h"
#include "geometry/classic_vectors.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "requests/DocumentInput.h"
#include "requests/DrawingView.h"
#include "requests/dynamic_input_mode.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/request_bits.h"
#include "requests/scale_reference.h"
#include "requests/typed_places.h"
#include "requests/typed_sizes.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "settings/preference_block.h"
#include "snapping/TrackingPoints.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewaids/message_names.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/ZrViewport.h"

using namespace ZrDynInput;

namespace
{
constexpr int leastWidth = 50; // of a box, in pixels

// The index counts for points alone. The third box of a distance and an angle would come out as
// Orientation here, which is why rebuild leaves that one to goOnAfter.
DiFieldType computeFieldType(DiValueType value, bool isCartesian, std::size_t index)
{
    switch (value) {
    case PointValue:
        if (isCartesian)
            return index == 1 ? Y : index == 2 ? Z : X;
        return index == 0 ? Distance : Orientation;
    case FactorValue:
    case RealValue: return Real;
    case DistanceValue: return Distance;
    case OrientationValue: return Orientation;
    case AngleValue: return Angle;
    case IntegerValue:
    case ColourValue: return ShortInteger;
    case TextValue: return Text;
    case LongIntegerValue: return LongInteger;
    default: return NoNumber;
    }
}

// Letters are missing on purpose: typeCharacter refuses them, unless a bearing can begin there,
// and so the key stays with the caller. The point lets both ".5" and a filter such as ".xy" begin.
bool startsValue(wchar_t character)
{
    return ZrString(L"0123456789#*+-.@").find(character) != ZrString::npos;
}

// Narrower than startsValue: "@", "#" and "*" announce a place, so they must not turn the boxes
// into a distance along a tracked way.
bool startsNumber(wchar_t character)
{
    return ZrString(L"0123456789+-.").find(character) != ZrString::npos;
}

} // namespace

// Coordinates as they are typed; a distance and an angle in the plane where the pointer moves.
ZrGePoint3d CZrPointerInput::counted(const ZrGePoint3d& local) const
{
    // The sign is asked before the format, since "*" counts in the world whatever the boxes show.
    // localFrom has to decide in the same order, or a point that goes through both comes back
    // changed.
    if (m_modifier == World)
        return inWorld(LocalPoint::ofNumbers(local));
    return isCartesian() ? typedFromLocal(local) : inUserSystem(LocalPoint::ofNumbers(local)).numbers();
}

ZrGePoint3d CZrPointerInput::localFrom(const ZrGePoint3d& counted) const
{
    if (m_modifier == World)
        return LocalPoint::fromWorld(counted).numbers();
    if (isCartesian())
        return localFromTyped(counted);
    // The plain case undoes the user system without whatever typedFromLocal adds for typed
    // coordinates, just as counted does for a distance and an angle.
    ZrGePoint3d local;
    cvutl(counted.data(), local.data());
    return local;
}

CZrPointerInput::CZrPointerInput()
{
    // Without a manager at this moment nothing is registered, and the constructor doesn't try
    // again later.
    if (ZrEdImpInputPointManager* const watched = currentInputPointManager())
        watched->addInputContextReactor(this);
}

CZrPointerInput::~CZrPointerInput() = default;

// Null without a document, and also while the mode is 0 or negative; callers have to test it.
CZrPointerInput* CZrPointerInput::current()
{
    ZrDocGlobals* const globals = dynamicInputMode() > 0 ? GetDocGlobals() : nullptr;
    return globals ? &globals->part<CZrPointerInput>() : nullptr;
}

// Goes to the document's part directly and not through current(), which is null while dynamic
// input is off: the measure would be lost then.
void CZrPointerInput::measureBy(Measure size)
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<CZrPointerInput>().m_measure = std::move(size);
}

// The lambda runs once, while the program's static objects are set up, and hangs the function into
// typedSizeAt. The constant exists for that side effect alone. The hook gets world points, but a
// measure takes local ones, hence the conversion.
[[maybe_unused]] static const bool tellsTypedSizes = [] {
    typedSizeAt = [](const ZrGePoint3d& world) {
        const CZrPointerInput* const input = CZrPointerInput::current();
        return input ? input->measuredAt(LocalPoint::fromWorld(world).numbers()) : std::nullopt;
    };
    return true;
}();

std::optional<double> CZrPointerInput::measuredAt(const ZrGePoint3d& pointer) const
{
    return m_measure ? std::optional(m_measure(pointer)) : std::nullopt;
}

// Mode 1 turns the boxes on, and mode 3 does so unless active sizes take the answer. In mode 2
// they come just by takeOver, whose flag outweighs the rest until reset.
bool CZrPointerInput::isEnabled() const
{
    enum { Off = 0, Pointer = 1, Both = 3 };
    const int mode = dynamicInputMode();
    const ZrDynamicDimManager* const sizes = curDynDimMgr();
    return m_hasTakenOver || mode == Pointer ||
           (mode == Both && !(sizes && sizes->isActive() && sizesAnswer()));
}

// True: sizes stand at the pointer in fields of their own, beside the prompt and its options.
bool CZrPointerInput::isBesideSizes() const
{
    // Asks isEnabled first, so that the two are never true together. With mode 2 and active sizes
    // this holds until takeOver sets its flag; from then on the boxes here take the typing.
    const ZrDynamicDimManager* const sizes = isEnabled() ? nullptr : curDynDimMgr();
    return sizes && sizes->isActive() && dynamicInputMode() > 0;
}

// Null when there are no boxes, for m_focal stays 0 then and would point past the end.
const CZrDynInputData* CZrPointerInput::focal() const
{
    return m_focal < m_fields.size() ? &m_fields[m_focal] : nullptr;
}

void CZrPointerInput::setErrorMessage(const wchar_t* text)
{
    // Keeps the first sentence with its full stop: "Bad point. Try again." becomes "Bad point.".
    // After trimming, a single sentence has no blank behind its stop and stays whole.
    const ZrString whole = ZrString(text).trim();
    const std::size_t end = whole.find(L". ");
    m_error = end == ZrString::npos ? whole : whole.substr(0, end + 1); // the rest is in the command line
    // Remembered so that questionBox shows the error just as long as the same prompt asks.
    m_refusingPrompt = currentPrompt();
}

void CZrPointerInput::showMessages(bool on)
{
    m_showsMessages = on;
    showWords();
}

void CZrPointerInput::questionIsAnswered()
{
    // An error noted under another prompt stays.
    if (m_refusingPrompt == currentPrompt())
        m_error.clear();
}

void CZrPointerInput::requestHasEnded()
{
    reset();
}

// The measure, the typed words and the switch for messages outlive this. m_option and m_hasChosen
// keep old values too, which does no harm: they are read together with m_options, and
// stepThroughOptions sets both when it fills that again.
void CZrPointerInput::reset()
{
    m_fields.clear();
    m_options.clear();
    m_error.clear();
    m_focal = 0;
    m_modifier = NoModifier;
    m_isWorldWay = false;
    m_separator = Separator::None;
    m_hasThird = m_hasTakenOver = m_isAlongWay = false;
    m_request.reset();
    hide();
}

// The values go in by position, so a new member must take the same place here and in
// CDynInputState. The request and the take-over aren't kept: after restoreState the boxes wait for
// setupDynamicInput before they take keys.
void CZrPointerInput::saveState(CDynInputState* state)
{
    *state = {exchangeOpen({}), m_fields,    m_focal, m_modifier, m_isWorldWay, static_cast<int>(m_separator),
              m_hasThird,       m_isAlongWay};
    reset();
}

void CZrPointerInput::restoreState(CDynInputState* state)
{
    // Has to come first, as it would wipe what the lines below put back. The fields are moved out,
    // so one state can be restored once.
    reset();
    exchangeOpen(state->open);
    m_fields = std::move(state->fields);
    m_focal = state->focal;
    m_modifier = state->modifier;
    m_isWorldWay = state->isWorldWay;
    m_separator = static_cast<Separator>(state->separator);
    m_hasThird = state->hasThird;
    m_isAlongWay = state->isAlongWay;
}

bool CZrPointerInput::hide()
{
    m_picture.reset();
    return true;
}

// --- What the boxes hold

bool CZrPointerInput::isCartesian() const
{
    // A typed separator outranks the settings: "5<" means a distance even where DYNPIFORMAT asks
    // for coordinates.
    if (m_separator != Separator::None)
        return m_separator == Separator::Comma;
    // Without a base there is nothing to measure a distance or an angle from, so coordinates are
    // left.
    return !m_hasBase || m_modifier == World || getSysVarInt(L"DYNPIFORMAT");
}

bool CZrPointerInput::isRelative() const
{
    // "@" and "@*" are relative, "#" and a lone "*" are not. Settings count just where no sign was
    // typed.
    if (m_modifier != NoModifier)
        return m_modifier == Relative || m_isWorldWay;
    return m_hasBase && !getSysVarInt(L"DYNPICOORDS");
}

// Values other than points are measured from the last point whatever the sign says. With the last
// point at 10,5 and the pointer at 13,9, a relative point shows 3 and 4, an absolute one 13 and 9.
ZrGePoint3d CZrPointerInput::base() const
{
    return isRelative() || valueType() != PointValue ? counted(lastInputPoint()) : ZrGePoint3d();
}

ZrString CZrPointerInput::signs() const
{
    switch (m_modifier) {
    case Relative: return L"@";
    case Absolute: return L"#";
    case World: return m_isWorldWay ? L"@*" : L"*";
    default: return {};
    }
}

// "@*" is a way along the world's axes; any other second sign takes the place of the first.
void CZrPointerInput::addSign(DiCoordModifier sign)
{
    // Reads the old modifier, so it must stand before the assignment below.
    m_isWorldWay = sign == World && m_modifier == Relative;
    m_modifier = sign;
}

bool CZrPointerInput::dropSign()
{
    if (m_modifier == NoModifier)
        return false;
    // Takes back one sign at a time: "@*" becomes "@", and the next call leaves none. The exchange
    // reads the flag and clears it in one step.
    m_modifier = std::exchange(m_isWorldWay, false) ? Relative : NoModifier;
    return true;
}

DiCoordModifier CZrPointerInput::offeredModifier() const
{
    if (!isEnabled() || !isVisible() || !isAskedForPoint() || m_fields.size() < 2)
        return NoModifier;
    // Where no sign was typed, this names the one that the settings amount to.
    return m_modifier != NoModifier ? m_modifier : isRelative() ? Relative : Absolute;
}

// Unlike addSign it doesn't combine: World set here is a place in the world, even if "@" stood
// before.
void CZrPointerInput::setModifier(DiCoordModifier modifier)
{
    m_modifier = modifier;
    m_isWorldWay = false;
    refresh();
}

std::size_t CZrPointerInput::fieldCount() const
{
    // The boxes of the sizes take the numbers here; what remains at the pointer is the prompt with
    // its options.
    if (isBesideSizes())
        return 0;
    switch (valueType()) {
    case PointValue: {
        // A distance along a tracked way, or a measured size, is a single number although a point
        // is asked for.
        if (m_isAlongWay || showsMeasure())
            return 1;
        // Height gets a box when the pointer is off the plane, counts in the world or SHOWZDYNAMIC
        // wants it. A distance and an angle get a third box only after a second separator was
        // typed, which sets m_hasThird.
        constexpr double flat = 1e-9;
        const bool isHigh =
            std::abs(counted(m_point).z) > flat || m_modifier == World || prefs().SHOWZDYNAMIC;
        return m_hasThird || (isCartesian() && isHigh) ? 3 : 2;
    }
    // No boxes: typeCharacter gives up at once then, and the keys go on to whoever reads them
    // otherwise.
    case SelectionValue:
    case OnlyKeywords:
    case TextValue:
    case NoValue: return 0;
    default: return 1;
    }
}

// One number that the pointer can show.
bool CZrPointerInput::isMeasured() const
{
    return valueType() == DistanceValue || valueType() == FactorValue || valueType() == AngleValue ||
           valueType() == OrientationValue;
}

// A size takes the place of the way to the pointer, until the user types a place.
bool CZrPointerInput::showsMeasure() const
{
    return m_measure && valueType() == PointValue && m_separator == Separator::None &&
           m_modifier == NoModifier;
}

bool CZrPointerInput::asks(unsigned wish) const
{
    // The extended bits count only if the request says that it has them; any one bit of the wish
    // is enough.
    return m_request && m_request->controlBits & InputControl::HasExtended && m_request->extendedBits & wish;
}

// Wherever the drawing begins to count, and whichever way.
bool CZrPointerInput::asksSlope() const
{
    return asks(InputExtended::IsSlope) || turnsOutOfPlane();
}

// Clicks show angles between two directions counter-clockwise: where the drawing counts the other way, these
// have a minus.
CZrPointerInput::Turn CZrPointerInput::turnTo(const ZrGePoint3d& point) const
{
    const ZrGeVector3d way = counted(point) - base();
    const double direction = std::atan2(way.y, way.x);
    // A slope is the bare direction: neither ANGBASE nor ANGDIR touches it.
    if (asksSlope())
        return {fixangle(direction)};
    const double turn = fixangle(direction - getSysVarReal(L"ANGBASE"));
    if (!getSysVarInt(L"ANGDIR"))
        return {turn};
    // Example with ANGBASE 0 and clockwise counting: a pointer 30 degrees counter-clockwise gives
    // -30 for an included angle, while other angles go through fixangle again.
    return {asks(InputExtended::IsIncluded) ? -turn : fixangle(-turn), true};
}

// Of the way to the pointer, in the box of a point. Angles in radians, as they are typed.
double CZrPointerInput::shownInBox(std::size_t index) const
{
    const ZrGeVector3d way = counted(m_point) - base();
    const double flat = std::hypot(way.x, way.y), direction = std::atan2(way.y, way.x);
    if (isCartesian())
        return way[static_cast<int>(index)];
    if (index == 0) { // behind a held angle it is below 0
        // The same rule as in heldWay, so that the box shows what applyConstraints does. With the
        // angle held at 0 and the pointer at -3,4, the cosine is negative and the box shows -5.
        const std::optional<double> angle = held(1);
        return angle && std::cos(direction - *angle) < 0 ? -flat : flat;
    }
    // With ANGBASE at 90 degrees and a direction of 120 the box shows 30; where ANGDIR is set, the
    // difference changes its sign before fixangle.
    if (index == 1)
        return fixangle((direction - getSysVarReal(L"ANGBASE")) * (getSysVarInt(L"ANGDIR") ? -1 : 1));
    // The third box is an angle up from the plane or a plain height. For a way of 3,4,5 the flat
    // part is 5, so it is 45 degrees or 5.
    return m_fields[index].fieldType == ZrDynInput::Orientation ? std::atan2(way.z, flat) : way.z;
}

// With all digits: who types one value and shows the other means the place that the pointer snaps to.
ZrString CZrPointerInput::textToSend(std::size_t index) const
{
    const CZrDynInputData& field = m_fields[index];
    // Typed text goes as the user wrote it; just the boxes that follow the pointer are written out
    // anew.
    if (field.type != Value)
        return field.value;
    const bool isAngle = field.fieldType == ZrDynInput::Orientation;
    // The "r" marks radians, which is what shownInBox returns; without it the number would be read
    // in the drawing's own unit.
    return ZrString::format(isAngle ? L"%.15gr" : L"%.15g", shownInBox(index));
}

// What a click there would give; where it can't say, the prompt's own offer.
ZrString CZrPointerInput::liveText(std::size_t index) const
{
    const ZrGeVector3d way = counted(m_point) - base();
    const auto distance = [&] { return ZrString::format(L"%.12q0", std::hypot(way.x, way.y)); };
    const auto angle = [&] { return ZrString::format(L"%.12q2", fixangle(std::atan2(way.y, way.x))); };
    if (showsMeasure())
        return ZrString::format(L"%.12q0", m_measure(documentInput()->tentativePoint.numbers()));
    // The second box formats the raw direction by q2 and not the result of shownInBox, in which
    // ANGBASE and ANGDIR are already worked in.
    if (valueType() == PointValue) {
        const bool isAngle = m_fields[index].fieldType == ZrDynInput::Orientation;
        return isAngle && index == 1 ? angle()
                                     : ZrString::format(isAngle ? L"%.12q3" : L"%.12q0", shownInBox(index));
    }
    const ZrString offered = partsOf(currentPrompt()).defaultValue;
    // The prompt's offer stands where nothing can be measured: without a base, for a value that
    // pointing doesn't give, or while the pointer is still on the base.
    if (!m_hasBase || (!offered.empty() && (!isMeasured() || way.isZeroLength())))
        return offered;
    switch (valueType()) {
    case DistanceValue:
        return m_measure ? ZrString::format(L"%.12q0", m_measure(documentInput()->tentativePoint.numbers()))
                         : distance();
    // A distance of 50 with a reference of 25 shows as 2.
    case FactorValue: return ZrString::format(L"%.12q6", std::hypot(way.x, way.y) / scaleReference());
    case AngleValue:
        // Slopes and negative angles are formatted as they would be typed; others go as the raw
        // direction, as in the second box of a point.
        if (const double typed = turnTo(m_point).typed; asksSlope() || typed < 0)
            return ZrString::format(L"%.12q3", typed);
        return angle();
    case OrientationValue: return angle();
    default: return {};
    }
}

void CZrPointerInput::setupDynamicInput(upacket* request, bool)
{
    constexpr unsigned measuresFrom = 0x3; // the last point
    // Drops the old request, so that its boxes take no more keys, but still lets showWords show
    // typed words or an error.
    if (!request || valueType() == NoValue) {
        m_request.reset();
        showWords();
        return;
    }
    // A copy, because keys and moves use it long after this call has returned.
    m_request = *request;
    m_hasBase = documentInput()->orthoApplies || (request->controlBits & measuresFrom);
    m_point = documentInput()->tentativePoint.numbers();
    if (isEnabled() || isBesideSizes())
        rebuild();
    else
        hide();
}

// The pointer's point has gone somewhere else since.
bool CZrPointerInput::refresh()
{
    if (!m_request || !(isEnabled() || isBesideSizes()))
        return false;
    // The fields keep their text meanwhile; only the picture goes.
    if (documentInput()->lassoIsDrawn) {
        hide();
        return false;
    }
    m_point = documentInput()->tentativePoint.numbers();
    rebuild();
    return true;
}

// Boxes follow the pointer; those in which the user has typed keep their text.
void CZrPointerInput::rebuild()
{
    // Text in boxes beyond the new count is lost. What fieldCount reads, such as m_hasThird or the
    // separator, has to be set before this.
    m_fields.resize(fieldCount());
    // Fewer boxes may be left than before, and m_focal is used as an index without further tests
    // in typeCharacter and hold.
    m_focal = std::min(m_focal, m_fields.empty() ? 0 : m_fields.size() - 1);
    for (std::size_t i = 0; i < m_fields.size(); ++i) {
        CZrDynInputData& field = m_fields[i];
        field.isFirst = i == 0;
        // goOnAfter has chosen between a height and an angle for this box. Computing it again
        // would turn "5<30,2" into an angle.
        const bool isUp =
            i == 2 && valueType() == PointValue && !isCartesian(); // what it is, the separator said
        if (!isUp)
            field.fieldType = computeFieldType(valueType(), isCartesian(), i);
        field.takesPlace = valueType() == DistanceValue || valueType() == FactorValue ||
                           valueType() == AngleValue || valueType() == OrientationValue;
        const bool isPolarAngle =
            valueType() == PointValue && !isCartesian() && field.fieldType == ZrDynInput::Orientation;
        const bool isInDegrees = getSysVarInt(L"AUNITS") == 0;
        field.protectedTextLeft = isPolarAngle ? L"< " : L"";
        field.protectedTextRight = isPolarAngle && isInDegrees ? rcCoreMsg(Message::DegreeSign) : L"";
        // Type and frame are brought up to date above even for typed boxes; their text isn't
        // touched. liveText below needs the new fieldType, so it comes last.
        if (field.type == Edit || field.type == Constrained)
            continue;
        field.type = Value;
        field.value = liveText(i);
    }
    paint();
}

void CZrPointerInput::paint()
{
    const ZrViewport* const viewport = GetCurVP();
    // Held boxes count as typing too, so the tip of a snap doesn't push them away.
    const bool isTyping =
        std::ranges::any_of(m_fields, [](const CZrDynInputData& field) { return field.type != Value; });
    const ZrString tip = currentSnapMarker()->words();
    const bool hasTipInside = !tip.empty() && getSysVarInt(L"TOOLTIPMERGE");
    if (!tip.empty() && !hasTipInside && !isTyping) { // it stands where the boxes would
        hide();
        return;
    }
    std::vector<InputBox> row;
    // With TOOLTIPMERGE the tip stands in the place of the question, not beside it.
    if (hasTipInside)
        row.push_back({tip});
    else if (getSysVarInt(L"DYNPROMPT") || !m_options.empty())
        row.push_back(questionBox());
    if (m_modifier != NoModifier)
        row.push_back({signs()});
    if (!m_words.text().empty())
        row.push_back({m_words.text(), InputBox::Typing, false, false, leastWidth});
    // The number of boxes before the fields: 2 with a question and a sign. They are cut off below,
    // so that an index in m_fieldPlaces is also one in m_fields, on which onPress relies.
    const auto firstField = static_cast<std::ptrdiff_t>(row.size());
    enum { WhileTyping = 0, ForValues = 1 }; // of DYNPIVIS
    // Typed words take the place of the fields. With DYNPIVIS at 0 the fields wait until one of
    // them is typed into or held.
    if (m_words.text().empty() && (isTyping || getSysVarInt(L"DYNPIVIS") != WhileTyping))
        for (std::size_t i = 0; i < m_fields.size(); ++i)
            row.push_back(fieldBox(i));
    if (row.empty() || !viewport) {
        hide();
        return;
    }
    BoxPicture boxes = paintBoxes(*viewport, row, boxesBelow());
    // While the options are open, the picture stays at its last place.
    if (m_options.empty()) // else the pointer couldn't reach them
        m_place = placeBesideSizes(*viewport, boxes.image);
    // Must happen before the move into m_fieldPlaces, or a press would meet the wrong box.
    boxes.row.erase(boxes.row.begin(), boxes.row.begin() + firstField);
    m_fieldPlaces = std::move(boxes.row);
    m_optionPlaces = m_options.empty() ? std::vector<PixelRect>() : std::move(boxes.column);
    show(m_place, std::move(boxes.image));
}

// At the pointer, or so far to the right that no size is covered.
ZrGePoint3d CZrPointerInput::placeBesideSizes(const ZrViewport& viewport, const Imvel::Image& boxes) const
{
    constexpr int halfText = 16;  // pixels: about an angle, which is what stands near the pointer
    constexpr int fingertip = 40; // pixels
    const ZrGePoint3d pointer = viewport.cvltd(documentInput()->pointerPoint.numbers());
    const DrawingView* const view = currentWindow();
    const bool isHidden = view && view->isFinger(); // below it
    if (!isBesideSizes() && !isHidden)
        return pointer;
    const int away = OverlayPicture::Label().away;
    ZrPoint<int> place = viewport.displayToPixel({pointer.x, pointer.y});
    // The away is added here and taken off again below. With the pointer at y 100 and boxes 20
    // high they cover 140 to 160, clear of the finger.
    if (isHidden)
        place.y += fingertip + away + boxes.height();
    const int top = place.y - away, low = top - boxes.height();
    const std::vector<ZrGePoint3d> sizes =
        isBesideSizes() ? curDynDimMgr()->textPositions() : std::vector<ZrGePoint3d>();
    // One pass in the given order, each text being compared with the place already moved. A text
    // at x 200 that the boxes would cover puts their left edge at 216; the height stays.
    for (const ZrGePoint3d& position : sizes) {
        const ZrGePoint3d seen = viewport.cvwtd(position);
        const ZrPoint<int> text = viewport.displayToPixel({seen.x, seen.y});
        const int left = place.x + away, right = left + boxes.width();
        if (text.x + halfText > left && text.x - halfText < right && text.y + halfText > low &&
            text.y - halfText < top)
            place.x = text.x + halfText - away;
    }
    const ZrGePoint2d free = viewport.pixelToDisplay(place);
    return {free.x, free.y, 0};
}

InputBox CZrPointerInput::questionBox() const
{
    const PromptParts prompt = partsOf(currentPrompt());
    // The text of the error may be there still, but under another prompt it would answer a
    // question that nobody asked.
    const bool showsError =
        !m_error.empty() && m_refusingPrompt == currentPrompt() && !getSysVarInt(L"DYNPIHIDEERRORMSG");
    // A prompt may consist of options alone; then a general question stands for it.
    ZrString question =
        prompt.question.empty() && !prompt.options.empty() ? rcCoreMsg(Message::AnyOption) : prompt.question;
    // The box shows the pointer's number instead of the offer, so the offer is named in the
    // question. With both the same it would stand there twice.
    if (!prompt.defaultValue.empty() && !prompt.options.empty() && isMeasured() && !m_fields.empty() &&
        m_fields[0].value != prompt.defaultValue)
        question += L" <" + prompt.defaultValue + L">"; // Enter still gives that
    return {showsError ? m_error + L"  " + question : question,
            showsError ? InputBox::Warning : InputBox::Plain, false, !prompt.options.empty()};
}

InputBox CZrPointerInput::fieldBox(std::size_t index) const
{
    const CZrDynInputData& field = m_fields[index];
    // Just a box in typing can look refused. A held one shows by its own flag, and the focus
    // matters when nothing is being typed in it.
    const InputBox::Look look =
        field.type == Edit ? field.validity == CZrDynInputData::Invalid ? InputBox::Refused : InputBox::Typing
        : index == m_focal ? InputBox::Focused
                           : InputBox::Plain;
    const bool isCoordinate =
        field.fieldType >= ZrDynInput::X && field.fieldType <= Z && valueType() == PointValue;
    // "< " and the degree sign are left off while typing, because m_line edits the bare value and
    // knows nothing of them.
    const ZrString text = field.text(field.type != Edit);
    // The last entry numbers the axis from 0, or is -1 for none. It relies on X, Y and Z following
    // each other in DiFieldType.
    return {field.type == Edit && index == m_focal ? m_line.shown(text) : text,
            look,
            field.type == Constrained,
            false,
            leastWidth,
            isCoordinate ? field.fieldType - ZrDynInput::X : -1};
}

// The options of the prompt, or what keys do during a drag.
std::vector<InputBox> CZrPointerInput::boxesBelow() const
{
    std::vector<InputBox> column;
    // The options come first and in their order, so that an index in m_optionPlaces is one in
    // m_options as well.
    for (std::size_t i = 0; i < m_options.size(); ++i)
        column.push_back(
            {m_options[i], static_cast<int>(i) == m_option ? InputBox::Focused : InputBox::Plain});
    const ZrEdDraggerKeyInputMonitor* const keys = m_options.empty() ? draggerKeys() : nullptr;
    // One box for each line that has text: "a\n\nb" gives "a" and "b". The loop ends after the
    // piece for which find meets no further line break.
    if (ZrString ways; keys && getSysVarInt(L"DYNPROMPT") && keys->ProcessPromptString(ways))
        for (std::size_t from = 0, end = 0; end != ZrString::npos; from = end + 1) {
            end = ways.find(L'\n', from);
            if (const ZrString line = ways.substr(from, end == ZrString::npos ? end : end - from);
                !line.empty())
                column.push_back({line});
        }
    return column;
}

void CZrPointerInput::show(const ZrGePoint3d& place, Imvel::Image image)
{
    // A picture belongs to one window, so another window needs a new one; otherwise the old one
    // just gets new contents.
    const short window = GetCurVP()->windowNumber(); // the user may go on in another one
    if (!m_picture || window != m_window)
        m_picture = std::make_unique<OverlayPicture>();
    m_window = window;
    m_picture->show({}, {{}, {place.x, place.y}, std::move(image)});
}

void CZrPointerInput::showWords()
{
    const ZrViewport* const viewport = GetCurVP();
    // With boxes in use, paint puts the words in their row; what follows is for words or an error
    // with no boxes around.
    if (m_request && (isEnabled() || isBesideSizes()))
        return paint();
    // Who types on has seen the error, and the words need its place.
    if (!m_words.text().empty())
        m_error.clear();
    const bool showsError = !m_error.empty() && m_showsMessages && !getSysVarInt(L"DYNPIHIDEERRORMSG");
    const ZrString& words = showsError ? m_error : m_words.text();
    if (words.empty() || dynamicInputMode() <= 0 || !viewport ||
        !viewport->PointInViewport(m_pointer.x, m_pointer.y)) {
        hide();
        return;
    }
    const ZrGePoint2d place = viewport->pixelToDisplay(m_pointer);
    show({place.x, place.y, 0},
         paintBoxes(*viewport, {{words, showsError ? InputBox::Warning : InputBox::Typing}}, {}).image);
}

// --- What the user types

bool CZrPointerInput::onExternalChar(unsigned character)
{
    // True tells the caller that the key is used up, false that it goes on its usual way.
    if (!m_request || !isEnabled())
        return false;
    switch (character) {
    case zr::Key::Escape: reset(); return false; // it cancels as ever
    case zr::Key::Enter:
    case zr::Key::Space: return accept();
    case zr::Key::Tab: {
        const bool isBackwards = Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Shift);
        // The test for boxes guards moveFocus, which reads the focal box and divides by their
        // count.
        return !m_fields.empty() && moveFocus(isBackwards ? -1 : 1);
    }
    // Control characters that have no case above are left to the caller.
    default: return character > zr::Key::Space && typeCharacter(static_cast<wchar_t>(character));
    }
}

bool CZrPointerInput::takeOver(const ZrString& text, wchar_t character)
{
    if (!isAskedForPoint())
        return false;
    // Has to precede rebuild: without the flag the sizes may still count as active, and fieldCount
    // would give no boxes.
    m_hasTakenOver = true;
    rebuild();
    // What was already typed goes to the first box before the new character is handled. With "12"
    // and a comma, the comma then holds 12 as the first coordinate.
    if (!text.empty()) {
        m_fields[0].type = Edit;
        m_fields[0].value = text;
    }
    return typeCharacter(character);
}

bool CZrPointerInput::typeCharacter(wchar_t character)
{
    if (m_fields.empty())
        return false;
    CZrDynInputData& field = m_fields[m_focal];
    // The first character replaces what the box shows, be it live or held; later ones are
    // inserted.
    if (field.type != Edit) {
        const bool isUntouched =
            std::ranges::all_of(m_fields, [](const auto& each) { return each.type == Value; });
        const bool followsWay =
            m_focal == 0 && valueType() == PointValue && !currentTrackingPoints()->followed().empty();
        const bool isAngleOfPoint = m_focal > 0 && field.fieldType == ZrDynInput::Orientation;
        const bool isBearing = isAngleOfPoint && (m_separator == Separator::Angle ? isCompassPoint(character)
                                                                                  : startsBearing(character));
        if (!startsValue(character) && !isBearing)
            return false;
        // A number typed while a tracked way is followed means a distance along it, so a single
        // box replaces the others. The call starts over to fetch that box anew, and the flag keeps
        // it from doing so twice.
        if (isUntouched && followsWay && startsNumber(character) && !m_isAlongWay) {
            m_isAlongWay = true;
            rebuild();
            return typeCharacter(character);
        }
        field.type = Edit;
        field.value.clear();
        m_line.toEnd();
        // A sign before a place becomes the modifier, and the box goes on following the pointer.
        // Nothing may use field after rebuild here, since more boxes can move the vector's
        // contents.
        if (const DiCoordModifier modifier = getCoordModifier(ZrString(1, character));
            modifier != NoModifier && (m_fields.size() > 1 || showsMeasure()) && m_focal == 0) {
            addSign(modifier);
            field.type = Value;
            rebuild();
            return true;
        }
    } else if ((character == L',' || character == L'<') && valueType() == PointValue &&
               goOnAfter(character)) {
        return true;
    }
    m_line.insert(field.value, character);
    // Not strict, so that an unfinished number isn't marked as wrong while it is typed; goOnAfter
    // and hold check strictly.
    field.validate(&*m_request, false, false);
    paint();
    return true;
}

// The separator also says what the boxes mean. In the last of three it is text.
bool CZrPointerInput::goOnAfter(wchar_t separator)
{
    constexpr std::size_t most = 3;
    // One box for a distance or a size isn't the last of a place: becomePlace opens the other
    // boxes first.
    const bool isLast = !m_isAlongWay && !showsMeasure() && m_focal + 1 == m_fields.size();
    if (isLast && m_fields.size() == most)
        return false;
    // A copy takes the type that the separator implies, so that a refusal leaves the box's own
    // type as it was. The check passes over keywords, since a separator can't follow one.
    CZrDynInputData typed = m_fields[m_focal];
    typed.fieldType = separator == L',' ? ZrDynInput::X : ZrDynInput::Distance;
    if (typed.validate(&*m_request, true, true) != CZrDynInputData::Valid) {
        m_fields[m_focal].validity = CZrDynInputData::Invalid;
        return false;
    }
    // Only the first separator decides between coordinates and distance with angle. In "5<30,2"
    // the comma adds a height and doesn't turn the rest into coordinates.
    if (m_focal == 0)
        m_separator = separator == L',' ? Separator::Comma : Separator::Angle;
    m_fields[m_focal].type = Constrained;
    // Together with the separator above this must be set before becomePlace, for fieldCount reads
    // both and the next box has to exist before m_focal moves on to it.
    m_hasThird = m_hasThird || isLast;
    becomePlace();
    ++m_focal;
    // "5<30,2" ends in a height, "5<30<45" in an angle upwards.
    if (m_focal == 2)
        m_fields[m_focal].fieldType = separator == L',' ? Z : ZrDynInput::Orientation;
    rebuild();
    return true;
}

// Who goes on to another box means no distance along the way after all.
void CZrPointerInput::becomePlace()
{
    m_isAlongWay = false;
    m_fields.resize(fieldCount());
}

bool CZrPointerInput::hold()
{
    CZrDynInputData& field = m_fields[m_focal];
    if (field.type != Edit)
        return true;
    // Beside other boxes a keyword makes no sense, so keywords are looked for only in a lone box.
    const auto validity = field.validate(&*m_request, true, m_fields.size() > 1);
    if (validity == CZrDynInputData::Invalid) {
        m_line.refuse();
        paint();
        return false;
    }
    // An emptied box goes back to following the pointer instead of holding nothing.
    field.type = validity == CZrDynInputData::Empty ? Value : Constrained;
    return true;
}

bool CZrPointerInput::moveFocus(int step)
{
    // True although the focus stays: the key has done its work by marking the box as refused.
    if (!hold())
        return true;
    becomePlace();
    const int count = static_cast<int>(m_fields.size());
    // Goes round at both ends: from box 0 of 3, one step back gives (0 - 1 + 3) % 3 = 2. Adding
    // the count once is enough as long as a step isn't longer than that.
    m_focal = static_cast<std::size_t>((static_cast<int>(m_focal) + step + count) % count);
    rebuild();
    if (hasConstraints())
        lookAgain();
    return true;
}

bool CZrPointerInput::onExternalKeyDown(unsigned key)
{
    // Also beside sizes, where there are no boxes but the options can still be stepped through.
    if (!m_request || !(isEnabled() || isBesideSizes()))
        return false;
    switch (key) {
    case zr::Key::Down: return stepThroughOptions(1);
    case zr::Key::Up: return stepThroughOptions(-1);
    default: return edit(key);
    }
}

// A held value goes as a whole.
bool CZrPointerInput::edit(unsigned key)
{
    const bool isTyped = m_focal < m_fields.size() && m_fields[m_focal].type != Value;
    // Before anything is typed in the first box, Backspace takes back the sign in front of it.
    if (!isTyped && m_focal == 0 && key == zr::Key::Backspace && dropSign()) {
        rebuild();
        return true;
    }
    if (!isTyped)
        return false;
    CZrDynInputData& field = m_fields[m_focal];
    const bool isHeld = field.type == Constrained;
    // m_line may still stand where another box left it.
    if (isHeld)
        m_line.toEnd();
    // Keys that m_line doesn't know leave the box held, and the caller may use them.
    if (!m_line.press(field.value, key))
        return false;
    if (isHeld && (key == zr::Key::Backspace || key == zr::Key::Delete))
        field.value.clear();
    field.type = Edit;
    field.validate(&*m_request, false, false);
    paint();
    return true;
}

// The first press down shows them, with the prompt's own offer marked; up from the first one puts them away.
bool CZrPointerInput::stepThroughOptions(int step)
{
    if (Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Control) || (m_options.empty() && step < 0))
        return false; // earlier inputs come back instead
    if (m_options.empty()) {
        const PromptParts prompt = partsOf(currentPrompt());
        m_options = prompt.options;
        const auto offered = std::ranges::find(m_options, prompt.defaultValue);
        // With no offer among the options nothing is marked, and -1 makes the next press down land
        // on the first.
        m_option = offered == m_options.end() ? -1 : static_cast<int>(offered - m_options.begin());
        // A mark that merely shows the offer isn't a choice: Enter must not send it, which
        // acceptOption checks.
        m_hasChosen = false;
        if (m_options.empty())
            return false;
    } else if (m_option + step < 0) {
        m_options.clear();
    } else {
        // Stops at the last option instead of going round.
        m_option = std::min(m_option + step, static_cast<int>(m_options.size()) - 1);
        m_hasChosen = true;
    }
    paint();
    return true;
}

// --- What the user points at

static int placeAt(const std::vector<PixelRect>& places, const ZrPoint<int>& at)
{
    const auto found =
        std::ranges::find_if(places, [&](const PixelRect& place) { return place.contains(at.x, at.y); });
    return found == places.end() ? -1 : static_cast<int>(found - places.begin());
}

int CZrPointerInput::optionAt(const ZrPoint<int>& pixel) const
{
    // Needs the picture, since the places count inside its label and not in the window.
    return m_picture && !m_options.empty() ? placeAt(m_optionPlaces, m_picture->inLabel(pixel)) : -1;
}

void CZrPointerInput::onMove(const ZrPoint<int>& pixel)
{
    m_pointer = pixel;
    if (!m_request && (!m_words.text().empty() || !m_error.empty())) {
        m_error.clear(); // the user has something else in mind
        showWords();
    }
    const int under = optionAt(pixel);
    if (under < 0 || under == m_option)
        return;
    m_option = under;
    // Pointing counts as choosing, so Enter sends the option under the pointer.
    m_hasChosen = true;
    paint();
}

// A press beside the options puts them away, and counts as ever.
bool CZrPointerInput::onPress(const ZrPoint<int>& pixel)
{
    if (!m_request || !(isEnabled() || isBesideSizes()) || !m_picture)
        return false;
    if (const int option = optionAt(pixel); option >= 0) {
        // typedFormOf has to be done before send empties m_options.
        send(typedFormOf(m_options[static_cast<std::size_t>(option)]));
        return true;
    }
    const int field = placeAt(m_fieldPlaces, m_picture->inLabel(pixel));
    m_options.clear();
    // The caller handles the press as usual, for instance as the point itself.
    if (field < 0)
        return false;
    return moveFocus(field - static_cast<int>(m_focal));
}

// --- What the command gets

// An option ("2P"), some coordinates of a point to come (".xy"), or what only the command can read (ZOOM's
// "2x").
bool CZrPointerInput::passOn(const ZrString& text)
{
    CZrDynInputData typed;
    typed.value = text;
    const auto meant = typed.validate(&*m_request, true, false);
    const bool isOption = meant == CZrDynInputData::OneKeyword || meant == CZrDynInputData::SeveralKeywords;
    // ".xy" is a filter, "." alone and ".5" are not.
    const bool isFilter =
        text.size() > 1 && text.front() == L'.' && text.find_first_not_of(L"xyzXYZ", 1) == ZrString::npos;
    const bool isRead = isFilter || m_request->controlBits & InputControl::ArbitraryText;
    // Options pass for whatever is asked. Filters pass for points and measured values, free text
    // just for points whose request allows it.
    if (!isOption && !(isAskedForPoint() && isRead) && !(isMeasured() && isFilter))
        return false;
    send(text);
    return true;
}

bool CZrPointerInput::acceptOption()
{
    // m_hasChosen is set only while m_option is 0 or more, so the index below is valid.
    const bool isChosen = m_hasChosen && !m_options.empty();
    if (isChosen)
        send(typedFormOf(m_options[static_cast<std::size_t>(m_option)]));
    return isChosen;
}

bool CZrPointerInput::accept()
{
    if (acceptOption())
        return true;
    ZrString text;
    // Nothing typed: Enter goes on to the prompt, which can then use its own offer.
    if (m_fields.empty() || !getInputWndContents(text))
        return false;
    // Equal only if a single box without a sign makes up the answer; "@3,4" never gets here as an
    // option.
    if (text == m_fields[0].value && passOn(text))
        return true;
    // The text must be made before hold. Afterwards a lone "5" would count as a held coordinate
    // and get the pointer's second one, instead of going as a distance.
    if (hold())
        send(text);
    return true;
}

ZrString CZrPointerInput::heldAnswer() const
{
    return m_fields.size() == 1 && m_fields[0].type == Constrained ? m_fields[0].value : ZrString();
}

bool CZrPointerInput::getInputWndContents(ZrString& text) const
{
    // Ends at the last box with typed text. Untouched boxes before it are filled in from the
    // pointer by textToSend.
    std::size_t used = 0;
    for (std::size_t i = 0; i < m_fields.size(); ++i)
        if (m_fields[i].type != Value && !m_fields[i].value.empty())
            used = i + 1;
    if (!used) {
        text = signs(); // "@" alone is the last point
        return !text.empty();
    }
    const bool isNumberAnswer =
        NumbersAreSizes::areSo() || (m_request && m_request->controlBits & InputControl::ArbitraryText);
    const bool isHeldCoordinate = m_fields[0].type == Constrained && m_fields.size() > 1 && isCartesian();
    // Who typed 3 and went on by Tab means a coordinate. One number alone would be taken as a
    // distance, so the second is sent with it.
    if (used == 1 && isHeldCoordinate && !isNumberAnswer) // the pointer gives the other one
        used = 2;
    text = m_fields[0].value;
    if (used == 1) // a number alone goes where the pointer is
        return true;
    text = textToSend(0);
    const bool hasPrefix = getCoordModifier(ZrString(1, text.front())) != NoModifier;
    // "#" is dropped, as the text without a sign already stands for an absolute place. Otherwise
    // the sign in force goes in front: 3 and 4 become "@3,4" when relative.
    if (hasPrefix && text.front() == L'#')
        text = text.substr(1);
    else if (!hasPrefix)
        text = (m_modifier == World ? signs() : ZrString(isRelative() ? L"@" : L"")) + text;
    // A distance of 5 at 30 with a height of 2 is joined to "5<30,2"; the comma stands before
    // whatever isn't an angle.
    for (std::size_t i = 1; i < used; ++i)
        text += (!isCartesian() && m_fields[i].fieldType == ZrDynInput::Orientation ? L"<" : L",") +
                textToSend(i);
    return true;
}

void CZrPointerInput::send(const ZrString& text)
{
    // Empties the boxes before the command can ask its next question. The text must therefore not
    // refer into m_fields or m_options.
    reset();
    GetActiveCmdThroat()->stuff_keyboard(text + L"\n", true, false);
}

// --- What the pointer keeps to

bool CZrPointerInput::hasConstraints() const
{
    return std::ranges::any_of(m_fields, [](const auto& each) { return each.type == Constrained; });
}

// Empty too when the held text isn't a complete number, such as an option.
std::optional<double> CZrPointerInput::held(std::size_t index) const
{
    double value = 0;
    const bool isHeld = index < m_fields.size() && m_fields[index].type == Constrained &&
                        m_fields[index].numericValue(value, true);
    return isHeld ? std::optional(value) : std::nullopt;
}

void CZrPointerInput::applyConstraints(double* point)
{
    if (valueType() != PointValue || !hasConstraints())
        return;
    const ZrGePoint3d from = base();
    ZrGePoint3d place = counted({point[0], point[1], point[2]});
    // A lone box holds a distance along the way, so it takes the other branch even where
    // coordinates are shown.
    if (isCartesian() && m_fields.size() > 1) {
        // With the last point at 10,5 and a relative 3 held in the first box, x is 13 while y
        // stays with the pointer.
        for (int i = 0; i < 3; ++i)
            if (const auto value = held(static_cast<std::size_t>(i)))
                place[i] = from[i] + *value;
    } else {
        ZrGeVector3d way = place - from;
        // A snap onto the base leaves no direction, so the unsnapped pointer gives it. If that is
        // on the base as well, the point stays as it is.
        if (way.isZeroLength()) // it snaps to where the way begins
            way = counted(documentInput()->pointerPoint.numbers()) - from;
        if (way.isZeroLength())
            return;
        place = from + heldWay(way);
    }
    if (held(2)) // it counts from above, too, as behind a filter
        currentInputPointManager()->pointInfo().history |= PointHistory::FilteredCoordinates;
    // Back to the system in which the point came, by the same modifier and format that counted
    // used above.
    std::copy_n(localFrom(place).data(), 3, point);
}

// As long and in the direction that the boxes say; what they leave open, the pointer shows.
ZrGeVector3d CZrPointerInput::heldWay(ZrGeVector3d way) const
{
    const auto length = held(0), angle = held(1);
    if (!saysHeight())
        way.z = 0;
    // Keeps the direction: a way of 3,4 with 10 held becomes 6,8. A negative length points the
    // other way.
    if (length && !angle)
        return way.isZeroLength() ? way : way * (*length / way.length());
    if (angle) {
        // The pointer may be on the far side of the held direction. With the angle at 0 and a way
        // of -3,4 the distance is -5, so the point goes to -5,0 and not to the side away from the
        // pointer.
        const bool isBehind = way.x * std::cos(*angle) + way.y * std::sin(*angle) < 0;
        const double shown = std::hypot(way.x, way.y), flat = length.value_or(isBehind ? -shown : shown);
        way.set(flat * std::cos(*angle), flat * std::sin(*angle), length ? 0 : way.z);
    }
    // A held height replaces z as it is, whatever was scaled before.
    if (const auto height = held(2); height && m_fields[2].fieldType == Z)
        way.z = *height;
    else if (double up = 0; height && getang(m_fields[2].value, AngleMode::Units, &up))
        way.set(way.x * std::cos(up), way.y * std::cos(up), std::hypot(way.x, way.y) * std::sin(up));
    return way;
}
