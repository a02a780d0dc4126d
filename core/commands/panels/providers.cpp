// What most providers answer is known elsewhere.
#include "panels/providers.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "commandloop/live_preview.h"
#include "commandloop/program_input.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbVisualStyle.h"
#include "display/display_services.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "notices/editor_notices.h"
#include "pal/View.h"
#include "properties/property_values.h"
#include "references/ZrApLongTransactionManager.h"
#include "scripting/application_input.h"
#include "selected/SSet.h"
#include "selected/whole_groups.h"
#include "throat/application_services.h"
#include "throat/command_lookup.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"
#include "viewports/graphics_view.h"
#include "viewports/listed_scales.h"
#include "viewports/visual_styles.h"
#include "viewports/ZrViewport.h"
#include "window/viewport_services.h"

// Documents

int ZrDataItemDocumentHost::documentCount() const
{
    return zrDocManagerPtr()->documentCount();
}

ZrApDocument* ZrDataItemDocumentHost::currentDocument() const
{
    return zrDocManagerPtr()->curDocument();
}

ZrApDocument* ZrDataItemDocumentHost::document(const ZrDbDatabase* database) const
{
    return zrDocManagerPtr()->document(database);
}

ZrDbDatabase* ZrDataItemDocumentHost::database(const ZrApDocument* document) const
{
    return document && ZrApDocImpManager::zrDocMgrObj()->isValidDocument(document) ? document->database()
                                                                                   : nullptr;
}

ZrDbDatabase* ZrDataItemDocumentHost::currentDocumentDatabase() const
{
    return database(currentDocument());
}

bool ZrDataItemDocumentHost::isLivePreviewStarted(const ZrApDocument* document) const
{
    return zredIsLivePreviewStarted(document);
}

bool ZrDataItemDocumentHost::isLivePreviewRecording(const ZrApDocument* document) const
{
    return zredIsLivePreviewRecording(document);
}

ZrDbObjectId ZrDataItemDocumentHost::activeLongTransactionId(const ZrDbDatabase* database) const
{
    return zrapLongTransactionManagerPtr()->currentLongTransactionFor(document(database));
}

// Commands and variables

void ZrDataItemCommandHost::executeCommand(const wchar_t* text, bool keepPicked, bool isMenuMacro,
                                           bool echo) const
{
    do_cmd(text, keepPicked, isMenuMacro, echo, 0);
}

int ZrDataItemCommandHost::getVar(const wchar_t* name, resbuf* value) const
{
    return zredGetVar(name, value);
}

int ZrDataItemCommandHost::setVar(const wchar_t* name, const resbuf* value) const
{
    return zredSetVar(name, value);
}

void ZrDataItemCommandHost::prompt(const wchar_t* text) const
{
    zredPrompt(text);
}

void ZrDataItemCommandHost::sendModelessOperationStart(const wchar_t* context) const
{
    zredSendModelessOperationStart(context);
}

void ZrDataItemCommandHost::sendModelessOperationEnd(const wchar_t* context) const
{
    zredSendModelessOperationEnded(context);
}

const wchar_t* ZrDataItemCommandHost::getLocalCmdName(const wchar_t* globalName) const
{
    return cmdname(globalName, false, false);
}

// Visual styles

ZrDbObjectId ZrDataItemVisualStyleHost::getCurrentViewportVisualStyleId() const
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->visualStyleId() : ZrDbObjectId();
}

std::vector<ZrDbObjectId> ZrDataItemVisualStyleHost::getVisualStyles(const ZrDbDatabase* database) const
{
    std::vector<ZrDbObjectId> styles;
    if (database)
        for (const ZrString& name : visualStyleNames(*database))
            styles.push_back(visualStyleNamed(database, name));
    return styles;
}

bool ZrDataItemVisualStyleHost::isVisualStyleVisible(ZrDbObjectId style) const
{
    return isVisualStyle(style) && !visualStyleName(style).empty();
}

