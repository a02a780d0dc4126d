// -INSERT and MINSERT: which block, where, how large, turned how far, its texts.
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "base/codes.h"
#include "base/old_globals.h"
#include "blocks/block_commands.h"
#include "blocks/block_units.h"
#include "blocks/message_names.h"
#include "blocks/private/ask_grid.h"
#include "blocks/private/attribute_values.h"
#include "blocks/private/block_choice.h"
#include "database/classic_print.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMInsertBlock.h"
#include "dragging/entity_drag.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "input/ZrEdJig.h"
#include "regeneration/append.h"
#include "variables/system_variables.h"

namespace
{
enum class InsertKind { Reference, Grid };

// Carries one run of the command from the question for the block to the last copy. The answers are
// kept in members, and reference() builds a block reference from them at any moment, both for the
// preview while the user is still choosing and for the final object. A repeated run keeps these
// members, so a copy starts from the answers of the one before it.
class InsertCommandHandler
{
public:
    explicit InsertCommandHandler(InsertKind kind) : m_kind(kind) {}

    void insert()
    {
        // Only a plain reference may be taken in pieces; a grid refuses the star.
        std::optional<BlockChoice> choice = askBlock(m_kind == InsertKind::Reference);
        if (!choice)
            return;
        m_choice = std::move(*choice);
        tellUnits();
        // The star is stored with the name, so the next run offers the same way of inserting.
        // After a cancel before the first copy the old name stays.
        if (m_choice.inPieces ? insertPieces() : insertReferences())
            setSysVarString(L"INSNAME", (m_choice.inPieces ? L"*" : L"") + m_choice.name);
    }

private:
    void tellUnits()
    {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(m_choice.block);
        // askBlock guarantees a file when there is no block. The factor is announced only when it
        // changes something, but reference() always multiplies by it.
        const int units = block ? block->blockInsertUnits() : m_choice.file->insunits();
        if (zredGetUnitsConversion(units, m_unitFactor) && m_unitFactor != 1)
            aprintf(rcCoreMsg(Message::BlockUnits), m_unitFactor);
    }

    // --- As a reference

    bool insertReferences()
    {
        bool isAny = false;
        do {
            // A cancel after the first copy still counts as success, as the earlier copies are in
            // the drawing.
            if (!placeOne())
                return isAny;
            isAny = true;
        } while (m_repeats);
        return true;
    }

    // False: cancelled.
    bool placeOne()
    {
        // The order matters: the place comes first because its options may already supply factors
        // or angle, whose questions are then skipped.
        if (!askPlace() || (!m_hasFactors && !askFactors()) || (!m_hasAngle && !askAngle()) ||
            (m_kind == InsertKind::Grid && !askGrid(m_grid)))
            return false;
        // Set for the next copy: what need not be asked again counts as given.
        m_hasFactors = !m_asksFactorsAgain;
        m_hasAngle = !m_asksAngleAgain;
        std::unique_ptr<ZrDbBlockReference> made = reference();
        if (m_explodes)
            return addPieces(*made);
        // Attributes are filled in before the reference enters the drawing, so a cancel there
        // simply drops it.
        return insatt(*made) && addToDrawing(std::move(made));
    }

    std::unique_ptr<ZrDbBlockReference> reference() const
    {
        std::unique_ptr<ZrDbBlockReference> made;
        // One row and one column make an ordinary reference.
        if (m_grid.rows > 1 || m_grid.columns > 1)
            made = std::make_unique<ZrDbMInsertBlock>(ZrGePoint3d(), m_choice.block, m_grid.columns,
                                                      m_grid.rows, m_grid.columnStep, m_grid.rowStep);
        else
            made = std::make_unique<ZrDbBlockReference>(ZrGePoint3d(), m_choice.block);
        made->setNormal(planeNormal());
        made->setBlockScale(
            {m_factors.sx * m_unitFactor, m_factors.sy * m_unitFactor, m_factors.sz * m_unitFactor});
        made->setRotation(angleInPlane(m_angle));
        made->setPosition(inWorld(m_place));
        // Scale and rotation must be set by now, because the transform carries the base as an
        // offset from the block's origin. With factor 2, no rotation, base (3,0,0) and place
        // (10,0,0) the offset is (6,0,0). The position becomes (4,0,0), and the base lies at 4 + 2
        // * 3 = 10, on the place.
        made->setPosition(inWorld(m_place) - made->blockTransform() * m_base.asVector());
        return made;
    }

