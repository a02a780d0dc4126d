#include "properties/layer_states.h"

#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/classic_print.h"
#include "database/LinetypeFiling.h"
#include "database/meant_names.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerStateManager.h"
#include "database/ZrDbLayerTableRecord.h"
#include "files/open_questions.h"
#include "hostui/file_requests.h"
#include "input/symbol_request.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "requests/prompts.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "window/message_names.h"

using Status = Zorv::ErrorStatus;
using States = ZrDbLayerStateManager;

namespace
{
enum class From { Anywhere, ThisDrawing }; // or from referenced ones, too

void list(const States& states, From from)
{
    openTextWindow();
    say(Message::StatesOfDrawing);
    ZrArray<ZrString> names;
    states.getLayerStateNames(names, false, from == From::Anywhere);
    for (const ZrString& name : names)
        aprintf(L"  %s\n", name);
}

// False: none, and nothing more to do.
bool askKnown(const States& states, unsigned question, From from, ZrString& name)
{
    for (;; name.clear()) {
        if (!askForName(question, name, {.list = [&] { list(states, from); }}).isGiven() ||
            name.trim().empty())
            return false;
        if (!states.hasLayerState(name))
            say(Message::NoSuchState);
        else if (from == From::ThisDrawing && states.isDependentLayerState(name))
            say(Message::StateIsReferenced);
        else
            return true;
    }
}

// False: it is taken, or can't be a name.
bool mayBeNew(const States& states, const ZrString& name)
{
    if (!mayBeNewName(name))
        say(Message::StateNameInvalid, name);
    else if (!states.hasLayerState(name))
        return true;
    else
        say(Message::StateExists, name);
    return false;
}

// What a state restores. False: the user has given up.
bool edit(unsigned& mask)
{
    static constexpr struct {
        const wchar_t* option;
        unsigned bit, label;
    } rows[] = {{L"On", States::kOn, Message::StateOn},
                {L"Frozen", States::kFrozen, Message::StateFrozen},
                {L"Lock", States::kLocked, Message::StateLocked},
                {L"Plot", States::kPlot, Message::StatePlots},
                {L"Newvpfrozen", States::kNewViewport, Message::StateNewViewports},
                {L"Color", States::kColor, Message::StateColour},
                {L"LType", States::kLineType, Message::StateLinetype},
                {L"LWeight", States::kLineWeight, Message::StateWeight},
                {L"Transparency", States::kTransparency, Message::StateTransparency},
                {L"PStyle", States::kPlotStyle, Message::StatePlotStyle}};
    openTextWindow();
    for (unsigned wanted = mask;;) {
        say(Message::WhatStateRestores);
        for (const auto& [option, bit, label] : rows)
            aprintf(L"  %-24s %s\n", rcCoreMsg(label),
                    rcCoreMsg(wanted & bit ? Message::IsRestored : Message::IsLeftAlone));
        const Answer answer = askWord(Message::AskStateProperty);
        if (const auto* const row = answer.rowIn(rows)) {
            wanted ^= row->bit;
        } else if (!answer.isNothing()) {
            return false;
        } else if (wanted & States::kAll) {
            mask = wanted;
            return true;
        } else {
            say(Message::StateNeedsOne);
        }
    }
}

void report(Status status)
{
    switch (status) {
    case Zorv::eOk: break;
    case Zorv::eCurrentLayerKept: say(Message::CurrentStays); break;
    case Zorv::eNoFile: say(Message::NoFileOfStates); break;
    case Zorv::eBadLayerStateFile: say(Message::NoStateFile); break;
    default: say(Message::StateNotDone);
    }
}

// --- The options

// Through which the user works in the model; null: none.
ZrDbObjectId viewportInUse()
{
    return workingInPaperSpace() ? ZrDbObjectId() : zredGetCurViewportObjectId();
}

void save(States& states)
{
    ZrString name;
    do {
        name.clear();
        if (!askForName(Message::AskNewState, name).isGiven() || name.trim().empty())
            return;
    } while (!mayBeNew(states, name));
    unsigned mask = States::kAll;
    if (!edit(mask))
        return;
    report(states.saveLayerState(name, static_cast<States::LayerStateMask>(mask), viewportInUse()));
}

// Names of all that aren't there, parted by commas, are told as a loss.
void tellMissing(unsigned message, const ZrArray<ZrString>& missing)
{
    ZrString names;
    for (const ZrString& each : missing)
        names += names.empty() ? each : L", " + each;
    if (!names.empty())
        sayLoss(message, names);
}

// What files of states don't hold, the program's own file may.
ZrArray<ZrString> linetypesNowhere(const States& states, const ZrString& name)
{
    ZrArray<ZrString> missing;
    for (const ZrString& each : states.missingLinetypes(name))
        if (ZrDbObjectId id; loadLinetype(each, defaultLinetypeFile(), id, curDwg) != Zorv::eOk)
            missing.append(each);
    return missing;
}

struct LayerSettings {
    ZrDbLayerOverride look; // where no view makes anything else of it
    bool isOff, isFrozen, isLocked, isPlottable;
    bool operator==(const LayerSettings&) const = default;
};

std::vector<LayerSettings> settingsOfLayers()
{
    std::vector<LayerSettings> all;
    const ZrDbObjectPointer<ZrDbLayerTable> layers(curDwg->tableId(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i)); layer)
            all.push_back({{.viewport = {},
                            .color = layer->color(),
                            .linetype = layer->linetypeObjectId(),
                            .lineWeight = layer->lineWeight(),
                            .plotStyle = layer->plotStyleNameId(),
                            .transparency = layer->transparency()},
                           layer->isOff(),
                           layer->isFrozen(),
                           layer->isLocked(),
                           layer->isPlottable()});
    return all;
}

