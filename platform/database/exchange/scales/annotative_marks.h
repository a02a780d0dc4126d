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
// When the drawing is in: whether its sheets and the model show annotations that lack the scale of a view.
void takeMarksOfSheets(ZrDbDatabase& drawing);

// The extended data of an object, for that file. Its scales are among the attachments, if they are written.
ValueList dataInFile(const ZrDbObject& object, const GroupWriter& out, const WrittenAttachments* attachments);
// Whose they are, as far as the drawing doesn't know them yet though it has such objects: files must name all
// programs.
inline constexpr int mostProgramsOfMarks = 2;
std::vector<std::string> missingProgramsOfMarks(ZrDbDatabase& drawing, const ProgramNames& names);

} // namespace zr
