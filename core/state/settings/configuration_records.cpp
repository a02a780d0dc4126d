// The records of the configuration file, each value with its name, its usual value and its range.
#include <climits>
#include <iterator>
#include <type_traits>

#include "settings/computer.h"
#include "settings/private/configuration_records.h"
#include "settings/product_texts.h"

PointingDevice pointingDevice;

namespace
{

constexpr int fileVersion = 8;

// Whole numbers of a record. One that equals its usual value isn't kept; one out of its range counts as that.
template <class Record> struct Number {
    const wchar_t* name;
    int (*get)(const Record&);
    void (*set)(Record&, int);
    int usual = 0;
    int least = INT_MIN;
    int greatest = INT_MAX;
};

template <class Record, auto member> int get(const Record& record)
{
    return record.*member;
}
template <class Record, auto member> void set(Record& record, int value)
{
    record.*member = static_cast<std::remove_cvref_t<decltype(record.*member)>>(value);
}
template <int index> int dragInterval(const TabletRecord& record)
{
    return record.dragIntervals[index];
}
template <int index> void setDragInterval(TabletRecord& record, int value)
{
    record.dragIntervals[index] = static_cast<short>(value);
}

#define ZR_NUMBER(Record, name, member) name, get<Record, &Record::member>, set<Record, &Record::member>
constexpr Number<TabletRecord> editorNumbers[] = {
    {ZR_NUMBER(TabletRecord, L"TabletMenuPossible", isPossible), 0, 0, 1},
    {ZR_NUMBER(TabletRecord, L"TabletMenusActive", areaCount), 0, 0, 4},
    {L"DraggingSamplingInterval_1", dragInterval<0>, setDragInterval<0>, 5000, 0, SHRT_MAX},
    {L"DraggingSamplingInterval_2", dragInterval<1>, setDragInterval<1>, 10, 0, SHRT_MAX},
    {ZR_NUMBER(TabletRecord, L"FloatingScreenToggle", floatingToggle), -1, SHRT_MIN, SHRT_MAX},
    {ZR_NUMBER(TabletRecord, L"FloatingScreenSize_X", floatingWidth), 0, 0},
    {ZR_NUMBER(TabletRecord, L"FloatingScreenSize_Y", floatingHeight), 0, 0},
    {ZR_NUMBER(TabletRecord, L"TabletScreenAreaLeft", screenLeft), 0, 0},
    {ZR_NUMBER(TabletRecord, L"TabletScreenAreaLower", screenBottom), 0, 0},
    {ZR_NUMBER(TabletRecord, L"TabletScreenAreaRight", screenRight), 20480, 0},
    {ZR_NUMBER(TabletRecord, L"TabletScreenAreaUpper", screenTop), 20480, 0},
};
constexpr Number<TabletMenuArea> areaNumbers[] = {
    {ZR_NUMBER(TabletMenuArea, L"EnvelopeAreaLeastX", left)},
    {ZR_NUMBER(TabletMenuArea, L"EnvelopeAreaLeastY", bottom)},
    {ZR_NUMBER(TabletMenuArea, L"EnvelopeAreaGreatestX", right)},
    {ZR_NUMBER(TabletMenuArea, L"EnvelopeAreaGreatestY", top)},
    {ZR_NUMBER(TabletMenuArea, L"MenuAreaOrigintX", originX)},
    {ZR_NUMBER(TabletMenuArea, L"MenuAreaOrigintY", originY)},
    {ZR_NUMBER(TabletMenuArea, L"MenuAreaHeight", height), 0, 0},
    {ZR_NUMBER(TabletMenuArea, L"MenuAreaWidth", width), 0, 0},
    {ZR_NUMBER(TabletMenuArea, L"BoxAreaHeight", rowHeight), 0, 0},
    {ZR_NUMBER(TabletMenuArea, L"BoxAreaWidth", columnWidth), 0, 0},
};
constexpr Number<PointingDevice> deviceNumbers[] = {
    {ZR_NUMBER(PointingDevice, L"Configured", isConfigured), 0, 0, 1},
    {ZR_NUMBER(PointingDevice, L"External", isExternal), 0, 0, 1},
};
#undef ZR_NUMBER

template <class Record, std::size_t count>
void readNumbers(ConfigurationKey* key, Record& record, const Number<Record> (&numbers)[count])
{
    for (const Number<Record>& number : numbers) {
        const int* const stored = key ? key->get<int>(number.name) : nullptr;
        const bool isGood = stored && *stored >= number.least && *stored <= number.greatest;
        number.set(record, isGood ? *stored : number.usual);
    }
}

template <class Value> void keep(ConfigurationKey& key, const wchar_t* name, const Value& value, Value usual)
{
    value == usual ? key.removeValue(name) : key.set(name, value);
}

template <class Record, std::size_t count>
void writeNumbers(ConfigurationKey& key, const Record& record, const Number<Record> (&numbers)[count])
{
    for (const Number<Record>& number : numbers)
        keep(key, number.name, number.get(record), number.usual);
}

double readDirection(ConfigurationKey* key, const wchar_t* name)
{
    const double* const stored = key ? key->get<double>(name) : nullptr;
    return stored && *stored >= -1 && *stored <= 1 ? *stored : 0;
}

ZrString readText(ConfigurationKey* key, const wchar_t* name)
{
    const ZrString* const stored = key ? key->get<ZrString>(name) : nullptr;
    return stored ? *stored : ZrString();
}

ZrString areaPath(std::size_t index)
{
    return ZrString::format(L"Editor/TabletMenuArea%d", static_cast<int>(index) + 1);
}

// What made it empty is worth writing; that it was looked into is not.
void forgetIfEmpty(ConfigurationKey& parent, const ZrString& name)
{
    const ConfigurationKey* const key = parent.find(name);
    if (key && key->isEmpty())
        parent.forget(name);
}

} // namespace

