/*
 * Asks for the place, factors and angle of a block, and for a grid where one is wanted, and turns
 * the answers into a block reference. The constructor settles how units and factors are treated,
 * preset() fills in what is known beforehand, and ask() goes through the questions still open in a
 * fixed order. The answers collect in members from which reference() builds the object, so the
 * picture while dragging and the final result come from the same computation. The place has to
 * come first, because factors and angle are measured from it.
 */
#include "blocks/private/BlockPlacement.h"

#include <cmath>

#include "application/alerts.h"
#include "application/say.h"
#include "base/ZrScopeGuard.h"
#include "blocks/block_units.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/attribute_values.h"
#include "blocks/private/insert_zoom.h"
#include "commandloop/editing_services.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/annotative_objects.h"
#include "database/blocks/block_contents.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/dynamic_blocks.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMInsertBlock.h"
#include "drawing/new_curves.h"
#include "geometry/classic_vectors.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "regeneration/append.h"
#include "regeneration/layer_colours.h"
#include "reporting/usage_client.h"
#include "requests/input_records.h"
#include "requests/last_point.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "requests/ZrEdJig.h"
#include "runtime/units.h"
#include "variables/system_variables.h"

namespace
{
constexpr double smallestFactor = 1e-10;

// Enter: the usual one. False: cancelled.
bool askFactor(unsigned question, double& factor, double usual)
{
    // A number that is too small brings the question back. By the time false is returned, the
    // caller's factor may have been overwritten, so it counts only after true.
    while (askDistance(question, factor, {.byDefault = usual, .notZero = true, .isFactor = true}).isGiven()) {
        if (std::abs(factor) > smallestFactor)
            return true;
        say(Message::FactorTooSmall);
    }
    return false;
}

// For those who count which options are used.
void logOption(const wchar_t* name)
{
    zrtallyUtil()->waypointReachedWithStringAtt(L"WayPoint.Block", L"State.Block",
                                                L"Attribute.BlockInsertOptionChangedFromCommandLine",
                                                ZrString(name) + L"_PARAM_CHANGED_IN_COMMAND_LINE");
}

bool askYes(unsigned question, bool usual, bool& answer)
{
    const Answer given = askYesNo(question, usual);
    answer = given.is(L"Yes");
    return !given.isCancelled();
}
} // namespace

// Settles m_unitFactor in one of three ways: 1 for an annotative block, else the factor handed in,
// else the one converted from units. If the block record can't be opened, choice.file must be set,
// since units and annotation are then read from it.
BlockPlacement::BlockPlacement(const BlockChoice& choice, std::optional<double> unitFactor)
    : m_block(choice.block), m_onEarth(choice.onEarth), m_points(choice.block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(choice.block);
    const int units = block ? block->blockInsertUnits() : choice.file->insunits();
    m_hasSameFactors = block && block->blockScaling() == ZrDbBlockTableRecord::kUniform;
    m_isOfReference = block && block->isFromExternalReference();
    m_isDynamic = m_warnsOfStretching = !ZrDbEvalGraph::ofBlock(m_block).isNull();
    const bool isOfSheetSize = block ? zrdbIsAnnotative(m_block) : choice.file->annotativedwg();
    // A factor handed in is final and skips the conversion with its message. An annotative block
    // goes on regardless, to end with a factor of 1.
    if (unitFactor && !isOfSheetSize) {
        m_unitFactor = *unitFactor;
        return;
    }
    const bool isConverted = zredGetUnitsConversion(units, m_unitFactor);
    ZrString unit;
    if (isConverted && muttering() && zredGetUnitsValueString(units, unit) == Zorv::eOk)
        say(isOfSheetSize ? Message::BlockUnit : Message::BlockUnits, unit, m_unitFactor);
    if (!isOfSheetSize)
        return;
    // The converted factor served only for the message above. Different factors are allowed from
    // here on, even if the block record asks for uniform ones.
    m_unitFactor = 1;
    m_hasSameFactors = false;
    zredInvokeAnnoSelectScaleDlg();
}

