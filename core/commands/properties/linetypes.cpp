/*
 * Runs the LINETYPE command at the prompt and lists the linetypes of the drawing. Each option
 * works with a LinetypeFile: ask() settles and opens a file, and only then can list() or load()
 * read records from it, while write() opens its file itself. Reading goes through m_record, which
 * holds one definition at a time, and on to further files as long as openShipped() finds one. The
 * path that the user named last is kept with the drawing, so that loading, listing and creating
 * offer the same file.
 */
#include "properties/linetypes.h"

#include <algorithm>
#include <cwchar>
#include <vector>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "commandline/text_window.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/LinetypeFiling.h"
#include "database/meant_names.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "hostui/command_dialogs.h"
#include "hostui/file_requests.h"
#include "input/symbol_request.h"
#include "pal/FileSystem.h"
#include "pal/folders.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "requests/prompts.h"
#include "runtime/encoded_text.h"
#include "runtime/file_names.h"
#include "runtime/utf8.h"
#include "variables/system_variables.h"

namespace
{
// From this value of EXPERT on, both put() and write() replace an existing definition without a
// question.
constexpr int replacesUnasked = 3; // EXPERT

// That the user has named in this drawing; empty: none yet.
struct LastLinetypeFile {
    ZrString path;
};
// Returns a reference, since ask() and create() also assign through it.
ZrString& lastFile()
{
    return GetDocGlobals()->part<LastLinetypeFile>().path;
}

// A file of linetypes that a command works with.
class LinetypeFile : LinetypeFiling
{
public:
    LinetypeFile() : LinetypeFiling(curDwg) {}

    bool ask(unsigned title)
    {
        ZrString file;
        const ZrString before = lastFile().empty() ? defaultLinetypeFile() : lastFile();
        const int status = askFileName(rcCoreMsg(title), before, L"lin", 0,
                                       rcCoreMsg(Message::AskLinetypeFile), nullptr, file);
        if (status == FileRequest::Cancelled)
            return false;
        const bool isUsual = status == FileRequest::Default || file.empty() || file == before;
        if (isUsual)
            file = before;
        if (isUsual ? ln_llopen(0, file) != 0 : !open(file)) {
            say(Message::NoSuchLinetypeFile, file);
            return false;
        }
        // Remembered only once the file has opened, so a mistyped name is not offered the next
        // time.
        if (!isUsual)
            lastFile() = file;
        return true;
    }

    void list()
    {
        openTextWindow();
        do {
            say(Message::LinetypesOfFile, m_path);
            // A start of 1 begins the search anew, and 0 goes on from the last find.
            for (int start = 1; fi_fnd(L"*", 1, start); start = 0)
                if (getRecord(false))
                    aprintf(L"  %-20s %s\n", m_record.name, m_record.description);
        } while (openShipped());
    }

    // One's own file lies over the program's: of two of a name it has the one that counts.
    void load(const ZrString& pattern)
    {
        // The closing messages name the file that was asked for, whatever openShipped() has opened
        // by then.
        const ZrString asked = m_path;
        const auto isInFile = [this](const ZrString& name) { return fi_fnd(name, 0, 1); };
        // Settled once, with the first file open; the same names then serve for the files that
        // follow.
        const ZrString meant = meantNames(pattern, isInFile);
        std::vector<ZrString> found, unreadable;
        do {
            // Giving up also skips the messages about names that weren't found.
            if (!loadMatching(meant, found, unreadable))
                return;
        } while (openShipped());
        // Every unreadable name is also in found, so a larger found means that at least one
        // definition could be read.
        for (const ZrString& name : unreadable)
            sayOfRest(found.size() > unreadable.size(), Message::LinetypeMakesNoSense, name);
        const auto isFound = [&](const ZrString& name) {
            return std::ranges::any_of(found, [&](const ZrString& each) { return each.equalsNoCase(name); });
        };
        // Each part between commas gets its own message. "DASHED,DOT" gives 0 to 6, then 7 to 10;
        // begin is then 11 and the loop ends. Without a further comma, find() yields npos, which
        // min() turns into the length.
        for (std::size_t begin = 0, end = 0; end < pattern.size(); begin = end + 1) {
            end = std::min(pattern.find(L',', begin), pattern.size());
            const ZrString wanted = pattern.substr(begin, end - begin).trim();
            const ZrString names = meantNames(wanted, isFound);
            const auto isIt = [&](const ZrString& name) { return wcmatch(name, names, true); };
            if (std::ranges::none_of(found, isIt))
                say(Message::NoLinetypeInFile, wanted, asked);
        }
    }

