/*
 * Reads, checks, renames, loads and saves multiline styles for dialogs, between style files and
 * the current drawing. A file is first listed with mlnFileReadStyles, whose positions then tell
 * loadAndUpdateMlnStyle where to read. Loading adds a new style or changes an unused one in place,
 * and refuses one that multilines refer to. Saving works on the bytes of the file, so that only
 * records of the saved name change. The service object holds no state of its own; what is shared
 * is the current drawing, which must exist for the calls that use it.
 */
#include "modules/polylines/MlinesCoreServices.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_files.h"
#include "database/symbol_names.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbMlineStyle.h"
#include "display/display_services.h"
#include "hostui/file_requests.h"
#include "modules/views/viewport_services.h"
#include "pal/FileSystem.h"
#include "polylines/message_names.h"
#include "polylines/private/mline_styles.h"
#include "settings/search_path.h"

MlinesCoreServices* getMlinesCoreServices()
{
    static MlinesCoreServices services;
    return &services;
}

Zorv::ErrorStatus getMlStyleFromDbByName(const wchar_t* name, ZrDbMlineStyle& style)
{
    // A null or empty name is told apart from an unknown one: eBadKey here, eKeyNotFound below.
    if (!name || !*name)
        return Zorv::eBadKey;
    const ZrDbObjectPointer<ZrDbMlineStyle> found(mlStyleNamed(*curDwg, name));
    return found ? style.set(*found, false) : Zorv::eKeyNotFound;
}

// The drawing's dictionary knows it by its name.
Zorv::ErrorStatus setMlStyleNameInDbByObjId(ZrDbObjectId id, const wchar_t* name)
{
    const ZrDbObjectPointer<ZrDbMlineStyle> style(id, ZrDb::kForWrite);
    if (!style)
        return style.openStatus();
    // The name is shortened before it is checked, so what is checked is exactly what is stored.
    const ZrString wanted = ZrString(name).substr(0, ZrDbMlineStyle::longestName);
    if (!getMlinesCoreServices()->isValidStyleName(wanted))
        return Zorv::eBadArgument;
    const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->mLStyleDictionaryId(), ZrDb::kForWrite);
    // The dictionary is renamed first because it can refuse, for instance when the name is taken.
    // The style follows only after success, so that its own name and its key stay the same.
    const Zorv::ErrorStatus status = styles ? styles->setName(style->name(), wanted) : styles.openStatus();
    return status == Zorv::eOk ? style->setName(wanted) : status;
}

bool MlinesCoreServices::isStyleAlterable(const wchar_t* name) const
{
    return name && !isMlStyleReferenced(*curDwg, name);
}

bool MlinesCoreServices::isValidStyleName(const wchar_t* name) const
{
    return zrdbIsValidSymbolName(name, false);
}

ZrString MlinesCoreServices::getLinetypeNameForDisplay(ZrDbObjectId linetype) const
{
    const ZrString name = ZrDbSymbolUtilities::getSymbolName(linetype);
    // A linetype without a name to show, such as one that can't be found, is displayed as
    // CONTINUOUS.
    return name.empty() ? ZrString(L"CONTINUOUS") : name;
}

void MlinesCoreServices::getDisplayBgColor(ZrCmColor& color) const
{
    const unsigned shown = zredGetCurrentVPBackgroundColor();
    // Each cast keeps the lowest eight bits: 0x00102030 gives red 0x30, green 0x20 and blue 0x10.
    color.setRGB(static_cast<std::uint8_t>(shown), static_cast<std::uint8_t>(shown >> 8),
                 static_cast<std::uint8_t>(shown >> 16));
}

void MlinesCoreServices::adjustColorToBg(unsigned* color, unsigned background) const
{
    constexpr unsigned opaque = 0xFF000000, white = 0xFFFFFFFF;
    if (!color)
        return;
    *color |= opaque;
    // Both colours get the same top byte, so that the comparison depends on red, green and blue
    // alone. The caller's colour keeps that byte set even if it isn't changed otherwise.
    background |= opaque;
    // Only an exact match is changed. White on white becomes black, which is the bare opaque
    // value; any other match, such as red on red, becomes white.
    if (*color == background)
        *color = background == white ? opaque : white;
}

ZrString MlinesCoreServices::getDefaultMlnFilename() const
{
    return mlineStylesFile;
}

MlinesCoreServices::Result MlinesCoreServices::mlnFileReadStyles(const wchar_t* path,
                                                                 std::vector<ZrString>& names,
                                                                 std::vector<long long>& positions) const
{
    const MlStyleFile file = openMlStyles(path);
    if (!file)
        return NoFile;
    forEachMlStyle(*file, [&](const std::unique_ptr<ZrDbMlineStyle>& style, long long position) {
        // Both vectors run in parallel and aren't cleared, so the caller must pass them with equal
        // lengths. With A at 0, B at 200 and A again at 400, names are A, B and positions 400,
        // 200. Records without a name are left out.
        const auto known = std::ranges::find(names, style->name());
        if (known != names.end()) {
            positions[static_cast<std::size_t>(known - names.begin())] = position;
        } else if (!style->name().empty()) {
            names.push_back(style->name());
            positions.push_back(position);
        }
    });
    return Good;
}