// A set bit for place, factors or angle means that the value is still to be asked for, so the
// flags that call it known are the inverse. It relies on the constructor's m_unitFactor and only
// adds to its m_hasSameFactors.
void BlockPlacement::preset(const ZrDragInsert& drop)
{
    const unsigned prompts = drop.prompts;
    // A point in the block's units is scaled from the origin: with a unit factor of 25.4, 2,1,0
    // becomes 50.8,25.4,0. Otherwise it is taken as it stands.
    m_place = LocalPoint() +
              LocalVector::ofNumbers(drop.point.asVector()) * (drop.isPointOfBlock ? m_unitFactor : 1);
    m_factors = drop.scale;
    m_angle = angleFromPlane(drop.rotation);
    m_axes = drop.axes;
    m_asksBriefly = !drop.asksAsInsert;
    m_hasPlace = !(prompts & InsertPrompt::Place);
    m_hasFactors = !(prompts & InsertPrompt::Factors);
    m_hasAngle = !(prompts & InsertPrompt::Angle);
    m_hasSameFactors |= (prompts & InsertPrompt::SameFactors) != 0;
    m_warnsOfStretching &= !m_hasFactors;
    m_isInPieces = prompts & InsertPrompt::InPieces;
    m_repeats = prompts & InsertPrompt::Repeat;
    m_asksFactorsAgain = prompts & InsertPrompt::FactorsEachTime;
    m_asksAngleAgain = prompts & InsertPrompt::AngleEachTime;
    if (m_hasFactors && m_hasSameFactors)
        m_factors.sy = m_factors.sz = m_factors.sx;
}

// A question is put only while its value is unknown, and the first one that fails ends the round
// with false. PlaceOnly returns before the flags for factors and angle are set anew, so a later
// full round still asks for what is open.
bool BlockPlacement::ask(Asks what)
{
    if (!m_hasPlace && !askPlace())
        return false;
    if (what == Asks::PlaceOnly)
        return true;
    if (!m_hasFactors && !askFactors())
        return false;
    // Signs don't count as stretching: 2,-2,2 only mirrors the block, while 2,2,1 brings the
    // message. The round goes on either way.
    const double x = std::abs(m_factors.sx);
    if (m_warnsOfStretching && (x != std::abs(m_factors.sy) || x != std::abs(m_factors.sz)))
        say(Message::StretchesDynamicBlock);
    if ((!m_hasAngle && !askAngle(Message::AskInsertAngle)) || (what == Asks::GridToo && !askGrid(m_grid)))
        return false;
    // Prepares the next round of a repeated insertion: values that aren't wanted anew stay in the
    // members and count as known from now on.
    m_hasFactors = !m_asksFactorsAgain;
    m_hasAngle = !m_asksAngleAgain;
    return true;
}

bool BlockPlacement::askForPieces()
{
    if (!askPoint(Message::AskPiecesPoint, m_place).isGiven() ||
        !askFactor(Message::AskInsertScale, m_factors.sx, 1) || !askAngle(Message::AskInsertAngle))
        return false;
    m_factors.sy = m_factors.sx;
    m_factors.sz = std::abs(m_factors.sx);
    return true;
}

// Replaces the normal and rotation that reference() has set just before, so m_axes must hold a
// value. Rotation is measured in the plane of the normal, which is why the X axis is first brought
// into that plane's coordinates and only then measured.
void BlockPlacement::turnToAxes(ZrDbBlockReference& made) const
{
    ZrGePoint3d origin;
    ZrGeVector3d x, y, z;
    (csps->toWorld() * *m_axes).getCoordSystem(origin, x, y, z);
    if (z.isEqualTo(ZrGeVector3d::kZAxis))
        z = ZrGeVector3d::kZAxis; // what went into a slanted system and out again lies flat as before
    const ZrGeVector3d along = ZrGeMatrix3d::worldToPlane(z) * x;
    made.setNormal(z);
    made.setRotation(inOneTurn(std::atan2(along.y, along.x)));
}

