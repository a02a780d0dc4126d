/*
 * Shows picked annotative objects faintly at their other scales too. show makes a copy for each
 * scale but the current one and enters the object as a single transient, whose subWorldDraw draws
 * all the copies. The copies are owned here and live until hide.
 */
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/ZrDbEntity.h"
#include "gi/ZrGiWorldDraw.h"
#include "grips/private/OtherScales.h"
#include "selected/SSet.h"
#include "transients/transient_calls.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"

namespace
{
void addOthers(const ZrDbEntity& entity, ZrDbObjectId shown, std::vector<std::unique_ptr<ZrDbEntity>>& copies)
{
    constexpr ZrCmTransparency faint(std::uint8_t{90}); // of 255
    for (ZrDbObjectContextDataIterNoLock each(&entity, zrdbAnnotationScaleCollectionName()); !each.done();
         each.next()) {
        // The object itself is already seen at this scale. With 1:50, 1:100 and 1:200, and 1:100
        // current, two copies are made.
        if (each.contextData()->scale == shown)
            continue;
        std::unique_ptr<ZrDbEntity> copy = zrdbCopyAtScale(entity, each.contextData()->scale);
        if (!copy)
            continue;
        copy->setTransparency(faint);
        copies.push_back(std::move(copy));
    }
}
} // namespace

void OtherScales::show(const SSet& picked)
{
    // Comes before the tests, so that an empty selection or a switched-off variable also clears
    // the earlier copies.
    hide();
    if (picked.is_empty() || !getSysVarInt(L"SELECTIONANNODISPLAY"))
        return;
    const std::unique_ptr<ZrDbAnnotationScale> current = BagVars::getAnnoScale();
    // Without a current scale the id is null and excludes no real scale.
    const ZrDbObjectId shown = current ? current->uniqueIdentifier() : ZrDbObjectId();
    for (const ent_id& each : picked) {
        const ZrDbStub* const stub = each.entity;
        if (!stub || !stub->has(ZrDbStubFlag::HasScales))
            continue;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity)
            addOthers(*entity, shown, m_copies);
    }
    m_isShown = !m_copies.empty() && addTransientOfSpace(this, kTransientFeedback);
}

void OtherScales::hide()
{
    // The transient goes first, because drawing it uses the copies that are destroyed next.
    if (std::exchange(m_isShown, false))
        EraseTransient(this);
    m_copies.clear();
}

bool OtherScales::subWorldDraw(ZrGiWorldDraw* draw)
{
    for (const auto& copy : m_copies)
        draw->geometry().draw(copy.get());
    // True tells the graphics system that this is the whole picture, with nothing to add for
    // single viewports.
    return true;
}
