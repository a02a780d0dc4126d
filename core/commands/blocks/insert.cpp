// -INSERT, MINSERT, and blocks that are dropped into the drawing.
#include <algorithm>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "blocks/block_commands.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/attribute_values.h"
#include "blocks/private/block_choice.h"
#include "blocks/private/block_file.h"
#include "blocks/private/BlockPlacement.h"
#include "blocks/waiting_drops.h"
#include "commandline/command_prompt.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/clone/cloner.h"
#include "database/exploded_blocks.h"
#include "database/local_points.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbSpace.h"
#include "documents/field_updates.h"
#include "drawing/new_curves.h"
#include "regeneration/append.h"
#include "regeneration/ZrScandr.h"
#include "reporting/command_telemetry.h"
#include "requests/DocumentInput.h"
#include "selected/SSet.h"
#include "throat/Command.h"
#include "throat/command_state.h"
#include "throat/exported_lookup.h"
#include "throat/LongChange.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"
#include "winemu/modules.h"

namespace
{
// ---- What comes of a placement

bool addPieces(const ZrDbBlockReference& whole)
{
    const LongChange all;
    ZrDbBlockParts parts;
    if (zrdbCopyParts(whole, workedSpaceId(), parts) != Zorv::eOk)
        return false;
    workAtScaleOfViewport();
    if (parts.loseWidth)
        sayLoss(Message::WidthIsLost);
    return true;
}

bool insertPieces(const BlockChoice& choice, BlockPlacement& placement, InsertCommandEnumType kind)
{
    if (kind != kPresetInsertCommand && !placement.askForPieces())
        return false;
    const std::unique_ptr<ZrDbBlockReference> whole = placement.reference();
    if (!choice.file)
        return addPieces(*whole);
    const LongChange all;
    const ZrGeMatrix3d fromBase =
        ZrGeMatrix3d::scaling(choice.file->annotativedwg() ? enlargementAt(annotationScaleInUse()) : 1) *
        ZrGeMatrix3d::translation(ZrGePoint3d::kOrigin - choice.file->insbase());
    if (curDwg->insert(whole->blockTransform() * fromBase, choice.file.get(), true, workedSpaceId()) !=
        Zorv::eOk)
        return false;
    workAtScaleOfViewport();
    return true;
}

// Null: the user has cancelled a text, and the reference is gone again.
ZrDbObjectId addReference(std::unique_ptr<ZrDbBlockReference> made, AsksValues asks)
{
    const ZrDbBlockReference* const added = made.get();
    if (!addToDrawing(std::move(made)))
        return {};
    const ZrDbObjectId id = added->objectId();
    if (asks == AsksValues::AsUsual ? diratt(id) : insatt(id, asks))
        return id;
    delent(id);
    return {};
}

// A block that is there only to hold one reference gives way to what that shows.
void takeNested(BlockChoice& choice)
{
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(choice.block); walk.currentStub(); walk.nextStub())
        if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity())) {
            choice.like = reference->objectId();
            choice.block = reference->blockTableRecord();
            return;
        }
}

// False: nothing was inserted.
bool insertReferences(BlockPlacement& placement, InsertCommandEnumType kind, ZrDragInsert* drop,
                      ZrDbObjectId like)
{
    using Asks = BlockPlacement::Asks;
    const Asks asked = kind == kMinsertCommand       ? Asks::GridToo
                       : kind == kPointInsertCommand ? Asks::PlaceOnly
                                                     : Asks::All;
    const bool asksTexts = !drop || drop->asksAsInsert;
    bool isAny = false;
    do {
        if (!placement.ask(asked))
            return isAny;
        std::unique_ptr<ZrDbBlockReference> made = placement.finalReference();
        ZrDbObjectId reference;
        const bool isDone = placement.isInPieces() && addPieces(*made); // rows and columns stay whole
        if (!isDone)
            reference = addReference(std::move(made), asksTexts ? AsksValues::AsUsual : AsksValues::Never);
        if (!isDone && reference.isNull())
            return isAny;
        isAny = true;
        takeTexts(like, reference);
        makeTextsReadable(reference);
        if (drop) {
            drop->reference = reference;
            drop->point = placement.place().numbers();
        }
    } while (placement.repeats());
    return true;
}

