/*
 * Keeps the marks in extended data that say whether an object is annotative, whether it follows
 * the paper, and whether a sheet shows all annotations. On reading, readMarks takes the marks of
 * an object from its raw groups, and takeMarksOfSheets turns those of layouts into settings and
 * then removes them. On writing, dataInFile hands out an object's data with its marks brought up
 * to date or added, and missingProgramsOfMarks tells which programs the drawing's table still
 * lacks for them.
 */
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
#include "database/ZrDbLayout.h"
#include "database/ZrDbSymbolTable.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

constexpr int programCode = 1001, textCode = 1000, braceCode = 1002, numberCode = 1070;
// Behind the name of the program.
constexpr std::string_view ofAnnotative = "Annotative", ofDirection = "AnnoPO", ofSheet = "AnnoAV",
                           annotativeProgram = "ZorvAnnotative", sheetProgram = "ZorvAnnoAV";

bool isOf(const resbuf& program, std::string_view ending)
{
    return ZrString(program.value.stringValue).ends_with(fromUtf8(ending).c_str());
}

// Its last number says it; before that stands a version.
resbuf* markIn(resbuf* data, std::string_view ending)
{
    // Each program's name switches this on or off, so numbers of other programs don't count. In a
    // run with 1070 1 and then 1070 0 the second item is returned, which says no. If several
    // programs share the ending, the last number among them wins.
    bool isMark = false;
    resbuf* last = nullptr;
    for (resbuf* item = data; item; item = item->next)
        if (item->restype == programCode)
            isMark = isOf(*item, ending);
        else if (isMark && item->restype == numberCode)
            last = item;
    return last;
}

// It may have changed here since the mark came. False if there is none.
bool renewMark(resbuf* data, std::string_view ending, bool isSet)
{
    // The mark lies inside the caller's list, so the change is made in place and the version
    // before it stays.
    resbuf* const mark = markIn(data, ending);
    if (mark)
        mark->value.shortValue = isSet;
    return mark;
}

// What couldn't be read goes back to others as it came.
bool isAnnotativeInFile(const ZrDbObject& object, bool isForOthers, const WrittenAttachments* attachments)
{
    // In files for others an entity counts as annotative only if its scales go along, either
    // written now or kept as they came. Styles and other objects that aren't entities go by their
    // own flag, as does everything in files of our own.
    return isForOthers && object.isKindOf(ZrDbEntity::desc())
               ? (attachments && attachments->has(object)) || !othersPlacesOf(object).isNull()
               : annotationOf(object).isAnnotative;
}

// Dimensions without their scales there are as large as their style says, times DIMSCALE.
ValueList dataWithScale(const ZrDbObject& object, double scale)
{
    // The object itself must not change through being written, so the value is set on a clone that
    // belongs to no drawing. If a step fails, the object's data go out without the scale.
    const std::unique_ptr<ZrRxObject> copy(object.clone());
    auto* const entity = ZrDbEntity::cast(copy.get());
    if (!entity || entity->copyXData(&object) != Zorv::eOk ||
        setOwnValue(*entity, L"DIMSCALE", scale) != Zorv::eOk)
        return zrdbDataOfPrograms(object);
    return zrdbDataOfPrograms(*entity);
}

// True for an entity that has scales of which none were written, and whose letters have a size.
// Without attachments, as when writeRecordData asks, it is false.
bool losesScale(const ZrDbObject& object, const WrittenAttachments* attachments)
{
    const auto* const entity = ZrDbEntity::cast(&object);
    return entity && attachments && !attachments->has(object) && !annotationOf(object).contexts.empty() &&
           sizeOfLetters(*entity) > 0;
}

// The last 1 is the answer that markIn and readMarks look for. There is no such list for objects
// that aren't annotative, since a missing mark says that already.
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

// Zero means that the sheet hides annotations. Those that show them all get no mark, so this value
// is the only one needed.
ValueList newMarkOfSheet()
{
    ValueListBuilder mark;
    mark.add(programCode).stringValue = strsave(fromUtf8(sheetProgram));
    mark.add(numberCode).shortValue = 0;
    return mark.take();
}

// Both lists give up their chains to the builder, so only the result owns them. The first is empty
// if the object had no data of its own.
ValueList joined(ValueList first, ValueList second)
{
    ValueListBuilder all;
    all.add(first.release());
    all.add(second.release());
    return all.take();
}

// Sheets and the model say whether they show annotations that lack the scale of their views.
bool showsAllAnnotations(const ZrDbLayout& layout)
{
    // For the model the setting of the drawing counts, not that of its layout.
    return layout.modelType() ? layout.database()->annoAllVisible() : layout.annoAllVisible();
}

template <class Take> void forEachLayout(const ZrDbDatabase& drawing, const Take& take)
{
    const ZrDbObjectPointer<ZrDbDictionary> layouts(drawing.layoutDictionaryId());
    for (ZrDbDictionaryIterator each(layouts.object()); !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId()); layout)
            take(*layout);
}

