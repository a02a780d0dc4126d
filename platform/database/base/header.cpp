/*
 * Keeps the variables that a drawing stores in its header, and gives access to them through typed
 * getters and setters or by name. The table of variables is filtered at build time into settings,
 * and a setting's place there also indexes m_values, firstValues() and methods(). Typed setters,
 * access by name and undo all write through ZrHdrMethod::set(), which checks the value, has the
 * database announce the change and record the old value, and then stores the new one. The two
 * timers are worked out on reading, from the time that has passed since they were last settled.
 */
#include <cmath>
#include <string_view>
#include <unordered_map>

#include "database/file/object_filer.h"
#include "database/header_methods.h"
#include "database/host/editor_calls.h"
#include "database/undo/object_records.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpUndoController.h"
#include "database/ZrDbObjectReactor.h"
#include "runtime/text_keys.h"
#include "runtime/variables/rows.h"

using namespace zr::header;

namespace
{

// A row counts as a header setting only if its home is the drawing and it isn't flagged
// KeptElsewhere. Both settingCount and settings use this test, so the array is exactly as long as
// the number of rows found.
constexpr bool isKeptHere(const VariableRow& row)
{
    return row.home == VariableHome::Drawing && !(row.flags & VariableFlag::KeptElsewhere);
}

constexpr auto settingCount =
    static_cast<std::size_t>(std::ranges::count_if(zr::variables::rows, isKeptHere));

// In the order of the table. A setting's number is its place here and in the header.
constexpr auto settings = [] {
    // As the size comes from the same test, every place gets filled and the code below can follow
    // these pointers without a null check.
    std::array<const VariableRow*, settingCount> found{};
    std::size_t next = 0;
    for (const VariableRow& row : zr::variables::rows)
        if (isKeptHere(row))
            found[next++] = &row;
    return found;
}();

// Pairs each kind with the type that firstValueOf() stores for it. The two switches must agree,
// because at() follows the result of get_if without a check. Long matches no type, so numberOf()
// never finds a setting of that kind.
template <class T> constexpr bool holds(VariableKind kind)
{
    switch (kind) {
    case VariableKind::Bool: return std::is_same_v<T, bool>;
    case VariableKind::Short: return std::is_same_v<T, short>;
    case VariableKind::Real:
    case VariableKind::Angle:
    case VariableKind::Orientation: return std::is_same_v<T, double>;
    case VariableKind::Date: return std::is_same_v<T, ZrDbDate>;
    case VariableKind::Point2d: return std::is_same_v<T, ZrGePoint2d>;
    case VariableKind::Point3d: return std::is_same_v<T, ZrGePoint3d>;
    case VariableKind::Text: return std::is_same_v<T, ZrString>;
    case VariableKind::Symbol: return std::is_same_v<T, ZrDbObjectId>;
    case VariableKind::Color:
    case VariableKind::ColorNumber: return std::is_same_v<T, ZrCmColor>;
    case VariableKind::Long: break;
    }
    return false;
}

// Doesn't compile for a name that drawings don't keep, or with another type.
template <class T> consteval std::size_t numberOf(std::wstring_view name)
{
    // The search runs while compiling, so typed access costs no lookup by name at run time.
    // Reaching the throw is what stops the build.
    for (std::size_t number = 0; number < settingCount; ++number)
        if (settings[number]->name == name && holds<T>(settings[number]->kind))
            return number;
    throw "no such setting";
}

// The first value also fixes which alternative a setting holds from then on, since set() refuses a
// value with another index. Real, Angle and Orientation take the default branch and keep the
// number as it is.
ZrDbHeaderValue firstValueOf(const VariableRow& row)
{
    const auto& [number, text, point] = row.first;
    switch (row.kind) {
    case VariableKind::Bool: return number != 0;
    case VariableKind::Short: return static_cast<short>(number);
    case VariableKind::Date: return ZrDbDate();
    case VariableKind::Point2d: return ZrGePoint2d(point[0], point[1]);
    case VariableKind::Point3d: return ZrGePoint3d(point[0], point[1], point[2]);
    case VariableKind::Text: return ZrString(text);
    case VariableKind::Symbol: return ZrDbObjectId();
    case VariableKind::Color:
    case VariableKind::ColorNumber: return ZrCmColor::fromIndex(static_cast<short>(number));
    default: return number;
    }
}

const std::vector<ZrDbHeaderValue>& firstValues()
{
    // Built on first use, then copied by each new header as its starting state.
    static const std::vector<ZrDbHeaderValue> values = [] {
        std::vector<ZrDbHeaderValue> all;
        for (const VariableRow* const row : settings)
            all.push_back(firstValueOf(*row));
        return all;
    }();
    return values;
}

ZrHdrMethod::Kind kindOf(const ZrDbHeaderValue& value)
{
    using Method = ZrHdrMethod;
    // The order must be that of the alternatives in ZrDbHeaderValue, because index() picks the
    // entry: index 0 has to be the bool and index 8 the date.
    constexpr Method::Kind kinds[] = {Method::kBool,    Method::kInt16,   Method::kReal,
                                      Method::kPoint2d, Method::kPoint3d, Method::kText,
                                      Method::kSymbol,  Method::kColor,   Method::kDate};
    return kinds[value.index()];
}

const std::vector<ZrHdrMethod>& methods()
{
    // The vector doesn't change once it is made, so pointers to its elements stay good.
    // lookupHdrMethod() hands out such pointers, and headerWillChange() passes one on to the undo
    // controller.
    static const std::vector<ZrHdrMethod> all = [] {
        std::vector<ZrHdrMethod> made;
        for (std::size_t number = 0; number < settingCount; ++number)
            made.push_back({{settings[number]->name, 0}, kindOf(firstValues()[number]), number});
        return made;
    }();
    return all;
}

// Exactly the same: geometry compares with a tolerance, settings don't.
bool same(const ZrDbHeaderValue& a, const ZrDbHeaderValue& b)
{
    // Both values must hold the same alternative, or std::get throws; set() has compared the
    // indexes before it calls this.
    if (const auto* const p = std::get_if<ZrGePoint2d>(&a))
        return p->x == std::get<ZrGePoint2d>(b).x && p->y == std::get<ZrGePoint2d>(b).y;
    if (const auto* const p = std::get_if<ZrGePoint3d>(&a))
        return std::equal(p->data(), p->data() + 3, std::get<ZrGePoint3d>(b).data());
    return a == b;
}

bool isInRange(const VariableRow& row, double value)
{
    using namespace VariableFlag;
    // This comes first so that a permitted zero gets past NotZero and the bounds. With StoredZero,
    // least 1 and greatest 8, a Short row takes 0 and 1 to 8 but refuses 9.
    if (value == 0 && row.has(StoredZero))
        return true;
    // The least and greatest of a row apply to shorts only. Reals just have to be finite and obey
    // the NotZero and NotNegative flags.
    const bool hasBounds = row.kind == VariableKind::Short;
    return std::isfinite(value) && !(value == 0 && row.has(NotZero)) &&
           !(value < 0 && row.has(NotNegative)) &&
           (!hasBounds || (value >= row.least && value <= row.greatest));
}

// Checks the value alone; set() has already made sure that its type suits the row. Points need
// finite coordinates, while bools, texts, ids, colors and dates pass unchecked here.
bool mayHold(const VariableRow& row, const ZrDbHeaderValue& value)
{
    if (const auto* const number = std::get_if<short>(&value))
        return isInRange(row, *number);
    if (const auto* const real = std::get_if<double>(&value))
        return isInRange(row, *real);
    if (const auto* const p = std::get_if<ZrGePoint2d>(&value))
        return std::isfinite(p->x) && std::isfinite(p->y);
    if (const auto* const p = std::get_if<ZrGePoint3d>(&value))
        return std::all_of(p->data(), p->data() + 3, [](double each) { return std::isfinite(each); });
    return true;
}

// The settings that set() must treat specially, since a change to them affects running time.
constexpr std::size_t editingTime = numberOf<ZrDbDate>(L"TDINDWG"),
                      usersTime = numberOf<ZrDbDate>(L"TDUSRTIMER"),
                      usersTimerRuns = numberOf<bool>(L"USRTIMER");

} // namespace

