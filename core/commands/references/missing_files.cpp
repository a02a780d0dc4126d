#include "references/missing_files.h"

#include <algorithm>
#include <cwctype>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/external_references.h"
#include "database/symbol_search.h"
#include "database/xref/references.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbXrefGraph.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "files/open_questions.h"
#include "pal/FileSystem.h"
#include "pal/View.h"
#include "references/message_names.h"
#include "references/watch_data.h"
#include "runtime/file_names.h"
#include "runtime/ZrStringArray.h"
#include "throat/command_state.h"
#include "ui/QnHostTaskDialog.h"

namespace
{
ZrStringArray missingDrawings()
{
    ZrStringArray names;
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    // Node 0 is the drawing itself, so the references start at 1.
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (graph.xrefNode(i)->status == ZrDb::kXrfFileNotFound)
            names.append(ZrDbSymbolUtilities::getSymbolName(graph.xrefNode(i)->btrId));
    return names;
}

ZrStringArray missingPictures()
{
    ZrStringArray names;
    // A definition without an active file name has found no file. It is listed by the name that
    // the drawing stores, since that is the one the user knows.
    for (const ZrDbObjectId id : zr::imageDefinitions(*curDwg, ZrDbImageDefinition::desc()))
        if (const ZrDbObjectPointer<ZrDbImageDefinition> definition(id);
            definition && definition->getActiveFileName().empty())
            names.append(definition->getSourceFileName());
    return names;
}

// Names come from drawings of others, and what is typed may be run.
bool isPlain(const ZrString& name)
{
    // "site_2.dwg" passes; "north wing.dwg" doesn't, because a space would end the typed answer
    // early.
    return std::ranges::all_of(name, [](wchar_t letter) {
        return std::iswalnum(static_cast<std::wint_t>(letter)) || letter == L'-' || letter == L'_' ||
               letter == L'.';
    });
}

// Those that are missing are chosen already, where their names can be typed.
ZrString commandForPlaces(const ZrStringArray& missing)
{
    // From "jobs/site.dwg" and "north wing.png" comes "_.-XREF _Path site.dwg" and a line end. If
    // no name is plain, the line end is left out too, and the command stops at its question for
    // names.
    ZrString names;
    for (const ZrString& name : missing)
        if (const ZrString plain = zr::withoutFolder(name); isPlain(plain))
            names += (names.empty() ? L"" : L",") + plain;
    return L"_.-XREF _Path " + (names.empty() ? names : names + L"\n");
}

bool isOutdated(ZrEdXrefPollingData record)
{
    // The record is a copy, so the callers' polling data stay as they are. A removed reference
    // isn't checked for unsaved changes, only for a modified file.
    return isXrefModified(record, false) || (!record.isRemoved && EdInit::isUnsaved(record.fullFilename));
}
} // namespace

static void addName(ZrString& names, const ZrString& name)
{
    names += (names.empty() ? L"" : L", ") + name;
}

ZrString namesOfMissingPictures()
{
    ZrString names;
    for (const ZrString& name : missingPictures())
        addName(names, name);
    return names;
}

ZrString namesOfOutdatedReferences()
{
    ZrString names;
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    // A drawing that isn't polled gives an empty text, just as one whose references are all up to
    // date.
    if (const auto* const drawing = data ? data->getPollingDatabaseData(curDwg) : nullptr; drawing)
        for (const ZrEdXrefPollingData& record : drawing->records)
            if (isOutdated(record))
                addName(names, record.name);
    return names;
}

bool isOutdatedReference(const ZrString& name)
{
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    const auto* const drawing = data ? data->getPollingDatabaseData(curDwg) : nullptr;
    return drawing && std::ranges::any_of(drawing->records, [&](const ZrEdXrefPollingData& record) {
               return record.name == name && isOutdated(record);
           });
}

// The files of others may have the same names: "site.dwg" lies in each project.
static void tellOfStandIns()
{
    ZrString all;
    const auto add = [&](const ZrString& file, const ZrString& path) {
        if (!file.empty())
            addName(all, ZrString::format(rcCoreMsg(Message::IsShownFor), file, path));
    };
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(graph.xrefNode(i)->btrId); block)
            add(zrdbStandInFor(graph.xrefNode(i)->btrId), block->pathName());
    for (const ZrDbObjectId id : zr::imageDefinitions(*curDwg, ZrDbImageDefinition::desc()))
        if (const ZrDbObjectPointer<ZrDbImageDefinition> picture(id); picture)
            add(picture->standIn(), picture->getSourceFileName());
    if (!all.empty())
        say(Message::StandInsAreShown, all);
}

