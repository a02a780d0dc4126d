// DIST and AREA, with the volumes over areas.
#include "measuring/measure.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/classic_print.h"
#include "database/layout/shown_places.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewport.h"
#include "documents/DocumentCommands.h"
#include "drawing/DrawnPath.h"
#include "geometry/boxes.h"
#include "geometry/classic_vectors.h"
#include "input/snap_data.h"
#include "input/ZrEdCompletable.h"
#include "measuring/measured_objects.h"
#include "measuring/measured_path.h"
#include "measuring/MeasuredMarks.h"
#include "measuring/message_names.h"
#include "questions/questions.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "viewports/layout_viewports.h"

namespace
{

// How long the user means what he measures: between two points that one viewport shows on a sheet, in the
// model.
class SeenScale
{
public:
    // Set-up and clean-up belong to the same m_snapped and must stay a pair, which a copy would
    // break.
    SeenScale() { zredSetupOsnapData(&m_snapped); }
    ~SeenScale() { zredCleanOsnapData(); }
    SeenScale(const SeenScale&) = delete;
    SeenScale& operator=(const SeenScale&) = delete;

    // To be called right after each answer, first with true and then with false: the first call
    // keeps viewport and place, the second compares with them.
    void take(bool isFirst) // a point was given
    {
        ZrDbObjectId id;
        double scale = 1;
        validateAndGetViewportData(&m_snapped, 0, id, scale);
        const ZrGePoint3d place = m_snapped.entities.empty() ? ZrGePoint3d() : m_snapped.entities[0].inModel;
        if (isFirst) {
            m_viewport = id;
            m_from = place;
        }
        // Both points must lie in the same viewport. From a viewport to the bare sheet, or to
        // another viewport, the scale is 1 and the length is the paper's.
        const bool isInModel = !m_viewport.isNull() && m_viewport == id;
        // A null id leaves the pointer empty, so the test below also fails for points on the bare
        // sheet.
        const ZrDbObjectPointer<ZrDbViewport> viewport(isInModel ? id : ZrDbObjectId());
        m_scale = isInModel ? scale : 1;
        // Seen at a slant, lengths on the sheet have no single scale, so the way is taken between
        // the places in the model instead.
        if (!isFirst && viewport && !viewport->viewDirection().isParallelTo(ZrGeVector3d::kZAxis))
            m_slanting = place - m_from;
    }
    double scale() const { return m_scale; }
    // Where the viewport doesn't look from above the sheet shows a picture alone. World.
    const std::optional<ZrGeVector3d>& slanting() const { return m_slanting; }

private:
    osnapData m_snapped;
    ZrDbObjectId m_viewport;
    ZrGePoint3d m_from;
    double m_scale = 1;
    std::optional<ZrGeVector3d> m_slanting;
};

// From the plane: below 0 where the way falls.
ZrString slopeText(const UserVector& way)
{
    const auto text = [](double angle) { return ZrString::format(L"%.12q5", angle); };
    const ZrString steepness = text(std::atan2(std::abs(way.z), std::hypot(way.x, way.y)));
    // The texts are compared, not the numbers, so a fall too small for the shown digits doesn't
    // read as minus zero. A way of (3, 4, -5) has hypot 5 and a steepness of 45 degrees, and gets
    // the minus.
    return way.z < 0 && steepness != text(0) ? L"-" + steepness : steepness;
}

void report(const UserVector& way)
{
    say(Message::DistanceReport, way.length(), fixangle(std::atan2(way.y, way.x)), slopeText(way));
    say(Message::DeltaReport, way.x, way.y, way.z);
}

// Slanting ones show how far they lead to the side and up.
void markDistance(const LocalPoint& from, const LocalPoint& to, MeasuredMarks& marks)
{
    const UserPoint first = inUserSystem(from), second = inUserSystem(to);
    // Relative to the length, so that rounding counts as level in small and large drawings alike:
    // 1000 units allow 0.000001.
    const double allowed = 1e-9 * first.distanceTo(second);
    // Legs make sense only where both points are equally high and the line runs along neither
    // axis. From (0, 0) to (3, 4) the corner is (3, 0), with legs of 3 and 4 beside the line of 5.
    if (std::fabs(first.z - second.z) <= allowed && std::fabs(first.x - second.x) > allowed &&
        std::fabs(first.y - second.y) > allowed) {
        const LocalPoint corner = inUsersPlane(UserPoint(second.x, first.y, first.z));
        marks.addLength(from, corner, MeasuredMarks::Line::Dashed);
        marks.addLength(corner, to, MeasuredMarks::Line::Dashed);
    }
    marks.addLength(from, to);
    marks.show();
}

// Who measures a plan on its sheet means the plan, not the paper: how many units of the model one of the
// sheet is, in the viewport that shows all of it from above. None: no viewport does.
std::optional<double> scaleBehind(const std::vector<LocalPoint>& outline)
{
    if (!workingInPaperSpace() || outline.empty())
        return {};
    std::vector<ZrGePoint3d> places;
    for (const LocalPoint& corner : outline)
        places.push_back(inWorld(corner));
    const ZrDbObjectPointer<ZrDbViewport> viewport(
        zr::viewportShowing(places, curDwg->paperSpaceId(), [](const ZrDbViewport& each) {
            // A height above 0 is also what keeps the division below from failing.
            return each.isOn() && each.height() > 0 &&
                   each.viewDirection().isParallelTo(ZrGeVector3d::kZAxis);
        }));
    // A view 5000 high in a viewport 100 high gives 50 units of the model for one of the sheet.
    return viewport ? std::optional(viewport->viewHeight() / viewport->height()) : std::nullopt;
}

void tellLengthInModel(double length, const std::vector<LocalPoint>& line)
{
    // Where no viewport shows the line the scale becomes 1, and nothing is said.
    if (const double scale = scaleBehind(line).value_or(1); scale != 1)
        say(Message::LengthInView, length * scale);
}

bool measurePath(const LocalPoint& first, MeasuredMarks& marks)
{
    DrawnPath path(first);
    const auto question = [](const DrawnPath& soFar) {
        return Question(Message::AskNextPoint, lengthOf(soFar));
    };
    // Cancelling leaves before the stored distance, the report and the marks are touched.
    if (!askPath(path, {question, {}}))
        return false;
    const double total = lengthOf(path);
    GetDocGlobals()->SetDistance(total, 0);
    say(Message::TotalDistance, total);
    tellLengthInModel(total, outlineOf(path));
    marks.addLine(outlineOf(path));
    marks.addLabel(path.last(), lengthText(total));
    marks.show();
    return true;
}

} // namespace

