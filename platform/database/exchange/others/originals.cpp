/*
 * Keeps the groups an object came with in its extended data, and gives them back when it is
 * written again. keepOriginal stores either the whole record or only single groups from a table;
 * handles become places in a list, so that they survive a copy into another drawing. Under the
 * program's name stand the release, a fingerprint if the record is whole, the handles and then the
 * bytes, and the readers rely on this order. findOriginal gives out a whole record only if all the
 * objects it names are there and the fingerprint still fits, while keptGroups gives out the single
 * groups.
 */
#include "database/exchange/others/originals.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <map>

#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/exchange/computed_pictures.h"
#include "database/exchange/handle_filer.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/exchange/others/others_forms.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbSymbolTable.h"
#include "database/ZrDbTable.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

// Some have letters of their program before them.
constexpr std::string_view richTypes[] = {
    "LEADER",      "MLEADERSTYLE", "_TABLE", "TABLESTYLE", "_DIMENSION", "DIMASSOC", "MATERIAL",
    "VISUALSTYLE", "MPOLYGON",     "HELIX",  "SURFACE",    "IMAGEDEF",   "UNDERLAY"};

// Colors and names of faces stand among the text of a solid, whose letters may be mirrored.
bool hasMarkedParts(const ObjectGroups& solid)
{
    return std::ranges::any_of(solid.fields(), [](const Group& group) {
        return group.kind == GroupKind::Text && (group.text.find("-attrib ") != group.text.npos ||
                                                 group.text.find("r>++-6= ") != group.text.npos);
    });
}

namespace DataCode
{
constexpr int Release = 1000, Bytes = 1004, Handle = 1005, Groups = 1070, Fingerprint = 1071;
}

constexpr int className = 100, styleName = 7, blockName = 2;
constexpr char placeMark = 1; // before the place of a style or block, which may have another name by now
constexpr char footMark = 2;  // before the number of a point that goes along with a dimension

using KeepableGroups = std::span<const OwnGroup>;

// The rows of a type are neighbours, as the table is sorted, so a span can hold them.
// "LARGE_RADIAL_DIMENSION" gets the rows of "DIMENSION"; a type without rows gets an empty span.
KeepableGroups keepableOf(std::string_view type)
{
    static constexpr OwnGroup all[] = {
#define ZR_KEPT_GROUP(type, code, usual) {type, code, usual},
#include "database/exchange/others/kept_groups.inc"
#undef ZR_KEPT_GROUP
    };
    static_assert(std::ranges::is_sorted(all, {}, &OwnGroup::type));
    constexpr std::string_view dimension = "DIMENSION"; // some are of a kind of their own
    const std::string_view wanted = type.ends_with(dimension) ? dimension : type;
    const auto *const first = std::ranges::find(all, wanted, &OwnGroup::type),
                      *last = std::find_if(first, std::end(all),
                                           [&](const OwnGroup&each) { return each.type != wanted; });
    return {first, last};
}

// Such groups needn't be kept: a text without letters, or a number that is the usual one anyway.
// Integers are compared as doubles, since the table holds only one type of value.
bool saysNothing(const Group& group, double usual)
{
    if (group.kind == GroupKind::Text)
        return group.text.empty();
    return (group.kind == GroupKind::Real ? group.real : static_cast<double>(group.integer)) == usual;
}

// The table counts the part into the code: a 40 behind the second class name stands there as 2 *
// inPart + 40. A group is refused as soon as one of its rows calls the value usual.
bool isKept(KeepableGroups among, int part, const Group& group)
{
    const auto isOfCode = [&](const OwnGroup& each) {
        return each.code == part * OwnGroup::inPart + group.code;
    };
    return std::ranges::any_of(among, isOfCode) && std::ranges::none_of(among, [&](const OwnGroup& each) {
               return isOfCode(each) && saysNothing(group, each.usual);
           });
}

// Calls take(part, group) for each of these. `part`: how many classes were named before; 1: that of all
// entities.
template <class Take>
void forEachKept(std::string_view type, std::span<const Group> groups, int part, const Take& take)
{
    static const KeepableGroups ofAll = keepableOf({});
    const KeepableGroups ofType = keepableOf(type);
    // Groups from a file start with part 0 and meet the class name of all entities on the way.
    // Stored ones of an entity start with 1, as copyKept leaves that name out.
    bool isOfAll = part == 1;
    for (const Group& group : groups)
        if (group.code == className) {
            ++part;
            isOfAll = group.text.ends_with("DbEntity");
            // Behind the part of all entities only the rows of the type can match, so without any
            // the rest needn't be read.
            if (!isOfAll && ofType.empty()) // as for nearly all
                return;
        } else if ((isOfAll && isKept(ofAll, part, group)) || isKept(ofType, part, group)) {
            take(part, group);
        }
}

