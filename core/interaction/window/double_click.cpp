/*
 * Hears double clicks and chooses what to start for the object below. EdHook::beginDoubleClick()
 * sorts the cases by what was hit and what is picked; edit() then tries, in this order, a text
 * right under the pointer, zredDoubleClickAction(), an editor added to the class, the object's
 * other texts, an embedded document and the host's default command. m_edited remembers an object
 * whose added editor is at work, until finish() closes it. Places are in world coordinates up to
 * the call of zredDoubleClickAction(), which takes the user's.
 */
#include "window/double_click.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <utility>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "database/dynamic_blocks.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbOle2Frame.h"
#include "database/ZrDbTable.h"
#include "documents/ZrApDocManager.h"
#include "hostui/embedded_documents.h"
#include "input/text_editing.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "selection/pick_first.h"
#include "selection/tables.h"
#include "selection/text_boxes.h"
#include "selection/ZrQueryEntity.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"
#include "window/message_names.h"

ZR_RX_QUEUED_CLASS(ZrDbDoubleClickEdit, L"ZrRxObject", nullptr)

namespace
{
void send(const wchar_t* command)
{
    if (command && *command)
        zrDocManagerPtr()->sendStringToExecute(zrDocManagerPtr()->curDocument(), command);
}

// As hosts know the kinds of objects.
ZrString kindOf(const ZrDbEntity& entity)
{
    const wchar_t* const name = entity.isA()->dxfName();
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    // A class derived from the block reference with a DXF name of its own keeps that name; a class
    // without any name gives an empty kind.
    if (!reference || ZrString(L"INSERT") != name)
        return ZrString(name ? name : L"");
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference->blockTableRecord());
    if (block && (block->isFromExternalReference() || block->isFromOverlayReference()))
        return L"XREF";
    const bool isDynamic = !ZrDbEvalGraph::ofBlock(reference->blockTableRecord()).isNull();
    const ZrString withTexts = reference->numAttributes() > 0 ? L"ATT" : L"";
    // A dynamic block with attributes becomes ATTDYNBLOCKREF, an ordinary one without them
    // BLOCKREF.
    return withTexts + (isDynamic ? L"DYNBLOCKREF" : L"BLOCKREF");
}

// The object is picked then.
const wchar_t* ownCommandFor(const ZrString& kind)
{
    // A kind that has no row gives an empty string, never null, so the caller may look at its
    // first character.
    constexpr struct {
        const wchar_t *kind, *command;
    } rows[] = {{L"TEXT", L"_.TEXTEDIT\n"},        {L"MTEXT", L"_.TEXTEDIT\n"},
                {L"ATTDEF", L"_.TEXTEDIT\n"},      {L"DIMENSION", L"_.TEXTEDIT\n"},
                {L"MULTILEADER", L"_.TEXTEDIT\n"}, {L"TOLERANCE", L"_.TEXTEDIT\n"},
                {L"VIEWPORT", L"_.VPMAX\n"}};
    for (const auto& row : rows)
        if (kind == row.kind)
            return row.command;
    return L"";
}

// A viewport that isn't a rectangle is picked together with the outline that clips it.
bool isClippedViewport(const ZrDbObjectIdArray& picked)
{
    return std::ranges::any_of(
        picked, [](ZrDbObjectId id) { return !zrdbLayoutManager()->getNonRectVPIdFromClipId(id).isNull(); });
}

ent_id innermostAt(const ZrGePoint3d& place)
{
    ZrQueryEntity query;
    const SSet& found = query.DoPick(LocalPoint::fromWorld(place), QueryFlag::RecordsNesting, 0);
    return found.is_empty() ? ent_id() : *found.begin();
}

// Also where the letters are only grazed, just outside of the text's box.
bool hitsAttribute(const ZrGePoint3d& place)
{
    return !attributePicked(innermostAt(place)).isNull();
}

