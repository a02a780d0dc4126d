// SURFEXTEND: surfaces that go on beyond their edges.
#include "application/say.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "questions/questions.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"
#include "surfaces/expressions.h"

namespace
{
// Shared by the questions, the preview and the making. It outlives the command, so the next run
// starts with the same modes and length.
zr::Extension how; // until the user chooses anew

const wchar_t* wayName()
{
    return rcCoreMsg(how.isStraight ? Message::Stretch : Message::Extend);
}
const wchar_t* makingName()
{
    return rcCoreMsg(how.merges ? Message::Merge : Message::Append);
}

// False ends the command in both callers. The first answer is stored at once and stays even if the
// second question is cancelled.
bool askModes()
{
    const Answer way =
        askWord(Message::AskExtendMode, {.byDefault = how.isStraight ? L"Stretch" : L"Extend"});
    if (!way.isOption())
        return false;
    how.isStraight = way.is(L"Stretch");
    const Answer making = askWord(Message::AskExtendMaking, {.byDefault = how.merges ? L"Merge" : L"Append"});
    if (making.isOption())
        how.merges = making.is(L"Merge");
    return making.isOption();
}

// False: cancelled, or nothing was selected.
bool chooseEdges(PickedEdges& edges)
{
    for (;;) {
        const Answer answer = edges.ask(Message::AskExtendEdges);
        // Enter ends the choice. After Modes the same edges object is asked again, and any other
        // answer cancels.
        if (answer.isNothing())
            return !edges.isEmpty();
        if (!answer.is(L"Modes") || !askModes())
            return false;
    }
}

// From the first edge; what is added there is seen meanwhile. False: cancelled.
bool askLength(zr::ShapeKernel& kernel, const PickedEdges::OfBody& edges, ZrString& expression)
{
    const zr::SharedShape sheet = sheetShape(edges.solid());
    const std::unique_ptr<ZrGeCurve3d> edge = sheet->edgeCurve(edges.numbers().front());
    const ZrGeInterval range = edge ? edge->interval() : ZrGeInterval();
    // The middle of the parameter range: for 2 to 6 it is 2 + 4 / 2 = 4. Without an edge curve a
    // corner of the box serves as the point to measure from.
    const ZrGePoint3d middle =
        edge ? edge->evalPoint(range.lowerBound() + range.length() / 2) : sheet->box().minPoint();
    // Reads how at each call, so both a new length and a change of modes show up here. Only the
    // first shape made is shown.
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
        const std::vector<zr::SharedShape> made = kernel.extended(sheet, edges.numbers(), how);
        return made.empty() ? nullptr : bodyOf(made.front());
    };
    const bool mayFollow = surfacesFollow();
    for (;;) {
        // how.length itself receives the answer, which is what lets the preview follow and the
        // next command offer the same length.
        const Answer answer = askDistance(
            mayFollow ? Message::AskExtensionOrExpression : Message::AskExtension, how.length,
            {.notZero = true, .notNegative = true, .from = LocalPoint::fromWorld(middle), .preview = shown});
        if (answer.is(L"Modes")) {
            if (!askModes())
                return false;
            continue;
        }
        if (!answer.isOption())
            return answer.isGiven();
        // The one keyword left is the expression. Its value serves as the length now, while the
        // text goes into what extend records.
        const auto measure = askMeasure();
        if (measure) {
            how.length = measure->value;
            expression = measure->expression;
        }
        return measure.has_value();
    }
}

// Extends one body, with all its picked edges at once. False if the kernel made nothing.
bool extend(zr::ShapeKernel& kernel, const PickedEdges::OfBody& edges, const ZrString& expression)
{
    const ZrDbObjectId sheet = edges.solid();
    const std::vector<zr::SharedShape> made = kernel.extended(sheetShape(sheet), edges.numbers(), how);
    if (how.merges && !made.empty()) {
        // The details of the extension are handed over only if there is an expression or the sheet
        // already has a recipe. A plain sheet is just given its new shape.
        const bool follows = !expression.empty() || recipeOf(sheet).kind != zr::SurfaceRecipe::None;
        return follows ? reshape(sheet, made.front(),
                                 {.sight = {},
                                  .longerBy = how.length,
                                  .expression = expression,
                                  .ends = edges.numbers(),
                                  .isStraight = how.isStraight})
                       : reshape(sheet, made.front());
    }
    // Reached when strips are appended, or when nothing was made; in the second case the loop
    // below has nothing to do and the result is false.
    zr::SurfaceRecipe strip{zr::SurfaceRecipe::Extended, {}, {}, {}, {}, expression};
    for (const int edge : edges.numbers())
        strip.sources.push_back({sheet, zr::SurfaceSource::Section, edge});
    for (std::size_t i = 0; i < made.size(); ++i) {
        // Straight or not, which of the strips, and the length. The second strip of a stretch by 5
        // gets 1, 1, 5. The index is what tells strips with the same sources apart.
        strip.numbers = {how.isStraight ? 1. : 0., static_cast<double>(i), how.length};
        addSurface(made[i], strip);
    }
    return !made.empty();
}
} // namespace

void ccSURFEXTEND();
void ccSURFEXTEND()
{
    say(Message::ExtendsNow, wayName(), makingName());
    PickedEdges edges(PickedEdges::Of::Surfaces);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    ZrString expression;
    // The order matters: bodies().front() needs the picked edge that chooseEdges has made sure of.
    if (!kernel || !chooseEdges(edges) || !askLength(*kernel, *edges.bodies().front(), expression))
        return;
    int failed = 0;
    // One length for all bodies, though it was previewed on the first only. A body that fails is
    // counted and the others still get their turn.
    for (const auto& body : edges.bodies())
        failed += extend(*kernel, *body, expression) ? 0 : 1;
    if (failed > 0)
        say(Message::CannotExtend, failed);
}
