#include "database/exchange/scales/annotative_marks.h"

#include "database/annotative/annotation_data.h"
#include "database/classic_lists.h"
#include "database/dimensions/own_values.h"
#include "database/exchange/scales/places_at_scales.h"
#include "database/exchange/scales/written_attachments.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbSymbolTable.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

constexpr int programCode = 1001, textCode = 1000, braceCode = 1002, numberCode = 1070;
// Behind the name of the program.
constexpr std::string_view ofAnnotative = "Annotative", ofDirection = "AnnoPO",
                           annotativeProgram = "ZorvAnnotative";

// Its last number says it; before that stands a version.
resbuf* markIn(resbuf* data)
{
    bool isMark = false;
    resbuf* last = nullptr;
    for (resbuf* item = data; item; item = item->next)
        if (item->restype == programCode)
            isMark = ZrString(item->value.stringValue).ends_with(fromUtf8(ofAnnotative).c_str());
        else if (isMark && item->restype == numberCode)
            last = item;
    return last;
}

// What couldn't be read goes back as it came.
bool isAnnotativeInFile(const ZrDbObject& object, const WrittenAttachments* attachments)
{
    return object.isKindOf(ZrDbEntity::desc())
               ? (attachments && attachments->has(object)) || !othersPlacesOf(object).isNull()
               : annotationOf(object).isAnnotative;
}

// Dimensions without their scales there are as large as their style says, times DIMSCALE.
ValueList dataWithScale(const ZrDbObject& object, double scale)
{
    const std::unique_ptr<ZrRxObject> copy(object.clone());
    auto* const entity = ZrDbEntity::cast(copy.get());
    if (!entity || entity->copyXData(&object) != Zorv::eOk ||
        setOwnValue(*entity, L"DIMSCALE", scale) != Zorv::eOk)
        return zrdbDataOfPrograms(object);
    return zrdbDataOfPrograms(*entity);
}

bool losesScale(const ZrDbObject& object, const WrittenAttachments* attachments)
{
    const auto* const entity = ZrDbEntity::cast(&object);
    return entity && attachments && !attachments->has(object) && !annotationOf(object).contexts.empty() &&
           sizeOfLetters(*entity) > 0;
}

ValueList newMark()
{
    ValueListBuilder mark;
    mark.add(programCode).stringValue = strsave(fromUtf8(annotativeProgram));
    mark.add(textCode).stringValue = strsave(L"AnnotativeData");
    mark.add(braceCode).stringValue = strsave(L"{");
    mark.add(numberCode).shortValue = 1;
    mark.add(numberCode).shortValue = 1;
    mark.add(braceCode).stringValue = strsave(L"}");
    return mark.take();
}

bool hasAnnotative(const ZrDbDatabase& drawing, SymbolKind kind)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> records(drawing.tableId(kind));
    for (int i = 0; records && i < records->recordCount(); ++i)
        if (zrdbIsAnnotative(records->idAt(i)))
            return true;
    return false;
}

} // namespace

void readMarks(const ObjectGroups& from, bool isEntity, AnnotationData& annotation)
{
    bool* mark = nullptr;
    for (const Group& group : std::span(from.groups).subspan(from.bodyEnd))
        if (group.code == programCode)
            mark = group.text.ends_with(ofDirection)                 ? &annotation.followsPaper
                   : group.text.ends_with(ofAnnotative) && !isEntity ? &annotation.isAnnotative
                                                                     : nullptr;
        else if (mark && group.code == numberCode)
            *mark = group.integer != 0;
}

ValueList dataInFile(const ZrDbObject& object, const GroupWriter& out, const WrittenAttachments* attachments)
{
    const ZrDbImpObject::Extras* const extras = object.imp()->extras();
    ValueList data = extras && !extras->xdata.empty() ? zrdbDataOfPrograms(object) : nullptr;
    if (!extras || !out.names() || ZrDbBlockReference::cast(&object))
        return data;
    if (losesScale(object, attachments))
        data = dataWithScale(object, annotationOf(object).factor);
    const bool isAnnotative = isAnnotativeInFile(object, attachments);
    if (resbuf* const mark = markIn(data.get())) {
        mark->value.shortValue = isAnnotative;
        return data;
    }
    if (!isAnnotative)
        return data;
    ValueListBuilder all;
    all.add(data.release());
    all.add(newMark().release());
    return all.take();
}

std::string missingProgramOfMarks(ZrDbDatabase& drawing, const ProgramNames& names)
{
    const std::string program = names.theirs(programCode, annotativeProgram);
    const ZrDbObjectPointer<ZrDbSymbolTable> programs(drawing.tableId(SymbolKind::Application));
    const bool isNeeded =
        programs && !programs->has(fromUtf8(program)) &&
        (zrdbHasAnnotativeEntities(&drawing) || hasAnnotative(drawing, SymbolKind::TextStyle) ||
         hasAnnotative(drawing, SymbolKind::DimStyle) || hasAnnotative(drawing, SymbolKind::Block));
    return isNeeded ? program : std::string();
}

} // namespace zr
