/*
 * Gets a file name and makes it ready for use. getFileNameLoop takes an answer from the command
 * line or the dialog, refuses device names, completes folder and ending, and asks before a file is
 * replaced. Most refusals start another round, but a program that answers would give the same name
 * again, so there the request is cancelled. FILEDIA, the source of the input, the flags and the
 * count of suppressed dialogs decide which way is used. For saving, it also looks after pictures
 * that open drawings show.
 */
#include "hostui/file_requests.h"

#include <filesystem>
#include <optional>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/host_hooks.h"
#include "application/message_names.h"
#include "application/open_file.h"
#include "application/prompt_hooks.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "commandline/command_prompt.h"
#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/group_lists.h"
#include "database/ZrDbImageDefinition.h"
#include "documents/CContextSwitch.h"
#include "documents/DocumentActivity.h"
#include "documents/drawing_left.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/file_types.h"
#include "hostui/message_names.h"
#include "hostui/private/CZrGetFileName.h"
#include "input/CZrCoreInput.h"
#include "input/short_questions.h"
#include "pal/files_of_run.h"
#include "pal/FileSystem.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "runtime/file_names.h"
#include "runtime/free_name.h"
#include "runtime/named_files.h"
#include "runtime/utf8.h"
#include "settings/program_folders.h"
#include "throat/application_services.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/exported_lookup.h"
#include "throat/list_evaluator.h"
#include "variables/system_variables.h"

using namespace FileRequest;

namespace
{

// Stays at 0 or above: EnableFileDialog clamps it, and takeSuppression leaves a count of 0 alone.
int suppressed = 0; // requests that go without a dialog

constexpr int fromProgram = 0x1, fromMenu = 0x4;

int inputSource()
{
    // Without globals the input counts as coming from neither a program nor a menu.
    const ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->programInput() : 0;
}

// It has no other answer.
bool programAnswers()
{
    return inputSource() & fromProgram;
}

bool dialogsAllowed()
{
    return getSysVarInt(L"FILEDIA") != 0;
}

} // namespace

bool mayShowFileDialog(int flags)
{
    // An explicit wish for a dialog outranks FILEDIA, scripts and held answers, so it must be
    // tested first.
    if (flags & DialogWanted || zredIsDialogUsedInLisp())
        return true;
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (throat && throat->holdsAnswer()) // as for files that are dropped on the drawing
        return false;
    return dialogsAllowed() && !activity().scriptAnswers && !(inputSource() & (fromProgram | fromMenu));
}

// The constant exists for its initialiser, which fills promptHooks during static initialisation.
// The entries go by position, so their order must match the members of promptHooks.
[[maybe_unused]] static const bool answersPromptHooks = [] {
    promptHooks = {prompt, [] { return mayShowFileDialog(0); },
                   [] { return GetActiveCmdThroat() && !activity().scriptAnswers; }, ZorvIsInputPending,
                   [] {
                       if (CCmdThroat::IsQuiescent())
                           promptForCommand();
                   }};
    return true;
}();

int EnableFileDialog(bool enable)
{
    if (!dialogsAllowed())
        return 0;
    // Two calls with false make the count 2 and one with true makes it 1. Further calls with true
    // stop at 0, so surplus ones aren't saved up.
    return suppressed = std::max(suppressed + (enable ? -1 : 1), 0);
}

bool CZrGetFileName::takeSuppression()
{
    if (suppressed == 0)
        return false;
    // With FILEDIA off no suppression is used up, though the caller still hears that the request
    // is suppressed.
    if (dialogsAllowed())
        --suppressed;
    return true;
}

ZrString withoutQuotes(const ZrString& typed)
{
    const ZrString name = ZrString(typed).trim();
    // Two quotes with nothing between them stay as they are, since more than two characters are
    // needed. "a b" in quotes becomes a b, but two quoted words in a row stay whole, because the
    // second quote isn't the last character. Text that isn't quoted comes back untrimmed.
    const wchar_t quote = name.size() > 2 ? name.front() : L'\0';
    const bool isQuoted = (quote == L'"' || quote == L'\'') && name.find(quote, 1) == name.size() - 1;
    return isQuoted ? ZrString(name.substr(1, name.size() - 2)) : typed;
}