    bool askPlace()
    {
        // Compared with the status from askPoint, so the order must match the keywords in
        // Message::InsertOptions, counted from 1.
        enum Option { Scale = 1, X, Y, Z, Rotate, BasePoint, Explode, Repeat };
        const CurveMaker preview = [this] { return reference(); };
        for (;;) {
            const int status = askPoint(rcCoreMsg(Message::AskInsertPoint), m_place,
                                        rcCoreMsg(Message::InsertOptions), preview);
            bool goesOn = true;
            switch (status) {
            case UDStatus::Value: return true;
            case Scale:
                // One factor for all axes; a factor of -2 gives -2, -2 and 2, so Z is never
                // mirrored.
                goesOn = m_hasFactors = askFactor(Message::AskInsertScale, m_factors.sx, 1);
                m_factors.sy = m_factors.sx;
                m_factors.sz = std::abs(m_factors.sx);
                break;
            // A single axis is enough to skip the later question for factors; the others keep
            // their values. On a first copy, 3 for X gives 3, 1, 1.
            case X: goesOn = m_hasFactors = askFactor(Message::AskXFactor, m_factors.sx, 1); break;
            case Y: goesOn = m_hasFactors = askFactor(Message::AskYFactor, m_factors.sy, 1); break;
            case Z:
                goesOn = m_hasFactors = askFactor(Message::AskZFactor, m_factors.sz, 1);
                m_factors.sz = std::abs(m_factors.sz);
                break;
            case Rotate: goesOn = m_hasAngle = askAngle(); break;
            case BasePoint: goesOn = askBase(); break;
            case Explode: m_explodes = yorn(rcCoreMsg(Message::AskExplode), 1); break;
            case Repeat: askRepeat(); break;
            default: return false;
            }
            if (!goesOn || cancel())
                return false;
        }
    }

    // A place on the block as it would lie at the last point given.
    bool askBase()
    {
        ZrGePoint3d place = m_place;
        // Taken from the reference with the present base, just as the preview shows it.
        const ZrGeMatrix3d toBlock = reference()->blockTransform().inverse();
        if (askPoint(rcCoreMsg(Message::AskInsertBase), place, nullptr, [this] { return reference(); }) !=
            UDStatus::Value)
            return false;
        // Undoes place, rotation and scale. If the block lies at (4,0,0) with factor 2, a pick at
        // (10,0,0) gives the base (3,0,0).
        m_base = toBlock * inWorld(place);
        return true;
    }

    void askRepeat()
    {
        m_repeats = yorn(rcCoreMsg(Message::AskRepeat), 1);
        // Without repetition, or after a cancel, both flags are false and no further question
        // appears.
        m_asksFactorsAgain = m_repeats && !cancel() && yorn(rcCoreMsg(Message::AskScaleAgain), 0);
        m_asksAngleAgain = m_repeats && !cancel() && yorn(rcCoreMsg(Message::AskAngleAgain), 0);
    }

    // Enter: the usual one. False: cancelled.
    static bool askFactor(unsigned question, double& factor, double usual)
    {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotZero, nullptr);
        input.prompt(rcCoreMsg(question));
        const int status = input.GetReal(&factor);
        if (status == UDStatus::Null)
            factor = usual;
        return status == UDStatus::Value || status == UDStatus::Null;
    }

