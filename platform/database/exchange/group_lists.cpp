#include "database/group_lists.h"

#include <algorithm>
#include <charconv>
#include <deque>
#include <utility>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/exchange/damage.h"
#include "database/exchange/kinds/layout_fields.h"
#include "database/exchange/object_reader.h"
#include "database/exchange/object_writer.h"
#include "database/symbol_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbXrecord.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace zr
{
namespace
{

constexpr int nameCode = -1, extendedData = -3, programName = 1001;

resbuf** endOf(resbuf*& list)
{
    resbuf** end = &list;
    while (*end)
        end = &(*end)->next;
    return end;
}

// What lists refer to is in the drawing already.
class DrawingFinder : public ObjectFinder
{
public:
    explicit DrawingFinder(ZrDbDatabase* drawing) : m_drawing(drawing) {}

    ZrDbStub* byHandle(std::uint64_t handle) override
    {
        return m_drawing ? m_drawing->imp()->find(handle) : nullptr;
    }
    ZrDbStub* byName(SymbolKind kind, const ZrString& name) override
    {
        if (!m_drawing)
            return nullptr;
        ZrDbObjectId id;
        {
            const ZrDbObjectPointer<ZrDbSymbolTable> table(m_drawing->tableId(kind));
            if (!table || table->getAt(name, id) == Zorv::eOk || kind != SymbolKind::Layer)
                return id;
        }
        return addLayer(name);
    }

    ZrDbStub* usualTextStyle() override { return m_drawing ? m_drawing->textstyle() : ZrDbObjectId(); }
    ZrDbDatabase* drawing() override { return m_drawing; }

private:
    ZrDbStub* addLayer(const ZrString& name) const
    {
        const ZrDbObjectPointer<ZrDbSymbolTable> layers(m_drawing->tableId(SymbolKind::Layer),
                                                        ZrDb::kForWrite);
        auto layer = std::make_unique<ZrDbLayerTableRecord>();
        ZrDbObjectId id;
        if (!layers || layer->setName(name) != Zorv::eOk || layers->add(id, layer.get()) != Zorv::eOk)
            return nullptr;
        layer.release()->close();
        return id;
    }

    ZrDbDatabase* m_drawing;
};

// Lists are searched by codes, and the first 40 of a text is taken for its height: so what it keeps for the
// scales of annotations stands before it as texts, such as "40 50".
class AnnotationGroups
{
public:
    bool holds(const Group& group) // each in turn
    {
        const bool isMark = group.code == markCode && (group.text.empty() || !isDigit(group.text.front()));
        if (isMark)
            m_isIn = group.text == "{ZORV_ANNOTATION";
        return m_isIn && !isMark;
    }

    static std::string asText(const Group& group)
    {
        char digits[32];
        const auto written = group.kind == GroupKind::Real
                                 ? std::to_chars(digits, std::end(digits), group.real)
                                 : std::to_chars(digits, std::end(digits), group.integer);
        return std::to_string(group.code) + ' ' + std::string(digits, written.ptr);
    }

    static Group asGroup(std::string_view text)
    {
        Group group;
        const char* const end = text.data() + text.size();
        const char* value = std::from_chars(text.data(), end, group.code).ptr;
        value += value < end;
        group.kind = groupKindOf(group.code);
        if (group.kind == GroupKind::Real)
            std::from_chars(value, end, group.real);
        else
            std::from_chars(value, end, group.integer);
        return group;
    }

    static constexpr int markCode = 102;

private:
    static bool isDigit(char c) { return c >= '0' && c <= '9'; }

    bool m_isIn = false;
};

// Programs append a dictionary or those that watch the object to its list: there they would be fields of its
// last class.
void moveAttachmentsForward(std::vector<Group>& groups)
{
    const auto isMark = [](const Group& group) { return group.code == AnnotationGroups::markCode; };
    if (std::ranges::none_of(groups, isMark)) // as a rule
        return;
    std::vector<Group> attached, others;
    bool isAttached = false;
    for (const Group& group : groups) {
        isAttached |= isMark(group) && (group.text == "{ZORV_XDICTIONARY" || group.text == "{ZORV_REACTORS");
        (isAttached ? attached : others).push_back(group);
        isAttached &= !(isMark(group) && group.text == "}");
    }
    if (attached.empty() || others.empty())
        return;
    others.insert(others.begin() + 1, attached.begin(), attached.end()); // behind its type
    groups = std::move(others);
}

// The same groups as bytes, which all the readers of fields understand.
class ListGroups
{
public:
    explicit ListGroups(const resbuf* list) : m_bytes(true, 16)
    {
        while (list && list->restype < 0) // its name
            list = list->next;
        writeList(m_bytes, list);
        GroupReader reader(m_bytes.written());
        AnnotationGroups annotation;
        for (Group group; reader.next(group);) {
            const bool isText = annotation.holds(group) && group.code == AnnotationGroups::markCode;
            m_object.groups.push_back(isText ? AnnotationGroups::asGroup(group.text) : group);
        }
        moveAttachmentsForward(m_object.groups);
        m_object.isBinary = true;
        m_object.angleUnit = 1;
        m_object.findParts();
    }

    bool hasType() const { return !m_object.groups.empty() && m_object.groups.front().code == 0; }
    const ObjectGroups& object() const { return m_object; }

private:
    GroupWriter m_bytes;
    ObjectGroups m_object;
};

const ExchangeTable* tableOf(std::string_view type)
{
    for (const ExchangeTable& table : exchangeTables())
        if (type == table.record.type)
            return &table;
    return nullptr;
}

const ExchangeTable* tableOf(const ZrDbObject& record)
{
    for (const ExchangeTable& table : exchangeTables())
        if (record.isKindOf(table.record.aClass))
            return &table;
    return nullptr;
}

void placeEntity(ObjectWriter& writer, const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(entity.blockId());
    const ZrDbObjectPointer<ZrDbLayout> layout(block ? block->getLayoutId() : ZrDbObjectId());
    if (!layout)
        return;
    writer.setIsOnSheet(block->objectId() != entity.database()->modelSpaceId());
    writer.setLayout(layout->getLayoutName());
}

void writeOwnData(ObjectWriter& writer, const ZrDbObject& object)
{
    if (const auto* const entity = ZrDbEntity::cast(&object)) {
        placeEntity(writer, *entity);
        writer.writeEntity(*entity);
    } else if (const ExchangeTable* const table = tableOf(object)) {
        writer.writeRecord(*table, object);
    } else {
        writer.writeObject(object);
    }
}

bool isAmong(const ZrDbObjectIdArray& programs, const wchar_t* name)
{
    for (const ZrDbObjectId id : programs)
        if (const ZrDbObjectPointer<ZrDbSymbolTableRecord> program(id);
            program && program->getName().equalsNoCase(name))
            return true;
    return false;
}

resbuf* extendedDataOf(const ZrDbObject& object, bool all, const ZrDbObjectIdArray* programs)
{
    resbuf* rest = all || programs ? zrdbDataOfPrograms(object).release() : nullptr;
    resbuf* wanted = nullptr;
    resbuf** end = &wanted;
    bool isWanted = false;
    while (resbuf* const item = rest) {
        rest = item->next;
        item->next = nullptr;
        if (item->restype == programName)
            isWanted = all || isAmong(*programs, item->value.stringValue);
        if (!isWanted) {
            zrutRelRb(item);
            continue;
        }
        *end = item;
        end = &item->next;
    }
    if (!wanted)
        return nullptr;
    resbuf* const mark = zrutNewRb(extendedData);
    mark->next = wanted;
    return mark;
}

void resetProperties(ZrDbImpEntity& entity)
{
    entity.color = ZrCmEntityColor(ZrCm::kByLayer);
    entity.linetype = nullptr;
    entity.linetypeScale = 1;
    entity.transparency = {};
    entity.lineWeight = ZrDb::kWidthByLayer;
    entity.invisible = false;
    entity.setRare({});
}

bool isOfClass(const ZrDbObject& object, const ObjectGroups& groups, const ExchangeTable* table)
{
    if (table)
        return object.isKindOf(table->record.aClass);
    if (const ExchangeClass* const known = findExchangeClass(groups))
        return object.isA() == known->aClass;
    return object.isA() == classOf(groups, ZrDbObject::desc());
}

Zorv::ErrorStatus readRecord(ZrDbSymbolTableRecord& record, const ExchangeClass& kind, FieldReader& fields)
{
    if (ZrString name; fields.get(2, name) && name != record.getName())
        if (const Zorv::ErrorStatus status = record.setName(name); status != Zorv::eOk)
            return status;
    kind.read(fields, record);
    readAttachments(record, fields.from, fields.finder);
    return Zorv::eOk;
}

// Commands know sheets by their names, as they do records.
Zorv::ErrorStatus renameSheet(ZrDbLayout& layout, const ZrString& name)
{
    if (name.empty() || name == layout.getLayoutName())
        return Zorv::eOk;
    return zrdbIsValidSymbolName(name, false) ? layout.setLayoutName(name) : Zorv::eBadName;
}

Zorv::ErrorStatus readGroups(ZrDbObject& object, const ObjectGroups& groups, const ExchangeTable* table,
                             ZrDbDatabase* drawing)
{
    DrawingFinder finder(drawing);
    FieldReader fields(groups, finder);
    if (auto* const entity = ZrDbEntity::cast(&object)) {
        if (groups.handle) // lists that programs have got leave out what is usual, their own what stays
            resetProperties(*entity->impEntity());
        readEntity(*entity, groups, finder);
        return Zorv::eOk;
    }
    if (table)
        return readRecord(static_cast<ZrDbSymbolTableRecord&>(object), table->record, fields);
    if (auto* const layout = ZrDbLayout::cast(&object))
        if (const Zorv::ErrorStatus status = renameSheet(*layout, layoutNameIn(fields)); status != Zorv::eOk)
            return status;
    readAttachments(object, groups, finder);
    return readObject(object, groups, finder) ? Zorv::eOk : Zorv::eBadArgument;
}

// Hatches, dimensions, fields and others go on following: programs write lists back that they had read before
// these were there, or leave the groups of the drawing out.
void keepAttachments(ZrDbImpObject::Extras& now, const ZrDbObjectIdArray& reactors, ZrDbObjectId dictionary)
{
    const auto isKeptByProgram = [](ZrDbObjectId id) {
        const ZrRxClass* const kind = id.objectClass();
        return kind && (kind->isDerivedFrom(ZrDbDictionary::desc()) || kind == ZrDbXrecord::desc());
    };
    const ZrDbObjectIdArray named = std::exchange(now.persistentReactors, {});
    for (const ZrDbObjectId id : reactors)
        if (named.isEmpty() || named.contains(id) || !isKeptByProgram(id))
            now.persistentReactors.append(id);
    for (const ZrDbObjectId id : named) // groups list their members themselves
        if (!now.persistentReactors.contains(id) && !id.isErased() && id.objectClass() != ZrDbGroup::desc())
            now.persistentReactors.append(id);
    if (now.extensionDictionary.isErased())
        now.extensionDictionary = dictionary;
}

Zorv::ErrorStatus readOwnData(ZrDbObject& object, const ListGroups& list, ZrDbDatabase* drawing)
{
    if (!list.hasType())
        return Zorv::eBadArgument;
    const ObjectGroups& groups = list.object();
    const ExchangeTable* const table = tableOf(groups.type());
    if (!isOfClass(object, groups, table))
        return Zorv::eNotThatClass;
    if (object.isKindOf(ZrDbDictionary::desc())) // its entries are added and removed one by one
        return object.database() ? Zorv::eNotApplicable : Zorv::eOk;
    if (const Zorv::ErrorStatus status = object.assertWriteEnabled(); status != Zorv::eOk)
        return status;
    if (isDamaged(groups))
        return Zorv::eBadArgument;
    const ZrDbObjectIdArray reactors = object.reactors();
    const ZrDbObjectId dictionary = object.extensionDictionary();
    if (object.imp()->extras())
        object.imp()->needExtras().persistentReactors = {};
    const Zorv::ErrorStatus status = readGroups(object, groups, table, drawing);
    if (object.imp()->extras())
        keepAttachments(object.imp()->needExtras(), reactors, dictionary);
    object.imp()->updateStubFlags();
    return status;
}

resbuf* listOf(const GroupWriter& written, ZrDbDatabase* drawing)
{
    ObjectGroups groups;
    groups.isBinary = true;
    GroupReader reader(written.written());
    AnnotationGroups annotation;
    std::deque<std::string> texts; // stay where they are
    for (Group group; reader.next(group);) {
        if (annotation.holds(group)) {
            const std::string& text = texts.emplace_back(AnnotationGroups::asText(group));
            group = {};
            group.code = AnnotationGroups::markCode;
            group.kind = GroupKind::Text;
            group.text = text;
        }
        groups.groups.push_back(group);
    }
    DrawingFinder finder(drawing);
    return readList(groups, groups.groups, finder);
}

} // namespace

std::unique_ptr<ObjectFinder> finderIn(ZrDbDatabase& drawing)
{
    return std::make_unique<DrawingFinder>(&drawing);
}

} // namespace zr

