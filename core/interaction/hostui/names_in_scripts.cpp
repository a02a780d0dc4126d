/*
 * Finds out where a name ends that a script or a program supplies, since a blank may belong to the
 * name or separate it from the next answer. completeFileName lengthens the name as far as it can;
 * then it and the isWhole functions weigh what stands behind, and refuse a doubtful name with a
 * message instead of guessing. refusesNextCommand and leavesToExpression watch over the first
 * question of a repeated command, and the missFiles functions note files that coming answers may
 * name. No state is kept here: all goes by what the script's functions report at the moment of the
 * call.
 */
#include "hostui/names_in_scripts.h"

#include <algorithm>
#include <cwctype>
#include <iomanip>
#include <sstream>

#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/missed_names.h"
#include "hostui/file_types.h"
#include "hostui/message_names.h"
#include "input/rest_of_name.h"
#include "registry/ZrPgpManager.h"
#include "requests/keyword_text.h"
#include "runtime/file_names.h"
#include "runtime/named_files.h"
#include "throat/exported_lookup.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "variables/asymb.h"

namespace
{
bool endsAs(const ZrString& name, const ZrString& extensions)
{
    const CZrUiPathname path(name);
    return std::ranges::any_of(splitTypes(extensions, L';'),
                               [&](const ZrString& each) { return path.VerifyExtension(each); });
}

bool isThere(const ZrString& name, const ZrString& extensions)
{
    // The name as it stands comes first, then with each of the extensions: "plan" is there if
    // plan.dxf is found.
    const auto exists = [](const ZrString& file) { return CZrUiPathname(file).Find().Exists(); };
    return exists(name) || std::ranges::any_of(splitTypes(extensions, L';'), [&](const ZrString& each) {
               return exists(name + L"." + each);
           });
}

bool isOffered(const ZrString& name, const AskedFile& file)
{
    // Folders, case and the offered ending don't count: "out/plan 1" matches the offer "Plan
    // 1.dxf".
    const ZrString offered = zr::withoutFolder(file.offered);
    return zr::withoutFolder(name).equalsNoCase(offered.substr(0, offered.rfind(L'.')));
}

// Always false, so that a check can end in "|| refuse(…)" and speak only when it fails.
bool refuse(const ZrString& name, const ZrString& rest)
{
    sayLine(Message::NameMayGoOn, name + L" " + rest);
    return false;
}

ZrString firstWord(const ZrString& text)
{
    return text.substr(0, text.find(L' '));
}

// "(2)" or "(old)", as names of copies end; hardly ever a program's call.
bool isInParentheses(const ZrString& word)
{
    return word.starts_with(L"(") && word.ends_with(L")");
}

bool beginsNextCommand(const ZrString& word)
{
    // Words are cut at blanks, so "(old copy)" arrives as "(old" and counts as an expression,
    // unlike "(old)".
    return (word.starts_with(L"(") && !isInParentheses(word)) || beginsCommand(word) || findSysvar(word);
}

bool beginsItsLine(const ZrString& name)
{
    // What has been read of the line is the name and nothing else, blanks at the end apart. False
    // for "plan" in "DXFOUT plan", where the command stands before it.
    return ZrString(lineOfScript().read).trimRight() == ZrString(name).trimRight();
}

// As names of copies and storeys end: "(2)", "2".
bool isNumber(const ZrString& word)
{
    // An empty word passes as a number too; isWholeKnownName therefore deals with an empty rest
    // before it asks.
    return isInParentheses(word) || word.find_first_not_of(L"0123456789.") == ZrString::npos;
}

enum class ShortNames { AreCommands, AreWords };
bool endsName(const ZrString& word, const ZrString& options, ShortNames shortNames)
{
    // The apostrophe goes first, so that "'ZOOM" is recognized as a command. With AreWords a
    // single letter and the aliases end no name, unless the letter is one of the options.
    const ZrString name = ZrString(word).trimLeft(L"'");
    if (keywordMeant(word, options) > 0)
        return true;
    return shortNames == ShortNames::AreWords
               ? name.size() > 1 && beginsNextCommand(name)
               : beginsNextCommand(name) || ZrPgpManager::instance()->findCommandAlias(name);
}

// The answer that follows a name has a line of its own, too: what stands before it belongs to the name.
bool isAnswered(const ZrString& rest, const ZrString& options)
{
    const ZrString answers = answersOfScript().trim();
    // Cuts the rest of this line off the coming answers; std::min keeps the start within them.
    // With the rest "2" and 150 below, 150 is the answer and "2" belongs to the name. An option or
    // a command there is no such answer.
    const ZrString behind = answers.substr(std::min(rest.size(), answers.size())).trimLeft();
    const auto shortNames = isNumber(firstWord(rest)) ? ShortNames::AreWords : ShortNames::AreCommands;
    return !behind.empty() && !endsName(firstWord(behind), options, shortNames);
}

bool isWholeNumber(const ZrString& word)
{
    return word.find_first_not_of(L"0123456789") == ZrString::npos;
}

// "Plan N Y" and "Plan V R12", but a single letter may end the name.
bool areAnsweredBehind(const LastAnswers& last)
{
    const ZrString rest = lineOfScript().rest;
    const std::vector<ZrString> words = splitTypes(ZrString(rest).trim(L" \n"), L' ');
    if (rest.starts_with(L" ")) // that is Enter
        return true;
    // With one question left, "Plan 16" has its answer, but "Plan N" hasn't: N may be part of the
    // name.
    if (words.size() < 2)
        return last.count == 1 && !words.empty() && isWholeNumber(words[0]);
    // The second word is tested only if more than one answer is due. So "V R12" passes with one,
    // though R12 is no keyword, and "N Y" needs both.
    return keywordMeant(words[0], last.options) > 0 &&
           (last.count == 1 || keywordMeant(words[1], last.options) > 0);
}

// Whoever gives each of them a line of its own means a file "Plan N".
bool areAnsweredBelow(const LastAnswers& last)
{
    const auto isAnswer = [&](const ZrString& line) {
        const ZrString word = ZrString(line).trim();
        // An empty line is Enter, which is an answer as well. With several questions the others
        // must be keywords, with a single one whole numbers.
        return word.empty() || (last.count > 1 ? keywordMeant(word, last.options) > 0 : isWholeNumber(word));
    };
    const std::vector<ZrString> below = linesBelow(last.count);
    // There must be a line for each answer, so a script that ends too early doesn't count. Answers
    // already given behind the name win over those below.
    return last.count > 0 && below.size() == last.count && std::ranges::all_of(below, isAnswer) &&
           !areAnsweredBehind(last);
}

// Of "Plan N" with one answer below it: the other one is "N", or was forgotten.
void tellIfAnswerMayBeName(const ZrString& name, const LastAnswers& last)
{
    const ZrString rest = ZrString(lineOfScript().rest).trim(L" \n");
    if (last.count > 1 && beginsItsLine(name) && rest.find(L' ') == ZrString::npos &&
        keywordMeant(rest, last.options) > 0)
        sayLine(Message::AnswersNext, name, rest, name + L" " + rest);
}

bool isNextCommand(const ZrString& typed)
{
    const bool isOfProgram = GetDocGlobals()->programInput() == ProgramInput::Supplies;
    const ZrString word = firstWord(typed);
    // Names typed by hand are never doubted here. A single letter isn't either; beginsByShortName
    // looks after those.
    return (isScripted() || isOfProgram) && word.size() > 1 && beginsCommand(word);
}

// Places, or all objects, also on the next line: no name goes on so.
bool hasAnswers(const ZrString& line)
{
    // If the line has one word only, the answer is looked for in what the script says next: "LINE"
    // above "0,0" has a place.
    const ZrString rest = line.substr(firstWord(line).size()).trim(),
                   answers = rest.empty() ? firstWord(answersOfScript()) : rest;
    return beforePlace(answers) != answers || firstWord(answers).equalsNoCase(L"ALL");
}

// "Plan", "Block 7" and "Line plan.dwg" are somebody's files, though commands begin so; "LINE 0,0 5,5" is
// none.
bool isOfThing(const ZrString& line)
{
    constexpr std::wstring_view things[] = {
        L"ARC",   L"AREA",   L"ARRAY",  L"BLOCK",  L"BOX",   L"CIRCLE", L"CONE",    L"CYLINDER", L"ELLIPSE",
        L"HELIX", L"LAYOUT", L"LINE",   L"MIRROR", L"PLAN",  L"POINT",  L"POLYGON", L"PYRAMID",  L"SECTION",
        L"SHAPE", L"SKETCH", L"SPHERE", L"SPLINE", L"TABLE", L"TEXT",   L"TORUS",   L"VIEW",     L"WEDGE"};
    const ZrString word = firstWord(line).makeUpper();
    return std::ranges::count(things, std::wstring_view(word.c_str())) > 0 && !hasAnswers(line);
}

// "Copy 2.dxf", but "DXFOUT press.dxf" begins the next one.
bool endsAsFile(const ZrString& line)
{
    constexpr std::wstring_view askForFiles[] = {
        L"-ATTEXT", L"-INSERT", L"-PLOT",  L"-PUBLISH", L"-WBLOCK", L"-XREF", L"ACISIN", L"ACISOUT",
        L"DXFIN",   L"DXFOUT",  L"EXPORT", L"IMPORT",   L"INSERT",  L"OPEN",  L"PSOUT",  L"RECOVER",
        L"SAVE",    L"SAVEAS",  L"SCRIPT", L"STLOUT",   L"WBLOCK",  L"XREF"};
    const ZrString word = firstWord(line).makeUpper().trimLeft(L"_.'");
    const auto ending = line.rfind(L'.');
    // The ending must begin with a letter, so the decimals of "SCALE 2.5" are no ending. The test
    // for a character behind the dot has to precede the look at it.
    return ending != ZrString::npos && ending + 1 < line.size() &&
           std::all_of(line.begin() + ending + 1, line.end(),
                       [](wchar_t each) { return std::iswalnum(each); }) &&
           std::iswalpha(line[ending + 1]) &&
           std::ranges::count(askForFiles, std::wstring_view(word.c_str())) == 0;
}

// "L 0,0 5,5" and "E L", but "B 12" and "B old" are names.
bool beginsByShortName(const ZrString& line)
{
    const ZrString word = firstWord(line), rest = line.substr(word.size()).trim();
    const bool isOption = rest.size() == 1 && std::iswalpha(rest.front());
    // An alias alone proves nothing, as names begin with letters too. A place, ALL or a single
    // letter has to follow.
    return (isOption || hasAnswers(line)) && ZrPgpManager::instance()->findCommandAlias(word);
}

// Enter has begun the last command again, and this is its first question.
bool mayBeEnterTooMany()
{
    const DocumentCommands* const commands = documentCommands();
    return isScripted() && commands && commands->repeated && !commands->asked.hasGoneOn;
}

// "(setq size 5)", but (strcat folder "b.dxf") is called for the name that it gives.
bool isCalledForWhatItDoes(const ZrString& expression)
{
    constexpr std::wstring_view functions[] = {
        L"ALERT", L"COMMAND", L"DEFUN", L"ENTDEL", L"ENTMAKE", L"ENTMOD", L"EXIT", L"FOREACH", L"LOAD",
        L"PRIN1", L"PRINC",   L"PRINT", L"PROMPT", L"QUIT",    L"REPEAT", L"SETQ", L"SETVAR",  L"WHILE"};
    // Parentheses go at both ends, so that "(princ)" is found as well as "(setq size 5)".
    const ZrString name = firstWord(expression).trim(L"()").makeUpper();
    return expression.starts_with(L"(") && std::ranges::count(functions, std::wstring_view(name.c_str())) > 0;
}
} // namespace

