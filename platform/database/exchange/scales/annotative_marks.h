// Other programs mark in extended data what is annotative, and what keeps its direction on the sheet.
#pragma once

#include "database/exchange/fields.h"
#include "database/group_lists.h"

namespace zr
{

class WrittenAttachments;
struct AnnotationData;

// Of an entity its direction alone: whether it is annotative depends on its scales.
void readMarks(const ObjectGroups& from, bool isEntity, AnnotationData& annotation);

// The extended data of an object, for that file. Its scales are among the attachments, if they are written.
ValueList dataInFile(const ZrDbObject& object, const GroupWriter& out, const WrittenAttachments* attachments);
// Whose they are, if the drawing doesn't know it yet though it has such objects: files must name all
// programs.
std::string missingProgramOfMarks(ZrDbDatabase& drawing, const ProgramNames& names); // else empty

} // namespace zr
