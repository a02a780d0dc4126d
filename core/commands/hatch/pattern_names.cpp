/*
 * Takes apart what is typed as a pattern name, says what kind of pattern it means, and keeps
 * HPNAME and HPISLANDDETECTION in step with it. Keywords are tried before files, whose answers are
 * cached for a while. When HPNAME is set, the check rewrites the value and puts the island style
 * into its number, which the handler then stores. A change of MEASUREMENT has the current name
 * checked again.
 */
#include "hatch/ZrHatchPatternAcquisition.h"

#include <map>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/hatch_patterns.h"
#include "hatch/hatch_settings.h"
#include "hatch/message_names.h"
#include "pal/clock.h"
#include "requests/keyword_text.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{

struct TypedPattern {
    ZrString name;  // in capitals, without marks
    bool isGlobal;  // "_" stood before it
    bool hasStyle;  // a comma, and perhaps nothing after it
    ZrString style; // its letters
};

// The marks are taken off in a fixed order, "_" before "*". So "_*ansi31, o" gives the name
// "ANSI31" with `isGlobal` set and the style "O".
TypedPattern partsOf(ZrString typed)
{
    TypedPattern parts;
    typed.trim().makeUpper();
    parts.isGlobal = typed.starts_with(L"_");
    if (parts.isGlobal)
        typed = typed.substr(1);
    if (typed.starts_with(L"*"))
        typed = typed.substr(1);
    const std::size_t comma = typed.find(L',');
    parts.hasStyle = comma != ZrString::npos;
    parts.name = typed.substr(0, comma).trim();
    // Two letters are kept at most, and what follows them is ignored.
    if (parts.hasStyle)
        parts.style = typed.substr(comma + 1).trim().substr(0, 2);
    return parts;
}

int keywordOf(const ZrString& text, unsigned list) // from 1; 0: none
{
    return keywordMeant(text, rcCoreMsg(list));
}

// Where names were found last, for as many seconds as HPMAXPATTERNCACHETIME says: panels ask again and again.
class FoundPatterns
{
public:
    std::optional<int> kindOf(const ZrString& name)
    {
        const auto seconds = ZrRxVariablesDictionary::getInt16(L"HPMAXPATTERNCACHETIME");
        // Zero or less switches the cache off. The empty map also ends the test below before a
        // negative number could be cast to a huge one.
        if (seconds <= 0)
            m_found.clear();
        const auto found = m_found.find(name);
        // The clock counts milliseconds: with 5 seconds, an entry answers until it is more than
        // 5000 old.
        if (found == m_found.end() ||
            zr::clockNow() - found->second.since > 1000ULL * static_cast<unsigned>(seconds))
            return {};
        return found->second.kind;
    }
    void add(const ZrString& name, int kind) { m_found[name] = {kind, zr::clockNow()}; }

private:
    struct Found {
        int kind;
        std::uint64_t since;
    };
    std::map<ZrString, Found> m_found;
};

// Names that were not found are remembered too, so a pattern file added meanwhile may go unnoticed
// until the entry has expired.
int kindByFiles(const ZrString& name)
{
    static FoundPatterns known;
    if (const std::optional<int> kind = known.kindOf(name))
        return *kind;
    bool isOfItsOwnFile = false;
    const zr::PatternFault fault = zr::findHatchPattern(name, curDwg, isOfItsOwnFile).fault;
    // A pattern with some other fault still counts as there, since its name was found.
    const bool isThere = fault != zr::PatternFault::NoFile && fault != zr::PatternFault::NotFound;
    const int kind = !isThere         ? PatternKind::Invalid
                     : isOfItsOwnFile ? PatternKind::Custom
                                      : PatternKind::Predefined;
    known.add(name, kind);
    return kind;
}

} // namespace

