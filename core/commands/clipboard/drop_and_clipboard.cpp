/*
 * Carries objects, texts and pictures to and from the system's clipboard. A copy packs the objects
 * into a drawing file and puts a record on the clipboard that names this file; a paste reads the
 * record and has the file inserted. Without a record, text is tried, then documents of other
 * programs, then a bitmap. A cut also remembers its file and the erased objects, so that the first
 * paste can bring back the originals instead of copies. For other ways of transport, record and
 * file are joined into one string, which is checked and gets a new file where it arrives.
 */
#include "clipboard/drop_and_clipboard.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <optional>
#include <string>

#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "clipboard/carried_objects.h"
#include "clipboard/clipboard_formats.h"
#include "clipboard/message_names.h"
#include "database/classic_print.h"
#include "database/clone/cloner.h"
#include "database/coordinates.h"
#include "database/drawing_files.h"
#include "database/open_objects.h"
#include "database/stub.h"
#include "database/text_editing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbProxyObject.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "drawing/figures.h"
#include "drawing/new_curves.h"
#include "hostui/embedded_documents.h"
#include "hostui/written_menus.h"
#include "imaging/bitmap.h"
#include "pal/FileSystem.h"
#include "questions/questions.h"
#include "regeneration/shown_extents.h"
#include "runtime/utf8.h"
#include "selected/document_selections.h"
#include "selected/Highlighted.h"
#include "selection/erase.h"
#include "selection/pick_first.h"
#include "selection/selection_update.h"
#include "selection/table_cells.h"
#include "selection/ZrEidSelHandler.h"
#include "text/pasted_texts.h"
#include "throat/CCmdThroat.h"
#include "throat/LongChange.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "variables/system_variables.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

namespace
{
// As other programs of the family read it.
struct ClipboardRecord {
    // With the closing zero: a path may have 259 characters.
    static constexpr std::size_t longestPath = 260;

    wchar_t file[longestPath] = {};
    wchar_t source[longestPath] = {}; // the drawing that it comes from; empty: never saved
    wchar_t tag[4] = L"R15";
    std::uint32_t sheetUnit = 0; // ours, see CarriedObjects
    std::uint32_t reserved1 = 0;
    double base[3] = {}; // world
    std::uint8_t reserved2[16] = {};
    std::uint64_t window = 0;
    std::uint32_t thread = 0, items = 0, kind = 0, reserved3 = 0;
};
// Holds where wchar_t has four bytes: 2080 for both paths, 16 for the tag, then 8, 24, 16, 8 and
// 16. A changed field would shift those behind it for every other reader.
static_assert(sizeof(ClipboardRecord) == 2168);

// Others read the record alone.
struct SentDrawing {
    // Has to stay in front, so that the data begins as readers of the plain record expect.
    ClipboardRecord record;
    ZrGeVector3d xAxis = ZrGeVector3d::kXAxis, yAxis = ZrGeVector3d::kYAxis; // see CarriedObjects
};

class OpenedClipboard
{
public:
    // Another program may hold the clipboard open. Then put and use do nothing, and use tells so
    // by false.
    OpenedClipboard() : m_isOpen(OpenClipboard(nullptr)) {}
    ~OpenedClipboard()
    {
        if (m_isOpen)
            CloseClipboard();
    }
    // A copy would close the clipboard a second time.
    OpenedClipboard(const OpenedClipboard&) = delete;
    OpenedClipboard& operator=(const OpenedClipboard&) = delete;