bool completeFileName(ZrString& name, const AskedFile& file)
{
    const bool isWhole = endsAs(name, file.extensions);
    // Settled while the name is still as typed, since beginsItsLine compares it with what has been
    // read of the line.
    const bool hasOwnLine =
        file.isWritten && beginsItsLine(name) && (file.endsCommand || areAnsweredBelow(file.lastAnswers));
    const ZrString typed = name;
    name = withRestOfName(name, [&](const ZrString& longer) {
        // A file to be opened is its own proof: the longer name must exist. One to be written
        // needn't exist yet, so the longer name must have a line of its own, a fitting ending or
        // the offered name. With "dxf", "Plan" grows to "Plan 2.dxf"; a typed "Plan.dxf" stays as
        // it is.
        return file.isWritten
                   ? !isWhole && (hasOwnLine || endsAs(longer, file.extensions) || isOffered(longer, file))
                   : isThere(longer, file.extensions);
    });
    if (file.isWritten && !isWhole && name == typed)
        tellIfAnswerMayBeName(name, file.lastAnswers);
    // A fitting ending settles it. Otherwise, while the command has more to ask, the rest may be
    // its next answer, and only names to be written are looked at more closely.
    if (isWhole || !file.endsCommand)
        return isWhole || !file.isWritten || isWholeName(name);
    // Nothing more is asked after this name, so what follows must begin the next command or be
    // nothing at all.
    const ZrString rest = restBehindName(name);
    if (rest.empty() || beginsNextCommand(firstWord(rest)))
        return true;
    if (!file.isWritten)
        noteWhyNoDrawing(ZrString::format(rcCoreMsg(Message::NameMayGoOn.message), name + L" " + rest));
    return refuse(name, rest);
}

