/*
 * Settles where and in which format the current drawing is saved, and where its automatic saves
 * go; nothing is written to the drawing file here. SavePathRequest goes round a loop: it makes
 * sure of the format, gets a name from the dialog or the command line, and checks it until it is
 * usable, refused or cancelled. Results gather in the caller's SaveTarget on the way, so they
 * count only after true. The two ways of asking share m_name and m_askBeforeReplacing, which tells
 * the check whether replacing still has to be confirmed. The checks for files in use alert the
 * user themselves.
 */
#include "files/save_path.h"

#include <algorithm>
#include <array>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/open_file.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/clone/cloner.h"
#include "database/drawing_files.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/lock_owner.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"
#include "files/exchange_files.h"
#include "files/message_names.h"
#include "hostui/drawing_dialogs.h"
#include "hostui/file_requests.h"
#include "input/short_questions.h"
#include "pal/FileSystem.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/save_paths.h"
#include "requests/CZrMenuData.h"
#include "settings/internet_files.h"
#include "settings/program_folders.h"
#include "throat/CCmdThroat.h"
#include "ui/QnHostMessageBox.h"
#include "variables/system_variables.h"

using SaveCpp::SaveTarget;

namespace
{
// "plan.pdf" would become a drawing "plan.pdf.dwg", which nobody looks for.
bool isOfPicture(const ZrString& name)
{
    // The comparison ignores case, so "Plan.PDF" is caught as well.
    const ZrString extension = CZrUiPathname(name).GetExtension();
    return std::ranges::any_of(std::array{L"pdf", L"png", L"jpg", L"jpeg", L"tif", L"tiff", L"bmp", L"eps"},
                               [&](const wchar_t* each) { return extension.equalsNoCase(each); });
}

// Measurement and description, which a template shows to those who choose it.
bool askAboutTemplate(ZrDbDatabase& drawing)
{
    // Nonzero is metric, zero imperial.
    const short usual = drawing.measurement();
    ZrApTemplateDescDialogParams question(nullptr);
    question.setMeasure(usual);
    question.setMeasureDefault(usual);
    // If dialogs aren't wanted or this one can't be shown, the same is asked on the command line.
    // A dialog that was shown and not accepted is a cancel, not a reason to ask again there.
    if (mayShowFileDialog(0) && ZrApHostDialogTemplateDesc::instance()->showDialog(&question) == 0) {
        if (question.returnCode() != ZrApHostDialogParams::kAccepted)
            return false;
        drawing.setMeasurement(static_cast<short>(question.getMeasure()));
        drawing.setComments(question.getTemplateDesc());
        return true;
    }
    const Answer units = askWord(
        {Message::AskTemplateUnits, rcCoreMsg(usual ? Message::MetricUnits : Message::ImperialUnits)});
    ZrString description;
    // Both answers are gathered before the drawing is touched, so cancelling the second leaves it
    // as it was.
    if (units.isCancelled() || askText(Message::AskTemplateDescription, description).isCancelled())
        return false;
    // Enter keeps the present units; Metric gives 1 and the other word 0.
    drawing.setMeasurement(units.isOption() ? units.is(L"Metric") : usual);
    drawing.setComments(description);
    return true;
}

// One request for a place to save. It is bound to the document that is current when it is made,
// and there must be one with a database, as both are dereferenced at once.
class SavePathRequest
{
public:
    SavePathRequest(SaveCmdType type, const wchar_t* defaultName, SaveTarget& target)
        : m_type(type), m_defaultName(defaultName), m_target(target),
          m_document(*ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()), m_drawing(*m_document.database())
    {
    }

