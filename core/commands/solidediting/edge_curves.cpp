// XEDGES makes curves of edges, IMPRINT edges of curves.
#include "application/say.h"
#include "database/curve_conversion.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "display/display_queue.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "input/keyword_question.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/selected_solids.h"
#include "solidediting/solid_commands.h"

void xedgesCommand()
{
    const auto solids = askSolids(Message::AskSolidsForEdges, 1);
    if (!solids)
        return;
    int count = 0;
    for (const ZrDbObjectId id : *solids)
        if (const zr::SharedShape shape = shapeOfSolid(id))
            for (int edge = 0; edge < static_cast<int>(shape->tables().edges.size()); ++edge) {
                const std::unique_ptr<ZrGeCurve3d> curve =
                    shape->isSeam(edge) ? nullptr : shape->edgeCurve(edge);
                ZrDbCurve* copy = nullptr;
                if (curve && zrdbConvertGelibCurveToZrDbCurve(*curve, copy) == Zorv::eOk) {
                    copy->setDatabaseDefaults();
                    count += addToDrawing(std::unique_ptr<ZrDbEntity>(copy));
                }
            }
    say(Message::EdgesCopied, count);
}

namespace
{
ZrDbObjectId askTarget()
{
    PickedPart part;
    while (pickPart(PartKind::Edge, rcCoreMsg(Message::AskImprintTarget), nullptr, part) == UDStatus::Value) {
        if (!part.solid.isNull())
            return part.solid;
        say(Message::NotASolid);
    }
    return {};
}

bool imprint(ZrDbObjectId target, ZrDbObjectId object)
{
    ZrGeCurve3d* made = nullptr;
    {
        const ZrDbObjectPointer<ZrDbCurve> curve(object);
        if (!curve || zrdbConvertZrDbCurveToGelibCurve(curve.object(), made) != Zorv::eOk)
            return false;
    }
    const std::unique_ptr<ZrGeCurve3d> curve(made);
    const zr::ShapeResult result = zr::shapeKernel()->imprinted(shapeOfSolid(target), {curve.get()});
    const ZrDbObjectPointer<ZrDb3dSolid> solid(target, ZrDb::kForWrite);
    return result.shape && solid && solid->setShape(result.shape) == Zorv::eOk;
}
} // namespace

void imprintCommand()
{
    constexpr int yes = 1, no = 2;
    const ZrDbObjectId target = askTarget();
    int usual = no;
    for (EntityPick pick; !target.isNull(); pick = {}) {
        if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskToImprint)) != UDStatus::Value)
            return;
        if (pick.entry.entity == target) {
            say(Message::ImprintsItself);
        } else if (!imprint(target, pick.entry.entity)) {
            say(Message::CannotImprint);
        } else {
            const int answer = askKeyword(usual == yes ? Message::AskToEraseYes : Message::AskToEraseNo,
                                          Message::EraseKeywords);
            if (answer > 0)
                usual = answer;
            if (const ZrDbObjectPointer<ZrDbEntity> source(pick.entry.entity, ZrDb::kForWrite);
                source && usual == yes && answer != UDStatus::Cancelled)
                source->erase();
            synchZorvDisplay(true);
        }
    }
}