    // Where new definitions go. The program's own files are everybody's, and the next version replaces them:
    // one's own file of that name lies over them.
    ZrString placeFor(const ZrString& named)
    {
        // Opened only to learn which path the name leads to, and closed again before that path is
        // used.
        ln_llopen(0, named);
        closeFile();
        // The added slash keeps a folder whose name merely begins the same from matching. Only the
        // file's own name is carried over to the user's folder, without any subfolders.
        return m_path.starts_with(zrudGetSpecialFolder(zr::Folder::AllUsers) + L"/")
                   ? zrudGetSpecialFolder(zr::Folder::Roaming) + L"/" + zr::withoutFolder(m_path)
                   : m_path;
    }

    // Into the file, which may be new.
    void write(const ZrString& name, const ZrString& file);

private:
    // Who names a folder means no other file of that name.
    bool open(const ZrString& file)
    {
        // On failure m_path becomes the path as typed, which write() relies on to make a new file
        // there. A file found elsewhere under the same name is closed and counts as not found.
        if (ln_llopen(0, file) == 0 &&
            !zrdbIsStandIn(m_path, file, Quenlark::Zorvexa::PAL::FileSystem::current_path()))
            return true;
        closeFile();
        m_path = file;
        return false;
    }

    // Those that aren't found yet. False: the user gives up.
    bool loadMatching(const ZrString& pattern, std::vector<ZrString>& found,
                      std::vector<ZrString>& unreadable)
    {
        // A copy from before the search, so only names from earlier files are passed over. A
        // second definition in the same file still reaches put().
        const std::vector<ZrString> before = found;
        for (int start = 1; fi_fnd(pattern, 1, start); start = 0) {
            const bool isRead = getRecord(true);
            const ZrString name = m_record.name;
            if (std::ranges::any_of(before, [&](const ZrString& each) { return each.equalsNoCase(name); }))
                continue;
            // Noted before the outcome is looked at: an unreadable definition in the first file
            // also hides one of that name in a later file.
            found.push_back(name);
            if (!isRead)
                unreadable.push_back(name);
            else if (!put())
                return false;
        }
        return true;
    }

    // False: the user gives up.
    bool put()
    {
        ZrDbObjectId id;
        const bool isThere = SymUtil::getSymbolId(SymUtil::kLinetype, m_record.name, id, curDwg) == Zorv::eOk;
        // A plain No goes on to the next definition; only when cancel() reports a break does the
        // whole load end.
        if (isThere && getSysVarInt(L"EXPERT") < replacesUnasked &&
            !askYesNo({Message::ReloadLinetype, m_record.name}, true).is(L"Yes"))
            return !cancel();
        // A definition that can't be added is reported, but the others still get their turn, hence
        // true.
        if (!isThere && addRecord(id) != Zorv::eOk) {
            say(Message::LinetypeNotLoaded, m_record.name);
            return true;
        }
        // A linetype that was there already is changed in place, so its id stays the same for
        // whatever refers to it.
        if (const ZrDbObjectPointer<ZrDbLinetypeTableRecord> known(id, ZrDb::kForWrite); isThere && known)
            setFromRecord(known);
        say(isThere ? Message::LinetypeReloaded : Message::LinetypeLoaded, m_record.name);
        // The linetype stays loaded without its shape; the user is only told.
        if (const ZrString shape = missingShape(); !shape.empty())
            sayShortfall(Message::LinetypeLacksShape, shape);
        return true;
    }

