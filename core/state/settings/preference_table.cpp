#include "settings/preference_table.h"

#include <climits>
#include <cwchar>
#include <string_view>
#include <unordered_map>

#include "settings/path_preferences.h"
#include "settings/preference_block.h"

namespace
{
template <RegValType type, class Value>
RegTblStruct makeRow(void* storage, const wchar_t* section, const wchar_t* key, Value defaultValue,
                     long long minimum, long long maximum, int flags)
{
    RegTblStruct row{section, key, storage, type, minimum, maximum, 0, nullptr, flags, L""};
    if constexpr (std::is_integral_v<Value>)
        row.defaultNumber = defaultValue;
    else
        row.defaultText = defaultValue;
    return row;
}

// With the variable's first value and range.
template <RegValType type>
RegTblStruct makeVariableRow(void* storage, const wchar_t* section, const wchar_t* key, const wchar_t* name,
                             int flags)
{
    const VariableRow& variable = variableRow(name);
    const int least = variable.has(VariableFlag::NotNegative) ? std::max(variable.least, 0) : variable.least;
    flags |= (least != INT_MIN ? PreferenceFlag::Min : 0) |
             (variable.greatest != INT_MAX ? PreferenceFlag::Max : 0);
    return {section,
            key,
            storage,
            type,
            least,
            variable.greatest,
            static_cast<long long>(variable.first.number),
            variable.first.text,
            flags,
            name};
}

std::vector<RegTblStruct> makeTable()
{
    using namespace PreferenceFlag;
    constexpr RegValType Int8 = kRegInt8, Int16 = kRegInt16, Int32 = kRegInt32, Bool = kRegBool,
                         Buffer = kRegBuffer, String = kRegString;
    PreferenceBlock& block = prefs();
#define ZR_PREFERENCE(field, kind, section, key, defaultValue, least, greatest, flags)                       \
    makeRow<kind>(&block.field, section, key, defaultValue, least, greatest, flags),
#define ZR_KEPT_VARIABLE(field, kind, section, key, variable, flags)                                         \
    makeVariableRow<kind>(&block.field, section, key, variable, flags),
#define ZR_SAME_VARIABLE ZR_KEPT_VARIABLE
    std::vector<RegTblStruct> rows{
#include "settings/preferences.inc"
    };
#undef ZR_PREFERENCE
#undef ZR_KEPT_VARIABLE
#undef ZR_SAME_VARIABLE
    addPathPreferences(rows);
    addLivePreferences(rows);
    addColourPreferences(rows);
    return rows;
}
} // namespace

PreferenceBlock& prefs()
{
    static PreferenceBlock block;
    return block;
}

std::vector<RegTblStruct>& regtbl()
{
    static std::vector<RegTblStruct> rows = makeTable();
    return rows;
}

RegTblStruct* findPreference(const wchar_t* section, const wchar_t* key)
{
    for (RegTblStruct& row : regtbl())
        if (std::wcscmp(row.key, key) == 0 && (!section || std::wcscmp(row.section, section) == 0))
            return &row;
    return nullptr;
}

RegTblStruct* preferenceOfVariable(const wchar_t* variable)
{
    static const auto rows = [] {
        std::unordered_map<std::wstring_view, RegTblStruct*> found;
        for (RegTblStruct& row : regtbl())
            if (*row.variable)
                found.emplace(row.variable, &row);
        return found;
    }();
    const auto row = rows.find(variable);
    return row == rows.end() ? nullptr : row->second;
}

long long numberOf(const RegTblStruct& row)
{
    const bool isUnsigned = row.flags & PreferenceFlag::Unsigned;
    switch (row.type) {
    case kRegInt8: return isUnsigned ? row.value<unsigned char>() : row.value<signed char>();
    case kRegInt16: return isUnsigned ? row.value<unsigned short>() : row.value<short>();
    case kRegInt32:
    case kRegLong: return isUnsigned ? row.value<unsigned>() : row.value<int>();
    case kRegBool: return row.value<bool>();
    default: return 0;
    }
}

void setNumber(const RegTblStruct& row, long long number)
{
    switch (row.type) {
    case kRegInt8: row.value<signed char>() = static_cast<signed char>(number); break;
    case kRegInt16: row.value<short>() = static_cast<short>(number); break;
    case kRegInt32:
    case kRegLong: row.value<int>() = static_cast<int>(number); break;
    case kRegBool: row.value<bool>() = number != 0; break;
    default: break;
    }
}

void setdefault(RegTblStruct& row)
{
    if (row.setDefault)
        row.setDefault(row);
    else if (row.isText())
        row.value<ZrString>() = row.defaultText ? row.defaultText : L"";
    else
        setNumber(row, row.defaultNumber);
}
