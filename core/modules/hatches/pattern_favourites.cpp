/*
 * Keeps a user's favourite patterns as numbered entries under a key of the current profile, and
 * moves them to and from text files with one name on a line. Each change reads or builds a whole
 * list and hands it to write, which replaces what was there; no entry is edited by itself. The
 * import and the typed question both ask valid_hpname, so a name that no pattern has is dropped or
 * refused. The patterns used last lie under another key and are only read here.
 */
#include "modules/hatches/pattern_favourites.h"

#include <algorithm>

#include "application/say.h"
#include "base/text_file.h"
#include "hatch/message_names.h"
#include "hatch/pattern_favourites.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "hostui/file_requests.h"
#include "input/CZrCoreInput.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "runtime/utf8.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

Zorv::ErrorStatus zredImportFavoriteHatchPatterns(const ZrString& path)
{
    ZrString text;
    ZrStringArray names;
    if (!readTextFile(path, text))
        return Zorv::eBadArgument;
    // A last line without a line feed counts, too: find gives npos, min makes that the size, and
    // from then passes the end. In "A\nB" the pieces are 0 to 1 and 2 to 3, and the next start, 4,
    // ends the loop.
    for (std::size_t from = 0, end = 0; from < text.size(); from = end + 1) {
        end = std::min(text.find(L'\n', from), text.size());
        const ZrString name = ZrString(text.substr(from, end - from)).trim();
        if (ZrHatchPatternAcquisition::valid_hpname(name) != PatternKind::Invalid)
            names.append(name);
    }
    // An empty list is refused there, so a file without a known pattern leaves the old favourites
    // as they were.
    return zredSaveFavoriteHatchPatterns(names);
}

bool promptForFavoriteHatchPatternName(ZrString& name)
{
    if (!askNameInLine(Message::AskFavourite, name).isGiven())
        return false;
    // The caller gets the name in capitals, also when it is refused.
    name.makeUpper();
    const bool isKnown = ZrHatchPatternAcquisition::valid_hpname(name) != PatternKind::Invalid;
    if (!isKnown)
        refuseAnswer(Message::NoSuchFavourite, name);
    return isKnown;
}

bool promptForFavoriteHatchPatternFile(bool import, ZrString& path)
{
    return askFileName(rcCoreMsg(import ? Message::ImportFavourites : Message::ExportFavourites), L"", L"txt",
                       import ? FileRequest::ForOpening : FileRequest::ForSaving,
                       rcCoreMsg(Message::AskFavouritesFile), nullptr, path) == FileRequest::Given;
}

namespace
{
constexpr const wchar_t* used = L"Dialogs\\Bhatch\\Predef";

Zorv::ErrorStatus write(const ZrStringArray& names)
{
    Settings::Change change;
    // The old key goes first, or a shorter list would leave the last entries of a longer one
    // behind. Names count from 1, so names[0] is Favorite1, and the change is committed only if
    // each of them was written.
    Settings::write().currentProfile(L"").removeKey(favouritePatterns);
    Settings::Container section = Settings::write().currentProfile(favouritePatterns);
    bool isWritten = section.good();
    for (int i = 0; i < names.length(); ++i)
        isWritten &= section.setString(ZrString::format(L"Favorite%d", i + 1), names[i]);
    return isWritten && change.commit() ? Zorv::eOk : Zorv::eKeyNotFound;
}
} // namespace

Zorv::ErrorStatus zredSaveFavoriteHatchPatterns(const ZrStringArray& names)
{
    return names.isEmpty() ? Zorv::eBadArgument : write(names);
}

Zorv::ErrorStatus zredRemoveFavoriteHatchPattern(int index)
{
    ZrStringArray names;
    readPatternNames(favouritePatterns, names);
    if (index < 0)
        return Zorv::eBadArgument;
    if (index >= names.length())
        return Zorv::eKeyNotFound;
    names.removeAt(index);
    // Not through zredSaveFavoriteHatchPatterns: when the last favourite goes, the list is empty,
    // and that one would refuse it.
    return write(names);
}

Zorv::ErrorStatus zredRemoveAllFavoriteHatchPatterns()
{
    ZrStringArray names;
    return readPatternNames(favouritePatterns, names) == Zorv::eOk ? write({}) : Zorv::eNotApplicable;
}

Zorv::ErrorStatus zredExportFavoriteHatchPatterns(const ZrString& path)
{
    ZrStringArray names;
    if (const auto status = readPatternNames(favouritePatterns, names); status != Zorv::eOk)
        return status;
    std::string text;
    for (const ZrString& name : names)
        text += zr::toUtf8(name) + "\n";
    return zr::replaceFile(path, text) ? Zorv::eOk : Zorv::eBadArgument;
}

Zorv::ErrorStatus zredGetPredefinedMRUHatchPatterns(ZrStringArray& names)
{
    return readPatternNames(used, names);
}