void readEditor(TabletRecord& record)
{
    ConfigurationKey& file = configuration();
    readNumbers(file.find(L"Editor"), record, editorNumbers);
    for (std::size_t i = 0; i < std::size(record.areas); ++i) {
        ConfigurationKey* const key = file.find(areaPath(i));
        readNumbers(key, record.areas[i], areaNumbers);
        record.areas[i].cosine = readDirection(key, L"MenuAreaRotateCosine");
        record.areas[i].sine = readDirection(key, L"MenuAreaRotateSine");
    }
}

void writeEditor(const TabletRecord& record)
{
    ConfigurationKey& file = configuration();
    writeNumbers(file.make(L"Editor"), record, editorNumbers);
    for (std::size_t i = 0; i < std::size(record.areas); ++i) {
        const ZrString path = areaPath(i);
        ConfigurationKey& key = file.make(path);
        writeNumbers(key, record.areas[i], areaNumbers);
        keep(key, L"MenuAreaRotateCosine", record.areas[i].cosine, 0.0);
        keep(key, L"MenuAreaRotateSine", record.areas[i].sine, 0.0);
        forgetIfEmpty(*file.find(L"Editor"), path.substr(path.find(L'/') + 1));
    }
    forgetIfEmpty(file, L"Editor");
}

void readDevice()
{
    ConfigurationKey* const key = configuration().find(L"Digitizer/Driver");
    pointingDevice.menuName = readText(key, L"MenuName");
    pointingDevice.pathName = readText(key, L"PathName");
    readNumbers(key, pointingDevice, deviceNumbers);
}

void writeDevice()
{
    ConfigurationKey& key = configuration().make(L"Digitizer/Driver");
    key.set(L"MenuName", pointingDevice.menuName);
    keep(key, L"PathName", pointingDevice.pathName, ZrString());
    writeNumbers(key, pointingDevice, deviceNumbers);
}

void writeVersion()
{
    ConfigurationKey& key = configuration().make(L"Version");
    key.set(L"Platform", ZrString(cfgmachine()));
    key.set(L"FileVersion", fileVersion);
    key.set(L"ExecutableDate&Time", ZrString(ZorvVersionInfo::versionNumberString()));
}

std::map<ZrString, ZrString>& settingsOfApplications()
{
    static std::map<ZrString, ZrString> all;
    return all;
}

bool isOfThisProgram(ConfigurationKey& file)
{
    ConfigurationKey* const key = file.find(L"Version");
    const int* const version = key ? key->get<int>(L"FileVersion") : nullptr;
    const ZrString product = ZrString(thisProduct()).substr(0, kLongestProductName);
    return version && *version >= fileVersion &&
           readText(&file, L"[1").find(L"; Configuration for " + product + L" ") != ZrString::npos &&
           readText(key, L"Platform").find(cfgmachine()) == 0;
}