// Builds a new object from the present answers and changes no member, so it can run again and
// again while the pointer moves. The caller owns the result.
std::unique_ptr<ZrDbBlockReference> BlockPlacement::reference() const
{
    std::unique_ptr<ZrDbBlockReference> made;
    if (m_grid.rows > 1 || m_grid.columns > 1)
        made = std::make_unique<ZrDbMInsertBlock>(ZrGePoint3d(), m_block, m_grid.columns, m_grid.rows,
                                                  m_grid.columnStep, m_grid.rowStep);
    else
        made = std::make_unique<ZrDbBlockReference>(ZrGePoint3d(), m_block);
    // Plane and height have separate flags because Z may be typed while X and Y are shown with the
    // pointer. A typed 2 with a unit factor of 25.4 gives 50.8, but a 2 shown with the pointer is
    // measured in the drawing and stays 2.
    const double plane = m_isPlaneInBlockUnits ? m_unitFactor : 1;
    const double height = m_isHeightInBlockUnits ? m_unitFactor : 1;
    made->setNormal(planeNormal());
    made->setBlockScale({m_factors.sx * plane, m_factors.sy * plane, m_factors.sz * height});
    made->setRotation(angleInPlane(m_aligned.value_or(m_angle)));
    if (m_axes)
        turnToAxes(*made);
    addCurrentScale(*made);
    made->setPosition(inWorld(m_place));
    // Shifts the block so that m_base lies on m_place. As a vector the base is scaled and turned
    // but not moved: base 1,0,0 with factor 2, no turn and place 10,0,0 gives position 8,0,0.
    // Normal, scale and rotation must be set before this.
    made->setPosition(inWorld(m_place) - made->blockTransform() * m_base.asVector());
    return made;
}

std::unique_ptr<ZrDbBlockReference> BlockPlacement::finalReference()
{
    std::unique_ptr<ZrDbBlockReference> made = reference();
    m_proposals.confirm(*made);
    return made;
}

std::unique_ptr<ZrDbBlockReference> BlockPlacement::preview()
{
    if (!factorsAreUsable())
        return nullptr;
    std::unique_ptr<ZrDbBlockReference> shown = reference();
    showAttributes(*shown);
    m_proposals.predict(inWorld(m_place), *shown);
    return shown;
}

// Gives the block's present transform, or nothing while a factor is too small or m_proposals is
// valid. It comes from a temporary reference, so it agrees with what preview() builds.
std::optional<ZrGeMatrix3d> BlockPlacement::shownPlace() const
{
    return factorsAreUsable() && !m_proposals.isValid() ? std::optional(reference()->blockTransform())
                                                        : std::nullopt;
}

// ---- The place, with all that can be said before

bool BlockPlacement::askPlace()
{
    updateLayerColors(); // the block may just have come from its file, with layers that are off
    for (;;) {
        const Answer answer = askPlaceOrOption();
        if (answer.isGiven()) {
            // The exchange lets the zoom be tried only once. If zoomWhileInsert() returns true,
            // the point just given is not accepted but asked for again, with the short prompt.
            if (std::exchange(m_hasZoomed, true) || !zoomWhileInsert(*reference(), inWorld(m_place)))
                return true;
            m_asksBriefly = true;
        } else if (answer.is(L"Geographic")) {
            if (takePlaceOnEarth())
                return true;
        } else if (!answer.isOption() || !takeOption(answer)) {
            return false;
        }
    }
}

Answer BlockPlacement::askPlaceOrOption()
{
    const unsigned question = m_hasSameFactors ? Message::AskPlaceOfUniform
                              : m_isOfReference
                                  ? (m_onEarth ? Message::AskReferenceOrEarth : Message::AskReferencePoint)
                              : m_onEarth ? Message::AskPointOrEarth
                                          : Message::AskInsertPoint;
    const InsertionPoints::Watch watch(m_points);
    return askByReading(
        {rcCoreMsg(m_asksBriefly ? Message::AskPiecesPoint : question), rcCoreOptions(question)},
        [this](Reading& input) { samplePlace(input); },
        {.control = InputControl::ThreeDimensionalPoint,
         .extended = InputExtended::DynamicUcs,
         .preview = [this] { return preview(); },
         .moved = [this] { return shownPlace(); },
         .isNeeded = !m_repeats}); // Enter ends it
}

void BlockPlacement::samplePlace(Reading& input)
{
    const LocalPoint before = m_place;
    const bool isGiven = input.point(m_place);
    if (const auto base = m_points.takeChange())
        m_base = *base;
    // Forgotten with each sample, or an old alignment would go on turning the block after the
    // pointer has left the object.
    m_aligned.reset();
    if (const auto aligned = m_points.alignment(); aligned && isGiven) {
        m_place = aligned->place;
        m_aligned = aligned->angle;
    }
    if (!(m_place == before) && !m_proposals.takesNextSample())
        m_proposals.clear();
}

