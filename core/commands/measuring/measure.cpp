// DIST and AREA, with the volumes over areas.
#include "measuring/measure.h"

#include <cmath>
#include <optional>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "drawing/DrawnPath.h"
#include "geometry/classic_vectors.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "measuring/measured_objects.h"
#include "measuring/measured_path.h"
#include "measuring/MeasuredMarks.h"
#include "measuring/message_names.h"

namespace
{

constexpr unsigned anyPoint = InputControl::ThreeDimensionalPoint | InputControl::NoLimitsCheck;

int askSecond(ZrGePoint3d& point, const ZrGePoint3d& first)
{
    constexpr unsigned control =
        anyPoint | InputControl::FromLastPoint | InputControl::AllowNull | InputControl::MatchKeywords;
    setLastInputPoint(first);
    CZrGetUserInput input(static_cast<int>(control), rcCoreMsg(Message::MultipleKeyword));
    input.prompt(rcCoreMsg(Message::AskSecondPoint));
    return input.GetPointApplyOrtho(point.data());
}

void report(ZrGeVector3d way)
{
    cvltuv(way.data(), way.data());
    aprintf(rcCoreMsg(Message::DistanceReport), way.length(), fixangle(std::atan2(way.y, way.x)),
            fixangle(std::atan2(way.z, std::hypot(way.x, way.y))));
    aprintf(rcCoreMsg(Message::DeltaReport), way.x, way.y, way.z);
}

// Slanting ones show how far they lead to the side and up.
void markDistance(const ZrGePoint3d& from, const ZrGePoint3d& to, MeasuredMarks& marks)
{
    ZrGePoint3d first, second;
    cvltu(from.data(), first.data());
    cvltu(to.data(), second.data());
    const double allowed = 1e-9 * first.distanceTo(second);
    if (std::fabs(first.z - second.z) <= allowed && std::fabs(first.x - second.x) > allowed &&
        std::fabs(first.y - second.y) > allowed) {
        ZrGePoint3d corner(second.x, first.y, first.z);
        cvutl(corner.data(), corner.data());
        marks.addLength(from, corner, MeasuredMarks::Line::Dashed);
        marks.addLength(corner, to, MeasuredMarks::Line::Dashed);
    }
    marks.addLength(from, to);
    marks.show();
}

bool measurePath(const ZrGePoint3d& first, MeasuredMarks& marks)
{
    DrawnPath path(first);
    const auto question = [](const DrawnPath& soFar) {
        return ZrString::format(rcCoreMsg(Message::AskNextPoint), lengthOf(soFar));
    };
    if (!askPath(path, {question, {}}))
        return false;
    const double total = lengthOf(path);
    GetDocGlobals()->SetDistance(total, 0);
    aprintf(rcCoreMsg(Message::TotalDistance), total);
    marks.addLine(outlineOf(path));
    marks.addLabel(path.last(), lengthText(total));
    marks.show();
    return true;
}

} // namespace

// Enter at the first question goes on from the last point.
bool measureDistance(MeasuredMarks& marks)
{
    constexpr int multiple = 1;
    ZrGePoint3d first, second;
    CZrGetUserInput input(static_cast<int>(anyPoint | InputControl::AllowNull), nullptr);
    input.prompt(rcCoreMsg(Message::AskFirstPoint));
    const int answer = input.GetPoint(first.data());
    if (answer == UDStatus::Null)
        first = lastInputPoint();
    else if (answer != UDStatus::Value)
        return false;
    const int status = askSecond(second, first);
    if (status == multiple)
        return measurePath(first, marks);
    if (status != UDStatus::Value)
        return status == UDStatus::Null;
    GetDocGlobals()->SetDistance(first.distanceTo(second), 0);
    report(second - first);
    markDistance(first, second, marks);
    return true;
}

void distcm()
{
    const CursorBadgeScope badge(CursorBadge::Measure, BadgePriority::Measuring);
    MeasuredMarks marks;
    measureDistance(marks);
}

namespace
{

// One area or volume, or a sum of them to which others are added or from which they are taken.
class Sum
{
public:
    explicit Sum(MeasuredMarks& marks) : m_marks(marks) {}
    virtual ~Sum() = default;

    bool run()
    {
        for (;;) {
            std::optional<MeasuredArea> measured;
            const Answer answer = ask(measured);
            if (answer == Answer::Ends || answer == Answer::Cancelled)
                return answer == Answer::Ends;
            if (!measured)
                continue;
            const std::optional<double> amount = amountOf(*measured);
            if (!amount)
                return false;
            m_total = m_total.value_or(0) + (m_sign < 0 ? -*amount : *amount);
            told(*m_total, measured->length);
            if (m_sign == 0)
                return true;
            tellTotal(*m_total);
        }
    }

protected:
    virtual std::optional<double> amountOf(const MeasuredArea& measured) = 0; // tells it. None: cancelled
    virtual void told(double total, double length) = 0;
    virtual void tellTotal(double total) = 0;

private:
    enum class Answer { GoesOn, Ends, Cancelled };