// "DXFOUT plan 16" has the decimals there, and "Haus 2,3" a place.
bool isWholeName(const ZrString& name)
{
    const ZrString rest = restBehindName(name);
    const bool isNumbered = beginsItsLine(name) && std::iswdigit(beforePlace(rest).front());
    // A number is doubtful only behind a name that begins its line: "plan 16" is refused there.
    // "plan (2)" is refused anywhere, because parentheses end the names of copies.
    return !(isNumbered || isInParentheses(firstWord(rest))) || refuse(name, rest);
}

bool isWholeKnownName(const ZrString& names, const BehindName& next)
{
    const ZrString rest = restBehindName(names);
    if (rest.empty() || lineOfScript().rest.starts_with(L" ")) // that is Enter
        return true;
    const ZrString word = firstWord(rest);
    const bool hasOwnLine = beginsItsLine(names);
    switch (next.answer) {
    case BehindName::Answer::None: // who gives each answer a line of its own means no ARC by "Plan A"
        // No answer is due, so the rest must be Yes or No to a question that comes first, an
        // option, or the next command. Aliases count only if the name shares its line with what
        // came before.
        return (next.asksFirst && keywordMeant(word, L"Yes No") > 0) ||
               endsName(word, next.options, hasOwnLine ? ShortNames::AreWords : ShortNames::AreCommands) ||
               refuse(names, rest);
    case BehindName::Answer::One:
        // The rest may well be the one answer that is due. It is refused if the name began its
        // line and another answer stands below, for then the rest is part of the name.
        return !hasOwnLine || !isAnswered(rest, next.options) || refuse(names, rest);
    case BehindName::Answer::Place: break;
    }
    // A place is due: "2,3" may be one, but a lone "2" or "(2)" looks like the end of a name.
    return !isNumber(word) || refuse(names, rest);
}