void tellIfOtherIsBeside(const ZrString& typed, const ZrString& taken)
{
    namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
    // Speaks up only if a bare name was typed, the file taken is the one in the current folder,
    // and a different file of that name lies beside the drawing. With "site.dwg" in both folders
    // the user learns which one was taken; if both paths lead to the same file, nothing is said.
    const ZrString name = zr::withoutFolder(taken), ofStart = zr::fileIn(FileSystem::current_path(), name);
    const ZrString beside = zr::withoutFolder(typed) == typed ? zr::fileBeside(*curDwg, name) : ZrString();
    if (!beside.empty() && !ofStart.empty() && FileSystem::equivalent(ofStart, taken) &&
        !FileSystem::equivalent(ofStart, beside))
        sayLoss(Message::NamesakeIsBeside, ofStart);
}

// A photo was delivered anew with a strip more, or a partner's plan lies over a kind of file that nothing
// here reads.
void tellOfOtherContents()
{
    if (!curDwg)
        return;
    ZrString ofOtherShape, ofOtherKind;
    for (const ZrDbObjectId id : zr::imageDefinitions(*curDwg, ZrDbImageDefinition::desc())) {
        const ZrDbObjectPointer<ZrDbImageDefinition> picture(id);
        if (!picture || picture->getActiveFileName().empty() || !picture->isNews())
            continue;
        // Another shape is checked first, so a picture is named in one list at most. A width of 0
        // stands for contents that couldn't be read.
        ZrString* const names = picture->hasOtherShape()    ? &ofOtherShape
                                : picture->sizeNow().x == 0 ? &ofOtherKind
                                                            : nullptr;
        if (names && !zr::imagesOf(id).isEmpty()) // else it is only still named
            addName(*names, picture->getSourceFileName());
    }
    if (!ofOtherShape.empty())
        say(Message::PicturesHaveOtherShape, ofOtherShape);
    if (!ofOtherKind.empty())
        say(Message::PicturesAreOfOtherKinds, ofOtherKind);
}

void tellOfOtherFiles()
{
    tellOfStandIns();
    tellOfOtherContents();
}

// A count and not a flag, so that guards can be nested: with two alive, the end of one leaves 1,
// and the silence goes on.
static int untold = 0;

MissingFilesUntold::MissingFilesUntold()
{
    ++untold;
}

MissingFilesUntold::~MissingFilesUntold()
{
    --untold;
}

void tellOfMissingFiles(bool mayAsk)
{
    constexpr int namesPlace = 1001, mostShown = 10;
    if (!curDwg)
        return;
    // Comes before the check of the counter: files that are shown in place of others are reported
    // even while missing ones are kept quiet.
    tellOfOtherFiles();
    if (untold > 0)
        return;
    // Drawings are told of as they are looked for.
    if (!mayAsk || activity().scriptAnswers || !zredIsModalUiAllowed()) {
        // No dialog can be shown here, so the pictures go into one line of text.
        if (const ZrString pictures = namesOfMissingPictures(); !pictures.empty())
            sayShortfall(Message::PicturesAreMissing, pictures);
        return;
    }
    const ZrStringArray drawings = missingDrawings();
    // Drawings come first and so get the places in the list first. With 8 drawings and 5 pictures
    // the dialog shows 8 and 2, then the dots, and 13 as the number.
    ZrStringArray all = drawings;
    all.append(missingPictures());
    if (all.isEmpty())
        return;
    ZrString list;
    for (int i = 0; i < std::min(all.length(), mostShown); ++i)
        list += all[i] + L"\n";
    if (all.length() > mostShown)
        list += L"\u2026\n";
    const ZrString count = ZrString::format(L"%d", all.length());
    const QnHostTaskDialogKeyValue values[] = {{L"NumberOfMissing", count}, {L"Names", list}};
    // One missing drawing is enough for the dialog about references; the other one is for pictures
    // alone.
    const wchar_t* const id =
        drawings.isEmpty() ? L"Zorv.MissingPictureFiles" : L"Zorv.UnresolvedReferenceFilesWithPathMap";
    // A dialog that can't be loaded, or is left by another button, changes nothing. Otherwise the
    // command gets the names of all missing files, also of those beyond the ten shown.
    QnHostTaskDialog dialog;
    if (dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), id, values,
                            static_cast<int>(std::size(values))) &&
        dialog.showDialog({}) == namesPlace)
        zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), commandForPlaces(all));
}