bool BlockPlacement::takeOption(const Answer& option)
{
    if (option.is(L"Rotate")) { // it counts for all places, unless each has its own
        logOption(L"ROTATION_ANGLE");
        // When each place asks for its own angle, the one given here serves only the preview, and
        // ask() comes back to it.
        m_hasAngle = !m_repeats || !m_asksAngleAgain;
        return askAngle(Message::AskInsertAngle);
    }
    if (option.is(L"PRotate")) {
        logOption(L"ROTATION_ANGLE");
        return askAngle(Message::AskShownAngle);
    }
    if (option.is(L"Basepoint")) {
        logOption(L"BASE_POINT");
        return askBase();
    }
    if (option.is(L"Explode"))
        return askYes(Message::AskExplode, true, m_isInPieces);
    return option.is(L"REpeat") ? askRepeat() : askFactorOption(option);
}

// The values of the options with a P are shown while the block is placed, and asked for again.
bool BlockPlacement::askFactorOption(const Answer& option)
{
    const struct {
        const wchar_t* option;
        unsigned question;
        double* factor;
        bool isFinal;
        const wchar_t* counted;
    } asked[] = {{L"Scale", Message::AskInsertScale, &m_factors.sx, true, L"UNIFORM_SCALE"},
                 {L"PScale", Message::AskShownScale, &m_factors.sx, m_hasSameFactors, L"UNIFORM_SCALE"},
                 {L"X", Message::AskXFactor, &m_factors.sx, true, L"X_FACTOR"},
                 {L"PX", Message::AskShownX, &m_factors.sx, false, L"X_FACTOR"},
                 {L"Y", Message::AskYFactor, &m_factors.sy, true, L"Y_FACTOR"},
                 {L"PY", Message::AskShownY, &m_factors.sy, false, L"Y_FACTOR"},
                 {L"Z", Message::AskZFactor, &m_factors.sz, true, L"Z_FACTOR"},
                 {L"PZ", Message::AskShownZ, &m_factors.sz, false, L"Z_FACTOR"}};
    const auto* const row = option.rowIn(asked);
    if (!row)
        return false;
    logOption(row->counted);
    const bool isKnown = askFactor(row->question, *row->factor, 1);
    if (option.is(L"Scale") || option.is(L"PScale"))
        m_factors.sy = m_factors.sz = m_factors.sx;
    m_factors.sz = std::abs(m_factors.sz);
    // One final factor settles all three, the others keeping their present values. With |= a P
    // option can't reopen factors that were settled before.
    m_hasFactors |= isKnown && row->isFinal;
    evenOut();
    return isKnown;
}

namespace
{
// Not by a way from another point, nor as the place where something is to be snapped to.
bool isTypedAsCoordinates(unsigned how)
{
    // The three bits are tested together, so a point that also carries the Distance or
    // ObjectSnapped bit fails even though it was typed.
    constexpr int ways = PointHistory::Typed | PointHistory::Distance | PointHistory::ObjectSnapped;
    return (currentInputPointManager()->pointInfo().history & ways) == PointHistory::Typed &&
           !(how & InputResult::Relative);
}

// A height that wasn't typed counts as 0, not as that of the current plane: 3,4 gives 3,4,0, while
// 3,4,5 keeps its 5.
ZrGePoint3d withoutHeightOfPlane(const UserPoint& typed, unsigned how)
{
    return {typed.x, typed.y, how & InputResult::HasZ ? typed.z : 0};
}
} // namespace

// The block lies in the drawing meanwhile, where the pointer was, so that the place can snap to it.
// Coordinates that are typed can't mean that: they are the block's own, as it was drawn.
bool BlockPlacement::askBase()
{
    std::unique_ptr<ZrDbBlockReference> shown = reference();
    const ZrDbBlockReference* const inDrawing = shown.get();
    ZrGeMatrix3d toBlock = shown->blockTransform();
    // The inverse is tried first, so if there is none, nothing has been added that would need
    // removing.
    if (!toBlock.invert() || !addToDrawing(std::move(shown)))
        return false;
    const ZrDbObjectId id = inDrawing->objectId();
    const ZrScopeGuard keepsLast([before = lastPoint()] { setLastPoint(before); });
    setLastPoint(m_place); // "@" counts from the present one
    LocalPoint place = m_place;
    unsigned how = 0;
    const bool isGiven =
        askPoint(Message::AskInsertBase, place, {.onlyMeasures = true, .how = &how}).isGiven();
    delent(id);
    if (isGiven) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(m_block);
        // The base is kept as an offset from the block's origin, as reference() needs it. With an
        // origin of 1,1,0, typed 3,4 gives 2,3,0. A picked point first goes through the inverse
        // transform, from the world into the block.
        m_base = (isTypedAsCoordinates(how) ? withoutHeightOfPlane(inUserSystem(place), how)
                                            : toBlock * inWorld(place)) -
                 (block ? block->origin() : ZrGePoint3d()).asVector();
    }
    m_points.selectBase();
    return isGiven;
}

