/*
 * Asks for the values of linetype, material, lineweight and transparency, and puts such values
 * into words for prompts and lists. The questions return nothing, or false, when no value was
 * given, and those with a list of their own show it for "?" and ask again. Text and question must
 * agree on their units: for lineweights both follow LWUNITS, and for transparency both convert
 * between percent and alpha.
 */
#include "properties/property_values.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/LinetypeFiling.h"
#include "database/reserved_names.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbMaterial.h"
#include "database/ZrDbSymbolTable.h"
#include "properties/linetypes.h"
#include "properties/message_names.h"
#include "questions/questions.h"
#include "settings/product_texts.h"
#include "settings/small_services.h"
#include "variables/system_variables.h"

ZrString defaultLinetypeFile()
{
    // Without a setting of that name the result is null, and thisProgram() takes its place.
    const wchar_t* const file = mgetenv(L"Linetype");
    return file ? file : thisProgram();
}

// --- Materials

static void listMaterials()
{
    const ZrDbObjectPointer<ZrDbDictionary> materials(curDwg->materialDictionaryId());
    if (!materials)
        return;
    for (ZrDbDictionaryIterator each(materials); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbMaterial> material(each.objectId()); material)
            aprintf(L"  %-20s %s\n", materialName(each.objectId()), material->description());
}

ZrString materialName(const ZrDbObjectId& material, MaterialOf wanted)
{
    ZrString name;
    const ZrDbObjectPointer<ZrDbDictionary> materials(curDwg->materialDictionaryId());
    // A null id, or one that the dictionary doesn't hold, reads as Global for a layer and as
    // ByLayer for an object.
    if (material.isNull() || !materials || materials->nameAt(material, name) != Zorv::eOk)
        return zrdbGetReservedString(wanted == MaterialOf::Layer ? ZrDb::kGlobalName : ZrDb::kByLayerName,
                                     true);
    // These three are given back in their reserved spelling instead of the one stored in the
    // dictionary.
    for (const auto reserved : {ZrDb::kByLayerName, ZrDb::kByBlockName, ZrDb::kGlobalName})
        if (zrdbIsReservedString(name, reserved))
            return zrdbGetReservedString(reserved, true);
    return name;
}

bool askMaterial(unsigned question, const ZrString& current, ZrDbObjectId& material, MaterialOf wanted)
{
    // Must come before the loop, as the list shows only what the drawing's dictionary holds.
    addUsualMaterials(*curDwg);
    for (;;) {
        ZrString name;
        const Answer answer = askMaterialName({question, current}, name, material);
        if (answer.is(L"?")) {
            listMaterials();
            continue;
        }
        if (!answer.isGiven())
            return false;
        const bool isByLayer = zrdbIsReservedString(name, ZrDb::kByLayerName);
        const bool isLogical = isByLayer || zrdbIsReservedString(name, ZrDb::kByBlockName);
        // ByLayer is kept as a null id, which materialName() turns back into that word for
        // objects.
        if (isByLayer)
            material = {};
        // An object may take any of the names; a layer has nothing to inherit from, so ByLayer and
        // ByBlock are refused for it.
        if (wanted == MaterialOf::Object || !isLogical)
            return true;
        if (!refuseAndAskAgain(Message::LayersNeedMaterial))
            return false;
    }
}

// --- Linetypes

std::optional<ZrDbObjectId> askLinetype(unsigned question, const ZrString& byDefault, Default use)
{
    ZrString name;
    ZrDbObjectId id;
    // Besides judging the name, this fills id, which is the result of the whole question. The
    // drawing is searched first and the default file only after that, so accepting a name can add
    // a linetype to the drawing.
    const auto refusal = [&](const ZrString& typed) {
        return SymUtil::getSymbolId(SymUtil::kLinetype, typed, id, curDwg) == Zorv::eOk ||
                       loadLinetype(typed, defaultLinetypeFile(), id, curDwg) == Zorv::eOk
                   ? FailureText()
                   : Message::NoSuchLinetype;
    };
    // The prompt shows byDefault in either case, but only with Default::Taken is it also passed on
    // as the answer for Enter.
    const auto usual = use == Default::Taken ? std::optional(byDefault) : std::nullopt;
    const Answer answer =
        askText({question, byDefault}, name,
                {.byDefault = usual, .kind = TextKind::Name, .list = listLinetypes, .refusal = refusal});
    return answer.isGiven() ? std::optional(id) : std::nullopt;
}

// --- Lineweights

static constexpr double hundredthsPerInch = 2540;

static bool areInInches()
{
    return getSysVarInt(L"LWUNITS") == 0;
}