// Where the text is that a click means: a cell of a table; or one of a reference's own texts, the first where
// it hits none, seen from above.
std::optional<ZrGePoint3d> textMeantAt(const ZrDbEntity& entity, const ZrGePoint3d& place)
{
    ZrCell cell;
    const auto* const table = ZrDbTable::cast(&entity);
    if (table && table->cellAt(place, cell))
        return place;
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    if (reference && (attributeAt(*reference, place) || hitsAttribute(place)))
        return place;
    const ZrArray<ZrGePoint3d> texts = reference ? textBoxesOf(entity, place) : ZrArray<ZrGePoint3d>();
    // Halfway between points 0 and 2 of the first box: (0, 0) and (4, 2) give (2, 1). Callers
    // compare the result with the place clicked to tell a hit from this fallback.
    return texts.isEmpty() ? std::nullopt : std::optional(texts[0] + (texts[2] - texts[0]) / 2);
}

// Beside its letters a symbol is meant with all of its texts, also those that are hidden.
bool hasOtherTexts(const ZrDbEntity& entity, bool isOneSeen)
{
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    // Where one text is seen it takes a second attribute to count here; where none is seen a
    // single one is enough.
    return reference && reference->numAttributes() > static_cast<int>(isOneSeen);
}

bool hasTextAt(ZrDbObjectId object, const ZrGePoint3d& place)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(object);
    // For a block reference only a direct hit counts, not the middle of a text that textMeantAt()
    // falls back to.
    return entity && canHaveTexts(entity->isA()) &&
           (!ZrDbBlockReference::cast(entity.object()) || textMeantAt(*entity, place) == place);
}

ZrDbDoubleClickEdit* editorOf(const ZrDbEntity& entity)
{
    return ZrDbDoubleClickEdit::cast(entity.isA()->queryX(ZrDbDoubleClickEdit::desc()));
}

