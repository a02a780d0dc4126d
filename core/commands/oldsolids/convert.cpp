/*
 * Turns selected old solids into solids or regions of the drawing. Each object goes through
 * readTree and evaluate, and the bodies that result are added beside it. One Tally runs through
 * the whole selection, so the numbers are told once, at the end. A cancel ends the command at
 * once, without that report.
 */
#include "application/say.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "drawing/new_curves.h"
#include "modeler/region.h"
#include "oldsolids/message_names.h"
#include "oldsolids/old_solids.h"
#include "oldsolids/private/solid_tree.h"
#include "requests/prompts.h"
#include "surfaces/bodies.h"

namespace
{

// What other applications have left with the old solid goes along.
void takeData(ZrDbEntity& body, const ZrDbEntity& old)
{
    // A list with an application's name and no values behind it empties that application's data.
    // It has to come after the copy, which would otherwise bring the old record back.
    constexpr short application = 1001;
    body.copyXData(&old);
    for (const wchar_t* const owner : {lgsApplication, L"TPX_INVOKE"})
        body.setXData(ValueList(zrutBuildList(application, owner, 0)).get());
}

bool addBody(const zr::SharedShape& shape, const ZrDbEntity& old, bool takesData)
{
    std::unique_ptr<ZrDbShapedEntity> body;
    if (shape->isSolid())
        body = std::make_unique<ZrDb3dSolid>();
    else
        body = std::make_unique<ZrDbRegion>();
    if (body->setShape(shape) != Zorv::eOk)
        return false;
    if (takesData)
        takeData(*body, old);
    return addToDrawing(std::move(body), old);
}

struct Tally {
    int others = 0, failures = 0;

    void report() const
    {
        if (others > 0)
            others == 1 ? say(Message::NoOldSolid) : say(Message::NoOldSolids, others);
        if (failures > 0)
            failures == 1 ? say(Message::OldSolidFailed) : say(Message::OldSolidsFailed, failures);
    }
};

// The old solid stays. False: the user has cancelled.
bool convert(const ZrDbEntity& old, Tally& tally)
{
    const LgsReading reading = readTree(old);
    tally.others += reading.outcome == LgsReading::NotOne;
    tally.failures += reading.outcome == LgsReading::Broken;
    if (!reading.tree)
        return true;
    const LgsBodies bodies = evaluate(*reading.tree);
    if (bodies.isCancelled)
        return false;
    // A tree that leaves no body counts as a failure too. However many bodies there are, an old
    // solid adds at most 1 to the failures.
    bool isDone = !bodies.all.empty();
    // The first body alone takes the old data, so a solid that falls apart doesn't multiply it. A
    // body that can't be added ends the loop.
    for (std::size_t i = 0; isDone && i < bodies.all.size(); ++i)
        isDone = addBody(bodies.all[i], old, i == 0);
    tally.failures += !isDone;
    return true;
}

} // namespace

void lgsConvertCommand()
{
    if (!zr::shapeKernel()) {
        tellFailure(ZrString(zorvErrorStatusText(Zorv::eModuleMissing)) + L"\n");
        return;
    }
    const std::vector<ZrDbObjectId> selected = askObjects(0);
    if (selected.empty()) {
        if (!cancel())
            sayShortfall(Message::NothingToConvert);
        return;
    }
    Tally tally;
    for (const ZrDbObjectId id : selected) {
        const ZrDbObjectPointer<ZrDbEntity> old(id);
        if (!old || !convert(*old, tally))
            return;
    }
    tally.report();
}
