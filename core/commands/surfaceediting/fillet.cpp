// SURFFILLET: rounds the corner between two surfaces.
#include <cmath>

#include "application/say.h"
#include "database/ZrDbGroup.h"
#include "drawing/new_curves.h"
#include "modeler/surface_trims.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "solidediting/picked_parts.h"
#include "solidediting/size_arrow.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"
#include "surfaces/expressions.h"
#include "surfaces/shown_body.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"

namespace
{
bool trims = true; // both surfaces to the fillet, until the user chooses anew
const wchar_t* const radiusVariable = L"FILLETRAD3D";

// One run of the command: two picks, then a loop that shows the fillet and takes a new radius or
// trim mode until Enter accepts. m_radius, m_expression and the local made must always belong to
// the fillet that m_fillet shows, because accept uses them together.
class Filleting
{
public:
    void run()
    {
        say(trims ? Message::FilletTrimsNow : Message::FilletLeavesNow, m_radius);
        Picked first, second;
        if (!zr::shapeKernel() || !askSurface(Message::AskFilletFirst, first) ||
            !askSurface(Message::AskFilletSecond, second))
            return;
        // A surface can't be filleted with itself here, however far apart the two clicks are.
        if (first.id == second.id)
            return say(Message::SameSurface);
        for (;;) {
            const auto filletedBy = [&](double radius) {
                return zr::shapeKernel()->filleted(first.sheet, second.sheet, radius);
            };
            zr::FilletedSheets made = filletedBy(m_radius);
            if (!m_fillet.show(made.fillet)) {
                say(Message::CannotFillet, m_radius);
                const double failed = m_radius;
                // The same radius would fail again, so Enter at the question, which leaves it
                // unchanged, ends the command instead of looping for ever.
                if (isDriven() || !askRadius() || m_radius == failed)
                    return;
                continue;
            }
            const SizeArrow arrow(
                first.id, zr::cornerBetween(first.sheet, second.sheet), m_radius, [&](double radius) {
                    // Only a radius that could be shown is taken over. The return value is the
                    // radius in force, which after a failure is still the old one.
                    if (zr::FilletedSheets other = filletedBy(radius); m_fillet.show(other.fillet)) {
                        made = std::move(other);
                        m_radius = radius;
                        // A dragged radius no longer comes from the expression.
                        m_expression = {};
                    }
                    return m_radius;
                });
            const Answer answer = askWord(Message::AskFilletDone);
            if (answer.isNothing())
                return accept(first, second, made);
            // After an option the loop starts over and makes the fillet anew with the present
            // radius.
            if (!choose(answer))
                return;
        }
    }

private:
    struct Picked {
        ZrDbObjectId id;
        zr::SeenSheet sheet; // where the user has clicked on it
    };

    // False: cancelled.
    bool askSurface(unsigned question, Picked& picked)
    {
        for (;;) {
            EntityPick pick;
            const Answer answer = askObject(question, pick, {.needsPlace = ObjectKind::any});
            if (!answer.isGiven()) {
                if (!choose(answer))
                    return false;
                continue;
            }
            // The sight is left empty at first; sightThrough fills it in the next step.
            picked = {pick.entry.entity, {sheetShape(pick.entry.entity), {}}};
            if (picked.sheet.shape && sightThrough(pick.place->numbers(), picked.sheet.sight))
                return true;
            say(Message::NoSurfaceThere);
        }
    }

    // False: cancelled, or it is no option.
    bool choose(const Answer& option)
    {
        if (option.is(L"Radius"))
            return askRadius();
        // Any other answer is treated as cancelled, which is how Enter or Escape comes back as
        // false.
        const Answer answer = option.is(L"Trim")
                                  ? askWord(Message::AskTrimNow, {.byDefault = trims ? L"Yes" : L"No"})
                                  : Answer::cancelled();
        // Stored at once, and kept for later runs even if this one is cancelled.
        if (answer.isOption())
            trims = answer.is(L"Yes");
        return answer.isOption();
    }

    // False: cancelled.
    bool askRadius()
    {
        // Asked into a copy, so that m_radius changes only with a real answer.
        double given = m_radius;
        const Answer answer = askDistance(
            {surfacesFollow() ? Message::AskRadiusOrExpression : Message::AskFilletRadius, m_radius}, given,
            {.notZero = true, .notNegative = true});
        // The system variable isn't set here: it holds only radii that were typed or dragged.
        if (answer.is(L"Expression")) {
            if (const auto measure = askMeasure()) {
                m_radius = measure->value;
                m_expression = measure->expression;
            }
            return !cancel();
        }
        if (answer.isGiven()) {
            setSysVarReal(radiusVariable, m_radius = given);
            m_expression = {};
        }
        // Enter counts as success and keeps the old radius and expression.
        return !answer.isCancelled();
    }

    void accept(const Picked& first, const Picked& second, const zr::FilletedSheets& made)
    {
        // Comes first, as the groups and the recipes below need the ids of the accepted fillets.
        const std::vector<ZrDbObjectId> fillets = m_fillet.accept();
        zrdbJoinGroups({fillets.begin(), fillets.end()}, {first.id, second.id});
        if (m_expression.empty())
            setSysVarReal(radiusVariable, m_radius); // it may have been dragged
        if (trims) {
            // Each surface's trim names the other surface and carries the radius and expression,
            // so both get the same values.
            const auto trim = [&](const zr::CutPart& part, ZrDbObjectId other) -> zr::SurfaceTrim {
                return {part.sight, 0, m_radius, {{other, {}, part.sides.front()}}, m_expression};
            };
            reshape(first.id, made.first, trim(made.partOfFirst, second.id));
            reshape(second.id, made.second, trim(made.partOfSecond, first.id));
        }
        if (!surfacesFollow())
            return;
        zr::SurfaceRecipe recipe{zr::SurfaceRecipe::Filleted, {}, {sourceOf(first.id), sourceOf(second.id)}};
        // Gives 13 numbers in a fixed order: point and direction of the first sight, the same of
        // the second, and the radius last. The sights stand in the same order as the two sources.
        for (const zr::Sight& sight : {first.sheet.sight, second.sheet.sight})
            for (const ZrGeVector3d& numbers : {sight.point.asVector(), sight.direction})
                recipe.numbers.insert(recipe.numbers.end(), {numbers.x, numbers.y, numbers.z});
        recipe.numbers.push_back(m_radius);
        recipe.expression = m_expression;
        for (const ZrDbObjectId fillet : fillets)
            followAgain(fillet, recipe);
    }

    // The variable may hold a negative number: -2 is used as 2.
    double m_radius = std::abs(getSysVarReal(radiusVariable, 1));
    ZrString m_expression; // of the radius
    ShownBody m_fillet;
};
} // namespace

void ccSURFFILLET();
void ccSURFFILLET()
{
    Filleting().run();
}
