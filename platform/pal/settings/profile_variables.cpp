// Named variables that belong to the user's profile live in its section "Variables".
#include "pal/folders.h"
#include "pal/Settings.h"
#include "runtime/hooks.h"
#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

#include <cwchar>

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

namespace
{
constexpr const wchar_t* Section = L"Variables";

bool hasProfile()
{
    return *Settings::Roots::currentProfileName() != 0; // none before the start has chosen one
}

// "1.5,0,-2": as many numbers as there are.
void readNumbers(const wchar_t* text, double* numbers, int count)
{
    // Where no number stands, wcstod gives 0 and doesn't move, so "1.5" read as a point becomes
    // 1.5, 0, 0.
    for (int i = 0; i < count; ++i) {
        wchar_t* rest = nullptr;
        numbers[i] = std::wcstod(text, &rest);
        text = *rest == L',' ? rest + 1 : rest;
    }
}

// The caller sets restype beforehand, since it decides how the stored value is read. On false the
// value is left untouched.
bool readVariable(const wchar_t* name, resbuf& value)
{
    const Settings::Container variables = Settings::read().currentProfile(Section);
    if (!hasProfile() || !variables.exists(name))
        return false;
    const ZrString text = variables.getString(name, L"");
    switch (value.restype) {
    // The copy comes from malloc and outlives text; whoever holds value has to free it.
    case RTSTR: value.value.stringValue = wcsdup(text); break;
    case RTREAL: readNumbers(text, &value.value.realValue, 1); break;
    case RT3DPOINT: readNumbers(text, value.value.pointValue, 3); break;
    // Takes back the low 16 bits: -1 was stored as 0xFFFFFFFF and comes out as -1 again.
    case RTSHORT: value.value.shortValue = static_cast<short>(variables.getUInt32(name, 0)); break;
    case RTLONG: value.value.longValue = static_cast<std::int32_t>(variables.getUInt32(name, 0)); break;
    default: return false;
    }
    return true;
}

// Stores in the forms readVariable expects, so the two switches must change together. A type
// without a case stores nothing and isn't reported.
void writeVariable(const wchar_t* name, const resbuf& value)
{
    if (!hasProfile())
        return;
    Settings::Container variables = Settings::write().currentProfile(Section);
    const double* point = value.value.pointValue;
    switch (value.restype) {
    case RTSTR: variables.setString(name, value.value.stringValue); break;
    // Seventeen significant digits bring a finite double back exactly; 0.1 is stored as
    // 0.10000000000000001.
    case RTREAL: variables.setString(name, ZrString::format(L"%.17g", value.value.realValue)); break;
    case RT3DPOINT:
        variables.setString(name, ZrString::format(L"%.17g,%.17g,%.17g", point[0], point[1], point[2]));
        break;
    case RTSHORT: variables.setUInt32(name, static_cast<std::uint32_t>(value.value.shortValue)); break;
    case RTLONG: variables.setUInt32(name, static_cast<std::uint32_t>(value.value.longValue)); break;
    }
}

void removeVariable(const wchar_t* name)
{
    if (hasProfile())
        Settings::write().currentProfile(Section).removeValue(name);
}

// The initialiser is what matters here: it runs while static objects are set up and fills in the
// hooks through which the runtime gets to these functions.
[[maybe_unused]] const bool isInstalled = [] {
    ZrRtHooks& hooks = zrrxHooks();
    hooks.readProfileVariable = readVariable;
    hooks.writeProfileVariable = writeVariable;
    hooks.removeProfileVariable = removeVariable;
    hooks.productLanguage = zrudGetProductUILanguage;
    return true;
}();
} // namespace
