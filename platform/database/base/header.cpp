#include <cmath>
#include <iterator>
#include <limits>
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

using namespace zr::header;

namespace
{

constexpr double unbounded = std::numeric_limits<double>::infinity();
constexpr double above0 = std::numeric_limits<double>::denorm_min();

template <class T> constexpr ZrHdrMethod::Kind kindOf()
{
    using Method = ZrHdrMethod;
    return std::is_same_v<T, bool>           ? Method::kBool
           : std::is_same_v<T, short>        ? Method::kInt16
           : std::is_same_v<T, double>       ? Method::kReal
           : std::is_same_v<T, ZrGePoint2d>  ? Method::kPoint2d
           : std::is_same_v<T, ZrGePoint3d>  ? Method::kPoint3d
           : std::is_same_v<T, ZrString>     ? Method::kText
           : std::is_same_v<T, ZrDbDate>     ? Method::kDate
           : std::is_same_v<T, ZrDbObjectId> ? Method::kSymbol
                                             : Method::kColor;
}

// Exactly the same: geometry compares with a tolerance, settings don't.
template <class T> bool same(const T& a, const T& b)
{
    return a == b;
}
bool same(const ZrGePoint2d& a, const ZrGePoint2d& b)
{
    return a.x == b.x && a.y == b.y;
}
bool same(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    return a.x == b.x && a.y == b.y && a.z == b.z;
}

template <class T> bool isFinite(const T&)
{
    return true;
}
bool isFinite(double value)
{
    return std::isfinite(value);
}
bool isFinite(const ZrGePoint2d& p)
{
    return std::isfinite(p.x) && std::isfinite(p.y);
}
bool isFinite(const ZrGePoint3d& p)
{
    return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z);
}

} // namespace

// Rows in the order of the list, so a variable's number is its place.
struct ZrDbHeaderRows {
    enum Row : int {
#define ZR_HEADER_NUMBER(name, getter, setter, kind, initial, lowest, highest) getter,
#define ZR_HEADER(name, getter, setter, kind, initial) getter,
#include "database/header_vars.inc"
#undef ZR_HEADER
#undef ZR_HEADER_NUMBER
    };

    static const ZrHdrMethod rows[];

    template <class T> static Zorv::ErrorStatus change(ZrDbHeader& header, T& place, const T& value, Row row)
    {
        ZrDbImpDatabase* const database = header.m_database;
        if (!isFinite(value))
            return Zorv::eBadArgument;
        if constexpr (std::is_same_v<T, ZrDbObjectId>)
            if (database && !value.isNull() && value.database() != database->database())
                return Zorv::eOtherDatabase;
        if (row == tdindwg || row == tdusrtimer || row == usrtimer)
            header.settleTimers();
        if (same(place, value))
            return Zorv::eOk;
        if (!database) {
            place = value;
            return Zorv::eOk;
        }
        database->headerWillChange(rows[row], ZrDbHeaderValue(place));
        place = value;
        database->headerChanged(rows[row], true);
        return Zorv::eOk;
    }
};

