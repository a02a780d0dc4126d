// SURFEXTEND: surfaces that go on beyond their edges.
#include "application/say.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "input/keyword_question.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/picked_edges.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"

namespace
{
zr::Extension how; // until the user chooses anew

const wchar_t* wayName()
{
    return rcCoreMsg(how.isStraight ? Message::Stretch : Message::Extend);
}
const wchar_t* makingName()
{
    return rcCoreMsg(how.merges ? Message::Merge : Message::Append);
}

bool askModes()
{
    const int way = askKeyword(ZrString::format(rcCoreMsg(Message::AskExtendMode), wayName()),
                               Message::ExtendModeKeywords);
    if (way > 0)
        how.isStraight = way == 2;
    else if (way != UDStatus::Null)
        return false;
    const int making = askKeyword(ZrString::format(rcCoreMsg(Message::AskExtendMaking), makingName()),
                                  Message::ExtendMakingKeywords);
    if (making > 0)
        how.merges = making == 1;
    return making > 0 || making == UDStatus::Null;
}

// False: cancelled, or nothing was selected.
bool chooseEdges(PickedEdges& edges)
{
    for (;;) {
        const int answer = edges.ask(Message::AskExtendEdges, Message::ExtendKeywords);
        if (answer > 0 ? !askModes() : answer != UDStatus::Null)
            return false;
        if (answer == UDStatus::Null)
            return !edges.isEmpty();
    }
}

// From the first edge; what is added there is seen meanwhile.
bool askLength(zr::ShapeKernel& kernel, const PickedEdges::OfBody& edges)
{
    const zr::SharedShape sheet = sheetShape(edges.solid());
    const std::unique_ptr<ZrGeCurve3d> edge = sheet->edgeCurve(edges.numbers().front());
    const ZrGeInterval range = edge ? edge->interval() : ZrGeInterval();
    const ZrGePoint3d middle =
        edge ? edge->evalPoint(range.lowerBound() + range.length() / 2) : sheet->box().minPoint();
    const auto shown = [&]() -> std::unique_ptr<ZrDbEntity> {
        const std::vector<zr::SharedShape> made = kernel.extended(sheet, edges.numbers(), how);
        return made.empty() ? nullptr : bodyOf(made.front());
    };
    return askDistance(rcCoreMsg(Message::AskExtension), how.length, nullptr, shown, inLocal(middle)) ==
           UDStatus::Value;
}

bool extend(zr::ShapeKernel& kernel, const PickedEdges::OfBody& edges)
{
    const std::vector<zr::SharedShape> made =
        kernel.extended(sheetShape(edges.solid()), edges.numbers(), how);
    if (how.merges)
        return !made.empty() && reshape(edges.solid(), made.front());
    for (const zr::SharedShape& strip : made)
        addBody(strip);
    return !made.empty();
}
} // namespace

void ccSURFEXTEND();
void ccSURFEXTEND()
{
    say(Message::ExtendsNow, wayName(), makingName());
    PickedEdges edges(PickedEdges::Of::Surfaces);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel || !chooseEdges(edges) || !askLength(*kernel, *edges.bodies().front()))
        return;
    int failed = 0;
    for (const auto& body : edges.bodies())
        failed += extend(*kernel, *body) ? 0 : 1;
    if (failed > 0)
        say(Message::CannotExtend, failed);
}
