// Variables that are saved with the drawing.
#include <algorithm>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/annotative_objects.h"
#include "database/arrowhead_blocks.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/reserved_names.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbMaterial.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbTableStyle.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "variables/change_of_document.h"
#include "variables/colour_text.h"
#include "variables/message_names.h"
#include "variables/value_places.h"

namespace
{
// Each space has these; those of sheets are called PLIMMAX and so on.
constexpr std::wstring_view ofEachSpace[] = {L"ELEVATION", L"EXTMAX",  L"EXTMIN", L"INSBASE",
                                             L"LIMCHECK",  L"LIMMAX",  L"LIMMIN", L"UCSNAME",
                                             L"UCSORG",    L"UCSXDIR", L"UCSYDIR"};

// The two lookups for one variable. Where the value is shared by all spaces both members hold the
// same pointer, so callers needn't know which kind it is.
struct Methods {
    const ZrHdrMethod *ofModel, *ofSheet; // null: the header doesn't have the variable
};

// Only the names in ofEachSpace get a second lookup with "P" in front: LIMMAX gives LIMMAX for the
// model and PLIMMAX for sheets, while CLAYER gives its one method twice.
Methods findMethods(const asymb& variable)
{
    const ZrNameToHdrMethod& all = *zrdbName2HdrMethod();
    const ZrString name = variable.name;
    const ZrHdrMethod* const ofModel = all.lookupHdrMethod(name);
    const bool isOfEach = std::ranges::count(ofEachSpace, std::wstring_view(variable.name));
    return {ofModel, isOfEach ? all.lookupHdrMethod(L"P" + name) : ofModel};
}

// Returns null where the header lacks the variable in the space now in use.
const ZrHdrMethod* methodOf(const asymb& variable)
{
    // Keyed by address, so an asymb must stay where it is. Failed lookups are kept too, as null.
    // The space isn't part of what is kept: it is asked for on each call, because the user can
    // change it between two prompts.
    static std::unordered_map<const asymb*, Methods> known; // each prompt asks for some
    auto found = known.find(&variable);
    if (found == known.end())
        found = known.emplace(&variable, findMethods(variable)).first;
    return workingInPaperSpace() ? found->second.ofSheet : found->second.ofModel;
}

// As users see a value.
struct Shown {
    // Called by std::visit with whatever a header method returns. Each overload fills just the
    // fields that suit its type and leaves the others as they were.
    SysvarValue& value;

