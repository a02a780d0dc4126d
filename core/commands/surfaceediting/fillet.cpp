// SURFFILLET: rounds the corner between two surfaces.
#include <cmath>

#include "application/say.h"
#include "commandloop/command_state.h"
#include "drawing/new_curves.h"
#include "input/keyword_question.h"
#include "input/prompts.h"
#include "solidediting/picked_parts.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"
#include "surfaces/expressions.h"
#include "surfaces/shown_body.h"
#include "variables/system_variables.h"

namespace
{
bool trims = true; // both surfaces to the fillet, until the user chooses anew
const wchar_t* const radiusVariable = L"FILLETRAD3D";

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
        if (first.id == second.id)
            return say(Message::SameSurface);
        for (;;) {
            const zr::FilletedSheets made = zr::shapeKernel()->filleted(first.sheet, second.sheet, m_radius);
            if (!m_fillet.show(made.fillet)) {
                say(Message::CannotFillet, m_radius);
                const double failed = m_radius;
                if (isDriven() || !askRadius() || m_radius == failed)
                    return;
                continue;
            }
            const int answer = askKeyword(Message::AskFilletDone, Message::FilletKeywords);
            if (answer == UDStatus::Null)
                return accept(first, second, made);
            if (answer < 1 || !choose(answer))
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
            const int answer =
                ZrEntitySelector().pickEntity(pick, rcCoreMsg(question), rcCoreMsg(Message::FilletKeywords));
            if (answer > 0) {
                if (!choose(answer))
                    return false;
                continue;
            }
            if (answer != UDStatus::Value)
                return false;
            picked = {pick.entry.entity, {sheetShape(pick.entry.entity), {}}};
            if (picked.sheet.shape && sightThrough(pick.point, picked.sheet.sight))
                return true;
            say(Message::NoSurfaceThere);
        }
    }

    // By the number of the keyword.
    bool choose(int option)
    {
        constexpr int radius = 1;
        if (option != radius) {
            const int answer =
                askKeyword(trims ? Message::AskTrimNow : Message::AskNoTrimNow, Message::YesNoKeywords);
            trims = answer > 0 ? answer == 1 : trims;
            return answer > 0 || answer == UDStatus::Null;
        }
        return askRadius();
    }

    // False: cancelled.
    bool askRadius()
    {
        const bool mayFollow = surfacesFollow();
        double given = m_radius;
        const int answer = askDistance(
            ZrString::format(rcCoreMsg(mayFollow ? Message::AskRadiusOrExpression : Message::AskFilletRadius),
                             m_radius),
            given, mayFollow ? rcCoreMsg(Message::ExpressionKeyword).c_str() : nullptr, {}, {});
        if (answer > 0) {
            if (const auto measure = askMeasure()) {
                m_radius = measure->value;
                m_expression = measure->expression;
            }
            return !cancel();
        }
        if (answer == UDStatus::Value) {
            setSysVarReal(radiusVariable, m_radius = given);
            m_expression = {};
        }
        return answer == UDStatus::Value || answer == UDStatus::Null;
    }

    void accept(const Picked& first, const Picked& second, const zr::FilletedSheets& made)
    {
        const ZrDbObjectId fillet = m_fillet.accept();
        if (trims) {
            reshape(first.id, made.first, {first.sheet.sight, 0, m_radius, {{second.id, {}}}, m_expression});
            reshape(second.id, made.second,
                    {second.sheet.sight, 0, m_radius, {{first.id, {}}}, m_expression});
        }
        if (!surfacesFollow())
            return;
        zr::SurfaceRecipe recipe{zr::SurfaceRecipe::Filleted, {}, {sourceOf(first.id), sourceOf(second.id)}};
        for (const zr::Sight& sight : {first.sheet.sight, second.sheet.sight})
            for (const ZrGeVector3d& numbers : {sight.point.asVector(), sight.direction})
                recipe.numbers.insert(recipe.numbers.end(), {numbers.x, numbers.y, numbers.z});
        recipe.numbers.push_back(m_radius);
        recipe.expression = m_expression;
        followAgain(fillet, recipe);
    }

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