// Enter at the first question goes on from the last point.
bool measureDistance(MeasuredMarks& marks)
{
    LocalPoint first, second;
    // Has to exist before the first question, as take() reads what was snapped to while the point
    // was asked for.
    SeenScale seen;
    const Answer start = askPoint(Message::AskFirstPoint, first, {.onlyMeasures = true});
    seen.take(true);
    if (start.isNothing())
        first = lastPoint();
    else if (!start.isGiven())
        return false;
    const Answer end = askPoint(Message::AskSecondPoint, second, {.from = first, .onlyMeasures = true});
    // The first point is kept, and the path goes on from it.
    if (end.is(L"Multiple"))
        return measurePath(first, marks);
    // Enter instead of a second point ends without a result but isn't a cancel, so it returns
    // true.
    if (!end.isGiven())
        return end.isNothing();
    seen.take(false);
    // A slanting way is already in the model's units; any other is taken from the sheet and
    // scaled, so 30 on the sheet at scale 50 becomes 1500.
    const UserVector way = seen.slanting() ? UserVector::ofNumbers(*seen.slanting())
                                           : inUserSystem((second - first) * seen.scale());
    GetDocGlobals()->SetDistance(way.length(), 0);
    report(way);
    // Otherwise the reported length is already the model's, and would be told twice.
    if (!seen.slanting() && seen.scale() == 1)
        tellLengthInModel(way.length(), {first, second});
    // Two different places in the model can fall on one place of the sheet; the test keeps the
    // division from a length of 0. A way of 1200 over 8 on the sheet gives scale 150, so the label
    // tells 1200. Legs are left out here, as the sheet's axes say nothing about a slanting way.
    if (seen.slanting() && !(second == first)) {
        marks.setScale(way.length() / (second - first).length());
        marks.addLength(first, second);
        marks.show();
    } else if (!seen.slanting()) {
        marks.setScale(seen.scale());
        markDistance(first, second, marks);
    }
    // The marks belong to the caller, whose next labels must not inherit this scale.
    marks.setScale(1);
    return true;
}

