#include "properties/change_properties.h"

#include <cmath>
#include <functional>
#include <optional>
#include <set>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/symbol_search.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbText.h"
#include "geometry/matrices.h"
#include "input/warnings.h"
#include "layouts/plot_style_names.h"
#include "modeler/region.h"
#include "properties/layer_names.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "properties/shared_values.h"
#include "questions/questions.h"
#include "reporting/command_telemetry.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "selected/document_selections.h"
#include "selection/message_names.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrRejEntHandler.h"
#include "throat/LongChange.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"

namespace
{
using Change = std::function<void(ZrDbEntity&)>;
constexpr double sameHeight = 1e-6;

template <class Read> auto shared(const Read& read)
{
    return sharedBy(documentSelections()->previous, read);
}

template <class Value> ZrString shown(const std::optional<Value>& value, ZrString (*inWords)(const Value&))
{
    return value ? inWords(*value) : rcCoreMsg(Message::Varies);
}

// Each asks for a value, and shows that of the objects. An empty change: they keep theirs.
Change colour()
{
    const auto common = shared([](const ZrDbEntity& entity) { return std::optional(entity.color()); });
    ZrCmColor wanted = common.value_or(ZrCmEntityColor(ZrCm::kNone));
    const Answer answer = askColour(Message::AskLayerColour, wanted, {.varies = !common});
    if (!answer.isGiven() || wanted == common)
        return {};
    return [=](ZrDbEntity& entity) { entity.setColor(wanted, !ZrDbBlockReference::cast(&entity)); };
}

ZrString nameOf(const ZrDbObjectId& record)
{
    return ZrDbSymbolUtilities::getSymbolName(record);
}

Change layer()
{
    const auto common = shared([](const ZrDbEntity& entity) { return std::optional(entity.layerId()); });
    ZrDbObjectId wanted;
    if (!askRecord({Message::AskNewLayer, shown(common, nameOf)}, SymUtil::kLayer, wanted).isGiven())
        return {};
    return [=, isTold = false](ZrDbEntity& entity) mutable {
        entity.setLayer(wanted, !ZrDbBlockReference::cast(&entity));
        if (!std::exchange(isTold, true))
            tellIfHidden(wanted);
    };
}

Change linetype()
{
    const auto common = shared([](const ZrDbEntity& entity) { return std::optional(entity.linetypeId()); });
    const ZrString current = shown(common, nameOf);
    const auto wanted = askLinetype(Message::AskNewLinetype, current, Default::Shown);
    return wanted ? Change([=](ZrDbEntity& entity) { entity.setLinetype(*wanted); }) : Change();
}

ZrString asLength(const double& value)
{
    return ZrString::format(L"%.12q0", value);
}

ZrString asFactor(const double& value)
{
    return ZrString::format(L"%.12q6", value);
}

// A length; Enter keeps that of each object.
std::optional<double> askLength(unsigned question, const std::optional<double>& common)
{
    double wanted = 0;
    const Answer answer = askDistance({question, shown(common, asLength)}, wanted);
    return answer.isGiven() ? std::optional(wanted) : std::nullopt;
}

Change linetypeScale()
{
    const auto common =
        shared([](const ZrDbEntity& entity) { return std::optional(entity.linetypeScale()); });
    double scale = 1;
    if (!askNumber({Message::AskNewScale, shown(common, asFactor)}, scale, {.notZero = true}).isGiven())
        return {};
    return [=](ZrDbEntity& entity) { entity.setLinetypeScale(std::abs(scale)); };
}

ZrString weightInWords(const ZrDb::LineWeight& weight)
{
    return lineWeightText(weight);
}

Change weight()
{
    const auto common = shared([](const ZrDbEntity& entity) { return std::optional(entity.lineWeight()); });
    const auto wanted = askLineWeight(Message::AskNewWeight, shown(common, weightInWords));
    return wanted ? Change([=](ZrDbEntity& entity) {
        entity.setLineWeight(*wanted, !ZrDbBlockReference::cast(&entity));
    })
                  : Change();
}

Change transparency()
{
    const auto common = shared([](const ZrDbEntity& entity) { return std::optional(entity.transparency()); });
    const auto wanted = askTransparency(Message::AskNewTransparency, shown(common, transparencyText),
                                        Transparencies::OfObjects);
    return wanted ? Change([=](ZrDbEntity& entity) { entity.setTransparency(*wanted); }) : Change();
}

// --- Thickness and height

// Refusals are told once for each kind of object.
Change orTell(std::function<bool(ZrDbEntity&)> change, FailureText refusal)
{
    return [change = std::move(change), refusal, told = std::set<ZrString>()](ZrDbEntity& entity) mutable {
        const ZrString kind = entity.isA()->dxfName();
        if (!change(entity) && told.insert(kind).second)
            say(refusal, kind);
    };
}

template <class... Kinds> std::optional<double> readThickness(const ZrDbEntity& entity)
{
    std::optional<double> thickness;
    const auto read = [&](const auto* object) {
        if (object)
            thickness = object->thickness();
    };
    (read(Kinds::cast(&entity)), ...);
    return thickness;
}

template <class... Kinds> bool setThickness(ZrDbEntity& entity, double thickness)
{
    const auto set = [&](auto* object) { return object && object->setThickness(thickness) == Zorv::eOk; };
    return (set(Kinds::cast(&entity)) || ...);
}

Change thickness()
{
    const auto common = shared(readThickness<ZrDbLine, ZrDbPoint, ZrDbCircle, ZrDbArc, ZrDbPolyline,
                                             ZrDb2dPolyline, ZrDbText, ZrDbShape, ZrDbFilledArea>);
    const auto wanted = askLength(Message::AskNewThickness, common);
    if (!wanted)
        return {};
    return orTell(
        [=](ZrDbEntity& entity) {
            return setThickness<ZrDbLine, ZrDbPoint, ZrDbCircle, ZrDbArc, ZrDbPolyline, ZrDb2dPolyline,
                                ZrDbText, ZrDbShape, ZrDbFilledArea>(entity, *wanted);
        },
        Message::NoThickness);
}

double heightOf(const ZrGePoint3d& world)
{
    ZrGePoint3d user;
    cvwtu(world.data(), user.data());
    return user.z;
}

template <class... Kinds> bool isAnyOf(const ZrDbEntity& entity)
{
    return (Kinds::cast(&entity) || ...);
}

// Over the user's plane, of all points that it can be stretched by. Nothing: they differ, or it is none of
// those that lie flat.
std::optional<double> elevation(const ZrDbEntity& entity)
{
    if (!isAnyOf<ZrDbCurve, ZrDbPoint, ZrDbShape, ZrDbFilledArea, ZrDbFace, ZrDbText, ZrDbMText,
                 ZrDbBlockReference, ZrDbHatch, ZrDbDimension, ZrDbTable, ZrDbRegion>(entity))
        return {};
    ZrArray<ZrGePoint3d> points;
    entity.getStretchPoints(points);
    std::optional<double> common;
    for (const ZrGePoint3d& point : points) {
        const double own = heightOf(point);
        if (common && std::abs(own - *common) > sameHeight)
            return {};
        common = common.value_or(own);
    }
    return common;
}

Change height()
{
    const auto wanted = askLength(Message::AskNewElevation, shared(elevation));
    if (!wanted)
        return {};
    return orTell(
        [=](ZrDbEntity& entity) {
            const auto now = elevation(entity);
            return now && entity.transformBy(
                              ZrGeMatrix3d::translation(inWorld(localUp) * (*wanted - *now))) == Zorv::eOk;
        },
        Message::NoElevation);
}

// --- Material, plot style, annotation

Change material()
{
    const auto common = shared([](const ZrDbEntity& entity) { return std::optional(entity.materialId()); });
    ZrDbObjectId wanted;
    if (!askMaterial(Message::AskNewMaterial, common ? materialName(*common) : rcCoreMsg(Message::Varies),
                     wanted))
        return {};
    return [=](ZrDbEntity& entity) { entity.setMaterial(wanted); };
}

Change plotStyle()
{
    const auto common = shared([](const ZrDbEntity& entity) { return std::optional(plotStyleOf(entity)); });
    ZrString name = common ? shownForm(*common) : rcCoreMsg(Message::Varies);
    if (plotStyleNamePrompt(name) != UDStatus::Value)
        return {};
    addUniqueToPlotStyleNameDictionary(name);
    return [=](ZrDbEntity& entity) { entity.setPlotStyleName(name); };
}

Change annotative()
{
    const auto common = shared([](const ZrDbEntity& entity) {
        const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(&entity);
        return kind ? std::optional(kind->annotative(&entity)) : std::nullopt;
    });
    const Answer answer = askYesNo(Message::AskAnnotative, common.value_or(false));
    if (answer.isCancelled())
        return {};
    const bool wanted = answer.is(L"Yes");
    if (wanted && workingInPaperSpace()) {
        say(Message::SheetsHaveNoScale);
        return {};
    }
    std::optional<bool> mayChange; // asked at the first one that would lose something
    if (wanted)
        mayChange = true;
    return [=, isTold = false](ZrDbEntity& entity) mutable {
        if (!ZrDbAnnotativeObjectPE::of(&entity) || zrdbIsAnnotative(&entity) == wanted)
            return;
        if (ZrDbBlockReference::cast(&entity)) {
            if (!std::exchange(isTold, true))
                say(Message::BlocksDecide);
            return;
        }
        if (!mayChange)
            mayChange = zredInvokeAnnoPropModifiedWRNMsg();
        if (*mayChange)
            ZrDbAnnotativeObjectPE::of(&entity)->setAnnotative(&entity, wanted);
    };
}

constexpr struct {
    const wchar_t* option;
    Change (*ask)();
    const wchar_t* counted; // null: it isn't
} properties[] = {{L"Color", colour, L"Color"},
                  {L"LAyer", layer, L"Layer"},
                  {L"LType", linetype, L"Line Type"},
                  {L"ltScale", linetypeScale, nullptr},
                  {L"LWeight", weight, L"Line Weight"},
                  {L"Thickness", thickness, nullptr},
                  {L"TRansparency", transparency, nullptr},
                  {L"Elevation", height, nullptr},
                  {L"Material", material, nullptr},
                  {L"Annotative", annotative, nullptr},
                  {L"Plotstyle", plotStyle, nullptr}};

void tellChange(const wchar_t* property)
{
    using Event = ZrTelemetryCommandEvent;
    if (!isTelemetryWanted() || !property)
        return;
    ZrTelemetryCmdHelper telemetry(Event::Properties, property);
    telemetry.set_objects(documentSelections()->previous.ids());
    telemetry.set_state(L"None");
    telemetry.SendEvent(Event::Success, Event::ObjectCount | Event::ObjectType | Event::State);
}
} // namespace

