// Variables that the user's profile keeps.
#include <cmath>
#include <cwchar>
#include <numbers>

#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "database/classic_print.h"
#include "runtime/fold.h"
#include "settings/application_defaults.h"
#include "settings/log_files.h"
#include "settings/preference_block.h"
#include "settings/preference_table.h"
#include "undo/ZrDocUndoController.h"
#include "variables/message_names.h"
#include "variables/value_places.h"

namespace
{
// Both tables stay as they are while the program runs, and variables are read often.
RegTblStruct* rowOf(const asymb& variable)
{
    // One entry for each variable, null where no preference belongs to it, so that both tables
    // have the same order.
    static const std::vector<RegTblStruct*> rows = [] {
        std::vector<RegTblStruct*> found;
        for (const asymb* each = bagvar(); each < bagvar() + bagvarn; ++each)
            found.push_back(preferenceOfVariable(each->name));
        return found;
    }();
    // The index comes from the address: the third variable of the table finds rows[2]. So the
    // variable must be the table's own row; a copy of it would lead anywhere.
    return rows[static_cast<std::size_t>(&variable - bagvar())];
}

// Bytes that undo has to keep for a number. Texts, and types not named here, give 0.
int widthOf(RegValType type)
{
    switch (type) {
    case kRegInt8:
    case kRegBool: return 1;
    case kRegInt16: return 2;
    case kRegInt32:
    case kRegLong: return 4;
    default: return 0;
    }
}
} // namespace

void keepThoughUsual(const asymb& variable)
{
    // Passes over variables without a preference, and preferences that are texts or have no
    // default to set.
    RegTblStruct* const row = rowOf(variable);
    if (!row || !row->setDefault || row->isText())
        return;
    row->flags |= PreferenceFlag::Always;
    row->isKnown = false;
}

// The other functions use rowOf() without a test, so they may be called only for variables that
// this first one accepts.
const ValuePlace preferencePlace{[](const asymb& variable) { return rowOf(variable) != nullptr; },
                                 [](const asymb& variable, SysvarValue& value) {
                                     const RegTblStruct& row = *rowOf(variable);
                                     if (row.isText())
                                         value.text = row.value<ZrString>();
                                     // Some reals are kept as texts. One that doesn't begin with a
                                     // number reads as 0.
                                     if (row.isText() && variable.type == VariableType::Real)
                                         value.real = std::wcstod(value.text, nullptr);
                                     if (!row.isText())
                                         value.number = static_cast<int>(numberOf(row));
                                     return true;
                                 },
                                 [](const asymb& variable, const SysvarValue& value) {
                                     RegTblStruct& row = *rowOf(variable);
                                     // 17 significant digits are enough to bring any double back
                                     // unchanged, so the 18 here lose nothing between writing and
                                     // reading.
                                     if (row.isText())
                                         row.value<ZrString>() = variable.type == VariableType::Real
                                                                     ? ZrString::format(L"%.18g", value.real)
                                                                     : value.text;
                                     else
                                         setNumber(row, value.number);
                                     // Preferences are known by the address of their storage, here
                                     // and in the functions below.
                                     UpdatePreferences(row.storage);
                                     return true;
                                 },
                                 [](const asymb& variable) {
                                     const RegTblStruct& row = *rowOf(variable);
                                     return UndoPlace{row.storage, widthOf(row.type)};
                                 },
                                 false};

// Reals that are kept as whole numbers