void restore(States& states)
{
    ZrString name;
    if (!askKnown(states, Message::AskStateToRestore, From::Anywhere, name))
        return;
    const ZrArray<ZrString> linetypes = linetypesNowhere(states, name);
    ZrArray<ZrString> missing;
    const std::vector<LayerSettings> before = settingsOfLayers();
    Status status = states.restoreLayerState(name, {}, &missing);
    const bool isSeenEverywhere = settingsOfLayers() != before;
    if (const ZrDbObjectId viewport = viewportInUse(); !viewport.isNull())
        if (const Status there = states.showAsSaved(name, viewport); status == Zorv::eOk)
            status = there;
    if (status == Zorv::eOk && isSeenEverywhere && !getSysVarInt(L"TILEMODE") && countViewsOnSheets() > 1)
        say(Message::StateCountsEverywhere);
    tellMissing(Message::LayersMissing, missing);
    tellMissing(Message::LinetypesMissing, linetypes);
    if (status != Zorv::eMissingLayers && status != Zorv::eMissingLinetype)
        report(status);
}

void change(States& states)
{
    ZrString name;
    States::LayerStateMask before = States::kAll;
    if (!askKnown(states, Message::AskStateToEdit, From::Anywhere, name))
        return;
    states.getLayerStateMask(name, before);
    unsigned mask = before;
    if (edit(mask) && mask != static_cast<unsigned>(before))
        report(states.setLayerStateMask(name, static_cast<States::LayerStateMask>(mask)));
}

void rename(States& states)
{
    ZrString name, wanted;
    if (askKnown(states, Message::AskStateToRename, From::ThisDrawing, name) &&
        askForName(Message::AskNewState, wanted).isGiven() && !wanted.trim().empty() &&
        mayBeNew(states, wanted))
        report(states.renameLayerState(name, wanted));
}

void remove(States& states)
{
    ZrString name;
    if (askKnown(states, Message::AskStateToDelete, From::ThisDrawing, name))
        report(states.deleteLayerState(name));
}

// One that is there already is replaced if the user wants that.
template <class Import> void import(States& states, ZrString name, Import once)
{
    Status status = once(name);
    if (status == Zorv::eKeyExists) {
        say(Message::StateExists.message, name);
        if (!askYesNo(Message::ReplaceState, false).is(L"Yes"))
            return;
        status = states.deleteLayerState(name);
        if (status == Zorv::eOk)
            status = once(name);
    }
    report(status);
}

void importFromDrawing(States& states, const ZrString& file)
{
    ZrDbDatabase source(false);
    if (const Status status = source.readDwgFile(file); status != Zorv::eOk)
        return report(status);
    EdInit::tellIfUnsaved(file);
    const States* const others = source.getLayerStateManager();
    for (ZrString pattern;; pattern.clear()) {
        if (!others ||
            !askNameInLine(Message::AskStatesToImport, pattern,
                           {.byDefault = L"*", .list = [&] { list(*others, From::Anywhere); }})
                 .isGiven() ||
            pattern.trim().empty())
            return;
        ZrArray<ZrString> names;
        others->getLayerStateNames(names);
        const ZrString meant =
            meantNames(pattern, [&](const ZrString& name) { return others->hasLayerState(name); });
        bool isAny = false;
        for (const ZrString& name : names)
            if (zrutWcMatchEx(name, meant, true)) {
                isAny = true;
                import(states, name, [&](const ZrString& each) {
                    return states.importLayerStateFromDb(each, &source);
            });
    }
    if (isAny)
        return;
    say(Message::NoSuchState);
}
} // namespace

void importFile(States& states)
{
    ZrString file;
    const int status = askFileName(rcCoreMsg(Message::ImportStateTitle), L"", L"las;dwg;dwt;dws", 0,
                                   rcCoreMsg(Message::AskStateFile), nullptr, file);
    if (status == FileRequest::Cancelled || file.empty())
        return;
    const std::size_t dot = file.rfind(L'.');
    if (dot != ZrString::npos && !ZrString(file.substr(dot)).equalsNoCase(L".las"))
        return importFromDrawing(states, file);
    import(states, {}, [&](ZrString& name) { return states.importLayerState(file, name);
});
}

void exportFile(States& states)
{
    ZrString name, file;
    if (!askKnown(states, Message::AskStateToExport, From::ThisDrawing, name))
        return;
    const int status = askFileName(rcCoreMsg(Message::ExportStateTitle), name, L"las", FileRequest::ForSaving,
                                   rcCoreMsg(Message::AskNewStateFile), nullptr, file);
    if (status != FileRequest::Cancelled && !file.empty())
        report(states.exportLayerState(name, file));
}

constexpr std::pair<const wchar_t*, void (*)(States& states)> options[] = {
    {L"?", [](States& states) { list(states, From::Anywhere); }},
    {L"Save", save},
    {L"Restore", restore},
    {L"Edit", change},
    {L"Name", rename},
    {L"Delete", remove},
    {L"Import", importFile},
    {L"EXport", exportFile}};
} // namespace

void layerStatesOption()
{
    States* const states = curDwg->getLayerStateManager();
    while (states) {
        const Answer answer = askWord(Message::AskStateOption);
        const auto* const option = answer.rowIn(options);
        if (!option)
            return;
        option->second(*states);
        if (cancel())
            return;
    }
}