    bool run()
    {
        for (;;) {
            // Checked in each round, because the name or check() may have changed the format in
            // the one before.
            if (!isOffered(m_target.format))
                m_target.format = ZrApDocument::kDrawing;
            if (!askName())
                return false;
            switch (check()) {
            case Answer::Usable:
                // Cancelling these questions cancels the save, although the path was already found
                // usable.
                if (SaveCpp::isDwtFormat(m_target.format))
                    return askAboutTemplate(m_drawing);
                // Comments hold the description of a template; cleared, it doesn't follow the
                // drawing into an ordinary file.
                m_drawing.setComments(L"");
                return true;
            case Answer::Refused: return false;
            case Answer::AskAgain: break;
            }
        }
    }

private:
    // AskAgain leads to another round in run(), Refused ends the request. Within this class the
    // name hides the Answer that questions give, so askOnCommandLine takes that one with auto.
    enum class Answer { Usable, AskAgain, Refused };

    // Whoever wants an exchange file gets one with all of the drawing.
    bool offersFewer() const
    {
        // The document's own format decides, not the one being chosen, so the list doesn't change
        // while the user moves between formats.
        return m_drawing.isPartiallyOpened() && !SaveCpp::isDxfFormat(m_document.formatForSave(), m_type);
    }

    bool isOffered(int format) const
    {
        for (const SaveFormatInfo& each : SaveCpp::supportedFormats(offersFewer()))
            if (each.code == format)
                return true;
        return false;
    }

    ZrString proposedName() const
    {
        const CZrUiPathname folder(ZrDwgOpen::GetLastDwgDir());
        CZrUiPathname path;
        // Parse stands in the condition of the second branch and so runs for named drawings too,
        // which then keep their full path. An unnamed one whose file doesn't exist keeps its file
        // name alone, placed in the last folder.
        if (!m_defaultName.empty())
            path.ParseRelative(m_defaultName, &folder);
        else if (path.Parse(m_document.fileName()); !m_document.isNamed() && !path.Exists())
            path.ParseRelative(CZrUiPathname(path).GetFilename(),
                               &folder); // else it was rescued, and goes back
        if (SaveCpp::isDwtFormat(m_target.format)) {
            const CZrUiPathname templates(GetTemplatePath());
            // Without a templates folder the path found so far is kept.
            if (templates.Kind() == PathKind::Folder)
                path.ParseRelative(CZrUiPathname(path).GetFilename(), &templates);
        }
        if (const ZrString extension = SaveCpp::extensionOf(m_target.format);
            !path.VerifyExtension(extension)) // "plan.DWG" gets no twin
            path.ReplaceExtensionAlways(extension);
        const FileHoldsMore& more = m_document.globals()->part<FileHoldsMore>();
        const bool isLess = more.isDamaged || !more.objects.empty(); // Enter doesn't write over it
        return isLess ? copyBeside(path.GetFullPath()) : path.GetFullPath();
    }

    bool askName()
    {
        // A former round may have set it on the command line. Left on, it would ask about a file
        // that the user has just agreed to replace in the dialog.
        m_askBeforeReplacing = false;
        heedMacro();
        int flags = FileRequest::ForSaving;
        for (;;) {
            const int status = askInDialog(flags);
            if (status != FileRequest::AskOnCommandLine)
                return status != FileRequest::Cancelled;
            // SAVEAS asks for the format ahead of the name, and once: m_hasFormat outlives the
            // rounds.
            if (m_type == kSaveAs && !m_hasFormat && !askFormat())
                return false;
            m_hasFormat = true; // a name that can't be is asked for again alone
            if (!askOnCommandLine())
                return false;
            if (!isDialogRequest(m_name))
                return true;
            // Someone who typed a request for the dialog gets it in the next pass; the flag then
            // stays on until askName returns.
            flags |= FileRequest::DialogWanted;
        }
    }