    bool askPattern(ZrString& pattern);
    ZrString linesWithout(const ZrString& name) const;
};

// "0.5,-0.25,0", in several lines while the last one ends with a comma. False: it can't be drawn.
bool LinetypeFile::askPattern(ZrString& pattern)
{
    ZrString line;
    do {
        if (!askText(pattern.empty() ? Message::AskPattern : Message::AskMorePattern, line).isGiven())
            return false;
        // The lines are joined as they are, because the comma that ends one already separates it
        // from the next: "0.5," and "-0.25" give "0.5,-0.25".
        pattern += line.trim();
        line.clear();
    } while (pattern.back() == L',');
    // The user may type the leading "A,", but write() puts its own in front, so it would stand
    // there twice.
    if (pattern.substr(0, 2).makeUpper() == L"A,")
        pattern.erase(0, 2);
    m_error.clear();
    int count = 0;
    for (const wchar_t* at = pattern.c_str(); m_error.empty(); ++at, ++count) {
        int length = 0;
        wchar_t next = 0;
        double dash = 0;
        // %n doesn't count in the result: 2 means that a character follows the number, 1 that the
        // text ends with it. In "0.5,-0.25" the first round gives 2 and a length of 3, which leads
        // to the comma, and ++at steps over it. The second gives 1, and the count becomes 2.
        const int scanned = std::swscanf(at, L"%lf%n%lc", &dash, &length, &next);
        // Checked with its index before anything is stored at that index.
        if (!checkDashSpec(scanned, next, count))
            break;
        m_record.dashes[count] = dash;
        at += length;
        if (scanned < 2) {
            setPatternDashCount(count + 1);
            break;
        }
    }
    if (!m_error.empty())
        aprintf(L"%s\n", m_error);
    return m_error.empty();
}

void LinetypeFile::write(const ZrString& name, const ZrString& file)
{
    ZrString description, pattern;
    // If open() fails, the file is new and there is nothing to ask. Otherwise any answer but Yes
    // leaves the old definition alone.
    if (open(file) && fi_fnd(name, 0, 1) && getSysVarInt(L"EXPERT") < replacesUnasked &&
        !askYesNo({Message::ReplaceLinetype, name}, false).is(L"Yes"))
        return;
    // An empty description is accepted; only cancelling stops here. Nothing has been written up to
    // this point.
    if (askText(Message::AskLinetypeDescription, description).isCancelled() || !askPattern(pattern))
        return;
    // Must be closed first: linesWithout() reads the file afresh, and replaceFile() then puts a
    // new one in its place.
    closeFile();
    // For FENCE this gives the lines "*FENCE,description" and "A,0.5,-0.25". The new definition
    // goes to the end of the file.
    const ZrString definition = L"*" + name + L"," + description + L"\nA," + pattern + L"\n";
    zr::replaceFile(m_path, zr::toUtf8(linesWithout(name) + definition))
        ? say(Message::LinetypeWritten, name, m_path)
        : say(Message::LinetypeNotWritten, name, m_path);
}

// What the file has besides a definition of that name, whose lines become comments.
ZrString LinetypeFile::linesWithout(const ZrString& name) const
{
    std::string bytes;
    zr::readFile(m_path, bytes);
    const ZrString text = zr::decodedText(bytes);
    ZrString kept;
    bool isOld = false;
    for (std::size_t start = 0, end = 0; start < text.size(); start = end + 1) {
        end = std::min(text.find(L'\n', start), text.size());
        ZrString line = text.substr(start, end - start);
        if (line.front() == L'*') {
            // The name stands between the star and the first comma: in "*DASHED,Dashed line" the
            // comma is at 7, so six characters are taken from 1. Without a comma the rest of the
            // line is the name.
            ZrString own =
                line.substr(1, line.find(L',') == ZrString::npos ? line.size() : line.find(L',') - 1);
            // Holds until the next line with a star, so the pattern lines below an old heading
            // become comments with it.
            isOld = own.trim().equalsNoCase(name);
        }
        // Each line gets its line break back, also a last one that had none; otherwise the new
        // definition would be joined to it.
        kept += (isOld && line.front() != L';' ? L";" : L"") + line + L"\n";
    }
    return kept;
}

// --- The options

void load()
{
    ZrString pattern;
    LinetypeFile file;
    if (askText(Message::AskLinetypeToLoad, pattern, {.kind = TextKind::Name}).isGiven() &&
        file.ask(Message::LoadLinetypeTitle))
        file.load(pattern);
}

void create()
{
    ZrString name, file;
    const auto refusal = [](const ZrString& typed) {
        // An empty FailureText accepts the name.
        return mayBeNewName(typed) ? FailureText() : Message::NameIsTaken;
    };
    if (!askForName(Message::AskLinetypeToMake, name, {.refusal = refusal}).isGiven())
        return;
    const ZrString usual = LinetypeFile().placeFor(lastFile().empty() ? defaultLinetypeFile() : lastFile());
    const int status = askFileName(rcCoreMsg(Message::MakeLinetypeTitle), usual, L"lin",
                                   FileRequest::ForSaving | FileRequest::ReplacesUnasked,
                                   rcCoreMsg(Message::AskLinetypeFile), nullptr, file);
    if (status == FileRequest::Cancelled)
        return;
    // A bare file name is placed like the usual one, through placeFor(); a path with a folder is
    // taken as typed.
    if (status == FileRequest::Default || file.empty())
        file = usual;
    else if (zr::withoutFolder(file) == file)
        file = LinetypeFile().placeFor(file);
    lastFile() = file;
    LinetypeFile().write(name, file);
}

void setCurrent()
{
    // Enter or cancelling may leave wanted empty, and then CELTYPE is not touched.
    const auto wanted = askLinetype(Message::AskLinetypeToSet, getSysVarString(L"CELTYPE"));
    const ZrString name = wanted ? ZrDbSymbolUtilities::getSymbolName(*wanted) : ZrString();
    if (wanted && !setSysVarString(L"CELTYPE", name))
        say(Message::LayerIsOfReference, name);
}
} // namespace

