/*
 * Decides from two system variables whether a preview is wanted and which objects stay out of it.
 * An object is left out for its class, as an attached drawing, or for its locked layer, each only
 * while its bit is set.
 */
#include "selection/preview_filter.h"

#include "database/external_references.h"
#include "runtime/ZrRxClass.h"
#include "runtime/ZrString.h"
#include "selected/ZrRolloverEntityChain.h"
#include "variables/system_variables.h"

static bool isKindLeftOut(const ZrRxClass* kind)
{
    static constexpr struct {
        int bit;
        const wchar_t* className;
    } kinds[] = {{PreviewFilter::Hatches, L"ZrDbHatch"},
                 {PreviewFilter::Paragraphs, L"ZrDbMText"},
                 {PreviewFilter::Tables, L"ZrDbTable"}};
    // Goes up through the parents, so that a class derived from a hatch, text or table is left out
    // with it.
    for (; kind; kind = kind->myParent())
        for (const auto& each : kinds)
            if (ZrString(kind->name()) == each.className && previewFilterHas(each.bit))
                return true;
    return false;
}

bool isKindLeftOutOfPreviews(ZrDbObjectId id)
{
    return isKindLeftOut(id.objectClass()) ||
           (previewFilterHas(PreviewFilter::References) && zrdbIsAttachedDrawing(id));
}

bool previewFilterHas(int bit)
{
    return getSysVarInt(L"PREVIEWFILTER") & bit;
}

bool isLeftOutOfPreviews(ZrDbObjectId object)
{
    return isKindLeftOutOfPreviews(object) ||
           (previewFilterHas(PreviewFilter::LockedLayers) && ZrRolloverEntityChain(object).isOnLockedLayer());
}

bool isPreviewWanted(bool inCommand)
{
    constexpr int atPrompt = 1, inCommands = 2, most = 3;
    const int wanted = getSysVarInt(L"SELECTIONPREVIEW");
    // At the prompt bit 1 counts, in a command bit 2, and 3 means both. The range is tested first
    // because -1 has both bits set.
    return wanted >= 0 && wanted <= most && wanted & (inCommand ? inCommands : atPrompt);
}