// Objects that the groups name. Elsewhere they have other handles, so groups hold their place here, from 1
// on.
class NamedObjects
{
public:
    explicit NamedObjects(const ZrDbObject& object) : m_drawing(object.imp()->database()) {}

    // Gives each handle the next place when it first appears: A, B, A become 1, 2, 1. A handle
    // without an object here gets 0 and isn't added. Since this can make the list longer, the
    // handles must be stored after all groups have gone through it.
    std::uint64_t placeOf(std::uint64_t handle)
    {
        const auto known = std::ranges::find(m_handles, handle);
        if (known != m_handles.end())
            return static_cast<std::uint64_t>(known - m_handles.begin()) + 1;
        if (!isThere(handle))
            return 0;
        m_handles.push_back(handle);
        return m_handles.size();
    }
    std::uint64_t placeOfNamed(const Group& group)
    {
        // Only text styles and blocks whose names begin with an asterisk are kept by place. For
        // any other group the answer is 0, and copyGroups keeps its text as it is.
        const bool isBlock = group.code == blockName && group.text.starts_with('*');
        if (!m_drawing || (!isBlock && group.code != styleName))
            return 0;
        const ZrDbObjectPointer<ZrDbSymbolTable> records(
            m_drawing->database()->tableId(isBlock ? SymbolKind::Block : SymbolKind::TextStyle));
        ZrDbObjectId record;
        const bool isKnown = records && records->getAt(decoded(group.text), record) == Zorv::eOk;
        return isKnown ? placeOf(static_cast<ZrDbStub*>(record)->handle) : 0;
    }
    ZrString nameAt(std::uint64_t place) const
    {
        const ZrDbObjectPointer<ZrDbSymbolTableRecord> record(m_drawing->find(at(place)));
        return record ? record->getName() : ZrString();
    }
    // 0 and places beyond the list give a null handle.
    std::uint64_t at(std::uint64_t place) const
    {
        return place && place <= m_handles.size() ? m_handles[place - 1] : 0;
    }
    // Takes the handle without a test, as the places of those behind it must stay as they were
    // stored, even if an object is gone. areThere or isThere decide about that afterwards.
    void add(std::uint64_t handle) { m_handles.push_back(handle); }
    bool areThere() const
    {
        return std::ranges::all_of(m_handles, [this](std::uint64_t handle) { return isThere(handle); });
    }
    const std::vector<std::uint64_t>& handles() const { return m_handles; }
    bool isThere(std::uint64_t handle) const
    {
        const ZrDbStub* const stub = handle && m_drawing ? m_drawing->find(handle) : nullptr;
        return stub && !stub->isErased();
    }

private:
    ZrDbImpDatabase* m_drawing;
    std::vector<std::uint64_t> m_handles;
};

// Each byte is mixed in before the multiplication, so the order counts, and unsigned numbers may
// wrap around. The results are stored in drawings: with other constants, or with groups added in
// another way, no stored fingerprint would fit any more.
class Fingerprint
{
public:
    void add(std::string_view bytes)
    {
        for (const char byte : bytes)
            m_value = (m_value ^ static_cast<unsigned char>(byte)) * 16777619U;
    }
    // The width of the type counts too: the same number as an int and as a 64-bit integer gives
    // different fingerprints.
    template <class T> void add(T value)
    {
        char bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        add(std::string_view(bytes, sizeof value));
    }
    std::int32_t value() const { return static_cast<std::int32_t>(m_value); }

private:
    std::uint32_t m_value = 2166136261U;
};

// Of solids and the like, without what all entities have.
std::int32_t fingerprintOfBytes(const ZrDbObject& object)
{
    // Writes the object twice: wholly, and with the qualified call only what ZrDbEntity itself
    // writes. That part comes first in both, so cutting off its length leaves the object's own
    // bytes. An object that is no entity writes nothing into `common`.
    HandleFiler common, all;
    common.beginWriting();
    all.beginWriting();
    if (const auto* const entity = ZrDbEntity::cast(&object))
        entity->ZrDbEntity::dwgOutFields(&common);
    object.dwgOutFields(&all);
    Fingerprint print;
    print.add({reinterpret_cast<const char*>(all.data()) + common.size(), all.size() - common.size()});
    return print.value();
}