// Who picked the objects before the command may not look at the command line: listeners hear of those that
// stay as they are.
static void warnOfLocked(const RejectErrorHandling::ErrorResources& results)
{
    const auto locked = results.rejectCounts.find(RejectBit::LockedLayer);
    if (!results.wasPickedFirst || locked == results.rejectCounts.end())
        return;
    ZrString text;
    for (const ZrString& line : locked->second)
        text += line;
    zrutWarning(rcCoreMsgId(Message::RejectedLocked), false, L"%s", text + results.message);
}

bool selectToChange()
{
    const RejectErrorHandling::ZrRejectEntityReactor reactor(warnOfLocked);
    return ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing,
                                                 RejectBit::ForEditing | RejectBit::Constraint) > 0;
}

void cprop()
{
    if (selectToChange())
        changeSelectedProperties();
}

void changeSelectedProperties()
{
    std::vector<Change> changes;
    const bool hasPlotStyles = !curDwg->plotStyleMode();
    for (;;) {
        const Answer answer = askWord(hasPlotStyles ? Message::AskPropertyWithStyles : Message::AskProperty);
        if (answer.isCancelled())
            return;
        const auto* const property = answer.rowIn(properties);
        if (!property)
            break;
        if (Change change = property->ask()) {
            changes.push_back(std::move(change));
            tellChange(property->counted);
        }
        if (cancel())
            return;
    }
    const LongChange all;
    for (const ent_id& each : documentSelections()->previous) {
        if (zr::isStopped())
            return;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity, ZrDb::kForWrite); entity)
            for (const Change& change : changes)
                change(*entity);
    }
}