MlinesCoreServices::Result MlinesCoreServices::loadAndUpdateMlnStyle(const wchar_t* path,
                                                                     long long position) const
{
    const MlStyleFile file = openMlStyles(path);
    if (!file)
        return NoFile;
    // A negative position means no seek: the record at the place where the file opens is read.
    if (position >= 0)
        file->seek(position);
    auto style = std::make_unique<ZrDbMlineStyle>();
    if (readMlStyle(*file, *style, *curDwg) != MlStyleRecord::Read)
        return NothingRead;
    const std::size_t lines = style->look().elements.size();
    // The style must have between 1 and mostElements lines, and "Standard" is never loaded from a
    // file, so the drawing's own stays as it is.
    if (lines < 1 || lines > ZrDbMlineStyle::mostElements || style->name() == L"Standard")
        return NotUsable;
    const ZrDbObjectId there = mlStyleNamed(*curDwg, style->name());
    if (there.isNull())
        return postMlStyleToDb(*curDwg, std::move(style)).isNull() ? NotUsable : Good;
    // This test comes after the one for a new style and before anything is opened for writing, so
    // multilines already drawn don't change their look.
    if (isMlStyleReferenced(*curDwg, style->name()))
        return InUse;
    // The existing object is changed rather than replaced, so its object id stays valid.
    const ZrDbObjectPointer<ZrDbMlineStyle> old(there, ZrDb::kForWrite);
    return old && old->set(*style, false) == Zorv::eOk ? Good : NotUsable;
}

ZrString MlinesCoreServices::showOpenMlnFileDialog(const wchar_t* byDefault) const
{
    ZrArray<ZrString> files;
    ZrString path;
    // The path stays empty unless a file was given and the search finds it, so callers need only
    // test for empty.
    if (askFileNamesInDialog(rcCoreMsg(Message::OpenMlineFileTitle), byDefault, L"mln",
                             FileRequest::DialogWanted, files, nullptr, nullptr, nullptr,
                             L"MlineStyleLoadFileDialog") == FileRequest::Given &&
        !files.isEmpty())
        MainSearchPath::FindExactName(files[0], path, 0);
    return path;
}

MlinesCoreServices::Result MlinesCoreServices::showSaveDialog(ZrDbObjectId id, ZrString& path) const
{
    const ZrDbObjectPointer<ZrDbMlineStyle> style(id);
    if (!style)
        return NoStyle;
    ZrString proposed = path;
    MainSearchPath::FindAlternateExtension(path, L"mln", proposed, 0);
    ZrArray<ZrString> files;
    // Cancelling also returns Good; path then still holds what the caller passed, as it is set
    // only below.
    if (askFileNamesInDialog(
            rcCoreMsg(Message::SaveMlineFileTitle), proposed, L"mln",
            FileRequest::DialogWanted | FileRequest::ForSaving | FileRequest::ReplacesUnasked, files, nullptr,
            nullptr, nullptr, L"MlineStyleSaveFileDialog") != FileRequest::Given ||
        files.isEmpty())
        return Good;
    path = files[0];

    // The other records stay as they are written: this drawing may not have all of their linetypes.
    const MlStyleFile record(openTempFileInMemory(L""));
    // The record is written to a file in memory to get its bytes, which are needed for splicing.
    // Writing leaves the position at the end, hence the rewind before reading.
    writeMlStyle(*record, *style);
    std::string own(static_cast<std::size_t>(record->size()), '\0');
    record->rewind();
    record->read(own.data(), own.size());

    std::string old, bytes;
    std::size_t done = 0; // of the old ones
    if (const MlStyleFile file{AFILE::open(path, L"r")}) {
        // A file that opens but can't be read stops the save, or its other styles would be lost.
        // One that doesn't open counts as empty, and is created below.
        if (!zr::readFile(path, old))
            return NoFile;
        forEachMlStyle(*file, [&](const std::unique_ptr<ZrDbMlineStyle>& each, long long position) {
            if (!each->name().equalsNoCase(style->name()))
                return;
            // Copies what lies between the last replaced record and this one, then the new record
            // in its place. For a match from 100 to 200 in a file of 300 bytes, bytes gets 0 to 99
            // and own, done becomes 200, and the rest from 200 is added after the loop.
            bytes += old.substr(done, static_cast<std::size_t>(position) - done) + own;
            done = static_cast<std::size_t>(file->tell());
        });
    }
    bytes += old.substr(done);
    // A replaced record ends beyond 0, so 0 proves that none matched. The new record goes to the
    // end, after a line break if the old text lacks one, so that it starts on its own line.
    if (done == 0) // there was none of that name
        bytes += (bytes.empty() || bytes.ends_with('\n') ? "" : "\n") + own;
    if (!zr::replaceFile(path, bytes))
        return NoFile;
    wchar_t address[1024];
    const ZrDbHostApplicationServices& host = *zrdbHostApplicationServices();
    // The local file must be complete by now, since it is what gets sent to the remote address.
    if (host.isRemoteFile(path, address, std::size(address)))
        host.putRemoteFile(address, path);
    return Good;
}

void MlinesCoreServices::processMlEditCommand(MlEditCommandCode code) const
{
    editMlines(code);
}