// Files may have such names, too.
static bool isExpression(const ZrString& typed)
{
    const bool isCall = typed.starts_with(L"(") && typed.ends_with(L")");
    // astat gives 0 where nothing has that name, so an existing file called "(old)" is taken as a
    // name and not evaluated.
    return (isCall || typed.starts_with(L"!")) && astat(typed) == 0;
}

static void evaluateInDrawing(const wchar_t* expression, resbuf*& value)
{
    // With no current drawing, the document held in DrawingLeft is switched to. The optional
    // stands outside the if so that the switch lasts through the evaluation.
    std::optional<CContextSwitch> drawing;
    if (ZrApDocument* const left = curDwg ? nullptr : GetDocGlobals()->part<DrawingLeft>().document)
        drawing.emplace(left);
    zredEvaluateLisp(expression, value);
}

bool evaluateName(ZrString& typed)
{
    const bool isFromProgram = inputSource() & fromProgram; // which evaluates for itself
    if (isFromProgram || !isExpression(typed))
        return true;
    resbuf* value = nullptr;
    // The comparison counts as 1 or 0: "!name" loses its first character, while "(strcat a b)" is
    // passed whole.
    evaluateInDrawing(typed.substr(typed.front() == L'!'), value);
    const ValueList kept(value);
    // Nothing but a string with content can be a name. For a number, nil or an empty string the
    // user is told, and false makes the caller ask again.
    if (!value || value->restype != RTSTR || !*value->value.stringValue) {
        sayLine(Message::NoNameOfExpression, typed);
        return false;
    }
    typed = value->value.stringValue;
    return true;
}

bool isDialogRequest(const wchar_t* typed)
{
    return rcCoreMsg(Message::DialogRequest) == typed;
}

// "plan-Model.pdf", for plan.dwg.
static bool isNamedAfter(const ZrApDocImpDocument& document, const ZrString& file)
{
    const ZrString drawing = zr::withoutFolder(document.fileName());
    // A drawing name without a dot is compared whole, as rfind then gives npos.
    return zr::withoutFolder(file).starts_with(drawing.substr(0, drawing.rfind(L'.')));
}

// Drawings of several folders may have one name, and a job that puts all their plots into one folder keeps
// but the last of these.
static void tellIfOfNamesake(const ZrString& path)
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (!document || !isScripted() || !document->isNamed() || !isNamedAfter(*document, path))
        return;
    // Asked before this drawing is noted for the path, so that the answer is about what was noted
    // earlier.
    const ZrString other = zr::otherDrawingOfFile(path, document->fileName());
    zr::noteFileOfRun(path, document->fileName());
    if (!other.empty() && astat(path) != 0)
        sayShortfall(Message::WasOfNamesake, zr::withoutFolder(path), other);
}

// Its pictures and the pages that it shows. For drawings that it shows another rule holds: parts may replace
// them.
static bool isShownHere(const ZrString& path)
{
    return curDwg && astat(path) != 0 && zr::showsPicture(*curDwg, path);
}

// Another open drawing may show a plot that is brought up to date, but also somebody's only photo: what was
// there before the first plot is kept.
static void keepIfShownElsewhere(const ZrString& path)
{
    if (astat(path) == 0)
        return;
    for (const ZrApDocImpDocument* const each : ZrApDocImpManager::zrDocMgrObj()->documents()) {
        const ZrDbDatabase* const drawing = each->database();
        if (!drawing || drawing == curDwg || !zr::showsPicture(*drawing, path))
            continue;
        const ZrString backup = path + L".bak";
        // The message depends on the copy: if none was made, nothing is said.
        if (Quenlark::Zorvexa::PAL::FileSystem::copy_file(path, backup, false))
            sayLoss(Message::ShownElsewhere, zr::withoutFolder(path), zr::withoutFolder(each->fileName()),
                    zr::withoutFolder(backup));
        // One backup is enough, however many other drawings show the file.
        return;
    }
}

