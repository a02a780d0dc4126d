// Where a block is to lie, how large it is and how far it is turned. The user sees it all the while.
#pragma once

#include <functional>
#include <optional>

#include "blocks/insertion.h"
#include "blocks/private/ask_grid.h"
#include "blocks/private/block_choice.h"
#include "blocks/private/InsertionPoints.h"
#include "blocks/ZrDragPlaceService.h"
#include "questions/questions.h"

class Reading;
class ZrDbBlockReference;

class BlockPlacement
{
public:
    // Null: of objects without a block. The factor is that from the block's units, where those don't say it.
    explicit BlockPlacement(const BlockChoice& block, std::optional<double> unitFactor = {});
    void preset(const ZrDragInsert& drop);

    enum class Asks { All, PlaceOnly, GridToo };
    bool ask(Asks what); // all that isn't known yet. False: cancelled
    bool askForPieces(); // of "*NAME": a place, one factor and an angle
    bool repeats() const { return m_repeats; }
    bool isInPieces() const { return m_isInPieces; } // the user wants its objects
    const LocalPoint& place() const { return m_place; }

    std::unique_ptr<ZrDbBlockReference> reference() const;
    std::unique_ptr<ZrDbBlockReference> finalReference(); // as the user saw it last, where it was proposed
    ZrDragPlaceService& proposals() { return m_proposals; }

private:
    std::unique_ptr<ZrDbBlockReference> preview();
    std::optional<ZrGeMatrix3d> shownPlace() const; // of the preview, in the world; none: it can't be shown
    bool askPlace();
    Answer askPlaceOrOption();
    void samplePlace(Reading& input);
    bool takeOption(const Answer& option); // false: cancelled
    bool askFactorOption(const Answer& option);
    bool askBase();
    bool askRepeat();
    bool takePlaceOnEarth();
    bool askFactors();
    Answer askCornerOrFactor(unsigned question);
    Answer askSameFactor(unsigned question);
    // `way`: where it was shown, if it wasn't typed.
    using TakeLength = std::function<void(double length, const std::optional<LocalVector>& way)>;
    Answer askDragged(unsigned question, const TakeLength& take);
    bool askThreeFactors();
    bool askHeightFactor();
    bool factorsAreUsable() const;
    bool acceptsFactors() const; // false: the user knows why not
    void evenOut();
    bool askAngle(unsigned question);
    void turnToAxes(ZrDbBlockReference& made) const;

    const ZrDbObjectId m_block;
    bool m_hasSameFactors = false;
    bool m_isOfReference = false; // to another drawing
    bool m_isDynamic = false;     // and better not stretched
    bool m_warnsOfStretching = false;
    LocalPoint m_place;
    ZrGePoint3d m_base; // of the block, where the place is
    ZrGeScale3d m_factors{1, 1, 1};
    double m_unitFactor = 1;
    bool m_isFactorShown = false; // by a point; else it was typed
    // A factor that was shown in the drawing counts in the drawing's units.
    bool m_isPlaneInBlockUnits = true, m_isHeightInBlockUnits = true;
    double m_angle = 0;                    // from the user's X axis
    std::optional<ZrGeMatrix3d> m_axes;    // of the block, to those of the user: they count, not the angle
    std::optional<double> m_aligned;       // in its place, along what the block was put on
    std::optional<PlaceOnEarth> m_onEarth; // none: it isn't known
    InsertionPoints m_points;
    ZrDragPlaceService m_proposals{false};
    Grid m_grid;

    bool m_hasPlace = false, m_hasFactors = false, m_hasAngle = false, m_isInPieces = false;
    bool m_repeats = false, m_asksFactorsAgain = false, m_asksAngleAgain = false;
    bool m_hasZoomed = false, m_asksBriefly = false;
};