// The database may be null. Such a header still checks its values, but set() then stores them
// without notices or undo.
ZrDbHeader::ZrDbHeader(ZrDbImpDatabase* database) : m_database(database), m_values(firstValues()) {}

// The get_if can't yield null here, because numberOf() has matched the type while compiling. Dates
// take the way through now(), as the stored value lags behind while a timer runs.
template <class T> const T& ZrDbHeader::at(std::size_t number) const
{
    if constexpr (std::is_same_v<T, ZrDbDate>)
        return now(number);
    else
        return *std::get_if<T>(&m_values[number]);
}

// Each entry of the included list becomes a getter and a setter on the header, and a pair on the
// database that forwards to them. The setter goes through methods(), so typed and named writes
// share the same checks, notices and undo. An entry whose name or type doesn't fit the table fails
// to compile.
#define ZR_HEADER(name, getter, setter, kind)                                                                \
    const kind& ZrDbHeader::getter() const                                                                   \
    {                                                                                                        \
        return at<kind>(numberOf<kind>(L"" #name));                                                          \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbHeader::setter(const kind& value)                                                  \
    {                                                                                                        \
        return methods()[numberOf<kind>(L"" #name)].set(*this, value);                                       \
    }                                                                                                        \
    const kind& ZrDbDatabase::getter() const                                                                 \
    {                                                                                                        \
        return m_imp->header().getter();                                                                     \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbDatabase::setter(const kind& value)                                                \
    {                                                                                                        \
        return m_imp->header().setter(value);                                                                \
    }
#include "database/header_getters.inc"
#undef ZR_HEADER

// By name

ZrDbHeaderValue ZrHdrMethod::get(const ZrDbHeader& header) const
{
    return kind == kDate ? header.now(number) : header.m_values[number];
}

Zorv::ErrorStatus ZrHdrMethod::set(ZrDbHeader& header, const ZrDbHeaderValue& value) const
{
    // Settling the timers below assigns to elements of m_values but doesn't resize it, so this
    // reference stays good.
    ZrDbHeaderValue& place = header.m_values[number];
    ZrDbImpDatabase* const database = header.m_database;
    if (value.index() != place.index() || !mayHold(*settings[number], value))
        return Zorv::eBadArgument;
    const auto* const id = std::get_if<ZrDbObjectId>(&value);
    // A null id is accepted, and a header without a database can't make this check at all.
    if (id && database && !id->isNull() && id->database() != database->database())
        return Zorv::eOtherDatabase;
    // Time run so far is added up under the old state, before the value changes. If USRTIMER goes
    // from off to on, the time it stood still is thus not counted; if a timer itself is set, it
    // runs on from the new value.
    if (number == editingTime || number == usersTime || number == usersTimerRuns)
        header.settleTimers();
    // Setting an equal value succeeds without notices, without marking the drawing as modified and
    // without an undo record.
    if (same(place, value))
        return Zorv::eOk;
    if (!database) {
        place = value;
        return Zorv::eOk;
    }
    // The order matters: the old value has to be announced and recorded before it is overwritten,
    // and the second notice must find the new value in place.
    database->headerWillChange(*this, place);
    place = value;
    database->headerChanged(*this, true);
    return Zorv::eOk;
}

const ZrHdrMethod* ZrNameToHdrMethod::begin() const
{
    return methods().data();
}
const ZrHdrMethod* ZrNameToHdrMethod::end() const
{
    return begin() + methods().size();
}

const ZrHdrMethod* ZrNameToHdrMethod::lookupHdrMethod(const wchar_t* name) const
{
    if (!name)
        return nullptr;
    // The keys are views of the names in the table, and the pointers lead into the vector of
    // methods(); both outlive this map. Were a name to occur twice, emplace would keep the first.
    static const auto byName = [] {
        std::unordered_map<std::wstring_view, const ZrHdrMethod*, zr::FoldedKey, zr::FoldedKey> found;
        for (const ZrHdrMethod& method : methods())
            found.emplace(method.undo.name, &method);
        return found;
    }();
    const auto method = byName.find(std::wstring_view(name));
    return method == byName.end() ? nullptr : method->second;
}

const ZrNameToHdrMethod* zrdbName2HdrMethod()
{
    static const ZrNameToHdrMethod map;
    return &map;
}

// Timers

const ZrDbDate& ZrDbHeader::now(std::size_t number) const
{
    // The stored date is the time up to the last settling. The editing timer always runs on from
    // there, the user's timer only while USRTIMER is on.
    const ZrDbDate& kept = *std::get_if<ZrDbDate>(&m_values[number]);
    const bool isUsers = number == usersTime;
    if (number != editingTime && !(isUsers && usrtimer()))
        return kept;
    using namespace std::chrono;
    constexpr std::int64_t day = milliseconds(24h).count();
    const std::int64_t passed = duration_cast<milliseconds>(steady_clock::now() - m_timersSettled).count();
    ZrDbDate& shown = isUsers ? m_shownUserTime : m_shownEditingTime;
    shown = kept;
    // Splits the time into whole days and the milliseconds left: 90,000,000 ms give 1 day and
    // 3,600,000 ms. The result refers to a member that the next call for the same timer
    // overwrites, so a caller who needs the value for longer must copy it.
    return shown += ZrDbDate(static_cast<int>(passed / day), static_cast<int>(passed % day));
}

void ZrDbHeader::settleTimers()
{
    // Both timers count from m_timersSettled, so it may only move once both have been read;
    // otherwise the time passed would be lost. A stopped user's timer keeps its value.
    m_values[editingTime] = now(editingTime);
    m_values[usersTime] = now(usersTime);
    m_timersSettled = std::chrono::steady_clock::now();
}

// Undo

void ZrDbImpDatabase::headerWillChange(const ZrHdrMethod& variable, const ZrDbHeaderValue& old)
{
    // A quiet database gets neither notices nor a modified mark nor an undo record.
    if (isQuiet())
        return;
    notify([&](ZrDbDatabaseReactor& r) { r.headerSysVarWillChange(m_database, variable.undo.name); });
    if (const auto tell = zrdbEditorHooks().systemVariableWillChange)
        tell(variable.undo.name);
    setModified(4);
    if (!isRecording())
        return;
    // The record holds the old value in the form that restoreHeaderValue() reads back with
    // readValue().
    ZrDbDwgUndoFiler& filer = zr::scratchFiler();
    filer.beginWriting();
    zr::writeValue(filer, old);
    m_undo->writeHdrVar(&variable.undo, m_database, filer.data(), static_cast<int>(filer.size()));
}

void ZrDbImpDatabase::headerChanged(const ZrHdrMethod& variable, bool success)
{
    // Done before the test for quiet, so that it happens even when nobody is told of the change.
    if (std::wstring_view(variable.undo.name) == L"ATTMODE")
        entityChanged(); // blocks may show other attributes now, and be as large as these
    if (isQuiet())
        return;
    notify([&](ZrDbDatabaseReactor& r) { r.headerSysVarChanged(m_database, variable.undo.name, success); });
    if (const auto tell = zrdbEditorHooks().systemVariableChanged)
        tell(variable.undo.name, success);
}

short zr::settingOf(const ZrDbDatabase& drawing, const wchar_t* name)
{
    // The name must be that of a known setting which holds a bool or a short: the lookup isn't
    // checked, and std::get throws for other types. A bool comes back as 1 or 0.
    const ZrDbHeaderValue value = zrdbName2HdrMethod()->lookupHdrMethod(name)->get(drawing.imp()->header());
    const bool* const isOn = std::get_if<bool>(&value);
    return isOn ? *isOn : std::get<short>(value);
}

void zr::restoreHeaderValue(ZrDbDatabase& database, const SysVarUndoDescriptor& variable,
                            const std::vector<unsigned char>& bytes)
{
    const ZrHdrMethod* const method = zrdbName2HdrMethod()->lookupHdrMethod(variable.name);
    if (!method)
        return;
    ZrDbHeader& header = database.imp()->header();
    ZrDbDwgUndoFiler filer;
    filer.beginReading(bytes.data(), bytes.size());
    // Reading starts from the current value so that the variant already holds the right
    // alternative for the bytes that follow.
    ZrDbHeaderValue value = method->get(header); // its kind
    zr::readValue(filer, value);
    method->set(header, value); // records what is there now
}