// The engine proposes places for blocks from a palette or a ribbon.
class Proposals
{
public:
    Proposals(InsertCommandEnumType kind, const ZrDragInsert* drop, const wchar_t* block,
              ZrDragPlaceService& service)
        : m_service(service)
    {
        enum Source { None, Preset, Palette, Ribbon };
        const Source source = drop && drop->prompts & InsertPrompt::Proposals          ? Preset
                              : drop && zredIsCommandActive(L"EXECUTETOOL")            ? Palette
                              : kind == kInsertCommand && getSysVarInt(ribbon, 0) == 1 ? Ribbon
                                                                                       : None;
        m_isOn = source != None;
        if (!m_isOn)
            return;
        logBlockPlaceTALLY(L"Attribute.BlockPlacementStart", service.isValid() ? source : -source);
        if (service.isValid())
            service.beginPlace(block);
    }
    ~Proposals()
    {
        setSysVarInt(ribbon, 0); // it says so each time
        if (!m_isOn)
            return;
        m_service.endPlace();
        logBlockPlaceTALLY(L"Attribute.BlockPlacementEnd", m_service.suggestionCount());
    }
    Proposals(const Proposals&) = delete;
    Proposals& operator=(const Proposals&) = delete;

private:
    static constexpr const wchar_t* ribbon = L"RIBBONINSERT";
    ZrDragPlaceService& m_service;
    bool m_isOn = false;
};

// ---- What DRGINSERT inserts

struct DragPresets {
    ZrString block, file;
    ZrGePoint3d point;
    ZrGeScale3d scale{1, 1, 1};
    double angle = 0; // from the drawing's base angle
    unsigned prompts = 0;
};

DragPresets& dragPresets()
{
    static DragPresets presets;
    return presets;
}

// The file counts unless the drawing has a block that isn't named after it.
ZrString typedFor(const DragPresets& presets)
{
    if (presets.file.empty())
        return presets.block;
    if (!ZrDbSymbolUtilities::hasBlock(presets.block, curDwg))
        return presets.block + L"=" + presets.file;
    const ZrString named = ZrDbSymbolUtilities::getSymbolNameFromPathName(presets.file);
    return named.equalsNoCase(presets.block) ? presets.file : presets.block;
}

ZrString pasteSourceFile;

constexpr const wchar_t* dialogModule = L"ZrBlock.bundle";

std::shared_ptr<ZrDbBlockReference> previewOf(ZrDbObjectId block, const ZrDragInsert& drop)
{
    auto made = std::make_shared<ZrDbBlockReference>(inWorld(LocalPoint::ofNumbers(drop.point)), block);
    made->setNormal(planeNormal());
    made->setBlockScale(drop.scale);
    made->setRotation(drop.rotation);
    showAttributes(*made);
    return made;
}

// Palettes of a module want to know where their blocks are dropped.
void tellPalettes(const ZrGePoint3d& place)
{
    void* const function = GetProcAddress(LoadLibrary(L"ZrTcUi.dll"), "ZrTcGetNotifyPoint");
    if (function)
        reinterpret_cast<void (*)(const double*)>(function)(place.data());
}

bool insert(const BlockChoice& choice, InsertCommandEnumType kind, ZrDragInsert* drop)
{
    if (kind == kMinsertCommand && zrdbIsAnnotative(choice.block)) {
        say(Message::NoRowsOfAnnotative);
        return false;
    }
    BlockPlacement placement(choice, drop ? drop->unitFactor : std::nullopt);
    if (drop)
        placement.preset(*drop);
    const Proposals proposals(kind, drop, choice.name, placement.proposals());
    const bool isDone = choice.inPieces ? insertPieces(choice, placement, kind)
                                        : insertReferences(placement, kind, drop, choice.like);
    if (isDone && choice.isOfFile)
        updateFields(curDwg, FieldContext::Regenerate); // titles tell of this drawing and sheet now
    if (isDone) {
        setSysVarString(L"INSNAME", (choice.inPieces ? L"*" : L"") + choice.name);
        tellCommandDone(ZrTelemetryCommandEvent::Blocks, L"Insert Block", documentInput()->lastPointSource);
    }
    return isDone;
}
} // namespace

