/*
 * Carries corrections into texts of attached drawings. ask() settles for a drawing whether it may
 * be changed, noteChange() collects what was corrected in memory, and save() repeats the
 * corrections in freshly read copies of the files and then reloads those drawings. mayChange() has
 * to come before noteChange(), since an entry made by a note alone would read as a refusal.
 * Answers and notes share one map, which save() empties.
 */
#include "spellcheck/AttachedTexts.h"

#include <algorithm>
#include <set>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/drawing_files.h"
#include "database/external_references.h"
#include "database/header_methods.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbXrefGraph.h"
#include "database/ZrDwgFileHandle.h"
#include "files/save_drawing.h"
#include "files/write_drawing.h"
#include "pal/View.h"
#include "settings/program_folders.h"
#include "spellcheck/message_names.h"
#include "ui/QnHostTaskDialog.h"

// Attached drawings that are wanted, also through those that show them.
template <class Wanted> static void reload(const Wanted& isWanted)
{
    // A lambda can't name itself, so it gets itself as an argument to walk down the graph.
    const auto shows = [&](const auto& self, const ZrDbXrefGraphNode& node) -> bool {
        return (node.isLoaded() && isWanted(*node.database)) ||
               std::ranges::any_of(node.outgoing, [&](const auto* each) { return self(self, *each); });
    };
    ZrDbXrefGraph graph;
    if (getXrefGraphForDb(curDwg, graph) != Zorv::eOk)
        return;
    // A nested drawing is reached through the direct attachment that shows it: if A shows B and
    // only B is wanted, A is reloaded.
    for (std::size_t i = 0; i < graph.numNodes(); ++i)
        if (const ZrDbXrefGraphNode& node = *graph.xrefNode(i);
            !node.btrId.isNull() && !node.isNested && shows(shows, node))
            zrdbReloadXref(node.btrId);
}

void AttachedTexts::reloadChanged()
{
    reload([](const ZrDbDatabase& drawing) {
        return !fileIsAsRead(&drawing, zrdbOriginalXrefFullPathFor(&drawing));
    });
}

bool AttachedTexts::ask(const ZrDbDatabase& drawing)
{
    constexpr int changes = 1001;
    const ZrString path = zrdbOriginalXrefFullPathFor(&drawing);
    if (!zr::settingOf(drawing, L"XEDIT")) {
        say(Message::DrawingLetsNobodyEdit, path);
        return false;
    }
    // The lock is a temporary object, tried here and not held until save().
    if (isWriteProtected(path) || KeepDrawingLock(path).status() != Zorv::eOk || zrdbDwkFileExists(path)) {
        say(Message::AttachedIsClosed, path);
        return false;
    }
    const QnHostTaskDialogKeyValue value{L"DrawingName", path};
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"ZrCore.CheckSpellXref", &value, 1))
        return false;
    dialog.setUnanswered(changes); // scripts say what they want with the word
    return dialog.showDialog({}) == changes;
}

bool AttachedTexts::mayChange(ZrDbDatabase* drawing)
{
    const auto known = m_drawings.find(drawing);
    // A refusal is remembered like a consent, so neither message nor question comes twice before
    // save().
    return known != m_drawings.end() ? known->second.mayChange
                                     : (m_drawings[drawing].mayChange = ask(*drawing));
}

void AttachedTexts::noteChange(const SearchedText& text)
{
    m_drawings[text.object.database()].changed.push_back(text);
}

// The same object in another copy of its drawing.
static ZrDbObjectId inCopy(const ZrDbDatabase& copy, ZrDbObjectId id)
{
    ZrDbObjectId same;
    // Handles are the same in both copies, object ids are not.
    if (!id.isNull())
        copy.getZrDbObjectId(same, false, id.handle());
    return same;
}

void AttachedTexts::save(ZrDbDatabase& drawing, const std::vector<SearchedText>& texts)
{
    const ZrString path = zrdbOriginalXrefFullPathFor(&drawing);
    ZrDbDatabase file(false);
    // A file that has changed since it was read isn't overwritten. The status is tested only after
    // the loop, where a bad one prevents writing.
    Zorv::ErrorStatus status = fileIsAsRead(&drawing, path) ? file.readDwgFile(path) : Zorv::eNoAccess;
    bool hasChanged = false;
    for (const SearchedText& text : texts) {
        SearchedText there = text;
        there.object = inCopy(file, text.object);
        there.definition = inCopy(file, text.definition);
        // Being noted is not enough: if "Teh" became "The" and that was undone, both sides hold
        // "Teh" and nothing is written. A text noted twice is equal the second time.
        const auto now = TextSearchUtil::copyOf(text), before = TextSearchUtil::copyOf(there);
        if (!now || !before || TextSearchUtil::contentsOf(*now) == TextSearchUtil::contentsOf(*before))
            continue;
        TextSearchUtil::write(there, TextSearchUtil::contentsOf(*now));
        hasChanged = true;
    }
    if (status == Zorv::eOk && hasChanged)
        status = saveHook(&file, path, file.originalFileVersion());
    if (status != Zorv::eOk)
        say(Message::AttachedNotSaved, path, SaveCpp::whyNotWritten(status, path));
    else if (hasChanged)
        say(Message::AttachedSaved, path);
}

void AttachedTexts::save()
{
    // Filled before the map is emptied, for the reload to compare with. Drawings whose file
    // couldn't be written are in it, too, so their corrections leave the screen.
    std::set<const ZrDbDatabase*> changed;
    for (const auto& [drawing, how] : m_drawings)
        if (!how.changed.empty()) {
            save(*drawing, how.changed);
            changed.insert(drawing);
        }
    m_drawings.clear();
    if (!changed.empty()) // what is shown is what the files hold
        reload([&](const ZrDbDatabase& drawing) { return changed.contains(&drawing); });
}
