/*
 * Asks for a block's place, factors, angle and grid, and builds the reference from the answers.
 * ask() puts the questions in that order and skips what the m_has... flags mark as known; preset()
 * and the options of the place question set the same flags. While a question runs, its sampler
 * writes straight into the members, so preview() and shownPlace(), which both go through
 * reference(), show the latest state. Place and angle are kept in the user's coordinates and the
 * factors as they were given; reference() converts them to the world and to the drawing's units.
 */
#include <cmath>

#include "application/messages.h"
#include "base/codes.h"
#include "blocks/block_units.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/attribute_values.h"
#include "blocks/private/BlockPlacement.h"
#include "blocks/private/insert_zoom.h"
#include "commandloop/editing_services.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/dynamic_blocks.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMInsertBlock.h"
#include "dragging/entity_drag.h"
#include "drawing/new_curves.h"
#include "geometry/classic_vectors.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "input/ZrEdJig.h"
#include "regeneration/append.h"
#include "reporting/usage_client.h"

// In the order of the keywords. A preview's values are shown while the block is placed, and asked for again.
enum class BlockPlacement::Option {
    // Counts from 1 because askPlace() casts the keyword's number to an Option. takeOption() and
    // askFactorOption() index their tables by it too, so a new option must fit the keyword lists
    // and both tables.
    Factor = 1,
    PreviewFactor,
    X,
    PreviewX,
    Y,
    PreviewY,
    Z,
    PreviewZ,
    Angle,
    PreviewAngle,
    Base,
    OnEarth,
    InPieces,
    Repeat
};

namespace
{
constexpr double smallestFactor = 1e-10;

// Enter: the usual one. False: cancelled.
bool askFactor(unsigned question, double& factor, double usual)
{
    // Goes on until the factor is large enough, whatever its sign. `usual` is checked as well, so
    // a usual factor that is too small would bring the message again at each Enter; callers that
    // pass one from the user test it with factorsAreUsable() first.
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotZero, nullptr);
        input.prompt(rcCoreMsg(question));
        const int status = input.GetDistance(&factor); // typed, or between two points
        if (status == UDStatus::Null)
            factor = usual;
        else if (status != UDStatus::Value)
            return false;
        if (std::abs(factor) > smallestFactor)
            return true;
        aprint(rcCoreMsg(Message::FactorTooSmall));
    }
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
    // The answer alone can't tell a cancelled question, so cancel() is asked afterwards. `answer`
    // has been written even when this returns false.
    answer = yorn(rcCoreMsg(question), usual);
    return !cancel();
}
} // namespace

BlockPlacement::BlockPlacement(const BlockChoice& choice)
    : m_block(choice.block), m_onEarth(choice.onEarth), m_points(choice.block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(choice.block);
    // Without a block the units come from the file, so a choice must have one or the other.
    const int units = block ? block->blockInsertUnits() : choice.file->insunits();
    m_hasSameFactors = block && block->blockScaling() == ZrDbBlockTableRecord::kUniform;
    m_isOfReference = block && block->isFromExternalReference();
    m_isDynamic = m_warnsOfStretching = !ZrDbEvalGraph::ofBlock(m_block).isNull();
    const bool isOfSheetSize = zrdbIsAnnotative(m_block);
    ZrString unit;
    // The conversion stands first in the condition because it also fills m_unitFactor, which is
    // needed when no message is printed.
    if (zredGetUnitsConversion(units, m_unitFactor) && muttering() &&
        zredGetUnitsValueString(units, unit) == Zorv::eOk)
        aprintf(rcCoreMsg(isOfSheetSize ? Message::BlockUnit : Message::BlockUnits), unit, m_unitFactor);
    if (!isOfSheetSize)
        return;
    // A block of sheet size takes no factor from its units, and gets the questions for separate
    // factors even if its own scaling is uniform.
    m_unitFactor = 1;
    m_hasSameFactors = false;
    zredInvokeAnnoSelectScaleDlg();
}