    // One factor and another for Y, or the corner opposite the block's place; three when they are asked for.
    bool askFactors()
    {
        constexpr int three = 1;
        // The corner and the angle are measured from the last point, so it must be the block's
        // place.
        setLastInputPoint(m_place);
        prompt(rcCoreMsg(Message::AskFactors));
        const int status = askWithPreview(
            [this] {
                CZrGetUserInput input(InputControl::AllowNull | InputControl::NotZero |
                                          InputControl::MatchKeywords | InputControl::FromLastPoint,
                                      rcCoreMsg(Message::FactorKeywords));
                const int read = input.GetScaleFactor(&m_factors.sx, &m_factors.sy);
                // Kept in step with X at each reading, since the preview uses all three factors.
                m_factors.sz = std::abs(m_factors.sx);
                return read;
            },
            [this] { return m_factors.sx != 0 && m_factors.sy != 0 ? reference() : nullptr; });
        // Each answer is the default for the next: X -2 and Enter twice give -2, -2, 2.
        if (status == three)
            return askFactor(Message::AskXFactor, m_factors.sx, 1) &&
                   askFactor(Message::AskYFactor, m_factors.sy, m_factors.sx) &&
                   askFactor(Message::AskZFactor, m_factors.sz, std::abs(m_factors.sx));
        if (status == UDStatus::Null)
            m_factors = {1, 1, 1};
        else if (status == UDStatus::OneFactor)
            m_factors.sy = m_factors.sx;
        else
            return status == UDStatus::Value || status == ZrEdJig::Unchanged;
        // Reached after Enter or a single number. With 2 and then 3 the factors are 2, 3, 2, as Z
        // follows X and not Y.
        return askFactor(Message::AskYFactorToo, m_factors.sy, m_factors.sx);
    }

    bool askAngle()
    {
        const double before = m_angle;
        setLastInputPoint(m_place);
        prompt(ZrString::format(rcCoreMsg(Message::AskInsertAngle), before));
        const int status = askWithPreview(
            [this] {
                CZrGetUserInput input(InputControl::AllowNull | InputControl::FromLastPoint, nullptr);
                return input.GetOrientationAngle(&m_angle);
            },
            [this] { return reference(); });
        // The reading writes into m_angle while the preview runs, so Enter has to restore the
        // angle that the prompt offered.
        if (status == UDStatus::Null)
            m_angle = before;
        return status != UDStatus::Cancelled;
    }

    // --- In pieces

    bool insertPieces()
    {
        if (askPoint(rcCoreMsg(Message::AskPiecesPoint), m_place) != UDStatus::Value ||
            !askFactor(Message::AskInsertScale, m_factors.sx, 1) || !askAngle())
            return false;
        // Pieces get one size for all axes, so X is copied to the others.
        m_factors.sy = m_factors.sx;
        m_factors.sz = std::abs(m_factors.sx);
        const std::unique_ptr<ZrDbBlockReference> whole = reference();
        // With a block in the drawing the temporary reference is exploded; with a file only its
        // transform is used, and it never enters the drawing.
        if (!m_choice.file)
            return addPieces(*whole);
        // Applied first, it brings the file's base point to the origin. With insbase (5,0,0),
        // factor 2 and place (20,0,0), the point (6,0,0) goes to (1,0,0) and then to (22,0,0).
        const ZrGeMatrix3d fromBase =
            ZrGeMatrix3d::translation(ZrGePoint3d::kOrigin - m_choice.file->insbase());
        return curDwg->insert(whole->blockTransform() * fromBase, m_choice.file.get()) == Zorv::eOk;
    }

    static bool addPieces(const ZrDbBlockReference& whole)
    {
        ZrArray<void*> pieces;
        // Nothing has been added when the explosion fails, so the drawing stays as it was.
        if (whole.explode(pieces) != Zorv::eOk)
            return false;
        for (void* const piece : pieces)
            apndrZrDbEntity(static_cast<ZrDbEntity*>(piece));
        return true;
    }

    const InsertKind m_kind;
    BlockChoice m_choice;
    ZrGePoint3d m_place; // local
    ZrGePoint3d m_base;  // of the block, where the place is
    ZrGeScale3d m_factors{1, 1, 1};
    // Multiplied in by reference() alone, so m_factors holds just what the user gave.
    double m_unitFactor = 1;
    double m_angle = 0;
    Grid m_grid;
    // The first two mean that the question can be skipped, because an option answered it or the
    // last copy's answer stays.
    bool m_hasFactors = false, m_hasAngle = false, m_explodes = false;
    bool m_repeats = false, m_asksFactorsAgain = false, m_asksAngleAgain = false;
};
} // namespace

void cchINSERT()
{
    InsertCommandHandler(InsertKind::Reference).insert();
}

void ccINSERT()
{
    cchINSERT();
}

void minsertCmd()
{
    InsertCommandHandler(InsertKind::Grid).insert();
}