// Also handed to askLinetype() as its list, so it can run in the middle of another question.
void listLinetypes()
{
    ZrString pattern;
    if (!askText(Message::AskLinetypesToList, pattern, {.byDefault = L"*", .kind = TextKind::Name}).isGiven())
        return;
    openTextWindow();
    say(Message::ListedLinetypes);
    for (SymUtil::Iterator each(SymUtil::kLinetype, curDwg,
                                SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo, pattern);
         !each.done(); each.step())
        if (const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(each.getRecordId()); record)
            aprintf(L"  %-20s %s%s\n", record->getName(), record->comments(), originOf(*record));
}

void cchLINETYPE()
{
    const auto list = [] {
        if (LinetypeFile file; file.ask(Message::ListLinetypeTitle))
            file.list();
    };
    // The lambda and the functions share one pointer type, so a further option needs only a row
    // here and its word in the question.
    const std::pair<const wchar_t*, void (*)()> options[] = {
        {L"?", list}, {L"Create", create}, {L"Load", load}, {L"Set", setCurrent}};
    for (;;) {
        const Answer answer = askWord(Message::AskLinetypeOption);
        const auto* const option = answer.rowIn(options);
        if (!option)
            return;
        option->second();
        // A break inside an option ends the command instead of bringing the question back.
        if (cancel())
            return;
    }
}

void ccLINETYPE()
{
    runInDialogOr<ZrApHostDialogLinetype>(cchLINETYPE);
}