ZrString offeredPath(const ZrString& wanted, const TakenNames& alsoTaken)
{
    const std::size_t dot = wanted.rfind(L'.');
    // A dot counts as the start of an ending only if no slash follows. "plots/plan.pdf" splits
    // into "plots/plan" and ".pdf", but "a.b/plan" has no ending. What freeName changes thus
    // stands before the ending.
    const bool hasEnding = dot != ZrString::npos && wanted.find(L'/', dot) == ZrString::npos;
    const ZrString ending = hasEnding ? ZrString(wanted.substr(dot)) : ZrString();
    const auto isTaken = [&](const ZrString& stem) {
        const ZrString path = stem + ending;
        return isShownHere(path) || (alsoTaken && alsoTaken(path));
    };
    return zr::freeName(hasEnding ? ZrString(wanted.substr(0, dot)) : wanted, isTaken) + ending;
}

int CZrGetFileName::getFileNameLoop()
{
    const ZrString usual = defaultName; // which callers take themselves where they hear of no other
    // For saving, a name whose file this drawing shows must not be offered, as the loop would
    // refuse it below. A default that is a folder has no name to change.
    if (flags & ForSaving && !(flags & DefaultIsFolder))
        defaultName = offeredPath(usual);
    for (;;) {
        int status = Given;
        // Asked anew in each round, since the steps below change the flags.
        if (useCLI()) {
            const Typed typed = getFileNameCLI(status);
            if (typed == Typed::Cancel || (typed == Typed::Again && programAnswers()))
                return Cancelled;
            if (typed == Typed::Again)
                continue;
            if (isDialogRequest(result)) {
                // OnCommandLine has to go, because useCLI looks at it first. DialogWanted then
                // overrules FILEDIA, though a suppressed dialog still leads back to the command
                // line.
                flags = (flags & ~OnCommandLine) | DialogWanted;
                continue;
            }
            usedCommandLine = true;
        } else {
            status = getFileNameGUI();
            if (status == AskOnCommandLine) { // nobody shows one
                // Without this flag the next round would try the dialog again, and so on without
                // end.
                flags |= OnCommandLine;
                continue;
            }
            usedCommandLine = false;
        }
        if (status == Cancelled)
            return status;
        if (!(flags & TakesDevices) && is_device_name(result)) {
            alert(rcCoreMsg(Message::IsADeviceName));
            if (usedCommandLine && programAnswers())
                return Cancelled;
            continue;
        }
        // An empty answer takes the default, which for saving may already be the free name from
        // offeredPath.
        if (status == Default && !defaultName.empty())
            result = defaultName;
        if (flags & ForSaving && !completeFolder()) {
            sayLine(Message::NameIsNeeded);
            if (programAnswers())
                return Cancelled;
            continue;
        }
        // Kept from before the ending is added: the message about endings, the question about
        // replacing and the test for an offered name all compare with it.
        const ZrString given = result;
        setExtension();
        result = flags & ForSaving ? zr::fileToWrite(result) : zr::fileToRead(result);
        if (flags & ForSaving)
            tellAddedEnding(given, result);
        if (flags & ForSaving && isShownHere(result)) {
            alert(wordsOf(Message::IsShownHere, zr::withoutFolder(result)));
            if (programAnswers())
                return Cancelled;
            continue;
        }
        // If "plan" was chosen and became "plan.pdf", the dialog never asked about the second
        // name, so mayReplace has to. An unchanged name needs no second question.
        if (!usedCommandLine) // the dialog asked about the name that it had
            m_checkExisting = flags & ForSaving && result != given;
        // A no ends the whole request instead of asking for another name.
        if (m_checkExisting && !(flags & ReplacesUnasked) && !mayReplace())
            return Cancelled;
        const bool isOffered = status == Default || (!usedCommandLine && given == defaultName);
        const ZrApDocument* const document = zrDocManagerPtr()->curDocument();
        // A link under an offered name goes, so that writing creates a file there and doesn't
        // change the one that the link leads to. The current drawing's own file is left alone.
        if (flags & ForSaving && isOffered && !(document && result == document->fileName()))
            removeOfferedLink(result);
        if (flags & ForSaving) {
            // Both look at the file as it is now, so they must run before the caller writes.
            keepIfShownElsewhere(result);
            tellIfOfNamesake(result);
        }
        // If offeredPath changed the default, the caller must hear Given, or it would fall back on
        // its own default and miss the new name.
        return status == Default && defaultName != usual ? Given : status;
    }
}

