// LENGTHEN: moves the end of a curve that was picked.
#include <cmath>

#include "application/messages.h"
#include "input/CZrGetUserInput.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/trim_commands.h"

namespace
{
enum Kind { Delta = 1, Percent, Total };

// By how much its length changes.
double growthOf(double length, Kind kind, double value)
{
    return kind == Delta ? value : kind == Percent ? length * (value / 100 - 1) : value - length;
}

bool lengthen(const EntityPick& pick, ZrDbCurve& copy, Kind kind, double value)
{
    double start = 0, end = 0, length = 0;
    ZrGeVector3d speed;
    if (copy.isClosed() || copy.paramRange(start, end) != Zorv::eOk ||
        copy.lengthAt(end, length) != Zorv::eOk)
        return false;
    const double growth = growthOf(length, kind, value);
    const bool atStart = paramNear(copy, inWorld(pick.point)) < (start + end) / 2;
    if (!(length + growth > 0))
        return false;
    if (growth < 0) {
        double cut = 0;
        if (copy.paramAtLength(atStart ? -growth : length + growth, cut) != Zorv::eOk)
            return false;
        Pieces pieces;
        pieces.emplace_back(atStart ? copy.part(cut, end) : copy.part(start, cut));
        return replaceBy(pick.entry.entity, std::move(pieces));
    }
    // Lines, arcs and the last segments of polylines run at an even speed, so this is exact.
    if (copy.tangentAt(atStart ? start : end, speed) != Zorv::eOk || speed.isZeroLength())
        return false;
    const double step = growth / speed.length();
    const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity, ZrDb::kForWrite);
    return curve && curve->extend(atStart ? start - step : end + step) == Zorv::eOk;
}
} // namespace

void lengthenCmd()
{
    CZrGetUserInput input(InputControl::MatchKeywords, rcCoreMsg(Message::LengthenKeywords));
    input.prompt(rcCoreMsg(Message::AskLengthenKind));
    const int kind = input.GetKeyword();
    if (kind < 1)
        return;
    constexpr unsigned questions[] = {Message::AskDelta, Message::AskPercent, Message::AskTotal};
    CZrGetUserInput second(InputControl::NotZero | (kind == Delta ? 0 : InputControl::NotNegative), nullptr);
    second.prompt(rcCoreMsg(questions[kind - 1]));
    double value = 0;
    if ((kind == Percent ? second.GetReal(&value) : second.GetDistance(&value)) != UDStatus::Value)
        return;
    EntityPick pick;
    std::unique_ptr<ZrDbCurve> curve;
    while (pickCurve(Message::AskToLengthen, pick, curve, nullptr, nullptr))
        if (!curve || !lengthen(pick, *curve, static_cast<Kind>(kind), value))
            say(Message::CantBeLengthened);
}