bool ZrDataItemVisualStyleHost::setCurrentViewportVisualStyleId(ZrDbObjectId style) const
{
    return isVisualStyle(style) && showVisualStyle(style);
}

bool ZrDataItemVisualStyleHost::isCurrentViewportVisualStyle2d() const
{
    return visualStyleName(getCurrentViewportVisualStyleId()) == flatVisualStyle;
}

int ZrDataItemVisualStyleHost::getViewResolution() const
{
    return zredGetCurVportCircleSides();
}

Zorv::ErrorStatus ZrDataItemVisualStyleHost::setViewResolution(int percent) const
{
    constexpr int smoothest = 20000;
    if (percent < 1 || percent > smoothest)
        return Zorv::eBadArgument;
    return zredSetCurVportCircleSides(static_cast<short>(percent));
}

// What is drawn, and in which system

void ZrDataItemRegenHost::regenLayers(const ZrDbObjectIdArray& layers, int keepRegenPending) const
{
    zredRegenLayers(layers, keepRegenPending);
}

bool ZrDataItemRegenHost::regenPending() const
{
    return zredRegenPending();
}

Zorv::ErrorStatus ZrDataItemUcsHost::currentUCSInfo(ZrString& name, ZrDbObjectId& id) const
{
    return curDwg ? zredGetCurUCSInfo(name, id) : Zorv::eNoDocument;
}

// Layers

static int ask(const wchar_t* question)
{
    QnHostTaskDialog dialog;
    return dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), question) ? dialog.showDialog({}) : 0;
}

int ZrDataItemLayerHost::showCurrentLayerOffDialog() const
{
    return ask(L"LayerManager.CurrentLayerOff");
}

int ZrDataItemLayerHost::showLayerCannotFreezeDialog() const
{
    return ask(L"LayerManager.LayerCannotFreeze");
}

bool ZrDataItemLayerHost::getInvertLayerFilterFlag() const
{
    return zredGetInvertLayerFilterFlag();
}

bool ZrDataItemLayerHost::getApplyFilterToToolbarFlag() const
{
    return zredGetApplyFilterToToolbarFlag();
}

// Scales, texts, groups, references

std::vector<ZrString> ZrDataItemScaleListHost::getScaleList() const
{
    ZrScaleEntry* list = nullptr;
    int count = 0;
    zredLoadAndFilterScaleList(list, count, getSysVarInt(L"HIDEXREFSCALES") != 0, false, nullptr);
    std::vector<ZrString> names;
    std::for_each_n(list, count, [&](const ZrScaleEntry& each) { names.push_back(each.name); });
    zredFreeScaleList(list, count);
    return names;
}

ZrString ZrDataItemFormatterHost::getLineWeightText(ZrDb::LineWeight weight) const
{
    return lineWeightText(weight);
}

ZrString ZrDataItemFormatterHost::getColorText(ColorTextItem item) const
{
    constexpr short indices[] = {ZrCm::indexNone, ZrCm::indexByLayer, ZrCm::indexByBlock};
    return getColorText(
        ZrCmColor::fromIndex(item < kRed ? indices[item] : static_cast<short>(item - kRed + 1)));
}

ZrString ZrDataItemFormatterHost::getColorText(const ZrCmColor& colour) const
{
    return BagVars::colourInWords(colour);
}

bool ZrDataItemSelectGroupHost::entitiesAreGroup(const ZrDbObjectIdArray& selected,
                                                 const ZrDbObjectIdArray& entities) const
{
    SSet all;
    all.addMultiple(selected, false);
    const auto groups = wholeGroups(all);
    const auto first = std::ranges::find(groups, entities.length(), &ZrDbObjectIdArray::length);
    return first != groups.end() &&
           std::ranges::all_of(*first, [&](ZrDbObjectId member) { return entities.contains(member); });
}

ZrCmColor ZrDataItemExternalReferenceHost::XrefOverrideBackgroundColor() const
{
    return zredGetXrefOvrBackgColor();
}