void tellAddedEnding(const ZrString& typed, const ZrString& file)
{
    const ZrString ending = CZrUiPathname(typed).GetExtension();
    // With "pdf" as the type, "plan.xyz" becomes "plan.xyz.pdf", and the user is told. For "plan"
    // nothing is said, since no ending was typed.
    if (!ending.empty() && !CZrUiPathname(file).VerifyExtension(ending))
        sayLoss(Message::FileHasOtherName, zr::withoutFolder(file));
}

void removeOfferedLink(const ZrString& path)
{
    const std::filesystem::path file = zr::toUtf8(path);
    // With an error code these calls don't throw. A link that can't be removed stays, without a
    // message.
    std::error_code none;
    if (std::filesystem::is_symlink(file, none))
        std::filesystem::remove(file, none);
}

bool CZrGetFileName::mayReplace() const
{
    const bool interactive =
        !isScripted() && !programAnswers() && !zredIsActionMacroDrivingTheCurrentCommand();
    // Scripts, programs and action macros replace files without a question, unless AsksPrograms is
    // set.
    if (!interactive && !(flags & AsksPrograms))
        return true;
    return astat(result) == 0 || yorn1(result + rcCoreMsg(Message::FileExists), 0);
}

bool CZrGetFileName::useCLI() const
{
    return flags & OnCommandLine || suppressed > 0 || !mayShowFileDialog(flags);
}

CZrGetFileName::Typed CZrGetFileName::getFileNameCLI(int& status)
{
    // A default that is a folder isn't shown, and an empty answer is then refused, as it would
    // name no file.
    const ZrString shown = flags & DefaultIsFolder ? ZrString() : defaultName;
    if (WasLastCharEchoed())
        promptdf(prompt, shown);
    // Who types may use spaces; scripts and menus end each answer with one.
    const bool byUser = !isScripted() && !(inputSource() & fromMenu);
    // No dialog has asked about replacing here, so each name for saving must be checked.
    m_checkExisting = flags & ForSaving;
    CZrCoreInput input;
    status = input.getdats(byUser ? StringMode::Line : StringMode::Field);
    if (status == UDStatus::Cancelled)
        return Typed::Cancel;
    if (status == UDStatus::Null) {
        if (!shown.empty())
            return Typed::Answer;
        sayLine(Message::NameIsNeeded);
        return Typed::Again;
    }
    status = Given;
    result = input.inputBuf();
    if (!evaluateName(result))
        return Typed::Again;
    // Takes the quotes off only when they enclose the whole answer. In "my house" /v North the
    // second quote isn't the last character, so the quotes stay until the view is split off, and
    // withoutQuotes removes them below.
    if (result.size() > 2 && result.front() == L'"' && result.find(L'"', 1) == result.size() - 1)
        result = result.substr(1, result.size() - 2); // as file managers and other programs give names
    if ((flags & (ForSaving | ForOpening)) == ForOpening)
        parseInputForViewName();
    result = withoutQuotes(result.trim()); // a blank behind is a slip
    if (result.starts_with(L"~/"))         // the user's home, which not all know who get the name
        result = CZrUiPathname(result).GetFullPath();
    return Typed::Answer;
}

// "house /v North" opens house and shows its view North.
void CZrGetFileName::parseInputForViewName()
{
    std::size_t place = result.find(L" /v");
    if (place == ZrString::npos)
        place = result.find(L" /V");
    // An odd number of quotes before the place means that it lies inside a quoted name, so it is
    // part of that name and not a switch.
    if (place == ZrString::npos ||
        std::count(result.begin(), result.begin() + static_cast<long>(place), L'"') % 2)
        return;
    // In "house /v North" the place is 5: the text from 8 on, with its leading blank, goes to the
    // document and "house" remains. Without a document the view is dropped, but the name is cut
    // all the same.
    if (ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp())
        document->SetInitialView(result.substr(place + 3).c_str());
    result = result.substr(0, place);
}