void distcm()
{
    const CursorBadgeScope badge(CursorBadge::Measure, BadgePriority::Measuring);
    // Badge and marks last as long as this function, so they leave the screen when the command
    // ends.
    MeasuredMarks marks;
    measureDistance(marks);
}

namespace
{

// An object, or a hatch and its outline, which are clicked as easily.
struct CountedPlace {
    // Takes in the corners of faces too, since an object may be given by facets rather than by an
    // outline.
    explicit CountedPlace(const MeasuredArea& measured) : size(measured.area)
    {
        for (const auto* const points : {&measured.outline, &measured.facets})
            for (const LocalPoint& each : *points)
                bounds.extend(each.numbers());
    }
    bool operator==(const CountedPlace& other) const
    {
        // The distance between the lower corners of the boxes plus that between the upper ones. It
        // may reach a hundredth of the diagonal: a box of 30 by 40 has a diagonal of 50, so 0.5 is
        // allowed. The sizes must agree far more closely, to a millionth. A place without points
        // equals nothing, not even itself.
        const double apart = bounds.minPoint().distanceTo(other.bounds.minPoint()) +
                             bounds.maxPoint().distanceTo(other.bounds.maxPoint());
        constexpr double ofChords = 0.01, rounding = 1e-6; // round outlines are measured along more or fewer
        return !bounds.isEmpty() && std::fabs(size - other.size) <= rounding * size &&
               apart <= ofChords * bounds.minPoint().distanceTo(bounds.maxPoint());
    }

    ZrGeBoundBlock3d bounds;
    double size;
};

// One area or volume, or a sum of them to which others are added or from which they are taken.
class Sum
{
public:
    explicit Sum(MeasuredMarks& marks) : m_marks(marks) {}
    virtual ~Sum() = default;

    // Returns true when a single measurement is done or Enter ends a sum, and false when the user
    // cancels. Each round asks, adds and reports; a keyword or an object that wasn't found brings
    // just another round.
    bool run()
    {
        for (;;) {
            std::optional<MeasuredArea> measured;
            const Next next = ask(measured);
            if (next != Next::GoesOn)
                return next == Next::Ends;
            if (!measured)
                continue;
            const std::optional<double> amount = amountOf(*measured);
            // Leaves before the totals change, so a cancelled height adds nothing.
            if (!amount)
                return false;
            const double added = m_sign < 0 ? -*amount : *amount;
            m_total = m_total.value_or(0) + added;
            // Areas grow with the square of the scale: 6 on the sheet at scale 50 adds 6 * 50 * 50
            // = 15000. One part without a scale drops this total for good, because a sum of only
            // some parts would mislead.
            if (const auto scale = scaleOf(*measured); scale && m_totalInModel)
                *m_totalInModel += added * *scale * *scale;
            else
                m_totalInModel.reset();
            // Gets the running total, but the length of the latest part alone.
            told(*m_total, measured->length);
            // Neither Add nor Subtract was chosen, so one measurement is all.
            if (m_sign == 0)
                return true;
            if (isCountedAgain(CountedPlace(*measured)))
                say(Message::CountsTwice);
            tellTotal(*m_total);
            if (m_totalInModel && *m_totalInModel != *m_total)
                tellTotalInModel(*m_totalInModel);
        }
    }

protected:
    virtual std::optional<double> amountOf(const MeasuredArea& measured) = 0; // tells it. None: cancelled
    virtual void told(double total, double length) = 0;
    virtual void tellTotal(double total) = 0;
    virtual void tellTotalInModel(double total) = 0;                   // as viewports show it
    static std::optional<double> scaleOf(const MeasuredArea& measured) // of the model behind the sheet
    {
        // Faces without a named length and bodies with a volume of their own have no scale here.
        return measured.lengthName && measured.volume == 0 ? scaleBehind(measured.outline) : std::nullopt;
    }
    virtual MeasuredSize wanted() const { return MeasuredSize::Area; }

private:
    enum class Next { GoesOn, Ends, Cancelled };

