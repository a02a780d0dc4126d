/*
 * Keeps dashes as long in the world when entities go from one drawing to another, by giving the
 * copy another linetype scale. This works only where both drawings measure dashes in their models;
 * for other pairs tellOtherDashes() reports the change instead. Both rely on lengthOfMark(), which
 * gives 0 for marks too short to be meant as true lengths.
 */
#include "database/clone/true_dashes.h"

#include <algorithm>
#include <cmath>

#include "database/annotative/annotation_data.h"
#include "database/clone/cloner.h"
#include "database/clone/dash_factor.h"
#include "database/drawing_units.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"

namespace zr
{
namespace
{

// In meters, a dash with its gap. What is shorter is drawn for paper by somebody who hasn't set LTSCALE, and
// follows that of the drawing it comes into.
constexpr double shortestMark = 0.1;

bool measuresInModel(const ZrDbDatabase& drawing)
{
    return !drawing.msltscale() && !drawing.psltscale();
}

// In numbers of its drawing.
double lengthOfMark(const ZrDbEntity& entity)
{
    const ZrDbDatabase& drawing = *entity.database();
    const double length = patternOf(entity, drawing) * entity.linetypeScale() * drawing.ltscale();
    const double metres = metresOfUnit(drawing.insunits());
    // Without a known unit, numbers count as meters. In millimeters, a pattern of 6 at LTSCALE 1
    // is 0.006 m and gives 0; at LTSCALE 50 it is 0.3 m and gives 300.
    return length * (metres > 0 ? metres : 1) >= shortestMark ? length : 0;
}

} // namespace

double linetypeScaleOfCopy(const ZrDbEntity& original, const ZrDbEntity& copy, const ZrDbDatabase& here)
{
    const ZrDbDatabase& from = *original.database();
    const double scale = original.linetypeScale();
    if (&from == &here || !measuresInModel(from) || !measuresInModel(here) ||
        liesOnSheet(from, original.ownerId()) || liesOnSheet(*copy.database(), copy.ownerId()))
        return scale;
    // What the copy's dashes should measure here, and what they measure at scale 1. If these are
    // 500 and 50, the copy gets 10.
    const double length = lengthOfMark(original) * growthOfNumbers(from, here),
                 usual = patternOf(copy, here) * here.ltscale();
    constexpr double rounding = 1e-9;
    // A scale of 0 makes the length 0 and returns before the division. Tiny deviations keep the
    // old number exactly, so that rounding doesn't change entities.
    if (!(length > 0) || !(usual > 0) || std::abs(length / usual / scale - 1) < rounding)
        return scale;
    return std::abs(length / usual - 1) < rounding ? 1 : length / usual;
}

bool hasTrueDashes(const ZrDbDatabase& drawing)
{
    return measuresInModel(drawing) &&
           std::ranges::any_of(entitiesOf(drawing.modelSpaceId()), [&](ZrDbObjectId id) {
               const ZrDbObjectPointer<ZrDbEntity> entity(id);
               return entity && patternOf(*entity, drawing) > 0;
           });
}

void tellOtherDashes(const ZrDbDatabase& from, const ZrDbDatabase& to)
{
    // Where both measure in the model, linetypeScaleOfCopy() takes care of the length.
    if (from.msltscale() || (measuresInModel(from) && measuresInModel(to)))
        return;
    constexpr double unseen = 0.01;
    const double longer = lengtheningOfDashes(dashFactor(from, to), from, to);
    // A change of up to one percent stays untold. The model is searched only after this test, and
    // only until the first mark that is long enough.
    if (std::abs(longer - 1) > unseen &&
        std::ranges::any_of(entitiesOf(from.modelSpaceId()), [](ZrDbObjectId id) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            return entity && lengthOfMark(*entity) > 0;
        }))
        zrdbTellLoss(databaseText(Message::DashesLookAsHere));
}

} // namespace zr