namespace
{
// As a divisor of 180 degrees.
bool b_ucsaxisang(bool set, const asymb&, SysvarValue& value)
{
    // As angles these are 180, 90, 45, 30, 22.5, 18, 15, 10 and 5 degrees. Others are refused.
    constexpr short divisors[] = {1, 2, 4, 6, 8, 10, 12, 18, 36};
    constexpr double pi = std::numbers::pi, tolerance = 1e-6;
    short& kept = prefs().UCSAXISANG;
    if (!set) {
        value.real = pi / kept;
        return true;
    }
    for (const short divisor : divisors) {
        // The remainder takes off whole turns, so 450 degrees count as 90 and are kept as 2. The
        // tolerance is needed because angles in radians are seldom exact.
        if (std::abs(std::remainder(value.real - pi / divisor, 2 * pi)) >= tolerance)
            continue;
        kept = divisor;
        UpdatePreferences(&kept);
        return true;
    }
    return false;
}

// Kept in radians, so that other units of angles don't change them.
bool b_polaraddang(bool set, const asymb&, SysvarValue& value)
{
    ZrString& kept = prefs().POLARADDANG;
    if (set) {
        // The old text goes to undo before it is overwritten.
        if (ZrDocUndoController* const history = curDocUndoController())
            history->writeString(kept);
        kept = value.text;
        UpdatePreferences(&kept);
        return true;
    }
    value.text.clear();
    // Goes from one semicolon to the next. After the last piece, end is the size of the text and
    // start goes one beyond it, which ends the loop. An empty piece between two semicolons counts
    // as angle 0.
    for (std::size_t start = 0; start < kept.size();) {
        const std::size_t end = std::min(kept.find(L';', start), kept.size());
        const double angle = std::wcstod(kept.substr(start, end - start), nullptr);
        value.text += (start ? L";" : L"") + ZrString::format(L"%.12q4", angle);
        start = end + 1;
    }
    return true;
}

// In hundredths of pictures a second.
bool b_vtfps(bool set, const asymb& variable, SysvarValue& value)
{
    short& kept = prefs().VtFps;
    if (!set) {
        // Rounds to the nearest whole number: 1549 gives 15, and 1550 gives 16.
        value.number = (kept + 50) / 100;
        return true;
    }
    // The range is checked here, before the multiplication. A short holds at most 32767, so 327 is
    // the highest rate that fits, and the table's greatest value must not go beyond it.
    if (value.number < variable.least || value.number > variable.greatest)
        return false;
    kept = static_cast<short>(value.number * 100);
    UpdatePreferences(&kept);
    return true;
}

bool b_logfilemode(bool set, const asymb&, SysvarValue& value)
{
    CZrAppDefaults* const settings = ZrApAppImp::theApp()->getDefaults();
    if (!set) {
        value.number = settings->GetLogFileMode();
        return true;
    }
    // Other numbers are refused before the settings are touched; 0 and 1 still depend on what
    // SetLogFileMode() answers.
    return (value.number == 0 || value.number == 1) && settings->SetLogFileMode(value.number != 0);
}

// Open logs go on in the new folder.
bool b_logfilepath(bool set, const asymb&, SysvarValue& value)
{
    ZrString& kept = prefs().LogFilePath;
    if (!set) {
        value.text = kept;
        return true;
    }
    // Undo must get the old path before SetLogFilePath() is called.
    if (ZrDocUndoController* const history = curDocUndoController())
        history->writeString(kept);
    bool isAnother = false;
    const bool isUsable = LogFile::SetLogFilePath(value.text, isAnother);
    UpdatePreferences(&kept);
    // What SetLogFilePath() answered decides whether the variable counts as set; the preferences
    // are updated in both cases.
    return isUsable;
}

bool b_perspectiveclip(bool set, const asymb&, SysvarValue& value)
{
    constexpr double partsInOne = 10000;
    // From 0.01, kept as 100, to 10, kept as 100000, which is too much for a short.
    int& kept = prefs().PERSPECTIVECLIP;
    if (!set) {
        value.real = kept / partsInOne;
        return true;
    }
    // Written as a negation so that a value that is no number is refused too: all comparisons with
    // it are false.
    if (!(value.real >= 0.01 && value.real <= 10)) {
        say(Message::ClipIsLimited);
        return false;
    }
    kept = static_cast<int>(value.real * partsInOne);
    UpdatePreferences(&kept);
    return true;
}
} // namespace

// Ties the functions to their names while the program starts; the constant is there only to have
// the call made. Each function reads with set false and writes with set true, and returns false
// when it refuses a value.
[[maybe_unused]] static const bool areHandled = handleVariables({{L"UCSAXISANG", b_ucsaxisang},
                                                                 {L"POLARADDANG", b_polaraddang},
                                                                 {L"VTFPS", b_vtfps},
                                                                 {L"LOGFILEMODE", b_logfilemode},
                                                                 {L"LOGFILEPATH", b_logfilepath},
                                                                 {L"PERSPECTIVECLIP", b_perspectiveclip}});