zds_u_val& ValueListBuilder::add(int code)
{
    add(zrutNewRb(code));
    return m_last->value;
}

void ValueListBuilder::add(resbuf* items)
{
    if (!items)
        return;
    m_last ? void(m_last->next = items) : m_list.reset(items);
    for (m_last = items; m_last->next; m_last = m_last->next)
        continue;
}

void FreeList::operator()(resbuf* list) const
{
    zrutRelRb(list);
}

ValueList namesOf(const ZrDbObjectIdArray& objects)
{
    ValueListBuilder names;
    for (const ZrDbObjectId object : objects)
        zrdbGetZdsName(names.add(RTENAME).nameValue, object);
    return names.take();
}

ZrString zrdbTypeName(const ZrDbObject& object)
{
    return zrdbTypeName(object.isA());
}

ZrString zrdbTypeName(const ZrRxClass* aClass)
{
    if (const zr::ExchangeClass* const known = zr::findExchangeClass(aClass))
        return zr::decoded(known->type);
    return aClass->dxfName() ? aClass->dxfName() : aClass->name();
}

ValueList zrdbFieldList(const ZrDbObject& object)
{
    const zr::ExchangeClass* const known = zr::findExchangeClass(object.isA());
    if (!known)
        return {};
    zr::GroupWriter bytes(true, 16);
    zr::FieldWriter writer(bytes);
    writer.writesUsualValues = true;
    writer.angleUnit = 1;
    known->write(writer, object);
    return ValueList(zr::listOf(bytes, object.database()));
}

