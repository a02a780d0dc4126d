/*
 * Splits a typed command name into prefix, group and name. The results are written only when the
 * whole text is good, so a caller's values survive an error.
 */
#include "registry/command_names.h"

#include "base/command_prefix.h"
#include "registry/command_registry.h"

Zorv::ErrorStatus parseCommandName(const wchar_t* text, ZrEdCommandPrefixFlags& prefix, ZrString& group,
                                   ZrString& name)
{
    if (!text || !*text || *text == L'!' || *text == L'(')
        return Zorv::eBadArgument;
    bool global, transparent, builtIn;
    ZrString rest(eat_prefix(global, transparent, builtIn, text));
    if (rest.empty())
        return Zorv::eBadArgument;

    rest.makeUpper();
    // The search starts at 1, so a split never gives an empty group. "zorv_main.line" becomes
    // ZORV_MAIN and LINE.
    const auto point = rest.find(L'.', 1);
    const ZrString groupPart(point == ZrString::npos ? ZrString() : ZrString(rest.substr(0, point)));
    const ZrString namePart(point == ZrString::npos ? rest : ZrString(rest.substr(point + 1)));
    if (namePart.empty() || namePart.size() > MaxCommandName)
        return Zorv::eBadArgument;

    group = groupPart;
    name = namePart;
    prefix = (global ? CommandPrefix::Global : 0) | (transparent ? CommandPrefix::Transparent : 0) |
             (builtIn ? CommandPrefix::BuiltIn : 0);
    return Zorv::eOk;
}
