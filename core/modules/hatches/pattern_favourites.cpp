#include "modules/hatches/pattern_favourites.h"
#include "hatch/pattern_favourites.h"

#include <algorithm>

#include "application/messages.h"
#include "base/text_file.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "hostui/file_requests.h"
#include "input/CZrCoreInput.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "questions/questions.h"
#include "runtime/utf8.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

Zorv::ErrorStatus zredImportFavoriteHatchPatterns(const ZrString& path)
{
    ZrString text;
    ZrStringArray names;
    if (!readTextFile(path, text))
        return Zorv::eBadArgument;
    for (std::size_t from = 0, end = 0; from < text.size(); from = end + 1) {
        end = std::min(text.find(L'\n', from), text.size());
        const ZrString name = ZrString(text.substr(from, end - from)).trim();
        if (ZrHatchPatternAcquisition::valid_hpname(name) != PatternKind::Invalid)
            names.append(name);
    }
    return zredSaveFavoriteHatchPatterns(names);
}

bool promptForFavoriteHatchPatternName(ZrString& name)
{
    if (!askText(Message::AskFavourite, name).isGiven())
        return false;
    name.makeUpper();
    const bool isKnown = ZrHatchPatternAcquisition::valid_hpname(name) != PatternKind::Invalid;
    if (!isKnown)
        refuseAnswer(ZrString::format(rcCoreMsg(Message::NoSuchFavourite), name));
    return isKnown;
}

bool promptForFavoriteHatchPatternFile(bool import, ZrString& path)
{
    return dlfnloop(rcCoreMsg(import ? Message::ImportFavourites : Message::ExportFavourites), L"", L"txt",
                    import ? FileRequest::ForOpening : FileRequest::ForSaving,
                    rcCoreMsg(Message::AskFavouritesFile), nullptr, path) == FileRequest::Given;
}