// Whatever is not listed here, PatternKind::Invalid included, comes out as user-defined.
ZrDbHatch::HatchPatternType PatternKind::typeOf(int kind)
{
    return kind == Predefined || kind == Solid ? ZrDbHatch::kPreDefined
           : kind == Custom                    ? ZrDbHatch::kCustomDefined
                                               : ZrDbHatch::kUserDefined;
}

// A style that is no keyword makes the whole name invalid, however good the pattern is. The files
// are asked last, as that costs most.
int ZrHatchPatternAcquisition::valid_hpname(const ZrString& name)
{
    enum { Solid = 1, User };
    const TypedPattern typed = partsOf(name);
    if (typed.hasStyle && !keywordOf(typed.style, Message::IslandStyleKeywords))
        return PatternKind::Invalid;
    // The "_" is put back, since the keyword lookup needs it to tell global keywords from local
    // ones.
    const int keyword = keywordOf((typed.isGlobal ? L"_" : L"") + typed.name, Message::PatternKindKeywords);
    if (keyword == Solid || typed.name == L"SOLID")
        return PatternKind::Solid;
    if (keyword == User)
        return PatternKind::UserDefined;
    return typed.name.empty() ? PatternKind::Invalid : kindByFiles(typed.name);
}

// Keywords count from 1 and styles from 0: the second keyword gives 1. An unknown style would give
// -1 and is raised to 0. Without a comma, the current setting applies.
int ZrHatchPatternAcquisition::parse_hstyle(const ZrString& name)
{
    const TypedPattern typed = partsOf(name);
    if (!typed.hasStyle)
        return getSysVarInt(L"HPISLANDDETECTION");
    return std::max(keywordOf(typed.style, Message::IslandStyleKeywords) - 1, 0);
}

void ZrHatchPatternAcquisition::VerifyAndUpdateHatchPatternName()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || valid_hpname(globals->GetHatchPatternName()) != PatternKind::Invalid)
        return;
    constexpr short silently = 0;
    zr::forEachHatchPattern(zr::hatchPatternFile(curDwg), [&](const zr::PatternHeader& pattern) {
        const bool isSolid = pattern.name == L"SOLID";
        if (!isSolid)
            globals->SetHatchPatternName(pattern.name, silently);
        // Going on only after SOLID makes the first other pattern of the file the current one.
        return isSolid;
    });
}

const wchar_t* usualPatternName(bool isMetric)
{
    return isMetric ? L"ANGLE" : L"ANSI31";
}

namespace
{
// The letter for islands sets HPISLANDDETECTION.
short isPatternName(SysvarValue& value)
{
    // A leading "." asks for the default, which depends on the drawing's units.
    if (value.text.starts_with(L"."))
        value.text = usualPatternName(getSysVarInt(L"MEASUREMENT") != 0);
    value.text.makeUpper();
    if (ZrHatchPatternAcquisition::valid_hpname(value.text) == PatternKind::Invalid) {
        whyRefused() = rcCoreMsg(Message::NoSuchPattern.message);
        return VariableError::OutOfRange;
    }
    value.number = ZrHatchPatternAcquisition::parse_hstyle(value.text);
    // For other styles the text is cut at the comma, as the number now carries the style. Text
    // without a comma stays whole.
    if (value.number != ZrDbHatch::kNormal)
        value.text = value.text.substr(0, value.text.find(L','));
    return 0;
}

void patternIsNamed(const SysvarValue& value)
{
    // An unchanged style is not set again, which spares those who follow that variable.
    if (getSysVarInt(L"HPISLANDDETECTION") != value.number)
        setSysVarInt(L"HPISLANDDETECTION", value.number);
    setHpLastPatternSysvar(value.text);
}

// Registered while the program's statics are initialized; the second handler is added only if the
// first one was.
[[maybe_unused]] const bool followsNames = whenVariableIsSet(L"HPNAME", patternIsNamed, isPatternName) &&
                                           whenVariableIsSet(L"MEASUREMENT", [](const SysvarValue&) {
                                               ZrHatchPatternAcquisition::VerifyAndUpdateHatchPatternName();
                                           });
} // namespace
