// Other programs mark in extended data what is annotative, and what keeps its direction on the sheet.
#pragma once

#include "database/exchange/fields.h"
#include "database/group_lists.h"

class ZrDbLayout;

namespace zr
{

class WrittenAttachments;
struct AnnotationData;

// Of an entity its direction alone: whether it is annotative depends on its scales.
void readMarks(const ObjectGroups& from, bool isEntity, AnnotationData& annotation);
void readMark(const ObjectGroups& from, ZrDbLayout& layout);

// The extended data of an object, for that file. Its scales are among the attachments, if they are written.
ValueList dataInFile(const ZrDbObject& object, const GroupWriter& out, const WrittenAttachments* attachments);
// Whose they are, as far as the drawing doesn't know them yet though it has such objects: files must name all
// programs.
inline constexpr int mostProgramsOfMarks = 2;
std::vector<std::string> missingProgramsOfMarks(ZrDbDatabase& drawing, const ProgramNames& names);

} // namespace zr
