#include "variables/private/value_rules.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <numbers>
#include <string_view>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/annotative_objects.h"
#include "database/classic_numbers.h"
#include "database/classic_print.h"
#include "database/classic_text.h"
#include "database/font_info.h"
#include "database/open_objects.h"
#include "database/usual_sizes.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMLeaderStyle.h"
#include "database/ZrFontDescription.h"
#include "geometry/classic_vectors.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/units.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/folder_list.h"
#include "settings/projects.h"
#include "settings/search_path.h"
#include "variables/colour_text.h"
#include "variables/message_names.h"
#include "variables/system_variables.h"
#include "variables/value_rows.h"

namespace
{
using Value = SysvarValue;
constexpr short fine = 0;
constexpr short outOfRange = VariableError::OutOfRange;

short unless(bool isFine)
{
    return isFine ? fine : outOfRange;
}

// Numbers

template <int... allowed> short isOneOf(Value& v)
{
    return unless(((v.number == allowed) || ...));
}

template <int least, int greatest> short isFromTo(Value& v)
{
    return unless(v.number >= least && v.number <= greatest);
}

short isPointStyle(Value& v) // a shape, and bits for a circle and a square around it
{
    constexpr int shapes = 7, greatestShape = 4, frames = 0x60;
    return unless((v.number & ~(shapes | frames)) == 0 && (v.number & shapes) <= greatestShape);
}

short isDirection(Value& v) // -30 degrees are 330
{
    v.real = fixangle(v.real);
    return fine;
}

short isLengthFactor(Value& v) // AUDIT takes smaller ones for nothing
{
    constexpr double least = 1e-6;
    return unless(std::fabs(v.real) > least);
}

short isPublishedPrecision(Value& v)
{
    constexpr int fine = 5;
    if (v.number >= fine)
        say(Message::FinePrecision);
    return 0;
}

short isLineWeight(Value& v)
{
    constexpr short weights[] = {-3, -2, -1, 0,  5,  9,  13,  15,  18,  20,  25,  30,  35, 40,
                                 50, 53, 60, 70, 80, 90, 100, 106, 120, 140, 158, 200, 211};
    return unless(std::ranges::find(weights, v.number) != std::end(weights));
}
short isOwnLineWeight(Value& v)
{
    return v.number < 0 ? outOfRange : isLineWeight(v);
}

// -1 takes the places of lengths.
short isAnglePrecision(Value& v)
{
    if (v.number == -1)
        v.number = getSysVarInt(L"DIMDEC");
    return unless(v.number >= 0 && v.number <= 8);
}

// Other variables set the limit, so the user is told it.
short unlessBeyond(bool isFine, unsigned message, int limit)
{
    if (!isFine)
        say(message, limit);
    return unless(isFine);
}

// The grid of a surface has at least as many cells as both its sides ask for.
short isLargestGrid(Value& v)
{
    const int cells = getSysVarInt(L"FACETERMINUGRID") * getSysVarInt(L"FACETERMINVGRID");
    return unlessBeyond(cells <= v.number, Message::GridNeedsMore, cells);
}
template <bool isU> short isLeastGrid(Value& v)
{
    const int other = getSysVarInt(isU ? L"FACETERMINVGRID" : L"FACETERMINUGRID", 0);
    const int most = other > 0 ? getSysVarInt(L"FACETERMAXGRID") / other : v.number;
    return unlessBeyond(v.number <= most, Message::GridHasNoMore, most);
}
short isSmoothness(Value& v)
{
    const int most = getSysVarInt(L"SMOOTHMESHMAXLEV");
    return unlessBeyond(std::abs(v.number) <= most, Message::SmoothnessIsLimited, most);
}

// Larger than a signed number can tell, so it travels as its bits.
short isImportLimit(Value& v)
{
    constexpr unsigned most = 4200000000;
    return unlessBeyond(static_cast<unsigned>(v.number) <= most, Message::ImportIsLimited,
                        static_cast<int>(most));
}

// Reals

template <int least, int greatest, int parts> short isWithin(Value& v) // in parts, to name fractions exactly
{
    return unless(v.real >= static_cast<double>(least) / parts &&
                  v.real <= static_cast<double>(greatest) / parts);
}

short isTextSize(Value& v)
{
    v.real = std::abs(v.real);
    return v.real == 0 ? VariableError::Zero : fine;
}

// Annotations are as large as their scale says: only 0 is true of them, and changes nothing.
short unlessOnSheet(Value& v, ZrDbObjectId style, double now)
{
    if (!zrdbIsAnnotative(style))
        return fine;
    const bool isTrue = v.real == 0;
    v.real = now;
    return unless(isTrue);
}
short isDimensionScale(Value& v)
{
    if (!curDwg)
        return fine;
    const short refusal = unlessOnSheet(v, curDwg->dimstyle(), curDwg->dimscale());
    if (refusal != fine)
        say(Message::StyleIsAnnotative);
    return refusal;
}
short isLeaderScale(Value& v)
{
    return curDwg ? unlessOnSheet(v, curDwg->cmleaderstyle(), curDwg->mLeaderscale()) : fine;
}

short isJogAngle(Value& v) // 5 to 90 degrees
{
    return unless(v.real >= 0.08726646259971647 && v.real <= 1.5707963267948966);
}

template <int least, int greatest> short isRealFromTo(Value& v)
{
    return unless(v.real >= least && v.real <= greatest);
}
short isStep(Value& v)
{
    constexpr double least = 0.000001, greatest = 1000000;
    return unless(v.real >= least && v.real <= greatest);
}

// Texts

short isFolder(Value& v)
{
    std::error_code none;
    return unless(v.text.empty() || std::filesystem::is_directory(zr::toUtf8(v.text), none));
}

short asSample(Value& v) // of a text's size, beside the pointer
{
    constexpr std::size_t longest = 10;
    v.text = v.text.substr(0, longest);
    return fine;
}

short isOnSearchPath(Value& v)
{
    ZrString found;
    return unless(v.text.empty() || MainSearchPath::FindExactName(v.text, found, 0));
}

// A file of strokes, or an outline font by any of its names.
short isFont(Value& v)
{
    constexpr int textFont = 1;
    const CFontInfo& outlines = zrFontInfo();
    ZrFontDescription strokes;
    ZrString found;
    bool bold = false, italic = false;
    return unless(v.text.empty() || (ldfile(v.text, textFont, curDwg, &strokes) && strokes.strokes) ||
                  outlines.IsInstalledByFullName(v.text) ||
                  outlines.FontNameToFile(v.text, false, false, found) ||
                  outlines.FileToFontName(v.text, found, bold, italic));
}

short isListOfFonts(Value& v)
{
    for (std::size_t start = 0; start < v.text.size();) {
        const std::size_t end = std::min(v.text.find(L',', start), v.text.size());
        Value font;
        font.text = v.text.substr(start, end - start).trim();
        if (isFont(font) != fine)
            return outOfRange;
        start = end + 1;
    }
    return fine;
}

short withoutQuotes(Value& v)
{
    for (std::size_t at; (at = v.text.find(L'"')) != ZrString::npos;)
        v.text.erase(at, 1);
    return fine;
}

short isDecimalSeparator(Value& v)
{
    if (v.text.size() > 1)
        v.text.trim(L"\"");
    return unless(v.text.size() == 1);
}

short isProjectName(Value& v)
{
    constexpr std::size_t longest = 31;
    return unless(v.text.size() <= longest && v.text.find(L'\\') == ZrString::npos &&
                  v.text == ZrString(v.text).trim());
}

template <int usual> short isPlainColour(Value& v)
{
    ZrCmColor colour = ZrCmColor::fromIndex(usual);
    if (v.text != L"." && !BagVars::scanColor(v.text, colour))
        return outOfRange;
    v.text = BagVars::printColor(colour);
    return unless(colour.isByRGB() || colour.isByIndex());
}

// Up to ten angles, as the user writes angles.
short isListOfAngles(Value& v)
{
    constexpr int most = 10;
    int count = 0;
    const ZrString list = v.text == L"." ? L"" : v.text;
    v.text.clear();
    for (std::size_t start = 0; start < list.size();) {
        const std::size_t end = std::min(list.find(L';', start), list.size());
        double angle = 0;
        if (++count > most || !getang(list.substr(start, end - start), AngleMode::Drawing, &angle))
            return outOfRange;
        v.text += (v.text.empty() ? L"" : L";") + ZrString::format(L"%.18g", angle);
        start = end + 1;
    }
    return fine;
}

// Thousandths stand for minutes, as people read them: 5300 is half past five.
short isTimeZone(Value& v)
{
    const int minutes = std::abs(v.number) % 1000;
    return unless(minutes == 0 || minutes == 300 || minutes == 450);
}

// Full paths of those folders that are there. Quotes come along when a path was dragged here.
short isListOfFolders(Value& v)
{
    constexpr std::size_t longest = 10239;
    if (v.text.size() > longest)
        return outOfRange;
    v.text.trim(L"\"");
    if (v.text.empty())
        return fine;
    ZrString usable;
    for (const ZrString& folder : splitFolders(v.text)) {
        std::error_code none;
        const auto path = std::filesystem::canonical(zr::toUtf8(folder), none);
        if (!none && std::filesystem::is_directory(path, none))
            usable += zr::fromUtf8(path.string()) + L";";
    }
    v.text = usable.empty() ? usable : withoutDoubles(usable) + L";";
    return unless(!usable.empty());
}

struct Rule {
    const wchar_t* name;
    short (*check)(Value& value);
};

const Rule rules[] = {
    {L"3DDWFPREC", isPublishedPrecision},
    {L"ACTPATH", isListOfFolders},
    {L"ANGBASE", isDirection},
    {L"BACTIONCOLOR", isPlainColour<7>},
    {L"BGRIPOBJCOLOR", isPlainColour<141>},
    {L"BPARAMETERCOLOR", isPlainColour<170>},
    {L"BPARAMETERFONT", isListOfFonts},
    {L"CELWEIGHT", isLineWeight},
    {L"CONSTRAINTBARMODE", isFromTo<1, 4095>},
    {L"DGNIMPORTMAX", isImportLimit},
    {L"DIMADEC", isAnglePrecision},
    {L"DIMDSEP", isDecimalSeparator},
    {L"DIMJOGANG", isJogAngle},
    {L"DIMLFAC", isLengthFactor},
    {L"DIMLWD", isLineWeight},
    {L"DIMLWE", isLineWeight},
    {L"DIMSCALE", isDimensionScale},
    {L"FACETERMAXGRID", isLargestGrid},
    {L"FACETERMINUGRID", isLeastGrid<true>},
    {L"FACETERMINVGRID", isLeastGrid<false>},
    {L"FACETERSMOOTHLEV", isSmoothness},
    {L"FACETRES", isWithin<1, 1000, 100>},
    {L"FONTALT", isFont},
    {L"FONTMAP", isOnSearchPath},
    {L"GFCLR1", isPlainColour<5>},
    {L"GFCLR2", isPlainColour<2>},
    {L"GFCLRLUM", isWithin<0, 1, 1>},
    {L"HPGAPTOL", isWithin<0, 5000, 1>},
    {L"HPMAXLINES", isFromTo<100, 10000000>},
    {L"HPNAME", withoutQuotes},
    {L"LATITUDE", isWithin<-90, 90, 1>},
    {L"LOGFILEPATH", isFolder},
    {L"LONGITUDE", isWithin<-180, 180, 1>},
    {L"LWDEFAULT", isOwnLineWeight},
    {L"MLEADERSCALE", isLeaderScale},
    {L"MTEXTED", withoutQuotes},
    {L"MTJIGSTRING", asSample},
    {L"PDMODE", isPointStyle},
    {L"POLARADDANG", isListOfAngles},
    {L"PROJECTNAME", isProjectName},
    {L"SAVEFILEPATH", isFolder},
    {L"SMOOTHMESHGRID", isSmoothness},
    {L"SPLINETYPE", isOneOf<5, 6>},
    {L"STEPSIZE", isStep},
    {L"STEPSPERSEC", isRealFromTo<1, 30>},
    {L"SURFTYPE", isOneOf<5, 6, 8>},
    {L"TEXTSIZE", isTextSize},
    {L"TIMEZONE", isTimeZone},
    {L"TSPACEFAC", isWithin<1, 16, 4>},
};

// What follows

void setOther(const wchar_t* variable, int value)
{
    if (getSysVarInt(variable, 0) != value)
        setSysVarInt(variable, value);
}

void setOtherWhen(bool applies, const wchar_t* variable, int value)
{
    if (applies)
        setOther(variable, value);
}

void tellUnknownProject(const ZrString& name)
{
    if (!name.empty() && !ProjectDefined(name))
        say(Message::UnknownProject, name);
}

// 0 while annotations have their size from their scale.
void takeLeaderScale()
{
    const ZrDbObjectPointer<ZrDbMLeaderStyle> style(curDwg->cmleaderstyle());
    if (style)
        curDwg->setMLeaderscale(zrdbIsAnnotative(style.object()) ? 0 : style->look().scale);
}

// Patterns, linetypes and sheets have a measure of their own.
void tellOtherMeasurement(int units)
{
    const bool isMetric = zr::isMetricUnit(units),
               isImperial = (units >= 1 && units <= 3) || (units >= 8 && units <= 10);
    const bool countsInInches = getSysVarInt(L"MEASUREMENT") == 0;
    if (muttering() && (countsInInches ? isMetric : isImperial))
        say(countsInInches ? Message::PatternsCountInInches : Message::PatternsAreMetric);
}

// What suits a model in meters, or one that is shown at 1:100, makes lines on paper look solid.
void tellDashesOnSheets(double scale)
{
    constexpr double least = 0.1, most = 10;
    if (muttering() && getSysVarInt(L"PSLTSCALE") && (scale < least || scale > most))
        say(Message::SheetsHaveOwnDashes);
}

// A bolt of 12 millimeters isn't a foot long.
void tellUnitOfInches()
{
    constexpr int inches = 1, engineering = 3; // architectural and fractional lengths take 1/8" as well
    const int unit = getSysVarInt(L"INSUNITS"), form = getSysVarInt(L"LUNITS");
    if (muttering() && unit && unit != inches && form >= engineering)
        say(Message::UnitCountsAsInch);
}

// Two decimals are usual, and two halvings make quarters of 17.9 mm in inches.
void tellCoarseFractions(int form)
{
    constexpr int architectural = 4, fractional = 5, eighths = 3;
    const int halvings = getSysVarInt(L"DIMDEC");
    if (muttering() && (form == architectural || form == fractional) && halvings < eighths)
        say(Message::FractionsAreCoarse, 1 << halvings);
}

// Where angles go clockwise, 90 is typed for the south.
void tellDirectionOfZero()
{
    constexpr unsigned ways[] = {Message::ZeroPointsRight, Message::ZeroPointsUp, Message::ZeroPointsLeft,
                                 Message::ZeroPointsDown};
    constexpr double rightAngle = std::numbers::pi / 2, blur = 1e-9;
    const double quarters = fixangle(curDwg->angbase()) / rightAngle;
    if (muttering() && curDwg->angdir() && std::abs(quarters - std::round(quarters)) < blur)
        say(ways[std::lround(quarters) % std::ssize(ways)]);
}

constexpr int polarTracking = 0x8; // of DIZUDIVE

struct Consequence {
    const wchar_t* name;
    void (*follow)(const Value& value);
};

const Consequence consequences[] = {
    {L"ANGBASE", [](const Value&) { tellDirectionOfZero(); }},
    {L"CMLEADERSTYLE", [](const Value&) { takeLeaderScale(); }},
    {L"DIMASO",
     [](const Value& v) {
         setOther(L"DIMASSOC", v.number ? 1 : 0);
         say(v.number ? Message::DimensionsFollow : Message::DimensionsStand);
     }},
    {L"DIMLUNIT", [](const Value& v) { tellCoarseFractions(v.number); }},
    {L"DIMLIM", [](const Value& v) { setOtherWhen(v.number, L"DIMTOL", 0); }},
    {L"DIMTOL", [](const Value& v) { setOtherWhen(v.number, L"DIMLIM", 0); }},
    // Lines run at right angles or along the polar ones, never both.
    {L"DIZUDIVE", [](const Value& v) { setOtherWhen(v.number & polarTracking, L"ORTHOMODE", 0); }},
    {L"HPANNOTATIVE", [](const Value& v) { setOtherWhen(v.number, L"HPASSOC", 1); }},
    {L"HPASSOC", [](const Value& v) { setOtherWhen(!v.number, L"HPANNOTATIVE", 0); }},
    {L"INSUNITS",
     [](const Value& v) {
         tellOtherMeasurement(v.number);
         tellUnitOfInches();
     }},
    {L"LTSCALE", [](const Value& v) { tellDashesOnSheets(v.real); }},
    {L"LUNITS", [](const Value&) { tellUnitOfInches(); }},
    // What has no units is taken for millimetres or for inches.
    {L"MEASUREINIT",
     [](const Value& v) {
         const int units = v.number ? 4 : 1;
         setOther(L"INSUNITSDEFSOURCE", units);
         setOther(L"INSUNITSDEFTARGET", units);
     }},
    {L"MEASUREMENT", [](const Value& v) { zr::useSizes(*curDwg, v.number == 1); }},
    {L"ORTHOMODE",
     [](const Value& v) {
         if (v.number)
             setOther(L"DIZUDIVE", getSysVarInt(L"DIZUDIVE") & ~polarTracking);
     }},
    // Hatches are snapped to, or ignored: the first bit of OSOPTIONS says the same.
    {L"OSNAPHATCH",
     [](const Value& v) {
         const int options = getSysVarInt(L"OSOPTIONS");
         setOther(L"OSOPTIONS", v.number ? options & 2 : options | 1);
     }},
    {L"OSOPTIONS", [](const Value& v) { setOther(L"OSNAPHATCH", v.number & 1 ? 0 : 1); }},
    {L"PROJECTNAME", [](const Value& v) { tellUnknownProject(v.text); }},
    // Regenerating less goes with selecting what was drawn last.
    {L"SELECTLASTMODE", [](const Value& v) { setOtherWhen(!v.number, L"SKIP2DREGENS", 0); }},
    {L"SKIP2DREGENS", [](const Value& v) { setOtherWhen(v.number, L"SELECTLASTMODE", 1); }},
};

// What other subjects do about a variable. Functions, so that they are there before their constants.
struct Condition {
    VariableConsequence also;
    VariableCheck check;
};
std::multimap<std::wstring_view, Condition>& conditions()
{
    static std::multimap<std::wstring_view, Condition> all;
    return all;
}
std::multimap<std::wstring_view, VariableFollower>& followers()
{
    static std::multimap<std::wstring_view, VariableFollower> all;
    return all;
}

void tellFollowers(std::wstring_view variable)
{
    for (auto [row, end] = followers().equal_range(variable); row != end; ++row)
        row->second();
}

// Variables of the dictionary tell their own listeners; the drawing's tell everybody, as all do that it
// holds.
class DictionaryListener final : public ZrRxVariableReactor
{
    void changed(const ZrRxVariable* variable, const ZrRxVariableChangedEventArgs&) override
    {
        tellFollowers(variable->name());
    }
};
void listenInDictionary(const VariableRow& variable)
{
    static DictionaryListener* const listener = new DictionaryListener; // variables end last
    if (ZrRxVariable* const inDictionary = ZrRxVariablesDictionary::get()->getVariable(variable.name))
        inDictionary->addReactor(listener);
}
} // namespace

