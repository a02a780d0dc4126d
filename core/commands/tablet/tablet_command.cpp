// TABLET: draws from a paper on the tablet, or sets up what its areas stand for.
#include "tablet/tablet_command.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "coordinates/status_line.h"
#include "coordinates/tablet_state.h"
#include "database/classic_print.h"
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/prompts.h"
#include "settings/configuration_sections.h"
#include "tablet/calibration.h"
#include "tablet/message_names.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace
{

int whole(double value)
{
    return static_cast<int>(value);
}

// Menu areas

std::optional<ZrGePoint2d> askAreaCorner(unsigned corner, int area)
{
    ZrGePoint2d place;
    const ZrString question = ZrString::format(rcCoreMsg(Message::AskAreaCorner), rcCoreMsg(corner), area);
    return askTabletPoint(question.c_str(), place) == UDStatus::Value ? std::optional(place) : std::nullopt;
}

// Nobody lays a menu down without turning it a little: it may be so much out of square.
bool isSquare(ZrGeVector2d up, ZrGeVector2d right)
{
    constexpr double allowed = 2 * std::numbers::pi / 180;
    if (up.isZeroLength() || right.isZeroLength())
        return false;
    const double angle = std::atan2(right.crossProduct(up), right.dotProduct(up));
    return std::fabs(angle - std::numbers::pi / 2) <= allowed * (1 + 1e-9);
}

enum class Answer { Given, TooMany, GivenUp };

Answer askCells(unsigned what, int area, int limit, int& count)
{
    CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
    input.prompt(rcCoreMsg(Message::AskCells), rcCoreMsg(what), area, limit, count);
    const int status = input.GetInt(count);
    if ((status != UDStatus::Value && status != UDStatus::Null) || count == 0)
        return Answer::GivenUp;
    if (count < limit)
        return Answer::Given;
    aprintf(rcCoreMsg(Message::TooManyCells), rcCoreMsg(what));
    return Answer::TooMany;
}

class MenuAreaQuestion
{
public:
    MenuAreaQuestion(int number, const TabletMenuArea& before) : m_number(number)
    {
        constexpr struct {
            int rows, columns;
        } usual[] = {{9, 25}, {9, 11}, {13, 9}, {7, 25}};
        const auto& [rows, columns] = usual[number - 1];
        m_rows = before.rowHeight > 0 ? before.height / before.rowHeight : rows;
        m_columns = before.columnWidth > 0 ? before.width / before.columnWidth : columns;
    }

    // None: the user has given up.
    std::optional<TabletMenuArea> ask()
    {
        for (;;) {
            const auto upperLeft = askAreaCorner(Message::UpperLeft, m_number);
            const auto lowerLeft = upperLeft ? askAreaCorner(Message::LowerLeft, m_number) : std::nullopt;
            const auto lowerRight = lowerLeft ? askAreaCorner(Message::LowerRight, m_number) : std::nullopt;
            if (!lowerRight)
                return std::nullopt;
            const ZrGeVector2d up = *upperLeft - *lowerLeft, right = *lowerRight - *lowerLeft;
            if (!isSquare(up, right)) {
                aprintf(rcCoreMsg(Message::NoRectangle));
                continue;
            }
            const int height = whole(std::sqrt(up.lengthSqrd())),
                      width = whole(std::sqrt(right.lengthSqrd()));
            int rows = m_rows, columns = m_columns;
            Answer answer = askCells(Message::Columns, m_number, width, columns);
            if (answer == Answer::Given)
                answer = askCells(Message::Rows, m_number, height, rows);
            if (answer == Answer::GivenUp)
                return std::nullopt;
            if (answer == Answer::Given)
                return areaOf(*lowerLeft, up, right, rows, columns);
        }
    }

private:
    static TabletMenuArea areaOf(ZrGePoint2d origin, ZrGeVector2d up, ZrGeVector2d right, int rows,
                                 int columns)
    {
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
        area.cosine = right.x / width;
        area.sine = right.y / width;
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
    constexpr int most = static_cast<int>(std::extent_v<decltype(record.areas)>);
    int count = record.areaCount;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskAreaCount), count);
    const int status = input.GetInt(count, 0, most);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return false;
    if (count == record.areaCount) {
        const bool realigns = count > 0 && yorn1(rcCoreMsg(Message::AskRealign), false);
        if (cancel() || !realigns)
            return !cancel();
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
std::optional<Part> askPart()
{
    for (;;) {
        Part part;
        for (const auto& [corner, place] :
             {std::pair(Message::LowerLeft, &part.min), std::pair(Message::UpperRight, &part.max)}) {
            const ZrString question = ZrString::format(rcCoreMsg(Message::AskPartCorner), rcCoreMsg(corner));
            if (askTabletPoint(question.c_str(), *place) != UDStatus::Value)
                return std::nullopt;
        }
        if (part.min.x < part.max.x && part.min.y < part.max.y)
            return part;
        aprintf(rcCoreMsg(Message::CornersAreSwapped));
    }
}

bool askFixedPart(TabletRecord& record)
{
    if (!yorn1(rcCoreMsg(Message::AskFixedPart), false))
        return !cancel();
    const std::optional<Part> part = askPart();
    if (!part)
        return false;
    record.screenLeft = whole(part->min.x);
    record.screenBottom = whole(part->min.y);
    record.screenRight = whole(part->max.x);
    record.screenTop = whole(part->max.y);
    return true;
}

bool askFloatingPart(TabletRecord& record)
{
    const bool isWanted = yorn1(rcCoreMsg(Message::AskFloatingPart), record.floatingWidth > 0);
    const bool isSameSize = !cancel() && isWanted && yorn1(rcCoreMsg(Message::AskSameSize), true);
    if (cancel())
        return false;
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
    TabletRecord record = edcfgrec;
    if (!askMenuAreas(record) || !askFixedPart(record) || !askFloatingPart(record)) {
        mgerr();
        return;
    }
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
    if (gtabcal(0, matrix, normal.data()) != TabletStatus::Done) {
        aprintf(rcCoreMsg(Message::CalibratesFirst));
        calibrate();
        return;
    }
    setSysVarInt(L"TABMODE", 1);
    if (getSysVarInt(L"TABMODE", 0) == 0)
        aprintf(rcCoreMsg(Message::CalibratedElsewhere),
                rcCoreMsg(workingInPaperSpace() ? Message::TheSheet : Message::TheModel));
}

} // namespace

void tabletCmd()
{
    enum Option { On = 1, Off, Calibrate, Configure };
    if (!edcfgrec.isPossible) {
        aprintf(rcCoreMsg(Message::NoTablet));
        mgerr();
        return;
    }
    switch (askKeyword(Message::AskTabletOption, Message::TabletKeywords)) {
    case On: switchOn(); break;
    case Off: setSysVarInt(L"TABMODE", 0); break;
    case Calibrate: calibrate(); break;
    case Configure: configure(); break;
    default: break;
    }
    modeline();
}