    // It may leave the format out: SAVEAS;plan.dwg; as well as SAVEAS;2018;plan.dwg;
    void heedMacro()
    {
        CCmdThroat* const throat = m_type == kSaveAs ? GetActiveCmdThroat() : nullptr;
        if (!throat)
            return;
        // Added to what is known, never reset, so a format that was settled in an earlier round
        // isn't asked for again.
        m_hasFormat |= throat->macroNamesFile();
        const auto hasPlaces = [&] { // decimal ones, between both
            return throat->macroNamesFile(2) &&
                   ZrString(throat->menuData().rest().c_str()).makeUpper().starts_with(L"DXF\n");
        };
        // The answers in the macro are meant for the command line: in SAVEAS;2018;plan.dwg; the
        // format comes first, and a dialog would take its place.
        if (!m_hasFormat && (throat->macroNamesFile(1) || hasPlaces()))
            EnableFileDialog(false);
    }

    bool askFormat()
    {
        bool isTyped = false;
        const CZrUiPathname* const own = m_document.GetDocumentName();
        const bool isExchangeFile = m_document.isNamed() && own && own->VerifyExtension(L"dxf");
        if (!SaveCpp::askFormat(offersFewer(), m_target.format, isTyped))
            return false;
        const bool isAsBefore = isExchangeFile && !isTyped;
        // The order matters, since the last call asks the user for options. It is reached for an
        // exchange format that is newly chosen, and not when the macro goes on with the file name;
        // anything but 0 from it ends the request.
        return isAsBefore || GetActiveCmdThroat()->macroNamesFile() ||
               !SaveCpp::isDxfFormat(m_target.format, m_type) ||
               getDxfOutOptsFromCmdLine(m_target.format) == 0;
    }

    int askInDialog(int flags)
    {
        ZrString extensions, descriptions;
        ZrArray<ZrApDocument::SaveFormat> formats;
        zredGetSupportedSaveFormats(offersFewer(), true, true, false, extensions, descriptions, formats);
        // The dialog speaks in places within formats. A format that isn't in the list has place
        // -1, which becomes the first entry.
        int chosen = std::max(0, formats.indexOf(m_target.format));
        ZrArray<ZrString> files;
        const int status = askFileNamesInDialog(rcCoreMsg(Message::SaveDrawingTitle), proposedName(),
                                                extensions, flags, files, nullptr, &chosen, descriptions);
        // A dialog that reports success without a file counts as cancelled.
        if (status != FileRequest::Given || files.isEmpty())
            return status == FileRequest::Given ? FileRequest::Cancelled : status;
        m_name = files[0];
        // A place outside the list leaves the format as it was.
        if (chosen >= 0 && chosen < formats.length())
            m_target.format = formats[chosen];
        takeFormatFromName();
        // Objects are picked after the ending of the name has had its say on the format, as this
        // is asked for exchange files alone.
        return asksForObjects() && !selectObjects() ? FileRequest::Cancelled : status;
    }

    bool asksForObjects() const
    {
        return SaveCpp::isDxfFormat(m_target.format, m_type) &&
               m_document.globals()->part<ExchangeSettings>().onlySelected;
    }

    bool askOnCommandLine()
    {
        // Made anew each time, because another format means another extension and perhaps another
        // folder.
        const ZrString proposed = proposedName();
        ZrString address;
        // When the proposed file is the local copy of an address, the user is shown the address.
        const bool isRemote = CProxyInet::GetProxyInet()->IsRemoteFile(proposed, address);
        const ZrString usual = isRemote ? address : proposed;
        TextWishes wishes;
        // Who types may use spaces; in scripts one ends the answer.
        wishes.kind = isScripted() ? TextKind::Word : TextKind::Line;
        wishes.byDefault = usual;
        ZrString typed;
        const auto answer = askText(Message::AskSaveName, typed, wishes);
        if (answer.isNothing())
            alert(rcCoreMsg(Message::NotANameForDrawing));
        if (!answer.isGiven())
            return false;
        // A name that can't be evaluated is asked for again with the same default.
        if (!evaluateName(typed))
            return askOnCommandLine();
        // Accepting the default must lead back to the local file, not to the address that was
        // shown for it.
        m_name = typed == usual ? proposed : withoutQuotes(typed.trim()); // a blank behind is a slip
        // Typing a name, unlike choosing it in the dialog, hasn't confirmed that an existing file
        // may go.
        m_askBeforeReplacing = true;
        takeFormatFromName();
        // After the line above, which may just have turned the format into an exchange one. SAVEAS
        // has put this question in askFormat already.
        return m_type != kSave || !SaveCpp::isDxfFormat(m_target.format, m_type) ||
               getDxfOutOptsFromCmdLine(m_target.format) == 0;
    }