bool BlockPlacement::askRepeat()
{
    // Cleared first, so that a No to repeating leaves neither set, since the two questions that
    // follow are then skipped.
    m_asksFactorsAgain = m_asksAngleAgain = false;
    return askYes(Message::AskRepeat, true, m_repeats) &&
           (!m_repeats || (askYes(Message::AskScaleAgain, false, m_asksFactorsAgain) &&
                           askYes(Message::AskAngleAgain, false, m_asksAngleAgain)));
}

bool BlockPlacement::takePlaceOnEarth()
{
    if (!m_onEarth) {
        say(Message::NotOnEarth);
        return false;
    }
    m_place = LocalPoint::fromWorld(m_onEarth->base);
    m_angle = angleFromPlane(m_onEarth->rotation);
    m_factors = {m_onEarth->scale, m_onEarth->scale, m_onEarth->scale};
    // A base chosen earlier is given up for the block's origin, and the scale is used as it
    // stands, without the unit factor.
    m_base = {};
    m_isPlaneInBlockUnits = m_isHeightInBlockUnits = false;
    return m_hasFactors = m_hasAngle = true;
}

// ---- How large

bool BlockPlacement::factorsAreUsable() const
{
    return std::min({std::abs(m_factors.sx), std::abs(m_factors.sy), std::abs(m_factors.sz)}) >
           smallestFactor;
}

bool BlockPlacement::acceptsFactors() const
{
    if (!factorsAreUsable())
        say(Message::FactorTooSmall);
    return factorsAreUsable();
}

// Factors that differ by what calculators lose become one: such a block counts as not stretched.
void BlockPlacement::evenOut()
{
    const double x = std::abs(m_factors.sx), y = std::abs(m_factors.sy), z = std::abs(m_factors.sz);
    if (x == y || !fuzzeq(x, y))
        return;
    // The geometric mean favours neither factor, and copysign keeps each axis mirrored or not as
    // it was. Z joins in only if it is as close.
    const double both = std::sqrt(x * y);
    m_factors.sx = std::copysign(both, m_factors.sx);
    m_factors.sy = std::copysign(both, m_factors.sy);
    if (fuzzeq(z, both))
        m_factors.sz = std::copysign(both, m_factors.sz);
}

bool BlockPlacement::askFactors()
{
    const bool isOneUsual = m_hasSameFactors || m_isDynamic;
    do {
        // Inside the loop, because the reading measures from the last point and each new try has
        // to start at the block's place.
        setLastPoint(m_place);
        m_isPlaneInBlockUnits = m_isHeightInBlockUnits = false;
        Answer answer = m_hasSameFactors ? askSameFactor(Message::AskSameFactor)
                        : m_isDynamic    ? askSameFactor(Message::AskDynamicFactor)
                                         : askCornerOrFactor(Message::AskFactors);
        if (answer.is(L"Corner"))
            answer = askCornerOrFactor(Message::AskFactorCorner);
        if (answer.is(L"XYZ"))
            return askThreeFactors();
        if (answer.isCancelled())
            return false;
        m_isPlaneInBlockUnits = m_isHeightInBlockUnits = !m_isFactorShown;
        if (answer.isNothing())
            m_factors = {1, 1, 1};
        // A factor not shown with the pointer leads on to Y, with X as the usual value. An X that
        // is too small goes straight to acceptsFactors(), which brings the first question back.
        if (!isOneUsual && !m_isFactorShown && factorsAreUsable() &&
            !askFactor(Message::AskYFactorToo, m_factors.sy, m_factors.sx))
            return false;
    } while (!acceptsFactors());
    evenOut();
    return true;
}

