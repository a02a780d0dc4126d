// Variables that can't be changed in some situations.
#include "variables/private/read_only_rules.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/shown_space.h"
#include "database/annotative_objects.h"
#include "database/partial_opening.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "documents/ZrApDocImpManager.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/preference_block.h"
#include "variables/AbstractSysVar.h"
#include "variables/message_names.h"
#include "variables/system_variables.h"

namespace
{
bool always()
{
    return true;
}

bool isOnSheet()
{
    // The drawing is tested first, so without one nothing counts as a sheet.
    return curDwg && !isTileModeOn() && workingInPaperSpace();
}

// Paper has the limits that it has.
bool isPaperShown()
{
    return isOnSheet() &&
           (prefs().ShowPaperBackground || prefs().ShowPaperMargins || prefs().ShowPrintBorder);
}

bool inBlockEditor()
{
    return zredIsDocumentInBlockEditor(ZrApDocImpManager::staticCurDocument());
}

bool isSketching()
{
    return ZrRxVariablesDictionary::getInt16(L"VIEWSKETCHMODE") == 1;
}

enum TraceMode { TracesInPlace = 1, TracesOnPaper = 2 };

bool isTracing()
{
    return getSysVarInt(L"TRACEMODE") == TracesOnPaper;
}

bool isTracingInReference()
{
    // Mode 1 alone locks nothing: REFEDITNAME must have a name as well. Mode 2 locks by itself, in
    // isTracing().
    return getSysVarInt(L"TRACEMODE") == TracesInPlace && !getSysVarString(L"REFEDITNAME").empty();
}

// Its objects have their sizes on the sheet already, so as a block it won't be annotative as a whole.
bool hasAnnotativeModel()
{
    // More than a question: when it finds annotative objects in model space, it also turns the
    // drawing's own setting off. So it must be asked only when ANNOTATIVEDWG is concerned, and
    // callers have to compare names before they call it.
    if (!curDwg || !zrdbHasAnnotativeEntities(curDwg, curDwg->modelSpaceId()))
        return false;
    if (curDwg->annotativedwg())
        curDwg->setAnnotativedwg(false);
    return true;
}

// Exposure is a matter of lights that are given in units.
bool lightsHaveNoUnits()
{
    // Without a drawing this doesn't hold, and the variables aren't locked for this reason.
    return curDwg && curDwg->lightingunits() == 0;
}

bool plotsByColour()
{
    const ZrDbHeader* const header = activeHeader();
    return header && header->plotStyleMode();
}

// What isn't read has no place in new indexes.
bool lacksIndexes()
{
    // A drawing that is open as a whole is never locked by this. In a partly opened one, a single
    // missing index, spatial or by layer, is enough.
    if (!curDwg || !curDwg->isPartiallyOpened())
        return false;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> model(curDwg->modelSpaceId());
    return ZrDbIndexFilterManager::getIndex(model, ZrDbSpatialIndex::desc()).isNull() ||
           ZrDbIndexFilterManager::getIndex(model, ZrDbLayerIndex::desc()).isNull();
}

// Those of the visual style have names in common, and are kept with the drawing.
constexpr const wchar_t* ofVisualStyle = L"VS*";

bool concerns(std::wstring_view rule, const ZrString& variable)
{
    // Apart from the one pattern, a rule concerns exactly the variable it names.
    if (rule != ofVisualStyle)
        return variable == rule.data();
    // The first letters aren't enough, as other variables may begin with VS too: the row must
    // exist and belong to the drawing. The table is searched only for names that begin so.
    const asymb* const row = variable.starts_with(L"VS") ? findSysvar(variable) : nullptr;
    return row && row->home == VariableHome::Drawing;
}

enum class For { Users, Programs }; // programs may set some that users find locked

// A rule for programs binds users as well, since isReadOnlySpecial() doesn't look at whom. A rule
// for users leaves programs free.
struct Rule {
    const wchar_t* variable;
    bool (*holds)();
    unsigned reason; // 0: none to tell. It may name the variable
    For whom;
};

// The first that holds gives the reason.
constexpr Rule rules[] = {
    {L"2DRETAINMODE", always, Message::NoGraphicsHardware, For::Programs},
    {L"2DRETAINMODELEVEL", always, Message::NoGraphicsHardware, For::Programs},
    {L"ANNOTATIVEDWG", hasAnnotativeModel, 0, For::Users},
    {L"CONFIGLEVEL", always, Message::NoGraphicsHardware, For::Programs},
    {L"CONSTRAINTRELAX", always, 0, For::Users},
    {L"CPLOTSTYLE", plotsByColour, Message::PlotsByColour, For::Users},
    {L"CTAB", inBlockEditor, Message::BlockEditorIsOpen, For::Users},
    {L"DEFLPLSTYLE", plotsByColour, Message::PlotsByColour, For::Users},
    {L"DEFPLSTYLE", plotsByColour, Message::PlotsByColour, For::Users},
    {L"EXPVALUE", lightsHaveNoUnits, Message::LightsHaveNoUnits, For::Users},
    {L"EXPWHITEBALANCE", lightsHaveNoUnits, Message::LightsHaveNoUnits, For::Users},
    {L"GFXDX12", always, Message::NoGraphicsHardware, For::Programs},
    {L"GPUHATCH", always, Message::NoGraphicsHardware, For::Programs},
    {L"GPULINETYPE", always, Message::NoGraphicsHardware, For::Programs},
    {L"GPUTEXT2D", always, Message::NoGraphicsHardware, For::Programs},
    {L"INDEXCTL", lacksIndexes, Message::IndexesNeedAll, For::Users},
    {L"LIMMAX", isPaperShown, Message::PaperHasItsLimits, For::Programs},
    {L"LIMMIN", isPaperShown, Message::PaperHasItsLimits, For::Programs},
    {L"LINEFADING", always, Message::NoGraphicsHardware, For::Programs},
    {L"LINEFADINGLEVEL", always, Message::NoGraphicsHardware, For::Programs},
    {L"LOGEXPDAYLIGHT", lightsHaveNoUnits, Message::LightsHaveNoUnits, For::Users},
    {L"METALMODE", always, Message::NoGraphicsHardware, For::Programs},
    {L"PERSPECTIVE", isOnSheet, Message::LayoutHasNoPerspective, For::Programs},
    {L"PERSPECTIVE", inBlockEditor, Message::LockedByBlockEditor, For::Users},
    {L"TILEMODE", isSketching, Message::LockedBySketch, For::Programs},
    {L"TILEMODE", isTracingInReference, Message::LockedByReference, For::Users},
    {L"TILEMODE", isTracing, Message::LockedByTrace, For::Programs},
    {L"TILEMODE", inBlockEditor, Message::LockedByBlockEditor, For::Programs},
    {L"TRAVERSALTHREAD", always, Message::NoGraphicsHardware, For::Programs},
    {L"VRELARC", always, Message::NoGraphicsHardware, For::Programs},
    {L"WSCURRENT", inBlockEditor, Message::LockedByBlockEditor, For::Users},
    {ofVisualStyle, inBlockEditor, Message::LockedByBlockEditor, For::Programs},
    {ofVisualStyle, isOnSheet, Message::SheetHasNoVisualStyle, For::Users},
};
} // namespace