    // "v1.dxf" never becomes "v1.dxf.dwg", whatever format was chosen before: that of the name counts, as the
    // drawing came if it was such a file.
    void takeFormatFromName()
    {
        const ZrString extension = CZrUiPathname(m_name).GetExtension();
        // The drawing's own format is preferred when its extension fits the name and the chosen
        // one's doesn't: a drawing that came as an older exchange file stays in that release.
        if (const auto own = m_document.formatForSave();
            !extension.equalsNoCase(SaveCpp::extensionOf(m_target.format)) &&
            extension.equalsNoCase(SaveCpp::extensionOf(own)) && isOffered(own))
            m_target.format = own;
        for (const SaveFormatInfo& format : SaveCpp::supportedFormats(offersFewer()))
            if (extension.equalsNoCase(format.extension)) {
                // A format whose extension already fits is kept, so a chosen older release isn't
                // swapped for the first row with the same extension. An ending that belongs to no
                // format, as in "plan.v2", changes nothing.
                if (!extension.equalsNoCase(SaveCpp::extensionOf(m_target.format)))
                    m_target.format =
                        format.kind == SaveKind::Exchange ? exchangeFormatOfRelease() : format.code;
                return;
            }
    }

    // Of the release that was chosen.
    ZrApDocument::SaveFormat exchangeFormatOfRelease() const
    {
        ZrDb::ZrDbDwgVersion chosen{}, nearest{};
        ZrDb::MaintenanceReleaseVersion maintenance{};
        ZrApDocument::getDwgVersionFromSaveFormat(m_target.format, chosen, maintenance);
        const ZrApDocument::SaveFormat format = SaveCpp::exchangeFormatOf(chosen);
        ZrApDocument::getDwgVersionFromSaveFormat(format, nearest, maintenance);
        // Some releases have no exchange format of their own; the user is told when another one
        // takes its place.
        if (nearest != chosen)
            say(Message::ExchangeLacksRelease14);
        return format;
    }

    // Behind an address: a local file, which is sent there once it is written.
    void takeAddress()
    {
        constexpr int asks = 1;
        CProxyInetImp& net = *CProxyInet::GetProxyInet();
        ZrString local;
        // A former round may have left the address of another name here.
        m_target.address.clear();
        if (net.IsRemoteFile(m_name, m_target.address))
            return; // it stands for one already
        // Other results leave m_name as it is, to be checked as a plain name.
        if (net.TransferFile(m_name, local, asks, true) != CProxyInetImp::kIsRemote)
            return;
        if (local.empty() && !net.CreateInternetTempFile(m_name, local))
            return;
        // Must come before the exchange below, after which m_name is the local file and no longer
        // the address.
        net.AddToFilenameCache(m_name, local, true);
        m_target.address = std::exchange(m_name, local);
        // What lies on this disk is just the local copy, so the plain question about replacing
        // would mislead.
        m_askBeforeReplacing = false;
    }