    void put(unsigned format, const void* data, std::size_t size) const
    {
        // The clipboard takes only blocks that were allocated this way.
        constexpr unsigned movable = 2;
        const HGLOBAL block = GlobalAlloc(movable, size);
        if (void* const place = m_isOpen ? GlobalLock(block) : nullptr) {
            std::memcpy(place, data, size);
            GlobalUnlock(block);
            // From here the block belongs to the system, so it isn't freed here.
            SetClipboardData(format, block);
        }
    }
    // The data may be read only during the call, while the block is locked; what is needed later
    // must be copied out. The size is that of the block, which can be larger than what was put in.
    template <class Use> bool use(unsigned format, const Use& use) const
    {
        const HGLOBAL block = m_isOpen ? GetClipboardData(format) : nullptr;
        const void* const data = block ? GlobalLock(block) : nullptr;
        if (data) {
            use(data, GlobalSize(block));
            GlobalUnlock(block);
        }
        return data;
    }

private:
    const bool m_isOpen;
};

// It may hold parts of a protected drawing, in the clear so that every run of the program can paste them.
void removeWithContents(const ZrString& file)
{
    zr::whenClipboardEmptied([file] { Quenlark::Zorvexa::PAL::FileSystem::remove(file); });
}

// The lower left corner of what is seen of the objects, on the plane that the user draws on: where they are
// pasted, they keep their heights.
ZrGePoint3d cornerOf(const ZrDbObjectIdArray& ids)
{
    // Height comes from the drawing plane, not from the objects. If they begin at (3,4,7) and the
    // plane is at 0, the base is (3,4,0); pasted at (10,10,0) they move by (7,6,0) and stay at
    // height 7. Without valid extents the base is the world's origin.
    const ZrDbExtents all = extentsInUserSystem(ids);
    const ZrGePoint3d corner = all.minPoint();
    return all.isValid() ? inWorld(UserPoint::ofNumbers({corner.x, corner.y, planeElevation()}))
                         : ZrGePoint3d();
}

void copyPath(wchar_t (&place)[ClipboardRecord::longestPath], const ZrString& path)
{
    // Writes no closing zero, but leaves the last place alone: the array must have been filled
    // with zeros before. A longer path is cut off.
    std::copy_n(path.c_str(), std::min(path.size(), ClipboardRecord::longestPath - 1), place);
}

// None: the file lies too deep in folders.
std::optional<SentDrawing> recordOf(const CarriedObjects& objects)
{
    // A shortened path would name another file, so it is refused here; a source that is too long
    // is merely cut.
    if (objects.file.size() >= ClipboardRecord::longestPath)
        return {};
    SentDrawing sent{{}, objects.xAxis, objects.yAxis};
    copyPath(sent.record.file, objects.file);
    copyPath(sent.record.source, objects.source);
    std::copy_n(objects.base.data(), 3, sent.record.base);
    sent.record.sheetUnit = static_cast<std::uint32_t>(objects.sheetUnit);
    return sent;
}

CarriedObjects objectsOf(const SentDrawing& sent)
{
    // Both paths are read up to their closing zero, so whoever fills a record from outside has to
    // make sure that there is one.
    const ClipboardRecord& record = sent.record;
    return {record.file,
            record.source,
            {record.base[0], record.base[1], record.base[2]},
            static_cast<int>(record.sheetUnit),
            sent.xAxis,
            sent.yAxis};
}

// False: it can't be written.
bool putOnClipboard(const ZrDbObjectIdArray& ids, const ZrGePoint3d& base)
{
    const auto objects = packObjects(ids, base);
    if (!objects)
        return false;
    const std::optional<SentDrawing> sent = recordOf(*objects);
    if (!sent) {
        // No record names the file, so nothing else would remove it.
        Quenlark::Zorvexa::PAL::FileSystem::remove(objects->file);
        return false;
    }
    // Opened only now, when the file is written and the record made: if either fails, the former
    // contents remain.
    const OpenedClipboard clipboard;
    EmptyClipboard();
    clipboard.put(clipboardFormat(ClipboardContent::Drawing), &*sent, sizeof *sent);
    // Comes after EmptyClipboard, so that emptying out the former contents doesn't count for this
    // file.
    removeWithContents(objects->file);
    return true;
}

std::optional<SentDrawing> drawingOnClipboard()
{
    std::optional<SentDrawing> sent;
    OpenedClipboard().use(
        clipboardFormat(ClipboardContent::Drawing), [&](const void* data, std::size_t size) {
            // Too short for a record, so it counts as no drawing at all.
            if (size < sizeof(ClipboardRecord))
                return;
            // Data with the record alone, 2168 bytes, is taken too; the axes then keep their
            // defaults, those of the world.
            std::memcpy(&sent.emplace(), data,
                        size < sizeof(SentDrawing) ? sizeof(ClipboardRecord) : sizeof(SentDrawing));
            // The bytes may come from another program, which need not have closed its paths.
            sent->record.file[ClipboardRecord::longestPath - 1] = L'\0';
            sent->record.source[ClipboardRecord::longestPath - 1] = L'\0';
        });
    return sent;
}

bool areAxes(const ZrGeVector3d& x, const ZrGeVector3d& y)
{
    // unpackObjects builds a system from them, with their cross product as the third axis, and
    // inverts it. Parallel axes or one of length 0 would leave nothing to invert.
    return x.isUnitLength() && y.isUnitLength() && x.isPerpendicularTo(y);
}

// Something else than what every program can paste.
bool hasForeignDocument()
{
    // The system gives numbers from here on to formats that are registered by name; plain text and
    // bitmaps have lower ones.
    constexpr unsigned firstNamed = 0xC000;
    const OpenedClipboard clipboard;
    for (unsigned format = EnumClipboardFormats(0); format; format = EnumClipboardFormats(format))
        if (format >= firstNamed)
            return true;
    return false;
}

std::string readFile(const ZrString& path)
{
    // A file that can't be opened reads as empty, which packed takes as a failure.
    std::ifstream file(zr::toUtf8(path), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

Imvel::Image pictureOnClipboard()
{
    Imvel::Image picture;
    OpenedClipboard().use(ClipboardFormat::Bitmap, [&](const void* data, std::size_t size) {
        // Decoded within the call, as the data is out of reach once the block is unlocked.
        picture = zr::decodeBitmap({static_cast<const char*>(data), size});
    });
    return picture;
}

// It gets a file beside the drawing, which then shows it as any other picture.
bool pastePicture(const Imvel::Image& picture)
{
    namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
    const bool isNamed = getSysVarInt(L"DWGTITLED") != 0;
    const ZrString drawing = getSysVarString(L"DWGNAME"), folder = getSysVarString(L"DWGPREFIX");
    // A saved plan.dwg gives plan_picture1.png in its folder, and plan_picture2.png if that is
    // taken. The name of an unsaved drawing is used whole.
    const ZrString stem = folder + (isNamed ? drawing.substr(0, drawing.rfind(L'.')) : drawing) + L"_picture";
    ZrString file;
    for (int number = 1; file.empty() || FileSystem::exists(file); ++number)
        file = ZrString::format(L"%s%d.png", stem, number);
    if (!zr::writePng(picture, file)) {
        say(Message::PictureNotPasted, file);
        return false;
    }
    // The quotes keep a path with spaces in one piece. The command is only queued, so true doesn't
    // yet mean that the picture is attached.
    GetActiveCmdThroat()->stuff_keyboard(L"_IMAGEATTACH \"" + file + L"\"\n", false, true);
    return true;
}

// The user shows where it begins, at the bottom, and sees how much room it takes; a script can't.
bool pasteText()
{
    const ZrString text = zr::textOnClipboard();
    if (GetActiveCmdThroat()->scriptControl()->isScriptActive())
        return PasteText(text, true);
    double width = 0, height = 0;
    CalcPasteTextSize(text, width, height);
    // The size is turned into two steps along the user's own axes, so the frame stands upright for
    // him also in a turned system.
    const LocalVector along = directionAt(angleInPlane(0)) * width,
                      up = directionAt(angleInPlane(M_PI / 2)) * height;
    LocalPoint place;
    // Holds place by reference, so each drawing of the preview starts from its current value.
    const auto frame = [&] { return closedPolyline({place, place + along, place + along + up, place + up}); };
    if (!askPoint(Message::AskPlaceOfText, place, {.preview = frame}).isGiven())
        return false;
    // The user has shown the lower left corner, but the text hangs from its upper left one: with a
    // height of 5, a place at (2,1) becomes (2,6).
    return PasteText(text, inWorld(place + up), true);
}
} // namespace

// The record, then the drawing's file.
static std::string packed(const std::optional<SentDrawing>& sent)
{
    // No record, an unreadable file and an empty one all end in an empty string, so a caller has
    // one case to test.
    const std::string file = sent ? readFile(sent->record.file) : std::string();
    if (file.empty())
        return {};
    std::string packed(sizeof(SentDrawing), '\0');
    std::memcpy(packed.data(), &*sent, sizeof(SentDrawing));
    return packed + file;
}

std::string CZrClipBoard::pack()
{
    return packed(drawingOnClipboard());
}

std::string CZrClipBoard::pack(const CarriedObjects& objects)
{
    // Leaves the clipboard alone, unlike the other pack.
    return packed(recordOf(objects));
}

// Paths of another program mean nothing here: the file is written anew.
std::optional<CarriedObjects> CZrClipBoard::objectsIn(std::string_view packed)
{
    // Equal isn't enough either: there would be no drawing behind the record.
    if (packed.size() <= sizeof(SentDrawing))
        return {};
    SentDrawing sent;
    // Copied, since the bytes of a string view need not be aligned for a SentDrawing.
    std::memcpy(&sent, packed.data(), sizeof sent);
    // These numbers go into matrices and points later, where an infinite one or a NaN would spread
    // to whatever is inserted.
    if (!std::ranges::all_of(sent.record.base, [](double each) { return std::isfinite(each); }) ||
        !areAxes(sent.xAxis, sent.yAxis))
        return {};
    // Cleared before objectsOf reads them, which also makes sure that they are closed.
    std::ranges::fill(sent.record.file, L'\0');
    std::ranges::fill(sent.record.source, L'\0');
    CarriedObjects objects = objectsOf(sent);
    objects.file = newObjectFile();
    packed.remove_prefix(sizeof(SentDrawing));
    const zr::PrivateFiles whileWritten;
    // Flushed within the test: a full disk may show only when the buffer is written, and closing
    // the file afterwards would tell nobody.
    if (!(std::ofstream(zr::toUtf8(objects.file), std::ios::binary) << packed).flush())
        return {};
    return objects;
}

bool CZrClipBoard::unpack(std::string_view packed)
{
    const std::optional<CarriedObjects> objects = objectsIn(packed);
    // Made from the new file's path, as the record that came along names a file from elsewhere.
    const std::optional<SentDrawing> made = objects ? recordOf(*objects) : std::nullopt;
    if (!made)
        return false;
    OpenedClipboard().put(clipboardFormat(ClipboardContent::Drawing), &*made, sizeof *made);
    removeWithContents(objects->file);
    return true;
}

bool CZrClipBoard::Copy(Keeps keeps, Base base)
{
    using Keeps = CZrClipBoard::Keeps;
    using Base = CZrClipBoard::Base;
    LocalPoint given;
    if (base == Base::Asked) {
        // Only a cut highlights what is picked while it asks; a copy passes an empty set.
        const AllHighlighted shown(keeps == Keeps::Nothing ? pickedFirst().objects() : SSet());
        if (!askPoint(Message::AskClipboardBase, given).isGiven())
            return false;
    }
    SSet picked = pickedFirst().objects();
    // Works on each return below, also if nothing was selected. After a cut there is nothing to
    // pick again, and the document itself may be gone by then.
    const ZrScopeGuard stayPicked([&] {
        if (keeps == Keeps::Nothing || !GetDocGlobals())
            return;
        pickedFirst().replace(picked);
        pickedFirst().show();
    });
    ZrEidSelHandler selector;
    if (selector.MakeEntitySelection() < 1)
        return false;
    // The selector leaves its result in previous.
    ZrDbObjectIdArray ids = documentSelections()->previous.ids();
    // May take ids away. If none is left, the clipboard hasn't been touched yet.
    zrdbLeaveUnknown(ids, ZrDbCopiesGo::Elsewhere);
    if (ids.isEmpty())
        return false;
    tellThatWholesAreTaken(documentSelections()->previous);
    // Copying changes nothing in the drawing, so only a cut counts as a change of it.
    const LongChange all(keeps == Keeps::Nothing ? LongChange::Of::Drawing : LongChange::Of::Nothing);
    if (!putOnClipboard(ids, base == Base::Asked ? inWorld(given) : cornerOf(ids))) {
        if (!zr::isStopped())
            say(Message::ClipboardNotWritten);
        return false;
    }
    // Reached only when the clipboard has the objects, so a failed write erases nothing.
    if (keeps == Keeps::Nothing) {
        zr::arrangeAsDrawn(ids); // as their copies lie
        // The erasing works on previous, which may still hold objects that were left out above; it
        // is filled anew with just those that were packed.
        SSet& cut = documentSelections()->previous;
        cut.wipe(true);
        cut.addMultiple(ids, false);
        erase_do_it();
        // The path in the record is the key by which cutOriginals knows this cut again. The ids
        // keep their drawn order, as handFieldsOver pairs them with the copies one by one.
        documentSelections()->cut = {drawingOnClipboard()->record.file, ids};
    }
    return true;
}

// Of what is on the clipboard, as long as they are gone. Only once: then they are copied.
static ZrDbObjectIdArray cutOriginals(const SentDrawing& sent)
{
    // Newer contents name another file and so don't match. One object that is back, by an earlier
    // paste or an undo, is enough for copies instead; so is one whose block is erased, as it has
    // no place to return to.
    const auto& [file, objects] = documentSelections()->cut;
    const auto isGone = [](ZrDbObjectId id) { return id.isErased() && !isOfErasedBlock(id); };
    return file == sent.record.file && std::ranges::all_of(objects, isGone) ? objects : ZrDbObjectIdArray();
}

static bool canComeBack(const ZrDbObjectIdArray& originals) // to where the user works
{
    // True for an empty list too, which does no harm: unpackObjects looks whether there are
    // originals at all.
    return std::ranges::all_of(originals, [](ZrDbObjectId id) {
        return ZrDbObjectId(static_cast<ZrDbStub*>(id)->owner) == workedSpaceId();
    });
}

bool CZrClipBoard::Paste(bool asBlock, bool keepCoordinates)
{
    const auto sent = drawingOnClipboard(); // newer contents of other programs come with it
    // Text counts only where there is no drawing, as the drawing comes first.
    const bool hasText = !sent && !zr::textOnClipboard().empty();
    if (!sent && !hasText && hasForeignDocument())
        return embeddedDocuments().paste();
    // Text wins over a bitmap, and a block can't be made from a picture; in these cases the bitmap
    // isn't even decoded.
    if (const Imvel::Image picture = sent || hasText || asBlock ? Imvel::Image() : pictureOnClipboard();
        !picture.isEmpty())
        return pastePicture(picture);
    // With asBlock, text is no use either and ends here.
    if (!sent && (asBlock || !hasText)) {
        say(Message::NothingToPaste);
        return false;
    }
    if (!sent)
        return pasteText();
    // A block is made of copies, so the originals stay erased and another paste can still bring
    // them back.
    const ZrDbObjectIdArray cut = asBlock ? ZrDbObjectIdArray() : cutOriginals(*sent), none;
    const bool comesBack = canComeBack(cut);
    return unpackObjects(objectsOf(*sent), {.asBlock = asBlock,
                                            .asksPlace = !keepCoordinates,
                                            .originals = comesBack ? cut : none,
                                            .cutElsewhere = comesBack ? none : cut});
}

bool CZrClipBoard::hasWhatPasteTakes(bool asBlock)
{
    // Follows the decisions of Paste and has to change along with them, or a menu would offer what
    // the command refuses.
    if (drawingOnClipboard())
        return true;
    if (!zr::textOnClipboard().empty())
        return !asBlock;
    // Does nothing with the data; the result of use already tells whether there is a bitmap.
    const auto isThere = [](const void*, std::size_t) {};
    return hasForeignDocument() || (!asBlock && OpenedClipboard().use(ClipboardFormat::Bitmap, isThere));
}

// Exists for its effects while the program starts. The calls are chained, so one that returned
// false would keep those behind it from being made.
[[maybe_unused]] static const bool greysMenus =
    greyUnless(L"PASTECLIP", [] { return CZrClipBoard::hasWhatPasteTakes(false); }) &&
    greyUnless(L"PASTEORIG", [] { return CZrClipBoard::hasWhatPasteTakes(false); }) &&
    greyUnless(L"PASTEBLOCK", [] { return CZrClipBoard::hasWhatPasteTakes(true); });

void copyClipCmd()
{
    CZrClipBoard::Copy(CZrClipBoard::Keeps::Objects, CZrClipBoard::Base::Corner);
}
void copyBaseCmd()
{
    CZrClipBoard::Copy(CZrClipBoard::Keeps::Objects, CZrClipBoard::Base::Asked);
}

static ZrString lettersOf(const ZrString& contents) // without codes for how they look
{
    // A text of its own that is never added to a drawing, just so that the editor can tell letters
    // from codes.
    const auto text = std::make_unique<ZrDbMText>();
    text->setContents(contents);
    const TextEditor editor(*text);
    return editor.lettersBetween(0, editor.length());
}

// Of cells that are picked in a table the texts go, as with Delete. False: none are.
static bool cutSelectedCells()
{
    const std::optional<SelectedCells> chosen = selectedCells();
    if (!chosen)
        return false;
    ZrString all;
    if (const ZrDbObjectPointer<ZrDbTable> table(chosen->table); table) {
        const auto& [first, last] = chosen->range;
        // Row by row, with tabs between cells and a line break between rows: A and B above C and D
        // give A, tab, B, break, C, tab, D.
        for (ZrCell cell = first; cell.row <= last.row; ++cell.row)
            for (cell.column = first.column; cell.column <= last.column; ++cell.column)
                all += (cell == first                 ? L""
                        : cell.column == first.column ? L"\n"
                                                      : L"\t") +
                       lettersOf(table->textString(cell));
    }
    // The texts must be gathered before this, and they reach the clipboard only if the cells were
    // really emptied.
    const bool isDone = emptySelectedCells();
    if (isDone)
        zr::putTextOnClipboard({.letters = all});
    return isDone;
}

void cutClipCmd()
{
    // Picked cells go before picked objects; only without them is it a cut of objects.
    if (cutSelectedCells())
        return;
    CZrClipBoard::Copy(CZrClipBoard::Keeps::Nothing, CZrClipBoard::Base::Corner);
}
void cutBaseCmd()
{
    CZrClipBoard::Copy(CZrClipBoard::Keeps::Nothing, CZrClipBoard::Base::Asked);
}
void pasteClipCmd()
{
    CZrClipBoard::Paste(false, false);
}
void pasteOrigCmd()
{
    // After a cut in the same space the originals simply come back where they were, and no file is
    // inserted.
    CZrClipBoard::Paste(false, true);
}
void pasteBlockCmd()
{
    // The insert isn't broken into pieces, so the objects stay together as one reference.
    CZrClipBoard::Paste(true, false);
}