void BlockPlacement::preset(const ZrDragInsert& drop)
{
    const unsigned prompts = drop.prompts;
    m_place = drop.point;
    m_factors = drop.scale;
    m_angle = angleFromPlane(drop.rotation);
    m_asksBriefly = !drop.asksAsInsert;
    // A prompt bit says what is still to be asked, so each flag for a known value is its opposite.
    // With Place alone, factors and angle count as known.
    m_hasPlace = !(prompts & InsertPrompt::Place);
    m_hasFactors = !(prompts & InsertPrompt::Factors);
    m_hasAngle = !(prompts & InsertPrompt::Angle);
    // The drop can demand equal factors but can't lift the block's own demand for them. In the
    // same way the next line can only switch the warning off.
    m_hasSameFactors |= (prompts & InsertPrompt::SameFactors) != 0;
    m_warnsOfStretching &= !m_hasFactors;
    m_isInPieces = prompts & InsertPrompt::InPieces;
    m_repeats = prompts & InsertPrompt::Repeat;
    m_asksFactorsAgain = prompts & InsertPrompt::FactorsEachTime;
    m_asksAngleAgain = prompts & InsertPrompt::AngleEachTime;
    // X decides: a scale of {2, 3, 4} becomes {2, 2, 2}.
    if (m_hasFactors && m_hasSameFactors)
        m_factors.sy = m_factors.sz = m_factors.sx;
}

bool BlockPlacement::ask(Asks what)
{
    if (!m_hasPlace && !askPlace())
        return false;
    if (what == Asks::PlaceOnly)
        return true;
    if (!m_hasFactors && !askFactors())
        return false;
    const double x = std::abs(m_factors.sx);
    // Signs don't matter here: {-2, 2, 2} is mirrored, not stretched.
    if (m_warnsOfStretching && (x != std::abs(m_factors.sy) || x != std::abs(m_factors.sz)))
        aprint(rcCoreMsg(Message::StretchesDynamicBlock));
    if ((!m_hasAngle && !askAngle(Message::AskInsertAngle)) || (what == Asks::GridToo && !askGrid(m_grid)))
        return false;
    // Prepares the next round: the answers are kept unless the user wants to be asked each time.
    // The flag for the place isn't set here, so a place that wasn't preset is asked for again.
    m_hasFactors = !m_asksFactorsAgain;
    m_hasAngle = !m_asksAngleAgain;
    return true;
}

bool BlockPlacement::askForPieces()
{
    if (askPoint(rcCoreMsg(Message::AskPiecesPoint), m_place) != UDStatus::Value ||
        !askFactor(Message::AskInsertScale, m_factors.sx, 1) || !askAngle(Message::AskInsertAngle))
        return false;
    // One factor serves all directions, but the height stays positive: -2 gives {-2, -2, 2}.
    m_factors.sy = m_factors.sx;
    m_factors.sz = std::abs(m_factors.sx);
    return true;
}

std::unique_ptr<ZrDbBlockReference> BlockPlacement::reference() const
{
    std::unique_ptr<ZrDbBlockReference> made;
    if (m_grid.rows > 1 || m_grid.columns > 1)
        made = std::make_unique<ZrDbMInsertBlock>(ZrGePoint3d(), m_block, m_grid.columns, m_grid.rows,
                                                  m_grid.columnStep, m_grid.rowStep);
    else
        made = std::make_unique<ZrDbBlockReference>(ZrGePoint3d(), m_block);
    // Typed factors count in the block's units and are converted here; those shown in the drawing
    // are taken as they are. Plane and height are kept apart because Z can be answered in another
    // way than X and Y.
    const double plane = m_isPlaneInBlockUnits ? m_unitFactor : 1;
    const double height = m_isHeightInBlockUnits ? m_unitFactor : 1;
    made->setNormal(planeNormal());
    made->setBlockScale({m_factors.sx * plane, m_factors.sy * plane, m_factors.sz * height});
    // An alignment found at the place outranks the angle, without overwriting it.
    made->setRotation(angleInPlane(m_aligned.value_or(m_angle)));
    addCurrentScale(*made);
    made->setPosition(inWorld(m_place));
    // The base's offset has to be scaled and turned like the block, so the transform is read after
    // all of that is set. With base (1, 0), factor 2, a quarter turn and place (10, 10), the
    // offset is (0, 2) and the position (10, 8); the base then lies on the place.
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
    // Factors can be too small in the middle of a drag, for instance when the cursor is on the
    // place itself. Nothing is shown then.
    if (!factorsAreUsable())
        return nullptr;
    std::unique_ptr<ZrDbBlockReference> shown = reference();
    showAttributes(*shown);
    m_proposals.predict(inWorld(m_place), *shown);
    return shown;
}