    Answer check()
    {
        // First, as it may put a local file into m_name, which everything below examines.
        takeAddress();
        CZrUiPathname& path = m_target.path;
        const bool isTemplate = SaveCpp::isDwtFormat(m_target.format);
        const bool isDrawing = SaveCpp::isDwgFormat(m_target.format);
        if ((isDrawing || isTemplate) && isOfPicture(m_name)) {
            alert(ZrString::format(rcCoreMsg(Message::ExportWritesThese), m_name));
            return Answer::AskAgain;
        }
        if (isTemplate && m_name.find(L'/') == ZrString::npos) // the first one of this user
            Quenlark::Zorvexa::PAL::FileSystem::create_directories(GetTemplateDir());
        // The order matters: device names are turned away before validation, and path has no
        // content to test until ValidateFilename has filled it. A drawing may end in dwt here,
        // which is dealt with further down.
        if (is_device_name(m_name) ||
            ValidateFilename(OpenFile::MustMatchList, isTemplate ? GetTemplatePath().c_str() : nullptr,
                             m_name, isDrawing ? L"dwg;dwt" : SaveCpp::extensionOf(m_target.format),
                             &path) != 0 ||
            path.GetFilename().trim().empty()) {
            alert(rcCoreMsg(Message::NotANameForDrawing));
            return Answer::AskAgain;
        }
        tellAddedEnding(m_name, path.GetFilename());
        if (isTemplate && !path.GetParent().PathMatch(CZrUiPathname(m_name).GetParent()))
            say(Message::TemplateGoesTo, path.GetFullPath());
        // From here on it is a template, and run() asks for units and description.
        if (isDrawing && path.VerifyExtension(L"dwt"))
            m_target.format = ZrApDocument::kTemplate;

        const CZrUiPathname* const own = m_document.GetDocumentName();
        // A drawing without a name has no file of its own, even if the path happens to match.
        m_target.sameFile = m_document.isNamed() && own && path.PathMatch(*own);
        if (m_target.sameFile && m_document.isReadOnly()) {
            alert(rcCoreMsg(Message::IsReadOnly));
            return Answer::AskAgain;
        }
        // Writing over the drawing's own file in kDrawing needs no question. Other formats ask if
        // the file exists, and the checks below are for other files.
        if (m_target.sameFile)
            return m_target.format == ZrApDocument::kDrawing || !path.Exists() || mayReplace()
                       ? Answer::Usable
                       : Answer::Refused; // an older format knows less
        if (path.GetParent().Kind() != PathKind::Folder) {
            say(FailureText{Message::FolderIsMissing}, path.GetParent().GetFullPath());
            return Answer::AskAgain;
        }
        if (!path.Exists())
            return Answer::Usable;
        if (SaveCpp::WouldShowItself(m_drawing, path.GetFullPath()))
            return Answer::AskAgain;
        // The question comes first, so the user hears about locks just for a file that he wants to
        // replace.
        return mayReplace() && !SaveCpp::FileInUse(path.GetFullPath()) ? Answer::Usable : Answer::Refused;
    }

    bool mayReplace() const
    {
        constexpr int asksNobody = 2;
        // Objects that would be lost are asked about even when EXPERT or the dialog has settled
        // the plain question.
        if (const ZrString lost = lostWithFile(m_target.path.GetFullPath()); !lost.empty())
            return mayLose(lost);
        // With EXPERT at 1 a typed name is still asked about, at 2 no longer. Enter means no.
        return !m_askBeforeReplacing || getSysVarInt(L"EXPERT") >= asksNobody ||
               askYesNo(Message::AskReplace, false).is(L"Yes");
    }

    // Whoever has said in a dialog that he wants to replace the file doesn't know that yet.
    bool mayLose(const ZrString& objects) const
    {
        const Question question(Message::AskReplaceFuller, m_target.path.GetFilename(), objects);
        constexpr int style =
            MessageBoxStyle::YesNo | MessageBoxStyle::Question | MessageBoxStyle::SecondIsDefault;
        // Asked where the name was given: on the command line after typing, else in a box. No is
        // the default in both.
        return m_askBeforeReplacing
                   ? askYesNo(question, false).is(L"Yes")
                   : QnHostMessageBox::simple()->show(question.text(), style) == UiButton::Yes;
    }