    void operator()(bool on) const { value.number = on; }
    void operator()(short number) const { value.number = number; }
    void operator()(double real) const { value.real = real; }
    void operator()(const ZrGePoint2d& point) const { value.point = {point.x, point.y, 0}; }
    void operator()(const ZrGePoint3d& point) const { value.point = point; }
    void operator()(const ZrString& text) const { value.text = text; }
    // Fills both number and text, so a colour variable can be declared as either.
    void operator()(const ZrCmColor& colour) const
    {
        value.number = colour.colorIndex();
        value.text = BagVars::printColor(colour);
    }
    void operator()(const ZrDbDate& date) const { value.real = date.julianFraction(); }
    // Symbol table records know their own names; other objects are named only by the dictionary
    // that owns them. A null id, or an object without an entry there, ends as empty text, which
    // headerPlace then hands to shownForNone.
    void operator()(ZrDbObjectId id) const
    {
        const ZrDbObjectPointer<ZrDbObject> object(id);
        const auto* const record = ZrDbSymbolTableRecord::cast(object.object());
        // The owner is asked for only when the object is open and isn't a record; otherwise a null
        // id is passed and names stays empty.
        const ZrDbObjectPointer<ZrDbDictionary> names(object && !record ? object->ownerId() : ZrDbObjectId());
        if (record)
            value.text = record->getName();
        else if (!names || names->nameAt(id, value.text) != Zorv::eOk)
            value.text.clear();
    }
};

// Records that a drawing has in use, by name.
constexpr struct Choice {
    // With mayBeNone, "." or empty text is stored as a null id. With mayBeOfReference, dependent
    // records are accepted as well, which here holds for the linetypes of dimensions.
    std::wstring_view variable;
    SymUtil::symEnumType kind;
    bool mayBeNone, mayBeOfReference;
} choices[] = {
    {L"CELTYPE", SymUtil::kLinetype, false, false}, {L"CLAYER", SymUtil::kLayer, false, false},
    {L"DIMBLK", SymUtil::kBlock, true, false},      {L"DIMBLK1", SymUtil::kBlock, true, false},
    {L"DIMBLK2", SymUtil::kBlock, true, false},     {L"DIMLDRBLK", SymUtil::kBlock, true, false},
    {L"DIMLTEX1", SymUtil::kLinetype, true, true},  {L"DIMLTEX2", SymUtil::kLinetype, true, true},
    {L"DIMLTYPE", SymUtil::kLinetype, true, true},  {L"DIMTXSTY", SymUtil::kTextStyle, false, false},
    {L"PUCSBASE", SymUtil::kUcs, true, false},      {L"TEXTSTYLE", SymUtil::kTextStyle, false, false},
    {L"UCSBASE", SymUtil::kUcs, true, false}};

// Nobody can work on a frozen layer, or write with shapes.
bool isUsable(ZrDbObjectId id, const Choice& choice, const ZrString& name)
{
    // The casts give null for records of other kinds, so the frozen test counts for layers alone
    // and the shape test for text styles alone.
    const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(id);
    const auto* const layer = ZrDbLayerTableRecord::cast(record.object());
    const auto* const style = ZrDbTextStyleTableRecord::cast(record.object());
    const bool isFrozen = layer && layer->isFrozen();
    // Sets the reason here because symbolOf returns at once after a refusal and doesn't reach
    // refuseName.
    if (isFrozen)
        whyRefused() = ZrString::format(rcCoreMsg(Message::FrozenLayerRefused), choice.variable.data(), name);
    return record && (choice.mayBeOfReference || !record->isDependent()) && !isFrozen &&
           !(style && style->isShapeFile());
}

// Styles stand under their names in dictionaries. Some variables may name none (".").
constexpr struct StyleChoice {
    // The dictionary is kept as a member function and called on the current drawing at each use,
    // so the table holds nothing that belongs to one drawing.
    std::wstring_view variable;
    ZrDbObjectId (ZrDbDatabase::*dictionary)() const;
    const wchar_t* usual; // in use before another one is chosen; null: none
    bool mayBeNone = false, isOfBodies = false;
} styleChoices[] = {
    {L"CMATERIAL", &ZrDbDatabase::materialDictionaryId, L"ByLayer"},
    {L"CMLEADERSTYLE", &ZrDbDatabase::mLeaderStyleDictionaryId, L"Standard"},
    {L"CMLSTYLE", &ZrDbDatabase::mLStyleDictionaryId, L"Standard"},
    {L"CTABLESTYLE", &ZrDbDatabase::tableStyleDictionaryId, L"Standard"},
    {L"DRAGVS", &ZrDbDatabase::visualStyleDictionaryId, nullptr, true},
    {L"INTERFEREOBJVS", &ZrDbDatabase::visualStyleDictionaryId, nullptr, false, true},
    {L"INTERFEREVPVS", &ZrDbDatabase::visualStyleDictionaryId, nullptr, false, true},
};

// Null also tells symbolOf to try the table of records instead.
const StyleChoice* styleChoiceOf(const asymb& variable)
{
    const auto* const found =
        std::ranges::find(styleChoices, std::wstring_view(variable.name), &StyleChoice::variable);
    return found == std::end(styleChoices) ? nullptr : found;
}

void refuseName(std::wstring_view variable, const ZrString& name)
{
    whyRefused() = ZrString::format(rcCoreMsg(Message::NameRefused), variable.data(), name);
}

// Has three outcomes: an id from the dictionary, a null id for none or the usual style, and no
// value for a refusal. Callers must keep the last two apart, since a null id is stored in the
// header.
std::optional<ZrDbObjectId> styleOf(const StyleChoice& choice, const ZrString& name)
{
    constexpr const wchar_t* flatStyle = L"2dWireframe";
    if (choice.mayBeNone && name == L".")
        return ZrDbObjectId();
    // Tested before the dictionary is searched, so an entry under such a name can't be chosen even
    // if it exists.
    if (name.starts_with(L"*") || (choice.isOfBodies && name.equalsNoCase(flatStyle)))
        return {}; // of a single viewport
    // These come before the lookup, so that what they add to the drawing can be found by name.
    createDefaultTableStyle(*curDwg);
    createDefaultMlineTable(*curDwg);
    addUsualMaterials(*curDwg);
    const bool isMaterial = choice.dictionary == &ZrDbDatabase::materialDictionaryId;
    // Must precede the lookup: an entry called ByLayer would otherwise be stored by its own id.
    if (isMaterial && zrdbIsReservedString(name, ZrDb::kByLayerName))
        return ZrDbObjectId(); // as objects keep it
    const ZrDbObjectPointer<ZrDbDictionary> styles((curDwg->*choice.dictionary)());
    ZrDbObjectId style;
    if (styles && styles->getAt(name, style) == Zorv::eOk)
        return style;
    // The usual name is accepted without an entry. "standard" for CMLEADERSTYLE then becomes a
    // null id, which reads back as empty text and is shown as "Standard" by shownForNone.
    if (choice.usual && name.equalsNoCase(choice.usual))
        return ZrDbObjectId();
    refuseName(choice.variable, name);
    return {};
}

// "." and nothing are none, where that is possible. No answer: it can't be the one in use.
std::optional<ZrDbObjectId> symbolOf(const asymb& variable, const ZrString& name)
{
    // A variable found in neither table is refused without a message.
    if (const StyleChoice* const choice = styleChoiceOf(variable))
        return styleOf(*choice, name);
    const auto* const choice =
        std::ranges::find(choices, std::wstring_view(variable.name), &Choice::variable);
    if (choice == std::end(choices))
        return {};
    ZrDbObjectId id;
    if (choice->kind == SymUtil::kBlock && name.starts_with(L"*")) // spaces, and what dimensions show
        return {};
    // A record that exists settles the matter: if it is unusable the name is refused, and the
    // later steps aren't tried.
    if (!name.empty() && SymUtil::getSymbolId(choice->kind, name, id, curDwg) == Zorv::eOk) {
        if (choice->kind == SymUtil::kBlock && zrdbIsAnnotative(id)) {
            say(Message::ArrowheadIsAnnotative, name);
            return {};
        }
        return isUsable(id, *choice, name) ? std::optional(id) : std::nullopt;
    }
    // Comes after the search of the drawing, so a block the drawing already has under this name
    // wins over what zrdbArrowheadBlock finds.
    if (choice->kind == SymUtil::kBlock && !name.empty())
        if (id = zrdbArrowheadBlock(*curDwg, name); !id.isNull())
            return id;
    // Reached only when nothing goes by that name. "." for DIMBLK fails both lookups above and
    // gives a null id; for CLAYER it goes on to the refusal.
    if (choice->mayBeNone && (name.empty() || name == L"."))
        return ZrDbObjectId();
    refuseName(choice->variable, name);
    return {};
}

// A coordinate system without a name may be one of the six views of the world.
ZrString nameOfView()
{
    // Subscripted by the distance from kViewTop, so the order must be that of the enumeration.
    // kViewTop itself gives 0, the message for the top.
    constexpr unsigned names[] = {Message::TopUcs,  Message::BottomUcs, Message::FrontUcs,
                                  Message::BackUcs, Message::LeftUcs,   Message::RightUcs};
    ZrDb::OrthographicView view = ZrDb::kNotOrthographic;
    // The view is read only after isOrthographic has returned true; without csps the name stays
    // empty.
    return csps && csps->isOrthographic(workingInPaperSpace(), view) ? rcCoreMsg(names[view - ZrDb::kViewTop])
                                                                     : ZrString();
}

// Gives the text for a variable whose stored value has no name. DRAGVS and the two INTERFERE
// variables have no usual style to show.
ZrString shownForNone(const asymb& variable)
{
    if (std::wcscmp(variable.name, L"UCSNAME") == 0)
        return nameOfView();
    const StyleChoice* const style = styleChoiceOf(variable);
    return style ? style->usual : nullptr;
}

// False: the text is no colour, or new objects can't have it.
bool takeColour(const asymb& variable, const SysvarValue& value, ZrDbHeaderValue& wanted)
{
    // Starts from the number and is overwritten by scanColor for text variables, whose number
    // isn't meant.
    ZrCmColor colour = ZrCmColor::fromIndex(static_cast<short>(value.number));
    const bool isRead = variable.type != VariableType::Text || BagVars::scanColor(value.text, colour);
    // Written even when the answer is false, so the caller must drop it then.
    wanted = colour;
    return isRead && !(colour.isNone() && std::wcscmp(variable.name, L"CECOLOR") == 0);
}

// The alternative chosen here has to match the method's kind. Symbols and colours fall to the
// default and get a real that the setter of headerPlace replaces before use.
ZrDbHeaderValue headerValue(ZrHdrMethod::Kind kind, const SysvarValue& value)
{
    switch (kind) {
    case ZrHdrMethod::kBool: return value.number != 0;
    case ZrHdrMethod::kInt16: return static_cast<short>(value.number);
    case ZrHdrMethod::kPoint2d: return ZrGePoint2d{value.point.x, value.point.y};
    case ZrHdrMethod::kPoint3d: return value.point;
    case ZrHdrMethod::kText: return value.text;
    default: return value.real;
    }
}
} // namespace