bool isCoordinate(int code) // of the place of a table: nothing else in it has them
{
    return code == 10 || code == 20 || code == 30;
}

// Of all that the object holds here, as files say it. Tables may lie elsewhere by now.
std::int32_t fingerprintOf(const ZrDbObject& object, NamedObjects& named)
{
    const ExchangeClass* const known = findExchangeClass(object.isA());
    if (!known)
        return fingerprintOfBytes(object);
    // The object is written as groups and these are read back, so the fingerprint changes when
    // something changes that its class writes, not when it is merely stored in another way.
    GroupWriter written(true, 16);
    FieldWriter fields(written);
    known->write(fields, object);
    Fingerprint print;
    GroupReader reader(written.written());
    for (Group group; reader.next(group);) {
        if (isCoordinate(group.code) && ZrDbTable::cast(&object))
            continue;
        print.add(group.code);
        // By place, not by handle, so a copy in another drawing has the same fingerprint. An
        // object that the list doesn't have yet gets a new place, and so changes the result when
        // findOriginal compares.
        if (group.kind == GroupKind::Handle)
            print.add(named.placeOf(static_cast<std::uint64_t>(group.integer)));
        else if (group.kind == GroupKind::Text || group.kind == GroupKind::Bytes)
            print.add(group.text);
        else
            print.add(group.integer); // also the bits of a real
    }
    return print.value();
}

using GroupsByCode = std::map<int, std::vector<Group>>;

GroupsByCode byCode(const ObjectGroups& written)
{
    GroupsByCode groups;
    for (const Group& group : written.fields())
        groups[group.code].push_back(group);
    return groups;
}

std::string writtenBy(const ExchangeClass& known, const ZrDbObject& object, const ProgramNames* names)
{
    GroupWriter written(true, 16);
    // Opens the record with an empty type: only the fields behind it are compared.
    written.text(0, "");
    if (names)
        written.useNames(*names, zrdbCurrentDwgVersion);
    FieldWriter fields(written);
    known.write(fields, object);
    return std::string(written.written());
}

// Both come from the same code, so the kind of the first decides for both. Reals may differ by
// 1e-9, above 1 by that share of their size: by 1e-6 at 1000.
bool saysTheSame(const Group& one, const Group& other)
{
    if (one.kind == GroupKind::Real)
        return std::abs(one.real - other.real) <= 1e-9 * std::max(1.0, std::abs(one.real));
    return one.kind == GroupKind::Text ? one.text == other.text : one.integer == other.integer;
}

// In a file that this program wrote for others. What it doesn't hold it had written as it came once, or with
// the usual value: only the latter is written again without an original.
bool isWrittenByClass(const ZrDbObject& object, std::span<const Group> own)
{
    const ExchangeClass* const known = findExchangeClass(object.isA());
    if (!known)
        return false;
    const std::optional<ProgramNames> names = namesOfSender(*object.imp()->database());
    // Written once without the sender's names and once with them. What appears only in the second
    // comes from an earlier original or is a usual value.
    const WrittenGroups held(writtenBy(*known, object, nullptr)),
        all(writtenBy(*known, object, names ? &*names : nullptr));
    GroupsByCode heldGroups = byCode(held), left = byCode(all);
    std::map<int, bool> isHeld;
    // A code is held if the object writes as many groups of it without the names as with them.
    // With one 40 in the first and two in the second it isn't held, and then each 40 of the file
    // has to find an equal value.
    for (const auto& [code, groups] : left)
        isHeld[code] = heldGroups[code].size() >= groups.size();
    return std::ranges::all_of(own, [&](const Group& group) {
        if (group.code == className || group.text.starts_with(computedBlock))
            return true;
        std::vector<Group>& same = left[group.code];
        // Of a held code any group will do, as the object has the value itself and only the number
        // of groups counts.
        const auto found =
            isHeld[group.code]
                ? same.begin()
                : std::ranges::find_if(same, [&](const Group& each) { return saysTheSame(each, group); });
        if (found == same.end())
            return false;
        *found = same.back();
        // A match is used up, the last group taking its place. Three groups in the file against
        // two written therefore fail.
        same.pop_back();
        return true;
    });
}

