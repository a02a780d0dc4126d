// Sheets and page setups. A layout begins with the groups of its page setup; its own follow a second mark.
#pragma once

#include "database/exchange/fields.h"

class ZrDbLayout;
class ZrDbPlotSettings;

namespace zr
{

void fields(FieldWriter& f, ZrDbPlotSettings& settings);
void fields(FieldReader& f, ZrDbPlotSettings& settings);
void fields(FieldWriter& f, ZrDbLayout& layout);
void fields(FieldReader& f, ZrDbLayout& layout);
ZrString layoutNameIn(const FieldReader& f);

} // namespace zr