std::optional<ZrGeMatrix3d> BlockPlacement::shownPlace() const
{
    // A fresh reference() knows nothing of a proposal, so its transform isn't given out while one
    // is valid.
    return factorsAreUsable() && !m_proposals.isValid() ? std::optional(reference()->blockTransform())
                                                        : std::nullopt;
}

// ---- The place, with all that can be said before

bool BlockPlacement::askPlace()
{
    // Blocks with equal factors have a shorter keyword list, so its numbers need translating: 3 is
    // Angle here, but X in the full list.
    constexpr Option withSameFactors[] = {Option::Factor,       Option::PreviewFactor, Option::Angle,
                                          Option::PreviewAngle, Option::Base,          Option::InPieces,
                                          Option::Repeat};
    for (;;) {
        const int status = askPlaceOrOption();
        if (status == UDStatus::Value) {
            // The zoom is tried for the first place only. If it changed the view, the place is
            // asked for again, so that the user can point in the new view; the second answer is
            // accepted without another try.
            if (std::exchange(m_hasZoomed, true) || !zoomWhileInsert(*reference(), inWorld(m_place)))
                return true;
            m_asksBriefly = true;
        } else if (status < UDStatus::Value) {
            return false;
        } else {
            Option option = m_hasSameFactors ? withSameFactors[status - 1] : Option(status);
            // In that list every later keyword is one number lower, so 13, elsewhere InPieces,
            // means Repeat.
            if (m_isOfReference && !m_hasSameFactors &&
                option == Option::InPieces) // their list lacks that one
                option = Option::Repeat;
            // A place on earth answers the whole question. If none is known, the user is told and
            // asked again, whereas another option that fails ends the placement.
            if (option == Option::OnEarth && takePlaceOnEarth())
                return true;
            if (option != Option::OnEarth && !takeOption(option))
                return false;
        }
    }
}

int BlockPlacement::askPlaceOrOption()
{
    prompt(rcCoreMsg(m_asksBriefly      ? Message::AskPiecesPoint
                     : m_hasSameFactors ? Message::AskPlaceOfUniform
                     : m_isOfReference
                         ? (m_onEarth ? Message::AskReferenceOrEarth : Message::AskReferencePoint)
                     : m_onEarth ? Message::AskPointOrEarth
                                 : Message::AskInsertPoint));
    const InsertionPoints::Watch watch(m_points);
    const int status = askWithMovedPreview([this] { return samplePlace(); }, [this] { return preview(); },
                                           [this] { return shownPlace(); });
    // The sampler has already put the point into m_place, so an unchanged sample is as good as a
    // new one.
    return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
}

int BlockPlacement::samplePlace()
{
    const ZrGePoint3d before = m_place;
    CZrGetUserInput input(InputControl::MatchKeywords | InputControl::ThreeDimensionalPoint |
                              (m_repeats ? InputControl::AllowNull : 0), // ends it
                          rcCoreMsg(m_hasSameFactors  ? Message::UniformOptions
                                    : m_isOfReference ? Message::PlaceReferenceOptions
                                                      : Message::InsertOptions));
    input.ud_xset(InputExtended::DynamicUcs);
    const int status = input.GetPoint(m_place.data());
    if (const auto base = m_points.takeChange())
        m_base = *base;
    // The alignment belongs to one sample. It is dropped first, so that the block turns back to
    // m_angle once the cursor leaves what it was aligned with.
    m_aligned.reset();
    if (const auto aligned = m_points.alignment(); aligned && status == UDStatus::Value) {
        m_place = aligned->place;
        m_aligned = aligned->angle;
    }
    // Proposals were made for the old place and go when it changes, unless the service takes this
    // sample for itself.
    if (m_place != before && !m_proposals.takesNextSample())
        m_proposals.clear();
    return status;
}