// Behind what all entities have.
std::span<const Group> ownPartOf(const ObjectGroups& from, bool isEntity)
{
    // For an entity the first class name begins what all entities have, so its own part starts at
    // the second; for other objects it starts at the first. The class name itself is included.
    // Without one the span is empty, and keepOriginal then doesn't take the record as whole.
    const std::span<const Group> fields = from.fields();
    auto first = std::ranges::find(fields, className, &Group::code);
    if (isEntity && first != fields.end())
        first =
            std::find_if(first + 1, fields.end(), [](const Group& each) { return each.code == className; });
    return {first, fields.end()};
}

// Ties say where the points of their dimension lie.
using Dimension = ZrDbObjectPointer<ZrDbDimension>;
// Empty for anything but ties, so that footAt finds no point and copyFoot writes none.
Dimension dimensionOf(const ZrDbObject& object)
{
    const auto* const ties = ZrDbDimAssoc::cast(&object);
    return Dimension(ties ? ties->dimObjId() : ZrDbObjectId());
}

// -1: none lies where these groups begin.
int footAt(std::span<const Group> groups, const Dimension& dimension)
{
    if (!dimension || groups.size() < 3 || groups[0].code != 10 || groups[1].code != 20 ||
        groups[2].code != 30)
        return -1;
    const ZrGePoint3d place(groups[0].real, groups[1].real, groups[2].real);
    // The first point of the dimension that lies in this place wins; its index is what is stored.
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ZrGePoint3d foot; dimension->findOnObject(i, foot) && foot.isEqualTo(place))
            return i;
    return -1;
}

// Brings the groups into a form that can be kept: handles and certain names as places, points on a
// dimension as their index. Answers false at bytes or an unknown kind, and keepOriginal then
// stores nothing.
bool copyGroups(std::span<const Group> from, const Dimension& dimension, NamedObjects& named, GroupWriter& to)
{
    for (; !from.empty(); from = from.subspan(1)) {
        const Group& group = from.front();
        if (const int foot = footAt(from, dimension); foot >= 0) {
            to.text(1, footMark + std::to_string(foot));
            // Two here and one in the step of the loop: the three coordinates are replaced by the
            // one text.
            from = from.subspan(2);
            continue;
        }
        switch (group.kind) {
        case GroupKind::Text:
            // The mark tells PresentGroups that a number follows and no name. Place 0 means that
            // the name is kept as it is.
            if (const std::uint64_t place = named.placeOfNamed(group))
                to.text(group.code, placeMark + std::to_string(place));
            else
                to.text(group.code, group.text);
            break;
        case GroupKind::Real: to.exact(group.code, group.real); break;
        case GroupKind::Handle:
            to.handle(group.code, named.placeOf(static_cast<std::uint64_t>(group.integer)));
            break;
        case GroupKind::Bytes:
        case GroupKind::Unknown: return false;
        default: to.integer(group.code, group.integer);
        }
    }
    return true;
}

// Objects have other handles and names by now, and lie elsewhere.
class PresentGroups
{
public:
    PresentGroups(const ZrDbObject& object, const NamedObjects& named)
        : m_named(named), m_table(ZrDbTable::cast(&object)), m_dimension(dimensionOf(object))
    {
    }

    // The reverse of copyGroups: each place becomes the handle or name that its object has now,
    // and each index the point where the dimension touches now. For a table, codes 10, 20 and 30
    // become the indices 0, 1 and 2 of its present position.
    void copy(const Group& group, GroupWriter& to) const
    {
        const char mark = group.kind == GroupKind::Text && !group.text.empty() ? group.text.front() : '\0';
        if (group.kind == GroupKind::Handle)
            to.handle(group.code, m_named.at(static_cast<std::uint64_t>(group.integer)));
        else if (mark == placeMark)
            to.text(group.code, m_named.nameAt(markedNumber(group)));
        else if (mark == footMark)
            copyFoot(static_cast<int>(markedNumber(group)), to);
        else if (m_table && isCoordinate(group.code))
            to.exact(group.code, m_table->position()[group.code / 10 - 1]);
        else
            to.copy(group);
    }

private:
    static std::uint64_t markedNumber(const Group& group)
    {
        // Behind the mark stand only digits. If there are none the number is 0, which at() turns
        // into a null handle.
        return std::strtoull(std::string(group.text.substr(1)).c_str(), nullptr, 10);
    }
    void copyFoot(int index, GroupWriter& to) const
    {
        if (ZrGePoint3d foot; m_dimension && m_dimension->findOnObject(index, foot))
            to.point(10, foot);
    }

