// TABLET: draws from a paper on the tablet, or sets up what its areas stand for.
#include "tablet/tablet_command.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "coordinates/status_line.h"
#include "coordinates/tablet_state.h"
#include "database/classic_print.h"
#include "input/short_questions.h"
#include "questions/questions.h"
#include "settings/configuration_sections.h"
#include "tablet/calibration.h"
#include "tablet/message_names.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace
{

// Cuts toward zero instead of rounding: 12.9 becomes 12 and -12.9 becomes -12.
int whole(double value)
{
    return static_cast<int>(value);
}

// Menu areas

std::optional<ZrGePoint2d> askAreaCorner(unsigned corner, int area)
{
    ZrGePoint2d place;
    return askTabletPoint({Message::AskAreaCorner, rcCoreMsg(corner), area}, place).isGiven()
               ? std::optional(place)
               : std::nullopt;
}

// Nobody lays a menu down without turning it a little: it may be so much out of square.
bool isSquare(ZrGeVector2d up, ZrGeVector2d right)
{
    // Two degrees to either side, in radians.
    constexpr double allowed = 2 * std::numbers::pi / 180;
    // A side without length has no direction. Refusing it here also keeps areaOf() from dividing
    // by a width of zero.
    if (up.isZeroLength() || right.isZeroLength())
        return false;
    // The angle has a sign, counterclockwise from right to up. Corners given in mirrored order
    // yield about -90 degrees and fail, although they may form a perfect rectangle.
    const double angle = std::atan2(right.crossProduct(up), right.dotProduct(up));
    return std::fabs(angle - std::numbers::pi / 2) <= allowed * (1 + 1e-9);
}

enum class Cells { Given, TooMany, GivenUp };

// count goes in as the default and comes out as the answer. limit is the length of the side in
// whole tablet units. Zero cells mean the same as a cancelled question.
Cells askCells(unsigned what, int area, int limit, int& count)
{
    if (!askInteger({Message::AskCells, rcCoreMsg(what), area, limit, count}, count,
                    {.byDefault = count, .least = 0})
             .isGiven() ||
        count == 0)
        return Cells::GivenUp;
    // The count must stay below the length, so that a cell is at least one unit wide: with a limit
    // of 100, 99 is taken and 100 is refused.
    if (count < limit)
        return Cells::Given;
    say(Message::TooManyCells, rcCoreMsg(what));
    return Cells::TooMany;
}

class MenuAreaQuestion
{
public:
    MenuAreaQuestion(int number, const TabletMenuArea& before) : m_number(number)
    {
        // Used for an area that has no cells yet. The number picks the row, so it must lie between
        // 1 and 4.
        constexpr struct {
            int rows, columns;
        } usual[] = {{9, 25}, {9, 11}, {13, 9}, {7, 25}};
        const auto& [rows, columns] = usual[number - 1];
        // The record keeps the size of a cell, not how many there are, so the default is won back
        // by division: a height of 100 with rows of 11 gives 9. A size of zero falls back to the
        // usual number.
        m_rows = before.rowHeight > 0 ? before.height / before.rowHeight : rows;
        m_columns = before.columnWidth > 0 ? before.width / before.columnWidth : columns;
    }

    // None: the user has given up.
    std::optional<TabletMenuArea> ask()
    {
        // A crooked area or too many cells lead back to the first corner, since other corners may
        // be the remedy for both.
        for (;;) {
            const auto upperLeft = askAreaCorner(Message::UpperLeft, m_number);
            // An empty answer is handed on, so after one refused corner the others aren't asked
            // for.
            const auto lowerLeft = upperLeft ? askAreaCorner(Message::LowerLeft, m_number) : std::nullopt;
            const auto lowerRight = lowerLeft ? askAreaCorner(Message::LowerRight, m_number) : std::nullopt;
            if (!lowerRight)
                return std::nullopt;
            const ZrGeVector2d up = *upperLeft - *lowerLeft, right = *lowerRight - *lowerLeft;
            if (!isSquare(up, right)) {
                say(Message::NoRectangle);
                continue;
            }
            const int height = whole(std::sqrt(up.lengthSqrd())),
                      width = whole(std::sqrt(right.lengthSqrd()));
            // Fresh copies in each round: a number that was refused doesn't become the next
            // default.
            int rows = m_rows, columns = m_columns;
            Cells answer = askCells(Message::Columns, m_number, width, columns);
            if (answer == Cells::Given)
                answer = askCells(Message::Rows, m_number, height, rows);
            if (answer == Cells::GivenUp)
                return std::nullopt;
            if (answer == Cells::Given)
                return areaOf(*lowerLeft, up, right, rows, columns);
        }
    }

private:
    static TabletMenuArea areaOf(ZrGePoint2d origin, ZrGeVector2d up, ZrGeVector2d right, int rows,
                                 int columns)
    {
        // The area may lie turned on the tablet, so its bounds come from all four corners and not
        // from the three that were picked.
        const ZrGePoint2d corners[] = {origin, origin + up, origin + right, origin + up + right};
        const auto [left, last] = std::ranges::minmax(corners, {}, &ZrGePoint2d::x);
        const auto [bottom, top] = std::ranges::minmax(corners, {}, &ZrGePoint2d::y);
        const double width = std::sqrt(right.lengthSqrd());
        TabletMenuArea area;
        area.left = whole(left.x);
        area.right = whole(last.x);
        area.bottom = whole(bottom.y);
        area.top = whole(top.y);
        area.originX = whole(origin.x);
        area.originY = whole(origin.y);
        area.height = whole(std::sqrt(up.lengthSqrd()));
        area.width = whole(width);
        // The turn of the lower edge, from the uncut width: right = (300, 400) has width 500,
        // which gives cosine 0.6 and sine 0.8.
        area.cosine = right.x / width;
        area.sine = right.y / width;
        // askCells() has left both numbers above zero and below the length of their side, so
        // neither division is by zero.
        area.rowHeight = area.height / rows;
        area.columnWidth = area.width / columns;
        return area;
    }

    const int m_number;
    int m_rows, m_columns;
};

// False: the user has given up.
bool askMenuAreas(TabletRecord& record)
{
    // Taken from the array itself, so that no answer can lead the loop below past its end.
    constexpr int most = static_cast<int>(std::extent_v<decltype(record.areas)>);
    int count = record.areaCount;
    if (!askInteger(Message::AskAreaCount, count, {.byDefault = count, .least = 0, .most = most}).isGiven())
        return false;
    // With the same number of areas the old ones may stay. "No" is a success that leaves them
    // alone; cancelling ends the whole setup.
    if (count == record.areaCount) {
        if (count == 0)
            return true;
        const Answer realigns = askYesNo(Message::AskRealign, false);
        if (!realigns.is(L"Yes"))
            return !realigns.isCancelled();
    }
    for (int i = 0; i < count; ++i) {
        const std::optional<TabletMenuArea> area = MenuAreaQuestion(i + 1, record.areas[i]).ask();
        if (!area)
            return false;
        record.areas[i] = *area;
    }
    record.areaCount = static_cast<short>(count);
    return true;
}

// What stands for the screen

struct Part {
    ZrGePoint2d min, max;
};
// Asks again until both sides are longer than zero, so callers may subtract min from max.
std::optional<Part> askPart()
{
    for (;;) {
        Part part;
        for (const auto& [corner, place] :
             {std::pair(Message::LowerLeft, &part.min), std::pair(Message::UpperRight, &part.max)}) {
            if (!askTabletPoint({Message::AskPartCorner, rcCoreMsg(corner)}, *place).isGiven())
                return std::nullopt;
        }
        if (part.min.x < part.max.x && part.min.y < part.max.y)
            return part;
        say(Message::CornersAreSwapped);
    }
}

bool askFixedPart(TabletRecord& record)
{
    const Answer changes = askYesNo(Message::AskFixedPart, false);
    if (!changes.is(L"Yes"))
        return !changes.isCancelled();
    const std::optional<Part> part = askPart();
    if (!part)
        return false;
    record.screenLeft = whole(part->min.x);
    record.screenBottom = whole(part->min.y);
    record.screenRight = whole(part->max.x);
    record.screenTop = whole(part->max.y);
    return true;
}

// Needs the fixed part to be settled before, because "same size" copies its measures from the
// record.
bool askFloatingPart(TabletRecord& record)
{
    const Answer wanted = askYesNo(Message::AskFloatingPart, record.floatingWidth > 0);
    const bool isWanted = wanted.is(L"Yes");
    // If no floating part is wanted, the first answer stands in for the second, and one check for
    // cancelling serves both.
    const Answer sameSize = isWanted ? askYesNo(Message::AskSameSize, true) : wanted;
    if (sameSize.isCancelled())
        return false;
    const bool isSameSize = sameSize.is(L"Yes");
    // Zero stands for no floating part, and it makes "No" the default next time. A screen from
    // 1000 to 9000 gives a width of 8000.
    record.floatingWidth = isSameSize ? record.screenRight - record.screenLeft : 0;
    record.floatingHeight = isSameSize ? record.screenTop - record.screenBottom : 0;
    if (!isWanted || isSameSize)
        return true;
    const std::optional<Part> part = askPart();
    if (part) {
        record.floatingWidth = whole(part->max.x - part->min.x);
        record.floatingHeight = whole(part->max.y - part->min.y);
    }
    return part.has_value();
}

// All or nothing.
void configure()
{
    // The questions fill a copy, so giving up at the last one still leaves the real record as it
    // was.
    TabletRecord record = edcfgrec;
    if (!askMenuAreas(record) || !askFixedPart(record) || !askFloatingPart(record)) {
        mgerr();
        return;
    }
    // Must come before the assignment, while the record still holds its old values.
    umode(edcfgrec);
    edcfgrec = record;
    tabload();
    updedcfg(0);
}

// The paper

void calibrate()
{
    if (calibrateTablet())
        setSysVarInt(L"TABMODE", 1);
    else
        mgerr();
}

void switchOn()
{
    double matrix[3][3];
    ZrGeVector3d normal;
    // Only the status counts here; the matrix and the normal are fetched because the call wants
    // room for them.
    if (gtabcal(0, matrix, normal.data()) != TabletStatus::Done) {
        say(Message::CalibratesFirst);
        calibrate();
        return;
    }
    setSysVarInt(L"TABMODE", 1);
    // Read back, because the variable may still be 0 after it was set. Then the calibration
    // belongs to the other space, and the message names the one at hand.
    if (getSysVarInt(L"TABMODE") == 0)
        say(Message::CalibratedElsewhere,
            rcCoreMsg(workingInPaperSpace() ? Message::TheSheet : Message::TheModel));
}

} // namespace

void tabletCmd()
{
    if (!edcfgrec.isPossible) {
        say(Message::NoTablet);
        mgerr();
        return;
    }
    // An answer that is none of the four words, a cancelled one included, changes nothing.
    const Answer answer = askWord(Message::AskTabletOption);
    if (answer.is(L"ON"))
        switchOn();
    else if (answer.is(L"OFF"))
        setSysVarInt(L"TABMODE", 0);
    else if (answer.is(L"CAL"))
        calibrate();
    else if (answer.is(L"CFG"))
        configure();
    modeline();
}