bool BlockPlacement::takeOption(Option option)
{
    constexpr const wchar_t* counted[] = {L"UNIFORM_SCALE",  L"UNIFORM_SCALE",  L"X_FACTOR",  L"X_FACTOR",
                                          L"Y_FACTOR",       L"Y_FACTOR",       L"Z_FACTOR",  L"Z_FACTOR",
                                          L"ROTATION_ANGLE", L"ROTATION_ANGLE", L"BASE_POINT"};
    // The table ends with Base. OnEarth, InPieces and Repeat have larger indexes and aren't
    // logged.
    if (const std::size_t index = static_cast<std::size_t>(option) - 1; index < std::size(counted))
        logOption(counted[index]);
    switch (option) {
    case Option::Angle: // it counts for all places, unless each has its own
        m_hasAngle = !m_repeats || !m_asksAngleAgain;
        return askAngle(Message::AskInsertAngle);
    case Option::PreviewAngle: return askAngle(Message::AskShownAngle);
    case Option::Base: return askBase();
    case Option::InPieces: return askYes(Message::AskExplode, true, m_isInPieces);
    case Option::Repeat: return askRepeat();
    // The eight factor options end up here. OnEarth must be dealt with by the caller, because the
    // table in askFactorOption() has no row for it.
    default: return askFactorOption(option);
    }
}

bool BlockPlacement::askFactorOption(Option option)
{
    // The rows follow the order of Option, and each refers to the member it changes, so the answer
    // shows in the next preview. `isFinal` says whether the later question for factors is dropped;
    // with equal factors that holds for the preview's factor too.
    const struct {
        unsigned question;
        double& factor;
        bool isFinal;
    } asked[] = {{Message::AskInsertScale, m_factors.sx, true},
                 {Message::AskShownScale, m_factors.sx, m_hasSameFactors},
                 {Message::AskXFactor, m_factors.sx, true},
                 {Message::AskShownX, m_factors.sx, false},
                 {Message::AskYFactor, m_factors.sy, true},
                 {Message::AskShownY, m_factors.sy, false},
                 {Message::AskZFactor, m_factors.sz, true},
                 {Message::AskShownZ, m_factors.sz, false}};
    const auto& [question, factor, isFinal] =
        asked[static_cast<std::size_t>(option) - static_cast<std::size_t>(Option::Factor)];
    const bool isKnown = askFactor(question, factor, 1);
    if (option <= Option::PreviewFactor)
        m_factors.sy = m_factors.sz = m_factors.sx;
    m_factors.sz = std::abs(m_factors.sz);
    // One final answer settles all three factors: after X = 2 alone, a fresh placement has {2, 1,
    // 1} and isn't asked for Y and Z. A preview's factor leaves the flag as it was.
    m_hasFactors |= isKnown && isFinal;
    evenOut();
    return isKnown;
}

// The block lies in the drawing meanwhile, so that the place can snap to it.
bool BlockPlacement::askBase()
{
    // Taken before the base changes, and from the same state as the reference shown below, so that
    // it leads from the drawing back into the block.
    ZrGeMatrix3d toBlock = reference()->blockTransform();
    if (!toBlock.invert())
        return false;
    // The drawing gets the ownership, while the plain pointer is kept to read the id that the
    // object has there.
    ZrDbBlockReference* const shown = reference().release();
    if (!addToDrawing(std::unique_ptr<ZrDbEntity>(shown)))
        return false;
    const ZrDbObjectId id = shown->objectId();
    ZrGePoint3d place = m_place;
    const bool isGiven = askPoint(rcCoreMsg(Message::AskInsertBase), place) == UDStatus::Value;
    // The helper goes whether or not a point was given, before anything else is done.
    delent(id);
    // For a block at (10, 10) with factor 2 and no rotation, the point (14, 10) gives the base (2,
    // 0).
    if (isGiven)
        m_base = toBlock * inWorld(place);
    m_points.selectBase();
    return isGiven;
}

bool BlockPlacement::askRepeat()
{
    // Cleared first, so that no answer from an earlier round survives when the user now declines
    // to repeat. The two questions about each round are asked only if he wants to repeat.
    m_asksFactorsAgain = m_asksAngleAgain = false;
    return askYes(Message::AskRepeat, true, m_repeats) &&
           (!m_repeats || (askYes(Message::AskScaleAgain, false, m_asksFactorsAgain) &&
                           askYes(Message::AskAngleAgain, false, m_asksAngleAgain)));
}