    // Only a reference: the list has to outlive this object, as it does in findOriginal.
    const NamedObjects& m_named;
    const ZrDbTable* m_table;
    const Dimension m_dimension;
};

void addBytes(ValueListBuilder& list, std::string_view bytes)
{
    // The length of an item is a short, which ends at 32767. 70000 bytes become items of 32000,
    // 32000 and 6000, and bytesIn joins them again.
    constexpr std::size_t most = 32000; // in one item
    for (; !bytes.empty(); bytes.remove_prefix(std::min(most, bytes.size()))) {
        const std::string_view part = bytes.substr(0, most);
        auto* const copy = static_cast<char*>(std::malloc(part.size()));
        std::memcpy(copy, part.data(), part.size());
        list.add(DataCode::Bytes).binaryValue = {static_cast<short>(part.size()), copy};
    }
}

// Passes over items of other types, so it can be given the whole list. Null gives an empty string.
std::string bytesIn(const resbuf* item)
{
    std::string bytes;
    for (; item; item = item->next)
        if (item->restype == DataCode::Bytes)
            bytes.append(item->value.binaryValue.bytes,
                         static_cast<std::size_t>(item->value.binaryValue.length));
    return bytes;
}

// Older drawings have pairs of code and value, and only for dimensions that a reference to their picture
// stands for.
bool findOlderOriginal(const ZrDbObject& object, const resbuf* item, GroupWriter& groups)
{
    constexpr int blockCode = 2;
    const auto* const reference = ZrDbBlockReference::cast(&object);
    // The pairs say where the dimension lay when it came, so they hold only while the reference
    // lies at the origin, neither turned, scaled nor tilted.
    if (!reference || !ZrString(item->value.stringValue).ends_with(L"DIMENSION") ||
        reference->position() != ZrGePoint3d() || reference->rotation() != 0 ||
        reference->blockScale() != ZrGeScale3d(1, 1, 1) || reference->normal() != ZrGeVector3d::kZAxis)
        return false;
    // In these older data the text behind the program's name is the type, where newer ones have
    // the release.
    groups.text(0, ZrString(item->value.stringValue));
    groups.text(className, "ZrDbDimension");
    // Goes on by two items, code and value; a code at the end without a value is left out.
    for (item = item->next; item && item->next; item = item->next->next) {
        const int code = item->value.shortValue;
        const resbuf& value = *item->next;
        if (code == blockCode) // it may have another name now
            FieldWriter(groups).putName(code, reference->blockTableRecord());
        else if (value.restype == 1040)
            groups.real(code, value.value.realValue);
        else if (value.restype == 1071)
            groups.integer(code, value.value.longValue);
        else if (value.restype == 1000)
            groups.text(code, ZrString(value.value.stringValue));
    }
    return true;
}

// The same program's, and no older one than the object came from.
bool knowsGroupsOf(std::string_view release, std::string_view original)
{
    // Both have the same length, so comparing letters also puts the numbers in order: "AB15" knows
    // the groups of "AB12", but not the other way round, and "XY15" knows neither.
    constexpr std::size_t letters = 2;
    return release.size() == original.size() && release.substr(0, letters) == original.substr(0, letters) &&
           release >= original;
}

} // namespace

bool hasKeptGroups(const ObjectGroups& from)
{
    bool hasAny = false;
    forEachKept(from.type(), from.fields(), 0, [&](int, const Group&) { hasAny = true; });
    return hasAny;
}

// Adds the handles in the order in which they are stored, as their places in the groups count on
// it.
static NamedObjects namedByOriginal(const ZrDbObject& object)
{
    NamedObjects named(object);
    const ValueList data(object.xData(originalProgram));
    for (const resbuf* item = data.get(); item; item = item->next)
        if (item->restype == DataCode::Handle)
            named.add(ZrDbHandle(item->value.stringValue).value());
    return named;
}