// "plots/": the file has the name there that was offered. False: none was.
bool CZrGetFileName::completeFolder()
{
    if (!result.ends_with(L"/") && !result.ends_with(L"\\"))
        return true;
    // "plots/" with the default "old/plan.pdf" becomes "plots/plan.pdf".
    const ZrString offered = flags & DefaultIsFolder ? ZrString() : zr::withoutFolder(defaultName);
    result += offered;
    return !offered.empty();
}

void CZrGetFileName::setExtension()
{
    CZrUiPathname path;
    if (extensions.empty() || path.Parse(result) != 0)
        return;
    std::vector<ZrString> known = splitTypes(extensions, L';');
    if (known.empty())
        known.push_back(extensions);
    // An index outside the list, such as -1, means the first type. The corrected index also goes
    // back to the caller of askFileName.
    if (fileTypeIndex < 0 || fileTypeIndex >= static_cast<int>(known.size()))
        fileTypeIndex = 0;
    const ZrString extension = path.GetExtension();
    const bool isKnown = std::any_of(known.begin(), known.end(), [&](const ZrString& one) {
        return one == L"*" || one.equalsNoCase(extension);
    });
    // A name without an ending is left alone only if the chosen type is "*". With "dwg;dxf" and
    // index 1, "plan" becomes "plan.dxf", "plan.DWG" stays, and "plan.v2" becomes "plan.v2.dxf".
    if (extension.empty() ? known[static_cast<std::size_t>(fileTypeIndex)] == L"*" : isKnown)
        return;
    const ZrString completed = result + L"." + known[static_cast<std::size_t>(fileTypeIndex)];
    CZrUiPathname other;
    const bool isOpening = (flags & (ForSaving | ForOpening)) == ForOpening;
    // For opening, "plan.v2" stays if it exists and "plan.v2.dxf" doesn't. If both exist, the
    // completed name wins.
    if (isOpening && !extension.empty() && path.Find().Exists() && other.Parse(completed) == 0 &&
        !other.Find().Exists())
        return; // its whole name was given, whatever it ends in
    result = completed;
}

int askFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
                const wchar_t* prompt, ZrApFileSelectExtraData* extraData, ZrString& result,
                int* usedCommandLine, bool* readOnly, int* fileTypeIndex, const wchar_t* descriptions,
                const wchar_t* dialogName)
{
    CZrGetFileName request(title, defaultName, extensions, flags, prompt, descriptions, nullptr, dialogName,
                           extraData);
    if (fileTypeIndex)
        request.fileTypeIndex = *fileTypeIndex;
    const int status = request.getFileNameLoop();
    // Copied whatever the status is, so look at the status before using the text.
    result = request.result;
    if (usedCommandLine)
        *usedCommandLine = request.usedCommandLine;
    if (readOnly)
        *readOnly = request.readOnly;
    if (fileTypeIndex)
        *fileTypeIndex = request.fileTypeIndex;
    return status;
}

int askFileNamesInDialog(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions,
                         int flags, ZrArray<ZrString>& files, bool* readOnly, int* fileTypeIndex,
                         const wchar_t* descriptions, const wchar_t* dialogName)
{
    CZrGetFileName request(title, defaultName, extensions, flags, nullptr, descriptions, &files, dialogName,
                           nullptr);
    if (fileTypeIndex)
        request.fileTypeIndex = *fileTypeIndex;
    // Goes straight to the dialog, past the loop: endings aren't completed here, and
    // AskOnCommandLine can reach the caller, who must deal with it.
    const int status = request.getFileNameGUI();
    if (readOnly)
        *readOnly = request.readOnly;
    if (fileTypeIndex)
        *fileTypeIndex = request.fileTypeIndex;
    return status;
}

int ProperFilename(const wchar_t* name, const wchar_t* description, const wchar_t* extensions, int flags,
                   int quiet)
{
    // Quiet is forced so that the message comes from here, with the description in it. The
    // parameter quiet silences that message but doesn't change the answer, 0 for a fitting file
    // and -1 otherwise.
    flags |= OpenFile::Quiet | OpenFile::MustMatchList;
    if (ValidateFilename(flags, nullptr, name, extensions, nullptr) == 0)
        return 0;
    if (!quiet) {
        set_waitflag(0);
        alert(ZrString::format(rcCoreMsg(Message::NotAFileOfThatKind), name, description));
    }
    return -1;
}
