// DIVIDE and MEASURE set points, or blocks, along a curve.
#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "application/messages.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_units.h"
#include "blocks/insertion.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbPoint.h"
#include "drawing/figures.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "questions/questions.h"
#include "requests/meant_places.h"
#include "requests/read_status.h"
#include "selected/document_selections.h"
#include "selection/message_names.h"
#include "selection/refused_picks.h"
#include "selection/ZrEntitySelector.h"
#include "throat/CommandSourceObject.h"
#include "variables/system_variables.h"

namespace
{
// A copy: the curve may change while the user is asked.
struct PickedCurve {
    ZrDbObjectId id;
    std::unique_ptr<ZrDbCurve> copy; // null: cancelled
    std::optional<ZrGePoint3d> at;   // none: it was named, not clicked
};

PickedCurve pickCurve(unsigned question)
{
    EntityPick pick;
    do {
        if (!askObject(question, pick, {.isChanged = false}).isGiven())
            break;
        if (const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity); curve && lengthOf(*curve) > 0)
            return {pick.entry.entity, std::unique_ptr<ZrDbCurve>(ZrDbCurve::cast(curve->clone())),
                    pick.place ? std::optional(inWorld(*pick.place)) : std::nullopt};
    } while (refuseAndAskAgain(pick.entry.entity.isNull()
                                   ? Message::NothingPicked
                                   : unlessCompound(pick.entry.entity, Message::NoCurveToMark)));
    return {};
}

// What is set along a curve: points, or a block. The next command finds them as the previous selection.
class Marks
{
public:
    explicit Marks(const PickedCurve& picked)
        : m_source(picked.id), m_curve(*picked.copy), m_shape(picked.copy->toGeCurve())
    {
    }
    ~Marks()
    {
        if (!m_made.is_empty())
            documentSelections()->previous = std::move(m_made);
    }
    Marks(const Marks&) = delete;
    Marks& operator=(const Marks&) = delete;

    // False: the user has ended.
    bool askBlock()
    {
        if (!askRecord(Message::AskBlockToSet, SymUtil::kBlock, m_block).isGiven())
            return false;
        const Answer aligned = askYesNo(Message::AskToAlign, true);
        m_isAligned = aligned.is(L"Yes");
        return !aligned.isCancelled();
    }

    // So far along the curve.
    void set(const std::vector<double>& lengths)
    {
        std::vector<double> upwards = lengths;
        std::ranges::sort(upwards);
        const std::vector<double> params = m_shape->paramsAtLengths(upwards);
        for (const double length : lengths)
            setAt(params[static_cast<std::size_t>(std::ranges::lower_bound(upwards, length) -
                                                  upwards.begin())]);
        // Who orders posts wants to know.
        say(m_block.isNull() ? Message::PointsAreSet : Message::BlocksAreSet, m_made.count());
    }

private:
    void setAt(double param)
    {
        const ZrGePoint3d place = m_shape->evalPoint(param);
        std::unique_ptr<ZrDbEntity> mark;
        if (m_block.isNull()) {
            mark = pointAt(place);
        } else {
            std::unique_ptr<ZrDbBlockReference> reference = referenceTo(m_block, place);
            const ZrGeVector3d along = m_shape->derivative(param, 1);
            lay(*reference, m_isAligned ? &along : nullptr);
            mark = std::move(reference);
        }
        ZrDbEntity* const made = mark.get();
        if (!addToDrawing(std::move(mark)))
            return;
        m_made.add(made->objectId());
        if (!m_block.isNull())
            addUsualTexts(made->objectId()); // symbols without a name are missing in parts lists
    }
    // Posts stand plumb along a fence on a slope, and balusters along a stair, however many flights it has: a
    // curve that happens to be flat there has no plane that anybody drew in. Nothing lies upside down for who
    // looks at the plane that he draws on: a normal depends on which way the curve bends first.
    ZrGeVector3d normalOfBlocks() const
    {
        constexpr double level = 1e-9, within = 1e-6; // planes of surveyed places are rounded
        ZrGePlane plane;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        if (ZrDb3dPolyline::cast(&m_curve) || m_curve.getPlane(plane, planarity) != Zorv::eOk ||
            planarity != ZrDb::kPlanar)
            return planeNormal();
        const ZrGeVector3d normal = plane.normal();
        if (normal.crossProduct(planeNormal()).length() <= within)
            return planeNormal();
        const bool isRound = ZrDbCircle::cast(&m_curve) || ZrDbArc::cast(&m_curve);
        if (!isRound && !ZrDb2dPolyline::cast(&m_curve))
            return ZrGeVector3d::kZAxis;
        return normal.dotProduct(planeNormal()) < -level ? -normal : normal;
    }
    // Its X axis along the curve, or as the user's lies, also where the curve runs straight up.
    void lay(ZrDbBlockReference& reference, const ZrGeVector3d* along) const
    {
        constexpr double upright = 1e-6; // of its length
        const ZrGeVector3d normal = normalOfBlocks();
        reference.setNormal(normal);
        if (along && along->crossProduct(normal).length() > upright * along->length())
            reference.setRotation(angleOf(ZrGeMatrix3d::worldToPlane(normal) * *along));
        else if (normal.isCodirectionalTo(planeNormal()))
            reference.setRotation(angleInPlane(0));
    }

