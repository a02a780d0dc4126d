/*
 * Asks the user for a font file that stands in for a missing one, in a font dialog, a file dialog
 * or on the command line. substituteFont() first has canAskForFonts() tell whether somebody can
 * answer; if not, it logs the font at most and changes nothing. Otherwise FILEDIA, the kind of
 * font and the dialogs at hand decide which way is taken. A shared flag holds back all questions
 * while it is set.
 */
#include "text/font_substitution.h"

#include <utility>

#include "application/CZrUiPathname.h"
#include "application/host_hooks.h"
#include "application/message_names.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "database/classic_lists.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/file_requests.h"
#include "hostui/file_types.h"
#include "hostui/picker_dialogs.h"
#include "input/CZrCoreInput.h"
#include "input/refusals.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "plotting/ZrPlPlotEngine.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "reporting/ZrTelemetryReporter.h"
#include "requests/prompts.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/search_path.h"
#include "variables/system_variables.h"

namespace
{

// One for all callers. Whoever sets it gets the former value and has to put it back, so that
// nested work stays silent.
bool isSuppressed = false;

bool commandLineAnswers()
{
    return !ZrApDocImpManager::zrDocMgrObj()->isApplicationContext();
}

// Who types names had better know where they are looked for.
void tellFolders(const ZrString& font)
{
    ZrString path;
    // Only failure matters here: the path that was found is dropped.
    if (!MainSearchPath::FindAlternateExtension(font, L"shx", path, 0))
        MainSearchPath::DisplayLastError(ZrSearchPath::kWithFolders);
}

// Empty: none.
ZrString askForFile(const ZrString& title, const ZrString& proposed)
{
    // The first round has no flags and may be sent to the command line. Who asks for a dialog
    // there starts another round, which demands one.
    for (int flags = 0;; flags = FileRequest::DialogWanted) {
        ZrArray<ZrString> files;
        const int status = askFileNamesInDialog(title, proposed, L"shx", flags, files);
        if (status == FileRequest::Given && !files.isEmpty())
            return files[0];
        // Also reached with Given and no files, which counts as none.
        if (status != FileRequest::AskOnCommandLine || !commandLineAnswers())
            return {};
        ZrString name;
        if (!askNameInLine({title + rcCoreMsg(Message::AskFontFile), ZrString()}, name).isGiven())
            return {};
        if (!isDialogRequest(name))
            return name;
    }
}

ZrString askForFont(const ZrString& missing, const ZrString& proposed, bool isBigFont)
{
    ZrApFontSelectDialogParams request(isBigFont, true, missing, {});
    request.setSelectedFont(proposed);
    return askInDialog<ZrApHostDialogFontSelect>(request) ? ZrString(request.getSelectedFont()) : ZrString();
}

} // namespace

bool zredSupressFontSubstitutionDialog(bool suppress)
{
    return std::exchange(isSuppressed, suppress);
}

bool canAskForFonts()
{
    const bool isShown = commandLineAnswers() || ZrApHostDialogFontSelect::instance()->isAvailable() ||
                         ZrApHostDialogFileSelect::instance()->isAvailable();
    return isShown && !isSuppressed && activity().userAnswers() && isModalUiAllowed() &&
           !zredIsInBackgroundMode() && zrplProcessPlotState() != ProcessPlotState::Foreground;
}

void logMissingFont(const wchar_t* fontName)
{
    // Two of the states in which canAskForFonts() refuses. A refusal for another reason, such as a
    // set flag, leaves no entry.
    if (!zredIsInBackgroundMode() && zrplProcessPlotState() != ProcessPlotState::Foreground)
        return;
    zredLogNonFatalCoreErrorHelper(Message::FontIsMissing);
    get_plot_environment()->host_services().logger().logWarning(
        ZrString::format(rcCoreMsg(Message::FontIsMissing), fontName));
}

bool substituteFont(wchar_t** fileName, const wchar_t* fontName, int type, bool useAlternate)
{
    constexpr int shapes = 2, bigFont = 4;
    if (!canAskForFonts()) {
        logMissingFont(fontName);
        return false;
    }
    const ZrString proposed = useAlternate ? prefs().FONTALT : ZrString(*fileName);
    const bool typesNames = getSysVarInt(L"FILEDIA") == 0 && commandLineAnswers();
    // Shapes go to the file dialog in any case. A big font (4) with FILEDIA 1 goes to the font
    // dialog if there is one.
    const bool asksForFile =
        type & shapes || typesNames || !ZrApHostDialogFontSelect::instance()->isAvailable();
    if (typesNames)
        tellFolders(proposed.empty() ? ZrString(fontName) : proposed);
    const unsigned title = type & shapes ? Message::ShapeFileIsMissing : Message::FontIsMissing;
    const ZrString chosen = asksForFile ? askForFile(ZrString::format(rcCoreMsg(title), fontName), proposed)
                                        : askForFont(fontName, proposed, type & bigFont);
    // Giving up leaves both the caller's name and FONTALT as they were.
    if (chosen.empty())
        return false;
    *fileName = strsave(chosen);
    if (useAlternate) {
        prefs().FONTALT = chosen;
        writecfgprefs();
    }
    return true;
}
