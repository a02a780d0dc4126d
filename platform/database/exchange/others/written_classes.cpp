#include "database/exchange/others/written_classes.h"

#include <algorithm>
#include <map>

#include "database/exchange/fields.h"
#include "database/exchange/kinds/hatch_fields.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/scales/written_scales.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace zr
{
namespace
{

struct WrittenClass {
    const char* type;
    int abilities;
};
constexpr WrittenClass writtenClasses[] = {
#define ZR_WRITTEN_CLASS(type, abilities) {type, abilities},
#include "database/exchange/others/written_classes.inc"
#undef ZR_WRITTEN_CLASS
};

std::string typeOf(const ZrRxClass* aClass)
{
    if (aClass == ZrDbDictionaryWithDefault::desc())
        return toUtf8(ZrString(aClass->name()).makeUpper());
    const ExchangeClass* const known = findExchangeClass(aClass);
    return known ? known->type : std::string();
}

std::map<std::string, const ZrRxClass*> typesIn(ZrDbImpDatabase& drawing)
{
    std::map<std::string, const ZrRxClass*> types;
    const ZrRxClass* last = nullptr;
    drawing.stubs().forEach([&](ZrDbStub& stub) {
        const ZrRxClass* const aClass = stub.isErased() ? last : ZrDbObjectId(&stub).objectClass();
        if (aClass && aClass != last)
            types.emplace(typeOf(aClass), aClass);
        last = aClass;
    });
    return types;
}

bool hasPolygonsOfMaps(ZrDbImpDatabase& drawing)
{
    bool hasAny = false;
    drawing.forEachOf<ZrDbHatch>([&](ZrDbStub& stub) {
        if (!hasAny && !stub.isErased())
            hasAny = isPolygonOfMap(static_cast<const ZrDbHatch&>(*stub.slowObject()));
    });
    return hasAny;
}

void write(GroupWriter& out, const ForeignClass& aClass, bool hasCount)
{
    out.text(0, "CLASS");
    out.text(1, aClass.type);
    out.text(2, aClass.name);
    out.text(3, aClass.module);
    out.integer(90, aClass.abilities);
    if (hasCount)
        out.integer(91, 0); // who reads the file counts its objects
    out.integer(280, aClass.isProxy);
    out.integer(281, aClass.isEntity);
}

} // namespace

void writeClasses(GroupWriter& out, ZrDbImpDatabase& drawing, int version, const WrittenScales* scales)
{
    if (!out.names())
        return;
    constexpr int firstWithCount = 25, type = 0, name = 100;
    std::vector<ForeignClass> classes = classesOfSender(drawing);
    const auto theirs = [&](int code, const std::string& own) {
        return fromUtf8(out.names()->theirs(code, own));
    };
    const ZrString ofProgram = theirs(name, "ZrDb");
    const auto usual = std::ranges::find_if(
        classes, [&](const ForeignClass& each) { return each.name.starts_with(ofProgram.c_str()); });
    const ZrString usualModule = usual == classes.end() ? fromUtf8(out.names()->program()) : usual->module;
    const std::map<std::string, const ZrRxClass*> types = typesIn(drawing);
    const auto add = [&](std::string_view itsType, std::string_view itsName, int abilities, bool isEntity) {
        const ZrString theirType = theirs(type, std::string(itsType));
        if (std::ranges::find(classes, theirType, &ForeignClass::type) == classes.end())
            classes.push_back(
                {theirType, theirs(name, std::string(itsName)), usualModule, abilities, false, isEntity});
    };
    for (const WrittenClass& each : writtenClasses)
        if (const auto found = types.find(each.type); found != types.end())
            add(each.type, toUtf8(found->second->name()), each.abilities,
                found->second->isDerivedFrom(ZrDbEntity::desc()));
    constexpr int abilitiesOfPolygons = 1025, abilitiesOfRecords = 1153;
    if (hasPolygonsOfMaps(drawing))
        add(typeOfPolygons, classOfPolygons, abilitiesOfPolygons, true);
    for (const ScaleRecordKind* const each : scales ? scales->kinds() : std::set<const ScaleRecordKind*>())
        add(each->type, each->name, abilitiesOfRecords, false);
    for (const ForeignClass& each : classes)
        write(out, each, version >= firstWithCount);
}

} // namespace zr