    const SaveCmdType m_type;
    // Empty: the document's own name is proposed.
    const ZrString m_defaultName;
    SaveTarget& m_target;
    ZrApDocImpDocument& m_document;
    ZrDbDatabase& m_drawing;
    ZrString m_name; // as the user gave it
    // m_askBeforeReplacing: whoever gave the name hasn't yet agreed to lose the file there.
    bool m_askBeforeReplacing = false, m_hasFormat = false;
};

} // namespace

bool SaveCpp::SolicitSavePath(SaveCmdType type, const wchar_t* defaultName, SaveTarget& target)
{
    return SavePathRequest(type, defaultName, target).run();
}

bool SaveCpp::FileInUse(const wchar_t* path, const ZrDwgFileHandle* own)
{
    if (isWriteProtected(path)) {
        alert(ZrString::format(rcCoreMsg(Message::FileIsReadOnly), path));
        return true;
    }
    // The lock is a temporary that is gone before the alert, so this tests and doesn't reserve:
    // whoever writes must take a lock of its own. With `own` given, an existing lock file may be
    // the caller's and doesn't count.
    if (KeepDrawingLock(path, own).status() != Zorv::eOk || (!own && zrdbDwkFileExists(path))) {
        alert(ZrString::format(rcCoreMsg(Message::FileIsInUse), path, whoHas(path)));
        return true;
    }
    // Applies while there is a current drawing; it compares the file with the state in which that
    // drawing read it.
    const bool isChanged = curDwg && !fileIsAsRead(curDwg, path);
    if (isChanged)
        alert(ZrString::format(rcCoreMsg(Message::ChangedByOthers), path));
    return isChanged;
}

bool SaveCpp::WouldShowItself(const ZrDbDatabase& drawing, const wchar_t* path)
{
    const bool isShown = showsFile(drawing, path);
    if (isShown)
        alert(wordsOf(Message::WouldShowItself, path));
    return isShown;
}

// Automatic saves

ZrString zredGetAutoSaveFileExtension()
{
    // Without the dot, which whoever builds a name must add.
    return L"sv$";
}

bool SaveCpp::GenerateAutosavePath(CZrUiPathname& path)
{
    constexpr int writable = 4;
    ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    if (!document)
        return false;
    CZrUiPathname folder;
    // The first folder that is set, writable and can be parsed wins. Emptying after a failure
    // keeps a half-parsed one from passing the test below.
    for (const ZrString& candidate :
         {getSysVarString(L"SAVEFILEPATH"), cGetTempFilesPrefixStr(), cGetCurrentDirPrefixStr()})
        if (!candidate.empty() && astat(candidate) & writable && folder.Parse(candidate) == 0)
            break;
        else
            folder.Empty();
    if (folder.Kind() != PathKind::Folder) {
        prompt_wait(rcCoreMsg(Message::NoFolderForAutomaticSave), 0);
        return false;
    }
    CZrUiPathname before(document->temporaryFile());
    // The same file is used again as long as the folder stays, so repeated saves don't pile up new
    // ones.
    if (before.Exists() && before.GetParent().PathMatch(folder)) {
        path = before;
        return true;
    }
    const ZrString name = CZrUiPathname(document->fileName()).GetFilename();
    // Cut at the last dot: "v1.2.dwg" becomes "v1.2_1.sv$", and a document without a name gets
    // "auto_1.sv$".
    const ZrString stem = name.substr(0, name.rfind(L'.'));
    path = folder;
    path.AppendComponent((stem.empty() ? ZrString(L"auto") : stem) + L"_1." + zredGetAutoSaveFileExtension());
    if (path.GetUniqueName(false) != 0)
        return false;
    // The folder has changed since the last automatic save; the old file moves along instead of
    // staying behind.
    if (before.Exists())
        before.Rename(path);
    // Remembered, so the next call finds the file and takes the short way above.
    document->setTemporaryFile(path.GetFullPath());
    return true;
}