bool BlockPlacement::takePlaceOnEarth()
{
    if (!m_onEarth) {
        aprint(rcCoreMsg(Message::NotOnEarth));
        return false;
    }
    cvwtl(m_onEarth->base.data(), m_place.data());
    m_angle = angleFromPlane(m_onEarth->rotation);
    m_factors = {m_onEarth->scale, m_onEarth->scale, m_onEarth->scale};
    // A base chosen earlier would shift the block away from its place on earth. The scale is
    // complete as well, so the next line keeps reference() from applying the unit factor to it.
    m_base = {};
    m_isPlaneInBlockUnits = m_isHeightInBlockUnits = false;
    // These are assignments: factors and angle count as known from now on, and the result is true.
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
        aprint(rcCoreMsg(Message::FactorTooSmall));
    return factorsAreUsable();
}

// Factors that differ by what calculators lose become one: such a block counts as not stretched.
void BlockPlacement::evenOut()
{
    const double x = std::abs(m_factors.sx), y = std::abs(m_factors.sy), z = std::abs(m_factors.sz);
    if (x == y || !fuzzeq(x, y))
        return;
    // The geometric mean replaces both, and copysign keeps each one's mirroring. Z joins them only
    // if it is as close; a height that was meant to differ stays.
    const double both = std::sqrt(x * y);
    m_factors.sx = std::copysign(both, m_factors.sx);
    m_factors.sy = std::copysign(both, m_factors.sy);
    if (fuzzeq(z, both))
        m_factors.sz = std::copysign(both, m_factors.sz);
}

bool BlockPlacement::askFactors()
{
    enum { Three = 1, Corner = 2 };
    // Blocks with equal factors and dynamic ones aren't asked for a separate Y.
    const bool isOneUsual = m_hasSameFactors || m_isDynamic;
    do {
        // sizeQuestion() measures from the last point, which therefore has to be the block's
        // place.
        setLastInputPoint(m_place);
        // Off during the drag, because a distance shown in the drawing is already in its units.
        // Which case it was is known only after the answer, and is settled below.
        m_isPlaneInBlockUnits = m_isHeightInBlockUnits = false;
        int status = m_hasSameFactors ? askSameFactor(Message::AskSameFactor, nullptr)
                     : m_isDynamic
                         ? askSameFactor(Message::AskDynamicFactor, rcCoreMsg(Message::DynamicFactorKeywords))
                         : askCornerOrFactor(Message::AskFactors, rcCoreMsg(Message::FactorKeywords));
        if (status == Corner)
            status = askCornerOrFactor(Message::AskFactorCorner, nullptr);
        if (status == Three)
            return askThreeFactors();
        if (status == UDStatus::Cancelled)
            return false;
        // With a unit factor of 25.4, a typed 2 makes the block 50.8 times as large, while a
        // corner that gives 2 makes it twice as large. Enter counts as typed.
        m_isPlaneInBlockUnits = m_isHeightInBlockUnits = status != UDStatus::Value;
        if (status == UDStatus::Null)
            m_factors = {1, 1, 1};
        if (!isOneUsual && status != UDStatus::Value && factorsAreUsable() &&
            !askFactor(Message::AskYFactorToo, m_factors.sy, m_factors.sx))
            return false;
    } while (!acceptsFactors());
    evenOut();
    return true;
}

static CZrGetUserInput sizeQuestion(const wchar_t* keywords)
{
    return CZrGetUserInput(InputControl::AllowNull | InputControl::NotZero | InputControl::FromLastPoint |
                               (keywords ? InputControl::MatchKeywords : 0),
                           keywords);
}

// One factor, or the corner opposite the block's place. Value: a corner.
int BlockPlacement::askCornerOrFactor(unsigned question, const wchar_t* keywords)
{
    const CursorBadgeScope badge(CursorBadge::ScaleAlong, BadgePriority::Editing);
    prompt(rcCoreMsg(question));
    const int status = askWithMovedPreview(
        [&] {
            CZrGetUserInput input = sizeQuestion(keywords);
            const int read = input.GetScaleFactor(&m_factors.sx, &m_factors.sy);
            // A single number fills only X, so Y is copied from it; a corner gives both. This runs
            // for each sample, before the preview is built.
            if (read == UDStatus::OneFactor)
                m_factors.sy = m_factors.sx;
            m_factors.sz = std::abs(m_factors.sx);
            return read;
        },
        [this] { return preview(); }, [this] { return shownPlace(); });
    return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
}