    // Adding and taking away the same place cancel out: the earlier entry is erased and the new
    // one isn't stored. After Add A, Subtract A, Add A nothing is counted twice, while Add A, Add
    // A returns true for the second. Both are then stored, so it takes two subtractions to undo
    // them. Must be called with m_sign set, after the sign for this part was used.
    bool isCountedAgain(const CountedPlace& place)
    {
        auto& before = m_sign > 0 ? m_added : m_taken;
        auto& other = m_sign > 0 ? m_taken : m_added;
        if (const auto undone = std::ranges::find(other, place); undone != other.end()) {
            other.erase(undone);
            return false;
        }
        const bool isThere = std::ranges::find(before, place) != before.end();
        before.push_back(place);
        return isThere;
    }

    // Sums take one object after another, until Enter.
    Next ask(std::optional<MeasuredArea>& measured)
    {
        if (m_picksObjects) {
            measured = measureObject();
            // A sum goes on picking until a pick gives nothing; then the next round asks for
            // corners again.
            m_picksObjects = measured && m_sign != 0;
            // cancel() is asked only when a pick in a sum gave nothing, to tell Enter from a
            // cancel. Outside a sum a failed pick ends the command.
            return measured || (m_sign != 0 && !cancel()) ? Next::GoesOn : Next::Cancelled;
        }
        LocalPoint first;
        ZrEdCompletable::setState(m_sign != 0 ? ZrEdCompletable::kRepeat : ZrEdCompletable::kNone);
        const Answer answer = askPoint(m_sign > 0   ? Message::AskCornerToAdd
                                       : m_sign < 0 ? Message::AskCornerToSubtract
                                                    : Message::AskCorner,
                                       first, {.onlyMeasures = true});
        if (answer.isGiven())
            return measureCorners(first, measured);
        // In a sum Enter ends it. Before one, Enter falls through to the branch for Object below.
        if (answer.isNothing() && m_sign != 0)
            return Next::Ends;
        // Changes the sign for the parts that follow; the total so far stays.
        if (answer.is(L"Add"))
            m_sign = 1;
        else if (answer.is(L"Subtract"))
            m_sign = -1;
        else if (answer.is(L"Object") || answer.isNothing())
            m_picksObjects = true;
        else
            return Next::Cancelled;
        return Next::GoesOn;
    }

    MeasuredMarks::Shade shade() const
    {
        return m_sign < 0 ? MeasuredMarks::Shade::TakenAway : MeasuredMarks::Shade::Counted;
    }

    Next measureCorners(const LocalPoint& first, std::optional<MeasuredArea>& measured)
    {
        DrawnPath path(first);
        // Marks of their own for the outline in progress: they vanish when this returns, whether
        // finished or cancelled, and only the finished shade goes to m_marks.
        MeasuredMarks soFar;
        // With a null pointer the outline ends at the last given corner, otherwise at the place
        // offered as the next one.
        const auto showTo = [&](const LocalPoint* next) {
            soFar.clear();
            soFar.addShade(outlineOf(path, next), shade());
            soFar.show();
        };
        const auto question = [&](const DrawnPath&) {
            if (!ZrApAppImp::theApp()->hasTypedAhead()) // else nobody looks
                showTo(nullptr);
            return Question(Message::AskNextCorner);
        };
        if (!askPath(path, {question, [&](const LocalPoint& next) { showTo(&next); }}))
            return Next::Cancelled;
        const EnclosedByPath enclosed = enclosedBy(path);
        if (enclosed.isSeenFromAbove)
            say(Message::MeasuredFromAbove);
        // Who clicks corners in a plan may mean its area. Walls have none there.
        if (const ZrString fromAbove = areaText(enclosed.areaFromAbove);
            fromAbove != areaText(enclosed.area) && fromAbove != areaText(0))
            say(Message::MeasuredAlongSlope, fromAbove);
        measured = MeasuredArea{enclosed.area, enclosed.perimeter, Message::Perimeter, outlineOf(path)};
        m_marks.addShade(outlineOf(path), shade());
        m_marks.show();
        return Next::GoesOn;
    }