    const CommandSourceObject m_source;
    const ZrDbCurve& m_curve;
    const std::unique_ptr<ZrGeCurve3d> m_shape;
    ZrDbObjectId m_block; // null: points
    bool m_isAligned = true;
    SSet m_made;
};

constexpr int mostMarks = 32767;

// Circles have no start of their own: they begin where the cursor's X axis points.
double startOf(const ZrDbCurve& curve)
{
    const auto* const circle = ZrDbCircle::cast(&curve);
    if (!circle)
        return 0;
    const double snap = getSysVarReal(L"SNAPANG"),
                 angle = std::fmod(
                     circle->normal().isCodirectionalTo(planeNormal()) ? angleInPlane(snap) : snap, 2 * M_PI);
    return (angle < 0 ? angle + 2 * M_PI : angle) * circle->radius();
}
} // namespace

void divideCmd()
{
    const PickedCurve picked = pickCurve(Message::AskToDivide);
    const ZrDbCurve* const curve = picked.copy.get();
    if (!curve)
        return;
    Marks marks(picked);
    int parts = 0;
    const auto ask = [&](unsigned question) {
        return askInteger(question, parts, {.least = 2, .most = mostMarks, .isNeeded = true});
    };
    const Answer answer = ask(Message::AskPartsOrBlock);
    if (!answer.isGiven() && !(answer.is(L"Block") && marks.askBlock() && ask(Message::AskParts).isGiven()))
        return;
    const double length = lengthOf(*curve), start = startOf(*curve);
    std::vector<double> places;
    for (int i = curve->isClosed() ? 0 : 1; i < parts; ++i)
        places.push_back(std::fmod(start + i * length / parts, length));
    marks.set(places);
}

// With what its length may lack far from the origin, where coordinates have fewer digits.
static double reachOf(const ZrDbCurve& curve)
{
    ZrGePoint3d start;
    curve.getStartPoint(start);
    const double length = lengthOf(curve);
    return length + std::max(length * 1e-12, zr::roundingOnCurves(start));
}

// False: the user has ended.
static bool askStep(Marks& marks, double reach, double& step)
{
    for (;;) {
        const auto ask = [&](unsigned question) {
            return askDistance(question, step,
                               {.notZero = true, .notNegative = true, .lies = LengthLies::InSpace});
        };
        const Answer answer = ask(Message::AskStepOrBlock);
        if (!answer.isGiven() &&
            !(answer.is(L"Block") && marks.askBlock() && ask(Message::AskStep).isGiven()))
            return false;
        const bool isTooLong = step > reach;
        if (!isTooLong && reach / step < mostMarks + 1)
            return true;
        if (!refuseAndAskAgain(isTooLong ? Message::ShorterThanStep : Message::TooManyMarks))
            return false;
    }
}

// From the end that was picked, or from the curve's start.
void measureCmd()
{
    ZrGePoint3d closest;
    const PickedCurve picked = pickCurve(Message::AskToMeasure);
    const ZrDbCurve* const curve = picked.copy.get();
    if (!curve)
        return;
    Marks marks(picked);
    const double length = lengthOf(*curve), reach = reachOf(*curve), start = startOf(*curve);
    double step = 0, param = 0, before = 0;
    if (picked.at && curve->getClosestPointTo(*picked.at, wayToWhatIsMeant(), closest) == Zorv::eOk &&
        curve->getParamAtPoint(closest, param) == Zorv::eOk)
        curve->lengthAt(param, before);
    if (!askStep(marks, reach, step))
        return;
    const bool isBackward = !curve->isClosed() && before > length / 2;
    std::vector<double> places;
    for (int i = 1; i * step < reach; ++i)
        places.push_back(isBackward          ? std::max(length - i * step, 0.0)
                         : curve->isClosed() ? std::fmod(start + i * step, length)
                                             : std::min(i * step, length));
    marks.set(places);
    const double left = length - static_cast<double>(places.size()) * step;
    if (curve->isClosed() && left > std::max(step * 1e-9, reach - length))
        say(Message::UnevenAllAround, left);
}
