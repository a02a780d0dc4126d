// Pictures and their definitions in exchange files.
#pragma once

#include "database/exchange/fields.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbOle2Frame.h"

namespace zr
{

void fields(FieldWriter& f, ZrDbRasterImage& image);
void fields(FieldReader& f, ZrDbRasterImage& image);
void fields(FieldWriter& f, ZrDbUnderlayReference& page);
void fields(FieldReader& f, ZrDbUnderlayReference& page);
void fields(FieldWriter& f, ZrDbOle2Frame& frame);
void fields(FieldReader& f, ZrDbOle2Frame& frame);
void fields(FieldWriter& f, ZrDbRasterImageDef& definition);
void fields(FieldReader& f, ZrDbRasterImageDef& definition);
void fields(FieldWriter& f, ZrDbUnderlayDefinition& definition);
void fields(FieldReader& f, ZrDbUnderlayDefinition& definition);

// Pages in files have a scale and no size, which only the document tells. They get one when all objects of
// the file are there.
void giveSizes(ZrDbImpDatabase& drawing);

} // namespace zr