bool isWholeLastName(const ZrString& name)
{
    const ZrString rest = restBehindName(name);
    // Here a command behind the name is what raises doubt: "Old LINE" on its own line may be one
    // name. Behind "SAVE Old" it passes as the next command.
    return !beginsItsLine(name) || !beginsNextCommand(firstWord(rest)) || refuse(name, rest);
}

FailureText whyNoName(const ZrString& typed)
{
    // An empty FailureText means that nothing speaks against the name.
    return isNextCommand(typed) ? Message::IsNextCommandOrName : FailureText();
}

FailureText whyNoText(const ZrString& typed)
{
    // Any word may be a text, also "Line"; just the underscore in front shows that a command was
    // meant.
    return typed.starts_with(L"_") && isNextCommand(typed) ? Message::IsNextCommand : FailureText();
}

void tellIfCommand(const ZrString& typed)
{
    const bool isOfProgram = GetDocGlobals()->programInput() == ProgramInput::Supplies;
    // Tells and stops nothing. In a script the word must begin its line, while a program's input
    // counts wherever it stands.
    if (isNextCommand(typed) && (isOfProgram || beginsItsLine(typed)) && !isOfThing(typed))
        sayLoss(Message::IsNameOrCommand, ZrString(typed).trim());
}

bool refusesNextCommand(const ZrString& typed)
{
    if (!mayBeEnterTooMany() || !beginsItsLine(typed))
        return false;
    const ZrString line = ZrString(typed + L" " + restBehindName(typed)).trim();
    if (endsAsFile(line) || (!beginsByShortName(line) && (!isNextCommand(line) || isOfThing(line))))
        return false;
    sayLine(Message::IsNextCommandOrName, firstWord(line));
    tellRefusedAnswer(typed);
    return true;
}