// A distance from the block's place. Value: a point, OneFactor: a number.
int BlockPlacement::askDragged(unsigned question, const wchar_t* keywords,
                               const std::function<void(const MeasuredDistance&)>& take)
{
    prompt(rcCoreMsg(question));
    // Lives outside the sampler because its kind is needed after the question: a typed number also
    // comes back as Value, and only the kind tells it from a point.
    MeasuredDistance size;
    const int status = askWithMovedPreview(
        [&] {
            CZrGetUserInput input = sizeQuestion(keywords);
            const int read = input.GetDistanceAndOrientation(&input.packet(), &size);
            if (read == UDStatus::Value)
                take(size);
            return read;
        },
        [this] { return preview(); }, [this] { return shownPlace(); });
    if (status == UDStatus::Value && size.kind != MeasuredDistance::BetweenPoints)
        return UDStatus::OneFactor;
    return status == ZrEdJig::Unchanged ? UDStatus::Value : status;
}

// A point to the lower left of the place turns the block's picture over.
int BlockPlacement::askSameFactor(unsigned question, const wchar_t* keywords)
{
    const CursorBadgeScope badge(CursorBadge::ScaleEvenly, BadgePriority::Editing);
    return askDragged(question, keywords, [this](const MeasuredDistance& size) {
        // Both directions have to be negative. The point (-3, -4) from the place has the distance
        // 5 and gives {-5, -5, 5}; (-3, 4) gives {5, 5, 5}. A typed number keeps its own sign in X
        // and Y.
        const bool isMirrored =
            size.kind == MeasuredDistance::BetweenPoints && size.vector.x < 0 && size.vector.y < 0;
        m_factors.sx = m_factors.sy = isMirrored ? -size.value : size.value;
        m_factors.sz = std::abs(size.value);
    });
}

bool BlockPlacement::askThreeFactors()
{
    do {
        m_factors = {1, 1, 1};
        const int status = askCornerOrFactor(Message::AskXFactorOrCorner, nullptr);
        if (status == UDStatus::Cancelled)
            return false;
        // Settles the units for X and Y only; askHeightFactor() does it for Z.
        m_isPlaneInBlockUnits = status != UDStatus::Value;
        if (status != UDStatus::Value && factorsAreUsable() &&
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
        const int status = askDragged(Message::AskZFactorToo, nullptr,
                                      [this](const MeasuredDistance& size) { m_factors.sz = size.value; });
        if (status == UDStatus::Cancelled)
            return false;
        // Enter takes the size of X, upright. A height that is nearly the same becomes exactly the
        // same but keeps its sign, so the block doesn't count as stretched.
        if (status == UDStatus::Null || fuzzeq(std::abs(m_factors.sz), usual))
            m_factors.sz = std::copysign(usual, status == UDStatus::Null ? 1 : m_factors.sz);
        // Enter copies X and must take over its units too. If a corner gave 50 and the unit factor
        // is 25.4, the height would otherwise become 1270 beside a width of 50.
        m_isHeightInBlockUnits = status == UDStatus::Null ? m_isPlaneInBlockUnits : status != UDStatus::Value;
    } while (!acceptsFactors());
    return true;
}

// ---- How far turned

bool BlockPlacement::askAngle(unsigned question)
{
    // The alignment becomes the usual angle and is cleared at once. If it stayed, reference()
    // would prefer it to m_angle and the preview wouldn't follow the answer. Without one, Enter
    // means 0, not the angle from before.
    const double usual = std::exchange(m_aligned, {}).value_or(0);
    const CursorBadgeScope badge(badgeOfTurning(), BadgePriority::Editing);
    setLastInputPoint(m_place);
    prompt(ZrString::format(rcCoreMsg(question), usual));
    const int status = askWithMovedPreview(
        [this] {
            CZrGetUserInput input(InputControl::AllowNull | InputControl::FromLastPoint, nullptr);
            return input.GetAngle(&m_angle);
        },
        [this] { return preview(); }, [this] { return shownPlace(); });
    if (status == UDStatus::Null)
        m_angle = usual;
    return status != UDStatus::Cancelled;
}