bool hidesAnnotations(const ZrDbDatabase& drawing)
{
    bool hides = false;
    forEachLayout(drawing, [&](const ZrDbLayout& layout) { hides |= !showsAllAnnotations(layout); });
    return hides;
}

// Stops at the first annotative record; false also if the table can't be opened.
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
    // Where the next numbers go: a field of the annotation, or null behind programs that don't
    // matter here. Each number overwrites the one before, so the version is replaced by the mark
    // that follows it, as in markIn. For entities the annotative mark is passed over and the field
    // keeps its value.
    bool* mark = nullptr;
    for (const Group& group : std::span(from.groups).subspan(from.bodyEnd))
        if (group.code == programCode)
            mark = group.text.ends_with(ofDirection)                 ? &annotation.followsPaper
                   : group.text.ends_with(ofAnnotative) && !isEntity ? &annotation.isAnnotative
                                                                     : nullptr;
        else if (mark && group.code == numberCode)
            *mark = group.integer != 0;
}

void takeMarksOfSheets(ZrDbDatabase& drawing)
{
    // forEachLayout has each layout open and hands it out as const, so the walk only notes what to
    // change; the layouts are opened for writing afterwards.
    std::vector<std::pair<ZrDbObjectId, bool>> marked;
    forEachLayout(drawing, [&](const ZrDbLayout& layout) {
        const ValueList data(layout.xData());
        if (const resbuf* const mark = markIn(data.get(), ofSheet))
            marked.emplace_back(layout.objectId(), mark->value.shortValue != 0);
    });
    for (const auto& [id, showsAll] : marked) {
        const ZrDbObjectPointer<ZrDbLayout> layout(id, ZrDb::kForWrite);
        if (!layout)
            continue;
        layout->setAnnoAllVisible(showsAll);
        if (layout->modelType())
            drawing.setAnnoAllVisible(showsAll);
        // This list is held apart from the layout, so the walk can go on while setXData changes
        // the layout's own data.
        const ValueList data(layout->xData());
        for (const resbuf* item = data.get(); item; item = item->next)
            if (item->restype == programCode && isOf(*item, ofSheet)) {
                ValueListBuilder none; // else it would outlast later changes
                none.add(programCode).stringValue = strsave(item->value.stringValue);
                layout->setXData(none.take().get());
            }
    }
}

ValueList dataInFile(const ZrDbObject& object, const GroupWriter& out, const WrittenAttachments* attachments)
{
    const ZrDbImpObject::Extras* const extras = object.imp()->extras();
    ValueList data = extras && !extras->xdata.empty() ? zrdbDataOfPrograms(object) : nullptr;
    // Layouts get a mark only in files for others, and only if they hide annotations. No old mark
    // is looked for, as takeMarksOfSheets has removed those that came with a file.
    if (const auto* const layout = out.names() ? ZrDbLayout::cast(&object) : nullptr)
        return showsAllAnnotations(*layout) ? std::move(data) : joined(std::move(data), newMarkOfSheet());
    // Block references go out with their data unchanged, as do objects without extras.
    if (!extras || ZrDbBlockReference::cast(&object))
        return data;
    const bool isForOthers = out.names().has_value();
    // Must come before the marks are renewed: it replaces the whole list, and changes made in the
    // old one would be lost.
    if (isForOthers && losesScale(object, attachments))
        data = dataWithScale(object, annotationOf(object).factor);
    const bool isAnnotative = isAnnotativeInFile(object, isForOthers, attachments);
    renewMark(data.get(), ofDirection, annotationOf(object).followsPaper);
    // A new mark is added only if there was none to renew, the file is for others, and the object
    // is annotative. An old mark on an object that no longer is annotative stays and says 0.
    if (renewMark(data.get(), ofAnnotative, isAnnotative) || !isForOthers || !isAnnotative)
        return data;
    return joined(std::move(data), newMark());
}

std::vector<std::string> missingProgramsOfMarks(ZrDbDatabase& drawing, const ProgramNames& names)
{
    const bool hasMarks =
        zrdbHasAnnotativeEntities(&drawing) || hasAnnotative(drawing, SymbolKind::TextStyle) ||
        hasAnnotative(drawing, SymbolKind::DimStyle) || hasAnnotative(drawing, SymbolKind::Block);
    const ZrDbObjectPointer<ZrDbSymbolTable> programs(drawing.tableId(SymbolKind::Application));
    std::vector<std::string> missing;
    // The table is searched for the names under which the file will show the programs, not for our
    // own. A drawing with an annotative text style whose sheets show everything can lack only the
    // first of the two. If the table can't be opened, nothing is reported as missing.
    for (const auto& [program, isNeeded] :
         {std::pair(annotativeProgram, hasMarks), {sheetProgram, hidesAnnotations(drawing)}})
        if (std::string theirs = names.theirs(programCode, program);
            isNeeded && programs && !programs->has(fromUtf8(theirs)))
            missing.push_back(std::move(theirs));
    return missing;
}

} // namespace zr
