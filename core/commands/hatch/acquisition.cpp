// The questions about the pattern of a hatch.
#include <algorithm>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/document_variables.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/hatch_patterns.h"
#include "drawing/new_curves.h"
#include "hatch/gradient_names.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "throat/machine.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"

namespace
{

void tellOf(const zr::PatternHeader& pattern)
{
    aprintf(L"%-15s - %s\n", pattern.name, pattern.description);
}

// The filter defaults to "*", which lists all. Cancelling returns before more(true), so that the
// pair of calls to more stays complete.
void listPatterns()
{
    ZrString wanted;
    if (!askText(Message::AskListedPatterns, wanted, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        return;
    wanted.makeUpper();
    bool isAny = false;
    more(true);
    // False means that there was no file to read, which is told apart from a file in which no name
    // matched.
    const bool isThere =
        zr::forEachHatchPattern(zr::hatchPatternFile(curDwg), [&](const zr::PatternHeader& pattern) {
            if (wcmatch(pattern.name, wanted, true)) {
                tellOf(pattern);
                isAny = true;
            }
            return true;
        });
    if (!isThere)
        say(Message::NoPatternFile);
    else if (!isAny)
        say(Message::NoPatternsFound);
    more(false);
}

// Who types CROSS or CONCRETE finds CROSSED, and the one for gravel and concrete.
void listPatternsLike(const ZrString& wanted)
{
    constexpr std::size_t least = 3, enough = 5; // letters: one stands in many words, and endings differ
    if (wanted.size() < least)
        return;
    // Only the first five letters are looked for, in name and description together: "CONCRETE" is
    // cut to "CONCR". The words are made upper case here, so wanted has to be upper case already,
    // as hatch1 passes it.
    const ZrString begin = wanted.substr(0, enough);
    zr::forEachHatchPattern(zr::hatchPatternFile(curDwg), [&](const zr::PatternHeader& pattern) {
        ZrString words = ZrString(pattern.name) + L" " + pattern.description;
        if (words.makeUpper().find(begin) != ZrString::npos)
            tellOf(pattern);
        return true;
    });
}

void listIslandStyles()
{
    for (const unsigned line : {Message::IslandHelp, Message::IslandHelpNormal, Message::IslandHelpOuter,
                                Message::IslandHelpIgnore})
        say(line);
}

// What is wrong with a definition that is there.
bool isReadable(const ZrString& name)
{
    bool isOfItsOwnFile = false;
    const zr::PatternReading read = zr::findHatchPattern(name, curDwg, isOfItsOwnFile);
    const auto tell = [&](unsigned fault) {
        say(Message::PatternHasFault, rcCoreMsg(fault));
        say(Message::FaultyLine, read.lineNumber, read.line);
        return false;
    };
    switch (read.fault) {
    case zr::PatternFault::BadNumber: return tell(Message::FaultyNumber);
    case zr::PatternFault::TooManyDashes: return tell(Message::TooManyDashes);
    case zr::PatternFault::NoLines: return tell(Message::NoPatternLines);
    case zr::PatternFault::NoFile: say(Message::NoPatternFiles); return false;
    // A fault not listed above counts as readable and isn't reported here.
    default: return true;
    }
}

// Enter keeps the value. False: cancelled.
bool askAngle(unsigned question, double& angle)
{
    const auto answer = ::askAngle({question, angle}, angle, {.kind = AngleKind::Direction});
    if (answer.isGiven())
        angle = angleFromPlane(angle);
    return !answer.isCancelled();
}

enum class SizeKind { Length, Factor };

// "2xp" is as it shall be on the sheet.
bool askSize(unsigned question, double& length, SizeKind kind)
{
    // Stays Drawing unless the answer refers to the sheet. If modelUnitsOnPaper() is 50, "2xp"
    // becomes 100.
    LengthUnit unit = LengthUnit::Drawing;
    const auto answer = askDistance(
        {question, length}, length,
        {.notZero = true, .notNegative = true, .unit = &unit, .isFactor = kind == SizeKind::Factor});
    if (answer.isGiven() && unit == LengthUnit::TimesOnPaper)
        length *= modelUnitsOnPaper();
    return !answer.isCancelled();
}

bool askYesOrNo(unsigned question, bool& answer)
{
    const auto given = askYesNo(question, answer);
    // Written even when the question is cancelled, so callers work on a copy that they drop then.
    answer = given.is(L"Yes");
    return !given.isCancelled();
}

bool askColor(unsigned question, ZrCmColor& color)
{
    return askColour(question, color, {.takesLogical = false}).isGiven();
}

bool askLuminance(double& luminance)
{
    const bool isGiven = askNumber(Message::AskLuminance, luminance, {.byDefault = luminance}).isGiven();
    // What lies outside of 0 to 1 is moved to the nearer end and not asked again: 1.7 becomes 1.
    luminance = std::clamp(luminance, 0.0, 1.0);
    return isGiven;
}

void listGradients()
{
    more(true);
    ZrString text;
    // The list ends at the first index without a display text.
    for (int i = 0; zredGetGradientDisplayText(i, text); ++i)
        aprintf(L"\n%-26s %s", fullGradientName(i), text);
    aprintf(L"\n");
    more(false);
}

// With one colour or two the gradient stays which it was.
bool askGradient(fbgpdata& gradient, int& what)
{
    ZrString usual;
    zredGetGradientDisplayText(usual, gradient.name);
    for (;;) {
        ZrString answer;
        const auto given = askTextOrOption(Message::AskGradient, answer, {.byDefault = usual});
        if (given.isCancelled())
            return false;
        if (given.is(L"?")) {
            listGradients();
            continue;
        }
        if (given.isOption()) {
            // Set before the colours are asked, so the bit stays in what even if one of these
            // questions is cancelled.
            what |= ZrHatchPatternAcquisition::GradientColors;
            gradient.hasOneColor = given.is(L"One");
            return askColor(Message::AskFirstColor, gradient.color1) &&
                   (gradient.hasOneColor ? askLuminance(gradient.luminance)
                                         : askColor(Message::AskSecondColor, gradient.color2));
        }
        // Turns the typed text into the gradient's name. A failure leads to a new round of the
        // loop instead of ending the questions.
        if (zredGetGradientName(gradient.name, answer)) {
            what |= ZrHatchPatternAcquisition::GradientShape;
            return askAngle(Message::AskGradientAngle, gradient.angle) &&
                   askYesOrNo(Message::AskCentered, gradient.isCentered);
        }
        refuseAnswer(Message::NoSuchGradient);
    }
}

// hatch1 calls this only after the last question about the pattern is answered, so a cancel on the
// way changes none of these variables.
void keep(const fbhpdata& pattern)
{
    constexpr short flags = SetVariable::Undo | SetVariable::Notices;
    GetDocGlobals()->SetHatchPatternName(pattern.name, flags); // as it was typed, with its letter for islands
    setSysVarInt(L"HPISLANDDETECTION", pattern.islandStyle);
    setSysVarReal(L"HPANG", pattern.angle);
    setSysVarInt(L"HPDOUBLE", pattern.isDouble);
    setSysVarReal(L"HPSCALE", pattern.scale);
    setSysVarReal(L"HPSPACE", pattern.spacing);
}

void keep(const fbgpdata& gradient)
{
    setSysVarInt(L"GFNAME", BagVars::GetGradientNumber(gradient.name));
    setSysVarReal(L"GFANG", gradient.angle);
    setSysVarString(L"GFCLR1", BagVars::printColor(gradient.color1));
    setSysVarString(L"GFCLR2", BagVars::printColor(gradient.color2));
    // The variable holds the opposite of the member: a centred gradient stores 0.
    setSysVarInt(L"GFSHIFT", !gradient.isCentered);
    setSysVarInt(L"GFCLRSTATE", gradient.hasOneColor);
    setSysVarReal(L"GFCLRLUM", gradient.luminance);
}

} // namespace

// Works on copies of the pattern or gradient and writes them to settings and to the system
// variables only once all questions are answered, so None and Listed leave both as they were.
// Refused names lead to another round. The bits in m_given are not reset here: they add up over
// calls, and those noted before a cancel remain.
ZrHatchPatternAcquisition::Answer ZrHatchPatternAcquisition::hatch1(fb0data& settings)
{
    const ZrString usual = settings.isGradient ? ZrString(L"Gradient") : settings.pattern.name;
    for (;;) {
        fbhpdata pattern = settings.pattern; // what is refused is offered to nobody
        ZrString answer;
        const auto given =
            askTextOrOption(Message::AskPattern, answer, {.byDefault = usual, .kind = TextKind::Name});
        if (given.isCancelled() || answer.empty())
            return Answer::None;
        if (given.is(L"?")) {
            listPatterns();
            return Answer::Listed;
        }
        // Must come before the next question, as note asks nultrm about the last answer.
        note(Name);
        answer.makeUpper();
        if (given.is(L"Gradient")) {
            fbgpdata gradient = settings.gradient;
            if (!askGradient(gradient, m_given))
                return Answer::None;
            keep(gradient);
            settings.gradient = gradient;
            settings.isGradient = true;
            break;
        }
        pattern.name = answer;
        pattern.kind = pattern.kindOfName();
        // After Enter the lines that the pattern brings along stay, and askPattern then doesn't
        // look for its definition in a file.
        if (!nultrm() && valid_hpname(answer) != PatternKind::Invalid)
            pattern.own = {}; // who types a name wants it as it is defined
        if (pattern.kind != PatternKind::Invalid) {
            if (!askPattern(pattern))
                return Answer::None;
            // Done after askPattern, which reads the letter for islands from the name: of
            // "SOLID,O" the style is already in islandStyle when the letter is dropped here.
            if (pattern.kind == PatternKind::Solid)
                pattern.name = L"SOLID"; // however short it was typed
            // Keeps the star and the letter: "*_USER,O" has its comma at 6, so ",O" is put behind
            // "*_USER". Without a comma npos is cut to the size, and an empty rest is added.
            if (pattern.kind == PatternKind::UserDefined)
                pattern.name = (keepsHatch(answer) ? L"_USER" : L"*_USER") +
                               answer.substr(std::min(answer.find(L','), answer.size()));
            keep(pattern);
            settings.pattern = pattern;
            settings.isGradient = false;
            break;
        }
        // The name is good and only the letter behind it is not, as in "ANSI31,X": the styles are
        // listed before asking again.
        const std::size_t comma = answer.find(L',');
        if (comma != ZrString::npos && valid_hpname(answer.substr(0, comma)) != PatternKind::Invalid)
            listIslandStyles();
        else {
            refuseAnswer(Message::NoSuchPattern);
            listPatternsLike(answer);
        }
    }
    // Reached only by the two breaks, after a full set of answers: 1 for a gradient, 0 for a
    // pattern.
    setSysVarInt(L"HATCHTYPE", settings.isGradient);
    return Answer::Taken;
}

bool ZrHatchPatternAcquisition::keepsHatch(const ZrString& pattern)
{
    return !pattern.starts_with(L"*") && !pattern.starts_with(L"_*");
}

bool ZrHatchPatternAcquisition::note(int given)
{
    m_given |= nultrm() ? 0 : given;
    return true;
}

// Islands are left out as before, unless a letter behind the name says how.
bool ZrHatchPatternAcquisition::askPattern(fbhpdata& pattern)
{
    const std::size_t comma = pattern.name.find(L',');
    if (comma != ZrString::npos)
        pattern.islandStyle = parse_hstyle(pattern.name);
    switch (pattern.kind) {
    case PatternKind::Solid: return true;
    case PatternKind::UserDefined:
        // Each note stands right behind its question, since it looks at the last answer. A cancel
        // ends the chain, and the later questions aren't asked.
        return askAngle(Message::AskAngleOfLines, pattern.angle) && note(Angle) &&
               askSize(Message::AskSpacing, pattern.spacing, SizeKind::Length) && note(Scale) &&
               askYesOrNo(Message::AskCrossedLines, pattern.isDouble) && note(Double);
    default:
        // Own lines need no definition in a file. Otherwise the bare name is looked up:
        // "_*ANSI31,O" gives "ANSI31"; without a comma, substr takes all of it.
        return (pattern.hasOwnLines() ||
                isReadable(ZrString(pattern.name.substr(0, comma)).trimLeft(L"_*"))) &&
               askSize(Message::AskPatternScale, pattern.scale, SizeKind::Factor) && note(Scale) &&
               askAngle(Message::AskPatternAngle, pattern.angle) && note(Angle);
    }
}