std::vector<SetAside> keptGroups(const ZrDbObject& object)
{
    const WrittenGroups original(numbersOfOriginal(object));
    std::vector<SetAside> kept;
    if (original.groups.empty())
        return kept;
    const int part = object.isKindOf(ZrDbEntity::desc()) ? 1 : 0; // whose own part begins with the second one
    const ExchangeClass* const known = findExchangeClass(object.isA());
    // An object that is of another kind now is looked up as "-", so that the rows of its former
    // type don't apply to it.
    const bool isOfItsKind = known && original.type().ends_with(known->type); // or it has become another one
    const NamedObjects named = namedByOriginal(object);
    forEachKept(
        isOfItsKind ? original.type() : "-", original.fields(), part, [&](int inPart, const Group& group) {
            const bool isHandle = group.kind == GroupKind::Handle;
            const std::uint64_t handle = isHandle ? named.at(static_cast<std::uint64_t>(group.integer)) : 0;
            // A group whose object is gone is left out, as a null handle would say something else.
            if (isHandle && !named.isThere(handle))
                return;
            // The code again includes the part, as in the table. The value starts as the integer
            // and is replaced for reals, handles and texts.
            SetAside& each = kept.emplace_back(inPart * OwnGroup::inPart + group.code, group.integer);
            if (group.kind == GroupKind::Real)
                each.value = group.real;
            else if (isHandle)
                each.value = toUtf8(ZrDbHandle(handle).toString());
            else if (group.kind == GroupKind::Text)
                each.value = std::string(group.text);
        });
    return kept;
}

bool saysMoreThanHeld(const ObjectGroups& from)
{
    if (from.type().starts_with("ATT")) // of attributes those with paragraphs
        return from.find(embeddedObjectCode);
    if (from.type() == "HATCH") // with records of its scales, which say more than its pattern
        return from.extensionDictionary != 0;
    if (from.type() == "3DSOLID" || from.type() == "BODY" || from.type() == "REGION")
        return hasMarkedParts(from);
    // Only the end is compared, so the letters of any program may stand before the type.
    return std::ranges::any_of(richTypes, [&](std::string_view each) { return from.type().ends_with(each); });
}

// What is whole has its own part behind that of all entities.
static void copyKept(const ObjectGroups& from, bool isEntity, bool isWhole, NamedObjects& named,
                     GroupWriter& to)
{
    int part = isEntity ? 1 : 0;
    forEachKept(from.type(), from.fields(), 0, [&](int inPart, const Group& group) {
        // These groups come with the whole own part that copyGroups adds, and would be in twice.
        if (isWhole && inPart > (isEntity ? 1 : 0))
            return;
        // An empty class name stands for each part that is passed, so that forEachKept counts the
        // same parts when it reads them. For an entity a group of part 3 gets two of them before
        // it, as counting starts at 1.
        for (; part < inPart; ++part)
            to.text(className, "");
        if (group.kind == GroupKind::Handle)
            to.handle(group.code, named.placeOf(static_cast<std::uint64_t>(group.integer)));
        else
            to.copy(group);
    });
}

void keepOriginal(ZrDbObject& object, const ObjectGroups& from, std::string_view release, Writer writer)
{
    const bool isEntity = object.isKindOf(ZrDbEntity::desc());
    const std::span<const Group> own = ownPartOf(from, isEntity);
    // A record is kept whole if its own part says more than the object holds. If this program
    // wrote the file, that counts only when its class wouldn't write the same groups anyway.
    const bool isWhole = !own.empty() && saysMoreThanHeld(from) &&
                         !(writer == Writer::ThisProgram && isWrittenByClass(object, own));
    // Single groups give way to data that already stand under this name; a whole record doesn't.
    const bool hasOtherData = ValueList(object.xData(originalProgram)) != nullptr; // of linked columns, say
    if (!isWhole && (hasOtherData || !hasKeptGroups(from)))
        return;
    NamedObjects named(object);
    GroupWriter groups(true, 16);
    groups.text(0, from.type());
    copyKept(from, isEntity, isWhole, named, groups);
    // Given up before the object is touched, so its data stay as they were.
    if (isWhole && !copyGroups(own, dimensionOf(object), named, groups))
        return;
    ValueListBuilder list;
    list.add(object.xData());
    list.add(1001).stringValue = strsave(originalProgram);
    list.add(DataCode::Release).stringValue = strsave(fromUtf8(release));
    // Has to come before the handles are listed: fingerprintOf may give further objects a place,
    // and without them in the list the comparison in findOriginal would count differently.
    if (isWhole)
        list.add(DataCode::Fingerprint).longValue = fingerprintOf(object, named);
    for (const std::uint64_t handle : named.handles())
        list.add(DataCode::Handle).stringValue = strsave(ZrDbHandle(handle).toString());
    addBytes(list, groups.written());
    object.imp()->needExtras().xdata = packedList(list.take().get());
    object.imp()->updateStubFlags();
}