    std::optional<MeasuredArea> measureObject()
    {
        std::optional<MeasuredArea> measured = pickArea(wanted());
        if (measured) {
            // An object may bring an outline, facets or both; whatever is empty adds a shape
            // without corners.
            m_marks.addShade(measured->outline, shade());
            m_marks.addBentShade(measured->facets, shade());
            m_marks.show();
        }
        return measured;
    }

    MeasuredMarks& m_marks;
    // None until the first part is added.
    std::optional<double> m_total;
    std::optional<double> m_totalInModel = 0; // none: parts of it lie in no viewport
    std::vector<CountedPlace> m_added, m_taken;
    // 1 adds, -1 takes away, 0 measures once and ends.
    int m_sign = 0;
    bool m_picksObjects = false;
};

void tell(const MeasuredArea& measured)
{
    // Without a name for the length there is none worth telling, and the area stands alone.
    if (measured.lengthName)
        say(Message::AreaReport, areaText(measured.area), rcCoreMsg(measured.lengthName), measured.length);
    else
        say(Message::AreaOfFaces, areaText(measured.area));
}

class AreaSum : public Sum
{
    using Sum::Sum;
    std::optional<double> amountOf(const MeasuredArea& measured) override
    {
        tell(measured);
        // Area goes with the square, length with the scale itself: 6 and 10 at scale 50 become
        // 15000 and 500. A scale other than 1 implies a lengthName, since scaleOf() gives none
        // without it.
        if (const double scale = scaleOf(measured).value_or(1); scale != 1)
            say(Message::AreaInView, areaText(measured.area * scale * scale), rcCoreMsg(measured.lengthName),
                measured.length * scale);
        return measured.area;
    }
    void told(double total, double length) override
    {
        // Keeps the sum as the drawing's last area, but as perimeter only that of the latest part.
        GetDocGlobals()->SetArea(total, 0);
        GetDocGlobals()->SetPerimeter(length, 0);
    }
    void tellTotal(double total) override { say(Message::TotalReport, areaText(total)); }
    void tellTotalInModel(double total) override { say(Message::TotalInView, areaText(total)); }
};

class VolumeSum : public Sum
{
    using Sum::Sum;
    std::optional<double> amountOf(const MeasuredArea& measured) override
    {
        double volume = measured.volume;
        // 0 means a flat area, which needs a height. A height given downwards counts the same, as
        // the sign of a part comes from Add or Subtract alone.
        if (volume == 0) {
            double height = 0;
            if (!askDistance(Message::AskHeight, height, {.isNeeded = true}).isGiven())
                return std::nullopt;
            volume = measured.area * std::fabs(height);
        }
        say(Message::VolumeReport, volumeText(volume));
        // Only the base is scaled, hence the square and not the cube: a base of 6 with height 2 at
        // scale 50 makes 12 * 2500 = 30000.
        if (const double scale = scaleOf(measured).value_or(1); scale != 1) // heights are typed as they are
            say(Message::VolumeInView, volumeText(volume * scale * scale));
        return volume;
    }
    void told(double, double) override {}
    void tellTotal(double total) override { say(Message::TotalVolume, volumeText(total)); }
    void tellTotalInModel(double total) override { say(Message::TotalVolumeInView, volumeText(total)); }
    // Asks pickArea() for objects by their volume instead of their area.
    MeasuredSize wanted() const override { return MeasuredSize::Volume; }
};

} // namespace

bool measureAreas(MeasuredMarks& marks)
{
    // The sum lives for this call only, while its shades stay in the caller's marks.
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