std::unique_ptr<BagOutFiler> BagOutFiler::make_unique()
{
    return std::unique_ptr<BagOutFiler>(new BagOutFiler);
}

BagOutFiler::~BagOutFiler()
{
    zrutRelRb(m_list);
}

void BagOutFiler::initializeEntname(ZrDbObjectId object)
{
    resbuf* const name = zrutNewRb(zr::nameCode);
    zrdbGetZdsName(name->value.nameValue, object);
    name->next = m_list;
    m_list = name;
}

void BagOutFiler::append(resbuf* items)
{
    *zr::endOf(m_list) = items;
}

resbuf* BagOutFiler::getResBufChain()
{
    return std::exchange(m_list, nullptr);
}

Zorv::ErrorStatus ZrDbObject::dxfOut(BagOutFiler* filer, bool allXData,
                                     const ZrDbObjectIdArray* programs) const
{
    if (!filer)
        return Zorv::eBadArgument;
    zr::GroupWriter bytes(true, 16);
    zr::ObjectWriter writer(bytes);
    writer.fields().angleUnit = 1;
    writer.fields().writesUsualValues = true; // programs count on them
    zr::writeOwnData(writer, *this);
    filer->append(zr::listOf(bytes, database()));
    filer->append(zr::extendedDataOf(*this, allXData, programs));
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbObject::dxfIn(BagInFiler* filer)
{
    return filer ? zr::readOwnData(*this, zr::ListGroups(filer->list()), database()) : Zorv::eBadArgument;
}

static const wchar_t* typeOf(const resbuf* list)
{
    while (list && list->restype != 0)
        list = list->next;
    return list ? list->value.stringValue : nullptr;
}

ListContents whatIsInThisResbufChain(const resbuf* list)
{
    const wchar_t* const type = typeOf(list);
    if (!type)
        return ListContents::Nothing;
    if (zr::tableOf(zr::toUtf8(type)))
        return ListContents::SymbolRecord;
    const zr::ListGroups groups(list);
    const zr::ExchangeClass* const known = zr::findExchangeClass(groups.object());
    if (known ? known->aClass->isDerivedFrom(ZrDbEntity::desc())
              : zr::classOf(groups.object(), ZrDbEntity::desc()) != nullptr)
        return ListContents::Entity;
    return zr::classOf(groups.object(), ZrDbObject::desc()) ? ListContents::Object : ListContents::Nothing;
}

ZrDbObjectOfList createNonDBObjectFromZadResbufChain(const resbuf* list, ZrDbDatabase* drawing)
{
    ZrDbObjectOfList made;
    const zr::ListGroups groups(list);
    if (!groups.hasType())
        return made;
    zr::DrawingFinder finder(drawing);
    const zr::FieldReader fields(groups.object(), finder);
    if (ZrDbEntity* const entity = zr::makeEntity(groups.object(), finder)) {
        made.object.reset(entity);
        made.isOnSheet = fields.valueOr(67, 0) == 1;
        made.layout = fields.valueOr(410, ZrString());
        return made;
    }
    const zr::ExchangeTable* const table = zr::tableOf(groups.object().type());
    ZrRxClass* const aClass = table ? table->record.aClass : zr::classOf(groups.object(), ZrDbObject::desc());
    if (!aClass)
        return made;
    made.object.reset(static_cast<ZrDbObject*>(aClass->create()));
    if (!made.object || zr::readOwnData(*made.object, groups, drawing) != Zorv::eOk)
        made.object.reset();
    return made;
}
