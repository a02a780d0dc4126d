#include "modules/commands/editing_services.h"

#include <algorithm>
#include <unordered_map>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "application/ZrDocGlobals.h"
#include "clipboard/drop_and_clipboard.h"
#include "commandloop/editing_services.h"
#include "commandtable/core_commands.h"
#include "database/open_objects.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "gi/colour.h"
#include "gizmos/ZrTmManager.h"
#include "grips/grips.h"
#include "grips/private/grip_squares.h"
#include "grips/ZrGripActionManager.h"
#include "runtime/modules.h"
#include "selected/document_selections.h"
#include "snapping/DizuDive.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr unsigned constraintColours = 177; // the first of four properties

bool mayShowConstraints(const ZrCmColor& colour)
{
    return colour.isByIndex() || colour.isByRGB();
}

// The block editor shows its objects anew.
void tellBlockEditor()
{
    void* const changed =
        zrrxGetServiceSymbolAddr(L"ZRAUTHENVIRON_ZCX_SVC", "ZrAeBConStatusModeColorChanged");
    if (changed)
        reinterpret_cast<void (*)()>(changed)();
}

struct DimensionCopies {
    bool skipEnd = false;
};
} // namespace

void zredSetBlockEditMode(unsigned mode)
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<BlockEditorState>().mode = mode;
}

Zorv::ErrorStatus zredSetBeditConstraintColor(unsigned which, const ZrCmColor& colour)
{
    constexpr unsigned kinds = 4;
    if (!mayShowConstraints(colour) || which >= kinds)
        return Zorv::eBadArgument;
    ZrApAppImp::theApp()->getColorSettings()->setDwordProperty(constraintColours + which, colour.getRGBM());
    tellBlockEditor();
    return Zorv::eOk;
}

Zorv::ErrorStatus zredGetBeditConstraintColor(unsigned which, ZrCmColor& colour)
{
    constexpr unsigned kinds = 4, firstPacked = 0x1000000;
    if (which >= kinds)
        return Zorv::eBadArgument;
    const unsigned value =
        ZrApAppImp::theApp()->getColorSettings()->getDwordProperty(constraintColours + which);
    if (value >= firstPacked)
        colour.setRGBM(value);
    else
        colour.setColorIndex(static_cast<short>(value));
    return Zorv::eOk;
}

int zredGetHotGrips(const ZrDbEntity*, ZrArray<ZrDbFullSubentPath>&)
{
    return 1;
}

int zredSetHotGrips(const ZrDbEntity*, const ZrArray<ZrDbFullSubentPath>&)
{
    return 1;
}

void zrediRecordPickfirstHotgrips(ZrArray<ZrDbFullSubentPath>& parts)
{
    parts.clear();
    for (const grip* const each : allGrips())
        for (const gripee& claim : each->gripees)
            if (const ZrDbFullSubentPath part(claim.ent, claim.part);
                each->mode == grip::kHot && !claim.part.isNull() && !parts.contains(part))
                parts.append(part);
}

void zrediReheatPickfirstHotgrips(const ZrArray<ZrDbFullSubentPath>& parts)
{
    for (grip* const each : allGrips())
        if (std::ranges::any_of(each->gripees, [&](const gripee& claim) {
                return parts.contains(ZrDbFullSubentPath(claim.ent, claim.part));
            }))
            heatGrip(*each);
}

void zrediShowGrips(ZrDbObjectId entity)
{
    if (entity.database() == curDwg)
        renewGrips();
}

void zrediHideGrips(ZrDbObjectId entity)
{
    removeGripsOf(entity);
}

bool zrediGetDimSkipEndDeepClone()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals && globals->part<DimensionCopies>().skipEnd;
}

void zrediSetDimSkipEndDeepClone(bool skip)
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<DimensionCopies>().skipEnd = skip;
}

bool zrdbIsInHatchContourCalculation(const ZrDbDatabase*)
{
    return false; // boundaries are found without objects
}

bool zredIsTableStyleStandardName(const wchar_t* name)
{
    return name && ZrString(name).equalsNoCase(zredTableStyleStandardName());
}

Zorv::ErrorStatus zredGetLastGroupName(ZrString& name)
{
    const DocumentSelections* const selections = documentSelections();
    if (!selections)
        return Zorv::eNoDocument;
    name = selections->lastGroup;
    return name.empty() ? Zorv::eNull : Zorv::eOk;
}

const wchar_t* zredTableStyleStandardName()
{
    return L"Standard";
}

std::vector<int> get_hot_grip_indices(ZrDbObjectId entity)
{
    std::vector<int> indices;
    for (const gripee& claim : hotGripees(entity))
        if (claim.part.isNull() && claim.isKnownByIndex())
            indices.push_back(claim.index);
    return indices;
}

void zredUnZapDrginsert(int kind)
{
    unzap_drginsert(kind);
}

void zredGetGravitySize(int& x, int& y)
{
    if (GetDocGlobals())
        x = y = gripReach();
}

bool zredPasteItem()
{
    return CZrClipBoard::Paste(false, false);
}