// One factor, or the corner opposite the block's place.
Answer BlockPlacement::askCornerOrFactor(unsigned question)
{
    const CursorBadgeScope badge(CursorBadge::ScaleAlong, BadgePriority::Editing);
    m_isFactorShown = false;
    const auto read = [this](Reading& input) {
        input.factors(m_factors.sx, m_factors.sy, &m_isFactorShown);
        m_factors.sz = std::abs(m_factors.sx);
    };
    return askByReading(question, read,
                        {.control = InputControl::NotZero | InputControl::FromLastPoint,
                         .preview = [this] { return preview(); },
                         .moved = [this] { return shownPlace(); }});
}

// A distance from the block's place.
Answer BlockPlacement::askDragged(unsigned question, const TakeLength& take)
{
    m_isFactorShown = false;
    const auto read = [&](Reading& input) {
        double length = 0;
        std::optional<LocalVector> way;
        const bool isGiven = input.factor(length, &way);
        // The presence of a way is what tells a length shown with the pointer from a typed one.
        m_isFactorShown = way.has_value();
        if (isGiven)
            take(length, way);
    };
    return askByReading(question, read,
                        {.control = InputControl::NotZero | InputControl::FromLastPoint,
                         .preview = [this] { return preview(); },
                         .moved = [this] { return shownPlace(); }});
}

// A point to the lower left of the place turns the block's picture over.
Answer BlockPlacement::askSameFactor(unsigned question)
{
    const CursorBadgeScope badge(CursorBadge::ScaleEvenly, BadgePriority::Editing);
    return askDragged(question, [this](double length, const std::optional<LocalVector>& way) {
        // Both parts must be negative: a way of -3,-4 gives -5,-5,5, while -3,4 gives 5,5,5. A
        // typed number has no way and keeps its own sign.
        const bool isMirrored = way && way->x < 0 && way->y < 0;
        m_factors.sx = m_factors.sy = isMirrored ? -length : length;
        m_factors.sz = std::abs(length);
    });
}

bool BlockPlacement::askThreeFactors()
{
    do {
        m_factors = {1, 1, 1};
        if (askCornerOrFactor(Message::AskXFactorOrCorner).isCancelled())
            return false;
        m_isPlaneInBlockUnits = !m_isFactorShown;
        if (!m_isFactorShown && factorsAreUsable() &&
            !askFactor(Message::AskYFactorToo, m_factors.sy, m_factors.sx))
            return false;
    } while (!acceptsFactors());
    evenOut();
    return askHeightFactor();
}

bool BlockPlacement::askHeightFactor()
{
    const CursorBadgeScope badge(CursorBadge::ScaleAlong, BadgePriority::Editing);
    do {
        const double usual = std::abs(m_factors.sx);
        const Answer answer =
            askDragged(Message::AskZFactorToo, [this](double length, const auto&) { m_factors.sz = length; });
        if (answer.isCancelled())
            return false;
        // Enter takes the size of X without its sign, so X = -2 gives Z = 2. A number that nearly
        // equals that size is made exactly equal but keeps its own sign, so that rounding doesn't
        // make a stretched block.
        if (answer.isNothing() || fuzzeq(std::abs(m_factors.sz), usual))
            m_factors.sz = std::copysign(usual, answer.isNothing() ? 1 : m_factors.sz);
        // After Enter the height follows the plane in its units too, or X and Z would start equal
        // and end apart by the unit factor.
        m_isHeightInBlockUnits = answer.isNothing() ? m_isPlaneInBlockUnits : !m_isFactorShown;
    } while (!acceptsFactors());
    return true;
}

// ---- How far turned

// A direction like that of a text: 30 is the same as in LIST, and as 30 degrees shown with the pointer. Enter
// leaves the block as it was drawn, wherever angles begin.
bool BlockPlacement::askAngle(unsigned question)
{
    // An alignment found with the place becomes the usual direction and is taken away, since
    // reference() would otherwise prefer it to the angle asked for here.
    double direction = angleInPlane(std::exchange(m_aligned, {}).value_or(0));
    const auto turn = [&] { m_angle = angleFromPlane(direction); };
    const CursorBadgeScope badge(badgeOfTurning(), BadgePriority::Editing);
    const Answer answer = ::askAngle(question, direction,
                                     {.kind = AngleKind::Direction,
                                      .byDefault = direction,
                                      .from = m_place,
                                      .preview =
                                          [&] {
                                              turn();
                                              return preview();
                                          },
                                      .moved =
                                          [&] {
                                              turn();
                                              return shownPlace();
                                          }});
    turn();
    return answer.isGiven();
}