bool AbstractSysVar::isReadOnlySpecial(const wchar_t* name, ZrString* reason)
{
    // The names in the rules are in capitals, while callers may write theirs in any way.
    const ZrString wanted = ZrString(name).makeUpper();
    // With several rules for one variable their order matters: TILEMODE asks about sketches first,
    // then references, traces and the block editor. While sketching in the block editor, the
    // reason told is the sketch.
    for (const Rule& rule : rules) {
        // The name is compared first, so that a situation is looked into only for variables it
        // concerns. hasAnnotativeModel() depends on this, as it may change the drawing.
        if (!concerns(rule.variable, wanted) || !rule.holds())
            continue;
        // With reason 0 the caller's text is left as it was, though the variable is locked.
        if (reason && rule.reason)
            *reason = ZrString::format(rcCoreMsg(rule.reason), name);
        return true;
    }
    return false;
}

bool AbstractSysVar::isReadOnly(ZrString* reason) const
{
    // Emptied first, because a rule without a reason wouldn't touch it, and an old text would look
    // like the answer.
    if (reason)
        reason->clear();
    // What can never be changed is asked first; the situations count only when that says no.
    return isAlwaysReadOnly(reason) || isReadOnlySpecial(name(), reason);
}

static bool isLockedForPrograms(const ZrString& name)
{
    return std::ranges::any_of(rules, [&](const Rule& rule) {
        // Whom the rule is for comes first, so rules for users are never evaluated here, and a
        // program's change can't set off what hasAnnotativeModel() does.
        return rule.whom == For::Programs && concerns(rule.variable, name) && rule.holds();
    });
}

bool isLockedForPrograms(const asymb& variable)
{
    return isLockedForPrograms(ZrString(variable.name));
}

namespace
{
// Variables of the dictionary are set in many ways, and all of them ask this one.
class Lock final : public ZrRxVariableReactor
{
    void changing(const ZrRxVariable* variable, ZrRxVariableChangingEventArgs& change) override
    {
        // The rules are asked anew at each change, so the lock can stay in place while situations
        // come and go.
        if (isLockedForPrograms(ZrString(variable->name())))
            change.veto(ZrString::format(rcCoreMsg(Message::NotNow), variable->name()));
    }
};

[[maybe_unused]] const bool areLocked = [] {
    static Lock* const lock = new Lock; // variables end last
    // Only variables that the dictionary knows and that have a rule for programs get the lock.
    // Rules for users aren't enforced here; those are for callers of isReadOnly() to heed.
    for (const Rule& rule : rules)
        if (ZrRxVariable* const variable = ZrRxVariablesDictionary::get()->getVariable(rule.variable);
            variable && rule.whom == For::Programs)
            variable->addReactor(lock);
    return true;
}();
} // namespace