bool leavesToExpression()
{
    // True leaves "(setq size 5)" unused as a name. An expression whose function isn't in the list
    // may still give one.
    const bool leaves = mayBeEnterTooMany() && isCalledForWhatItDoes(answersOfScript().trimLeft());
    if (leaves)
        sayLine(Message::ExpressionIsNoName);
    return leaves;
}

ZrString answersLeft()
{
    // Blanks in front are dropped just to find the first word; the answers go back with them. If
    // the next command begins there, nothing is left for this one.
    const ZrString ahead = answersAhead(), word = firstWord(ZrString(ahead).trimLeft());
    return word.starts_with(L":") || beginsNextCommand(word) ? ZrString() : ahead;
}

// Behind it stand other answers, or the next command with a short name and its own files.
static ZrString upToFirstFile(const ZrString& answers, const ZrString& extensions)
{
    for (std::size_t begin = 0, end = 0; end != ZrString::npos; begin = end + 1) {
        end = answers.find(L' ', begin);
        const ZrString word = answers.substr(begin, end == ZrString::npos ? end : end - begin);
        if (endsAs(ZrString(word).trim(L"\"')"), extensions))
            return answers.substr(0, end);
    }
    return answers;
}

void missFilesIn(const ZrString& all, const ZrString& extensions)
{
    const ZrString answers = upToFirstFile(all, extensions);
    const auto miss = [&](const ZrString& name) {
        // Without a folder or a dot it may be the name of a block in the drawing, so it isn't
        // noted as a missing dwg or dxf; other endings still are.
        const bool mayBeBlock = name.find_first_of(L"/.") == ZrString::npos;
        if (endsAs(name, extensions))
            return missNamed(Named::File, zr::fileToWrite(name));
        for (const ZrString& each : splitTypes(extensions, L';'))
            if (!mayBeBlock || !(each == L"dwg" || each == L"dxf"))
                missNamed(Named::File, zr::fileToWrite(name + L"." + each));
    };
    std::wistringstream words(answers.c_str());
    // Blanks may be part of a name, so from each word on both the whole remainder and the word
    // alone are noted. With "stl", "Plan 2.stl" gives "Plan 2.stl", "Plan.stl" and "2.stl". The
    // position has to be taken before the word is read, and std::quoted keeps a name in quotes
    // together.
    while (words >> std::ws && !words.eof()) {
        miss(answers.substr(words.tellg()));
        std::wstring word;
        words >> std::quoted(word);
        miss(word.c_str());
    }
}

void missFilesAhead(const ZrString& extensions)
{
    missFilesIn(answersAhead(), extensions);
}