    // Sums take one object after another, until Enter.
    Answer ask(std::optional<MeasuredArea>& measured)
    {
        enum Option { Object = 1, Add, Subtract };
        if (m_picksObjects) {
            measured = measureObject();
            m_picksObjects = measured && m_sign != 0;
            return measured || (m_sign != 0 && !cancel()) ? Answer::GoesOn : Answer::Cancelled;
        }
        CZrGetUserInput input(
            static_cast<int>(anyPoint | InputControl::AllowNull | InputControl::MatchKeywords),
            rcCoreMsg(Message::AreaKeywords));
        input.prompt(rcCoreMsg(m_sign > 0   ? Message::AskCornerToAdd
                               : m_sign < 0 ? Message::AskCornerToSubtract
                                            : Message::AskCorner));
        ZrGePoint3d first;
        switch (input.GetPoint(first.data())) {
        case UDStatus::Value: return measureCorners(first, measured);
        case Add: m_sign = 1; return Answer::GoesOn;
        case Subtract: m_sign = -1; return Answer::GoesOn;
        case UDStatus::Null:
            if (m_sign != 0)
                return Answer::Ends;
            [[fallthrough]];
        case Object: m_picksObjects = true; return Answer::GoesOn;
        default: return Answer::Cancelled;
        }
    }

    MeasuredMarks::Shade shade() const
    {
        return m_sign < 0 ? MeasuredMarks::Shade::TakenAway : MeasuredMarks::Shade::Counted;
    }

    Answer measureCorners(const ZrGePoint3d& first, std::optional<MeasuredArea>& measured)
    {
        DrawnPath path(first);
        MeasuredMarks soFar;
        const auto showTo = [&](const ZrGePoint3d* next) {
            soFar.clear();
            soFar.addShade(outlineOf(path, next), shade());
            soFar.show();
        };
        const auto question = [&](const DrawnPath&) {
            showTo(nullptr);
            return rcCoreMsg(Message::AskNextCorner);
        };
        if (!askPath(path, {question, [&](const ZrGePoint3d& next) { showTo(&next); }}))
            return Answer::Cancelled;
        const double closing = path.isClosed() ? 0 : path.last().distanceTo(path.first());
        measured = MeasuredArea{areaOf(path), lengthOf(path) + closing, Message::Perimeter, outlineOf(path)};
        m_marks.addShade(outlineOf(path), shade());
        m_marks.show();
        return Answer::GoesOn;
    }

    std::optional<MeasuredArea> measureObject()
    {
        std::optional<MeasuredArea> measured = pickArea();
        if (measured) {
            m_marks.addShade(measured->outline, shade());
            m_marks.show();
        }
        return measured;
    }

    MeasuredMarks& m_marks;
    std::optional<double> m_total;
    int m_sign = 0;
    bool m_picksObjects = false;
};

void tell(const MeasuredArea& measured)
{
    if (measured.lengthName)
        aprintf(rcCoreMsg(Message::AreaReport), areaText(measured.area), rcCoreMsg(measured.lengthName),
                measured.length);
    else
        aprintf(rcCoreMsg(Message::AreaOfFaces), areaText(measured.area));
}

class AreaSum : public Sum
{
    using Sum::Sum;
    std::optional<double> amountOf(const MeasuredArea& measured) override
    {
        tell(measured);
        return measured.area;
    }
    void told(double total, double length) override
    {
        GetDocGlobals()->SetArea(total, 0);
        GetDocGlobals()->SetPerimeter(length, 0);
    }
    void tellTotal(double total) override { aprintf(rcCoreMsg(Message::TotalReport), areaText(total)); }
};

class VolumeSum : public Sum
{
    using Sum::Sum;
    std::optional<double> amountOf(const MeasuredArea& measured) override
    {
        double volume = measured.volume;
        if (volume == 0) {
            double height = 0;
            CZrGetUserInput input(0, nullptr);
            input.prompt(rcCoreMsg(Message::AskHeight));
            if (input.GetDistance(&height) != UDStatus::Value)
                return std::nullopt;
            volume = measured.area * std::fabs(height);
        }
        aprintf(rcCoreMsg(Message::VolumeReport), volumeText(volume));
        return volume;
    }
    void told(double, double) override {}
    void tellTotal(double total) override { aprintf(rcCoreMsg(Message::TotalVolume), volumeText(total)); }
};

} // namespace

bool measureAreas(MeasuredMarks& marks)
{
    return AreaSum(marks).run();
}
bool measureVolumes(MeasuredMarks& marks)
{
    return VolumeSum(marks).run();
}

void area()
{
    const CursorBadgeScope badge(CursorBadge::Measure, BadgePriority::Measuring);
    MeasuredMarks marks;
    measureAreas(marks);
}