// The extras are tested first, which spares unpacking the data of objects that have none. Of the
// handles only those of symbol table records that aren't erased are answered.
ZrDbObjectIdArray symbolsOfOriginal(const ZrDbObject& object)
{
    const ZrDbImpObject::Extras* const extras = object.imp()->extras();
    ZrDbObjectIdArray symbols;
    if (!extras || extras->xdata.empty() || !object.imp()->database())
        return symbols;
    const ValueList data(object.xData(originalProgram));
    for (const resbuf* item = data.get(); item; item = item->next) {
        if (item->restype != DataCode::Handle)
            continue;
        const ZrDbObjectId named =
            object.imp()->database()->find(ZrDbHandle(item->value.stringValue).value());
        if (!named.isErased() && named.objectClass()->isDerivedFrom(ZrDbSymbolTableRecord::desc()))
            symbols.append(named);
    }
    return symbols;
}

bool hasOriginal(const ZrDbObject& object)
{
    const ValueList data(object.xData(originalProgram));
    // Behind the name and the release a whole record has its fingerprint, and an older one its
    // pairs. Handles or bytes right there mean that only single groups were kept.
    const resbuf* const behindRelease = data && data->next ? data->next->next : nullptr;
    const bool hasSingleGroups = behindRelease && (behindRelease->restype == DataCode::Bytes ||
                                                   behindRelease->restype == DataCode::Handle);
    return data && !hasSingleGroups;
}

std::string numbersOfOriginal(const ZrDbObject& object)
{
    // The unpacked list lives until the end of the statement, and bytesIn copies from it, so the
    // answer doesn't depend on it.
    const ZrDbImpObject::Extras* const extras = object.imp()->extras();
    return extras && !extras->xdata.empty() ? bytesIn(ValueList(object.xData(originalProgram)).get())
                                            : std::string();
}

bool hasChanged(const ZrDbObject& object)
{
    const ValueList data(object.xData(originalProgram));
    const resbuf* const release = data ? data->next : nullptr;
    GroupWriter unused(true, 16);
    // Asks for the release that the object came with, so a refusal can't be due to the release.
    // What is written meanwhile is thrown away.
    return release && release->restype == DataCode::Release &&
           !findOriginal(object, toUtf8(release->value.stringValue), unused);
}

// Tests from the cheapest to the dearest: the release, the form of the data, whether the objects
// are there, and last the fingerprint, for which the whole object has to be written.
bool findOriginal(const ZrDbObject& object, std::string_view release, GroupWriter& groups)
{
    if (release.empty())
        return false;
    const ValueList data(object.xData(originalProgram));
    const resbuf* item = data ? data->next : nullptr;
    if (!item || item->restype != DataCode::Release || !item->next)
        return false;
    if (item->next->restype == DataCode::Groups)
        return findOlderOriginal(object, item, groups);
    if (item->next->restype != DataCode::Fingerprint ||
        !knowsGroupsOf(release, toUtf8(item->value.stringValue)))
        return false;
    item = item->next;
    const std::int32_t fingerprint = item->value.longValue;
    NamedObjects named(object);
    // All stored handles must be in the list before the fingerprint is taken, so that each object
    // gets the place it had when it was stored.
    for (item = item->next; item && item->restype == DataCode::Handle; item = item->next)
        named.add(ZrDbHandle(item->value.stringValue).value());
    // areThere has to ask on its own, as placeOf finds a known handle without looking whether its
    // object still exists.
    if (!named.areThere() || fingerprintOf(object, named) != fingerprint)
        return false;
    if (!item) // damaged
        return false;
    const std::string bytes = bytesIn(item);
    GroupReader reader(bytes);
    const PresentGroups present(object, named);
    for (Group group; reader.next(group);)
        present.copy(group, groups);
    // Some groups may be written already when the damage shows, so what `groups` holds counts only
    // if the answer is true.
    return !reader.isDamaged();
}

} // namespace zr