#define ZR_HEADER(name, getter, setter, kind, initial)                                                       \
    {{L"" #name, 0},                                                                                         \
     kindOf<kind>(),                                                                                         \
     [](const ZrDbHeader& header) { return ZrDbHeaderValue(header.getter()); },                              \
     [](ZrDbHeader& header, const ZrDbHeaderValue& value) {                                                  \
         const auto* const given = std::get_if<kind>(&value);                                                \
         return given ? header.setter(*given) : Zorv::eBadArgument;                                          \
     }},
#define ZR_HEADER_NUMBER(name, getter, setter, kind, initial, lowest, highest)                               \
    ZR_HEADER(name, getter, setter, kind, initial)
const ZrHdrMethod ZrDbHeaderRows::rows[] = {
#include "database/header_vars.inc"
};
#undef ZR_HEADER
#undef ZR_HEADER_NUMBER

#define ZR_HEADER(name, getter, setter, kind, initial)                                                       \
    Zorv::ErrorStatus ZrDbHeader::setter(const kind& value)                                                  \
    {                                                                                                        \
        return ZrDbHeaderRows::change(*this, m_##getter, value, ZrDbHeaderRows::getter);                     \
    }
#define ZR_HEADER_NUMBER(name, getter, setter, kind, initial, lowest, highest)                               \
    Zorv::ErrorStatus ZrDbHeader::setter(const kind& value)                                                  \
    {                                                                                                        \
        if (!(value >= lowest && value <= highest))                                                          \
            return Zorv::eBadArgument;                                                                       \
        return ZrDbHeaderRows::change(*this, m_##getter, value, ZrDbHeaderRows::getter);                     \
    }
#include "database/header_vars.inc"
#undef ZR_HEADER
#undef ZR_HEADER_NUMBER

#define ZR_HEADER(name, getter, setter, kind, initial)                                                       \
    const kind& ZrDbDatabase::getter() const                                                                 \
    {                                                                                                        \
        return m_imp->header().getter();                                                                     \
    }                                                                                                        \
    Zorv::ErrorStatus ZrDbDatabase::setter(const kind& value)                                                \
    {                                                                                                        \
        return m_imp->header().setter(value);                                                                \
    }
#define ZR_HEADER_NUMBER(name, getter, setter, kind, initial, lowest, highest)                               \
    ZR_HEADER(name, getter, setter, kind, initial)
#include "database/header_vars.inc"
#undef ZR_HEADER
#undef ZR_HEADER_NUMBER

// Timers

const ZrDbDate& ZrDbHeader::now(const ZrDbDate& kept) const
{
    const bool isUsers = &kept == &m_tdusrtimer;
    if (&kept != &m_tdindwg && !(isUsers && m_usrtimer))
        return kept;
    using namespace std::chrono;
    constexpr std::int64_t day = milliseconds(24h).count();
    const std::int64_t passed = duration_cast<milliseconds>(steady_clock::now() - m_timersSettled).count();
    ZrDbDate& shown = isUsers ? m_shownUserTime : m_shownEditingTime;
    shown = kept;
    return shown += ZrDbDate(static_cast<int>(passed / day), static_cast<int>(passed % day));
}

void ZrDbHeader::settleTimers()
{
    m_tdindwg = now(m_tdindwg);
    m_tdusrtimer = now(m_tdusrtimer);
    m_timersSettled = std::chrono::steady_clock::now();
}

// By name

const ZrHdrMethod* ZrNameToHdrMethod::begin() const
{
    return ZrDbHeaderRows::rows;
}
const ZrHdrMethod* ZrNameToHdrMethod::end() const
{
    return std::end(ZrDbHeaderRows::rows);
}

const ZrHdrMethod* ZrNameToHdrMethod::lookupHdrMethod(const wchar_t* name) const
{
    if (!name)
        return nullptr;
    static const auto byName = [] {
        std::unordered_map<std::wstring_view, const ZrHdrMethod*, zr::FoldedKey, zr::FoldedKey> methods;
        for (const ZrHdrMethod& method : ZrDbHeaderRows::rows)
            methods.emplace(method.undo.name, &method);
        return methods;
    }();
    const auto method = byName.find(std::wstring_view(name));
    return method == byName.end() ? nullptr : method->second;
}

const ZrNameToHdrMethod* zrdbName2HdrMethod()
{
    static const ZrNameToHdrMethod map;
    return &map;
}

// Undo

void ZrDbImpDatabase::headerWillChange(const ZrHdrMethod& variable, const ZrDbHeaderValue& old)
{
    if (isQuiet())
        return;
    notify([&](ZrDbDatabaseReactor& r) { r.headerSysVarWillChange(m_database, variable.undo.name); });
    if (const auto tell = zrdbEditorHooks().systemVariableWillChange)
        tell(variable.undo.name);
    setModified(4);
    if (!isRecording())
        return;
    ZrDbDwgUndoFiler& filer = zr::scratchFiler();
    filer.beginWriting();
    zr::writeValue(filer, old);
    m_undo->writeHdrVar(&variable.undo, m_database, filer.data(), static_cast<int>(filer.size()));
}

void ZrDbImpDatabase::headerChanged(const ZrHdrMethod& variable, bool success)
{
    if (isQuiet())
        return;
    notify([&](ZrDbDatabaseReactor& r) { r.headerSysVarChanged(m_database, variable.undo.name, success); });
    if (const auto tell = zrdbEditorHooks().systemVariableChanged)
        tell(variable.undo.name, success);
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
    ZrDbHeaderValue value = method->get(header); // its kind
    zr::readValue(filer, value);
    method->set(header, value); // records what is there now
}