// Apart from the three special values, a weight is a number of hundredths of a millimetre: 25
// reads "0.25 mm", or 0.010 in inches, from 25 / 2540.
ZrString lineWeightText(ZrDb::LineWeight weight)
{
    switch (weight) {
    case ZrDb::kDefaultWidth: return rcCoreMsg(Message::DefaultWeightWord);
    case ZrDb::kWidthByLayer: return zrdbGetReservedString(ZrDb::kByLayerName, true);
    case ZrDb::kWidthByBlock: return zrdbGetReservedString(ZrDb::kByBlockName, true);
    default:
        return areInInches() ? ZrString::format(L"%.3f\"", int{weight} / hundredthsPerInch)
                             : ZrString::format(L"%.2f mm", int{weight} / 100.0);
    }
}

static void listLineWeights()
{
    // The index starts at 1, so i % inARow is 0 at 6, 12, 18 and 24, and each of the four rows
    // ends with a line break.
    constexpr unsigned count = 24, inARow = 6;
    for (unsigned i = 1; i <= count; ++i)
        aprintf(L"%-10s%s", lineWeightText(ZrGiLineAttrUtils::zrgiIndexToLineWeight(i)),
                i % inARow ? L"" : L"\n");
}

std::optional<ZrDb::LineWeight> askLineWeight(unsigned question, const ZrString& current)
{
    constexpr std::pair<const wchar_t*, ZrDb::LineWeight> named[] = {{L"Default", ZrDb::kDefaultWidth},
                                                                     {L"ByLayer", ZrDb::kWidthByLayer},
                                                                     {L"ByBlock", ZrDb::kWidthByBlock}};
    constexpr double widest = 211, tooSmallToTell = 0.5;
    for (;;) {
        double typed = 0;
        const Answer answer = askNumber({question, current}, typed, {.notNegative = true});
        if (answer.is(L"?")) {
            listLineWeights();
            continue;
        }
        // Looked at before isGiven(), so that the three words return their own value and not one
        // made from typed.
        if (const auto* const name = answer.rowIn(named))
            return name->second;
        if (!answer.isGiven())
            return std::nullopt;
        // The limit keeps a huge number within what an int can hold. At 212 it still lies more
        // than the tolerance above 211, so the user is told of the rounding.
        const double exact = std::min(typed * (areInInches() ? hundredthsPerInch : 100), widest + 1);
        // 0.125 mm is 12.5 and becomes 12, while 0.126 mm is 12.6 and becomes 13.
        const int hundredths = static_cast<int>(std::ceil(exact - 0.5)); // midway counts the finer one
        const ZrDb::LineWeight weight = zrgiNearestLineWeight(hundredths);
        // Rounding to whole hundredths alone is not worth a message: 0.01 inch is 25.4, and with a
        // weight of 25 the difference is only 0.4.
        if (std::abs(exact - int{weight}) > tooSmallToTell)
            say(Message::WeightIsRounded, lineWeightText(weight));
        return weight;
    }
}

// --- Transparency

static constexpr int opaque = 255, mostTransparent = 90;

ZrString transparencyText(const ZrCmTransparency& transparency)
{
    if (transparency.isByLayer())
        return zrdbGetReservedString(ZrDb::kByLayerName, true);
    if (transparency.isByBlock())
        return zrdbGetReservedString(ZrDb::kByBlockName, true);
    // Alpha 127 gives 128 * 100 / 255, or 50 percent. Alpha 0 would give 100, which is lowered to
    // 90, the most that askTransparency() accepts.
    const int percent = static_cast<int>(std::lround((opaque - transparency.alpha()) * 100.0 / opaque));
    return std::to_wstring(std::min(percent, mostTransparent));
}

std::optional<ZrCmTransparency> askTransparency(unsigned question, const ZrString& current, Transparencies of)
{
    int percent = 0;
    const Answer answer = askInteger({question, current}, percent, {.least = 0, .most = mostTransparent});
    if (answer.is(L"ByLayer"))
        return ZrCmTransparency(ZrCmTransparency::kByLayer);
    if (answer.is(L"ByBlock"))
        return ZrCmTransparency(ZrCmTransparency::kByBlock);
    // For objects, Enter means no value. Elsewhere it goes on to the conversion below, with
    // percent starting at 0, which stands for opaque.
    if (!answer.isGiven() && (of == Transparencies::OfObjects || !answer.isNothing()))
        return std::nullopt;
    // Whole-number division rounds down: 50 percent gives 127 and 90 gives 25, and
    // transparencyText() turns both back into the same percentages.
    return ZrCmTransparency(static_cast<std::uint8_t>((100 - percent) * opaque / 100));
}

// --- References

ZrString originOf(const ZrDbSymbolTableRecord& record)
{
    if (!record.isDependent())
        return {};
    const ZrString& name = record.getName();
    // The part before the bar is the reference: "PLAN|DASHED" gives "PLAN". A name without a bar
    // is used whole.
    return ZrString::format(
        rcCoreMsg(record.isResolved() ? Message::IsFromReference : Message::IsFromMissing),
        name.substr(0, name.find(L'|')));
}