// The first function says whether the header serves a variable in the current space. The reader
// and the writer use methodOf without a test for null, so they may be called only after it has
// said yes.
const ValuePlace headerPlace{
    [](const asymb& variable) { return variable.home == VariableHome::Drawing && methodOf(variable); },
    [](const asymb& variable, SysvarValue& value) {
        const ZrDbHeader* header = activeHeader();
        if (header)
            std::visit(Shown{value}, methodOf(variable)->get(*header));
        // Also runs without a header, when the text can still be filled though the answer is
        // false.
        if (variable.type == VariableType::Text && value.text.empty())
            value.text = shownForNone(variable);
        return header != nullptr;
    },
    [](const asymb& variable, const SysvarValue& value) {
        ZrDbHeader* header = activeHeader();
        const ZrHdrMethod& method = *methodOf(variable);
        // Lives until the function returns, so the lookups, which may add to the drawing, and the
        // set itself all happen within it.
        const ChangeOfDocument change(variable.name);
        if (!header || !change.isLocked())
            return false;
        ZrDbHeaderValue wanted = headerValue(method.kind, value);
        if (method.kind == ZrHdrMethod::kSymbol) {
            // A refusal leaves the header untouched; a null id passes, as the value for none.
            const std::optional<ZrDbObjectId> symbol = symbolOf(variable, value.text);
            if (!symbol)
                return false;
            wanted = *symbol;
        }
        if (method.kind == ZrHdrMethod::kColor && !takeColour(variable, value, wanted))
            return false;
        return method.set(*header, wanted) == Zorv::eOk;
    },
    nullptr, true};