bool whenVariableChanges(const wchar_t* name, VariableFollower follow)
{
    const VariableRow& variable = variableRow(name);
    followers().insert({variable.name, follow});
    if (variable.has(VariableFlag::Dictionary) && variable.home != VariableHome::Drawing)
        listenInDictionary(variable);
    return true;
}

bool whenVariableIsSet(const wchar_t* name, VariableConsequence also, VariableCheck check)
{
    conditions().insert({sysvar(name).name, {also, check}});
    return true;
}

void variableHasChanged(const wchar_t* name)
{
    tellFollowers(name);
}

void drawingHasOtherVariables()
{
    for (const VariableRow& each : variableRows())
        if (each.home == VariableHome::Drawing)
            tellFollowers(each.name);
}

short checkValue(const asymb& variable, SysvarValue& value)
{
    if (variable.has(VariableFlag::DotIsEmpty) && value.text == L".")
        value.text.clear();
    const Rule* const rule = rowOf(rules, variable);
    short refusal = rule ? rule->check(value) : fine;
    for (auto [row, end] = conditions().equal_range(variable.name); row != end && refusal == fine; ++row)
        refusal = row->second.check ? row->second.check(value) : fine;
    return refusal;
}

void applyConsequences(const asymb& variable, const SysvarValue& value)
{
    if (const Consequence* consequence = rowOf(consequences, variable))
        consequence->follow(value);
    for (auto [row, end] = conditions().equal_range(variable.name); row != end; ++row)
        if (row->second.also)
            row->second.also(value);
}