class EdHook : public ZrEditorReactor
{
public:
    void beginDoubleClick(const ZrGePoint3d& place) override
    {
        if (zredCommandActive() || !getSysVarInt(L"DBLCLKEDIT"))
            return;
        ZrQueryEntity query;
        const ZrDbObjectIdArray hit =
            query.DoPick(LocalPoint::fromWorld(place), QueryFlag::TopLevel, 0).ids();
        // No object is hit, yet the place may still lie within a table.
        if (hit.isEmpty()) {
            if (const ZrDbObjectId table = tableAt(place, {}); !table.isNull())
                edit(table, place);
            return;
        }
        const ZrDbObjectIdArray picked = pickedForPrograms().ids();
        if (picked.isEmpty() && hasTextAt(hit[0], place))
            return editText(place); // its first click has ended another text, and so picked nothing
        // Tested before the count, since the viewport and its outline are two objects and would
        // otherwise go to editSeveral().
        if (isClippedViewport(picked))
            send(L"_.VPMAX\n");
        else if (picked.length() == 1)
            edit(picked[0], place);
        else if (!picked.isEmpty())
            editSeveral(hasTextAt(hit[0], place));
    }
    void commandWillStart(const wchar_t* name) override
    {
        constexpr std::wstring_view besideAnEdit[] = {L"QSELECT", L"OPEN", L"NEW"};
        const std::wstring_view command(name);
        // Only the beginning is compared, so PROPERTIESCLOSE leaves the editor open, too.
        if (!command.starts_with(L"PROPERTIES") && !std::ranges::count(besideAnEdit, command))
            finish();
    }
    void lispWillStart(const wchar_t*) override { finish(); }
    void pickfirstModified() override
    {
        // A running command may change the selection without ending the edit.
        if (CCmdThroat::IsQuiescent() && !hasPickedFirst())
            finish();
    }

private:
    void edit(ZrDbObjectId object, ZrGePoint3d place)
    {
        // At most one added editor is at work, so the former ends before anything else starts.
        finish();
        const ZrDbObjectPointer<ZrDbEntity> entity(object);
        if (!entity)
            return;
        if (isTextOfInnerBlock(innermostAt(place))) {
            say(Message::TextOfInnerBlock);
            return zredPostCommandPrompt();
        }
        const std::optional<ZrGePoint3d> text = textMeantAt(*entity, place);
        // An empty optional equals no place, so only a direct hit is taken here, ahead of the
        // host's action.
        if (text == place)
            return editText(*text);
        // The conversion below overwrites place, but editText() needs world coordinates.
        const ZrGePoint3d clicked = place;
        zrdbWcs2Ucs(place);
        if (zredDoubleClickAction(entity, place, false))
            return;
        if (ZrDbDoubleClickEdit* const editor = editorOf(*entity)) {
            // Noted first, so that a command started from within startEdit() finds the editor to
            // close.
            m_edited = object;
            editor->startEdit(entity, place);
        } else if (hasOtherTexts(*entity, text.has_value())) {
            editText(clicked);
        } else if (text) {
            editText(*text);
        } else if (const auto* const frame = ZrDbOle2Frame::cast(entity)) {
            embeddedDocuments().open(*frame);
            zredPostCommandPrompt();
        } else if (!getSysVarInt(L"OPMSTATE")) { // else the palette already shows it
            send(ZrApAppImp::theApp()->defaultSingleEntityEditCommand());
        }
    }
    static void editSeveral(bool isTextClicked)
    {
        const wchar_t* const command = ZrApAppImp::theApp()->defaultMultipleEntityEditCommand();
        if (command && *command)
            return send(command);
        if (isTextClicked) { // who writes now would change the selection
            say(Message::TextAmongOthers);
            zredPostCommandPrompt();
        }
    }
    static void editText(const ZrGePoint3d& place)
    {
        pickedFirst().clear();
        // The command string carries no place, so it is left here before the command is sent.
        shownTextPlace = place;
        send(L"_.TEXTEDIT\n");
    }
    void finish()
    {
        // Emptied before finishEdit() runs: a command started there comes back here and finds
        // nothing left to finish.
        const ZrDbObjectPointer<ZrDbEntity> entity(std::exchange(m_edited, {}));
        if (ZrDbDoubleClickEdit* const editor = entity ? editorOf(*entity) : nullptr)
            editor->finishEdit();
    }

    ZrDbObjectId m_edited; // by a module's editor
};

EdHook& hook()
{
    // Registering and removing need the same object.
    static EdHook only;
    return only;
}
} // namespace

bool zredDoubleClickAction(ZrDbEntity* entity, ZrGePoint3d& point, bool setCursor)
{
    if (!entity)
        return false;
    ZrString kind = kindOf(*entity);
    if (kind == L"ARC_DIMENSION" || kind == L"LARGE_RADIAL_DIMENSION")
        kind = L"DIMENSION";
    // These two get the place in world coordinates, while point stays in the user's system for the
    // calls below.
    if (kind == L"MTEXT" || kind == L"MULTILEADER") {
        ZrGePoint3d clicked = point;
        zrdbUcs2Wcs(clicked);
        IPESetEditPoint(true, clicked);
    }
    ZrApAppImp& application = *ZrApAppImp::theApp();
    // The host's action comes first, then its command, then the row of ownCommandFor(); each is
    // tried only when the one before yields nothing.
    if (application.doubleClickEdit(entity->objectId(), kind.c_str(), point))
        return true;
    const wchar_t* command = application.entityEditCommand(kind.c_str(), &point);
    if (!command || !*command)
        command = ownCommandFor(kind);
    constexpr int ordinaryPointer = 1;
    if (CCmdThroat* const throat = setCursor && *command ? GetActiveCmdThroat() : nullptr)
        throat->set_sys_cursor_type(ordinaryPointer);
    send(command);
    // True when there was a command to send; send() itself passes over an empty one.
    return *command != 0;
}

void InitDoubleClickEditPE()
{
    hearEditor(&hook());
}

void UnInitDoubleClickEditPE()
{
    hearEditorNoMore(&hook());
}
