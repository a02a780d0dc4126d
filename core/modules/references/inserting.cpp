#include "modules/references/inserting.h"

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/attribute_values.h"
#include "blocks/private/block_choice.h"
#include "blocks/private/BlockPlacement.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbSpace.h"
#include "drawing/new_curves.h"
#include "regeneration/ZrScandr.h"
#include "reporting/command_telemetry.h"
#include "requests/prompts.h"
#include "throat/Command.h"
#include "throat/exported_lookup.h"

Zorv::ErrorStatus zredPromptForBlock(ZrDbObjectId& reference)
{
    reference = {};
    if (!curDwg)
        return Zorv::eNoDatabase;
    bool isStyleAnnotative = false;
    if (const ZrDbObjectPointer<ZrDbObject> style(curDwg->dimstyle()); style)
        isStyleAnnotative = ZrDbAnnotativeObjectPE::of(style)->annotative(style);
    ZrDbStub* const before = eidlast();
    const Zorv::ErrorStatus status =
        leaderInsert(kInsertCommand, isStyleAnnotative ? kAnnotativeBlock : kNonAnnotativeBlock);
    ZrDbStub* const last = eidlast();
    if (last == before || cancel())
        return cancel() ? Zorv::eVetoed : Zorv::eBadArgument;
    reference = last;
    return status;
}

void zredDrgpreset(const wchar_t* block, const wchar_t* file, const ZrGePoint3d& point,
                   const ZrGeScale3d& scale, double angle, unsigned prompts)
{
    drgpreset(block, file, point, scale, angle, prompts);
}

ZrDbObjectId pinsrt(const ZrGePoint3d& point, const wchar_t* name)
{
    ZrDbObjectId block;
    if (!curDwg || ZrDbSymbolUtilities::getBlockId(block, name, curDwg) != Zorv::eOk)
        return {};
    auto made = std::make_unique<ZrDbBlockReference>(inWorld(LocalPoint::ofNumbers(point)), block);
    made->setNormal(planeNormal());
    const ZrDbBlockReference* const added = made.get();
    return addToDrawing(std::move(made)) ? added->objectId() : ZrDbObjectId();
}