ZrDbObjectId insrt(InsertCommandEnumType kind, const wchar_t* name, ZrDragInsert* drop)
{
    if (!curDwg)
        return {};
    if (drop && !drop->asksAsInsert)
        tellPalettes(drop->point);
    std::optional<BlockChoice> choice = name ? findBlock(name, kind) : askBlock(kind);
    if (choice && choice->isUnsuitable)
        return {};
    if (choice && drop && drop->isNested)
        takeNested(*choice);
    if (choice && drop && drop->isPreview) {
        drop->preview = previewOf(choice->block, *drop);
        promptForCommand();
        return choice->block;
    }
    return choice && insert(*choice, kind, drop) ? choice->block : ZrDbObjectId();
}

Zorv::ErrorStatus leaderInsert(InsertCommandEnumType kind, InsertCommandAnnoBlockType wanted)
{
    if (!curDwg)
        return Zorv::eNoDatabase;
    const std::optional<BlockChoice> choice = askBlock(kind, wanted);
    return choice && insert(*choice, kind, nullptr) ? Zorv::eOk : Zorv::eVetoed;
}

void drgpreset(const wchar_t* block, const wchar_t* file, const ZrGePoint3d& point, const ZrGeScale3d& scale,
               double angle, unsigned prompts)
{
    dragPresets() = {block, file, point, scale, angle, prompts};
}

int zredDrgInsrt(ZrDbObjectId* reference)
{
    const DragPresets presets = dragPresets();
    if (presets.prompts == 0)
        return 0;
    ZrDragInsert drop(presets.block);
    drop.point = presets.point;
    drop.scale = presets.scale;
    drop.rotation = angleFromBase(presets.angle);
    drop.prompts = presets.prompts;
    drop.asksAsInsert = true;
    insrt(kDragInsertCommand, typedFor(presets), &drop);
    if (reference)
        *reference = drop.reference;
    return drop.reference.isNull() ? -1 : 1;
}

void drginsrt()
{
    zredDrgInsrt(nullptr);
    if (waitingDrops().blocks < 2) // no other drop waits for its command
        dragPresets() = {};
}

ZrString zredGetInsertPasteSourceFilePath()
{
    return pasteSourceFile;
}

void zredSetInsertPasteSourceFilePath(const wchar_t* path)
{
    pasteSourceFile = path;
}

// What a profile wants in place of the questions. False: it isn't installed, and the user knows.
static bool runDialog(const wchar_t* command)
{
    ZrEdCommand* const dialog = Command::FindCommandForRedirect(command, dialogModule);
    if (dialog)
        Command::RedirectToZrx(dialog);
    else
        say(Message::BlockDialogsMissing);
    return dialog;
}

void cchINSERT()
{
    constexpr int inPalette = 3;
    if (zredGetCommandVersion() != inPalette || !runDialog(L"_*MODELESSBLOCKINSERT"))
        insrt(kInsertCommand);
}

void ccINSERT()
{
    constexpr int inDialog = 2, inPalette = 3;
    const int version = zredGetCommandVersion();
    if (version < inDialog || Command::UseCommandLineUI())
        return Command::HybridCommandHelper(cchINSERT, L"_DDINSERT", dialogModule);
    if (version >= inPalette)
        say(Message::BlocksAreInPalette);
    if (!runDialog(version >= inPalette ? L"_CONTENT" : L"_DDINSERT"))
        insrt(kInsertCommand);
}

void minsertCmd()
{
    insrt(kMinsertCommand);
}
